// Pages on the desktop: an HTML view draws them beside the game, and a control shows what it drew. It needs a few hundred
// megabytes and a moment to begin, so it does with the first window that has a page; until it is ready that opens natively.
#include "base/files.h"
#include "base/time.h"
#include "engine/canvas/canvas.h"
#include "engine/gui/gui.h"
#include "engine/gui/shapes.h"
#include "engine/html_view/html_view.h"
#include "engine/resources/packaged.h"
#include "engine/scene/scene_tree.h"
#include "game/overlay/nui_host.h"

#include <cstdlib>
#include <cstring>
#include <thread>

namespace {

constexpr uint8_t SOLID = 8;         // a fainter pixel is a shadow's edge, and what lies behind has the pointer
constexpr int SPARE_ROWS = 3;        // so that a page that opens and closes at once is no way back to the same height
constexpr double HAND_WAITS_S = 60;  // a busy machine may take long; a player never waits

// What the view drew, over the whole screen. Where it is clear the pointer belongs to what lies behind.
class PageSheet : public Picture {
public:
    PageSheet(HtmlView& view, CanvasTextures& textures) : Picture({}, PictureFit::stretch, "Page"), _view(view), _textures(textures) {
        fill_parent();
        set_focusable(true);
        set_pointer_mode(PointerMode::pass);
    }
    ~PageSheet() override {
        if (_texture) _textures.destroy(_texture);
    }

    void await_page() { _awaits = true; }

    void take(const HtmlView::Picture& part) {
        const IVec2 whole(part.whole_width, part.whole_height);
        if (whole != _size) {
            if (_texture) _textures.destroy(_texture);
            _size = whole;
            _texture = _textures.create(whole.x, whole.y, false);
            _pixels.assign(static_cast<size_t>(whole.x) * static_cast<size_t>(whole.y), 0);
            set_texture(_texture, Vec2(whole));
            const float below = static_cast<float>(whole.y) - gui()->input()->window_size().y;
            set_anchors({0, 0, 1, 1}, {0, 0, 0, below > 0 && below < SPARE_ROWS ? below / gui()->scale() : 0});
        }
        _textures.write(_texture, part.x, part.y, part.width, part.height, part.rgba.data());
        const size_t row = static_cast<size_t>(part.width) * 4;
        for (int y = 0; y < part.height; ++y) std::memcpy(&_pixels[at(part.x, part.y + y)], &part.rgba[static_cast<size_t>(y) * row], row);
        // An empty sheet is no page yet.
        for (size_t alpha = 3; _awaits && alpha < part.rgba.size(); alpha += 4) _awaits = part.rgba[alpha] <= SOLID;
        redraw();
    }

protected:
    // Where the page is clear the pointer means what lies behind, such as the dark ground that closes its window.
    void enter() override {
        tree()->service<Input>()->listen(InputStage::early, this, [this](const InputEvent& event) {
            if (event.kind == RawEvent::Kind::mouse_move || event.kind == RawEvent::Kind::mouse_button)
                set_pointer_mode(_held || solid(event.position) ? PointerMode::pass : PointerMode::ignore);
            return false;
        });
    }
    bool types() const override { return true; }
    bool focus_on_press() const override { return true; }
    void on_focus(bool has_it) override {
        InputHost& window = gui()->input()->host();
        if (has_it) window.begin_typing(KeyboardKind::text, screen_rect());
        else window.end_typing();
    }
    void on_text(const std::string& text) override { _view.push({.kind = RawEvent::Kind::text, .text = text}); }
    bool on_key(const InputEvent& event) override {
        const bool letter = event.place >= Key::a && event.place <= Key::slash && event.place != Key::enter && event.place != Key::escape &&
            event.place != Key::backspace && event.place != Key::tab;
        if (event.place >= Key::f1 && event.place <= Key::f12) return false;
        if (!letter || event.ctrl) _view.push(event);  // a letter comes as text
        return true;
    }
    bool on_pointer(const PointerEvent& event) override {
        const Vec2 pixel = event.at * gui()->scale();
        RawEvent raw{.kind = RawEvent::Kind::mouse_button,
                     .pressed = event.kind == PointerEvent::Kind::press,
                     .button = event.button,
                     .position = pixel};
        if (event.kind == PointerEvent::Kind::move) raw.kind = RawEvent::Kind::mouse_move;
        if (event.kind == PointerEvent::Kind::press || event.kind == PointerEvent::Kind::release) _held = raw.pressed;
        if (event.kind == PointerEvent::Kind::wheel) {
            raw.pressed = true;
            raw.button = event.steps.y < 0 ? MouseButton::wheel_up : MouseButton::wheel_down;
            raw.steps = std::fabs(event.steps.y);
        }
        _view.push(raw);
        return true;
    }

private:
    size_t at(int x, int y) const { return static_cast<size_t>(y) * static_cast<size_t>(_size.x) + static_cast<size_t>(x); }
    bool solid(Vec2 pixel) const {
        const IVec2 p(pixel);
        return _awaits || (p.x >= 0 && p.y >= 0 && p.x < _size.x && p.y < _size.y && _pixels[at(p.x, p.y)] >> 24 > SOLID);
    }

    HtmlView& _view;
    CanvasTextures& _textures;
    TextureId _texture = 0;
    IVec2 _size{0};
    std::vector<uint32_t> _pixels;
    bool _held = false;
    bool _awaits = false;  // a page was just opened: nobody knows yet where it is clear
};

class NuiDesktopHost : public NuiHost {
public:
    NuiDesktopHost(SceneTree& tree, CanvasTextures& textures) : _tree(tree), _textures(textures) {
        // A played script may bring its hand, and then the first window waits for its page.
        if (const char* hand = std::getenv("TILLBROOK_PAGE_HAND")) _hand = read_file(hand).value_or("");
    }
    bool alive() const override { return !_view || _view->alive(); }
    bool open(const Page& page) override {
        if (!_view && !begin()) return false;
        look();
        if (!_hand.empty()) wait_until([this] { return _ready; });
        if (!_ready) return false;
        if (_layer->shown()) turn_over();
        _layer->set_number(page.layer + 1);
        _layer->set_shown(true);
        fit(page.zoom);
        _view->run("globalThis.__tbNuiJson = json; __tbNui.open(path, closeId);",
                   {{"json", *page.json}, {"path", page.path}, {"closeId", page.close_id}});
        _sheet->await_page();
        _sheet->focus();
        return true;
    }
    void tell(const std::string& json) override { _view->run("globalThis.__tbNuiJson = json; __tbNui.paint();", {{"json", json}}); }
    void hide(bool) override {
        if (!_view || !_layer->shown()) return;
        _sheet->unfocus();
        _layer->set_shown(false);
        _view->run("__tbNui.hide();");
        turn_over();
    }
    std::string take() override {
        if (!_view) return "";
        look();
        if (_asked.empty()) return "";
        std::string first = std::move(_asked.front());
        _asked.erase(_asked.begin());
        return first;
    }
    std::string hand(const std::string& call) override {
        if (_hand.empty() || !_ready) return "";
        _answer.clear();
        _view->run("webkit.messageHandlers.game.postMessage('hand ' + __tbNuiHand(call));", {{"call", call}});
        wait_until([this] { return !_answer.empty(); });
        return _answer;
    }

private:
    bool begin() {
        _view = load_html_view({.document = "/ui/nui/view.html",
                                .read_file = [](const std::string& path) { return packaged().read(path); },
                                .extra_script = _hand});
        if (!_view) return false;
        _layer = _tree.root().add<GuiLayer>(0, "PageLayer");
        _sheet = _layer->add<PageSheet>(*_view, _textures);
        _layer->set_shown(false);
        fit(1);
        return true;
    }
    // The view draws over what it has drawn, and a closed page would shine around the next one. Another height, by rows
    // below the screen, gives it a clean sheet.
    void turn_over() {
        _spare = (_spare + 1) % SPARE_ROWS;
        fit(_zoom);
    }
    void fit(float zoom) {
        const Input* input = _tree.service<Input>();
        const IVec2 size = IVec2(input->window_size()) + IVec2(0, _spare);
        if (size == _size && zoom == _zoom) return;
        _size = size;
        _zoom = zoom;
        _view->set_size(size.x, size.y, zoom * input->window_scale());
    }
    // What the view has said and drawn meanwhile. Pictures are taken in the game's own frames only: a script that asks between
    // them may play several games, and each has textures of its own.
    void look() {
        listen();
        if (const auto drawn = _view->take_picture()) _sheet->take(*drawn);
    }
    void listen() {
        while (const auto said = _view->take_message()) {
            if (*said == "ready") _ready = true;
            else if (said->starts_with("act ")) _asked.push_back(said->substr(4));
            else if (said->starts_with("hand ")) _answer = said->substr(5);
        }
    }
    template <class Done> void wait_until(Done done) {
        for (const Stopwatch watch; !done() && _view->alive() && watch.ms() < HAND_WAITS_S * 1000; listen())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    SceneTree& _tree;
    CanvasTextures& _textures;
    std::unique_ptr<HtmlView> _view;
    Weak<GuiLayer> _layer;
    Weak<PageSheet> _sheet;
    std::vector<std::string> _asked;
    std::string _hand, _answer;
    IVec2 _size{0};
    int _spare = 0;
    float _zoom = 0;
    bool _ready = false;
};

}  // namespace

std::unique_ptr<NuiHost> make_nui_host(SceneTree& tree, CanvasTextures& textures) {
    return html_view_available() ? std::make_unique<NuiDesktopHost>(tree, textures) : nullptr;
}
