// Spins of the wheel of chance, on money and on cars. Field names are the wire format.
#pragma once
#include "Net/Link/Net.h"

struct NUpgReq {
    int64_t stake = 0;  // money; 0 when cars are staked
    float mult = 0;
    bool ad = false;     // an advert was watched for it
    int64_t car = 0;     // the first of `cars`
    int32_t target = 0;  // the model that is aimed at
    int64_t top = 0;     // money on top of the cars
    std::vector<int64_t> cars;
    float seen = 0;                    // the chance that the player saw
    std::vector<std::string> designs;  // of each car: its key when a player's brand has built it, else ""
    FIELDS(stake, mult, ad, car, target, top, cars, seen, designs)
};
// What a delivery of the kind "spin" tells of a win
struct NWonSpin {
    std::string op;      // the spin's operation
    int32_t model = -1;  // of the car; -1 = money
    int64_t staked = 0;
    FIELDS(op, model, staked)
};
struct NUpgRes : NRes {
    bool win = false;
    bool changed = false;  // nothing was spun: the server would spin with another chance than the player saw
    float chance = 0;
    int64_t prize = 0;
    int64_t have = 0, tv = 0;  // with `changed`: what the stake and the target are worth to the server
    int64_t item = 0;          // under which the prize comes again should the record lose it
    int64_t adAt = 0;          // from when an advert raises the chance again
    FIELDS_OF(NRes, win, changed, chance, prize, have, tv, item, adAt)
};
