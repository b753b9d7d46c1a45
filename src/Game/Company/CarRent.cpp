/*
 * Lets the player's cars to made-up renters and settles each rent when it is over. GenRenters
 * draws the offers, and StartRent copies the chosen one into the car, which then carries the
 * renter, the price and the times by itself. FinishRent works out the full price from those fields
 * and passes it to Settle, which draws one of four endings. Each ending changes the car and the
 * money and returns the words for the owner's note.
 */
#include "Game/Company/CarRent.h"

#include <algorithm>
#include <cmath>

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

using Engine::Strings::Format;

constexpr int32_t Offers = 4;
constexpr float LeastCond = 30;  // to be let at all
constexpr int64_t TowFee = 5000;

const Data::Texts& Wishes(bool reliable) {
    static const Data::Texts good = {"Нужна на неделю для работы", "Семейная поездка на дачу",
                                     "Аккуратный водитель, стаж 12 лет", "Командировка", "Свадьба друга"};
    static const Data::Texts bad = {"Срочно надо, братан",         "Покатать девушку",
                                    "Документы потом привезу",     "Только что получил права",
                                    "Нужна на ночь, без вопросов", "Буду в Дагестан гонять"};
    return reliable ? good : bad;
}

std::string PersonName() {
    // One renter in four is a woman; the surnames are stored in the masculine form and get their
    // ending here.
    if (R.Sample() < 0.25) return Pick(Data::FemaleFirst()) + " " + Pick(Data::LastNames()) + "а";
    return Pick(Data::MaleFirst()) + " " + Pick(Data::LastNames());
}

// Every list has somebody to trust and somebody to fear.
float RatingOf(int32_t place) {
    // The first place draws from 4.3 to 5 and the second from 1 to 2.6; only the others use the
    // whole range.
    if (place == 0) return RollRating(4.3f, 5);
    return place == 1 ? RollRating(1, 2.6f) : RollRating(1, 5);
}

int64_t PerMinute(const Car& car, float rating) {
    // Runs from 1 for a rating of 5 to 1.56 for a rating of 1, so the riskier renter offers more.
    const double greed = (5 - static_cast<double>(rating)) * 0.14 + 1;
    // A car worth 900,000 brings 2000 a minute from a renter rated 5, before the region's factor.
    // The result is rounded to tens and is at least 100.
    const double price = static_cast<double>(Value(car)) * 0.004 * 5 / 9 * greed *
                         static_cast<double>(RegionMult(CarRegion(car)));
    return std::max<int64_t>(100, Data::RoundTo(static_cast<int64_t>(price), 10));
}

// Condition does not fall below 2, however many rents end badly.
void Damage(Car& car, float percent) { car.cond = std::max(2.0f, car.cond - percent); }

// It counts when the rent ended: the phone may have been off since.
bool Insured(const Car& car) { return car.kaskoUntil > car.busyUntil; }

// The full insurance pays its share of a loss; returns what reached the owner.
int64_t Kasko(const Car& car, int64_t loss, const std::string& title) {
    const MoneyFor ref(car);
    // Four fifths of the loss, so the owner bears the rest even with insurance.
    return Earn(static_cast<int64_t>(0.8 * static_cast<double>(loss)), title);
}

// How a rent ended: title and text of the note to the owner
struct Outcome {
    std::string title, text;
};

// Half of the rent is paid. The value is taken before the damage, as the insurance covers the
// difference: a drop from 1,000,000 to 700,000 gives a claim of 240,000.
Outcome Crash(Car& car, int64_t gross) {
    const int64_t before = Value(car);
    const float damage = U(20, 45);
    Damage(car, damage);
    const int64_t paid = Earn(gross / 2, "Аренда (частично): " + CarName(car));
    auto text = Format("{0} разбил {1}! Состояние −{2}%. Получено только {3}.",
                       {car.renter, CarName(car), std::to_string(std::lrint(damage)), Fmt::Rub(paid)});
    if (Insured(car))
        text += " КАСКО возместило " + Fmt::Rub(Kasko(car, before - Value(car), "КАСКО: возмещение ущерба")) +
                ".";
    return {"ДТП с арендованной машиной", text};
}

Outcome Theft(const Car& car) {
    // Value, insurance and plate are settled before the car leaves the garage. No rent is paid at
    // all.
    const int64_t value = Value(car);
    const bool insured = Insured(car);
    const auto plate = KeepPlate(car);
    RemoveCar(car);
    auto text = car.renter + " (рейтинг " + Fmt::Rating(car.renterRating) + ") угнал " + CarName(car) +
                ". Машина в розыске.";
    text += insured ? " КАСКО выплатило " + Fmt::Rub(Kasko(car, value, "КАСКО: угон")) + "."
                    : " КАСКО не было — убыток полностью ваш.";
    return {"Угон!", text + plate};
}

Outcome Escape(Car& car) {
    Damage(car, 15);
    // The fee may fail to be debited; the note then leaves it out.
    const bool towed = AutoDebit(TowFee, "Штрафстоянка: " + CarName(car));
    return {"Арендатор скрылся", car.renter +
                                     " скрылся, не заплатив. Машину нашли на штрафстоянке (−15% состояния" +
                                     (towed ? ", эвакуация " + Fmt::Rub(TowFee) : "") + ")."};
}

Outcome Return(Car& car, int64_t gross) {
    const auto minutes = static_cast<float>((car.busyUntil - car.rentStart) / 60);
    // The most wear per minute in percent: 0.8 for a rating of 5, 2.2 for a rating of 1. It caps
    // what WearFor gives, so five minutes with the best renter cost at most 4%.
    const float careless = (5 - car.renterRating) * 0.35f + 0.8f;
    const float wear = std::min(WearFor(car, gross, 0.45f), minutes * careless);
    Damage(car, wear);
    const int64_t net = BizEarn(gross, "Аренда: " + CarName(car), Revenue::Rent);
    AddPassiveXp(8);
    return {"Аренда завершена", Format("{0} вернул {1}. +{2}, износ −{3}%",
                                       {car.renter, CarName(car), Fmt::Rub(net), Fmt::UpTo(wear, 1)})};
}

// Of the rents that go wrong, half are crashes, a quarter thefts and a quarter escapes. A gold car
// is not stolen: its share of thefts turns into escapes.
Outcome Settle(Car& car, int64_t gross) {
    if (R.Sample() >= RentRisk(car.renterRating)) return Return(car, gross);
    const double kind = R.Sample();
    if (kind < 0.5) return Crash(car, gross);
    return kind < 0.75 && !car.gold ? Theft(car) : Escape(car);
}

}  // namespace

// An empty text means that the car may be let.
Refusal RentCheck(const Car& car) {
    if (!Has(S->cars, car)) return NoCar;
    if (M(car).kind != CarModel::Ordinary || M(car).Moto()) return "В аренду сдаются только легковые машины";
    if (S->bizForm < SelfEmployed) return BizNeed(SelfEmployed);
    if (Busy(car)) return "Машина занята";
    if (auto why = UseCheck(car); !why.empty()) return why;
    return car.cond < LeastCond ? "Слишком плохое состояние (от 30%)" : "";
}

std::vector<Renter> GenRenters(const Car& car) {
    std::vector<Renter> renters;
    for (int32_t i = 0; i < Offers; ++i) {
        Renter renter;
        // The rating is drawn first, because the price and the wish depend on it.
        renter.rating = RatingOf(i);
        renter.name = PersonName();
        renter.perMin = PerMinute(car, renter.rating);
        renter.ava = 100 + R.Next(64);
        renter.minutes = R.Range(3, 9);
        renter.note = Pick(Wishes(renter.rating >= 3.5f));
        renter.seed = R.Next(100'000);
        renter.trips = R.Range(2, 140);
        renters.push_back(std::move(renter));
    }
    // Sorting also moves the sure good and the sure bad offer away from their fixed places.
    std::ranges::stable_sort(renters, std::greater(), &Renter::rating);
    return renters;
}

// The risk grows with the square of the missing stars: none at 5, about 0.07 at 3 and 0.275 at 1.
float RentRisk(float rating) {
    const float k = (5 - rating) * 0.25f;
    return std::clamp(k * k * 0.275f, 0.0f, 1.0f);
}

Refusal StartRent(Car& car, const Renter& renter) {
    // Checked again here, as the car may have changed since the offers were made.
    if (auto why = RentCheck(car); !why.empty()) return why;
    car.state = CarState::Rent;
    car.renter = renter.name;
    car.renterRating = renter.rating;
    car.renterAva = renter.ava;
    car.rentPerMin = renter.perMin;
    car.rentStart = Now();
    car.busyWhat = "Аренда";
    // Counted from rentStart, so FinishRent charges the agreed minutes however late it runs.
    car.busyUntil = car.rentStart + renter.minutes * 60;
    MarkChanged();
    return {};
}

void FinishRent(Car& car) {
    const double seconds = std::max(0.0, car.busyUntil - car.rentStart);
    // 2000 a minute for five minutes gives 10,000. This is the full price; the endings decide how
    // much of it is paid.
    const auto gross = static_cast<int64_t>(static_cast<double>(car.rentPerMin) * seconds / 60);
    // Has to come before Settle, since a theft takes the car out of the garage.
    car.state = CarState::Idle;
    const auto [title, text] = Settle(car, gross);
    Notify(AppId::Garage, title, text);
    MarkChanged();
}

}  // namespace Game
