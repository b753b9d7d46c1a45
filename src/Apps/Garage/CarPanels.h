// CarPanels: the parts of a car's page that depend on what the car is doing.
#pragma once
#include <memory>

#include "Game/Records.h"
#include "UI/Ui.h"

namespace CarPanels {

void Now(Ui& ui, const std::shared_ptr<Car>& car);      // a busy car
void Actions(Ui& ui, const std::shared_ptr<Car>& car);  // an idle one

// A job in the garage or at the service station, with its turning wheel.
void JobHead(Ui& ui, const std::string& title, const std::string& sub, Color color, float badge, int text);
double JobSeconds(const Car& car, double otherwise);  // how long the garage's own work takes

}  // namespace CarPanels
