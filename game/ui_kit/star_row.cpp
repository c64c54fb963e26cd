/*
 * Five buttons act as one rating: pressing the n-th lights the first n, then emits `picked` with
 * that count.
 */
#include "game/ui_kit/star_row.h"

StarRow::StarRow(float size) : RowBox(UIT::px(8), "Stars") {
    const ImagePtr icon = UIT::hud_icon_texture("star");
    _pictures = icon != nullptr;
    for (int i = 0; i < 5; ++i) {
        _star[i] = UIT::apply_lobby_discord(add<Button>(Text(), "star" + std::to_string(i + 1)));
        _star[i]->set_min_size({UIT::px(size * 2), UIT::px(size * 1.8f)});
        if (icon) _star[i]->set_icon(icon, UIT::px(size));
        _star[i]->pressed.connect(this, [this, i] {
            // The stars are set before the signal goes out, so a listener that reads stars() finds
            // the new count.
            set_stars(i + 1);
            picked.emit(_stars);
        });
    }
    set_stars(0);
}

void StarRow::set_stars(int stars) {
    _stars = clamp(stars, 0, 5);
    for (int i = 0; i < 5; ++i) {
        const bool lit = i < _stars;
        if (_pictures) _star[i]->set_icon_tint(lit ? Color(1, 0.85f, 0.3f) : UIT::white(0.35f));
        else _star[i]->set_text(Text::plain(lit ? "*" : "·"));
    }
}
