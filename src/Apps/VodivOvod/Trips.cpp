// Trips: the exchange of freight, and who takes it by himself.
#include "Game/Transport/Trips.h"

#include <algorithm>
#include <cmath>

#include "Apps/VodivOvod/LogisticApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Lines.h"
#include "UI/Dashboard.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = LogisticApp;

constexpr int Page = 20;
constexpr int32_t Dangerous = 5;  // row of Data::CargoTypes

std::string Way(const Contract& contract) {
    return Game::RegionOf(contract.from).city + " → " + Game::RegionOf(contract.to).city;
}
bool Idle(const std::shared_ptr<Car>& car) { return car->state == CarState::Idle; }

// Never more than there are, so loops may index up to the result.
int Shown(const char* key, size_t total) {
    return std::min(static_cast<int>(total), Widgets::PageSize(key, Page));
}

// Who goes by himself

void SetAuto(bool on) {
    Game::S->autoTrips = on;
    if (on)
        for (auto& car : Game::S->cars) car->noAutoTrips = false;
    Game::MarkChanged();
}

// Whom the dispatcher asks: all tractor units, and what the player has called back himself
List<Car> WithSwitch(List<Car> tractors) {
    for (auto& car : Game::S->cars) {
        const int32_t kind = Game::M(*car).kind;
        // Tractor units are in the list already, with or without the mark. Taking only the other
        // two kinds here avoids listing one twice.
        if (car->noAutoTrips && (kind == CarModel::Bus || kind == CarModel::CityTruck))
            tractors.push_back(car);
    }
    return tractors;
}

// One main switch, and below it a switch for each vehicle while the main one is on.
void AutoSwitches(Ui& ui, const List<Car>& vehicles) {
    const bool on = Game::S->autoTrips;
    auto list = ui.List();
    list.Toggle(Ic::Route, App::Trip, "Техника сама выходит в работу",
                on ? "Каждые 15 с: тягачи берут лучший заказ, автобусы и грузовики — свободные маршруты"
                   : "Выключено — технику отправляете вы",
                on, [refresh = ui.Refresh](bool now) {
                    // The state changes before the refresh, so that the page is rebuilt from the
                    // new value.
                    SetAuto(now);
                    refresh();
                });
    // With the main switch off the marks of single vehicles decide nothing on this page, so their
    // rows are left out.
    if (!on) return;
    const int shown = Shown("logi.auto", vehicles.size());
    for (int i = 0; i < shown; i++) {
        const auto& car = vehicles[static_cast<size_t>(i)];
        // The switch shows the opposite of noAutoTrips. A bus or lorry turned on here loses its
        // mark, and WithSwitch no longer picks it at the next build; a tractor unit stays listed.
        list.Toggle(App::KindIcon(*car), ui.T.sub, Game::CarName(*car),
                    Game::OnTrip(*car) ? "сейчас в рейсе"
                    : car->noAutoTrips ? "только вручную"
                                       : "берёт заявки сам",
                    !car->noAutoTrips, [car, refresh = ui.Refresh](bool now) {
                        car->noAutoTrips = !now;
                        Game::MarkChanged();
                        refresh();
                    });
    }
    Widgets::MoreButton(ui, "logi.auto", shown, static_cast<int>(vehicles.size()), Page);
}

// The exchange

// What the dearest tractor unit that could go would earn; without one, what is the least.
int64_t BestPrice(const List<Car>& tractors) {
    // Busy tractor units count only if none is idle. With an idle one of 3 million and a busy one
    // of 5 million the result is 3 million; with both busy it is 5 million. No tractor units give
    // 0.
    const bool anyIdle = std::ranges::any_of(tractors, Idle);
    int64_t price = 0;
    for (auto& car : tractors)
        if (Idle(car) || !anyIdle) price = std::max(price, Game::M(*car).p1);
    return price;
}

List<Contract> BestFirst(int64_t tractorPrice) {
    // A copy is sorted, so the order of the exchange itself stays as it was.
    auto contracts = Game::S->contracts;
    // Highest pay first. The sort is stable, so contracts of equal pay keep their order from the
    // exchange and do not swap places between builds.
    std::ranges::stable_sort(contracts, std::greater(),
                             [=](auto& contract) { return Game::ContractPayFor(*contract, tractorPrice); });
    return contracts;
}

void Chips(Ui& card, const std::shared_ptr<Contract>& contract) {
    Ui chips = card.In(card.Flow());
    if (Data::At(Data::CargoTypes(), contract->cargo).second >= 1.3f) chips.Chip("Дорогой груз", App::Trip);
    if (contract->cargo == Dangerous) chips.Chip("Опасный груз ×1,6", App::Red);
    // Holds the contract by shared pointer, so the countdown can go on reading its expiry even
    // after the exchange has dropped it.
    auto text = [contract] { return "Снимут через " + Game::TimeLeft(contract->expires); };
    // The first text element inside the chip is kept, so that Live can change the words without
    // building the card again.
    auto label = chips.Chip(text(), card.T.sub)->GetInside<Engine::Text>().front();
    card.Live([label, text] { label->SetText(text()); }, 1);
}

// The price is the one from BestPrice, the same for every card; what a particular tractor unit
// earns is worked out only in Candidate.
void ContractCard(Ui& ui, const std::shared_ptr<Contract>& contract, const List<Car>& tractors,
                  int64_t price) {
    // First the customer's rate for a tractor unit of this price, then what the bailiffs leave of
    // it. The sum per kilometre below uses the reduced pay as well.
    const int64_t pay = Game::AfterBailiffs(Game::ContractPayFor(*contract, price));
    Ui card = ui.In(ui.Card(14, 8));
    Ui row = card.In(card.Row());
    Ui left = row.In(row.Group(2));
    U::LE(left.Root, {.w = 0, .flexW = 1, .minW = 0});
    left.W(Way(*contract), 16, U::Wt::SemiBold, ui.T.text);
    // Minutes are rounded up before they become an integer: 12.2 is shown as 13.
    left.W(Format("{0} · {1} · ≈{2} мин в пути",
                  {Data::At(Data::CargoTypes(), contract->cargo).first, Fmt::Km(contract->km),
                   Fmt::Plain(std::lrint(std::ceil(contract->minutes)))}),
           12, U::Wt::Regular, ui.T.sub);
    Ui right = row.In(row.Group(2));
    U::LE(right.Root, {.w = 110, .flexW = 0});
    auto money = right.W((tractors.empty() ? "от " : "") + Fmt::Short(pay), 18, U::Wt::Bold, App::Green,
                         Align::MiddleRight);
    // The right column is 110 wide, so a long sum has to shrink, down to size 12, instead of
    // breaking into two lines.
    money->SetWrap(false);
    money->SetBestFit(12, 18);
    // Whole roubles: 48000 over 400 km gives 120. A distance of 0 counts as 1, which avoids a
    // division by zero.
    right.W(Fmt::Rub(pay / std::max(1, contract->km)) + "/км", 11, U::Wt::Regular, ui.T.sub,
            Align::MiddleRight);
    Chips(card, contract);
    // The contract is copied into the sheet by AssignTrip; the button itself only keeps it alive
    // until pressed.
    card.Button("Назначить тягач", [contract] { App::AssignTrip(*contract); },
                {.icon = Ic::Truck, .enabled = std::ranges::any_of(tractors, Idle), .h = 42});
}

// The choice of a tractor unit

void Send(int32_t carId, const Contract& contract, const Action& close) {
    const auto car = Game::CarById(carId);
    // The sheet carries a copy of the contract, so the current offer is looked up by its id. If it
    // has left the exchange, the copy goes to StartContract, whose refusal, if any, is shown.
    const auto offer = Game::ById(Game::S->contracts, contract.id);
    const auto why = !car ? Game::NoCar : Game::StartContract(*car, offer ? *offer : contract);
    // A refusal leaves the sheet open for another choice.
    if (why.empty()) close();
    Phone::I->Res(why, "Тягач ушёл в рейс");
}

void Candidate(Ui& ui, const Car& car, const Contract& contract) {
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Truck, App::Trip, 38);
    row.TwoLine(Game::CarName(car), Fmt::Pct(car.cond) + " · " + Data::CondName(car.cond), 14);
    // Pay for this very car, so it may differ from the sum on the exchange, which was reckoned
    // from BestPrice.
    row.Fixed(Fmt::Short(Game::AfterBailiffs(Game::ContractPay(car, contract))), 16, App::Green, 90,
              Align::MiddleRight, FontStyle::Bold);
    // Id and contract go in by value: the references end with the building of the sheet, the
    // button does not.
    card.Button("Отправить в рейс", [id = car.id, contract, close = ui.Close] { Send(id, contract, close); },
                {.h = 40, .textSize = 14});
}

}  // namespace

void LogisticApp::Trips(Ui& ui) {
    // Must come before anything reads the contracts, or the first visit would show an empty
    // exchange.
    if (Game::S->contracts.empty()) Game::RefreshContracts(Game::Now());
    // This one list feeds the counts, the switches, the price and the buttons of the cards.
    const auto tractors = Heavy(CarModel::TruckTractor);
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Truck, Trip, 40);
    row.TwoLine(Format("Тягачей: {0} · свободно {1}",
                       {Fmt::Plain(std::ssize(tractors)), Fmt::Plain(std::ranges::count_if(tractors, Idle))}),
                "Заказы с биржи грузоперевозок. Оплата приходит по прибытии, водитель и топливо уже учтены.",
                14);
    AutoSwitches(ui, WithSwitch(tractors));

    // Reads contractsRefresh anew each time, so the countdown follows when the exchange sets its
    // next time.
    auto text = [] { return "Новые заказы на бирже через " + Game::TimeLeft(Game::S->contractsRefresh); };
    auto next = ui.W(text(), 12, U::Wt::Medium, ui.T.sub, Align::MiddleCenter);
    ui.Live([next, text] { next->SetText(text()); });

    // Worked out before the sorting, since both the order of the contracts and the sums on their
    // cards rest on it.
    const int64_t price = BestPrice(tractors);
    const auto contracts = BestFirst(price);
    const int shown = Shown("logi.board", contracts.size());
    Kit::Head(ui, "Биржа заказов · " + Fmt::Plain(std::ssize(contracts)), ui.T.accent);
    for (int i = 0; i < shown; i++) ContractCard(ui, contracts[static_cast<size_t>(i)], tractors, price);
    Widgets::MoreButton(ui, "logi.board", shown, static_cast<int>(contracts.size()), Page);
    if (tractors.empty()) ui.Button("Купить тягач в VerozIvovе", ToCatalog, Btn::Glass, {.h = 44});
}

// Only tractor units idle at this moment become candidates, kept as ids. The contract is copied
// too, so the sheet does not depend on the exchange keeping it.
void LogisticApp::AssignTrip(const Contract& contract) {
    std::vector<int32_t> candidates;
    for (auto& car : Heavy(CarModel::TruckTractor))
        if (Idle(car)) candidates.push_back(car->id);
    Phone::I->Sheet(
        "Какой тягач отправить?",
        [contract, candidates](Ui& ui) {
            ui.Sub(
                Way(contract) + ", " + Fmt::Km(contract.km) +
                ". Дорогой тягач — выше ставка у заказчика. При состоянии ниже 40% возможна поломка в пути.");
            // The page size goes by the key "logi.pick", which the vehicle sheet of Lines.cpp uses
            // as well.
            const int shown = Shown("logi.pick", candidates.size());
            // A tractor unit that has gone since the sheet opened gets no card.
            for (int i = 0; i < shown; i++)
                if (auto car = Game::CarById(candidates[static_cast<size_t>(i)]))
                    Candidate(ui, *car, contract);
            Widgets::MoreButton(ui, "logi.pick", shown, static_cast<int>(candidates.size()), Page);
        },
        &th);
}
