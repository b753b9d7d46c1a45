// What a busy car is doing.
#include <algorithm>

#include "Apps/Garage/CarPanels.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/TaxiPark.h"
#include "Game/Transport/Travel.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

// The job is found by its displayed name, so busyWhat must equal the name in the table of works
// exactly. Without a match the caller's value is returned.
double CarPanels::JobSeconds(const Car& car, double otherwise) {
    auto op = std::ranges::find(Data::Ops(), car.busyWhat, &WorkOp::name);
    return op == Data::Ops().end() ? otherwise : op->seconds;
}

void CarPanels::JobHead(Ui& ui, const std::string& title, const std::string& sub, Color color, float badge,
                        int text) {
    Ui row = ui.In(ui.Row(-1, 12));
    auto wheel = row.IconBadge(Ic::Gear, color, badge);
    // The last image inside the badge is the one that turns, so the badge must hold at least one
    // and keep the gear at the end.
    wheel->GetInside<Engine::Image>().back()->object().Add<Spin>()->speed = -120;
    row.TwoLine(title, sub, text);
}

namespace {

void Working(Ui& card, const Car& car) {
    const bool station = car.state == CarState::Sto;
    CarPanels::JobHead(card, car.busyWhat, station ? "Автосервис «Reduva»" : "Своими руками в гараже",
                       card.T.accent, 38, 16);
    // The recorded start is used only for the service station, and only when it is set and lies
    // before the end. This keeps the progress bar's span above zero in that case.
    const bool known = station && car.jobStart > 0 && car.jobStart < car.busyUntil;
    // A start at 940 and an end at 1000 give 60 seconds. Without a usable start the length comes
    // from the table of works, or is 30, and the start is counted back from the end: 45 seconds to
    // 1000 begin at 955.
    const double seconds = known ? car.busyUntil - car.jobStart : CarPanels::JobSeconds(car, 30);
    Widgets::BusyProgress(card, car.busyUntil - seconds, car.busyUntil, "Работа");
}

void Rented(Ui& card, const Car& car) {
    Ui row = card.In(card.Row(-1, 12));
    row.Avatar(car.renterAva, car.renter, 44);
    auto column = row.Group(3);
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui texts = row.In(column);
    texts.W(Strings::Literal(car.renter), 15, U::Wt::SemiBold);
    texts.Stars(car.renterRating, 12);
    card.KV("Оплата", Fmt::Rub(car.rentPerMin) + "/мин после возврата");
    // A rent has its own start field, rentStart, while the other bars here go by jobStart or a
    // counted length.
    Widgets::BusyProgress(card, car.rentStart, car.busyUntil, "Аренда");
}

void InTaxi(Ui& card, const std::shared_ptr<Car>& car) {
    auto text = card.Label("", 14);
    // Reads the car anew on each call, so the earnings and the condition follow it. The handler
    // holds the shared pointer because it outlives this function.
    auto show = [text, car] {
        text->SetText(
            Strings::Format("Водитель {0} · заработано {1} · состояние {2}%",
                            {Strings::Literal(car->driver), Fmt::Rub(car->taxiEarned), Fmt::Dec(car->cond)}));
    };
    // The label was created empty; this fills it at once, before Live() takes over the same
    // function.
    show();
    card.Live(show);
    // The button's handler also shares the car, and Res() gets whatever RecallTaxi() answers.
    card.Button("Забрать из таксопарка",
                [car] { Phone::I->Res(Game::RecallTaxi(*car), "Машина вернулась в гараж"); }, Btn::Glass,
                {.h = 42, .textSize = 16});
}

void Travelling(Ui& card, const Car& car) {
    card.W(Game::RegionOf(car.jobFrom).city + " → " + Game::RegionOf(car.jobTo).city, 15, U::Wt::SemiBold);
    Widgets::BusyProgress(card, car.jobStart, car.busyUntil, Game::Drives(car) ? "За рулём" : "Автовоз");
}

void Opens(Ui& card, const std::string& label, AppId app) {
    card.Button(label, [app] { Phone::I->OpenApp(app); }, Btn::Glass, {.h = 42, .textSize = 16});
}

}  // namespace

// CarPage comes here for any state but Idle. Each case fills the same card and returns, and a
// state without a case leaves the card empty under its heading, so a new state needs its own
// branch.
void CarPanels::Now(Ui& ui, const std::shared_ptr<Car>& car) {
    ui.Section("Сейчас");
    Ui card = ui.In(ui.Card());
    switch (car->state) {
        case CarState::Work:
        // Both kinds of work share one view; Working() tells them apart itself by the state.
        case CarState::Sto:
            return Working(card, *car);
        case CarState::Rent:
            return Rented(card, *car);
        case CarState::Taxi:
            return InTaxi(card, car);
        case CarState::Listed:
            // The sale and the cargo line show only a summary here and send the player to the app
            // that manages them.
            card.KV("Цена в объявлении", Fmt::Rub(car->askPrice));
            card.KV("Просмотров", std::to_string(car->views));
            return Opens(card, "Открыть ReruDuvo", AppId::Market);
        case CarState::Transit:
            return Travelling(card, *car);
        case CarState::Line:
            card.W(Game::LineName(*car), 15, U::Wt::SemiBold);
            return Opens(card, "Открыть «Мою Автобазу»", AppId::Logistic);
        default:
            return;
    }
}
