// Task: a function that goes on over several frames.
//
//     object->Run([=]() -> Task {
//         co_await Seconds(0.5);          // real seconds, on the frame clock
//         co_await Until(call);           // a request or a worker's job is done
//         co_await Until([=] { return page->Arrived(); });
//         co_await FadeOut(page);         // another task, to its end
//         co_await NextFrame();
//     });
//
// It steps once a frame, after the per-frame updates, and dies with its object; the tasks of a hidden
// object go on. An exception ends the task and is logged.
#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <utility>

namespace Engine {

class Task {
  public:
    struct promise_type {
        std::function<bool()> ready;                // what it waits for; empty = the next frame
        std::coroutine_handle<promise_type> inner;  // the task it waits for
        std::exception_ptr failure;
        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { failure = std::current_exception(); }
    };
    using Handle = std::coroutine_handle<promise_type>;

    explicit Task(Handle handle) : handle_(handle) {}
    Task(Task&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Task() {
        if (handle_) handle_.destroy();
    }

    // Runs up to the next wait; false when the task has ended. Rethrows what the task threw.
    bool Step();

    // co_await task: the awaiting task goes on when this one has ended.
    struct Awaiter {
        Handle inner;
        bool await_ready() const { return false; }
        void await_suspend(Handle outer) { outer.promise().inner = inner; }
        void await_resume() {
            if (inner.promise().failure) std::rethrow_exception(inner.promise().failure);
        }
    };
    Awaiter operator co_await() const& { return {handle_}; }
    Awaiter operator co_await() && { return {handle_}; }

  private:
    Handle handle_;
};

// Waits for a condition, or for the end of anything that says Done().
struct Until {
    std::function<bool()> ready;  // asked once a frame
    template <class What>
    explicit Until(What what) {
        if constexpr (requires { what(); })
            ready = std::move(what);
        else if constexpr (requires { what.Done(); })
            ready = [what] { return what.Done(); };
        else
            ready = [what] { return what->Done(); };
    }
    bool await_ready() const { return ready(); }
    void await_suspend(Task::Handle task) { task.promise().ready = std::move(ready); }
    void await_resume() {}
};

struct NextFrame {
    bool await_ready() const { return false; }
    void await_suspend(Task::Handle) {}
    void await_resume() {}
};

Until Seconds(double seconds);

}  // namespace Engine
