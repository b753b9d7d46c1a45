// What is exchanged with the game server about businesses that a player owns and others work in. Field names
// and order are the wire format; money is whole roubles, times are Unix seconds of server time. Supplies are
// counted in points: 1000 are a full stock.
#pragma once
#include "Net/Link/Net.h"
#include "Net/Wire/Sparse.h"

// A kind of business, and the positions in it -------------------------------------------------------------

struct NWorkPos {
    std::string name, desc;
    float mult = 1;
    int64_t min = 0, max = 0;  // salary of a shift that an owner may set
    int32_t level = 1;
    FIELDS(name, desc, mult, min, max, level)
};

struct NWorkType {
    int32_t id = 0;
    int32_t secs = 0;       // length of a shift
    int32_t supplyUse = 0;  // points that one shift uses
    std::string name, desc, icon, color;
    std::string hint;   // for whoever looks for a name
    int64_t price = 0;  // of opening one
    int64_t rev = 0;    // of a shift
    int64_t supplyCost = 0;
    std::vector<std::string> tags;
    std::vector<NWorkPos> pos;
    std::string cat;    // goods that it makes or buys: "food", "med", "build"; empty: none
    bool prod = false;  // a plant, that makes them
    FIELDS(id, secs, supplyUse, name, desc, icon, color, hint, price, rev, supplyCost, tags, pos, cat, prod)
};

// One business --------------------------------------------------------------------------------------------

struct NWorkPosView {
    int32_t index = 0;
    int32_t level = 0;                     // of the player
    int32_t rank = 0;                      // above 0: reached by promotion,
    int32_t needShifts = 0, myShifts = 0;  // after so many shifts on
    std::string needPos;
    std::string name, desc;
    int64_t min = 0, max = 0, salary = 0;
    float mult = 0;  // its weight in the revenue
    FIELDS(index, level, rank, needShifts, myShifts, needPos, name, desc, min, max, salary, mult)
};
SPARSE(NWorkPosView)

struct NWorkShift {
    int64_t id = 0;  // below 1: none
    int64_t work = 0, start = 0, ends = 0, pay = 0, now = 0;
    int32_t pos = 0;
    std::string workName, posName, typeName;
    FIELDS(id, work, start, ends, pay, now, pos, workName, posName, typeName)
};

struct NWorkReview {
    int64_t player = 0, time = 0;
    std::string nick, text;
    int32_t stars = 0, avatar = 0, photo = 0;
    FIELDS(player, time, nick, text, stars, avatar, photo)
};

struct NWorkWorker {
    int64_t player = 0;  // 0: a bot
    int64_t shifts = 0, earned = 0, last = 0;
    std::string nick;
    bool bot = false;
    FIELDS(player, shifts, earned, last, nick, bot)
};

// A state order for goods, which a plant can take. Goods are counted at the state's price.
struct NSupplyTender {
    enum Status : int32_t { Open, Taken, Fulfilled, Failed };
    // A plant rests after one, that many times its term: the state does not buy everything from one plant.
    static constexpr int32_t Rest = 3;
    int64_t id = 0, work = 0, owner = 0, created = 0, expires = 0, takenAt = 0, deadline = 0, closed = 0;
    int64_t volume = 0, delivered = 0, reward = 0, deposit = 0;
    int32_t hours = 0;  // from taking it to the deadline
    int32_t status = Open;
    std::string cat, title, workName, ownerNick;
    FIELDS(id, work, owner, created, expires, takenAt, deadline, closed, volume, delivered, reward, deposit,
           hours, status, cat, title, workName, ownerNick)
};

// A plant that shops may buy from
struct NSupplier {
    int64_t id = 0, owner = 0, stock = 0;
    std::string name, ownerNick, typeName, color;
    int32_t b2bPct = 0, logoVer = 0, buyers = 0;
    float rating = 0;
    bool online = false;
    FIELDS(id, owner, stock, name, ownerNick, typeName, color, b2bPct, logoVer, buyers, rating, online)
};

// In a list only what its cards show is filled in; only its owner hears of its money.
struct NWork {
    int64_t id = 0, owner = 0, created = 0;
    int64_t till = 0;  // may be below 0
    int64_t shifts = 0, revenue = 0, paid = 0;
    int64_t shiftsToday = 0, revenueToday = 0, bumpedAt = 0;
    int64_t supplyCost = 0;  // of a full stock, from the state
    int64_t price = 0;
    int64_t revPerShift = 0;  // what a shift leaves to the owner
    int32_t type = 0, supplies = 0, workers = 0, workersWeek = 0, reviewsCount = 0, secs = 0;
    int32_t level = 1, maxLevel = 10;
    int64_t upgradeCost = 0;  // below 1 at the highest level
    float rating = 0;
    bool autoSupply = false, accountant = false;  // bought
    bool autoOn = false, accOn = false;           // at work
    int64_t autoSupplyPrice = 0, accountantPrice = 0;
    int64_t sellPrice = 0;  // without the till
    int64_t supplyPerShift = 0, revGross = 0;
    int64_t ownerPaidOut = 0;               // by the accountant
    int64_t keep = 0;                       // what he leaves in the till
    int64_t realAt = 0;                     // the last shift of a player
    int64_t yRev = 0, yPaid = 0, yUse = 0;  // of the last day with work
    int32_t lossDays = 0, realToday = 0, botToday = 0;
    std::string ownerNick, name, desc, typeName, icon, color;
    bool open = false, mine = false, bumped = false;
    std::vector<std::string> tags;
    std::vector<NWorkPosView> pos;
    std::vector<NWorkReview> reviews;
    std::vector<NWorkWorker> topWorkers;
    std::string cat, supplierName, supplierNick;
    bool prod = false;
    int32_t b2bPct = 0, supplierPct = 0, buyers = 0, logoVer = 0;
    int64_t stock = 0, stockCap = 0, wholesale = 0, made = 0;
    int64_t supplier = 0, supplierStock = 0;
    int64_t b2bSold = 0, b2bBought = 0, stateSold = 0, tenderWon = 0;
    std::shared_ptr<NSupplyTender> tender;
    int64_t restUntil = 0;  // a plant after an order: the state gives it no other one before
    FIELDS(id, owner, created, till, shifts, revenue, paid, shiftsToday, revenueToday, bumpedAt, supplyCost,
           price, revPerShift, type, supplies, workers, workersWeek, reviewsCount, secs, level, maxLevel,
           upgradeCost, rating, autoSupply, accountant, autoOn, accOn, autoSupplyPrice, accountantPrice,
           sellPrice, supplyPerShift, revGross, ownerPaidOut, keep, realAt, yRev, yPaid, yUse, lossDays,
           realToday, botToday, ownerNick, name, desc, typeName, icon, color, open, mine, bumped, tags, pos,
           reviews, topWorkers, cat, supplierName, supplierNick, prod, b2bPct, supplierPct, buyers, logoVer,
           stock, stockCap, wholesale, made, supplier, supplierStock, b2bSold, b2bBought, stateSold,
           tenderWon, tender, restUntil)
};
SPARSE(NWork)

// Requests and answers ------------------------------------------------------------------------------------

// The body of every request; an action that needs no data sends it empty.
struct NWorkReq {
    static constexpr int32_t LongestText = 300;
    int32_t type = 0;    // of a new business
    int32_t pos = 0;     // position, counted from 0
    int32_t stars = 0;   // of a review
    int32_t amount = 0;  // of whatever the action is about
    int64_t salary = 0;  // money, or the id of what the action is about
    std::string name, desc;
    std::string text;   // of a review
    bool open = false;  // on or off
    FIELDS(type, pos, stars, amount, salary, name, desc, text, open)
};

// Every answer tells the player's own affairs (mine, shift, shiftsToday, shiftsCap); the rest is what was
// asked for.
struct NWorksRes : NRes {
    static constexpr auto NoShift = "Смены нет";
    int64_t now = 0;      // 0 in lists: else no answer would ever be the same as the last one
    int64_t paidOut = 0;  // what went to the player's inbox
    int32_t shiftsToday = 0, shiftsCap = 0;
    std::string note;  // a warning after an action
    std::vector<NWorkType> types;
    std::vector<NWork> list, mine;
    std::shared_ptr<NWork> work;
    std::shared_ptr<NWorkShift> shift;
    int64_t charged = 0;
    std::vector<NSupplier> suppliers;
    std::vector<NSupplyTender> tenders;
    FIELDS_OF(NRes, now, paidOut, shiftsToday, shiftsCap, note, types, list, mine, work, shift, charged,
              suppliers, tenders)
};
