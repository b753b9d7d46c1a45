#include "UI/Kit/ListenSoon.h"

#include "Engine/Clock.h"
#include "UI/Phone.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;

namespace {

constexpr double Moment = 0.35;  // seconds

// Whoever makes a deaf part deaf again means a whole moment from then on: a quick answer of the server comes
// within that of the tap.
class Deafness : public Component {
  public:
    void Begin() {
        object().GetOrAdd<Group>()->SetInteractive(false);
        until_ = Clock::Now() + Moment;
        SetEnabled(true);
    }
    void OnUpdate() override {
        if (Clock::Now() < until_) return;
        object().GetOrAdd<Group>()->SetInteractive(true);
        SetEnabled(false);
    }

  private:
    double until_ = 0;
};

}  // namespace

void ListenSoon(ObjectArg part) { part.Get()->GetOrAdd<Deafness>()->Begin(); }

void ListenSoon() {
    if (auto view = Phone::I->View()) view->ListenSoon();
    for (auto& sheet : Phone::I->OpenSheets()) sheet->ListenSoon();
}
