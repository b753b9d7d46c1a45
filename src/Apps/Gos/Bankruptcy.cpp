// Bankruptcy: what the court would take and write off, and what follows; then the time until that is over.
#include "Game/Money/Bankruptcy.h"

#include "Apps/Gos/GosApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Net/Sync/Wallet.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/Toasts.h"

using namespace Engine;
using Game::BankruptPlan;
using Strings::Format;

namespace {

using Gos = GosApp;

// Shows what a bankruptcy would take and write off, or a countdown while one is in force.
// BankruptPage makes one BankruptPlan and passes it to the sections on debts, kept debts and
// estate, to the check and to the question, so their figures agree. The button opens Ask, the
// confirmation sends Wallet::AskCourt, and the answer reaches Declare, which carries the
// bankruptcy out with a fresh plan. The asking object lives outside the page and holds back a
// second application while the first is waiting.
void Line(Ui& box, const std::string& key, int64_t sum, MaybeColor color = {}) {
    box.KV(key, Fmt::Rub(sum), color);
}

void Countdown(Ui& ui) {
    Ui panel = Lux::Panel(ui, LuxMetal::Crimson, U::Hex("#2A0A10"), U::Hex("#090304"),
                          {1, 0.3f, 0.35f, 0.14f}, 18, 6);
    auto left = Lux::Figure(panel, "Вы признаны банкротом", "", White, 28);
    // The figure starts without text. Live fills it and reads bankruptUntil anew on each run, so
    // the time moves on without a rebuild of the page.
    panel.Live([left] { left->SetText(Game::TimeLeft(Game::S->bankruptUntil)); }, 1);
    panel.W("до снятия ограничений", 13, U::Wt::Medium, Lux::Dim, Align::MiddleCenter);
}

void Debts(Ui& ui, const BankruptPlan& plan) {
    Ui panel = Lux::Panel(ui, LuxMetal::Platinum, U::Hex("#18202E"), U::Hex("#06080C"),
                          White.WithAlpha(0.06f), 18, 6);
    Lux::Figure(panel, "Банкротство физического лица", Fmt::Rub(plan.total), White, 28);
    panel.W("долгов всего · имущество на " + Fmt::Rub(plan.Assets()), 13, U::Wt::Medium, Lux::Dim,
            Align::MiddleCenter);

    Lux::Header(ui, "Кредиторы", "Долги", Gos::GoldHi);
    Ui box = Gos::Box(ui, 14, 4);
    Line(box, "Кредиты и ипотека", plan.loans);
    Line(box, "Кредитная карта", plan.card);
    Line(box, "Штрафы ГИБДД", plan.fines);
    Line(box, "Транспортный налог", plan.taxes);
    Line(box, "Долги бизнеса", plan.biz);
}

void KeptDebts(Ui& ui, const BankruptPlan& plan) {
    if (plan.kept <= 0) return;
    Ui box = Gos::Box(ui, 14, 4, LuxMetal::Crimson);
    Line(box, "Не списываются", plan.kept, Gos::Red);
    for (auto& loan : plan.keptLoans) {
        // Age is tested first, so a loan that is both recent and followed by transfers gets only
        // the first reason. The label speaks of one day, which holds as long as FreshDebtDays
        // comes to 24 hours.
        const bool fresh = Game::Now() - loan->taken < Game::DaysToSec(Game::FreshDebtDays);
        // The overdue part is held apart from the remaining one, and he owes both: 300 000
        // remaining and 20 000 overdue read as 320 000.
        box.KV(loan->name,
               Fmt::Rub(loan->remaining + loan->overdue) +
                   (fresh ? " · взят меньше суток назад" : " · деньги ушли другим игрокам"),
               Gos::Red);
    }
    // The card is not among keptLoans and has a flag of its own. The flag may be set only when a
    // credit card exists, since the card is read here without a check.
    if (plan.cardKept)
        box.KV("Кредитная карта", Fmt::Rub(Game::CreditCard()->debt) + " · оплачивала сделки с игроками",
               Gos::Red);
    box.W(
        "Кредит, взятый меньше чем за сутки до банкротства или после которого деньги ушли другим игрокам "
        "(переводы, общак, подарки, сделки), суд не списывает. Залог по нему остаётся у банка.",
        12, U::Wt::Regular, Lux::Dim);
}

std::string Kept(const BankruptPlan& plan) {
    // Both pointers may be null. Without a car the text begins with words that say so, and a home
    // is added to either beginning.
    auto kept = plan.keepCar ? Game::CarName(*plan.keepCar) : "без машины";
    if (plan.keepProp) kept += " + " + Data::At(Data::Props(), plan.keepProp->type).name;
    return kept;
}

void Estate(Ui& ui, const BankruptPlan& plan) {
    Lux::Header(ui, "Конкурсная масса", "Что заберёт управляющий", Gos::GoldHi);
    Ui box = Gos::Box(ui, 14, 4);
    // plan.liquid includes the money in the safe, which has its own line below. With 500 000
    // liquid and 120 000 of it in the safe, the lines read 380 000 and 120 000, and nothing is
    // counted twice.
    Line(box, "Деньги на счетах, наличные, вклады", plan.liquid - plan.safe);
    Line(box, "Сейф", plan.safe);
    for (auto& sale : plan.sales) Line(box, sale.what, sale.sum);
    box.KV("Останется у вас", Kept(plan), Gos::Green);

    Ui outcome = Gos::Box(ui, 14, 4, LuxMetal::Gold);
    Line(outcome, "Будет списано долгов", plan.WrittenOff(), Gos::Green);
    // Something comes back only when the estate brings more than it has to pay, so a zero is left
    // out.
    if (plan.Back() > 0) Line(outcome, "Вернётся вам после расчёта", plan.Back(), Gos::Green);
}

// Read in two places: by the page, to disable its button, and by the open question, to stop a late
// tap.
UnderWay asking;

void Declare(const std::string& why) {
    // This is the court's answer. Any text is a refusal, and it ends here, before the game's state
    // is touched.
    if (!why.empty()) return Phone::I->Toast(why, true);
    BankruptPlan plan;
    // Time has passed since the page was drawn, so DeclareBankruptcy fills a new plan, and the
    // closing message takes its sums from that one. It can still refuse, and then no outcome is
    // shown.
    if (auto refusal = Game::DeclareBankruptcy(plan); !refusal.empty()) return Phone::I->Toast(refusal, true);
    Sfx::Click();
    // What the creditors got is the estate less what was returned: assets of 1 000 000 with 100
    // 000 given back read as 900 000.
    Toasts::Outcome(AppId::Gos, "Процедура завершена",
                    "Долги " + Fmt::Rub(plan.total) + " закрыты: " + Fmt::Rub(plan.Assets() - plan.Back()) +
                        " — за счёт имущества, " + Fmt::Rub(plan.WrittenOff()) +
                        " списано.\n\nСутки без кредитов и бизнеса, рейтинг обнулён.",
                    {{"Понятно", {}}});
}

void Ask(const BankruptPlan& plan) {
    // Puts the number before the right Russian plural: 1 машину, 2 машины, 5 машин.
    auto count = [](size_t size, const char* one, const char* few, const char* many) {
        const auto n = static_cast<int64_t>(size);
        return std::to_string(n) + " " + Fmt::Plural(n, one, few, many);
    };
    Phone::I->Alert(
        "Признать себя банкротом?",
        Format("Финансовый управляющий продаст {0} и {1} недвижимости, деньги со "
               "счетов уйдут кредиторам. Списано будет {2}. Отменить нельзя.",
               {count(plan.sellCars.size(), "машину", "машины", "машин"),
                count(plan.sellProps.size(), "объект", "объекта", "объектов"), Fmt::Rub(plan.WrittenOff())}),
        {{"Отмена", {}, Btn::Ghost},
         {"Признать банкротом",
          [] {
              // Asked again at the tap, because an application may have been sent after this
              // question was opened.
              if (asking.MustWait()) return;
              Wallet::AskCourt(asking.Until(Declare));
          },
          Btn::Danger}});
}

}  // namespace

void GosApp::Sanctions(Ui& ui) {
    struct Row {
        Ic icon;
        Color color;
        std::string title, text;
    };
    // The periods are taken from the rules, so the text follows when they change. 86 400 seconds
    // read as 24 hours; the cast drops any part of an hour, so 5 400 seconds would read as 1.
    const auto hours = static_cast<int64_t>(Game::DaysToSec(Game::BankruptBanDays) / 3600);
    const auto ban = std::to_string(hours) + " " + Fmt::Plural(hours, "час", "часа", "часов");
    const auto days = static_cast<int64_t>(Game::DaysToSec(Game::BankruptAgainDays) / 86400);
    const Color amber = U::Hex("#F59E0B");
    const Row rows[] = {
        {Ic::Bank, Red, "Кредиты и кредитки",
         "Банки отказывают " + ban + "; ипотека — пока рейтинг не вырастет"},
        {Ic::Briefcase, Red, "Бизнес",
         "ИП и ООО ликвидируются; самозанятость, ИП и ООО оформить можно не раньше чем через " + ban},
        {Ic::Chart, amber, "Кредитный рейтинг", "Падает до минимума"},
        {Ic::User, amber, "Отметка в профиле", "Другие игроки видят «банкрот» в вашем профиле"},
        {Ic::History, U::Hex("#64748B"), "Повторно",
         "Следующее банкротство — не раньше чем через " + Fmt::Days(days)},
    };
    Lux::Header(ui, "Санкции", "Последствия", Red);
    auto list = Lux::List(ui, LuxMetal::Crimson, CardTop, CardBottom);
    for (auto& row : rows) list.Item(row.icon, row.color, row.title, row.text, "", {});
}

void GosApp::BankruptPage(Ui& ui) {
    // While the restrictions last no plan is made and no button is drawn, only the countdown and
    // the consequences.
    if (Game::Bankrupt()) {
        Countdown(ui);
        return Sanctions(ui);
    }
    const auto plan = Game::PlanBankruptcy();
    // Checks the very plan that is shown, so a refusal always fits the figures above it.
    const auto refusal = Game::BankruptCheck(plan);
    Debts(ui, plan);
    KeptDebts(ui, plan);
    Estate(ui, plan);
    Sanctions(ui);
    if (!refusal.empty()) Box(ui, 14, 4, LuxMetal::Crimson).W(refusal, 13, U::Wt::Medium, U::Hex("#FCA5A5"));
    // Waiting for the court comes before a refusal in the label, and either one disables the
    // button. The handler keeps a copy of the plan, since the local one ends with this function.
    ui.Button(asking            ? "Суд рассматривает…"
              : refusal.empty() ? "Подать заявление о банкротстве"
                                : "Сейчас нельзя",
              [plan] { Ask(plan); }, Btn::Danger,
              {.icon = Ic::Warn, .enabled = refusal.empty() && !asking, .h = 52});
    ui.Sub(
        "Процедура по мотивам закона «О несостоятельности (банкротстве)»: единственное скромное жильё (не "
        "пентхаус и не особняк, не в залоге) и недорогая машина остаются должнику. Деньги в сейфе "
        "тоже уходят кредиторам, акции — государству.",
        11);
}
