// Money for a multiple of it.
#include <algorithm>

#include "Apps/Divazida/Pages.h"
#include "Apps/Divazida/Spinning.h"
#include "Apps/Divazida/WheelShow.h"
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Time/GameClock.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/Shine.h"
#include "UI/Lux.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/Ads.h"
#include "UI/Phone.h"

using namespace Engine;
using namespace WheelView;

namespace Spinning {
namespace {

// Must stay in ascending order, as both step functions search it by bisection.
constexpr int64_t Steps[] = {1'000,     5'000,      10'000,     25'000,     50'000,
                             100'000,   250'000,    500'000,    1'000'000,  2'500'000,
                             5'000'000, 10'000'000, 25'000'000, 50'000'000, 100'000'000};

// Finds the first step strictly above the stake, so a typed sum joins the ladder: 10 000 and 12
// 000 both go to 25 000. From the last step on there is nothing above, and the upper limit is
// used.
int64_t StepUp(int64_t stake) {
    const auto next = std::ranges::upper_bound(Steps, stake);
    return next == std::end(Steps) ? Game::MostSpin : *next;
}
// Finds the first step not below the stake and takes the one before it, which is strictly smaller:
// 25 000 goes to 10 000, and 30 000 to 25 000. At 1 000 or less there is none before it, so the
// lower limit is used.
int64_t StepDown(int64_t stake) {
    const auto next = std::ranges::lower_bound(Steps, stake);
    return next == std::begin(Steps) ? Game::LeastSpin : *std::prev(next);
}
int64_t Allowed(int64_t stake) { return std::clamp(stake, Game::LeastSpin, Game::MostSpin); }

void StepButton(ObjectArg parent, Ic icon, Action step) {
    auto disc = U::Sprite(parent, Art::CircleGradient(U::Hex("#FFC14D"), U::Hex("#C2410C")), {}, "Step");
    U::LE(disc, {.h = 44, .w = 44, .flexW = 0, .minW = 44});
    U::Stretch(U::Sprite(disc, Icons::Get(icon), Ink), 12, 12, 12, 12);
    U::Clickable(disc, std::move(step));
}

// Takes a function and not a number, so the stake is worked out at the tap, from the account or
// stake of that moment. The result is held within the limits before it is stored, so callers need
// not clamp.
Action Choose(const Ui& ui, std::function<int64_t()> stake) {
    return [refresh = ui.Refresh, stake = std::move(stake)] {
        choice->stake = Allowed(stake());
        refresh();
    };
}

// Chips are drawn into `hero`, but a tap must redraw everything that depends on the stake, hence
// the separate `page` whose refresh is used.
void QuickStakes(Ui& hero, const Ui& page) {
    struct Quick {
        const char* name;
        std::function<int64_t()> stake;
    };
    const Quick quick[] = {{"10 тыс", [] { return 10'000; }},
                           {"100 тыс", [] { return 100'000; }},
                           {"1 млн", [] { return 1'000'000; }},
                           {"10 млн", [] { return 10'000'000; }},
                           {"½ счёта", [] { return Game::S->account / 2; }},
                           {"Весь счёт", [] { return Game::S->account; }}};
    Ui flow = hero.In(hero.Flow());
    for (auto& [name, stake] : quick) {
        // Both sides are compared after clamping, so "the whole account" lights up at the upper
        // limit even when the account holds more. Several chips can be lit together: with 200 000
        // on the account, a stake of 100 000 matches both its own chip and the half, limits
        // allowing.
        const bool on = Allowed(stake()) == choice->stake;
        auto chip = flow.Chip(name, on ? Gold : U::Hex("#FF8A4C"),
                              {.ink = on ? MaybeColor(Ink) : MaybeColor(), .solid = on, .textSize = 13});
        U::Clickable(chip, Choose(page, stake));
    }
}

void Stake(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#1C1C1E"), U::Hex("#0E0E10"), 16, 10, 22));
    hero.W("СТАВКА", 11, U::Wt::Bold, Gold.WithAlpha(0.8f));
    Ui row = hero.In(hero.Row(58));
    // The lambda reads the current stake when tapped, so a step starts from a sum typed since the
    // page was drawn.
    StepButton(row.Root, Ic::Minus, Choose(ui, [] { return StepDown(choice->stake); }));
    auto amount = row.W(Fmt::Rub(choice->stake), 30, U::Wt::Bold, White, Align::MiddleCenter);
    amount->SetBestFit(16, 30);
    U::LE(amount, {.h = 44, .w = 0, .flexW = 1, .minW = 0});
    StepButton(row.Root, Ic::Plus, Choose(ui, [] { return StepUp(choice->stake); }));
    auto field = hero.Input(
        "Своя сумма, ₽", std::to_string(choice->stake),
        [](const std::string& typed) {
            // Text that is not a number leaves the stake as it was, and a minus sign is dropped.
            // The sum is stored as typed, without the clamping that the buttons apply.
            if (const auto stake = Strings::ToInt(typed)) choice->stake = std::abs(*stake);
        },
        {.limit = 12, .content = static_cast<int>(InputField::Content::Whole), .icon = Ic::Wallet});
    field->HoldsSum();
    // The redraw waits for the end of the edit, as it rebuilds the page with the field in it.
    // Until then the large amount, the chips and the button still show the earlier stake.
    field->onEndEdit = [refresh = ui.Refresh](const std::string&) { refresh(); };
    QuickStakes(hero, ui);
}

// The choice is stored as a position in Game::Mults, not as the multiplier, so the order of that
// table gives it its meaning. The chance on the tile leaves the advert out.
void Multiplier(ObjectArg grid, const Ui& page, size_t index) {
    const bool on = choice->mult == index;
    const float mult = Game::Mults[index], chance = Game::MoneyChance(mult, false);
    auto tile = on ? Lux::Grad(grid, U::Hex("#FFC14D"), U::Hex("#FF5A1F"), 16, "Mult")
                   : Lux::Grad(grid, U::Hex("#1C1C1E"), U::Hex("#161618"), 16, "Mult");
    Ui::Border(tile, 16, on ? 0.5f : 0.1f);
    const Color ink = on ? Ink : White;
    U::Stretch(U::TxtW(tile, Game::Times(mult), 22, ink, Align::MiddleCenter, U::Wt::Bold), 0, 8, 0, 24);
    U::Stretch(U::TxtW(tile, "шанс " + Fmt::Share(chance, 1), 11, ink.WithAlpha(on ? 0.75f : 0.55f),
                       Align::MiddleCenter, U::Wt::SemiBold),
               0, 38, 0, 8);
    U::Clickable(tile, [refresh = page.Refresh, index] {
        choice->mult = index;
        refresh();
    });
}

}  // namespace

// Outside the unnamed namespace because the car page and the history show the same card.
void Balance(Ui& ui) {
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(42, 12));
    row.IconBadge(Ic::Wallet, Gold, 38);
    row.TwoLine(Fmt::Rub(Game::S->account), "на счёте", 18, White, White.WithAlpha(0.55f));
    row.Chip("18+", Red);
    Ui chips = card.In(card.Row(24, 6));
    chips.Chip("выиграно " + Fmt::Short(Game::S->upgWon), Gold);
    chips.Chip("проиграно " + Fmt::Short(Game::S->upgLost), Red);
}

// Expects the chance without an advert, since WithAdvert is applied to it here; a raised one would
// be counted twice. The cases are tried in order: nothing at the cap, then a boost already gained,
// then the wait, and last the button.
void AdOffer(Ui& ui, float chance) {
    if (chance >= Game::AdCap) return;
    const auto change = Fmt::Share(chance, 1) + " → " + Fmt::Share(Game::WithAdvert(chance), 1);
    if (choice->ad) {
        Ui card = ui.In(ui.Card(12, 4, U::Hex("#132A12")));
        card.W("Шанс увеличен рекламой: " + change + " на следующий спин", 13, U::Wt::SemiBold, Green);
    } else if (!Game::AdvertDue()) {
        // Used for the first text and for each update, so the two cannot differ. It captures
        // nothing and reads the time from the state on each call.
        auto left = [] {
            return "Реклама снова увеличит шанс через " +
                   Game::TimeLeft(static_cast<double>(Game::S->upgAdAt));
        };
        auto text = ui.Sub(left());
        // When the wait is over the page is redrawn, which puts the button in place of this text;
        // until then only the text changes.
        ui.Live(
            [text, left, refresh = ui.Refresh] { Game::AdvertDue() ? refresh() : text->SetText(left()); });
    } else {
        ui.Button("Реклама · шанс " + change,
                  [] {
                      // The callback captures nothing from the page, which may have been rebuilt
                      // during the advert. It goes through the shared choice and the phone, and
                      // the refresh then shows the boost as gained.
                      Ads::Show("upg_boost", [] {
                          choice->ad = true;
                          Phone::I->Toast("Шанс увеличен на следующий спин");
                          Phone::I->RefreshNow();
                      });
                  },
                  Btn::Glass, {.icon = Ic::Spark, .enabled = !WheelShow::Spinning(), .h = 44});
    }
}

// `why` decides everything: when empty the pill is bright and shows `label`, otherwise it is grey
// and shows the reason. In that case no click is attached and `go` is dropped.
void GoButton(Ui& ui, const std::string& why, const std::string& label, Action go) {
    const bool works = why.empty();
    auto pill = works ? Lux::Grad(ui.Root, U::Hex("#FFD60A"), U::Hex("#FF5A1F"), 28, "Go")
                      : Lux::Grad(ui.Root, U::Hex("#3A3A3C"), U::Hex("#2C2C2E"), 28, "Go");
    U::LE(pill, 56);
    if (works) {
        // The mask goes on before the moving shine is added under the pill, and keeps it from
        // showing outside the rounded shape.
        pill->object().Add<Mask>();
        auto shine = U::Stretch(U::New("Shine", pill))->Add<TextureImage>();
        shine->SetTexture(Shine(0.3f));
        shine->SetWindow({0, 0, 0.5f, 1});
        shine->object().Add<Shimmer>()->speed = 0.35f;
    }
    auto line = U::Stretch(U::New("Label", pill), 20, 4, 20, 4);
    U::HL(line, 8, 0, 0, 0, 0, Align::MiddleCenter);
    if (works) U::LE(U::Sprite(line, Icons::Get(Ic::Up), Ink), {.h = 18, .w = 18, .flexW = 0});
    auto text = U::TxtW(line, Strings::Literal(works ? label : why), 17, works ? Ink : White.WithAlpha(0.6f),
                        Align::MiddleCenter, U::Wt::Bold);
    text->SetBestFit(12, 17);
    if (works) U::Clickable(pill, std::move(go));
}

void MoneyPage(Ui& ui) {
    Balance(ui);
    Stake(ui);
    ui.Section("Множитель");
    auto grid = ui.Grid(3, 64, 8);
    for (size_t i = 0; i < Game::Mults.size(); i++) Multiplier(grid, ui, i);
    // The remembered position is used without a check, so choice->mult must stay below the size of
    // Game::Mults. Multiplier keeps to this, as it stores only positions the loop below the
    // heading gave it.
    const float mult = Game::Mults[choice->mult];
    const int64_t stake = choice->stake, prize = Game::SpinPrize(stake, mult);
    Card(ui, MoneyChance(), MoneySide("СТАВКА", stake, false),
         MoneySide("ВЫИГРЫШ " + Game::Times(mult), prize, true));
    AdOffer(ui, Game::MoneyChance(mult, false));
    GoButton(ui, WhyNoMoneySpin(), "Апгрейд " + Fmt::Short(stake) + " → " + Fmt::Short(prize), [stake] {
        // SpinMoney is given no amount, so this comparison ties the tap to the sum in the label.
        // If the button was drawn for 10 000 and the field now holds 50 000, the tap starts
        // nothing.
        if (choice->stake == stake) SpinMoney();  // else another one was typed: first the button says so
    });
    ui.Sub("Ставка списывается со счёта. Кредитные деньги в Divazida не принимаются. Игровые деньги, 18+.",
           11);
}

}  // namespace Spinning
