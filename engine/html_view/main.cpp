// HtmlView on WebKitGTK: everything of GTK lives on one thread of its own, in a window that no screen shows.
#include "engine/html_view/html_view.h"

#include <webkit2/webkit2.h>

#include <atomic>
#include <cmath>
#include <cstring>
#include <deque>
#include <future>
#include <mutex>
#include <thread>

namespace {

using Work = std::function<void()>;

// On the thread of GTK, in order.
void later(Work work) {
    // From another thread, while gtk_main runs, this queues the work on the default context; on
    // the thread of GTK itself the work runs inside the call.
    g_main_context_invoke(
        nullptr,
        [](gpointer data) -> gboolean {
            // Takes the heap copy over, so it is freed after its single run; G_SOURCE_REMOVE below
            // keeps GLib from coming back with the dead pointer.
            const std::unique_ptr<Work> work(static_cast<Work*>(data));
            (*work)();
            return G_SOURCE_REMOVE;
        },
        new Work(std::move(work)));
}

// GTK begins once in a process, and its thread never ends.
bool begin_gtk() {
    // The static is set up once, callers from other threads wait for it, and a failure is
    // remembered as firmly as a success.
    static const bool began = [] {
        // It would try the graphics device, and close the game's own connection to it afterwards.
        setenv("WEBKIT_DISABLE_DMABUF_RENDERER", "1", 0);
        std::atomic<int> result = 0;
        // 0 is undecided, 1 good, -1 failed. The thread may hold a reference to this local because
        // the loop below stays until the value is set, and the thread does not touch it
        // afterwards.
        std::thread([&result] {
            gtk_disable_setlocale();  // the game writes numbers with a point
            const bool good = gtk_init_check(nullptr, nullptr);
            result = good ? 1 : -1;
            if (good) gtk_main();
        }).detach();
        while (result == 0) std::this_thread::yield();
        return result > 0;
    }();
    return began;
}

// 0 means that the key is not passed on. Letters count from Key::a, so Key::c gives GDK_KEY_a + 2,
// the small c; this needs a to z to lie in a row in Key. Shift travels apart, in the event's
// state.
guint key_value(Key key) {
    static constexpr std::pair<Key, guint> NAMED[] = {
        {Key::enter, GDK_KEY_Return},    {Key::pad_enter, GDK_KEY_KP_Enter},
        {Key::escape, GDK_KEY_Escape},   {Key::backspace, GDK_KEY_BackSpace},
        {Key::tab, GDK_KEY_Tab},         {Key::erase, GDK_KEY_Delete},
        {Key::home, GDK_KEY_Home},       {Key::end, GDK_KEY_End},
        {Key::page_up, GDK_KEY_Page_Up}, {Key::page_down, GDK_KEY_Page_Down},
        {Key::left, GDK_KEY_Left},       {Key::right, GDK_KEY_Right},
        {Key::up, GDK_KEY_Up},           {Key::down, GDK_KEY_Down},
    };
    for (const auto& [known, value] : NAMED)
        if (key == known) return value;
    if (key >= Key::a && key <= Key::z) return GDK_KEY_a + static_cast<guint>(key) - static_cast<guint>(Key::a);
    return 0;
}

// Compares endings letter for letter, so "A.PNG" falls through to the plain byte type.
const char* type_of(const std::string& path) {
    static constexpr std::pair<const char*, const char*> TYPES[] = {
        {".html", "text/html"}, {".js", "text/javascript"}, {".css", "text/css"}, {".png", "image/png"}, {".ttf", "font/ttf"}};
    for (const auto& [ending, type] : TYPES)
        if (path.ends_with(ending)) return type;
    return "application/octet-stream";
}

// The game's calls only queue work or fetch results. The window, the view, _held, _last and the
// size belong to the thread of GTK; _messages and _picture cross over under _lock, and _alive is
// atomic.
class WebKitView : public HtmlView {
public:
    explicit WebKitView(const Settings& settings) : _settings(settings) {
        // Returns before there is a window. Later calls may use _view and _window all the same,
        // since their work queues behind make().
        later([this] { make(); });
    }
    // What still waits on the other thread is done first.
    ~WebKitView() override {
        // Queued work holds a bare `this`, so the object must outlast it. The queue keeps its
        // order: once the promise is fulfilled, everything queued earlier has run.
        std::promise<void> gone;
        later([this, &gone] {
            gtk_widget_destroy(_window);
            gone.set_value();
        });
        gone.get_future().wait();
    }

    bool alive() const override { return _alive; }
    void set_size(int width, int height, float scale) override {
        later([=, this] {
            // The size is in pixels and the scale enlarges the page within it: 1600 wide at scale
            // 2 leaves the document 800 of its own units.
            webkit_web_view_set_zoom_level(_view, static_cast<double>(scale));
            gtk_widget_set_size_request(GTK_WIDGET(_view), width, height);
            gtk_window_resize(GTK_WINDOW(_window), width, height);
        });
    }
    void run(const char* script, Values values) override {
        // Only the pointer to the script is kept, so its text must still be there when the work
        // runs, as a literal is. The values are moved along.
        later([this, script, values = std::move(values)] {
            GVariantBuilder arguments;
            g_variant_builder_init(&arguments, G_VARIANT_TYPE_VARDICT);
            // Each value becomes a named string argument of the function whose body is the script,
            // so quotes in it need no escaping. GVariant demands valid UTF-8, and c_str() ends a
            // value at its first zero byte.
            for (const auto& [name, value] : values)
                g_variant_builder_add(&arguments, "{sv}", name.c_str(), g_variant_new_string(value.c_str()));
            webkit_web_view_call_async_javascript_function(_view, script, -1, g_variant_builder_end(&arguments), nullptr, nullptr, nullptr,
                                                           nullptr, nullptr);
        });
    }
    std::optional<std::string> take_message() override {
        // Hands out one message a call; whoever wants them all asks until nothing comes.
        const std::lock_guard hold(_lock);
        if (_messages.empty()) return {};
        std::string first = std::move(_messages.front());
        _messages.pop_front();
        return first;
    }
    std::optional<Picture> take_picture() override {
        const std::lock_guard hold(_lock);
        // The exchange leaves the optional empty, where a plain move would leave a hollow picture
        // to be fetched again.
        return std::exchange(_picture, std::nullopt);
    }
    void push(const RawEvent& event) override {
        later([this, event] { give(event); });
    }

private:
    void make() {
        _window = gtk_offscreen_window_new();
        gtk_widget_set_app_paintable(_window, TRUE);
        // The visual has to be chosen before the window is realized by gtk_widget_show_all below;
        // without an alpha channel the clear background could not come through.
        if (GdkVisual* with_alpha = gdk_screen_get_rgba_visual(gtk_widget_get_screen(_window))) gtk_widget_set_visual(_window, with_alpha);
        WebKitWebContext* context = webkit_web_context_new_ephemeral();
        webkit_web_context_register_uri_scheme(context, "tillbrook", on_request, this, nullptr);
        WebKitSecurityManager* security = webkit_web_context_get_security_manager(context);
        webkit_security_manager_register_uri_scheme_as_secure(security, "tillbrook");
        webkit_security_manager_register_uri_scheme_as_cors_enabled(security, "tillbrook");

        WebKitUserContentManager* content = webkit_user_content_manager_new();
        // Connected before the handler is registered, so no message can arrive unheard. The detail
        // after the colons must be the registered name.
        g_signal_connect(content, "script-message-received::game", G_CALLBACK(on_message), this);
        webkit_user_content_manager_register_script_message_handler(content, "game");
        if (!_settings.extra_script.empty()) {
            WebKitUserScript* script = webkit_user_script_new(_settings.extra_script.c_str(), WEBKIT_USER_CONTENT_INJECT_TOP_FRAME,
                                                              WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START, nullptr, nullptr);
            webkit_user_content_manager_add_script(content, script);
            webkit_user_script_unref(script);
        }
        // Context and content manager can be given only at construction. The view then holds its
        // own references, and the two made here are dropped.
        _view = WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "web-context", context, "user-content-manager", content, nullptr));
        g_object_unref(content);
        g_object_unref(context);
        webkit_settings_set_hardware_acceleration_policy(webkit_web_view_get_settings(_view), WEBKIT_HARDWARE_ACCELERATION_POLICY_NEVER);
        const GdkRGBA clear{0, 0, 0, 0};
        webkit_web_view_set_background_color(_view, &clear);
        g_signal_connect(_view, "decide-policy", G_CALLBACK(on_decision), this);
        g_signal_connect(_view, "web-process-terminated", G_CALLBACK(on_end), this);
        g_signal_connect(_view, "context-menu", G_CALLBACK(+[]() -> gboolean { return TRUE; }), nullptr);
        g_signal_connect(_window, "damage-event", G_CALLBACK(on_damage), this);
        gtk_container_add(GTK_CONTAINER(_window), GTK_WIDGET(_view));
        gtk_widget_show_all(_window);
        gtk_widget_grab_focus(GTK_WIDGET(_view));
        // No window manager gives focus to an offscreen window, so the event is made by hand. It
        // needs the view's GDK window, and therefore comes after gtk_widget_show_all.
        GdkEvent* focus = event_of(GDK_FOCUS_CHANGE);
        focus->focus_change.in = TRUE;
        send(focus);
        webkit_web_view_load_uri(_view, ("tillbrook://game" + _settings.document).c_str());
    }

    // --- what the document may reach ---

    static void on_request(WebKitURISchemeRequest* request, gpointer self) {
        const std::string path = webkit_uri_scheme_request_get_path(request);
        // The leading slash is cut off: "/ui/nui/view.html" is asked for as "ui/nui/view.html".
        // The reading happens on the thread of GTK, which does nothing else meanwhile.
        const auto bytes = static_cast<WebKitView*>(self)->_settings.read_file(path.substr(path.empty() ? 0 : 1));
        if (!bytes) {
            GError* missing = g_error_new(G_IO_ERROR, G_IO_ERROR_NOT_FOUND, "no %s", path.c_str());
            webkit_uri_scheme_request_finish_error(request, missing);
            return g_error_free(missing);
        }
        // The stream is read after this function has returned and `bytes` is gone, so it gets its
        // own copy and frees that with g_free.
        GInputStream* stream = g_memory_input_stream_new_from_data(g_memdup2(bytes->data(), bytes->size()),
                                                                   static_cast<gssize>(bytes->size()), g_free);
        webkit_uri_scheme_request_finish(request, stream, static_cast<gint64>(bytes->size()), type_of(path));
        g_object_unref(stream);
    }
    // TRUE tells WebKit that the decision is made, FALSE leaves it to the default. New windows are
    // refused whatever their address; a navigation passes only under the game's own prefix.
    static gboolean on_decision(WebKitWebView*, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type, gpointer) {
        if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE) return FALSE;
        WebKitNavigationAction* action = webkit_navigation_policy_decision_get_navigation_action(
            WEBKIT_NAVIGATION_POLICY_DECISION(decision));
        const char* address = webkit_uri_request_get_uri(webkit_navigation_action_get_request(action));
        const bool own = type == WEBKIT_POLICY_DECISION_TYPE_NAVIGATION_ACTION && g_str_has_prefix(address, "tillbrook://game/");
        if (!own) webkit_policy_decision_ignore(decision);
        return !own;
    }

    // --- what comes back ---

    static void on_message(WebKitUserContentManager*, WebKitJavascriptResult* result, gpointer self) {
        // The conversion is JavaScript's own: a posted object would arrive as "[object Object]",
        // so the document has to post strings.
        char* text = jsc_value_to_string(webkit_javascript_result_get_js_value(result));
        auto* view = static_cast<WebKitView*>(self);
        const std::lock_guard hold(view->_lock);
        view->_messages.emplace_back(text);
        g_free(text);
    }
    static void on_end(WebKitWebView*, WebKitWebProcessTerminationReason, gpointer self) { static_cast<WebKitView*>(self)->_alive = false; }
    static gboolean on_damage(GtkWidget*, GdkEvent*, gpointer self) {
        static_cast<WebKitView*>(self)->take_over();
        return FALSE;
    }

    // Keeps what differs from the last picture, joined to what the game has not fetched yet.
    void take_over() {
        cairo_surface_t* drawn = gtk_offscreen_window_get_surface(GTK_OFFSCREEN_WINDOW(_window));
        const int width = gtk_widget_get_allocated_width(_window), height = gtk_widget_get_allocated_height(_window);
        if (!drawn || width < 2 || height < 2) return;
        // The window's surface need not be in plain memory, so it is painted into one that is.
        // ARGB32 takes four bytes a pixel without padding between rows, on which the row
        // comparisons and the memcpy below rely. The source operator carries alpha over unblended.
        cairo_surface_t* copy = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
        cairo_t* brush = cairo_create(copy);
        cairo_set_operator(brush, CAIRO_OPERATOR_SOURCE);
        cairo_set_source_surface(brush, drawn, 0, 0);
        cairo_paint(brush);
        cairo_destroy(brush);
        cairo_surface_flush(copy);
        const auto* pixels = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(copy));

        // An inside-out box: if no row differs, right stays below left and no picture is made.
        int left = width, right = -1, top = height, bottom = -1;
        const bool resized = _width != width || _height != height;
        if (resized) {
            _width = width;
            _height = height;
            _last.assign(static_cast<size_t>(width) * static_cast<size_t>(height), 0);
            left = top = 0;
            right = width - 1;
            bottom = height - 1;
        }
        for (int y = 0; y < height; ++y) {
            const uint32_t *now = pixels + static_cast<size_t>(y) * width, *before = &_last[static_cast<size_t>(y) * width];
            if (!std::memcmp(now, before, static_cast<size_t>(width) * 4)) continue;
            // The loops need no bounds, since memcmp has found a difference in this row. With
            // pixels 2 and 5 changed, first stops at 2 and last at 5.
            int first = 0, last = width - 1;
            while (now[first] == before[first]) ++first;
            while (now[last] == before[last]) --last;
            left = std::min(left, first);
            right = std::max(right, last);
            top = std::min(top, y);
            bottom = std::max(bottom, y);
        }
        if (right >= left) {
            // Must come before cut(), which reads its pixels from _last.
            std::memcpy(_last.data(), pixels, _last.size() * 4);
            // The game never waits for the work here: it finds a whole picture or none.
            std::unique_lock hold(_lock);
            const std::optional<Picture> unseen = std::exchange(_picture, std::nullopt);
            hold.unlock();
            // An unfetched picture gives only its box, as _last holds its pixels or newer ones.
            // Unseen columns 10 to 14 and new ones 12 to 20 make 10 to 20, 11 wide. After a change
            // of size the box is whole already.
            if (unseen && !resized) {
                left = std::min(left, unseen->x);
                top = std::min(top, unseen->y);
                right = std::max(right, unseen->x + unseen->width - 1);
                bottom = std::max(bottom, unseen->y + unseen->height - 1);
            }
            Picture picture = cut(left, top, right - left + 1, bottom - top + 1);
            hold.lock();
            _picture = std::move(picture);
        }
        cairo_surface_destroy(copy);
    }
    Picture cut(int left, int top, int width, int height) const {
        Picture picture{left, top, width, height, {}, _width, _height};
        picture.rgba.resize(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
        uint8_t* to = picture.rgba.data();
        for (int y = top; y < top + height; ++y)
            for (int x = left; x < left + width; ++x, to += 4) {
                // Rows in _last are as long as the whole view, not the box. Cairo stores colours
                // multiplied by alpha, which is undone here: red 64 at alpha 128 gives 64 * 255 /
                // 128 = 127. Alpha 0 must not reach the division.
                const uint32_t pixel = _last[static_cast<size_t>(y) * _width + x], alpha = pixel >> 24;
                for (int part = 0; part < 3; ++part) {
                    const uint32_t value = pixel >> (16 - 8 * part) & 255;
                    to[part] = static_cast<uint8_t>(alpha == 255 || alpha == 0 ? value : std::min(255u, value * 255 / alpha));
                }
                to[3] = static_cast<uint8_t>(alpha);
            }
        return picture;
    }

    // --- made events ---

    GdkEvent* event_of(GdkEventType type) {
        GdkEvent* event = gdk_event_new(type);
        // gdk_event_free in send() gives up a reference to the window, so the event needs one of
        // its own.
        event->any.window = GDK_WINDOW(g_object_ref(gtk_widget_get_window(GTK_WIDGET(_view))));
        event->any.send_event = TRUE;
        GdkSeat* seat = gdk_display_get_default_seat(gdk_display_get_default());
        const bool key = type == GDK_KEY_PRESS || type == GDK_KEY_RELEASE;
        gdk_event_set_device(event, key ? gdk_seat_get_keyboard(seat) : gdk_seat_get_pointer(seat));
        return event;
    }
    void send(GdkEvent* event) {
        gtk_widget_event(GTK_WIDGET(_view), event);
        gdk_event_free(event);
    }
    void press_key(guint value, guint state) {
        GdkKeymapKey* places = nullptr;
        int count = 0;
        gdk_keymap_get_entries_for_keyval(gdk_keymap_get_for_display(gdk_display_get_default()), value, &places, &count);
        // Sends press and release together, which is why give() passes over releases. If the
        // keymap has no place for the value, the keycode stays unset and the value alone speaks.
        for (const GdkEventType type : {GDK_KEY_PRESS, GDK_KEY_RELEASE}) {
            GdkEvent* event = event_of(type);
            event->key.time = GDK_CURRENT_TIME;
            event->key.keyval = value;
            event->key.state = state;
            if (count) event->key.hardware_keycode = static_cast<guint16>(places[0].keycode);
            send(event);
        }
        g_free(places);
    }
    void give(const RawEvent& event) {
        const guint state = (event.shift ? guint(GDK_SHIFT_MASK) : 0) | (event.ctrl ? guint(GDK_CONTROL_MASK) : 0);
        const double x = static_cast<double>(event.position.x), y = static_cast<double>(event.position.y);
        if (event.kind == RawEvent::Kind::text) {
            // One key stroke for each code point, not byte. Shift is left out because the
            // character already contains its effect.
            for (const char* at = event.text.c_str(); *at; at = g_utf8_next_char(at))
                press_key(gdk_unicode_to_keyval(g_utf8_get_char(at)), 0);
        } else if (event.kind == RawEvent::Kind::key) {
            if (const guint value = key_value(event.letter); value && event.pressed) press_key(value, state);
        } else if (event.kind == RawEvent::Kind::mouse_move || event.kind == RawEvent::Kind::pointer_left) {
            GdkEvent* moved = event_of(GDK_MOTION_NOTIFY);
            moved->motion.x = x;
            moved->motion.y = y;
            // The held button goes along with each motion, so the document sees a drag.
            moved->motion.state = _held ? GDK_BUTTON1_MASK : 0;
            send(moved);
        } else if (event.kind == RawEvent::Kind::mouse_button && event.button >= MouseButton::wheel_up) {
            // Wheel turns arrive as buttons too and must be sorted out before the ordinary ones
            // below. Up is negative: two steps up give -2.
            GdkEvent* turned = event_of(GDK_SCROLL);
            turned->scroll.x = x;
            turned->scroll.y = y;
            turned->scroll.direction = GDK_SCROLL_SMOOTH;
            turned->scroll.delta_y = static_cast<double>(event.button == MouseButton::wheel_up ? -event.steps : event.steps);
            send(turned);
        } else if (event.kind == RawEvent::Kind::mouse_button) {
            GdkEvent* button = event_of(event.pressed ? GDK_BUTTON_PRESS : GDK_BUTTON_RELEASE);
            button->button.x = x;
            button->button.y = y;
            button->button.button = event.button == MouseButton::right ? 3 : event.button == MouseButton::middle ? 2 : 1;
            // GDK reports the state from before the event: no button yet at a press, the button
            // still down at a release.
            button->button.state = event.pressed ? 0 : GDK_BUTTON1_MASK;
            _held = event.pressed;
            send(button);
        }
    }

    const Settings _settings;
    GtkWidget* _window = nullptr;
    WebKitWebView* _view = nullptr;
    bool _held = false;
    std::vector<uint32_t> _last;  // as it was drawn last, of that size
    int _width = 0, _height = 0;
    std::atomic<bool> _alive = true;

    std::mutex _lock;  // for what the game fetches
    std::deque<std::string> _messages;
    std::optional<Picture> _picture;
};

}  // namespace

// C linkage keeps the name as dlsym looks it up, and the visibility exports it. The caller owns
// the view; nullptr means that GTK could not begin.
extern "C" __attribute__((visibility("default"))) HtmlView* tillbrook_html_view(const HtmlView::Settings& settings) {
    return begin_gtk() ? new WebKitView(settings) : nullptr;
}
