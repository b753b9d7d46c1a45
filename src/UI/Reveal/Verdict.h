// What a car out of a container is worth to the player, and how rare that makes it.
#pragma once
#include "UI/Reveal/BoxReveal.h"

namespace BoxReveal {

struct Rank {
    std::string_view name;
    Color color;
};
// By rarity, from the ordinary car to the exclusive one
inline constexpr Rank Ranks[] = {{"ОБЫЧНАЯ", U::Hex("#8E8E93")},
                                 {"РЕДКАЯ", U::Hex("#0A84FF")},
                                 {"ЭПИЧЕСКАЯ", U::Hex("#BF5AF2")},
                                 {"ЛЕГЕНДАРНАЯ", U::Hex("#FFD60A")},
                                 {"ЭКСКЛЮЗИВ", U::Hex("#FF375F")}};

struct Verdict {
    int64_t value = 0, profit = 0;
    int32_t rarity = 0;  // an index of Ranks
    const Rank& Its() const { return Ranks[rarity]; }
};
Verdict Judge(const Found& found);
int32_t Rarity(double ratio, int32_t cls);  // of an ordinary model: its value ÷ what was to be expected

}  // namespace BoxReveal
