// AvatarPhotos: the players' own photos, over their drawn avatars and on their documents.
#pragma once
#include <functional>

#include "Engine/Object.h"
#include "Engine/Texture.h"

namespace AvatarPhotos {

extern Engine::TexturePtr Mine;  // the player's own; none until he has set one

// A photo in the round of an avatar, under its ring.
void Overlay(Engine::ObjectArg holder, const Engine::TexturePtr& photo, float size);
// A photo that fills a document's frame in place of whatever is there.
void DocPhoto(Engine::ObjectArg frame, const Engine::TexturePtr& photo);
// Photo `version` of another player; `done` is not called when there is none.
void Get(int64_t player, int32_t version, std::function<void(Engine::TexturePtr)> done);

}  // namespace AvatarPhotos
