// Heavy work in steps of less than 4 ms. Workers do it, or the frame loop where there are no threads (the
// browser), or at once whoever cannot wait: finish() takes over a job that is already under way.
#pragma once

#include "base/function.h"

#include <atomic>
#include <memory>
#include <mutex>

class Job {
public:
    virtual ~Job() = default;

    bool done() const { return _done.load(std::memory_order_acquire); }
    void finish();                        // does what is left, here and now
    void cancel() { _cancelled = true; }  // no further step begins
    bool cancelled() const { return _cancelled; }

    // Called on the main thread once the job is done, by collect_jobs(); not when cancelled.
    void on_done(Callback<void()> call) { _on_done = std::move(call); }

protected:
    // One step of work, on any thread but never on two at once. True when nothing is left to do.
    virtual bool step() = 0;

private:
    friend struct JobPool;
    bool advance();  // one step under the lock; true when the job is over
    std::mutex _working;
    std::atomic<bool> _done{false}, _cancelled{false};
    bool _told = false;
    Callback<void()> _on_done;
};
using JobPtr = std::shared_ptr<Job>;

// Higher priorities first, then in the order of coming.
void start_job(JobPtr job, int priority = 0);
JobPtr start_job(Callback<void()> work, int priority = 0);        // a job of a single step
JobPtr start_job_steps(Callback<bool()> step, int priority = 0);  // called until it says true

// The frame loop calls this: tells who waits, and without workers does some steps itself.
void collect_jobs(float most_ms = 4);
// How many threads work; 0 lets the frame loop do everything, as in the browser. For tests and measures.
void set_job_workers(int count);
int waiting_jobs();  // those under way count, too
