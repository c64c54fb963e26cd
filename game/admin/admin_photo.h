// AdminPhoto: a still hour and clear air for pictures of the town. One flies, H leaves out windows and signs, J people, a
// click or P keeps the picture in the player's folder. A child of the player.
#pragma once

#include "engine/input/input.h"
#include "engine/models/model.h"
#include "engine/scene/node3d.h"
#include "game/common/pointer_claim.h"

class Environment;
class GuiLayer;
class Label;
class Renderer;

class AdminPhoto : public Node3D, public PointerClaim {
public:
    explicit AdminPhoto(Renderer& renderer);
    ~AdminPhoto() override;
    static AdminPhoto* of(const Node* node);

    bool is_photo_mode() const { return _on; }
    void set_photo_mode(bool on);  // enters only with the right to look after the town

    Wish pointer_wish() const override { return _on ? Wish::held : Wish::none; }

private:
    void enter() override;
    void leave_tree() override;
    void frame(float delta_s) override;
    bool input(const InputEvent& event);
    void end();
    void hide_hud(bool on);
    void hide_players(bool on);
    void show_hint();
    void take_photo();
    void keep(Image picture);

    Renderer& _renderer;
    std::unique_ptr<Environment> _air;  // the world's own with clear air, for the flight's camera alone
    GuiLayer* _hint = nullptr;
    Label* _words = nullptr;
    bool _on = false, _hud_hidden = false, _players_hidden = false, _flew_before = false, _taking = false;
};
