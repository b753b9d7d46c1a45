// Moves of a random life: bets, the wheel of chance.
#include "Game/Chance/Matches.h"
#include "Game/Chance/Spins.h"
#include "random_life.h"

using namespace Game;

namespace {

bool Chance() { return R.Sample() < 0.5; }

Refusal Stake() {
    if (Chance()) {
        const int64_t stake = AnySum();
        if (const auto why = MoneyCheck(stake); !why.empty()) return why;
        return StakeMoney(stake, Pick(std::vector(Mults.begin(), Mults.end()))) ? "" : "Не хватает денег";
    }
    const List<Car> cars{Any(S->cars)};
    if (const auto why = CarCheck(cars, 0); !why.empty()) return why;
    const auto targets = SpinTargets(UpgValue(*cars[0]));
    if (targets.empty()) return "Дороже нет";
    return StakeCars(cars, Pick(targets), 0) ? "" : "Не хватает денег";
}

// The server's answer, which may come for a stake that was settled long ago.
Refusal Decide() {
    const auto spin = Any(S->spins);
    if (!Has(S->spins, *spin)) return EndSpin(*spin, true, 0.5f).prize;
    if (spin->cars.empty() || Chance())
        EndSpin(*spin, Chance(), 0.5f);
    else
        TakeBack(*spin);
    return {};
}

const Moves chance({
    {"stake on the wheel", Stake},
    {"hear how a spin ended", Decide},
    {"bet on a match", [] { return PlaceBet(*Any(S->matches), R.Next(5), R.Next(4), AnySum()); }},
});

}  // namespace
