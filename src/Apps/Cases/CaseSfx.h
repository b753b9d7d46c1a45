// CaseSfx: the three sounds of a case, computed in code.
#pragma once
#include "Engine/Audio.h"

namespace CaseSfx {

const Engine::ClipPtr& Tick();    // a card passes the pointer
const Engine::ClipPtr& Whoosh();  // the show begins
const Engine::ClipPtr& Boom();    // the case bursts
void Prepare();                   // on a worker, before they are wanted

}  // namespace CaseSfx
