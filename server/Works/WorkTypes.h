// The kinds of businesses that players may open. Their numbers follow from a few anchors, so that work in a
// business pays like an odd job and a business in use pays back within ten days: see WorkTypes.cpp.
#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "Game/Company/Firms.h"
#include "Net/Wire/WireWorks.h"

namespace Server {

struct WorkPosition {
    const char *name, *desc;
};

struct WorkType {
    int32_t id;  // in the players' records too: never another one
    const char *name, *desc, *icon, *color, *hint;
    std::string_view cat;  // goods that it makes, or needs as supplies
    bool plant;
    int32_t secs;  // length of a shift
    int32_t rate;  // what its lowest position earns in a second
    std::vector<const char*> tags;
    std::vector<WorkPosition> positions;

    // Of a shift: what is usually paid for it, and between which sums its owner may choose
    int64_t Usual(size_t position) const;
    int64_t Least(size_t position) const;
    int64_t Most(size_t position) const;
    int64_t UsualOfAll() const;  // the average

    int64_t Price() const;                    // of opening one
    int64_t SupplyPrice() const;              // of a full stock
    int64_t StockRoom() const;                // goods that a plant can store, at the state's price
    int64_t LevelPrice(int32_t level) const;  // from there to the next one; 0 from the highest
};

using Game::Firms::FullStock, Game::Firms::SuppliesOfShift;
inline constexpr int32_t MaxWorkLevel = 10;
int32_t LevelOfPosition(size_t position);  // that a worker needs

const std::vector<WorkType>& WorkTypes();
const WorkType& TypeOfWork(int32_t id);  // throws Refuse
NWorkType Shown(const WorkType& type);

}  // namespace Server
