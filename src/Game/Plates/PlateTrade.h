// PlateTrade: plates bought from and sold to strangers, and the plate spin. A stranger may cheat: the worse
// his rating and the rarer the plate, the likelier.
#pragma once
#include "Game/Plates/CarPlates.h"

namespace Game {

void RefreshBlack(double now);  // six new offers on the black market
int32_t PickShownRegion();

float BuyingRisk(const PlateOffer& offer);  // that its seller cheats
Refusal BuyPlate(const PlateOffer& offer, bool& cheated);

List<PlateOffer> PlateBuyers(const Plate& plate);  // three; the same for ten minutes
Refusal SellPlate(const Plate& plate, const PlateOffer& buyer, bool& cheated);

// At once, for little
int64_t PlateInstant(const Plate& plate);
void SellPlateInstant(const Plate& plate);
int64_t SellPlatesInstant(const List<Plate>& plates);  // what they brought

const std::vector<float>& SpinOddsFor(bool vip);  // percent of each tier
const std::vector<float>& SpinOdds();
PlateNumber RollSpin(Engine::Random& r, int32_t& tier, bool vip);
PlateNumber RollSpin(Engine::Random& r, int32_t& tier);
std::shared_ptr<Plate> SpinPlate(Refusal& why);

}  // namespace Game
