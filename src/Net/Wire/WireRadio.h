// The stations of the phone's radio.
#pragma once
#include <vector>

#include "Net/Link/Net.h"

struct NRadioStation {
    std::string id;  // players' records keep it
    std::string name, sub;
    std::string color;              // of its badge, "#1E6FD9"
    std::vector<std::string> urls;  // its streams, the best first
    FIELDS(id, name, sub, color, urls)
};

struct NRadioRes : NRes {
    std::vector<NRadioStation> stations;
    int64_t ver = 0;
    FIELDS_OF(NRes, stations, ver)
};
