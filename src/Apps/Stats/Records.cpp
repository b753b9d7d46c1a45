// What the player has done in all his time, and what is still to do.
#include <algorithm>
#include <cmath>

#include "Apps/Stats/StatsApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Player/Possessions.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Charts.h"

using namespace Engine;
using App = StatsApp;

namespace {

// A cell of the two-column grid. The value is ready text, as counts, money and kilometres are each
// formatted differently.
struct Tile {
    Ic icon;
    const char* title;
    std::string value;
    Color color;
};
// Shared by the lifetime figures and the dark side, so both grids keep the same look; tiles appear
// in the order of the list.
void Tiles(Ui& ui, const std::vector<Tile>& tiles) {
    Ui grid = ui.In(ui.Grid(2, 70));
    for (auto& tile : tiles) grid.Stat(tile.icon, tile.title, tile.value, tile.color);
}

// By the players who have bought from him
std::string SellerRating() {
    // A dash stands for "no rating", both offline and before the first vote; otherwise a missing
    // rating could be taken for a bad one.
    return Net::Me && Net::Me->ratingCount > 0 ? Fmt::Rating(Net::Me->sellerRating) : "—";
}

// Counts and totals come from the save, so they work offline too; only the seller's rating depends
// on the account.
void Lifetime(Ui& ui) {
    const auto& s = *Game::S;
    Tiles(ui, {{Ic::Cash, "Заработано всего", Fmt::Short(s.statEarned), App::Green},
               {Ic::Chart, "Прибыль с перепродаж", Fmt::Short(s.statProfit), App::Blue},
               {Ic::Gavel, "Куплено машин", std::to_string(s.statBought), App::Violet},
               {Ic::Tag, "Продано машин", std::to_string(s.statSold), App::Amber},
               {Ic::Briefcase, "Смен подработки", std::to_string(s.statJobs), U::Hex("#FB923C")},
               {Ic::Route, "Логистика", Fmt::Short(s.statLogistics), App::Sky},
               {Ic::Pin, "Проехано", App::Km(s.statKm), App::Pink},
               {Ic::Star, "Рейтинг продавца", SellerRating(), App::Amber}});
}

void BestDeal(Ui& ui) {
    // A best deal below 1 means none has been recorded. The same flag picks the heading and the
    // line under it, so the amount never stands beside the hint to sell a car.
    const bool any = Game::S->bestDeal >= 1;
    ui.Section("Лучшая сделка");
    Ui card = App::Glass(ui);
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Trophy, App::Amber, 46, {.solid = true});
    row.TwoLine(any ? Fmt::Rub(Game::S->bestDeal) : "Пока нет",
                any ? Strings::Literal(Game::S->bestDealName) : "Продайте машину дороже, чем вложили", 18);
}

void DarkSide(Ui& ui) {
    const auto& s = *Game::S;
    ui.Section("Тёмная сторона");
    Tiles(ui, {{Ic::Fire, "Дел провёрнуто", std::to_string(s.statCrimes), App::Red},
               {Ic::Key, "Угнано машин", std::to_string(s.statStolen), App::Pink},
               {Ic::Route, "Ушёл от погони", std::to_string(s.statEscapes), App::Green},
               {Ic::Lock, "Сроков в СИЗО", std::to_string(s.jailCount), App::Grey}});
    // Heat is treated as a percentage, hence the division by 100 for the bar. Both limits are
    // strict: 60 is still amber and 30 still green.
    Charts::HBar(ui, "Розыск", Strings::Fixed(s.heat, 0) + "%", s.heat / 100,
                 s.heat > 60   ? App::Red
                 : s.heat > 30 ? App::Amber
                               : App::Green);
}

// Achievements --------------------------------------------------------------------------------------------

struct Goal {
    Ic icon;
    const char* name;
    // The goal must be above zero, because the bar divides by it.
    int64_t now, goal;
    // Ready text, shown only until the goal is reached; after that "готово" takes its place.
    std::string progress;
};

// Draws one goal as a row with an icon, and beside it the name, the progress and a bar. Whether it
// is done is worked out here from now and goal, not read from the save, so a goal tied to wealth
// or the fleet can become open again.
void Achievement(ListUi& list, const Goal& goal) {
    const bool done = goal.now >= goal.goal;
    Ui free = list.Custom();
    Ui row = free.In(free.Row(52, 12));
    row.IconBadge(done ? Ic::Check : goal.icon, done ? App::Amber : U::Hex("#4B5563"), 36, {.solid = done});
    auto column = U::New("Column", row.Root);
    U::VL(column, 3, 0, 0, 0, 0, Align::MiddleLeft);
    // Takes all the room left by the icon and may shrink below its content, so a long name can't
    // widen the row.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui inside = row.In(column);
    Ui line = inside.In(inside.Row(18, 6));
    auto name = line.W(goal.name, 14, U::Wt::Regular, done ? App::Amber : line.T.text);
    // The name stays on one line and shrinks from 14 down to 9 to fit, while the progress beside
    // it keeps its own width.
    name->SetWrap(false);
    name->SetBestFit(9, 14);
    U::LE(name, {.w = 0, .flexW = 1, .minW = 0});
    auto state = line.W(done ? "готово" : goal.progress, 12, U::Wt::SemiBold, line.T.sub, Align::MiddleRight);
    state->SetWrap(false);
    U::LE(state, {.flexW = 0});
    // Divided as doubles, since whole numbers would give 0 for any open goal. 3 of 10 fills 0.3;
    // 25 of 10 is cut to 1.
    inside.Bar(
        static_cast<float>(std::min(1.0, static_cast<double>(goal.now) / static_cast<double>(goal.goal))),
        done ? App::Amber : App::Blue, 5);
}

void Achievements(Ui& ui) {
    const auto& s = *Game::S;
    // Net worth is worked out once and used by the three money goals and their texts.
    const int64_t worth = Game::NetWorth(), cars = static_cast<int64_t>(s.cars.size());
    // Turns 7 and "10" into "7 / 10". The target is written as text here and as a number in Goal,
    // so the two have to be changed together.
    const auto of = [](int64_t n, const char* all) { return std::to_string(n) + " / " + all; };
    const auto money = [&](const char* all) { return Fmt::Short(worth) + " / " + all; };
    ui.Section("Достижения");
    auto list = ui.List();
    // The goals are made anew on each build and keep the order written here, reached or not. For
    // the company the form's number is compared with 3, while the progress shows the name of the
    // present form, as "2 / 3" would tell the player little.
    for (auto& goal : {
             Goal{Ic::Wallet, "Первый миллион", worth, 1'000'000, money("1 млн")},
             Goal{Ic::Wallet, "Мультимиллионер", worth, 100'000'000, money("100 млн")},
             Goal{Ic::Star, "Миллиардер", worth, 1'000'000'000, money("1 млрд")},
             Goal{Ic::Tag, "Вендарощик: 10 продаж", s.statSold, 10, of(s.statSold, "10")},
             Goal{Ic::Tag, "Барон ReruDuvoа: 100 продаж", s.statSold, 100, of(s.statSold, "100")},
             Goal{Ic::Garage, "Свой автопарк: 10 машин", cars, 10, of(cars, "10")},
             Goal{Ic::Chart, "Уровень 30", s.level, 30, "ур. " + of(s.level, "30")},
             Goal{Ic::Briefcase, "Своё ООО", s.bizForm, 3, Data::At(Game::BizForms(), s.bizForm)},
             Goal{Ic::Pin, "Дальнобой: 10 000 км", s.statKm, 10'000, App::Km(s.statKm) + " / 10 тыс"},
         })
        Achievement(list, goal);
}

}  // namespace

// Each part makes its own heading and cards, except the first, which begins right with its tiles.
void App::Records(Ui& ui) {
    Lifetime(ui);
    BestDeal(ui);
    DarkSide(ui);
    Achievements(ui);
}
