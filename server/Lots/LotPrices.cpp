// What the state asks for its cars and containers, as shares of what they are worth.
#include <algorithm>

#include "Engine/Random.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/Lots.h"
#include "server/Lots/Lots.h"

namespace Server {
namespace {

// Where a lot of the tutorial begins: with what a beginner has, less if he has spent it already
constexpr int64_t DearestLesson = 40'000;

struct Range {
    float from, to;
};
struct Shares {
    Range start, buyNow, botMax;
};
// A car worth 100,000 starts at 22,000 to 33,000. The bots' limits lie below the buyNow shares, so
// that bots stop before that price; a lesson has none.
constexpr Shares ofCar{{0.22f, 0.33f}, {0.97f, 1.1f}, {0.42f, 0.78f}},
    ofLesson{{0.16f, 0.22f}, {0.97f, 1.1f}, {0, 0}}, ofBox{{0.45f, 0.6f}, {1.05f, 1.25f}, {0.55f, 0.97f}};

NewLot Draw(int64_t worth, const Shares& shares, int64_t round) {
    auto share = [&](const Range& range) {
        const float part = Engine::Random::Shared().Range(range.from, range.to);
        return Data::RoundTo(static_cast<int64_t>(part * static_cast<float>(worth)), round);
    };
    NewLot lot{.worth = worth, .step = Data::NiceStep(worth)};
    // Rounding can bring the start of a cheap lot down to 0, hence the least of 1.
    lot.start = std::max<int64_t>(1, share(shares.start));
    lot.buyNow = share(shares.buyNow);
    lot.botMax = shares.botMax.to > 0 ? share(shares.botMax) : 0;
    return lot;
}

}  // namespace

NewLot Priced(Lot& car, int64_t worth, int64_t purse) {
    auto lot = Draw(worth, car.tutor ? ofLesson : ofCar, Data::NiceStep(worth));
    // The purse can only lower the start: a drawn 45,000 becomes 40,000 for a purse of 50,000.
    if (car.tutor) lot.start = std::min(lot.start, std::clamp(purse, Game::CheapestLesson, DearestLesson));
    lot.tutor = car.tutor;
    lot.region = car.region;
    car.good = worth;
    car.startPrice = car.current = lot.start;
    car.step = lot.step;
    car.buyNow = lot.buyNow;
    car.botMax = lot.botMax;
    // Written once all prices are in the car, as the winner gets this text. The public copy is
    // made from it afterwards, without condition and bots' limit.
    lot.secret = Engine::Json::Write(car);
    Lot shown = car;
    shown.cond = -1;
    shown.botMax = 0;
    lot.pub = Engine::Json::Write(shown);
    return lot;
}

NewLot Priced(CargoBox& box, int64_t worth) {
    auto lot = Draw(worth, ofBox, 10'000);
    lot.kind = Boxes;
    box.start = box.current = lot.start;
    box.step = lot.step;
    box.buyNow = lot.buyNow;
    lot.secret = Engine::Json::Write(box);
    CargoBox shown = box;
    // Model 0 is a real entry in the table of cars, so -1 marks the hidden one.
    shown.model = -1;
    shown.year = shown.color = 0;
    lot.pub = Engine::Json::Write(shown);
    return lot;
}

}  // namespace Server
