// What makes a farm, and what makes one player with several accounts.
#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Players/Players.h"
#include "server/Staff/Evidence.h"
#include "server/Staff/Intelligence.h"

namespace Server::Intelligence {
namespace {

using Staff::Trace;

constexpr int64_t Month = 30 * SecondsOfDay, LookedAgain = 600;  // seconds
constexpr int32_t FreshUntil = 10;                               // level
constexpr size_t LeastBots = 3;
constexpr int64_t LeastFromBot = 50'000, MuchFromBots = 3'000'000;  // roubles
constexpr int64_t MostGivers = 200, MostAtOnce = 20, MostAgain = 100;
constexpr int64_t MostGiftsADay = 50;  // that are kept apart, from one player to another

struct Giver {
    int64_t player = 0, worth = 0;
    bool fresh = false;
    std::vector<Trace> traces = {};
};

// The same accounts may give to many: where each was is looked up once in a round.
class Round {
  public:
    explicit Round(Call& call) : call_(call) {}
    const std::vector<Trace>& TracesOf(int64_t player) {
        auto [known, isNew] = traces_.try_emplace(player);
        if (isNew) known->second = Staff::TracesOf(call_, player);
        return known->second;
    }

  private:
    Call& call_;
    std::map<int64_t, std::vector<Trace>> traces_;
};

// Whom the staff has cleared is only looked at for what he gives from then on.
std::vector<Giver> GiversTo(Call& call, int64_t taker, Round& round) {
    std::vector<Giver> givers;
    for (auto row = call.db.Find(
             "SELECT giver, sum(worth), level < ?3 AND created > ?2 AND rank = 0 FROM given g JOIN "
             "accounts ON accounts.id = giver WHERE taker = ?1 AND time > ?2 AND time > "
             "ifnull((SELECT max(at) FROM intel_cleared WHERE player IN (g.giver, g.taker)), 0) "
             "GROUP BY giver ORDER BY sum(worth) DESC LIMIT ?4",
             taker, call.now - Month, FreshUntil, MostGivers);
         row; row.Next())
        givers.push_back({row.Number(0), row.Number(1), row.Number(2) != 0});
    for (auto& giver : givers) giver.traces = round.TracesOf(giver.player);
    return givers;
}

std::string Accounts(size_t count) {
    const auto n = static_cast<int64_t>(count);
    return std::to_string(n) + " " + Fmt::Plural(n, "аккаунт", "аккаунта", "аккаунтов");
}

// Where each of them was
using Traces = std::map<std::string, std::vector<std::pair<int64_t, const Trace*>>>;

bool MeetsAnother(const Giver& giver, const Traces& there) {
    return std::ranges::any_of(giver.traces, [&](auto& trace) {
        if (trace.IsAddress() && !trace.Crowded()) return false;
        return std::ranges::any_of(there.at(trace.id), [&](auto& other) {
            return other.first != giver.player && Staff::Together(trace, *other.second);
        });
    });
}

// Fresh accounts that share a phone or an address with each other. Newcomers who happen to sell to the same player
// share none.
std::vector<Giver> Bots(const std::vector<Giver>& givers) {
    std::vector<Giver> fresh, bots;
    for (auto& giver : givers)
        if (giver.fresh && giver.worth >= LeastFromBot) fresh.push_back(giver);
    Traces there;
    for (auto& giver : fresh)
        for (auto& trace : giver.traces) there[trace.id].emplace_back(giver.player, &trace);
    std::ranges::copy_if(fresh, std::back_inserter(bots),
                         [&](auto& giver) { return MeetsAnother(giver, there); });
    return bots;
}

// Only a phone that he shares with them speaks against the taker: whoever makes some accounts could send a stranger
// any sum. Else people decide about him.
bool FindFarm(Call& call, int64_t taker, const std::vector<Giver>& givers, Round& round) {
    const auto bots = Bots(givers);
    if (bots.size() < LeastBots) return false;
    const auto& own = round.TracesOf(taker);
    int64_t worth = 0;
    size_t phones = 0, addresses = 0;  // of bots, on which he was too
    Finding farm{.kind = "farm", .main = taker};
    for (auto& bot : bots) {
        worth += bot.worth;
        const auto common = Staff::Compare(bot.traces, own);
        phones += common.phone;
        addresses += common.address;
        farm.suspects.push_back({bot.player, "бот", true});
    }
    farm.suspects.push_back({taker, "основной", phones > 0});
    farm.title = Accounts(bots.size()) + " → " + CardOrGone(call, taker).nick;
    farm.evidence = {
        "Новые аккаунты до " + std::to_string(FreshUntil) + " уровня отдали одному игроку " + Fmt::Rub(worth),
        "У них общие телефоны или IP: " + Accounts(bots.size())};
    if (phones) farm.evidence.push_back("Основной аккаунт был на телефоне ботов");
    if (addresses) farm.evidence.push_back("Основной аккаунт был на IP ботов");
    if (worth >= MuchFromBots)
        farm.evidence.push_back("Основной аккаунт получил " + Fmt::Rub(MuchFromBots) + " и больше");
    Keep(call, farm);
    return true;
}

// By an address alone only the one who gives is blocked: else anybody could frame another.
void FindTwins(Call& call, int64_t taker, const std::vector<Giver>& givers, Round& round) {
    const auto& own = round.TracesOf(taker);
    if (own.empty()) return;
    Finding twins{.kind = "twink", .main = taker};
    bool phone = false;
    for (auto& giver : givers) {
        const auto common = Staff::Compare(giver.traces, own);
        if (!common.phone && !common.crowded) continue;
        phone |= common.phone;
        twins.suspects.push_back({giver.player, "отправитель", true});
        twins.evidence.push_back(
            CardOrGone(call, giver.player).nick + ": " + Fmt::Rub(giver.worth) +
            (common.phone ? " с того же телефона" : " с того же IP, где больше двух аккаунтов"));
    }
    if (twins.suspects.empty()) return;
    twins.title = (twins.suspects.size() == 1 ? CardOrGone(call, twins.suspects[0].player).nick
                                              : Accounts(twins.suspects.size())) +
                  " → " + CardOrGone(call, taker).nick;
    twins.suspects.push_back({taker, "получатель", phone});
    Keep(call, twins);
}

void LookAt(Call& call, int64_t taker, Round& round) {
    const auto givers = GiversTo(call, taker, round);
    if (!givers.empty() && !FindFarm(call, taker, givers, round)) FindTwins(call, taker, givers, round);
}

}  // namespace

void NoteGift(Call& call, int64_t giver, int64_t taker, int64_t worth) {
    if (giver < 1 || taker < 1 || giver == taker || worth < 1 || ModeNow(call) == Mode::Off) return;
    // Whoever gives all day long adds to his last gift: who looks at the taker reads them all. What was forgiven
    // stays apart.
    if (call.db.Run(
            "UPDATE given SET worth = worth + ?1, time = ?4, looked = 0 WHERE id = (SELECT max(id) FROM given WHERE "
            "giver = ?2 AND taker = ?3 AND time > ?5 AND time > ifnull((SELECT max(at) FROM intel_cleared WHERE "
            "player IN (?2, ?3)), 0) HAVING count(*) >= ?6)",
            worth, giver, taker, call.now, call.now - SecondsOfDay, MostGiftsADay))
        return;
    call.db.Run("INSERT INTO given(time, giver, taker, worth) VALUES(?, ?, ?, ?)", call.now, giver, taker,
                worth);
}

void NoteMoreGiven(Call& call, int64_t giver, int64_t taker, int64_t worth) {
    if (!call.db.Run(
            "UPDATE given SET worth = worth + ? WHERE id = (SELECT max(id) FROM given WHERE giver = ? AND "
            "taker = ? AND time > ?)",
            worth, giver, taker, call.now - SecondsOfDay))
        NoteGift(call, giver, taker, worth);
}

int64_t GiftIn(int64_t price, int64_t worth) {
    constexpr int64_t least = 50'000;
    const int64_t apart = std::abs(price - worth);
    return apart < std::max(least, worth / 2) ? 0 : apart;
}

void LookAtNew(Call& call) {
    constexpr auto fresh = "SELECT DISTINCT taker FROM given WHERE looked = 0 LIMIT ?";
    if (!call.db.Find(fresh, 1) || ModeNow(call) == Mode::Off) return;
    const auto players = call.db.Numbers(fresh, MostAtOnce);
    Round round(call);
    for (const int64_t player : players) {
        call.db.Run("UPDATE given SET looked = 1 WHERE taker = ? AND looked = 0", player);
        LookAt(call, player, round);
    }
}

// A round begins every ten minutes. With thousands of players it takes some of them: all others wait
// meanwhile.
void LookAgain(Call& call) {
    constexpr auto place = "intelligence_next";  // after whom it goes on; "" = it is over
    const auto after = Engine::Strings::ToInt(call.server.Setting(place));
    const bool begins = call.now / 60 % (LookedAgain / 60) == 0;
    if ((!after && !begins) || ModeNow(call) == Mode::Off) return;
    const auto players = call.db.Numbers(
        "SELECT DISTINCT taker FROM given WHERE taker > ? AND time > ? ORDER BY taker LIMIT ?",
        after.value_or(0), call.now - SecondsOfDay, MostAgain);
    Round round(call);
    for (const int64_t player : players) LookAt(call, player, round);
    const bool over = static_cast<int64_t>(players.size()) < MostAgain;
    if (after || !over) call.server.SetSetting(place, over ? "" : std::to_string(players.back()));
}

int32_t LookAtAll(Call& call) {
    auto cases = [&] { return call.db.Find("SELECT count(*) FROM intel_cases").Number(0); };
    const int64_t before = cases();
    const auto players = call.db.Numbers(
        "SELECT taker FROM given WHERE time > ? GROUP BY taker ORDER BY max(time) DESC LIMIT ?",
        call.now - Month, MostAgain);
    Round round(call);
    for (const int64_t player : players) LookAt(call, player, round);
    return static_cast<int32_t>(cases() - before);
}

}  // namespace Server::Intelligence
