// TaxiDrivers: who wants to drive a car of the taxi park, and what he answers when he is asked.
#pragma once
#include <string>
#include <vector>

#include "Game/Model.h"

namespace Game {

inline constexpr float LoyalDriver = 4.6f;  // from this rating on no rival poaches him (MarketEvents.cpp)

std::vector<Renter> TaxiApplicants(const Car& car);  // four, the best rated first; others every two minutes
std::string DriverAnswer(const Renter& applicant, int32_t question);  // row of DriverQuestions (RuleTables.h)

}  // namespace Game
