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
// Some networks let no line through, and now and then one is down for longer. After half a minute the phone asks for
// what the line would tell, again and again: "_unheard" reminds all who live by it (Schedule.cpp).
inline bool WithoutLine = false;

// Hands what has arrived to Handle (Events.h), at most 20 a frame. "_up" and "_down" tell of the connection
// itself.
void Pump();

}  // namespace Net
