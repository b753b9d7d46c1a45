// Fallback: which font draws a character that the wanted one lacks. Engine-internal.
#pragma once
#include "Engine/Lettering/FontFace.h"

namespace Engine::Fallback {

// `last` and `next` are its neighbours: together they may be one emoji.
FontFace& FaceFor(FontFace& wanted, char32_t last, char32_t c, char32_t next);
bool StaysWithLast(char32_t c);  // joiners, marks and the like belong to the character before

}  // namespace Engine::Fallback
