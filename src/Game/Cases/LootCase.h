// LootCase: the one loot case of the game, "Кейс от QEL 2026". In it is one of fifteen cars; the server draws
// it from this table, and the phones show the same odds.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "Game/Cars/CarStory.h"

namespace LootCase {

inline constexpr auto CaseId = "qel26";
inline constexpr auto CaseTitle = "Кейс от QEL 2026";
inline constexpr auto Kind = "casecar";    // of the delivery that brings the car
constexpr int64_t LeastPrice = 1'000'000;  // between players

struct Tier {
    std::string_view name, color;
};
inline constexpr std::array<Tier, 5> Tiers = {{{"Обычная", "#3B82F6"},
                                               {"Редкая", "#8B5CF6"},
                                               {"Эпическая", "#E040FB"},
                                               {"Легендарная", "#FF3B47"},
                                               {"Мифическая", "#FFC93C"}}};
constexpr int32_t Legendary = 3, Mythic = 4;  // these light up every phone

struct Prize {
    int32_t model, tier;
    int32_t chance;  // in tenths of a percent; a thousand in all
    int32_t color;   // of all such cars, a row of Art::CarColorName
    const char* story;
};
inline constexpr int32_t First = 243, Last = 257;  // their models
const std::array<Prize, Last - First + 1>& Table();
const Prize& Drawn(double share);  // by a chance from 0 up to 1

int32_t TierOf(int32_t model);                   // −1: no prize of the case
const Tier& TierAt(int32_t tier);                // the nearest there is
std::string Name(int32_t model);                 // "Машина" for what is none
std::string Word(int64_t count);                 // "кейса", as in "2 кейса"
int32_t TierFrom(const std::string& reference);  // of a chat message, "qel26:17:3"

// Of a prize that came into a garage in that year, "" = not known; nothing for other cars
std::optional<CarStory> StoryFor(int32_t model, const std::string& year);

}  // namespace LootCase
