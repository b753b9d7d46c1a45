// The small rules that turn the values of Data's tables into numbers of the game. Pure functions.
#pragma once
#include <string>

#include "Game/Tables/Data.h"

namespace Data {

inline constexpr int64_t GameDay = 300;  // seconds of server time
inline constexpr double DaySec = GameDay;
inline constexpr int32_t MaxLevel = 300;
inline constexpr int32_t HardFrom = 100;                // levels after it cost ten times more
inline constexpr const char* Letters = "АВЕКМНОРСТУХ";  // allowed on licence plates

int64_t RoundTo(int64_t v, int64_t step);  // half to even
int64_t NiceStep(int64_t price);           // bid step of an auction

// What a car's condition (0 to 100) does to its price, and how it is called and coloured
float CondFactor(float c);
std::string CondName(float c);    // of a car: "Хорошая"
std::string CondState(float c);   // of its condition: "Хорошее"
std::string CondPhrase(float c);  // "Хорошее состояние"
Engine::Color CondColor(float c);

int64_t BaseXp(int32_t lvl);
int64_t XpForLevel(int32_t lvl);  // total experience needed to reach the level

int64_t TaxPerYear(const CarModel& m, int64_t value);    // transport tax
int64_t OsagoPrice(const CarModel& m, const Region& r);  // compulsory insurance
float Km(int32_t fromRegion, int32_t toRegion);          // by road

bool IsGold(int32_t model);
bool Limited(int32_t model);  // of the limited collection
bool RegionShown(int32_t i);  // region lists keep only these

}  // namespace Data
