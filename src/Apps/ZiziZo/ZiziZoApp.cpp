/*
 * Shows the taxi driver's app in two tabs: going on the line and the filling station. Line draws
 * the driver, his energy and his cars, and Start opens TaxoGame with the chosen one. The tabs
 * share the static choice, so a car picked on one is also chosen on the other if it is listed
 * there. Handlers change the choice and refresh, and the page is then built anew from the game
 * state. TaxoCheck decides whether a car may go: an empty text is consent, any other is the reason
 * shown.
 */
#include "Apps/ZiziZo/ZiziZoApp.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "Apps/ZiziZo/TaxoGame.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Fuel.h"
#include "Game/Transport/Rides.h"
#include "UI/Dashboard.h"
#include "UI/Lux.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

constexpr int CarsShown = 6;  // at first: the button to go on the line stands below them

// A function, because onAccent has to be set between Make and Luxe: text on the bright yellow must
// be black.
Theme MakeTheme() {
    auto theme = Theme::Make("#FCE000", "#262300", "#0A0A0A", "#0A0A0A", "#171717");
    theme.onAccent = Black;
    return theme.Luxe(&LuxMetal::Taxi, "#16150D", "#060605");
}

int32_t Whole(float percent) { return static_cast<int32_t>(std::nearbyint(percent)); }

}  // namespace

// Holds the car, the grade and the filling mode between rebuilds of the page, which keep nothing
// themselves.
Game::OfPlayer<ZiziZoApp::Choice> ZiziZoApp::choice;
const Theme ZiziZoApp::th = MakeTheme();
const Color ZiziZoApp::Y = U::Hex("#FCE000"), ZiziZoApp::Green = Signal::Green, ZiziZoApp::Red = Signal::Red;

void ZiziZoApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#0E0D08", "#020202", {1, 0.88f, 0.1f, 0.09f}, {1, 0.7f, 0.1f, 0.04f},
              Lux::Pattern::Diagonal, {1, 0.9f, 0.3f, 0.02f});
}

void ZiziZoApp::Build(Ui& ui) { Tab == 1 ? Station(ui) : Line(ui); }

// Lists ordinary cars without motorcycles, in the order they are owned. With here set, only those
// in the player's current city remain; the line tab asks for all and shows why one cannot go.
List<Car> ZiziZoApp::Cars(bool here) {
    List<Car> cars;
    for (auto& car : Game::S->cars) {
        const auto& model = Game::M(*car);
        if (model.kind != CarModel::Ordinary || model.Moto()) continue;
        if (!here || Game::CarRegion(*car) == Game::Location()) cars.push_back(car);
    }
    return cars;
}

// On the line

void ZiziZoApp::Line(Ui& ui) {
    Driver(ui);
    Strength(ui);
    ui.Section("Выберите машину");
    auto cars = Cars(false);
    if (cars.empty()) return ui.Empty(Ic::Car, "Нет машины", "Купите машину на аукционе или в автосалоне.");
    // Cars fit for work come first, each group keeping its order. This must precede the search
    // below, since moving the elements would leave its iterator on another car.
    std::ranges::stable_partition(cars, [](auto& car) { return Game::TaxoCheck(*car).empty(); });
    auto chosen = std::ranges::find(cars, choice->carId, &Car::id);
    // If the remembered car is gone, the first one is taken, which is a fit one when there is any.
    if (chosen == cars.end()) chosen = cars.begin();
    // Stored before the tiles and Start are drawn, as both read the choice.
    choice->carId = (*chosen)->id;

    const int total = static_cast<int>(cars.size());
    // The key must be the same as the one given to MoreButton, or the button would not lengthen
    // this list. The lower of the two numbers keeps the span below within the cars there are.
    const int shown = std::min(total, Widgets::PageSize("zizizo.cars", CarsShown));
    // Brings a chosen car from beyond the visible part to the top. With 6 shown and the choice at
    // index 8, it moves to 0 and those from 0 to 7 go down by one.
    if (chosen - cars.begin() >= shown) std::rotate(cars.begin(), chosen, chosen + 1);
    for (auto& car : std::span(cars).first(static_cast<size_t>(shown))) CarTile(ui, car);
    Widgets::MoreButton(ui, "zizizo.cars", shown, total, CarsShown);
    Start(ui);

    ui.Section("Как это работает");
    auto list = ui.List();
    list.Item(Ic::User, Green, "Заберите пассажира",
              "Зелёная метка на карте. Не успели — заказ отменят, рейтинг снизится", "", {});
    list.Item(Ic::Pin, Red, "Довезите до точки",
              "Красная метка. Вовремя — полная оплата и чаевые, опоздание — минус 30%", "", {});
    list.Item(Ic::Warn, Red, "Пробки", "Красные улицы: машина едет втрое медленнее. Объезжайте", "", {});
    list.Item(Ic::Percent, Y, "Деньги",
              "Тариф зависит от класса машины и региона. Налог по статусу (самозанятый 4%), износ — ваш", "",
              {});
    list.Item(Ic::Bolt, Y, "Топливо и бодрость",
              "Каждая поездка тратит бензин и силы. Заправка, кофе и мойка — во вкладке «АЗС»", "", {});
}

void ZiziZoApp::Driver(Ui& ui) {
    const auto& state = *Game::S;
    auto hero = Kit::Hero(ui, "Приложение водителя", "ZuzovIZ", "Сами за рулём: заказы, чаевые, рейтинг",
                          Ic::Taxi, Y, {"#FCE000", "#F59E0B", "#262300", "#0A0A0A"});
    auto row = hero.In(hero.Row(-1, 14));
    row.Avatar(state.avatar, Widgets::PlayerName(), 58, true);
    auto about = row.In(row.Group(2));
    U::LE(about.Root, {.w = 0, .flexW = 1, .minW = 0});
    about.W(Widgets::PlayerName(), 18, U::Wt::SemiBold, White);
    about.Stars(state.driverRating);
    about.W("Рейтинг " + Fmt::Rating(state.driverRating) + " · " + std::to_string(state.driverTrips) + " " +
                Fmt::Plural(state.driverTrips, "поездка", "поездки", "поездок"),
            12, U::Wt::Medium, White.WithAlpha(0.7f));

    auto stats = ui.In(ui.Grid(3, 66, 8));
    stats.Stat(Ic::Cash, "Заработано", Fmt::Short(state.driverEarned), Y);
    stats.Stat(Ic::Route, "Поездок", std::to_string(state.driverTrips), Green);
    stats.Stat(Ic::Pin, "Город", Game::RegionOf(Game::Location()).city, U::Hex("#60A5FA"));
}

void ZiziZoApp::Strength(Ui& ui) {
    const float energy = Game::Energy();
    // The limits match the words below: 41 is green, 40 already yellow, 15 already red. Change
    // them together.
    const Color color = energy > 40 ? Green : energy > 15 ? Y : Red;
    auto card = ui.In(ui.Card(14, 6));
    auto row = card.In(card.Row());
    row.IconBadge(Ic::Bolt, color, 32);
    row.TwoLine("Бодрость " + std::to_string(Whole(energy)) + "%",
                energy > 40   ? "Полон сил"
                : energy > 15 ? "Устали — чаевые реже"
                              : "Нужен кофе или отдых",
                14);
    // The bar takes a share, so 45 percent goes in as 0.45.
    Kit::Bar(card, energy / 100, color);
}

// A refused car can still be picked; its tile shows the reason in place of the facts, and Start
// repeats it above a disabled button.
void ZiziZoApp::CarTile(Ui& ui, const std::shared_ptr<Car>& car) {
    const auto refusal = Game::TaxoCheck(*car);
    const bool on = car->id == choice->carId;
    auto tile = U::Img(ui.Root, on ? Y.WithAlpha(0.12f) : th.card, 16, "Car" + std::to_string(car->id));
    Ui::Border(tile, 16, on ? 0.5f : 0.06f);
    U::HL(tile, 12, 14, 14, 12, 12);
    U::Clickable(tile, [ui, id = car->id] {
        choice->carId = id;
        ui.Refresh();
    });
    auto row = ui.In(tile);
    row.IconBadge(Ic::Taxi, refusal.empty() ? Y : U::Hex("#4B5563"), 40, {.solid = on});
    // The fare is an estimate for a ride of 6 cells, so tiles can be compared with one another.
    const auto facts = Data::At(Game::TaxoClasses(), Game::TaxoClass(*car)) + " · ≈" +
                       Fmt::Rub(Game::AfterBailiffs(Game::TaxoFare(*car, 6))) + " за поездку · " +
                       std::to_string(Whole(car->cond)) + "% · " + std::to_string(Whole(Game::Fuel(*car))) +
                       " л";
    row.TwoLine(Game::CarName(*car), refusal.empty() ? facts : refusal, 14, {},
                refusal.empty() ? th.sub : Red);
}

void ZiziZoApp::Start(Ui& ui) {
    auto car = Game::CarById(choice->carId);
    // Covers a choice that finds no car, so the check is not made on a null pointer.
    const auto refusal = car ? Game::TaxoCheck(*car) : "Выберите машину";
    if (!refusal.empty()) ui.W(refusal, 13, U::Wt::Medium, Red, Align::UpperCenter);
    ui.Button(refusal.empty() ? "Выйти на линию" : "Недоступно",
              [] {
                  // Car and permission are checked again at the press, because either may have
                  // changed since the button was drawn.
                  auto chosen = Game::CarById(choice->carId);
                  if (chosen && Game::TaxoCheck(*chosen).empty()) TaxoGame::Open(chosen);
              },
              {.icon = Ic::Route, .enabled = refusal.empty(), .h = 54});
}
