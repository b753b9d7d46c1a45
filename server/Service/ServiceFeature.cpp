// Service: careers in the army, the police and five other services, and the plates that come with them.
#include <algorithm>

#include "Net/Wire/WirePlates.h"
#include "server/Features.h"
#include "server/Players/Players.h"
#include "server/Service/Careers.h"

namespace Server {
namespace Service {
namespace {

// Counted from a case's until, not from the moment it was closed. OpenCase makes a robber wait
// only while an earlier until lies far enough ahead, so deleting rows long past it never shortens
// that wait.
constexpr int64_t KeepCases = 7 * SecondsOfDay;

// accounts must exist before this runs, and the added columns of service_cases and service_ranks
// come after the script that creates those tables.
void Tables(Database& db) {
    AddColumn(db, "accounts", "post", "TEXT NOT NULL DEFAULT ''");  // "Сержант полиции", beside his nick
    AddColumn(db, "accounts", "postKey", "TEXT NOT NULL DEFAULT ''");
    // IF NOT EXISTS leaves a table already there as it is, so a column added to these statements
    // never reaches an older database; it needs AddColumn as well. In service_cases, status 0 is a
    // running case and officer 0 means nobody is after it. Its member has no reference to
    // accounts, so a case can outlast its robber, and Read looks him up with CardOrGone.
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS careers(
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, service INTEGER NOT NULL,
            rank INTEGER NOT NULL, since INTEGER NOT NULL, gateAt INTEGER NOT NULL, payAt INTEGER NOT NULL,
            month INTEGER NOT NULL, shifts INTEGER NOT NULL, thanks INTEGER NOT NULL, duty INTEGER NOT NULL,
            dutyFrom INTEGER NOT NULL, dutyTo INTEGER NOT NULL,
            done0 INTEGER NOT NULL, done1 INTEGER NOT NULL, done2 INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS careers_service ON careers(service, payAt);
        -- the highest of each service: who comes back has it again
        CREATE TABLE IF NOT EXISTS service_ranks(
            player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, service INTEGER NOT NULL,
            rank INTEGER NOT NULL, PRIMARY KEY(player, service)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS service_book(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            time INTEGER NOT NULL, service INTEGER NOT NULL, event INTEGER NOT NULL, text TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS service_book_player ON service_book(player);
        CREATE TABLE IF NOT EXISTS service_cases(
            id INTEGER PRIMARY KEY AUTOINCREMENT, at INTEGER NOT NULL, until INTEGER NOT NULL,
            copAt INTEGER NOT NULL DEFAULT 0, loot INTEGER NOT NULL, kind INTEGER NOT NULL,
            status INTEGER NOT NULL DEFAULT 0, member INTEGER NOT NULL, officer INTEGER NOT NULL DEFAULT 0,
            target TEXT NOT NULL, city TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS service_cases_open ON service_cases(status, until);
        CREATE INDEX IF NOT EXISTS service_cases_member ON service_cases(member);
        CREATE INDEX IF NOT EXISTS service_cases_officer ON service_cases(officer, status);
        -- officers who had a case and went without an arrest: each has one try
        CREATE TABLE IF NOT EXISTS service_chases(
            caseId INTEGER NOT NULL REFERENCES service_cases ON DELETE CASCADE, officer INTEGER NOT NULL,
            PRIMARY KEY(caseId, officer)) WITHOUT ROWID;
    )");
    // Rows from before this column count as not fled, so EndCases still pays their loot.
    AddColumn(db, "service_cases", "fled", "INTEGER NOT NULL DEFAULT 0");
    for (auto* column : {"done0", "done1", "done2"})  // of that rank's tasks: each is paid once
        AddColumn(db, "service_ranks", column, "INTEGER NOT NULL DEFAULT 0");
}

// Running cases stay however old their until is, because EndCases has yet to settle them and pay
// the loot. A closed case whose until was on day 10 goes once day 17 is past.
void CleanUp(Database& db, int64_t now) {
    db.Run("DELETE FROM service_cases WHERE status != 0 AND until < ?", now - KeepCases);
}

// His running robberies are marked as fled first, or EndCases would later pay loot to a player who
// is gone; a case he was chasing is open to others again. The cascades act only when the accounts
// row itself is deleted, so his rows are removed here by hand. Closed cases are left to CleanUp.
void Forget(Call& call, int64_t player) {
    LeaveCases(call, player);
    // Each statement takes the player as its single parameter.
    for (auto* from : {"DELETE FROM careers WHERE player = ?", "DELETE FROM service_ranks WHERE player = ?",
                       "DELETE FROM service_book WHERE player = ?",
                       "UPDATE accounts SET post = '', postKey = '' WHERE id = ?"})
        call.db.Run(from, player);
}

// Plates of the service ------------------------------------------------------------------------------------

std::string WhatIsMissing(const Career& career) {
    // Must come first: Nowhere is -1 and has no entry in the table for Place to return. The last
    // return takes it for granted that the rank is too low, which holds because MayHavePlate asks
    // only when it found no plate.
    if (!career.Serves()) return "Сейчас вы нигде не служите.";
    const auto& service = career.Place();
    if (!service.plate) return std::string(service.name) + ": служебные номера здесь не положены.";
    return "У вас «" + RankName(service, career.rank) + "», нужно звание «" +
           RankName(service, service.plateFrom) + "».";
}

void MayHavePlate(Call& call, NGsPlateRes& reply) {
    const auto career = CareerOf(call, call.me);
    if (career.Serves()) {
        reply.service = career.Place().name;
        reply.rank = RankName(career.Place(), career.rank);
        // With plateFrom 2, rank 2 gets the plate and rank 1 does not. A service without plates
        // has plate 0, so kind stays 0 there at any rank.
        if (career.rank >= career.Place().plateFrom) reply.kind = career.Place().plate;
    }
    if (!reply.kind) reply.need = WhatIsMissing(career);
}

// Nothing is kept: the plate is on a car of the phone, and is handed back without a word.
void BuyPlate(Call& call, const NRes&, NGsPlateRes& reply) {
    // The right is worked out anew from the stored career, so a rank lost since the page was shown
    // counts. The fee comes after the refusal.
    MayHavePlate(call, reply);
    if (!reply.kind) throw Refuse("Служебный номер вам не положен");
    call.Costs(NGsPlateRes::Fee);
}

// For the staff --------------------------------------------------------------------------------------------

std::string SetCareer(Call& call, const Words& words) {
    const int64_t player = Number(words, 1);
    NeedPlayer(call, player);
    const auto service = std::ranges::find(All(), Text(words, 2), &Info::key);
    // "none" passes with service still at the end, so it may be dereferenced below only when id is
    // not Nowhere.
    if (service == All().end() && Text(words, 2) != "none") throw Refuse("No such service");
    // The place in All() is the Id: the second entry gives 1, Police.
    const int32_t id = service == All().end() ? Nowhere : static_cast<int32_t>(service - All().begin());
    // The staff count ranks from 1, careers from 0: 3 becomes 2, while 0 or less becomes 0.
    Appoint(call, player, id, static_cast<int32_t>(std::max<int64_t>(1, Number(words, 3))) - 1);
    // The career is read back after Appoint, so the message names the rank that was stored.
    const auto post = id == Nowhere ? "" : RankName(*service, CareerOf(call, player).rank);
    call.Push(player, NEvt{.type = "notify",
                           .title = id == Nowhere ? "Увольнение приказом" : "Назначение приказом",
                           .text = id == Nowhere ? "Вы больше не на службе" : service->name + (" · " + post),
                           .app = "Career"});
    return id == Nowhere ? "The player serves nowhere" : "The player is now: " + post;
}

}  // namespace

void AddPlateRoutes(Routes& routes) {
    routes.Get<NGsPlateRes>("/api/gs/plate", MayHavePlate);
    routes.Post<NRes, NGsPlateRes>("/api/gs/plate", BuyPlate);
}

}  // namespace Service

Feature ServiceFeature() {
    using namespace Service;
    // FreeCases and EndCases pick their cases by stored times that have passed, so a late run
    // catches up on what it missed. The service keys in the help of the order are written by hand
    // and must match Info::key.
    return {
        .tables = Tables,
        .routes = {AddCareerRoutes, AddCaseRoutes, Service::AddPlateRoutes},
        .eachSecond = {PaySalaries, FreeCases, EndCases},
        .clockSetBack = {MendCareerTimes},
        .cleanUp = {CleanUp},
        .leaves = {Forget},
        .losesAll = {Forget},
        .orders = {{"career", "PLAYER army|mvd|fsb|mchs|med|gov|opg|none [RANK] (from 1)", 2, SetCareer}}};
}

}  // namespace Server
