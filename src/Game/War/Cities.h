// Cities as the war of clubs knows them: how many people live there, and what a city is worth to the club
// that holds it. A city is the index of its region; any other index is a small town.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace War {

inline constexpr int32_t Cities = 128;  // that clubs fight for

int64_t PopOf(int32_t city);
std::string PopText(int64_t population);   // "13,1 млн", "50 тыс."
std::string Accusative(std::string city);  // a name after "за" or "захватил": "Москву"
int32_t TasksOf(int32_t city);             // that it has for the members of its club each day

struct Tier {
    std::string_view name;
    int32_t bonus;      // percent of income, for the holding club's members
    int64_t clubPrize;  // for the winner of a battle: into the treasury,
    int64_t clubXp;     // experience,
    int64_t each;       // and money for each of his fighters
};
const Tier& TierOf(int32_t city);
// Who has only kept his city gets half of each.
constexpr int64_t PrizeFor(int64_t prize, bool kept) { return kept ? prize / 2 : prize; }
inline constexpr int32_t MostBonus = 30;  // of all cities of a club together

}  // namespace War
