// DeviceIds: the installation's secret id (Net::DeviceId) opens the player's account. Whoever runs a server learns the
// one that it is told, and could be a guest on another: so each server is told its own.
#pragma once
#include <string>

namespace DeviceIds {

// This server's, wherever it is found by its key or by its address. Kept with the next Prefs::Save.
void Remember(const std::string& id);
void Change();  // this server doesn't let the old one in again

}  // namespace DeviceIds
