// Rarity: a few car models are rarer than all others. Their pictures have a glowing edge and a tag.
#pragma once
#include "UI/U.h"

namespace Rarity {

enum Kind { None, Limited, Gold };

int Of(int32_t model);  // index in the catalogue
Color ColorOf(int kind);
void Frame(ObjectArg holder, int kind, float h);  // h is the height of the picture

}  // namespace Rarity
