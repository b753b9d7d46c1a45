// The company, the player's own work, and what he has left in games of chance.
#include <algorithm>

#include "Apps/Stats/StatsApp.h"
#include "Engine/Strings.h"
#include "Game/Company/Income.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"

using namespace Engine;
using App = StatsApp;

namespace {

// All-time revenue of the three directions. Company shows it as the total, and Directions uses it
// to tell whether there is anything to divide.
int64_t Revenue() { return Game::S->bizRevRent + Game::S->bizRevTaxi + Game::S->bizRevLog; }

void Company(Ui& ui) {
    const auto& s = *Game::S;
    Ui hero = ui.In(ui.Hero(U::Hex("#0F766E"), U::Hex("#0B0C10"), 18));
    hero.W(Strings::Upper(Data::At(Game::BizFormsFull(), s.bizForm)), 11, U::Wt::Bold, White.WithAlpha(0.6f));
    // Form 0 means there is no company yet, so the stored name isn't shown. The valuation below
    // needs a form above 1, so form 1 shows its name without one.
    hero.Big(s.bizForm == 0 ? "Без статуса" : Strings::Literal(s.bizName), 22, White);
    if (s.bizForm > 1)
        hero.W("Оценка компании " + Fmt::Rub(Game::BizValue()), 13, U::Wt::Medium, White.WithAlpha(0.75f));

    Ui grid = ui.In(ui.Grid(2, 70));
    grid.Stat(Ic::Chart, "Выручка всего", Fmt::Short(Revenue()), App::Green);
    grid.Stat(Ic::Percent, "Налоги", Fmt::Short(s.bizTax), App::Amber);
    grid.Stat(Ic::Building, "Взносы и офисы", Fmt::Short(s.bizCosts), App::Violet);
    // Turns red from a debt of 1; at zero it is green.
    grid.Stat(Ic::Warn, "Долг по взносам", Fmt::Short(s.bizArrears),
              s.bizArrears >= 1 ? App::Red : App::Green);
}

void Directions(Ui& ui) {
    const auto& s = *Game::S;
    ui.Section("Выручка по направлениям");
    Ui card = App::Glass(ui);
    // Leaves before the donut is drawn, as with no revenue there would be no shares to show.
    if (Revenue() < 1)
        return (void)card.Sub("Пока нет выручки: сдавайте машины в аренду, запускайте такси и логистику.");
    // The legend shows sums of money, so the function ignores its second argument, the total of
    // all parts.
    App::Shares(card,
                {{"Аренда", s.bizRevRent, App::Blue},
                 {"Такси", s.bizRevTaxi, App::Yellow},
                 {"Логистика", s.bizRevLog, App::Green}},
                130, 70, [](int64_t sum, int64_t) { return Fmt::Short(sum); });
}

void Work(Ui& ui) {
    const auto& s = *Game::S;
    ui.Section("Работа и поездки");
    Ui card = App::Glass(ui);
    const auto line = [&](const char* key, const std::string& value) { card.KV(key, value, ui.T.text); };
    line("Смен подработки", std::to_string(s.statJobs));
    line("Логистика", Fmt::Rub(s.statLogistics));
    line("ZuzovIZ: поездок · заработано", std::to_string(s.driverTrips) + " · " + Fmt::Short(s.driverEarned));
    // Two digits with a decimal comma: 4.87 becomes "4,87 ★".
    line("Рейтинг водителя", Strings::Replace(Strings::Fixed(s.driverRating, 2), ".", ",") + " ★");
    line("Проехано", App::Km(s.statKm));
}

// One game of chance: the balance on top, then a strip split between won and lost, then both sums
// in words. It draws into the card it is given, so several games can share one.
void Game2(Ui& card, const char* name, int64_t won, int64_t lost) {
    // A tie counts as a gain, so an untouched game shows a green zero.
    const bool gain = won >= lost;
    Ui row = card.In(card.Row());
    U::LE(row.W(name, 14, U::Wt::Regular), {.w = 0, .flexW = 1});
    // The smaller sum is taken from the larger, so the number is never negative and the sign in
    // front is the only one.
    auto balance = row.W((gain ? "+" : "−") + Fmt::Short(gain ? won - lost : lost - won), 15, U::Wt::Bold,
                         gain ? App::Green : App::Red, Align::MiddleRight);
    U::LE(balance, {.w = 110, .flexW = 0});

    Ui split = card.In(card.Row(8, 2));
    // At least 1, so a game never played doesn't divide by zero.
    const auto all = static_cast<double>(std::max<int64_t>(1, won + lost));
    // Pieces have no width of their own and share the row by weight. With 300 won and 100 lost the
    // weights are 0.75 and 0.25. The floor of 0.001 keeps the weight above zero: if nothing was
    // ever bet, both pieces get the same weight and the strip is split evenly.
    const auto piece = [&](int64_t sum, Color color, const char* id) {
        const auto share = static_cast<float>(static_cast<double>(sum) / all);
        U::LE(U::Img(split.Root, color, 4, id),
              {.h = 8, .w = 0, .flexW = std::max(0.001f, share), .minW = 0});
    };
    piece(won, App::Green, "W");
    piece(lost, App::Red, "L");
    card.W("выиграно " + Fmt::Short(won) + " · проиграно " + Fmt::Short(lost), 11, U::Wt::Regular,
           card.T.sub);
}

}  // namespace

// Everything is read from the saved state as the page is built. Both games go into one card under
// one heading, which is why the card is made here and not in Game2.
void App::Business(Ui& ui) {
    Company(ui);
    Directions(ui);
    Work(ui);
    ui.Section("Азарт");
    Ui card = Glass(ui);
    Game2(card, "Varozu Zivud", Game::S->betWon, Game::S->betLost);
    Game2(card, "Divazida", Game::S->upgWon, Game::S->upgLost);
    ui.Sub("Казино всегда в плюсе на длинной дистанции — играйте на то, что не жалко.", 11);
}
