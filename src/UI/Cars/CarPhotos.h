// CarPhotos: photos of cars and houses: shipped with the game, kept from last time or fetched (see
// PhotoSource). A callback may run at once; each runs at most once, on the main thread.
#pragma once
#include <functional>

#include "Core/Art.h"
#include "Engine/Object.h"
#include "Engine/Texture.h"
#include "Game/Cars/PhotoKey.h"
#include "Game/Tables/Data.h"

namespace CarPhotos {

using Got = std::function<void(Engine::TexturePtr)>;
using Failed = std::function<void()>;

void Init(Engine::ObjectArg host);  // downloads run on it; without one there are none

void ForCar(const CarModel& m, Got done, Failed failed = {});  // a player's own design: as it is drawn
void ForProp(int32_t type, int32_t seed, Got done, Failed failed = {});
void Get(const std::string& spec, Got done, Failed failed = {});
void Request(const std::string& key, const std::string& spec, const std::string& search, Got done,
             Failed failed = {});

// What a model is drawn like while there is no photo of it.
Art::CarLook LookOf(const CarModel& m);

// The photos shipped with the game; null without one.
Engine::TexturePtr Bundled(const CarModel& m);
Engine::TexturePtr BundledKey(const std::string& key);

// What a photo is called: in the game's resources, in the player's folder and where plates stand on it.
std::string Key(const CarModel& m);
std::string PropKey(int32_t type, int32_t variant);
std::string FileFor(const std::string& key);

}  // namespace CarPhotos
