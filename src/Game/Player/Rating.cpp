/*
 * Sees a store rating through to its reward. RateStart notes the time and opens the store's page;
 * RateCheck, called again and again, sends Claim once enough time has passed, or Report when a
 * reward is given but not yet confirmed. Replies arrive in callbacks, which change the record only
 * on success.
 */
#include "Game/Player/Rating.h"

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Prefs.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/OfPlayer.h"
#include "Game/Save/Save.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr double TimeToRate = 12;  // seconds in the store that a rating takes at least
constexpr float ReportEvery = 60;

// Lets one request run at a time, for Report and Claim together. Each reply clears it before
// anything else, so a failed one can be tried again.
bool busy = false;
struct Reported {
    // Far enough below 0 that the first report passes the 60-second test even when the clock has
    // just started.
    float at = -99;
};
OfPlayer<Reported> last;

// The reward was given, but the server has not confirmed it.
void Report() {
    if (Engine::Clock::Real() - last->at <= ReportEvery) return;
    last->at = Engine::Clock::Real();
    busy = true;
    Hooks::ReportRating(false, [same = SameRecord()](Hooks::RateReply reply) {
        busy = false;
        if (!reply.ok || !same) return;
        S->rateSynced = true;
        MarkChanged();
    });
}

void Claim() {
    busy = true;
    Hooks::ReportRating(true, [same = SameRecord()](Hooks::RateReply reply) {
        busy = false;
        if (!reply.ok || !same) return;
        // Done for a reward already received too, so that neither branch of RateCheck fires again.
        S->rateAt = 0;
        S->rateRewarded = S->rateSynced = true;
        if (reply.already) {
            Notify(AppId::Settings, "Спасибо за оценку!",
                   "Награда за отзыв даётся один раз на аккаунт и устройство — вы её уже получали.");
        } else {
            Notify(AppId::Bank, "Zorozozo: +" + Fmt::Rub(reply.amount),
                   "Спасибо, что оценили «Вендаро Diza» в " + StoreName() + "!");
            Hooks::PollInbox();  // the money comes that way
        }
        Save();
        MarkChanged();
    });
}

}  // namespace

std::string StorePage() { return Engine::Prefs::Text("store_page"); }

std::string StoreName() { return Engine::Prefs::Text("store_name", "RuStore"); }

void RateStart() {
    if (!S->rateRewarded) {
        // Every new visit restarts the wait. It is saved before the store opens, as the game may
        // be closed while in the background.
        S->rateAt = Now();
        Save();
    }
    Engine::Device::OpenPage(StorePage());
}

void RateCheck() {
    if (!S || busy || !Hooks::HasProfile() || !Hooks::Online()) return;
    if (S->rateRewarded && !S->rateSynced)
        Report();
    else if (!S->rateRewarded && S->rateAt > 0 && Now() - S->rateAt >= TimeToRate)
        Claim();
}

}  // namespace Game
