// AppId: the apps of the phone. Notes, badges and mutes are keyed by it; saves hold the numbers.
#pragma once
#include <cstdint>
#include <string>

enum class AppId : int32_t {
    Bank, Jobs, Auction, Gos, Black, Garage, Docs, Taxi, Sto, Market, Settings, RealEstate, VodivOvod,
    Logistic, Maps, Stats, Crime, Biz, Showroom, Containers, ZiziZo, Bet, Chat, Clubs, Sim, Notary, Qel,
    Divazida, Vip, LiveAuction, Race, MyBrand, Plates, Safe, Rynok, Radio, Mandarin, Charity, ClubWar,
    MyMusic, Import, Career, Cases, Estate, Inventory,
};
inline constexpr int32_t AppCount = 45;

std::string AppName(AppId id);  // the member's name as text; a number without a member gives its digits
