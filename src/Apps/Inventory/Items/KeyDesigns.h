// The designs one by one. Each gets the one colour that it uses, that of the car or the accent.
#pragma once
#include "Apps/Inventory/Items/KeyParts.h"

namespace KeyModels {

// KeysOfMetal.cpp
void MakeSovietPair(KeyParts& k, Engine::Color color);
// ItemModel::Build replaces a colour by Black unless UsesPaint or UsesAccent answers yes for the
// design. A design that begins to use its colour needs that answer too, or its keys in all colours
// share one model.
void MakeSovietSteel(KeyParts& k, Engine::Color color);
void MakePager(KeyParts& k, Engine::Color color);
void MakePagerSilver(KeyParts& k, Engine::Color color);
void MakeClassicOval(KeyParts& k, Engine::Color color);
void MakeClassicRect(KeyParts& k, Engine::Color color);
void MakeClassicBig(KeyParts& k, Engine::Color color);
void MakeClassicLeather(KeyParts& k, Engine::Color color);
void MakeMotoSoviet(KeyParts& k, Engine::Color color);
void MakeMotoClassic(KeyParts& k, Engine::Color color);
void MakeMotoModern(KeyParts& k, Engine::Color color);
void MakeAtv(KeyParts& k, Engine::Color color);

// KeysWithButtons.cpp
void MakeFlipLada(KeyParts& k, Engine::Color color);
// The functions are grouped by source file, not by number, so their order here must not be taken
// for that of Design.
void MakeFlipChrome(KeyParts& k, Engine::Color color);
void MakeFlipVag(KeyParts& k, Engine::Color color);
void MakeRemote3(KeyParts& k, Engine::Color color);
void MakeRemote2(KeyParts& k, Engine::Color color);
void MakeWedge(KeyParts& k, Engine::Color color);
void MakeSpine(KeyParts& k, Engine::Color color);

// KeysSmart.cpp
void MakeRectSmart(KeyParts& k, Engine::Color color);
void MakeRectSide(KeyParts& k, Engine::Color color);
void MakeDisplay(KeyParts& k, Engine::Color color);
void MakePebble(KeyParts& k, Engine::Color color);
void MakePebblePaint(KeyParts& k, Engine::Color color);
void MakePebble4(KeyParts& k, Engine::Color color);
void MakeCard(KeyParts& k, Engine::Color color);
void MakeCardThin(KeyParts& k, Engine::Color color);

// KeysOfLuxury.cpp
void MakeCarbon(KeyParts& k, Engine::Color color);
void MakeLacquer(KeyParts& k, Engine::Color color);
// Stands next to MakeLacquer, yet its number in Design is 34 against 24. The numbers are part of
// the keys of the model cache.
void MakeLacquerPaint(KeyParts& k, Engine::Color color);
void MakeLuxury(KeyParts& k, Engine::Color color);
void MakeLuxuryGold(KeyParts& k, Engine::Color color);
void MakeHyper(KeyParts& k, Engine::Color color);
void MakeGold(KeyParts& k, Engine::Color color);
// A further design also needs a value before Count, and with it an entry in Names and in About,
// which Count sizes.
void MakeLimited(KeyParts& k, Engine::Color color);

}  // namespace KeyModels
