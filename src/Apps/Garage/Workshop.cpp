// The second tab: what stands on the lift, the tools, and the cars that could be next.
#include <algorithm>

#include "Apps/Garage/BayList.h"
#include "Apps/Garage/CarPanels.h"
#include "Apps/Garage/GarageApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Garage.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

namespace {

// Draws the workshop tab: jobs under way, the tools, then the ordinary cars that stand idle, worst
// condition first. Both car lists take their length from Widgets::PageSize and end with a
// MoreButton under the same key, so the two calls must agree on key and step. A tap on a car opens
// GarageApp::WorkPage, while a tool is bought from its card. A car list with nothing in it leaves
// out its heading too.
constexpr int BusyPage = 10, LiftPage = 25;
constexpr std::array ToolIcons{Ic::Wrench, Ic::Up,    Ic::Sun,        Ic::Bolt,
                               Ic::Fire,   Ic::Gauge, Ic::Brightness, Ic::Chart};

void OnLift(Ui& ui) {
    List<Car> busy;
    for (auto& car : Game::S->cars)
        if (car->state == CarState::Work) busy.push_back(car);
    if (busy.empty()) return;
    const int total = static_cast<int>(busy.size());
    // The page size may be larger than the list, and min keeps the loop inside it: three busy cars
    // with a page of ten give three cards.
    const int shown = std::min(Widgets::PageSize("gar.busy", BusyPage), total);
    ui.Section("Сейчас на подъёмнике · " + std::to_string(total));
    for (int i = 0; i < shown; ++i) {
        const Car& car = *busy[static_cast<size_t>(i)];
        Ui card = ui.In(ui.Card(14, 6));
        CarPanels::JobHead(card, Game::CarName(car), car.busyWhat, GarageApp::Amber, 36, 14);
        Widgets::BusyProgress(card, car.busyUntil - CarPanels::JobSeconds(car, 20), car.busyUntil, "Работа");
    }
    Widgets::MoreButton(ui, "gar.busy", shown, total, BusyPage);
}

void NextOnLift(Ui& ui) {
    auto idle = Bays::Ordinary();
    // Filtered before the count is taken, so the heading and the MoreButton speak only of cars
    // that can be put to work.
    std::erase_if(idle, [](auto& bay) { return bay.car->state != CarState::Idle; });
    if (idle.empty()) return;
    // The sort is stable: conditions 35, 80, 35 become 35, 35, 80, and the two equal cars keep
    // their order from one redraw to the next.
    std::ranges::stable_sort(idle, {}, [](auto& bay) { return bay.car->cond; });
    const int total = static_cast<int>(idle.size());
    const int shown = std::min(Widgets::PageSize("gar.lift", LiftPage), total);
    ui.Section("Поставить на подъёмник · " + std::to_string(total));
    auto list = ui.List();
    for (int i = 0; i < shown; ++i) {
        const Car& car = *idle[static_cast<size_t>(i)].car;
        list.Item(Ic::Car, GarageApp::Amber, Game::CarName(car),
                  Fmt::Pct(car.cond) + " · " + Data::CondName(car.cond), "", [ui, id = car.id] {
                      // Only the id goes into the new page, because the car may be gone by the
                      // time that page is built again.
                      ui.Push("Прокачка", [id](Ui& page) { GarageApp::WorkPage(page, id); });
                  });
    }
    Widgets::MoreButton(ui, "gar.lift", shown, total, LiftPage);
}

void ToolCard(Ui& ui, int32_t index) {
    const Tool& tool = Data::Tools()[static_cast<size_t>(index)];
    const bool owned = Game::HasTool(index), fits = Game::S->garage >= tool.garageReq;
    Ui card = ui.In(ui.Card(14, 8));
    Ui row = card.In(card.Row(-1, 12));
    // Owned wins over everything, then a large enough garage, then grey. The price plays no part
    // in the colour or in enabling the button; Game::BuyTool answers when it is tapped.
    auto color = owned ? U::Hex("#22C55E") : fits ? ui.T.accent : U::Hex("#4B5563");
    row.IconBadge(ToolIcons[static_cast<size_t>(index) % ToolIcons.size()], color, 44, {.radius = 14});
    row.TwoLine(tool.name, "Открывает: " + tool.desc, 15);
    if (owned) {
        row.Chip("Куплено", U::Hex("#22C55E"));
    } else {
        auto buy = [index, &tool] { Phone::I->Res(Game::BuyTool(index), "Куплено: " + tool.name, true); };
        row.SmallButton(Fmt::Short(tool.price), buy, Btn::Primary, {.enabled = fits, .w = 100});
    }
    // Tested apart from ownership, so a tool that he already has still names its garage if his
    // present one is smaller.
    if (!fits)
        card.W("Нужен гараж: " + Data::At(Data::Garages(), tool.garageReq).name, 12, U::Wt::Medium,
               GarageApp::Red);
}

}  // namespace

void GarageApp::Workshop(Ui& ui) {
    auto strip = U::New("hz", ui.Root);
    U::VL(strip, 0);
    Hazard(strip, 8);
    ui.Sub(
        "Свои инструменты позволяют чинить и тюнинговать машины вдвое дешевле СТО. Дорогие станки требуют "
        "гаража побольше.");
    OnLift(ui);
    ui.Section("Инструменты");
    ToolsPage(ui);
    NextOnLift(ui);
}

void GarageApp::ToolsPage(Ui& ui) {
    ui.Sub("Инструменты открывают новые виды работ. Для дорогих нужен гараж побольше.");
    // The position in the table is the tool's identity: HasTool and BuyTool are given the same
    // index that picked the entry.
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Tools().size()); ++i) ToolCard(ui, i);
}
