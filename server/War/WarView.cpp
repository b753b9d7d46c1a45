// Battles as the phones see them: the one that is announced, runs or has just ended, and those before it.
// What happens in a battle is written by whoever fights it.
#include <algorithm>

#include "Engine/Strings.h"
#include "server/Chat/Chat.h"
#include "server/War/War.h"

namespace Server {
namespace {

// Reads battles from the database and shapes them for the phones. Look fills one NWarView: the
// last battle with its best fighters and feed, the cities, the declared wars, the prizes, the
// boosts and the history. Read turns a row into a Battle for both LastBattle and History, and what
// players do in a battle starts from LastBattle as well. SideIn settles for whom a player counts,
// in the view and in the fight alike. TellOfWar works the other way and posts a card to the chats.
constexpr int LongestHistory = 30;
constexpr size_t BestFighters = 5;

#define WARS                                                                                              \
    "SELECT id, city, declared, start, ends, over, winner, scoreA, scoreB, moneyBurnt, carsBurnt, a, b, " \
    "lead, said "                                                                                         \
    "FROM wars "

// The numbers follow the order of the columns in WARS, so a new column belongs at the end of that
// list.
Battle Read(const Row& row) {
    Battle battle;
    battle.id = row.Number(0);
    battle.city = static_cast<int32_t>(row.Number(1));
    battle.declared = row.Number(2);
    battle.start = row.Number(3);
    battle.end = row.Number(4);
    battle.over = row.Number(5) != 0;
    battle.winner = static_cast<int32_t>(row.Number(6));
    // The clubs are kept as JSON, the scores in columns of their own. The scores must be set after
    // the JSON is read, or it would overwrite them. Text that cannot be read gives an empty side
    // instead of an error.
    battle.a = Engine::Json::Read<NWarSide>(row.Text(11)).value_or(NWarSide());
    battle.b = Engine::Json::Read<NWarSide>(row.Text(12)).value_or(NWarSide());
    battle.a.score = row.Number(7);
    battle.b.score = row.Number(8);
    battle.moneyBurnt = row.Number(9);
    battle.carsBurnt = row.Number(10);
    battle.lead = static_cast<int32_t>(row.Number(13));
    battle.said = static_cast<int32_t>(row.Number(14));
    return battle;
}

// A battle counts as running until it is settled, not until its end, so it may show as running for
// a moment longer. The result is then shown until War::ResultShown seconds after the end.
int32_t PhaseOf(const Battle& battle, int64_t now) {
    if (now < battle.start) return NWarView::Announced;
    if (!battle.over) return NWarView::Running;
    return now < battle.end + War::ResultShown ? NWarView::Over : NWarView::Quiet;
}

std::vector<NWarTop> Best(Call& call, int64_t war, int32_t side) {
    std::vector<NWarTop> best;
    // Equal points are ordered by the player's number, so the list does not change from one
    // request to the next. Score leaves a row even for 0 points, and those are kept out here.
    for (auto row =
             call.db.Find("SELECT player, pts FROM war_fighters WHERE war = ? AND side = ? AND pts > 0 "
                          "ORDER BY pts DESC, player LIMIT ?",
                          war, side, BestFighters);
         row; row.Next()) {
        // war_fighters has no reference to the accounts, so a row can outlive its player, and
        // CardOrGone covers that case.
        const auto card = CardOrGone(call, row.Number(0));
        best.push_back({row.Number(0), row.Number(1), card.nick, card.avatar, card.photo});
    }
    return best;
}

std::vector<NWarFeed> FeedOf(Call& call, int64_t war) {
    std::vector<NWarFeed> feed;
    for (auto row =
             call.db.Find("SELECT time, player, pts, nick, text, side, kind FROM war_feed WHERE war = ? "
                          "ORDER BY id DESC LIMIT ?",
                          war, NWarView::LongestFeed);
         row; row.Next())
        feed.push_back({row.Number(0), row.Number(1), row.Number(2), row.Text(3), row.Text(4),
                        static_cast<int32_t>(row.Number(5)), static_cast<int32_t>(row.Number(6))});
    // The query takes the newest lines first, so that the limit cuts off the oldest. Turned round,
    // they read in the order in which they were written.
    std::ranges::reverse(feed);
    return feed;
}

std::vector<NWarResult> History(Call& call) {
    std::vector<NWarResult> history;
    for (auto row = call.db.Find(WARS "WHERE over = 1 ORDER BY id DESC LIMIT ?", LongestHistory); row;
         row.Next()) {
        const auto battle = Read(row);
        // Any value but 1 and 2 is a draw: the pointer stays null, and both the winner's club and
        // name are sent empty.
        const auto* winner = battle.winner == 1 ? &battle.a : battle.winner == 2 ? &battle.b : nullptr;
        history.push_back({.id = battle.id,
                           .time = battle.end,
                           .scoreA = battle.a.score,
                           .scoreB = battle.b.score,
                           .city = battle.city,
                           .a = battle.a.club,
                           .b = battle.b.club,
                           .aName = battle.a.name,
                           .bName = battle.b.name,
                           .winner = winner ? winner->club : "",
                           .winnerName = winner ? winner->name : "",
                           .aTag = battle.a.tag,
                           .bTag = battle.b.tag,
                           .aColor = battle.a.color,
                           .bColor = battle.b.color,
                           .aLogo = battle.a.logo,
                           .bLogo = battle.b.logo,
                           .aDef = battle.a.defender,
                           .bDef = battle.b.defender});
    }
    return history;
}

void FillPrizes(NWarView& view) {
    // The lists run side by side with the city's number as the index. Each city has to add one
    // entry to each of them, or all later cities would shift.
    for (int32_t city = 0; city < War::Cities; city++) {
        const auto& tier = War::TierOf(city);
        view.cityTier.emplace_back(tier.name);
        view.cityBonus.push_back(tier.bonus);
        view.cityClubPrize.push_back(tier.clubPrize);
        view.cityClubXp.push_back(tier.clubXp);
        view.cityEach.push_back(tier.each);
        view.cityPop.push_back(War::PopOf(city));
        view.cityTasks.push_back(War::TasksOf(city));
        view.cityReward.push_back(BestReward(city));
    }
}

void Look(Call& call, NWarView& view) {
    view.now = call.now;
    view.next = War::NextWindow(call.now);
    view.nextWhy = WhyNoBattle(call);
    view.bonus = WarBonus(call, ClubOf(call, call.me));
    FillBattle(call, view);
    FillCities(call, view);
    FillDeclared(call, view);
    FillPrizes(view);
    view.history = History(call);
    view.boosts = Boosts();
    // This request has an effect beyond its reply: whoever opens the view follows the battle for a
    // while from now on.
    Looks(call);
}

}  // namespace

// The highest id is the battle announced last. It may not have begun or may be long over, so
// callers have to look at its times and at `over` themselves, as NeedFighter does.
std::optional<Battle> LastBattle(Call& call) {
    const auto row = call.db.Find(WARS "ORDER BY id DESC LIMIT 1");
    return row ? std::optional(Read(row)) : std::nullopt;
}
#undef WARS

// The id is kept as text: SideIn compares it in that form, and TellOfWar takes an empty one for a
// side without a club. The fields not named here keep their defaults.
NWarSide SideOf(const Club& club) {
    return {.club = std::to_string(club.id),
            .name = club.name,
            .tag = club.tag,
            .color = club.color,
            .logo = club.logo};
}

int32_t SideIn(Call& call, const Battle& battle, int64_t player) {
    const auto row = call.db.Find("SELECT club, joined FROM club_members WHERE player = ?", player);
    if (!row) return 0;
    const int32_t side = row.Text(0) == battle.a.club ? 1 : row.Text(0) == battle.b.club ? 2 : 0;
    // The sign tells whether he may fight. For a war declared at 1000, a member of club b who
    // joined at 1000 gets 2, and one who joined at 1001 gets -2. An outsider stays 0 either way.
    return row.Number(1) > battle.declared ? -side : side;
}

void FillBattle(Call& call, NWarView& view) {
    const auto battle = LastBattle(call);
    // Before the first battle the fields of the view keep their defaults.
    if (!battle) return;
    view.id = battle->id;
    view.start = battle->start;
    view.end = battle->end;
    view.city = battle->city;
    view.cityName = CityName(battle->city);
    view.phase = PhaseOf(*battle, call.now);
    view.winner = battle->winner;
    view.mySide = SideIn(call, *battle, call.me);
    view.a = battle->a;
    view.b = battle->b;
    // Set after the sides are copied, since the copy would replace the lists. 1 and 2 are the same
    // side numbers that Score writes.
    view.a.top = Best(call, battle->id, 1);
    view.b.top = Best(call, battle->id, 2);
    view.moneyBurnt = battle->moneyBurnt;
    view.carsBurnt = battle->carsBurnt;
    view.feed = FeedOf(call, battle->id);
    const auto own = call.db.Find("SELECT pts, taps, tapAt FROM war_fighters WHERE war = ? AND player = ?",
                                  battle->id, call.me);
    view.myPts = own.Number(0);
    view.myTaps = own.Number(1);
    // Kept in seconds, sent in milliseconds. It is the mark up to which taps are counted, and may
    // lie a little ahead of the present because Tap allows for phones whose clocks are fast.
    view.lastTapMs = own.Number(2) * 1000;
}

void TellOfWar(Call& call, int32_t kind, const NWarSide& first, const NWarSide& second,
               const std::string& title, const std::string& text) {
    NMsg card;
    card.ck = "war";
    card.cc = kind;
    card.cid = first.club;
    card.cm = first.logo;
    // Six values share one field in a fixed order: the second club's id and logo, both colours,
    // both tags. The first club's id and logo have fields of their own above.
    card.cp = Engine::Strings::Join(
        {second.club, std::to_string(second.logo), first.color, second.color, first.tag, second.tag}, "|");
    card.ct = title;
    card.cs = text;
    card.text = title;
    // The common chat gets the card in any case. A side without a club adds no channel, so the
    // card then goes to two chats instead of three.
    std::vector<std::string> channels{"global"};
    for (auto* side : {&first, &second})
        if (!side->club.empty()) channels.push_back("club:" + side->club);
    for (auto& channel : channels) {
        card.channel = channel;
        Chat::Say(call, card);
    }
}

void AddWarRoutes(Routes& routes) { routes.Get<NWarView>("/api/war", Look); }

}  // namespace Server
