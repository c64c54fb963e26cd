// Tells the other players where this one is and what it does: looked at every 0.18 s, sent when something changed.
#pragma once

#include "records/messages/requests.h"

#include <optional>

class GameNet;

// The player's body or vehicle at this moment.
struct PlayerPose {
    Vec3 position{0};
    float rot_y = 0;  // radians
    bool sprinting = false, jumping = false, falling = false, swimming = false;
    float dive_pitch = 0;   // while swimming
    float strafe_lean = 0;  // -1..1
    bool in_vehicle = false;
    Id vehicle_id, hitch_id;
    float vehicle_steer = 0;
    bool field_work = false;  // the implement is at work
};

// The only thing that the session ever asks the game.
class PresenceSource {
public:
    virtual ~PresenceSource() = default;
    virtual bool player_pose(PlayerPose& pose) const = 0;  // false: there is no player now
};

class PresenceSender {
public:
    explicit PresenceSender(GameNet& net) : _net(net) {}

    PresenceSource* source = nullptr;  // set by whoever has the player; null while there is none

    void broadcast_action(const std::string& clip);  // the others see this gesture
    void set_creator_sing(const std::string& state);
    void set_voice_talking(bool on);
    void force_presence_now();
    void send_presence(const PlayerPose& pose, int plot_slot_id = -1);

    // --- For the session itself ---
    void poll(double delta_s);
    void reset();  // the next record carries everything

private:
    bool worth_sending(const PlayerPose& pose) const;

    GameNet& _net;
    double _left = 0;
    std::optional<PlayerPose> _last;  // what was sent
    bool _look_sent = false;
    Gender _sent_gender = Gender::unknown;
    Appearance _sent_appearance;
    EquippedGear _sent_gear;
    std::string _action_clip, _creator_sing;
    int64_t _action_seq = 0;
    bool _voice_talking = false;
};
