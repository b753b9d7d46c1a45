#include "Core/AppId.h"

#include <array>

std::string AppName(AppId id) {
    static constexpr std::array<const char*, AppCount> names = {
        "Bank", "Jobs", "Auction", "Gos", "Black", "Garage", "Docs", "Taxi", "Sto", "Market", "Settings",
        "RealEstate", "VodivOvod", "Logistic", "Maps", "Stats", "Crime", "Biz", "Showroom", "Containers",
        "ZiziZo", "Bet", "Chat", "Clubs", "Sim", "Notary", "Qel", "Divazida", "Vip", "LiveAuction", "Race",
        "MyBrand", "Plates", "Safe", "Rynok", "Radio", "Mandarin", "Charity", "ClubWar", "MyMusic",
        "Import", "Career", "Cases", "Estate", "Inventory",
    };
    auto number = static_cast<int32_t>(id);
    return number >= 0 && number < AppCount ? names[static_cast<size_t>(number)] : std::to_string(number);
}
