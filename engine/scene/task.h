// Task: work of a node that spans frames, written as a coroutine.
//
//   Task Door::swing(float to) {              // a member function; arguments by value; never a capturing lambda
//       co_await seconds(0.2f);
//       while (...) { turn(); co_await next_frame(); }
//   }
//   node->start(id("swing"), node->swing(95));    // ends the task that ran in the slot "swing"
//
// A task sleeps while its node is out of the tree or switched off, and is destroyed with the node. After each
// wait the node is alive and in the tree. Another task can be awaited: `co_await load_terrain();`.
#pragma once

#include "base/coroutine.h"
#include "base/function.h"
#include "base/signal.h"

#include <cstdint>
#include <exception>
#include <memory>
#include <utility>

enum class WaitFor : uint8_t { nothing, frame, step, seconds, drawn, signal, deferred };

struct Wait {
    WaitFor kind = WaitFor::nothing;
    int count = 0;  // frames, steps or pictures still to pass
    float seconds = 0;
    std::shared_ptr<bool> told;
};

struct TaskRun {
    std::coroutine_handle<> innermost;
    Wait wait;
};

class Task {
public:
    struct promise_type {
        TaskRun* run = nullptr;
        std::coroutine_handle<promise_type> waiting;  // the task that awaits this one
        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        auto final_suspend() noexcept {
            struct Back {
                bool await_ready() noexcept { return false; }
                void await_suspend(std::coroutine_handle<promise_type> me) noexcept {
                    promise_type& p = me.promise();
                    // The scheduler goes on with whoever awaited this one, in the same moment.
                    if (p.run) p.run->innermost = p.waiting;
                }
                void await_resume() noexcept {}
            };
            return Back{};
        }
        void return_void() {}
        void unhandled_exception() { std::terminate(); }
    };
    using Handle = std::coroutine_handle<promise_type>;

    Task() = default;
    explicit Task(Handle h) : _handle(h) {}
    Task(Task&& o) noexcept : _handle(std::exchange(o._handle, {})) {}
    Task& operator=(Task&& o) noexcept {
        if (this != &o) {
            if (_handle) _handle.destroy();
            _handle = std::exchange(o._handle, {});
        }
        return *this;
    }
    ~Task() {
        if (_handle) _handle.destroy();
    }
    Handle handle() const { return _handle; }

    auto operator co_await() && {
        struct Await {
            Handle inner;
            bool await_ready() { return !inner; }
            void await_suspend(Handle outer) {
                inner.promise().run = outer.promise().run;
                inner.promise().waiting = outer;
                outer.promise().run->innermost = inner;
            }
            void await_resume() {}
        };
        return Await{_handle};
    }

private:
    Handle _handle;
};

struct WaitAwait {
    Wait wait;
    bool await_ready() const { return false; }
    void await_suspend(Task::Handle h) const { h.promise().run->wait = wait; }
    void await_resume() const {}
};

inline WaitAwait next_frame(int count = 1) { return {{WaitFor::frame, count}}; }
inline WaitAwait next_step(int count = 1) { return {{WaitFor::step, count}}; }  // fixed steps of 1/60 s
inline WaitAwait seconds(float s) { return {{WaitFor::seconds, 0, s}}; }
inline WaitAwait frame_drawn(int count = 1) { return {{WaitFor::drawn, count}}; }
inline WaitAwait after_deferred() { return {{WaitFor::deferred, 1}}; }  // when the calls posted so far have run
template <class... Args> WaitAwait told_by(Signal<Args...>& signal) {
    auto told = std::make_shared<bool>(false);
    signal.connect_once(nullptr, [told](Args...) { *told = true; });
    return {{WaitFor::signal, 0, 0, told}};
}
