// The reward for rating the game in its store: once for an account and a device, paid by the server.
#pragma once
#include <string>

namespace Game {

std::string StorePage();  // the game's page in its store; a setting ("store_page"), "" = it is in none
std::string StoreName();  // the store's, as players know it; a setting ("store_name")
void RateStart();         // the player goes to the store's page
void RateCheck();         // claims what is due: on every tick, and when the game returns to the foreground

}  // namespace Game
