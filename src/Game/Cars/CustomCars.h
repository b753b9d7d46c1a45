// CustomCars: car models that players designed. A model travels as one text, its key:
// "B7M12|style|class|hp|price|year|acceleration|top speed|handling|brand|name". Every device makes a row of
// Data::Cars from it; the row's index may differ from start to start, so that cars keep the key.
#pragma once
#include <string>

#include "Game/Cars/CarDesign.h"
#include "Game/Records.h"

namespace CustomCars {

int32_t Index(const std::string& key);  // row of Data::Cars, made when it is new; -1 for a broken key

// Between programs a design is only its key, and its row -1. Rows of the shipped models are the same everywhere.
inline int32_t RowTold(const std::string& key, int32_t row) { return key.empty() ? row : -1; }
int32_t ModelFor(const std::string& key, int32_t told);  // the row here; -1: unknown

void Fix(Car& car);  // sets the car's row from its key

// What a key is made of. Only the server says which designs there are: what they cost and how they drive
// stands in CarDesign.h.
struct Design {
    int64_t brand = 0, model = 0;
    int32_t style = 0, cls = 0, hp = 0;
    int64_t value = 0;
    int32_t year = 0;
    float accel = 0, top = 0, handling = 0;
    std::string brandName, modelName;
};
std::string Make(const Design& design);
std::string Clean(const std::string& text);  // a name without what separates the fields

}  // namespace CustomCars
