// The treasury of clubs: what members pay in and are paid out.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Chat/Chat.h"
#include "server/Clubs/Clubs.h"
#include "server/Money/Activity.h"
#include "server/Season/Count.h"
#include "server/Staff/Intelligence.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

// Moves money between members and their club's treasury, and keeps account of whose money lies in
// it. Deposits raise both the treasury and the giver's sum in club_paid_in; payouts use up those
// sums through GiveFromPaidIn, which reports each giver. The sums should never exceed the
// treasury, and whatever the treasury holds beyond them is the club's own earnings. A payout must
// settle the sums before the treasury is lowered.
constexpr int64_t PointPrice = 100'000;  // a member's contribution grows by a point for so many roubles

void Deposit(Call& call, const NMoneyReq& request, NClubsRes& reply) {
    const auto club = OwnClub(call);
    const int64_t amount = request.amount;
    if (amount < NMoneyReq::Least) throw Refuse("Минимальный взнос — " + Fmt::Rub(NMoneyReq::Least));
    if (amount > NMoneyReq::MostPaidIn)
        throw Refuse("Взнос в общак — не больше " + Fmt::Short(NMoneyReq::MostPaidIn) + " за раз");
    call.Costs(amount);
    ChangeTreasury(call, club.id, amount);
    // Adds to the member's sum, or starts one anew if GiveFromPaidIn has deleted his used-up row.
    call.db.Run("INSERT INTO club_paid_in VALUES(?1, ?2, ?3) ON CONFLICT DO UPDATE SET money = money + ?3",
                club.id, call.me, amount);
    // Points follow the running total, so small deposits add up. From 250,000 to 320,000 roubles
    // gives 3 - 2 = 1 point, though 70,000 alone would give none. Both uses of deposited on the
    // right see the old value.
    call.db.Run(
        "UPDATE club_members SET deposited = deposited + ?1, "
        "contribution = contribution + (deposited + ?1) / ?2 - deposited / ?2 WHERE player = ?3",
        amount, PointPrice, call.me);
    LogOfClub(call, club.id, "deposit", Card(call, call.me).nick + ": взнос " + Fmt::Rub(amount));
    NoteActivity(call, call.me, "club", -amount, "Взнос в общак [" + club.tag + "]");
    Count(call, call.me, "deposit", amount);
    ShowClub(call, FindClub(call, club.id), reply);
}

void Pay(Call& call, const NMoneyReq& request, NClubsRes& reply) {
    const auto club = OwnClub(call, ClubRank::Treasurer);
    NeedMember(call, club.id, request.player);
    if (request.amount < NMoneyReq::Least)
        throw Refuse("Минимальная выплата — " + Fmt::Rub(NMoneyReq::Least));
    if (request.amount > club.treasury) throw Refuse("В общаке не хватает денег");
    call.Limit("club pay of " + std::to_string(request.player), 5, 60);  // his phone rings with each
    // Before ChangeTreasury, which shrinks everyone's sum if they exceed what is left. Say A paid
    // in 600,000, B 400,000, and A is paid 300,000: the sums become 300,000 and 400,000, just what
    // remains. The other way round both would shrink first, and A would end at 120,000 and B at
    // 280,000.
    NotePayout(call, club, request.player, request.amount, "Выплата из общака [" + club.tag + "]");
    ChangeTreasury(call, club.id, -request.amount);
    call.db.Run("UPDATE club_members SET earned = earned + ? WHERE player = ?", request.amount,
                request.player);
    const auto comment =
        Staff::Spoken(call, Engine::Strings::Cut(OneLine(request.comment), NMoneyReq::LongestComment));
    // A player who has blocked the sender gets the money without the comment; the club's log still
    // shows it.
    Deliver(call, request.player, "money", "Перевод от клуба [" + club.tag + "]", request.amount,
            Chat::Blocked(call, request.player) ? "" : comment);
    LogOfClub(call, club.id, "pay",
              Card(call, call.me).nick + " → " + Card(call, request.player).nick + ": " +
                  Fmt::Rub(request.amount) + (comment.empty() ? "" : " · " + comment));
    ShowClub(call, FindClub(call, club.id), reply);
}

void SetSalaries(Call& call, const NSalaryReq& request, NClubsRes& reply) {
    const auto club = OwnClub(call, ClubRank::President);
    // One salary out of range refuses the whole set, so the old ones stay.
    if (std::ranges::any_of(request.salaries, [](int64_t s) { return s < 0 || s > NSalaryReq::Most; }))
        throw Refuse("Оклад — до " + Fmt::Rub(NSalaryReq::Most) + " в игровой день");
    call.db.Run("UPDATE clubs SET salaries = ? WHERE id = ?", Engine::Json::Write(request.salaries), club.id);
    LogOfClub(call, club.id, "member", "Новые оклады: их назначил президент");
    ShowClub(call, FindClub(call, club.id), reply);
}

}  // namespace

// Only keeps the books: the money itself is handed over by Deliver, and the treasury is the
// caller's business.
void NotePayout(Call& call, const Club& club, int64_t player, int64_t amount, const std::string& text) {
    NoteActivity(call, player, "club", amount, text);
    GiveFromPaidIn(call, club.id, player, amount, Intelligence::NoteGift);
}

// His own money comes back to him first, then that of whoever has paid in most.
void GiveFromPaidIn(Call& call, int64_t club, int64_t player, int64_t amount,
                    void (*note)(Call&, int64_t giver, int64_t taker, int64_t worth)) {
    if (amount < 1) return;
    struct Part {
        int64_t from, money;
    };
    // Gathered before any update, because the query sorts by the same sums that the updates
    // change.
    std::vector<Part> parts;
    // To pay A 500 when A has paid in 200, B 900 and C 100, it takes 200 from A and 300 from B,
    // and C is not touched. If the rows run out first, the rest came from the club's earnings and
    // has no giver.
    for (auto row =
             call.db.Find("SELECT player, money FROM club_paid_in WHERE club = ? ORDER BY player = ? DESC, "
                          "money DESC",
                          club, player);
         row && amount > 0; row.Next()) {
        parts.push_back({row.Number(0), std::min(amount, row.Number(1))});
        amount -= parts.back().money;
    }
    for (auto& part : parts) {
        call.db.Run("UPDATE club_paid_in SET money = money - ? WHERE club = ? AND player = ?", part.money,
                    club, part.from);
        // Money that comes back to the player himself is reported too, with giver and taker the
        // same.
        note(call, part.from, player, part.money);
    }
    call.db.Run("DELETE FROM club_paid_in WHERE club = ? AND money < 1", club);
}

void AddClubMoneyRoutes(Routes& routes) {
    routes.Post<NMoneyReq, NClubsRes>("/api/club/deposit", Deposit);
    routes.Post<NMoneyReq, NClubsRes>("/api/club/pay", Pay, Routes::Access::Session, Transaction::Safe);
    routes.Post<NSalaryReq, NClubsRes>("/api/club/salaries", SetSalaries);
}

}  // namespace Server
