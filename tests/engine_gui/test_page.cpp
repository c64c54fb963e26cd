// Every control on one page, with the styles that windows give them. Set TILLBROOK_PICTURES to a folder to look at it.
#include "tests/engine_gui/screen.h"

#include "base/random.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// Does nothing unless TILLBROOK_PICTURES is set, so an ordinary run writes no files. The folder is
// joined with a slash and ".png" is added, so callers pass a bare name.
void save(const Image& image, const std::string& name) {
    if (const char* folder = std::getenv("TILLBROOK_PICTURES")) write_png(image, std::string(folder) + "/" + name + ".png");
}

// Draws a test picture in code, so the page needs no asset files. Each call builds a new Image,
// even for the same side, so build_page hands over 42 separate images: one on a button, five in
// the list, six in the slots and thirty on the cards.
ImagePtr leaf(int side) {
    auto image = std::make_shared<Image>();
    image->width = image->height = side;
    image->rgba.resize(size_t(side) * side * 4);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            // Samples at pixel centres and maps them to -1..1, so the disc is symmetrical: with
            // side 64, x = 0 gives -0.984 and x = 63 gives 0.984.
            const float u = (x + 0.5f) / side * 2 - 1, v = (y + 0.5f) / side * 2 - 1;
            // The dark vein follows the diagonal where u + v is near 0. With side 64 that is x + y
            // from 60 to 66. Pixels outside the disc keep their colour and only lose their alpha.
            const bool in = u * u + v * v < 0.9f, dark = std::fabs(u + v) < 0.12f;
            const uint8_t pixel[4] = {uint8_t(dark ? 60 : 147), uint8_t(dark ? 110 : 194), uint8_t(dark ? 50 : 92), uint8_t(in ? 255 : 0)};
            std::copy_n(pixel, 4, &image->rgba[(size_t(y) * side + x) * 4]);
        }
    }
    return image;
}

// Designated initialisers have to follow the order in which StyleBox declares its members, here
// and in the styles below. Members left out keep their defaults.
const StyleBox GLASS{.fill = Color(0.08f, 0.07f, 0.05f, 0.92f),
                     .border = {0.72f, 0.52f, 0.28f, 0.95f},
                     .border_width = 3,
                     .radius = 32,
                     .shadow = {0, 0, 0, 0.65f},
                     .shadow_size = 28,
                     .shadow_offset = {0, 12},
                     .margin = 20};
const StyleBox GOLD{.fill = Color(0.58f, 0.4f, 0.18f, 0.96f),
                    .border = {0.9f, 0.74f, 0.4f, 0.9f},
                    .border_width = 2,
                    .radius = 12,
                    .shadow = {0, 0, 0, 0.35f},
                    .shadow_size = 4,
                    .shadow_offset = {0, 2},
                    .margin = {16, 10}};
const StyleBox GLOW{.fill = Color(0.08f, 0.12f, 0.09f, 0.9f),
                    .border = {0.98f, 0.82f, 0.35f, 0.95f},
                    .border_width = 2,
                    .radius = 12,
                    .shadow = {0.98f, 0.78f, 0.28f, 0.3f},
                    .shadow_size = 8,
                    .margin = 4};
const StyleBox TOAST{.fill = Color(0.05f, 0.08f, 0.07f, 0.75f),
                     .border = {0.45f, 0.95f, 0.58f, 0.9f},
                     .border_width = {3, 1, 1, 1},
                     .radius = 10,
                     .margin = {14, 8, 16, 8}};

// Adds one "Window" panel under root and clears nothing first, so a caller that wants a fresh page
// has to free the old panel. The tests reach controls by the names given here, such as "language"
// and "name"; renaming one breaks them.
void build_page(Node& root) {
    auto* window = root.add<Panel>(GLASS, "Window");
    window->pin({0.5f, 0.5f}, {0, 0}, {1120, 660});
    auto* rows = window->add<ColumnBox>(10);
    auto* title = rows->add<Label>(Text::plain("Every control of the house"));
    title->set_face(FontFace::headline);
    title->set_font_size(34);
    title->set_text_align(TextAlign::center);
    title->set_outline({0, 0, 0, 0.6f}, 3);
    rows->add<Separator>();
    auto* columns = rows->add<RowBox>(18);
    columns->set_grow(0, 1);

    auto* left = columns->add<ColumnBox>(8);
    left->set_grow(1);
    auto* buttons = left->add<RowBox>(8);
    buttons->add<Button>(Text::plain("Plain"));
    auto* gold = buttons->add<Button>(Text::plain("Play"));
    gold->set_box(GOLD);
    gold->set_icon(leaf(64), 18);
    gold->set_face(FontFace::bold);
    buttons->add<Button>(Text::plain("Off"))->set_disabled(true);
    auto* on = buttons->add<Button>(Text::plain("Chosen"));
    on->set_toggle(true);
    on->set_on(true);
    left->add<CheckBox>(Text::plain("Remember me"))->set_on(true);
    left->add<CheckBox>(Text::plain("Invert the wheel"));
    left->add<TextField>(Text::plain("Name of your farm"), "farm");
    auto* field = left->add<TextField>(Text(), "name");
    field->set_text("Íñigo Gonçalves");
    auto* secret = left->add<TextField>(Text(), "secret");
    secret->set_secret(true);
    secret->set_text("password");
    auto* choice = left->add<DropDown>("language");
    for (const char* name : {"Español", "English", "Português"}) choice->add_choice(Text::plain(name));
    auto* slider = left->add<Slider>(0, 1, 0.05, "volume");
    slider->set_value(0.6);
    auto* progress = left->add<ProgressBar>();
    progress->set_min_height(10);
    progress->set_value(0.4f);
    auto* list = left->add<ListBox>("list");
    for (const char* name : {"Wheat", "Sunflower", "Potato", "Melon", "Corn"}) list->add_choice(Text::plain(name), -1, {}, leaf(48));
    list->select(1);
    list->set_grow(0, 1);

    auto* middle = columns->add<ColumnBox>(8);
    middle->set_grow(1);
    auto* wrapped = middle->add<Label>(Text::plain(
        "A label that wraps at words and goes on for as many lines as it takes: × · • — − → … ★ ‹ › ¡Hola! ¿Qué? ção ₂ 🌲 12\u202Fkg"));
    wrapped->set_wrap(true);
    auto* cut = middle->add<Label>(Text::plain("This one ends in dots because it is much too long for its line"));
    cut->set_ellipsis(true);
    cut->set_text_color(Color(0.95f, 0.82f, 0.35f));
    auto* rich = middle->add<RichText>();
    // The last piece goes through escape_markup, unlike the rest, because its tags stand for text
    // typed by someone else and should show as letters instead of turning bold.
    rich->set_marked(
        Text::plain("[b]Bold[/b], [color=#5bf296]green[/color] and [back=#1d2a22][color=#ffd23f][b] Clic izq [/b][/color][/back] a "
                    "key\n[center]centred in the line[/center]" +
                    escape_markup("[b]a guest's name[/b]")));
    auto* toast = middle->add<Panel>(TOAST);
    toast->add<Label>(Text::plain("Saved. The barn is yours."));
    auto* slots = middle->add<FlowBox>(Vec2(8, 8));
    for (int i = 0; i < 6; ++i) {
        // A copy of GLOW with a faint border and no shadow. Border width, radius and margin stay
        // the same, so only the look sets slot 1 apart from the others.
        StyleBox plain = GLOW;
        plain.border = {1, 1, 1, 0.1f};
        plain.shadow_size = 0;
        auto* slot = slots->add<Panel>(i == 1 ? GLOW : plain);
        slot->add<Picture>(leaf(64))->set_min_size({44, 44});
    }
    for (const float size : {9.0f, 11.0f, 13.0f, 16.0f, 22.0f})
        middle->add<Label>(Text::plain("Hamburgo 0123 — " + std::to_string(int(size))))->set_font_size(size);

    // Thirty cards in three columns make ten rows, and the offset set at the end starts the view
    // partway down them.
    auto* scroll = columns->add<ScrollBox>("cards");
    scroll->set_grow(1);
    auto* cards = scroll->add<GridBox>(3, Vec2(6, 6));
    for (int i = 0; i < 30; ++i) {
        auto* card = cards->add<Button>();
        card->set_grow(1);
        auto* inside = card->add<ColumnBox>(2);
        inside->add<Picture>(leaf(96))->set_min_size({40, 40});
        auto* name = inside->add<Label>(Text::plain("Seed " + std::to_string(i + 1)));
        name->set_font_size(11);
        name->set_text_align(TextAlign::center);
    }
    scroll->set_offset({0, 60});
}

TEST(Page, EveryControl) {
    Screen s({1280, 800});
    build_page(s.tree.root());
    s.frame();
    const Image page = s.picture();
    save(page, "gui_page");
    // The ceiling covers the whole page, so a control that breaks up batching shows here even if
    // its picture looks right.
    EXPECT_LE(s.gui.figures().batches, 40);

    // The same in the smallest window, and with the list open.
    s.gui.set_zoom(0.75f);
    // ASSERT and not EXPECT, since the pictures that follow mean nothing if the press failed.
    ASSERT_TRUE(s.hand.press("language")) << s.hand.why();
    s.frame();
    save(s.picture(), "gui_page_small");
    // Zoom returns to 1 before the later steps, because move_to below uses a fixed point that
    // depends on the layout at this size.
    s.gui.set_zoom(1);
    s.hand.key(Key::escape);
    ASSERT_TRUE(s.hand.press("name"));
    s.hand.key(Key::a, true);
    s.frame();
    save(s.picture(), "gui_page_typing");
    for (int i = 0; i < 5; ++i) s.hand.key(Key::tab, false, true);
    s.hand.move_to({125, 170});
    s.frame();
    save(s.picture(), "gui_page_focus");
    // Checked last, after pictures at two zooms, so the single texture has to hold what all of
    // them needed.
    EXPECT_EQ(s.raster.texture_count(), 1u) << "letters, boxes and icons share a page";
}

// A player who presses, drags, types and turns the wheel anywhere, in any order, while the window changes.
TEST(Page, BearsAnything) {
    // The fixed seed makes a failing run repeat on the same build. Adding, removing or reordering
    // a draw changes every event after it.
    Screen s({1280, 800});
    Random random(7);
    const auto below = [&](int count) { return random.between(0, count - 1); };
    // Spans -10 to 1289 across and -10 to 809 down, so some points fall just outside the 1280 by
    // 800 screen.
    const auto point = [&] { return Vec2(below(1300) - 10.0f, below(820) - 10.0f); };
    // Includes broken UTF-8: 0xFF can't occur in it, and 0xC3 opens a sequence that is never
    // finished. The draw below uses below(8), which has to match the number of entries.
    const std::string texts[] = {"a", "ñ", "\xFF\xC3", "\n", "🌲", "one two three ", "[b]", "\xE2\x80\xAE"};
    build_page(s.tree.root());
    for (int i = 0; i < 20000; ++i) {
        // Every field is filled whatever the kind, so events also carry values that make no sense
        // for them.
        RawEvent e{.kind = static_cast<RawEvent::Kind>(below(9)),
                   .letter = static_cast<Key>(below(110)),
                   .pressed = below(2) == 0,
                   .shift = below(4) == 0,
                   .ctrl = below(4) == 0,
                   .button = static_cast<MouseButton>(below(8)),
                   .finger = static_cast<int>(below(3)),
                   .position = point(),
                   .text = texts[below(8)]};
        e.place = e.letter;
        s.input.push(e);
        // About one event in twenty brings a frame, so input piles up in between. The step is
        // either a usual 0.016 or a long 0.6.
        if (below(20) == 0) s.frame(below(2) ? 0.016f : 0.6f);
        if (below(200) == 0) s.gui.draw();
        // Adding 12 to a point that starts at -10 keeps both sides at 2 or more. The scale is 0.5,
        // 1.5, 2.5 or 3.5.
        if (below(400) == 0) s.input.push({.kind = RawEvent::Kind::window_size, .position = point() + Vec2(12), .scale = 0.5f + below(4)});
        if (below(400) == 0) s.input.push({.kind = RawEvent::Kind::window_focus, .pressed = below(2) == 0});
        // Around twenty times in the run the page is freed and rebuilt with no frame in between,
        // possibly while pushed events still wait or a press or drag is half done.
        if (below(1000) == 0) {
            s.tree.root().find<Panel>("Window")->free();
            build_page(s.tree.root());
        }
    }
    // The loop itself checks nothing; getting through it is most of the test. This last line asks
    // that the page still shows some text.
    EXPECT_NE(s.hand.screen_text(), "");
}

}  // namespace
