// A car found in a container as the show presents it: its photo, or a drawing until there is one.
#pragma once
#include "Game/Records.h"
#include "UI/U.h"

// Invisible at first. As large as the room allows; its place is the caller's.
Ref<Engine::TextureImage> CarPicture(ObjectArg parent, const Car& car, Vec2 room);
