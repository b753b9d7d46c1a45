#include "UI/Kit/ListenSoon.h"

#include "Engine/Task.h"
#include "UI/Phone.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;

static Task Listen(Ref<Group> group) {
    co_await Seconds(0.35);
    group->SetInteractive(true);
}

void ListenSoon(ObjectArg part) {
    auto group = part.Get()->GetOrAdd<Group>();
    group->SetInteractive(false);
    part.Get()->Run([group] { return Listen(group); });
}

void ListenSoon() {
    if (auto view = Phone::I->View()) view->ListenSoon();
    for (auto& sheet : Phone::I->OpenSheets()) sheet->ListenSoon();
}
