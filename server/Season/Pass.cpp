/*
 * Keeps the points, claimed rewards and gifts of the seasonal pass and serves its page. Points
 * come in through AddPassPoints, which also copies the new level to accounts.bp; elsewhere here
 * the level is reckoned anew from the points. Claim and Give check the request, write their rows,
 * send what is due and end with Show, so the reply already has the change in it. Points and claims
 * are keyed by season, so a new one starts empty with no rows deleted, and TurnSeason has only
 * accounts.bp to clear.
 */
#include "server/Season/Pass.h"

#include <algorithm>

#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireInbox.h"
#include "server/Features.h"
#include "server/Notes/Notes.h"
#include "server/Players/Players.h"
#include "server/Season/Count.h"
#include "server/Shows/GrantVip.h"

using namespace Engine;

namespace Server {
namespace {

constexpr int32_t ShownGifts = 30;
const std::string PassName = "Новогодний пропуск";

// The primary key of pass_claims is what keeps a reward from being given twice. The giver of a
// gift has no foreign key, so the gift outlives his account, while the receiver's deletion takes
// it along.
void Tables(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS pass_points(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, season INTEGER NOT NULL,
            points INTEGER NOT NULL, PRIMARY KEY(player, season)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS pass_claims(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, season INTEGER NOT NULL,
            level INTEGER NOT NULL, vip INTEGER NOT NULL, PRIMARY KEY(player, season, vip, level)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS pass_gifts(
            id INTEGER PRIMARY KEY AUTOINCREMENT, giver INTEGER NOT NULL,
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, amount INTEGER NOT NULL,
            time INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS pass_gifts_player ON pass_gifts(player, time);
        CREATE INDEX IF NOT EXISTS pass_gifts_giver ON pass_gifts(giver, time);
    )");
}

// During the three late days this is still the old season, so a claim on 2 February goes to the
// one that ended on 31 January.
int64_t SeasonNow(Call& call) { return PassSeasonAt(call.now).year; }

std::vector<int32_t> Claimed(Call& call, bool vip) {
    std::vector<int32_t> levels;
    for (auto row = call.db.Find("SELECT level FROM pass_claims WHERE player = ? AND season = ? AND vip = ?",
                                 call.me, SeasonNow(call), vip);
         row; row.Next())
        levels.push_back(static_cast<int32_t>(row.Number(0)));
    return levels;
}

// How many rewards of the line that is open to all
int64_t Taken(Call& call, int64_t player) {
    return call.db
        .Find("SELECT count(*) FROM pass_claims WHERE player = ? AND season = ? AND vip = 0", player,
              SeasonNow(call))
        .Number(0);
}

// The gift of the day -------------------------------------------------------------------------------------

std::string WhyNoGift(Call& call) {
    // Gifts stop when the season ends, not when it closes: in the late days rewards can be claimed
    // but nothing given. An empty answer means a gift is allowed.
    if (PassSeasonAt(call.now).Over(call.now)) return "Сезон завершён — подарки вернутся в следующем";
    if (call.db.Find("SELECT 1 FROM pass_gifts WHERE giver = ? AND time >= ?", call.me,
                     MidnightInMoscow(call.now)))
        return "Сегодня вы уже сделали подарок";
    return "";
}

// By his number or by his name, which others may have too
int64_t PlayerCalled(Call& call, const std::string& typed) {
    // "Семён" and "Семен" are the same name to whoever types it.
    const auto plain = [](const std::string& name) {
        return Strings::Replace(Strings::Lower(Strings::Trim(name)), "ё", "е");
    };
    const auto nick = plain(typed);
    // A number is tried as an ID first; if no account has it, the same text is sought as a name.
    if (const auto id = Strings::ToInt(nick))
        if (const auto player = call.db.Find("SELECT id FROM accounts WHERE id = ?", *id))
            return player.Number(0);
    std::vector<int64_t> found;
    // The query only proposes candidates. The nick must then equal the typed one after the same
    // folding, so part of a name picks nobody.
    for (auto row = call.db.Find("SELECT id FROM accounts WHERE found(?, search)", nick); row; row.Next())
        if (plain(Card(call, row.Number(0)).nick) == nick) found.push_back(row.Number(0));
    if (found.empty()) throw Refuse("Игрок не найден. Введите имя и фамилию или ID");
    if (found.size() > 1)
        throw Refuse("Таких игроков " + std::to_string(found.size()) + " — введите ID вместо имени");
    return found[0];
}

void ShowGifts(Call& call, NBpRes& reply) {
    reply.giftWhy = WhyNoGift(call);
    reply.giftCan = reply.giftWhy.empty();
    for (auto row = call.db.Find(
             "SELECT giver, amount, time FROM pass_gifts WHERE player = ? ORDER BY id DESC LIMIT ?", call.me,
             ShownGifts);
         row; row.Next())
        reply.gifts.push_back({.from = row.Number(0),
                               .amount = row.Number(1),
                               .time = row.Number(2),
                               .nick = CardOrGone(call, row.Number(0)).nick});
}

// The page ------------------------------------------------------------------------------------------------

void Show(Call& call, NBpRes& reply) {
    const auto season = PassSeasonAt(call.now);
    const int64_t points = PassPoints(call, call.me);
    const auto progress = PassProgressOf(points);
    reply.level = progress.level;
    reply.maxLevel = PassLevels;
    reply.xp = points;
    reply.cur = progress.inside;
    reply.need = progress.need;
    reply.total = PassTotal();
    reply.end = season.ends;
    reply.now = call.now;
    reply.nextDay = MidnightInMoscow(call.now) + SecondsOfDay;
    // Days count from 1 January 1970, a Thursday, so day week * 7 + 3 is a Sunday. The days from
    // today to it are added to the coming midnight, which gives the midnight that ends that
    // Sunday. With week 1 and day 6 that is 10 - 6 = 4 days more.
    reply.nextWeek = reply.nextDay + (MoscowWeek(call.now) * 7 + 3 - MoscowDay(call.now)) * SecondsOfDay;
    reply.vipUntil = Card(call, call.me).vipUntil;
    reply.vip = reply.vipUntil > call.now;
    reply.over = season.Over(call.now);
    reply.free = Claimed(call, false);
    reply.vipc = Claimed(call, true);
    reply.rf = PassRewards(false);
    reply.rv = PassRewards(true);
    reply.tasks = PassTasksOf(call, call.me);
    ShowGifts(call, reply);
}

// Claims --------------------------------------------------------------------------------------------------

// Money and experience of all that is claimed at once come together: a hundred notes would run for minutes.
struct Delivery {
    NBpPay pay;
    int64_t vipDays = 0;
    // These point into the static lists of PassRewards, which last as long as the program; a
    // reward from a temporary list would leave them dangling.
    std::vector<const NBpRew*> cars;
    int64_t rewards = 0;

    // A car is known by m >= 0, and its a is not paid out, as only the types money, xp and vip are
    // summed. The title serves as the text while there is one reward; the second one empties it.
    void Add(const NBpRew& reward) {
        rewards++;
        if (reward.t == "money") pay.money += reward.a;
        if (reward.t == "xp") pay.xp += reward.a;
        if (reward.t == "vip") vipDays += reward.a;
        if (reward.m >= 0) cars.push_back(&reward);
        pay.text = rewards == 1 ? reward.title : "";
    }
    // One note carries the sums, but each car needs its own, as a note is written with one model.
    void Send(Call& call) const {
        if (pay.money > 0 || pay.xp > 0) Deliver(call, call.me, "bp", PassName, 0, Json::Write(pay));
        for (auto* car : cars)
            Deliver(call, call.me, "bp", PassName, 0,
                    Json::Write(NBpPay{.model = car->m, .year = car->y, .color = car->c, .text = PassName}));
        GrantVip(call, call.me, vipDays, PassName);
    }
};

// Level 0 asks for all that is open on both lines. VIP status is judged now, not when a level was
// reached, so whoever becomes VIP late can still take the gold rewards of earlier levels.
void Claim(Call& call, const NBpReq& request, NBpRes& reply) {
    const int32_t reached = PassProgressOf(PassPoints(call, call.me)).level;
    const bool isVip = Card(call, call.me).vipUntil > call.now, all = request.level == 0;
    if (!all) {
        if (request.level < 1 || request.level > PassLevels) throw Refuse("Такого уровня нет");
        if (request.level > reached) throw Refuse("Уровень ещё не открыт");
        if (request.vip && !isVip) throw Refuse("Для золотой линии нужен VIP");
    }
    Delivery delivery;
    for (bool vip : {false, true}) {
        // When all is asked for, only the gold line of a player without VIP is skipped; for a
        // single level, the line he did not name.
        if (all ? vip && !isVip : vip != request.vip) continue;
        // With level 7 reached and 1 to 5 taken, the loop tries 1 to 7, but only 6 and 7 insert a
        // row, so two rewards are added. The reward of level n stands at index n - 1.
        for (int32_t level = all ? 1 : request.level; level <= (all ? reached : request.level); level++)
            if (call.db.Run(
                    "INSERT OR IGNORE INTO pass_claims(player, season, level, vip) VALUES(?, ?, ?, ?)",
                    call.me, SeasonNow(call), level, vip))
                delivery.Add(PassRewards(vip)[static_cast<size_t>(level - 1)]);
    }
    if (delivery.rewards == 0) throw Refuse(all ? "Новых наград пока нет" : "Награда уже получена");
    delivery.Send(call);
    Show(call, reply);
    reply.msg = delivery.rewards == 1 ? "Награда получена"
                                      : "Получено " + std::to_string(delivery.rewards) + " " +
                                            Fmt::Plural(delivery.rewards, "награда", "награды", "наград");
}

void Give(Call& call, const NBpReq& request, NBpRes& reply) {
    call.Limit("gift", 10, 60, "Слишком много попыток — подождите минуту");
    if (const auto why = WhyNoGift(call); !why.empty()) throw Refuse(why);
    const int64_t player = PlayerCalled(call, request.nick);
    if (player == call.me) throw Refuse("Себе подарить нельзя");
    // The receiver's day starts at midnight in Moscow, as the giver's does, and is not the last 24
    // hours.
    const auto today = call.db.Find("SELECT count(*) FROM pass_gifts WHERE player = ? AND time >= ?", player,
                                    MidnightInMoscow(call.now));
    if (today.Number(0) >= NBpReq::MostGiftsADay)
        throw Refuse("Этому игроку сегодня уже сделали " + std::to_string(NBpReq::MostGiftsADay) +
                     " подарка");

    const int64_t amount = Random::Shared().Range(NBpReq::LeastGift, NBpReq::MostGift + 1) * int64_t{1000};
    // This has to come before Show, whose WhyNoGift finds the row and turns giftCan off in the
    // reply.
    call.db.Run("INSERT INTO pass_gifts(giver, player, amount, time) VALUES(?, ?, ?, ?)", call.me, player,
                amount, call.now);
    Deliver(call, player, "money", "Подарок от игрока " + Card(call, call.me).nick, amount);
    Count(call, call.me, "gift");
    Show(call, reply);
    reply.msg = Card(call, player).nick + ": подарок на " + Fmt::Rub(amount);
}

// Rankings and profiles show the level, which a new season takes back.
void TurnSeason(Call& call) {
    const auto season = std::to_string(SeasonNow(call));
    // The stored season lets the clearing happen once, although this runs each minute. With
    // nothing stored yet, levels stay as they are and only the season is noted.
    const auto known = call.server.Setting("pass_season");
    if (known == season) return;
    if (!known.empty()) call.db.Run("UPDATE accounts SET bp = 0 WHERE bp > 0");
    call.server.SetSetting("pass_season", season);
}

std::string Pass(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    // The points are added to what he has, not set; a negative number counts as 0 and one too
    // large as the total.
    AddPassPoints(call, Number(words, 1), std::clamp<int64_t>(Number(words, 2), 0, PassTotal()));
    return "The player has " + std::to_string(PassPoints(call, Number(words, 1))) + " points";
}

void AddRoutes(Routes& routes) {
    routes.Get<NBpRes>("/api/bp", Show);
    routes.Post<NBpReq, NBpRes>("/api/bp/claim", Claim, Routes::Access::Session, Transaction::Safe);
    routes.Post<NBpReq, NBpRes>("/api/bp/gift", Give, Routes::Access::Session, Transaction::Safe);
}

}  // namespace

int64_t PassPoints(Call& call, int64_t player) {
    // The stored sum may grow past the total; it is cut only on reading.
    const int64_t points =
        call.db
            .Find("SELECT points FROM pass_points WHERE player = ? AND season = ?", player, SeasonNow(call))
            .Number(0);
    return std::min(points, PassTotal());  // beyond the last level there is nothing to reach
}

void AddPassPoints(Call& call, int64_t player, int64_t points) {
    const auto level = [&] { return PassProgressOf(PassPoints(call, player)).level; };
    const int32_t before = level();
    // Selecting from accounts makes an unknown player insert nothing instead of breaking the
    // foreign key. SQLite also needs the WHERE in such a SELECT, or it could read ON as part of a
    // join.
    call.db.Run(
        "INSERT INTO pass_points(player, season, points) SELECT id, ?2, ?3 FROM accounts WHERE id = ?1 "
        "ON CONFLICT DO UPDATE SET points = points + excluded.points",
        player, SeasonNow(call), points);
    // A rise from 4 to 6 sends one note, naming 6, and only if all 4 earlier rewards of the open
    // line are taken. With 3 taken one still waits, and he is not told again.
    const int32_t now = level();
    call.db.Run("UPDATE accounts SET bp = ? WHERE id = ?", now, player);
    call.Push(player, NEvt{.type = "pass"});
    // Who leaves rewards lying has been told of the first one.
    if (now > before && Taken(call, player) == before)
        NoteFor(call, player, AppId::Mandarin, "Подарок ждёт в пропуске",
                "Взят уровень " + std::to_string(now) + " — заберите награду");
}

Feature PassFeature() {
    return {.tables = Tables,
            .routes = {AddRoutes},
            .eachMinute = {TurnSeason},
            .orders = {{"pass", "PLAYER POINTS", 2, Pass}}};
}

}  // namespace Server
