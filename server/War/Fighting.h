// Fighting: what players do in a running battle, and what is told of it.
#pragma once
#include "server/War/War.h"

namespace Server {

int64_t Id(const NWarSide& side);  // of its club
std::vector<NWarBoost> Boosts();

void Comment(Call& call,
             const Battle& battle);  // each second: the host's lines, and the scores to the phones
void LooksOn(Call& call);            // the one that asks: for a minute his phone hears how the battle goes

void StartTestBattle(Call& call, int64_t minutes);  // two clubs by lot, in a minute; Refuse: there are none

void AddFightRoutes(Routes& routes);

}  // namespace Server
