// The fleet on its two maps: tractor units between cities, buses and lorries in the streets of the home city.
#include <algorithm>
#include <cmath>

#include "Apps/VodivOvod/LogisticApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Map/City.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Lines.h"
#include "UI/Map/CityMap.h"
#include "UI/Map/RussiaMap.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = LogisticApp;
using CarPtr = std::shared_ptr<Car>;

constexpr float Height = 300;
// Passed to PingPong, so a bus goes back over the same way instead of starting again.
constexpr float BusRun = 40;     // seconds from one end to the other
constexpr double TruckRun = 50;  // then it takes another way

// Takes plain values out of the car when the route is built. The ends, start, arrival time and pay
// shown on the map stay those of that moment, and a new trip needs a new MapRoute.
MapRoute Trip(const CarPtr& car) {
    const auto& from = Game::RegionOf(car->jobFrom).city;
    const auto& to = Game::RegionOf(car->jobTo).city;
    return {.color = App::Trip,
            .label = to,
            .icon = Ic::Truck,
            .id = car->id,
            .key = [id = car->id] { return int64_t{id}; },
            .path = [a = car->jobFrom, b = car->jobTo](
                        int64_t) { return MapView::Arc(MapView::RegionPos(a), MapView::RegionPos(b), 18); },
            .progress =
                [start = car->jobStart, end = car->busyUntil] {
                    // The share of the trip's time that has passed: a start of 100, an arrival at
                    // 300 and a clock at 150 give 50 / 200 = 0.25. The floor of one second keeps a
                    // trip without length from dividing by zero.
                    return static_cast<float>((Game::Now() - start) / std::max(1.0, end - start));
                },
            .info =
                [name = Game::CarName(*car) + " · " + from + " → " + to, pay = car->jobPay,
                 end = car->busyUntil] {
                    // AfterBailiffs and TimeLeft run each time the text is asked for, while the
                    // name and the gross pay were captured.
                    return name + "\n" + Fmt::Rub(Game::AfterBailiffs(pay)) + " по прибытии · ещё " +
                           Game::TimeLeft(end);
                },
            .open = [id = car->id] { App::VehicleSheet(id); }};
}

// "№ 12" of "№ 12 Аэропорт — Центр"; "Межгород" of "Межгород: областной центр — районы"
std::string ShortLine(const std::string& name) {
    // A numbered line needs both the sign and a word after it. Otherwise the name is cut at its
    // colon, and without a colon find gives npos, so substr returns the whole name.
    const auto words = Strings::Split(name, " ");
    return words.size() > 1 && words[0] == "№" ? words[0] + " " + words[1] : name.substr(0, name.find(':'));
}

std::string AtWork(const Car& car) {
    return Strings::Format("{0} · {1}\n{2}/мин · {3} · водитель {4}",
                           {Game::CarName(car), Game::LineName(car), Fmt::Rub(Game::LineIncome(car)),
                            App::Wear(car), car.driver});
}

// Position and way come from the clock and the id alone, so nothing has to be stored between
// frames. The info text holds the car itself and reads its current income and wear.
MapRoute Line(const CarPtr& car, int32_t city) {
    const bool bus = Game::M(*car).kind == CarModel::Bus;
    const int32_t id = car->id;
    // Vehicles on one line get different keys through their ids. The remainder is taken before
    // abs, which then sees only -96 to 96: id 4 with a remainder of -20 gives 52 + 20 = 72.
    const int64_t way = int64_t{id} * 13 + std::abs(Widgets::HashOf(car->job) % 97);
    MapRoute route{.color = App::KindColor(*car),
                   .label = bus ? ShortLine(Game::LineName(*car)) : Game::M(*car).name,
                   .icon = bus ? Ic::Bus : Ic::Cargo,
                   .id = id,
                   .path = [city](int64_t key) { return MapView::CityPath(city, static_cast<int32_t>(key)); },
                   .info = [car] { return AtWork(*car); },
                   .open = [id] { App::VehicleSheet(id); }};
    if (bus) {
        // The key of a bus stays the same for as long as it works the same job.
        route.key = [way] { return way; };
        // Each id shifts the clock by 11 seconds, or buses that share a line would move in step.
        route.progress = [id] { return MapView::PingPong(Game::Now() + 11.0 * id, BusRun); };
    } else {
        // The key grows by 7 with every 50 seconds of the clock: at 120 seconds the quotient is 2
        // and the key is way + 14.
        route.key = [way] { return way + 7 * static_cast<int64_t>(Game::Now() / TruckRun); };
        route.progress = [id] {
            return static_cast<float>(std::fmod(Game::Now() + 5.0 * id, TruckRun) / TruckRun);
        };
    }
    return route;
}

}  // namespace

void LogisticApp::TripMap(Ui& ui, const List<Car>& trips) {
    std::vector<MapRoute> routes;
    // The home region goes in first, so the map has a city to show even with no trip under way.
    std::vector<int32_t> cities{Game::S->region};
    auto mark = [&](int32_t region) {
        // Several trips may touch one city; it is listed once.
        if (!std::ranges::count(cities, region)) cities.push_back(region);
    };
    for (auto& car : trips) {
        // The leading colons are needed: inside the class, plain Trip is the colour.
        routes.push_back(::Trip(car));
        mark(car->jobFrom);
        mark(car->jobTo);
    }
    const auto count = trips.empty() ? "нет" : std::to_string(trips.size());
    RussiaMap::Create(ui, {.height = Height,
                           .routes = std::move(routes),
                           .title = "Межгород · фур в пути " + count,
                           .cities = cities});
}

void LogisticApp::CityMap(Ui& ui, const List<Car>& lines) {
    // The same city number goes into each route's path and into MapView::City, so the streets
    // drawn and the ways taken belong together.
    const int32_t city = Game::S->region + 50;
    std::vector<MapRoute> routes;
    for (auto& car : lines) routes.push_back(Line(car, city));
    const auto title =
        Game::Reg().city + " · на линиях " + (lines.empty() ? "пусто" : std::to_string(lines.size()));
    // The title counts lines, not routes, because routes is moved away in this call.
    MapView::City(ui, Height, city, std::move(routes), title);
    ui.Sub(lines.empty()
               ? "Выпустите автобусы и грузовики на линии — они появятся на карте."
               : "Нажмите на машину на карте — подсветится её маршрут; ещё нажатие — карточка машины.",
           11);
}
