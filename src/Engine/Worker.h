// Worker: plain data out to another thread, plain data back.
//
//     auto job = Worker::Start([path] { return ReadPicture(path); });
//     ... each frame: if (job.Done()) use(job.Take());       // or: co_await Until(job)
//
// Workers touch no object, no texture and no game state.
#pragma once
#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>

namespace Engine {

template <class T>
class Job {
  public:
    bool Done() const { return state_ && state_->done.load(std::memory_order_acquire); }
    bool Failed() const { return Done() && state_->failure; }
    T Take() const {  // once, when Done; throws what the function threw
        if (state_->failure) std::rethrow_exception(state_->failure);
        return std::move(*state_->result);
    }

  private:
    friend struct WorkerPool;
    struct State {
        std::atomic<bool> done = false;
        std::optional<T> result;
        std::exception_ptr failure;
    };
    std::shared_ptr<State> state_;
};

struct WorkerPool {
    static void Enqueue(std::function<void()> run);
    template <class F, class T = std::invoke_result_t<F>>
    static Job<T> Start(F function) {
        Job<T> job;
        job.state_ = std::make_shared<typename Job<T>::State>();
        Enqueue([state = job.state_, function = std::move(function)]() mutable {
            try {
                state->result.emplace(function());
            } catch (...) {
                state->failure = std::current_exception();
            }
            state->done.store(true, std::memory_order_release);
        });
        return job;
    }
};

namespace Worker {

// The function must return a value (use bool when there is nothing to tell).
template <class F>
auto Start(F function) {
    return WorkerPool::Start(std::move(function));
}

// Runs the function on the main thread, early in the next frame, in the order of the calls. Any thread.
void Post(std::function<void()> function);

bool Idle();  // nothing runs or waits: a script lets all work come to its end before time goes on

// For the frame loop
void RunPosted();  // calls what was posted until now
void Finish();     // before the program ends: what runs comes to its end, what waits is dropped

}  // namespace Worker
}  // namespace Engine
