// How long the player has been here, and what he has made of it.
#include "Apps/Settings/SettingsApp.h"
#include "Engine/Random.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Money/Loans.h"
#include "Game/Time/GameClock.h"
#include "UI/Widgets.h"

namespace {

// A week that looks lived in, always the same for one player.
std::vector<float> Week() {
    // Seeded from the licence number, so the bars do not jump when the page is redrawn.
    Engine::Random random(Widgets::HashOf(Game::S->licenseNo));
    std::vector<float> days;
    // Six days are drawn at random above a floor of 0.3: a sample of 0.5 gives 0.8. The seventh is
    // fixed, which makes one bar for each of the seven day names.
    for (int i = 0; i < 6; ++i) days.push_back(0.3f + static_cast<float>(random.Sample()));
    days.push_back(1.4f);
    return days;
}

// Money of all kinds less the debts, plus the value of each car. It may fall below zero: 1000 on
// the account, a debt of 4000 and a car worth 2000 give -1000.
int64_t Capital() {
    auto& s = *Game::S;
    int64_t sum = s.account + s.cash + s.savings - Game::TotalDebt();
    for (auto& car : s.cars) sum += Game::Value(*car);
    return sum;
}

}  // namespace

void SettingsApp::ScreenTime(Ui& ui) {
    auto& s = *Game::S;
    // The cast drops any fraction of the time played.
    const auto played = static_cast<int64_t>(Game::Now() - s.startTime);
    Ui card = ui.In(ui.Card());
    card.Caption("В игре");
    card.Big(Fmt::Lasts(played, Fmt::Span::WithHours), 30);
    card.Sub("Игровой день " + std::to_string(Game::Day()));
    card.MiniBars(Week(), th.accent, 90, {"Пн", "Вт", "Ср", "Чт", "Пт", "Сб", "Вс"});

    ui.Section("Статистика");
    Ui grid = ui.In(ui.Grid(2, 70));
    grid.Stat(Ic::Car, "Куплено машин", Fmt::Num(s.statBought), U::Hex("#8B5CF6"));
    grid.Stat(Ic::Tag, "Продано машин", Fmt::Num(s.statSold), U::Hex("#0EA5E9"));
    // A profit of exactly zero is shown in green; red is for losses.
    grid.Stat(Ic::Chart, "Прибыль", Fmt::Short(s.statProfit),
              U::Hex(s.statProfit < 0 ? "#EF4444" : "#22C55E"));
    grid.Stat(Ic::Briefcase, "Смен", Fmt::Num(s.statJobs), U::Hex("#F97316"));
    grid.Stat(Ic::Wallet, "Капитал", Fmt::Short(Capital()), U::Hex("#F59E0B"));
    grid.Stat(Ic::Cash, "Заработано", Fmt::Short(s.statEarned), U::Hex("#22C55E"));
}
