// Callback<void(int)>: something to call later. Small callables are kept inside, so that passing one on
// in a steady frame allocates nothing. Movable, not copyable.
#pragma once

#include <cstddef>
#include <new>
#include <type_traits>
#include <utility>

// Hides a callable's type behind two function pointers, one that calls it and one that moves or
// destroys it. The constructor chooses the storage, inside or on the heap, and sets both pointers
// to match; the other methods go through them without knowing the type. Moving leaves the source
// empty.
template <class Signature> class Callback;

template <class R, class... Args> class Callback<R(Args...)> {
    static constexpr size_t ROOM = 48;

public:
    Callback() = default;
    Callback(std::nullptr_t) {}
    template <class F, class = std::enable_if_t<!std::is_same_v<std::decay_t<F>, Callback>>> Callback(F&& f) {
        using T = std::decay_t<F>;
        // A callable whose move may throw goes to the heap, since moving a Callback is noexcept
        // and there only the pointer moves. Six captured 8-byte pointers fill the 48 bytes; a
        // seventh sends it to the heap, too.
        if constexpr (sizeof(T) <= ROOM && alignof(T) <= alignof(std::max_align_t) && std::is_nothrow_move_constructible_v<T>) {
            new (_room) T(std::forward<F>(f));
            _call = [](void* room, Args... args) -> R { return (*static_cast<T*>(room))(std::forward<Args>(args)...); };
            _move = [](void* from, void* to) {
                if (to) new (to) T(std::move(*static_cast<T*>(from)));
                static_cast<T*>(from)->~T();
            };
        } else {
            *reinterpret_cast<T**>(_room) = new T(std::forward<F>(f));
            _call = [](void* room, Args... args) -> R { return (**static_cast<T**>(room))(std::forward<Args>(args)...); };
            _move = [](void* from, void* to) {
                if (to) *static_cast<T**>(to) = *static_cast<T**>(from);
                else delete *static_cast<T**>(from);
            };
        }
    }
    Callback(Callback&& o) noexcept { take(o); }
    Callback& operator=(Callback&& o) noexcept {
        if (this != &o) {
            clear();
            take(o);
        }
        return *this;
    }
    ~Callback() { clear(); }

    explicit operator bool() const { return _call != nullptr; }
    // Must not be called while empty, as _call is then null.
    R operator()(Args... args) const { return _call(const_cast<std::byte*>(_room), std::forward<Args>(args)...); }

private:
    void clear() {
        if (_move) _move(_room, nullptr);
        _call = nullptr;
        _move = nullptr;
    }
    // Expects nothing held here: what is in _room would be overwritten without its destructor.
    void take(Callback& o) {
        if (o._move) o._move(o._room, _room);
        _call = std::exchange(o._call, nullptr);
        _move = std::exchange(o._move, nullptr);
    }
    alignas(std::max_align_t) std::byte _room[ROOM];
    using Call = R (*)(void*, Args...);
    Call _call = nullptr;
    void (*_move)(void*, void*) = nullptr;
};
