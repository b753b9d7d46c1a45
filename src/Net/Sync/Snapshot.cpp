/*
 * Builds a picture of the player's record and posts it to the server. The documents and the garage
 * are each written out as one JSON text, while the level, the money and the business go as plain
 * fields. Both texts are compared with those the server last accepted, and an equal one is
 * replaced by "=". Only a good reply fills that memory, so after a failure the full text goes out
 * again.
 */
#include "Net/Sync/Snapshot.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Company/Forms.h"
#include "Game/Money/Loans.h"
#include "Game/Player/Possessions.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Wire/WireInbox.h"

namespace NetGame {
namespace {

constexpr int32_t LongestSignature = 120'000;

// What the server has accepted, and for whom: unchanged parts are not sent again. Another one knows nothing of it.
struct {
    std::string world;
    int64_t player = 0;
    std::string docs, garage;
} accepted;

NDocs Documents() {
    const auto& s = *Game::S;
    NDocs d{s.lastName, s.firstName, s.middleName, s.birth, s.licenseNo};
    d.cats = s.licCats;
    d.avatar = s.avatar;
    d.score = s.score;
    d.issued = Engine::Clock::Format(s.licenseIssued, "dd.MM.yyyy");
    d.regionName = Game::Reg().name;
    d.bizInn = s.bizInn;
    // A signature of this length or more is left out, and the other documents still go.
    if (Engine::Strings::Length(s.signature) < LongestSignature) d.signature = s.signature;
    return d;
}

// The value is passed in because the caller has already worked it out for sorting.
NCar Shown(const Car& car, int64_t value) {
    NCar c{.id = car.id,
           .gold = car.gold,
           .model = CustomCars::RowTold(car.cm, car.model),
           .year = car.year,
           .color = car.color,
           .mileage = car.mileage,
           .pts = car.pts,
           .cond = std::nearbyint(car.cond),
           .registered = car.registered,
           .insured = Game::OsagoOk(car),
           .kasko = Game::KaskoOk(car),
           .value = value,
           .pk = Game::PlateKindOf(car),
           .cm = car.cm};
    // Without registration the plate fields stay empty, even if the car still has a number in the
    // record.
    if (car.registered) {
        c.plateNum = car.plateNum;
        c.plateReg = car.plateReg;
    }
    return c;
}

// The dearest ones, ordinary cars before heavy vehicles
std::vector<NCar> ShownCars() {
    struct Entry {
        bool heavy;
        int64_t value;
        const Car* car;
    };
    std::vector<Entry> all;
    for (auto& car : Game::S->cars)
        all.push_back({Game::M(*car).kind > CarModel::Ordinary, Game::Value(*car), car.get()});
    // False sorts before true, so ordinary cars lead: ordinary 300, heavy 900 and ordinary 500
    // become 500, 300, 900. Being stable, the sort leaves equals in the order of the record.
    std::ranges::stable_sort(
        all, [](auto& a, auto& b) { return a.heavy != b.heavy ? b.heavy : a.value > b.value; });
    // The cut must follow the sort: heavy vehicles drop out first, the cheapest of them before the
    // others.
    if (all.size() > NGarage::MostCars) all.resize(NGarage::MostCars);
    std::vector<NCar> shown;
    for (auto& entry : all) shown.push_back(Shown(*entry.car, entry.value));
    return shown;
}

NGarage Possessions() {
    const auto& s = *Game::S;
    NGarage g;
    g.cars = ShownCars();
    for (auto& prop : s.props)
        g.propList.push_back(
            {prop->id, prop->type, prop->region, prop->price, Data::At(Data::Props(), prop->type).name});
    g.props = static_cast<int32_t>(s.props.size());
    g.plates = static_cast<int32_t>(s.plates.size());
    g.arrested = s.arrested;
    g.debt = Game::TotalDebt();
    g.overdue = Game::TotalOverdue();
    for (auto& fine : s.fines) g.fines += fine->amount;
    // This shrinks as game time passes, so during a jail term the garage text keeps changing and
    // is sent again.
    g.jailLeft = static_cast<int64_t>(std::max(0.0, s.jailUntil - Game::Now()));
    g.account = s.account;
    g.cash = s.cash;
    g.savings = s.savings + s.frozenCash;
    for (auto& deposit : s.deposits) g.deposits += deposit->amount;
    return g;
}

}  // namespace

void Snapshot() {
    // This check comes first, since the lines below use Game::S and Net::Me without testing them.
    if (!CloudSave::MaySync()) return;
    const auto& s = *Game::S;
    const int64_t player = Net::Me->id;
    const auto docs = Engine::Json::Write(Documents()), garage = Engine::Json::Write(Possessions());
    NSnapReq r{.level = s.level, .region = s.region, .avatar = s.avatar, .bizForm = s.bizForm};
    r.netWorth = Game::NetWorth();
    r.account = s.account;
    r.carsCount = static_cast<int64_t>(s.cars.size());
    r.bankruptUntil = static_cast<int64_t>(s.bankruptUntil);
    r.bizIncome = s.bizForm >= Game::LimitedCompany ? s.bizRate : 0;
    r.safe = s.safe;
    r.bizName = s.bizName;
    // The memory outlives a change of server or account, so it counts only if both still match.
    const bool known = accepted.world == Net::World && accepted.player == player;
    r.docs = known && docs == accepted.docs ? "=" : docs;
    r.garage = known && garage == accepted.garage ? "=" : garage;
    // Whether a new one has reached the server is not known until it says so.
    if (r.docs != "=") accepted.docs.clear();
    if (r.garage != "=") accepted.garage.clear();
    // The texts are captured as they were posted: the record may have changed by the time the
    // reply comes.
    Net::Post<NRes>("/api/me/snapshot", r, [=, world = Net::World](auto reply) {
        if (reply->ok) accepted = {world, player, docs, garage};
    });
}

}  // namespace NetGame
