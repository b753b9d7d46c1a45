// The server's ledger of a player's money: whatever he does and whatever happens to him, it can be computed
// from the lines that his phone reports.
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Time/Tick.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/Wallet.h"
#include "Net/Trade/Transfers.h"
#include "fault_proxy.h"
#include "game/random_life.h"
#include "phone_here.h"

using namespace Game;

namespace {

// Lines that only move money about, or tell of money that was never the player's.
bool ChangesTotal(const std::string& title) {
    // Titles are compared from their first byte, and what follows these beginnings varies, such as
    // a name or a sum. If the game words one of them differently, its lines count as income or
    // expense and the balance in the tests no longer comes out.
    static const char* starts[] = {"Удержание ФССП → ",
                                   "Внесение наличных",
                                   "Снятие наличных",
                                   "Перевод на накопительный счёт",
                                   "Перевод с накопительного счёта",
                                   "Открытие вклада «",
                                   "Возврат вклада «",
                                   "Досрочное закрытие вклада «",
                                   "Сейф: "};
    // A purchase on the credit card leaves Money() as it is. Its mark stands at the end, since the
    // title before it can be anything.
    return !title.ends_with(" (кредитка)") &&
           std::ranges::none_of(starts, [&](auto start) { return title.starts_with(start); });
}

// The tests rest on one equation: Money() - Booked() stays the same whatever happens, because a
// change of the money must come with a line of the same amount. The game talks to the server
// through the proxy line, which can be told to fail, while server.Data() reads the database
// directly and is not disturbed by it.
class Ledger : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        // The hooks are global and outlive the test, so both are kept for TearDown. The new
        // ServerNow calls the old one through clock, which must therefore be set first.
        clock = Hooks::ServerNow;
        vip = Hooks::IsVip;
        Hooks::ServerNow = [this] { return clock() + ahead; };
        // Moves that let time pass push the server's clock ahead instead of waiting, and one Tick
        // lets the game catch up.
        PassTime = [this](double seconds) {
            ahead += seconds;
            Tick();
        };
        Engine::Prefs::Set("vendaro_server", "http://127.0.0.1:" + line.Port());
    }
    void TearDown() override {
        PhoneHere::TearDown();
        // ServerNow holds a pointer to this fixture and must not stay behind when it is gone.
        Hooks::ServerNow = clock;
        Hooks::IsVip = vip;
    }

    // All that the phone has reported, and what it is still to report.
    int64_t Booked() {
        // Rows come in order of op, so last ends as the highest number the server has booked. The
        // phone may still hold such a line if the answer got lost, and it must not count twice:
        // with 1 to 3 in the ledger and 3 and 4 on the phone, only 4 is added.
        int64_t sum = 0, last = 0;
        auto data = server.Data();
        for (auto row =
                 data.Find("SELECT title, amount, op FROM ledger WHERE account = ? ORDER BY op", player);
             row; row.Next()) {
            if (ChangesTotal(row.Text(0))) sum += row.Number(1);
            last = row.Number(2);
        }
        for (auto& op : S->walletOps)
            if (op->id > last && ChangesTotal(op->title)) sum += op->amount;
        return sum;
    }
    // After trouble on the line things are tried again for long.
    bool InTheEnd(const std::function<bool()>& condition) { return driver.WaitFor(condition, 200); }
    // Keeps sending while lines are left, until payments and deliveries are closed too. A failure
    // names what is still open.
    testing::AssertionResult Reported() {
        if (InTheEnd([] {
                if (!S->walletOps.empty()) Wallet::Sync({});
                return S->walletOps.empty() && S->paidOps.empty() && S->inboxPending.empty();
            }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure()
               << S->walletOps.size() << " lines, " << S->paidOps.size() << " payments and "
               << S->inboxPending.size() << " deliveries are still open; logged in: " << Net::Ready() << ", "
               << Net::LastError;
    }

    // One of twelve things that reach the player from outside, mostly as a message for his inbox.
    // The two that take everything, zeromoney and wipe, go out only if a second draw gives 0,
    // about once in 96 calls.
    void HearFromServer() {
        const int64_t sum = 1 + R.Next(3'000'000);
        const auto number = std::to_string(sum);
        switch (R.Next(12)) {
            case 0:
                return Post("money", "Зарплата: Мойка", sum, "смена");
            case 1:
                return Post("money", "Возврат: ставка перебита", sum);
            case 2:
                return Post("sale", "Аукцион: Lada", sum, "Анна");
            case 3:
                return Post("club", "Территория Казани", sum, "Покраска · xp:12");
            case 4:
                return Post("bp", "", 0, R"({"money":)" + number + R"(,"xp":5,"text":"Неделя 1"})");
            case 5:
                return Post("admin", "", 0, R"({"act":"takemoney","amount":)" + number + "}");
            case 6:
                return Post("admin", "", 0, R"({"act":"fz115","amount":22})");
            case 7:
                return Post("admin", "", 0, R"({"act":"unarrest"})");
            case 8:
                return R.Next(8) ? void() : Post("admin", "", 0, R"({"act":"zeromoney"})");
            case 9:
                return R.Next(8) ? void() : Post("wipe", "", 0, "не заходил");
            case 10:
                // A correction is no message: it waits in its table until the phone's next wallet
                // sync.
                server.Data().Run(
                    "INSERT OR REPLACE INTO corrections(account, amount, held, note) VALUES(?, ?, ?, '')",
                    player, sum, R.Next(2));
                return Wallet::Sync({});
            default:
                return NetGame::Transfer("", anna.id, 1 + R.Next(200'000), "", [](auto&, auto) {});
        }
    }

    FaultProxy line{server.Port()};
    std::function<double()> clock;
    std::function<bool()> vip;
    double ahead = 0;  // of the server's clock
};

}  // namespace

TEST_F(Ledger, EveryRoubleThatComesOrGoesHasItsLine) {
    // A fixed seed, so that a failing run draws the same moves again.
    R = Engine::Random(4);
    line.faults = 10;
    // The player may start with money that has no line. What counts is that this difference does
    // not change.
    int64_t begin = Money() - Booked();
    for (int i = 0; i < 1000 && !HasFailure(); i++) {
        const bool online = R.Next(5) == 0;
        const auto& move = Pick(Moves::All());
        SCOPED_TRACE(std::to_string(i) + ": " + (online ? "the server" : move.name));
        // Money that a move forfeits goes without a line, so the expected difference falls with
        // it: from 1,000 to 950 if 50 are forfeited. It is set back for each turn, or an old sum
        // would be taken off again.
        forfeited = 0;
        if (online)
            HearFromServer(), NetGame::PollInbox();
        else if (move.play().empty())
            begin -= forfeited;
        driver.Wait(online ? 0.3 : 0.02);
        // Checked after each move, so that the trace names the one that broke the balance.
        ASSERT_EQ(Money() - Booked(), begin) << (S->txns.empty() ? "" : S->txns[0]->title);
    }
    line.faults = 0;
    S->offered.clear();  // the moves only pretend to offer cars
    ASSERT_TRUE(Reported());
    EXPECT_EQ(Money() - Booked(), begin);
    EXPECT_EQ(server.Data().Find("SELECT money FROM accounts WHERE id = ?", player).Number(0), Money());
}

TEST_F(Ledger, WhateverComesUnderArrestPaysTheDebt) {
    // Of the 20,000 delivered below, 10,000 remain as cash and 10,000 go to the debt, which falls
    // from 90,000 to 80,000.
    S->loans = {std::make_shared<Loan>(Loan{.remaining = 90'000, .overdue = 90'000, .overdueDays = 9})};
    S->arrested = true;
    S->account = S->cash = 0;
    Deliver("sale", "Аукцион: Lada", 10'000, "Анна");
    Deliver("bp", "", 0, R"({"money":10000,"text":"Неделя 1"})");
    EXPECT_EQ(S->cash, 10'000);
    EXPECT_EQ(S->account, 0) << "he could not use it";
    EXPECT_EQ(S->loans.at(0)->overdue, 80'000);
}

TEST_F(Ledger, ACorrectionIsMadeOnceThoughItsAnswersGetLost) {
    const int64_t begin = Money() - Booked(), debt = 500;
    // More is taken than he has, so the balance must go below zero: of 2,000 he loses 2,500 and
    // stands at -500.
    const auto taken = std::to_string(Money() + debt);
    Order({"correct", std::to_string(player), taken, "Доход проверят", "review"});
    // Many syncs on a bad line: the correction is likely to be handed out again after the phone
    // has carried it out.
    line.faults = 60;
    for (int i = 0; i < 40; i++) {
        Wallet::Sync({});
        driver.Wait(0.5);
    }
    line.faults = 0;
    ASSERT_TRUE(Reported());
    EXPECT_EQ(Money(), -debt);
    EXPECT_EQ(S->txns.at(0)->title, "Корректировка баланса: доход на проверке");
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM corrections").Number(0), 0);
    // group_concat joins the amounts of all rows, so a second hold would show as "2500,2500" and
    // not match.
    EXPECT_EQ(server.Data().Find("SELECT group_concat(amount) FROM eco_flags WHERE kind = 'hold'").Text(0),
              taken)
        << "the staff decides what becomes of it";

    // The wipe brings him from -500 up to 0, and that too needs its line for the equation to hold.
    Post("wipe", "", 0);
    ASSERT_TRUE(InTheEnd([] { return Money() == 0; }));
    EXPECT_EQ(Money() - Booked(), begin);
}

TEST_F(Ledger, SmallSumsOfOneKindAreOneOperationUntilTheyAreSent) {
    // Starts with no open lines, or older ones would appear in the sums below.
    ASSERT_TRUE(Reported());
    // The phone also reports by itself, and while it waits for the answer nothing is added up.
    const auto answered = std::make_shared<bool>();
    // The flag is shared with the callback, which may still run after a failed wait has ended the
    // test.
    Wallet::Sync([=] { *answered = true; });
    ASSERT_TRUE(InTheEnd([=] { return *answered; }));
    auto sums = [] {
        std::vector<int64_t> all;
        for (auto& op : S->walletOps) all.push_back(op->amount);
        return all;
    };
    for (int64_t sum : {500, 700, -300, -1, 20}) Wallet::Record("Такси", sum);
    for (int64_t sum : {1, 2}) Wallet::Record("Продажа автобазы: Парк", sum);
    // A sum joins the line of its title if the sign is the same: 500 + 700 = 1200, then -300 - 1 =
    // -301, then 20 begins anew. The sales 1 and 2 stay apart although their titles are equal.
    const std::vector<int64_t> merged{1200, -301, 20, 1, 2};
    EXPECT_EQ(sums(), merged);
    EXPECT_EQ(S->walletOps.back()->id, S->walletSeq);

    // The server has taken higher numbers from another phone; what comes while it answers is still reported.
    server.Data().Run("UPDATE accounts SET seq = ? WHERE id = ?", S->walletSeq + 1'000'000, player);
    // The phone's own numbers now lie a million below what the server has seen, and three more
    // lines arrive while it waits for the answer.
    Wallet::Sync({});
    Wallet::Record("Продажа автобазы: Парк", 4);
    Wallet::Record("Такси", 8);
    Wallet::Record("Такси", 16);
    ASSERT_TRUE(Reported());
    // 1200 - 301 + 20 from before, and 8 + 16 recorded during the sync.
    EXPECT_EQ(server.Data().Find("SELECT sum(amount) FROM ledger WHERE title = 'Такси'").Number(0), 943);
    EXPECT_EQ(server.Data().Find("SELECT sum(amount) FROM ledger WHERE title LIKE 'Продажа%'").Number(0), 7);

    // The cars of a taxi park take turns, and go on earning while a report is under way.
    auto shift = [] {
        for (int64_t sum : {100, 200, 300}) {
            Wallet::Record("Таксопарк: Lada", sum);
            Wallet::Record("Таксопарк: Kia (дивиденды акционерам " + std::to_string(sum) + ")", sum * 10);
            Wallet::Record("Штраф", -sum);
            Wallet::Record("Таксопарк: «решили на месте»", -7);
        }
    };
    shift();
    // Income adds up across the turns of the cars, even if the number in brackets differs: 100 +
    // 200 + 300 = 600 and 1000 + 2000 + 3000 = 6000. The joined line moves behind older ones, here
    // to the third turn. Fines and the payments of 7 remain single lines.
    EXPECT_EQ(sums(), (std::vector<int64_t>{-100, -7, -200, -7, 600, 6000, -300, -7}));
    Wallet::Sync({});
    shift();
    ASSERT_TRUE(Reported());
    // One row for each shift: what was on its way was not added to any more.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM ledger WHERE title LIKE 'Таксопарк: Kia%'").Number(0),
              2);
    EXPECT_EQ(
        server.Data().Find("SELECT sum(amount) FROM ledger WHERE title LIKE 'Таксопарк: Kia%'").Number(0),
        12'000);

    const int64_t last = S->walletSeq;
    // The phone keeps 8000 lines at most. Sales are not joined, so the 8001st goes over the bound
    // and is counted in walletLostN until a report gets through.
    for (int i = 0; i < 8001; i++) Wallet::Record("Продажа автобазы: Парк", 1);
    EXPECT_EQ(S->walletOps.size(), 8000u);
    EXPECT_EQ(S->walletLostN, 1);
    EXPECT_GT(S->walletSeq, last);
    ASSERT_TRUE(Reported());
    EXPECT_EQ(S->walletLostN, 0);
}
