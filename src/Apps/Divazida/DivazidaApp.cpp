/*
 * Draws the screen of the chance wheel, choosing between a locked view, the two spinning pages and
 * the history. Build checks the player's level first and only then looks at the tab, so a player
 * below the level gets the locked view on every tab. The spinning pages come from the Spinning
 * namespace, while the history and the rules are made here from the saved state. Nothing in this
 * code changes that state; it is read afresh on each build.
 */
#include "Apps/Divazida/DivazidaApp.h"

#include "Apps/Divazida/Pages.h"
#include "Apps/Divazida/WheelView.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Chance/Spins.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "UI/Lux.h"

using namespace Engine;
using namespace WheelView;

const Theme DivazidaApp::th = ::Theme::Make("#FF9F0A", "#1C1C1E", "#000000", "#0A0B0F", "#15171C")
                                  .Luxe(&LuxMetal::Ember, "#1A120A", "#070504");

void DivazidaApp::Backdrop(ObjectRef bg) {
    U::Place(U::Sprite(bg, Art::Glow(), Color{1, 0.55f, 0.1f, 0.16f}, "Warm", false), 0.5f, 1, 0, 220, 760,
             620);
}

namespace {

// "12,5 тыс": as amounts are shortened, without the rouble
std::string Points(int64_t xp) { return Strings::Trim(Strings::Replace(Fmt::Short(xp), "₽", "")); }

void Rules(Ui& ui) {
    ui.Section("Как это работает");
    auto list = ui.List();
    list.Item(Ic::Cash, Green, "Деньги", "Ставка × множитель. Чем выше множитель — тем меньше зелёный сектор",
              "", {});
    list.Item(Ic::Car, Violet, "Машины",
              "Поставьте свою машину и выберите новую подороже — вплоть до Bugatti", "", {});
    list.Item(
        Ic::Percent, Gold, "Честный шанс",
        "Шанс = ставка ÷ цена цели по рынку, заведение берёт 5–8%. Сервер крутит ровно с тем шансом, что на "
        "колесе",
        "", {});
    list.Item(Ic::Warn, Red, "Риск", "Проигрыш — ставка или машина сгорают. Играйте на то, что не жалко", "",
              {});
}

// Shown in place of every tab until the level is reached. The rules are added below so that the
// player can read what he is working towards.
void Locked(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#1C1C1E"), U::Hex("#121214")));
    Ui row = hero.In(hero.Row(48, 0));
    row.IconBadge(Ic::Lock, Gold, 44);
    hero.Big("Откроется на " + std::to_string(Game::SpinLevel) + " уровне", 24, White);
    hero.Label("Сейчас у вас " + std::to_string(Game::S->level) +
                   " уровень. Набирайте опыт сделками, работой и контейнерами.",
               13, White.WithAlpha(0.85f));
    const int64_t needed = Data::XpForLevel(Game::SpinLevel);
    // The divisor is at least 1, so a table giving 0 for the level cannot cause a division by
    // zero. With 300 XP of 1 200 the bar stands at a quarter.
    hero.Bar(static_cast<float>(Game::S->xp) / static_cast<float>(std::max<int64_t>(1, needed)), Green, 8,
             White.WithAlpha(0.15f));
    hero.W(Points(Game::S->xp) + " / " + Points(needed) + " XP", 12, U::Wt::SemiBold, White.WithAlpha(0.7f));
    Rules(ui);
}

// Wins are counted over the spins in the list, while the sums won and lost are totals kept
// separately in the state.
void History(Ui& ui) {
    Spinning::Balance(ui);
    const auto& spins = Game::S->upg;
    if (spins.empty()) {
        ui.Empty(Ic::History, "Пока пусто", "Здесь появятся все ваши апгрейды.");
        // The rules appear here only while there is no history; with the first spin the list takes
        // their place.
        return Rules(ui);
    }
    // The lambda is a projection: each spin is reduced to its `won` flag, and those equal to true
    // are counted.
    const auto won = std::ranges::count(spins, true, [](auto& spin) { return spin->won; });
    Ui flow = ui.In(ui.Flow());
    flow.Chip("Побед " + std::to_string(won) + " из " + std::to_string(spins.size()), Green);
    flow.Chip("Выиграно " + Fmt::Short(Game::S->upgWon), Green);
    flow.Chip("Проиграно " + Fmt::Short(Game::S->upgLost), Red);
    auto list = ui.List();
    for (auto& spin : spins) {
        const Color color = spin->won ? Green : Red;
        list.Item(spin->car ? Ic::Car : Ic::Cash, color, Strings::Literal(spin->from + " → " + spin->to),
                  "Шанс " + Fmt::Share(spin->chance, 1) + " · " + Fmt::Ago(Game::Now() - spin->time),
                  spin->won ? "WIN" : "LOSE", {}, color);
    }
}

}  // namespace

void DivazidaApp::Build(Ui& ui) {
    if (Game::S->level < Game::SpinLevel) return Locked(ui);
    // The numbers follow the order of Tabs() in the header, so the two must change together. Any
    // value other than 1 or 2 opens the money page.
    Tab == 2 ? History(ui) : Tab == 1 ? Spinning::CarPage(ui) : Spinning::MoneyPage(ui);
}
