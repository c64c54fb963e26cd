// Players of a town that nobody plays: they walk around the square, stand and work, and tell of it as the server
// passes it on.
#pragma once

#include "engine/scene/scene_tree.h"
#include "game/common/session_service.h"
#include "game/social/remote_players.h"
#include "rules/appearance.h"
#include "session/players.h"

// Makes players up out of their number and the time alone, and hands them to the same store of
// players that GameNet holds. The tree and the world must outlive it.
class Crowd {
public:
    Crowd(SceneTree& tree, World3D& world, int count, const Vec3& middle)
        : _tree(tree), _net(tree.add_service<SessionService>(GameNetOptions{})->net), _middle(middle), _count(count) {
        world.add<RemotePlayers>();
        // All are told once at the start, so nobody is missing until his turn in frame() comes.
        for (int i = 1; i <= count; ++i) tell(i);
    }
    void frame(float delta_s) {
        // Each tells 5.5 times a second.
        _time += delta_s;
        // Adding the number spreads the news over eleven frames: of 22 players, two tell in each.
        for (int i = 1; i <= _count; ++i)
            if ((i + static_cast<int>(_tree.frame_number())) % 11 == 0) tell(i);
        _tree.run_frame(delta_s);
    }

private:
    void tell(int i) {
        const float radius = 5 + static_cast<float>(i % 17) * 1.1f, way = i % 2 ? 1.0f : -1.0f;
        const bool stands = i % 4 == 0, runs = i % 11 == 5;
        // Divided by the radius, so that all who walk cover 2.8 units a second and all who run
        // 7.3, on a circle of 5 as on one of 22.6. The angle follows from the whole time, so no
        // error adds up between two tellings.
        const float angle = static_cast<float>(i) * 2.4f + (stands ? 0 : way * _time * (runs ? 7.3f : 2.8f) / radius);
        RemotePlayer p;
        p.user_id = i;
        p.username = "Player " + std::to_string(i);
        p.x = _middle.x + std::sin(angle) * radius, p.y = _middle.y, p.z = _middle.z + std::cos(angle) * radius;
        // A quarter turn from the radius, forwards or backwards, so that he faces along his
        // circle.
        p.rot_y = angle + way * PI / 2;
        p.sprinting = runs;
        p.talking = i % 7 == 1;
        p.character_gender = i % 2 ? Gender::male : Gender::female;
        if (i % 3 == 0) p.equipped_gear = {};
        else if (i % 2)
            p.equipped_gear = {
                .shirt = i % 5 ? id("shirt_plaid") : id("shirt_coffee"), .pants = id("pants_blue"), .shoes = id("shoes_work")};
        else
            p.equipped_gear = {.helmet = i % 8 ? Id{} : id("helmet_straw"),
                               .shirt = id("shirt_basic"),
                               .pants = id("pants_basic"),
                               .shoes = id("shoes_basic")};
        if (i % 6 == 1) p.equipped_gear.tool = id("tool_axe");
        // Mixed anew for each field, for player 1 as 1, 8, 43, so that neighbours differ in more
        // than one thing. It also moves on past the tint that is left as it is.
        int step = i;
        for (const AppearanceCatalog::Field& field : AppearanceCatalog::fields()) {
            if (field.member != &Appearance::pants_tint)
                p.appearance.*field.member = field.choices[static_cast<size_t>(step) % field.choices.size()].id;
            step = step * 5 + 3;
        }
        auto news = Patch<RemotePlayer>::whole(p);
        _net.players.patch(news);
    }

    SceneTree& _tree;
    GameNet& _net;
    Vec3 _middle;
    int _count;
    float _time = 0;
};
