/*
 * Jobs wait in one queue for a small set of threads, and a second list carries calls back to
 * whichever thread runs RunPosted. Threads start with the first job, and Finish joins them; a job
 * added after that starts new ones. Queue and posted list have a lock each, so posting from inside
 * a job never waits for the queue.
 */
#include "Engine/Worker.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>

#include "Engine/Log.h"

namespace Engine {
namespace {

using Function = std::function<void()>;

class Pool {
  public:
    ~Pool() { Finish(); }

    void Add(Function job) {
        std::unique_lock lock(lock_);
        if (threads_.empty()) Begin();
        if (threads_.empty()) {  // the machine gives no threads: better late than never
            // The job may add further jobs, and this mutex can't be locked twice by one thread.
            // Jobs added while Finish joins come here too, as Begin refuses then.
            lock.unlock();
            return job();
        }
        jobs_.push_back(std::move(job));
        ++open_;
        wake_.notify_one();
    }

    void Finish() {
        std::vector<std::thread> threads;
        std::deque<Function> dropped;  // destroyed outside the lock
        {
            std::lock_guard lock(lock_);
            ending_ = true;
            threads.swap(threads_);
            dropped.swap(jobs_);
            // Only waiting jobs are subtracted here; a running one lowers the count itself.
            open_ -= static_cast<int>(dropped.size());
        }
        wake_.notify_all();
        // Joining needs the lock free, since each worker takes it again before it sees ending_.
        for (auto& thread : threads) thread.join();
        std::lock_guard lock(lock_);
        ending_ = false;
    }

    bool Idle() const { return open_ == 0; }
    // An unknown count of 0 gives -1, raised to 2; 6 cores give 5, and 16 give 8.
    static int Size() { return std::clamp(static_cast<int>(std::thread::hardware_concurrency()) - 1, 2, 8); }

  private:
    void Begin() {
        if (ending_) return;
        try {
            for (int i = Size(); i > 0; i--) threads_.emplace_back([this] { Work(); });
        } catch (const std::system_error&) {
            Log::Warning("[Worker] only " + std::to_string(threads_.size()) + " threads");
        }
    }

    void Work() {
        std::unique_lock lock(lock_);
        while (true) {
            wake_.wait(lock, [this] { return ending_ || !jobs_.empty(); });
            if (ending_) return;
            auto job = std::move(jobs_.front());
            jobs_.pop_front();
            lock.unlock();
            job();
            // Frees what the job captured before the count falls, so Idle doesn't report true
            // while captures are still alive.
            job = nullptr;
            --open_;
            lock.lock();
        }
    }

    std::mutex lock_;
    std::condition_variable wake_;
    std::deque<Function> jobs_;
    std::vector<std::thread> threads_;
    std::atomic<int> open_ = 0;  // jobs that wait or run
    bool ending_ = false;
};

Pool& ThePool() {
    static Pool pool;
    return pool;
}

std::mutex postLock;
std::vector<Function> posted;

}  // namespace

void WorkerPool::Enqueue(Function run) { ThePool().Add(std::move(run)); }

namespace Worker {

void Post(Function function) {
    std::lock_guard lock(postLock);
    posted.push_back(std::move(function));
}

void RunPosted() {
    std::vector<Function> calls;
    {
        std::lock_guard lock(postLock);
        // Calls run without the lock, so one may Post again; that call waits for the next
        // RunPosted.
        calls.swap(posted);
    }
    for (auto& call : calls) Log::Guard("posted call", call);
}

bool Idle() { return ThePool().Idle(); }
void Finish() { ThePool().Finish(); }

}  // namespace Worker
}  // namespace Engine
