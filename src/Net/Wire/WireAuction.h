// What is exchanged with the game server about the live auction, in which players sell their cars to one
// another. Field names and order are the wire format; times are Unix seconds of server time, money is whole
// roubles.
#pragma once
#include <array>

#include "Net/Link/Net.h"

struct NPBid {
    int64_t who = 0, amount = 0, time = 0;
    std::string nick;
    FIELDS(who, amount, time, nick)
};

struct NPLot {
    int64_t id = 0;
    int64_t seller = 0;
    int64_t created = 0, ends = 0;
    int64_t start = 0;    // the price at which it began
    int64_t current = 0;  // the leading bid, 0 while there is none
    int64_t step = 0;
    int64_t leader = 0;      // player with that bid
    int64_t value = 0;       // of the car on the market
    int64_t finishedAt = 0;  // 0 while it runs
    int32_t status = 0;      // a Status
    int32_t model = 0, year = 0, color = 0, mileage = 0, bids = 0;
    float cond = 0;  // below 0: only the seller knows
    std::string sellerNick, leaderNick;
    std::string title;           // the car's name
    std::string car;             // the seller's whole car record (Car) as JSON text
    std::string cm;              // key of a player-designed model, empty for a catalogue model
    std::vector<NPBid> history;  // the oldest first
    std::string plate;  // that the buyer gets: number and region separated by a space; empty for none
    FIELDS(id, seller, created, ends, start, current, step, leader, value, finishedAt, status, model, year,
           color, mileage, bids, cond, sellerNick, leaderNick, title, car, cm, history, plate)

    enum Status { Running, Sold, NoBids, Withdrawn };
};

struct NPLotsRes : NRes {
    std::vector<NPLot> lots;  // those that run and those that have closed of late
    int64_t now = 0;
    std::shared_ptr<NPLot> lot;  // the one just put up
    FIELDS_OF(NRes, lots, now, lot)

    void Arrived();  // cars that players designed get their rows in this device's table
};

// A new lot
struct NPLotReq {
    static constexpr std::array<int32_t, 3> Minutes{15, 30, 60};
    static constexpr int32_t StartsFrom = 30, StartsTo = 80;  // percent of the car's value, by chance
    std::string title, car, cm;
    int32_t model = 0, year = 0, color = 0, mileage = 0, minutes = 30;
    float cond = 0;
    int64_t value = 0;
    FIELDS(title, car, cm, model, year, color, mileage, minutes, cond, value)
};

struct NPBidReq {
    int64_t amount = 0;
    FIELDS(amount)
};
