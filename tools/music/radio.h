// The loops of the radio stations, by their names.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "band.h"

std::vector<std::pair<std::string, Sound>> RadioLoops();
