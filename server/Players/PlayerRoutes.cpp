// Players: what a phone tells of its player, and what others are shown of him.
#include <map>
#include <set>

#include "Engine/Strings.h"
#include "Game/Company/Shares.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Net/Wire/WireInbox.h"
#include "server/Brand/Brands.h"
#include "server/Deals/CarNumbers.h"
#include "server/Deals/Deals.h"
#include "server/Exchange/Exchange.h"
#include "server/LinesKept.h"
#include "server/Players/Visits.h"
#include "server/Season/Count.h"
#include "server/Season/Season.h"
#include "server/Service/BookOfService.h"
#include "server/Shows/Celebrate.h"
#include "server/Shows/GrantVip.h"

namespace Server {
namespace {

constexpr size_t MaxDocs = 300'000, MaxGarage = 2'000'000;  // bytes of JSON
constexpr int64_t ClockSlack = 10;  // seconds by which a phone's clock may be ahead of ours
constexpr int TopLength = 100, MostFound = 30, ShownBook = 6;

void KeepShowrooms(Call& call, const std::vector<NPropInfo>& props) {
    call.db.Run("DELETE FROM showrooms WHERE player = ?", call.me);
    for (auto& prop : props)
        if (Data::Has(Data::Props(), prop.type) && Data::At(Data::Props(), prop.type).effect == 1 &&
            Data::Has(Data::Regions(), prop.region))
            call.db.Run("INSERT OR IGNORE INTO showrooms(player, region) VALUES(?, ?)", call.me, prop.region);
}

// Others' phones believe what a key says: only those that a brand has on record stay. Returns whether all do.
bool KeepDesigns(Call& call, NGarage& garage) {
    std::map<std::string, bool> known;
    bool all = true;
    for (auto& car : garage.cars) {
        if (car.cm.empty()) continue;
        const auto [design, isNew] = known.try_emplace(car.cm);
        if (isNew) design->second = known.size() <= NGarage::MostCars && IsDesign(call, car.cm);
        if (design->second) continue;
        car.cm.clear();
        all = false;
    }
    return all;
}

void KeepGarage(Call& call, const std::string& text) {
    auto garage = Engine::Json::Read<NGarage>(text);
    if (text.size() > MaxGarage || !garage) throw Refuse("Гараж не разобран");
    call.db.Run("UPDATE papers SET garage = ? WHERE account = ?",
                KeepDesigns(call, *garage) ? text : Engine::Json::Write(*garage), call.me);
    std::set<int32_t> models;
    for (auto& car : garage->cars) models.insert(car.model);
    call.db.Run("DELETE FROM models_owned WHERE account = ?", call.me);
    for (int32_t model : models)
        if (IsModel(model))
            call.db.Run("INSERT INTO models_owned(account, model) VALUES(?, ?)", call.me, model);
    KeepShowrooms(call, garage->propList);
}

// "=" stands for a text that has not changed.
void Snapshot(Call& call, const NSnapReq& s, NRes&) {
    const auto before = call.db.Find("SELECT bankruptUntil FROM accounts WHERE id = ?", call.me);
    if (s.bankruptUntil > call.now && s.bankruptUntil > before.Number(0)) Exchange::Inherit(call, call.me);
    call.db.Run(
        "UPDATE accounts SET level = ?, region = ?, avatar = ?, bizForm = ?, netWorth = ?, carsCount = ?, "
        "bankruptUntil = ?, bizName = ?, bizIncome = ?, safe = ?, seen = ? WHERE id = ?",
        std::clamp(s.level, 1, Data::MaxLevel), s.region, s.avatar, s.bizForm,
        std::clamp<int64_t>(s.netWorth, 0, MostMoney), s.carsCount, s.bankruptUntil,
        Engine::Strings::Cut(OneLine(s.bizName), 60),
        std::clamp<int64_t>(s.bizIncome, 0, Game::Shares::MostIncomeHour),
        std::clamp<int64_t>(s.safe, 0, MostMoney), call.now, call.me);
    call.db.Run("INSERT OR IGNORE INTO papers(account) VALUES(?)", call.me);
    if (s.docs != "=") {
        if (s.docs.size() > MaxDocs) throw Refuse("Документы слишком большие");
        call.db.Run("UPDATE papers SET docs = ? WHERE account = ?", s.docs, call.me);
        TakeName(call, Engine::Json::Read<NDocs>(s.docs).value_or(NDocs()));
    }
    if (s.garage != "=") KeepGarage(call, s.garage);
    LevelOfInvited(call, s.level);
    CountWithoutLine(call);
    BeginVip(call);
}

void KeepEvents(Call& call, const NEventsReq& request, NRes&) {
    if (request.events.size() > 2000) throw Refuse("Слишком много событий");
    // A phone that got no answer sends its lines again: only what is new counts.
    size_t bytes = 0;
    for (auto& event : request.events) {
        const auto text = Engine::Strings::Cut(event.text, NGameEvent::LongestText);
        if (call.db.Run(
                "INSERT INTO journal(account, time, amount, text) SELECT ?1, ?2, ?3, ?4 WHERE NOT EXISTS "
                "(SELECT 1 FROM journal WHERE account = ?1 AND time = ?2 AND amount = ?3 AND text = ?4)",
                call.me, event.time, event.amount, text)) {
            bytes += BytesOfLine(text);
            TellOfBox(call, event.text);
            CountLine(call, event.text, event.amount);
        }
    }
    LimitLines(call, bytes);
}

void CountEvent(Call& call, const NEventReq& request, NRes&) {
    if (request.amount < 1 || request.amount >= MostMoney) throw Refuse("Неверная сумма");
    LimitLines(call, BytesOfLine(request.kind));  // a new kind is kept for ever
    // A phone that got no answer sends its report again. The number is the time in milliseconds: after our clock was ahead
    // and is set right, new reports have smaller ones than the last.
    const bool isNew = call.db.Run(
        "INSERT INTO counters(account, kind, amount, report) VALUES(?1, ?2, ?3, ?4) "
        "ON CONFLICT DO UPDATE SET amount = amount + excluded.amount, "
        "report = iif(excluded.report = 0, report, excluded.report) "
        "WHERE excluded.report = 0 OR excluded.report > report OR (excluded.report <= ?5 AND report > ?5)",
        call.me, Engine::Strings::Cut(request.kind, 40), request.amount, request.number,
        (call.now + ClockSlack) * 1000);
    if (!isNew) return;
    if (request.kind != "deposit") Count(call, call.me, request.kind, request.amount);  // known already
}

// In the live auction only the seller knows what his car is like. His phone has told that before, and tells nothing
// else while it is switched off.
void LeaveOutLots(Call& call, int64_t player, std::vector<NCar>& cars) {
    for (const int64_t id : call.db.Numbers(
             "SELECT car ->> 'id' FROM deals WHERE seller = ? AND kind = 2 AND status = 0", player))
        std::erase_if(cars, [=](auto& car) { return car.id == id; });
}

// Cars and possessions are for everybody to see; what is on the accounts is not.
std::string PublicGarage(Call& call, int64_t player, const std::string& text) {
    auto all = Engine::Json::Read<NGarage>(text);
    if (!all) return "";
    NGarage shown;
    shown.cars = std::move(all->cars);
    LeaveOutLots(call, player, shown.cars);
    for (auto& car : shown.cars) car.pts = TitleAsSeen(car.pts);
    shown.props = all->props;
    shown.plates = all->plates;
    return Engine::Json::Write(shown);
}

void Profile(Call& call, NPlayerRes& reply) {
    int64_t id = Engine::Strings::ToInt(call.arg).value_or(0);
    reply.player = std::make_shared<NPlayer>(Card(call, id));
    auto texts = call.db.Find("SELECT docs, garage FROM papers WHERE account = ?", id);
    // A name that nobody may see does not stand in his documents either.
    const auto docs = Engine::Json::Read<NDocs>(texts.Text(0)).value_or(NDocs());
    const auto name = docs.last + " " + docs.first + " " + docs.middle;
    if (id == call.me || !Obscene(name)) reply.player->docs = texts.Text(0);
    reply.player->garage = id == call.me ? texts.Text(1) : PublicGarage(call, id, texts.Text(1));
    reply.listings = OpenListings(call, id);
    reply.reviews = ReviewsOf(call, id);
    reply.player->gsB = Service::BookOf(call, id, ShownBook);
}

void Search(Call& call, NSearchRes& reply) {
    call.Limit("search", 20, 20);
    const auto typed = Engine::Strings::Trim(call.Query("q"));
    const int64_t id = Engine::Strings::ToInt(typed).value_or(0);
    if (Engine::Strings::Length(typed) < 2 && !id) return;
    for (auto row = call.db.Find("SELECT id FROM accounts WHERE found(?1, search) OR id = ?2 "
                                 "ORDER BY id = ?2 DESC, seen DESC LIMIT ?3",
                                 typed, id, MostFound);
         row; row.Next())
        reply.players.push_back(Card(call, row.Number(0)));
}

// ---- Rankings

struct Ranking {
    std::string_view by;
    const char *list, *before;  // the ranking, and how many stand before a player
};
// ?1 is the present time, by which a ban may be over.
#define FREE "bannedUntil != 0 AND bannedUntil <= ?1"
#define RANKING(by, value)                                                              \
    {by, "SELECT id FROM accounts WHERE " FREE " ORDER BY " value " DESC, id LIMIT ?2", \
     "SELECT count(*) FROM accounts, (SELECT id AS me, " value                          \
     " AS mine FROM accounts WHERE id = ?2) "                                           \
     "WHERE " FREE " AND (" value " > mine OR (" value " = mine AND id < me))"}
constexpr Ranking rankings[] = {
    RANKING("networth", "netWorth"),
    RANKING("level", "level"),
    RANKING("deals", "deals"),
    RANKING("rating", "(ratingSum * 1.0 / max(ratingCount, 1))"),
    RANKING("bp", "bp"),
};
#undef RANKING
#undef FREE

void Top(Call& call, NTopRes& reply) {
    std::string by = call.Query("by");
    const auto* ranking = std::ranges::find(rankings, by, &Ranking::by);
    if (ranking == std::end(rankings)) ranking = rankings;
    reply.by = ranking->by;
    for (auto row = call.db.Find(ranking->list, call.now, TopLength); row; row.Next())
        reply.players.push_back(Card(call, row.Number(0)));
    reply.myRank = static_cast<int32_t>(call.db.Find(ranking->before, call.now, call.me).Number(0)) + 1;
}

void CarCounts(Call& call, NCarCounts& reply) {
    reply.counts.resize(Data::Cars().size());
    for (auto row = call.db.Find("SELECT model, count(*) FROM models_owned GROUP BY model"); row; row.Next())
        if (auto model = static_cast<size_t>(row.Number(0)); model < reply.counts.size())
            reply.counts[model] = static_cast<int32_t>(row.Number(1));
}

}  // namespace

void AddPlayerRoutes(Routes& routes) {
    routes.Post<NSnapReq, NRes>("/api/me/snapshot", Snapshot, Routes::Access::Session, Transaction::Fast,
                                1 << 20);
    routes.Post<NEventsReq, NRes>("/api/me/events", KeepEvents);
    routes.Post<NEventReq, NRes>("/api/event", CountEvent);
    routes.Get<NSearchRes>("/api/players/search", Search);
    routes.Get<NPlayerRes>("/api/players/{}", Profile);
    routes.Get<NTopRes>("/api/top", Top);
    routes.Get<NCarCounts>("/api/cars/counts", CarCounts);
}

}  // namespace Server
