#include "UI/Phone/WallOwner.h"

#include <algorithm>

#include "Core/Walls.h"
#include "Engine/Files.h"
#include "Game/Model.h"
#include "Game/Save/Save.h"

using namespace Engine;

namespace {

// His driving licence has a number that stays his own, wherever his record goes. Of a record from elsewhere only
// digits may come into a path.
std::string Owner() {
    std::string digits;
    if (Game::S)
        std::ranges::copy_if(Game::S->licenseNo, std::back_inserter(digits),
                             [](char c) { return c >= '0' && c <= '9'; });
    return digits;
}

// There was one file for all players once: it is the photo of whoever shows it. Else nobody can tell whose it is.
void TakeOverOldPhoto() {
    const auto old = Files::Data() + "/wall_custom.jpg";
    if (!Files::Exists(old) || Game::LoadFailed) return;  // his record may come back from the server
    const bool his = Game::S->registered && Game::S->wallpaper == Art::CustomWall;
    his ? Files::Rename(old, Art::CustomPath()) : Files::Remove(old);
}

}  // namespace

void FollowWallOwner() {
    Art::WallOwner = Owner;
    TakeOverOldPhoto();
}
