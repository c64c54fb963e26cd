/*
 * Runs jobs step by step on worker threads, or within collect_jobs when there are none. start_job
 * puts a job in the queue; whoever takes it calls advance until it is over and moves it to
 * to_tell, from where collect_jobs calls its on_done. The pool's lock guards queue and counts, the
 * job's own keeps its steps apart, and no step runs under the pool's.
 */
#include "base/jobs.h"

#include "base/time.h"

#include <algorithm>
#include <condition_variable>
#include <thread>
#include <vector>

struct JobPool {
    struct Waiting {
        JobPtr job;
        int priority;
    };

    std::mutex lock;
    std::condition_variable more;
    std::vector<Waiting> queue;  // highest priority last, oldest last among equals
    std::vector<JobPtr> to_tell;
    std::vector<std::thread> workers;
    int running = 0;  // taken by workers, not over yet
    bool stopping = false, started = false;

    ~JobPool() { set_workers(0); }

    void add(JobPtr job, int priority) {
        std::lock_guard hold(lock);
        if (!started) begin(usual_workers());
        // Work is taken from the back. With priorities 0, 1, 1, 5 waiting, a new 1 goes in before
        // the first 1 and so is taken after both.
        const auto place = std::find_if(queue.begin(), queue.end(), [&](const Waiting& w) { return w.priority >= priority; });
        queue.insert(place, {std::move(job), priority});
        more.notify_one();
    }

    static int usual_workers() {
#ifdef __EMSCRIPTEN__
        return 0;
#else
        // With 8 hardware threads or more this gives 4; a single one, or 0 for unknown, still
        // gives 1.
        return std::clamp(static_cast<int>(std::thread::hardware_concurrency()) / 2, 1, 4);
#endif
    }

    void begin(int count) {
        started = true;
        stopping = false;
        for (int i = 0; i < count; ++i) workers.emplace_back([this] { work(); });
    }

    void set_workers(int count) {
        {
            std::lock_guard hold(lock);
            stopping = true;
            more.notify_all();
        }
        // Joined without the lock, which a worker needs to see `stopping` or to hand in its job. A
        // job under way is run to its end first; the queue stays for the new workers.
        for (std::thread& t : workers) t.join();
        workers.clear();
        std::lock_guard hold(lock);
        begin(count);
    }

    JobPtr take() {
        JobPtr job = std::move(queue.back().job);
        queue.pop_back();
        ++running;
        return job;
    }

    void over(JobPtr job) {
        std::lock_guard hold(lock);
        --running;
        to_tell.push_back(std::move(job));
    }

    void work() {
        for (;;) {
            JobPtr job;
            {
                std::unique_lock hold(lock);
                more.wait(hold, [this] { return stopping || !queue.empty(); });
                if (stopping) return;
                job = take();
            }
            while (!job->advance()) {}
            over(std::move(job));
        }
    }

    void collect(float most_ms) {
        std::vector<JobPtr> finished;
        if (workers.empty()) {
            Stopwatch watch;
            while (watch.ms() < most_ms) {
                JobPtr job;
                {
                    std::lock_guard hold(lock);
                    if (queue.empty()) break;
                    // The job stays queued between steps, so one of higher priority that comes
                    // meanwhile gets the next step. Its place may have changed by the time it is
                    // over, hence the removal by pointer.
                    job = queue.back().job;
                }
                if (!job->advance()) continue;
                std::lock_guard hold(lock);
                std::erase_if(queue, [&](const Waiting& w) { return w.job == job; });
                to_tell.push_back(std::move(job));
            }
        }
        {
            std::lock_guard hold(lock);
            // Taken out first, so that callbacks run without the lock and may start jobs
            // themselves.
            finished.swap(to_tell);
        }
        for (const JobPtr& job : finished) {
            // A job started twice can come here twice; _told lets its callback run once.
            if (job->_cancelled || std::exchange(job->_told, true)) continue;
            if (job->_on_done) job->_on_done();
        }
    }
};

namespace {

JobPool& pool() {
    static JobPool p;
    return p;
}

const std::thread::id g_main_thread = std::this_thread::get_id();

// What belongs to the main thread ends before anything that jobs read from, however late that was made.
struct WorkersEndFirst {
    ~WorkersEndFirst() { pool().set_workers(0); }
};

struct StepJob : Job {
    Callback<bool()> work;
    explicit StepJob(Callback<bool()> w) : work(std::move(w)) {}
    bool step() override { return work(); }
};

}  // namespace

bool Job::advance() {
    // finish() and a worker may both want the same job: they take turns, and once it is over
    // neither calls step again. A cancelled job is marked done without a step.
    std::lock_guard hold(_working);
    if (!_done && (_cancelled || step())) _done.store(true, std::memory_order_release);
    return _done;
}

void Job::finish() {
    while (!advance()) {}
}

void start_job(JobPtr job, int priority) {
    // C++ destroys the main thread's thread-local objects before static ones, so the workers are
    // joined while static data still stands.
    if (std::this_thread::get_id() == g_main_thread) static thread_local const WorkersEndFirst end;
    pool().add(std::move(job), priority);
}

JobPtr start_job_steps(Callback<bool()> step, int priority) {
    JobPtr job = std::make_shared<StepJob>(std::move(step));
    start_job(job, priority);
    return job;
}

JobPtr start_job(Callback<void()> work, int priority) {
    return start_job_steps(
        [w = std::move(work)] {
        w();
        return true;
        },
        priority);
}

void collect_jobs(float most_ms) { pool().collect(most_ms); }
void set_job_workers(int count) { pool().set_workers(count); }
int waiting_jobs() {
    std::lock_guard hold(pool().lock);
    return static_cast<int>(pool().queue.size()) + pool().running;
}
