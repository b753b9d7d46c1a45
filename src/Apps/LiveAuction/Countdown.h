// Countdown: how a lot stands against the clock at this moment.
#pragma once
#include <algorithm>

#include "Apps/LiveAuction/LiveAuctionApp.h"

struct Countdown {
    explicit Countdown(const NPLot& l)
        : running(l.status == NPLot::Running), left(l.ends - LiveAuctionApp::Now()) {
        const auto whole = static_cast<float>(std::max<int64_t>(60, l.ends - l.created));
        if (running) share = std::clamp(static_cast<float>(left) / whole, 0.0f, 1.0f);
    }
    bool Under(int64_t seconds) const { return running && left < seconds; }

    bool running;
    int64_t left;     // seconds, below 0 when the time is up
    float share = 0;  // of the time that it had
};
