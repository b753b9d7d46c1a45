// Work on one car with the garage's own tools.
#include <algorithm>

#include "Apps/Garage/CarPanels.h"
#include "Apps/Garage/GarageApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Workshop.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Selling.h"
#include "UI/Kit/ScrollKeep.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using Engine::Strings::Fixed;
using Engine::Strings::Format;

namespace {

// Builds the page for one car: its condition, the job under way if there is one, then a card for
// each entry of Data::Ops(). A card asks Game::OpCheck for a refusal, and that text, empty when
// the work is allowed, decides the icon's colour, the button and the notice. A tap goes through
// Start, where Game::StartOp gives its own answer, so the card shows only what was true when it
// was drawn.
constexpr std::array OpIcons{Ic::Spark,   Ic::Gear, Ic::Car,        Ic::Sun,  Ic::Bolt,
                             Ic::Toolbox, Ic::Fire, Ic::Brightness, Ic::Gauge};

void UnderWay(Ui& ui, const Car& car) {
    Ui card = ui.In(ui.Card(16, 6, ui.T.accent.WithAlpha(0.12f)));
    card.W(car.busyWhat, 15, U::Wt::SemiBold, ui.T.accent2);
    // The bar's start is worked back from its end: with busyUntil at 1000 and JobSeconds giving
    // 60, it runs from 940 to 1000.
    Widgets::BusyProgress(card, car.busyUntil - CarPanels::JobSeconds(car, 20), car.busyUntil, "В работе");
}

std::string Effect(const Car& car, const WorkOp& op) {
    // A chip job raises the stage, not the condition. The target stops at 3: stage 1 reads 1→2,
    // stage 3 reads 3→3.
    if (op.chip)
        return Format("Stage {0}→{1}",
                      {std::to_string(car.stage), std::to_string(std::min(car.stage + 1, 3))});
    return Format("+{0}% до {1}%", {Fixed(op.gain, 0), Fixed(op.cap, 0)});
}

// Adds at most one line. A tool refusal shows in any state of the car, other refusals only while
// it is idle. With no refusal, the condition limit shows if the work needs no mileage or the car
// has not driven enough.
void Notice(Ui& card, const Car& car, const WorkOp& op, const Game::Refusal& why) {
    // Refusals are told apart by their first words, so this prefix and the one below must stay in
    // step with the texts that OpCheck returns.
    if (why.starts_with("Нужен инструмент")) {
        card.W("Нужно: " + Data::At(Data::Tools(), op.tool).name, 12, U::Wt::Medium, GarageApp::Red);
    } else if (!why.empty() && car.state == CarState::Idle) {
        const bool done = why.starts_with("Уже сделано");
        card.W(why, 12, U::Wt::Medium, done ? GarageApp::Green : Signal::Amber);
    } else if (why.empty() && op.belowCond <= 100 && (op.needKm < 1 || Game::RealKm(car) < op.needKm)) {
        // Another repair may lift the car above it: then this one is refused.
        card.W("Только пока состояние ниже " + Fixed(op.belowCond, 0) + "%", 12, U::Wt::Medium,
               Signal::Amber);
    }
}

// Buyers pay only so much for a car from a dealer or a player's brand: most are worth that before any tuning.
bool SellsForNoMore(const Car& car, const WorkOp& chip) {
    if (car.stolen || car.stage >= 3 || !Game::Buyers::Resold(car)) return false;
    // The stage is raised on a copy, so the player's car stays as it is. If the price goes from
    // 900 000 to 920 000 and the work costs 35 000, the gain of 20 000 is smaller and the card
    // warns.
    Car tuned = car;
    tuned.stage++;
    return Game::Brings(tuned) - Game::Brings(car) < Game::OpCost(car, chip);
}

void Start(Car& car, const WorkOp& op, ObjectRef page) {
    auto why = Game::StartOp(car, op);
    Phone::I->Res(why, "Работа началась");
    if (why.empty()) ScrollKeep::ToTop(page);  // where its progress is seen
}

void Operation(Ui& ui, const std::shared_ptr<Car>& car, size_t index) {
    const WorkOp& op = Data::Ops()[index];
    const auto why = Game::OpCheck(*car, op);
    Ui card = ui.In(ui.Card(14, 8));
    Ui head = card.In(card.Row(-1, 12));
    // There are nine icons and the index wraps around, so a tenth operation gets the first icon
    // again.
    head.IconBadge(OpIcons[index % OpIcons.size()], why.empty() ? ui.T.accent : U::Hex("#4B5563"), 40);
    head.TwoLine(op.name, op.desc, 15);

    Ui row = card.In(card.Row(24, 6));
    row.Chip(Effect(*car, op), U::Hex("#22C55E"));
    row.Chip(std::to_string(op.seconds) + " сек", U::Hex("#64748B"));
    row.Chip(Fmt::Short(Game::OpCost(*car, op)), ui.T.accent);
    row.Flex();
    // The handler shares ownership of the car but holds op by reference, so the table's entry must
    // stay in place while the page is open.
    auto start = [car, &op, page = ui.Root] { Start(*car, op, page); };
    auto button = row.SmallButton("Делать", start, Btn::Primary, {.enabled = why.empty(), .h = 32, .w = 84});
    button->object().SetName("Do" + std::to_string(index));

    Notice(card, *car, op, why);
    if (op.chip && SellsForNoMore(*car, op))
        card.W("И с прошивкой рынок даст не больше " + Fmt::Rub(Game::Buyers::Limit(*car)), 12, U::Wt::Medium,
               Signal::Amber);
    if (auto last = Game::OpLast(*car, op))
        card.W("Последний раз: на " + Fmt::Km(last->km), 11, U::Wt::Regular, ui.T.sub2);
}

}  // namespace

void GarageApp::WorkPage(Ui& ui, int32_t carId) {
    // The page gets an id and looks the car up at each build, so a car that has gone gives the
    // empty page.
    auto car = Game::CarById(carId);
    if (!car) return ui.Empty(Ic::Car, "Машины нет", "");
    Ui row = ui.In(ui.Row(-1, 12));
    Widgets::ConditionRing(row, car->cond, 60, 14);
    row.TwoLine(Game::CarName(*car),
                "Ремонт в своём гараже вдвое дешевле СТО, но нужны инструменты. Каждая работа делается по "
                "регламенту: ТО — раз в 10 000 км, подвеска — раз в 30 000 км и только если она изношена, "
                "и\u00A0т.\u00A0д. В аренде пробег не растёт.");
    if (car->stolen) ui.Sub("Сначала легализуйте её в «Темках»: угнанную не купят.", 12);
    if (car->state == CarState::Work) UnderWay(ui, *car);
    for (size_t i = 0; i < Data::Ops().size(); ++i) Operation(ui, car, i);
}
