// What the files of the jail's screen share.
#pragma once
#include "Net/Wire/WireJail.h"
#include "UI/Lux.h"

namespace JailScreen {

inline constexpr Color Amber = Signal::Amber;
inline constexpr const LuxMetal &M = LuxMetal::Gunmetal, &Warm = LuxMetal::Copper;
inline constexpr Color InTop = U::Hex("#1B1917"), InBottom = U::Hex("#080707");

void Heading(ObjectArg parent, std::string_view caption);  // small spaced capitals
void Voice(Ui& ui);                                        // the talk in the cell
void Inmates(Ui& ui);
const std::vector<NInmate>& Shown();  // who is seen there, the player first
void Work(Ui& ui);

}  // namespace JailScreen
