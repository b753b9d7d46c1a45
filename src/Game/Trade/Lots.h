// Lots: cars that the state puts up for auction, made up by chance. The lots of all players live on the
// server; whoever sees too few there makes new ones. Bidding: Auction.h.
#pragma once
#include "Game/Model.h"

namespace Game {

constexpr int64_t CheapCap = 200'000;     // what a beginner's model costs at most in its first year
constexpr int64_t TutorCap = 130'000;     // what a car of the lessons costs at most
constexpr int64_t CheapestLesson = 1000;  // no lot of theirs begins lower, however little money is left

// Not yet in any list. A cheap lot suits a beginner; a tutorial lot is cheaper still and has its papers.
std::shared_ptr<Lot> GenLot(double now, double duration, bool cheap, bool tutor);

int32_t PickModel(bool cheap, int32_t region, int64_t cap);  // as the region likes them; cheap: new up to cap
// Its year, title, mileage, condition and seller, once the model is known. The server draws them for its lots.
void DrawCar(Lot& lot, bool cheap, Engine::Random& chance);
int64_t PerfectPrice(const Lot& lot);         // of its car in excellent condition
const std::string& SellerOf(const Lot& lot);  // one of those who bid on the others
std::string GenDefects(float cond);           // a line each

}  // namespace Game
