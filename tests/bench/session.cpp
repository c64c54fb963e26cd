// links: tb_session
// What the session costs when the town is full.
#include "base/files.h"
#include "base/log.h"
#include "base/random.h"
#include "net/memory_line.h"
#include "session/game_net.h"
#include "session/line.h"
#include "session/plots.h"

#include <benchmark/benchmark.h>

namespace {

// A farm with every cell sown and something built on it.
Property full_farm(int slot_id) {
    // Seeded by the slot, so a farm comes out the same on every run and farms differ from each
    // other.
    Random random(slot_id + 1);
    Property farm;
    farm.slot_id = slot_id;
    // Slot 6 therefore belongs to user 7, the one named in full_profile.
    farm.owner_id = slot_id + 1;
    farm.state = SlotState::owned_active;
    farm.display_name = "La granja del camino viejo";
    farm.revision = 41;
    // 600 tiles fill rows 0 to 20 and 12 cells of row 21, the last being x 11, y 21. The buildings
    // start below them at row 22.
    for (int i = 0; i < 600; ++i)
        farm.tiles.push_back({.cell_x = i % 28,
                              .cell_y = i / 28,
                              .tile_id = Id::of("tile_soil"),
                              .crop_type = Id::of("seed_wheat"),
                              .crop_stage = CropStage(random.between(0, 3)),
                              .planted_at = 1800000000 + i});
    // 110 buildings reach row 25, as 109 / 28 is 3, and leave row 26 to the trees. Their place_uid
    // runs from 1000 to 1109 without repeats.
    for (int i = 0; i < 110; ++i)
        farm.buildings.push_back({.building_id = Id::of("building_cozy_wall_01"),
                                  .cell_x = i % 28,
                                  .cell_y = 22 + i / 28,
                                  .place_uid = 1000 + i,
                                  .pos_x = random.range(-30, 30),
                                  .pos_z = random.range(-30, 30),
                                  .rot_y = 90});
    for (int i = 0; i < 40; ++i)
        farm.trees.push_back({.cell_x = i % 28, .cell_y = 26, .tree_kind = Id::of("apple"), .planted_at = 1800000000});
    return farm;
}

std::string full_profile() {
    Answer profile;
    profile.user_id = 7;
    profile.username = "ana";
    for (int slot_id = 0; slot_id < 100; ++slot_id) profile.properties.push_back(Patch<Property>::whole(full_farm(slot_id)));
    AnswerPatch news{std::move(profile), {}};
    news.set(&Answer::user_id, int64_t(7));
    // The farms already sit in the record that was moved in, so the field is only marked as
    // present. Its index is found from its offset within Answer, which spares passing a hundred
    // farms through set.
    news.seen.add(record_type<Answer>().index_of_offset(AnswerPatch::offset_of(&Answer::properties)));
    return message_text(Say::sync, news);
}

struct Town {
    // The server's end is dropped as soon as it is handed over, so nobody answers and messages
    // come in only through dispatch. It is declared before net, which keeps its address, and so is
    // also destroyed after it.
    MemorySocketMaker nowhere{[](std::unique_ptr<MemoryLine::ServerEnd>) {}};
    GameNet net{{.sockets = &nowhere, .server_url = "wss://farm.example/ws"}};
    Town() {
        // Logging and the user folder are set before start, so the session begins with both in
        // place.
        log_to_console(false);
        set_user_folder("/tmp/tillbrook_bench/");
        net.start();
    }
};

void profile_of_a_full_town(benchmark::State& state) {
    Town town;
    const std::string message = full_profile();
    for (auto _ : state) {
        // Without the reset, passes after the first would compare plots instead of taking them in
        // anew, which is what profile_again measures. The reset itself is within the timing.
        town.net.plots.reset();
        town.net.line.dispatch(message);
    }
    state.counters["MB"] = message.size() / 1e6;
}
BENCHMARK(profile_of_a_full_town)->Unit(benchmark::kMillisecond);

// The same again: every row is compared with the one held.
void profile_again(benchmark::State& state) {
    Town town;
    const std::string message = full_profile();
    // The first dispatch is untimed and gives the session the rows that later passes are compared
    // with.
    town.net.line.dispatch(message);
    for (auto _ : state) town.net.line.dispatch(message);
}
BENCHMARK(profile_again)->Unit(benchmark::kMillisecond);

void presence_among_100(benchmark::State& state) {
    Town town;
    std::vector<std::string> messages;
    // The messages are written in advance, so only reading and applying them is timed. The loop
    // goes round them: the 101st dispatch is user 1 again, by then already known.
    for (int user = 1; user <= 100; ++user) {
        RemotePlayer player{
            .user_id = user, .username = "jugador" + std::to_string(user), .x = 1.25f * user, .y = 6, .z = -3.5f, .rot_y = 1.5f};
        messages.push_back(message_text(Say::presence_update, player));
    }
    size_t i = 0;
    for (auto _ : state) town.net.line.dispatch(messages[i++ % messages.size()]);
}
BENCHMARK(presence_among_100)->Unit(benchmark::kMicrosecond);

// An answer to an action that changes one tile of a full farm: read, applied, told.
void tile_patch_on_a_full_farm(benchmark::State& state) {
    Town town;
    // The farms must be there first, since the patch names slot 3 of this profile.
    town.net.line.dispatch(full_profile());
    // Cell 5,5 is tile 145 of the 600, as 5 * 28 + 5 shows, so the patch meets a tile that the
    // farm already has.
    const std::string message =
        R"({"op":"sow_ok","gold":5,"xp":9,"tile_patch":{"slot_id":3,"cell_x":5,"cell_y":5,"crop_type":"seed_corn","crop_stage":"SEEDLING","planted_at":1800000009}})";
    for (auto _ : state) town.net.line.dispatch(message);
}
BENCHMARK(tile_patch_on_a_full_farm)->Unit(benchmark::kMicrosecond);

}  // namespace
