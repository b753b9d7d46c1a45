// Players: what the server knows of an account, as others and its owner see it.
#pragma once
#include <optional>

#include "Engine/Strings.h"
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePlayers.h"
#include "server/GameServer.h"

namespace Server {

// The public card; throws Refuse when there is none.
NPlayer Card(Call& call, int64_t account);
// For what players leave behind when they delete their account.
NPlayer CardOrGone(Call& call, int64_t account);
std::string NickIfAny(Call& call, int64_t account);  // "" of nobody
void NeedPlayer(Call& call, int64_t account);        // throws Refuse when there is none
// The account of that id, or below 1 the one with the phone number; 0 = nobody.
int64_t PlayerByIdOrPhone(Call& call, int64_t id, const std::string& phone);
// Whom somebody means by an id, a phone number or a nick. Nicks may have several bearers: then it is nobody.
int64_t PlayerNamed(Call& call, const std::string& typed);
void ForgetPhoto(Call& call, int64_t account);
void ForbidPhoto(Call& call, int64_t account);  // it goes, and its player cannot set it again
// The bytes of a picture that all phones are to show; throws Refuse when it is none, or too large.
std::string SmallPicture(const std::string& base64);
// By the staff. Gives the names as they are kept; throws Refuse when nothing is left of them.
struct Names {
    std::string first, last, middle;
};
Names RenamePlayer(Call& call, int64_t account, const std::string& first, const std::string& last,
                   const std::optional<std::string>& middle);
void TakeName(Call& call, const NDocs& papers);  // of the one that asks: the staff may have changed it
bool IsStaff(Call& call, int64_t account);
// What a player typed, on one line: a hundred empty ones would push everything else off the others' screens.
using Engine::Strings::OneLine;
// Both throw Refuse: "Название — от 2 до 40 символов". A code is of letters and digits alone.
void NeedLength(const std::string& what, const std::string& text, int32_t least, int32_t most);
void NeedCode(const std::string& what, const std::string& text, int32_t least, int32_t most);
// Whether others would take it for the name of the game's staff, whatever letters it is written in
bool LikeStaff(const std::string& name);
bool Obscene(const std::string& name);  // the server gives its player another one
// Whether one of these looks like it, in whatever letters both are written: "CБEP" is "СБЕР", "A1" isn't
// "A2".
bool LikeOneOf(Row names, const std::string& name);
void NeedOwnName(Call& call, const std::string& name);  // throws Refuse when it is like that, and he is none
// The highest level that the phone may go by where money is lent or given away. Levels are as the phones say,
// but an account that was made to borrow and vanish has not been played for long.
int32_t ConfirmedLevel(Call& call, int64_t account);
// The own card with all that a login tells; banned accounts get ok = false and the reason.
void FillOwn(Call& call, int64_t account, NMeRes& reply);
// Throws Refuse when the phone was banned together with its player.
void NeedAllowedPhone(Call& call, const std::string& hw, const std::string& drm);

// Passwords and saves
bool HasSave(Call& call, int64_t account);
void FillAccount(Call& call, NAccountRes& reply);   // of the one that asks
std::string OldSaves(Call& call, int64_t account);  // for people: the copies that were replaced
void RestoreSave(Call& call, int64_t account, int64_t copy);
std::string GiveCode(Call& call, int64_t account);  // opens the account once in place of the password
std::string GiveTemporaryPassword(Call& call, int64_t account);  // the same, and the old one ends at once
std::string PasswordOf(Call& call, int64_t account);  // its hash, or that of what the staff gave; "" = none

// Plates and serial numbers of cars that change hands; `to` = 0: nobody has it any more
void HandOverCar(Call& call, const std::string& carJson, int64_t from, int64_t to);
// A plate of the one that asks is offered to all; throws Refuse when it is not his. Then it goes to a player.
void PlateToMarket(Call& call, const std::string& key);
// By the staff. Gives the plate as it is kept; throws Refuse when there is none like it, or it is another's.
std::string GrantPlate(Call& call, const std::string& typed, int64_t to);
void PlateFromMarket(Call& call, const std::string& key, int64_t to);

// SIM cards. Every account has at least one number.
std::vector<NSim> SimsOf(Call& call, int64_t account);
std::string MainNumber(Call& call, int64_t account);  // 11 digits
void GiveFirstSim(Call& call, int64_t account);
std::string PhoneDigits(const std::string& typed);  // as numbers are kept: "8 900 …" is "7900…"

}  // namespace Server
