// The pictures that are shipped with the game, painted once when it is built.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "Core/Painter.h"

Painter PaintEvening(int32_t w, int32_t h);  // a coupé before the last light over a city
Painter PaintWaves(int32_t w, int32_t h);    // hills of silk, one behind the other

Painter PaintServiceIcon();
Painter PaintCasesIcon();

std::vector<std::pair<std::string, Painter>>
PaintStreet();  // crimes, their tools and dirty money, by file name

Painter PaintDepot(int32_t type);  // where a company's vehicles stand: row of Data::Depots
std::vector<std::pair<std::string, Painter>> PaintFrames();  // around avatars, by their ids
Painter PaintVipCard();
std::vector<std::pair<std::string, Painter>> PaintLoops();   // all frames of each on one sheet, by its id
std::vector<std::pair<std::string, Painter>> PaintMentor();  // of the tutorial: idle, talking, blinking

Painter PaintVehicle(int32_t body, Engine::Color paint, int32_t w, int32_t h);  // on nothing but its shadow
Painter PaintInStudio(int32_t style, Engine::Color paint, int32_t w, int32_t h);

Painter PaintCase();
Painter PaintPrize(size_t number, int32_t w, int32_t h);  // a car out of it, row of LootCase::Table
