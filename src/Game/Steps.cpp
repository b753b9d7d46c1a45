#include "Game/Steps.h"

#include <utility>

#include "Game/Arrest.h"
#include "Game/Daily.h"
#include "Game/Rating.h"

namespace Game::Steps {
namespace {

void MuteMusic138() {
    S->music138 = true;
    S->musicVol = 0.3f;
    MarkChanged();
}

// Once after every start: the debts may have been settled elsewhere.
void RecheckArrest(double) {
    static bool checked = false;
    if (S->arrested && !std::exchange(checked, true)) CheckArrest();
}

void DropLapsedOffers(double now) {
    constexpr int32_t dealUnderWay = 2;
    if (std::erase_if(S->offers, [&](auto& o) { return o->expires < now && o->stage < dealUnderWay; }))
        MarkChanged();
}

}  // namespace

const std::vector<Migration>& Migrations() {
    static const std::vector<Migration> steps = {
        {"music volume", &GameState::music138, MuteMusic138},
        {"notes of fewer apps", &GameState::notify138, MigrateNotify138},
    };
    return steps;
}

const std::vector<Step>& BeforeDays() {
    static const std::vector<Step> steps = {
        {"account arrest", RecheckArrest},
        {"VIP perks", VipPerks},
    };
    return steps;
}

const std::vector<Step>& EachDay() {
    static const std::vector<Step> steps = {
        {"loans", LoansDay},     {"credit card", CreditCardDay},
        {"savings", SavingsDay}, {"VIP insurance", InsuranceDay},
        {"fines", FinesDay},     {"tax reminder", TaxReminder},
    };
    return steps;
}

const std::vector<Step>& AfterDays() {
    static const std::vector<Step> steps = {
        {"wealth", TickStats},
        {"store rating", [](double) { RateCheck(); }},
    };
    return steps;
}

const std::vector<CarStep>& ForCars() {
    static const std::vector<CarStep> steps = {};
    return steps;
}

const std::vector<Step>& AfterCars() {
    static const std::vector<Step> steps = {
        {"lapsed offers", DropLapsedOffers},
    };
    return steps;
}

const std::vector<Step>& Closing() {
    static const std::vector<Step> steps = {};
    return steps;
}

}  // namespace Game::Steps
