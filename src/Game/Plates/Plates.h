// Plates: licence-plate numbers. A number is a letter, three digits and two letters: "А123ВС"; the region
// code stands apart: "77". How beautiful a number is decides what it is worth.
#pragma once
#include <array>
#include <string>

#include "Engine/Random.h"
#include "Engine/Types.h"

namespace Plates {

std::string Pretty(const std::string& num, const std::string& reg);  // as on the metal
std::string Key(const std::string& num, const std::string& reg);     // in the registry of plates
std::string Letters3(const std::string& num);
std::string Digits(const std::string& num);

int32_t Score(const std::string& num, const std::string& reg);
int32_t Tier(int32_t score);  // 0 to 4
int64_t Value(const std::string& num, const std::string& reg);
Engine::Color TierColor(int32_t tier);
const std::array<std::string, 5>& TierNames();

// New numbers. All but Random, Crafted and GoldPattern avoid those that somebody has already.
std::string Random(Engine::Random& r);
std::string Fair(Engine::Random& r, const std::string& reg);  // beautiful ones are rarer than by pure chance
std::string Gold(Engine::Random& r, const std::string& reg);  // "А777АА"
std::string Vip(Engine::Random& r, const std::string& reg, int64_t minValue, int64_t maxValue);
std::string RandomNice(Engine::Random& r, const std::string& reg, int32_t minScore);
std::string Crafted(Engine::Random& r);
std::string GoldPattern(Engine::Random& r);

}  // namespace Plates
