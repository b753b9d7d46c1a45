// CarPhotos: photos of cars and houses, shipped, kept from last time or fetched. The callback may run at
// once.
#pragma once
#include <functional>

#include "Engine/Texture.h"
#include "Game/Data.h"

namespace CarPhotos {

using Got = std::function<void(Engine::TexturePtr)>;

void ForCar(const CarModel& m, Got done, std::function<void()> failed = {});
void ForProp(int32_t type, int32_t seed, Got done, std::function<void()> failed = {});

}  // namespace CarPhotos
