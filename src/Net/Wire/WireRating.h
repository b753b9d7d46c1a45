// The reward for who has rated the game in its store.
#pragma once
#include "Net/Link/Net.h"

struct NRateRes : NRes {
    int64_t amount = 0;
    bool already = false;  // the account or the device has had it before
    FIELDS_OF(NRes, amount, already)
};
