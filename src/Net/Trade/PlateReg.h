// PlateReg: the registry of plates. Every number exists once in the whole game, and the server keeps who has
// it.
//
//     PlateReg::Issue("reg", Game::GenRegPlate, [=] { Phone::I->Res(Game::RegisterCar(*car)); });
//
// Before the model makes a new number it is granted one here; the model takes it through its hooks. Without a
// server the model's own numbers do, and are checked later.
#pragma once
#include <functional>
#include <string>

#include "Game/Plates/CarPlates.h"
#include "Net/Wire/WirePlates.h"

namespace PlateReg {

using Generator = Game::PlateNumber (*)();

// `kind`: "spin", "reg" or "roll". `then` makes the plate. It does not run while another issue is under way,
// or until the player has shown that he is no machine.
void Issue(const std::string& kind, Generator generate, std::function<void()> then);
bool Issuing();  // the open page is built anew when it begins and ends
// Whether a certain number can be had.
void Claim(const std::string& num, const std::string& reg, std::function<void(bool free)> done);

std::string Key(const std::string& num, const std::string& reg);
bool Taken(const std::string& num, const std::string& reg);  // by another player
void Release(const std::vector<Game::PlateNumber>& plates);  // for everybody again

// Tells the server what the player has, then goes on: some of it may have been drawn offline.
void ReportThen(const std::function<void()>& then);

void Tick(float dt);
void Install();

}  // namespace PlateReg
