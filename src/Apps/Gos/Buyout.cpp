// The state buys any car at once.
#include "Game/Trade/Buyout.h"

#include <algorithm>
#include <cmath>

#include "Apps/Gos/GosApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "UI/Links.h"
#include "UI/Widgets.h"

using namespace Engine;

// Lists the player's cars, dearest first, each with the state's price or the reason for a refusal.
// BuyoutPage sorts and cuts the list, and CarBox asks Game::DumpCheck, whose empty answer brings
// both the price and the button. The sale itself is left to Links::SellToState.
static void CarBox(Ui& ui, const std::shared_ptr<Car>& car) {
    const auto why = Game::DumpCheck(*car);
    Ui card = GosApp::Box(ui, 12, 8);
    Ui row = card.In(card.Row());
    auto picture = U::New("Picture", row.Root);
    U::LE(picture, {.h = 60, .w = 86, .flexW = 0});
    row.In(picture).Photo(car->model, car->color, 60, 12, car.get());
    row.TwoLine(Game::CarName(*car),
                "рынок " + Fmt::Short(Game::Value(*car)) + " · " +
                    std::to_string(static_cast<int>(std::nearbyint(car->cond))) + "%",
                14);
    auto price = row.Fixed(why.empty() ? Fmt::Short(Game::DumpPrice(*car)) : "—", 15,
                           why.empty() ? GosApp::Green : ui.T.sub, 80, Align::MiddleRight, FontStyle::Bold);
    price->SetWrap(false);
    // With wrapping off, a long price shrinks from 15 down to 10 to fit its column of 80.
    price->SetBestFit(10, 15);
    if (why.empty())
        card.Button("Продать государству", [car] { Links::SellToState(car); }, {.icon = Ic::Bank, .h = 40});
    else
        card.Sub(why, 12);
}

void GosApp::BuyoutPage(Ui& ui) {
    constexpr auto key = "gos.buyout";
    constexpr int step = 20;
    ui.Sub("Государство выкупает транспорт моментально, без объявлений и торга: деньги сразу" +
           Game::HowPaid(" на счёт") + ". Угнанные машины не принимаются.");
    // A copy of the list, so sorting by value does not reorder the garage itself. The cars in it
    // are shared, not copied.
    auto cars = Game::S->cars;
    if (cars.empty())
        return ui.Empty(Ic::Car, "Нет транспорта", "Купите машину на аукционе, в автосалоне или у игроков.");
    std::ranges::stable_sort(cars, std::greater(), [](auto& car) { return Game::Value(*car); });
    // With 45 cars and a page of 20, twenty are drawn and the button below is told both numbers.
    const int total = static_cast<int>(cars.size()), shown = std::min(total, Widgets::PageSize(key, step));
    for (int i = 0; i < shown; i++) CarBox(ui, cars[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, key, shown, total, step);
}
