// Tells the other players where this one is and what it does: looked at every 0.18 s, sent when something changed.
#pragma once

#include "records/messages/requests.h"
#include "records/player_pose.h"

#include <optional>

class GameNet;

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
