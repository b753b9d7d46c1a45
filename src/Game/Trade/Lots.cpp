/*
 * Generates auction lots: a model drawn by weight, a car of that model, then the prices around it.
 * GenLot leads: PickModel needs the region, DrawCar needs the model, and the prices need year and
 * title, so the steps build on each other. DrawCar takes its generator from outside and can thus
 * repeat a car from a seed, while PickModel, GenDefects and the rest of GenLot use the common R.
 * All price shares are taken from lot.good, which PerfectPrice supplies.
 */
#include "Game/Trade/Lots.h"

#include <algorithm>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

// How much more often a model comes up where people like its kind.
float Taste(const CarModel& model, int32_t bias) {
    // The result multiplies the model's spawn weight; 1 leaves it as it is.
    switch (bias) {
        case 1:
            return model.origin == CarModel::Russia ? 1.6f : 1;
        case 2:
            return model.origin == CarModel::Japan ? 2.4f : 1;
        case 3:
            return model.origin == CarModel::Europe ? 1.6f : 1;
        case 4:
            return model.cls >= CarModel::Business ? 1.8f : 1;
        default:
            return 1;
    }
}

// The second roll applies to the remaining 91 percent, so about 12 percent of all are duplicates
// and 79 genuine.
int32_t RollTitle(Engine::Random& chance) {
    if (chance.Sample() < 0.09) return Car::NoTitle;
    return chance.Sample() < 0.13 ? Car::Duplicate : Car::Genuine;
}

// Five years at 15,000 km plus 3,000 make 78,000; three cars in ten show only 45 to 70 percent of
// that.
int32_t RollMileage(int32_t year, Engine::Random& chance) {
    const int32_t aYear = chance.Range(9000, 24000);
    int32_t km = chance.Range(0, 6000) + aYear * (Data::ThisYear - year);
    if (chance.Sample() < 0.3) km = static_cast<int32_t>(static_cast<float>(km) * chance.Range(0.45f, 0.7f));
    return std::max(1200, km);
}

float CondRoll(Engine::Random& chance) {
    struct Band {
        double below;
        float from, to;
    };
    // The limits add up: a roll of 0.5 passes 0.18 and 0.43 and lands in the band from 40. The
    // last limit of 2 lies above any roll, so a band is found and the pointer below is valid.
    static constexpr Band bands[] = {{0.18, 3, 19.9f},  {0.43, 20, 39.9f}, {0.68, 40, 59.9f},
                                     {0.86, 60, 79.9f}, {0.96, 80, 94.9f}, {2, 95, 100}};
    const double roll = chance.Sample();
    auto band = std::ranges::find_if(bands, [&](auto& band) { return roll < band.below; });
    return chance.Range(band->from, band->to);
}

// A clue to the car, and to its title
std::string SellerNote(float cond, int32_t pts, Engine::Random& chance) {
    static const Texts wreck = {"Под восстановление", "Требует вложений", "Битая, на ходу",
                                "Есть нюансы, всё расскажу", "Не заводится, но завести можно"};
    static const Texts gem = {"Один хозяин", "Пробег родной", "Как новая", "Гаражное хранение"};
    static const Texts noTitle = {"Без ПТС, документы утеряны", "ПТС нет, продаю как есть",
                                  "Без документов — дешевле"};
    std::string note;
    if (cond < 30 && chance.Sample() < 0.5)
        note = chance.Pick(wreck);
    else if (cond > 85 && chance.Sample() < 0.4)
        note = chance.Pick(gem);
    else
        note = chance.Pick(Data::SellerNotes());
    // A duplicate is added to the note, while a missing title replaces it, so that the buyer is
    // told of it in either case.
    if (pts == Car::Duplicate) return note + " · ПТС дубликат";
    return pts == Car::NoTitle ? chance.Pick(noTitle) : note;
}

// A chance share of the fair price, on the lot's bid step.
int64_t Share(const Lot& lot, float from, float to) {
    // lot.good and lot.step must be set before this is called.
    return Data::RoundTo(static_cast<int64_t>(U(from, to) * static_cast<float>(lot.good)), lot.step);
}

}  // namespace

int32_t PickModel(bool cheap, int32_t region, int64_t cap) {
    const auto& models = Data::Cars();
    const int32_t bias = RegionOf(region).bias;
    auto weight = [&](const CarModel& model) {
        return cheap && model.p0 > cap ? 0.0 : static_cast<double>(model.spawn * Taste(model, bias));
    };
    double total = 0;
    for (auto& model : models) total += weight(model);
    // Walks the models, taking off weights until the roll is used up. With weights 2, 1, 1 and a
    // roll of 2.4 the second is taken. Models above the cap weigh 0 and are passed over even if
    // the roll is 0; if nothing can be chosen, the first model is returned.
    double rest = R.Sample() * total;
    for (size_t i = 0; i < models.size(); i++) {
        const double w = weight(models[i]);
        rest -= w;
        if (w > 0 && rest <= 0) return static_cast<int32_t>(i);
    }
    return 0;
}

// A condition of 35 gives two serious and two minor defects, 55 one of each, 70 a single minor
// one. The serious come first, one to a line.
std::string GenDefects(float cond) {
    const size_t serious = cond < 20 ? 3 : cond < 40 ? 2 : cond < 60 ? 1 : 0;
    const size_t minor = cond < 50 ? 2 : cond < 80 ? 1 : 0;
    if (serious + minor == 0) return cond >= 95 ? "Идеал, муха не сидела" : "Без существенных замечаний";
    auto defects = R.Shuffled(Data::DefectsBad());
    const auto small = R.Shuffled(Data::DefectsMid());
    defects.resize(serious);
    defects.insert(defects.end(), small.begin(), small.begin() + static_cast<ptrdiff_t>(minor));
    return Engine::Strings::Join(defects, "\n");
}

// The order of the draws is part of the result: with a seeded generator, moving or adding one
// changes everything behind it.
void DrawCar(Lot& lot, bool cheap, Engine::Random& chance) {
    const auto& model = Data::Cars()[static_cast<size_t>(lot.model)];
    // A cheap lot comes from the model's first nine years.
    const int32_t lastYear = cheap ? std::min(model.y1, model.y0 + 8) : model.y1;
    lot.year = chance.Range(model.y0, lastYear + 1);
    lot.pts = model.kind != CarModel::Ordinary ? Car::Genuine : RollTitle(chance);
    lot.cond = CondRoll(chance);
    lot.mileage = RollMileage(lot.year, chance);
    lot.note = SellerNote(lot.cond, lot.pts, chance);
    lot.sellerSeed = chance.Next(100'000);
    lot.sellerRating = static_cast<float>(chance.Range(260, 501)) / 100;
}

// Condition and mileage are not in it; only the title lowers or keeps the price.
int64_t PerfectPrice(const Lot& lot) {
    return static_cast<int64_t>(static_cast<double>(GoodPrice(lot.model, lot.year, lot.region)) *
                                PtsK(lot.pts));
}

// The remainder keeps the index within the list, and a negative seed counts as 0.
const std::string& SellerOf(const Lot& lot) {
    const auto& names = Data::BotBidders();
    return names[static_cast<size_t>(std::max(0, lot.sellerSeed)) % names.size()];
}

std::shared_ptr<Lot> GenLot(double now, double duration, bool cheap, bool tutor) {
    auto lot = std::make_shared<Lot>();
    lot->region = cheap ? S->region : LotRegion();
    lot->model = PickModel(cheap, lot->region, tutor ? TutorCap : CheapCap);
    DrawCar(*lot, cheap, R);
    // The note is drawn anew as well, because the old one spoke of the title that has just been
    // replaced.
    if (tutor && lot->pts != Car::Genuine) {
        lot->pts = Car::Genuine;
        lot->note = SellerNote(lot->cond, lot->pts, R);
    }
    lot->good = PerfectPrice(*lot);
    lot->step = Data::NiceStep(lot->good);
    lot->id = NextId();
    lot->color = R.Next(static_cast<int32_t>(Art::CarColorName.size()));
    lot->startPrice = Share(*lot, 0.22f, 0.33f);
    // What bots go up to, 42 to 78 percent of good, lies above the starting price and below
    // buyNow.
    lot->botMax = static_cast<int64_t>(U(0.42f, 0.78f) * static_cast<float>(lot->good));
    lot->buyNow = Share(*lot, 0.97f, 1.1f);
    lot->endTime = now + duration;
    lot->nextBotBid = now + U(8, 25);
    lot->nextComment = now + U(6, 20);
    if (tutor) {
        lot->startPrice = Share(*lot, 0.16f, 0.22f);
        lot->tutor = true;
        lot->note = "Лот для вашего обучения — его видите только вы";
    }
    // Comes last, since a tutorial lot has had its starting price lowered just above.
    lot->current = lot->startPrice;
    return lot;
}

}  // namespace Game
