// <coroutine>, also for the browser build's library, which lacks it though its compiler knows coroutines.
#pragma once

#if __has_include(<coroutine>) && !defined(__EMSCRIPTEN__)
#include <coroutine>
#else
#include <cstddef>

namespace std {

// Supplies the names that the compiler looks up in std for coroutines, built on its own
// __builtin_coro functions. A handle is a bare pointer to a coroutine's frame: copies share the
// frame, and none frees it unless destroy is called. The typed handle adds the way between the
// frame and the promise inside it.
template <class R, class... Args> struct coroutine_traits { using promise_type = typename R::promise_type; };

template <class Promise = void> struct coroutine_handle;

template <> struct coroutine_handle<void> {
    constexpr coroutine_handle() noexcept = default;
    constexpr coroutine_handle(decltype(nullptr)) noexcept {}
    static coroutine_handle from_address(void* p) noexcept {
        coroutine_handle h;
        h._frame = p;
        return h;
    }
    void* address() const noexcept { return _frame; }
    explicit operator bool() const noexcept { return _frame; }
    // Like resume and destroy, only for a coroutine that is suspended; a null handle has no frame
    // to ask.
    bool done() const { return __builtin_coro_done(_frame); }
    void resume() const { __builtin_coro_resume(_frame); }
    void operator()() const { resume(); }
    // Frees the frame, so other copies of this handle dangle afterwards.
    void destroy() const { __builtin_coro_destroy(_frame); }
protected:
    void* _frame = nullptr;
};

template <class Promise> struct coroutine_handle : coroutine_handle<> {
    constexpr coroutine_handle() noexcept = default;
    static coroutine_handle from_address(void* p) noexcept {
        coroutine_handle h;
        h._frame = p;
        return h;
    }
    static coroutine_handle from_promise(Promise& p) {
        coroutine_handle h;
        // The distance between promise and frame depends on the promise's alignment. True goes
        // from promise to frame; false, in promise(), goes back.
        h._frame = __builtin_coro_promise(const_cast<void*>(static_cast<const volatile void*>(&p)), alignof(Promise), true);
        return h;
    }
    Promise& promise() const { return *static_cast<Promise*>(__builtin_coro_promise(_frame, alignof(Promise), false)); }
};

struct suspend_always {
    bool await_ready() const noexcept { return false; }
    void await_suspend(coroutine_handle<>) const noexcept {}
    void await_resume() const noexcept {}
};
struct suspend_never {
    bool await_ready() const noexcept { return true; }
    void await_suspend(coroutine_handle<>) const noexcept {}
    void await_resume() const noexcept {}
};

}  // namespace std
#endif
