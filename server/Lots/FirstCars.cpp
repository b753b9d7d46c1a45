// First cars: phones put up lots at any price, and none while nobody plays. The server adds some of its own,
// so that a new player finds cars from the first moment on, and can win them with the money that he begins
// with.
#include <algorithm>

#include "Core/Art.h"
#include "Engine/Random.h"
#include "Game/Records.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "server/Lots/Lots.h"

namespace Server {
namespace {

constexpr int64_t FirstMoney = 40'000, DearestCar = 75'000;
constexpr int EnoughLots = 3;
constexpr int32_t ThisYear = 2026;

struct Built {
    int32_t model = 0, year = 0;
};

const std::vector<Built>& CheapCars() {
    static const auto cars = [] {
        std::vector<Built> cheap;
        for (int32_t i = 0; auto& model : Data::Cars()) {
            const bool usual = model.kind == CarModel::Ordinary && !model.Moto() && model.spawn > 0;
            for (int32_t year = model.y0; usual && year <= model.y1; year++)
                if (model.PriceFor(year) <= DearestCar) cheap.push_back({i, year});
            i++;
        }
        return cheap;
    }();
    return cars;
}

NSpawnReq FirstCar() {
    auto& chance = Engine::Random::Shared();
    const auto [model, year] = chance.Pick(CheapCars());
    Lot lot;
    lot.model = model;
    lot.year = year;
    lot.color = chance.Next(static_cast<int32_t>(Art::CarColorName.size()));
    lot.mileage = (ThisYear - year) * chance.Range(4000, 9000);
    lot.cond = chance.Range(25.0f, 90.0f);
    lot.note = chance.Pick(Data::SellerNotes());
    lot.sellerSeed = chance.Next(100'000);
    lot.sellerRating = static_cast<float>(chance.Range(26, 50)) / 10;
    lot.good = Data::Cars()[static_cast<size_t>(model)].PriceFor(year);
    lot.step = Data::NiceStep(lot.good);
    auto share = [&](float from, float to) {
        return Data::RoundTo(static_cast<int64_t>(chance.Range(from, to) * static_cast<float>(lot.good)),
                             lot.step);
    };
    lot.startPrice = lot.current = share(0.22f, 0.33f);
    lot.buyNow = share(0.97f, 1.1f);

    NSpawnReq r{.kind = Cars, .region = lot.region};  // everybody finds it at home
    r.secret = Engine::Json::Write(lot);
    r.start = lot.startPrice;
    r.step = lot.step;
    r.buyNow = lot.buyNow;
    r.botMax = std::min(share(0.42f, 0.78f), FirstMoney - 2 * lot.step);
    r.duration = chance.Range(260, 420);
    return r;
}

}  // namespace

void KeepFirstCars(Call& call) {
    auto running = call.db.Find(
        "SELECT count(*) FROM lots WHERE kind = ? AND owner = 0 AND finished = 0 AND "
        "max(botMax, current) + step <= ?",
        Cars, FirstMoney);
    for (int64_t count = running.Number(0); count < EnoughLots; count++) AddLot(call, FirstCar());
}

}  // namespace Server
