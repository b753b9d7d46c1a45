// Cars in other regions: where they stand, and the carriers that take them where they are worth more.
#include <algorithm>
#include <cmath>
#include <set>

#include "Apps/Garage/GarageApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Map/Country.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Selling.h"
#include "Game/Transport/TaxiPark.h"
#include "Game/Transport/Transit.h"
#include "Game/Transport/Travel.h"
#include "UI/Map/RussiaMap.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

constexpr Color Violet = U::Hex("#A78BFA"), TaxiYellow = U::Hex("#FCE000");

std::string Way(const Car& car) {
    return Game::RegionOf(car.jobFrom).city + " → " + Game::RegionOf(car.jobTo).city;
}

// The map calls these functions later, so they hold copies of the region numbers and times, and
// `info` holds the car itself. A later change of the car's job doesn't bend a route already drawn.
MapRoute Carrier(const std::shared_ptr<Car>& car) {
    return {
        .color = Violet,
        .label = Game::M(*car).name,
        .icon = Game::Drives(*car) ? Ic::Car : Ic::Truck,
        .id = car->id,
        .key = [id = car->id] { return int64_t{id}; },
        .path = [from = car->jobFrom, to = car->jobTo](
                    int64_t) { return MapView::Arc(MapView::RegionPos(from), MapView::RegionPos(to), 18); },
        .progress =
            [from = car->jobStart, until = car->busyUntil] {
                // The share of the trip that is done: start 1000, end 1600 and now 1150 give 0.25.
                // The divisor is at least 1, so a trip without length doesn't divide by zero.
                return static_cast<float>((Game::Now() - from) / std::max(1.0, until - from));
            },
        .info =
            [car, until = car->busyUntil, way = Way(*car)] {
                return Game::CarName(*car) + " · " + way +
                       (Game::Drives(*car) ? "\nвы за рулём" : "\nавтовоз") + " · ещё " +
                       Game::TimeLeft(until);
            }};
}

// The list holds the player's own car objects, not copies, in the order of GameState::cars.
List<Car> OnTheWay() {
    List<Car> cars;
    for (auto& car : Game::S->cars)
        if (car->state == CarState::Transit) cars.push_back(car);
    return cars;
}

void RegionCard(Ui& ui, int32_t region) {
    const auto& row = Game::RegionOf(region);
    const bool home = region == Game::S->region;
    // Counts ordinary cars that stand here. Commercial vehicles are left out, and so are cars in
    // transit, which are listed in their own section.
    const auto cars = std::ranges::count_if(Game::S->cars, [&](auto& car) {
        return Game::M(*car).kind == CarModel::Ordinary && car->state != CarState::Transit &&
               Game::CarRegion(*car) == region;
    });
    auto card = ui.In(ui.Card(14, 6));
    auto head = card.In(card.Row(-1, 12));
    head.IconBadge(home ? Ic::Home : Ic::Pin, GarageApp::Amber, 38);
    // The factor is written with two digits and a decimal comma: 1.1 becomes "1,10".
    head.TwoLine(row.city,
                 row.name + " · цены ×" +
                     Strings::Replace(Strings::Fixed(static_cast<double>(row.coef), 2), ".", ",") +
                     " · машин: " + std::to_string(cars),
                 15);
    const bool park = Game::HasTaxiPark(region);
    const bool showroom = Game::HasShowroom(region);
    // Leaves before the row of chips is made, so a plain region gets no empty row.
    if (!home && !showroom && !park) return;
    auto chips = card.In(card.Flow());
    if (home) chips.Chip("Домашний регион", GarageApp::Amber);
    if (showroom) chips.Chip("Автосалон", GarageApp::Green);
    if (park) chips.Chip("Таксопарк", TaxiYellow);
}

// Cities that are not open to him, but where a car of his stands: it can be called home from there.
std::vector<int32_t> OnlyCarsIn(const std::vector<int32_t>& open) {
    // The set drops repeats, so a city with three cars gets one card, and puts the regions in
    // ascending order. Cars in transit stand nowhere and don't count.
    std::set<int32_t> cities;
    for (auto& car : Game::S->cars)
        if (car->state != CarState::Transit) cities.insert(Game::CarRegion(*car));
    for (int32_t region : open) cities.erase(region);
    return {cities.begin(), cities.end()};
}

void TargetCard(Ui& ui, const std::shared_ptr<Car>& car, int32_t to) {
    const int32_t from = Game::CarRegion(*car);
    const int64_t cost = Game::TransitCost(*car, to);
    // The sale in the other region is worked out on a copy. The carrier's fee is added to
    // `invested` there, as it would be part of the money put into the car after the trip.
    Car moved = *car;  // its upgrades cost the same everywhere
    moved.region = to;
    moved.invested += cost;
    // The fee comes off the difference: 1 150 000 there, 1 000 000 here and a fee of 40 000 leave
    // a gain of 110 000. It can be negative, and a gain of 0 is shown in red too.
    const int64_t there = Game::Brings(moved), gain = there - Game::Brings(*car) - cost;
    auto card = ui.In(ui.Card(14, 6));
    auto head = card.In(card.Row(-1, 12));
    head.IconBadge(Ic::Truck, Violet, 38);
    head.TwoLine(Game::RegionOf(to).city,
                 Fmt::Km(static_cast<int32_t>(std::nearbyint(Data::Km(from, to)))) + " · " +
                     Fmt::Timer(Game::TransitSeconds(*car, to)) + " в пути · " + Fmt::Rub(cost),
                 14);
    card.KV("Цена там", Fmt::Rub(there));
    card.KV("Выгода после перегона", Fmt::RubSigned(gain), gain > 0 ? GarageApp::Green : GarageApp::Red);
    card.Button("Отправить автовозом",
                [close = ui.Close, car, to] {
                    // The sheet closes whatever StartTransit answers; Res then gets its reason for
                    // a refusal, or the success text if that is empty.
                    close();
                    Phone::I->Res(Game::StartTransit(*car, to), "Машина погружена на автовоз");
                },
                {.icon = Ic::Truck, .h = 42});
}

}  // namespace

void GarageApp::RegionsTab(Ui& ui) {
    // Taken once, so the map and the list below show the same trips.
    const auto cars = OnTheWay();
    const auto regions = Game::UnlockedRegions();
    std::vector<MapRoute> carriers;
    for (auto& car : cars) carriers.push_back(Carrier(car));
    // `carriers` is moved into the map and must not be used after this; `regions` is copied, as
    // the cards below need it.
    RussiaMap::Create(ui,
                      {.height = 230, .routes = std::move(carriers), .title = "Автовозы", .cities = regions});
    ui.Sub(
        "Перегоняйте машины туда, где они дороже. Регион открывается для перегона, когда у вас там есть "
        "квартира или дом (прописка) — купите в «Недвижимости».");
    ui.Section("Мои регионы");
    for (int32_t region : regions) RegionCard(ui, region);
    // Comes after the open regions, and no region appears twice, because OnlyCarsIn has removed
    // the open ones.
    for (int32_t region : OnlyCarsIn(regions)) RegionCard(ui, region);
    if (cars.empty()) return;

    ui.Section("В пути · " + std::to_string(cars.size()));
    // The first page has 15 trips. The key "gar.transit" must be the same here and in MoreButton,
    // or the button would not lengthen this list.
    const int total = static_cast<int>(cars.size()),
              shown = std::min(total, Widgets::PageSize("gar.transit", 15));
    for (int i = 0; i < shown; i++) {
        const auto& car = *cars[static_cast<size_t>(i)];
        auto card = ui.In(ui.Card(14, 6));
        card.W(Game::CarName(car) + ": " + Way(car), 14, U::Wt::SemiBold);
        Widgets::BusyProgress(card, car.jobStart, car.busyUntil, Game::Drives(car) ? "За рулём" : "Автовоз");
    }
    Widgets::MoreButton(ui, "gar.transit", shown, total, 15);
}

void GarageApp::TransitSheet(const std::shared_ptr<Car>& car) {
    auto targets = Game::UnlockedRegions();
    // The car's own region is no target. With nothing else unlocked the list is empty, and the
    // sheet tells how to open a region.
    std::erase(targets, Game::CarRegion(*car));
    Phone::I->Sheet(
        "Перегнать в регион",
        [=](Ui& ui) {
            if (targets.empty())
                return ui.Empty(
                    Ic::Globe, "Нет других регионов",
                    "Купите квартиру или дом в другом регионе в «Недвижимости» — туда можно будет "
                    "перегонять машины.");
            ui.Sub(Game::CarName(*car) + " сейчас в городе " + Game::RegionOf(Game::CarRegion(*car)).city +
                   ". Цена в регионе ≈ " + Fmt::Rub(Game::Brings(*car)) + ".");
            // The targets were fixed when the sheet opened, while the prices on the cards are
            // worked out at each build.
            for (int32_t target : targets) TargetCard(ui, car, target);
        },
        &th);
}
