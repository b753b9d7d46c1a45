// Boxes: sea containers that are auctioned closed, each with one new car inside. The auctions live on the
// server and are mirrored in GameState::boxes; here are their contents, bids, and the opening.
#pragma once
#include <vector>

#include "Game/Model.h"

namespace Game {

// Contents, by the container's origin (an index of BoxOrigins)
std::vector<int32_t> BoxPool(int32_t origin);              // models that an ordinary one may hold
std::vector<int32_t> ExclPool(int32_t origin);             // exclusive models that may be there instead,
float ExclChance(int32_t origin);                          // by this chance
int64_t BoxExpected(int32_t origin, int32_t region = -1);  // what the contents are worth on average there
float MotoShare(int32_t origin);  // of the ordinary ones: those with a motorcycle or a quad inside

void FillBox(CargoBox& box, Engine::Random& chance);  // with a car of its origin, by chance
std::shared_ptr<CargoBox> MakeBox(double now);        // not in any list yet; none when nothing can be inside

Refusal BidBox(CargoBox& box);  // one step more; takes no money yet
bool BoxArrived(const CargoBox& box);
bool MayHold(const CargoBox& box, int32_t model, bool vip);  // whether this car can have come out of it
constexpr int64_t BoxRoi = 5;  // a car worth so many times the price is celebrated by everybody
std::shared_ptr<Car> OpenBox(const std::shared_ptr<CargoBox>& box);  // into the garage; none: not possible

}  // namespace Game
