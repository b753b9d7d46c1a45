/*
 * Checks how a payment is split over the account, the credit card and cash, and how refunds,
 * cashback, the bailiffs' share and the bank's notes follow from it. The tests set up the shared
 * state S by hand, call Pay, Earn or a tick, and compare purses, ledger and notes with exact
 * figures. Pay remembers which purses it drew on; TakePurses moves that record into an OpenPayment
 * and has to follow the payment, and GiveBack later returns the money by it. The bank's own notes
 * come out of TickBankNotify, so it must run before they are read.
 */
#include "Game/Money/Payments.h"

#include "Game/Company/Forms.h"
#include "Game/Company/GovContracts.h"
#include "Game/Fmt.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Money/Ledger.h"
#include "Game/Money/Titles.h"
#include "Game/Trade/Selling.h"
#include "Game/Transport/Depots.h"
#include "world.h"

using namespace Game;

namespace {

class PaymentsTest : public World {
  protected:
    // Clears what a new life starts with, so that the tests can compare whole ledgers and exact
    // sums.
    PaymentsTest() {
        S->txns.clear();
        S->cards.clear();
        S->account = S->cash = 0;
    }
    // The card is shared with S->cards, so a test sees through the returned pointer what a payment
    // does to the debt.
    static std::shared_ptr<BankCard> AddCard(int32_t type, int64_t limit = 0, int64_t debt = 0) {
        auto card = std::make_shared<BankCard>();
        card->type = type;
        card->limit = limit;
        card->debt = debt;
        S->cards.push_back(card);
        return card;
    }
    // The days are part of the name, so a ledger line shows which loan got the money.
    static std::shared_ptr<Loan> Owe(int64_t overdue, int32_t days) {
        auto loan = std::make_shared<Loan>();
        loan->name = "Кредит " + std::to_string(days);
        loan->overdue = overdue;
        loan->overdueDays = days;
        S->loans.push_back(loan);
        return loan;
    }
    // The newest first: "title −1000 нал; ..."
    static std::string Ledger() {
        std::string all;
        for (auto& txn : S->txns)
            all += txn->title + " " + std::to_string(txn->amount) + (txn->cash ? " нал; " : "; ");
        // Reading empties the ledger, so each comparison covers what was added since the last one.
        S->txns.clear();
        return all;
    }
};

TEST_F(PaymentsTest, APaymentComesFromAccountThenCreditThenCash) {
    // The card has 700 - 200 = 500 left, which makes 1000 + 500 + 5000 = 6500 in all. One rouble
    // more is refused as a whole, without a partial payment in the ledger.
    auto credit = AddCard(BankCard::Credit, 700, 200);
    S->account = 1000;
    S->cash = 5000;
    EXPECT_FALSE(Pay(6501, "Покупка"));
    EXPECT_EQ(Ledger(), "");
    // The text is empty when the sum can't be paid at all, and also when the account alone is
    // enough.
    EXPECT_EQ(BesidesAccount(6501), "");
    EXPECT_EQ(BesidesAccount(1000), "");
    EXPECT_EQ(BesidesAccount(0), "");
    EXPECT_EQ(BesidesAccount(3000), " На счёте не хватит — уйдут " + Fmt::Rub(500) +
                                        " с кредитной карты (0,4% в игровой день) и " + Fmt::Rub(1500) +
                                        " наличными.");
    EXPECT_TRUE(Pay(3000, "Рынок: Lada"));
    EXPECT_EQ(Ledger(), "Рынок: Lada -1500 нал; Рынок: Lada (кредитка) -500; Рынок: Lada -1000; ");
    EXPECT_EQ(credit->debt, 700);
    // Of the 3000 sent to a player only the part taken from the credit card counts here.
    EXPECT_EQ(S->cardP2P, 500);  // sent to another player
    EXPECT_TRUE(Pay(0, "Ничего"));
    EXPECT_EQ(Ledger(), "");

    // The cash left is 5000 - 1500 = 3500 and the card is used up. The hole in the account lowers
    // what may be spent to 3200, and paying that leaves 300 in cash to cover it.
    S->account = -300;  // a correction may leave it so
    EXPECT_EQ(Spendable(), 3200);
    EXPECT_TRUE(Pay(3200, "Покупка"));
    EXPECT_EQ(S->cash, 300);
}

TEST_F(PaymentsTest, ADebtIsToldWhenItBeginsOrDoublesAndOnlyIfItStands) {
    auto credit = AddCard(BankCard::Credit, 10'000);
    // Lets the bank tell what it has to tell, then takes the newest note and clears them all, so
    // an empty text means silence since the last call.
    const auto told = [this] {
        TickBankNotify(now);
        const auto text = S->notes.empty() ? "" : S->notes.front()->text;
        S->notes.clear();
        return text;
    };
    const auto debt = [](int64_t sum) {
        return "На счёте не хватило, долг по карте: " + Fmt::Rub(sum) + ", 0,4% в игровой день";
    };
    S->notes.clear();
    S->account = 1000;
    Pay(1000, "Покупка");
    EXPECT_EQ(told(), "");
    Pay(500, "Покупка");
    EXPECT_EQ(told(), debt(500));
    // The debt is now 900, less than twice the 500 last told of, so the bank is silent. The next
    // payment brings it to 4900, well past that mark.
    Pay(400, "Покупка");
    EXPECT_EQ(told(), "") << "he knows that he owes";
    Pay(4000, "Покупка");
    EXPECT_EQ(told(), debt(4900)) << "but not so much";

    credit->debt = 0;
    // This call also lets the bank see that the debt is gone; the next one then counts as a
    // beginning again.
    EXPECT_EQ(told(), "");
    // The refused payment has to come first: its refund brings the debt back to zero, so the
    // second pass starts from the same state. The other way round, 700 would still be owed.
    for (const bool refused : {true, false}) {
        Pay(700, "Рынок: Lada");
        // While a payment is open the bank holds its note back, because a refusal may yet undo the
        // debt.
        S->payments.push_back(std::make_shared<OpenPayment>(OpenPayment{.title = "Возврат", .amount = 700}));
        TakePurses(*S->payments[0]);
        EXPECT_EQ(told(), "") << "the server has not answered";
        if (refused) GiveBack(*S->payments[0]);
        S->payments.clear();
        EXPECT_EQ(told(), refused ? "" : debt(700));
    }
}

// Nothing becomes clean or his own by being paid and refused.
TEST_F(PaymentsTest, ARefundReturnsWhereTheMoneyCameFrom) {
    auto credit = AddCard(BankCard::Credit, 500);
    // TakePurses follows Pay at once, before another payment can add to the same record.
    const auto pay = [](int64_t amount) {
        EXPECT_TRUE(Pay(amount, "Рынок: Lada"));
        OpenPayment payment{.title = "Возврат", .amount = amount};
        TakePurses(payment);
        return payment;
    };
    const auto purses = [&] { return std::array{S->account, credit->debt, S->cash, S->dirtyCash}; };
    const auto have = [&](int64_t account, int64_t cash, int64_t dirty) {
        S->account = account, credit->debt = 0, S->cash = cash, S->dirtyCash = dirty;
    };
    using All = std::array<int64_t, 4>;

    have(1000, 5000, 4000);
    // 3500 is 1000 from the account, 500 from the card and 2000 in cash. The clean 1000 of the
    // cash goes first, so dirty money falls by 1000 only, from 4000 to 3000.
    const auto mixed = pay(3500);
    EXPECT_EQ(purses(), (All{0, 500, 3000, 3000}));
    GiveBack(mixed);
    EXPECT_EQ(purses(), (All{1000, 0, 5000, 4000}));
    EXPECT_EQ(S->cardP2P, 0);

    // The card is owed nothing any more, so its 300 goes to the account together with the 100 that
    // came from there, and the debt doesn't drop below zero.
    GiveBack({.title = "Возврат", .amount = 400, .card = 300, .cash = 0});  // the card was repaid meanwhile
    EXPECT_EQ(purses(), (All{1400, 0, 5000, 4000}));

    S->arrested = true;
    const auto arrested = pay(4500);
    GiveBack(arrested);
    EXPECT_EQ(purses(), (All{1400, 0, 5000, 4000}));
    // Without a record the whole sum goes to the account, or to cash during an arrest, and the
    // dirty part stays as it was.
    const OpenPayment old{.title = "Возврат", .amount = 100};  // it doesn't say where the money came from
    GiveBack(old);
    EXPECT_EQ(purses(), (All{1400, 0, 5100, 4000}));
    S->arrested = false;
    GiveBack(old);
    EXPECT_EQ(purses(), (All{1500, 0, 5100, 4000}));
}

TEST_F(PaymentsTest, ARefundBringsNoMoreThanItsOwnPaymentHadTaken) {
    const auto credit = AddCard(BankCard::Credit, 500);
    S->account = 0;
    S->cash = S->dirtyCash = 5000;
    EXPECT_TRUE(Pay(3500, "Рынок: Lada"));
    // The record of the frame holds 500 from the card and 3000 in cash. This payment claims its
    // own 700 from it, the card first: 500 and then 200 in cash, all of it dirty.
    OpenPayment other{.title = "Возврат", .amount = 700};  // of the same frame
    TakePurses(other);
    EXPECT_EQ(other.card, 500);
    EXPECT_EQ(other.cash, 200);
    EXPECT_EQ(other.dirty, 200);
    EXPECT_EQ(other.sent, 700);
    // Stands for other transfers by card made meanwhile. The counter is then 1500, and the refund
    // may take off no more than its own 500.
    credit->debt += 1000;
    S->cardP2P += 1000;
    GiveBack(other);
    EXPECT_EQ(S->cardP2P, 1000) << "the rest of the debt was sent to players indeed";
}

TEST_F(PaymentsTest, CashbackOfAFrameCanBeTakenOnce) {
    AddCard(BankCard::Debit);
    S->account = 100'000;
    // Takes out what earlier payments may have left, since the amount is kept between calls.
    TakeCashback();
    Pay(999, "Покупка");
    EXPECT_EQ(Ledger(), "Кешбэк бонусами 9; Покупка -999; ");
    // The debit card gives 1 %: 999 brings 9 and 99 brings nothing, not even a ledger line. Shares
    // bring none either, whatever the sum.
    Pay(99, "Покупка");  // too little for a rouble
    Pay(1000, "Биржа: акции");
    EXPECT_EQ(Ledger(), "Биржа: акции -1000; Покупка -99; ");
    AddCard(BankCard::Premium);
    // With the premium card 1000 brings 3 %, that is 30. The 9 from before has not been taken yet,
    // so both come together, and a second call finds nothing.
    Pay(1000, "Покупка");
    EXPECT_EQ(TakeCashback(), 9 + 30);
    EXPECT_EQ(TakeCashback(), 0);
}

TEST_F(PaymentsTest, AnArrestedAccountPaysNothingAndGivesHalfOfEveryIncome) {
    S->arrested = true;
    S->account = 9000;
    S->cash = 100;
    // Only the 100 in cash can be spent; the 9000 on the account is out of reach for Pay and
    // AutoDebit alike.
    EXPECT_FALSE(Pay(101, "Покупка"));
    EXPECT_EQ(BesidesAccount(100), " Счёт арестован — уйдут наличные.");
    EXPECT_EQ(BesidesAccount(0), "");
    EXPECT_FALSE(AutoDebit(101, "Платёж"));
    EXPECT_TRUE(AutoDebit(100, "Платёж"));
    EXPECT_EQ(Ledger(), "Платёж (наличные) -100 нал; ");

    auto late = Owe(300, 3), later = Owe(400, 5);
    // Half of one rouble rounds down to nothing withheld, so the player gets it whole.
    EXPECT_EQ(Earn(1, "Зарплата"), 1);
    // 500 is withheld: the loan five days late gets its 400 first, and the remaining 100 goes to
    // the other, which then owes 200.
    EXPECT_EQ(Earn(1000, "Зарплата"), 500);  // the longest overdue one first
    EXPECT_EQ(Ledger(),
              "Зарплата (наличными, арест) 500 нал; Удержание ФССП → Кредит 3 -100; "
              "Удержание ФССП → Кредит 5 -400; Зарплата (наличными, арест) 1 нал; ");
    EXPECT_EQ(later->overdueDays, 0);
    EXPECT_TRUE(S->arrested);
    // Half would be 500, but 200 is all that is still owed, so 800 remains. With that the last
    // overdue sum is gone and the arrest ends.
    EXPECT_EQ(Earn(1000, "Зарплата"), 800);  // no more than is owed
    EXPECT_EQ(late->overdueDays, 0);
    EXPECT_FALSE(S->arrested);
    EXPECT_EQ(S->fsspWithheld, 700);

    now += 100;
    TickBankNotify(now);
    EXPECT_EQ(LastNote(), "ФССП: удержано " + Fmt::Rub(700) +
                              ": Просрочка погашена, арест снят. Доходы снова приходят на счёт.");
}

TEST_F(PaymentsTest, TheBailiffsNameWhatReallyKeepsTheAccountArrested) {
    auto credit = AddCard(BankCard::Credit, 1'000'000, 900'000);
    auto loan = Owe(200'000, 5);
    S->arrested = true;
    // A card two days late doesn't keep the account arrested, one three days late does. The sum
    // named in the note must therefore grow by the card's whole debt in the second pass.
    for (const int32_t daysLate : {2, 3}) {
        credit->overdueDays = daysLate;
        Earn(20'000, "Зарплата");
        const int64_t left = loan->overdue + (daysLate > 2 ? credit->debt : 0);
        TickBankNotify(now += 100);
        EXPECT_NE(LastNote().find("Осталось " + Fmt::Rub(left) + " — потом арест снимут"), std::string::npos)
            << LastNote();
        EXPECT_EQ(std::ranges::count_if(S->notes, [](auto& note) { return note->title.starts_with("ФССП"); }),
                  1)
            << "hundreds an hour would drive out all else";
    }
    // The card is back below the limit, so the loan alone counts. Half of twice its overdue sum
    // pays it exactly.
    credit->overdueDays = 2;
    Earn(2 * loan->overdue, "Зарплата");
    EXPECT_FALSE(S->arrested) << "what was named is paid";
}

// Half of every income goes to the bailiffs, the other half is cash.
TEST_F(PaymentsTest, UnderArrestNotesNameWhatHasReachedThePlayer) {
    S->arrested = true;
    // So much is owed that no case can pay it off, and each one loses a full half.
    Owe(1'000'000'000, 5);
    S->notify138 = true;
    const auto car = AddCar();
    // The cases run in turn on one state, and each note must name the cash received, not the
    // price. The shift pays 235 net, of which 117 is withheld and 118 arrives; the odd rouble
    // stays with the player.
    struct {
        std::function<void()> earn;
        std::string note;
    } const cases[] = {
        {[&] { SellCar(*car, 100'000, false, "Госвыкуп"); },
         " за " + Fmt::Rub(100'000) + ", получено " + Fmt::Rub(50'000) + " наличными. Прибыль: "},
        {[&] { S->job = 0, S->jobEnd = now, TickJob(now); }, ": +" + Fmt::Rub(118) + " наличными"},
        {[&] { S->depots = {2}, S->depotPaid = {10'000'000}, SellDepot(2); },
         ": +" + Fmt::Rub(3'000'000) + " наличными"},
        {[&] {
             // The contract ends at this very moment, so one TickGov is enough to pay it out.
             S->govJobs = {std::make_shared<GovJob>(
                 GovJob{.name = "Школа", .price = 1'000'000, .ends = now, .taken = true})};
             TickGov(now);
         },
         "Школа: " + Fmt::Rub(500'000) + " наличными"},
        {[&] { S->bizForm = LimitedCompany, S->bizCapital = 100'000, CloseLlc(0); },
         "Уставной капитал " + Fmt::Rub(50'000) + " возвращён наличными."},
    };
    for (auto& c : cases) {
        c.earn();
        EXPECT_NE(LastNote().find(c.note), std::string::npos) << LastNote() << "\n" << c.note;
    }
    EXPECT_EQ(AfterBailiffs(1000), 500);
    // The share is limited by the debt: half would be 500, but 100 is owed, so 900 is left.
    S->loans[0]->overdue = 100;
    EXPECT_EQ(AfterBailiffs(1000), 900);
    S->arrested = false;
    EXPECT_EQ(AfterBailiffs(1000), 1000);
}

TEST_F(PaymentsTest, ALargePaymentIsSavedSoon) {
    int uploads = 0;
    Hooks::UploadSoon = [&] { uploads++; };
    S->account = 20'000'000;
    saveSoon = false;
    // One rouble under the limit doesn't ask for a save. The limit is for a single payment, as the
    // two together would have passed it long before.
    Pay(4'999'999, "Покупка");
    EXPECT_FALSE(saveSoon);
    Pay(5'000'000, "Покупка");
    EXPECT_TRUE(saveSoon);
    EXPECT_EQ(uploads, 1);
    // The hook holds a reference to the local counter and must be replaced before that goes out of
    // scope.
    Hooks::UploadSoon = [] {};
}

TEST_F(PaymentsTest, TitlesTellWhatALineIs) {
    // A title may hold words of several kinds, and the order of the rules decides: "ОСАГО:
    // Покупка" falls under 1 and not 0. Being sent to a player and the category are separate
    // questions, as the bought property shows.
    struct {
        const char* title;
        bool toPlayer, cashback;
        size_t category;
    } const cases[] = {
        {"Покупка: гараж", false, true, 0},
        {"ОСАГО: Покупка", false, true, 1},
        {"Перевод частному лицу", false, true, 0},
        {"Транспортный налог: Lada", false, true, 1},
        {"Госпошлина и уставной капитал ООО", false, false, 1},
        {"СТО: мойка", false, true, 2},
        {"Минимальный платёж по кредитке", false, true, 3},
        {"Нотариус: договор дарения", false, false, 4},
        {"Нотариус: Lada Vesta", true, false, 4},
        {"ReruDuvo: Lada Vesta", true, false, 4},
        {"Sokol: покупка у дилера", true, false, 4},
        {"Перевод игроку ID 7", true, false, 4},
        {"Аренда помещения: Склад", true, false, 4},
        {"Покупка недвижимости: Склад", true, false, 0},
        {"Производство: 50 × Волга Атлант", false, false, 4},  // paid back when the brand is sold
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.title);
        S->txns.clear();
        AddTxn(c.title, -10, false);
        // An income under the same title, which must not reduce or raise the 10 spent.
        AddTxn(c.title, 5, false);
        EXPECT_EQ(P2POut(c.title), c.toPlayer);
        EXPECT_EQ(CashbackFor(c.title), c.cashback);
        const auto spent = SpendingByCategory();
        for (size_t i = 0; i < spent.size(); i++) EXPECT_EQ(spent[i].sum, i == c.category ? 10 : 0) << i;
    }
}

TEST_F(PaymentsTest, TheLedgerKeepsSixtyLinesAndAnHourOfIncome) {
    auto loan = Owe(0, 0);
    // All 61 lines belong to the last hour, so the limit of 60 doesn't cut them yet. Each also
    // adds its rouble to what the loan records as sent away.
    for (int i = 0; i < 61; i++) AddTxn("Подарок " + std::to_string(i), -1, false);
    EXPECT_EQ(S->txns.size(), 61u) << "the court may ask for all of them";
    EXPECT_EQ(loan->sentAway, 61);
    now += 3600;
    AddTxn("Снятие", -1, false);
    EXPECT_EQ(S->txns.size(), 60u);
    // After an hour age no longer protects them: of 62 lines the two oldest go, gifts 0 and 1.
    EXPECT_EQ(S->txns.back()->title, "Подарок 2");

    Earn(100, "Таксопарк: поездка");
    now += 59;
    Earn(10, "Зарплата");
    now += 2;
    Earn(1, "Зарплата");
    // One value a minute, the latest last. The 100 is 61 seconds old and falls into the minute
    // before; the 10 and the 1 came two seconds apart and are added up.
    EXPECT_EQ(IncomeHistory(3), (std::vector<float>{0, 100, 11}));
    EXPECT_EQ(IncomeHistory("Таксопарк", 2), (std::vector<float>{100, 0}));
    EXPECT_TRUE(IncomeHistory(0).empty());
}

TEST_F(PaymentsTest, PassiveExperienceIsCappedByTheHour) {
    auto gained = [](int32_t xp) {
        const int64_t before = S->xp;
        AddPassiveXp(xp);
        return S->xp - before;
    };
    EXPECT_EQ(gained(100), 100);
    // The limit is 300 an hour: 100 is used, so 200 of the 500 count. The rest is lost and not
    // carried over, since an hour later it is 300 again.
    EXPECT_EQ(gained(500), 200);
    EXPECT_EQ(gained(500), 0);
    now += 3600;
    EXPECT_EQ(gained(500), 300);
}

}  // namespace
