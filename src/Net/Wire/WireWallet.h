// What is exchanged with the game server's ledger of the player's money. Field names and order are the wire
// format; money is whole roubles.
#pragma once
#include "Game/Records.h"
#include "Net/Link/PaidOps.h"

struct NWCar {
    int64_t id = 0;
    int64_t sn = 0;        // serial number, 0 until the server has given one
    int32_t m = 0, y = 0;  // model, year
    int32_t c = 0;         // condition
    int32_t p = 0;         // state of its title
    int32_t s = 0;         // where it came from: Car::src
    bool d = false;        // bought from the dealer
    bool g = false;        // gold edition
    double boughtAt = 0;
    int64_t item = 0;  // the delivery that brought it
    FIELDS(id, sn, m, y, c, p, s, d, g, boughtAt, item)
};
struct NWProp {
    int64_t id = 0;
    int32_t t = 0, r = 0;  // type, region
    FIELDS(id, t, r)
};

struct NWalletReq {
    int64_t money = 0;   // all that the player has
    int64_t safe = 0;    // the safe's part of it
    int64_t srvSeq = 0;  // the highest operation that the server has confirmed
    int64_t wt = 0;      // tag of the last reply
    int32_t sv = 1;      // format version
    int32_t lostN = 0;   // operations that were dropped unsent
    std::string hw, drm;
    std::vector<WOp> ops;
    std::vector<NWPend> pend;
    std::vector<NWCar> cars;
    std::vector<NWProp> props;
    // The deliveries and paid operations that the record knows of. Complete: what they lack is missing in it.
    // Begun: they are kept from now on, and say nothing of what was before.
    enum Lists { NotSent, Begun, Complete };
    std::vector<int64_t> items;
    std::vector<std::string> paid;
    int32_t lists = NotSent;
    FIELDS(money, safe, srvSeq, wt, sv, lostN, hw, drm, ops, pend, cars, props, items, paid, lists)
};

struct NWalletRes : NRes {
    int32_t lv = 0;                        // the level that the server confirms, 0 = it says nothing
    int64_t wallet = 0;                    // the money as the server counts it
    int64_t clamp = 0;                     // to take from the player,
    int64_t held = 0;                      // above 0: because it is income under review
    int64_t seq = 0;                       // the highest operation it has taken
    int64_t wt = 0;                        // tag, to be sent back with the next one
    std::string note;                      // why the player is to pay
    std::vector<int64_t> drop, dropProps;  // cars and properties that nobody sold him
    std::vector<int64_t> snIds, sns;       // cars, and the serial number that each gets
    std::vector<int64_t> noKey;            // cars whose keys the inventory does not show
    std::vector<std::string> paid;         // operations that the record lacked: `clamp` holds their price
    std::vector<std::string> recover;  // for each the key by which its goods come again, "" = by themselves
    int32_t again = 0;                 // deliveries that it lacked: they are in the inbox once more
    std::string court;  // why he cannot be declared bankrupt now, "" = nothing speaks against it
    bool back = false;  // the server was set back to a backup, and knows less than the phone
    FIELDS_OF(NRes, lv, wallet, clamp, held, seq, wt, note, drop, dropProps, snIds, sns, noKey, paid, recover,
              again, court, back)
};
