// Signal<int, Text>: tells its listeners at once, in the order in which they connected.
// A connection ends with its listener (anything Tracked), with the signal, or by disconnect().
// Listeners may connect, disconnect, free themselves or destroy the signal while being called.
#pragma once

#include "base/function.h"
#include "base/weak.h"

#include <cstdint>
#include <memory>
#include <vector>

using ConnectionId = uint32_t;

template <class... Args> class Signal {
public:
    using Listener = Callback<void(Args...)>;

    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal() {
        if (_state) _state->dead = true;
    }

    // Without an owner the connection lasts as long as the signal.
    ConnectionId connect(Listener call) { return add(nullptr, false, std::move(call), false); }
    ConnectionId connect(Tracked* owner, Listener call) { return add(owner, true, std::move(call), false); }
    template <class T> ConnectionId connect(T* owner, void (T::*member)(Args...)) {
        return connect(static_cast<Tracked*>(owner), [owner, member](Args... args) { (owner->*member)(args...); });
    }
    // Ends after the first call.
    ConnectionId connect_once(Tracked* owner, Listener call) { return add(owner, owner != nullptr, std::move(call), true); }

    void disconnect(ConnectionId id) {
        if (_state)
            for (auto& slot : _state->slots)
                if (slot->id == id) slot->id = 0;
    }
    void disconnect(const Tracked* owner) {
        if (_state)
            for (auto& slot : _state->slots)
                if (slot->owned && slot->owner.get() == owner) slot->id = 0;
    }
    bool connected(const Tracked* owner) const {
        if (_state)
            for (auto& slot : _state->slots)
                if (slot->id && slot->owned && slot->owner.get() == owner) return true;
        return false;
    }
    bool has_listeners() const {
        if (_state)
            for (auto& slot : _state->slots)
                if (slot->alive()) return true;
        return false;
    }
    // Nobody is told while the count of silences is above zero.
    void silence(bool on) { _silent += on ? 1 : -1; }

    void emit(Args... args) {
        if (!_state || _silent > 0) return;
        std::shared_ptr<State> state = _state;
        ++state->depth;
        const size_t count = state->slots.size();
        for (size_t i = 0; i < count && !state->dead; ++i) {
            Slot* slot = state->slots[i].get();
            if (!slot->alive()) continue;
            if (slot->once) slot->id = 0;
            slot->call(args...);
        }
        if (--state->depth == 0) state->tidy();
    }
    void operator()(Args... args) { emit(args...); }

private:
    struct Slot {
        ConnectionId id;
        bool owned, once;
        Weak<Tracked> owner;
        Listener call;
        bool alive() const { return id != 0 && (!owned || owner); }
    };
    struct State {
        std::vector<std::unique_ptr<Slot>> slots;
        ConnectionId last = 0;
        int depth = 0;
        bool dead = false;
        void tidy() {
            std::erase_if(slots, [](const auto& slot) { return !slot->alive(); });
        }
    };

    ConnectionId add(Tracked* owner, bool owned, Listener call, bool once) {
        if (!_state) _state = std::make_shared<State>();
        if (_state->depth == 0 && _state->slots.size() >= 8) _state->tidy();
        const ConnectionId id = ++_state->last;
        _state->slots.push_back(std::unique_ptr<Slot>(new Slot{id, owned, once, Weak<Tracked>(owner), std::move(call)}));
        return id;
    }

    std::shared_ptr<State> _state;
    int _silent = 0;
};
