// Event: others register a function, the owner calls them all, in the order of registration.
// A listener that throws is logged and does not stop the rest.
#pragma once
#include <functional>
#include <vector>

#include "Engine/Log.h"

namespace Engine {

template <class... Args>
class Event {
  public:
    using Listener = std::function<void(Args...)>;

    int Add(Listener listener) {  // the number serves Remove
        listeners_.push_back({++last_, std::move(listener)});
        return last_;
    }
    void Remove(int number) {
        std::erase_if(listeners_, [=](const Entry& e) { return e.number == number; });
    }

    void operator()(Args... args) const {
        auto calls = listeners_;  // a listener may add or remove others
        for (auto& entry : calls) Log::Guard("event", [&] { entry.call(args...); });
    }

  private:
    struct Entry {
        int number;
        Listener call;
    };
    std::vector<Entry> listeners_;
    int last_ = 0;
};

}  // namespace Engine
