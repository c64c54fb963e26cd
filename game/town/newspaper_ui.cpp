/*
 * Lays out the town's paper in a window that draws everything itself. build() styles the frame and
 * keeps the body as _sheet; fill() empties that sheet and sets a whole edition on it, so it can
 * run any number of times but only after build(). open_for() takes the edition from current(),
 * remembers its id in _edition and reports the opening, and on_close() marks that remembered id as
 * read.
 */
#include "game/town/newspaper_ui.h"

#include "game/common/session_service.h"
#include "game/ui_kit/fold_box.h"
#include "game/ui_kit/widgets.h"
#include "session/plots.h"
#include "session/telemetry.h"

namespace {

constexpr Color PAPER{0.93f, 0.89f, 0.78f}, INK{0.12f, 0.1f, 0.08f}, INK_MUTED{0.35f, 0.3f, 0.24f}, RULE{0.18f, 0.14f, 0.1f, 0.55f},
    ACCENT{0.55f, 0.12f, 0.1f};

void add_rule(Node& parent, float height) { parent.add<ColorRect>(RULE)->set_min_height(height); }

// Stories carry finished wording, so it goes in as plain text, while the heads and the foot are
// given as "ui.paper." keys.
Label* add_ink(Node& parent, std::string text, float size, const Color& color) {
    Label* label = add_label(parent, Text::plain(std::move(text)), size, color);
    label->set_wrap(true);
    return label;
}

// Only the title always gets a row. An empty kicker or body adds none, so it leaves no gap in the
// column.
void add_story(Node& parent, const NewspaperCatalog::PaperItem& story, bool lead) {
    auto* rows = parent.add<ColumnBox>(UIT::px(4));
    if (!story.kicker.empty()) add_ink(*rows, upper_case(story.kicker), 13, ACCENT);
    add_ink(*rows, story.title, lead ? 24.0f : 17.0f, INK)->set_face(FontFace::bold);
    if (!story.body.empty()) add_ink(*rows, story.body, lead ? 15.0f : 14.0f, INK_MUTED);
}

}  // namespace

NewspaperUI::NewspaperUI() : GameWindow("NewspaperUI", {.width = 760, .height = 780, .layer = 55, .close_on_ground = true}) {}

void NewspaperUI::build(ColumnBox& body) {
    frame_panel().set_box({.fill = PAPER,
                           .border = {0.22f, 0.16f, 0.1f},
                           .border_width = 2,
                           .radius = 4,
                           .shadow = UIT::black(0.5f),
                           .shadow_size = 18,
                           .margin = {UIT::px(28), UIT::px(20)}});
    _sheet = &body;
}

// Without a game session the edition is made from a default World, so the window can still show a
// paper.
NewspaperCatalog::Edition NewspaperUI::current() const {
    const GameNet* net = game_net_if_any(this);
    return NewspaperCatalog::current_edition(net ? net->plots.newspaper_world() : NewspaperCatalog::World{});
}

// The id is stored before the window opens, and the sheet is filled after open(), because fill()
// writes into _sheet, which build() sets. The id, the sheet and the telemetry all come from the
// one edition taken here.
bool NewspaperUI::open_for(const Visit&) {
    GameNet* net = game_net_if_any(this);
    const NewspaperCatalog::Edition edition = current();
    _edition = edition.id;
    open();
    fill(edition);
    if (net) net->telemetry.report_ui("menu", "newspaper", _edition);
    return true;
}

// Draws the sheet again from a newly taken edition; _edition keeps the id from the opening.
void NewspaperUI::remade() { fill(current()); }

// Nothing is marked without a session, nor when _edition is empty.
void NewspaperUI::on_close() {
    GameNet* net = game_net_if_any(this);
    if (net && !_edition.empty()) net->plots.mark_newspaper_read(_edition);
}

void NewspaperUI::fill(const NewspaperCatalog::Edition& edition) {
    _sheet->free_children();
    auto* head = _sheet->add<RowBox>(UIT::px(10));
    auto* names = head->add<ColumnBox>(UIT::px(2));
    names->set_grow(1);
    Label* masthead = add_ink(*names, edition.masthead, 40, INK);
    masthead->set_face(FontFace::bold);
    masthead->set_text_align(TextAlign::center);
    add_ink(*names, edition.subtitle, 14, INK_MUTED)->set_text_align(TextAlign::center);
    Button* leave = add_close_button(*head, [this] { close(); });
    leave->set_text_color(PAPER);
    StyleBox brown{.fill = Color(0.28f, 0.2f, 0.13f), .radius = UIT::px(8)};
    leave->set_box(brown);
    brown.fill = Color(0.42f, 0.31f, 0.2f);
    for (const ControlState state : {ControlState::hover, ControlState::pressed, ControlState::hover_pressed}) {
        leave->set_box(state, brown);
        leave->set_text_color(state, PAPER);
    }
    add_rule(*_sheet, 2);

    // Only the stories lie in the scroll box, which grows to take the free height. The masthead
    // above and the foot below are children of the sheet, so they stay in view.
    auto* scroll = _sheet->add<ScrollBox>();
    UIT::apply_v_scroll(scroll, INK_MUTED);
    scroll->set_grow(1, 1);
    auto* stories = scroll->add<ColumnBox>(UIT::px(12));
    // The title decides whether there is a lead story: without one, neither the story nor the rule
    // below it is added.
    if (!edition.featured.title.empty()) {
        add_story(*stories, edition.featured, true);
        add_rule(*stories, 1);
    }
    auto* columns = stories->add<FoldBox>(UIT::px(18));
    const auto column = [&](const char* head_text, const std::vector<NewspaperCatalog::PaperItem>& items) {
        auto* rows = columns->add<ColumnBox>(UIT::px(12));
        rows->set_grow(1);
        rows->set_min_width(UIT::px(300));
        add_label(*rows, head_text, 14, INK)->set_face(FontFace::bold);
        for (const NewspaperCatalog::PaperItem& item : items) add_story(*rows, item, false);
    };
    column("ui.paper.sec.headlines", edition.headlines);
    columns->add<ColorRect>(RULE)->set_min_width(1);
    column("ui.paper.sec.world", edition.world);
    add_label(*_sheet, "ui.paper.foot", 13, INK_MUTED)->set_text_align(TextAlign::center);
}
