/*
 * Sells a car its taxi licence and the wrap in a taxi colour. Both hang on the car's present
 * value: the value sets the class, the class sets the colour, and the two prices are shares of the
 * value. A car of the wrong colour has to be wrapped before it can be licensed. The licence keeps
 * the class of the moment it was issued, while the colour checks work the class out anew.
 */
#include "Game/Transport/TaxiLicense.h"

#include <algorithm>
#include <array>

#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CarState.h"
#include "Game/Company/Forms.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/TaxiPark.h"

namespace Game {
namespace {

constexpr int32_t BusinessClass = 3;  // from here on taxis are black or white
constexpr int64_t MostFee = 300'000, LeastLicense = 30'000, LeastWrap = 40'000;
constexpr const char* NoMoney = "Недостаточно средств";

// Rounds first and clamps last, so the limits hold exactly. A licence for a car worth 2,000,000
// costs 40,000; for one worth 1,000,000 the 20,000 are raised to 30,000; from 15,000,000 on the
// fee stays at 300,000.
int64_t Fee(int64_t share, int64_t least) { return std::clamp(Data::RoundTo(share, 1000), least, MostFee); }

void License(Car& car) {
    car.taxiLic = true;
    car.taxiLicClass = TaxiClassOf(car);
    car.taxiLicAt = Now();
}

}  // namespace

int32_t TaxiClassOf(const Car& car) {
    constexpr std::array<int64_t, 4> from{1'200'000, 2'500'000, 4'500'000,
                                          9'000'000};  // of all but the lowest
    // The class is the number of thresholds that the value has reached: 1,199,999 gives 0, exactly
    // 1,200,000 gives 1, and 9,000,000 or more gives 4.
    return static_cast<int32_t>(std::ranges::upper_bound(from, Value(car)) - from.begin());
}

bool TaxiColorFits(int32_t taxiClass, int32_t color) {
    return taxiClass < BusinessClass ? color == Yellow : color == TaxiWhite || color == TaxiBlack;
}

bool TaxiColorOk(const Car& car) { return TaxiColorFits(TaxiClassOf(car), car.color); }

std::string TaxiColorNeed(int32_t taxiClass) {
    return taxiClass < BusinessClass ? "жёлтой" : "чёрной или белой";
}

// The zero must bypass Fee, which would raise it to LeastLicense.
int64_t TaxiLicensePrice(const Car& car) { return Vip() ? 0 : Fee(Value(car) * 2 / 100, LeastLicense); }

Refusal TaxiLicenseCheck(const Car& car) {
    if (!Has(S->cars, car)) return NoCar;
    if (Offered(car)) return OfferedWhy;
    if (!Passenger(car)) return "Лицензию такси дают только на легковые машины";
    if (S->bizForm < SoleTrader) return BizNeed(SoleTrader);
    if (car.taxiLic) return "Лицензия уже есть";
    if (car.year < OldestTaxi) return "Такси — машины от 2010 года";
    if (!car.registered) return "Сначала поставьте машину на учёт (Zezodezi)";
    if (!OsagoOk(car)) return "Нужен действующий полис ОСАГО";
    if (const int32_t cls = TaxiClassOf(car); !TaxiColorFits(cls, car.color))
        return "Класс «" + Data::At(TaxiClasses(), cls) + "»: машина должна быть " + TaxiColorNeed(cls) +
               " — сначала оклейка";
    return {};
}

Refusal BuyTaxiLicense(Car& car) {
    if (auto why = TaxiLicenseCheck(car); !why.empty()) return why;
    if (!Pay(TaxiLicensePrice(car), "Госуслуги: лицензия такси · " + M(car).name)) return NoMoney;
    License(car);
    Notify(AppId::Taxi, "Лицензия такси выдана",
           CarName(car) + " внесена в реестр легковых такси, класс «" +
               Data::At(TaxiClasses(), car.taxiLicClass) + "». Можно выпускать на линию.");
    MarkChanged();
    return {};
}

int64_t TaxiWrapPrice(const Car& car) { return Fee(Value(car) * 15 / 1000, LeastWrap); }

Refusal TaxiWrap(Car& car, int32_t color) {
    if (!Has(S->cars, car)) return NoCar;
    if (auto why = BusyWhy(car); !why.empty()) return why;
    if (color != TaxiWhite && color != TaxiBlack && color != Yellow) return "Такой оклейки нет";
    if (color == car.color) return "Машина уже такого цвета";
    if (!Pay(TaxiWrapPrice(car), "СТО: оклейка под такси · " + M(car).name)) return NoMoney;
    car.color = color;
    MarkChanged();
    return {};
}

// Licenses without payment and without TaxiLicenseCheck, so colour, papers and age don't matter
// here. Cars that have a licence already keep their class and date, even if this runs again.
void TaxiLicenses164() {
    S->taxiLic164 = true;
    for (auto& car : S->cars)
        if (car->state == CarState::Taxi && !car->taxiLic) License(*car);
    MarkChanged();
}

}  // namespace Game
