/*
 * Fills the news strip once, on construction, from the texts of LobbyContent: four cards side by
 * side, each a glass panel with a column that add_card() hands back to be filled. Nothing is
 * refreshed later; the lobby makes a new strip when it is rebuilt.
 */
#include "game/lobby/news_rail.h"

#include "rules/lobby_content.h"

constexpr float TEXT = 15;

static void add_line(Node& rows, const LobbyContent::Line& line) {
    auto* row = rows.add<RowBox>(UIT::px(8));
    add_hud_icon(*row, line.icon_key, 20)->set_align(Align::start, Align::start);
    add_paragraph(*row, line.title_key, TEXT, UIT::C_TEXT)->set_grow(1);
}

NewsRail::NewsRail() : RowBox(UIT::px(10), "NewsRail") {
    const LobbyContent::Story story = LobbyContent::featured();
    // No heading, so the colour is not used; the story's badge takes that place.
    auto* featured = add_card(nullptr, {}, false);
    auto* badge = featured->add<RowBox>(UIT::px(6));
    if (*story.icon_key) add_hud_icon(*badge, story.icon_key, 22)->set_align(Align::start, Align::center);
    add_paragraph(*badge, story.badge, TEXT, UIT::C_GOLD)->set_grow(1);
    add_paragraph(*featured, story.title, 19, UIT::C_LOBBY_CREAM)->set_face(FontFace::bold);
    add_paragraph(*featured, story.body, TEXT, {0.88f, 0.92f, 0.86f});

    auto* offers = add_card("ui.lobby.news.in_game", UIT::C_HUD_ACCENT, true);
    for (const LobbyContent::Line& line : LobbyContent::highlights()) add_line(*offers, line);
    auto* soon = add_card("ui.lobby.news.coming", UIT::C_GOLD, false);
    for (const LobbyContent::Line& line : LobbyContent::coming_soon()) add_line(*soon, line);
    auto* notes = add_card("ui.lobby.news.updates", UIT::C_LOBBY_TAN, true);
    for (const LobbyContent::PatchNote& note : LobbyContent::patch_notes_visible()) {
        auto* row = notes->add<RowBox>(UIT::px(8));
        Label* version = add_label(*row, Text::plain(note.ver), TEXT, UIT::C_GOLD);
        // A common least width lines up the notes after versions of different length.
        version->set_min_width(UIT::px(72));
        version->set_align(Align::start, Align::start);
        add_paragraph(*row, LobbyContent::note_text(note), TEXT, UIT::C_MUTED)->set_grow(1);
    }
}

// Gives the column to fill.
ColumnBox* NewsRail::add_card(const char* heading, const Color& color, bool scrolls) {
    StyleBox box = UIT::lobby_glass(16);
    box.fill = {0.03f, 0.055f, 0.042f, 0.8f};
    box.margin = {UIT::px(14), UIT::px(10)};
    auto* card = add<Panel>(box);
    card->set_grow(1, 1);
    // All four grow alike, so text too long for its card is cut at the edge where the card does
    // not scroll.
    card->set_clipping(true);
    auto* rows = card->add<ColumnBox>(UIT::px(5));
    if (heading) add_paragraph(*rows, heading, TEXT, color)->set_face(FontFace::bold);
    // Otherwise the heading stays in place and only the inner column, the one returned, scrolls.
    if (!scrolls) return rows;
    auto* scroll = UIT::apply_v_scroll(rows->add<ScrollBox>(), UIT::C_LOBBY_TAN);
    scroll->set_grow(1, 1);
    return scroll->add<ColumnBox>(UIT::px(5));
}
