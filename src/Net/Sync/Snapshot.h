// Snapshot: the player's card, documents and garage as the server shows them to others.
#pragma once

namespace NetGame {

void Snapshot();

}  // namespace NetGame
