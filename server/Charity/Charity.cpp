// Charity: money that players give away for good. The ten most generous of all time are patrons, which chats
// and profiles show.
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireCharity.h"
#include "server/Clubs/Clubs.h"
#include "server/Features.h"
#include "server/Staff/Staff.h"

namespace Server {

// Declared ahead because Donate calls it from the unnamed namespace, while its definition follows
// after that, visible to other files.
void NamePatrons(Call& call);  // the staff may take somebody out of them

namespace {

// Without those whom the staff has taken out: they are on no board
const std::string Shown = " WHERE player NOT IN (SELECT id FROM accounts WHERE charityHide)";

// Counted back from the present second in Fund, so it is a sliding week and not one of the
// calendar.
constexpr int64_t Week = 7 * SecondsOfDay;
constexpr int32_t BoardLength = 50, FeedLength = 30;

// In donors, `first` holds the id of the player's first donation, not a time. IF NOT EXISTS leaves
// tables that are already there unchanged.
void Tables(Database& db) {
    AddColumn(db, "accounts", "mc", "INTEGER NOT NULL DEFAULT 0");  // place among the patrons, 0 = none
    AddColumn(db, "accounts", "charityHide", "INTEGER NOT NULL DEFAULT 0");
    db.Script(R"(
        -- donors who are gone leave what they have given; `first` decides between equals
        CREATE TABLE IF NOT EXISTS donors(
            player INTEGER PRIMARY KEY, total INTEGER NOT NULL, first INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS donors_total ON donors(total DESC, first);
        CREATE TABLE IF NOT EXISTS donations(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL, amount INTEGER NOT NULL,
            time INTEGER NOT NULL, text TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS donations_time ON donations(time);
    )");
}

// Ranks follow the order of the rows, so the query must sort them. The rank is taken before the
// entry is added: an empty board gives 1. Equal amounts still get different ranks.
std::vector<NCharityDonor> Board(Call& call, Row donors) {  // player, amount
    std::vector<NCharityDonor> board;
    for (; donors; donors.Next()) {
        const auto card = CardOrGone(call, donors.Number(0));
        board.push_back({.id = donors.Number(0),
                         .amount = donors.Number(1),
                         .nick = card.nick,
                         .avatar = card.avatar,
                         .photo = card.photo,
                         .rank = static_cast<int32_t>(board.size()) + 1,
                         .online = card.online});
    }
    return board;
}

void ShowRecent(Call& call, NCharityRes& reply) {
    for (auto row = call.db.Find(
             "SELECT id, player, amount, time, text FROM donations ORDER BY id DESC LIMIT ?", FeedLength);
         row; row.Next()) {
        const auto card = CardOrGone(call, row.Number(1));
        reply.recent.push_back({.id = row.Number(0),
                                .player = row.Number(1),
                                .amount = row.Number(2),
                                .time = row.Number(3),
                                .nick = card.nick,
                                .text = row.Text(4),
                                .avatar = card.avatar,
                                .photo = card.photo});
    }
}

// 0: he is on no board
int32_t PlaceOf(Call& call, int64_t player) {
    // Shown already contains the WHERE, so further conditions are joined with AND.
    const auto own = call.db.Find("SELECT total, first FROM donors" + Shown + " AND player = ?", player);
    if (!own) return 0;
    // Counts who stands before him: a larger total, or the same total and a smaller `first`, hence
    // the minus. For a player with total 500 and first 7, the donors (900, 9) and (500, 3) count
    // and (500, 8) does not, so his place is 3. This must agree with the ORDER BY of Fund and
    // NamePatrons.
    const auto before = call.db.Find("SELECT count(*) FROM donors" + Shown + " AND (total, -first) > (?, -?)",
                                     own.Number(0), own.Number(1));
    return static_cast<int32_t>(before.Number(0)) + 1;
}

void Fund(Call& call, NCharityRes& reply) {
    const int64_t lately = call.now - Week;
    // Total and number of donors include those whom the staff has taken off the boards; coalesce
    // gives 0 while nobody has donated.
    const auto all = call.db.Find("SELECT coalesce(sum(total), 0), count(*) FROM donors");
    reply.total = all.Number(0);
    reply.donors = static_cast<int32_t>(all.Number(1));
    reply.week =
        call.db.Find("SELECT coalesce(sum(amount), 0) FROM donations WHERE time > ?", lately).Number(0);
    reply.mine = call.db.Find("SELECT total FROM donors WHERE player = ?", call.me).Number(0);
    reply.myRank = PlaceOf(call, call.me);
    reply.top = Board(
        call, call.db.Find("SELECT player, total FROM donors" + Shown + " ORDER BY total DESC, first LIMIT ?",
                           BoardLength));
    // Adds up each player's donations of the week; between equal sums, the one whose first
    // donation in that week came earlier stands higher.
    reply.weekTop = Board(call, call.db.Find("SELECT player, sum(amount) AS given FROM donations" + Shown +
                                                 " AND time > ? "
                                                 "GROUP BY player ORDER BY given DESC, min(id) LIMIT ?",
                                             lately, BoardLength));
    ShowRecent(call, reply);
}

void Donate(Call& call, const NCharityReq& request, NCharityRes& reply) {
    if (request.amount < NCharityReq::Least) throw Refuse("Минимум " + Fmt::Rub(NCharityReq::Least));
    if (request.amount > MostMoney) throw Refuse("Слишком большая сумма");
    call.Costs(request.amount);
    // The text is made one line and cut to length before Staff::Spoken gets it.
    call.db.Run("INSERT INTO donations(player, amount, time, text) VALUES(?, ?, ?, ?)", call.me,
                request.amount, call.now,
                Staff::Spoken(call, Engine::Strings::Cut(OneLine(request.text), NCharityReq::LongestText)));
    // LastId is the donation just inserted, so nothing may be inserted in between. It becomes
    // `first` for a new donor; for a known one only the total changes, and his `first` stays. The
    // total stops at MostMoney: if that were 100, then 70 and 50 would make 100.
    call.db.Run("INSERT INTO donors VALUES(?1, ?2, ?3) ON CONFLICT DO UPDATE SET total = min(total + ?2, ?4)",
                call.me, request.amount, call.db.LastId(), MostMoney);
    // Has to follow the new total, from which the places are worked out; Fund comes last so that
    // the answer includes this donation.
    NamePatrons(call);
    Fund(call, reply);
}

void AddRoutes(Routes& routes) {
    routes.Get<NCharityRes>("/api/charity", Fund);
    routes.Post<NCharityReq, NCharityRes>("/api/charity/donate", Donate);
}

}  // namespace

// Written down here, so that nobody has to count when a player is shown.
void NamePatrons(Call& call) {
    // Clears the old places first, or somebody who has dropped out would keep his. Only rows with
    // a place are touched.
    call.db.Run("UPDATE accounts SET mc = 0 WHERE mc > 0");
    int32_t place = 0;
    // Gives places from 1 in the order of the board: totals of 900 and 500 get 1 and 2. Players
    // who are taken out are skipped without leaving a gap.
    for (auto row = call.db.Find("SELECT player FROM donors" + Shown + " ORDER BY total DESC, first LIMIT ?",
                                 NCharityDonor::Patrons);
         row; row.Next())
        call.db.Run("UPDATE accounts SET mc = ? WHERE id = ?", ++place, row.Number(0));
}

Feature CharityFeature() { return {.tables = Tables, .routes = {AddRoutes}}; }

}  // namespace Server
