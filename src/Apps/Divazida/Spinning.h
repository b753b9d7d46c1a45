// What is chosen on the wheel's pages, the chance that they show for it, and the spin.
#pragma once
#include "Game/Chance/Spins.h"
#include "Game/OfPlayer.h"

namespace Spinning {

struct Choice {
    int64_t stake = 100'000;
    size_t mult = 1;      // row of Game::Mults
    int32_t target = -1;  // model, -1 = none
    size_t top = 0;       // row of Tops
    std::vector<int32_t> cars;
    bool picked = false;           // by the player himself
    std::vector<int32_t> offered;  // the targets that the page shows
    bool ad = false;               // the next spin gets the advert's boost
    float quoted = -1;             // the server's chance for the stake `quotedKey`
    std::string quotedKey;
};
extern Game::OfPlayer<Choice> choice;
inline constexpr float Tops[] = {0, 0.1f, 0.25f, 0.5f};  // money on top, as a share of the cars' value

struct CarStake {
    List<Car> cars;
    int64_t value = 0, top = 0;
    int32_t target = -1;
    int64_t Total() const { return value + top; }
};
CarStake StakedCars(const List<Car>& eligible);  // brings the choice up to date

float MoneyChance();  // as the wheel shows it
float CarChance(const CarStake& stake);

Game::Refusal WhyNoMoneySpin();
Game::Refusal WhyNoCarSpin(const CarStake& stake);
void SpinMoney();
void AskSpinCars(const CarStake& stake);  // rare cars, and several, only after a question

}  // namespace Spinning
