// Chopping: felling the grown lumber trees of one's own plot with the axe, by click or by the interact key. Held down, the
// button goes on from blow to blow and from tree to tree. The server gives the wood. A child of the player.
#pragma once

#include "engine/scene/node.h"
#include "game/ui_kit/game_toast.h"
#include "records/messages/news.h"

#include <optional>

class LocalPlayer;

class Chopping : public Node {
public:
    static constexpr float REACH_M = 3.5f, AIM_M = 6;

    Chopping() : Node("Chopping") { run_frames(); }
    bool strike(int slot, Cell cell);  // true: the blade swings

private:
    void enter() override;
    void frame(float delta_s) override;
    bool click();
    bool go_on();
    void explain_wild_tree();  // those of the valley stay
    bool may_go_on();
    void say(ToastKind kind, const char* text);
    std::optional<Cell> tree_aimed_at(int slot) const;
    Vec3 trunk(int slot, Cell cell) const;  // at the player's height
    void on_answer(const AnswerPatch& news);

    LocalPlayer* _player = nullptr;
    bool _listening = false;
    float _wait = 0, _warn_left = 0;
};
