// Travel: the player goes to another city, in a car of his own or by taxi. While he is there, carriers bring
// his cars there too. His home moves in two ways: into a city where he owns a home, or once a week as he
// likes. Where he is: Game::Location and Game::Traveling (Player/Life.h).
#pragma once
#include "Game/Model.h"

namespace Game {

enum TravelMode : int32_t { ByCar, ByTaxi };

int32_t TravelKm(int32_t to);  // from where he is
double TravelSeconds(int32_t km, int32_t mode);
int64_t FuelCost(const Car& car, int32_t km);
int64_t TaxiFare(int32_t km, int32_t tariff);  // row of Game::TaxiTariffs

Refusal TravelCarCheck(const Car& car);
Refusal StartTravel(int32_t to, int32_t mode, const std::shared_ptr<Car>& car, int32_t tariff);
void TickTravel(double now);
bool Drives(const Car& car);  // he is on his way in it; all others travel on a carrier

bool CanMoveHome(int32_t region);
Refusal MoveHome(int32_t region);
Refusal ChangeCity(int32_t region);  // not before Game::CityNextAt
bool MovesAlong(const Car& car);     // then: what stands at home, or is being repaired there
int64_t CheaperIn(int32_t region);   // by so much these are worth less there, where prices are lower; else 0

std::string IntoCity(int32_t region);  // "в Москву"

}  // namespace Game
