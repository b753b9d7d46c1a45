// First cars: phones put up lots at any price, and none while nobody plays. The server adds some of its own,
// so that a new player finds cars from the first moment on, and can win them with the money that he begins
// with.
#include <algorithm>

#include "Core/Art.h"
#include "Engine/Random.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Lots.h"
#include "server/Lots/Lots.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

constexpr int64_t FirstMoney = 40'000, DearestCar = 75'000;
constexpr int EnoughLots = 3;

struct Built {
    int32_t model = 0, year = 0;
};

std::vector<Built> CarsUpTo(int64_t price) {
    std::vector<Built> cheap;
    for (int32_t i = 0; auto& model : Data::Cars()) {
        const bool usual = model.kind == CarModel::Ordinary && !model.Moto() && model.spawn > 0;
        for (int32_t year = model.y0; usual && year <= model.y1; year++)
            if (model.PriceFor(year) <= price) cheap.push_back({i, year});
        i++;
    }
    return cheap;
}

Lot Drawn(const std::vector<Built>& from) {
    auto& chance = Engine::Random::Shared();
    const auto [model, year] = chance.Pick(from);
    Lot car;
    car.model = model;
    car.year = year;
    car.color = chance.Next(static_cast<int32_t>(Art::CarColorName.size()));
    car.mileage = (Data::ThisYear - year) * chance.Range(4000, 9000);
    car.cond = chance.Range(25.0f, 90.0f);
    car.note = chance.Pick(Data::SellerNotes());
    car.sellerSeed = chance.Next(100'000);
    car.sellerRating = static_cast<float>(chance.Range(26, 50)) / 10;
    return car;
}

NewLot FirstCar(const std::vector<Built>& from) {
    auto car = Drawn(from);  // in no region: everybody finds it at home
    auto lot = Priced(car, Data::Cars()[static_cast<size_t>(car.model)].PriceFor(car.year));
    lot.botMax = std::min(lot.botMax, FirstMoney - 2 * lot.step);
    lot.duration = Engine::Random::Shared().Range(260, 420);
    return lot;
}

}  // namespace

NewLot LessonCar(Call& call, int64_t purse) {
    static const auto cheap = CarsUpTo(Game::TutorCap);
    auto car = Drawn(cheap);
    car.region = Card(call, call.me).region;
    car.note = "Лот для вашего обучения — его видите только вы";
    car.tutor = true;
    return Priced(car, Game::GoodPrice(car.model, car.year, car.region), purse);
}

void KeepFirstCars(Call& call) {
    auto running = call.db.Find(
        "SELECT count(*) FROM lots WHERE kind = ? AND owner = 0 AND finished = 0 AND "
        "max(botMax, current) + step <= ?",
        Cars, FirstMoney);
    for (int64_t count = running.Number(0); count < EnoughLots; count++) {
        static const auto cheap = CarsUpTo(DearestCar);
        auto wanted = cheap;
        const auto enough = ModelsWithEnough(call);
        std::erase_if(wanted, [&](auto& car) { return std::ranges::count(enough, car.model) > 0; });
        if (!wanted.empty()) AddLot(call, FirstCar(wanted));
    }
}

}  // namespace Server
