// Whose photo hangs as wallpaper: it belongs to the player, not to the phone.
#pragma once

void FollowWallOwner();  // once, when the record is loaded
