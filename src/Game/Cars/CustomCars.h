// CustomCars: car models that players designed. A model travels as one text, its key:
// "B7M12|style|class|hp|price|year|acceleration|top speed|handling|brand|name". Every device makes a row of
// Data::Cars from it; the row's index may differ from start to start, so that cars keep the key.
#pragma once
#include <string>

#include "Game/Records.h"

namespace CustomCars {

int32_t Index(const std::string& key);  // row of Data::Cars, made when it is new; -1 for a broken key
int32_t ModelFor(const std::string& key, int32_t fallback);
void Fix(Car& car);                           // sets the car's row from its key
float ArtWeight(int32_t style, int32_t cls);  // kilograms

}  // namespace CustomCars
