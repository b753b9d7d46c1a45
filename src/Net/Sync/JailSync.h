// JailSync: tells the server that the player is in jail, until when, and when he is free again. Only then do the
// others there see him, and only then may he write to them.
#pragma once

namespace JailSync {

void Tick();  // every frame

}  // namespace JailSync
