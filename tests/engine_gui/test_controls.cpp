/*
 * Builds small screens without a window and checks where controls end up, who gets the pointer and
 * the keys, and how text is edited and shown. Input takes two ways: tests push raw events
 * themselves, or let the scripted hand find a control by its text or name and act on it like a
 * player. Handlers mostly add words to a string or count, so one comparison shows what was called,
 * how often and in what order. Rects can be read straight after a change without running a frame,
 * while tooltips, deferred calls and freed controls need frames.
 */
#include "tests/engine_gui/screen.h"

#include <gtest/gtest.h>

namespace {

// Text to be shown as it stands, in contrast to Text("gui.test") further down, which is looked up
// in the translations.
Text say(std::string text) { return Text::plain(std::move(text)); }

// --- places and sizes ---

TEST(Layout, AnchorsPinsAndLeastSizes) {
    Screen s({800, 600});
    auto* area = s.add<Control>();
    area->fill_parent();
    auto* corner = area->add<Control>();
    // Pinned to the upper right: the right edge lies at 800 - 10 = 790, so 100 of width begin at
    // 690.
    corner->pin({1, 0}, {-10, 10}, {100, 40});
    auto* middle = area->add<Control>();
    // The pin holds the middle of the control as well: 400 - 100 = 300 and 300 - 50 = 250.
    middle->pin({0.5f, 0.5f}, {0, 0}, {200, 100});
    auto* half = area->add<Control>();
    // Edges are a share of the parent plus a distance: left 200 + 5, right 600 - 5, which leaves
    // 390, and bottom 600 - 20 = 580.
    half->set_anchors({0.25f, 0, 0.75f, 1}, {5, 0, -5, -20});
    auto* grown = area->add<Panel>(StyleBox::none(10));
    // Has no size of its own. The child's 60 by 30 with 10 on each side makes 80 by 50, and the
    // lower right corner stays where it is pinned.
    grown->pin({1, 1});
    grown->add<Control>()->set_min_size({60, 30});
    EXPECT_EQ(corner->rect(), (Rect{690, 10, 100, 40}));
    EXPECT_EQ(middle->rect(), (Rect{300, 250, 200, 100}));
    EXPECT_EQ(half->rect(), (Rect{205, 0, 390, 580}));
    EXPECT_EQ(grown->rect(), (Rect{720, 550, 80, 50})) << "grows away from its corner";
    // No frame follows, so the new place, 400 - 10 - 100 = 290, has to be reckoned when it is
    // asked for.
    s.input.push({.kind = RawEvent::Kind::window_size, .position = {400, 300}, .scale = 1});
    EXPECT_EQ(corner->rect().x, 290);
}

TEST(Layout, SharesOfFreeRoom) {
    // Gaps of 10 go off first, so 210 leave 200 for two cells. Growing cells share by their weight
    // and not by their content, but none goes below its least width: with 150 and 0 at equal
    // weight, the first keeps 150 and the other gets the remaining 50. Cells of weight 0 keep
    // their least width, and if none grows the rest stays free.
    struct Case {
        const char* what;
        std::vector<Vec2> least_and_grow;
        float room;
        std::vector<float> widths;
    };
    // clang-format off
    const Case cases[] = {
        {"equal shares whatever the content", {{10, 1}, {40, 1}}, 210, {100, 100}},
        {"by proportion", {{0, 1}, {0, 3}}, 210, {50, 150}},
        {"never below the content", {{150, 1}, {0, 1}}, 210, {150, 50}},
        {"the others keep theirs", {{30, 0}, {0, 1}, {20, 0}}, 220, {30, 150, 20}},
        {"nobody grows", {{30, 0}, {40, 0}}, 210, {30, 40}},
    };
    // clang-format on
    for (const Case& c : cases) {
        Screen s;
        auto* row = s.add<RowBox>(10.0f);
        row->place({0, 0, c.room, 20});
        std::vector<Control*> cells;
        // The first number of a pair is the least width, the second the weight.
        for (Vec2 cell : c.least_and_grow) {
            cells.push_back(row->add<Control>());
            cells.back()->set_min_size({cell.x, 5});
            cells.back()->set_grow(cell.y);
        }
        for (size_t i = 0; i < cells.size(); ++i) EXPECT_FLOAT_EQ(cells[i]->size().x, c.widths[i]) << c.what;
    }
}

TEST(Layout, HeightFollowsWidthAndHiddenTakesNoRoom) {
    Screen s;
    auto* column = s.add<ColumnBox>(4.0f);
    // The height is given as 0 and follows from what the column holds.
    column->place({0, 0, 300, 0});
    auto* text = column->add<Label>(say("some words that need more than one line when there is little room for them"));
    text->set_wrap(true);
    auto* below = column->add<Control>();
    below->set_min_size({10, 10});
    const float wide = below->position().y;
    // The narrower column breaks the label into more lines, which has to push down what stands
    // below it.
    column->place({0, 0, 120, 0});
    EXPECT_GT(below->position().y, wide);
    text->set_shown(false);
    // At 0, and not at 4: with the hidden label its gap goes as well.
    EXPECT_EQ(below->position().y, 0);
}

TEST(Layout, GridAndFlow) {
    Screen s;
    auto* grid = s.add<GridBox>(2, Vec2(5, 5));
    auto* flow = s.add<FlowBox>(Vec2(5, 5));
    flow->place({0, 0, 70, 0});
    std::vector<Control*> in_grid, in_flow;
    for (int i = 0; i < 5; ++i) {
        in_grid.push_back(grid->add<Control>());
        // Widths run from 10 to 14. The first column holds the 10, 12 and 14, so the second begins
        // at 14 + 5 = 19 and is 13 wide; the second row begins at 10 + 5 = 15.
        in_grid.back()->set_min_size({float(10 + i), 10});
        in_flow.push_back(flow->add<Control>());
        in_flow.back()->set_min_size({30, 10});
    }
    EXPECT_EQ(in_grid[3]->rect(), (Rect{19, 15, 13, 10}));
    // Two cells and a gap take 65 of the 70, and a third does not fit. Five cells thus make three
    // rows, the last at 2 * 15 = 30, with 40 in all.
    EXPECT_EQ(in_flow[1]->position(), Vec2(35, 0));
    EXPECT_EQ(in_flow[4]->position(), Vec2(0, 30));
    EXPECT_EQ(flow->size().y, 40);
}

TEST(Layout, OneLabelTouchesOnlyItsOwn) {
    Screen s;
    auto* panels = s.add<ColumnBox>();
    Label* one = nullptr;
    for (int i = 0; i < 50; ++i) {
        auto* row = panels->add<RowBox>();
        one = row->add<Label>(say("12:05"));
        row->add<Button>(say("Buy"));
    }
    // Settles the whole screen first, so the count below tells what the one changed label costs.
    s.frame();
    one->set_text(say("12:06"));
    s.gui.lay_out();
    // Of 50 rows just the changed one and what holds it may be arranged again; a count that grows
    // with the number of rows would break this limit.
    EXPECT_LE(s.gui.figures().arranged, 5);
    s.frame();
    // The first drawing may still have to take in the new text. After it the revision must stay
    // the same.
    s.gui.draw();
    const auto before = s.gui.draw().back()->revision;
    s.frame();
    EXPECT_EQ(s.gui.draw().back()->revision, before) << "a still screen rebuilds nothing";
}

TEST(Layout, DeferredCallSeesFinalSizes) {
    Screen s;
    float seen = 0;
    auto* node = s.add<Node>();
    // The outer call builds the panel, and the inner one, put off from within it, runs in the same
    // frame when sizes are final: the panel is wider than its label by 8 on each side.
    node->defer([&] {
        auto* panel = s.add<Panel>(StyleBox::none(8));
        auto* label = panel->add<Label>(say("built in this frame"));
        node->defer([&seen, panel, label] { seen = panel->size().x - label->size().x; });
    });
    s.frame();
    EXPECT_EQ(seen, 16);
}

// --- pointer ---

TEST(Pointer, TopmostOnlyAndDimTakesAll) {
    Screen s;
    int below = 0, above = 0, dimmed = 0;
    auto* low = s.add<GuiLayer>(10)->add<Button>(say("Below"));
    low->place({100, 100, 100, 40});
    low->pressed.connect([&] { ++below; });
    EXPECT_TRUE(s.hand.press("Below"));
    auto* layer = s.add<GuiLayer>(20);
    auto* dim = layer->add<ColorRect>(Color(0, 0, 0, 0.5f), "Dim");
    // The layer with the higher number lies on top, and its rectangle covers the screen, so it
    // takes every press that no control above it wants.
    dim->fill_parent();
    dim->set_pointer_mode(PointerMode::take);
    dim->clicked.connect([&] { ++dimmed; });
    layer->add<Button>(say("Above"))->pressed.connect([&] { ++above; });
    // The hand refuses to press what is covered and says why, while press_at() below presses a
    // spot whatever lies there and so meets the dim.
    EXPECT_FALSE(s.hand.press("Below"));
    EXPECT_EQ(s.hand.why(), "\"Below\" is covered by \"Dim\"");
    s.hand.press_at({150, 120});
    s.hand.press("Above");
    EXPECT_EQ(below, 1);
    EXPECT_EQ(dimmed, 1);
    EXPECT_EQ(above, 1);
    // Below layer 10 now, so the button comes out from under the dim.
    layer->set_number(5);
    EXPECT_TRUE(s.hand.press("Below")) << "renumbered while running";
}

TEST(Pointer, ItsShapeTellsWhatAPressWouldDo) {
    // Keeps the shape it was told last. It is declared before the screen and so outlives the input
    // that points to it.
    struct Host : InputHost {
        void set_pointer_shape(PointerShape now) override { shape = now; }
        PointerShape shape = PointerShape::arrow;
    } host;
    Screen s({800, 600});
    s.input.set_host(&host);
    auto* panel = s.add<Panel>(StyleBox::none(0));
    panel->place({0, 0, 200, 600});
    s.add<Button>(say("Go"))->place({400, 0, 100, 40});
    // The pointer has not moved, so the gui has to tell the new shape on its own account.
    s.gui.set_open_shape(PointerShape::cross);
    EXPECT_EQ(host.shape, PointerShape::cross) << "at once, without a move";
    // In turn: over the panel, over nothing at all, over the button. The shape for open ground
    // counts just in the second place.
    const std::pair<Vec2, PointerShape> places[] = {
        {{100, 300}, PointerShape::arrow}, {{600, 300}, PointerShape::cross}, {{450, 20}, PointerShape::hand}};
    for (const auto& [at, shape] : places) {
        s.hand.move_to(at);
        EXPECT_EQ(host.shape, shape) << at.x;
    }
    s.hand.move_to({600, 300});
    s.gui.set_open_shape(PointerShape::arrow);
    EXPECT_EQ(host.shape, PointerShape::arrow);
}

TEST(Pointer, HandlerMayFreeItsOwnList) {
    Screen s;
    auto* list = s.add<ColumnBox>();
    int pressed = 0;
    // The handler frees the list and with it the button whose signal is being sent, then builds a
    // new one with the same text. The call has to survive that.
    for (int i = 0; i < 3; ++i)
        list->add<Button>(say("Row " + std::to_string(i)))->pressed.connect([&] {
            ++pressed;
            list->free_children();
            list->add<Button>(say("Row 1"));
        });
    EXPECT_TRUE(s.hand.press("Row 1"));
    // This finds the new button, which has no handler, so the count stays at 1.
    EXPECT_TRUE(s.hand.press("Row 1"));
    s.frame();
    EXPECT_EQ(pressed, 1) << "the new row is another button";
    EXPECT_EQ(list->controls().size(), 1u);
}

TEST(Pointer, HiddenWhileHeldReportsRelease) {
    Screen s;
    auto* button = s.add<Button>(say("Sprint"));
    std::string heard;
    button->held_down.connect([&] { heard += "down "; });
    button->let_go.connect([&] { heard += "up "; });
    button->pressed.connect([&] { heard += "pressed "; });
    s.input.push({.kind = RawEvent::Kind::touch, .pressed = true, .finger = 3, .position = {10, 10}});
    // Hiding the held button has to report the release at once. The finger that lifts afterwards
    // must bring neither a second release nor a press.
    button->set_shown(false);
    s.input.push({.kind = RawEvent::Kind::touch, .finger = 3, .position = {10, 10}});
    EXPECT_EQ(heard, "down up ");
}

TEST(Pointer, WheelOverAButtonScrollsTheList) {
    Screen s;
    auto* scroll = s.add<ScrollBox>("list");
    scroll->place({0, 0, 200, 200});
    auto* rows = scroll->add<ColumnBox>();
    for (int i = 0; i < 40; ++i) rows->add<Button>(say("Row " + std::to_string(i)));
    // The wheel turns over a button that has no use for it, so it has to go on to the box around
    // it.
    ASSERT_TRUE(s.hand.scroll("Row 1", 2));
    EXPECT_GT(scroll->offset().y, 0);
}

TEST(Pointer, FingerScrollsInsteadOfPressing) {
    Screen s;
    auto* scroll = s.add<ScrollBox>("list");
    scroll->place({0, 0, 200, 200});
    auto* rows = scroll->add<ColumnBox>();
    int pressed = 0;
    for (int i = 0; i < 40; ++i) rows->add<Button>(say("Row " + std::to_string(i)))->pressed.connect([&] { ++pressed; });
    const auto touch = [&](RawEvent::Kind kind, bool down, float y) {
        s.input.push({.kind = kind, .pressed = down, .finger = 1, .position = {50, y}});
    };
    touch(RawEvent::Kind::touch, true, 150);
    // The finger goes up by 100 in steps of 5, but the list is expected to move by about 80: the
    // first stretch is used up in telling a swipe from a press.
    for (float y = 145; y >= 50; y -= 5) touch(RawEvent::Kind::touch_move, false, y);
    touch(RawEvent::Kind::touch, false, 50);
    EXPECT_EQ(pressed, 0);
    EXPECT_NEAR(scroll->offset().y, 80, 10);
    // Row 30 is out of view, so the hand has to scroll it into view before it can tap. Row 0 then
    // needs the way back, which ends at offset 0.
    EXPECT_TRUE(s.hand.tap("Row 30")) << s.hand.why();
    EXPECT_EQ(pressed, 1);
    EXPECT_TRUE(s.hand.press("Row 0"));
    EXPECT_EQ(scroll->offset().y, 0);
}

TEST(Pointer, FingerScrollsFromBetweenTheCardsOfAWindow) {
    Screen s;
    auto* window = s.add<Panel>();
    // The window keeps pointers from what lies behind it. That must not stop the list inside from
    // getting a finger that lands on its bare ground.
    window->set_pointer_mode(PointerMode::take);
    window->place({0, 0, 200, 200});
    auto* scroll = window->add<ScrollBox>("list");
    scroll->set_grow(1, 1);
    scroll->add<Control>()->set_min_size({100, 900});
    s.input.push({.kind = RawEvent::Kind::touch, .pressed = true, .finger = 1, .position = {50, 150}});
    for (float y = 145; y >= 50; y -= 5) s.input.push({.kind = RawEvent::Kind::touch_move, .finger = 1, .position = {50, y}});
    EXPECT_NEAR(scroll->offset().y, 80, 10);
}

// Whoever swipes along a page does not know what lies below his thumb.
TEST(Pointer, ASwipeThatBeginsOnAControlScrollsOrSlides) {
    Screen s;
    auto* scroll = s.add<ScrollBox>("list");
    scroll->place({0, 0, 200, 200});
    auto* rows = scroll->add<ColumnBox>();
    auto* slider = rows->add<Slider>(0, 100, 1);
    auto* field = rows->add<TextField>(Text());
    rows->add<Control>()->set_min_size({100, 900});
    slider->set_value(30);
    // Touches the middle of a control. The ways are distances from that start and not from one
    // another, and the finger lifts at the last of them; without any it is a plain tap.
    const auto swipe = [&](const Control* from, std::initializer_list<Vec2> ways) {
        const Rect at = from->screen_rect();
        const Vec2 start(at.x + at.w / 2, at.y + at.h / 2);
        s.input.push({.kind = RawEvent::Kind::touch, .pressed = true, .finger = 1, .position = start});
        for (const Vec2 way : ways) s.input.push({.kind = RawEvent::Kind::touch_move, .finger = 1, .position = start + way});
        s.input.push({.kind = RawEvent::Kind::touch, .finger = 1, .position = start + (ways.size() ? *(ways.end() - 1) : Vec2(0))});
    };
    // The first move goes mostly upwards, and that settles it: the list has the finger, and the 40
    // sideways at the end no longer move the slider.
    swipe(slider, {{2, -6}, {4, -20}, {40, -70}});
    EXPECT_EQ(slider->value(), 30);
    EXPECT_GT(scroll->offset().y, 30);
    scroll->set_offset({0, 0});
    swipe(field, {{0, -20}, {0, -60}});
    EXPECT_FALSE(field->focused()) << "no keyboard for who only scrolls";
    EXPECT_GT(scroll->offset().y, 30);

    scroll->set_offset({0, 0});
    // This time the first move goes sideways, so the slider keeps the finger even through the 60
    // downwards that follow.
    swipe(slider, {{20, 2}, {40, 60}});
    EXPECT_GT(slider->value(), 60) << "it has the finger now, wherever that goes";
    EXPECT_EQ(scroll->offset().y, 0);
    // A tap in the middle sets the middle of 0 to 100.
    swipe(slider, {});
    EXPECT_NEAR(slider->value(), 50, 2);
    swipe(field, {});
    EXPECT_TRUE(field->focused());
}

TEST(Pointer, RecordsAreDraggedToWhoAcceptsThem) {
    Screen s;
    auto* slots = s.add<RowBox>(0.0f);
    std::string heard;
    // The slots are 50 wide without a gap, so x = 25, 75 and 125 are their middles.
    for (const char* name : {"axe", "hoe", "locked"}) {
        auto* slot = slots->add<Button>(Text(), name);
        slot->set_min_size({50, 50});
        slot->set_drag([name] { return DragItem{id("item"), name}; });
        // The first function says whether the slot takes the item, the second is called when it is
        // let go there. A slot refuses its own item, and the last one refuses everything.
        slot->set_drop([name](const DragItem& item) { return item.id != name && std::string_view(name) != "locked"; },
                       [&heard, name](const DragItem& item) { heard += item.id + ">" + name + " "; });
        slot->pressed.connect([&heard] { heard += "pressed "; });
    }
    // In turn: a drop that is taken, one that is refused, one within its own slot, which is
    // neither a drop nor a press, and a move of 2, too short for a drag and so a press.
    s.hand.drag({25, 25}, {75, 25});
    s.hand.drag({25, 25}, {125, 25});
    s.hand.drag({25, 25}, {45, 45});
    s.hand.drag({25, 25}, {27, 25});
    EXPECT_EQ(heard, "axe>hoe pressed ");
}

TEST(Pointer, ScaleAboutPivotMovesWhatIsHit) {
    Screen s;
    auto* big = s.add<Button>(say("Big"));
    big->place({100, 100, 50, 40});
    // Grows about its middle at (125, 120): three times 50 by 40 is 150 by 120, which begins at
    // (50, 60). The hit test must go by this rect and not by the one it was placed with.
    big->set_scale(3);
    EXPECT_EQ(big->screen_rect(), (Rect{50, 60, 150, 120}));
    EXPECT_EQ(s.gui.control_at({60, 70}), big);
    EXPECT_EQ(s.gui.control_at({40, 70}), nullptr);
}

TEST(Pointer, TooltipAppearsAndGoes) {
    Screen s;
    auto* button = s.add<Button>(say("Axe"));
    button->set_tooltip(say("For trees"));
    s.hand.move_to({5, 5});
    // Forty frames are two thirds of a second, enough for the wait before a tooltip.
    for (int i = 0; i < 40; ++i) s.frame();
    EXPECT_NE(s.hand.screen_text().find("For trees"), std::string::npos);
    s.hand.move_to({500, 500});
    s.frame();
    EXPECT_EQ(s.hand.screen_text().find("For trees"), std::string::npos);
    // The pointer rests on the button again, but after a press the tooltip must stay away even for
    // the same forty frames.
    s.hand.press_at({5, 5});
    for (int i = 0; i < 40; ++i) s.frame();
    EXPECT_EQ(s.hand.screen_text().find("For trees"), std::string::npos) << "it would cover what the press has changed";
}

// --- keyboard ---

TEST(Keyboard, EverythingWithoutAMouse) {
    Screen s;
    auto* window = s.add<ColumnBox>();
    auto* field = window->add<TextField>(Text(), "name");
    auto* box = window->add<CheckBox>(say("Remember"));
    auto* language = window->add<DropDown>("language");
    for (const char* name : {"es", "en", "pt"}) language->add_choice(say(name));
    auto* volume = window->add<Slider>(0, 1, 0.05);
    int pressed = 0;
    window->add<Button>(say("Go"))->pressed.connect([&] { ++pressed; });
    // Tab goes through the controls in the order they were added. The keys then act on whichever
    // has the focus: space ticks the box, enter opens the list, down and enter choose the second
    // entry, and three steps of 0.05 move the slider to 0.15.
    s.hand.key(Key::tab);
    s.hand.type("Ana");
    s.hand.key(Key::tab);
    s.hand.key(Key::space);
    s.hand.key(Key::tab);
    s.hand.key(Key::enter);
    s.hand.key(Key::down);
    s.hand.key(Key::enter);
    s.hand.key(Key::tab);
    for (int i = 0; i < 3; ++i) s.hand.key(Key::right);
    s.hand.key(Key::tab);
    s.hand.key(Key::enter);
    EXPECT_EQ(field->text(), "Ana");
    EXPECT_TRUE(box->on());
    EXPECT_EQ(language->selected(), 1);
    EXPECT_DOUBLE_EQ(volume->value(), 0.15);
    EXPECT_EQ(pressed, 1);
    s.hand.key(Key::tab);
    EXPECT_EQ(s.gui.focused(), field) << "round again";
}

TEST(Keyboard, FocusStaysInTheWindow) {
    Screen s;
    auto* chat = s.add<GuiLayer>(10)->add<TextField>(Text(), "chat");
    auto* window = s.add<GuiLayer>(20);
    // Tab goes round among the two buttons and does not reach the chat in the layer below. Once
    // the window is hidden, that hold has to end.
    window->keep_focus();
    auto* one = window->add<Button>(say("On"));
    auto* two = window->add<Button>(say("Off"));
    for (Control* next : {one, two, one}) {
        s.hand.key(Key::tab);
        EXPECT_EQ(s.gui.focused(), next);
    }
    window->set_shown(false);
    s.hand.key(Key::tab);
    EXPECT_EQ(s.gui.focused(), chat);
}

TEST(Keyboard, HandsMayChangeHalfway) {
    Screen s;
    auto* language = s.add<DropDown>("language");
    for (const char* name : {"es", "en", "pt"}) language->add_choice(say(name));
    ASSERT_TRUE(s.hand.press("language"));
    // The key moves the mark in a list that the pointer has opened. It must neither close it nor
    // settle the choice, which the pointer then makes.
    s.hand.key(Key::down);
    EXPECT_TRUE(language->is_open()) << "still looking";
    // The open list hangs among the popups of the gui and not below its drop-down, so it is looked
    // up there.
    const auto* list = s.gui.popups().find<ListBox>("DropDownList");
    const Rect last = list->row_rect(2), at = list->screen_rect();
    // A row's rect counts from the list, so the list's own place on the screen is added.
    s.hand.press_at({at.x + last.x + 5, at.y + last.y + 5});
    EXPECT_FALSE(language->is_open());
    EXPECT_EQ(language->selected_id(), 2);
}

TEST(Pointer, ADoubleClickActivatesARow) {
    Screen s;
    auto* list = s.add<ListBox>("crops");
    list->place({0, 0, 200, 200});
    for (const char* name : {"Wheat", "Corn"}) list->add_choice(say(name));
    std::string heard;
    list->chosen.connect([&](int row) { heard += "chosen " + std::to_string(row) + " "; });
    list->activated.connect([&](int row) { heard += "activated " + std::to_string(row); });
    const Rect corn = list->row_rect(1);
    s.hand.press_at({corn.x + 20, corn.y + 5});
    EXPECT_EQ(heard, "chosen 1 ");
    // The same spot at once again makes a double click: the row is chosen a second time and then
    // activated.
    s.hand.press_at({corn.x + 20, corn.y + 5});
    EXPECT_EQ(heard, "chosen 1 chosen 1 activated 1");
}

TEST(Pointer, ADoubleClickThatClosesItsWindowMeetsNothingBelow) {
    // The clocks stand still, so two clicks count as a double click however slowly the test runs.
    hold_clocks(1000);
    Screen s;
    int below = 0, world = 0;
    // Hears what the gui leaves over. No click of this test may get as far as this.
    s.input.listen(InputStage::late, &s.tree.root(), [&](const InputEvent& e) {
        world += e.kind == RawEvent::Kind::mouse_button;
        return false;
    });
    auto* tool = s.add<GuiLayer>(10)->add<Button>(say("Remove"));
    tool->place({100, 100, 100, 40});
    tool->pressed.connect([&] { ++below; });
    auto* window = s.add<GuiLayer>(20);
    auto* yes = window->add<Button>(say("Place"));
    yes->place({100, 100, 100, 40});
    for (const bool freed : {false, true}) {
        // The second round adds a handler to the one of the first, so the window is then hidden
        // and freed by the same press.
        yes->pressed.connect([=] { freed ? window->free() : window->set_shown(false); });
        window->set_shown(true);
        s.hand.press_at({150, 120});
        s.frame();
        s.hand.press_at({150, 120});
        // The window is gone and the tool lies bare, yet the second click of the pair must not
        // reach it. As a number, freed is 0 in the first round and 1 in the second, which is just
        // the count from the rounds before.
        EXPECT_EQ(below, freed) << "its second click";
        s.hand.press_at({150, 120});
        EXPECT_EQ(below, freed + 1) << "the next one is meant";
        // Moves the clocks on so that the first click of the next round does not belong to this
        // one's.
        advance_clocks(1);
    }
    EXPECT_EQ(world, 0);
}

TEST(Pointer, OrderChangesWhileRunning) {
    Screen s;
    auto* one = s.add<Button>(say("One"));
    auto* two = s.add<Button>(say("Two"));
    for (Button* button : {one, two}) button->place({0, 0, 100, 40});
    EXPECT_EQ(s.gui.control_at({50, 20}), two);
    // Of two in the same place the one added later lies on top. A higher order goes before that.
    one->set_order(1);
    EXPECT_EQ(s.gui.control_at({50, 20}), one);
}

TEST(Keyboard, NothingTypedReachesTheGame) {
    Screen s;
    auto* node = s.add<Node>();
    std::string heard;
    // The late stage gets what nobody before it has used, as the game itself would.
    s.input.listen(InputStage::late, node, [&](const InputEvent& e) {
        if (e.kind == RawEvent::Kind::key && e.pressed) heard += key_name(e.letter);
        return false;
    });
    s.add<TextField>(Text(), "chat")->focus();
    ASSERT_TRUE(s.gui.typing());
    s.hand.type("x");
    // The field lets escape through, while the letter typed before it stays with the field.
    s.hand.key(Key::escape);
    EXPECT_FALSE(s.input.held(Key::x));
    // A press on open ground ends the typing, and the next letter goes to the game.
    s.hand.press_at({500, 500});
    EXPECT_FALSE(s.gui.typing());
    s.hand.type("x");
    EXPECT_EQ(heard, "EscapeX");
}

TEST(TextFields, Editing) {
    struct Case {
        const char* what;
        std::string start;
        std::vector<std::pair<Key, int>> keys;
        // One case in full: from the end of "one two three", ctrl and backspace leave "one two ",
        // ctrl and left goes before "two", and ctrl and erase takes it away, which leaves "one ".
        std::string typed, result;
    };  // 1: ctrl, 2: shift
    // clang-format off
    const Case cases[] = {
        {"accents are one sign", "caña", {{Key::left, 0}, {Key::backspace, 0}}, "s", "casa"},
        {"word by word", "one two three", {{Key::backspace, 1}, {Key::left, 1}, {Key::erase, 1}}, "", "one "},
        {"selection is replaced", "wheat", {{Key::home, 0}, {Key::end, 2}}, "corn", "corn"},
        {"all, cut, paste twice", "ab", {{Key::a, 1}, {Key::x, 1}, {Key::v, 1}, {Key::v, 1}}, "", "abab"},
        {"line breaks have no place in a line", "", {}, "a\nb\x01", "a b"},
        {"broken bytes show as such", "", {}, "a\xFF", "a\xEF\xBF\xBD"},
        {"at most twelve signs", "ñññññññññññ", {}, "éé", "ñññññññññññé"},
    };
    // clang-format on
    for (const Case& c : cases) {
        Screen s;
        auto* field = s.add<TextField>();
        // Counted in signs and not in bytes: eleven of them leave room for one of the two typed.
        field->set_greatest_length(c.what == std::string_view("at most twelve signs") ? 12 : 0);
        field->set_text(c.start);
        field->focus();
        // Starts with the caret at the end and nothing selected.
        field->select(field->text().size(), field->text().size());
        for (auto [key, with] : c.keys) s.hand.key(key, with & 1, with & 2);
        // Comes as one event, the way a paste or an input method delivers text, so the field has
        // to clean and cut it by itself.
        if (!c.typed.empty()) s.input.push({.kind = RawEvent::Kind::text, .text = c.typed});
        EXPECT_EQ(field->text(), c.result) << c.what;
    }
}

TEST(TextFields, SecretsAreNeitherReadNorCopied) {
    Screen s;
    auto* field = s.add<TextField>(Text(), "pass");
    field->set_secret(true);
    ASSERT_TRUE(s.hand.type_into("pass", "niño"));
    EXPECT_EQ(field->text(), "niño");
    // One dot for each sign: the word has four of them but five bytes.
    EXPECT_EQ(s.hand.screen_text(), "[pass] ••••\n");
    // Selecting all and copying must not carry the secret out of the field.
    s.hand.key(Key::a, true);
    s.hand.key(Key::c, true);
    EXPECT_EQ(s.input.host().clipboard(), "");
}

TEST(TextFields, ComposedCharacters) {
    Screen s;
    auto* field = s.add<TextField>();
    field->set_text("acao");
    field->focus();
    // Selects the two letters in the middle. Composing takes them out at once, but the unfinished
    // sign is not yet part of the text; that comes with the final text event.
    field->select(1, 3);
    s.input.push({.kind = RawEvent::Kind::composing, .text = "~"});
    EXPECT_EQ(field->text(), "ao");
    s.input.push({.kind = RawEvent::Kind::text, .text = "çã"});
    EXPECT_EQ(field->text(), "ação");
}

TEST(TextFields, NumbersCountWhenDone) {
    Screen s;
    auto* gold = s.add<NumberField>(0, 5000, 10, "gold");
    std::string heard;
    gold->value_changed.connect([&](int64_t v) { heard += std::to_string(v) + " "; });
    // Too large a number, even beyond 64 bits, counts as the upper bound, a comma between
    // thousands is allowed, and "1.2" is no number here and reports nothing.
    for (const char* typed : {"120", "9999999999999999999999", "1.2", "", "1,400"}) {
        ASSERT_TRUE(s.hand.type_into("gold", typed));
        EXPECT_EQ(gold->text(), typed) << "not touched while typing";
        s.hand.key(Key::enter);
    }
    // One step of 10 down from 1400.
    s.hand.key(Key::down);
    ASSERT_TRUE(s.hand.type_into("gold", "7"));
    // Leaving the field counts like enter.
    s.hand.press_at({700, 500});
    EXPECT_EQ(heard, "120 5000 1400 1390 7 ");

    s.hand.type_into("gold", "12");
    // New bounds in the middle of typing must leave text and caret alone, so the 3 still follows
    // the 12.
    gold->set_bounds(0, 400);  // as a window does whenever it has news
    s.hand.type("3");
    s.hand.key(Key::enter);
    EXPECT_EQ(gold->value(), 123);

    heard.clear();
    // Now each key reports: 2, 25, then nothing for the dots, 6, 60, and 600 as the bound of 400.
    // The text keeps what was typed until enter sets it right.
    gold->set_counts_at_once(true);
    for (const char* typed : {"25", "..", "600"}) ASSERT_TRUE(s.hand.type_into("gold", typed));
    EXPECT_EQ(gold->text(), "600") << "not touched while typing";
    s.hand.key(Key::enter);
    EXPECT_EQ(heard, "2 25 6 60 400 ");
    EXPECT_EQ(gold->text(), "400");

    s.hand.press_at({700, 500});
    s.hand.press("gold");
    s.hand.type("31");
    EXPECT_EQ(gold->text(), "31") << "the click that enters it takes the whole number";

    gold->set_value(0);
    // Typed plainly before the 0 this would give 200, so a lone 0 has to give way.
    gold->select(0, 0);  // where a click before the 0 leaves the caret
    s.hand.type("20");
    EXPECT_EQ(gold->text(), "20");
}

// --- texts ---

TEST(Texts, FollowTheLanguage) {
    Screen s;
    // The number that comes back names the table, and removing it at the end keeps these words out
    // of later tests.
    const int table = translations().add_csv("keys,es,en,pt\ngui.test,Hola,Hello there,Olá\n");
    translations().set_language("es");
    auto* label = s.add<Label>(Text("gui.test"));
    const float narrow = label->size().x;
    // The label is not told of the change; it has to take on the new words and their width by the
    // next frame.
    translations().set_language("en");
    s.frame();
    EXPECT_GT(label->size().x, narrow);
    EXPECT_EQ(s.hand.screen_text(), "Hello there\n");
    translations().set_language("es");
    translations().remove(table);
}

TEST(Texts, WrapShortenAndMeasure) {
    const TextLook look{.size = 16};
    const std::string text = "one two three four five";
    // Wide enough for "one two " but not for the whole of "three", so the break falls between
    // these words. The space at the break belongs to the line before it, and yet no line counts as
    // wider than the limit.
    const float width = text_width("one two thr", look);
    const TextBlock lines = lay_out(text, look, {.width = width, .wrap = TextWrap::words});
    ASSERT_EQ(lines.lines.size(), 3u);
    EXPECT_EQ(text.substr(lines.lines[1].begin, lines.lines[1].end - lines.lines[1].begin), "three four ");
    for (const auto& line : lines.lines) EXPECT_LE(line.width, width);
    const TextBlock two = lay_out(text, look, {.width = width, .wrap = TextWrap::words, .ellipsis = true, .max_lines = 2});
    EXPECT_EQ(two.lines.size(), 2u);
    EXPECT_TRUE(two.shortened);
    EXPECT_LE(two.size.x, width + 0.1f);
    // There is no place to break between words, so the word itself is cut.
    EXPECT_GT(lay_out("Donaudampfschifffahrt", look, {.width = 40, .wrap = TextWrap::words}).lines.size(), 2u) << "a long word is broken";
    EXPECT_EQ(lay_out("", look).size.y, lay_out("x", look).size.y);
    // Written in two parts because the letter b is a hexadecimal digit and would be read as part
    // of the escape before it.
    const std::string turned =
        "a\xE2\x80\xAE"
        "b";  // a sign that turns the writing around
    EXPECT_FLOAT_EQ(text_width(turned, look), text_width("ab", look));
}

TEST(Texts, EverySignOfTheGameHasAPicture) {
    const std::string signs = "áéíóúüñÁÉÍÓÚÜÑâêôãõçàÂÊÔÃÕÇÀ×·•—−→…★‹›¡¿₂⟵🌲";
    for (size_t at = 0; at < signs.size();) {
        // Moves the position on by the bytes of one sign, which is what brings the loop to its
        // end.
        const uint32_t sign = next_code_point(signs, at);
        const GlyphId glyph = Fonts::book().glyph(FontFace::ui, sign);
        // Picture 0 of a font is by custom the one for signs it does not have.
        EXPECT_FALSE(glyph.index == 0 && glyph.file == 3) << std::hex << sign;
        EXPECT_GT(Fonts::book().draw(glyph, 14).width, 0) << std::hex << sign;
    }
}

TEST(Texts, MarksOfOthersAreText) {
    Screen s;
    auto* rich = s.add<RichText>();
    rich->place({0, 0, 400, 0});
    // The first mark is real. The name in the middle is escaped and has to show as typed, and an
    // unknown mark or a colour cut short is text as well and not an error.
    rich->set_marked(say("[b]Hi[/b] " + escape_markup("[color=#ff0000]Bob[lb]") + " [wrong] [color=#12]"));
    EXPECT_EQ(rich->spoken(), "Hi [color=#ff0000]Bob[lb] [wrong] [color=#12]");
}

TEST(Texts, LogFollowsItsEndAndCanBeCopied) {
    Screen s;
    auto* scroll = s.add<ScrollBox>();
    scroll->place({0, 0, 300, 100});
    scroll->set_follow_end(true);
    auto* log = scroll->add<RichText>();
    log->set_selectable(true);
    std::string all = "[b]Ana[/b]: hi";
    // The text grows and is set anew as a whole each time, so following the end has to last
    // through a full replacement.
    for (int i = 0; i < 20; ++i) log->set_marked(say(all += "\n[color=#ffd23f]Bob[/color]: " + std::to_string(i)));
    EXPECT_GT(scroll->offset().y, 0);
    EXPECT_EQ(scroll->offset(), scroll->most_offset());
    scroll->set_offset({0, 0});
    log->set_marked(say(all + "\nnew"));
    EXPECT_EQ(scroll->offset().y, 0) << "whoever reads above is left alone";
    // By now there are 22 lines, so 1.5 of them is the middle of the second. The copy holds what
    // is read there, without the marks.
    s.hand.drag({1, 5}, {290, log->size().y / 22 * 1.5f});
    s.hand.key(Key::c, true);
    EXPECT_EQ(s.input.host().clipboard(), "Ana: hi\nBob: 0");
}

TEST(Buttons, GroupHasOneOn) {
    Screen s;
    ButtonGroup group;
    auto* row = s.add<RowBox>();
    std::string heard;
    Button* buttons[3];
    for (int i = 0; i < 3; ++i) {
        buttons[i] = row->add<Button>(say("Tab " + std::to_string(i)));
        buttons[i]->set_group(&group);
        buttons[i]->toggled.connect([&heard, i](bool on) { heard += std::to_string(i) + (on ? "+" : "-"); });
    }
    s.hand.press("Tab 0");
    // The former button reports off before the new one reports on. Pressing the one that is
    // already on reports nothing, since a group does not let go of its choice.
    s.hand.press("Tab 2");
    s.hand.press("Tab 2");
    EXPECT_EQ(group.chosen(), buttons[2]);
    EXPECT_EQ(heard, "0+0-2+");
}

}  // namespace
