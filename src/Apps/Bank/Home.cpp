// The bank's first page: everything the player has there, and the ways to change it.
#include <algorithm>

#include "Apps/Bank/BankApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Cash.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Street/DirtyMoney.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Net/Sync/Social.h"
#include "UI/Kit/VGradient.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = BankApp;

// One card of each kind. With fewer in the wallet, the widget offers another.
constexpr size_t AllCards = 3;
const Color Rose = U::Hex("#FCA5A5");

// A page that can be pushed: its title and a plain function that builds it. Having no state, the
// pages below can be constants.
struct Page {
    const char* title;
    void (*build)(Ui&);
};
constexpr Page Savings{"Вклады и копилка", App::SavingsPage}, Loans{"Кредиты", App::LoanOffers},
    Score{"Кредитная история", App::ScorePage}, Transfers{"История переводов", App::TransfersPage},
    History{"История", App::HistoryPage};

// Captures copies of both ui and page. The action is pressed long after Build has returned, when
// references to its locals would be dead.
Action Open(const Ui& ui, const Page& page) {
    return [=] { ui.Push(page.title, page.build); };
}

// Takes the place of the whole first page while the player has no SIM: Build stops after it.
void NoNumber(Ui& ui) {
    ui.Empty(
        Ic::Phone, "Нужен номер телефона",
        "Zorozozo открывает счёт только по номеру DER Ozover. Номер выдаётся при регистрации — подождите "
        "подключения к серверу или оформите его в приложении DER Ozover.");
    ui.Button("Открыть DER Ozover", [] { Phone::I->OpenApp(AppId::Sim); }, {.icon = Ic::Phone, .h = 48});
}

// The first three buttons open sheets over this page, the last two push pages of their own.
void Actions(Ui& ui) {
    auto row = App::ActionRow(ui);
    App::RoundAction(row, Ic::Swap, "Перевести", [] { NetUi::TransferSheet(); }, true);
    App::RoundAction(row, Ic::Plus, "Внести", App::DepositCash);
    App::RoundAction(row, Ic::Cash, "Снять", App::WithdrawCash);
    App::RoundAction(row, Ic::Piggy, "Вклады", Open(ui, Savings));
    App::RoundAction(row, Ic::Percent, "Кредиты", Open(ui, Loans));
}

// What keeps the account arrested: late loans, the credit card or both.
void Arrest(Ui& ui) {
    // The sum overdue on loans. The credit card is looked at apart from it.
    const int64_t late = Game::TotalOverdue();
    const auto credit = Game::CreditCard();
    // True when no loan is late and the card carries a debt, so the card must be the cause. credit
    // is null for a player without one, hence the test before its debt is read.
    const bool byCard = late < 1 && credit && credit->debt > 0;
    Ui card = App::Widget(ui, {.spacing = 8, .aura = U::Hex("#3A1216"), .name = "Arrest"});
    App::Row(card, {.lead = App::IconLead(Ic::Warn, App::Minus, true),
                    .title = "Счёт арестован приставами",
                    .sub = byCard ? "Просрочка по кредитке · долг " + Fmt::Rub(credit->debt)
                                  : "Просрочка " + Fmt::Rub(late),
                    .subColor = Rose,
                    .sep = false});
    // Loans are named first when both are late. With 3 000 overdue on loans and a card two days
    // late, the row above names the 3 000 and this line adds the card.
    if (!byCard && credit && credit->overdueDays > 0)
        card.KV("Просрочена и кредитка", "долг " + Fmt::Rub(credit->debt), Rose, 13);
    card.Label(
        "Половина каждого дохода уходит приставам в погашение просрочки (уже удержано " +
            Fmt::Rub(Game::S->fsspWithheld) +
            "), вторая половина — наличными. Раз в игровой день приставы берут просрочку и со счёта, и из "
            "копилки. Как только она закроется, арест снимут автоматически.",
        13, Rose);
    // Leads to where the cause can be paid off: the card's own sheet, or the page of loans. The
    // explicit Action gives both branches one type.
    App::Pill(App::PillRow(card), "Погасить просрочку", Ic::Percent,
              byCard ? Action([credit] { App::CardSheet(credit); }) : Open(ui, Loans));
}

void Cards(Ui& ui) {
    auto& cards = Game::S->cards;
    // Decides three things: the link in the heading, the closing row, and whether the last card
    // has a line under it.
    const bool more = cards.size() < AllCards;
    Ui list = App::Widget(ui);
    App::Head(list, "Карты", more ? "Оформить" : "", App::OpenCardSheet);
    for (auto& card : cards) {
        // A credit card shows what can still be borrowed, with its debt beneath. The others show
        // the account, with nothing beneath.
        const bool credit = card->type == BankCard::Credit;
        std::string debt;
        if (credit) debt = card->debt < 1 ? "доступно" : "долг " + Fmt::Short(card->debt);
        App::Row(list, {.lead = App::CardLead(card),
                        .title = App::CardName(card->type) + " ·· " + App::Last4(*card),
                        .sub = App::CardSub(*card),
                        .right = credit ? Fmt::Rub(Game::CreditAvail()) : App::Covered(Game::S->account),
                        .rightSub = debt,
                        .tap = [card] { App::CardSheet(card); },
                        .sep = more || card != cards.back()});
    }
    if (!more) return;
    App::Row(list, {.lead = App::IconLead(Ic::Plus, App::Acc()),
                    .title = "Оформить карту",
                    .sub = "Дебетовая, кредитная или Премьер",
                    .tap = App::OpenCardSheet,
                    .sep = false});
}

// Starts from 0, so an empty table reads as a rate of 0 and does not fail. The widget of deposits
// and the offer both use it.
std::string BestRate() {
    float best = 0;
    for (auto& product : Game::DepositProducts()) best = std::max(best, product.rate);
    return "До " + Fmt::Share(best, 2) + " в день";
}

void Deposits(Ui& ui) {
    const Action open = Open(ui, Savings);
    Ui list = App::Widget(ui);
    App::Head(list, "Вклады и счета", "Все", open);
    App::Row(list, {.lead = App::IconLead(Ic::Piggy, App::Sky),
                    .title = "Копилка",
                    .sub = "+0,02% в день · до 5 млн",
                    .right = App::Covered(Game::S->savings),
                    .tap = open});
    for (auto& deposit : Game::S->deposits) {
        auto& products = Game::DepositProducts();
        // The deposit stores its product as a number. As size_t a negative one becomes huge, so
        // the single comparison below catches both ends, and an unknown product gets an empty
        // name.
        const auto product = static_cast<size_t>(deposit->product);
        App::Row(list,
                 {.lead = App::IconLead(Ic::Percent, App::Acc()),
                  .title = "Вклад «" + (product < products.size() ? products[product].name : "") + "»",
                  .sub = Strings::Format("{0} в день · ещё {1} дн.",
                                         {Fmt::Share(deposit->rate, 2), std::to_string(deposit->daysLeft)}),
                  .right = Fmt::Rub(deposit->amount),
                  .rightSub = deposit->paid >= 1 ? "+" + Fmt::Short(deposit->paid) : "",
                  .tap = open});
    }
    App::Row(list, {.lead = App::IconLead(Ic::Plus, App::Acc()),
                    .title = "Открыть вклад",
                    .sub = BestRate() + " · деньги не тратятся на покупки",
                    .tap = open,
                    .sep = false});
}

// How much of the loan is repaid, under the texts of its row.
void Repaid(ObjectRef row, const Loan& loan, Color tint) {
    // At least one day, so a loan at the end of its term still counts a day's interest.
    const auto days = static_cast<float>(std::max(1, loan.daysLeft));
    // The principal with interest for the days left: 10 000 at 0.01 a day with 10 days left is
    // about 11 000. If 5 500 is still owed, left is 0.5 and the bar half full.
    const float whole = std::trunc((loan.rate * days + 1) * static_cast<float>(loan.principal));
    // Overdue money counts as unpaid. The divisor is at least 1, so a principal of 0 cannot divide
    // by zero.
    const float left = static_cast<float>(loan.remaining + loan.overdue) / std::max(1.0f, whole);
    auto track = U::Img(row, White.WithAlpha(0.07f), 1.5f, "Track");
    U::BottomStrip(track, 7, 3, 58);
    auto fill = U::Img(track, tint, 1.5f, "Fill");
    // The filled part is set by anchors, as a share of the track, so it follows the track's width.
    // A fresh loan still shows a sliver of 0.02, and a debt above the whole cannot turn the width
    // negative.
    fill->object().rect.SetAnchors({0, 0}, {std::clamp(1 - left, 0.02f, 1.0f), 1});
    // Zero offsets make the fill end exactly at its anchors.
    fill->object().rect.SetOffsets({0, 0}, {0, 0});
}

// A loan is late once its overdue sum reaches 1, and that alone switches the text, the tint and
// the colours. The sum on the right holds the overdue part too.
void LoanRow(Ui& list, const std::shared_ptr<Loan>& loan) {
    const bool late = loan->overdue >= 1;
    const Color tint = late ? App::Minus : App::Acc();
    const auto state =
        late ? Strings::Format("Просрочка {0} · {1} дн.",
                               {Fmt::Rub(loan->overdue), std::to_string(loan->overdueDays)})
             : Strings::Format("{0} в день · ещё {1} дн.",
                               {Fmt::Rub(loan->dailyPay), std::to_string(Game::Instalments(*loan))});
    // Higher than its contents need, since the bar of Repaid lies along the bottom.
    auto row = App::Row(list, {.lead = App::IconLead(loan->micro ? Ic::Bolt : Ic::Percent, tint),
                               .title = loan->name,
                               .sub = state,
                               .right = Fmt::Rub(loan->remaining + loan->overdue),
                               .rightColor = late ? App::Minus : White,
                               .subColor = late ? App::Minus : App::T2,
                               .tap = [loan] { App::LoanSheet(loan); },
                               .h = 66});
    Repaid(row, *loan, tint);
}

// Why he gets no loan, whatever his rating; "" if he may
std::string WhyLocked() {
    // The first reason that holds is the one shown, so the order matters: an arrested player below
    // the level reads of the level. It also leaves the later LoanLocked to speak of time in the
    // game.
    if (Game::S->level < Game::LoanLevel) return "С " + std::to_string(Game::LoanLevel) + " уровня";
    if (Game::LoanLocked()) return "Нужно " + Game::ProvenTime() + " в игре";
    if (Game::Bankrupt()) return "После банкротства — через " + Game::TimeLeft(Game::S->bankruptUntil);
    return Game::S->arrested ? "Счёт арестован — погасите просрочку" : "";
}

// Obstacles come first, then the sum. A player with no obstacle may still be promised nothing,
// hence the second test.
std::string LoanOffer() {
    if (auto why = WhyLocked(); !why.empty()) return why;
    const int64_t most = Game::LoanPromise();
    if (most < 1) return "Сейчас банк не одобряет кредит";
    return "Одобрено до " + Fmt::Short(most) + " · от " + Fmt::Share(Game::LoanRate(), 2) + " в день";
}

void Debts(Ui& ui) {
    Ui list = App::Widget(ui);
    App::Head(list, "Кредиты", "Все", Open(ui, Loans));
    // With no loans this adds nothing, and the widget is left with its two standing rows.
    for (auto& loan : Game::S->loans) LoanRow(list, loan);
    App::Row(list, {.lead = App::IconLead(Ic::Plus, App::Acc()),
                    .title = "Взять кредит",
                    .sub = LoanOffer(),
                    .tap = Open(ui, Loans)});
    App::Row(list, {.lead = App::IconLead(Ic::Chart, App::Violet),
                    .title = "Кредитный рейтинг",
                    .sub = Game::ScoreName(Game::S->score),
                    .right = std::to_string(Game::S->score),
                    .rightSub = "из 999",
                    .tap = Open(ui, Score),
                    .sep = false});
}

// Offers

struct Offer {
    // What one card of the carousel shows and does. The colours serve twice: as the gradient, and
    // top once more as the tint of the glow.
    std::string title, text;
    Ic icon;
    Color top, bottom;
    Action action;
};

void Promo(ObjectArg parent, const Offer& offer) {
    auto card = U::Img(parent, White, 22, "Promo");
    // The upper end is 55% of the way from bottom to top, so the gradient is quieter than the pure
    // colour kept for the glow.
    VGradient::On(card, Lerp(offer.bottom, offer.top, 0.55f), offer.bottom);
    U::LE(card, {.h = 132, .w = 236, .flexW = 0});
    // The glow is 260 across and pushed 80 beyond the corner; the mask keeps it inside the card.
    card->object().Add<Mask>();
    U::Place(U::Sprite(card, Art::Glow(), offer.top.WithAlpha(0.45f), "Glow", false), 1, 1, 80, 80, 260, 260);
    auto disc = U::Sprite(card, Art::Circle(), White.WithAlpha(0.12f), "Disc", false);
    U::Place(disc, 1, 0, -14, 14, 68, 68);
    U::Place(U::Sprite(disc, Icons::Get(offer.icon)), 0.5f, 0.5f, 0, 0, 32, 32);
    Ui::Border(card, 22, 0.08f);
    auto title = U::TxtW(card, offer.title, 17, White, Align::MiddleLeft, U::Wt::Bold);
    // A long title shrinks from 17 down to 12 to stay within its 204.
    title->SetBestFit(12, 17);
    U::Place(title, 0, 1, 16, -16, 204, 24);
    auto text = U::TxtW(card, offer.text, 12, White.WithAlpha(0.78f), Align::UpperLeft, U::Wt::Regular);
    // The text spans 16 to 152 of the card's 236, and the disc begins at 154. A wider text would
    // run into it.
    U::Place(text, 0, 1, 16, -44, 136, 60);
    U::Pressable(card, offer.action, 0.97f);
}

void Offers(Ui& ui) {
    // The loan's offer repeats the obstacle if there is one. Otherwise MaxLoan below 1 is put down
    // to the rating. If MaxLoan is enough but the promise is not, present debts are in the way.
    auto loan = WhyLocked();
    if (loan.empty())
        loan = Game::MaxLoan() < 1       ? "Улучшите рейтинг — и банк одобрит"
               : Game::LoanPromise() < 1 ? "Погасите часть долгов — и банк одобрит"
                                         : "До " + Fmt::Short(Game::LoanPromise()) + " за 2 минуты";
    App::H2(ui, "Для вас");
    auto strip = ui.Carousel(132);
    // The braced list lives until the loop ends, so the references to its offers hold throughout.
    // The order here is the order in the carousel.
    for (auto& offer : {
             Offer{"Кредит наличными", loan, Ic::Percent, U::Hex("#22C55E"), U::Hex("#0B3B22"),
                   Open(ui, Loans)},
             Offer{App::CardName(BankCard::Premium), "Кешбэк 3% с покупок", Ic::Star, U::Hex("#D9B76A"),
                   U::Hex("#2A2010"), App::OpenCardSheet},
             Offer{"Копилка", "0,02% в день на сумму до 5 млн", Ic::Piggy, U::Hex("#38BDF8"),
                   U::Hex("#0B2B40"), Open(ui, Savings)},
             Offer{"Вклады", BestRate(), Ic::Chart, U::Hex("#A78BFA"), U::Hex("#22184A"), Open(ui, Savings)},
         })
        Promo(strip, offer);
}

}  // namespace

void BankApp::Build(Ui& ui) {
    // Checked before anything else, as the widgets below take an open account for granted.
    if (!Net::HasSim()) return NoNumber(ui);
    BalanceWidget(ui);
    Actions(ui);
    if (Game::S->arrested) Arrest(ui);
    Cards(ui);
    Deposits(ui);
    Debts(ui);
    Spending(ui);

    Ui transfers = Widget(ui);
    Head(transfers, "Переводы", "Все", Open(ui, Transfers));
    // A short extract of three; the link in the heading opens them all.
    TransfersFeed(transfers, 3);

    Offers(ui);

    Ui history = Widget(ui);
    Head(history, "История операций", "Все", Open(ui, History));
    // Six rows with the filter off, so a choice made on the history page does not thin out this
    // list.
    HistoryRows(history, 6, false);
}

// Whoever carries dirty money learns here what the bank's check may cost him.
static std::string AboutDeposits() {
    // Without dirty money there is nothing to warn of, and the plain line about the fee is enough.
    const int64_t dirty = Game::DirtyInHand();
    if (dirty < 1) return "Банкомат Zorozozo, без комиссии";
    const auto lost = Game::AllLostIfCaught();
    return "Первыми уйдут чёрные " + Fmt::Rub(dirty) + ": их могут изъять, а вас — задержать." +
           (lost.empty() ? "" : " Тогда потеряете: " + Strings::Literal(lost));
}

void BankApp::DepositCash() {
    // told is the dirty sum at the moment the sheet opens, the same moment AboutDeposits writes
    // its warning. It is the risk he has read about.
    auto deposit = [told = Game::DirtyInHand()](int64_t amount) {
        // Opened at 2 000 and now at 500, the deposit goes through, since the risk has not grown.
        // Now at 5 000, nothing is deposited.
        if (Game::DirtyInHand() <= told)
            return Phone::I->Res(Game::Deposit(amount), "Зачислено " + Fmt::Rub(amount), true);
        // A crime has paid while he typed: its loot would go first, and he has read nothing of the risk.
        Phone::I->Toast(Game::SumChanged, true);
        // Opens the sheet afresh, with a new warning and a new told, so he decides again on the
        // present sum.
        DepositCash();
    };
    Widgets::AmountSheet("Внести наличные", AboutDeposits(), Game::S->cash, 1, deposit, &th());
}

// An account below zero offers 0, not a negative limit. There is nothing here like the check in
// DepositCash, for money from the account carries no warning to go stale.
void BankApp::WithdrawCash() {
    Widgets::AmountSheet(
        "Снять наличные", "Без комиссии в любом банкомате", std::max<int64_t>(0, Game::S->account), 1,
        [](int64_t amount) { Phone::I->Res(Game::Withdraw(amount), "Выдано " + Fmt::Rub(amount), true); },
        &th());
}
