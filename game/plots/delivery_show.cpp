/*
 * Plays one delivery from the truck's arrival to the last box. come runs as a task over many
 * frames: drive up, honk, wait, drop the boxes, drive off; without a truck the boxes are dropped
 * at once. _claimed is the number of boxes already opened, and both the boxes still to be set down
 * and the numbers sent with a claim start from it.
 */
#include "game/plots/delivery_show.h"

#include "engine/audio/sound_player.h"
#include "game/common/unloading_order.h"
#include "game/plots/delivery_box.h"
#include "game/plots/delivery_truck.h"
#include "game/plots/plot_mailbox.h"
#include "rules/plot_grid.h"

#include <algorithm>

namespace {

constexpr float UNLOAD_S = 10, HONK_S = 0.45f, FAR_M = 56, STREET_M = 6;  // beyond the fence
constexpr const char* BOXES[] = {"assets/models/delivery/Box_01.glb", "assets/models/delivery/Box_02.glb",
                                 "assets/models/delivery/Box_03.glb"};
constexpr Vec3 SHAPES[] = {{1.25f, 0.85f, 1.05f}, {0.90f, 1.35f, 0.90f}, {1, 1, 1}, {1.15f, 0.95f, 1.10f}, {0.95f, 1.20f, 0.85f}};

// Two tones of a friendly horn.
const SoundPtr& honk() {
    static const SoundPtr HONK = [] {
        constexpr int RATE = 22050;
        auto sound = std::make_shared<Sound>();
        sound->rate = RATE;
        for (int i = 0; i < static_cast<int>(RATE * HONK_S); ++i) {
            const float t = static_cast<float>(i) / RATE;
            // Rises over the first 0.03 s and falls over the last 0.1 s, so the sound neither
            // starts nor ends with a click: at 0.015 s and at 0.40 s it is at half.
            const float loud = std::min(t / 0.03f, clamp((HONK_S - t) / 0.1f, 0.0f, 1.0f));
            const float wave = std::sin(TAU * 420 * t) * 0.55f + std::sin(TAU * 520 * t) * 0.45f;
            // The two weights add up to 1, so a peak of 30000 stays within 16 bits.
            sound->samples.push_back(static_cast<int16_t>(wave * std::min(loud, 1.0f) * 30000));
        }
        return sound;
    }();
    return HONK;
}

// Three to five, but never one with nothing in it.
int boxes_of(const Delivery& delivery) {
    const int boxes = std::clamp(delivery.box_count > 0 ? delivery.box_count : 3, 3, 5);
    int things = 0;
    // Each line adds at most what is still free, and a negative quantity adds nothing. With a
    // box_count of 4, two lines of 1 give 2 boxes, and one line of 10 gives 4.
    for (const ItemLine& line : delivery.order_items) things += static_cast<int>(std::clamp<int64_t>(line.qty, 0, boxes - things));
    return things > 0 ? things : boxes;
}

}  // namespace

DeliveryShow::DeliveryShow(const Delivery& delivery, const PlotMailbox& mailbox, bool with_truck)
    : Node3D("PlotDeliveryShow_" + std::to_string(delivery.delivery_id)),
      _delivery_id(delivery.delivery_id),
      _count(boxes_of(delivery)),
      _claimed(std::max(0, delivery.boxes_claimed)),
      _gate(mailbox.world_position()) {
    _stop = {_gate.x, _gate.y, MC::slot_to_world(delivery.slot_id).z + PBC::plot_half() + STREET_M};
    if (with_truck) start(id("truck"), come());
    else drop_boxes();
}

// Where the street is closed to it, the truck unloads before that place and goes back.
Task DeliveryShow::come() {
    auto* order = add<UnloadingOrder>(_delivery_id);
    _truck = add<DeliveryTruck>(_stop, FAR_M);
    co_await drive(0);
    auto* horn = _truck->add<SoundPlayer3D>(SoundReach{.farthest = 90, .unit = 4}, "Horn");
    horn->play(honk(), {.db = 8});
    // The boxes appear only after this wait; the UnloadingOrder node lives until they are there.
    co_await seconds(HONK_S + UNLOAD_S);
    drop_boxes();
    order->free();
    // The truck came from +FAR_M. If it reached the gate it goes on to the far side, otherwise
    // back the way it came.
    float to = _truck->arrived() ? -FAR_M : FAR_M;
    co_await drive(to);
    while (!_truck->arrived()) co_await drive(to = -to);  // shut in, until somebody makes room
    _truck->free();
}

Task DeliveryShow::drive(float to_m) {
    // The drive ends on arrival or when the truck has lost patience; arrived() tells the caller
    // which.
    _truck->drive(to_m);
    while (_truck->drives()) co_await next_frame();
}

// Beside the letterbox. Those that were opened before are left out.
void DeliveryShow::drop_boxes() {
    for (int i = _claimed; i < _count; ++i) {
        auto* box = add<DeliveryBox>(_delivery_id, _gate, BOXES[i % 3], SHAPES[i % 5]);
        // Centres the row: three boxes stand at -1.15, 0 and 1.15 m before the shift of 1.4. It
        // uses _count, not the boxes left, so each keeps its place when earlier ones are missing.
        const float along = (static_cast<float>(i) - static_cast<float>(_count - 1) / 2) * 1.15f;
        box->set_position(_gate + Vec3(1.4f + along, 0, 1.5f + static_cast<float>(i % 2) * 0.3f));
        box->set_yaw(radians(17 * static_cast<float>(i)));
        _boxes.push_back(box);
    }
}

bool DeliveryShow::open(DeliveryBox& box) {
    if (!box.waits() || std::find(_boxes.begin(), _boxes.end(), &box) == _boxes.end()) return false;
    // Counted before box.open, or the box would count itself. With one box claimed and one being
    // opened, this one is asked for as number 2.
    const auto opening = std::count_if(_boxes.begin(), _boxes.end(), [](const DeliveryBox* other) { return !other->waits(); });
    box.open(_claimed + static_cast<int>(opening));
    return true;
}

void DeliveryShow::opened(int box_index) {
    // max keeps a late answer for a lower number from turning the count back.
    _claimed = std::max(_claimed, box_index + 1);
    std::erase_if(_boxes, [&](DeliveryBox* box) {
        if (!box->is_opening(box_index)) return false;
        box->free();
        return true;
    });
}

void DeliveryShow::refused() {
    // A refusal names no box, so all that are being opened wait again.
    for (DeliveryBox* box : _boxes)
        if (!box->waits()) box->free_again();
}
