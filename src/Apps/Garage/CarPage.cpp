// The page of one car, from its photo to what can be done with it.
#include <algorithm>
#include <cmath>

#include "Apps/Garage/BayList.h"
#include "Apps/Garage/CarPanels.h"
#include "Apps/Garage/GarageApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Garage.h"
#include "Game/Cars/Odometer.h"
#include "Game/Cars/Performance.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Selling.h"
#include "Net/Sync/Social.h"
#include "UI/Cars/PerfUi.h"
#include "UI/Cars/Rarity.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Fixed;
using Strings::Format;

namespace {

void Head(Ui& ui, const Car& car) {
    ui.Photo(car.model, car.color, 230, 18, &car);
    Ui row = ui.In(ui.Row(-1, 14));
    Widgets::ConditionRing(row, car.cond, 74, 17);
    auto column = row.Group(3);
    // The text column takes the width the ring leaves, and its minimum of 0 lets long names give
    // way.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui texts = row.In(column);
    texts.Title(Game::M(car).name, 21);
    texts.W(Data::CondPhrase(car.cond), 14, U::Wt::SemiBold, Data::CondColor(car.cond));
    texts.Sub(Game::StateName(car));
}

void Chips(Ui& ui, const Car& car) {
    const int32_t region = Game::CarRegion(car);
    Ui place = ui.In(ui.Row(24, 6));
    place.Chip(Game::RegionOf(region).city, ui.T.accent);
    if (Game::HasShowroom(region)) place.Chip("свой автосалон", GarageApp::Green);
    if (car.coll) place.Chip("★ коллекция", U::Hex("#FFD66B"));

    Ui serial = ui.In(ui.Row(24, 6));
    serial.Chip(Game::Serial(car), ui.T.sub);
    // A count of zero or less shows no chip, so the page does not claim that there are none.
    if (int32_t count = Net::CarCount(car.model); count > 0)
        serial.Chip("на сервере: " + Fmt::Num(count) + " шт.", ui.T.sub);
}

void Facts(Ui& ui, const Car& car) {
    const Perf perf = Game::PerfOf(car);
    Ui grid = ui.In(ui.Grid(4, 64, 8));
    Widgets::Spec(grid, "Год", std::to_string(car.year));
    // Shown in thousands: 148000 becomes 148.
    Widgets::Spec(grid, "Пробег", std::to_string(car.mileage / 1000) + " т. км");
    Widgets::Spec(grid, "Мощность", Fixed(perf.hp, 0) + " л.с.");
    Widgets::Spec(grid, "0–100", Fmt::Dec(perf.accel) + " с");
}

// What only ordinary cars have: a bay, a place in the collection, extras and tuning.

void CollectionSwitch(Ui& ui, const Car& car) {
    // The switch keeps the id and finds the car again when pressed, because it may have gone since
    // the page was built; then nothing is changed and no toast appears. The car found there hides
    // the const parameter of the same name and is the one that can be written to.
    auto changed = [id = car.id, refresh = ui.Refresh](bool on) {
        auto car = Game::CarById(id);
        if (!car) return;
        car->coll = on;
        // The change is marked before the refresh, which then draws the page with the new value.
        Game::MarkChanged();
        Phone::I->Toast(on ? "Машина в коллекции" : "Машина снова в рабочем гараже");
        refresh();
    };
    ui.List().Toggle(
        Ic::Star, U::Hex("#FFD66B"), "В коллекции",
        "Выставочная машина: свой раздел гаража, не подставляется в Divazida и в «Выпустить на линию»",
        car.coll, changed);
}

std::string ExtrasLabel(const Car& car) {
    auto label = Format("Апгрейды: тонировка, звук, диски… · {0}/{1}",
                        {std::to_string(Game::ModCount(car)), std::to_string(Game::Mods().size())});
    // An added value below 1 is left out of the label.
    return car.modsValue >= 1 ? label + " · +" + Fmt::Short(car.modsValue) : label;
}

std::string TuningLabel(const Car& car) {
    const int32_t levels = Game::TuneLevels(car);
    return levels < 1 ? "Тюнинг и характеристики"
                      : "Тюнинг и характеристики · " + std::to_string(levels) + " ур.";
}

// Needs an ordinary car that is among the player's cars, since only those have a bay and the found
// entry is used straight away. CarPage checks the kind before the call.
void Passenger(Ui& ui, const Car& car) {
    CollectionSwitch(ui, car);
    const int32_t id = car.id;
    // The number is not stored in the car; it follows from its place among the ordinary cars and
    // is worked out again at each build.
    const auto bays = Bays::Ordinary();
    auto bay = std::ranges::find(bays, id, [](auto& bay) { return bay.car->id; });
    ui.Button("Парковочное место " + GarageApp::BayName(bay->n) + " · переставить",
              [id] { GarageApp::BaySheet(id); }, Btn::Glass, {.icon = Ic::Garage, .h = 40, .textSize = 14});
    // This helper refers to the local ui and serves only during the build, while the actions
    // handed to it copy ui and the id for later.
    auto button = [&](const std::string& label, Ic icon, Action action) {
        ui.Button(label, std::move(action), Btn::Glass, {.icon = icon, .h = 44});
    };
    button(ExtrasLabel(car), Ic::Spark,
           [ui, id] { ui.Push("Апгрейды", [id](Ui& page) { GarageApp::ModsPage(page, id); }); });
    button(TuningLabel(car), Ic::Gauge,
           [ui, id] { ui.Push("Тюнинг", [id](Ui& page) { PerfUi::TuningPage(page, id); }); });
    // Offered only when at least a full thousand can be taken off: with a minimum of 60000, a
    // reading of 60999 shows no button and 61000 does.
    if (car.mileage - Game::RollbackMin(car) > 999)
        button("Скрутить пробег · сейчас " + Fmt::Km(car.mileage), Ic::History,
               [id] { GarageApp::MileageSheet(id); });
}

// What is wrong with it, and what it has brought

void Diagnosis(Ui& ui, const Car& car) {
    struct Verdict {
        Ic icon;
        const char *color, *text;
    };
    // The first rule that fits decides, so the order matters. The tables of serious and minor
    // defects go first and need the whole line to match. On a stolen car each remaining line is
    // then marked as wanted, which is why the search for words from the car's past is reached only
    // for other cars.
    auto judge = [&car](const std::string& line) -> Verdict {
        if (std::ranges::count(Data::DefectsBad(), line)) return {Ic::Warn, "#EF4444", "Серьёзная проблема"};
        if (std::ranges::count(Data::DefectsMid(), line)) return {Ic::Info, "#F59E0B", "Мелкий недочёт"};
        if (car.stolen) return {Ic::Warn, "#EF4444", "В розыске"};
        // Here a part of the line is enough, unlike in the tables above.
        for (auto* past : {"ДТП", "скручен", "повреждение"})
            if (Strings::Contains(line, past)) return {Ic::Info, "#F59E0B", "Обратите внимание"};
        return {Ic::Check, "#22C55E", "В порядке"};
    };
    ui.Section("Диагностика");
    auto list = ui.List();
    for (auto& line : Strings::Split(car.defects, "\n")) {
        // Empty lines are skipped, so a car without recorded defects gets the heading and no
        // items.
        if (line.empty()) continue;
        auto [icon, color, text] = judge(line);
        list.Item(icon, U::Hex(color), Strings::Literal(line), text, "", {});
    }
}

void Finances(Ui& ui, const Car& car) {
    // Both the purchase and the repairs are taken off: a price of 500000, paid 380000 and invested
    // 40000, leaves 80000.
    const int64_t price = Game::Brings(car), profit = price - car.paid - car.invested;
    ui.Section("Финансы");
    Ui card = ui.In(ui.Card());
    card.KV("Куплено за", Fmt::Rub(car.paid));
    card.KV("Вложено в ремонт", Fmt::Rub(car.invested));
    // When the sale would bring exactly the car's value, the line is called the market price;
    // otherwise it names what the sale brings.
    card.KV(price == Game::Value(car) ? "Рыночная цена" : "Продажа принесёт", Fmt::Rub(price), ui.T.accent2);
    card.Sep();
    // Breaking even counts as no loss and is shown in green.
    card.KV("Потенциальная прибыль", Fmt::RubSigned(profit), profit < 0 ? GarageApp::Red : GarageApp::Green,
            16);
}

// Tells a car held in a deal, which may come back, from one that is gone for good.
void Missing(Ui& ui, int32_t id) {
    const bool offered = std::ranges::any_of(Game::S->netHeld, [id](auto& held) {
        // A held car is stored as JSON, so each one has to be read before its id can be compared.
        // One that cannot be read is passed over.
        const auto car = Engine::Json::Read<Car>(held->car);
        return car && car->id == id;
    });
    if (offered)
        ui.Empty(Ic::Tag, "Машина продаётся",
                 "Пока её нет в гараже. Если сделки не будет, она вернётся сюда.");
    else
        ui.Empty(Ic::Car, "Машины больше нет", "Она продана, угнана или списана.");
}

}  // namespace

// The page keeps only the id and looks the car up at each build, so a car sold or lost while the
// page is open leads to Missing() instead of a stale record. The helpers that only draw get a
// plain reference; the panels at the end get the shared pointer, because their buttons keep the
// car.
void GarageApp::CarPage(Ui& ui, int32_t id) {
    auto car = Game::CarById(id);
    if (!car) return Missing(ui, id);
    Head(ui, *car);
    Chips(ui, *car);
    Facts(ui, *car);
    Rarity::StoryCard(ui, *car);
    // Other kinds have no bay, so the bay, collection, extras and tuning controls are left out for
    // them.
    if (Game::M(*car).kind == CarModel::Ordinary) Passenger(ui, *car);
    Diagnosis(ui, *car);
    Finances(ui, *car);
    // Exactly one of the two panels is drawn: an idle car offers actions, a busy one shows what it
    // is doing.
    if (car->state == CarState::Idle)
        CarPanels::Actions(ui, car);
    else
        CarPanels::Now(ui, car);
}
