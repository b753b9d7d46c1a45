// The records that the player's record holds in its lists. Field names and order are the save format.
// Money is whole roubles; times are Unix seconds of server time; a game day has 300 of them.
// Texts and lists start empty.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Json.h"

// A list whose records stay where they are while the list changes. Keep the shared_ptr, never a reference,
// across frames; a rule that is given a record checks first that it is still in its list.
template <class T>
using List = std::vector<std::shared_ptr<T>>;

// What a vehicle is doing. Saves hold the numbers: add new ones at the end.
enum class CarState : int32_t {
    Idle,
    Work,  // on it, in the player's own workshop
    Rent,  // rented out
    Taxi,
    Sto,      // at the service station
    Listed,   // for sale
    Transit,  // on its way to another region
    Line,     // on a bus or truck line
};

// One vehicle of the player. Also carried as JSON text in NetHeld::car.
struct Car {
    enum Title { Genuine, Duplicate, NoTitle, Forged };
    enum Source {
        FromGame = 1,
        FromServer = 2,
        FromContainer = 3,
        FromWheel = 5,
        GoldEdition = 7,
        BackFromDeal = 8
    };
    int32_t id = 0;     // Record id from Game::NextId
    int32_t model = 0;  // Row of Data::Cars; rows of player-designed models follow the built-in ones
    int32_t year = 0;
    int32_t color = 0;
    int32_t mileage = 0;       // Odometer reading in km
    int32_t realMileage = 0;   // True mileage in km (differs from mileage after an odometer rollback)
    int64_t sn = 0;            // Serial number given by the server, shown as "№CN-{0:0000000}"; 0 until given
    int32_t odoCut = 0;        // Kilometres taken off the odometer by rollback
    float cond = 0;            // Condition in percent, 0 … 100
    int32_t stage = 0;         // Chip-tuning stage, 0 … 3
    bool kit = false;          // Body kit fitted
    bool registered = false;   // Registered with the state
    std::string plateNum;      // Plate number, empty when the car has no plate
    std::string plateReg;      // Region code of the plate
    int64_t plateFresh = 0;    // Until when (Unix seconds) the plate counts as newly issued
    bool noAutoTrips = false;  // Excluded from automatic logistics dispatch
    double osagoUntil = 0;     // Compulsory insurance valid until
    double kaskoUntil = 0;     // Comprehensive insurance valid until
    int64_t taxDebt = 0;       // Unpaid transport tax of this car
    int64_t paid = 0;          // Price the player paid
    int64_t invested = 0;      // Money spent on the car since (repairs, parts, tuning)
    CarState state = CarState::Idle;
    double busyUntil = 0;  // End of the current occupation (Work, Rent, Sto, Transit)
    std::string busyWhat;  // Label of the occupation
    // Condition gained by the workshop job under way and the cap it may reach
    float busyGain = 0, busyCap = 0;
    bool busyChip = false;  // The job under way is chip tuning
    std::string renter;
    float renterRating = 0;
    int32_t renterAva = 0;
    int64_t rentPerMin = 0;  // Rent per minute
    double rentStart = 0;
    double taxiSince = 0;
    double taxiLastPay = 0;  // Last time taxi or line income was booked
    int64_t taxiEarned = 0;  // Income of the car in taxi work
    bool taxiLic = false;
    int32_t taxiLicClass = 0;
    double taxiLicAt = 0;
    double taxiZoneUntil = 0;  // End of a taxi zone assignment
    float taxiZoneMult = 0;    // Income multiplier of that zone
    std::string taxiZone;
    bool taxiStopped = false;  // Held by a police stop
    // Fuel in litres; −1 means not yet known, which counts as 60 % of the tank
    float fuel = -1;
    int32_t fuelGrade = 1;   // Fuel grade (index into the four grades)
    double washUntil = 0;    // The car counts as washed until then
    int64_t askPrice = 0;    // Asking price while listed for sale
    double nextOfferAt = 0;  // When the next buyer's offer arrives
    bool keepPlate = true;   // Keep the plate when the car is sold
    std::string defects;     // Defects and remarks (texts such as "от дилера" mark a dealer car)
    double importedAt = 0;
    int32_t src = 0;      // A Source: how the car was acquired; 0 = not known
    bool dealer = false;  // Bought from a dealer
    double boughtAt = 0;
    std::string driver;
    float driverRating = 0;
    int32_t driverAva = 0;
    std::vector<std::string> rides;
    int32_t views = 0, favs = 0;  // Views and favourites on the marketplace
    int32_t region = -1;          // Region the car stands in; −1 means the home region
    std::string job;              // Label of the logistics job under way
    int64_t jobPay = 0;
    int32_t jobFrom = 0, jobTo = 0;  // Regions of that job
    double jobStart = 0;
    int32_t pts = 0;                   // The vehicle title (ПТС): a Title
    bool stolen = false;               // The car is wanted as stolen
    bool gold = false;                 // Gold-edition car
    std::vector<int32_t> opIds, opKm;  // Workshop operations done and the mileage at each, parallel lists
    std::vector<double> opAt;          // Times of those operations, parallel to opIds
    std::string cm;  // Key of a player-designed model; when set, the model row is looked up from it on load
    // Tuning levels of engine, turbo, transmission, suspension, tyres and lights
    int32_t tEng = 0, tTurbo = 0, tTrans = 0, tSusp = 0, tTires = 0, tLight = 0;
    int32_t mods = 0;       // Installed upgrade parts as a bit set: bit i is part i of Game::Mods
    int64_t modsValue = 0;  // Value the installed parts add
    bool coll = false;      // Kept in the collection rather than the working garage
    // Kind of plate: 0 ordinary, 4 yellow taxi plate, other values the special plates of the state-services
    // app
    int32_t plateKind = 0;
    std::string plateKey;  // Key of a special plate
    // What brought it, by which it is known should that come again: a delivery of the server, or below 0 an
    // operation that paid for it
    int64_t item = 0;
    int64_t fairCost = 0;  // What a commercial vehicle bought from a player counts for at the state's buyout
    // What it had cost new in the showroom, with what former owners invested; 0 = it wasn't
    int64_t newCost = 0;
    FIELDS(id, model, year, color, mileage, realMileage, sn, odoCut, cond, stage, kit, registered, plateNum,
           plateReg, plateFresh, noAutoTrips, osagoUntil, kaskoUntil, taxDebt, paid, invested, state,
           busyUntil, busyWhat, busyGain, busyCap, busyChip, renter, renterRating, renterAva, rentPerMin,
           rentStart, taxiSince, taxiLastPay, taxiEarned, taxiLic, taxiLicClass, taxiLicAt, taxiZoneUntil,
           taxiZoneMult, taxiZone, taxiStopped, fuel, fuelGrade, washUntil, askPrice, nextOfferAt, keepPlate,
           defects, importedAt, src, dealer, boughtAt, driver, driverRating, driverAva, rides, views, favs,
           region, job, jobPay, jobFrom, jobTo, jobStart, pts, stolen, gold, opIds, opKm, opAt, cm, tEng,
           tTurbo, tTrans, tSusp, tTires, tLight, mods, modsValue, coll, plateKind, plateKey, item, fairCost,
           newCost)
};

struct Plate {
    int32_t id = 0;
    std::string num;
    std::string reg;
    FIELDS(id, num, reg)
};

struct NetHeld {
    int64_t listing = 0;  // the deal's id
    int64_t price = 0;
    std::string car;  // the JSON of the Car
    std::string title;
    double since = 0;
    std::string keptNum, keptReg;  // the plate kept back from the car
    FIELDS(listing, price, car, title, since, keptNum, keptReg)
};

// A car that is being offered to other players: until the server has answered, nobody knows whose it is.
struct Offering {
    int32_t car = 0;  // id
    std::string op,
        path;         // the operation by which it was offered: under its id the answer can be asked for again
    int64_t lot = 0;  // a plate on the market: the server has taken the offer
    FIELDS(car, op, path, lot)
};

// Money that is on its way to the server: what comes back when it was not taken there
struct OpenPayment {
    std::string op;       // the operation's id
    std::string title;    // of the refund's ledger line
    std::string recover;  // by which the app restores what was bought
    int64_t amount = 0;
    int64_t at = 0;  // the device's time
    int64_t cb = 0;  // cashback earned by the payment
    int64_t player = 0;
    bool there = false;  // what it buys is kept by the server
    // Where it was taken from; the rest came from the account.
    int64_t card = 0;   // the credit card
    int64_t cash = -1;  // cash in hand; -1: a record of an earlier version, which doesn't say
    int64_t dirty = 0;  // the dirty part of that cash
    int64_t sent = 0;   // what of it goes to other players
    double sentAt = 0;  // since this moment of the game's time
    FIELDS(op, title, recover, amount, at, cb, player, there, card, cash, dirty, sent, sentAt)
};

// Money that the server has brought from what it keeps
struct IncomeThere {
    int64_t item = 0;  // the delivery's number
    int64_t amount = 0;
    int64_t at = 0;        // the device's time
    bool doubted = false;  // the server was set back since, and has not said yet whether it knows of it
    FIELDS(item, amount, at, doubted)
};

struct LotComment {
    std::string author;
    std::string text;
    int32_t ava = 0;
    double time = 0;
    FIELDS(author, text, ava, time)
};

struct BidRec {
    std::string who;
    int64_t amount = 0;
    double time = 0;
    bool me = false;  // the player's bid
    FIELDS(who, amount, time, me)
};

// A lot of the state car auction.
struct Lot {
    int32_t id = 0;
    int32_t model = 0, year = 0, color = 0, mileage = 0;  // The car on offer
    float cond = 0;                                       // Its condition in percent
    int64_t startPrice = 0;
    int64_t current = 0;
    int64_t botMax = 0;  // Highest bid the bots will make
    int64_t buyNow = 0;  // Buy-now price, 0 for none
    int64_t step = 0;
    int64_t good = 0;  // Fair value of the car
    bool playerLeads = false;
    std::string leader;
    double endTime = 0;
    double nextBotBid = 0;
    int32_t bids = 0;
    std::string note;  // Seller's note
    bool finished = false;
    bool playerWon = false;
    double finishedAt = 0;
    std::string result;
    List<LotComment> comments;
    double nextComment = 0;
    List<BidRec> history;
    int32_t sellerSeed = 0;
    float sellerRating = 0;
    int32_t pts = 0;      // The vehicle title, as in Car
    int32_t region = -1;  // Region of the lot (Game::LotRegion; −1 means the home region)
    bool tutor = false;   // A lot made for the tutorial
    FIELDS(id, model, year, color, mileage, cond, startPrice, current, botMax, buyNow, step, good,
           playerLeads, leader, endTime, nextBotBid, bids, note, finished, playerWon, finishedAt, result,
           comments, nextComment, history, sellerSeed, sellerRating, pts, region, tutor)
};

struct Loan {
    int32_t id = 0;
    std::string name;  // the product's name, used in ledger titles
    int64_t principal = 0;
    int64_t remaining = 0;  // still to repay
    int64_t dailyPay = 0;
    int64_t overdue = 0;  // overdue amount including penalties
    float rate = 0;
    int32_t daysLeft = 0;
    int32_t overdueDays = 0;
    bool micro = false;
    double taken = 0;
    int64_t sentAway = 0;    // money sent to other players while the loan ran
    int32_t pledgeCar = 0;   // id of a pledged car, −1 none
    int32_t pledgeProp = 0;  // id of a pledged property, −1 none
    int64_t pledgeValue = 0;
    bool recalculated = false;  // an early repayment lowered the interest; that happens once
    FIELDS(id, name, principal, remaining, dailyPay, overdue, rate, daysLeft, overdueDays, micro, taken,
           sentAway, pledgeCar, pledgeProp, pledgeValue, recalculated)
};

struct BankCard {
    enum Type { Debit, Credit, Premium };
    int32_t type = 0;  // a Type
    std::string number;
    int64_t limit = 0;
    int64_t debt = 0;
    double opened = 0;
    int32_t overdueDays = 0;
    int64_t debtTold = 0;  // so much, as he has heard
    FIELDS(type, number, limit, debt, opened, overdueDays, debtTold)
};

struct Txn {
    std::string title;
    int64_t amount = 0;  // signed: incoming positive
    double time = 0;
    bool cash = false;      // moved cash rather than the account
    bool cameBack = false;  // it was meant for another player, and refused
    FIELDS(title, amount, time, cash, cameBack)
};

struct TaxiStop {
    int32_t id = 0;
    int32_t carId = 0;
    int32_t kind = 0;
    int64_t fine = 0;
    std::string reason;
    std::string place;
    double at = 0;
    double until = 0;
    FIELDS(id, carId, kind, fine, reason, place, at, until)
};

struct Fine {
    int32_t id = 0;
    std::string what;  // the offence
    int64_t amount = 0;
    double issued = 0;
    std::string plate;  // the plate as displayed
    FIELDS(id, what, amount, issued, plate)
};

struct ToldMessage {
    std::string channel;
    int64_t id = 0;
    FIELDS(channel, id)
};

struct Note {
    int32_t app = 0;  // AppId
    std::string title;
    std::string text;
    double time = 0;
    std::vector<ToldMessage> messages;  // of a chat: who says the same again has one note for all
    FIELDS(app, title, text, time, messages)
};

struct PlateOffer {
    int32_t id = 0;
    std::string num;
    std::string reg;
    std::string seller;
    int64_t price = 0;
    float rating = 0;
    FIELDS(id, num, reg, seller, price, rating)
};

struct ChatMsg {
    bool mine = false;  // written by the player
    std::string text;
    double time = 0;
    FIELDS(mine, text, time)
};

// A generated buyer of a car on sale, with the bargaining chat.
struct SaleOffer {
    int32_t id = 0;
    int32_t carId = 0;
    int32_t ava = 0;
    std::string buyer;
    float rating = 0;
    int64_t price = 0;
    double expires = 0;  // When the offer lapses; the tick removes lapsed offers whose stage is below 2
    List<ChatMsg> chat;
    bool troll = false;  // The buyer is a time-waster
    bool read = false;   // The player has written since the buyer did
    int32_t stage = 0;   // Stage of the bargaining; 2 and above means a deal is under way
    int32_t since = 0;   // Year the buyer joined (2012 … 2026)
    int32_t deals = 0;   // Buyer's number of deals
    int32_t seed = 0;    // Seed of the buyer's generated behaviour
    int64_t maxPrice = 0;
    std::string pendingText;    // Reply the buyer is typing
    double pendingAt = 0;       // When that reply is sent
    int32_t pendingAction = 0;  // Action that comes with it
    int64_t pendingPrice = 0;   // Price that comes with it
    FIELDS(id, carId, ava, buyer, rating, price, expires, chat, troll, read, stage, since, deals, seed,
           maxPrice, pendingText, pendingAt, pendingAction, pendingPrice)
};

struct Prop {
    int32_t id = 0;
    int32_t type = 0;  // row of Data::Props
    int32_t region = 0;
    int32_t floor = 0;
    int32_t floors = 0;
    int64_t price = 0;    // price paid
    bool rented = false;  // let to a tenant
    std::string address;
    double bought = 0;
    FIELDS(id, type, region, floor, floors, price, rented, address, bought)
};

// A delivery contract of the logistics app
struct Contract {
    int32_t id = 0;
    int32_t from = 0, to = 0;  // regions
    int32_t km = 0;
    int32_t cargo = 0;  // cargo type
    int64_t pay = 0;
    float minutes = 0;  // duration
    double expires = 0;
    FIELDS(id, from, to, km, cargo, pay, minutes, expires)
};

struct MarketReview {
    std::string author;
    std::string text;
    float stars = 0;
    int32_t ava = 0;
    double time = 0;
    FIELDS(author, text, stars, ava, time)
};

// A generated renter or driver applicant
struct Renter {
    std::string name;
    float rating = 0;
    int32_t ava = 0;
    int64_t perMin = 0;
    int32_t minutes = 0;
    std::string note;
    int32_t seed = 0;
    int32_t trips = 0;
    FIELDS(name, rating, ava, perMin, minutes, note, seed, trips)
};

// A container lot bid for blind
struct CargoBox {
    int32_t id = 0;
    int32_t origin = 0;
    int32_t model = 0, year = 0, color = 0;  // the car inside
    int32_t bids = 0;
    int32_t size = 0;
    int64_t start = 0, current = 0, step = 0, buyNow = 0;
    std::string ship;
    std::string port;
    std::string leader;
    bool mine = false;  // the player has bid
    bool won = false;
    double ends = 0;
    double arrives = 0;
    int32_t myBid = 0;
    int64_t item = 0;  // as in Car
    FIELDS(id, origin, model, year, color, bids, size, start, current, step, buyNow, ship, port, leader, mine,
           won, ends, arrives, myBid, item)
};

// A generated sports match
struct Match {
    int32_t id = 0;
    int32_t sport = 0;
    int32_t home = 0, away = 0;    // teams
    int32_t sh = 0, sa = 0;        // scores
    float pH = 0, pD = 0, pA = 0;  // probabilities of home win, draw, away win
    double starts = 0, ends = 0;
    bool done = false;
    std::string log;  // match events
    float hp = 0.5f;  // home side's strength share
    float line = 0;
    float poss = 0.5f;  // home possession share
    int32_t shotsH = 0, shotsA = 0;
    int32_t v = 2;       // layout version of the record
    int32_t seed = 0;    // of what happens in the next second; 0: an older record, without one
    int32_t played = 0;  // seconds
    FIELDS(id, sport, home, away, sh, sa, pH, pD, pA, starts, ends, done, log, hp, line, poss, shotsH, shotsA,
           v, seed, played)
};

struct Bet {
    int32_t id = 0;
    int32_t match = 0;  // match id
    int32_t pick = 0;
    int32_t market = 0;
    int64_t stake = 0;
    float odds = 0;
    float line = 0;
    bool settled = false;
    bool won = false;
    bool live = false;  // placed during the match
    double time = 0;
    FIELDS(id, match, pick, market, stake, odds, line, settled, won, live, time)
};

struct TermDeposit {
    int32_t id = 0;
    int32_t product = 0;  // index of the deposit product
    int32_t daysLeft = 0;
    int32_t days = 0;
    int64_t amount = 0;
    int64_t paid = 0;  // interest paid so far
    float rate = 0;
    double opened = 0;
    FIELDS(id, product, daysLeft, days, amount, paid, rate, opened)
};

struct Rival {
    std::string name;
    float strength = 0;
    int32_t kind = 0;
    int32_t ava = 0;
    FIELDS(name, strength, kind, ava)
};

// The company's presence in one region
struct RegionBiz {
    int32_t region = 0;
    float infl = 0;   // influence
    float ad = 0;     // advertising
    float lobby = 0;  // lobbying
    bool office = false;
    double adUntil = 0, dumpUntil = 0, tenderUntil = 0, tenderNext = 0;
    float tenderK = 0;
    List<Rival> rivals;
    FIELDS(region, infl, ad, lobby, office, adUntil, dumpUntil, tenderUntil, tenderNext, tenderK, rivals)
};

// One stack of equal items in the inventory.
struct InvStack {
    std::string id;      // identity of the stack; giving the same id again adds to this stack
    std::string kind;    // item kind (see the kinds table)
    std::string name;    // display name
    std::string desc;    // description
    int32_t rarity = 0;  // rarity class 0 to 5
    int32_t count = 0;   // number held, at most 899,100
    double at = 0;       // server time in Unix seconds when the stack was created
    FIELDS(id, kind, name, desc, rarity, count, at)
};

// One play of the chance wheel.
struct UpgRec {
    double time = 0;   // server time of the spin
    std::string from;  // what was staked
    std::string to;    // what was aimed at
    int64_t stake = 0;
    int64_t prize = 0;  // 0 when lost
    float chance = 0;   // 0..1, as the server spun
    bool won = false, car = false;
    int32_t model = -1;  // target of a car spin, -1 for money
    int32_t color = 0;
    FIELDS(time, from, to, stake, prize, chance, won, car, model, color)
};

// A stake on the wheel of chance that the server has not decided yet
struct WheelSpin {
    std::string op;     // the operation's id: asked for again, it has the same outcome
    int64_t stake = 0;  // money,
    float mult = 0;
    List<Car> cars;  // or cars, for a new one of the model `target`
    int32_t target = -1;
    int64_t top = 0;  // money on top of the cars
    float seen = 0;   // the chance that the player saw
    FIELDS(op, stake, mult, cars, target, top, seen)
};

// A car bought abroad, on its way home.
struct ImportOrder {
    int64_t id = 0;           // the order's own id from Game::NextId
    int32_t offer = 0;        // the id of the offer it was bought from
    int32_t market = 0;       // market number
    int32_t model = 0;        // car model index
    int32_t year = 0;         // model year
    int32_t color = 0;        // paint index
    int32_t mileage = 0;      // claimed mileage in km (+2000 for "Своим ходом")
    int32_t realMileage = 0;  // true mileage in km (+2000 for "Своим ходом")
    int32_t method = 0;       // the delivery way index as chosen by the buyer
    int32_t stage = 0;        // 0 on the way, 1 at customs, 2 cleared and in the garage
    float cond = 0;           // claimed condition in percent
    float realCond = 0;       // true condition in percent, after any transport damage
    bool trim = false;        // rare trim level
    bool report = false;      // the history report had been bought for the offer at purchase time
    bool accident = false;    // the car was in an accident
    bool damaged = false;     // the car was damaged in transport
    int64_t lot = 0;          // price paid abroad, roubles
    int64_t ship = 0;         // shipping paid, roubles
    int64_t duty = 0;         // customs duty to pay, roubles
    int64_t util = 0;         // recycling fee to pay, roubles
    double boughtAt = 0;      // server time of purchase, Unix seconds
    double arriveAt = 0;      // server time of arrival at customs, Unix seconds
    std::string note;         // the transport incident, empty when none
    FIELDS(id, offer, market, model, year, color, mileage, realMileage, method, stage, cond, realCond, trim,
           report, accident, damaged, lot, ship, duty, util, boughtAt, arriveAt, note)
};

// An offer or a contract of the state.
struct GovJob {
    int64_t id = 0;         // unique id
    int32_t kind = 0;       // 0 building contract, 1 vehicle supply
    std::string name;       // the object or the order, for example "Поликлиника" or "Грузовики для ЖКХ"
    int32_t region = 0;     // region index
    int32_t brigades = 0;   // brigades a building contract needs (1 to 4)
    int32_t units = 0;      // vehicles a vehicle supply order needs (2 to 5)
    int32_t vehKind = 0;    // vehicle kind of a vehicle supply order: 1 buses, 2 tractor units, 3 lorries
    int64_t cost = 0;       // what a building contract costs the company when taken
    int64_t price = 0;      // building: the payment on completion; supply: the bonus per vehicle
    double offerUntil = 0;  // the offer's deadline
    double takenAt = 0;     // when the contract was taken
    // for an open building offer the build duration in seconds; once taken, the server time of completion
    double ends = 0;
    bool taken = false;      // the building contract is running
    bool checkFail = false;  // the inspection will accept the object with remarks (−15 % of the payment)
    FIELDS(id, kind, name, region, brigades, units, vehKind, cost, price, offerUntil, takenAt, ends, taken,
           checkFail)
};

// One money operation that the server has not confirmed yet.
struct WOp {
    int64_t id = 0;     // strictly increasing
    std::string title;  // the ledger title
    int64_t amount = 0;
    int64_t car = 0, prop = 0;  // what it concerns, 0 for none
    FIELDS(id, title, amount, car, prop)
};
