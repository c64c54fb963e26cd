// The panel beside the stage: what is open, its handles, and every place as numbers that can be typed.
#include "base/fitted.h"
#include "base/text.h"
#include "engine/gui/gui.h"
#include "engine/gui/shapes.h"
#include "engine/render/view3d.h"
#include "game/ui_kit/widgets.h"
#include "tools/workshop/workshop.h"

#include <algorithm>

namespace {

constexpr float WIDTH = 300;

Text plain(std::string words) { return Text::plain(std::move(words)); }

std::string short_number(double value) {
    // Four decimals at most, and whole numbers without a fraction: 0.123456 becomes "0.1235" and
    // 2.0 becomes "2".
    std::string text = Json(rounded(value, 4)).str();
    return text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;
}

TextField* add_field(Node& row, const std::string& name = "Number") {
    auto* field = row.add<TextField>(Text(), name);
    UIT::apply_field(field);
    field->set_grow(1);
    return field;
}

// "1 0.94 0.78", as many as are wanted; null for anything else.
Json numbers_in(std::string_view text, size_t wanted) {
    Json numbers = Json::list();
    while (!text.empty()) {
        const size_t end = std::min(text.find(' '), text.size());
        double value = 0;
        if (end > 0 && !parse_number(text.substr(0, end), value)) return {};
        // An empty piece, as two blanks in a row leave it, is passed over.
        if (end > 0) numbers.add(rounded(value, 4));
        // Takes the blank along with the piece: "1 0.94" leaves "0.94". After the last piece there
        // is no blank, and the smaller value keeps the cut within the text.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    // The count must fit exactly: "1 0.9" gives null where three are wanted.
    return numbers.size() == wanted ? numbers : Json();
}

std::string numbers_text(const Json& value, const std::vector<double>& usual) {
    std::string text;
    // The length of usual decides how many numbers appear, and each of them stands in where the
    // value has none.
    for (size_t i = 0; i < usual.size(); ++i) text += (i ? " " : "") + short_number(value[i].number(usual[i]));
    return text;
}

// What a choice is called: texts as they are.
std::string words_of(const Json& value) {
    // Whatever is not text is read as a flag, so choices have to be texts or booleans; a number
    // would be shown as "yes" or "no".
    if (value.is_text()) return value.text().empty() ? "none" : value.text();
    return value.flag() ? "yes" : "no";
}

}  // namespace

void Workshop::show_tools(bool on) { _panel->set_shown(on); }
void Workshop::say(std::string words) { _words->set_text(plain(std::move(words))); }

// Lays out the fixed parts of the panel. The rows of _settings come from build_settings(), and the
// contents of the fields from fill_panel(). _page has to be set by now, as it decides about the
// view buttons; undo, redo and save appear only where there is a _fitting.
void Workshop::build_panel() {
    _panel = add<GuiLayer>(10, "Panel");
    auto* frame = _panel->add<Panel>(UIT::hud_glass_dark(10));
    frame->pin({0, 0}, {12, 12}, {WIDTH, 0});
    auto* rows = frame->add<ColumnBox>(8.0f);
    auto* top = rows->add<RowBox>(6.0f);
    add_button(*top, plain("<"), ButtonLook::secondary, [this] { next(-1); })->set_tooltip(plain("Page up"));
    _title = add_label(*top, {}, 16);
    _title->set_grow(1);
    _title->set_ellipsis(true);
    add_button(*top, plain(">"), ButtonLook::secondary, [this] { next(1); })->set_tooltip(plain("Page down"));
    _list = rows->add<ListBox>("Handles");
    UIT::apply_list(_list);
    _list->chosen.connect(this, [this](int row) { choose(row); });
    _place = rows->add<ColumnBox>(4.0f, "Place");
    add_numbers("place, m", Number::Of::place, 3);
    add_numbers("turn, °", Number::Of::turn, 3);
    // One field is enough, because type() gives all three axes the same size.
    add_numbers("size", Number::Of::size, 1);
    _settings = rows->add<ColumnBox>(4.0f, "Settings");
    auto* deeds = rows->add<GridBox>(2, Vec2(6));
    add_button(*deeds, plain("Day, night"), ButtonLook::secondary, [this] {
        set_light(_light == "noon" ? "night" : "noon");
    })->set_tooltip(plain("L"));
    if (_page->in_town()) {
        add_button(*deeds, plain("Look so"), ButtonLook::secondary, [this] { look_through(); })->set_tooltip(plain("C"));
        add_button(*deeds, plain("Take view"), ButtonLook::secondary, [this] { take_view(); })->set_tooltip(plain("V"));
    }
    if (_fitting) {
        add_button(*deeds, plain("Undo"), ButtonLook::secondary, [this] { undo(); })->set_tooltip(plain("Ctrl+Z"));
        add_button(*deeds, plain("Redo"), ButtonLook::secondary, [this] { redo(); })->set_tooltip(plain("Ctrl+Y"));
        add_button(*deeds, plain("Save"), ButtonLook::primary, [this] { save(); })->set_tooltip(plain("Ctrl+S"));
    }
    _words = add_paragraph(*rows, {}, 13, UIT::C_TEXT);
}

void Workshop::add_numbers(const char* name, Number::Of of, int count) {
    auto* row = _place->add<RowBox>(4.0f);
    add_label(*row, plain(name), 13, UIT::C_MUTED)->set_min_width(70);
    for (int axis = 0; axis < count; ++axis) {
        // Each Number has its own allocation, because the callbacks below keep a pointer to it,
        // and _numbers may move its elements as it grows.
        Number* number = _numbers.emplace_back(std::make_unique<Number>(Number{of, axis, add_field(*row)})).get();
        number->field->entered.connect(this, [this, number](const std::string& text) { type(*number, text); });
        number->field->focus_changed.connect(this, [this, number](bool has_it) {
            // Leaving a field counts as entering it, but only if the text differs from the current
            // value. Merely passing through the fields therefore changes nothing.
            if (!has_it && number->field->text() != written(*number)) type(*number, number->field->text());
        });
    }
}

// The text for one field, taken from the completed record of the chosen handle. An empty result
// means that the handle has no such value: fill_panel() then locks the field, and type() ignores
// it.
std::string Workshop::written(const Number& number) const {
    const Handle* handle = chosen();
    if (!handle) return "";
    const Transform at = place_of(*handle, record_of(_whole, *handle));
    switch (number.of) {
    case Number::Of::place: return handle->place.empty() ? "" : short_number(at.position[number.axis]);
    // Shown in degrees with two decimals, whichever unit the record keeps.
    case Number::Of::turn: return handle->turn.empty() ? "" : short_number(rounded(degrees(angles_of(at.rotation)[number.axis]), 2));
    default: return handle->size.empty() ? "" : short_number(at.scale.x);
    }
}

void Workshop::type(const Number& number, const std::string& text) {
    double value = 0;
    const Handle* handle = chosen();
    if (!handle || written(number).empty()) return;
    if (!parse_number(text, value)) {
        fill_panel();
        return say("\"" + text + "\" is no number");
    }
    // A copy, so that it stays whole for put() even if the handles are rebuilt on the way.
    const Handle grabbed = *handle;
    Transform at = place_of(grabbed, record_of(_whole, grabbed));
    // Only the axis typed is replaced; the rest comes from the present place. A size goes to all
    // axes at once.
    if (number.of == Number::Of::place) at.position[number.axis] = static_cast<float>(value);
    else if (number.of == Number::Of::size) at.scale = Vec3(static_cast<float>(value));
    else {
        // The turn is taken apart into angles, one of them is exchanged, and the whole is put
        // together again. Typed degrees become radians here, so 90 is stored as about 1.5708.
        Vec3 angles = angles_of(at.rotation);
        angles[number.axis] = radians(static_cast<float>(value));
        at.rotation = from_angles(angles);
    }
    put(grabbed, at, false);
}

// Of the thing that is open: another one may have others.
void Workshop::build_settings() {
    // The widgets go before the Shown entries, because their callbacks hold bare pointers to them.
    _settings->free_children();
    _shown.clear();
    for (const Setting& setting : _page->settings()) {
        Shown* shown = _shown.emplace_back(std::make_unique<Shown>(Shown{setting})).get();
        auto* row = _settings->add<RowBox>(4.0f);
        add_label(*row, plain(setting.label), 13, UIT::C_MUTED)->set_min_width(90);
        // A setting without a list of values gets a text field, the others a drop-down.
        if (setting.values.empty()) {
            shown->field = add_field(*row, setting.field);
            shown->field->entered.connect(this, [this, shown](const std::string& text) {
                double value = 0;
                const size_t wanted = shown->setting.several.size();
                // The test on wanted matters for single numbers: with none wanted, a blank text
                // would pass as a complete list of no numbers.
                if (const Json numbers = numbers_in(text, wanted); wanted > 0 && numbers.is_list()) set(shown->setting, numbers);
                else if (wanted > 0) say("\"" + text + "\" is not " + std::to_string(wanted) + " numbers");
                else if (parse_number(text, value)) set(shown->setting, rounded(value, 4));
                else say("\"" + text + "\" is no number");
            });
            continue;
        }
        shown->choices = row->add<DropDown>();
        UIT::apply_option(shown->choices);
        shown->choices->set_grow(1);
        // Added in the order of setting.values, as the callback below uses the index chosen to
        // look up the value there.
        for (const Json& value : setting.values) shown->choices->add_choice(plain(words_of(value)));
        shown->choices->chosen.connect(
            this, [this, shown](int index) { set(shown->setting, shown->setting.values[static_cast<size_t>(index)]); });
    }
    fill_panel();
}

// Brings every widget in line with the present state and changes no entry itself, so it can be
// called again after any change.
void Workshop::fill_panel() {
    const bool unsaved = _fitting && _fitting->changed(entry_key());
    _title->set_text(plain((unsaved ? "* " : "") + _thing));
    std::vector<Choice> rows;
    // The id is the size of the list before the row is added, which makes it the index of the
    // handle.
    for (const Handle& handle : _handles) rows.push_back({.text = plain(handle.name), .id = static_cast<int>(rows.size())});
    // The height is touched only when the number of rows changes: four give 4 * 26 + 20 = 124, and
    // nine would give 254 but stop at 230.
    if (_list->count() != static_cast<int>(rows.size()))
        _list->set_min_height(std::min(26.0f * static_cast<float>(rows.size()) + 20, 230.0f));
    _list->set_choices(std::move(rows));
    _list->select(_chosen);
    _list->set_shown(!_handles.empty());
    _place->set_shown(chosen() != nullptr);
    for (const auto& number : _numbers) {
        const std::string text = written(*number);
        number->field->set_editable(!text.empty());
        // A field being typed in is left alone, or the half-written number would be lost. During a
        // drag it is refreshed all the same, so that the numbers follow the gizmo.
        if (!number->field->focused() || _drag.part != Gizmo::Part::none) number->field->set_text(text);
    }
    for (const auto& shown : _shown) {
        const Json value = value_of(shown->setting);
        if (shown->field) {
            const std::vector<double>& several = shown->setting.several;
            shown->field->set_text(several.empty() ? short_number(value.number(shown->setting.usual)) : numbers_text(value, several));
            continue;
        }
        const auto& values = shown->setting.values;
        const auto found = std::find(values.begin(), values.end(), value);
        // A value that is not among the choices is shown as the first one, though the value itself
        // stays as it is.
        shown->choices->select(found == values.end() ? 0 : static_cast<int>(found - values.begin()));
    }
    // The page's own picture, once it has one.
    if (View3D* preview = _page->preview(); preview && !_panel->child("Preview")) {
        // The child named "Preview" is the sign that the picture is already there, so repeated
        // calls add it only once.
        const Vec2 size(preview->width(), preview->height());
        auto* picture = _panel->add<Picture>(nullptr, PictureFit::cover, "Preview");
        picture->set_texture(preview->texture(), size);
        picture->pin({1, 1}, {-12, -12}, size);
    }
}
