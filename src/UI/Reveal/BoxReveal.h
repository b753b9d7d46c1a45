// BoxReveal: the show that opens a container. The seal breaks, the doors swing open, the car comes out, and a
// card tells what it is worth. The car is in the garage before it starts; nothing depends on the show's end.
#pragma once
#include <memory>
#include <string>

#include "Game/Records.h"
#include "UI/U.h"

namespace BoxReveal {

struct Found {
    std::shared_ptr<Car> car;
    int32_t origin = 0;    // of the container, an index of Game::BoxOrigins
    int64_t paid = 0;      // for it
    std::string boxNo;     // its number, as printed on it
    int32_t size = 0;      // feet
    int64_t expected = 0;  // what such a container is worth on average
};

void Show(const Found& found);  // replaces one that is still open
void Close();
bool IsOpen();

void Confetti(ObjectArg parent, int pieces);  // for any win

}  // namespace BoxReveal
