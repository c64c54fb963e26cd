/*
 * Derives a part's angle from the clock alone and lays it on the pose the part had on entering, so
 * missed frames leave no error behind.
 */
#include "game/effects/server_spin.h"

#include "base/time.h"
#include "game/common/session_service.h"
#include "session/world.h"

float ServerSpin::angle(const SpinStyle& style, double server_time_s) {
    // Reduced in double, since a clock's seconds are too large for float. A speed of -90 at 5 s
    // gives -450, then -90, then 270 degrees.
    const double turned = std::fmod(style.speed_deg * server_time_s + style.phase_deg, 360.0);
    return radians(static_cast<float>(turned < 0 ? turned + 360 : turned));
}

void ServerSpin::enter() {
    // A second entry must not take an already turned pose for the rest.
    if (_model) return;
    _model = dynamic_cast<ModelInstance*>(parent());
    _index = _model ? _model->part(_part) : -1;
    if (_index >= 0) _at_rest = _model->part_transform(_index);
    else run_frames(false);
}

void ServerSpin::frame(float) {
    const GameNet* net = game_net_if_any(this);
    const double now = net && net->world.server_time_known() ? net->world.get_server_time() : unix_time();
    const Vec3 axis(_style.axis == 'x', _style.axis != 'x' && _style.axis != 'z', _style.axis == 'z');
    Transform turned = _at_rest;
    turned.rotation = _at_rest.rotation * glm::angleAxis(angle(_style, now), axis);
    _model->set_part_transform(_index, turned);
}
