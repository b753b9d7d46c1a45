// Reviews: what people who exist only in the game write. The same arguments always give the same reviews, so
// that a seller keeps his reputation from one look to the next.
#pragma once
#include <vector>

#include "Engine/Random.h"
#include "Game/Player/Review.h"

struct Lot;

enum class ReviewKind { Renter, Seller, Buyer, Sto, Driver, Employer, Agent };

namespace Reviews {

std::vector<Review> For(ReviewKind kind, int32_t seed, float rating, int32_t count);  // the newest first

std::string BuyerHello(int64_t price, Engine::Random& r);       // a buyer's first words
std::string LotComment(const Lot& lot, Engine::Random& r);      // an onlooker's, not always true
std::string PersonName(Engine::Random& r, bool woman = false);  // "Ольга К."

const std::vector<std::string>& Routes();  // of taxi rides: "Вокзал → Спальный район"

}  // namespace Reviews
