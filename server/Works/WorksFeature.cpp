// Works: businesses that players own and others work in.
#include "server/Features.h"
#include "server/Works/Works.h"

namespace Server {

// Works.h declares none of these six, so their signatures are repeated here and have to match the
// definitions: with other parameters they would be overloads, and that shows only at linking.
void SettleShifts(Call& call);  // that no phone has finished
void TendOrders(Call& call);    // of the state: new ones, and those that came too late
void EndWorkDays(Call& call);
void PayAccountants(Call& call);
void MendWorkTimes(Call& call);
void SendBots(Call& call);

namespace {

// Each table and index is created only IF NOT EXISTS, so running the script again keeps the rows;
// for the same reason a column added here does not reach a table that is already there. Firm's
// FIELDS leave out id and owner, which therefore live in their columns alone, while type, day,
// open, realAt, bumpedAt, supplier and accountantAt stand in the body too and have to be written
// together with it. work_payments and work_orders have no REFERENCES, so deleting a business does
// not cascade to them.
void Tables(Database& db) {
    db.Script(R"(
        -- body is the Firm as JSON; the other columns are what is searched for. accountantAt: when he pays next
        CREATE TABLE IF NOT EXISTS works(
            id INTEGER PRIMARY KEY AUTOINCREMENT, owner INTEGER NOT NULL, type INTEGER NOT NULL,
            day INTEGER NOT NULL, open INTEGER NOT NULL DEFAULT 1, realAt INTEGER NOT NULL DEFAULT 0,
            bumpedAt INTEGER NOT NULL DEFAULT 0, busy INTEGER NOT NULL DEFAULT 0,
            supplier INTEGER NOT NULL DEFAULT 0, accountantAt INTEGER NOT NULL DEFAULT 0, body TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS works_owner ON works(owner);
        CREATE INDEX IF NOT EXISTS works_day ON works(day);
        CREATE INDEX IF NOT EXISTS works_accountant ON works(accountantAt);
        CREATE INDEX IF NOT EXISTS works_supplier ON works(supplier);

        -- a player works one at a time
        CREATE TABLE IF NOT EXISTS work_shifts(
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            player INTEGER NOT NULL UNIQUE REFERENCES accounts ON DELETE CASCADE,
            work INTEGER NOT NULL REFERENCES works ON DELETE CASCADE, pos INTEGER NOT NULL,
            start INTEGER NOT NULL, ends INTEGER NOT NULL, pay INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS work_shifts_work ON work_shifts(work);
        -- how many he has worked today
        CREATE TABLE IF NOT EXISTS work_days(
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, day INTEGER NOT NULL,
            shifts INTEGER NOT NULL);
        -- by position; players below 0 are bots
        CREATE TABLE IF NOT EXISTS work_staff(
            work INTEGER NOT NULL REFERENCES works ON DELETE CASCADE, player INTEGER NOT NULL, pos INTEGER NOT NULL,
            shifts INTEGER NOT NULL, earned INTEGER NOT NULL, last INTEGER NOT NULL,
            PRIMARY KEY(work, player, pos)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS work_reviews(
            work INTEGER NOT NULL REFERENCES works ON DELETE CASCADE, player INTEGER NOT NULL, time INTEGER NOT NULL,
            stars INTEGER NOT NULL, text TEXT NOT NULL, PRIMARY KEY(work, player)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS work_logos(
            work INTEGER PRIMARY KEY REFERENCES works ON DELETE CASCADE, data BLOB NOT NULL);

        -- what owners have paid
        CREATE TABLE IF NOT EXISTS work_payments(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL, work INTEGER NOT NULL,
            action TEXT NOT NULL, amount INTEGER NOT NULL, time INTEGER NOT NULL);
        -- of the state, for plants: NSupplyTender
        CREATE TABLE IF NOT EXISTS work_orders(
            id INTEGER PRIMARY KEY AUTOINCREMENT, cat TEXT NOT NULL, title TEXT NOT NULL, volume INTEGER NOT NULL,
            hours INTEGER NOT NULL, expires INTEGER NOT NULL, work INTEGER NOT NULL DEFAULT 0,
            delivered INTEGER NOT NULL DEFAULT 0, status INTEGER NOT NULL DEFAULT 0,
            deadline INTEGER NOT NULL DEFAULT 0, closed INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX IF NOT EXISTS work_orders_work ON work_orders(work);
    )");
}

// Times are in seconds, and 90 days are 7,776,000 of them. The comparison is strict: a payment of
// exactly that age stays until the next run.
void CleanUp(Database& db, int64_t now) {
    db.Run("DELETE FROM work_payments WHERE time < ?", now - 90 * SecondsOfDay);
}

// Workers are paid for what they do just now. Whoever goes, or begins anew, gets nothing for his businesses.
void CloseAll(Call& call, int64_t owner) {
    // works.owner has no REFERENCES, so removing an account would not take its businesses along;
    // each is ended here instead. FirmsOf returns a list of its own, which the ending of a firm
    // does not disturb. The sum that EndFirm returns, with the till in it, is dropped, so the
    // owner is credited with nothing here.
    for (auto& firm : FirmsOf(call, owner)) EndFirm(call, firm, 0);
}

// Words 1 and 2 are read without a look at the size, so the order must come with both. The name is
// optional: with three words the size is 3 and the type's hint becomes the name, a fourth word
// replaces it. An unknown type throws Refuse before anything is opened.
std::string Open(Call& call, const Words& words) {
    const int64_t owner = Number(words, 1);
    NeedPlayer(call, owner);
    const auto& type = TypeOfWork(static_cast<int32_t>(Number(words, 2)));
    const auto firm = OpenFirm(call, owner, type, words.size() > 3 ? Text(words, 3) : type.hint, "");
    return "The business has the number " + std::to_string(firm.id);
}

}  // namespace

Feature WorksFeature() {
    // Designated initializers must keep the order in which Feature declares its fields; a field
    // left out here gets its default.
    return {
        .tables = Tables,
        .routes = {AddWorkPageRoutes, AddShiftRoutes, AddOwnerRoutes, AddPlantRoutes},
        .eachSecond = {EndWorkDays},
        .eachMinute = {SettleShifts, PayAccountants, SendBots, TendOrders},
        .clockSetBack = {MendWorkTimes},
        .cleanUp = {CleanUp},
        .leaves = {CloseAll},
        .losesAll = {CloseAll},
        .orders = {{"business", "PLAYER TYPE [NAME] (type: 1 to 17)", 2, Open}},
    };
}

}  // namespace Server
