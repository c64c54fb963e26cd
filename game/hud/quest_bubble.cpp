/*
 * Shows the next task in a framed bubble and all tasks in a card that fades and grows into view.
 * Both are built once, start hidden and take their texts from the net in refresh(). The bubble
 * speaks of the main task first, then of an open daily one, and otherwise says when new ones come;
 * fit() sizes it afterwards, as the width for the words depends on what refresh() has shown. The
 * card's open() and close() share one animation that can be turned round midway. Offline the
 * bubble hides and the card closes.
 */
#include "game/hud/quest_bubble.h"

#include "engine/gui/gui.h"
#include "game/hud/hud_looks.h"
#include "game/ui_kit/icon_catalog.h"
#include "game/ui_kit/widgets.h"
#include "rules/own_player.h"
#include "rules/quest_texts.h"
#include "session/game_net.h"

#include <algorithm>
#include <utility>

namespace {

constexpr const char *FRAME = "hud_quest_bubble.png", *MARK = "hud_quest_mark.png";
constexpr Rect MARK_AT{0.845f, 0.361f, 0.085f, 0.278f};  // in the frame
constexpr Sides WORDS_AT{0.07f, 0.14f, 0.83f, 0.86f};
constexpr float FULL = 0.62f;                // of its height, where many lines fill it
// Has to match the separator in the quest's line, spaces included; if it is not found there,
// refresh() leaves the line whole.
constexpr std::string_view POINT = "  ·  ";  // before the progress of the main task
constexpr Color INK{0.22f, 0.16f, 0.1f}, BROWN{0.42f, 0.28f, 0.16f}, GOLD{0.98f, 0.82f, 0.28f};

StyleBox card_box() {
    return {.fill = {0.05f, 0.09f, 0.07f, 0.94f},
            .border = {0.95f, 0.78f, 0.22f, 0.65f},
            .border_width = {4, 1, 1, 1},
            .radius = 20,
            .shadow = UIT::black(0.55f),
            .shadow_size = 18,
            .shadow_offset = {0, 6},
            .margin = {UIT::hud_px(20), UIT::hud_px(18)}};
}
StyleBox portrait_box() {
    return {.fill = {0.08f, 0.12f, 0.1f, 0.85f}, .border = {0.95f, 0.78f, 0.22f, 0.35f}, .border_width = 1, .radius = 14, .margin = 4};
}

}  // namespace

// --- the bubble ---

QuestBubble::QuestBubble() : Control("HudQuestBubble") {
    join(id("covers_words"));
    set_pointer_mode(PointerMode::take);
    set_pointer_shape(PointerShape::hand);
    const ImagePtr frame = UIT::chrome_texture(FRAME);
    const float width = UIT::hud_px(UIT::small_screen() ? 240 : frame ? 268 : 220);
    // The size fit() starts from: its width is the most the bubble takes, its height the least.
    // The height follows the frame's proportions, or is fixed without a frame.
    _usual = {width, frame ? width * static_cast<float>(frame->height) / static_cast<float>(frame->width) : UIT::hud_px(56)};
    set_min_size(_usual);
    hud::add_frame(*this, FRAME);
    _mark = add<Picture>(UIT::chrome_texture(MARK));
    _mark->set_anchors({MARK_AT.x, MARK_AT.y, MARK_AT.x + MARK_AT.w, MARK_AT.y + MARK_AT.h});

    auto* row = add<RowBox>(UIT::hud_px(7));
    // The row gets its anchors in fit(), because its right edge depends on whether the mark is
    // shown.
    _words = row;
    auto* key = row->add<ColumnBox>(0.0f);
    key->set_align(Align::start, Align::center);
    add_hud_icon(*key, "quest", 20);
    _key = UIT::apply_hud_label(key->add<Label>(Text::plain("[J]")), true, 9);
    _key->join(id("names_keys"));
    _key->set_text_color(BROWN);
    _key->set_text_align(TextAlign::center);
    auto* between = row->add<Separator>(BROWN.with_alpha(0.35f), 1.0f, true);
    if (UIT::small_screen()) {  // the words need the room
        key->set_shown(false);
        between->set_shown(false);
    }
    auto* lines = row->add<ColumnBox>(0.0f);
    _lines = lines;
    lines->set_grow(1);
    lines->set_align(Align::fill, Align::center);
    _line = UIT::apply_hud_label(lines->add<Label>(), false, 12);
    _line->set_text_color(INK);
    _line->set_face(FontFace::bold);
    _line->set_ellipsis(true);
    _line->set_max_lines(2);
    _how = UIT::apply_hud_label(lines->add<Label>(), false, 10);
    _how->set_text_color(BROWN);
    _how->set_wrap(true);
    _how->set_ellipsis(UIT::small_screen());
    _how->set_max_lines(2);
    // Hidden until the first refresh() with a net that is online.
    set_shown(false);
}

// What needs more lines beside one's needs, which are wide at home, gets them on a phone.
void QuestBubble::fit(Vec2 room) {
    Sides at = WORDS_AT;
    // Without the mark the words run on to where it would end, at 0.845 + 0.085 = 0.93 of the
    // width instead of 0.83. So refresh(), which shows or hides the mark, belongs before this.
    if (!_mark->shown()) at.right = MARK_AT.x + MARK_AT.w;
    _words->set_anchors(at);
    const float width = std::min(_usual.x, room.x);
    // The height at which the words take up no more than 0.62 of the bubble: words 50 high ask for
    // about 81. Larger screens ask for nothing and keep the usual height.
    const float needed = UIT::small_screen() ? least_height(_lines, width * (at.right - at.left)) / FULL : 0;
    // The usual height wins over the room. With 70 as usual and 81 needed, a room of 90 gives 81
    // and a room of 60 still gives 70.
    set_min_size({width, std::max(_usual.y, std::min(needed, room.y))});
}

void QuestBubble::refresh(const GameNet& net) {
    set_shown(net.is_online());
    if (!net.is_online()) return;
    const OwnPlayer& me = net.me;
    // How the main task is done stands on the guide's own card.
    Text line = QuestCatalog::progress_line(me.active_quest), how;
    // The dailies are asked for only when there is no main task, so a main task always takes the
    // bubble.
    const std::string dailies = line.empty() ? QuestCatalog::daily_summary(me.daily_quests) : "";
    // The mark stands for something left to do, so it is missing when both texts are empty.
    _mark->set_shown(!line.empty() || !dailies.empty());
    if (!dailies.empty()) {
        std::string first = dailies.substr(0, dailies.find('\n'));
        // The summary's first line and the first uncompleted daily have to be the same task,
        // because line comes from the one and how from the other.
        const auto open = std::find_if(me.daily_quests.begin(), me.daily_quests.end(), [](const Quest& q) { return !q.completed; });
        how = QuestCatalog::hint_line(*open);
        if (UIT::small_screen()) {  // what to do would be cut, and is read with a tap
            // Drops the last word, as the count moves to the second line: "Water crops 3/10"
            // becomes "Water crops" with "3/10" below. With a need of 1 the words are left whole.
            if (open->need > 1) first.resize(first.rfind(' '));
            how = Text::pattern("%d/%d", {open->progress, std::max(1, open->need)});
        }
        line = Text::plain(std::move(first));
    } else if (line.empty()) {
        // Having no dailies at all gives the plain title; having some, but none open, says that
        // all are done.
        line = me.daily_quests.empty() ? "ui.quest.title" : "ui.quest.all_done";
        how = QuestCatalog::next_dailies(me.daily_quests, net.server_time());
    } else if (std::string words = line.str(); words.rfind(POINT) != std::string::npos) {
        // The last separator counts, so one inside the title stays. "Plant wheat  ·  2/5" becomes
        // two lines on a small screen, and "Plant wheat   2/5" in one text elsewhere. Positions
        // and POINT.size() are both in bytes, so the two-byte point is cut out whole.
        const size_t point = words.rfind(POINT);
        if (UIT::small_screen()) {  // title and progress have a line each
            line = Text::plain(words.substr(0, point));
            how = Text::plain(words.substr(point + POINT.size()));
        } else {  // where the line breaks, a point would be left alone at its end
            line = Text::plain(words.replace(point, POINT.size(), "   "));
        }
    }
    _line->set_text(std::move(line));
    _line->set_wrap(how.empty());  // a long one ends with what counts: how much is done
    _how->set_shown(!how.empty());
    _how->set_text(std::move(how));
}

// --- the card ---

QuestCard::QuestCard() : CenterBox("QuestCard") {
    fill_parent();
    join(id("quest_card"));
    set_shown(false);
    _panel = add<Panel>(card_box());
    _panel->set_min_width(UIT::hud_px(UIT::small_screen() ? 350 : 440));
    _panel->set_pointer_mode(PointerMode::take);
    _panel->join(id("quest_panel"));
    _panel->clicked.connect(this, [this] { close(); });
    auto* rows = _panel->add<ColumnBox>(UIT::hud_px(10));

    auto* head = rows->add<RowBox>(UIT::hud_px(8));
    add_hud_icon(*head, "quest", 22);
    Label* title = hud::add_text(*head, 18, GOLD, "ui.quest.title");
    title->set_name("QuestModalTitle");
    title->set_grow(1);
    hud::add_text(*head, 11, UIT::C_MUTED, "ui.session.close_j")->set_name("QuestCloseHint");
    rows->add<Separator>(GOLD.with_alpha(0.45f), 2.0f);

    auto* content = rows->add<RowBox>(UIT::hud_px(12));
    // Without a portrait the pointer stays null and the text has the row to itself; move() tests
    // for that.
    if (ImagePtr face = IconCatalog::npc_portrait_texture()) {
        _portrait = content->add<Panel>(portrait_box());
        _portrait->set_align(Align::start, Align::start);
        _portrait->add<Picture>(std::move(face))->set_min_size({UIT::hud_px(72), UIT::hud_px(116)});
    }
    _body = UIT::apply_hud_label(content->add<RichText>(), false, 13);
    _body->set_grow(1);
}

void QuestCard::refresh(const GameNet& net) {
    if (!net.is_online()) return close();
    const Text tasks = Text::plain(QuestCatalog::modal_bbcode(net.me.active_quest, net.me.daily_quests));
    const Text next = QuestCatalog::next_dailies(net.me.daily_quests, net.server_time());
    // The line break is added only when something follows it.
    _body->set_marked(next.empty() ? tasks : Text::pattern("%s\n%s", {tasks, next}));
}

// With all anchors at zero the offsets are plain coordinates in the parent. They replace the
// filling of the parent set in the constructor, and the panel is centred within them.
void QuestCard::stand_in(const Rect& room) { set_anchors({}, {room.x, room.y, room.x + room.w, room.y + room.h}); }

void QuestCard::open() {
    // A call while the card is open or opening does nothing, so the animation does not start over;
    // close() keeps the same rule.
    if (!_open) move(true);
}
void QuestCard::close() {
    if (_open) move(false);
}

// From wherever an earlier move left it, so that a second press turns it back at once.
void QuestCard::move(bool opening) {
    // Two moves at once would both write opacity and scale, and a closing one could hide a card
    // that is opening again.
    if (_move) _move->stop();
    // A hidden card starts from 0 whatever opacity it was left with. One that had faded to 0.4
    // goes on from 0.4.
    const float from = shown() ? _panel->opacity() : 0.0f;
    // Changes at the start of the move, so is_open() is already false while the card fades out.
    _open = opening;
    // On a phone the words need the room between the buttons.
    if (_portrait) _portrait->set_shown(!UIT::small_screen());
    set_shown(true);
    Tween& tween = _panel->tween();
    _move = &tween;
    tween.run(opening ? 0.2f : 0.13f, opening ? Ease::cubic_out : Ease::quad_in, [this, from, opening](float t) {
        const float shown = lerp(from, opening ? 1.0f : 0.0f, t);
        _panel->set_opacity(shown);
        // The scale follows the opacity: 0.88 at 0, 0.94 at one half, and full size at 1.
        _panel->set_scale(0.88f + 0.12f * shown);
    });
    // Closing hides the card only after the fade, or the fade would not be seen.
    if (!opening) tween.on_end([this] { set_shown(false); });
}
