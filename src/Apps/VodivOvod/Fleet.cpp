// The player's vehicles with their papers, their state and their worth.
#include <algorithm>

#include "Apps/VodivOvod/VodivOvodApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/Buyout.h"
#include "UI/Kit/Gradually.h"
#include "UI/Links.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = VodivOvodApp;
using CarPtr = std::shared_ptr<Car>;

constexpr int Page = 25;
// The page size is kept under this key. Use it for reset, reading and the button alike, or the
// list won't grow or go back.
constexpr const char* FleetList = "tt.fleet";

struct Choice {
    int32_t kind = 0;  // 0: all, else CarModel::kind
};
Game::OfPlayer<Choice> choice;

// Called before the choice of kind is applied, so these figures are about the whole fleet
// whichever tab is open.
void Figures(Ui& ui, const List<Car>& fleet) {
    int64_t worth = 0;
    for (auto& car : fleet) worth += Game::Value(*car);
    // The list holds pointers, so the state is taken out of each vehicle before it is compared.
    const auto working = std::ranges::count(fleet, CarState::Line, [](auto& car) { return car->state; });
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Truck, "Техники", std::to_string(fleet.size()), ui.T.accent);
    grid.Stat(Ic::Route, "В работе", std::to_string(working), App::Green);
    grid.Stat(Ic::Chart, "Стоимость", Fmt::Short(worth), U::Hex("#60A5FA"));
}

// Covers all vehicles of the chosen kind without a valid policy, also those beyond the rows on
// show. If 3 of 5 lack one at 20 000 each, the button says 3 and offers 60 000. When none lacks
// it, nothing is drawn.
void KaskoButton(Ui& ui, const List<Car>& shown) {
    List<Car> without;
    int64_t price = 0;
    for (auto& car : shown) {
        if (Game::KaskoOk(*car)) continue;
        without.push_back(car);
        price += Game::KaskoCost(*car);
    }
    if (without.empty()) return;
    ui.Sub(Game::KaskoPaysFor, 12);
    ui.Button(Strings::Format("КАСКО на технику без полиса · {0} · {1}",
                              {std::to_string(without.size()), Fmt::Short(price)}),
              [=] { Links::KaskoForAll(without, price); }, Btn::Glass,
              {.icon = Ic::Shield, .h = 42, .textSize = 13});
}

void Head(Ui& card, const Car& car) {
    const auto& model = Game::M(car);
    const Color state = Widgets::StateColor(car, card.T);
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(model.kind == CarModel::Bus ? Ic::Bus : Ic::Truck, state, 44);
    Ui column = row.In(row.Group(2));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(Game::CarName(car), 15, U::Wt::SemiBold, card.T.text);
    column.W(
        App::Cap(model) + " · " + Fmt::Km(car.mileage) + " · " + Plates::Pretty(car.plateNum, car.plateReg),
        12, U::Wt::Regular, card.T.sub);
    column.W(Game::StateName(car), 12, U::Wt::Medium, state);
}

// Takes the page beside the card because the repair page has to be pushed from the page and not
// from a card within it. VehicleCard calls this only for idle vehicles.
void Actions(Ui& card, const Ui& page, const CarPtr& car) {
    Ui row = card.In(card.Row(40, 8));
    // Leads to the first tab, the dispatcher's, and sends nothing out by itself. It relies on that
    // tab staying at 0, as does the button in Fleet.
    row.FlexButton("В работу", [] { Phone::I->SelectTab(0); }, {.h = 40});
    row.FlexButton("СТО",
                   [page, id = car->id] { page.Push("СТО", [id](Ui& ui) { Links::RepairPage(ui, id); }); },
                   Btn::Glass, {.h = 40});
    row.FlexButton("Продать", [car] { Links::SellCar(car); }, Btn::Glass, {.h = 40});
    // The price is shown even when the state won't buy; any reason from DumpCheck only disables
    // the button.
    card.Button("Госвыкуп · " + Fmt::Rub(Game::DumpPrice(*car)), [car] { Links::SellToState(car); },
                Btn::Glass, {.icon = Ic::Bank, .enabled = Game::DumpCheck(*car).empty(), .h = 40});
}

void VehicleCard(Ui& ui, const Ui& page, const CarPtr& car) {
    const Color condition = Data::CondColor(car->cond);
    const bool kasko = Game::KaskoOk(*car);
    auto answer = [](bool ok) { return std::string(ok ? "есть" : "нет"); };
    Ui card = ui.In(ui.Card(14, 8));
    Head(card, *car);
    card.KV("Состояние", Fmt::Pct(car->cond), condition);
    card.Bar(car->cond / 100, condition, 5);
    card.KV("Оценка", Fmt::Rub(Game::Value(*car)));
    // The colour speaks for KASKO alone, although the line tells of both policies.
    card.KV("ОСАГО / КАСКО", answer(Game::OsagoOk(*car)) + " / " + answer(kasko),
            kasko ? App::Green : App::Red);
    card.Button("Документы · ОСАГО · КАСКО", [car] { Links::CarDocs(car); }, Btn::Glass,
                {.icon = Ic::Doc, .h = 38});
    // A vehicle that is working or otherwise engaged shows its papers but no actions.
    if (car->state == CarState::Idle) Actions(card, page, car);
}

}  // namespace

void VodivOvodApp::Fleet(Ui& ui) {
    // A copy of the list, so the erasing here and below takes nothing from the player's record.
    // The vehicles themselves are shared.
    auto fleet = Game::S->cars;
    std::erase_if(fleet, [](auto& car) { return Game::M(*car).kind == CarModel::Ordinary; });
    Figures(ui, fleet);
    if (fleet.empty())
        return ui.Empty(Ic::Truck, "Парк пуст",
                        "Купите автобус, тягач или грузовик в каталоге — и запускайте в работу через "
                        "«Диспетчерской».");
    ui.Button("Диспетчерская", [] { Phone::I->SelectTab(0); }, Btn::Glass, {.icon = Ic::Route, .h = 44});
    // The position of the tab is the kind, with 0 for all, so the tabs must follow the numbering
    // of CarModel. Catalog has no tab for all and therefore shifts by one.
    ui.Segments({"Все", "Автобусы", "Тягачи", "Грузовики"}, choice->kind, [](int picked) {
        choice->kind = picked;
        Widgets::ResetPage(FleetList);
        Phone::I->RefreshNow();
    });
    // Before the insurance button and the count of rows, as both are meant for the chosen kind
    // only.
    if (choice->kind > 0) std::erase_if(fleet, [](auto& car) { return Game::M(*car).kind != choice->kind; });
    KaskoButton(ui, fleet);

    const int total = static_cast<int>(fleet.size());
    const int shown = std::min(Widgets::PageSize(FleetList, Page), total);
    Ui list = ui.In(ui.Group(12));
    // The builder owns copies of the list and of the page, so it can be called after this method
    // has returned.
    Gradually(list, shown, [fleet, page = ui](Ui& part, int i) {
        VehicleCard(part, page, fleet[static_cast<size_t>(i)]);
    });
    Widgets::MoreButton(ui, FleetList, shown, total, Page);
}
