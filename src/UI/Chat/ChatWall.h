// ChatWall: what lies behind the messages, and the little tails that lead from a bubble to its author.
#pragma once
#include "UI/U.h"

namespace ChatWall {

void Create(ObjectArg parent, Color base);
SpritePtr Tail(bool own);  // white, for the lower right corner of own bubbles or the lower left one of others

}  // namespace ChatWall
