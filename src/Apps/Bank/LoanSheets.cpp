// The sheets of loans: one loan and the ways to repay it, and the term of a loan against a car or a property.
#include <algorithm>

#include "Apps/Bank/BankApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Tables/Data.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = BankApp;
using LoanPtr = std::shared_ptr<Loan>;

// Builds two sheets: one for an existing loan with the ways to repay it, and one that picks the
// term of a loan against a car or a property. Each sheet captures shared pointers by value,
// because its buttons run long after the opening call has returned. Repayments go through
// Game::RepayLoan, and a pledged loan goes from PledgeSheet to a tapped term, then to Ask and
// Game::TakeLoan. Sums that can change while a sheet is open are read again at the tap.
int64_t Left(const Loan& loan) { return loan.remaining + loan.overdue; }

float Repaid(const Loan& loan) {
    // Estimates the full cost as the principal plus simple interest over the days left, counting
    // at least one day. For 10,000 at 0.01 with 10 days left, the whole is 11,000.
    const float growth = loan.rate * static_cast<float>(std::max(1, loan.daysLeft)) + 1;
    const auto whole = static_cast<int64_t>(growth * static_cast<float>(loan.principal));
    // With 5,500 of that 11,000 still owed, the ring is half full. Taking the debt itself into the
    // maximum keeps the share from falling below zero when overdue sums outgrow the estimate, and
    // the 1 prevents division by zero.
    return 1 - static_cast<float>(Left(loan)) / static_cast<float>(std::max({int64_t{1}, Left(loan), whole}));
}

void Facts(Ui& ui, const Loan& loan) {
    const bool late = loan.overdue >= 1;
    Ui row = ui.In(ui.Row(120, 16));
    auto ring = row.Ring(Repaid(loan), late ? App::Minus : App::Acc(), 110);
    auto left =
        U::TxtW(ring->object().Parent(), Fmt::Short(Left(loan)), 15, White, Align::MiddleCenter, U::Wt::Bold);
    left->SetWrap(false);
    // The font shrinks from 15 down to 10 so that a long sum still fits on one line inside the
    // ring.
    left->SetBestFit(10, 15);
    U::Stretch(left, 17, 17, 17, 17);  // within the ring
    Ui facts = row.In(row.Group(6));
    // Zero base width with a flexible share makes the facts take just the room that the ring
    // leaves.
    U::LE(facts.Root, {.w = 0, .flexW = 1, .minW = 0});
    facts.KV("Сумма кредита", Fmt::Rub(loan.principal));
    facts.KV("Платёж в день", Fmt::Rub(loan.dailyPay));
    facts.KV("Осталось игровых дней", std::to_string(Game::Instalments(loan)));
    if (late) facts.KV("Просрочка", Fmt::Rub(loan.overdue), App::Minus);
}

// From the account where it can pay, else in cash.
void Repay(const Loan& loan, int64_t amount, const std::string& done) {
    // One source pays the whole amount; the two are never combined. With 500 on the account and
    // 800 due, all 800 is asked of the cash.
    const bool cash = Game::S->arrested || Game::S->account < amount;
    Phone::I->Res(Game::RepayLoan(loan, amount, cash), done);
}

void RepayPart(const LoanPtr& loan) {
    const bool arrested = Game::S->arrested;
    // Unlike Repay, this does not fall back to cash when the account is short: the source is fixed
    // by the arrest and limits the sum.
    const int64_t have = arrested ? Game::S->cash : Game::S->account;
    // The most is the smaller of the debt and the money at hand: a debt of 5,000 with 3,000 on the
    // account allows 3,000. A negative balance counts as zero.
    Widgets::AmountSheet(
        "Частичное погашение", arrested ? "Наличными" : "Со счёта",
        std::max<int64_t>(0, std::min(Game::WholeDebt(*loan), have)), 1,
        [=](int64_t amount) {
            // The day's payment may have lowered the debt meanwhile.
            amount = std::min(amount, Game::WholeDebt(*loan));
            // The source is the one shown when the sheet opened, and the message names the sum
            // after the cut above.
            Phone::I->Res(Game::RepayLoan(*loan, amount, arrested), "Погашено " + Fmt::Rub(amount));
        },
        &App::th());
}

void BuildLoan(Ui& ui, const LoanPtr& loan) {
    // The sheet's pointer keeps a closed loan alive, so only its absence from the list tells that
    // it is over.
    if (!Game::Has(Game::S->loans, *loan))
        return ui.Empty(Ic::Check, "Кредит закрыт", "Спасибо, что вы с нами!");
    const bool late = loan->overdue >= 1;
    Facts(ui, *loan);
    // The overdue sum is read inside the lambda, at the tap, so he pays what is due then and not
    // what was due when the button was drawn.
    if (late)
        App::Pill(App::PillRow(ui), Game::S->arrested ? "Погасить просрочку наличными" : "Погасить просрочку",
                  Ic::Warn, [loan] { Repay(*loan, loan->overdue, "Просрочка погашена"); });
    // The label shows the debt as of drawing, while the tap asks for WholeDebt again.
    App::Pill(
        App::PillRow(ui), "Погасить полностью · " + Fmt::Short(Game::WholeDebt(*loan)), Ic::Check,
        [loan] { Repay(*loan, Game::WholeDebt(*loan), "Кредит закрыт"); }, !late);
    App::Pill(App::PillRow(ui), "Частичное погашение", Ic::Minus, [loan] { RepayPart(loan); }, false);
}

// What secures a new loan: one of the two.
struct Pledge {
    // The limit that the pledge allows, before the term and the player's means cut it in Ask.
    int64_t most = 0;
    std::shared_ptr<Car> car;
    std::shared_ptr<Prop> prop;
};

void Ask(const Pledge& pledge, int32_t days) {
    constexpr int64_t least = Game::LeastLoan;
    // Narrows the pledge's limit for the chosen term. If less than the minimum is left, the next
    // line lets the bank refuse in its own words.
    const int64_t most = Game::LoanMost(pledge.most, days, false, true);
    if (most < least) return Phone::I->Res(Game::TakeLoan(least, days, false, pledge.car, pledge.prop));
    Widgets::AmountSheet(
        "Под залог на " + Fmt::GameDays(days),
        "Залог нельзя продать до полного погашения. Просрочка 4 игровых дня — изъятие.", most, least,
        [=](int64_t amount) {
            Phone::I->Res(Game::TakeLoan(amount, days, false, pledge.car, pledge.prop),
                          "Кредит под залог одобрен! +" + Fmt::Rub(amount), true);
        },
        &App::th(), "", App::DailyPayment(days, false, true));
}

void BuildPledge(Ui& ui, const Pledge& pledge) {
    // Relies on one of the two pointers being set: without a car, the property is dereferenced
    // unchecked.
    ui.Sub(pledge.car ? Game::CarName(*pledge.car) : Data::At(Data::Props(), pledge.prop->type).name, 14);
    // The 0.6 is the 40% discount for a pledge, and the result is a percentage. A usual rate of
    // 0.01 gives 0.6% a day, or 18% over 30 days.
    const double rate = static_cast<double>(Game::LoanRate()) * 0.6 * 100;
    Ui list = App::Widget(ui);
    for (const int32_t days : {15, 30, 60})
        App::Row(list, {.lead = App::IconLead(Ic::Clock, App::Acc()),
                        .title = std::to_string(days) + " игровых дней",
                        .sub = Strings::Format("Ставка {0}% в день · переплата {1}%",
                                               {Fmt::UpTo(rate, 3), Fmt::UpTo(rate * days, 1)}),
                        .tap =
                            [=, close = ui.Close] {
                                // Closes the term sheet before the next one opens. The function
                                // was copied out of ui, which is only a reference and may be gone
                                // by the tap, and it may be empty.
                                if (close) close();
                                Ask(pledge, days);
                            },
                        .sep = days != 60});
}

}  // namespace

void BankApp::LoanSheet(const LoanPtr& loan) {
    Phone::I->Sheet(loan->name, [loan](Ui& ui) { BuildLoan(ui, loan); }, &th());
}

// Returns a function that turns a sum into the payment text, so the amount sheet can ask for it
// with different sums. The terms are captured by value, since the function outlives this call.
std::function<std::string(int64_t)> BankApp::DailyPayment(int32_t days, bool micro, bool pledged) {
    return [=](int64_t amount) {
        return "Платёж " + Fmt::Rub(Game::DailyPay(amount, days, micro, pledged)) +
               " в игровой день\nПогасить сразу — " +
               Fmt::Rub(Game::RepaidAtOnce(amount, days, micro, pledged));
    };
}

// The caller passes one of car and prop and leaves the other empty. The sheet and the amount step
// after it hold copies of this Pledge.
void BankApp::PledgeSheet(int64_t max, std::shared_ptr<Car> car, std::shared_ptr<Prop> prop) {
    const Pledge pledge{max, std::move(car), std::move(prop)};
    Phone::I->Sheet("Срок кредита под залог", [pledge](Ui& ui) { BuildPledge(ui, pledge); }, &th());
}
