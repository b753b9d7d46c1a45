// Clubs as the phones see them: their rating, one's own, and the page of any other.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Money/Payments.h"
#include "server/Clubs/Clubs.h"
#include "server/Notes/Notes.h"
#include "server/War/War.h"

namespace Server {
namespace {

// Turns the rows of clubs into what phones are shown, and holds the lookups and checks that the
// other club code leans on. FindClub reads a club into a Club, Summary makes the public part, and
// ShowClub adds the roster, perks and businesses, then more for members according to rank. List
// and Look answer the two reading routes. OwnClub is the usual gate for changes: it refuses
// whoever has no club or too low a rank. ChangeTreasury keeps the treasury within its bounds and
// in step with what members have paid in.
constexpr size_t MostInRating = 100;
constexpr int LinesOfLog = 100;
constexpr auto Ended = "Такого клуба нет — возможно, его распустили";

// A rank's name, and what is said to someone who needs that rank and has less.
struct RankInfo {
    const char *name, *refusal;  // to whoever stands below it
};
// The place in the table is the rank's number, 0 to 4, and phones get the names in this order.
// ClubRank::None is -1 and must never be used as an index here.
constexpr RankInfo ranks[] = {
    {"Новичок", ""},
    {"Участник", "Новичкам это ещё нельзя — попросите повысить вас"},
    {"Казначей", "Это могут казначей, вице-президент и президент"},
    {"Вице-президент", "Это могут вице-президент и президент"},
    {"Президент", "Это может только президент"},
};

// Reads columns by position, so it fits only queries that begin with CLUBS. A new column has to be
// added in both places under the same number.
std::vector<Club> FindClubs(Row row) {
    std::vector<Club> clubs;
    for (; row; row.Next()) {
        auto small = [&](int column) { return static_cast<int32_t>(row.Number(column)); };
        Club club;
        club.id = row.Number(0);
        club.name = row.Text(1);
        club.tag = row.Text(2);
        club.about = row.Text(3);
        club.color = row.Text(4);
        club.logo = small(5);
        club.joinMode = small(6);
        club.minLevel = small(7);
        club.region = small(8);
        club.created = row.Number(9);
        club.level = small(10);
        club.xp = row.Number(11);
        club.treasury = row.Number(12);
        // If the stored text does not read as five numbers, the salaries that a new Club starts
        // with remain.
        club.salaries = Engine::Json::Read<std::array<int64_t, 5>>(row.Text(13)).value_or(club.salaries);
        club.boost = row.Real(14);
        club.boostText = row.Text(15);
        club.boostUntil = row.Number(16);
        // Counted by the query at that moment, not stored, so there is no counter to keep right.
        club.members = small(17);
        clubs.push_back(std::move(club));
    }
    return clubs;
}

// A macro, so that FindClub can join its WHERE to the literal; the space at the end keeps the
// words apart.
#define CLUBS                                                                                              \
    "SELECT id, name, tag, about, color, logo, joinMode, minLevel, region, created, level, xp, treasury, " \
    "salaries, boost, boostText, boostUntil, (SELECT count(*) FROM club_members WHERE club = clubs.id) "   \
    "FROM clubs "

// Level 3 with 12 members and 850 experience gives 300 + 120 + 8 = 428: every full hundred of
// experience is a point, and the rest is dropped.
int64_t Rating(const Club& club) { return 100 * club.level + 10 * club.members + club.xp / 100; }

// What the list of all clubs tells of each
NClub Summary(const Club& club) {
    NClub shown;
    shown.id = std::to_string(club.id);
    shown.name = club.name;
    shown.tag = club.tag;
    shown.desc = club.about;
    shown.color = club.color;
    shown.logo = club.logo;
    shown.joinMode = club.joinMode;
    shown.minLevel = club.minLevel;
    shown.region = club.region;
    shown.rating = Rating(club);
    shown.level = club.level;
    shown.maxLevel = NClub::MaxLevel;
    shown.xp = club.xp;
    // The total at which this level began, not what has been gathered since; xp is a total as
    // well.
    shown.curXp = ClubXpOf(club.level);
    // At the highest level there is no next one, so this equals curXp, and the price below is 0.
    shown.nextXp = ClubXpOf(std::min(club.level + 1, NClub::MaxLevel));
    shown.treasury = club.treasury;
    shown.levelUpCost = ClubLevelPrice(club.level);
    shown.members = club.members;
    shown.maxMembers = ClubPlaces(club.level);
    return shown;
}

std::vector<NClubMember> Roster(Call& call, int64_t club) {
    std::vector<NClubMember> roster;
    // The highest rank must come first: ShowClub takes the first in the roster for the owner.
    for (auto row = call.db.Find("SELECT player, rank, contribution, deposited, earned FROM club_members "
                                 "WHERE club = ? ORDER BY rank DESC, contribution DESC, joined, player",
                                 club);
         row; row.Next()) {
        const NPlayer player = Card(call, row.Number(0));
        const auto rank = static_cast<int32_t>(row.Number(1));
        roster.push_back({.id = player.id,
                          .contribution = row.Number(2),
                          .netWorth = player.netWorth,
                          .earned = row.Number(4),
                          .deposited = row.Number(3),
                          .seen = player.lastSeen,
                          .nick = player.nick,
                          .title = ranks[rank].name,
                          .rank = rank,
                          .avatar = player.avatar,
                          .level = player.level,
                          .photo = player.photo,
                          .online = player.online});
    }
    return roster;
}

std::vector<NClubRequest> RequestsTo(Call& call, int64_t club) {
    std::vector<NClubRequest> requests;
    // Oldest first, so those who have waited longest head the list.
    for (auto row =
             call.db.Find("SELECT player, time, text FROM club_requests WHERE club = ? ORDER BY time", club);
         row; row.Next()) {
        const NPlayer player = Card(call, row.Number(0));
        requests.push_back({.id = player.id,
                            .time = row.Number(1),
                            .netWorth = player.netWorth,
                            .nick = player.nick,
                            .text = row.Text(2),
                            .avatar = player.avatar,
                            .photo = player.photo,
                            .level = player.level,
                            .online = player.online});
    }
    return requests;
}

std::vector<NClubLog> LogOf(Call& call, int64_t club) {
    std::vector<NClubLog> log;
    // The newest lines come first, and older ones beyond the limit are not shown.
    for (auto row =
             call.db.Find("SELECT time, kind, text FROM club_log WHERE club = ? ORDER BY id DESC LIMIT ?",
                          club, LinesOfLog);
         row; row.Next())
        log.push_back({row.Number(0), row.Text(1), row.Text(2)});
    return log;
}

NClubPerks PerksOf(Call& call, const Club& club) {
    // At level 5 the level alone gives xp 4, sto 3, taxi 1, job 0 and one slot. PerksOfLevel
    // leaves war alone.
    NClubPerks perks = PerksOfLevel(club.level);
    const NClubPerks more = PerksOfBusinesses(call, club.id);
    // Each perk that businesses can raise must be in this list, or their share of it is lost.
    for (auto field : {&NClubPerks::xp, &NClubPerks::sto, &NClubPerks::taxi, &NClubPerks::slots,
                       &NClubPerks::job, &NClubPerks::war})
        perks.*field += more.*field;
    perks.war += WarBonus(call, club.id);
    return perks;
}

// Needs myRank to be set already, since it decides how much is shown.
void ShowToMember(Call& call, const Club& club, NClub& shown) {
    shown.salaries.assign(club.salaries.begin(), club.salaries.end());
    shown.log = LogOf(call, club.id);
    FillTasks(call, club, shown);
    // Requests go only to those who may decide on them, the same rank that Decide asks for.
    if (shown.myRank < ClubRank::Vice) return;
    shown.requests = RequestsTo(call, club.id);
    shown.requestCount = static_cast<int32_t>(shown.requests.size());
}

// Routes --------------------------------------------------------------------------------------------------

void List(Call& call, NClubsRes& reply) {
    auto clubs = FindClubs(call.db.Find(CLUBS));
    // All clubs are rated before the list is cut, and those with equal ratings keep the order in
    // which the database gave them.
    std::ranges::stable_sort(clubs, std::greater(), Rating);
    if (clubs.size() > MostInRating) clubs.resize(MostInRating);
    for (auto& club : clubs) reply.clubs.push_back(Summary(club));
    for (auto row = call.db.Find("SELECT club FROM club_requests WHERE player = ?", call.me); row; row.Next())
        reply.myRequests.push_back(row.Text(0));
    // One's own club is sent in full, whether or not it made the list.
    if (const int64_t own = ClubOf(call, call.me)) ShowClub(call, FindClub(call, own), reply);
}

// That a club has ended is an answer too: its members' phones take the perks back.
void Look(Call& call, NClubsRes& reply) {
    const int64_t id = Engine::Strings::ToInt(call.arg).value_or(0);
    // Asked first because FindClub would throw, while here the end of a club has to arrive as a
    // normal reply.
    if (call.db.Find("SELECT 1 FROM clubs WHERE id = ?", id))
        ShowClub(call, FindClub(call, id), reply);
    else
        reply.error = Ended;
}

}  // namespace

// Gives a copy that does not follow later updates; whoever changes the club and then shows it must
// call this again.
Club FindClub(Call& call, int64_t id) {
    auto found = FindClubs(call.db.Find(CLUBS "WHERE id = ?", id));
    if (found.empty()) throw Refuse(Ended);
    return found[0];
}
#undef CLUBS

int64_t ClubOf(Call& call, int64_t player) {
    // 0 stands for no club, and callers test it as false.
    return call.db.Find("SELECT club FROM club_members WHERE player = ?", player).Number(0);
}

int32_t RankOf(Call& call, int64_t player) {
    auto row = call.db.Find("SELECT rank FROM club_members WHERE player = ?", player);
    // A missing row has to differ from rank 0, which is a newcomer's, so it becomes None, below
    // all ranks.
    return row ? static_cast<int32_t>(row.Number(0)) : ClubRank::None;
}

// For ranks 0 to 4 only; None has no name.
std::string ClubRankName(int32_t rank) { return ranks[rank].name; }

Club OwnClub(Call& call, int32_t leastRank) {
    const int64_t id = ClubOf(call, call.me);
    if (!id) throw Refuse("Вы не состоите в клубе");
    // The refusal belongs to the rank that is needed, not to the one the player has.
    if (RankOf(call, call.me) < leastRank) throw Refuse(ranks[leastRank].refusal);
    return FindClub(call, id);
}

// `what` begins the sentence of the refusal, which goes on with the level.
void NeedLevel(Call& call, int32_t level, const std::string& what) {
    if (Card(call, call.me).level < level)
        throw Refuse(what + " с " + std::to_string(level) +
                     " уровня. Если он у вас уже есть, попробуйте через минуту");
}

void NeedMember(Call& call, int64_t club, int64_t player) {
    // A player without a club is refused too, as his 0 matches no club's id.
    if (ClubOf(call, player) != club) throw Refuse("Этого игрока нет в клубе");
}

void ChangeTreasury(Call& call, int64_t club, int64_t by) {
    // Read here and not taken from the caller, whose Club may be older than the last change.
    const int64_t treasury = FindClub(call, club).treasury;
    // `by` is negative when money goes out. With 1000 in the treasury, -1000 passes and -1001 does
    // not.
    if (by < -treasury) throw Refuse("В общаке не хватает денег");
    // Compared by subtraction, so that a huge amount cannot overflow the sum before it is refused.
    if (by > MostMoney - treasury) throw Refuse("Общак полон");
    call.db.Run("UPDATE clubs SET treasury = treasury + ? WHERE id = ?", by, club);
    // What the club has spent came from everybody, once its own earnings were gone.
    const int64_t left = treasury + by,
                  paidIn = call.db.Find("SELECT ifnull(sum(money), 0) FROM club_paid_in WHERE club = ?", club)
                               .Number(0);
    // With 1000 in the treasury, of which A paid in 600 and B 200, spending 150 leaves 850 and
    // touches neither. Spending 600 leaves 400 against 800, so both are halved, to 300 and 100.
    // The 1.0 makes the division a fractional one; whole numbers would give 0 and wipe out every
    // sum. The cast then drops the fractions.
    if (paidIn > left)
        call.db.Run(
            "UPDATE club_paid_in SET money = CAST(money * (?1 * 1.0 / ?2) AS INTEGER) WHERE club = ?3", left,
            paidIn, club);
}

void NeedSameCost(int64_t cost, int64_t read) {
    // A cost of 0 or less means that the phone named no price, and then nothing is compared.
    if (read > 0 && read != cost) throw Refuse(Game::SumChanged);
}

void LogOfClub(Call& call, int64_t club, const std::string& kind, const std::string& text) {
    call.db.Run("INSERT INTO club_log(club, time, kind, text) VALUES(?, ?, ?, ?)", club, call.now, kind,
                text);
}

// Under the chats: that is the app whose notes every phone shows, unless its player wants none.
void NoteOfClub(Call& call, int64_t player, const std::string& title, const std::string& text) {
    NoteFor(call, player, AppId::Chat, title, text);
}

void NoteToRanks(Call& call, int64_t club, int32_t leastRank, const std::string& title,
                 const std::string& text) {
    // Newcomer reaches every member, Vice only the vice-presidents and the president.
    for (auto row =
             call.db.Find("SELECT player FROM club_members WHERE club = ? AND rank >= ?", club, leastRank);
         row; row.Next())
        NoteOfClub(call, row.Number(0), title, text);
}

void ShowClub(Call& call, const Club& club, NClubsRes& reply) {
    auto shown = std::make_shared<NClub>(Summary(club));
    // For other people's clubs myRank keeps its initial value, and the test against None below
    // tells members from visitors by it.
    if (ClubOf(call, call.me) == club.id) shown->myRank = RankOf(call, call.me);
    for (auto& rank : ranks) shown->ranks.emplace_back(rank.name);
    shown->roster = Roster(call, club.id);
    // Works because Roster sorts by rank, so the president stands first.
    if (!shown->roster.empty()) shown->owner = shown->roster[0].id;
    shown->boost = static_cast<float>(club.boost);
    shown->boostText = club.boostText;
    shown->boostUntil = club.boostUntil;
    shown->perks = PerksOf(call, club);
    FillBusinesses(call, club, *shown);
    // Members get the log, the salaries and the tasks; everyone else only learns whether his own
    // request is waiting.
    if (shown->myRank != ClubRank::None)
        ShowToMember(call, club, *shown);
    else
        shown->myRequest = static_cast<bool>(
            call.db.Find("SELECT 1 FROM club_requests WHERE player = ? AND club = ?", call.me, club.id));
    reply.club = shown;
}

// The one entry point for all club routes; the other groups are added from here.
void AddClubRoutes(Routes& routes) {
    routes.Get<NClubsRes>("/api/clubs", List);
    routes.Get<NClubsRes>("/api/clubs/{}", Look);
    AddClubMemberRoutes(routes);
    AddClubProfileRoutes(routes);
    AddClubMoneyRoutes(routes);
    AddClubBusinessRoutes(routes);
    AddClubTaskRoutes(routes);
}

}  // namespace Server
