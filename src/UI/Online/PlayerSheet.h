// PlayerSheet: another player, as everybody may see him: who he is, what he owns and sells, what others say
// of him, and what one can do with him.
//
//     U::Clickable(avatar, [id] { NetUi::PlayerSheet(id); });
#pragma once
#include <memory>
#include <string>

#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "UI/Ui.h"

namespace NetUi {

Color ServiceColor(const std::string& key);  // of a service of the state: "mvd"

void PlayerSheet(int64_t id);
void WriteTo(int64_t player, const std::string& nick, int32_t face, int32_t photo);  // in a private talk
int32_t FaceSeen(int64_t player);  // his avatar, if he was the last whom the player wrote to; else -1
void ProfileView(Ui& ui, std::shared_ptr<NPlayerRes> reply);  // with a player in it

// The public garage
std::vector<NCar> PubCars(const NGarage& garage);  // rare and dear ones first
void GarageCar(Ui& ui, const NCar& car);
void FullGarage(Ui& ui, const std::vector<NCar>& cars);

// Sends money: to the player `to`, or below 1 to whoever has the phone number.
void TransferSheet(const std::string& phone = "", int64_t to = 0, const std::string& toName = "");

}  // namespace NetUi
