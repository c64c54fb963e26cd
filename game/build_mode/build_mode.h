// BuildMode: the player's building tool, a child of the player. It is open while the player stands on the own plot and
// has opened it; then clicks into the world place what was chosen, take things away, carry them elsewhere or paint.
// The panel (build_hud.h) chooses; this decides nothing that costs or earns.
#pragma once

#include "engine/input/input.h"
#include "game/build_mode/brush.h"
#include "game/build_mode/deeds.h"
#include "game/build_mode/pick.h"
#include "game/common/holds_keys.h"
#include "game/common/pointer_claim.h"

class BuildPointer;
class LocalPlayer;
class GlowingCells;
class OutwardArrow;
class PlaceConfirm;
class Sowing;
class TruckRing;

enum class BuildTool : uint8_t { place, remove, move };

class BuildMode : public Node, public PointerClaim, public HoldsKeys {
public:
    BuildMode();
    static BuildMode* of(const Node* node);

    bool is_on_plot() const { return _slot >= 0; }
    bool is_building() const { return is_on_plot() && _open; }
    void toggle();  // nothing away from the own plot
    Signal<> opened_or_closed;
    Signal<> refused_as_said;  // a click did nothing, for the reason that the hint names

    // --- what a click does ---
    void choose(ThumbKind kind, Id item);  // unturned, and ready to place
    const BuildChoice& choice() const { return _choice; }
    void set_tool(BuildTool tool);
    BuildTool tool() const { return _tool; }
    bool carries() const { return bool(_deeds->in_hand()); }
    void turn(bool quarter = false);
    bool shapes() const;  // something is chosen or in hand, to be turned and lifted
    bool paints() const;  // or rubs paint out
    Brush& brush() const { return *_brush; }
    // Off while the whole catalog is open and a click beside it would build nothing.
    void show_ghost(bool on);

    // --- stories of a cozy house ---
    int story() const { return carries() ? _carried_story : _story; }
    int highest_story() const { return _highest_story; }  // 0: there is only one
    void next_story();
    bool far_from_house() const { return _far_from_house; }  // whose upper floors are worked on from closer by

    // Why it can't stand here, or what a click would take. Empty: all is well.
    const Text& hint() const { return _hint; }
    Text wants_home() const;                         // an animal is chosen, and nothing on the plot takes it in
    bool used_up() const;                            // he has just set down his last one of what is chosen
    bool points() const { return _spot || _warns; }  // at a place for what is chosen, or for nothing
    bool warns() const { return _warns; }            // the hint says why a click does nothing, or what nobody wants

    bool holds_keys() const override { return is_building(); }
    Wish pointer_wish() const override { return is_building() ? Wish::shown : Wish::none; }

private:
    static constexpr float OVER_SOIL_M = 0.39f;  // what lies flat on a plot is seen above its beds, which are 0.36 m high

    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;

    void set_open(bool on);
    void set_slot(int slot_id);
    void refresh_surroundings();
    void shape_pointer();
    int own_slot_here() const;

    bool press(const InputEvent& event);  // late: what no window wanted
    bool click();

    std::optional<BuildRay> ray() const;
    BuildPlace place();
    BuildChoice& held() { return _deeds->in_hand() ? _in_hand : _choice; }
    const BuildChoice& held() const { return _deeds->in_hand() ? _in_hand : _choice; }

    // What the pointer means now, and what is shown of it: build_look.cpp.
    void look();
    void follow_feet();
    float view_rise();
    void look_for_thing(const BuildRay& ray);  // to take, or to paint
    void look_for_room(const BuildRay& ray);
    void tell_of(const BuildSpot& spot);
    bool meets_house(const Box3& body) const;  // what is held would stand in its wall
    void refuse_spot(const char* why_not);
    Text why_not(const BuildSpot& spot);
    Text doubt_about(const BuildSpot& spot) const;
    void show_pick(const BuildPick& pick);
    void show_at(const BuildSpot& spot, bool fits);
    BuildSpot old_spot() const;  // of what is in hand
    void warn(Text why);

    bool stands_as_before(const BuildSpot& spot) const;
    bool asks_first(const BuildSpot& spot);
    bool put(const BuildSpot& spot);
    void tell_late(Id laid) const;
    Vec2 grip_of(const Building& building) const;
    void hold_in_place();
    bool take_up(const BuildPick& pick);
    void paint_foundation(const BuildPick& pick);
    bool refuse(const Text& why);

    LocalPlayer* _player = nullptr;
    Deeds* _deeds;
    Sowing* _sowing;
    Brush* _brush;
    Node3D* _ghost_place;
    PlacementGhost* _ghost;
    OutwardArrow* _outward;
    TruckRing* _truck_ring;
    GlowingCells* _glowing;
    BuildPointer* _pointer;
    Weak<PlaceConfirm> _confirm;

    int _slot = -1;
    bool _open = false, _ghost_on = true;
    BuildChoice _choice, _in_hand;
    Vec2 _grip{0};                  // pixels from the pointer to the foot of what is in hand
    std::optional<Vec2> _taken_at;  // the pointer, until it moves
    int _carried_story = 0;
    BuildTool _tool = BuildTool::place;
    int _story = 0, _highest_story = 0, _underfoot = 0;
    bool _keeps_view = false;  // from above the ceiling, where he has just built, whatever tool he takes
    bool _far_from_house = false;
    Text _hint;
    bool _warns = false;
    std::optional<BuildSpot> _spot;               // under the pointer
    std::optional<Vec3> _done_at;                 // the spot of the last deed, until the pointer means another
    std::optional<std::pair<Vec3, Text>> _asked;  // whether he wants it there, in spite of that
    bool _answered = false;                       // he just agreed to the place of a large building
    Id _laid;                                     // what it set down, since it was chosen
    BuildPick _pick;
};
