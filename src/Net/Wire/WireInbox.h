// What is exchanged with the game server about the inbox, transfers, snapshots and economic events. Field
// names and order are the wire format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

// One item of the server inbox
struct NInbox {
    // Ends the title of a "sale" to the market's own buyers. What players call a car of their brand ends with its
    // year: nobody can make a friend's purchase look like theirs.
    static constexpr auto OfMarket = " · ReruDuvo";

    int64_t id = 0;
    int64_t owner = 0;  // the receiving player
    int64_t time = 0;
    int64_t amount = 0;  // money, roubles
    int64_t refId = 0;   // the thing the item refers to
    std::string kind;    // the item's kind, which selects how it is applied
    std::string title;
    std::string payload;  // data of the item, for some kinds a JSON text such as NAdminCmd
    FIELDS(id, owner, time, amount, refId, kind, title, payload)
};

struct NInboxRes : NRes {
    std::vector<NInbox> items;
    FIELDS_OF(NRes, items)
};

struct NClaimReq {
    std::vector<int64_t> ids;    // the items that are there now, to be handed over
    std::vector<int64_t> retry;  // items claimed earlier and not applied yet
    FIELDS(ids, retry)
};

// One money transfer between players
struct NTransfer {
    int64_t id = 0, from = 0, to = 0, amount = 0, time = 0;
    std::string fromName, fromPhone, toPhone, toName, comment;
    std::string kind;  // "notary" for a payment made through the notary, shown as "Нотариус · "
    FIELDS(id, from, to, amount, time, fromName, fromPhone, toPhone, toName, comment, kind)
};

struct NTransfersRes : NRes {
    std::vector<NTransfer> transfers;
    int64_t me = 0;  // the player's own id, which tells incoming from outgoing transfers
    FIELDS_OF(NRes, transfers, me)
};

struct NTransferLimits : NRes {
    int64_t one = 0;     // the largest single transfer allowed
    int32_t left = 0;    // transfers left today
    int32_t perDay = 0;  // transfers allowed per day
    int32_t need = 0;    // not read by the client
    int32_t lvl = 0;     // the player level the server confirms; when above 0 it updates Net.LvOk
    std::string why;     // why transfers are closed to the player
    FIELDS_OF(NRes, one, left, perDay, need, lvl, why)
};

struct NTransferRes : NRes {
    std::shared_ptr<NTransfer> transfer;  // the transfer made
    std::string toName;                   // the receiver's name
    FIELDS_OF(NRes, transfer, toName)
};

struct NTransferReq {
    static constexpr int64_t Least = 100;
    static constexpr int64_t ForEachLevel = 1'000'000;  // of the sender: together the most at once
    static constexpr int32_t ADay = 25, LongestComment = 60;
    std::string phone;  // the receiver's phone number
    std::string comment;
    int64_t amount = 0;
    int64_t to = 0;  // the receiver's id when known
    FIELDS(phone, comment, amount, to)
};

// The public snapshot of the player's state
struct NSnapReq {
    int32_t level = 0;          // player level
    int32_t region = 0;         // home region
    int32_t avatar = 0;         // avatar index
    int32_t bizForm = 0;        // legal form of the business
    int64_t netWorth = 0;       // net worth
    int64_t account = 0;        // bank account balance
    int64_t carsCount = 0;      // cars owned
    int64_t bankruptUntil = 0;  // end of a bankruptcy
    int64_t bizIncome = 0;      // the business income rate; 0 when the legal form is below 3
    int64_t safe = 0;           // money in the safe
    std::string bizName;        // company name
    // the JSON text of NDocs, or "=" when it equals the last snapshot the server accepted for the same
    // player
    std::string docs;
    std::string garage;  // the JSON text of NGarage, or "=" under the same rule
    std::string nick;    // left empty by the snapshot
    FIELDS(level, region, avatar, bizForm, netWorth, account, carsCount, bankruptUntil, bizIncome, safe,
           bizName, docs, garage, nick)
};

// The player's documents
struct NDocs {
    std::string last, first, middle;  // names
    std::string birth;                // birth date
    std::string licenseNo;            // driving licence number
    std::string issued;               // licence issue date as "dd.MM.yyyy"
    // the signature picture as Base64 text; sent empty when 120 000 characters or longer
    std::string signature;
    std::string regionName;  // home region's name
    std::string bizInn;      // the company's tax number
    std::string cats;        // licence categories
    int32_t avatar = 0;
    int32_t score = 0;  // the player's score
    FIELDS(last, first, middle, birth, licenseNo, issued, signature, regionName, bizInn, cats, avatar, score)
};

// One property
struct NPropInfo {
    int32_t id = 0, type = 0, region = 0;
    int64_t price = 0;
    std::string name;  // the property type's name
    FIELDS(id, type, region, price, name)
};

// One car in the snapshot
struct NCar {
    int64_t id = 0;
    bool gold = false;                                             // gold edition
    bool pending = false;                                          // not filled by the snapshot
    std::string title;                                             // not filled by the snapshot
    int32_t model = 0, year = 0, color = 0, mileage = 0, pts = 0;  // as in the game state's car
    float cond = 0;                  // condition in percent, rounded to a whole number with halves to even
    std::string plateNum, plateReg;  // plate number and plate region, empty when not registered
    bool registered = false;
    bool insured = false;  // compulsory insurance valid now
    bool kasko = false;    // comprehensive insurance valid now
    int64_t value = 0;     // the car's value
    int32_t pk = 0;        // plate kind
    std::string cm;        // key of a player-designed model, whose row is told as -1
    FIELDS(id, gold, pending, title, model, year, color, mileage, pts, cond, plateNum, plateReg, registered,
           insured, kasko, value, pk, cm)
};

// The player's assets
struct NGarage {
    static constexpr size_t MostCars = 400;  // the dearest ones
    std::vector<NPropInfo> propList;
    std::vector<NCar> cars;
    int32_t props = 0;      // number of properties
    int32_t plates = 0;     // number of plates held
    bool arrested = false;  // the bank account is under arrest
    int64_t debt = 0;       // total debt
    int64_t overdue = 0;    // overdue payments
    int64_t fines = 0;      // unpaid fines
    int64_t jailLeft = 0;   // seconds of jail left, 0 when free
    int64_t account = 0;
    int64_t cash = 0;
    int64_t savings = 0;   // savings including frozen money
    int64_t deposits = 0;  // sum of term deposits
    FIELDS(propList, cars, props, plates, arrested, debt, overdue, fines, jailLeft, account, cash, savings,
           deposits)
};

// One economic event
struct NGameEvent {
    static constexpr int32_t LongestText = 140;
    int64_t time = 0;    // server time
    int64_t amount = 0;  // signed roubles
    std::string text;    // the ledger title
    int64_t by = 0;      // the player's id
    FIELDS(time, amount, text, by)
};

struct NEventsReq {
    std::vector<NGameEvent> events;
    FIELDS(events)
};

// One counted statistic
struct NEventReq {
    std::string kind;
    int64_t amount = 1;
    int64_t number = 0;  // each greater than the last: a report that comes again counts once; 0 = none
    FIELDS(kind, amount, number)
};

// The events and counters kept over a pause in the preference store
struct NEvStore {
    int64_t owner = 0;  // the player they belong to
    std::vector<NGameEvent> events;
    std::vector<NEventReq> counts;
    FIELDS(owner, events, counts)
};

// The state of a held deal
struct NHeldRes : NRes {
    std::string state;  // for example "open" or "sold"
    std::string text;
    FIELDS_OF(NRes, state, text)
};

// An administration command carried as JSON in an inbox item's payload and applied to the local state
struct NAdminCmd {
    std::string act;
    std::string text;                        // a note appended to the notice
    int32_t model = 0, year = 0, color = 0;  // a car to grant
    std::string cm;                          // key of a brand's design that is to be taken away
    int64_t car = 0;                         // the car acted on
    int64_t minutes = 0;                     // jail time
    int64_t amount = 0;                      // money
    FIELDS(act, text, model, year, color, car, minutes, amount, cm)
};

// A reward that the server has worked out, as JSON in an inbox item's payload
struct NBpPay {
    int64_t money = 0;
    int64_t xp = 0;
    int32_t model = -1, year = 2026, color = 0;  // a car; -1 = none
    std::string text;                            // what it is for
    FIELDS(money, xp, model, year, color, text)
};
