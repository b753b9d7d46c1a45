// Transfers: money to another player, by his phone number or his id.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "Net/Wire/WireInbox.h"

namespace NetGame {

inline int32_t TransfersVersion = 0;  // another number: the list of transfers is out of date

// `done` gets the refusal, or "" and the server's reply. `to` below 1: the phone number says who.
void Transfer(const std::string& phone, int64_t to, int64_t amount, const std::string& comment,
              std::function<void(const std::string& refusal, std::shared_ptr<NTransferRes> reply)> done);

}  // namespace NetGame
