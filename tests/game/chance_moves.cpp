// Moves of a random life: bets.
#include "Game/Chance/Matches.h"
#include "random_life.h"

using namespace Game;

namespace {

const Moves chance({
    {"bet on a match", [] { return PlaceBet(*Any(S->matches), R.Next(5), R.Next(4), AnySum()); }},
});

}  // namespace
