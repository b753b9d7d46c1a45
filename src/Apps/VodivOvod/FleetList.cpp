// All vehicles of the fleet: found by words and filters, put in order, each with what it does now.
#include <algorithm>

#include "Apps/VodivOvod/LogisticApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/SearchFor.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Lines.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = LogisticApp;
using CarPtr = std::shared_ptr<Car>;
using Updates = std::shared_ptr<std::vector<Action>>;

constexpr int PageRows = 30;
constexpr const char* FleetList = "logi.fleet";

// What the player looks at. Kept as long as the program runs.
struct Choice {
    int32_t filter = 0, order = 0;  // rows of the tables below
    std::string search;
};
Game::OfPlayer<Choice> choice;

// Plain function pointers keep the table constexpr; a test can read the vehicle and global state
// but can't capture.
struct Filter {
    const char* name;
    bool (*passes)(const Car& car);
};
// The choice is kept as a position in this table. A vehicle may pass several: a worn bus at the
// depot counts under buses, depot and wear.
constexpr Filter filters[] = {
    {"Все", [](const Car&) { return true; }},
    {"Автобусы", [](const Car& car) { return Game::M(car).kind == CarModel::Bus; }},
    {"Грузовики", [](const Car& car) { return Game::M(car).kind == CarModel::CityTruck; }},
    {"Тягачи", [](const Car& car) { return Game::M(car).kind == CarModel::TruckTractor; }},
    {"На базе", [](const Car& car) { return car.state == CarState::Idle; }},
    {"Износ", [](const Car& car) { return App::Worn(car); }},
};
// Wanted tests for positions 1 and 2 by number and treats the rest as the first order, so a new or
// moved text needs a change there too.
constexpr const char* orders[] = {"сначала в работе", "сначала изношенные", "по названию"};

// Finding vehicles

Action ShowAnew(const Ui& ui) {
    return [refresh = ui.Refresh] {
        Widgets::ResetPage(FleetList);
        refresh();
    };
}

void Search(Ui& ui) {
    auto field = ui.Input("Модель, маршрут, водитель или госномер", choice->search,
                          [](auto& text) { choice->search = text; }, {.limit = 30, .icon = Ic::Search});
    // Until the editing ends the text is only stored. The list follows from here.
    field->onEndEdit = [show = ShowAnew(ui)](auto& text) {
        choice->search = text;
        show();
    };
}

void Filters(Ui& ui, const List<Car>& fleet) {
    Ui chips = ui.In(ui.Flow());
    const auto show = ShowAnew(ui);
    for (int32_t i = 0; i < std::ssize(filters); i++) {
        // Counts the fleet without regard to the search, so the number on a chip can exceed the
        // rows found.
        const auto count = std::ranges::count_if(fleet, [&](auto& car) { return filters[i].passes(*car); });
        const bool chosen = i == choice->filter;
        // Empty filters are hidden, but the chosen one stays even when it has run empty; otherwise
        // the page would be filtered with nothing to show why.
        if (count == 0 && i > 0 && !chosen) continue;
        auto chip = chips.Chip(
            std::string(filters[i].name) + " · " + std::to_string(count), chosen ? ui.T.accent : ui.T.sub,
            {.ink = chosen ? MaybeColor(Black) : MaybeColor(), .solid = chosen, .textSize = 13});
        U::Clickable(chip, [i, show] {
            choice->filter = i;
            show();
        });
    }
    auto chip = chips.Chip(std::string("Порядок: ") + orders[choice->order], ui.T.sub, {.textSize = 13});
    U::Clickable(chip, [show] {
        // Each press goes one order further and from the last back to the first: (2 + 1) % 3 = 0.
        choice->order = (choice->order + 1) % static_cast<int32_t>(std::size(orders));
        show();
    });
}

// The name of the line is searched only while the vehicle is on one, and the number only when it
// is registered. One match is enough.
bool Found(const Car& car, const SearchFor& words) {
    return words.In(Game::CarName(car)) || (car.state == CarState::Line && words.In(Game::LineName(car))) ||
           words.In(car.driver) || (car.registered && words.InNumber(car.plateNum + car.plateReg));
}

// Trips are asked for first because a vehicle on a trip can also be in the state Line. Any state
// besides Line and Idle goes to the end with 3.
int StateOrder(const Car& car) {
    if (Game::OnTrip(car)) return 0;
    return car.state == CarState::Line ? 1 : car.state == CarState::Idle ? 2 : 3;
}
// For a trip this is the whole pay, otherwise the income per minute. The two can't be compared,
// which does no harm as the sort puts StateOrder first and weighs earnings only within one group.
int64_t Earns(const Car& car) { return Game::OnTrip(car) ? car.jobPay : Game::LineIncome(car); }

// Each key is worked out once: there may be hundreds of vehicles.
template <class Key>
void Sort(List<Car>& cars, Key key) {
    // The type is taken from an expression that is never run, so an empty list is no problem.
    std::vector<std::pair<decltype(key(*cars[0])), CarPtr>> keyed;
    for (auto& car : cars) keyed.emplace_back(key(*car), car);
    // Only the keys are compared, by reference and not by copy. Vehicles with equal keys keep the
    // order of the fleet, so rows don't jump about between refreshes.
    std::ranges::stable_sort(keyed, {}, [](auto& one) -> auto& { return one.first; });
    for (size_t i = 0; i < cars.size(); i++) cars[i] = keyed[i].second;
}

// Takes the list by value, so the caller's stays whole. Erasing comes before sorting, and keys are
// worked out only for what is left.
List<Car> Wanted(List<Car> fleet) {
    const SearchFor words(choice->search);
    std::erase_if(fleet,
                  [&](auto& car) { return !filters[choice->filter].passes(*car) || !Found(*car, words); });
    // The worst condition comes first, 35 before 80. In the default order the earnings are negated
    // to put the highest first: trips paying 90 000 and 40 000 give (0, -90000) and (0, -40000),
    // and both stand before any line.
    if (choice->order == 1)
        Sort(fleet, [](const Car& car) { return car.cond; });
    else if (choice->order == 2)
        Sort(fleet, [](const Car& car) { return Game::CarName(car); });
    else
        Sort(fleet, [](const Car& car) { return std::pair(StateOrder(car), -Earns(car)); });
    return fleet;
}

// One vehicle. Its texts follow it while the page is shown.

struct Telling {
    std::string status, money;
};

// A trip tells the time left and the pay after the bailiffs; a line tells the time since it began
// and the income per minute. The time left stops at zero if the arrival has passed but the trip
// isn't settled yet.
Telling Tell(const Car& car) {
    const double now = Game::Now();
    if (Game::OnTrip(car))
        return {Game::RegionOf(car.jobFrom).city + " → " + Game::RegionOf(car.jobTo).city + " · ещё " +
                    Fmt::Timer(std::max(0.0, car.busyUntil - now)),
                Fmt::Short(Game::AfterBailiffs(car.jobPay))};
    if (car.state == CarState::Line)
        return {Game::LineName(car) + " · " + Fmt::Timer(now - car.jobStart),
                Fmt::Short(Game::LineIncome(car)) + "/мин"};
    return {Game::StateName(car), ""};
}

float Travelled(const Car& car) {
    // A trip from 1000 to 1600 has at 1150 covered 150 / 600 = 0.25. The divisor is at least 1, so
    // equal times don't divide by zero.
    return static_cast<float>((Game::Now() - car.jobStart) / std::max(1.0, car.busyUntil - car.jobStart));
}

void Row(Ui ui, const CarPtr& car, const Updates& updates) {
    // Fixed when the row is built: the icon and the presence of a bar change only with the next
    // building of the page, while the texts follow the vehicle.
    const bool working = car->state == CarState::Line, trip = Game::OnTrip(*car);
    Ui row = ui.In(ui.Row(-1, 12));
    row.Root->Get<LayoutGroup>()->SetPadding({0, 0, 9, 9});
    U::Pressable(row.Root, [id = car->id] { App::VehicleSheet(id); }, 0.985f);
    row.IconBadge(App::KindIcon(*car), working ? App::KindColor(*car) : U::Hex("#4B5563"), 40,
                  {.solid = working});

    Ui middle = row.In(row.Group(3));
    U::LE(middle.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(middle.Root, Game::CarName(*car), 14, ui.T.text, U::Wt::SemiBold);
    auto status = Ellipsis::Line(middle.Root, "", 12, ui.T.sub, U::Wt::Regular);
    // Null for everything but a trip, which is why the update tests it.
    auto bar = trip ? middle.Bar(0, App::Trip, 4) : nullptr;

    Ui right = row.In(row.Group(2));
    U::LE(right.Root, {.w = 92, .flexW = 0});
    auto money = right.W("", 14, U::Wt::Bold, App::Green, Align::MiddleRight);
    money->SetWrap(false);
    money->SetBestFit(10, 14);
    auto wear = right.W("", 11, U::Wt::Medium, {}, Align::MiddleRight);
    wear->SetWrap(false);

    // Holds the vehicle by shared pointer and remembers the last status, so the text is set only
    // when it differs.
    auto update = [=, shown = std::string()]() mutable {
        const auto [text, sum] = Tell(*car);
        if (text != shown) status->object().Get<Ellipsis>()->Set(shown = text);
        money->SetText(sum);
        wear->SetText(App::Wear(*car));
        wear->SetColor(Data::CondColor(car->cond));
        if (bar) Ui::SetBar(bar, Travelled(*car));
    };
    // Run before it is stored: the row is filled at once, and the stored copy already knows the
    // text on show.
    update();
    updates->push_back(update);
}

}  // namespace

void LogisticApp::Vehicles(Ui& ui, const List<Car>& fleet) {
    // Search and filters get the whole fleet and are built before the result is known, so they
    // remain for changing when nothing is found.
    Search(ui);
    Filters(ui, fleet);
    const auto wanted = Wanted(fleet);
    if (wanted.empty())
        return ui.Empty(Ic::Search, "Ничего не нашлось", "Смените фильтр или очистите поиск.");
    const int total = static_cast<int>(wanted.size());
    const int shown = std::min(total, Widgets::PageSize(FleetList, PageRows));
    auto list = ui.List();
    // Shared, because the rows fill it now and the live action reads it after this method has
    // returned.
    auto updates = std::make_shared<std::vector<Action>>();
    for (int i = 0; i < shown; i++) Row(list.Custom(), wanted[static_cast<size_t>(i)], updates);
    ui.Live(
        [updates] {
            for (auto& update : *updates) update();
        },
        1);
    Widgets::MoreButton(ui, FleetList, shown, total, PageRows);
}
