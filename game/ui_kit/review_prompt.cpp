/*
 * Counts time played online, keeps it in a settings file and opens a window asking for stars once
 * enough has gathered, no snooze is running and the player has been quiet for a while. frame()
 * does the waiting; input events and is_busy() set the quiet time back to zero. The window ends in
 * one of two ways: send() finishes the matter for good, later() stores a date before which it is
 * not opened again. Both save before they close.
 */
#include "game/ui_kit/review_prompt.h"

#include "base/settings.h"
#include "base/time.h"
#include "engine/scene/node3d.h"
#include "game/common/driving.h"
#include "game/common/session_service.h"
#include "game/ui_kit/game_ui_state.h"
#include "game/ui_kit/star_row.h"
#include "game/ui_kit/widgets.h"
#include "rules/own_player.h"
#include "session/telemetry.h"

namespace {
constexpr const char* FILE_NAME = "review_prompt.cfg";
constexpr float RESTS_S = 20;  // who works makes shorter pauses

struct ReviewSection {
    int64_t playtime_sec = 0, snooze_until = 0;
    bool done = false;
};
// The outer struct gives the file its one section, review.
struct ReviewFile {
    ReviewSection review;
};

}  // namespace

TB_FIELDS(ReviewSection, TB_FIELD(playtime_sec), TB_FIELD(snooze_until), TB_FIELD(done))
TB_FIELDS(ReviewFile, TB_FIELD(review))

ReviewPrompt::ReviewPrompt() : GameWindow("ReviewPrompt", {.width = 420, .layer = 120}) {
    ReviewFile file;
    load_settings(FILE_NAME, file);
    // A negative number in the file would put the question off, so it counts as 0.
    _play_sec = std::max(0.0, static_cast<double>(file.review.playtime_sec));
    _snooze_until = file.review.snooze_until;
    _done = file.review.done;
    set_mode(NodeMode::always);
    // Once done it gets no frames at all, so it neither counts nor asks.
    run_frames(!_done);
}

void ReviewPrompt::save() const { save_settings(FILE_NAME, ReviewFile{{static_cast<int64_t>(_play_sec), _snooze_until, _done}}); }

void ReviewPrompt::end_for_good() {
    _done = true;
    run_frames(false);
    save();
}

void ReviewPrompt::entering() {
    GameWindow::entering();
    auto* input = tree()->service<Input>();
    // Entering the tree a second time adds no second listener.
    if (!input || _hears) return;
    _hears = input->listen(InputStage::early, this, [this](const InputEvent&) {
        // Any event counts as activity. It is only noted, and the false lets it go on to the
        // others.
        _rests_s = 0;  // looking around, too
        return false;
    });
}

// Whoever walks, drives, fells a tree, builds or reads is not to be disturbed.
bool ReviewPrompt::is_busy() {
    const auto* player = tree()->first<Node3D>(id("player"));
    const auto* input = tree()->service<Input>();
    const Vec3 at = player ? player->world_position() : Vec3(0);
    // Compares with the last position and stores the new one in the same step. It stands ahead of
    // the other tests so that _at is brought up to date on every call, whichever of them is true.
    // The limit is per frame: 0.02 at 60 frames a second is a speed of 1.2.
    const bool moves = glm::distance(at, std::exchange(_at, at)) > 0.02f;
    return moves || driven_vehicle(*tree()) || (input && input->held(MouseButton::left)) || GameUIState::blocks_gameplay(*tree()) ||
        GameUIState::keys_held(*tree());
}

// Only time online counts, and the question waits for a quiet moment without any window.
void ReviewPrompt::frame(float delta_s) {
    const GameNet* net = game_net_if_any(this);
    // While the window is open or the player offline, both the play time and the quiet time stand
    // still.
    if (is_open() || !net || !net->is_online()) return;
    // A rating known to the server session ends the question here too, even if it was not given in
    // this window.
    if (net->me.my_review_stars > 0) return end_for_good();
    _play_sec += delta_s;
    _since_save += delta_s;
    // Saved every 30 seconds rather than each frame; a crash loses about that much play time at
    // most.
    if (_since_save >= SAVE_EVERY) {
        _since_save = 0;
        save();
    }
    // One busy frame starts the 20 seconds over.
    _rests_s = is_busy() ? 0 : _rests_s + delta_s;
    if (_rests_s < RESTS_S) return;
    if (_play_sec >= NEED_SEC && unix_time() >= static_cast<double>(_snooze_until)) open();
}

void ReviewPrompt::build(ColumnBox& body) {
    auto* head = body.add<RowBox>(UIT::px(6));
    auto* balance = head->add<Control>();  // so that the title stands in the middle
    Label* title = add_paragraph(*head, "ui.review.title", 20, UIT::C_LOBBY_CREAM);
    title->set_face(FontFace::bold);
    title->set_text_align(TextAlign::center);
    title->set_grow(1);
    balance->set_min_size(add_close_button(*head, [this] { later(); })->min_size());
    add_paragraph(body, "ui.review.body", 13, {0.82f, 0.9f, 0.84f})->set_text_align(TextAlign::center);

    // Read before _stars is replaced, so that a rebuilt window keeps the stars already picked. The
    // old row must therefore still exist when build() runs again.
    const int stars = _stars ? _stars->stars() : 0;
    _stars = body.add<StarRow>();
    _stars->set_align(Align::center, Align::start);
    _stars->set_stars(stars);
    // Picking a star wipes the reminder to pick one.
    _stars->picked.connect(this, [this](int) { tell({}); });

    _comment = UIT::apply_field(body.add<TextField>("ui.review.comment_ph", "comment"));
    _comment->set_greatest_length(280);
    _comment->set_min_height(static_cast<float>(UIT::pxi(36)));
    _status = add_paragraph(body, {}, 11, UIT::C_GOLD);
    _status->set_text_align(TextAlign::center);
    add_button(body, "ui.review.send", ButtonLook::gold, [this] { send(); })->set_min_height(static_cast<float>(UIT::pxi(42)));
    add_button(body, "ui.review.later", ButtonLook::secondary, [this] { later(); })->set_min_height(static_cast<float>(UIT::pxi(36)));
    tell({});
}

// Each opening starts empty, without what was picked or typed before it was put off.
void ReviewPrompt::on_open() {
    _stars->set_stars(0);
    _comment->set_text("");
    tell({});
}

// An empty text hides the line as well, so that it takes no room.
void ReviewPrompt::tell(const Text& status) {
    _status->set_text(status);
    _status->set_shown(!status.empty());
}

void ReviewPrompt::send() {
    // Without stars or a connection the window stays open with a message, and what was entered is
    // kept for another try.
    if (_stars->stars() == 0) return tell("ui.review.pick_stars");
    GameNet* net = game_net_if_any(this);
    if (!net || !net->telemetry.submit_review(_stars->stars(), _comment->text())) return tell("ui.review.no_conn");
    end_for_good();
    close();
}

// The close button, the close key and "later" all lead here. The play time is kept, so after the
// snooze the next quiet moment online is enough.
void ReviewPrompt::later() {
    _snooze_until = static_cast<int64_t>(unix_time() + SNOOZE_SEC);
    save();
    close();
}
