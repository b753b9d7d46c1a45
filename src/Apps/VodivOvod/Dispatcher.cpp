// The dispatcher's first page: what the fleet earns, and where it is. The vehicles below: FleetList.cpp.
#include "Apps/VodivOvod/LogisticApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Game/Transport/Dispatch.h"
#include "Game/Transport/Lines.h"
#include "UI/Dashboard.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = LogisticApp;

struct Choice {
    bool countryMap = false;  // else the city's
};
Game::OfPlayer<Choice> choice;

// A count of the fleet at one moment, made by the constructor. Dispatcher builds it once and hands
// it to each part of the page, so the figures, the button and the maps agree. The lists share the
// vehicles with the record, they don't copy them.
struct Fleet {
    List<Car> all, trips, lines;
    // These two can overlap: a worn vehicle at the depot is in both. Idle, trips and lines need
    // not add up to all either, since a vehicle may be in some other state.
    int64_t idle = 0, worn = 0;
    int64_t perMinute = 0, onTheWay = 0;

    Fleet() {
        for (auto& car : Game::S->cars) {
            if (Game::M(*car).kind == CarModel::Ordinary) continue;
            all.push_back(car);
            if (car->state == CarState::Idle) idle++;
            if (App::Worn(*car)) worn++;
            // Wear and idleness are counted above this line because they concern vehicles that
            // aren't working too. What remains goes into exactly one list, trips or lines.
            if (car->state != CarState::Line) continue;
            (Game::OnTrip(*car) ? trips : lines).push_back(car);
            perMinute += Game::LineIncome(*car);
        }
        // The full pay of the trips under way. What the bailiffs take is subtracted from the sum
        // when it is shown, not here.
        for (auto& car : trips) onTheWay += car->jobPay;
    }
};

// The head of the page

void Income(Ui& ui, const Fleet& fleet) {
    const int64_t count = std::ssize(fleet.all), trips = std::ssize(fleet.trips);
    const auto about = count > 0 ? Fmt::Num(count) + " " +
                                       Fmt::Plural(count, "единица", "единицы", "единиц") + " техники в парке"
                                 : "Автобусы, грузовики и фуры приносят доход каждую минуту";
    Ui hero = Kit::Hero(ui, "Моя Автобаза · диспетчерская", "Линии и рейсы", about, Ic::Truck, ui.T.accent,
                        {"#22C55E", "#14B8A6", "#15803D", "#060A07"});
    auto number = hero.Big("", 32, White)->object().Add<CountUp>();
    // The number on the way up goes through this too, so the unit stays beside it.
    number->format = [](int64_t value) { return Fmt::Rub(value) + "/мин"; };
    number->Set(fleet.perMinute, true);
    hero.W(Format("+ {0} {1} в пути на {2} · всего заработано {3}",
                  {Fmt::Plain(trips), Fmt::Plural(trips, "рейс", "рейса", "рейсов"),
                   Fmt::Rub(Game::AfterBailiffs(fleet.onTheWay)), Fmt::Short(Game::S->statLogistics)}),
           12, U::Wt::Regular, White.WithAlpha(0.8f));
    Kit::Kpis(ui, {{"на линиях", Fmt::Plain(std::ssize(fleet.lines)), App::Bus},
                   {"в рейсах", Fmt::Plain(std::ssize(fleet.trips)), App::Trip},
                   {"на базе", Fmt::Plain(fleet.idle), App::Green},
                   {"износ > 50%", Fmt::Plain(fleet.worn), fleet.worn > 0 ? App::Red : ui.T.sub}});
}

// Three outcomes: some were sent and their number is told; none could go and the game knows why;
// none could go and only the general text is left. The empty first argument of Res stands for
// success, as elsewhere.
void SendAll() {
    const int32_t sent = Game::DispatchAll(false);
    if (sent > 0)
        Phone::I->Res("", "Отправлено в работу: " + Fmt::Plain(sent));
    else if (auto why = Game::WhyNoneCanGo(); !why.empty())
        Phone::I->Toast(why, true);
    else
        Phone::I->Toast("Нет свободных маршрутов или заказов для простаивающей техники", true);
    // Done whatever the outcome, as the figures and the button were built from a fleet that may
    // have changed.
    Phone::I->RefreshNow();
}

void Orders(Ui& ui, const Fleet& fleet) {
    // Label and state both hang on the idle count, so the button is disabled exactly when it says
    // that everything is at work.
    ui.Button(fleet.idle > 0 ? "Свободный транспорт в работу · " + Fmt::Plain(fleet.idle)
                             : "Весь транспорт в работе",
              SendAll, {.icon = Ic::Route, .enabled = fleet.idle > 0, .h = 46});
    const std::string byHimself =
        Game::S->autoTrips ? "Техника сама выходит в работу каждые 15 секунд: тягачи — в рейсы, автобусы и "
                             "грузовики — на свободные маршруты и смены (выключить — во вкладке «Рейсы»). "
                           : "Автовыход техники выключен — включите во вкладке «Рейсы». ";
    ui.Sub(byHimself +
               "На одном маршруте или смене — до 3 машин. Ремзона чинит бесплатно. Без вас линии "
               "работают ещё 2 часа.",
           11);
}

void Map(Ui& ui, const Fleet& fleet) {
    ui.Segments({"Город · " + Fmt::Plain(std::ssize(fleet.lines)),
                 "Межгород · " + Fmt::Plain(std::ssize(fleet.trips))},
                choice->countryMap, [refresh = ui.Refresh](int picked) {
                    choice->countryMap = picked == 1;
                    refresh();
                });
    // Only the chosen map is built, and each gets its own list: trips between cities, lines within
    // the city.
    choice->countryMap ? App::TripMap(ui, fleet.trips) : App::CityMap(ui, fleet.lines);
}

}  // namespace

void LogisticApp::Dispatcher(Ui& ui) {
    const Fleet fleet;
    Income(ui, fleet);
    Orders(ui, fleet);
    Map(ui, fleet);
    Kit::Head(ui, "Техника · " + Fmt::Plain(std::ssize(fleet.all)), ui.T.accent);
    // Without vehicles the page ends here with the way to the catalogue. The parts above are shown
    // all the same, with zeros.
    if (fleet.all.empty()) {
        ui.Empty(Ic::Truck, "Техники пока нет",
                 "Купите автобус, грузовик или тягач в «VerozIvovе» — здесь появится весь ваш автопарк.");
        ui.Button("Открыть VerozIvov", ToCatalog, {.icon = Ic::Truck, .h = 46});
        return;
    }
    // Gets the whole fleet, idle vehicles included; search, filter and order are applied over
    // there.
    Vehicles(ui, fleet.all);
}
