// What covers the whole phone whatever the player does: the server's word and prison.
#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/State.h"
#include "UI/Stage/Stage.h"

using namespace Engine;

namespace {

// A program that has just started gets more time to connect.
constexpr float StartWindow = 15, OfflineAtStart = 6, OfflineLater = 3;
constexpr float HelpAfter = 8;

// Hooks may be unset; such a one is skipped.
void Call(const Action& action) {
    if (action) action();
}

void PushHelp() {
    if (PhoneHooks::HelpTitle && PhoneHooks::HelpText)
        Phone::I->BotPush(PhoneHooks::HelpTitle(), PhoneHooks::HelpText());
}

// It was about a screen that has gone. Dialogs and the page of the update lie on the same layer.
void DropHelp() {
    while (auto push = Phone::I->netPush->Find("BotPush")) push->Destroy();
}

// Does nothing when no time is left on the record.
void TellOfRecord() {
    double left = PhoneHooks::RecordLeft();
    if (left <= 0) return;
    Phone::I->Alert("Вы на свободе",
                    "Судимость: самозанятость, ИП и ООО запрещены ещё " + Fmt::Timer(left) +
                        ". Её можно снять досрочно — посмотреть 5 рекламных роликов.",
                    {{"Позже", {}, Btn::Ghost}, {"Снять судимость", PhoneHooks::ShowRecord, Btn::Primary}});
}

}  // namespace

void Phone::CloseEverything() {
    CloseSheets();
    Call(PhoneHooks::CloseChat);
    Call(PhoneHooks::CloseReveal);
}

// Acts on the change, not the state: jailScreen tells whether the arrest or the release has been
// handled. This relies on the reference reading empty once the screen is destroyed, as nothing
// resets it here.
void Phone::TickCrime() {
    if (!Game::S || !Game::S->registered) return;
    bool jailed = PhoneHooks::Jailed();
    if (jailed && !state->jailScreen && PhoneHooks::ShowJail) {
        // Sheets, questions and keyboard go before the cell is shown, so that nothing from before
        // the arrest stays open over it.
        CloseSheets();
        while (auto question = overlay->Find("AlertRoot")) question->Destroy();
        if (PhoneHooks::KeyboardOpen()) PhoneHooks::CloseKeyboard();
        if (PhoneHooks::ChatOpen()) Call(PhoneHooks::CloseChat);  // it may lie above the cell
        Stage::CloseAtArrest();
        state->jailScreen = PhoneHooks::ShowJail(jail);
        // Without an action Back does nothing, so the player cannot leave the cell with it.
        BackKey::On(state->jailScreen);
    } else if (!jailed && state->jailScreen) {
        if (PhoneHooks::ChatChannel() == "jail") Call(PhoneHooks::CloseChat);
        state->jailScreen->Destroy();
        Toast("Вы на свободе");
        Game::MarkChanged();
        TellOfRecord();
    }
    Call(PhoneHooks::TickJail);
    bool chased = Game::S->chaseAt > 0 && Game::S->crime >= 0;
    // A chase that is due waits while the phone is locked and opens in the first frame after.
    if (!chased || jailed || state->locked || PhoneHooks::ChaseOpen()) return;
    Call(PhoneHooks::OpenChase);
    // It opens by itself: nobody is caught because he doesn't see it.
    const bool away = state->elsewhere || Input::LastInput() <= state->awayUntil;
    if (auto chase = Stage::Top(); chase && away) chase->AwaitTouch();
}

void Phone::TickServerScreens() {
    auto& screens = PhoneHooks::ServerScreens;
    // The order of the list is the priority: if screens 0 and 2 are both wanted, 0 shows, and 2
    // follows once 0 is no longer wanted.
    auto wanted = std::find_if(screens.begin(), screens.end(), [](auto& screen) { return screen.wanted(); });
    int kind = wanted == screens.end() ? -1 : static_cast<int>(wanted - screens.begin());
    // Only a change of kind builds a screen; otherwise it would be made anew every frame.
    if (kind != state->serverScreenKind) {
        if (state->serverScreen) state->serverScreen->Destroy();
        DropHelp();
        state->serverScreenKind = kind;
        if (kind >= 0) {
            CloseEverything();
            state->serverScreen = wanted->show(netGate);
            BackKey::On(state->serverScreen);
            if (wanted->help) PushHelp();
        }
    }
    // A server screen holds back both the update offer and the offline count.
    if (kind >= 0) return;

    bool registered = Game::S && Game::S->registered;
    // The offer comes once, and not while a sheet is open.
    if (registered && !state->updateOffered && sheets.empty() && PhoneHooks::UpdateAvailable()) {
        state->updateOffered = true;
        Call(PhoneHooks::OfferUpdate);
    }
    TickOffline(registered);
}

void Phone::TickOffline(bool registered) {
    if (!registered || PhoneHooks::LinkUsable())
        state->offlineFor = 0;
    else
        state->offlineFor += Clock::Delta();

    // A gap of 4 seconds shows the screen later on, but not within the first 15 seconds, where it
    // takes more than 6.
    bool offline = state->offlineFor > (Clock::Real() < StartWindow ? OfflineAtStart : OfflineLater);
    if (offline && !state->offlineScreen && PhoneHooks::ShowOffline) {
        Call(PhoneHooks::CloseKeyboard);
        CloseSheets();
        state->offlineScreen = PhoneHooks::ShowOffline(netGate);
        BackKey::On(state->offlineScreen);
        state->helpPushIn = HelpAfter;
    }
    if (!state->offlineScreen) return;
    if (offline) {
        // The countdown stops at or below zero, so the help comes once per offline screen, 8
        // seconds after it appeared.
        if (state->helpPushIn > 0 && (state->helpPushIn -= Clock::Delta()) <= 0) PushHelp();
        return;
    }
    state->offlineScreen->Destroy();
    DropHelp();
    // The screen also goes when the player is no longer registered; then there is no restored
    // connection to announce.
    if (!registered) return;
    Toast("Соединение восстановлено");
    Game::MarkChanged();
}
