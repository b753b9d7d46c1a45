/*
 * Grants coloured plates and takes them back when the owner has lost the right to them. The
 * changes here go through SetPlateKind, which stores the colour together with a key of the plate.
 * BuyYellow sells the taxi colour, FixSpecial and FixYellow turn plates plain again and tell the
 * player, and YellowTick repeats the taxi check as time passes.
 */
#include "Game/Plates/SpecialPlates.h"

#include <algorithm>
#include <array>

#include "Game/Cars/CarFacts.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"

namespace Game {
namespace {

constexpr int32_t TaxiPark = 2;   // PropType::effect
constexpr double LookEvery = 10;  // seconds

// How many cars lost their colour
template <class Test>
int32_t TakeKinds(Test test) {
    int32_t count = 0;
    for (auto& car : S->cars)
        if (test(*car)) {
            SetPlateKind(*car, PlainPlate);
            count++;
        }
    return count;
}

bool IsTaxiPark(const std::shared_ptr<Prop>& prop) {
    return Data::Has(Data::Props(), prop->type) && Data::At(Data::Props(), prop->type).effect == TaxiPark;
}

}  // namespace

const std::string& PlateKindName(int32_t kind) {
    static const std::array<std::string, 5> names{"обычный", "МВД", "Армии", "ФСБ", "такси"};
    return Data::At(names, kind);
}

// Relies on the order of PlateKind: the services are 1 to 3, so TaxiPlate, 4, falls outside.
bool SvcKind(int32_t kind) { return kind >= PolicePlate && kind <= SecurityPlate; }

std::shared_ptr<Car> CarOfService() {
    const auto car = std::ranges::find_if(S->cars, [](auto& car) { return SvcKind(PlateKindOf(*car)); });
    return car == S->cars.end() ? nullptr : *car;
}

bool AnyTaxiPark() { return std::ranges::any_of(S->props, IsTaxiPark); }

// Ask while the park is still in S->props: the count of 1 is the sold park itself.
bool YellowGoesWith(const std::shared_ptr<Prop>& sold) {
    return YellowPlates() > 0 && IsTaxiPark(sold) && std::ranges::count_if(S->props, IsTaxiPark) == 1;
}

int32_t YellowPlates() {
    return static_cast<int32_t>(
        std::ranges::count_if(S->cars, [](auto& car) { return PlateKindOf(*car) == TaxiPlate; }));
}

void SetPlateKind(Car& car, int32_t kind) {
    car.plateKind = kind;
    // The key is taken from the number and region of this moment, so a new plate must be on the
    // car before its kind is set.
    car.plateKey = kind == PlainPlate ? "" : Plates::Key(car.plateNum, car.plateReg);
    MarkChanged();
}

Refusal BuyYellow(Car& car) {
    if (YellowPlates() >= YellowMax) return "Не больше " + std::to_string(YellowMax) + " жёлтых номеров";
    if (!Has(S->cars, car) || !car.registered || car.plateNum.empty())
        return "Машины с этим номером уже нет в гараже";
    // Paying comes after the other checks, so a refusal costs nothing.
    if (!Pay(YellowFee, "Госпошлина: жёлтый номер такси · " + M(car).name)) return "Недостаточно средств";
    SetPlateKind(car, TaxiPlate);
    return {};
}

void FixSpecial(int32_t entitled) {
    // With ArmyPlate as `entitled`, police plates turn plain and army ones stay; with 0 no service
    // plate stays.
    const auto lost = TakeKinds([=](const Car& car) {
        const int32_t kind = PlateKindOf(car);
        return SvcKind(kind) && kind != entitled;
    });
    if (lost > 0)
        Notify(AppId::Gos, "Служебный номер сдан",
               entitled ? "Номер другой службы: оформите новый в «Госслуге»"
                        : "Вы больше не на должности, где он положен — номер снова обычный");
    FixYellow();
}

void FixYellow() {
    const auto yellow = [](const Car& car) { return car.plateKind == TaxiPlate; };
    if (!std::ranges::any_of(S->cars, [=](auto& car) { return yellow(*car); }) || AnyTaxiPark()) return;
    TakeKinds(yellow);
    Notify(AppId::Gos, "Жёлтые номера сданы", "Без своего таксопарка жёлтые номера не положены");
}

void YellowTick(double now) {
    static double lookedAt = 0;
    // After a look at 100, a call at 105 returns and one at 110 looks again. A clock that went
    // back looks at once.
    if (now - lookedAt < LookEvery && now >= lookedAt) return;
    lookedAt = now;
    FixYellow();
}

}  // namespace Game
