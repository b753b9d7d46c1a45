// What the player is worth, and how that changes.
#include <algorithm>
#include <cmath>

#include "Apps/Stats/StatsApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Deposits.h"
#include "Game/Money/Loans.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Player/Possessions.h"
#include "Game/Tables/DataRules.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Charts.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/Answer.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;
using App = StatsApp;

namespace {

// Used by the wealth graph, the level bar and the list of holdings; the chips and charts take
// theirs from App.
constexpr Color Up = U::Hex("#30D158"), Down = U::Hex("#FF453A"), Apple = U::Hex("#0A84FF");

// The player's place --------------------------------------------------------------------------------------

Answer<NTopRes> ranking{"/api/top?by=networth", {.every = 60}};
// The last place the server told, kept for the player. Anything below 1 is not shown.
Game::OfPlayer<int32_t> rank;

// Returns the place known so far without waiting for the server. A newer one is stored when the
// reply comes, and the page is then built again to show it.
int32_t Place() {
    ranking.arrived = [](const NTopRes& reply) {
        // exchange stores the new place and gives back the old one in one step. The page is
        // redrawn only if they differ and it is still open; as each redraw calls Place again, an
        // unchanged reply must not cause one.
        if (std::exchange(*rank, reply.myRank) != reply.myRank && Phone::CurrentApp() == AppId::Stats)
            Phone::I->RefreshNow();
    };
    // The handler is set first, so that it is there when a reply arrives. Without an account
    // nothing is asked.
    if (Net::Me) ranking.Look();
    return *rank;
}

void Player(Ui& hero) {
    Ui row = hero.In(hero.Row(44));
    auto holder = U::New("Avatar", row.Root);
    U::LE(holder, {.h = 42, .w = 42, .flexW = 0});
    // An online player is drawn from his account data, an offline one from the local save.
    if (Net::Me) {
        Widgets::AvatarInto(holder, Net::Me->avatar, Net::Me->nick, 42);
        NetUi::PhotoFor(holder, Net::Me->id, 42, Net::Me->photo);
    } else {
        Widgets::AvatarInto(holder, Game::S->avatar, Game::FullName(), 42);
    }
    auto names = U::New("Names", row.Root);
    U::VL(names, 1, 0, 0, 0, 0, Align::MiddleLeft);
    // No width of its own and all the spare room: the names take what the avatar leaves, and a
    // long one is cut, not pushed out of the row.
    U::LE(names, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(names, Literal(Game::FullName()), 15, White, U::Wt::SemiBold);
    const int32_t place = Place();
    // The ID needs an account and the place a known rank, so the line can be "ID 57 · уровень 12 ·
    // #3 в рейтинге" or just "уровень 12".
    Ellipsis::Line(names,
                   (Net::Me ? "ID " + std::to_string(Net::Me->id) + " · " : "") + "уровень " +
                       std::to_string(Game::S->level) +
                       (place >= 1 ? " · #" + std::to_string(place) + " в рейтинге" : ""),
                   12, White.WithAlpha(0.65f), U::Wt::Medium);
}

// Worth ---------------------------------------------------------------------------------------------------

// Sums stay whole numbers; only the picture is drawn from floats.
void Change(Ui& hero, int64_t first, int64_t now, size_t points) {
    // Divides by the absolute value of first, because net worth can be negative: from -200 to -100
    // is +50%, a gain. A start of zero gives 0%, as no percentage can be taken from it.
    const double percent =
        first == 0 ? 0 : static_cast<double>(now - first) / std::abs(static_cast<double>(first)) * 100;
    // Zero counts as a gain. The flag colours both chips and the graph.
    const bool gain = percent >= 0;
    Ui chips = hero.In(hero.Row(22, 8));
    const auto chip = [&](const std::string& text) { chips.Chip(text, gain ? App::Green : App::Red); };
    // Two points are counted as one minute, so 61 points read "30 мин", and the least shown is 1.
    // Only the plus is added here, as a negative percent brings its own minus.
    chip((gain ? "+" : "") + Fmt::UpTo(percent, 1) + "% за " +
         std::to_string(std::max<size_t>(1, points / 2)) + " мин");
    // The sign is written by hand, so the sum goes in without one.
    chip(std::string("за сессию ") + (now >= first ? "+" : "−") + Fmt::Short(std::abs(now - first)));

    Charts::Values line;
    for (int64_t worth : Game::S->wealthHist) line.push_back(static_cast<float>(worth));
    // The present worth closes the line, so the graph ends at the figure shown above it; Smooth
    // leaves that last point as it is.
    line.push_back(static_cast<float>(now));
    Charts::Image(hero, Charts::Line(App::Smooth(line), gain ? Up : Down), 130);
}

void Level(Ui& hero) {
    const int32_t level = Game::S->level;
    // XP is shown within the level. If the level began at 1000 and the next at 1500, 1200 XP would
    // read "200 / 500" and fill 0.4 of the bar. XpForLevel must also answer for the level after
    // the highest, since it is asked there too.
    const int64_t from = Data::XpForLevel(level), span = Data::XpForLevel(level + 1) - from,
                  gained = std::max<int64_t>(0, Game::S->xp - from);
    const Color color = White.WithAlpha(0.7f);
    Ui row = hero.In(hero.Row(16, 8));
    const auto now = std::to_string(level);
    U::LE(row.W("Уровень " + now +
                    (level < Data::MaxLevel ? " → " + std::to_string(level + 1) : " · максимальный"),
                12, U::Wt::Regular, color),
          {.w = 0, .flexW = 1});
    auto xp = row.W(Fmt::Num(gained) + " / " + Fmt::Num(span) + " XP", 12, U::Wt::SemiBold, color,
                    Align::MiddleRight);
    xp->SetBestFit(9, 12);
    U::LE(xp, {.w = 140, .flexW = 0});
    // The span is held at 1 or more against division by zero, and the share is clamped for XP
    // beyond the level's end.
    hero.Bar(Clamp01(static_cast<float>(gained) / static_cast<float>(std::max<int64_t>(1, span))), Apple, 5,
             White.WithAlpha(0.12f));
}

void Worth(Ui& ui) {
    const auto& history = Game::S->wealthHist;
    // Without a history the start equals the present, so the change reads as zero.
    const int64_t now = Game::NetWorth(), first = history.empty() ? now : history.front();
    Ui hero = ui.In(ui.Hero(U::Hex("#1C1C1E"), U::Hex("#141416"), 18, 8, 24, false));
    Player(hero);
    hero.W("ЧИСТЫЙ КАПИТАЛ", 11, U::Wt::Bold, White.WithAlpha(0.55f));
    // The text starts empty because CountUp fills in the number.
    hero.Big("", 34, White)->object().Add<CountUp>()->Set(now, true);
    // One more than the history, for the present worth that Change adds to the line.
    Change(hero, first, now, history.size() + 1);
    Level(hero);
}

void Composition(Ui& ui) {
    const auto& s = *Game::S;
    const int64_t debt = Game::TotalDebt();
    const auto cars = std::to_string(s.cars.size()) + " " +
                      Fmt::Plural(static_cast<int64_t>(s.cars.size()), "машина", "машины", "машин");
    ui.Section("Состав капитала");
    auto list = ui.List();
    const auto item = [&](Ic icon, Color color, const char* title, const std::string& sub, int64_t sum) {
        list.Item(icon, color, title, sub, Fmt::Rub(sum), {}, White);
    };
    item(Ic::Bank, Up, "Счёт", "", s.account);
    item(Ic::Wallet, U::Hex("#FF9F0A"), "Наличные", "", s.cash);
    // Deposits are kept apart from the savings and added here; Structure counts the same two sums.
    item(Ic::Piggy, U::Hex("#64D2FF"), "Копилка и вклады", "", s.savings + Game::DepositsTotal());
    // Frozen money gets a line only while there is some, unlike the other holdings, which are
    // listed at zero too.
    if (s.frozenCash > 0) item(Ic::Clock, U::Hex("#FFD60A"), "На проверке 115-ФЗ", "", s.frozenCash);
    item(Ic::Car, Apple, "Машины и техника", cars, Game::CarsValue());
    item(Ic::Home, U::Hex("#BF5AF2"), "Недвижимость", "", Game::PropsValue());
    item(Ic::Plate, U::Hex("#FF375F"), "Номера", "", Game::PlatesValue());
    // The debt comes as a positive sum, so the minus is put in front by hand.
    list.Item(Ic::Percent, Down, "Долги", "", debt < 1 ? "нет" : "−" + Fmt::Rub(debt), {},
              debt < 1 ? ui.T.sub : Down);
}

void Structure(Ui& ui) {
    const auto& s = *Game::S;
    ui.Section("Структура активов");
    Ui card = App::Glass(ui);
    // Shares of what the player owns; debts are left out. Only the account is held at zero or
    // more, so an overdraft doesn't eat into the rest of the money: -500 on the account and 300 in
    // cash count as 300.
    App::Shares(card,
                {{"Деньги",
                  std::max<int64_t>(0, s.account) + s.cash + s.savings + Game::DepositsTotal() + s.frozenCash,
                  App::Green},
                 {"Транспорт", Game::CarsValue(), App::Blue},
                 {"Недвижимость", Game::PropsValue(), App::Violet},
                 {"Номера", Game::PlatesValue(), App::Pink}},
                150, 44, [](int64_t sum, int64_t all) {
                    // The total is at least 1, so a player who owns nothing gets 0% and no
                    // division by zero.
                    const double share =
                        static_cast<double>(sum) / static_cast<double>(std::max<int64_t>(1, all));
                    return Strings::Fixed(share * 100, 0) + "%";
                });
}

void Fleet(Ui& ui) {
    // Built once and kept. A row may gather several states; a car whose state is in no row isn't
    // shown, so a new CarState needs a place here.
    static const struct {
        const char* name;
        std::vector<CarState> states;
        Color color;
    } rows[] = {
        {"В гараже", {CarState::Idle}, App::Grey},
        {"В работе/СТО", {CarState::Work, CarState::Sto}, App::Amber},
        {"Аренда", {CarState::Rent}, App::Blue},
        {"Такси", {CarState::Taxi}, App::Yellow},
        {"На продаже", {CarState::Listed}, App::Green},
        {"Линии и рейсы", {CarState::Line}, App::Sky},
        {"В пути", {CarState::Transit}, App::Violet},
    };
    ui.Section("Автопарк сейчас");
    Ui card = App::Glass(ui);
    const auto& cars = Game::S->cars;
    if (cars.empty()) card.Sub("Машин пока нет.");
    for (auto& row : rows) {
        const auto count = std::ranges::count_if(
            cars, [&](auto& car) { return std::ranges::count(row.states, car->state) > 0; });
        // The share is of the whole fleet: 3 of 12 cars fill 0.25. With no cars every count is
        // zero, so this division is never reached.
        if (count > 0)
            Charts::HBar(card, row.name, std::to_string(count), float(count) / float(cars.size()), row.color);
    }
}

}  // namespace

// Place, worth and history are read anew on each build, so a refresh is enough to bring the page
// up to date.
void App::Overview(Ui& ui) {
    Worth(ui);
    Composition(ui);
    Structure(ui);
    Fleet(ui);
}
