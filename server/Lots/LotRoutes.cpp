// The state's auctions: cars and sea containers. Phones make up most lots; here all players bid on the same
// ones, and bots keep a lonely player company.
#include <algorithm>

#include "Core/Art.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Trade/Boxes.h"
#include "Game/Trade/Lots.h"
#include "server/Lots/Lots.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

constexpr int64_t Longest = 900, ShownAfterwards = 600;  // seconds
constexpr int32_t CarLasts[] = {240, 421}, BoxLasts[] = {150, 261};
constexpr int64_t LastMoments = 20, TutorEnds = 10;
constexpr int32_t SoonestBot = 8, LatestBot = 25;
constexpr int32_t FirstWord[] = {6, 21}, NextWord[] = {40, 121};  // of onlookers
constexpr int MostRunning[] = {10, 6}, MostOfModel = 2, MostLessonCars = 5, LessonCarsAtOnce = 3;
constexpr double BuyNowShare = 0.75;
// Two who want the same car may well go beyond what it is worth. Whoever goes further will not pay: money is
// due only when the car arrives.
constexpr int64_t MostTimesWorth = 3;
// So many may one player lead or have won in the last ten minutes: he, too, pays only for what arrives.
constexpr int64_t MostOfOne[] = {5, 3};
constexpr const char* TooManyOfOne[] = {
    "Вы уже лидируете в торгах за пять машин или выиграли их — дайте купить и другим",
    "Вы уже лидируете в торгах за три контейнера или выиграли их — дайте купить и другим"};
constexpr int32_t MostHistory = 50;
// Every phone reads all comments again and again.
constexpr int MostComments = 30;
constexpr double CommentTime = 600;  // seconds

// Bots bid and onlookers talk when anybody is there to see it. Not every phone holds its line open, but all
// tell of themselves each minute.
bool SomebodyPlays(Call& call) {
    return call.server.OnlineCount() > 0 ||
           call.db.Find("SELECT max(seen) FROM accounts").Number(0) > call.now - 120;
}

// A row of the table. The car itself is a ::Lot, as phones write it.
struct Lot {
    int64_t id = 0, owner = 0, ends = 0, leader = 0, current = 0, start = 0, step = 0, buyNow = 0, bids = 0,
            worth = 0;
    int32_t kind = 0;
    bool finished = false;
    std::string nick;

    int64_t LeastBid() const { return bids > 0 ? current + step : start; }
};

Lot Find(Call& call, int64_t id) {
    auto row = call.db.Find(
        "SELECT id, owner, ends, leader, current, start, step, buyNow, bids, worth, kind, finished, "
        "leaderNick FROM lots WHERE id = ?",
        id);
    if (!row) throw Refuse("Лот уже закрыт");
    Lot lot{row.Number(0), row.Number(1), row.Number(2), row.Number(3), row.Number(4),
            row.Number(5), row.Number(6), row.Number(7), row.Number(8), row.Number(9)};
    lot.kind = static_cast<int32_t>(row.Number(10));
    lot.finished = row.Number(11) != 0;
    lot.nick = row.Text(12);
    return lot;
}

Lot Running(Call& call) {
    const auto lot = Find(call, Engine::Strings::ToInt(call.arg).value_or(0));
    if (lot.finished || lot.ends <= call.now || (lot.owner && lot.owner != call.me))
        throw Refuse("Торги завершены");
    return lot;
}

void Tell(Call& call, const Lot& lot, const std::vector<int64_t>& players) {
    NEvt event{.type = "lot", .app = lot.kind == Boxes ? "Containers" : "Auction"};
    event.refId = lot.id;
    call.Push(lot.owner ? std::vector{lot.owner} : players, event);
}
void Tell(Call& call, const Lot& lot) { Tell(call, lot, call.server.OnlineAccounts()); }

// Bots bid all the time, and each phone that hears of it asks for all lots. Where many play, only those who
// bid on the lot hear of a bot; the others look every few seconds while they watch.
void TellOfBot(Call& call, const Lot& lot) {
    constexpr int few = 50;
    if (call.server.OnlineCount() <= few) return Tell(call, lot);
    const auto bidders =
        call.db.Numbers("SELECT DISTINCT player FROM lot_bids WHERE lot = ? AND player > 0", lot.id);
    Tell(call, lot, bidders);
}

// ---- The list

std::vector<NBid> History(Call& call, int64_t lot) {
    std::vector<NBid> bids;
    for (auto row = call.db.Find(
             "SELECT player, amount, time, nick FROM lot_bids WHERE lot = ? ORDER BY id DESC LIMIT ?", lot,
             MostHistory);
         row; row.Next())
        bids.push_back({row.Number(0), row.Number(1), row.Number(2), row.Text(3)});
    return bids;
}

std::vector<NComment> Comments(Call& call, int64_t lot) {
    std::vector<NComment> comments;
    for (auto row = call.db.Find(
             "SELECT id, player, time, nick, text, avatar FROM lot_comments WHERE lot = ? ORDER BY id", lot);
         row; row.Next())
        comments.push_back({row.Number(0), row.Number(1), row.Number(2), row.Text(3), row.Text(4),
                            static_cast<int32_t>(row.Number(5))});
    return comments;
}

void FillList(Call& call, int32_t kind, NLotsRes& reply) {
    reply.bots = true;
    reply.online = call.server.OnlineCount();
    reply.now = call.now;
    for (auto row = call.db.Find(
             "SELECT id, created, ends, leader, current, start, step, buyNow, bids, region, pub, "
             "secret, leaderNick, result, finished, owner FROM lots WHERE kind = ? AND (owner = 0 OR owner = "
             "?) ORDER BY id",
             kind, call.me);
         row; row.Next()) {
        NLot lot{row.Number(0), row.Number(1), row.Number(2), row.Number(3),
                 row.Number(4), row.Number(5), row.Number(6), row.Number(7)};
        lot.kind = kind;
        lot.bids = static_cast<int32_t>(row.Number(8));
        lot.region = static_cast<int32_t>(row.Number(9));
        lot.pub = row.Text(10);
        lot.leaderNick = row.Text(12);
        lot.result = row.Text(13);
        lot.finished = row.Number(14) != 0;
        lot.mine = row.Number(15) != 0;
        if (lot.finished) lot.secret = row.Text(11);
        lot.history = History(call, lot.id);
        lot.comments = Comments(call, lot.id);
        reply.lots.push_back(std::move(lot));
    }
}

void List(Call& call, NLotsRes& reply) {
    FillList(call, static_cast<int32_t>(std::clamp<int64_t>(call.QueryNumber("kind"), Cars, Boxes)), reply);
}

// ---- New lots

// Whoever has won some of his lessons' cars gets fewer lots: all that could still be won are counted.
// Lots that have become too dear for him make way.
bool RoomForLesson(Call& call, int64_t purse) {
    call.db.Run("DELETE FROM lots WHERE owner = ? AND finished = 0 AND bids = 0 AND start > ?", call.me,
                std::max(purse, Game::CheapestLesson));
    const auto cars = call.db.Find(
        "SELECT (SELECT count(*) FROM lots WHERE owner = a.id AND finished = 0), lessonCars FROM accounts a "
        "WHERE id = ?",
        call.me);
    const int64_t running = cars.Number(0), won = cars.Number(1);
    return running < LessonCarsAtOnce && won + running < MostLessonCars;
}

bool Room(Call& call, int32_t kind) {
    return call.db.Find("SELECT count(*) FROM lots WHERE owner = 0 AND finished = 0 AND kind = ?", kind)
               .Number(0) < MostRunning[kind];
}

constexpr auto NoLot = "Лот не разобран", Enough = "Лотов уже достаточно";

template <class Record>
Record Read(const std::string& json) {
    auto record = json.size() <= NSpawnReq::LongestRecord ? Engine::Json::Read<Record>(json) : std::nullopt;
    if (!record) throw Refuse(NoLot);
    return std::move(*record);
}

// Everybody reads what stands in a lot: of what a phone proposes only some numbers go into the new record, each
// within what a phone may draw.

// Phones say which model they would like to see. What state it is in is drawn here, so that whoever has proposed
// it knows no more than the others.
NewLot ProposedCar(Call& call, const NSpawnReq& r) {
    const auto proposed = Read<::Lot>(r.secret);
    const auto* model = Data::Has(Data::Cars(), proposed.model)
                            ? &Data::Cars()[static_cast<size_t>(proposed.model)]
                            : nullptr;
    if (!model || model->spawn <= 0) throw Refuse(NoLot);
    if (std::ranges::count(ModelsWithEnough(call), proposed.model)) throw Refuse(Enough);
    auto& chance = Engine::Random::Shared();
    ::Lot car;
    car.model = proposed.model;
    car.region = Data::Has(Data::Regions(), proposed.region) ? proposed.region : Card(call, call.me).region;
    car.color = std::clamp(proposed.color, 0, static_cast<int32_t>(Art::CarColorName.size()) - 1);
    // Three of four such models are proposed by phones that look for something cheap.
    const bool cheap = model->p0 <= Game::CheapCap && chance.Sample() < 0.75;
    Game::DrawCar(car, cheap, chance);
    auto lot = Priced(car, Game::PerfectPrice(car));
    lot.duration = chance.Range(CarLasts[0], CarLasts[1]);
    return lot;
}

// What is inside is decided here, so that whoever has proposed it knows no more than the others.
NewLot ProposedBox(Call& call, const NSpawnReq& r) {
    const auto proposed = Read<CargoBox>(r.secret);
    if (Game::BoxPool(proposed.origin).empty()) throw Refuse(NoLot);
    auto& chance = Engine::Random::Shared();
    CargoBox box;
    box.origin = proposed.origin;
    box.size = proposed.size == 40 ? 40 : 20;  // feet
    box.ship = chance.Pick(Game::Ships());
    box.port = Data::At(Game::BoxPorts(), box.origin);
    Game::FillBox(box, chance);
    const int32_t home = Card(call, call.me).region;
    auto lot = Priced(box, Game::BoxExpected(box.origin, home));
    lot.region = home;
    lot.duration = chance.Range(BoxLasts[0], BoxLasts[1]);
    return lot;
}

NewLot Lesson(Call& call, const NSpawnReq& r) {
    const int64_t purse =
        r.purse >= 0 ? r.purse : call.db.Find("SELECT money FROM accounts WHERE id = ?", call.me).Number(0);
    if (!RoomForLesson(call, purse)) throw Refuse(Enough);
    auto lot = LessonCar(call, purse);
    lot.duration = Longest;
    return lot;
}

void Spawn(Call& call, const NSpawnReq& r, NRes&) {
    if ((r.kind != Cars && r.kind != Boxes) || (r.tutor && r.kind != Cars)) throw Refuse(NoLot);
    if (r.tutor) return AddLot(call, Lesson(call, r));
    if (!Room(call, r.kind)) throw Refuse(Enough);
    AddLot(call, r.kind == Boxes ? ProposedBox(call, r) : ProposedCar(call, r));
}

// ---- Bidding

void Place(Call& call, const Lot& lot, int64_t player, const std::string& nick, int64_t amount) {
    const int64_t ends = lot.owner ? call.now + TutorEnds : std::max(lot.ends, call.now + LastMoments);
    call.db.Run(
        "UPDATE lots SET current = ?, leader = ?, leaderNick = ?, bids = bids + 1, ends = ?, nextBot = ? "
        "WHERE id = ?",
        amount, player, nick, ends, call.now + Engine::Random::Shared().Range(SoonestBot, LatestBot), lot.id);
    call.db.Run("INSERT INTO lot_bids(lot, player, amount, time, nick) VALUES(?, ?, ?, ?, ?)", lot.id, player,
                amount, call.now, nick);
    player ? Tell(call, lot) : TellOfBot(call, lot);
}

// Ended lots stay in the table for ten minutes.
void NeedFewOthers(Call& call, const Lot& lot) {
    const int64_t others =
        call.db
            .Find("SELECT count(*) FROM lots WHERE kind = ? AND leader = ? AND owner = 0 AND id != ?",
                  lot.kind, call.me, lot.id)
            .Number(0);
    if (!lot.owner && others >= MostOfOne[lot.kind]) throw Refuse(TooManyOfOne[lot.kind]);
}

bool MayBuyNow(const Lot& lot) {
    return lot.kind == Cars && lot.buyNow > 0 &&
           static_cast<double>(lot.current) < BuyNowShare * static_cast<double>(lot.buyNow);
}

void Bid(Call& call, const NBidReq& request, NLotsRes& reply) {
    const auto lot = Running(call);
    if (lot.leader == call.me) throw Refuse("Ваша ставка уже лидирует");
    if (request.amount < lot.LeastBid())
        throw Refuse("Ставка должна быть не меньше " + Fmt::Rub(lot.LeastBid()));
    if (request.amount > MostTimesWorth * lot.worth) throw Refuse("Слишком большая ставка");
    if (MayBuyNow(lot) && request.amount >= lot.buyNow)
        throw Refuse("Это не дешевле выкупа: машину можно забрать сразу за " + Fmt::Rub(lot.buyNow));
    NeedFewOthers(call, lot);
    Place(call, lot, call.me, Card(call, call.me).nick, request.amount);
    FillList(call, lot.kind, reply);
}

// The winner's phone takes the money when the car arrives there.
void End(Call& call, const Lot& lot) {
    const auto price = Fmt::Rub(lot.current);
    const auto result = lot.bids < 1
                            ? "Ставок не было — лот снят с торгов"
                            : "Победил " + Engine::Strings::Replace(lot.nick, "_", " ") + " — " + price;
    call.db.Run("UPDATE lots SET finished = 1, ends = ?, result = ? WHERE id = ?", call.now, result, lot.id);
    if (lot.owner && lot.leader > 0)
        call.db.Run("UPDATE accounts SET lessonCars = lessonCars + 1 WHERE id = ?", lot.leader);
    if (lot.leader > 0)
        Deliver(call, lot.leader, lot.kind == Boxes ? "box" : "lot",
                lot.kind == Boxes ? "Контейнер с торгов" : "Машина с аукциона", lot.current,
                call.db.Find("SELECT secret FROM lots WHERE id = ?", lot.id).Text(0), lot.id);
    Tell(call, lot);
}

void BuyNow(Call& call, const NEmpty&, NLotsRes& reply) {
    auto lot = Running(call);
    if (lot.kind == Boxes) throw Refuse("Выкупа нет: только торги");
    if (!MayBuyNow(lot)) throw Refuse("Выкуп уже недоступен");
    NeedFewOthers(call, lot);
    Place(call, lot, call.me, Card(call, call.me).nick, lot.buyNow);
    End(call, Find(call, lot.id));
    FillList(call, lot.kind, reply);
}

void Comment(Call& call, const NCommentReq& request, NLotsRes& reply) {
    Staff::NeedVoice(call);
    call.Limit("lot comment", 5, 20);
    call.Limit("lot comments", MostComments, CommentTime, "Слишком много комментариев — попробуйте позже");
    const auto lot = Running(call);
    const auto text = Engine::Strings::Cut(Engine::Strings::Trim(request.text), NCommentReq::LongestText);
    if (text.empty()) throw Refuse("Введите комментарий");
    const auto card = Card(call, call.me);
    call.db.Run("INSERT INTO lot_comments(lot, player, time, nick, text, avatar) VALUES(?, ?, ?, ?, ?, ?)",
                lot.id, call.me, call.now, card.nick, text, card.avatar);
    Tell(call, lot);
    FillList(call, lot.kind, reply);
}

::Lot CarOf(Call& call, int64_t lot) {
    const auto secret = call.db.Find("SELECT secret FROM lots WHERE id = ?", lot).Text(0);
    return Engine::Json::Read<::Lot>(secret).value_or(::Lot());
}

// Bots rest with the server, and while nobody plays. The next one bids what they would have come to meanwhile.
int64_t BidOfBot(Call& call, const Lot& lot) {
    constexpr int64_t usualPause = (SoonestBot + LatestBot) / 2;
    const auto bot = call.db.Find("SELECT nextBot, botMax FROM lots WHERE id = ?", lot.id);
    const int64_t missed = (std::min(call.now, lot.ends) - bot.Number(0)) / usualPause,
                  most = (bot.Number(1) - lot.LeastBid()) / std::max<int64_t>(1, lot.step);
    return lot.LeastBid() + std::min(missed, most) * lot.step;
}

// Nobody outbids himself, nor does the seller bid for his own car.
void BotBid(Call& call, int64_t id) {
    const auto lot = Find(call, id);
    auto names = Data::BotBidders();
    std::erase(names, lot.nick);
    if (lot.kind == Cars) std::erase(names, Game::SellerOf(CarOf(call, id)));
    Place(call, lot, 0, Engine::Random::Shared().Pick(names), BidOfBot(call, lot));
}

// The only clue to what a car hides, and not always an honest one. Phones see it when they look the next
// time: it is not worth an event for everybody.
void OnlookerSpeaks(Call& call, int64_t id) {
    auto& chance = Engine::Random::Shared();
    const auto text = Reviews::LotComment(CarOf(call, id), chance);
    if (!call.db.Find("SELECT 1 FROM lot_comments WHERE lot = ? AND text = ?", id, text))
        call.db.Run(
            "INSERT INTO lot_comments(lot, player, time, nick, text, avatar) VALUES(?, 0, ?, ?, ?, ?)", id,
            call.now, Reviews::PersonName(chance, chance.Sample() < 0.25), text, 100 + chance.Next(64));
    call.db.Run("UPDATE lots SET nextWord = ? WHERE id = ?",
                call.now + chance.Range(NextWord[0], NextWord[1]), id);
}

}  // namespace

void AddLot(Call& call, const NewLot& lot) {
    call.db.Run(
        "INSERT INTO lots(kind, maker, created, ends, current, start, step, buyNow, region, pub, secret, "
        "botMax, worth, nextBot, nextWord, owner) VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        lot.kind, call.me, call.now, call.now + lot.duration, lot.start, lot.start, lot.step, lot.buyNow,
        lot.region, lot.pub, lot.secret, lot.botMax, lot.worth,
        call.now + Engine::Random::Shared().Range(SoonestBot, LatestBot),
        call.now + Engine::Random::Shared().Range(FirstWord[0], FirstWord[1]), lot.tutor ? call.me : 0);
    Tell(call, Find(call, call.db.LastId()));
}

std::vector<int64_t> ModelsWithEnough(Call& call) {
    return call.db.Numbers(
        "SELECT pub ->> 'model' AS offered FROM lots WHERE owner = 0 AND finished = 0 AND kind = ? "
        "GROUP BY offered HAVING count(*) >= ?",
        Cars, MostOfModel);
}

void DropLotBids(Call& call, int64_t player) {
    for (int64_t id : call.db.Numbers("SELECT id FROM lots WHERE leader = ? AND finished = 0", player)) {
        call.db.Run("DELETE FROM lot_bids WHERE lot = ?", id);
        call.db.Run("UPDATE lots SET current = start, leader = 0, leaderNick = '', bids = 0 WHERE id = ?",
                    id);
        Tell(call, Find(call, id));
    }
}

void MendLotTimes(Call& call) {
    call.db.Run(
        "UPDATE lots SET ends = min(ends, ?1), nextBot = min(nextBot, ?2) WHERE ends > ?1 OR nextBot > ?2",
        call.now + Longest, call.now + LatestBot);
}

void TickLots(Call& call) {
    const bool played = SomebodyPlays(call);
    // Where a player leads, also for a lot whose time is over: else whoever closes the game would win it for its
    // starting price.
    for (int64_t id : call.db.Numbers(
             "SELECT id FROM lots WHERE finished = 0 AND owner = 0 AND nextBot <= ?1 AND nextBot < ends "
             "AND iif(bids > 0, current + step, start) <= botMax AND iif(ends > ?1, ?2, leader > 0)",
             call.now, played))
        BotBid(call, id);
    for (int64_t id : call.db.Numbers("SELECT id FROM lots WHERE finished = 0 AND ends <= ?", call.now))
        End(call, Find(call, id));
    if (played) {
        for (int64_t id : call.db.Numbers(
                 "SELECT id FROM lots WHERE finished = 0 AND kind = ? AND nextWord <= ?", Cars, call.now))
            OnlookerSpeaks(call, id);
    }
    KeepFirstCars(call);
    call.db.Run("DELETE FROM lots WHERE finished = 1 AND ends < ?", call.now - ShownAfterwards);
}

void AddLotRoutes(Routes& routes) {
    routes.Get<NLotsRes>("/api/lots", List);
    routes.Post<NSpawnReq, NRes>("/api/lots/spawn", Spawn);
    routes.Post<NBidReq, NLotsRes>("/api/lots/{}/bid", Bid);
    routes.Post<NEmpty, NLotsRes>("/api/lots/{}/buynow", BuyNow);
    routes.Post<NCommentReq, NLotsRes>("/api/lots/{}/comment", Comment);
}

}  // namespace Server
