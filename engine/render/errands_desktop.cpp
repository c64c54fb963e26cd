/*
 * Works off a queue of errands on one thread with a GL context of its own, while the window's
 * thread goes on drawing. An errand goes in at the back and out at the front, runs with the lock
 * released, and then sets the flag that its sender holds. If that context cannot be entered, the
 * thread ends at once, and the queue waits for help() from the window's thread.
 */
#include "engine/render/beside.h"
#include "engine/render/errands.h"
#include "engine/render/gl.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

struct Errands::Work {
    struct Errand {
        Callback<void()> work;
        std::shared_ptr<std::atomic<bool>> over;
    };
    Beside place{true};
    std::thread thread;
    std::mutex lock;
    std::condition_variable news;
    std::deque<Errand> waiting;
    bool ended = false;
    std::atomic<bool> alone = false;

    void work_off(std::unique_lock<std::mutex>& guard) {
        while (!waiting.empty() && !ended) {
            Errand next = std::move(waiting.front());
            waiting.pop_front();
            guard.unlock();
            next.work();
            // Without this the flag could be seen in the other context while the commands for a
            // texture are still under way.
            glFinish();
            next.over->store(true, std::memory_order_release);
            // Frees what the errand captured before the lock is taken again.
            next = {};
            guard.lock();
        }
    }
    void run() {
        if (!place.enter()) {
            place.leave();
            alone = true;
            return;
        }
        {
            std::unique_lock guard(lock);
            while (!ended) {
                work_off(guard);
                if (!ended) news.wait(guard, [this] { return ended || !waiting.empty(); });
            }
        }
        place.leave();
    }
};

std::unique_ptr<Errands> Errands::begin() {
    auto work = std::make_unique<Work>();
    work->thread = std::thread([w = work.get()] { w->run(); });
    return std::unique_ptr<Errands>(new Errands(std::move(work)));
}

Errands::Errands(std::unique_ptr<Work> work) : _work(std::move(work)) {}

Errands::~Errands() {
    {
        std::lock_guard guard(_work->lock);
        _work->ended = true;
        _work->news.notify_all();
    }
    _work->thread.join();
}

Errands::Over Errands::run(Callback<void()> work) {
    auto over = std::make_shared<std::atomic<bool>>(false);
    std::lock_guard guard(_work->lock);
    _work->waiting.push_back({std::move(work), over});
    _work->news.notify_one();
    return over;
}

void Errands::help() {
    if (!_work->alone) return;
    std::unique_lock guard(_work->lock);
    _work->work_off(guard);
}
