// A driver whom the police have stopped, and the three ways out.
#include "Apps/Taxi/TaxiApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Time/GameClock.h"
#include "Game/Transport/RoadStops.h"
#include "UI/Dashboard.h"
#include "UI/Kit/Ticker.h"
#include "UI/Phone.h"
#include "UI/Street/ChaseGame.h"

using namespace Engine;

namespace {

using App = TaxiApp;

// For a button of a card that may have outlived its stop: then the page is only built anew.
Action IfOpen(int32_t id, std::function<void(const TaxiStop&)> act) {
    // Only the id and the action are kept, as the reference to the stop that the card was built
    // from may not last until the press. The action gets the stop as it is found at that moment.
    return [=] {
        if (const auto stop = Game::ById(Game::S->taxiStops, id))
            act(*stop);
        else
            Phone::I->RefreshNow();
    };
}

// Serves both the button with the fine and the VIP's free release; only the message and the last
// flag differ.
void PayFine(const TaxiStop& stop) {
    Phone::I->Res(Game::StopPay(stop), Game::Vip() ? "Водитель на линии" : "Штраф оплачен, водитель на линии",
                  !Game::Vip());
}

void Bribe(const TaxiStop& stop) {
    // The outcome comes back in two parts. If taken is set, the deal is done; if not, a text says
    // what was in the way, and an empty text means that the offer was made and refused.
    bool taken = false;
    const auto text = Game::StopBribe(stop, taken);
    if (taken)
        Phone::I->Res("", "Договорились. Водитель снова на линии", true);
    else
        Phone::I->Res(text.empty() ? "Инспектор оказался честным" : text);
}

// The mark of a running chase is cleared first, whatever the end, so that giving up does not leave
// the stop marked as fleeing. The stop may also be gone by now: then there is no toast and the
// page is only refreshed.
void Fled(int32_t id, ChaseGame::End end) {
    *Game::fleeingStop = 0;
    if (end == ChaseGame::End::Abandoned) return;  // the stop waits as before
    const auto stop = Game::ById(Game::S->taxiStops, id);
    const auto text = stop ? Game::StopChase(*stop, end == ChaseGame::End::Escaped) : "";
    if (!text.empty()) Phone::I->Toast(text, true);
    Phone::I->RefreshNow();
}

void Flee(const TaxiStop& stop) {
    const auto car = Game::CarById(stop.carId);
    if (!car) return;
    // Only the wording is chosen here; the consequences come from StopChase in Fled. A wanted car
    // goes first, because it is seized from a VIP as well, and only others read of the double
    // fine.
    const char* caught = stop.kind >= Game::WantedCar ? "Машину изъяли — она была в розыске."
                         : Game::Vip()                ? "Машину эвакуировали на штрафстоянку."
                                                      : "Машину эвакуировали на штрафстоянку, штраф двойной.";
    const ChaseGame::Flight flight{.title = "ПОГОНЯ · " + Strings::Upper(App::Short(car->driver)),
                                   .win = "Водитель оторвался и вернулся на линию. Машину немного потрепало.",
                                   .lose = caught,
                                   .ease = 1};
    // The stop is marked only if the chase has opened, since nothing would clear the mark
    // otherwise. The callback keeps the id, because the chase may outlast the stop.
    if (ChaseGame::OpenFor(flight, [id = stop.id](auto end) { Fled(id, end); })) *Game::fleeingStop = stop.id;
}

void Lights(Ui& row) {
    auto box = U::New("Lights", row.Root);
    U::LE(box, {.h = 44, .w = 44, .flexW = 0});
    U::Isolate(box);
    auto light = [&](const char* color, float x) {
        auto glow = U::Sprite(box, Art::Glow(), U::Hex(color), "Light", false);
        U::Place(glow, 0.5f, 0.5f, x, 0, 44, 44);
        return glow;
    };
    // Both glows are made before the shield, so that it is drawn over them.
    auto red = light("#EF4444", -8), blue = light("#3B82F6", 8);
    U::Place(U::Sprite(box, Icons::Get(Ic::Shield)), 0.5f, 0.5f, 0, 0, 22, 22);
    // Each call flips the phase kept in the closure and swaps the two strengths, so one glow is
    // bright while the other is faint.
    box->Add<Ticker>()->Set(0.25f, [=, on = false]() mutable {
        on = !on;
        red->SetColor(red->GetColor().WithAlpha(on ? 0.95f : 0.15f));
        blue->SetColor(blue->GetColor().WithAlpha(on ? 0.15f : 0.95f));
    });
}

void Reason(Ui& card, const TaxiStop& stop) {
    // Kinds are compared by order: WantedCar and all above it cannot be settled with a fine. Flee,
    // PayingWays and StopCard use the same test, so the place of a new kind among the others
    // decides how it is treated.
    const bool wanted = stop.kind >= Game::WantedCar;
    Ui pills = card.In(card.Row(24, 6));
    Kit::Pill(pills.Root, stop.reason, wanted ? App::Red : App::Orange, wanted);
    // The pill starts empty and is filled by show() at once, so it is not blank until the first
    // live call. The end time is copied, which frees the callback from the stop itself.
    auto left = Kit::Pill(pills.Root, "", White)->object().GetInside<Text>().front();
    auto show = [left, until = stop.until] { left->SetText("осталось " + Game::TimeLeft(until)); };
    show();
    pills.Live(show, 0.5f);
    if (wanted)
        card.W("Машина в розыске: при проверке её изымут. Остаётся «решить на месте» или уходить.", 12,
               U::Wt::Medium, App::Red);
}

void PayingWays(Ui& card, const TaxiStop& stop) {
    Ui ways = card.In(card.Row(42, 8));
    // A wanted car gets no fine button, which leaves the bribe alone in the row.
    if (stop.kind < Game::WantedCar)
        ways.FlexButton("Штраф " + Fmt::Short(stop.fine), IfOpen(stop.id, PayFine), Btn::Glass,
                        {.icon = Ic::Doc, .h = 42, .textSize = 13});
    const auto bribe = "Решить · " + Fmt::Short(Game::BribeCost(stop)) + " · " +
                       std::to_string(Game::BribeChance(stop)) + "%";
    auto settle = ways.FlexButton(bribe, IfOpen(stop.id, Bribe), Btn::Glass,
                                  {.icon = Ic::Cash, .h = 42, .textSize = 13});
    U::LE(settle, {.flexW = 1.35f});
}

}  // namespace

void TaxiApp::StopCard(Ui& ui, const TaxiStop& stop) {
    const auto car = Game::CarById(stop.carId);
    // Without its car a stop has nothing to show, so no card is drawn.
    if (!car) return;
    Ui card = Kit::Card(ui, Red);
    card.Root->SetName("Stop" + std::to_string(stop.id));
    Ui head = card.In(card.Row(-1, 12));
    Lights(head);
    Ui about = head.In(head.Group(2));
    U::LE(about.Root, {.w = 0, .flexW = 1, .minW = 0});
    about.W("ДПС остановили водителя", 16, U::Wt::Bold);
    about.W(car->driver + " · " + Game::CarName(*car) + " · " + stop.place, 12, U::Wt::Regular, ui.T.sub);
    Reason(card, stop);

    // A VIP with an ordinary stop gets a free release in place of fine and bribe. With a wanted
    // car he takes the other branch like everyone else, and there only the bribe is left. Fleeing
    // is offered in both cases.
    if (stop.kind < Game::WantedCar && Game::Vip())
        card.Button("Отпустить без штрафа", IfOpen(stop.id, PayFine), Btn::Glass,
                    {.icon = Ic::Check, .h = 42, .textSize = 13});
    else
        PayingWays(card, stop);
    card.Button("Уходить от погони", IfOpen(stop.id, Flee), Btn::Danger,
                {.icon = Ic::Bolt, .h = 44, .textSize = 15});
}
