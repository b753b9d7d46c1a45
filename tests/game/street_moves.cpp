// Moves of a random life: crimes, flight, jail, and money and cars made clean.
#include <algorithm>

#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Street/Crimes.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Street/JailWork.h"
#include "random_life.h"

using namespace Game;

namespace {

// An empty text means that the move was made; other text says why it was not. The comma operator
// puts that empty text behind calls whose own result is not used.
const Moves street({
    {"buy a crime tool", [] { return BuyCrimeTool(R.Next(10)); }},
    {"grow up", []() -> Refusal { return S->level = std::max(S->level, R.Next(15)), ""; }},
    {"go on a crime", [] { return StartCrime(R.Next(7)); }},
    {"end a chase",
     []() -> Refusal {
         if (!Fleeing()) return "refused";
         // Next(4) gives 0 to 3, so three chases of four end in an escape.
         return ChaseResult(R.Next(4) > 0), "";
     }},
    {"launder", [] { return Launder(AnySum()); }},
    {"legalize a car", [] { return Legalize(*Any(S->cars)); }},
    {"work in jail",
     []() -> Refusal {
         if (!Jailed()) return "refused";
         // The loop then works in steps of one second until the job number falls below zero. If no
         // job began, it is below zero already and the loop does not run.
         JailWork::Start(R.Next(2));
         while (JailWork::ThisTerm().job >= 0) JailWork::Work(1);
         return {};
     }},
    {"shorten the term",
     []() -> Refusal {
         if (!Jailed()) return "refused";
         return JailSkip(600), "";
     }},
    {"watch an advert for the record",
     []() -> Refusal {
         if (!HasRecord() || Jailed()) return "refused";
         return RecordAdWatched(), "";
     }},
});

}  // namespace
