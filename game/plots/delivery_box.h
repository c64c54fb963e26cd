// DeliveryBox: one box of an order beside the gate. The interact key opens it; what was in it comes with the server's
// answer. Refused or unheard, it can be tried again.
#pragma once

#include "engine/scene/node3d.h"

#include <string>

class Label3D;

class DeliveryBox : public Node3D {
public:
    static DeliveryBox* nearest(SceneTree& tree, const Vec3& from);  // that can be opened from there; nullptr: none

    DeliveryBox(int64_t delivery_id, const Vec3& mailbox, const std::string& model, const Vec3& size);

    bool waits() const { return _state == State::waits; }
    bool is_opening(int box_index) const { return _state == State::opening && _index == box_index; }
    // Asks for it as the delivery's box of that number: they are counted as they are opened, whichever it is.
    void open(int box_index);
    void free_again();

private:
    bool at_hand(const Vec3& from) const;
    void refresh_prompt();

    enum class State { waits, opening } _state = State::waits;
    int64_t _delivery_id;
    Vec3 _mailbox;
    int _index = -1;
    Label3D* _prompt;
};
