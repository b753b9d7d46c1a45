// LotRecords: lots as other players' phones have written them down, made safe to use. None when it is no lot.
#pragma once
#include <memory>
#include <string>

#include "Game/Records.h"

namespace NetTrade {

std::shared_ptr<Lot> ReadLot(const std::string& json);
std::shared_ptr<CargoBox> ReadBox(const std::string& json, bool opened);  // closed: its car is hidden

}  // namespace NetTrade
