// PetRadialUI: the wheel with which the player gives orders to the dog. Hold Ctrl and Shift near it, push the mouse
// toward an order, let go. A submenu stays for the next press. Touch screens have none.
#pragma once

#include "base/text.h"
#include "engine/gui/gui_layer.h"

#include <vector>

class FarmPet;
class PetManager;
struct Offer;

class PetRadialUI : public GuiLayer {
public:
    PetRadialUI();
    bool open() const { return _open; }

private:
    // clang-format off
    enum class Act : uint8_t { follow, plot, go_plot, care, tricks, social, back, pat, feed, paw, sit, sleep, bark, share };
    // clang-format on
    class Wheel;
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    FarmPet* pet_in_reach() const;
    Text why_no_dog() const;   // "": the keys were not meant for one, or it is here
    void show_menu(Act menu);  // back: the first one
    void aim(Vec2 motion);
    void release();
    void close();
    void obey(Act act);

    Wheel* _wheel;
    std::vector<Act> _acts;
    Vec2 _aim{0, 0};
    int _chosen = -1;
    bool _open = false, _held = false, _waits = false, _offering = false;
};
