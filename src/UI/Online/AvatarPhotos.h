// AvatarPhotos: the players' own photos, over their drawn avatars and on their documents; and, for everybody
// who shows or sends pictures, the server's pictures by name and the choice of one from this device.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "Engine/Object.h"
#include "Engine/Texture.h"

namespace AvatarPhotos {

using Got = std::function<void(Engine::TexturePtr)>;

// The player's own photo
extern Engine::TexturePtr Mine;  // none until he has set one
inline bool Busy = false;        // one is being chosen or sent
void SetBusy(bool busy);         // the page that shows it is built anew
void LoadMine();                 // at the program's start
void Pick();                     // lets him choose another
void Remove();
void Forget();  // the administration has removed it on the server
void Drop();    // only here: somebody else plays on this phone from now on
void Heal();    // after every login: whoever of the server and this phone lacks it gets it from the other

// A photo in the round of an avatar, under its ring.
void Overlay(Engine::ObjectArg holder, const Engine::TexturePtr& photo, float size);
void Into(Engine::ObjectArg holder, int64_t player, int32_t version, float size);
// The logo that players have set, over whatever stands for the `kind` ("club", "stock", "work", "brand") without one
void LogoInto(Engine::ObjectArg holder, const std::string& kind, const std::string& id, int32_t version,
              float radius);
// A photo that fills a document's frame in place of whatever is there.
void DocPhoto(Engine::ObjectArg frame, const Engine::TexturePtr& photo);

// Pictures of the server, each downloaded once. `done` is not called when there is none.
void Get(int64_t player, int32_t version, Got done);
void GetUrl(const std::string& key, const std::string& path, Got done);
void ForgetPictures();

// A picture of the player's choice, for any purpose
using Coded = std::shared_ptr<const std::string>;  // a picture's file, often of many megabytes
void PickFor(std::function<void(const Coded&)> picked);
std::optional<Engine::Pixels> Square(const std::string& bytes);  // its middle, 256 by 256; any thread
struct Cut {
    std::optional<Engine::Pixels> square;  // none: that was no picture
    std::string jpeg;
};
// A square picture for the server, as a logo. Tells the player when that was none; gone with another player.
void PickLogo(std::function<void(const std::string& jpeg)> send);
void CutSquare(const Coded& coded, std::function<void(const Cut&)> done);  // holds nothing up

void Install();

}  // namespace AvatarPhotos
