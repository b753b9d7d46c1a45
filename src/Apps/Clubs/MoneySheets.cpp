// Money between a club and its members: paying in, paying out, and the salaries. Only paying in touches the
// player's own account here; what he is given comes through his inbox.
#include <algorithm>

#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Econ.h"
#include "Game/Money/Payments.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/Social.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using namespace OwnClub;
using Strings::Literal;

namespace {

using App = ClubsApp;

// Paying out ------------------------------------------------------------------------------------------------

struct Payout {
    // A copy from the moment the sheet was opened; the treasury shown and the limit of the sum
    // come from it.
    NClub club;
    int64_t to = 0;  // the member who is paid, 0 = none chosen yet
    std::string comment;
};
using PayoutPtr = std::shared_ptr<Payout>;

// The last step of paying out: BuildPayout collects the member and the comment, AskForSum the
// amount. The sheet closes only on success, so after a refusal the choice and the comment remain.
void Pay(const PayoutPtr& payout, int64_t amount, const Action& close) {
    const NMoneyReq request{.amount = amount, .player = payout->to, .comment = payout->comment};
    asking.Ask("/api/club/pay", request, [amount, close](auto& reply) {
        close();
        App::Done(reply, "Выплачено " + Fmt::Rub(amount));
    });
}

void AskForSum(const PayoutPtr& payout, const Action& close) {
    // Checked before the amount is asked for, so nobody enters a sum that has no receiver.
    if (payout->to == 0) return Phone::I->Toast("Выберите участника", true);
    // The sum runs from NMoneyReq::Least up to what the treasury held when the sheet was opened.
    Widgets::AmountSheet(
        "Сумма выплаты", "Из общака клуба", payout->club.treasury, NMoneyReq::Least,
        [payout, close](int64_t amount) { Pay(payout, amount, close); }, &App::th);
}

void MemberToPay(ListUi& list, const PayoutPtr& payout, const NClubMember& member, const Action& refresh) {
    const bool chosen = payout->to == member.id;
    Ui line = list.Custom();
    Ui row = line.In(line.Row());
    U::LE(row.Root, {.minH = 52});
    NetUi::Ava(row, member.avatar, member.nick, 34, member.online, member.id, member.photo);
    row.TwoLine(Literal(member.nick), Literal(member.title), 14,
                chosen ? MaybeColor(App::Gold) : MaybeColor());
    if (chosen) row.Chip("Выбран", App::Gold);
    // Choosing stores the id and builds the sheet again. Without the refresh the gold mark would
    // stay on the member chosen before.
    U::Clickable(row.Root, [payout, id = member.id, refresh] {
        payout->to = id;
        refresh();
    });
}

void BuildPayout(Ui& ui, const PayoutPtr& payout) {
    ui.Sub("В общаке " + Fmt::Rub(payout->club.treasury) + ". Деньги придут участнику на счёт.", 12);
    auto list = ui.List();
    for (auto& member : payout->club.roster) MemberToPay(list, payout, member, ui.Refresh);
    ui.Input("За что (премия, бензин, ремонт…)", payout->comment,
             [payout](auto& text) { payout->comment = text; },
             {.limit = NMoneyReq::LongestComment, .icon = Ic::Comment});
    ui.Button(asking ? "Выплачиваем…" : "Ввести сумму",
              [payout, close = ui.Close] { AskForSum(payout, close); },
              {.icon = Ic::Up, .enabled = !asking, .h = 48});
}

// Salaries --------------------------------------------------------------------------------------------------

struct Payroll {
    NClub club;
    // The salaries as edited. They stay in the sheet until the save button sends them together.
    NSalaryReq wished;

    int64_t Total() const {  // with the tax: that comes out of the treasury, too
        int64_t total = 0;
        // Tax is added per member and rounded down before multiplying. At a rate of 10 percent a
        // salary of 105 costs 105 + 10 = 115, and three members of that rank cost 345.
        for (int32_t rank = Newcomer; rank <= President; rank++)
            total += (Of(rank) + (Net::IsVip() ? 0 : Of(rank) * Econ::Ndfl / 100)) * MembersOf(club, rank);
        return total;
    }
    // The rank is the index and is not checked, so callers have to stay between Newcomer and
    // President.
    int64_t Of(int32_t rank) const { return wished.salaries[static_cast<size_t>(rank)]; }
    void Set(int32_t rank, int64_t salary) { wished.salaries[static_cast<size_t>(rank)] = salary; }
};
using PayrollPtr = std::shared_ptr<Payroll>;

// The chosen amount goes into the payroll only. The refresh redraws the row and the total, and
// nothing reaches the server before saving.
void AskForSalary(const PayrollPtr& payroll, int32_t rank, const Action& refresh) {
    Widgets::AmountSheet(
        "Оклад: " + RankName(payroll->club, rank),
        Strings::Format(
            "В игровой день, до {0}. Общак платит ещё {1}% налога с каждой зарплаты (VIP — без налога)",
            {Fmt::Rub(NSalaryReq::Most), std::to_string(Econ::Ndfl)}),
        NSalaryReq::Most, 0,
        [=](int64_t amount) {
            payroll->Set(rank, amount);
            refresh();
        },
        &App::th);
}

void SalaryRow(Ui& ui, const PayrollPtr& payroll, int32_t rank) {
    const int64_t salary = payroll->Of(rank);
    Ui row = ui.In(ui.Row(48));
    row.TwoLine(RankName(payroll->club, rank), std::to_string(MembersOf(payroll->club, rank)) + " чел.", 15);
    if (salary > 0)  // the amount sheet takes no 0
        row.SmallButton("Убрать",
                        [payroll, rank, refresh = ui.Refresh] {
                            payroll->Set(rank, 0);
                            refresh();
                        },
                        Btn::Ghost, {.h = 36, .w = 76});
    // Shows the present salary and opens the sheet to change it. Below 1 it shows a plain zero.
    row.SmallButton(salary < 1 ? "0 ₽" : Fmt::Short(salary),
                    [payroll, rank, refresh = ui.Refresh] { AskForSalary(payroll, rank, refresh); },
                    Btn::Glass, {.h = 36, .w = 110});
}

void BuildPayroll(Ui& ui, const PayrollPtr& payroll) {
    ui.Sub("Платятся из общака каждый игровой день (5 минут). Если денег не хватит — зарплату пропустят.",
           12);
    // Shown from the president down, though the ranks count upwards.
    for (int32_t rank = President; rank >= Newcomer; rank--) SalaryRow(ui, payroll, rank);
    ui.W((Net::IsVip() ? "Итого " : "Итого с налогом ") + Fmt::Rub(payroll->Total()) + " в игровой день", 14,
         U::Wt::SemiBold, App::Gold, Align::MiddleCenter);
    auto save = [payroll, close = ui.Close] {
        // Sends the whole table in one request, including the ranks that were not touched, so
        // these must hold their present salaries.
        asking.Ask("/api/club/salaries", payroll->wished, [close](auto& reply) {
            close();
            App::Done(reply, "Оклады обновлены");
        });
    };
    ui.Button(asking ? "Сохраняем…" : "Сохранить", save, {.icon = Ic::Check, .enabled = !asking, .h = 48});
}

}  // namespace

void ClubsApp::DepositSheet(const NClub& club) {
    // An account below zero gives 0, and one above the limit gives the limit, so the sheet offers
    // no more than one payment may hold.
    const int64_t most = std::clamp<int64_t>(Game::S->account, 0, NMoneyReq::MostPaidIn);
    Widgets::AmountSheet(
        "Взнос в общак",
        "[" + Literal(club.tag) + "] " + Literal(club.name) + " · со счёта Zorozozo · до " +
            Fmt::Short(NMoneyReq::MostPaidIn) + " за раз",
        most, NMoneyReq::Least, [club](int64_t amount) { Deposit(club, amount); }, &th);
}

// Checks the amount itself and does not rely on DepositSheet's limit, since it can be called
// without that sheet and the account may have changed in between.
void OwnClub::Deposit(const NClub& club, int64_t amount) {
    if (amount > NMoneyReq::MostPaidIn)
        return Phone::I->Toast("Взнос в общак — не больше " + Fmt::Short(NMoneyReq::MostPaidIn) + " за раз",
                               true);
    if (auto refused = Game::AccountRefuses(amount, "Не хватает на счёте"); !refused.empty())
        return Phone::I->Toast(refused, true);
    // The first text names the payment and the second its refund. The amount appears twice: as the
    // price of the operation and as the request to the server.
    asking.Pay({amount, "Взнос в общак [" + Literal(club.tag) + "]", "Возврат взноса"}, "/api/club/deposit",
               NMoneyReq{.amount = amount}, [amount](auto& reply) {
                   Sfx::Cash();
                   // Counted in the callback, so a refused payment does not add to the statistics.
                   NetGame::Stat("deposit", amount);
                   App::Done(reply, "Внесено " + Fmt::Rub(amount));
               });
}

// The payout is shared by the sheet and the amount sheet above it, so the chosen member and the
// comment reach the request.
void OwnClub::PaySheet(const NClub& club) {
    auto payout = std::make_shared<Payout>(Payout{.club = club});
    Phone::I->Sheet("Выплата из общака", [payout](Ui& ui) { BuildPayout(ui, payout); }, &App::th);
}

void OwnClub::SalarySheet(const NClub& club) {
    auto payroll = std::make_shared<Payroll>(Payroll{.club = club});
    // Starts from the salaries the club pays now. Saving sends the whole table, so without this
    // loop a change to one rank would not carry over those of the others.
    for (int32_t rank = Newcomer; rank <= President; rank++) payroll->Set(rank, Salary(club, rank));
    Phone::I->Sheet("Оклады по должностям", [payroll](Ui& ui) { BuildPayroll(ui, payroll); }, &App::th);
}
