// What premises are and cost. Nobody earns by buying, improving and selling to the state: whatever raises the
// appraisal costs more than the state pays for it.
#include <algorithm>
#include <cmath>

#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "server/Estate/Premises.h"

namespace Server {
namespace {

// Indexed by cls without a clamp in PriceOfNew, so cls has to stay from 0 to 3.
constexpr double classFactor[ClassCount] = {1, 1.3, 1.7, 2.2};
constexpr int32_t buildDays[SizeCount] = {12, 24, 48};
constexpr int32_t rentShare[] = {90, 100, 115};             // percent, by the terms: a longer one pays more
constexpr int32_t MostExtensions = 4;                       // each a quarter of the first area
constexpr int32_t RepairShare = 40, ImprovementShare = 90;  // percent of what is repaired or added
constexpr int32_t WearHalves = 200;  // premises worn by so many percent would be worth nothing

// A building's place is its type, by which the phones choose its icon. Rent pays it back in `payBack` game
// days.
NEstateType Type(int32_t id, const char* name, const char* desc, int32_t bonus, int64_t squareMetre,
                 std::vector<int32_t> areas, double payBack) {
    // The yield is the part of the appraisal that a day's rent brings: 3,200 days give 0.0003125.
    return {.id = id,
            .bonus = bonus,
            .name = name,
            .desc = desc,
            .areas = std::move(areas),
            .m2 = squareMetre,
            .yield = 1 / payBack};
}

int64_t Percent(int64_t money, int64_t percent) { return money * percent / 100; }

const NEstateType& TypeOf(const Premises& premises) { return Data::At(BuildingTypes(), premises.type); }

int64_t Added(const Premises& before, const Premises& after) {
    // Two equal premises give 0, which is how UpgradePrice says that there is nothing to do.
    return Percent(PriceOfNew(after) - PriceOfNew(before), ImprovementShare);
}

}  // namespace

const std::vector<NEstateType>& BuildingTypes() {
    // Rows in the table store the place in this list, so a new type belongs at the end; moving one
    // would turn existing buildings into others.
    static const std::vector<NEstateType> types = {
        Type(0, "Склад", "Стеллажи, ворота под фуры и охрана", 1, 25'000, {600, 1500, 4000}, 3200),
        Type(1, "Офисный центр", "Кабинеты, переговорные и парковка", 2, 60'000, {300, 900, 2500}, 3500),
        Type(2, "Торговое помещение", "Витрины на первой линии", 3, 110'000, {150, 400, 1200}, 3900),
        Type(3, "Производственный цех", "Кран-балка и своя подстанция", 2, 28'000, {800, 2000, 5000}, 3500),
        Type(4, "Автотехцентр", "Подъёмники, мойка и зона приёмки", 2, 55'000, {250, 600, 1500}, 3500),
        Type(5, "Гостиница", "Номера, ресторан и стойка приёма", 1, 75'000, {500, 1500, 4000}, 3000),
    };
    return types;
}

const std::vector<int32_t>& LeaseTerms() {
    // The places match those of rentShare: a new term needs its percentage there as well.
    static const std::vector<int32_t> terms = {10, 30, 90};
    return terms;
}

std::string ClassName(int32_t cls) {
    constexpr const char* names[ClassCount] = {"C", "B", "A", "A+"};
    return names[std::clamp(cls, 0, ClassCount - 1)];
}

int32_t AreaOf(const Premises& premises) {
    const int32_t first = Data::At(TypeOf(premises).areas, premises.size);
    // Multiplied before dividing, so that only the last step rounds down: 150 with one extension
    // is 150 + 37 = 187.
    return first + first * premises.extensions / 4;
}

int32_t BonusOf(const Premises& premises) { return TypeOf(premises).bonus + premises.cls; }
int32_t DaysToBuild(int32_t size) { return buildDays[std::clamp(size, 0, SizeCount - 1)]; }

int64_t PriceOfNew(const Premises& premises) {
    // A small warehouse of class B: 25,000 * 600 * 1.3 = 19,500,000, then times the coefficient of
    // its region. Wear plays no part here.
    const double price = static_cast<double>(TypeOf(premises).m2 * AreaOf(premises)) *
                         classFactor[premises.cls] *
                         static_cast<double>(Data::At(Data::PropCoef(), premises.region));
    return Data::RoundTo(std::llround(price), 10'000);
}

int64_t PriceToBuild(const Premises& premises) {
    return Percent(PriceOfNew(premises), 100 - NEstate::BuildingDiscount);
}

int64_t Appraisal(const Premises& premises, int64_t now) {
    // Wear counts by half: at 50 percent, 150 / 200 or three quarters of the new price remain.
    return PriceOfNew(premises) * (WearHalves - Wear(premises, now)) / WearHalves;
}

int64_t StatePrice(int64_t appraisal) { return Percent(appraisal, NEstate::StatePays); }

int64_t StateRent(const Premises& premises, int32_t term, int64_t now) {
    const double rent = static_cast<double>(Appraisal(premises, now)) * TypeOf(premises).yield;
    // An appraisal of 10,000,000 with a yield of 0.0003125 gives 3,125 a day for the middle term
    // and 2,812 for the shortest. `term` is used as an index unchecked, so callers pass a valid
    // row.
    return Percent(std::llround(rent), rentShare[term]);
}

Range SalePrices(const Premises& premises, int64_t now) {
    const int64_t value = Appraisal(premises, now);
    return {value / 2, value * 3};
}

Range Rents(const Premises& premises, int64_t now) {
    // Row 1 is the term paid at 100 percent, so the limits are the same whatever term the owner
    // offers.
    const int64_t usual = StateRent(premises, 1, now);
    // At least 1, because a rent of 0 means that nothing is offered.
    return {std::max<int64_t>(1, usual / 2), usual * 3};
}

int64_t UpgradePrice(const Premises& premises, int32_t upgrade, int64_t now) {
    // New for 20,000,000 and 10 percent worn: 2,000,000 of wear costs 800,000 to repair. Without
    // wear the price is 0.
    if (upgrade == NEstateReq::Repair)
        return Percent(PriceOfNew(premises) * Wear(premises, now) / 100, RepairShare);
    // The upgrade is tried on a copy. At the top class, at the last extension or for an unknown
    // upgrade the copy stays as it was and the price is 0.
    auto better = premises;
    if (upgrade == NEstateReq::Class && premises.cls < ClassCount - 1)
        better.cls++;
    else if (upgrade == NEstateReq::Area && premises.extensions < MostExtensions)
        better.extensions++;
    return Added(premises, better);
}

}  // namespace Server
