// Flaws: what a careful eye finds wrong with the texts of the present screen.
//
// Each visible text is dyed for some pictures, so that every pixel tells which text is seen there. A text that
// lies under a sheet or out of view is none of the screen's business.
#pragma once
#include <string>
#include <vector>

class Driver;

namespace Flaws {

inline int told = 0;  // so far

void Tell(Driver& driver);        // prints them, when all that moves in has come to rest
std::vector<std::string> Find();  // a line each: what, the text, its place from the top left in units

}  // namespace Flaws
