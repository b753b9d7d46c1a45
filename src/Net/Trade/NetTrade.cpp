/*
 * Mirrors the server's car and container auctions in the player's record and sends his bids and
 * purchases there. Tick counts down two timers for each kind: one fetches the lots and hands them
 * to the sync function, the other offers the server a new lot when too few are running. Bids and
 * purchases share one path whose reply also carries lots, and its counters let a slower fetch be
 * dropped instead of undoing what the page shows. Goods won come separately, as inbox items.
 * Install sets the first timers and connects the hooks and the lot event.
 */
#include "Net/Trade/NetTrade.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Auction.h"
#include "Game/Trade/Boxes.h"
#include "Game/Trade/Lots.h"
#include "Net/Link/Events.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Screen.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"
#include "Net/Wire/LotRecords.h"

using namespace Engine;

namespace NetTrade {
namespace {

constexpr size_t EnoughCars = 10, FewCars = 4, EnoughBoxes = 6, EnoughTutorLots = 3;
// While events arrive, an open page is refreshed every 8 seconds; without them it has to ask by
// itself, every 2.
constexpr float Soon = 0.4f, WhileWatched = 8, WithoutEvents = 2;  // seconds
constexpr float ByChance = 8;  // within which a phone looks whose player is elsewhere
constexpr double NextLotIn = 90, TutorLotLasts = 900;

// The two auctions, by their kind
struct Auction {
    AppId app;
    float each;  // seconds between two looks while its app is closed
    float spawnFirst, spawnEach;
    void (*sync)(const std::vector<NLot>&);
    void (*spawn)();
};
void SpawnCar();
void SpawnBox();
// Indexed by Kind, so the rows must stay in the order Cars, Boxes.
constexpr Auction auctions[] = {
    {AppId::Auction, 20, 5, 30, SyncCars, SpawnCar},
    {AppId::Containers, 25, 8, 20, SyncBoxes, SpawnBox},
};

struct State {
    float untilLook = 0, untilSpawn = 0;
    bool loading = false;
    // The player's own deeds, which the page shows already: lots that were asked for before the last one was
    // answered may be from before it.
    int32_t underWay = 0, answered = 0;
} states[2];
std::set<int64_t> buying;

// Replaces both states whole. untilLook falls back to 0, so the next Tick that may sync looks at
// once, while the first spawn waits 5 seconds for cars and 8 for containers.
void Begin() {
    for (int kind : {Cars, Boxes}) states[kind] = {.untilSpawn = auctions[kind].spawnFirst};
    buying.clear();
}

bool Watched(int32_t kind) { return Screen::CurrentApp() == auctions[kind].app; }

void Refuse(const std::string& error) { Screen::Refuse(Strings::Literal(error)); }

std::string Route(int64_t lot, const std::string& action) {
    return "/api/lots/" + std::to_string(lot) + "/" + action;
}

// Remembers how many of the player's deeds had been answered when it asked. If that was 3 and a
// bid is answered before the lots arrive, the count is 4 and the list is dropped for a fresh one.
void Load(int32_t kind) {
    states[kind].loading = true;
    Net::Get<NLotsRes>("/api/lots?kind=" + std::to_string(kind),
                       [kind, answered = states[kind].answered, same = Game::SameRecord()](auto reply) {
                           auto& state = states[kind];
                           // Cleared before the checks, because Tick starts no look while it is
                           // set: a failed reply would otherwise stop the polling of this kind.
                           state.loading = false;
                           if (!reply->ok || !same) return;
                           // No new look is needed here: the deed's own reply brings the lots, or
                           // kicks when it is refused.
                           if (state.underWay > 0) return;
                           if (state.answered != answered) return Kick(kind);
                           BotsOn = reply->bots;
                           Online = reply->online;
                           auctions[kind].sync(reply->lots);
                           if (Watched(kind)) Game::MarkChanged();
                       });
}

// New lots ------------------------------------------------------------------------------------------------

// The lot as everybody may see it hides what the buyers are to find out.
NSpawnReq CarRequest(const std::shared_ptr<Lot>& lot) {
    NSpawnReq r{.kind = Cars, .region = lot->region};
    r.secret = Json::Write(*lot);
    // The fields are blanked in a copy, after the secret was written from the untouched lot.
    Lot shown = *lot;
    shown.cond = -1;
    shown.botMax = 0;
    r.pub = Json::Write(shown);
    r.start = lot->startPrice;
    r.step = lot->step;
    r.buyNow = lot->buyNow;
    r.tutor = lot->tutor;
    return r;
}

void Spawn(const NSpawnReq& request, std::function<void()> answered = {}) {
    Net::Post<NRes>("/api/lots/spawn", request,
                    [=, kind = request.kind, same = Game::SameRecord()](auto reply) {
                        // Runs after a refusal as well, so SpawnCar moves nextLot on even when the
                        // server made nothing. The early look follows success only.
                        if (same && answered) answered();
                        if (reply->ok) Kick(kind);
                    });
}

void SpawnCar() {
    const auto running =
        static_cast<size_t>(std::ranges::count_if(Game::S->lots, [](auto& lot) { return !lot->finished; }));
    if (running >= EnoughCars) return;
    const double now = Game::Now();
    // With fewer than 4 running lots the new one is always cheap; from 4 to 9 a draw decides.
    const bool cheap = running < FewCars || Game::R.Sample() < 0.5;
    const double duration = static_cast<double>(Game::U(cheap ? 260.0f : 240.0f, 420.0f));
    const auto lot = Game::GenLot(now, duration, cheap, false);
    auto r = CarRequest(lot);
    r.cheap = cheap;
    // A lot whose good is 100000 gets a limit between 42000 and 78000. It is set after CarRequest
    // wrote both records, so neither contains it.
    r.botMax = static_cast<int64_t>(static_cast<float>(lot->good) * Game::U(0.42f, 0.78f));
    // Sent as the seconds left, not as a point in time.
    r.duration = static_cast<int64_t>(lot->endTime - now);
    Spawn(r, [] { Game::S->nextLot = Game::Now() + NextLotIn; });
}

void SpawnBox() {
    const auto running =
        static_cast<size_t>(std::ranges::count_if(Game::S->boxes, [](auto& box) { return !box->won; }));
    if (running >= EnoughBoxes) return;
    const double now = Game::Now();
    const auto box = Game::MakeBox(now);
    // Without a box this turn is skipped; the next try comes when the spawn timer has run out
    // again.
    if (!box) return;
    NSpawnReq r{.kind = Boxes, .region = Game::S->region};
    r.secret = Json::Write(*box);
    CargoBox shown = *box;
    shown.model = -1;
    shown.year = shown.color = 0;
    r.pub = Json::Write(shown);
    r.start = box->start;
    r.step = box->step;
    r.buyNow = box->buyNow;
    // The limit rests on the origin alone, at 55 to 97 percent of BoxExpected, so it tells nothing
    // about what is in this very box.
    r.botMax =
        static_cast<int64_t>(static_cast<float>(Game::BoxExpected(box->origin)) * Game::U(0.55f, 0.97f));
    r.duration = static_cast<int64_t>(box->ends - now);
    Spawn(r);
}

}  // namespace

void SpawnTutorLots() {
    if (!CloudSave::MaySync()) return;
    // Those that he cannot pay any more, the server takes back for cheaper ones.
    const int64_t purse = Game::Spendable();
    // A lot that he leads counts at any price; otherwise its starting price must fit the purse.
    // The floor of CheapestLesson keeps the cheapest lots counted when the purse is empty, or else
    // each call would ask for three more.
    const auto payable = std::ranges::count_if(Game::S->lots, [=](auto& lot) {
        return lot->tutor && !lot->finished &&
               (lot->playerLeads || lot->startPrice <= std::max(purse, Game::CheapestLesson));
    });
    if (static_cast<size_t>(payable) >= EnoughTutorLots) return;
    // All three are requested even if one or two payable ones are left.
    for (size_t i = 0; i < EnoughTutorLots; i++) {
        auto r = CarRequest(Game::GenLot(Game::Now(), TutorLotLasts, true, true));
        r.cheap = true;
        r.duration = static_cast<int64_t>(TutorLotLasts);
        r.purse = purse;
        Spawn(r);
    }
}

void Tick(float dt) {
    if (!CloudSave::MaySync()) return;
    for (int32_t kind : {Cars, Boxes}) {
        auto& state = states[kind];
        // Both timers run on during a fetch. If this one runs out meanwhile, the next look starts
        // with the first Tick after the reply.
        state.untilLook -= dt;
        state.untilSpawn -= dt;
        if (state.untilLook <= 0 && !state.loading) {
            state.untilLook = !Watched(kind)    ? auctions[kind].each
                              : Net::Realtime() ? WhileWatched
                                                : WithoutEvents;
            Load(kind);
        }
        if (state.untilSpawn > 0) continue;
        // Restarted whatever comes of the attempt, so a full list is counted again only after the
        // whole interval.
        state.untilSpawn = auctions[kind].spawnEach;
        auctions[kind].spawn();
    }
}

// Can only shorten the wait: 5 seconds become 0.4, but 0.1 stays 0.1, so a run of kicks cannot put
// the look off.
void Kick(int32_t kind) { states[kind].untilLook = std::min(states[kind].untilLook, Soon); }

// What the player does --------------------------------------------------------------------------------------

namespace {

// Common path of bids and purchases. `then` runs before the lots are synced and the page is marked
// changed, so Buying already gives its new answer by that time.
template <class Body>
void Act(const std::string& route, int32_t kind, const Body& body, std::function<void(bool done)> then) {
    states[kind].underWay++;
    Net::Post<NLotsRes>(route, body, [=, same = Game::SameRecord()](auto reply) {
        // Both counters move for refusals too, and before the check of the record; otherwise Load
        // would go on discarding its lists.
        states[kind].underWay--;
        states[kind].answered++;
        if (!same) return;
        then(reply->ok);
        if (reply->ok) {
            auctions[kind].sync(reply->lots);
        } else {
            Refuse(reply->error);
            Kick(kind);  // a bid is shown already
        }
        Game::MarkChanged();
    });
}

}  // namespace

void Bid(int64_t lot, int32_t kind, int64_t amount) {
    Act(Route(lot, "bid"), kind, NBidReq{amount}, [](bool) {});
}

bool Buying(int64_t lot) { return buying.contains(lot); }

void BuyNow(int64_t lot, int32_t kind) {
    // A second press finds the lot in the set and sends nothing. The reply removes it, bought or
    // not, so a refused purchase can be tried again.
    if (!buying.insert(lot).second) return;
    Act(Route(lot, "buynow"), kind, NEmpty(), [lot](bool bought) {
        buying.erase(lot);
        if (bought) NetGame::PollInbox();
    });
}

// True means only that the comment was sent; a later refusal is shown when it arrives. The reply
// goes straight to SyncCars, so this serves car lots alone.
bool Comment(const std::shared_ptr<Lot>& lot, const std::string& text) {
    if (auto why = Net::NeedOnline(); !why.empty()) {
        Refuse(why);
        return false;
    }
    Net::Post<NLotsRes>(Route(lot->id, "comment"), NCommentReq{text},
                        [same = Game::SameRecord()](auto reply) {
                            if (!reply->ok) return Refuse(reply->error);
                            if (same) SyncCars(reply->lots);
                        });
    return true;
}

// What the winner gets --------------------------------------------------------------------------------------

bool ApplyWinCar(const NInbox& item) {
    const auto lot = ReadLot(item.payload);
    if (!lot) return false;
    // The price is the item's amount, not the one in the payload, and has to be in place before
    // WinLot gets the lot.
    lot->current = item.amount;
    Game::WinLot(*lot, true);
    // The lot read from the payload is a separate object, so the listed one needs the outcome
    // copied over, with the condition that its public form hid.
    if (auto shown = Game::ById(Game::S->lots, static_cast<int32_t>(item.refId))) {
        shown->result = lot->result;
        shown->playerWon = lot->playerWon;
        shown->cond = lot->cond;
    }
    return true;
}

bool ApplyWinBox(const NInbox& item) {
    const auto box = ReadBox(item.payload, true);
    if (!box) return false;
    // Won containers are spared: their ids come from Game::NextId and may happen to equal a lot's
    // number on the server.
    std::erase_if(Game::S->boxes,
                  [&](auto& b) { return !b->won && b->id == static_cast<int32_t>(item.refId); });
    const auto& origin = Data::At(Game::BoxOrigins(), box->origin);
    if (!Game::Pay(item.amount, "Контейнер " + origin + ": победа в торгах")) {
        Game::ChangeScore(-20);
        Game::Notify(AppId::Containers, "Сделка сорвалась",
                     "Не хватило денег для оплаты контейнера. Кредитный рейтинг снижен.");
        // True although nothing is delivered: the item is dealt with, and false would mean that it
        // cannot be read.
        return true;
    }
    const double now = Game::Now();
    box->id = Game::NextId();
    box->item = item.id;
    box->leader = "Вы";
    box->mine = box->won = true;
    box->current = item.amount;
    box->ends = now;
    box->arrives = now + static_cast<double>(Game::U(60, 140));
    Game::S->boxes.push_back(box);
    Game::Notify(
        AppId::Containers, "Контейнер ваш!",
        box->ship + " везёт его: " + box->port + ". Прибытие через " + Fmt::Timer(box->arrives - now) + ".");
    return true;
}

namespace {

// All phones hear of it in the same moment. If they all looked then, nobody would be answered for a while.
void HearOfLot(const NEvt& event) {
    // Any app name but "Containers" counts as cars.
    const int32_t kind = event.app == "Containers" ? Boxes : Cars;
    if (Watched(kind)) return Kick(kind);
    // A wait of 20 seconds is cut to a random one between 0.4 and 8; a wait shorter than the draw
    // stays.
    states[kind].untilLook = std::min(states[kind].untilLook, Engine::Random::Shared().Range(Soon, ByChance));
}

}  // namespace

void Install() {
    Begin();
    Hooks::Bid = Bid;
    Hooks::BuyNow = BuyNow;
    Net::On("lot", HearOfLot);
    Net::Begun.Add(Begin);
}

}  // namespace NetTrade
