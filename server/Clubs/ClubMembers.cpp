// Who is in a club: joining, requests, ranks, leaving, and the end of a club.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Treasury.h"
#include "server/Chat/Chat.h"
#include "server/Clubs/Clubs.h"
#include "server/Money/Activity.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

// Carries a player's whole way through a club: asking, entering, rising or falling in rank,
// leaving, and the end of the club itself. Every way in goes through EnterClub, at once in an open
// club or after Decide accepts a request. A single member goes out through TakeOut, while EndClub
// shares out the treasury and clears everything in one go. The helpers that write rows mostly
// check nothing, so the routes must settle rank, place and membership before they call them. A
// Club is a copy read at one moment, so replies read it again after a change.
constexpr int MostRequests = 10;  // of a player at a time
constexpr int MostPosts = 3;      // that one member is given in a minute: he hears of each
constexpr int32_t MostIdleDays = 365;
constexpr int64_t Day = 24 * 3600;
// In seconds, 2,592,000. Successor measures both absence and the rest of a ban with it.
constexpr int64_t LongAway = 30 * Day;

// The key of the club's chat, such as "club:12". Joining, leaving and erasing must all use this
// same text, or members would stay in a chat that has lost its club.
std::string ChannelOf(const Club& club) { return "club:" + std::to_string(club.id); }
std::string Called(const Club& club) { return "«" + club.name + "» [" + club.tag + "]"; }

// An argument that is no number becomes id 0, and FindClub refuses if no club has that id.
Club AskedFor(Call& call) { return FindClub(call, Engine::Strings::ToInt(call.arg).value_or(0)); }

// Reads the club afresh, so that the reply shows what the caller has just changed.
void ShowOwn(Call& call, NClubsRes& reply) { ShowClub(call, OwnClub(call), reply); }

// Coming ------------------------------------------------------------------------------------------------

void NeedPlace(const Club& club) {
    // A club of level 3 has 10 + 2 * 2 = 14 places: with 13 members it takes one more, with 14 it
    // is full.
    if (club.members >= ClubPlaces(club.level)) throw Refuse("В клубе нет свободных мест");
}

// Stands before both open entry and requests, so a full club takes no requests either.
void NeedWelcome(Call& call, const Club& club) {
    if (ClubOf(call, call.me)) throw Refuse("Вы уже состоите в клубе");
    if (club.joinMode == JoinMode::Closed) throw Refuse("Клуб сейчас никого не принимает");
    NeedLevel(call, club.minLevel, "Клуб принимает");
    NeedPlace(club);
}

void AskToJoin(Call& call, const Club& club, const std::string& text) {
    // Requests to this same club are left out of the count, so a player with ten standing requests
    // may still rewrite one of them.
    const int64_t others =
        call.db.Find("SELECT count(*) FROM club_requests WHERE player = ? AND club != ?", call.me, club.id)
            .Number(0);
    if (others >= MostRequests) throw Refuse("Заявок уже слишком много — отмените одну из них");
    // Must be read before the row is written: afterwards there is always a request, and the
    // leaders would never hear of a new one.
    const bool isNew =
        !call.db.Find("SELECT 1 FROM club_requests WHERE player = ? AND club = ?", call.me, club.id);
    // A repeated request carries the new time, and as leaders see requests by time, it moves
    // behind those that came before.
    call.db.Run("INSERT OR REPLACE INTO club_requests(player, club, time, text) VALUES(?, ?, ?, ?)", call.me,
                club.id, call.now,
                Staff::Spoken(call, Engine::Strings::Cut(OneLine(text), NClubReq::LongestText)));
    // However often he takes it back and asks again, the leaders hear of it once an hour.
    const auto name = "request to club " + std::to_string(club.id) + " of " + std::to_string(call.me);
    // isNew is tested first, so rewriting a standing request does not use up the hour's one note.
    if (isNew && call.server.limits.Take(name, 1, 3600, static_cast<double>(call.now)))
        NoteToRanks(call, club.id, ClubRank::Vice, "Заявка в клуб", Card(call, call.me).nick);
}

void Join(Call& call, const NClubReq& request, NClubsRes& reply) {
    call.Limit("club join", 10, 60);
    const Club club = AskedFor(call);
    NeedWelcome(call, club);
    if (club.joinMode == JoinMode::Open)
        EnterClub(call, club, call.me, ClubRank::Newcomer);
    else
        AskToJoin(call, club, request.text);
    // Read again, because EnterClub has added a member since the club was first read.
    ShowClub(call, AskedFor(call), reply);
}

// With no request to delete, nothing changes and the club's page is still the answer.
void Cancel(Call& call, const NEmpty&, NClubsRes& reply) {
    const Club club = AskedFor(call);
    call.db.Run("DELETE FROM club_requests WHERE player = ? AND club = ?", call.me, club.id);
    ShowClub(call, club, reply);
}

// A standing request means that its player is in no club: NeedWelcome refuses members, and
// EnterClub deletes all requests of whoever gets in. That is why membership is not checked again
// here.
void Decide(Call& call, const NClubReq& request, NClubsRes& reply) {
    const Club club = OwnClub(call, ClubRank::Vice);
    // Only accepting needs a place, so a full club can still turn requests down.
    if (request.accept) NeedPlace(club);
    // The delete is also the test. If another leader was quicker, or the player took the request
    // back, no row goes and the call is refused, so nobody is brought in without having asked.
    if (!call.db.Run("DELETE FROM club_requests WHERE player = ? AND club = ?", request.player, club.id))
        throw Refuse("Заявку уже рассмотрели или отменили");
    if (request.accept) {
        EnterClub(call, club, request.player, ClubRank::Newcomer);
        call.Push(request.player, NEvt{.type = "club"});  // his phone takes the perks and the club's chat
    }
    NoteOfClub(call, request.player, request.accept ? "Вы приняты в клуб" : "Заявка в клуб отклонена",
               Called(club));
    ShowOwn(call, reply);
}

// Going -------------------------------------------------------------------------------------------------

void TakeOut(Call& call, const Club& club, int64_t player) {
    // The player alone is enough to find the row, since he is in one club at most. No share of the
    // treasury is paid to someone who goes this way.
    call.db.Run("DELETE FROM club_members WHERE player = ?", player);
    Chat::Leave(call, ChannelOf(club), player);
    call.Push(player, NEvt{.type = "club"});  // his phone gives up the perks and the club's chat
    LogOfClub(call, club.id, "member", Card(call, player).nick + " больше не в клубе");
}

// For those who are put out by others. It does not compare ranks: ChangeRank and RemoveIdle make
// sure beforehand that the player stands below the caller.
void Remove(Call& call, const Club& club, int64_t player) {
    TakeOut(call, club, player);
    NoteActivity(call, player, "club", 0, "Исключён из клуба " + club.name);
    NoteOfClub(call, player, "Вы больше не в клубе", "Вас исключили из клуба " + Called(club));
}

// What one member gets from the treasury when the club ends; money stays 0 until the sum has been
// divided.
struct Share {
    int64_t player = 0, money = 0;
};
// Divides the treasury by what each member has paid in less what he was paid, which may be below
// zero. The two lists run in parallel, so the amount at place i belongs to the player at place i,
// and neither may be sorted or filtered on its own.
std::vector<Share> ShareOut(Call& call, const Club& club) {
    std::vector<Share> shares;
    std::vector<int64_t> paidIn;
    for (auto row = call.db.Find("SELECT player, deposited - earned FROM club_members WHERE club = ? "
                                 "ORDER BY rank DESC, joined, player",
                                 club.id);
         row; row.Next()) {
        shares.push_back({row.Number(0)});
        paidIn.push_back(row.Number(1));
    }
    const auto money = Game::ShareOut(club.treasury, paidIn);
    for (size_t i = 0; i < shares.size(); i++) shares[i].money = money[i];
    return shares;
}

void Leave(Call& call, const NEmpty&, NClubsRes&) {
    // Called only for its refusal: LeaveClub would silently do nothing for a player without a
    // club. The reply stays empty, as there is no club of his left to show.
    OwnClub(call);
    NeedMayLeaveClub(call);
    LeaveClub(call, call.me);
}

void Dissolve(Call& call, const NEmpty&, NClubsRes&) { EndClub(call, OwnClub(call, ClubRank::President)); }

// Who is away for longer than so many days
void RemoveIdle(Call& call, const NClubInactiveReq& request, NClubsRes& reply) {
    const Club club = OwnClub(call, ClubRank::Vice);
    if (request.days < 1 || request.days > MostIdleDays) throw Refuse("Неверный срок");
    // Gathered first and removed afterwards, because Remove deletes from the very table that this
    // query reads.
    std::vector<int64_t> idle;
    // With days = 7, a member must have been seen at least 604,801 seconds ago, so exactly seven
    // days is not yet enough. A seen of 0 is passed over. The caller's own rank is not below
    // itself, so he cannot remove himself, and whoever is online now stays however old his seen
    // is.
    for (auto row =
             call.db.Find("SELECT id FROM club_members JOIN accounts ON id = player WHERE club = ? AND "
                          "club_members.rank < ? AND seen BETWEEN 1 AND ?",
                          club.id, RankOf(call, call.me), call.now - request.days * Day - 1);
         row; row.Next())
        if (!call.server.Online(row.Number(0))) idle.push_back(row.Number(0));
    for (int64_t player : idle) Remove(call, club, player);
    reply.removed = static_cast<int32_t>(idle.size());
    ShowOwn(call, reply);
}

// Ranks -------------------------------------------------------------------------------------------------

void SetRank(Call& call, int64_t player, int32_t rank) {
    // Writes whatever it is given; the caller checks the range and sees to it that the club has
    // one president.
    call.db.Run("UPDATE club_members SET rank = ? WHERE player = ?", rank, player);
}

// The former president must have been lowered or taken out already, as ChangeRank and LeaveClub
// do, or the club would have two.
void HandOver(Call& call, const Club& club, int64_t player) {
    SetRank(call, player, ClubRank::President);
    LogOfClub(call, club.id, "member", Card(call, player).nick + " — новый президент клуба");
    NoteOfClub(call, player, "Вы — президент клуба", Called(club));
}

// The highest rank among those who still play: who has been away for long follows only if all have, and last of all
// who is banned for longer than that.
int64_t Successor(Call& call, int64_t club) {
    // Conditions sort as 0 before 1, so a bannedUntil of 0 goes to the end with the long bans.
    // Next, a newcomer seen yesterday comes before a vice-president unseen for 40 days. Among
    // equals the longest member wins. Somebody must be left in the club, which LeaveClub ensures
    // by ending a club of one.
    return call.db
        .Find(
            "SELECT player FROM club_members m JOIN accounts ON id = player WHERE club = ? "
            "ORDER BY bannedUntil = 0 OR bannedUntil > ?, seen > ? DESC, m.rank DESC, joined, player",
            club, call.now + LongAway, call.now - LongAway)
        .Number(0);
}

// −1 takes the member out, 4 makes him president in place of the one who asks.
void ChangeRank(Call& call, const NClubReq& request, NClubsRes& reply) {
    const Club club = OwnClub(call, ClubRank::Vice);
    NeedMember(call, club.id, request.player);
    const int32_t mine = RankOf(call, call.me), rank = request.rank;
    // This also stops anyone from changing his own rank, since it equals his own. A president can
    // step down only by naming another or leaving.
    if (RankOf(call, request.player) >= mine) throw Refuse("Должность этого участника не ниже вашей");
    if (rank < ClubRank::None || rank > ClubRank::President) throw Refuse("Такой должности нет");
    // A vice-president (3) may give ranks up to treasurer (2). The president alone may give his
    // own rank, which hands the club over.
    if (rank >= mine && mine != ClubRank::President)
        throw Refuse("Назначать можно только на должности ниже вашей");
    if (rank >= ClubRank::Treasurer) Staff::NeedUnfrozen(call);  // he may pay out the treasury
    // Counted under the member who is moved, and being put out counts like any other change.
    call.Limit("club rank of " + std::to_string(request.player), MostPosts, 60);
    if (rank == ClubRank::None) {
        Remove(call, club, request.player);
    } else if (rank == ClubRank::President) {
        // Steps down first, so that there are never two presidents; he stays on as vice-president.
        SetRank(call, call.me, ClubRank::Vice);
        HandOver(call, club, request.player);
    } else {
        SetRank(call, request.player, rank);
        const std::string name = ClubRankName(rank);
        LogOfClub(call, club.id, "member", Card(call, request.player).nick + ": " + name);
        NoteOfClub(call, request.player, "Новая должность в клубе", name + " · " + Called(club));
    }
    ShowOwn(call, reply);
}

}  // namespace

// Without byStaff the members ended the club themselves; with it the staff did, and a text that is
// not empty is added to the notes as the reason.
void EndClub(Call& call, const Club& club, const std::optional<std::string>& byStaff) {
    const auto why = byStaff && !byStaff->empty() ? " · " + *byStaff : "";
    // The shares are worked out from club_members before anything is deleted.
    for (auto& [player, money] : ShareOut(call, club)) {
        const auto title = "Роспуск клуба [" + club.tag + "]";
        // A member whose share is 0 gets no payment, but his phone is still told that the club is
        // gone.
        if (money > 0) {
            NotePayout(call, club, player, money, title);
            Deliver(call, player, "money", title, money);
        }
        call.Push(player, NEvt{.type = "club"});
        // Whoever ends his own club needs no note about it. When the staff end it, everybody gets
        // one.
        if (player != call.me || byStaff)
            NoteOfClub(call, player, byStaff ? "Клуб удалён администрацией" : "Клуб распущен",
                       Called(club) + why + (money > 0 ? " · ваша доля общака " + Fmt::Rub(money) : ""));
    }
    Chat::EraseAll(call, ChannelOf(club));
    call.db.Run("DELETE FROM members WHERE channel = ?", ChannelOf(club));
    // The treasury was not lowered for each payout: it goes with this row, which must therefore
    // come after all the shares.
    call.db.Run("DELETE FROM clubs WHERE id = ?", club.id);
}

// Checks neither places nor level nor whether the player is in a club already; Join, Decide and
// Found do so before.
void EnterClub(Call& call, const Club& club, int64_t player, int32_t rank) {
    // Requests to all clubs go, so that no other club can accept him later.
    call.db.Run("DELETE FROM club_requests WHERE player = ?", player);
    call.db.Run("INSERT INTO club_members(player, club, rank, joined) VALUES(?, ?, ?, ?)", player, club.id,
                rank, call.now);
    Chat::Join(call, ChannelOf(club), player);
    const auto nick = Card(call, player).nick;
    // Only founding brings a player in as president; a later one gets there through HandOver.
    const bool founds = rank == ClubRank::President;
    LogOfClub(call, club.id, "member", founds ? "Клуб основан · " + nick : nick + " теперь в клубе");
    NoteActivity(call, player, "club", 0, (founds ? "Основал клуб " : "Вступил в клуб ") + club.name);
}

// The next president pays out the treasury to whom he likes.
void NeedMayLeaveClub(Call& call) {
    // A president who is alone has no successor, so leaving is not held up for him here.
    const int64_t club = ClubOf(call, call.me);
    const bool presides = club && RankOf(call, call.me) == ClubRank::President;
    if (presides && FindClub(call, club).members > 1) Staff::NeedUnfrozen(call);
}

void LeaveClub(Call& call, int64_t player) {
    const int64_t id = ClubOf(call, player);
    // A player without a club is no error here, so callers need not ask first.
    if (!id) return;
    const Club club = FindClub(call, id);
    NoteActivity(call, player, "club", 0, "Больше не в клубе " + club.name);
    // The last member takes the club with him, and EndClub pays him the treasury.
    if (club.members == 1) return EndClub(call, club);
    // Has to be read before TakeOut, since RankOf finds no row afterwards and no successor would
    // be named.
    const bool presided = RankOf(call, player) == ClubRank::President;
    TakeOut(call, club, player);
    // Chosen only after TakeOut, so that the one who leaves cannot follow himself.
    if (presided) HandOver(call, club, Successor(call, id));
}

void AddClubMemberRoutes(Routes& routes) {
    using enum Routes::Access;
    // Paths with {} name the club through call.arg; the rest work on the caller's own club.
    routes.Post<NClubReq, NClubsRes>("/api/clubs/{}/join", Join);
    routes.Post<NEmpty, NClubsRes>("/api/clubs/{}/cancel", Cancel);
    routes.Post<NClubReq, NClubsRes>("/api/club/request", Decide);
    routes.Post<NClubReq, NClubsRes>("/api/clubs/rank", ChangeRank);
    routes.Post<NClubInactiveReq, NClubsRes>("/api/club/inactive", RemoveIdle);
    // They may hand out the treasury.
    routes.Post<NEmpty, NClubsRes>("/api/clubs/leave", Leave, Session, Transaction::Safe);
    routes.Post<NEmpty, NClubsRes>("/api/clubs/dissolve", Dissolve, Session, Transaction::Safe);
}

}  // namespace Server
