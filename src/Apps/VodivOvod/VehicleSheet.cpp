// One vehicle: what it does now, and the one next step that fits.
#include <algorithm>

#include "Apps/VodivOvod/LogisticApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/Lines.h"
#include "Game/Transport/Trips.h"
#include "UI/Dashboard.h"
#include "UI/Kit/Follow.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = LogisticApp;
using CarPtr = std::shared_ptr<Car>;

void Head(Ui& card, const Car& car) {
    const bool working = car.state == CarState::Line;
    // A number alone is not enough: the plate is shown only for a registered vehicle.
    const bool plated = car.registered && !car.plateNum.empty();
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(App::KindIcon(car), working ? App::KindColor(car) : U::Hex("#4B5563"), 48,
                  {.solid = working});
    auto state = Game::StateName(car);
    // The city is added only when the vehicle stands outside the home region. On a trip it is left
    // out, as OnTrip names the line under the heading.
    if (const int32_t region = Game::CarRegion(car); region != Game::S->region && !Game::OnTrip(car))
        state += " · " + Game::RegionOf(region).city;
    row.TwoLine(Game::CarName(car),
                (plated ? Plates::Pretty(car.plateNum, car.plateReg) + " · " : "") + state, 15);
}

// Apart from the progress, these rows are fixed when the sheet is built, so a plain reference is
// enough here.
void OnTrip(Ui& card, const Car& car) {
    card.W(Game::LineName(car), 15, U::Wt::SemiBold, card.T.text);
    card.KV("Груз", car.busyWhat);
    card.KV("Оплата по прибытии", Fmt::Rub(Game::AfterBailiffs(car.jobPay)), App::Green);
    Widgets::BusyProgress(card, car.jobStart, car.busyUntil, "Рейс");
}

// Takes the shared pointer, unlike OnTrip, because the live rows keep it and read income, earnings
// and time from the car again and again.
void OnLine(Ui& card, const CarPtr& car) {
    card.W(Game::LineName(*car), 15, U::Wt::SemiBold, card.T.text);
    card.KVLive("Доход", [car] { return Fmt::Rub(Game::LineIncome(*car)) + "/мин"; }, App::Green);
    card.KVLive("Заработано на линии", [car] { return Fmt::Rub(car->taxiEarned); });
    // On a line jobStart is when the work began, so the timer counts up; a trip runs towards
    // busyUntil instead.
    card.KVLive("На линии", [car] { return Fmt::Timer(Game::Now() - car->jobStart); });
    if (!car->driver.empty()) card.KV("Водитель", car->driver + " · " + Fmt::Rating(car->driverRating));
}

// Why it cannot be sent anywhere, nor by the dispatcher.
void Idle(Ui& card, const Car& car) {
    // LineCheck answers with a refusal for the vehicle's own kind. An empty one means that nothing
    // stands in the way, and no text is added.
    if (auto why = Game::LineCheck(car, Game::M(car).kind); !why.empty())
        card.W(why, 13, U::Wt::Medium, App::Red);
}

void Condition(Ui& card, const CarPtr& car) {
    // The colour is taken once for each build, while the figure and the length of the bar below
    // are live.
    const Color color = Data::CondColor(car->cond);
    card.KVLive(
        "Состояние", [car] { return Fmt::Pct(car->cond) + " · " + Data::CondState(car->cond); }, color);
    // SetBar and Bar take a share, so a condition of 85 becomes 0.85.
    auto bar = card.Bar(car->cond / 100, color, 6);
    card.Live([car, bar] { Ui::SetBar(bar, car->cond / 100); }, 1);
    // Below 50 by App::Worn. The sentence about free repair needs at least one depot. The first
    // part is made a std::string because two character pointers cannot be added.
    if (App::Worn(*car))
        card.W(std::string("Износ высокий — растёт риск поломки.") +
                   (Game::S->depots.empty() ? "" : " На базе починят бесплатно."),
               12, U::Wt::Medium, App::Red);
}

// What it can do next

void AskToRecall(int32_t id, int64_t pay, const Action& close) {
    auto recall = [id, close] {
        // Runs only if the player confirms; until then the vehicle's sheet stays open under the
        // question.
        close();
        // The trip can end or the car go while the question is on the screen, so the car is found
        // anew and RecallTrip may still refuse.
        const auto car = Game::CarById(id);
        Phone::I->Res(car ? Game::RecallTrip(*car) : "Тягач не в рейсе", "Тягач на базе");
        Phone::I->RefreshNow();
    };
    Phone::I->Alert(
        "Снять тягач с рейса?",
        "Заказ на " + Fmt::Rub(pay) +
            " отменится без оплаты, тягач сразу вернётся на базу. Автоматический поиск заявок для "
            "него выключится — включить можно в «Рейсах».",
        {{"Отмена", {}, Btn::Ghost}, {"Снять", recall, Btn::Danger}});
}

void CallBack(int32_t id, const Action& close) {
    if (auto car = Game::CarById(id)) Game::StopLine(*car);
    close();
    // An empty first argument stands for no refusal, so Res gets the success text as its message.
    Phone::I->Res("", "Техника вернулась на базу");
}

void SendButton(Ui& ui, const Car& car) {
    const int32_t kind = Game::M(car).kind;
    auto button = [&](const char* text, Ic icon, Action action) {
        ui.Button(text, std::move(action), {.icon = icon, .h = 46});
    };
    // A tractor unit needs a contract before it can go, so it is led to the exchange and not to a
    // sheet of lines. The return keeps it away from LinePick, which knows only buses and lorries.
    if (kind == CarModel::TruckTractor)
        return button("Назначить рейс с биржи", Ic::Route, [close = ui.Close] {
            // Closes first, or the sheet would stay over the page it leads to. Tab 1 is the one
            // that LogisticApp::Build gives to Trips.
            close();
            Phone::I->SelectTab(1);
        });
    auto pick = [id = car.id] { App::LinePick(id); };
    // Both kinds share one action, since LinePick chooses between routes and shifts by itself;
    // only the words and the icon differ.
    kind == CarModel::Bus ? button("Выпустить на маршрут", Ic::Bus, pick)
                          : button("Отправить на смену", Ic::Truck, pick);
}

void RepairButton(Ui& ui) {
    ui.Button("Ремонт на СТО",
              [close = ui.Close] {
                  close();
                  Phone::I->OpenApp(AppId::Sto);
              },
              Btn::Glass, {.icon = Ic::Wrench, .h = 44});
}

// The trip is tested before the state, in the same order as in VehicleSheet, so that the button
// matches the section above it. A vehicle in any other state gets no button.
void NextStep(Ui& ui, const Car& car) {
    const int32_t id = car.id;
    if (Game::OnTrip(car)) {
        ui.Button("Снять с рейса", [id, pay = car.jobPay, close = ui.Close] { AskToRecall(id, pay, close); },
                  Btn::Glass, {.icon = Ic::Cross, .h = 44});
    } else if (car.state == CarState::Line) {
        ui.Button("Вернуть на базу", [id, close = ui.Close] { CallBack(id, close); }, Btn::Glass,
                  {.icon = Ic::Home, .h = 44});
        // Said only while vehicles go out by themselves, when the player might expect this one to
        // leave again at once.
        if (Game::S->autoTrips) ui.Sub("Обратно на линию машина выйдет, только когда вы её отправите.", 12);
    } else if (car.state == CarState::Idle) {
        SendButton(ui, car);
        // Repair is offered well before the warning of Condition: at 70 there is a button but no
        // red text, at 45 there are both.
        if (car.cond < 85) RepairButton(ui);
    }
}

}  // namespace

void LogisticApp::VehicleSheet(int32_t id) {
    const auto vehicle = Game::CarById(id);
    if (!vehicle) return Phone::I->Toast("Техники больше нет", true);
    Phone::I->Sheet(
        Game::M(*vehicle).name,
        [id](Ui& ui) {
            // The id is resolved again at each build, so a vehicle sold meanwhile gives the empty
            // page. An ordinary car is treated the same way, as it has no work to show here.
            const auto car = Game::CarById(id);
            if (!car || Game::M(*car).kind == CarModel::Ordinary)
                return ui.Empty(Ic::Truck, "Техники больше нет", "Её продали или списали.");
            Ui card = Kit::Card(ui, car->state == CarState::Line ? KindColor(*car) : ui.T.sub, 16, 8);
            Head(card, *car);
            if (Game::OnTrip(*car))
                OnTrip(card, *car);
            else if (car->state == CarState::Line)
                OnLine(card, car);
            else if (car->state == CarState::Idle)
                Idle(card, *car);
            // Shown in every state, also in those that have no section of their own above.
            Condition(card, car);
            NextStep(ui, *car);
            // Its work may end, and the depot repair it, while the player looks.
            Follow(ui, [car] {
                const auto why = Game::LineCheck(*car, Game::M(*car).kind);
                return std::tuple(car->job, Data::CondName(car->cond), why);
            });
        },
        &th);
}
