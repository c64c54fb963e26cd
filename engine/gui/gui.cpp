/*
 * Turns the tree of controls into drawing lists, one for each layer, and rebuilds only what is
 * stale. Changes merely raise flags: _roots_stale makes collect_roots sort layers and roots anew,
 * which asks for a layout too; _layout_stale makes lay_out place the roots; a layer's
 * _picture_stale makes draw record that layer again. run_layout does the layout in its phase and
 * looks again at what lies under the pointer. draw lays out whatever became stale since, then
 * hands out the lists, bottom layer first; they stay owned by their layers.
 */
#include "engine/gui/gui.h"

#include "engine/gui/default_look.h"
#include "engine/gui/painter.h"
#include "engine/gui/picture_pages.h"
#include "engine/scene/scene_tree.h"

#include <algorithm>

namespace {
constexpr int POPUP_LAYER = 1'000'000;
constexpr float SPILL = 64;       // shadows and glows may stand so far out of a control
constexpr int FORGET_EVERY = 16;  // pictures
}

// --- layers ---

void GuiLayer::entering() {
    Node::entering();
    _gui = tree()->service<Gui>();
    join(id("gui_layers"));
    if (_gui) _gui->_roots_stale = true;
    _picture_stale = true;
}
void GuiLayer::left() {
    // Raised before _gui is let go: the service holds this layer in _layers until collect_roots
    // runs again.
    if (_gui) _gui->_roots_stale = true;
    _gui = nullptr;
    _roots.clear();
    Node::left();
}
void GuiLayer::set_number(int number) {
    if (_number == number) return;
    _number = number;
    if (_gui) _gui->_roots_stale = true;
}
void GuiLayer::set_shown(bool on) {
    if (_shown == on) return;
    _shown = on;
    _picture_stale = true;
    if (!on && _gui) _gui->forget_hidden();
}

// --- life ---

void Gui::prepare() { _pages->white(); }

Gui::Gui(CanvasTextures& textures) : Node("Gui"), _pages(std::make_unique<PicturePages>(textures)) { set_mode(NodeMode::always); }
Gui::~Gui() = default;

void Gui::entering() {
    Node::entering();
    _language = translations().revision();
    // Layers and phase hook are made once and kept when Gui leaves the tree. left() does not take
    // the hook back, hence its weak pointer and the inside() test.
    if (!_base) {
        _base = add<GuiLayer>(0, "BaseLayer");
        _popups = add<GuiLayer>(POPUP_LAYER, "Popups");
        const auto in_phase = [this](Phase phase, void (Gui::*work)(float)) {
            tree()->on_phase(phase, [me = Weak<Gui>(this), work](float delta_s) {
                if (me && me->inside()) (me.get()->*work)(delta_s);
            });
        };
        in_phase(Phase::layout, &Gui::run_layout);
    }
    _input = tree()->service<Input>();
    if (!_input) return;
    const auto take_size = [this] { set_zoom(_zoom); };
    _input->window_resized.connect(this, [take_size](Vec2) { take_size(); });
    _input->mouse_mode_changed.connect(this, [this](MouseMode mode) {
        if (mode != MouseMode::captured) return;
        hover(nullptr);
        if (!typing()) set_focus(nullptr);  // Space jumps now, it presses no button
    });
    _input->listen(InputStage::controls, this, [this](const InputEvent& event) { return take_event(event); });
    take_size();
}

void Gui::left() {
    if (_input) {
        _input->stop_listening(this);
        _input->window_resized.disconnect(this);
        _input->mouse_mode_changed.disconnect(this);
    }
    _input = nullptr;
    Node::left();
}

void Gui::set_zoom(float zoom) {
    _zoom = zoom;
    // Units are pixels divided by both scales: a window of 1920x1080 with a window scale of 1.5
    // and zoom 1 gives 1280x720 units. Zoom 0.75 makes the scale 1.125, so more units fit and all
    // looks smaller.
    const float scale = (_input ? _input->window_scale() : 1) * zoom;
    const Vec2 size = (_input ? _input->window_size() : Vec2(1280, 720)) / scale;
    if (scale == _scale && size == _size) return;
    _scale = scale;
    _size = size;
    _layout_stale = true;
    for (GuiLayer* layer : _layers) layer->_picture_stale = true;
    resized(_size);
    // A phone's keyboard has opened, perhaps: what one types stays in sight.
    if (!typing()) return;
    lay_out();
    bring_into_view(_focused.get());
}

// The language goes first, so that what it changes is laid out in the same frame. A pointer at -1
// is not over the window, and while something is held the hover is left alone here.
void Gui::run_layout(float delta_s) {
    check_language();
    lay_out();
    run_tooltip(delta_s);
    // Things may have moved under a pointer that rests.
    if (_input && !_input->mouse_captured() && _pointer.x >= 0 && _held.empty()) hover(control_at(_pointer));
}

void Gui::told_of_language(Control& control, uint32_t revision) {
    control.check_language(revision);
    for (Control* c : control._controls) told_of_language(*c, revision);
}

void Gui::check_language() {
    const uint32_t revision = translations().revision();
    if (revision == _language) return;
    _language = revision;
    for (Node* root : tree()->group(id("gui_roots"))) told_of_language(*static_cast<Control*>(root), revision);
}

// --- layout ---

void Gui::collect_roots() {
    if (!_roots_stale) return;
    _roots_stale = false;
    _layout_stale = true;
    _layers.clear();
    for (Node* node : tree()->group(id("gui_layers"))) {
        auto* layer = static_cast<GuiLayer*>(node);
        layer->_roots.clear();
        layer->_picture_stale = true;
        _layers.push_back(layer);
    }
    // Stable, so that layers of equal number keep the order of the group; the same goes for the
    // roots below.
    std::stable_sort(_layers.begin(), _layers.end(), [](const GuiLayer* a, const GuiLayer* b) { return a->_number < b->_number; });
    for (Node* node : tree()->group(id("gui_roots"))) {
        auto* root = static_cast<Control*>(node);
        GuiLayer* layer = root->above<GuiLayer>();
        if (!layer || !layer->inside()) layer = _base;
        layer->_roots.push_back(root);
        if (root->_layer != layer) root->lie_on(layer);
    }
    for (GuiLayer* layer : _layers)
        std::stable_sort(layer->_roots.begin(), layer->_roots.end(),
                         [](const Control* a, const Control* b) { return a->_order < b->_order; });
}

void Gui::lay_out() {
    // A call that comes back here from within the placing returns at once instead of nesting.
    if (_laying_out || !inside() || (!_layout_stale && !_roots_stale)) return;
    // Whoever hears of a new size may change others: a few rounds, then the next frame goes on.
    for (int round = 0; round < 4 && (_layout_stale || _roots_stale); ++round) {
        _laying_out = true;
        _figures.arranged = 0;
        collect_roots();
        _layout_stale = false;
        for (GuiLayer* layer : _layers) {
            for (Control* root : layer->_roots) {
                if (!root->_shown) continue;
                root->place_in(_size);
                root->settle();
            }
        }
        _laying_out = false;
        // Listeners are told after the round, from a list moved out of _resized: they may change
        // sizes or ask for a layout, and the list walked here must not change under them. Controls
        // that are gone by then are skipped.
        const auto told = std::exchange(_resized, {});
        for (const auto& control : told)
            if (control) control->resized();
    }
}

// --- picture ---

// The window's own focus box, or a plain frame that lies a little outside, so that it shows around any box.
void Gui::draw_focus(const Control& c, Painter& painter) {
    if (c.has_box(ControlState::focus)) return painter.box(c.box(ControlState::focus), {0, 0, c._size.x, c._size.y});
    constexpr float OUT = 2;
    StyleBox frame = default_look().focus;
    // The radius is first cut to what the control can show, then widened by the gap so that both
    // curves run side by side. A radius of 999 on a control of 40x20 counts as 10 and gives a
    // frame of 12.
    frame.radius = std::max(4.0f, std::min({c.box().radius, c._size.x / 2, c._size.y / 2}) + OUT);
    painter.box(frame, {-OUT, -OUT, c._size.x + 2 * OUT, c._size.y + 2 * OUT});
}

void Gui::draw_control(Control& c, Painter& painter) {
    if (!c._shown || c._opacity <= 0) return;
    const auto before = painter._now;
    auto& now = painter._now;
    const Vec2 pivot = c._pivot * c._size;
    // Keeps the pivot in place while the control is scaled. With a width of 100, a pivot of 0.5
    // and scale 2, the shift is 50 - 100 = -50: the control grows by 50 on either side.
    now.offset = before.offset + (c._position + pivot - pivot * c._scale) * before.scale;
    now.scale = before.scale * c._scale;
    now.tint = before.tint * c._tint;
    now.tint.a *= c._opacity;
    const Rect own{0, 0, c._size.x, c._size.y};
    // A free area's children may stand anywhere; all others lie within their parent.
    const bool apart = !c._clipping && !c.is_container() && !c._controls.empty();
    // The margin keeps a control of which only the shadow is in sight. One whose children may
    // stand outside it is visited even when out of sight itself, or they would vanish with it.
    if (apart || painter.sees({-SPILL, -SPILL, own.w + 2 * SPILL, own.h + 2 * SPILL})) {
        if (c.shows_box()) painter.box(c.box(c.state()), own);
        if (c._focused && (_focus_shown || c.types())) draw_focus(c, painter);
        c.draw(painter);
        if (c._clipping) painter.clip(own);
        if (c._children_ordered) {
            for (Control* child : c.drawn_order()) draw_control(*child, painter);
        } else {
            for (Control* child : c._controls) draw_control(*child, painter);
        }
        if (c._clipping) painter.unclip();
        c.draw_over(painter);
    }
    painter._now = before;
}

void Gui::draw_layer(GuiLayer& layer) {
    layer._list.clear();
    layer._list.revision = ++_revision;
    layer._picture_stale = false;
    if (!layer._shown) return;
    Painter painter(*_pages, layer._list, {0, 0, std::round(_size.x * _scale), std::round(_size.y * _scale)}, _scale);
    for (Control* root : layer._roots) draw_control(*root, painter);
    ++_figures.drawn_layers;
}

const std::vector<const CanvasList*>& Gui::draw() {
    lay_out();
    _figures.drawn_layers = _figures.batches = 0;
    // When the pages overflow in the middle, what was drawn before that names textures that are gone.
    for (int round = 0; round < 3; ++round) {
        const uint32_t pages = _pages->revision();
        for (GuiLayer* layer : _layers)
            if (layer->_picture_stale || pages != _pages_revision) draw_layer(*layer);
        // The revision from before the drawing is kept on purpose. If the pages changed meanwhile,
        // it differs from the current one, so the next round draws every layer again, stale or
        // not. Should the third round still overflow, the next call to draw does the same.
        _pages_revision = pages;
        if (pages == _pages->revision()) break;
    }
    _lists.clear();
    for (GuiLayer* layer : _layers) {
        if (layer->_list.batches.empty() || (!_only.empty() && std::find(_only.begin(), _only.end(), layer) == _only.end())) continue;
        _lists.push_back(&layer->_list);
        _figures.batches += static_cast<int>(layer->_list.batches.size());
    }
    if (++_pictures % FORGET_EVERY == 0) _pages->forget_unused();
    return _lists;
}
