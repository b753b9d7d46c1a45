// Life: where the player is, what he owns room for, and other plain facts that most rules ask for.
#pragma once
#include "Game/Model.h"

struct PropType;

namespace Game {

// The player
int32_t Location();  // the region he is in
bool Jailed();
bool Traveling();
double CityNextAt();  // from when he may move his home to another city

int32_t WallIdx();                                        // his wallpaper
Refusal LevelWhy(int32_t need, const std::string& what);  // why his level does not open it yet
std::string ProvenTime();  // "3 часа": so long he plays until the server believes his level

// Real estate; how it is bought and let: RealEstate.h
const PropType& TypeOf(const Prop& prop);
int64_t PropPrice(int32_t type, int32_t region);
int32_t PropSlots();  // garage places that it adds
bool HasShowroom(int32_t region);
bool RemoveProp(const Prop& prop);  // with its pledge. False: it was not there

// Commercial vehicles have their places at depots, all others in the garage.
int32_t Slots();
int32_t FreeSlots();  // below 0 when places were lost
int32_t DepotSlots();
int32_t HeavyCount();
Refusal SlotError(int32_t model);  // whether one more vehicle of the model has a place

// Models
std::string Brand(const CarModel& model);
int32_t ModelByName(const std::string& start);  // the first whose name starts so; 0 when none

// Cars just bought, not yet in the garage
std::shared_ptr<Car> NewCar(int32_t model, int32_t year, int32_t color, int32_t mileage, float cond);
std::shared_ptr<Car> NewFactoryCar(int32_t model, int32_t year, int32_t color);

// Logs kept as text: lines of "what|when", the newest first
void PrependLine(std::string& log, const std::string& what, size_t most);
void BizLog(const std::string& text);  // of the company

}  // namespace Game
