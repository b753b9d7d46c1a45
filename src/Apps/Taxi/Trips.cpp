// All that is out earning: taxis on the line, and the cars that are let.
#include <algorithm>
#include <array>

#include "Apps/Taxi/TaxiApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/SearchFor.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/TaxiPark.h"
#include "UI/Dashboard.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = TaxiApp;
using CarPtr = std::shared_ptr<Car>;

// Key under which Widgets keeps how many rows this page shows. ResetPage, PageSize and MoreButton
// must all be given the same one.
constexpr const char* Page = "taxi.trips";
constexpr size_t Few = 6;  // are found without a search

// Kept while the game runs
struct Choice {
    // Position in Filters, so moving a row of that table changes what a kept choice means. 0 lets
    // every car pass.
    size_t filter = 0;
    std::string search;
};
Game::OfPlayer<Choice> choice;

// Decides which half of the record counts: a car that is let is read through its renter fields, a
// taxi through its driver fields.
bool Let(const Car& car) { return car.state == CarState::Rent; }
// Returns a reference into the car, so the car must outlive whoever holds it.
const std::string& Person(const Car& car) { return Let(car) ? car.renter : car.driver; }

// The test is a plain function pointer, so the lambdas in the table can't capture anything.
struct Filter {
    const char* name;
    bool (*fits)(const Car& car);
};
// The filters overlap: a taxi that was stopped counts under the second and the fourth. The last
// one leaves out a driver whose rating is 0, so 3.4 passes while 3.5 and 0 don't.
constexpr std::array<Filter, 6> Filters{{
    {"Все", [](const Car&) { return true; }},
    {"Такси", [](const Car& car) { return !Let(car); }},
    {"Аренда", Let},
    {"ДПС", [](const Car& car) { return !Let(car) && car.taxiStopped; }},
    {"В зоне", [](const Car& car) { return !Let(car) && Game::InZone(car); }},
    {"Рейтинг < 3,5",
     [](const Car& car) { return !Let(car) && car.driverRating > 0 && car.driverRating < 3.5f; }},
}};

void Choose(Ui& ui, const List<Car>& cars) {
    // The page size has to go back before the refresh, because Trips reads it while it builds the
    // rows anew.
    const auto anew = [refresh = ui.Refresh] {
        Widgets::ResetPage(Page);
        refresh();
    };
    if (cars.size() > Few) {
        // The callback given here only stores the text. The list is built again when the editing
        // ends.
        auto field = ui.Input("Водитель, машина или госномер", choice->search,
                              [](auto& text) { choice->search = text; }, {.limit = 30, .icon = Ic::Search});
        field->onEndEdit = [=](auto& text) {
            choice->search = text;
            anew();
        };
    }
    Ui chips = ui.In(ui.Flow());
    for (size_t k = 0; k < Filters.size(); k++) {
        // Counted over all cars on the page, whatever the search says, so a chip may promise more
        // than the list then shows.
        const auto count = std::ranges::count_if(cars, [&](auto& car) { return Filters[k].fits(*car); });
        const bool on = k == choice->filter;
        // An empty filter gets no chip, with two exceptions: the first, and the chosen one, which
        // may have run empty since it was picked and must stay visible as chosen.
        if (count == 0 && k > 0 && !on) continue;
        const auto text = std::string(Filters[k].name) + " · " + std::to_string(count);
        auto chip = on ? chips.Chip(text, App::Y, {.ink = Black, .solid = true, .textSize = 13})
                       : chips.Chip(text, ui.T.sub, {.textSize = 13});
        U::Pressable(
            chip,
            [=] {
                choice->filter = k;
                anew();
            },
            0.95f);
    }
}

// A car must pass the filter and match the search by person, car name or number. The number counts
// only for a registered car. With 7 cars the kept text is applied; when one comes home and 6 are
// left, it is ignored and all six can appear.
List<Car> Found(const List<Car>& cars) {
    const SearchFor wanted(cars.size() > Few ? choice->search : "");  // as long as the field is there
    List<Car> found;
    for (auto& car : cars)
        if (Filters[choice->filter].fits(*car) &&
            (wanted.In(Person(*car)) || wanted.In(Game::CarName(*car)) ||
             (car->registered && wanted.InNumber(car->plateNum + car->plateReg))))
            found.push_back(car);
    return found;
}

// The order of the tests sets what wins: a taxi that is stopped inside a zone is told as stopped,
// and the tariff with the shift's earnings appears only when nothing else applies.
std::string Doing(const Car& car) {
    const auto name = Game::CarName(car);
    if (Let(car)) return name + " · аренда · вернёт через " + Game::TimeLeft(car.busyUntil);
    if (car.taxiStopped) return name + " · стоит с ДПС";
    if (Game::InZone(car))
        return Format("{0} · зона {1} {2}", {name, App::Quoted(car.taxiZone), App::Times(car.taxiZoneMult)});
    return name + " · " + Game::TaxiTariff(car).name + " · " + Fmt::Short(car.taxiEarned) + " за смену";
}

// Returns what keeps the row up to date.
Action Row(ListUi& list, const CarPtr& car) {
    // Settled when the row is built: person, avatar, rating and the first colour stay as they are
    // until the page is built again. The returned action renews only the line of doing and the
    // money.
    const bool let = Let(*car);
    const float rating = let ? car->renterRating : car->driverRating;
    Ui row = list.Custom();
    row = row.In(row.Row(-1, 12));
    row.Root->Get<LayoutGroup>()->SetPadding({0, 0, 9, 9});
    row.Avatar(let ? car->renterAva : car->driverAva, Person(*car), 40);
    Ui about = row.In(row.Group(3));
    // The column asks for no width of its own and takes what the avatar and the fixed 96 of the
    // money leave over.
    U::LE(about.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(about.Root, Person(*car), 14, row.T.text, U::Wt::SemiBold);
    auto doing = Ellipsis::Line(about.Root, "", 12, row.T.sub, U::Wt::Regular)->object().Get<Ellipsis>();
    Ui side = row.In(row.Group(2));
    U::LE(side.Root, {.w = 96, .flexW = 0});
    auto money = side.W("", 14, U::Wt::Bold, let ? App::Blue : App::Y, Align::MiddleRight);
    money->SetWrap(false);
    money->SetBestFit(10, 14);
    side.W("★ " + Fmt::Dec(static_cast<double>(rating)), 11, U::Wt::Medium, Ui::RatingColor(rating),
           Align::MiddleRight);
    U::Pressable(row.Root, [id = car->id] { App::DriverSheet(id); }, 0.985f);

    // The action holds its own shared pointer, so the car lives at least as long as the row's
    // updates. It is mutable because it remembers the last text between calls; that starts empty,
    // so the first call always writes.
    return [=, last = std::string()]() mutable {
        if (auto text = Doing(*car); text != last) doing->Set(last = std::move(text));
        const bool held = !let && car->taxiStopped;
        money->SetText(held ? "ДПС" : Fmt::Short(let ? car->rentPerMin : App::Rate(*car)) + "/мин");
        // Set on each call, so a taxi goes back from red once it is released. A let car keeps the
        // blue given above.
        if (!let) money->SetColor(held ? App::Red : App::Y);
    };
}

}  // namespace

void TaxiApp::Trips(Ui& ui) {
    // Own copy of the list, to which the let cars are added. Nothing sorts it later, so taxis come
    // first and let cars after them.
    auto cars = OnLine();
    const auto rented = Rented();
    cars.insert(cars.end(), rented.begin(), rented.end());
    Kit::Head(ui, "Сейчас в пути · " + std::to_string(cars.size()), Y);
    if (cars.empty())
        return ui.Empty(Ic::Route, "Все машины стоят",
                        "Выпустите машину на линию — на карте появится её маршрут, а деньги пойдут каждую "
                        "минуту.");
    Choose(ui, cars);
    const auto found = Found(cars);
    // Comes after Choose, so the chips and the field are still on the page and the player can
    // widen the choice.
    if (found.empty()) {
        ui.Sub("Ничего не нашлось — смените фильтр или очистите поиск.");
        return;
    }
    // With 8 cars found and a page size of 30, 8 rows are built; with 50 found, 30.
    const int total = static_cast<int>(found.size()),
              shown = std::min(total, Widgets::PageSize(Page, RowPage));
    auto list = ui.List();
    std::vector<Action> rows;
    for (int i = 0; i < shown; i++) rows.push_back(Row(list, found[static_cast<size_t>(i)]));
    auto update = [rows = std::move(rows)] {
        for (auto& row : rows) row();
    };
    // The rows are built with empty texts, so they are filled once here before Live takes over.
    update();
    ui.Live(update, 1);
    Widgets::MoreButton(ui, Page, shown, total, RowPage);
}
