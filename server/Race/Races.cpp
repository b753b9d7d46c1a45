// Races: players stake the same sum each, the best car takes all but the organisers' share. Everything about
// a race is decided when it starts; its end comes when the phones have shown it.
#include <algorithm>
#include <cmath>
#include <map>

#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Race/Tracks.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WireRace.h"
#include "server/Brand/Brands.h"
#include "server/Chat/Chat.h"
#include "server/Features.h"
#include "server/Money/Activity.h"
#include "server/Notes/Notes.h"
#include "server/Players/Players.h"
#include "server/Staff/Intelligence.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

// Takes a race from lobby (status 0) to running (1) and finished (2), or from the lobby to
// cancelled (3). Requests open a lobby, fill it and start it, by the host's word or when the last
// seat is taken; starting draws the luck and writes down places and times at once. A check each
// second then finishes running races and cancels stale lobbies by their due time. Paying out goes
// with the change of status, so a race must change it once only. Most steps read the room anew
// from the tables after writing, and the readers rely on the order of columns and rows in one
// shared query.
constexpr int64_t LobbyLasts = 3600, ResultsLast = SecondsOfDay;
constexpr int MostListed = 200;
constexpr int32_t LongestCar = 80;
constexpr auto Refund = "Возврат: ставка на заезд";
using enum NRaceRoom::Status;

// The due time means the end of waiting while a race is a lobby and the end of the show while it
// runs, hence the index over status and due. A player can be in a race only once, which UNIQUE
// holds even if a check before it is forgotten.
void Tables(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS races(
            id INTEGER PRIMARY KEY AUTOINCREMENT, host INTEGER NOT NULL, bet INTEGER NOT NULL,
            track INTEGER NOT NULL, seats INTEGER NOT NULL, title TEXT NOT NULL, status INTEGER NOT NULL DEFAULT 0,
            created INTEGER NOT NULL, startAt INTEGER NOT NULL DEFAULT 0, finishedAt INTEGER NOT NULL DEFAULT 0,
            due INTEGER NOT NULL, seed INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS races_due ON races(status, due);  -- when something has to happen to it
        -- who deletes his account stays in the race, without a name
        CREATE TABLE IF NOT EXISTS racers(
            id INTEGER PRIMARY KEY AUTOINCREMENT, race INTEGER NOT NULL REFERENCES races ON DELETE CASCADE,
            player INTEGER NOT NULL, car TEXT NOT NULL, cm TEXT NOT NULL, model INTEGER NOT NULL,
            color INTEGER NOT NULL, hp REAL NOT NULL, accel REAL NOT NULL, top REAL NOT NULL, handling REAL NOT NULL,
            place INTEGER NOT NULL DEFAULT 0, time REAL NOT NULL DEFAULT 0, UNIQUE(race, player));
        CREATE INDEX IF NOT EXISTS racers_player ON racers(player);
    )");
}

// --- What phones see ---

constexpr auto Columns =
    "r.id, r.host, r.bet, r.created, r.startAt, r.finishedAt, r.seed, r.track, r.seats, r.status, r.title, "
    "x.player, x.car, x.cm, x.model, x.color, x.place, x.accel, x.top, x.handling, x.hp, x.time, "
    "iif(a.first || a.last = '', 'Игрок ' || a.id, a.first), a.last, a.avatar, a.photo "
    "FROM races AS r JOIN racers AS x ON x.race = r.id "
    "LEFT JOIN accounts AS a ON a.id = x.player ";

// Reads columns 0 to 10 of Columns by position, as RacerIn reads 11 to 25. Whoever adds a column
// in the middle has to move the numbers in both.
NRaceRoom RoomIn(const Row& row) {
    const auto number = [&](int column) { return int32_t(row.Number(column)); };
    return {.id = row.Number(0),
            .host = row.Number(1),
            .bet = row.Number(2),
            .created = row.Number(3),
            .startAt = row.Number(4),
            .finishedAt = row.Number(5),
            .seed = row.Number(6),
            .track = number(7),
            .max = number(8),
            .status = number(9),
            .title = row.Text(10)};
}

// What is under the bonnet of others is their secret.
NRacer RacerIn(const Row& row, int64_t asker) {
    const auto number = [&](int column) { return int32_t(row.Number(column)); };
    // The join gives NULL names for a deleted account, which leaves nothing after trimming. An
    // account that merely has no name gets one with its number from the query.
    const auto nick = Engine::Strings::Trim(row.Text(22) + " " + row.Text(23));
    NRacer racer{.id = row.Number(11),
                 .nick = nick.empty() ? "Удалённый игрок" : nick,
                 .car = row.Text(12),
                 .cm = row.Text(13),
                 .avatar = number(24),
                 .photo = number(25),
                 .model = number(14),
                 .color = number(15),
                 .place = number(16)};
    racer.time = float(row.Real(21));
    racer.paid = true;
    // From here on come the figures of the car, which only its own driver gets; place and time
    // above go to everyone.
    if (racer.id != asker) return racer;
    racer.accel = float(row.Real(17)), racer.top = float(row.Real(18));
    racer.handling = float(row.Real(19)), racer.hp = float(row.Real(20));
    return racer;
}

// A new room begins where the id differs from that of the room before, so a query that mixes the
// rows would give the same room twice. Within a room the rows come by x.id, the order of entry,
// and TellOfRacer relies on the newest racer being the last.
std::vector<NRaceRoom> RoomsIn(Row row, int64_t asker) {  // rows of one room stand together
    std::vector<NRaceRoom> rooms;
    for (; row; row.Next()) {
        if (rooms.empty() || rooms.back().id != row.Number(0)) rooms.push_back(RoomIn(row));
        NRaceRoom& room = rooms.back();
        room.racers.push_back(RacerIn(row, asker));
        if (room.racers.back().id == room.host) room.hostNick = room.racers.back().nick;
    }
    return rooms;
}

// Shows the newest 200 lobbies and running races of everybody, and besides them the asker's own,
// however old, with his finished ones of the last day. Cancelled races have status 3 and match
// neither part. The server's time goes along, for the start times are given by its clock.
void List(Call& call, NRaceRes& reply) {
    static const auto all =
        std::string("SELECT ") + Columns +
        "WHERE r.id IN (SELECT id FROM races WHERE status < 2 ORDER BY id DESC LIMIT ?1) "
        "OR r.id IN (SELECT race FROM racers JOIN races ON races.id = race WHERE player = ?2 "
        "AND (status < 2 OR (status = 2 AND finishedAt > ?3))) ORDER BY r.id DESC, x.id";
    reply.rooms = RoomsIn(call.db.Find(all, MostListed, call.me, call.now - ResultsLast), call.me);
    reply.now = call.now;
}

// The racers are joined, so a race that has none left counts as not found. Whoever takes out the
// last racer must keep using the room he has already read.
NRaceRoom Room(Call& call, int64_t id) {
    static const auto one = std::string("SELECT ") + Columns + "WHERE r.id = ? ORDER BY x.id";
    auto rooms = RoomsIn(call.db.Find(one, id), call.me);
    if (rooms.empty()) throw Refuse("Заезд не найден");
    return std::move(rooms[0]);
}

NRaceRoom Lobbied(Call& call) {
    // An argument that is no number becomes 0, which no race has, since ids begin with 1.
    auto room = Room(call, Engine::Strings::ToInt(call.arg).value_or(0));
    if (room.status != Lobby) throw Refuse(room.status == Cancelled ? "Заезд отменён" : "Заезд уже начался");
    return room;
}

NEvt News(const NRaceRoom& room, const std::string& type, const std::string& title, const std::string& text) {
    return {.type = type, .title = title, .text = text, .app = "Race", .refId = room.id};
}

// Reaches those in the list of the room as it was handed over, not those in the table: who calls
// it decides by that list who hears the news.
void Tell(Call& call, const NRaceRoom& room, const NEvt& news) {
    std::vector<int64_t> racers;
    for (auto& racer : room.racers) racers.push_back(racer.id);
    call.Push(racers, news);
}

// How it ended concerns also those who are away: their stake was in it.
void TellEnd(Call& call, const NRaceRoom& room, const std::string& title, const std::string& text) {
    for (auto& racer : room.racers) NoteFor(call, racer.id, News(room, "raceend", title, text));
}

bool Exists(Call& call, int64_t player) {
    return bool(call.db.Find("SELECT 1 FROM accounts WHERE id = ?", player));
}

// --- A car comes to the start ---

// By what his phone has told: of the cars themselves, or of those that others see
bool Has(Call& call, int32_t model) {
    // In the first half both the phone's report and the car itself must name the player, so a car
    // that has passed to another owner no longer counts by that report.
    return call.db
        .Find(
            "SELECT 1 FROM cars_told AS told JOIN cars USING(sn) WHERE player = ?1 AND owner = ?1 AND "
            "told.model = ?2 UNION SELECT 1 FROM models_owned WHERE account = ?1 AND model = ?2",
            call.me, model)
        .operator bool();
}

// A phone can say what it likes: no car is better than its model can be.
NRacer Checked(Call& call, const std::shared_ptr<NRacer>& told) {
    // Gives back a corrected copy of what the phone told, and only that copy may go to Enter. A
    // design is looked up by its code and raced as the model that belongs to it; otherwise the
    // player must have the model.
    if (!told) throw Refuse("Нет машины для заезда");
    NRacer car = *told;
    const bool design = !car.cm.empty();
    if (design ? !IsDesign(call, car.cm) : !Has(call, car.model)) throw Refuse("Машина не найдена");
    const int32_t model = design ? CustomCars::Index(car.cm) : car.model;
    // The range is checked first, for the model is used as an index right after.
    if (!Data::Has(Data::Cars(), model) || Data::Cars()[size_t(model)].kind != CarModel::Ordinary)
        throw Refuse("Только легковые");
    // Must come before the limits below: std::min and std::max would hand a NaN through, as every
    // comparison with it is false.
    for (float figure : {car.hp, car.accel, car.top, car.handling})
        if (!std::isfinite(figure) || figure <= 0) throw Refuse("Машина не разобрана");
    const Perf best = Race::BestOf(model);
    // Less is better for acceleration alone, so it takes the larger figure. If the model's best is
    // 3.0 and the phone tells 2.0, the car gets 3.0; with a top speed of 400 told and 310 possible
    // it gets 310.
    car.hp = std::min(car.hp, best.hp);
    car.accel = std::max(car.accel, best.accel);
    car.top = std::min(car.top, best.top);
    car.handling = std::min(car.handling, best.handling);
    car.car = Engine::Strings::Cut(OneLine(car.car), LongestCar);
    return car;
}

// Enters the caller himself, with a car that has been through Checked. The stake is not seen to
// here: both callers go through Costs first.
void Enter(Call& call, int64_t race, const NRacer& car) {
    call.db.Run(
        "INSERT INTO racers(race, player, car, cm, model, color, hp, accel, top, handling) "
        "VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        race, call.me, car.car, car.cm, CustomCars::RowTold(car.cm, car.model), car.color, car.hp, car.accel,
        car.top, car.handling);
}

// --- The race ---

void Start(Call& call, int64_t id) {
    // Needs a race that is still a lobby, which the callers check through Lobbied or by having
    // just filled it. Places and times are final after this; Finish only reads them.
    struct Runner {
        int64_t player;
        float time;
    };
    // The same seed that feeds the luck is stored with the race and goes to the phones.
    const int64_t seed = Engine::Random().Next();
    Engine::Random luck{int32_t(seed)};
    const auto race = call.db.Find("SELECT track FROM races WHERE id = ?", id);
    const auto track = int32_t(race.Number(0));
    std::vector<Runner> runners;
    // One draw of luck falls to each row in turn, so the order of rows decides who gets which.
    // Sorting by player keeps the outcome bound to the seed and not to the order of entry.
    for (auto row = call.db.Find(
             "SELECT player, hp, accel, top, handling FROM racers WHERE race = ? ORDER BY player", id);
         row; row.Next()) {
        const Perf car{float(row.Real(1)), float(row.Real(2)), float(row.Real(3)), float(row.Real(4)), 0};
        runners.push_back({row.Number(0), Race::TimeOf(car, track, luck.Range(-1.0f, 1.0f))});
    }
    // The shortest time comes first. Equal times keep the order of the query, so the lower player
    // number gets the better place.
    std::ranges::stable_sort(runners, {}, &Runner::time);
    for (size_t i = 0; i < runners.size(); i++)
        call.db.Run("UPDATE racers SET place = ?, time = ? WHERE race = ? AND player = ?", i + 1,
                    runners[i].time, id, runners[i].player);
    // Rounded up, so that the end doesn't come before the slowest has been shown. With a countdown
    // of 3, a latest finish of 1.25 and a show of 21 it would be 29.25, thus 30 seconds.
    const auto lasts = int64_t(std::ceil(Race::Countdown + Race::LatestFinish * Race::TrackOf(track).show));
    call.db.Run("UPDATE races SET status = 1, startAt = ?1, due = ?1 + ?2, seed = ?3 WHERE id = ?4", call.now,
                lasts, seed, id);
    const auto room = Room(call, id);
    Tell(call, room, News(room, "racestart", "Заезд начинается", std::string(Race::TrackOf(track).name)));
}

// What one has lost to the other in a day, less what he has won from him
int64_t LostInADay(Call& call, int64_t loser, int64_t winner) {
    // Only races that one of the two has won count: a stake is added when the first lost to the
    // second and taken off the other way round. Three lost and one won at 1,000,000 each make
    // 2,000,000. It can be below zero.
    return call.db
        .Find(
            "SELECT ifnull(sum(iif(l.player = ?1, bet, -bet)), 0) FROM racers AS l JOIN racers AS w ON "
            "w.race = l.race AND w.place = 1 JOIN races ON races.id = l.race WHERE status = 2 "
            "AND finishedAt > ?3 AND ((l.player = ?1 AND w.player = ?2) OR (l.player = ?2 AND w.player = ?1))",
            loser, winner, call.now - SecondsOfDay)
        .Number(0);
}

// Who loses again and again to the same one gives him money.
void NoteStakes(Call& call, const NRaceRoom& room, const NRacer& winner, int64_t prize) {
    constexpr int64_t much = 3'000'000;
    NoteActivity(call, winner.id, "money", prize, "Заезд: выигрыш");
    for (auto& racer : room.racers) {
        if (racer.id == winner.id) continue;
        NoteActivity(call, racer.id, "money", -room.bet, "Заезд: победил " + winner.nick);
        // The race just ended is in the sum already, as Finish sets its status first. At stakes of
        // 1,000,000 the third loss in a row reaches the limit and is noted with its own stake, and
        // so is each further one while the sum stays that high.
        if (LostInADay(call, racer.id, winner.id) >= much)
            Intelligence::NoteGift(call, racer.id, winner.id, room.bet);
    }
}

void Finish(Call& call, int64_t id) {
    // Comes before all else: Room then reads the race as finished, LostInADay counts it, and
    // EndRaces doesn't find it again a second later.
    call.db.Run("UPDATE races SET status = 2, finishedAt = ? WHERE id = ?", call.now, id);
    const auto room = Room(call, id);
    const auto winner = std::ranges::find(room.racers, 1, &NRacer::place);
    if (winner == room.racers.end()) return;
    const int64_t prize = Race::Prize(room.bet, room.racers.size());
    // The winner may have deleted his account while the race ran. Then nobody gets the prize, but
    // the others still hear of the end.
    if (Exists(call, winner->id)) Deliver(call, winner->id, "money", "Заезд: выигрыш", prize, "", id);
    NoteStakes(call, room, *winner, prize);
    TellEnd(call, room, "Заезд завершён", winner->nick + " забирает " + Fmt::Rub(prize));
}

void GiveBack(Call& call, const NRaceRoom& room, int64_t player) {
    if (Exists(call, player)) Deliver(call, player, "money", Refund, room.bet, "", room.id);
}

// Pays back those in the room that is handed over, without looking into the table again. Whoever
// was erased from that list before gets nothing, which LeaveLobbies makes use of. The time of the
// end is set here too, since CleanUp goes by it.
void Cancel(Call& call, const NRaceRoom& room, const std::string& why) {
    call.db.Run("UPDATE races SET status = 3, finishedAt = ? WHERE id = ?", call.now, room.id);
    for (auto& racer : room.racers) GiveBack(call, room, racer.id);
    TellEnd(call, room, "Заезд отменён", why);
}

// --- What players ask for ---

// The stake comes back when a race is cancelled: who opens one after the other would ring all phones for
// nothing.
void Invite(Call& call, const NRaceRoom& room) {
    // After five invitations in ten minutes the race still opens, only nobody is rung for it.
    if (!call.Within("race invitations", 5, 600)) return;
    auto others = call.server.OnlineAccounts();
    std::erase_if(others, [&](int64_t player) { return player == call.me || Chat::Blocked(call, player); });
    call.Push(others, {.type = "race",
                       .title = "Вас зовут на заезд",
                       .text = room.hostNick + " · " + std::string(Race::TrackOf(room.track).name) +
                               " · ставка " + Fmt::Short(room.bet),
                       .app = "Race",
                       .refId = room.id});
}

void Create(Call& call, const NRaceReq& request, NRaceRes& reply) {
    if (request.bet < Race::LeastBet) throw Refuse("Минимальная ставка — " + Fmt::Rub(Race::LeastBet));
    // Dividing the limit, rather than multiplying the stake, can't overflow, and keeps the stakes
    // of that many seats together within MostMoney.
    if (request.bet > MostMoney / Race::Seats.back()) throw Refuse("Слишком большая ставка");
    call.Costs(request.bet);
    if (std::ranges::find(Race::Seats, request.max) == Race::Seats.end())
        throw Refuse("Столько мест не бывает");
    if (call.db.Find("SELECT 1 FROM races WHERE status = 0 AND host = ?", call.me))
        throw Refuse("У вас уже есть открытый заезд");
    const NRacer car = Checked(call, request.car);
    // An unknown track is no reason to refuse: -1 becomes the first one, a number too large the
    // last.
    const int32_t track = std::clamp(request.track, 0, int32_t(Race::Tracks.size()) - 1);
    call.db.Run("INSERT INTO races(host, bet, track, seats, title, created, due) VALUES(?, ?, ?, ?, ?, ?, ?)",
                call.me, request.bet, track, request.max,
                Staff::Spoken(call, Engine::Strings::Cut(OneLine(request.title), NRaceReq::LongestTitle)),
                call.now, call.now + LobbyLasts);
    // Has to be read before Enter, which inserts a row of its own and would leave the racer's id
    // here.
    const int64_t id = call.db.LastId();
    Enter(call, id, car);
    reply.room = std::make_shared<NRaceRoom>(Room(call, id));
    Invite(call, *reply.room);
}

// Whoever comes and goes again and again rings once. The other event only brings their pages up to date.
void TellOfRacer(Call& call, const NRaceRoom& room, const NRaceRoom& now) {
    // Goes over the racers from before the entry, so the newcomer isn't told of himself, while the
    // text takes him from the end of the new list. Those with a block between them and him get the
    // silent event instead, and their page still shows him.
    const bool rings = call.Within("comes into race " + std::to_string(room.id), 1, LobbyLasts);
    const auto news = News(room, "racejoin", "В вашем заезде новый гонщик",
                           now.racers.back().nick + " · " + std::to_string(now.racers.size()) + " из " +
                               std::to_string(now.max));
    for (auto& racer : room.racers)
        call.Push(racer.id, rings && !Chat::Blocked(call, racer.id) ? news : News(room, "raceleave", "", ""));
}

void Join(Call& call, const NRaceReq& request, NRaceRes& reply) {
    const auto room = Lobbied(call);
    call.Costs(room.bet);
    if (std::ranges::count(room.racers, call.me, &NRacer::id)) throw Refuse("Вы уже в этом заезде");
    if (std::ssize(room.racers) >= room.max) throw Refuse("Все места заняты");
    Enter(call, room.id, Checked(call, request.car));
    const auto now = Room(call, room.id);
    // The room is read again after entering, so the newcomer is counted: with 4 seats the fourth
    // entry starts the race, without waiting for the host.
    if (std::ssize(now.racers) == now.max)
        Start(call, room.id);
    else
        TellOfRacer(call, room, now);
    // Read once more, because Start has changed status, times and places since.
    reply.room = std::make_shared<NRaceRoom>(Room(call, room.id));
}

// Nobody needs a note of it, but the others see his place free.
void Withdraw(Call& call, NRaceRoom& room, int64_t player) {
    // The leaver is taken out of the table and of the caller's room, and only then the rest are
    // told, so he gets no news of it. No money moves here; the caller decides about the stake.
    call.db.Run("DELETE FROM racers WHERE race = ? AND player = ?", room.id, player);
    std::erase_if(room.racers, [=](auto& racer) { return racer.id == player; });
    Tell(call, room, News(room, "raceleave", "", ""));
}

// Takes the room by value, as Withdraw erases from it. When the host goes, the whole race is
// cancelled, and he gets his stake back there among the others. Anyone else is paid on his own,
// and the lobby goes on.
void StepOut(Call& call, NRaceRoom room, int64_t player) {
    if (room.host == player) return Cancel(call, room, "Организатор отменил заезд — ставки возвращены");
    Withdraw(call, room, player);
    GiveBack(call, room, player);
}

void Leave(Call& call, const NEmpty&, NRaceRes&) {
    const auto room = Lobbied(call);
    // StepOut pays back whomever it is given, so somebody who never entered must be stopped here.
    if (!std::ranges::count(room.racers, call.me, &NRacer::id)) throw Refuse("Вас нет в этом заезде");
    StepOut(call, room, call.me);
}

void StartNow(Call& call, const NEmpty&, NRaceRes& reply) {
    const auto room = Lobbied(call);
    if (room.host != call.me) throw Refuse("Старт даёт организатор");
    // The seats needn't all be taken, but with a single racer there would be no one to win from.
    if (room.racers.size() < 2) throw Refuse("Нужны хотя бы два гонщика");
    Start(call, room.id);
    reply.room = std::make_shared<NRaceRoom>(Room(call, room.id));
}

// --- What happens by itself ---

std::vector<int64_t> Due(Call& call, int32_t status) {
    return call.db.Numbers("SELECT id FROM races WHERE status = ? AND due <= ?", status, call.now);
}

// The ids are collected before anything is changed. Finish and Cancel both move the race out of
// the status that was asked for, so it is paid once and not again at the next second.
void EndRaces(Call& call) {
    for (const int64_t id : Due(call, Live)) Finish(call, id);
    for (const int64_t id : Due(call, Lobby))
        Cancel(call, Room(call, id), "Соперники не собрались — ставки возвращены");
}

// After a clock that was ahead: stakes are paid when the race is over.
void MendTimes(Call& call) {
    // Keeps the time that was left from the last step and counts it from now. SQLite works out all
    // new values from the old row: with now 1000, a lobby created at 5000 and due at 8600 gets due
    // 4600 and created 1000. Its startAt of 0 stays 0, as the smaller one is taken.
    call.db.Run(
        "UPDATE races SET due = due - max(created, startAt) + ?1, created = min(created, ?1), "
        "startAt = min(startAt, ?1) WHERE status <= ?2 AND max(created, startAt) > ?1",
        call.now, Live);
}

std::vector<int64_t> LobbiesOf(Call& call, int64_t player) {
    return call.db.Numbers(
        "SELECT race FROM racers JOIN races ON races.id = race WHERE player = ? AND status = 0", player);
}

// Who goes or begins anew leaves the lobbies that he waits in. Running races end without him.
void LeaveLobbies(Call& call, int64_t player) {
    // Unlike StepOut this gives the leaver no stake back. He is withdrawn first, which erases him
    // from the room, so that Cancel, if he was the host, pays only those who remain.
    for (const int64_t id : LobbiesOf(call, player)) {
        auto room = Room(call, id);
        Withdraw(call, room, player);
        if (room.host == player) Cancel(call, room, "Организатор ушёл — ставки возвращены");
    }
}

void CleanUp(Database& db, int64_t now) {
    // Kept twice as long as List shows them. LostInADay looks a whole day back into these rows, so
    // they must not go sooner than that; the racers go with their race by the cascade.
    db.Run("DELETE FROM races WHERE status >= 2 AND finishedAt < ?", now - 2 * ResultsLast);
}

// The number in place of {} is what Lobbied reads as the argument of the call.
void AddRoutes(Routes& routes) {
    constexpr auto Session = Routes::Access::Session;
    routes.Get<NRaceRes>("/api/races", List);
    routes.Post<NRaceReq, NRaceRes>("/api/races", Create);
    routes.Post<NRaceReq, NRaceRes>("/api/races/{}/join", Join);
    routes.Post<NEmpty, NRaceRes>("/api/races/{}/leave", Leave, Session, Transaction::Safe);
    routes.Post<NEmpty, NRaceRes>("/api/races/{}/start", StartNow, Session, Transaction::Safe);
}

void StepOutOfLobbies(Call& call, int64_t player) {
    for (const int64_t id : LobbiesOf(call, player)) StepOut(call, Room(call, id), player);
}

}  // namespace

// Leaving and losing all drop the stakes that wait in lobbies, while a frozen player gets his back
// through StepOut. Running races are touched by none of the three and end by their due time.
Feature RacesFeature() {
    return {.tables = Tables,
            .routes = {AddRoutes},
            .eachSecond = {EndRaces},
            .clockSetBack = {MendTimes},
            .cleanUp = {CleanUp},
            .leaves = {LeaveLobbies},
            .losesAll = {LeaveLobbies},
            .frozen = {StepOutOfLobbies}};
}

}  // namespace Server
