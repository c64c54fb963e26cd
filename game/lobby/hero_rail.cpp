/*
 * Shows the lobby's stories in turn. The constructor builds one set of labels, which show_slide()
 * fills from the current story, along with one dot per story. frame() counts the time a slide has
 * been visible, and advance() fades the old text out, swaps it and brings in the new one.
 */
#include "game/lobby/hero_rail.h"

#include "game/ui_kit/widgets.h"

namespace {

constexpr float HOLD_S = 5.5f, HEIGHT = 250;
constexpr Color WARM{1, 0.98f, 0.92f};

}  // namespace

HeroRail::HeroRail() : Container("HeroRail"), _slides(LobbyContent::hero_slides()) {
    auto* rows = add<ColumnBox>(UIT::px(14));
    rows->set_align(Align::fill, Align::center);
    _window = rows->add<Control>("Slide");
    _window->set_min_height(UIT::px(HEIGHT));
    _window->set_clipping(true);
    _content = _window->add<ColumnBox>(UIT::px(10));
    _content->fill_parent();
    static_cast<ColumnBox*>(_content)->set_content_align(Align::end);

    _badge = add_label(*_content, {}, 16);
    _badge->set_face(FontFace::bold);
    _badge->set_text_shadow(UIT::black(0.6f), {0, 1});
    _title = add_paragraph(*_content, {}, 50);
    _title->set_face(FontFace::headline);
    _title->set_outline(UIT::black(0.35f), UIT::px(2));
    _title->set_text_shadow(UIT::black(0.55f), {0, UIT::px(3)});
    _bar = _content->add<ColorRect>(UIT::C_GOLD);
    _bar->set_min_size({UIT::px(56), UIT::px(3)});
    _bar->set_align(Align::start, Align::center);
    _body = add_paragraph(*_content, {}, 19, {0.96f, 0.97f, 0.93f});
    _body->set_text_shadow(UIT::black(0.7f), {0, 1});

    _dots = rows->add<RowBox>(UIT::px(6));
    for (size_t i = 0; i < _slides.size(); ++i) {
        auto* dot = _dots->add<ColorRect>(UIT::white(0.3f));
        dot->set_align(Align::start, Align::center);
    }
    show_slide();
    // With one slide or none no frames run, so advance() never takes a remainder by zero.
    run_frames(_slides.size() > 1);
}

void HeroRail::frame(float delta_s) {
    // Time off screen does not count towards the hold.
    if (!shown_on_screen()) return;
    _held_s += delta_s;
    if (_held_s < HOLD_S) return;
    // The hold starts with the change, which itself takes 0.26 + 0.4 s, so a slide stands still
    // for about 4.8 of the 5.5 seconds.
    _held_s = 0;
    advance();
}

void HeroRail::show_slide() {
    if (_slides.empty()) return;
    const LobbyContent::Story& slide = _slides[_index];
    _badge->set_text(slide.badge.upper());
    _badge->set_text_color(slide.accent);
    _title->set_text(slide.title);
    _title->set_text_color(slide.accent.lightened(0.35f).lerp(WARM, 0.35f));
    _body->set_text(slide.body);
    _bar->set_color(slide.accent);
    size_t i = 0;
    for (Control* dot : _dots->controls()) {
        // The current dot is 20 wide and the others 7, so the row shows the place by shape as well
        // as by colour.
        const bool now = i++ == _index;
        static_cast<ColorRect*>(dot)->set_color(now ? slide.accent : UIT::white(0.3f));
        dot->set_min_size({UIT::px(now ? 20 : 7), UIT::px(5)});
    }
}

void HeroRail::advance() {
    // A change still running would move the same content as the new one.
    if (_change) _change->stop();
    // The index moves on at once, but text and dots follow only when show_slide() runs between the
    // two halves.
    _index = (_index + 1) % _slides.size();
    const auto stand = [this](float x, float opacity) {
        _content->fill_parent({x, 0, -x, 0});
        _content->set_opacity(opacity);
    };
    const float out = UIT::px(36), in = UIT::px(44);
    Tween& change = tween();
    _change = &change;
    // The old text goes from 0 to -36 while its opacity falls to 0; the new one is set unseen and
    // comes from 44 back to 0.
    change.run(0.26f, Ease::quad_in, [=](float t) { stand(-out * t, 1 - t); })
        .then()
        .call([this] { show_slide(); })
        .run(0.4f, Ease::cubic_out, [=](float t) { stand(in * (1 - t), t); });
}
