// When the gate comes up. The sheet itself: AccountForm.cpp.
#include "UI/Online/AccountGate.h"

#include "Engine/Device.h"
#include "Engine/Prefs.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Sec.h"
#include "Net/Sync/CloudSave.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Online/AccountForm.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"
#include "UI/Reveal/BoxReveal.h"

using namespace Engine;

namespace AccountGate {
namespace {

constexpr float FirstCheck = 4, NextCheck = 3, AccountAgain = 30;  // seconds
constexpr std::string_view ExcusedKey = "vendaro_gate_off";

std::shared_ptr<SheetView> sheet;
float untilCheck = FirstCheck;
bool shownOnce = false;  // enough for those who may close it, and who develop the game

void ForgetClosed() {
    if (sheet && sheet->Closed()) sheet = nullptr;
}

// Over a local network a password goes locked, which takes a server that signs. One of an older version signs, too, but
// can't read it: nobody is held there.
bool MayAsk() { return Needed() && (!Net::InTheOpen(Net::Url()) || Sec::On()); }
bool MayInsist() { return Needed() && !Net::InTheOpen(Net::Url()); }

void Tick(float dt) {
    ForgetClosed();
    if (sheet) return LetGo();
    if (!CloudSave::MaySync()) return;
    if ((untilCheck -= dt) > 0) return;
    untilCheck = NextCheck;
    if (!CloudSave::Account) {
        untilCheck = AccountAgain;
        return CloudSave::LoadAccount();
    }
    if (!MayAsk() || Terms::Open() || BoxReveal::IsOpen() || !Phone::I || Phone::I->Typing()) return;
    if ((!MayInsist() || Device::DevelopmentBuild()) && std::exchange(shownOnce, true)) return;
    Show();
}

}  // namespace

bool Needed() {
    const auto& account = CloudSave::Account;
    return account && (!account->hasPassword || account->login.empty()) && !Prefs::Has(ExcusedKey);
}

bool Open() {
    ForgetClosed();
    return sheet != nullptr;
}

void Show() {
    if (Open()) return;
    sheet = AccountForm::Open();
    if (MayInsist() && !Device::DevelopmentBuild()) sheet->Lock();
}

void LetGo() {
    if (Open() && !MayInsist()) sheet->Unlock();
}

void Excuse() { Prefs::Set(ExcusedKey, 1); }

void Install() {
    Schedule::AccountGate = Tick;
    Net::Begun.Add([] {
        untilCheck = FirstCheck;
        shownOnce = false;
        sheet = nullptr;
    });
}

}  // namespace AccountGate
