// ScrollColumn: a clipped column that fills `area` and scrolls up and down. Its widgets go into ->content.
#pragma once
#include "Engine/ScrollView.h"
#include "UI/U.h"

Ref<Engine::ScrollView> ScrollColumn(ObjectArg area, float spacing, Engine::Edges padding);
