// WarNews: the clubs' war as the server last told it, and what it has pushed since. Pages look at View and
// ask for it with Load; it looks again by itself when a battle begins or ends.
//
//     if (auto war = WarNews::View()) Countdown(war->next);
#pragma once
#include "Engine/Event.h"
#include "Net/Wire/WireWar.h"

namespace WarNews {

// None until the server has answered. It stays when the connection is lost.
const NWarView* View();

void Load(bool now = false);  // when the last answer is old, or at once
void Stale();                 // something has happened: the next Load asks
void Tick();                  // twice a second while a page shows it

// The player's own part in the running battle. His taps count at once; they travel in batches, each of which
// the server counts once, however often it is sent.
void Tap();
int64_t MyTaps(), MyPts();          // with those that are still to be counted
void Scored(const NWarRes& reply);  // a boost or a car has brought points
void SendTaps();                    // now and then; see Net/Features.cpp

struct Change {
    bool battle = false;  // another one, another phase of it, or the player's part in it
    bool map = false;     // who holds what, declared wars, what the player may do
};
extern Engine::Event<Change> Changed;

void Install();

}  // namespace WarNews
