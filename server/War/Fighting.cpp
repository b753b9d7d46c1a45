// What members of the two clubs do in a battle: they tap, pay for boosts and burn cars. The host tells of it.
#include <algorithm>
#include <array>

#include "Game/Fmt.h"
#include "Game/Plates/Plates.h"
#include "server/Deals/CarNumbers.h"
#include "server/Plates/PlateClaims.h"
#include "server/War/War.h"

namespace Server {
namespace {

// Turns a player's request in a running battle into points for his club. The tap, boost and car
// handlers each get a Fighter first, work out the points, pass them to Score and then write lines
// to the feed. A Fighter holds the battle as it was read at the start of the call, so new scores
// are reckoned from that copy plus the points just made. The host's lines go into the same feed;
// some follow from points, while TellTheTime chooses others by the clock.
constexpr int64_t Late = 60;         // so old a tap may be when it arrives
constexpr int64_t Ahead = 2;         // seconds by which a phone's clock may be ahead of ours
constexpr int64_t Loud = 3000;       // points of a boost that the host tells of
constexpr int64_t TapsToTell = 300;  // the log tells of each so many
constexpr double LeadEvery = 20;     // seconds, for the host's words on who is ahead

struct Fighter {
    Battle battle;
    int32_t side = 0;
    const NWarSide& Own() const { return side == 1 ? battle.a : battle.b; }
};

// Takes the last battle and the caller's side in it, or refuses. The start second counts and the
// end second does not, unless `late` seconds are added. A battle that is already settled is
// refused even within those.
Fighter NeedFighter(Call& call, int64_t late = 0) {
    const auto battle = LastBattle(call);
    if (!battle || battle->over || call.now < battle->start || call.now >= battle->end + late)
        throw Refuse(NWarRes::NoBattle);
    const int32_t side = SideIn(call, *battle, call.me);
    // A negative side is a member who joined too late, zero is anybody outside the two clubs. Past
    // both checks the side is 1 or 2, and Own and Score rely on that: Own would take any other
    // value for side 2.
    if (side < 0) throw Refuse("Вы вступили в клуб после объявления войны — в этой битве только смотрите");
    if (!side) throw Refuse("Бьются только члены двух клубов");
    return {*battle, side};
}

// The nick is copied into the row, so the line keeps the name that the player had at that moment.
void Log(Call& call, const Fighter& fighter, NWarFeed::Kind kind, int64_t pts, const std::string& text) {
    call.db.Run(
        "INSERT INTO war_feed(war, time, player, side, kind, pts, nick, text) VALUES(?, ?, ?, ?, ?, ?, ?, ?)",
        fighter.battle.id, call.now, call.me, fighter.side, kind, pts, Card(call, call.me).nick, text);
}

// `a` and `b` are the scores with the new points, `before` still has the old lead. A tie keeps
// that lead: if side 1 led and it is now 100:100 nothing changes, and side 2 takes over at 101.
void TellTheLead(Call& call, const Battle& before, int64_t a, int64_t b) {
    const int32_t lead = a > b ? 1 : b > a ? 2 : before.lead;
    if (lead == before.lead) return;
    // Stored before the limit is asked, so a change that the host passes over in silence is still
    // remembered and does not come up again with the next points.
    call.db.Run("UPDATE wars SET lead = ? WHERE id = ?", lead, before.id);
    if (!call.server.limits.Take("war lead", 1, LeadEvery, static_cast<double>(call.now))) return;
    const auto club = "[" + (lead == 1 ? before.a : before.b).tag + "]";
    HostSays(call, before.id,
             before.lead ? club + " вырывается вперёд! Соперники, ваш ответ?" : club + " открывает счёт!");
}

// Points for the club and for whoever made them
void Score(Call& call, const Fighter& fighter, int64_t pts, NWarRes& reply) {
    const auto& battle = fighter.battle;
    // Adds inside the database instead of writing back a sum made from the copy in `fighter`.
    call.db.Run("UPDATE wars SET scoreA = scoreA + ?, scoreB = scoreB + ? WHERE id = ?",
                fighter.side == 1 ? pts : 0, fighter.side == 2 ? pts : 0, battle.id);
    // A player's first points create his row, later ones meet the key of war and player and are
    // added. Even 0 points leave a row, and Tap needs it for its own update afterwards.
    call.db.Run(
        "INSERT INTO war_fighters(war, player, side, pts) VALUES(?, ?, ?, ?) ON CONFLICT DO UPDATE SET "
        "pts = pts + excluded.pts",
        battle.id, call.me, fighter.side, pts);
    reply.pts = pts;
    reply.a = battle.a.score + (fighter.side == 1 ? pts : 0);
    reply.b = battle.b.score + (fighter.side == 2 ? pts : 0);
    TellTheLead(call, battle, reply.a, reply.b);
}

// Taps ----------------------------------------------------------------------------------------------------

// One a second. A batch that comes late brings what could have been tapped in the last minute.
void Tap(Call& call, const NWarTapReq& request, NWarRes& reply) {
    // The same constant limits one batch here and, further down, all taps of a player in the
    // battle.
    if (request.n < 1 || request.n > War::MostTaps) throw Refuse("Столько нажатий не бывает");
    // Taps may still arrive for War::LastTaps seconds after the end. Boosts and cars have no such
    // respite.
    const auto fighter = NeedFighter(call, War::LastTaps);
    const auto& battle = fighter.battle;
    // A batch held back from an earlier battle must not count in this one. Without a number it is
    // taken for the present battle.
    if (request.war && request.war != battle.id) throw Refuse(NWarRes::NoBattle);
    const auto known =
        call.db.Find("SELECT taps, tapAt FROM war_fighters WHERE war = ? AND player = ?", battle.id, call.me);
    // `from` is the latest of three times: up to where taps are counted already, the start of the
    // battle, and a minute before `until`. `until` stops at the end of the battle, so arriving
    // late gives no extra seconds.
    const int64_t taps = known.Number(0), until = std::min(call.now, battle.end),
                  from = std::max({known.Number(1), battle.start, until - Late});
    // With taps counted up to 100, now 110 and a batch of 30, only 110 - 100 + 2 = 12 count and
    // the rest are dropped. The outer max keeps the number from going below zero, as it could
    // after the clock was set back.
    const int64_t fits =
        std::max<int64_t>(0, std::min({int64_t(request.n), until - from + Ahead, War::MostTaps - taps}));
    Score(call, fighter, fits, reply);
    // The mark moves by the taps that counted, not to the present: from 100 it goes to 112 after
    // 12 taps, but to 105 after 5, and the unused seconds stay open to the next batch.
    call.db.Run("UPDATE war_fighters SET taps = taps + ?, tapAt = ? WHERE war = ? AND player = ?", fits,
                from + fits, battle.id, call.me);
    // `taps` is the number before this batch, so the first line comes with the first taps that
    // count. Later the whole division shows when a step is crossed: from 290 to 310 it goes from 0
    // to 1, and the line says 300.
    if (!taps && fits)
        Log(call, fighter, NWarFeed::Tap, fits, "в бою!");
    else if (const int64_t told = (taps + fits) / TapsToTell; told > taps / TapsToTell)
        Log(call, fighter, NWarFeed::Tap, fits, "— уже " + Fmt::Num(told * TapsToTell) + " нажатий");
}

// Boosts --------------------------------------------------------------------------------------------------

constexpr int64_t Million = 1'000'000;

void Boost(Call& call, const NWarBoostReq& request, NWarRes& reply) {
    const auto fighter = NeedFighter(call);
    const auto boosts = Boosts();
    // The request names just the kind; price and points come from the list on the server.
    const auto boost = std::ranges::find(boosts, request.kind, &NWarBoost::kind);
    if (boost == boosts.end()) throw Refuse("Такого буста нет");
    call.Costs(boost->price);
    Score(call, fighter, boost->pts, reply);
    call.db.Run("UPDATE wars SET moneyBurnt = moneyBurnt + ? WHERE id = ?", boost->price, fighter.battle.id);
    const auto gain = "+" + Fmt::Num(boost->pts);
    Log(call, fighter, NWarFeed::Boost, boost->pts, "— «" + boost->name + "» " + gain);
    if (boost->pts >= Loud)
        HostSays(call, fighter.battle.id,
                 "«" + boost->name + "» за [" + fighter.Own().tag + "]! Это " + gain + " — трибуны ревут!");
    reply.note = "«" + boost->name + "»: " + gain + " очков клубу";
}

// Cars ----------------------------------------------------------------------------------------------------

// The tier of the plate on the car; an ordinary one, too, when it is not his
int32_t TierOfOwn(Call& call, const NWarCarReq& request) {
    // The plate is what the request says, so it has to be found in the table under this player,
    // with no objection from OthersPlate. Failing that the car still goes into battle, with tier
    // 0.
    const auto key = Plates::Key(request.plate, request.reg);
    const bool his = !request.plate.empty() &&
                     call.db.Find("SELECT 1 FROM plates WHERE key = ? AND owner = ?", key, call.me) &&
                     !OthersPlate(call, key, call.me);
    return his ? Plates::Tier(Plates::Score(request.plate, request.reg)) : 0;
}

// The car and the plate on it are nobody's any more.
void Burn(Call& call, const NWCar& known, const NWarCarReq& request) {
    Car car;
    car.sn = known.sn;
    car.registered = !request.plate.empty();
    car.keepPlate = false;
    car.plateNum = request.plate;
    car.plateReg = request.reg;
    HandOverCar(call, Engine::Json::Write(car), call.me, 0);
}

void SendCar(Call& call, const NWarCarReq& request, NWarRes& reply) {
    const auto fighter = NeedFighter(call);
    const auto car = OwnCar(call, request.car);
    const int64_t worth = WorthOfOwn(call, car, request.cm);
    if (car.g) throw Refuse("Машины Gold в бой не идут");
    // Reckoned before Burn, because TierOfOwn looks for the plate under its owner, and after Burn
    // it has none.
    const int64_t pts = War::CarPts(worth, TierOfOwn(call, request));
    Burn(call, car, request);
    Score(call, fighter, pts, reply);
    call.db.Run("UPDATE wars SET carsBurnt = carsBurnt + 1 WHERE id = ?", fighter.battle.id);
    const auto gain = "+" + Fmt::Num(pts);
    Log(call, fighter, NWarFeed::CarBurnt, pts, "отправляет машину в бой: " + gain);
    HostSays(call, fighter.battle.id,
             "Машина сгорает за [" + fighter.Own().tag + "]: " + gain + "! Вот это преданность клубу!");
    reply.note = "Машина сгорела в бою: " + gain + Fmt::Plural(pts, " очко", " очка", " очков") + " клубу";
}

}  // namespace

// Boost charges by this list and the phones are shown the same one, so they agree on prices and
// points. Each kind must be there once, as the search takes the first match.
std::vector<NWarBoost> Boosts() {
    return {{1, "Кричалка", "Весь клуб скандирует в один голос", "hand", 1 * Million, 120},
            {2, "Полная трибуна", "Болельщики клуба занимают сектор", "users", 5 * Million, 700},
            {3, "Огненное шоу", "Файеры и дым над всем городом", "gun", 20 * Million, 3200},
            {4, "Колонна машин", "Клуб перекрывает главный проспект", "car", 50 * Million, 9000},
            {5, "Гроза над городом", "Удар, после которого встают все", "bolt", 200 * Million, 40'000}};
}

// The host ------------------------------------------------------------------------------------------------

void HostSays(Call& call, int64_t war, const std::string& text) {
    // Player 0, side 0 and an empty nick set the host's lines apart from those of the fighters.
    call.db.Run(
        "INSERT INTO war_feed(war, time, player, side, kind, pts, nick, text) VALUES(?, ?, 0, 0, ?, 0, '', "
        "?)",
        war, call.now, NWarFeed::Host, text);
}

// One line at a time: a server that was off does not make up for those that it has missed.
void TellTheTime(Call& call, const Battle& battle) {
    struct Moment {
        int64_t left;
        const char* text;
    };
    // Must stay in order of falling time: the number of moments reached serves as an index, and
    // the latest of them is at `passed - 1`.
    constexpr std::array moments{
        Moment{600, "Десять минут до конца! Самое время для бустов."},
        Moment{300, "Пять минут! Каждое нажатие может решить, чей будет город."},
        Moment{60, "Последняя минута! Всё, что есть, — в бой!"},
    };
    const int64_t left = battle.end - call.now;
    const auto passed = static_cast<int32_t>(
        std::ranges::count_if(moments, [=](auto& moment) { return left <= moment.left; }));
    // `said` is 0 before the opening line, and after each line one more than the moments reached.
    // With `said` 1 and 280 seconds left, `passed` is 2: the five-minute line is told, the
    // ten-minute one is left out, and 3 is stored. Further calls then return here until the last
    // minute.
    if (battle.said > passed) return;
    call.db.Run("UPDATE wars SET said = ? WHERE id = ?", passed + 1, battle.id);
    // `battle.said` is still the value from before the update. If it is not 0, the check above
    // means that `passed` is at least 1, so the index cannot fall below zero.
    HostSays(call, battle.id,
             battle.said ? moments[static_cast<size_t>(passed - 1)].text
                         : "Поехали! [" + battle.a.tag + "] против [" + battle.b.tag + "], на кону — " +
                               CityName(battle.city) + "!");
}

void AddFightRoutes(Routes& routes) {
    constexpr auto Session = Routes::Access::Session;
    routes.Post<NWarTapReq, NWarRes>("/api/war/tap", Tap);
    routes.Post<NWarBoostReq, NWarRes>("/api/war/boost", Boost);
    routes.Post<NWarCarReq, NWarRes>("/api/war/car", SendCar, Session, Transaction::Safe);
}

}  // namespace Server
