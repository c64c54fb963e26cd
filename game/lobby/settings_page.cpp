/*
 * Lays out the lobby's settings as one scrolling column: picture rows, sound rows, a review with
 * stars and a comment and, outside the web, a button to the log folder. The constructor builds it
 * all once and then hangs it on two signals. Being shown refreshes both groups of rows; a change
 * in the GameNet brings in the stars that the server holds. A review leaves through the telemetry
 * of the same GameNet, and nothing here waits for an answer.
 */
#include "game/lobby/settings_page.h"

#include "base/files.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/outside.h"
#include "game/ui_kit/settings_rows.h"
#include "game/ui_kit/star_row.h"
#include "rules/own_player.h"
#include "session/game_net.h"
#include "session/telemetry.h"

static void add_section(Node& rows, const char* title, const char* hint) {
    add_label(rows, title, SettingsRows::TEXT, UIT::C_LOBBY_GOLD)->set_face(FontFace::bold);
    if (hint) add_paragraph(rows, hint, SettingsRows::HINT, UIT::C_LOBBY_MUTED);
}

SettingsPage::SettingsPage(GameNet& net) : Panel("SettingsPage"), _net(net) {
    StyleBox glass = UIT::lobby_glass(22);
    glass.fill = {0.03f, 0.055f, 0.042f, 0.8f};
    glass.margin = UIT::px(24);
    set_box(glass);
    auto* rows = UIT::apply_v_scroll(add<ScrollBox>(), UIT::C_LOBBY_TAN)->add<ColumnBox>(UIT::px(12));
    add_label(*rows, "ui.settings.title", 34, UIT::C_LOBBY_TAN)->set_face(FontFace::headline);
    _picture = rows->add<SettingsRows>(SettingsRows::Group::picture);
    _sound = rows->add<SettingsRows>(SettingsRows::Group::sound);
    build_review(*rows);
    if (!outside::WEB) {
        add_section(*rows, "ui.settings.logs.title", "ui.settings.logs.hint");
        add_button(*rows, "ui.settings.logs.open", ButtonLook::lobby, [] {
            // The folder is made before it is opened, as there may be none yet.
            make_folders(user_path("logs/"));
            outside::open_address(user_path("logs/"));
        })->set_min_height(UIT::px(SettingsRows::ROW));
    }
    shown_changed.connect(this, [this](bool on) {
        if (!on) return;
        _picture->refresh();
        _sound->refresh();
    });
    _net.changed.connect(this, [this] { show_review(); });
    // The signal tells only of later changes, so what the net knows already is fetched by hand.
    // This has to come after build_review(), which makes the stars and the text it writes to.
    show_review();
}

void SettingsPage::build_review(Node& rows) {
    add_section(rows, "ui.settings.review.title", nullptr);
    _review = add_paragraph(rows, "ui.settings.review.hint", 14, UIT::C_LOBBY_MUTED);
    _stars = rows.add<StarRow>();
    _comment = UIT::apply_field(rows.add<TextField>("ui.settings.review.comment", "ReviewComment"));
    _comment->set_greatest_length(280);
    _comment->set_font_size(static_cast<float>(UIT::pxi(SettingsRows::TEXT)));
    _comment->set_min_height(UIT::px(SettingsRows::ROW));
    add_button(rows, "ui.settings.review.send", ButtonLook::lobby, [this] { send_review(); })->set_min_height(UIT::px(SettingsRows::ROW));
}

// What counts is what the server has.
void SettingsPage::show_review() {
    const int given = _net.me.my_review_stars;
    // Zero or less leaves the hint standing. The same number again is passed over, so that other
    // news from the net does not undo a choice not yet sent: with 4 known and 2 just picked, the 2
    // stays.
    if (given <= 0 || given == _known_stars) return;
    _known_stars = given;
    _stars->set_stars(given);
    _review->set_text({"ui.settings.review.current", {given}});
}

void SettingsPage::send_review() {
    if (!_net.is_online()) return toast(this, ToastKind::warn, "ui.settings.review.login");
    // Stars are a must, the comment may stay empty.
    if (_stars->stars() == 0) return toast(this, ToastKind::warn, "ui.settings.review.pick_stars");
    _net.telemetry.submit_review(_stars->stars(), _comment->text());
}
