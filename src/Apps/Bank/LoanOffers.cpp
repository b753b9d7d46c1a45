// The page of loans: those the player has, what he could pay, and what the bank offers him.
#include <algorithm>

#include "Apps/Bank/BankApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Loans.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = BankApp;

// Builds the loan page from the shared state in Game::S. The player's own loans and his debt load
// come first, so they stay visible when borrowing is closed. Below them stands either one notice
// that says why new loans are shut, or three ways to borrow: unsecured, against a pledge, and a
// microloan. Ask and AskMicro work alike: they work out the most that can be lent for the term,
// let the player choose a sum, and pass it to Game::TakeLoan, whose result goes to Phone::I->Res.
// Pledged loans leave for BankApp::PledgeSheet instead, which asks for the term first.
constexpr int64_t LeastPledge = 30'000;  // a car worth less is no security
// Feeds only the countdown in PledgeState. The sentence in Pledges writes its own 4, so a change
// here must be made there too.
constexpr int32_t SeizureDays = 4;

// The player's loans

std::string PledgeState(const Loan& loan) {
    const auto value = Fmt::Rub(loan.pledgeValue);
    if (loan.overdueDays < 1) return value + " · продать нельзя";
    // With one day overdue this shows 3 days left. From the fourth day on it shows 0, since
    // std::max stops the count from going negative.
    return value + " · изъятие через " + Fmt::GameDays(std::max(0, SeizureDays - loan.overdueDays));
}

void OwnLoan(Ui& ui, const std::shared_ptr<Loan>& loan) {
    // Lateness here goes by the overdue sum, while PledgeState goes by the count of overdue days.
    const bool late = loan->overdue >= 1;
    const auto aura = late ? MaybeColor(U::Hex("#3A1216")) : MaybeColor();
    Ui card = App::Widget(ui, {.spacing = 6, .aura = aura, .name = "Loan"});
    App::Row(card,
             {.lead = App::IconLead(loan->micro ? Ic::Bolt : Ic::Percent, late ? App::Minus : App::Acc()),
              .title = loan->name,
              .sub = Strings::Format("Взят на {0} · {1} в день",
                                     {Fmt::Rub(loan->principal), Fmt::Share(loan->rate, 2)}),
              .sep = false});
    // The overdue part is kept apart from remaining, so the full debt is the sum of both.
    card.KV("Осталось выплатить", Fmt::Rub(loan->remaining + loan->overdue));
    card.KV("Платёж в день", Fmt::Rub(loan->dailyPay));
    if (loan->overdue > 0) card.KV("Просрочка", Fmt::Rub(loan->overdue), App::Minus);
    // A negative index means that nothing of that kind is pledged. Index 0 is a valid pledge,
    // hence >= and not >.
    if (loan->pledgeCar >= 0 || loan->pledgeProp >= 0) card.KV("Залог", PledgeState(*loan), App::Amber);
    // The lambda holds its own shared_ptr, so the loan outlives its removal from the list until
    // the button is gone.
    App::Pill(App::PillRow(card), "Управлять", Ic::Gear, [loan] { App::LoanSheet(loan); }, false);
}

void Load(Ui& ui) {
    const float load = Game::Pdn(0);
    // Both limits are exclusive: a load of 0.5 is amber, and so is exactly 0.6. Red starts just
    // above the 60% that the text below names.
    const Color color = load > 0.6f ? App::Minus : load > 0.4f ? App::Amber : App::Plus;
    Ui card = App::Widget(ui, {.spacing = 8, .name = "Load"});
    card.W("Долговая нагрузка (ПДН)", 13, U::Wt::Medium, App::T2);
    card.Big(Fmt::Pct(load * 100), 26, color);
    // The load is a fraction, so the bar takes it as it is while the figure above multiplies it by
    // 100. The bar has no amber step.
    card.Bar(load, load > 0.6f ? App::Minus : App::Acc(), 6);
    card.W(Strings::Format("Платежи {0} в день из дохода ≈{1}. Без залога одобряем до 60% ПДН и не более 3 "
                           "кредитов (у вас {2}).",
                           {Fmt::Rub(Game::DailyPayments()), Fmt::Rub(Game::CountedIncome()),
                            Fmt::Plain(Game::UnsecuredCount())}),
           12, U::Wt::Regular, App::T2);
}

// Without security

void Approved(Ui& ui) {
    const Color aura = U::Hex(App::Premium() ? "#3A2F14" : "#0F4A2A");
    const Color quiet = White.WithAlpha(0.8f);
    const int64_t most = Game::LoanPromise();
    Ui card = App::Widget(ui, {.pad = 18, .spacing = 4, .aura = aura, .name = "Offer"});
    card.W("Потребительский кредит", 14, U::Wt::Medium, quiet);
    auto sum = card.W(most < 1 ? "Не одобрено" : "до " + App::BigMoney(most, 30, false), 30, U::Wt::Bold,
                      White, Align::MiddleLeft);
    // The line has a fixed height of 40, so a long sum must not wrap into a second row.
    sum->SetWrap(false);
    U::LE(sum, 40);
    card.W(Strings::Format("Ставка {0} в день · рейтинг {1} ({2})",
                           {Fmt::Share(Game::LoanRate(), 2), Fmt::Plain(Game::S->score),
                            Game::ScoreName(Game::S->score)}),
           13, U::Wt::Regular, quiet);
}

void Ask(int32_t days) {
    constexpr int64_t least = Game::LeastLoan;
    // The ceiling depends on the term as well as on the player's limit, so it is worked out again
    // for the days he tapped.
    const int64_t most = Game::LoanMost(Game::MaxLoan(), days);
    if (most < least) return Phone::I->Res(Game::TakeLoan(least, days, false));  // the bank says why not
    Widgets::AmountSheet(
        "Кредит на " + Fmt::GameDays(days),
        "Ежедневный платёж спишется сам: со счёта, из копилки или наличными. Не хватит денег — просрочка и "
        "пени 1% в день.",
        most, least,
        [days](int64_t amount) {
            // The loan is taken only here, with the sum he settled on. The term is captured by
            // value because this runs after Ask has returned.
            Phone::I->Res(Game::TakeLoan(amount, days, false), "Кредит одобрен! +" + Fmt::Rub(amount), true);
        },
        &App::th(), "", App::DailyPayment(days));
}

void Terms(Ui& ui) {
    App::H2(ui, "Выберите срок");
    Ui list = App::Widget(ui);
    // The last term, 60, is repeated in the separator test below. A longer term added here needs
    // that test changed, or the divider lands in the wrong place.
    for (const int32_t days : {10, 20, 30, 45, 60}) {
        // Simple interest on the whole sum for the whole term: a rate of 0.01 over 30 days gives
        // 30%.
        const double extra = static_cast<double>(Game::LoanRate()) * days * 100;
        App::Row(list, {.lead = App::IconLead(Ic::Clock, App::Acc()),
                        .title = Fmt::Plain(days) + " игровых дней",
                        .sub = "Переплата " + Fmt::UpTo(extra, 1) + "% · платёж ежедневно",
                        .tap = [days] { Ask(days); },
                        .sep = days != 60});
    }
}

// Shared by the refusal text and the microloan card, so that the hint to try a microloan appears
// exactly when the card offers a sum.
int64_t MostMicro() { return Game::Affordable(Game::MicroMax(), Game::MicroDays, true); }

std::string WhyRefused() {
    // Arrest is tested first, because it outranks the rating as an explanation and leaves no hint
    // about a microloan.
    if (Game::S->arrested) return "Счёт арестован";
    // The explicit std::string is needed: both operands would otherwise be character pointers,
    // which cannot be added.
    return std::string("Низкий кредитный рейтинг.") + (MostMicro() < 1 ? "" : " Попробуйте микрозайм.");
}

void Consumer(Ui& ui) {
    const bool refused = Game::MaxLoan() < 1, arrested = Game::S->arrested;
    Approved(ui);
    if (refused) ui.Empty(Ic::Warn, "Банк отказал", WhyRefused());
    // The terms replace the advert when there is something to lend, and also when an advert would
    // be no help: the account is arrested or the score is already 999. A refused player with a
    // score of 500 and no arrest gets the advert button instead.
    if (!refused || arrested || Game::S->score >= 999) return Terms(ui);
    App::Pill(App::PillRow(ui), "Реклама · +" + Fmt::Plain(Game::ScoreAdPts) + " к рейтингу", Ic::Play,
              [] { App::ScoreAd(); });
}

// With it

std::string UpTo(int64_t most) {
    // Uses the same minimum as the sheets, so a row never names a sum too small for them to lend.
    return most < Game::LeastLoan ? "сейчас не одобрят" : "до " + Fmt::Short(most);
}

// What the sheet will grant of it
int64_t OnPledge(int64_t most) { return Game::Affordable(most, Game::LongestLoan, false, true); }

// Adds a row and returns true only if the car can be offered. Pledges uses the result to decide
// whether to show its empty note.
bool OfferCar(Ui& list, const std::shared_ptr<Car>& car) {
    if (Game::Pledged(*car) || car->state == CarState::Listed || car->stolen) return false;
    const int64_t value = Game::Value(*car), most = Game::PledgeMax(*car);
    // The minimum is compared with what the car can secure, not with the valuation shown in the
    // row.
    if (most < LeastPledge) return false;
    const Ic icon = Game::M(*car).kind == CarModel::Ordinary ? Ic::Car : Ic::Truck;
    // The row shows the sum cut to what he can afford, but the sheet gets the uncut limit, since
    // it makes its own cut once the term is known.
    App::Row(list, {.lead = App::IconLead(icon, App::Acc()),
                    .title = Game::CarName(*car),
                    .sub = "Оценка " + Fmt::Short(value) + " · " + UpTo(OnPledge(most)),
                    .tap = [=] { App::PledgeSheet(most, car, {}); }});
    return true;
}

bool OfferProp(Ui& list, const std::shared_ptr<Prop>& prop) {
    if (Game::Pledged(*prop)) return false;
    // Property is priced by type and region and has no minimum here, so a cheap one still gets a
    // row, which may say that nothing will be approved now.
    const int64_t most = Game::PledgeMax(Game::PropPrice(prop->type, prop->region));
    App::Row(list, {.lead = App::IconLead(Ic::Home, App::Acc()),
                    .title = Data::At(Data::Props(), prop->type).name,
                    .sub = Data::At(Data::Regions(), prop->region).city + " · " + UpTo(OnPledge(most)),
                    .tap = [=] { App::PledgeSheet(most, {}, prop); }});
    return true;
}

void Pledges(Ui& ui) {
    App::H2(ui, "Кредит под залог");
    Ui list = App::Widget(ui);
    list.Sub(
        "Ставка на 40% ниже, сумма до 60% стоимости залога. Пока кредит не погашен, залог нельзя продать. "
        "Просрочка 4 игровых дня — банк забирает залог.",
        12);
    bool any = false;
    // The |= calls OfferCar for each car. A short-circuiting || would stop drawing rows after the
    // first success.
    for (auto& car : Game::S->cars) any |= OfferCar(list, car);
    for (auto& prop : Game::S->props) any |= OfferProp(list, prop);
    if (!any) list.Sub("Нечего предложить в залог: нужна машина или недвижимость.", 12);
}

void AskMicro() {
    constexpr int64_t least = 1000;
    const int64_t most = Game::LoanMost(Game::MicroMax(), Game::MicroDays, true);
    // Asks for the minimum on purpose, so that the bank's own refusal is what the player sees.
    if (most < least) return Phone::I->Res(Game::TakeLoan(least, Game::MicroDays, true));
    Widgets::AmountSheet(
        "Микрозайм", "2% в день, " + Fmt::GameDays(Game::MicroDays), most, least,
        [](int64_t amount) {
            Phone::I->Res(Game::TakeLoan(amount, Game::MicroDays, true),
                          "Деньги на счёте! +" + Fmt::Rub(amount), true);
        },
        &App::th(), "", App::DailyPayment(Game::MicroDays, true));
}

void Micro(Ui& ui) {
    App::H2(ui, "Микрозайм «RoravoVovez»");
    const int64_t most = MostMicro();
    Ui card = App::Widget(ui, {.spacing = 8, .name = "Micro"});
    App::Row(card, {.lead = App::IconLead(Ic::Bolt, App::Amber),
                    .title = "Без проверок за 1 минуту",
                    .sub = most < 1 ? "Сейчас не одобрят"
                                    : "До " + Fmt::Rub(most) + " на " + Fmt::GameDays(Game::MicroDays) +
                                          ", 2% в день",
                    .sep = false});
    card.Sub("Портит кредитную историю: −15 к рейтингу.", 12);
    // The button goes by MicroMax alone, while the text above also weighs what he can afford. It
    // can therefore be active under a refusal, and AskMicro then shows the bank's answer.
    App::Pill(App::PillRow(card), "Получить микрозайм", Ic::Bolt, AskMicro, false, Game::MicroMax() > 0);
}

}  // namespace

void BankApp::LoanOffers(Ui& ui) {
    for (auto& loan : Game::S->loans) OwnLoan(ui, loan);
    Load(ui);
    // An empty string means that the level is high enough. Otherwise the text is the reason, and
    // the page ends with it.
    if (auto why = Game::LevelWhy(Game::LoanLevel, "Кредиты"); !why.empty())
        return ui.Empty(
            Ic::Lock, "Новые кредиты пока недоступны",
            why + ". Кредит под залог и микрозайм — тоже с " + Fmt::Plain(Game::LoanLevel) + " уровня.");
    // Tested after the level, so a player who fails both sees the level notice.
    if (Game::Bankrupt())
        return ui.Empty(Ic::Lock, "Новые кредиты пока недоступны",
                        "Банкротство: банки не выдают кредиты ещё " + Game::TimeLeft(Game::S->bankruptUntil));
    Consumer(ui);
    Pledges(ui);
    Micro(ui);
}
