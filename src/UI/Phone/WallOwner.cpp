#include "UI/Phone/WallOwner.h"

#include "Core/Walls.h"
#include "Engine/Files.h"
#include "Engine/Strings.h"
#include "Game/Model.h"

using namespace Engine;

namespace {

// His driving licence has a number that stays his own, wherever his record goes. Of a record from elsewhere only
// digits may come into a path.
std::string Owner() { return Game::S ? Strings::DigitsIn(Game::S->licenseNo) : ""; }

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
