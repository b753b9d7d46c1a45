/*
 * Builds what the server tells of a player out of his account row. Card is the view that others
 * get too; FillOwn puts it into the reply to the player himself, together with his ban, freeze,
 * summons and sims. A ban is looked at first and cuts that reply short. The small checks beside
 * them refuse unknown accounts and banned phones, or stand in for a deleted player.
 */
#include <algorithm>

#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Game/Player/Frames.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "server/Players/Players.h"

namespace Server {

// How chats show a member of the staff: as a moderator, an administrator, the chief one, or the owner
static int32_t LookOfRank(int32_t rank) {
    // One look for each rank from 0 to 7; ranks outside are pulled to the nearest end, so 9 is
    // shown as 7, with look 4.
    constexpr int32_t looks[] = {0, 1, 2, 2, 2, 2, 3, 4};
    return looks[std::clamp(rank, 0, 7)];
}

// Refuses an unknown account. Where the player may have been deleted meanwhile, CardOrGone and
// NickIfAny do without him.
NPlayer Card(Call& call, int64_t account) {
    auto row = call.db.Find(
        "SELECT first, last, middle, region, avatar, photo, role, seen, level, netWorth, carsCount, "
        "bankruptUntil, bizForm, bizName, vipUntil, deals, ratingSum, ratingCount, bp, mc, "
        "post, postKey, rank, deputy, nickColor, prefix, prefixColor, frame FROM accounts WHERE id = ?",
        account);
    if (!row) throw Refuse("Игрок не найден");
    // Columns go by their place in the SELECT above: a new one belongs at its end, or the numbers
    // below shift. This narrows to 32 bits, so money and times are read with row.Number instead.
    auto number = [&](int column) { return static_cast<int32_t>(row.Number(column)); };
    NPlayer card;
    card.id = account;
    card.nick = Engine::Strings::Trim(row.Text(0) + " " + row.Text(1));
    card.name = Engine::Strings::Trim(row.Text(1) + " " + row.Text(0) + " " + row.Text(2));
    // Decided by first and last name only: a middle name alone is replaced as well.
    if (card.nick.empty())
        card.nick = card.name = "Игрок " + std::to_string(account);  // none that others may see
    // What a phone says may be none, and prices here are asked for by it.
    card.region = std::clamp(number(3), 0, static_cast<int32_t>(Data::Regions().size()) - 1);
    card.avatar = number(4);
    card.photo = number(5);
    card.role = number(6);
    card.lastSeen = row.Number(7);
    card.level = number(8);
    card.netWorth = row.Number(9);
    card.carsCount = row.Number(10);
    card.bankruptUntil = row.Number(11);
    card.bizForm = number(12);
    card.bizName = row.Text(13);
    card.vipUntil = row.Number(14);
    // Only an ordinary player is raised, so staff keep role 2. The stored role isn't touched, and
    // the raise ends by itself when vipUntil is reached.
    if (card.role == 0 && card.vipUntil > call.now) card.role = 1;
    card.deals = row.Number(15);
    card.ratingCount = number(17);
    // The average of the ratings: a sum of 14 over 3 gives about 4.67. Without ratings the field
    // keeps its default and nothing is divided by zero.
    if (card.ratingCount > 0) card.sellerRating = float(row.Number(16)) / float(card.ratingCount);
    card.bp = number(18);
    card.mc = number(19);
    card.gsN = row.Text(20);
    card.gsK = row.Text(21);
    card.sl = number(22);
    card.sr = LookOfRank(card.sl);
    card.zg = row.Number(23) != 0;
    card.nc = row.Text(24);
    card.px = row.Text(25);
    card.pc = row.Text(26);
    card.fr = row.Text(27);
    // Only the card loses the frame. The account keeps it, so it shows again once the status is
    // renewed.
    if (card.fr == Frames::Vip.id && card.vipUntil <= call.now) card.fr.clear();  // it goes with the status
    card.online = call.server.Online(account);
    if (auto club = call.db.Find(
            "SELECT club, tag FROM club_members JOIN clubs ON clubs.id = club WHERE player = ?", account)) {
        card.clubId = club.Text(0);
        card.clubTag = club.Text(1);
    }
    return card;
}

void NeedPlayer(Call& call, int64_t account) {
    if (!call.db.Find("SELECT 1 FROM accounts WHERE id = ?", account)) throw Refuse("Игрок не найден");
}

NPlayer CardOrGone(Call& call, int64_t account) {
    if (call.db.Find("SELECT 1 FROM accounts WHERE id = ?", account)) return Card(call, account);
    NPlayer gone;
    gone.nick = "Удалённый игрок";
    return gone;
}

std::string NickIfAny(Call& call, int64_t account) {
    return call.db.Find("SELECT 1 FROM accounts WHERE id = ?", account) ? Card(call, account).nick : "";
}

// Goes by the stored role, not by rank, and not by the role on a card, which VIP status can
// change.
bool IsStaff(Call& call, int64_t account) {
    return call.db.Find("SELECT role FROM accounts WHERE id = ?", account).Number(0) == 2;
}

// One listed id of the two is enough to refuse. An empty one is skipped, as it tells no phone from
// another.
void NeedAllowedPhone(Call& call, const std::string& hw, const std::string& drm) {
    if (std::max(hw.size(), drm.size()) > 64) throw Refuse("Не удалось определить устройство");
    for (auto& id : {hw, drm})
        if (!id.empty() && call.db.Find("SELECT 1 FROM banned_devices WHERE device = ?", id))
            throw Refuse(NMeRes::PhoneBanned);
}

namespace {

bool Banned(Call& call, const Row& row, NMeRes& reply) {
    int64_t until = row.Number(0);  // 0 = for ever; below it he is free, since when
    // At time 1000 an end of 1000 or -5 means free, while 1001 or 0 means banned.
    if (until < 0 || (until > 0 && until <= call.now)) return false;
    reply.ok = false;
    reply.banned = true;
    reply.banUntil = until;
    reply.banReason = row.Text(1);
    reply.error = NMeRes::Banned + reply.banReason;
    return true;
}

}  // namespace

// A ceiling that depends on time played, not the player's own level: one below the loan level
// until the proven hours are reached, and no restriction from then on. Both sides of the
// comparison are in seconds.
int32_t ConfirmedLevel(Call& call, int64_t account) {
    constexpr int64_t proven = Game::ProvenHours * 3600;
    const auto row = call.db.Find("SELECT played FROM accounts WHERE id = ?", account);
    return row.Number(0) < proven ? Game::LoanLevel - 1 : Data::MaxLevel;
}

void FillOwn(Call& call, int64_t account, NMeRes& reply) {
    reply.now = call.now;
    reply.receipts = true;
    auto row = call.db.Find(
        "SELECT bannedUntil, banReason, frozen, frozenWhy, summonedBy, summonWhy FROM accounts WHERE id = ?",
        account);
    if (!row) throw Refuse("Игрок не найден");
    // A ban is an answer, not an exception: the reply carries the time, the end and the reason but
    // no player. Callers must look at reply.banned before they go on, as Login does before it
    // moves the account to the phone.
    if (Banned(call, row, reply)) return;
    reply.lvOk = ConfirmedLevel(call, account);
    reply.frozen = row.Number(2) != 0;
    reply.frozenWhy = row.Text(3);
    reply.summonedBy = row.Number(4);
    reply.summonWhy = row.Text(5);
    // Empty when the account that summoned him no longer exists, so the reply still goes out.
    reply.summonNick = NickIfAny(call, reply.summonedBy);
    reply.world = call.server.Setting("world");
    reply.player = std::make_shared<NPlayer>(Card(call, account));
    reply.sims = SimsOf(call, account);
}

}  // namespace Server
