// Ahead: a value worked out on a worker while the main thread goes on. Who needs it before a worker has begun
// works it out at once, so nobody waits in a line.
//
//     Ahead<Pixels> picture([=] { return Paint(seed); });
//     ... later:  Show(picture.Get());
#pragma once
#include <atomic>
#include <functional>
#include <memory>

#include "Engine/Worker.h"

namespace Engine {

template <class T>
class Ahead {
  public:
    Ahead() = default;  // nothing: false, and not to be asked
    explicit Ahead(std::function<T()> make) : Ahead(Later(std::move(make))) { Start(); }
    static Ahead Later(std::function<T()> make) {  // begins with Start, or when it is asked for
        Ahead later;
        later.state_ = std::make_shared<State>();
        later.state_->make = std::move(make);
        return later;
    }
    void Start() const {
        // Nobody works for what is no longer wanted.
        WorkerPool::Enqueue([weak = std::weak_ptr(state_)] {
            if (auto state = weak.lock()) state->Work();
        });
    }
    static Ahead Of(T value) {
        Ahead known;
        known.state_ = std::make_shared<State>();
        known.state_->value = std::move(value);
        known.state_->stage = Done;
        return known;
    }
    explicit operator bool() const { return state_ != nullptr; }
    bool Ready() const { return state_ && state_->stage == Done; }
    const T& Get() const {  // empty when the function threw
        state_->Work();
        state_->stage.wait(Working);
        return state_->value;
    }

  private:
    enum Stage { Waiting, Working, Done };
    struct State {
        std::function<T()> make;
        std::atomic<Stage> stage = Waiting;
        T value{};

        void Work() {
            Stage expected = Waiting;
            if (!stage.compare_exchange_strong(expected, Working)) return;
            try {
                value = make();
            } catch (...) {
                value = {};
            }
            make = nullptr;
            stage = Done;
            stage.notify_all();
        }
    };
    std::shared_ptr<State> state_;
};

}  // namespace Engine
