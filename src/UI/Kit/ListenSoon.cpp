#include "UI/Kit/ListenSoon.h"

#include <algorithm>

#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Object.h"

using namespace Engine;

namespace {

// Whoever makes a deaf part deaf again means a whole moment from then on: a quick answer of the server comes
// within that of the tap.
class Deafness : public Component {
  public:
    void Begin(float seconds) {
        seconds_ = seconds;
        until_ = std::max(until_, Clock::Now() + static_cast<double>(seconds));
        pressed_ = Input::PointerPressed();
        if (!pressed_) object().GetOrAdd<Group>()->SetInteractive(false);
        SetEnabled(true);
    }
    void OnUpdate() override {
        if (pressed_) {
            if (!Input::PointerPressed()) Begin(seconds_);
        } else if (Clock::Now() >= until_) {
            object().GetOrAdd<Group>()->SetInteractive(true);
            SetEnabled(false);
        }
    }

  private:
    float seconds_ = 0;
    double until_ = 0;
    bool pressed_ = false;  // when it was told to begin: it does when the finger lifts
};

}  // namespace

void ListenSoon(ObjectArg part, float seconds) { part.Get()->GetOrAdd<Deafness>()->Begin(seconds); }
