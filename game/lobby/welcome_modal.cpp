/*
 * Turns a row of slides by itself, and wraps words, dots and buttons around it. Each change of
 * slide goes through go_to, which wraps the index, restarts the time, shows the picture and then
 * emits slide_changed; the modal answers by setting the texts and the dots. The frame call counts
 * the time and fits the picture to the window. Whoever listens to closed hears the state of the
 * check box just before the modal frees itself.
 */
#include "game/lobby/welcome_modal.h"

#include "engine/gui/gui.h"
#include "engine/input/input.h"
#include "engine/resources/load.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/ui_kit/fold_box.h"

namespace {

constexpr const char* FOLDER = "assets/ui/lobby/welcome/";
constexpr float SLIDE_S = 5, PICTURE = 500, WIDTH = 620, SMALL_WIDTH = 760, ARROW = 40;
constexpr Color FRAME{0.03f, 0.06f, 0.04f};
constexpr struct {
    const char* picture;
    Color tint;
} SLIDES[] = {  // the tint in place of a picture that is missing
    {"welcome_01_parcela.png", {0.18f, 0.38f, 0.22f}},      {"welcome_02_cosecha.png", {0.42f, 0.36f, 0.14f}},
    {"welcome_03_animales.png", {0.35f, 0.28f, 0.18f}},     {"welcome_04_construccion.png", {0.22f, 0.32f, 0.42f}},
    {"welcome_05_camion.png", {0.28f, 0.30f, 0.38f}},       {"welcome_06_concesionario.png", {0.38f, 0.22f, 0.18f}},
    {"welcome_07_supermercado.png", {0.20f, 0.34f, 0.28f}}, {"welcome_08_festival.png", {0.45f, 0.28f, 0.38f}},
    {"welcome_09_mapa.png", {0.16f, 0.28f, 0.38f}},         {"welcome_10_boutique.png", {0.32f, 0.22f, 0.38f}},
    {"welcome_11_plaza.png", {0.24f, 0.30f, 0.22f}},        {"welcome_12_atardecer.png", {0.38f, 0.28f, 0.16f}}};
// The dots and the wrap in go_to follow this number, so a new slide needs a row above and its two
// texts under the next index.
constexpr int COUNT = static_cast<int>(std::size(SLIDES));

std::string picture_path(int index) { return std::string(FOLDER) + SLIDES[index].picture; }

}  // namespace

// --- the carousel ---

WelcomeCarousel::WelcomeCarousel() : RowBox(UIT::px(14), "Carousel") {
    set_content_align(Align::center);
    add_arrow("‹", -1);
    _frame = add<Panel>(StyleBox{.fill = FRAME, .radius = 14, .margin = UIT::px(6)});
    _frame->set_clipping(true);
    _picture = _frame->add<Picture>();
    // Lets a press through to the frame behind it, where swipe listens.
    _picture->set_pointer_mode(PointerMode::ignore);
    _frame->set_pointer_handler([this](const PointerEvent& event) { return swipe(event); });
    add_arrow("›", 1);
    run_frames();
}

void WelcomeCarousel::add_arrow(const char* sign, int step) {
    auto* arrow = add_button(*this, Text::plain(sign), ButtonLook::secondary, nullptr);
    arrow->set_name(step < 0 ? "Previous" : "Next");
    arrow->set_focusable(false);
    arrow->set_min_size(Vec2(UIT::px(40)));
    arrow->set_align(Align::center, Align::center);
    arrow->pressed.connect(this, [this, step] { go_to(_index + step); });
}

// The next picture lies at the right: a finger that moves to the left fetches it.
bool WelcomeCarousel::swipe(const PointerEvent& event) {
    constexpr float LEAST = 30;
    if (event.kind == PointerEvent::Kind::press) _swipe_from = event.at.x;
    // A move returns false and changes nothing; the slide turns when the finger lifts.
    if (event.kind != PointerEvent::Kind::release) return event.kind == PointerEvent::Kind::press;
    const float way = event.at.x - _swipe_from;
    // At a scale of 1, a way from 300 to 250 is -50, which passes the 30 and goes one on. A
    // shorter way leaves the slide as it is.
    if (std::fabs(way) >= UIT::px(LEAST)) go_to(_index + (way < 0 ? 1 : -1));
    return true;
}

void WelcomeCarousel::go_to(int index) {
    // The added COUNT is for steps below zero, where % gives a negative rest: with 12 slides -1
    // becomes 11, and 12 becomes 0.
    _index = (index % COUNT + COUNT) % COUNT;
    // A slide fetched by an arrow, a dot or a swipe also gets its full time.
    _shown_s = 0;
    show_picture();
    slide_changed(_index);
}

void WelcomeCarousel::show_picture() {
    const std::string path = picture_path(_index);
    // While this is false, frame() looks again, so a picture that arrives later takes the place of
    // the tint.
    _there = packaged().exists(path);
    _picture->set_image(_there ? load<Image>(path) : nullptr);
    forget_loaded<Image>(path);  // a megabyte each, and seldom seen twice
    // Copied so that radius and margin stay as they were and the fill alone changes.
    StyleBox box = _frame->box();
    box.fill = _there ? FRAME : SLIDES[_index].tint;
    _frame->set_box(box);
    _picture->tween().run(0.18f, Ease::linear, [picture = _picture](float t) { picture->set_opacity(t); });
}

void WelcomeCarousel::frame(float delta_s) {
    // As large as the window leaves room for, beside all that is read.
    const Vec2 screen = gui() ? gui()->size() : Vec2(INFINITY);
    const float others = UIT::phone_lies(screen) ? 330 : UIT::small_screen() ? 440 : 400;
    // Lying, the words stand beside it, in the other half.
    const float wide = UIT::phone_lies(screen) ? UIT::px(SMALL_WIDTH) / 2 : screen.x - UIT::px(40);
    // The picture is a square, so the scarcer direction decides. In an upright layout of 1280 by
    // 720 at a scale of 1, with 400 for the rest, the height leaves 320 and the width 1280 - 40 -
    // 80 - 40 = 1120: the side is 320, within the limits of 60 and 500.
    const float room = std::min(screen.y - UIT::px(others), wide - 2 * ARROW - UIT::px(40));
    const float side = clamp(room, UIT::px(60), UIT::px(PICTURE));
    // Set on a change alone, as this runs every frame.
    if (_frame->min_size().y != side) _frame->set_min_size({side, side});
    if (!_there && packaged().exists(picture_path(_index))) show_picture();  // in the browser most come while one reads
    _shown_s += delta_s;
    if (_shown_s >= SLIDE_S) go_to(_index + 1);
}

// --- the modal ---

WelcomeModal::WelcomeModal() : GuiLayer(20, "WelcomeModal") {
    auto* rows = add_lobby_modal(*this, UIT::small_screen() ? SMALL_WIDTH : WIDTH);
    auto* title = add_label(*rows, "ui.lobby.welcome.title", 32, UIT::C_LOBBY_CREAM);
    title->set_face(FontFace::headline);
    title->set_text_align(TextAlign::center);
    add_label(*rows, "ui.lobby.welcome.subtitle", 16, UIT::C_LOBBY_MUTED)->set_text_align(TextAlign::center);
    // On a phone that lies on its side the words stand beside the picture.
    auto* fold = UIT::small_screen() ? rows->add<FoldBox>(UIT::px(16)) : nullptr;
    // Without a fold, picture and words go straight into the same column.
    _carousel = fold ? fold->add<WelcomeCarousel>() : rows->add<WelcomeCarousel>();
    ColumnBox* words = rows;
    if (fold) {
        words = fold->add<ColumnBox>(UIT::px(8));
        words->set_min_width(UIT::px(330));
        words->set_grow(1);
        words->set_align(Align::fill, Align::center);
    }
    _dots = words->add<RowBox>(0);
    _dots->set_content_align(Align::center);
    for (int i = 0; i < COUNT; ++i) {
        auto* area = _dots->add<Control>();
        // The area keeps its width while the dot inside grows from 8 to 18, so the row does not
        // shift and a small dot is still easy to hit.
        area->set_min_size(Vec2(UIT::px(20)));
        area->set_pointer_mode(PointerMode::take);
        area->set_pointer_shape(PointerShape::hand);
        area->clicked.connect(this, [this, i] { _carousel->go_to(i); });
        area->add<Panel>()->set_pointer_mode(PointerMode::ignore);
    }
    _title = add_paragraph(*words, {}, 21, UIT::C_LOBBY_GOLD);
    _title->set_face(FontFace::bold);
    _title->set_text_align(TextAlign::center);
    _body = add_paragraph(*words, {}, 17, UIT::C_TEXT);
    _body->set_text_align(TextAlign::center, Align::start);
    _body->set_min_height(UIT::px(48));

    _never = add_lobby_check(*rows, "Never", "ui.lobby.welcome.dont_show", UIT::C_LOBBY_MUTED);
    auto* buttons = rows->add<RowBox>(UIT::px(12));
    auto* skip = add_button(*buttons, "ui.lobby.welcome.skip", ButtonLook::secondary, [this] { close(); });
    _start = add_button(*buttons, "ui.lobby.welcome.start", ButtonLook::lobby, [this] { close(); });
    for (Button* button : {skip, _start}) {
        button->set_grow(1);
        button->set_min_height(UIT::px(50));
        button->set_font_size(static_cast<float>(UIT::pxi(18)));
    }
    _carousel->slide_changed.connect(this, &WelcomeModal::show_slide);
    // Must come last: it emits slide_changed, and show_slide needs the connection, the dots and
    // both labels to fill in the first slide.
    _carousel->go_to(0);
}

void WelcomeModal::ready() {
    _start->focus();
    tree()->service<Input>()->listen(
        InputStage::early, this,
        [this](const InputEvent& event) {
        if (event.is_press(Key::escape)) close();
        return event.is_press(Key::escape);
        },
        number());
}

void WelcomeModal::show_slide(int index) {
    // Counts from 0 while the picture names count from 01: slide 0 shows welcome_01 with
    // lobby.welcome.0.title.
    const std::string key = "lobby.welcome." + std::to_string(index);
    _title->set_text(Text(key + ".title"));
    _body->set_text(Text(key + ".body"));
    int i = 0;
    for (Control* area : _dots->controls()) {
        const bool now = i++ == index;
        // The panel that the constructor put into the area as its first child; whatever is added
        // there must come after it.
        Control* dot = area->controls().front();
        dot->set_box(StyleBox{.fill = now ? UIT::C_LOBBY_GOLD : UIT::white(0.32f), .radius = 999});
        dot->pin({0.5f, 0.5f}, {0, 0}, {UIT::px(now ? 18 : 8), UIT::px(8)});
    }
}

void WelcomeModal::close() {
    // A second call while it is already going must not emit closed again.
    if (leaving()) return;
    // Before free(), since the answer is read from one of its children.
    closed(_never->on());
    free();
}
