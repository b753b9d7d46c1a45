// Savings: the piggy bank, the player's deposits with what they bring, and the deposits the bank offers.
#include <algorithm>
#include <cmath>

#include "Apps/Bank/BankApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Deposits.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = BankApp;
using DepositPtr = std::shared_ptr<TermDeposit>;

// Draws the savings page: the totals, any frozen cash, the piggy bank, the player's deposits and
// the products on offer. The cards read Game::S, and those whose figures move hand a refresh
// function to Live. Money moves only in the callbacks of sheets and alerts, through
// Game::ToSavings, Game::OpenDeposit and Game::CloseDeposit, with the result passed to
// Phone::I->Res. A product's payout flag runs through all the sums and texts: it decides whether
// interest goes to the account or is added to the deposit.
const Game::DepositProduct& Product(const TermDeposit& deposit) {
    return Data::At(Game::DepositProducts(), deposit.product);
}

// Masks the sum when the player hides his balances, so the capsules do not give away what the
// total conceals.
std::string Short(int64_t amount) { return App::hide() ? "•••" : Fmt::Short(amount); }

// Gives the text a fixed height, so its row keeps its place while the content is empty or changes.
Ref<Text> Line(Ui& ui, std::string_view s, int size, U::Wt weight, Color color, float h,
               Align align = Align::MiddleLeft) {
    auto text = ui.W(s, size, weight, color, align);
    U::LE(text, h);
    return text;
}

// Zero base and minimum width with a flexible share: the text takes what its neighbours leave
// instead of pushing them out of the row.
void FreeWidth(Ref<Text> text) { U::LE(text, {.w = 0, .flexW = 1, .minW = 0}); }

void Summary(Ui& ui) {
    const Color aura = U::Hex(App::Premium() ? "#3A2F14" : "#0D3A48");
    Ui card = App::Widget(ui, {.pad = 18, .spacing = 8, .aura = aura, .name = "Savings"});
    // Clips the glow, which is larger than the corner it sits in and would otherwise spill over
    // the card's edge.
    card.Root->Add<Mask>();
    auto glow = U::Sprite(card.Root, Art::Glow(), Color{0.3f, 0.75f, 1, 0.16f}, "Glow", false);
    U::Place(glow, 1, 1, 110, 130, 360, 320);
    // The glow is decoration placed by hand, so it is taken out of the card's layout and must not
    // claim a row among the texts.
    U::NoLayout(glow);

    Line(card, "Всего в накоплениях", 13, U::Wt::Medium, White.WithAlpha(0.62f), 18);
    auto total = Line(card, "", 36, U::Wt::Bold, White, 46);
    total->SetWrap(false);
    auto row = card.Row(32, 8);
    row->Get<LineGroup>()->SetPadding({0, 0, 2, 0});
    auto piggy = App::Capsule(row, Ic::Piggy, App::Sky);
    auto deposits = App::Capsule(row, Ic::Percent, App::AccHi());
    // Fills the texts that were created empty above. It captures the handles by value, because
    // Live keeps calling it after Summary has returned.
    const auto show = [=] {
        total->SetText(App::BigMoney(Game::DepositsTotal() + Game::S->savings, 36, App::hide()));
        piggy->SetText("Копилка " + Short(Game::S->savings));
        deposits->SetText("Вклады " + Short(Game::DepositsTotal()));
    };
    // Called once directly, so the card has its figures before the first live update.
    show();
    card.Live(show);
    card.W("Вклады и копилку не забирают при конфискации и не тратят на покупки.", 12, U::Wt::Regular,
           White.WithAlpha(0.55f));
}

void Frozen(Ui& ui) {
    const GameState& s = *Game::S;
    // With nothing under review there is no card at all.
    if (s.frozenCash <= 0) return;
    Ui card = App::Widget(ui, {.pad = 14, .spacing = 6, .aura = U::Hex("#3A2A0A")});
    card.W(
        "На проверке 115-ФЗ: " + Fmt::Rub(s.frozenCash) + " · решение через " + Game::TimeLeft(s.frozenUntil),
        13, U::Wt::SemiBold, U::Hex("#FDE68A"));
}

// The piggy bank

void AskSavings(bool put) {
    // One flag sets the direction: the limit is the account when putting in and the piggy bank
    // when taking out. An account below zero counts as zero.
    const int64_t most = put ? std::max<int64_t>(0, Game::S->account) : Game::S->savings;
    Widgets::AmountSheet(
        put ? "Пополнить копилку" : "Вывести из копилки", "", most, 1,
        [put](int64_t amount) {
            Phone::I->Res(Game::ToSavings(amount, put), (put ? "Отложено " : "Выведено ") + Fmt::Rub(amount));
        },
        &App::th());
}

void Piggy(Ui& ui) {
    Ui card = App::Widget(ui, {.spacing = 10, .name = "Piggy"});
    App::Row(card, {.lead = App::IconLead(Ic::Piggy, App::Sky, true),
                    .title = "Копилка",
                    .right = App::Covered(Game::S->savings),
                    .sep = false});
    // Beside billions the row would cut the limit.
    card.W("+0,02% в день на сумму до 5 млн\nснять можно в любой момент", 12, U::Wt::Regular, App::T2);
    auto row = App::PillRow(card);
    App::Pill(row, "Пополнить", Ic::Plus, [] { AskSavings(true); });
    // Taking out is disabled while the piggy bank is empty, as drawn at that moment.
    App::Pill(row, "Вывести", Ic::Up, [] { AskSavings(false); }, false, Game::S->savings > 0);
}

// The player's deposits

void Badge(Ui& row, const std::string& s) {
    auto badge = U::Img(row.Root, App::Acc().WithAlpha(0.16f), 11, "Rate");
    U::HL(badge, 0, 10, 10);
    U::LE(badge, {.h = 22, .flexW = 0});
    U::TxtW(badge, s, 12, App::AccHi(), Align::MiddleCenter, U::Wt::SemiBold)->SetWrap(false);
}

int64_t DayIncome(const TermDeposit& deposit) {
    // The fraction is dropped, but a deposit earns at least 1 a day: 500 at a rate of 0.001 gives
    // 0.5, which becomes 0 and is raised to 1.
    return std::max<int64_t>(1, static_cast<int64_t>(deposit.rate * static_cast<float>(deposit.amount)));
}

// What the deposit will have brought at the end of its term.
int64_t WholeIncome(const TermDeposit& deposit) {
    const auto amount = static_cast<double>(deposit.amount);
    // Interest paid out stays flat, while interest added to the deposit compounds. For 100,000 at
    // 0.01 with 10 days left, the first gives 10,000 and the second about 10,462.
    const double ahead = Product(deposit).payout
                             ? static_cast<double>(DayIncome(deposit)) * deposit.daysLeft
                             : (std::pow(1.0 + deposit.rate, deposit.daysLeft) - 1) * amount;
    // The days ahead are only part of the income, so what has been credited already is added.
    return static_cast<int64_t>(ahead) + deposit.paid;
}

float TermPassed(const TermDeposit& deposit) {
    const auto days = static_cast<float>(deposit.days - deposit.daysLeft);
    // Adds the part of the current day to the full days behind, so the bar moves within a day too.
    // With 20 of 30 days left and half a day gone, it is 10.5 / 30 = 0.35. The maximum guards
    // against a term of zero.
    return (Game::DayProgress() + days) / static_cast<float>(std::max(1, deposit.days));
}

void CloseEarly(const DepositPtr& deposit) {
    // Under arrest the returned money goes to the piggy bank and not to the account, and both
    // variants of the warning have to say so.
    const bool arrested = Game::S->arrested;
    const std::string savings = "в копилку: счёт арестован, приставы возьмут из неё просрочку.";
    // Paid-out interest is already the player's and stays with him. Interest kept in the deposit
    // is lost, so that text names the sum he gives up.
    const auto why = Product(*deposit).payout
                         ? "Выплаченные проценты останутся у вас, тело вклада вернётся " +
                               (arrested ? savings : "на счёт.")
                         : "Начисленные проценты (" + Fmt::Rub(deposit->paid) +
                               ") сгорят, вернётся только вложенная сумма" +
                               (arrested ? " — " + savings : ".");
    // Nothing is closed until he confirms; the cancel button carries no action.
    Phone::I->Alert("Закрыть вклад досрочно?", why,
                    {{"Отмена", {}, Btn::Secondary},
                     {"Закрыть", [deposit] { Phone::I->Res(Game::CloseDeposit(*deposit), "Вклад закрыт"); },
                      Btn::Danger}});
}

void Deposit(Ui& ui, const DepositPtr& deposit) {
    Ui card = App::Widget(ui, {.spacing = 8, .name = "Deposit"});
    Ui head = card.In(card.Row(26, 8));
    FreeWidth(
        head.W("Вклад «" + Product(*deposit).name + "»", 16, U::Wt::SemiBold, White, Align::MiddleLeft));
    Badge(head, Fmt::Share(deposit->rate, 2) + " в день");
    Line(card, App::BigMoney(deposit->amount, 28, App::hide()), 28, U::Wt::Bold, White, 36)->SetWrap(false);
    auto bar = card.Bar(TermPassed(*deposit), App::Acc(), 6);

    Ui term = card.In(card.Row(20, 8));
    // This and the three texts below start empty and are written by show.
    auto paid = term.W("", 14, U::Wt::SemiBold, App::Plus, Align::MiddleLeft);
    FreeWidth(paid);
    auto left = term.W("", 13, U::Wt::Medium, App::T2, Align::MiddleRight);
    left->SetWrap(false);
    auto next = card.W("", 12, U::Wt::Regular, App::T2);
    auto whole = card.W("", 12, U::Wt::Regular, App::T2);

    const auto show = [=] {
        // The deposit can end while its card is on screen. The captured pointer stays valid, so
        // membership in the list is what counts. The early return leaves the other texts and the
        // bar as they last stood.
        if (!Game::Has(Game::S->deposits, *deposit)) return next->SetText("Вклад завершён — деньги на счёте");
        const int64_t daily = DayIncome(*deposit);
        // The share of today's interest gathered so far: a quarter of the day at 1,000 a day shows
        // 250. It is only displayed here, not credited.
        const auto today = static_cast<int64_t>(Game::DayProgress() * static_cast<float>(daily));
        paid->SetText("+" + Fmt::Rub(deposit->paid) + " начислено");
        left->SetText(Strings::Format("ещё {0} дн. из {1}",
                                      {std::to_string(deposit->daysLeft), std::to_string(deposit->days)}));
        next->SetText("Следующее начисление +" + Fmt::Rub(daily) + " через " + Fmt::Timer(Game::DayEndsIn()) +
                      " · копится +" + Fmt::Rub(today));
        whole->SetText(
            "Доход к концу срока ≈ +" + Fmt::Rub(WholeIncome(*deposit)) + " · " +
            (Product(*deposit).payout ? "проценты идут на счёт" : "проценты прибавляются к вкладу"));
        Ui::SetBar(bar, TermPassed(*deposit));
    };
    show();
    // The countdown and today's share change by themselves, so the card has to be refreshed
    // without any action of the player.
    card.Live(show, 0.5f);
    App::Pill(App::PillRow(card), "Закрыть досрочно", {}, [deposit] { CloseEarly(deposit); }, false);
}

// What the bank offers

std::string NoRoomWhy(const Game::DepositProduct& product) {
    // The order matters: the number of deposits is checked first, then the account, and what
    // remains is put down to the overall cap. The last text therefore holds only when the caller
    // has already found too little room.
    if (Game::S->deposits.size() >= 2) return "Не больше двух вкладов одновременно";
    if (Game::S->account < product.min) return "Нужно от " + Fmt::Rub(product.min) + " на счёте";
    return "Во вкладах можно держать не больше " + Fmt::Rub(Game::DepositCap) + " — места не осталось";
}

void AskDeposit(int32_t index) {
    if (auto why = Game::DebtWhy(); !why.empty()) return Phone::I->Toast(why, true);  // before he types a sum
    const auto& product = Game::DepositProducts()[static_cast<size_t>(index)];
    // Room is asked at the tap and not when the offer was drawn, since the balance may have
    // changed in between.
    const int64_t room = Game::DepositRoom(index);
    // Too little room for the product's minimum would give a sheet whose upper limit is below its
    // lower one.
    if (room < product.min) return Phone::I->Toast(NoRoomWhy(product), true);
    Widgets::AmountSheet(
        "Вклад «" + product.name + "»",
        Strings::Format("От {0} до {1} · {2} · «Макс» — сколько можно положить",
                        {Fmt::Rub(product.min), Fmt::Rub(room), Fmt::Days(product.days)}),
        room, product.min,
        [index](int64_t amount) { Phone::I->Res(Game::OpenDeposit(index, amount), "Вклад открыт"); },
        &App::th());
}

float Yield(const Game::DepositProduct& product) {
    const auto days = static_cast<float>(product.days);
    // The same split as in WholeIncome, but as a fraction for the full term. A rate of 0.01 over
    // 30 days yields 0.30 when paid out and about 0.348 when compounded.
    return product.payout ? product.rate * days : std::pow(1 + product.rate, days) - 1;
}

void Offer(Ui& ui, int32_t index) {
    // The index is the product's position in the table, and AskDeposit passes the same number on
    // to OpenDeposit.
    const auto& product = Game::DepositProducts()[static_cast<size_t>(index)];
    // A locked product is still shown in muted colours, with the level it needs in place of the
    // open button.
    const bool locked = Game::S->level < product.minLevel;
    Ui card = App::Widget(ui, {.spacing = 10, .name = "Product"});
    Ui row = card.In(card.Row(-1, 14));

    auto rate = U::New("Rate", row.Root);
    U::VL(rate, 0, 0, 0, 0, 0, Align::MiddleCenter);
    // The fixed width keeps the rates of all offers in one column, whatever their length.
    U::LE(rate, {.h = 62, .w = 84, .flexW = 0});
    const auto percent = Fmt::Share(product.rate, 2);
    auto figure =
        U::TxtW(rate, percent, 24, locked ? App::T2 : App::AccHi(), Align::MiddleCenter, U::Wt::Bold);
    figure->SetWrap(false);
    // Lets a longer percentage shrink to 16 rather than overflow the fixed column.
    figure->SetBestFit(16, 24);
    U::LE(figure, 32);
    U::TxtW(rate, "в день", 11, App::T2, Align::MiddleCenter, U::Wt::Medium);

    auto texts = U::New("Texts", row.Root);
    U::VL(texts, 2, 0, 0, 0, 0, Align::MiddleLeft);
    U::LE(texts, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(texts, "«" + product.name + "»", 16, White, U::Wt::SemiBold);
    U::TxtW(texts, Fmt::GameDays(product.days) + " · " + product.desc, 12, App::T2, Align::MiddleLeft,
            U::Wt::Regular);
    Ellipsis::Line(
        texts,
        Strings::Format("Итого +{0}% · {1}–{2}", {Fmt::UpTo(static_cast<double>(Yield(product)) * 100, 1),
                                                  Fmt::Short(product.min), Fmt::Short(product.max)}),
        12, locked ? App::T3 : App::Plus, U::Wt::Medium);

    auto pills = App::PillRow(card);
    if (locked)
        App::Pill(pills, "С " + std::to_string(product.minLevel) + " уровня", Ic::Lock, {}, false, false);
    else
        App::Pill(pills, "Открыть вклад", Ic::Plus, [index] { AskDeposit(index); });
}

}  // namespace

void BankApp::SavingsPage(Ui& ui) {
    Summary(ui);
    Frozen(ui);
    Piggy(ui);

    H2(ui, "Мои вклады");
    // The note only fills the section when the list is empty; the loop below then adds nothing.
    if (Game::S->deposits.empty())
        Widget(ui, {.spacing = 4})
            .Sub(
                "Открытых вкладов нет. Вклад приносит проценты каждый игровой день, а деньги в нём не "
                "тратятся на покупки.");
    for (auto& deposit : Game::S->deposits) Deposit(ui, deposit);

    H2(ui, "Открыть вклад");
    // Offers are drawn by index and not by reference, because the index is what the buttons need
    // later.
    for (size_t i = 0; i < Game::DepositProducts().size(); i++) Offer(ui, static_cast<int32_t>(i));
}

// Passes the page's own builder, so the sheet and the page show the same content.
void BankApp::Savings() { Phone::I->Sheet("Вклады и копилка", SavingsPage, &th()); }
