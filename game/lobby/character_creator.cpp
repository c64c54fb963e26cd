/*
 * Lets a player choose gender, skin, hair and face and shows the result on a turning figure. The
 * widgets are built once, in the constructor, and afterwards only refreshed. A press writes
 * straight into the LobbyFlow, then refresh() reads the flow back, marks the chosen buttons and
 * dresses the figure, so the flow is the one place where the choice is kept. ready() ties the same
 * refresh() to the flow's own changes, which also show and hide the page.
 */
#include "game/lobby/character_creator.h"

#include "engine/gui/gui.h"
#include "engine/render/view3d.h"
#include "engine/scene/scene_tree.h"
#include "game/lobby/lobby_widgets.h"
#include "game/player/figure.h"
#include "game/thumbnails/skin_swatch.h"
#include "game/ui_kit/addresses.h"
#include "game/ui_kit/display_settings.h"
#include "game/ui_kit/preview_stage.h"

#include <algorithm>

namespace {

constexpr float FIGURE_M = 1.85f;
// Before scaling: at a ui_scale() of 1.5 a choice is at least 177 by 63.
constexpr Vec2 LEAST_CHOICE(118, 42);

}  // namespace

// Starts hidden; the refresh() in ready() shows it if the flow is already at the character step.
CharacterCreator::CharacterCreator(LobbyFlow& flow, bool upright) : Control("CharacterCreator"), _flow(flow) {
    set_shown(false);
    set_pointer_mode(PointerMode::take);
    fill_parent();
    add<ColorRect>(Color(0.04f, 0.07f, 0.05f, 0.62f))->fill_parent();
    const bool small = UIT::small_screen();
    auto* page = add<MarginBox>(small ? Sides(UIT::px(14), UIT::px(10)) : Sides(UIT::px(40), UIT::px(26)));
    page->fill_parent();
    auto* rows = page->add<ColumnBox>(UIT::px(small ? 6 : 12));
    auto* title = add_label(*rows, "ui.char.title", small ? 24 : 38, UIT::C_LOBBY_TAN);
    title->set_face(FontFace::headline);
    _subtitle = add_paragraph(*rows, "ui.char.subtitle", 17, UIT::C_LOBBY_MUTED);
    if (upright) _subtitle->join(id("lobby_intro"));  // else its words end before the corner where messages stand
    // Upright the figure stands above what one chooses.
    Container* row = upright ? static_cast<Container*>(rows->add<ColumnBox>(UIT::px(10))) : rows->add<RowBox>(UIT::px(small ? 12 : 22));
    // The row takes the height that title and footer leave.
    row->set_grow(1, 1);
    build_preview(*row);
    build_options(*row);
    build_footer(*rows);
}

void CharacterCreator::build_preview(Node& row) {
    StyleBox frame = UIT::lobby_glass(18);
    frame.fill = {0.03f, 0.06f, 0.045f, 0.25f};
    frame.shadow_size = 0;
    auto* panel = row.add<Panel>(frame);
    panel->set_grow(1, 1);
    panel->set_min_size(UIT::small_screen() ? Vec2(UIT::px(200)) : Vec2(UIT::px(360), UIT::px(420)));
    panel->set_clipping(true);
    _stage = panel->add<PreviewStage>(IVec2(720, 900), "Preview");
    // The picture's pixels follow the panel's size, so each resize works them out anew.
    _stage->resized.connect(this, &CharacterCreator::fit_preview);
}

void CharacterCreator::build_options(Node& row) {
    auto* panel = row.add<Panel>(StyleBox{.fill = {0.06f, 0.09f, 0.07f, 0.92f}, .radius = 14, .margin = {UIT::px(20), UIT::px(16)}});
    panel->set_grow(1.1f, 1);
    panel->set_min_width(UIT::px(UIT::small_screen() ? 300 : 430));
    auto* rows = UIT::apply_v_scroll(panel->add<ScrollBox>(), UIT::C_LOBBY_TAN)->add<ColumnBox>(UIT::px(10));

    add_label(*rows, "ui.char.gender", 17, UIT::C_LOBBY_GOLD)->set_face(FontFace::bold);
    auto* genders = rows->add<RowBox>(UIT::px(8));
    // These callbacks only write the flow; add_choice() adds the refresh() that makes the change
    // visible.
    _male = add_choice(*genders, "ui.char.male", [this] { _flow.gender = Gender::male; });
    _female = add_choice(*genders, "ui.char.female", [this] { _flow.gender = Gender::female; });
    for (Button* button : {_male, _female}) button->set_grow(1);

    add_choices(*rows, "ui.char.skin", &Appearance::skin, "ui.appearance.skin.");
    add_choices(*rows, "ui.char.hair", &Appearance::hair_id, "ui.appearance.hair.");
    add_choices(*rows, "ui.char.hair_color", &Appearance::hair_color, "ui.appearance.haircolor.");
    // Last: it goes with the body, and nothing may move under the pointer then.
    add_choices(*rows, "ui.char.face", &Appearance::face, "ui.appearance.face.");
}

// Makes the button without an action and connects a wrapper instead: first the caller's change,
// then refresh(). The other way round the marks would show the former choice. The direct writes to
// the flow's fields announce nothing by themselves, hence the refresh() here.
Button* CharacterCreator::add_choice(Node& row, const std::string& text, Callback<void()> pressed) {
    auto* button = add_button(row, Text(text), ButtonLook::secondary, nullptr);
    button->set_name(text);
    button->set_min_size(LEAST_CHOICE * UIT::ui_scale());
    button->pressed.connect(this, [this, pressed = std::move(pressed)]() mutable {
        pressed();
        refresh();
    });
    return button;
}

// One heading and a button for each value that the catalog lists for this member of Appearance.
// The member pointer is both the key for finding the catalog's entry and the way to write the
// choice, so field has to be one of AppearanceCatalog::fields().
void CharacterCreator::add_choices(Node& rows, const char* title, Id Appearance::*field, const char* text_prefix) {
    const auto fields = AppearanceCatalog::fields();
    const auto known = std::find_if(fields.begin(), fields.end(), [&](const auto& f) { return f.member == field; });
    auto* heading = add_label(rows, title, 17, UIT::C_LOBBY_GOLD);
    heading->set_face(FontFace::bold);
    auto* row = rows.add<FlowBox>(Vec2(UIT::px(8)));
    // Heading and row are kept together, so that refresh() can hide the whole section.
    if (field == &Appearance::face) _faces = {heading, row};
    for (const AppearanceCatalog::Choice& choice : known->choices) {
        const Id value = choice.id.id;
        // Captured by value, because field and value are gone when the button is pressed.
        Button* button = add_choice(*row, text_prefix + std::string(value.text()), [this, field, value] {
            _flow.look.*field = value;
            if (field == &Appearance::face) _stage->pivot().start_spin();  // who chooses a face wants to see it
        });
        const bool skin = field == &Appearance::skin;
        if (skin || field == &Appearance::hair_color) {
            // One white disc serves all colours; the tint makes it a skin or hair colour.
            button->set_icon(white_disc(), UIT::px(22));
            button->set_icon_tint(skin ? skin_swatch(value) : AppearanceCatalog::hair_color(value));
        }
        // Holds the buttons of all four sections. The stored field tells refresh() which part of
        // the look to compare with value.
        _choices.push_back({button, field, value});
    }
}

void CharacterCreator::build_footer(Node& rows) {
    auto* terms = rows.add<RowBox>(UIT::px(14));
    _terms = add_lobby_check(*terms, "Terms", "ui.char.tos", UIT::C_LOBBY_TAN, 18);
    // refresh() sets the box with set_on_silently(), so that writing the flow's value back does
    // not come round to this handler.
    _terms->toggled.connect(this, [this](bool on) { _flow.terms_accepted = on; });
    _terms_page = terms->add<Button>("ui.char.tos_link");
    _terms_page->set_flat(true);
    _terms_page->set_font_size(static_cast<float>(UIT::pxi(16)));
    _terms_page->set_text_color(UIT::C_LOBBY_GOLD);
    _terms_page->pressed.connect(this, [] { UIT::open_external_url(TILLBROOK_TERMS_PAGE); });

    auto* row = rows.add<RowBox>(UIT::px(14));
    _back = add_button(*row, "ui.char.back", ButtonLook::secondary, [this] { _flow.back_from_character(); });
    _back->set_min_size({UIT::px(170), UIT::px(58)});
    _back->set_font_size(static_cast<float>(UIT::pxi(18)));
    _confirm = add_button(*row, "ui.char.confirm", ButtonLook::play, [this] { _flow.confirm_character(); });
    _confirm->set_name("Confirm");
    _confirm->set_grow(1);
    _confirm->set_min_height(UIT::px(58));
}

// Connects before the first refresh(), which brings the page into line with the step the flow is
// at now.
void CharacterCreator::ready() {
    _flow.changed.connect(this, &CharacterCreator::refresh);
    _flow.mistaken.connect(this, [this](FormField where) {
        // Other fields have no place on this page, so mistakes in them are passed over.
        if (where == FormField::terms) _terms->focus();
    });
    refresh();
}

void CharacterCreator::refresh() {
    const bool open = _flow.step() == RegisterStep::character, finishing = _flow.finishing_character();
    // True only on the change from hidden to shown. It must be worked out before set_shown(),
    // which would make shown() agree with open.
    const bool opens = open && !shown();
    set_shown(open);
    // While hidden nothing else is kept up to date; the refresh() that opens the page catches up
    // on everything.
    if (!open) return;
    _subtitle->set_text(finishing ? "ui.char.subtitle_finish" : "ui.char.subtitle");
    _confirm->set_text(finishing ? "ui.char.confirm_finish" : "ui.char.confirm");
    _terms->set_shown(!finishing);
    // The link needs an address as well, so it can be missing while the box is there.
    _terms_page->set_shown(!finishing && address_given(TILLBROOK_TERMS_PAGE));
    _terms->set_on_silently(_flow.terms_accepted);
    _back->set_disabled(_flow.busy());
    _confirm->set_disabled(_flow.busy());

    // A cleaned copy: a value the catalog does not accept still leaves sensible buttons marked,
    // and the flow's own look stays untouched.
    const Appearance look = AppearanceCatalog::sanitize(_flow.look);
    const auto mark = [](Button* button, bool chosen) {
        (chosen ? UIT::apply_lobby_primary(button) : UIT::apply_btn(button))->set_font_size(static_cast<float>(UIT::pxi(17)));
    };
    if (opens) {  // a chosen one is wider: all take that room, so that nothing moves under a finger
        for (const Choice& choice : _choices) {
            // Back to the least size first, or the width fixed at an earlier opening would enter
            // the new measurement and a button could never become narrower again.
            choice.button->set_min_size(LEAST_CHOICE * UIT::ui_scale());
            mark(choice.button, true);
            // Fixes the size measured in the chosen look. The marks set further down take that
            // look off the others, but their width stays.
            choice.button->set_min_size(choice.button->min_size());
        }
    }
    // Anything that is not female counts as male, here and in the tests below.
    mark(_male, _flow.gender != Gender::female);
    mark(_female, _flow.gender == Gender::female);
    for (Control* control : _faces) control->set_shown(_flow.gender != Gender::female);  // she has one face
    for (const Choice& choice : _choices) mark(choice.button, look.*choice.field == choice.value);
    show_figure();
    // What follows is for opening only. On each refresh() it would restart the spin and pull the
    // focus away from the button just pressed.
    if (!opens) return;
    _stage->pivot().start_spin();
    if (gui()) gui()->set_focus(_flow.gender == Gender::female ? _female : _male, false);
}

// The figure is made at the first refresh() with the page open and then kept; later calls only
// dress it again.
void CharacterCreator::show_figure() {
    if (!_figure) {
        auto figure = std::make_unique<PlayerVisual>();
        // Taken before the move: the stage owns the figure from then on, and this pointer is good
        // only as long as the stage keeps it.
        _figure = figure.get();
        _figure->set_turning(false);
        _stage->show(std::move(figure), FIGURE_M);
        _stage->look_at_height(0.92f, 2.25f);
        _figure->set_locomotion({});
    }
    _figure->apply_character_gender(_flow.gender);
    // Empty gear, so that the chosen look is seen without any equipment.
    _figure->apply_gear({});
    _figure->apply_appearance(AppearanceCatalog::sanitize(_flow.look));
}

// Drawn at twice its size, so that edges are smooth; a processor draws it as it is.
void CharacterCreator::fit_preview() {
    // Without the settings service the factor is 1. At a gui scale of 1, a stage of 360 by 420
    // gets 720 by 840 pixels, or 360 by 420 when drawn in software.
    const auto* settings = tree() ? tree()->service<DisplaySettings>() : nullptr;
    const float fine = settings && !settings->draws_in_software() ? 2.0f : 1.0f;
    if (gui()) _stage->set_pixels(IVec2(_stage->size() * gui()->scale() * fine));
}
