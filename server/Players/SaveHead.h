// SaveHead: what the server reads of the copy of a player's record, once when it comes. It is kept beside the
// copy, which may be large.
#pragma once
#include <optional>

#include "Engine/Json.h"

namespace Server {

struct SaveHead {
    bool registered = false;
    int32_t level = 0;
    int64_t money = 0;  // on all his accounts, and in cash
    int32_t cars = 0, props = 0;
    FIELDS(registered, level, money, cars, props)
};
std::optional<SaveHead> ReadHead(const std::string& packed);

}  // namespace Server
