/*
 * Runs barter and gifts between two players, from choosing a partner to the closing toast. The
 * mode decides which screen is shown and which deeds count; refresh() builds a screen when the
 * mode changes and otherwise only updates it. In a barter each change of the own side is sent to
 * the server at a limited pace, and the server's updates bring the other side and both
 * confirmations. An own confirmation goes out only when the server has echoed the present offer
 * and the other side's last change has stood for a moment. A gift stays local until it is sent.
 */
#include "game/items/trade_ui.h"

#include "base/time.h"
#include "base/typed_number.h"
#include "game/common/session_service.h"
#include "game/items/trade_lists.h"
#include "game/player/local_player.h"
#include "game/player/world_interact.h"
#include "game/ui_kit/game_toast.h"
#include "game/ui_kit/numpad.h"
#include "game/ui_kit/widgets.h"
#include "rules/item_lines.h"
#include "rules/items.h"
#include "rules/own_player.h"
#include "session/players.h"
#include "session/social.h"

#include <algorithm>
#include <utility>

namespace {

// The hint appears within HAND_M, but opening looks as far as RANGE_M, so a partner who takes a
// step back in between is still found.
constexpr float RANGE_M = 5, HAND_M = 2.5f;
constexpr float LOW_LIST = 90;
constexpr double SEEN_AFTER_S = 1;    // the other side's change must have been seen
constexpr double SEND_EVERY_S = 0.2;  // while a button is held
// Refusals with these words mean that there is no trade any more; on_refusal() closes the window
// for them and keeps it open for others.
constexpr const char* OVER[] = {"no active trade", "no trade invite", "trade not open"};

std::string named(const std::string& username) { return username.empty() ? Text("ui.trade.player").str() : username; }

// "Apples ×2, Corn ×1, 50 gold"; "" where the server does not tell.
std::string gift_text(const TradeNews& news) {
    constexpr size_t MOST_NAMED = 4;
    std::string text;
    const auto add = [&](const Text& part) { text += (text.empty() ? "" : ", ") + part.str(); };
    // Names the first four items. With five items and 50 gold the text has four names, then the
    // gold, then " …".
    for (size_t i = 0; i < std::min(news.their_offer_items.size(), MOST_NAMED); ++i)
        add(Text::pattern("%s ×%d", {UIT::item_label(news.their_offer_items[i].item_id), news.their_offer_items[i].qty}));
    if (news.their_offer_gold > 0) add({"ui.trade.gold_sum", {grouped(news.their_offer_gold)}});
    return news.their_offer_items.size() > MOST_NAMED ? text + " …" : text;
}

// Order counts: the same items in another order are not the same.
bool same(const std::vector<ItemLine>& a, const std::vector<ItemLine>& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](const ItemLine& x, const ItemLine& y) { return x.item_id == y.item_id && x.qty == y.qty; });
}

}  // namespace

TradeUI::TradeUI() : GameWindow("TradeUI", {.title = "ui.trade.title", .width = 860, .layer = 19, .own_key = Key::t}) {}

void TradeUI::entering() {
    GameWindow::entering();
    GameNet* net = game_net_if_any(this);
    // The three connections are made together, so asking for one tells of all. Without this,
    // entering the tree again would connect them twice and each event would be handled twice.
    if (!net || net->social.trade_event.connected(this)) return;
    net->social.trade_event.connect(this, [this](Id op, const TradeNews& news) { on_event(op, news); });
    net->refused.connect(this, [this](const std::string& text) { on_refusal(text); });
    net->online_changed.connect(this, [this](bool online) {
        // Choosing and composing a gift need no open trade, so a lost connection ends only an
        // invitation or a barter.
        if (!online && is_open() && _mode != Mode::pick && _mode != Mode::gift) end("ui.trade.disconnected");
    });
}

// The key is told where nothing else is to be done. Who plays by touch has none: the hand does it.
void TradeUI::ready() {
    WorldInteract* interact = WorldInteract::of(this);
    if (!interact) return;
    interact->offers.add_step(OfferStep::other_player, [this]() -> std::optional<Offer> {
        const auto* touch = tree() ? tree()->service<TouchInput>() : nullptr;
        const auto* other = nearest_player(HAND_M);
        if (!other || is_open()) return {};
        const bool by_hand = touch && touch->ui_active;
        const Text prompt("ui.trade.barter_with", {other->username});
        if (by_hand) return Offer{prompt, [this] { return try_open_near_player(); }};
        // By keyboard the offer is a mere hint: it has no deed of its own, and the window's own
        // key opens it.
        return Offer{.prompt = Text::pattern("[T] %s", {prompt}), .deed = [] { return false; }, .only_tells = true};
    });
}

// Null if nobody is within reach. `within_m` shrinks to each player found: with 5 to begin with,
// one at 3 m is taken and one at 4 m after that is passed over. The pointer leads into the
// session's list, so callers copy what they need at once.
const RemotePlayer* TradeUI::nearest_player(float within_m) const {
    const LocalPlayer* me = LocalPlayer::of(this);
    const GameNet* net = game_net_if_any(this);
    const RemotePlayer* found = nullptr;
    if (!me || !net) return nullptr;
    for (const auto& [user, other] : net->players.remote_players) {
        const float distance = glm::distance(other.position(), me->position());
        if (distance > within_m) continue;
        within_m = distance;
        found = &other;
    }
    return found;
}

// False only if the window is open or there is no local player. Finding nobody still counts as
// done, because the player has been told.
bool TradeUI::try_open_near_player() {
    if (is_open() || !LocalPlayer::of(this)) return false;
    const RemotePlayer* other = nearest_player(RANGE_M);
    _partner = other ? other->user_id : 0;
    if (other) _name = named(other->username);
    if (_partner) show_mode(Mode::pick);
    else toast(this, ToastKind::warn, "ui.trade.warn_near");
    return true;
}

void TradeUI::show_mode(Mode mode) {
    // Somebody waits: what the game itself asks would lie over this window, and can be asked again.
    if (auto* review = tree()->scene()->child<GameWindow>("ReviewPrompt")) review->close();
    // A new mode starts with an empty own side and nothing under way; the same mode again keeps
    // what was put down. As on_close() sets the mode to none, each opening starts afresh.
    if (mode != _mode) {
        _mine.clear();
        _my_gold = 0;
        _gold_held = _unsent = _agrees = false;
        _echoes_due = 0;
    }
    _mode = mode;
    if (is_open()) refresh_soon();
    else open();
}

// `_gift_for` and `_asked` are left alone on purpose: the server's answer to a gift or an
// invitation comes after the window has closed.
void TradeUI::on_close() {
    _mode = Mode::none;
    _mine.clear();
    _theirs.clear();
    _my_gold = _their_gold = 0;
}

// For a trade that is already over, so the server is told nothing; close_by_key() is the way out
// that tells it.
void TradeUI::end(const Text& why) {
    if (!is_open()) return;
    toast(this, ToastKind::warn, {"ui.trade.err", {why}});
    close();
}

void TradeUI::close_by_key() {
    Social& social = game_net(this).social;
    // The mode has to be read before close(), since on_close() resets it. Picking and gifts have
    // nothing at the server to call off.
    if (_mode == Mode::trade) social.trade_cancel();
    if (_mode == Mode::invite) social.trade_decline();
    close();
}

// --- what the server says ---

void TradeUI::on_event(Id op, const TradeNews& news) {
    if (!inside()) return;
    if (op == Say::trade_invite) {
        _partner = news.user_id ? news.user_id : news.target_user_id;
        _name = named(!news.username.empty() ? news.username : news.target_username);
        // While the guide is open the question waits in ask_after(); `_asks_later` marks that, so
        // that a trade closed meanwhile can drop it.
        auto* tour = tree()->scene()->child<GameWindow>("TutorialUI");
        _asks_later = tour && tour->is_open();
        if (_asks_later) start(id("ask"), ask_after(tour));
        else show_mode(Mode::invite);
    } else if (op == Say::trade_invite_sent) {
        take_back_asked();  // this says it, too
        toast(this, ToastKind::info, {"ui.trade.invite_sent", {news.target_username}});
    } else if (op == Say::trade_update) {
        on_update(news);
    } else if (op == Say::trade_closed) {
        // The player never saw this invitation, so it goes without a word.
        if (std::exchange(_asks_later, false)) return stop(id("ask"));
        const Text why = news.reason == "disconnected" ? "ui.trade.disconnected" : "ui.trade.cancelled";
        toast(this, ToastKind::warn, {"ui.trade.err", {why}});
        close();
    } else if (op == Say::trade_done) {
        // One event ends both kinds. A gift has closed its window by now, so the mode no longer
        // tells of it; the name kept in `_gift_for` does, and is used up here.
        if (_mode == Mode::trade) toast(this, ToastKind::success, "ui.trade.done");
        else if (!_gift_for.empty()) toast(this, ToastKind::success, {"ui.trade.gift_given", {std::exchange(_gift_for, "")}});
        close();
    } else if (op == Say::trade_gift_received) {
        const std::string what = gift_text(news);
        const Text thanks = what.empty() ? Text("ui.trade.gift_got", {named(news.username)})
                                         : Text("ui.trade.gift_was", {named(news.username), what});
        toast(this, ToastKind::success, thanks);
    }
}

// Who is being shown the screen would see the question only in the dark beside the guide's card.
Task TradeUI::ask_after(Weak<GameWindow> tour) {
    while (tour && tour->is_open()) co_await next_frame();
    _asks_later = false;
    show_mode(Mode::invite);
}

// Takes over the server's view of the trade. The other side and both confirmations are accepted as
// they come, the own side only when nothing of it is still under way. The window may be closed
// until now, as after invite(); the first update then opens it.
void TradeUI::on_update(const TradeNews& news) {
    // Must come first: it empties the own side, which the lines below fill from the news.
    if (_mode != Mode::trade) show_mode(Mode::trade);
    if (news.target_user_id) _partner = news.target_user_id;
    if (!news.target_username.empty()) _name = news.target_username;
    // Compared before `_theirs` is overwritten. The time noted starts the wait in has_seen() anew,
    // so an update that brings nothing new from the other side does not delay anybody.
    const bool changed = !same(_theirs, news.their_offer_items) || _their_gold != news.their_offer_gold;
    if (changed) _theirs_at = time_s();
    // What one has agreed to is no longer what there is.
    if (changed && (_i_confirmed || std::exchange(_agrees, false)) && !news.you_confirmed)
        toast(this, ToastKind::warn, {"ui.trade.changed", {_name}});
    _theirs = news.their_offer_items;
    _their_gold = news.their_offer_gold;
    _i_confirmed = news.you_confirmed;
    // An example of the rule below: 1 apple is sent, then 2. The echo with 1 differs from the 2
    // shown here and is passed over; the echo with 2 matches and settles all that was due, however
    // many were counted.
    _they_confirmed = news.they_confirmed;
    // The own side stays as last sent until its echo is there: an older update would take back what was added since.
    if (_echoes_due > 0 && same(news.offer_items, _mine) && news.offer_gold == _my_gold) _echoes_due = 0;
    if (_echoes_due == 0 && !_unsent) {
        _mine = news.offer_items;
        _my_gold = news.offer_gold;
    }
    // A confirmation given while the own offer was under way goes out now. If the other side has
    // changed since, `_agrees` was dropped above.
    if (_agrees && may_confirm()) {
        _agrees = false;
        game_net(this).social.trade_confirm();
    }
    refresh_soon();
}

// Finds the toast by its text, so `_asked` must hold exactly what was shown. It is emptied at
// once, and a second call does nothing.
void TradeUI::take_back_asked() {
    if (const Text asked = std::exchange(_asked, {}); !asked.empty())
        if (auto* toasts = tree()->service<GameToast>()) toasts->take_back(asked);
}

void TradeUI::on_refusal(const std::string& text) {
    // Otherwise a later "done" would be reported as this gift.
    _gift_for.clear();
    take_back_asked();  // nobody has to stay close for what was refused
    if (!is_open()) return;
    if (std::find(std::begin(OVER), std::end(OVER), text) != std::end(OVER)) return end("ui.trade.cancelled");
    _echoes_due = 0;  // what was sent did not hold; the server's word follows
    _agrees = false;
}

// --- deeds ---

void TradeUI::invite() {
    // The window closes while the other side thinks it over; on_update() opens it again once a
    // trade begins.
    game_net(this).social.trade_invite(_partner);
    _asked = {"ui.trade.waiting", {_name}};
    toast(this, ToastKind::info, _asked);
    close();
}

void TradeUI::accept() {
    game_net(this).social.trade_accept();
    // Shows the barter at once with an empty own side, without waiting for the first update.
    show_mode(Mode::trade);
}

void TradeUI::offer(Id item, int64_t change) {
    if (!item || !InvCatalog::is_tradeable(item)) return;
    const int64_t held = game_net(this).me.inventory_qty(item), offered = item_qty(_mine, item);
    // Keeps the offer between nothing and what the bag holds. With 7 held and 5 offered, a change
    // of 4 ends at 7 and adds 2; a change of -9 ends at 0.
    const int64_t qty = std::clamp<int64_t>(offered + change, 0, held);
    // At either end a held button would otherwise go on sending, and each push takes back the own
    // confirmation.
    if (qty == offered) return;
    add_items(_mine, item, qty - offered);
    push_offer();
}

void TradeUI::set_gold(int64_t gold) {
    // The bound is the greater of purse and present sum, so that a purse that has shrunk does not
    // cut what is already put down.
    _my_gold = std::clamp<int64_t>(gold, 0, std::max(game_net(this).me.gold, _my_gold));
    push_offer();
}

void TradeUI::push_offer() {
    refresh_soon();
    // A gift is sent as a whole by send_gift(), so its changes only need to be shown.
    if (_mode != Mode::trade) return;
    // Whatever changes on the own side takes back the own agreement, sent or still waiting.
    _i_confirmed = _agrees = false;
    send_offer();
}

// At most a few a second, and the last one always.
void TradeUI::send_offer() {
    // Say an offer went out at 10.00 s. A change at 10.05 starts a timer for the remaining 0.15 s,
    // one at 10.08 only finds `_unsent` set, and at 10.20 the offer is sent as it stands by then.
    const double wait = _sent_at + SEND_EVERY_S - time_s();
    if (wait > 0) {
        if (!_unsent)
            after(static_cast<float>(wait), [this] {
                // A change of mode clears `_unsent`, and then this late call does nothing.
                if (std::exchange(_unsent, false) && _mode == Mode::trade) send_offer();
            });
        _unsent = true;
        return;
    }
    _unsent = false;
    _sent_at = time_s();
    // From here until the matching echo, on_update() leaves the own side alone and may_confirm()
    // says no.
    ++_echoes_due;
    game_net(this).social.trade_set_offer(_mine, _my_gold);
}

// Confirms or takes back, depending on the present state.
void TradeUI::confirm() {
    // Both are noted before must_look_again(): leaving the gold field can make a typed sum count,
    // and push_offer() then changes the sum and clears `_i_confirmed`.
    const int64_t gold = _my_gold;
    const bool takes_back = _i_confirmed;
    if (must_look_again()) return;
    Social& social = game_net(this).social;
    if (takes_back) {
        if (gold == _my_gold) social.trade_unconfirm();  // else the new sum has done so
    } else if (may_confirm()) {
        social.trade_confirm();
    } else {
        // If only the own offer is under way, the wish is kept for on_update(). If the other side
        // changed less than a second ago, the press counts for nothing.
        _agrees = has_seen();
    }
}

// Whoever typed more than he has, or no number, sees first what that comes to.
bool TradeUI::must_look_again() {
    if (_gold) _gold->unfocus();  // then it counts, or says that it is no number
    // The mark is used up here, so the first press stops and a second one goes through, unless
    // something wrong is typed again.
    if (!std::exchange(_gold_held, false)) return false;
    if (_my_gold == game_net(this).me.gold) toast(this, ToastKind::warn, {"ui.trade.gold_held", {_my_gold}});
    return true;
}

// Nobody agrees to what he cannot have seen.
bool TradeUI::has_seen() const { return time_s() - _theirs_at >= SEEN_AFTER_S; }
// Confirming before the echo could agree to an offer that the server does not yet have in its
// present form.
bool TradeUI::may_confirm() const { return _echoes_due == 0 && !_unsent && has_seen(); }

void TradeUI::send_gift() {
    if (must_look_again()) return;  // a gift is gone for good
    // Must come before close(), because on_close() empties the offer.
    game_net(this).social.trade_gift(_partner, _mine, _my_gold);
    _gift_for = _name;
    close();
}

// --- the screens ---

void TradeUI::build(ColumnBox& body) {
    _content = &body;
    // Makes the next refresh() build the screen into the new body, even if the mode is still the
    // same.
    _built = Mode::none;
}

void TradeUI::refresh() {
    // Indexed by the mode's number, so the order must be that of Mode.
    const Text titles[] = {{}, "ui.trade.with", "ui.trade.title", "ui.trade.barter_with", "ui.trade.gift_to"};
    const Text& title = titles[static_cast<size_t>(_mode)];
    set_title({title.key(), "%s", {_name}});
    // Only another mode rebuilds the screen. On all other calls the controls stay, which keeps a
    // held button held and a half typed sum in its field.
    if (_mode != _built) {
        _built = _mode;
        _content->free_children();
        if (_mode == Mode::trade) set_size(low() ? 1040 : 860, 620);
        else set_size(_mode != Mode::gift ? 420 : low() ? 860 : 580, 0);
        // Both were freed with the old screen. must_look_again() relies on `_gold` being null
        // where there is no field.
        _gold = nullptr;
        _confirm = nullptr;
        switch (_mode) {
        case Mode::pick: build_pick(*_content); break;
        case Mode::invite: build_invitation(*_content); break;
        case Mode::trade: build_trade(*_content); break;
        case Mode::gift: build_gift(*_content); break;
        case Mode::none: break;
        }
    }
    // The controls used below exist only on these two screens.
    if (_mode != Mode::trade && _mode != Mode::gift) return;
    show_offer(*_my_list, _mine, this);
    show_bag(*_bag, game_net(this).me.inventory, _mine, *this);
    _gold->set_bounds(0, std::max(game_net(this).me.gold, _my_gold));
    // What is being typed must not be overwritten by an update that arrives meanwhile.
    if (!_gold->focused()) _gold->set_value(_my_gold);
    // A gift has no other side: the controls from here on are made by build_trade() alone.
    if (_mode == Mode::gift) return;
    show_offer(*_their_list, _theirs);
    _my_title->set_text({"ui.trade.side_gold", {Text("ui.trade.your_offer"), grouped(_my_gold)}});
    _their_title->set_text({"ui.trade.side_gold", {Text("ui.trade.their_offer"), grouped(_their_gold)}});
    const auto state = [](bool confirmed) { return Text(confirmed ? "ui.trade.ready" : "ui.trade.waiting_status"); };
    _status->set_text({"ui.trade.status", {state(_i_confirmed), state(_they_confirmed)}});
    _status->set_text_color(_i_confirmed && _they_confirmed ? UIT::C_ONLINE : UIT::C_MUTED);
    _confirm->set_text(_i_confirmed ? "ui.trade.unconfirm" : "ui.trade.confirm");
    const double left = SEEN_AFTER_S - (time_s() - _theirs_at);
    // Taking back is always open; only agreeing has to wait.
    _confirm->set_disabled(!_i_confirmed && !may_confirm());
    // No event tells that the wait is over, so the window wakes itself. If the change came 0.4 s
    // ago, it refreshes after 0.65 s; the extra 0.05 makes sure that has_seen() is true by then.
    if (left > 0) after(static_cast<float>(left) + 0.05f, [this] { refresh_soon(); });
}

void TradeUI::build_pick(ColumnBox& body) {
    add_button(body, "ui.trade.trade_btn", ButtonLook::gold, [this] { invite(); });
    add_button(body, "ui.trade.gift_btn", ButtonLook::wood, [this] { show_mode(Mode::gift); });
    add_button(body, "ui.trade.cancel", ButtonLook::secondary, [this] { close(); });
}

void TradeUI::build_invitation(ColumnBox& body) {
    add_paragraph(body, {"ui.trade.wants", {_name}}, 16, UIT::C_TEXT);
    add_button(body, "ui.trade.accept", ButtonLook::gold, [this] { accept(); });
    add_button(body, "ui.trade.reject", ButtonLook::danger, [this] { close_by_key(); });
}

void TradeUI::build_gold(ColumnBox& column) {
    auto* row = column.add<RowBox>(UIT::px(10));
    add_label(*row, _mode == Mode::gift ? "ui.trade.gold" : "ui.trade.your_gold", 14)->set_grow(1);
    // The bounds are set by refresh(), which runs through here before it shows the sum.
    _gold = row->add<NumberField>(0, 0, 1, "Gold");
    UIT::apply_field(_gold);
    _gold->set_min_width(UIT::px(140));
    _gold->value_changed.connect(this, [this](int64_t gold) { set_gold(gold); });
    // Judges the raw text, since `value_changed` brings a number and no longer shows that more was
    // typed. An empty field holds nothing up.
    _gold->changed.connect(this, [this](const std::string& typed) {
        const auto gold = typed_number(typed);
        _gold_held = !trimmed(typed).empty() && (!gold || *gold > game_net(this).me.gold);
    });
    Numpad::bind(_gold);
}

static ColumnBox* add_list(Node& under, float height) {
    auto* scroll = under.add<ScrollBox>();
    UIT::apply_v_scroll(scroll);
    scroll->set_min_height(UIT::px(height));
    scroll->set_grow(1, 1);
    return scroll->add<ColumnBox>(UIT::px(6));
}

// The bag holds more than can be given away.
static ColumnBox* add_bag(Node& under, float height) {
    add_paragraph(under, "ui.trade.add_inv", 13);
    return add_list(under, height);
}

void TradeUI::build_trade(ColumnBox& body) {
    RowBox& sides = columns(body, 18);
    // Fills the title passed by reference, so each call sets its own member.
    const auto add_side = [&](Label*& title) {
        auto* column = sides.add<ColumnBox>(UIT::px(8));
        column->set_grow(1, 1);
        column->set_min_width(UIT::px(low() ? 260 : 380));
        title = add_label(*column, {}, 16, UIT::C_GOLD);
        title->set_ellipsis(true);
        return column;
    };
    auto* mine = add_side(_my_title);
    const float offered = UIT::small_screen() ? LOW_LIST : 120;  // on a phone what ends the barter stays in sight
    _my_list = add_list(*mine, offered);
    ColumnBox* store = mine;
    if (low()) {  // the bag stands between both, so that what ends the barter stays in sight
        // Added before the other side's column, which places the bag in the middle. Otherwise it
        // stays in the own column, between the offer and the gold.
        store = sides.add<ColumnBox>(UIT::px(8));
        store->set_grow(1, 1);
        store->set_min_width(UIT::px(300));
    }
    _bag = add_bag(*store, low() ? LOW_LIST : 200);
    build_gold(*mine);
    auto* theirs = add_side(_their_title);
    _their_list = add_list(*theirs, offered);
    _status = add_paragraph(body, {}, 14);
    auto* buttons = body.add<RowBox>(UIT::px(10));
    _confirm = add_button(*buttons, "ui.trade.confirm", ButtonLook::gold, [this] { confirm(); });
    _confirm->set_grow(1);
    add_button(*buttons, "ui.trade.cancel", ButtonLook::danger, [this] { close_by_key(); })->set_grow(1);
}

// Uses the same members for list, bag and gold as the barter, so that refresh() and offer() serve
// both screens.
void TradeUI::build_gift(ColumnBox& body) {
    add_paragraph(body, "ui.trade.gift_hint");
    if (low()) {
        auto* row = body.add<RowBox>(UIT::px(14));
        row->set_grow(1, 1);
        _my_list = add_list(*row, 150);
        auto* store = row->add<ColumnBox>(UIT::px(8));
        store->set_grow(1, 1);
        _bag = add_bag(*store, 150);
    } else {
        _my_list = add_list(body, 110);
        _bag = add_bag(body, 220);
    }
    build_gold(body);
    auto* buttons = body.add<RowBox>(UIT::px(10));
    add_button(*buttons, "ui.trade.send_gift", ButtonLook::gold, [this] { send_gift(); })->set_grow(1);
    // Plain close() will do: the server knows nothing of a gift that was not sent.
    add_button(*buttons, "ui.trade.cancel", ButtonLook::secondary, [this] { close(); })->set_grow(1);
}
