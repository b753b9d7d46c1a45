// CloudSave: accounts, and the copy of the player's record on the server. Not built yet: what the first run
// asks of it tells the player so.
#pragma once
#include <functional>

namespace CloudSave {

void LoginSheet(std::function<void()> done = {});  // into an account that exists
void OfferBroken();  // the copy, after the record on this phone could not be read

}  // namespace CloudSave
