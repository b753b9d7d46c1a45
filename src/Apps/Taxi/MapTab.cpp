// The park as it is now: the city with its taxis, the cars that are let, zones of demand and the police.
#include "Apps/Taxi/TaxiApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Map/City.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/RoadStops.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Dashboard.h"
#include "UI/Kit/Ticker.h"
#include "UI/Map/CityMap.h"
#include "UI/Motion/Motion.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = TaxiApp;
using CarPtr = std::shared_ptr<Car>;

// One pass over a route: a taxi gets a new route every 45 seconds, while a rented car stays on its
// single route and is timed against 70.
constexpr double WayLasts = 45, RentWayLasts = 70;  // seconds

std::string PerMinute(int64_t rate) { return Fmt::Rub(rate) + "/мин"; }

// What comes in just now: who stands with the police earns nothing.
int64_t LiveRate() {
    int64_t sum = 0;
    for (auto& car : App::OnLine())
        if (!car->taxiStopped) sum += App::Rate(*car);
    return sum;
}

// The number of cars on the line and the count of stops are fixed when the page is built. Only the
// income is live.
void Hero(Ui& ui, size_t onLine) {
    const bool own = Game::HasTaxiPark(Game::S->region);
    Ui hero = Kit::Hero(ui, Game::Reg().city + (own ? " · свой парк" : " · партнёрский парк"), "Vadurer",
                        "Ваши машины на линии, спрос по районам и ДПС на дорогах", Ic::Taxi, App::Y,
                        {"#FCE000", "#F59E0B", "#3F3A00", "#0A0A0A"});
    Ui pills = hero.In(hero.Row(24, 6));
    if (onLine == 0)
        Kit::Pill(pills.Root, "офлайн", ui.T.sub);
    else
        Kit::Pill(pills.Root, "● " + std::to_string(onLine) + " на линии", App::Green);
    // The Text inside the pill is fetched once and its handle is copied into the callback, which
    // then rewrites the figure in place without building the page anew.
    auto rate = Kit::Pill(pills.Root, PerMinute(LiveRate()), App::Y)->object().GetInside<Text>().front();
    pills.Live([rate] { rate->SetText(PerMinute(LiveRate())); }, 1);
    if (const auto stops = Game::S->taxiStops.size())
        Kit::Pill(pills.Root, "ДПС: " + std::to_string(stops), App::Red, true);
}

// The map

// Who stands with the police stays where he was stopped.
double TimeOnTheWay(const Car& car) {
    // With a stop found, the clock is frozen at stop->at. Route and progress both come from this
    // clock, so the car stands still. A stopped car without a stop to be found falls back to the
    // running clock. The shift of 7 seconds per id keeps cars out of step: at the same moment car
    // 1 is at Now + 7 and car 2 at Now + 14.
    const auto stop = car.taxiStopped ? Game::StopFor(car) : nullptr;
    return (stop ? stop->at : Game::Now()) + 7.0 * car.id;
}

MapRoute TaxiRoute(const CarPtr& car) {
    // The closures below copy the shared pointer, so the car object lives as long as the map holds
    // the route, even if the car has left the garage by then.
    const auto time = [car] { return TimeOnTheWay(*car); };
    // The number of the lap goes into the key, so the path changes exactly when a lap ends. With
    // id 2 and Now at 100 the time is 114: lap 2, key 2 + 31 * 2 = 64, progress 24 / 45, about
    // 0.53. When the time reaches 135, the lap is 3, the key 95 and the progress 0 again.
    return {.color = App::Y,
            .label = App::Short(car->driver) + " · " + Fmt::Dec(static_cast<double>(car->driverRating)),
            .icon = Ic::Taxi,
            .id = car->id,
            .key = [=] { return car->id + 31 * static_cast<int64_t>(time() / WayLasts); },
            .path = [](int64_t key) { return MapView::CityPath(Game::S->region, static_cast<int32_t>(key)); },
            .progress = [=] { return static_cast<float>(std::fmod(time(), WayLasts) / WayLasts); },
            .info =
                [=] {
                    // Worked out at each call, so earnings and a stop made since the map was built
                    // show up, while the colour and the label above stay as they were.
                    return Format("{0} · ★ {1} · {2}\n{3} · за смену {4}",
                                  {car->driver, Fmt::Dec(static_cast<double>(car->driverRating)),
                                   Game::CarName(*car), PerMinute(App::Rate(*car)),
                                   Fmt::Short(car->taxiEarned)}) +
                           (car->taxiStopped ? " · стоит с ДПС" : "");
                },
            .open = [id = car->id] { App::DriverSheet(id); }};
}

MapRoute RentRoute(const CarPtr& car) {
    // No key is set here and the path ignores the one it is handed, so the car keeps one route for
    // the whole rental.
    return {
        .color = App::Blue,
        .label = "Аренда · " + App::Short(car->renter),
        .icon = Ic::Key,
        .id = car->id,
        .path =
            [id = int64_t{car->id}](int64_t) {
                // The seed depends on the id alone: car 3 gives 3 * 977 + 5 = 2936. The id is
                // widened to 64 bits first, so the product cannot overflow before it is narrowed.
                return MapView::CityPath(Game::S->region, static_cast<int32_t>(id * 977 + 5));
            },
        .progress = [=] { return MapView::PingPong(Game::Now() - car->rentStart + car->id, RentWayLasts); },
        .info =
            [=] {
                return Format("Аренда · {0} · {1}\n{2} · вернёт через {3}",
                              {car->renter, Game::CarName(*car), PerMinute(car->rentPerMin),
                               Game::TimeLeft(car->busyUntil)});
            },
        .open = [id = car->id] { App::DriverSheet(id); }};
}

std::vector<MapRoute> Routes() {
    std::vector<MapRoute> routes;
    for (auto& car : Game::S->cars) {
        // The map draws the player's present region only. OnLine and Rented, which feed the hero
        // and the legend, go over the whole garage, so their counts can be higher than the one in
        // the map's title.
        if (Game::CarRegion(*car) != Game::S->region) continue;
        if (car->state == CarState::Taxi) routes.push_back(TaxiRoute(car));
        if (car->state == CarState::Rent) routes.push_back(RentRoute(car));
    }
    return routes;
}

void ShowPatrol(ObjectArg layer, Vec2 place) {
    auto post = MapView::PutAt(U::New("Dps", layer), place, 16, 16);
    auto light = [&](const char* color, float x) {
        auto dot = U::Sprite(post, Art::Circle(), U::Hex(color), "Light", false);
        U::Place(dot, 0.5f, 0.5f, x, 0, 9, 9);
        return dot;
    };
    // Both lamps are created by the captures, once. The closure is mutable because it keeps the
    // phase in on: each call flips it, and one lamp is bright while the other is dimmed to 0.2.
    post->Add<Ticker>()->Set(0.28f,
                             [red = light("#EF4444", -4), blue = light("#3B82F6", 4), on = false]() mutable {
                                 on = !on;
                                 red->SetColor(red->GetColor().WithAlpha(on ? 1 : 0.2f));
                                 blue->SetColor(blue->GetColor().WithAlpha(on ? 0.2f : 1));
                             });
}

// Lights and patrols lie on the streets, below their names; what a zone brings must be read above them.
void Overlay(ObjectRef map, int32_t region) {
    constexpr int32_t posts = 3;
    auto layer = [&](const char* name, size_t index) {
        auto layer = U::Stretch(U::New(name, map));
        layer->MoveTo(index);
        U::Isolate(layer);
        return layer;
    };
    // The order matters: the second index already counts the first layer, which has been put in by
    // then.
    auto streets = layer("Overlay", 1), signs = layer("Signs", 3);
    const auto& [xs, ys, river, industry] = MapView::Grid(region);
    for (auto& zone : Game::Zones(region)) {
        // Zones name a crossing by its indexes in the grid, and at() refuses an index outside it
        // instead of reading past the end.
        const Vec2 place{xs.at(static_cast<size_t>(zone.i)), ys.at(static_cast<size_t>(zone.j))};
        const Color color = App::ZoneColor(zone.mult);
        auto glow = U::Sprite(streets, Art::Glow(), color.WithAlpha(0.55f), "Zone", false);
        MapView::PutAt(glow, place, 120, 120)->Add<Pulse>()->speed = 1.2f;
        auto sign = U::Img(signs, Black.WithAlpha(0.7f), 9, "ZL");
        MapView::PutAt(sign, place, 40, 18)->rect.SetPosition({27, 15});  // beside both streets
        U::Stretch(U::TxtW(sign, App::Times(zone.mult), 12, color, Align::MiddleCenter, U::Wt::Bold));
    }
    // The seed changes only every 600 seconds, so rebuilding the page does not make the patrols
    // jump. With Now at 1250 and region 2 it is 2 + 106 = 108.
    Random chance(static_cast<int32_t>(static_cast<int64_t>(Game::Now() / 600) + int64_t{region} * 53));
    for (int32_t i = 0; i < posts; i++) {
        // Each post is drawn on its own, so two may share a crossing. They are scenery and have no
        // link to Game::S->taxiStops.
        const auto x = static_cast<size_t>(chance.Next(static_cast<int32_t>(xs.size())));
        const auto y = static_cast<size_t>(chance.Next(static_cast<int32_t>(ys.size())));
        ShowPatrol(streets, {xs[x], ys[y]});
    }
}

void City(Ui& ui) {
    const int32_t region = Game::S->region;
    auto routes = Routes();
    // Taken before the routes are moved into the map, since their number cannot be relied on
    // afterwards.
    const auto title =
        routes.empty() ? "Нет машин в движении" : "В движении: " + std::to_string(routes.size());
    // The map has to exist first: Overlay puts its layers among the children of the object that
    // City returns.
    Overlay(MapView::City(ui, 340, region, std::move(routes), title), region);
}

void LegendItem(Ui& legend, Color color, const std::string& text) {
    Ui row = legend.In(legend.Row(-1, 6));
    U::LE(row.Root, {.flexW = 0});
    U::LE(U::Img(row.Root, color, 5, "Dot"), {.h = 10, .w = 10, .flexW = 0});
    U::LE(row.W(text, 12, U::Wt::Medium, row.T.sub, Align::MiddleLeft), {.flexW = 0});
}

void Legend(Ui& ui, const List<Car>& taxis) {
    int64_t sum = 0;
    for (auto& car : taxis) sum += Game::TaxiTariff(*car).perMin;
    Ui row = ui.In(ui.Row(22, 14));
    LegendItem(row, App::Y, "Такси · " + std::to_string(taxis.size()));
    LegendItem(row, App::Blue, "Аренда · " + std::to_string(App::Rented().size()));
    // Takes up the spare width and so pushes the sum to the right edge; the legend items ask for
    // none of it, as their flexW is 0.
    row.Flex();
    row.Fixed(PerMinute(sum), 14, App::Y, 140, Align::MiddleRight, FontStyle::Bold);
}

// Drivers whom the police hold
void Stops(Ui& ui) {
    // The loop walks a copy of the list, so a change to Game::S->taxiStops while cards are being
    // built cannot upset it.
    for (auto& stop : List<TaxiStop>(Game::S->taxiStops)) App::StopCard(ui, *stop);
}

}  // namespace

void TaxiApp::MapTab(Ui& ui) {
    // Fetched once, so that the hero and the legend show the same number of taxis.
    const auto taxis = OnLine();
    Hero(ui, taxis.size());
    Stops(ui);
    City(ui);
    Legend(ui, taxis);
    Demand(ui);
    Trips(ui);
    Idle(ui);
}
