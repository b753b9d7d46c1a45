// The owner's repairs: tools that put right what went wrong for many players at once. Each is asked twice:
// first what it would do, then to do it. What has been paid back once is never paid back again.
#include <algorithm>
#include <chrono>
#include <map>

#include "Game/Fmt.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireOwner.h"
#include "server/Chat/Chat.h"
#include "server/Notes/Notes.h"
#include "server/Players/DeliverToMany.h"
#include "server/Players/Players.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

// Finds ledger lines that should be paid back, reports them, and on a real run records them in the
// refunds table. RefundSome later works through that table and sends the money, one player and
// title at a time. A row in refunds has two roles: while due holds a title the money is still to
// be sent, and for good it keeps its ledger line out of later searches. Amnesty stands apart: it
// withdraws jail orders not yet claimed, releases the jailed and announces it in chat.
constexpr size_t LinesShown = 20;

// What is paid back: lines of the players' ledgers --------------------------------------------------------
// Phones have written them: one of MostMoney or more is forged, and not counted.

struct Charge {
    int64_t player = 0, op = 0, amount = 0;
    int64_t purchase = 0;  // whose loss it was; 0 = none
    // PayBack's SQL reads these fields from JSON by name, so renaming one means changing that
    // query too.
    FIELDS(player, op, amount, purchase)
};
// Add keeps the lines, the sums by player and the total in step. The size of sums is used as the
// number of players, so charges should enter only through it.
struct Refunds {
    std::vector<Charge> charges;
    std::map<int64_t, int64_t> sums;  // by player
    int64_t total = 0;

    void Add(const Charge& charge) {
        charges.push_back(charge);
        auto& own = sums[charge.player];
        own = Sum(own, charge.amount);
        total = Sum(total, charge.amount);
    }
};

// The largest first
std::vector<std::string> Report(Call& call, const Refunds& refunds) {
    // The map is ordered by player, so its pairs are copied out to be sorted by sum; between equal
    // sums the lower id stays first.
    std::vector<std::pair<int64_t, int64_t>> sums(refunds.sums.begin(), refunds.sums.end());
    std::ranges::stable_sort(sums, std::greater(), &std::pair<int64_t, int64_t>::second);
    std::vector<std::string> lines;
    for (auto& [player, sum] : sums) {
        if (lines.size() == LinesShown) break;
        lines.push_back(CardOrGone(call, player).nick + " · " + Fmt::Rub(sum));
    }
    return lines;
}

// They are written down together, so that nothing is paid back twice; the money goes out in the next seconds.
void PayBack(Call& call, const Member& staff, const Refunds& refunds, const std::string& what) {
    // One statement records all lines, so either every one is written or none. The primary key on
    // account and op makes it fail if one of them has been recorded before.
    call.db.Run(
        "INSERT INTO refunds(account, op, amount, purchase, due) SELECT value ->> 'player', value ->> 'op', "
        "value ->> 'amount', value ->> 'purchase', ?2 FROM json_each(?1)",
        Engine::Json::Write(refunds.charges), what);
    staff.Log(call,
              {"refund", 0, what + " · игроков: " + std::to_string(refunds.sums.size()), refunds.total});
}

// Lines of one player under one title go out as a single payment: 100, 200 and 300 become one
// delivery of 600 and one note. Returns false once nothing is due.
bool RefundNext(Call& call) {
    const auto due = call.db.Find(
        "SELECT account, due, sum(amount) FROM refunds WHERE due != '' GROUP BY account, due LIMIT 1");
    if (!due) return false;
    const int64_t player = due.Number(0), sum = due.Number(2);
    const auto what = due.Text(1);
    // Clears the mark on exactly the lines summed above, while the rows stay as a record of what
    // was paid. Without this the next call would pick the same payment again.
    call.db.Run("UPDATE refunds SET due = '' WHERE account = ? AND due = ? AND due != ''", player, what);
    Deliver(call, player, "money", what, sum);
    NoteFor(call, player, AppId::Bank, what + ": +" + Fmt::Rub(sum), "Администрация QEL");
    return true;
}

// Corrections ---------------------------------------------------------------------------------------------

constexpr int64_t Dear = 2'000'000'000;  // a purchase above it was booked as that much
constexpr int64_t SoonAfter = 3600;      // seconds in which the correction followed
constexpr int64_t MostDays = 90;         // the ledgers reach no further back

// The purchase that a correction followed, if one did
int64_t PurchaseBefore(Call& call, const Charge& charge, int64_t time) {
    // Expenses are negative, so "amount < -Dear" means a price above Dear. Takes the nearest
    // earlier line within the hour that is not itself a correction; if there is none the result is
    // 0, which Charge reads as no purchase.
    return call.db
        .Find(
            "SELECT op FROM ledger WHERE account = ? AND op < ? AND time >= ? AND amount < ? AND title NOT "
            "GLOB 'Корректировка*' ORDER BY op DESC LIMIT 1",
            charge.player, charge.op, time - SoonAfter, -Dear)
        .Number(0);
}

// What is left to pay back of each
struct Purchases {
    std::map<std::pair<int64_t, int64_t>, int64_t> losses;

    // Returns a reference so that the caller can subtract what it uses, and several corrections of
    // one purchase share one remainder. A purchase of 2,500,000,000 lost 500,000,000; if
    // 100,000,000 was refunded earlier, 400,000,000 is left. The ledger is asked only the first
    // time.
    int64_t& LossOf(Call& call, int64_t player, int64_t op) {
        const auto [loss, isNew] = losses.try_emplace({player, op});
        if (isNew)
            loss->second = call.db
                               .Find(
                                   "SELECT -amount - ?3 - (SELECT ifnull(sum(amount), 0) FROM refunds WHERE "
                                   "account = ?1 AND purchase = ?2) FROM ledger WHERE account = ?1 "
                                   "AND op = ?2",
                                   player, op, Dear)
                               .Number(0);
        return loss->second;
    }
};

void RefundCorrections(Call& call, const Member& staff, const NCorrReq& request, NCorrRes& reply) {
    const int64_t days = std::clamp<int64_t>(request.days, 1, MostDays);
    Purchases purchases;
    Refunds refunds;
    // INDEXED BY makes the query fail if ledger_corrections does not exist. Ordering by account
    // and op lets earlier corrections draw on a purchase's loss first.
    for (
        auto row = call.db.Find(
            "SELECT account, op, -amount, time FROM ledger INDEXED BY ledger_corrections "
            "WHERE title GLOB 'Корректировка баланса*' AND amount < 0 AND amount > ? AND time >= ? AND NOT EXISTS(SELECT 1 FROM refunds WHERE refunds.account = "
            "ledger.account AND refunds.op = ledger.op) ORDER BY account, op",
            -MostMoney, call.now - days * SecondsOfDay);
        row; row.Next()) {
        Charge charge{row.Number(0), row.Number(1), row.Number(2)};
        charge.purchase = PurchaseBefore(call, charge, row.Number(3));
        int64_t ofPurchase = 0;
        if (charge.purchase) {
            auto& loss = purchases.LossOf(call, charge.player, charge.purchase);
            // With a loss of 500 and two corrections of 300, the first takes 300 and the second
            // 200, so bug is 500 and other is 100. The lower bound covers a loss already used up
            // or negative; charge.amount is above zero because the query takes only negative
            // lines.
            ofPurchase = std::clamp<int64_t>(loss, 0, charge.amount);
            loss -= ofPurchase;
        }
        reply.bug = Sum(reply.bug, ofPurchase);
        reply.other = Sum(reply.other, charge.amount - ofPurchase);
        // The two figures above are taken before this cut, so the report shows both parts whatever
        // was asked. With all set, the whole correction is paid back, even without a purchase
        // behind it.
        if (!request.all) charge.amount = ofPurchase;
        // A line with nothing to pay is not recorded, so a later run with all set can still find
        // it.
        if (charge.amount > 0) refunds.Add(charge);
    }
    reply.players = static_cast<int32_t>(refunds.sums.size());
    reply.count = static_cast<int32_t>(refunds.charges.size());
    reply.total = refunds.total;
    reply.since = call.db.Find("SELECT ifnull(min(time), 0) FROM ledger").Number(0);
    reply.lines = Report(call, refunds);
    // A dry run ends here with the same figures a real one would report, and nothing written.
    if (request.dry || refunds.charges.empty()) return;
    PayBack(call, staff, refunds, "Возврат корректировок");
    reply.done = reply.players;
}

// What VIP players were charged though they should not have been ------------------------------------------

constexpr auto VipCharges =
    "(title GLOB 'Государственный сбор*' OR title GLOB 'Транспортный налог*' OR title GLOB 'Штраф ГИБДД*' OR "
    "title GLOB 'Штраф по итогам проверки ФНС*' OR title GLOB 'Погашение задолженности бизнеса*')";

int64_t LastNovember17(int64_t now) {
    using namespace std::chrono;
    // MoscowDay counts days from the epoch, as sys_days does, so it converts directly.
    const sys_days today{days{MoscowDay(now)}};
    auto date = year_month_day{today}.year() / November / 17;
    // In March this year's 17 November is still ahead, so last year's is taken; on the day itself
    // it is that same day.
    if (sys_days{date} > today) date -= years{1};
    return sys_days{date}.time_since_epoch().count() * SecondsOfDay - MoscowAhead;
}

void RefundVip(Call& call, const Member& staff, const NRestoreReq& request, NRestoreRes& reply) {
    Refunds refunds;
    // What counts is being VIP now, not when the line was charged. The purchase stays 0, so these
    // refunds do not reduce what LossOf has left for any purchase.
    for (
        auto row = call.db.Find(
            std::string(
                "SELECT ledger.account, ledger.op, -amount FROM accounts JOIN ledger ON ledger.account "
                "= accounts.id WHERE vipUntil > ? AND vipUntil > 0 AND amount < 0 AND amount > ? AND time >= ? AND ") +
                VipCharges +
                " AND NOT EXISTS(SELECT 1 FROM refunds WHERE refunds.account = ledger.account AND refunds.op "
                "= ledger.op)",
            call.now, -MostMoney, LastNovember17(call.now));
        row; row.Next())
        refunds.Add({row.Number(0), row.Number(1), row.Number(2)});
    const int64_t vip =
        call.db.Find("SELECT count(*) FROM accounts WHERE vipUntil > ? AND vipUntil > 0", call.now).Number(0);
    // companies carries the number of players with something to pay back, and already the other
    // VIP players, whether repaid before or never charged: 50 VIPs with 12 to repay give 38.
    reply.companies = static_cast<int32_t>(refunds.sums.size());
    reply.already = static_cast<int32_t>(vip) - reply.companies;
    reply.takenBack = refunds.total;
    reply.lines = Report(call, refunds);
    if (!request.dry && !refunds.charges.empty()) PayBack(call, staff, refunds, "Возврат списаний VIP");
}

// What the update 1.3.5 took away: this server is younger, and has no copy from before it.
void RestoreNothing(Call&, const Member&, const NRestoreReq&, NRestoreRes& reply) {
    reply.lines = {"Резервной копии до 1.3.5 на этом сервере нет — возвращать нечего"};
}

// Amnesty -------------------------------------------------------------------------------------------------

constexpr auto WaitingOrders = "kind = 'admin' AND claimed = 0 AND payload LIKE '%\"act\":\"jail\"%'";
constexpr auto Words = "Амнистия от QEL: все, кто сидел в тюрьме, выходят на свободу.";

void Amnesty(Call& call, const Member& staff, const NAmnestyReq& request, NAmnestyRes& reply) {
    // Uses a numbered parameter, so each statement that includes this text must bind the present
    // time as its first.
    const std::string jailed = "jailUntil > ?1 AND jailUntil > 0";
    reply.inmates = static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM accounts WHERE " + jailed, call.now).Number(0));
    reply.cancelled = static_cast<int32_t>(
        call.db.Find(std::string("SELECT count(*) FROM inbox WHERE ") + WaitingOrders).Number(0));
    if (request.dry || (!reply.inmates && !reply.cancelled)) return;
    // Jail orders not yet claimed would otherwise lock players up after the amnesty. The pattern
    // includes the opening quote, so orders with "unjail" do not match.
    call.db.Run(std::string("DELETE FROM inbox WHERE ") + WaitingOrders);
    const NAdminCmd release{.act = "unjail", .text = "Амнистия от QEL"};
    // Has to come before the update below: players are chosen by jailUntil, and once that is
    // cleared the condition would find nobody.
    DeliverToMany(call, jailed, {.kind = "admin", .payload = Engine::Json::Write(release)});
    call.db.Run("UPDATE accounts SET jailUntil = 0, jailWhy = '' WHERE " + jailed, call.now);
    for (auto* channel : {"global", "jail"}) {
        NMsg words;
        words.channel = channel;
        words.text = Words;
        Chat::Say(call, words);
    }
    staff.Log(call, {"amnesty", 0, "Амнистия: на свободе " + std::to_string(reply.inmates)});
}

}  // namespace

void AddRepairTables(Database& db) {
    db.Script(R"(
        -- lines of the ledger that were paid back
        CREATE TABLE IF NOT EXISTS refunds(
            account INTEGER NOT NULL, op INTEGER NOT NULL, amount INTEGER NOT NULL, purchase INTEGER NOT NULL,
            PRIMARY KEY(account, op)) WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS inbox_orders ON inbox(owner) WHERE kind = 'admin' AND claimed = 0;
    )");
    // Added apart from CREATE TABLE, which leaves an existing table as it is; the index below
    // names this column and so must come after it.
    AddColumn(db, "refunds", "due", "TEXT NOT NULL DEFAULT ''");  // the title of what is still to be sent
    // Holds only rows still to be paid, so finding the next one stays quick however many old
    // refunds pile up.
    db.Script("CREATE INDEX IF NOT EXISTS refunds_due ON refunds(account, due) WHERE due != ''");
}

// Pays out for as long as WorkAWhile goes on. The queue lives in the database, so whatever is left
// waits there for the next call.
void RefundSome(Call& call) {
    WorkAWhile([&] { return RefundNext(call); });
}

void AddRepairs(Desk& desk) {
    desk.Post<NCorrReq, NCorrRes>("/api/qel/owner/corr-refund", Owner, RefundCorrections);
    desk.Post<NRestoreReq, NRestoreRes>("/api/qel/owner/vip-refund", Owner, RefundVip);
    desk.Post<NRestoreReq, NRestoreRes>("/api/qel/owner/stocks/restore", Owner, RestoreNothing);
    desk.Post<NRestoreReq, NRestoreRes>("/api/qel/owner/works/restore", Owner, RestoreNothing);
    desk.Post<NAmnestyReq, NAmnestyRes>("/api/qel/owner/amnesty", Owner, Amnesty);
}

}  // namespace Server::Staff
