// Lines: the routes of buses and the shifts of lorries, with whoever works there.
#include "Game/Transport/Lines.h"

#include <algorithm>

#include "Apps/VodivOvod/LogisticApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Dashboard.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = LogisticApp;
using CarPtr = std::shared_ptr<Car>;

// Step by which the list of vehicles to choose from grows.
constexpr int Page = 20;
const std::string NB = Fmt::NB;

// Two decimals with a decimal comma: 1.25 becomes "×1,25".
std::string Times(float factor) {
    return "×" + Strings::Replace(Strings::Fixed(static_cast<double>(factor), 2), ".", ",");
}
bool Idle(const CarPtr& car) { return car->state == CarState::Idle; }

const BusRoute& Route(int32_t i) { return Data::At(Data::BusRoutes(), i); }
std::string Place(int32_t route) { return Route(route).intercity ? "Межгород" : "Город"; }

// Routes and shifts differ in their tables and their words.
struct Work {
    int32_t kind;  // of the vehicles
    Color color;
    Ic icon, vehicle;
    // The job text of a line; Game::OnLine counts by it who works there.
    std::string (*job)(int32_t line);
    // What this very vehicle would bring on the line, so the sum differs from one vehicle to
    // another.
    int64_t (*income)(const Car& car, int32_t line);
    // Puts the vehicle to work. An empty refusal means that it has started.
    Game::Refusal (*start)(Car& car, int32_t line);
    std::string (*name)(int32_t line);
    std::string (*about)(int32_t line);
    std::string (*prefix)(int32_t line);  // before how many work there
    // "places" follows the number in "до N", "send" is the label of a line card's button, and
    // "full" replaces it when no place is left.
    const char *places, *full, *send;
    const char* unit;  // of CarModel::cap
};

// Lives at namespace scope for the whole run, which is why buttons and sheets may hold a Work by
// reference. The lambdas capture nothing, or they would not convert to the plain function pointers
// of the struct.
const Work buses{.kind = CarModel::Bus,
                 .color = App::Bus,
                 .icon = Ic::Bus,
                 .vehicle = Ic::Bus,
                 .job = Game::BusJob,
                 .income = Game::BusIncome,
                 .start = Game::StartBus,
                 .name = [](int32_t i) { return Route(i).name; },
                 .about = [](int32_t i) { return Place(i) + " · пассажиропоток " + Times(Route(i).mult); },
                 .prefix = [](int32_t i) { return Place(i) + " · "; },
                 .places = "автобусов",
                 .full = "Маршрут заполнен",
                 .send = "Выпустить автобус",
                 .unit = " мест"};
// A shift has no town or intercity place, so its prefix is empty and a card starts at once with
// how many work there.
const Work trucks{
    .kind = CarModel::CityTruck,
    .color = App::Cargo,
    .icon = Ic::Cargo,
    .vehicle = Ic::Truck,
    .job = Game::CargoJob,
    .income = Game::CargoIncome,
    .start = Game::StartCargo,
    .name = [](int32_t i) { return Data::At(Data::CargoShifts(), i).first; },
    .about = [](int32_t i) { return "Ставка подрядчика " + Times(Data::At(Data::CargoShifts(), i).second); },
    .prefix = [](int32_t) { return std::string(); },
    .places = "грузовиков",
    .full = "Смена заполнена",
    .send = "Отправить грузовик",
    .unit = " т"};

// A line is a row of the table for its kind, so valid numbers run from 0 to Count - 1 and the same
// number serves name, job, income and start.
int32_t Count(const Work& work) {
    return static_cast<int32_t>(work.kind == CarModel::Bus ? Data::BusRoutes().size()
                                                           : Data::CargoShifts().size());
}

std::string OnLine(int32_t working) {
    return Format("на линии {0} из {1}", {Fmt::Plain(working), Fmt::Plain(Game::PerLine)});
}

void PerMinute(Ui& row, int64_t income, int size) {
    row.Fixed(Fmt::Short(income) + "/мин", size, App::Green, 96, Align::MiddleRight, FontStyle::Bold);
}

// The page

void Assign(const Work& work, int32_t line);

// By the price p1 of the model; of equals the first wins. Busy vehicles count too, since the
// result serves only as a measure of income. An empty list gives null.
CarPtr Dearest(const List<Car>& cars) {
    auto best = std::ranges::max_element(cars, {}, [](auto& car) { return Game::M(*car).p1; });
    return best == cars.end() ? nullptr : *best;
}

// The income shown is an estimate for the dearest vehicle owned, whoever is sent in the end.
// Without any vehicle, best is null and the sum is left out.
void LineCard(Ui& ui, const Work& work, int32_t line, const CarPtr& best, bool anyIdle) {
    const int32_t working = Game::OnLine(work.job(line));
    const bool full = working >= Game::PerLine;
    // An empty line shows how many it can take instead of "0 из N".
    const auto who = working > 0 ? OnLine(working) : "до " + Fmt::Plain(Game::PerLine) + " " + work.places;
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(work.icon, work.color, 38);
    row.TwoLine(work.name(line), work.about(line) + " · " + who, 14);
    if (best) PerMinute(row, work.income(*best, line), 13);
    // Pressing needs both a free place and an idle vehicle. The label speaks only of the place, so
    // a line with room but no idle vehicle shows its usual words, greyed.
    card.Button(full ? work.full : work.send, [&work, line] { Assign(work, line); }, Btn::Glass,
                {.icon = work.vehicle, .enabled = !full && anyIdle, .h = 38});
}

void LineCards(Ui& ui, const Work& work, const List<Car>& cars) {
    // Found once for all the cards, as neither depends on the line.
    const auto best = Dearest(cars);
    const bool anyIdle = std::ranges::any_of(cars, Idle);
    for (int32_t line = 0; line < Count(work); line++) LineCard(ui, work, line, best, anyIdle);
}

// A vehicle for a line

void Send(const Work& work, int32_t carId, int32_t line, const Action& close) {
    // The vehicle is looked up when the button is pressed, since the sheet may have been open for
    // a while and the id may no longer lead to one.
    const auto car = Game::CarById(carId);
    const auto why = car ? work.start(*car, line) : Game::NoCar;
    // Only success closes the sheet. After a refusal it stays, and the player can pick another
    // vehicle.
    if (why.empty()) close();
    Phone::I->Res(why, "Техника вышла на линию");
}

// The reference to the car is used only while the card is built; the button keeps the id, and Send
// finds the car anew.
void Candidate(Ui& ui, const Work& work, const Car& car, int32_t line) {
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(work.vehicle, work.color, 38);
    row.TwoLine(Game::CarName(car), Fmt::Pct(car.cond) + " · " + Fmt::Plain(Game::M(car).cap) + work.unit,
                14);
    PerMinute(row, work.income(car, line), 14);
    card.Button("Выпустить", [&work, id = car.id, line, close = ui.Close] { Send(work, id, line, close); },
                {.h = 40, .textSize = 14});
}

void Assign(const Work& work, int32_t line) {
    // Ids of the vehicles idle when the sheet opens. The sheet owns a copy of this list, so its
    // entries and their order stay put while it is redrawn.
    std::vector<int32_t> candidates;
    for (auto& car : App::Heavy(work.kind))
        if (Idle(car)) candidates.push_back(car->id);
    Phone::I->Sheet(
        work.name(line),
        [&work, line, candidates](Ui& ui) {
            if (candidates.empty())
                return ui.Empty(Ic::Truck, "Свободной техники нет", "Вся техника в работе или на ремонте.");
            const int total = static_cast<int>(candidates.size());
            // With 45 candidates and a page size of 20, 20 cards are built and MoreButton gets
            // both numbers.
            const int shown = std::min(total, Widgets::PageSize("logi.pick", Page));
            // An id that no longer leads to a vehicle is passed over, though it still counts in
            // the total.
            for (int i = 0; i < shown; i++)
                if (auto car = Game::CarById(candidates[static_cast<size_t>(i)]))
                    Candidate(ui, work, *car, line);
            Widgets::MoreButton(ui, "logi.pick", shown, total, Page);
        },
        &App::th);
}

// A line for a vehicle

void Choice(Ui& ui, const Work& work, const Car& car, int32_t line) {
    const int32_t working = Game::OnLine(work.job(line));
    // Fullness is judged when the card is built; it sets the text, the label and whether the
    // button can be pressed.
    const bool full = working >= Game::PerLine;
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(work.icon, work.color, 38);
    row.TwoLine(work.name(line), work.prefix(line) + (full ? "мест нет" : OnLine(working)), 14);
    PerMinute(row, work.income(car, line), 14);
    card.Button(full ? "Мест нет" : "Выпустить",
                [&work, id = car.id, line, close = ui.Close] { Send(work, id, line, close); },
                {.enabled = !full, .h = 40, .textSize = 14});
}

}  // namespace

void LogisticApp::Lines(Ui& ui) {
    // Each kind is filtered once, and the list then serves the heading, the cards and the check
    // for an empty fleet.
    const auto ofBuses = Heavy(CarModel::Bus), ofTrucks = Heavy(CarModel::CityTruck);
    Kit::Head(ui, "Автобусные маршруты · автобусов" + NB + Fmt::Plain(std::ssize(ofBuses)), ui.T.accent);
    ui.Sub(
        "Доход идёт каждую минуту, пока автобус на линии. Межгород — только большие автобусы (от 40 мест). "
        "Износ ≈0,25%/мин.",
        12);
    LineCards(ui, buses, ofBuses);

    Kit::Head(ui, "Грузовые смены по городу · грузовиков" + NB + Fmt::Plain(std::ssize(ofTrucks)),
              ui.T.accent);
    ui.Sub("КАМАЗы, самосвалы и фургоны на подрядах. Доход каждую минуту, износ ≈0,3%/мин.", 12);
    LineCards(ui, trucks, ofTrucks);
    // Offered only when both lists are empty: one bus is enough to hide it.
    if (ofBuses.empty() && ofTrucks.empty())
        ui.Button("Купить технику в VerozIvovе", ToCatalog, {.icon = Ic::Truck, .h = 46});
}

void LogisticApp::LinePick(int32_t id) {
    const auto vehicle = Game::CarById(id);
    // Checked before the sheet opens, so a vehicle that is gone gives a message and no empty
    // sheet.
    if (!vehicle) return Phone::I->Toast(Game::NoCar, true);
    // Whatever is not a bus gets the shifts, so callers must not pass a tractor unit; SendButton
    // turns those away to the exchange first.
    const auto& work = Game::M(*vehicle).kind == CarModel::Bus ? buses : trucks;
    Phone::I->Sheet(
        work.kind == CarModel::Bus ? "Маршрут для автобуса" : "Смена для грузовика",
        [&work, id](Ui& ui) {
            // Looked up again at each build, because the vehicle can be sold while the sheet is
            // open.
            const auto car = Game::CarById(id);
            if (!car) return ui.Empty(Ic::Truck, "Техники больше нет", "Её продали или списали.");
            ui.Sub(Game::CarName(*car) + " · " + Wear(*car));
            for (int32_t line = 0; line < Count(work); line++) Choice(ui, work, *car, line);
        },
        &th);
}
