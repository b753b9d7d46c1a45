// LiveSocket: the web socket on which the server tells what happens, while it happens. The game only listens.
#pragma once
#include "Net/Wire/WireChat.h"

namespace Net {

void StartWs();  // anew, on the channel in use
void StopWs();
void EndWs();       // for good, before the program ends: no thread outlives what it uses
void DropEvents();  // what was heard for a player who has left
bool WsWanted();    // started and not stopped, connected or not
bool Realtime();    // connected
// Some networks break each line soon, others swallow all that it should bring, or let none through. While there is none
// "_unheard" reminds all who live by it, each half minute (Schedule.cpp).
bool Reliable();       // it has lasted; until then notes, which are told only once, come by the inbox
bool MayHaveMissed();  // there is none, or was none a moment ago: the phone looks for what was said then

// Hands what has arrived to Handle (Events.h), at most 20 a frame. "_up" and "_down" tell of the connection
// itself.
void Pump();

}  // namespace Net
