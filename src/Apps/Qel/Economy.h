// Economy: what the sheet about the players' money works out itself.
#pragma once
#include <string>
#include <vector>

#include "Net/Wire/WireOversight.h"

namespace QelUi {

std::string Change(int64_t now, int64_t was);  // "+3,2%"; "—" when nobody knows what it was
std::vector<NEcoPoint> Charted(const std::vector<NEcoPoint>& all, bool days);  // those that have a bar
std::vector<float> Bars(const std::vector<NEcoPoint>& points);                 // their heights

}  // namespace QelUi
