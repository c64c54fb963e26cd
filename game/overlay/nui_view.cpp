/*
 * Keeps the page in the host in step with the windows that are open. Early in a frame take_deeds()
 * hands the page's requests to the window shown; later in the same frame follow() brings the list
 * of openings up to date, picks the topmost and opens its page, or sends a new snapshot if that
 * page is already there. _acted, set by the first and cleared by the second, lets an answer go out
 * in the same frame. Where no page can be shown, the window's own frame is.
 */
#include "game/overlay/nui_view.h"

#include "base/time.h"
#include "engine/gui/gui.h"
#include "game/common/has_page.h"

#include <algorithm>

static std::string page_text(HasPage& window) {
    Json page = window.page_snapshot();
    page.set("thousands", tr("ui.number.thousands", "."));
    return page.str();
}

NuiView::NuiView(std::unique_ptr<NuiHost> host) : Node("NuiView"), _host(std::move(host)) { set_mode(NodeMode::always); }

void NuiView::entering() {
    // Without a host no callback is registered, which is why take_deeds() can use _host unchecked.
    if (!_host) return;
    tree()->on_phase(Phase::before, [me = Weak<NuiView>(this)](float) {
        if (me) me->take_deeds();
    });
    // Late, when windows have refreshed, and before they are laid out and drawn.
    tree()->on_phase(Phase::attachments, [me = Weak<NuiView>(this)](float) {
        if (me) me->follow();
    });
    if (Input* input = tree()->service<Input>())
        input->listen(InputStage::early, this, [this](const InputEvent& event) {
            // A letter in a page is no command. Where a control of ours passes letters on, they go there.
            const Gui* gui = tree()->service<Gui>();
            return _typing && event.kind == InputEvent::Kind::key && event.pressed && !(gui && gui->typing());
        });
}

// --- what the page asks for ---

void NuiView::take_deeds() {
    for (std::string asked = _host->take(); !asked.empty(); asked = _host->take()) {
        // Read anew for each request, since the one before may have closed the window.
        GameWindow* window = _shown.get();
        auto* with_page = dynamic_cast<HasPage*>(window);
        const PageDeed deed(asked);
        // Comes before the check for an open window, so that a page can end its typing even when
        // its window has closed.
        if (deed.command == "type") _typing = window && deed.rest == "1";
        else if (!window || !window->is_open()) continue;  // pressed in the moment of its closing
        else if (deed.command == "close" || deed.command == with_page->page_close_id()) window->close_by_key();
        else with_page->page_deed(deed);
        _acted = true;
        _acted_s = time_s();
    }
}

// --- what is seen ---

void NuiView::follow() {
    note_openings();
    Opening* top = available() ? topmost() : nullptr;
    if (!top || top->native) hide();
    else show(*top);
    _acted = false;
}

void NuiView::note_openings() {
    std::erase_if(_open, [](const Opening& opening) {
        GameWindow* window = opening.window.get();
        // A window closed and opened again between two frames has another number, so its old entry
        // goes and a new one starts its wait from zero.
        const bool over = !window || !window->inside() || !window->is_open() || window->opening() != opening.number;
        if (over && window) window->set_frame_shown(true);
        return over;
    });
    for (Node* node : tree()->group(id("blocks_gameplay"))) {
        auto* window = dynamic_cast<GameWindow*>(node);
        if (!window || !window->is_open() || !dynamic_cast<HasPage*>(window)) continue;
        const auto known = [&](const Opening& opening) { return opening.window.get() == window; };
        if (std::none_of(_open.begin(), _open.end(), known)) _open.push_back({window, window->opening(), time_s()});
    }
    for (const Opening& opening : _open) opening.window->set_frame_shown(opening.native || !available());
}

// As the close key counts: higher layers first, then what has opened later. nullptr: something without a page lies above it and
// wants an answer.
NuiView::Opening* NuiView::topmost() {
    Opening* top = nullptr;
    const auto place = [](const GameWindow& window) { return std::pair(window.number(), window.opening()); };
    // Pairs compare by layer first: (6, 1) lies above (5, 12), and (5, 12) above (5, 9).
    for (Opening& opening : _open)
        if (!top || place(*opening.window) > place(*top->window)) top = &opening;
    if (!top) return nullptr;
    for (Node* node : tree()->group(id("blocks_gameplay"))) {
        const auto* blocks = dynamic_cast<BlocksGameplay*>(node);
        if (!blocks || !blocks->blocks_gameplay() || dynamic_cast<HasPage*>(node)) continue;
        const auto* window = dynamic_cast<GameWindow*>(node);
        const auto* layer = dynamic_cast<GuiLayer*>(node);
        if (!layer) layer = node->above<GuiLayer>();
        // A blocker that is no window has no opening number, so it covers the page only from a
        // strictly higher layer.
        if (window ? place(*window) > place(*top->window) : layer && layer->number() > top->window->number()) return nullptr;
    }
    return top;
}

void NuiView::show(Opening& opening) {
    GameWindow* window = opening.window.get();
    if (_seen && _shown.get() == window) return tell();
    auto* with_page = dynamic_cast<HasPage*>(window);
    const Gui* gui = tree()->service<Gui>();
    // window_scale() is divided out because the desktop host multiplies by it again: a GUI scale
    // of 3 on a window scale of 2 gives 1.5, and 1.5 times 2 is 3.
    const float unit = gui && gui->input() ? gui->scale() / std::max(0.01f, gui->input()->window_scale()) : 1;
    ++_snapshots;
    std::string json = page_text(*with_page);
    const bool there = _host->open({.path = std::string("ui/nui/") + with_page->page_name() + "/index.html",
                                    .close_id = with_page->page_close_id(),
                                    .zoom = UIT::ui_scale() * unit,
                                    .layer = window->number(),
                                    .json = &json});
    if (!there) {
        hide();
        // Once native, an opening stays so until it closes, for follow() no longer calls show()
        // for it.
        opening.native = !_host->waits_for_pages() || time_s() - opening.since_s >= WAIT_S;
        // The hide() above does nothing where no page was seen, so the host is told directly.
        if (opening.native) _host->hide(false);  // it may still be loading
        window->set_frame_shown(opening.native);
        return;
    }
    _typing = false;
    _shown = window;
    _seen = true;
    _told = std::move(json);
    _told_s = time_s();
    _revision = window->revision();
    _language = translations().revision();
}

void NuiView::hide() {
    if (!std::exchange(_seen, false)) return;
    _typing = false;
    _shown = nullptr;
    const Input* input = tree()->service<Input>();
    _host->hide(input && input->mouse_captured());
}

// What follows from a deed at once, all else a few times a second. Where nothing has changed nothing is made.
void NuiView::tell() {
    GameWindow& window = *_shown;
    const bool news = window.revision() != _revision || translations().revision() != _language;
    const bool due = time_s() - _told_s >= ASK_EVERY_S || time_s() - _acted_s < ANSWER_S;
    // News that is not due leaves the noted revisions as they were, so it is still news when the
    // time comes.
    if (!_acted && !(news && due)) return;
    _revision = window.revision();
    _language = translations().revision();
    _told_s = time_s();
    ++_snapshots;
    std::string json = page_text(dynamic_cast<HasPage&>(window));
    if (json == _told) return;
    _told = std::move(json);
    _host->tell(_told);
}
