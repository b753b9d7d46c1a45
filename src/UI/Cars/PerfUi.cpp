/*
 * Builds the phone screens that show a car's figures and let the player raise them. TuningPage
 * looks the car up by id, draws Card and then one System per tuning branch, and its buttons push
 * Workshop, where the tools that unlock those branches are bought. The builders keep no state of
 * their own: they read Game while drawing, and changes wait for a button's callback, which hands
 * Game's answer to Phone::I->Res. A branch is a plain index, shared by the tables of names, icons,
 * descriptions and tools, so these must keep the same order.
 */
#include "UI/Cars/PerfUi.h"

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Performance.h"
#include "Game/Cars/Tuning.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Fixed;

namespace PerfUi {
namespace {

const Color Green = Signal::Green, Amber = Signal::Amber, Red = Signal::Red, Blue = Signal::Blue,
            Violet = U::Hex("#A78BFA"), Slate = U::Hex("#64748B");

void Tile(Ui& ui, const std::string& key, const std::string& value, const std::string& sub, Color color) {
    auto tile = U::Img(ui.Root, color.WithAlpha(0.1f), 14, "T");
    U::VL(tile, 1, 12, 12, 8, 8, Align::MiddleLeft);
    U::TxtW(tile, key, 11, White.WithAlpha(0.55f), Align::MiddleLeft, U::Wt::Medium);
    U::TxtW(tile, value, 18, White, Align::MiddleLeft, U::Wt::Bold)->SetBestFit(12, 18);
    U::TxtW(tile, sub, 11, color, Align::MiddleLeft, U::Wt::SemiBold);
}

// The five marks of a system's level.
void Marks(Ui& card, int32_t level) {
    auto row = card.Row(10, 4);
    // Zero width with a flexible share of 1 makes the marks split the row evenly. At level 3 the
    // marks 0, 1 and 2 are lit and the rest stay pale.
    for (int32_t i = 0; i < Game::TuneMax; ++i)
        U::LE(U::Img(row, i < level ? card.T.accent : White.WithAlpha(0.12f), 3, "D"),
              {.h = 8, .w = 0, .flexW = 1});
}

void Improve(const std::shared_ptr<Car>& car, int32_t branch) {
    // The level is read before Tune runs, so that the message names the level being bought; read
    // afterwards, it would come out one too high.
    const auto level = Game::TuneLevel(*car, branch) + 1;
    const auto why = Game::Tune(*car, branch);
    // An empty reason means success. Res gets the reason either way, so a refusal is shown in
    // place of the new level.
    if (why.empty()) Sfx::Win();
    Phone::I->Res(why, Data::At(Game::TuneNames(), branch) + ": уровень " + std::to_string(level));
}

// Each figure of a car has its limit. The rating, a whole number, would miss what a slow car still gains.
bool NextLevelHelps(Car car, int32_t branch) {
    // The car came in by value, so the next level is tried on a copy and the player's own car
    // stays as it is.
    const Perf now = Game::RacePerf(car);
    Game::SetTune(car, branch, Game::TuneLevel(car, branch) + 1);
    const Perf next = Game::RacePerf(car);
    // Acceleration is a time in seconds, so less is better there, while the other two must grow.
    // Equal figures count as no help.
    return next.accel < now.accel || next.top > now.top || next.handling > now.handling;
}

void System(Ui& ui, const std::shared_ptr<Car>& car, int32_t branch, const Action& openWorkshop) {
    const int32_t level = Game::TuneLevel(*car, branch);
    const bool has = Game::HasTuneTool(branch);
    Ui card = ui.In(ui.Card(14, 8));
    Ui head = card.In(card.Row(-1, 12));
    head.IconBadge(Data::At(Game::TuneIcons(), branch), has ? ui.T.accent : Slate, 40);
    head.TwoLine(Data::At(Game::TuneNames(), branch), Data::At(Game::TuneDesc(), branch), 15);
    Marks(card, level);

    // Leaving here keeps the code below from trying or offering a level beyond TuneMax.
    if (level >= Game::TuneMax) return void(card.Sub("Максимальный уровень", 12));
    // This is just a note: the button still follows, and the player may buy a level that brings
    // nothing in a race.
    if (!NextLevelHelps(*car, branch)) card.Sub("Предел машины: гоночный рейтинг уже не вырастет", 12);
    if (has) {
        const int64_t cost = Game::TuneCost(*car, branch);
        // Money and state are checked as they stand while drawing. Game::Tune has its own say when
        // the button is pressed, and Improve shows its refusal.
        const bool can = Game::Spendable() >= cost && car->state == CarState::Idle;
        card.Button(Strings::Format("Уровень {0} · {1}", {std::to_string(level + 1), Fmt::Rub(cost)}),
                    [car, branch] { Improve(car, branch); }, {.icon = Ic::Up, .enabled = can, .h = 42});
    } else {
        card.Button("Нужно: " + Data::At(Game::TuneTools(), branch).name, openWorkshop, Btn::Glass,
                    {.icon = Ic::Lock, .h = 40, .textSize = 14});
    }
}

void AskToBuy(int32_t index) {
    const TuneTool& tool = Data::At(Game::TuneTools(), index);
    // The tool is captured by reference, so its table entry must outlive the alert.
    auto buy = [index, &tool] { Phone::I->Res(Game::BuyTuneTool(index), tool.name + ": установлено", true); };
    Phone::I->Alert(
        "Купить «" + tool.name + "»?",
        tool.desc + "\n\nСтоимость: " + Fmt::Rub(tool.price) + "." + Game::BesidesAccount(tool.price),
        {{"Отмена", {}, Btn::Ghost}, {"Купить", buy, Btn::Primary}});
}

void Equipment(ListUi& list, const Ui& ui, int32_t index) {
    const TuneTool& tool = Data::At(Game::TuneTools(), index);
    // A garage is an index into Data::Garages, and a higher one meets the demands of those below
    // it. A tool that does not fit turns grey and names the garage it needs, but its row still
    // opens the purchase dialog, where BuyTuneTool gives the answer.
    const bool owned = Game::HasTuneTool(index), fits = Game::S->garage >= tool.garageReq;
    auto desc = tool.desc;
    if (!fits) desc += " · нужен гараж «" + Data::At(Data::Garages(), tool.garageReq).name + "»";
    if (owned) {
        list.Item(tool.icon, Green, tool.name, desc, "✓", {}, Green);
        return;
    }
    list.Item(tool.icon, fits ? ui.T.accent : Slate, tool.name, desc, Fmt::Short(tool.price),
              [index] { AskToBuy(index); });
}

}  // namespace

void Card(Ui& ui, const Car& car) {
    const Perf p = Game::PerfOf(car), s = Game::BasePerf(car.model);
    // A gain must pass a small threshold before it is shown, or rounding could print a "+0". With
    // 100 hp as built, 100.8 still reads "сток", while 112 reads "+12 к стоку".
    auto against = [](bool better, const std::string& text) { return better ? text : std::string("сток"); };
    Ui card = ui.In(ui.Card(16, 12));
    Ui grid = card.In(card.Grid(2, 64));
    Tile(grid, "Мощность", Fixed(p.hp, 0) + " л.с.",
         against(p.hp > s.hp + 1, "+" + Fixed(p.hp - s.hp, 0) + " к стоку"), Red);
    // Here the subtraction is turned round, since a tuned car needs less time: 12.0 s as built and
    // 10.5 s now give a gain of 1.5 s.
    Tile(grid, "0–100 км/ч", Fmt::Dec(p.accel) + " с",
         against(p.accel < s.accel - 0.05f, "−" + Fmt::Dec(s.accel - p.accel) + " с"), Amber);
    Tile(grid, "Максималка", Fixed(p.top, 0) + " км/ч",
         against(p.top > s.top + 1, "+" + Fixed(p.top - s.top, 0)), Blue);
    Tile(grid, "Управляемость", Fixed(p.handling, 0) + " / 100",
         against(p.handling > s.handling + 0.5f, "+" + Fixed(p.handling - s.handling, 0)), Green);

    const int32_t levels = Game::TuneLevels(car);
    Ui row = card.In(card.Row(-1, 8));
    row.IconBadge(Ic::Trophy, Violet, 30);
    // The rating comes from RacePerf, the same figures that NextLevelHelps compares, whereas the
    // tiles above show PerfOf.
    row.TwoLine("Гоночный рейтинг " + std::to_string(Game::Rating(Game::RacePerf(car))),
                levels < 1 ? "Без тюнинга" : "Тюнинг: " + std::to_string(levels) + " ур. из 30", 14);
}

void TuningPage(Ui& ui, int32_t carId) {
    // The page holds an id, so the car may be gone by the time it is drawn; then an empty page
    // stands in for it.
    auto car = Game::CarById(carId);
    if (!car) return ui.Empty(Ic::Car, "Машины больше нет", "");
    ui.Photo(car->model, car->color, 170);
    ui.W(Game::CarName(*car), 19, U::Wt::Bold);
    ui.Sub(
        "Характеристики видите только вы. Соперники в «Заезде» не знают, что под капотом, — пока машина не "
        "выставлена на ReruDuvoе.",
        12);
    Card(ui, *car);
    ui.Section("Системы");
    // The Ui is captured by value because the buttons are pressed after this function has
    // returned.
    auto openWorkshop = [ui] { ui.Push("Мастерская", Workshop); };
    for (int32_t branch = 0; branch < static_cast<int32_t>(Game::TuneNames().size()); ++branch)
        System(ui, car, branch, openWorkshop);
    ui.Button("Мастерская: станки и инструменты", openWorkshop, Btn::Glass, {.icon = Ic::Toolbox, .h = 46});
}

void Workshop(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#3B2A6B"), U::Hex("#120A24")));
    hero.W("Тюнинг-мастерская", 22, U::Wt::Bold, White);
    hero.W(
        "Каждый станок открывает свою систему. Чем больше гараж — тем серьёзнее оборудование можно "
        "поставить.",
        13, U::Wt::Regular, White.WithAlpha(0.75f));
    hero.W("Ваш гараж: " + Data::At(Data::Garages(), Game::S->garage).name, 13, U::Wt::SemiBold,
           U::Hex("#C4B5FD"));
    auto list = ui.List();
    for (int32_t i = 0; i < static_cast<int32_t>(Game::TuneTools().size()); ++i) Equipment(list, ui, i);
}

}  // namespace PerfUi
