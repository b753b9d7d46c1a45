// PlayerSheet: another player, as everybody may see him: who he is, what he owns and sells, what others say
// of him, and what one can do with him.
//
//     U::Clickable(avatar, [id] { NetUi::PlayerSheet(id); });
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "UI/Ui.h"

namespace NetUi {

Color ServiceColor(const std::string& key);  // of a service of the state: "mvd"

void PlayerSheet(int64_t id);
void ProfileView(Ui& ui, std::shared_ptr<NPlayerRes> reply);  // with a player in it

// The public garage
std::vector<NCar> PubCars(const NGarage& garage);  // rare and dear ones first
void GarageCar(Ui& ui, const NCar& car);
void FullGarage(Ui& ui, const std::vector<NCar>& cars);

// Sends money: to the player `to`, or below 1 to whoever has the phone number.
void TransferSheet(const std::string& phone = "", int64_t to = 0, const std::string& toName = "");

}  // namespace NetUi

// What a profile leads to in other apps. They set these; until then the phone says that it is still to come.
namespace ProfileLinks {

void ToCome(const std::string& what);

inline std::function<void(const std::string& channel, const std::string& title, int32_t photo)> OpenChat =
    [](auto&, auto&, auto) { ToCome("Телега"); };
inline std::function<void(const NPlayer&)> StartNotary = [](auto&) { ToCome("Нотариус"); };
inline std::function<void(int64_t listing)> OpenListing = [](auto) { ToCome("ReruDuvo"); };
void WorkBookToCome(Ui& ui, const NPlayer& player, bool me);
inline std::function<void(Ui&, const NPlayer&, bool me)> WorkBook = WorkBookToCome;

// The messenger's own lists: players whose messages are hidden, and those whose messages make no note
struct MuteList {
    std::function<bool(int64_t player)> has = [](auto) { return false; };
    std::function<void(int64_t player, bool on, const std::string& nick)> set = [](auto, auto, auto&) {
        ToCome("Телега");
    };
};
inline MuteList Muted, Silent;

}  // namespace ProfileLinks
