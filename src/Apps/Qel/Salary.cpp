// What the staff is paid: everybody's own account, and for the owner those of all.
#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Follow.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Net/Wire/WireRoster.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// One answer serves everyone's own card and sheet as well as the owner's list of the whole staff.
// The card leads to the sheet with the account and its history; the owner's list leads through
// PaySheet to MarkPaid, with one more question when the whole balance goes. A payment is recorded
// on the server, not here: after the reply MarkPaid expires the answer, as its balances no longer
// hold. Rows and sheets work on copies of a member, so they show the figures from the time they
// were drawn.
Answer<NSalaryRes> salary{"/api/qel/salary", {.every = 30}};

// The pointer to member picks which amount is added up, so one loop serves both totals in
// StaffPay. An empty list gives the sum of zero.
std::string Sum(const std::vector<NSalStaff>& staff, int64_t NSalStaff::* part) {
    int64_t sum = 0;
    for (auto& member : staff) sum += member.*part;
    return RubK(sum);
}

// One's own -----------------------------------------------------------------------------------------------

void Account(Ui& ui, const NSalaryRes& s) {
    Ui card = ui.In(ui.Card());
    card.KV("На балансе", RubK(s.balanceK), Mint);
    // Rows for money due and money paid appear only above zero, while the balance and the current
    // month are shown even when empty.
    if (s.payableK > 0) card.KV("К выплате " + Date25(s.payAt), RubK(s.payableK), Mint);
    card.KV("За " + Literal(s.monthName) + " · выплата " + Date25(s.monthPayAt), RubK(s.monthK));
    card.KV("Сегодня в игре", Dur(s.playTodaySec));
    card.KV("Начислится за сегодня ≈", RubK(s.estimateK));
    card.KV("Обработано обращений: сегодня / за месяц",
            std::to_string(s.todayTickets) + " / " + std::to_string(s.monthTickets));
    if (s.paidK > 0) card.KV("Выплачено всего", RubK(s.paidK));
}

// A note from the server replaces everything else. Otherwise 3 tickets with time played read as
// the time followed by "· обработано 3", without any time as "3 обращ.", and a day with neither
// gives an empty line.
std::string FactsOf(const NSalRow& row) {
    if (!row.note.empty()) return Literal(row.note);
    const auto tickets = std::to_string(row.tickets);
    if (row.playSec >= 1)
        return Dur(row.playSec) + " в игре" + (row.tickets >= 1 ? " · обработано " + tickets : "");
    return row.tickets >= 1 ? tickets + " обращ." : "";
}

void History(Ui& ui, const NSalaryRes& s) {
    ui.Section("История");
    if (s.hist.empty()) {
        ui.Sub("Начислений пока нет.");
        return;
    }
    auto list = ui.List();
    for (auto& row : s.hist) {
        // The sign tells the two kinds of entry apart: below zero is a payout, the rest is earned.
        // The sign is then written by hand and the amount made positive, so a row of -500 does not
        // get two minuses.
        const bool paid = row.amountK < 0;
        const Color color = paid ? Signal::Green : Mint;
        list.Item(paid ? Ic::Check : Ic::Wallet, color,
                  Day(row.day) + (paid ? " · выплачено" : " · начислено"), FactsOf(row),
                  (paid ? "−" : "+") + RubK(std::abs(row.amountK)), {}, color);
    }
}

void SalarySheet() {
    // The figures change during the day, so an answer the card has already used is not relied on
    // when the sheet opens.
    salary.Expire();
    Phone::I->Sheet(
        "Зарплата",
        [](Ui& ui) {
            const auto s = salary.Await(ui);
            if (!s) return;
            Account(ui, *s);
            ui.Sub((s->rule.empty() ? "" : "Ваша ставка: " + Literal(s->rule) + ". ") +
                   "Считается время в игре за сутки по Москве, начисление — в 00:00 МСК. " +
                   Literal(s->payNote));
            ui.Sub(
                "Обращение засчитывается в статистику, когда вы ставите «Решено» или «Отклонено» с ответом "
                "игроку или текстом решения — один раз. Обращение, которое ведёт другой, взять или решить "
                "может только администратор выше уровнем.",
                11);
            History(ui, *s);
        },
        &th);
}

// Paying --------------------------------------------------------------------------------------------------

// The owner has paid what he saw here; what has come in since stays.
void MarkPaid(const NSalStaff& member, bool all, const OpenSheet& sheet) {
    // The amount goes along with the request, taken from the copy the sheet was showing. If 1000
    // was on the screen and 300 came in meanwhile, the request still says 1000. `all` decides
    // between the whole balance and the part due from past months.
    const NSalaryResetReq request{member.id, all, all ? member.balanceK : member.payableK};
    // The callback takes the nick and the sheet by value, as both references may be gone when the
    // reply comes. The sheet closes only then, not at the press.
    Do("/api/qel/owner/salary/reset", request, [nick = member.nick, sheet](auto&) {
        sheet.Close();
        Phone::I->Toast("Выплата " + Literal(nick) + " отмечена");
        salary.Expire();
    });
}

// A question of its own, because the whole balance includes the month still running, which would
// normally stay until its own payday.
void AskForAll(const NSalStaff& member, const OpenSheet& sheet) {
    Phone::I->Alert(
        "Закрыть весь баланс " + Literal(member.nick) + "?",
        RubK(member.balanceK) + ", включая текущий месяц — например, если сотрудник уходит.",
        {{"Отмена", {}, Btn::Ghost}, {"Выплачено всё", [=] { MarkPaid(member, true, sheet); }, Btn::Danger}});
}

void PaySheet(const NSalStaff& member) {
    // The handle is known only once Sheet has returned, yet the buttons made inside need it. The
    // lambda therefore captures a shared pointer, and `*sheet` is read at the press, when the view
    // has been filled in.
    auto sheet = std::make_shared<OpenSheet>();
    // Only names the month and asks for nothing; if there is no last answer, a general phrase
    // takes the place of the name.
    const auto known = salary.Last();
    const auto month = known ? Literal(known->monthName) : "этот месяц";
    sheet->view = Phone::I->Sheet(
        "Выплата · " + Literal(member.nick),
        [=](Ui& ui) {
            Ui card = ui.In(ui.Card());
            card.KV("К выплате (прошлые месяцы)", RubK(member.payableK), Mint);
            card.KV("Копится за " + month, RubK(member.monthK));
            card.KV("На балансе всего", RubK(member.balanceK));
            ui.Sub("Отметьте, когда перевели деньги: сумма уйдёт с баланса, это видно в журнале персонала.");
            // With nothing due from past months this button is missing, and only the one for the
            // whole balance is left.
            if (member.payableK > 0)
                ui.Button("Выплачено " + RubK(member.payableK) + " — за прошлые месяцы",
                          [=] { MarkPaid(member, false, *sheet); }, {.icon = Ic::Check, .textSize = 15});
            ui.Button("Выплачено всё — " + RubK(member.balanceK), [=] { AskForAll(member, *sheet); },
                      Btn::Glass, {.icon = Ic::Wallet, .h = 46});
        },
        &th);
}

void MemberRow(ListUi& list, const NSalStaff& m, Color accent) {
    // Goes by the balance and not by what is due: somebody with 0 due and 200 from this month can
    // still be paid off, for instance when leaving. With an empty balance the row has neither the
    // button's text nor an action.
    const bool owed = m.balanceK >= 1;
    list.Item(Ic::Shield, m.online ? Mint : accent, Literal(m.nick) + " · к выплате " + RubK(m.payableK),
              Literal(m.role) + " · сегодня " + Dur(m.playTodaySec) + " в игре · обработано " +
                  std::to_string(m.todayTickets) + " (за месяц " + std::to_string(m.monthTickets) +
                  ") · копится " + RubK(m.monthK) +
                  (m.paidAt >= 1 ? " · выплата " + MskAt(m.paidAt, "dd.MM") : ""),
              owed ? "Выплачено" : "", owed ? Action([m] { PaySheet(m); }) : Action(), Signal::Red);
}

}  // namespace

void SalaryCard(Ui& ui) {
    const auto s = Follow(ui, salary);
    Ui box = GlassBox(ui, 14, 8, 22, Mint, "Salary");
    // Until the answer is there the card is grey and leads nowhere; only the full one opens the
    // sheet.
    if (!s) return Notice(box, Ic::Wallet, Mut, "Зарплата", "Загружаем…");
    Notice(box, Ic::Wallet, Mint, "Зарплата: " + RubK(s->balanceK),
           "сегодня в игре " + Dur(s->playTodaySec) + " · обработано " + std::to_string(s->todayTickets) +
               (s->estimateK >= 1 ? " · ≈ " + RubK(s->estimateK) : "") + " · выплата 25-го",
           SalarySheet);
}

void StaffPay(Ui& ui) {
    const auto s = Follow(ui, salary);
    // The heading comes before the check, so the section keeps its place on the page while the
    // answer is loading.
    ui.Section("Зарплата персонала");
    if (!s) {
        ui.Sub("Загружаем…");
        return;
    }
    ui.Sub(
        "С 06.12 платим за время в игре за сутки (МСК): администраторы — 300 ₽ с 2 часами и больше; Гл. "
        "Администратор и ЗГА — 500 ₽ с часом, 1 500 ₽ с 2 часами, 2 500 ₽ с 3 часами и больше; модераторы — "
        "0 ₽. Заработанное раньше осталось на балансе. " +
        Literal(s->payNote));
    if (s->staff.empty()) {
        ui.Sub("Персонала пока нет.");
        return;
    }
    auto list = ui.List();
    // The first row is the total and has no action. On the right is what is due now, in the text
    // what is building up for the next payday, both summed over the same list that follows.
    list.Item(Ic::Wallet, Mint, "К выплате " + Date25(s->payAt),
              std::to_string(s->staff.size()) + " чел. · копится за " + Literal(s->monthName) + " " +
                  Sum(s->staff, &NSalStaff::monthK) + " (выплата " + Date25(s->monthPayAt) + ")",
              Sum(s->staff, &NSalStaff::payableK), {}, Mint);
    for (auto& member : s->staff) MemberRow(list, member, ui.T.accent);
}

}  // namespace QelUi
