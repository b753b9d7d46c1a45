#include "UI/Online/UnderWay.h"

#include "UI/Phone.h"

static constexpr double DoubleTap = 1;  // seconds: who asks later means it

bool UnderWay::MustWait(bool somethingElse) const {
    if (!*this) return false;
    if (somethingElse || Engine::Clock::Now() - mark_.lock()->begun > DoubleTap)
        Phone::I->Toast("Подождите: прошлая операция ещё идёт", true);
    return true;
}

// In a quiet moment: a page that moves, or that the player touches, has its time first.
void UnderWay::Show() {
    if (!Phone::I) return;
    Phone::I->MarkDirty();
    for (auto& sheet : Phone::I->OpenSheets()) Phone::I->DeferSheet(sheet);
}
