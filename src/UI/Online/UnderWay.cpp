#include "UI/Online/UnderWay.h"

#include "UI/Phone.h"

static constexpr double DoubleTap = 1;  // seconds: who asks later means it

bool UnderWay::MustWait(bool somethingElse) const {
    if (!*this) return false;
    if (somethingElse || Engine::Clock::Now() - mark_.lock()->begun > DoubleTap)
        Phone::I->Toast("Подождите: прошлая операция ещё идёт", true);
    return true;
}
