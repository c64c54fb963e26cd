/*
 * Lets the player command the dog through a ring of choices, opened by holding Ctrl and Shift.
 * PetRadialUI::frame watches the keys: pressing them opens the main menu, mouse movement shifts
 * _aim, and letting go carries out the slice it points to. A slice that stands for a group opens
 * another menu, which stays open without the keys until they are pressed and let go again. The
 * state is kept in PetRadialUI; the nested Wheel gets copies of the labels, aim and choice and
 * only draws them. The wheel closes as soon as the dog is out of reach.
 */
#include "game/animals/pet_wheel.h"

#include "engine/gui/painter.h"
#include "engine/input/input.h"
#include "game/animals/pet_manager.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/program_services/touch_input.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/uit.h"

#include <cmath>

namespace {

// Between NEAR_M and this distance the wheel does not open, but no message comes either.
constexpr float CALL_M = 20;  // whoever is nearer sees the dog
constexpr float NEAR_M = 5.5f, DEADZONE = 22, LONGEST_AIM = 150;
constexpr float SIZE = 300, LABEL_AWAY = 108;  // design pixels

// The first entry is at the top and the others follow clockwise, as y grows downwards. With six
// entries they are 60 degrees apart: the second is at -30 degrees, to the upper right.
float direction_of(size_t entry, size_t count) { return -PI / 2 + TAU * static_cast<float>(entry) / static_cast<float>(count); }

}  // namespace

// Knows nothing of dogs or orders. Whoever changes its public fields has to call redraw()
// afterwards.
class PetRadialUI::Wheel : public Control {
public:
    Wheel() : Control("PetWheel") {
        fill_parent();
        set_pointer_mode(PointerMode::ignore);
    }
    using Control::redraw;
    std::vector<Text> labels;
    Text hint;
    Vec2 aim{0, 0};
    int chosen = -1;

    std::string spoken() const override {
        std::string all = hint.str();
        for (const Text& label : labels) all += "\n" + label.str();
        return all;
    }

private:
    void draw(Painter& painter) override {
        const Vec2 middle = own_size() / 2.0f;
        const float outer = UIT::hud_px(SIZE) * 0.48f, inner = outer * 0.42f, ring = outer - inner;
        // Divides by the number of labels, so show_menu() fills them before it shows the layer.
        const float slice = TAU / static_cast<float>(labels.size());
        const float seam = -PI / 2 - slice / 2;  // under a line between two slices
        painter.arc(middle, (outer + inner) / 2, seam, seam + TAU, ring, Color(0.06f, 0.12f, 0.09f, 0.82f));
        painter.arc(middle, outer, seam, seam + TAU, UIT::hud_px(3), Color(0.55f, 0.38f, 0.27f));
        painter.arc(middle, inner, seam, seam + TAU, UIT::hud_px(2), Color(0.55f, 0.38f, 0.27f));
        if (chosen >= 0) {
            const float at = direction_of(static_cast<size_t>(chosen), labels.size());
            painter.arc(middle, (outer + inner) / 2, at - slice / 2, at + slice / 2, ring - UIT::hud_px(4),
                        Color(0.35f, 0.82f, 0.52f, 0.4f));
        }
        for (size_t i = 0; i < labels.size(); ++i) {
            const float at = direction_of(i, labels.size()), edge = at - slice / 2;
            const Vec2 way(std::cos(edge), std::sin(edge));
            painter.line(middle + way * inner, middle + way * outer, 1.5f, UIT::white(0.25f));
            // An entry without text keeps its slice, so that the places on the ring still match
            // those in _acts.
            if (!labels[i].empty())
                chip(painter, labels[i], middle + Vec2(std::cos(at), std::sin(at)) * UIT::hud_px(LABEL_AWAY),
                     static_cast<int>(i) == chosen);
        }
        // The same dead zone as for choosing, so a pointer is seen only when it chooses; it also
        // keeps normalize from a vector of length 0.
        if (glm::length(aim) >= DEADZONE) {
            const Vec2 tip = middle + glm::normalize(aim) * (inner + ring * 0.55f);
            painter.line(middle, tip, UIT::hud_px(2), UIT::C_HUD_GOLD);
            painter.disc(tip, UIT::hud_px(5), UIT::C_HUD_GOLD);
        }
        chip(painter, hint, middle + Vec2(0, outer + UIT::hud_px(22)), false);
    }
    static void chip(Painter& painter, const Text& label, Vec2 middle, bool chosen) {
        const TextLook look{
            .face = FontFace::ui, .size = static_cast<float>(UIT::hud_pxi(12)), .color = chosen ? UIT::C_HUD_GOLD : UIT::C_TEXT};
        const TextBlock block = lay_out(label.str(), look);
        const Vec2 half = block.size / 2.0f + Vec2(UIT::hud_px(8), UIT::hud_px(4));
        StyleBox box = UIT::hud_glass_dark(half.y);
        painter.box(box, {middle.x - half.x, middle.y - half.y, 2 * half.x, 2 * half.y});
        painter.text(block, middle - block.size / 2.0f, look);
    }
};

PetRadialUI::PetRadialUI() : GuiLayer(28, "PetRadialUI"), _wheel(add<Wheel>()) {
    set_mode(NodeMode::always);
    set_shown(false);
    run_frames();
}

void PetRadialUI::enter() {
    if (auto* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this](const InputEvent& event) {
            // Only mouse movement with the wheel open is answered with true; all else is left to
            // the other listeners.
            if (!_open || event.kind != RawEvent::Kind::mouse_move) return false;
            aim(event.motion);
            return true;
        });
    WorldInteract* interact = WorldInteract::of(this);
    // The step is added once only, even if this node enters the tree again. Without a
    // WorldInteract the flag stays unset, so a later entry can still add it.
    if (!interact || std::exchange(_offering, true)) return;
    // Said only where nothing else is to be said.
    interact->offers.add_step(OfferStep::pet, [this]() -> std::optional<Offer> {
        const TouchInput* touch = tree() ? tree()->service<TouchInput>() : nullptr;
        if (_open || (touch && touch->ui_active) || !inside() || !pet_in_reach()) return {};
        return Offer{.prompt = "ui.pet.wheel_hint", .deed = [] { return false; }, .only_tells = true};
    });
}

void PetRadialUI::leave_tree() {
    // Closing gives back the mouse mode, which would otherwise stay captured.
    if (_open) close();
    if (auto* input = tree()->service<Input>()) input->stop_listening(this);
}

// The one condition for opening the wheel and for keeping it open: a visible dog that obeys this
// player, within 5.5 m, and no other screen blocking the game.
FarmPet* PetRadialUI::pet_in_reach() const {
    const PetManager* manager = PetManager::of(this);
    const LocalPlayer* player = LocalPlayer::of(this);
    FarmPet* pet = manager && manager->can_control_local() ? manager->local_pet() : nullptr;
    if (!pet || !player || !pet->visible() || GameUIState::blocks_gameplay(*tree())) return nullptr;
    return glm::distance(pet->position(), player->position()) <= NEAR_M ? pet : nullptr;
}

// Whoever dives or builds holds these keys for something else.
Text PetRadialUI::why_no_dog() const {
    // An empty text means that there is nothing to say, and frame() then shows no toast.
    const PetManager* manager = PetManager::of(this);
    const LocalPlayer* player = LocalPlayer::of(this);
    if (!manager || !player || player->is_driving() || player->water().swimming() || GameUIState::blocks_gameplay(*tree()) ||
        GameUIState::keys_held(*tree()))
        return {};
    if (!manager->can_control_local()) return "ui.pet.whence";
    const FarmPet* pet = manager->local_pet();
    const bool at_home = pet && pet->mode() == FarmPet::Mode::plot && pet->on_its_plot();
    return at_home && glm::distance(pet->position(), player->position()) > CALL_M ? "ui.pet.at_home" : Text();
}

void PetRadialUI::frame(float) {
    const auto* input = tree()->service<Input>();
    if (!input) return;
    if (_open && !pet_in_reach()) return close();
    const bool down = input->held_ctrl() && input->held_shift();
    // _held makes one press count once, however many frames the keys stay down.
    if (down && !_held) {
        _held = true;
        if (!_open && pet_in_reach()) {
            // back has no case of its own in show_menu(), so it leads to the main menu.
            show_menu(Act::back);
            _waits = false;
        } else if (_open && _waits) {
            _waits = false;
            // The mouse may have moved while the menu was waiting. Adding the opposite of the aim
            // sets it to zero, so nothing is chosen before the player points anew.
            aim(-_aim);
            _wheel->hint = "ui.pet.aim_confirm";
            _wheel->redraw();
        } else if (const Text why = why_no_dog(); !why.empty()) {
            toast(this, ToastKind::info, why);
        }
    }
    if (down) return;
    // _held is cleared in any case, but a menu that waits for the second press is not released.
    if (std::exchange(_held, false) && _open && !_waits) release();
}

void PetRadialUI::show_menu(Act menu) {
    using enum Act;
    switch (menu) {
    case care: _acts = {back, pat, feed}; break;
    case tricks: _acts = {back, paw, sit, sleep, bark}; break;
    case social: _acts = {back, share}; break;
    default: _acts = {follow, plot, go_plot, care, tricks, social}; break;
    }
    // Read with the value of Act as the index, so the order here must be that of the enum; a new
    // act needs its text at the same place.
    static constexpr const char* KEYS[] = {
        "ui.pet.action.follow",     "ui.pet.action.plot",  "ui.pet.action.go_plot", "ui.pet.action.cat_care", "ui.pet.action.cat_tricks",
        "ui.pet.action.cat_social", "ui.pet.action.back",  "ui.pet.action.pet",     "ui.pet.action.feed",     "ui.pet.action.paw",
        "ui.pet.action.sit",        "ui.pet.action.sleep", "ui.pet.action.bark",    "ui.pet.share_grant"};
    const PetManager* manager = PetManager::of(this);
    _wheel->labels.clear();
    for (const Act act : _acts) {
        Text label = KEYS[static_cast<size_t>(act)];
        if (act == share && manager)
            label = !manager->is_primary_owner() ? Text() : manager->has_co_owner() ? Text("ui.pet.share_revoke") : label;
        _wheel->labels.push_back(label);
    }
    _wheel->hint = "ui.pet.aim_confirm";
    _open = true;
    // Has to come after _acts is filled, as aim() chooses among them. The aim becomes zero, so the
    // direction that chose the group does not choose in it, too.
    aim(-_aim);
    set_shown(true);
    tree()->service<Input>()->set_mouse_mode(MouseMode::captured);
}

void PetRadialUI::aim(Vec2 motion) {
    _aim += motion;
    // Keeps the aim short, so that after a long sweep a small movement back is enough to point
    // elsewhere.
    if (const float length = glm::length(_aim); length > LONGEST_AIM) _aim *= LONGEST_AIM / length;
    _chosen = -1;
    if (glm::length(_aim) >= DEADZONE) {
        float best = 9;
        for (size_t i = 0; i < _acts.size(); ++i) {
            const float off = std::abs(angle_difference(std::atan2(_aim.y, _aim.x), direction_of(i, _acts.size())));
            // The entry must be clearly nearer to win, so in a tie the earlier one stays. With six
            // entries an aim straight to the right lies 30 degrees from both the second and the
            // third, and the second is chosen.
            if (off >= best - 1e-5f) continue;
            best = off;
            _chosen = static_cast<int>(i);
        }
    }
    _wheel->aim = _aim;
    _wheel->chosen = _chosen;
    _wheel->redraw();
}

void PetRadialUI::release() {
    const int chosen = _chosen;
    if (chosen < 0) return close();
    const Act act = _acts[static_cast<size_t>(chosen)];
    if (act == Act::back || act == Act::care || act == Act::tricks || act == Act::social) {
        show_menu(act);
        // The keys are up at this moment; without this flag the next press would not be taken as
        // the one that starts aiming.
        _waits = true;
        _wheel->hint = "ui.pet.aim_again";
        return _wheel->redraw();
    }
    // Closes first, so that the mouse is given back before the order is carried out. The act was
    // copied, as close() resets the choice.
    close();
    obey(act);
}

// Leaves _held alone: if the dog gets out of reach while the keys are down, the wheel does not
// open again until they are let go and pressed anew.
void PetRadialUI::close() {
    _open = _waits = false;
    _aim = {0, 0};
    _chosen = -1;
    set_shown(false);
    GameUIState::restore_mouse_mode(*tree());
}

void PetRadialUI::obey(Act act) {
    PetManager* manager = PetManager::of(this);
    // Asks again who may command the dog. Modes, food and sharing go through the manager, while
    // pats and tricks go to the dog itself.
    FarmPet* pet = manager && manager->can_control_local() ? manager->local_pet() : nullptr;
    if (!pet) return;
    switch (act) {
    case Act::follow: return manager->set_local_mode(FarmPet::Mode::follow);
    case Act::plot: return manager->set_local_mode(FarmPet::Mode::plot);
    case Act::go_plot: return manager->set_local_mode(FarmPet::Mode::go_plot);
    case Act::pat: return pet->be_patted();
    case Act::feed: return manager->feed_local();
    case Act::paw: return pet->give_paw();
    case Act::sit: return pet->sit();
    case Act::sleep: return pet->sleep();
    case Act::bark: return pet->speak();
    case Act::share: return manager->share_or_unshare();
    default: return;
    }
}
