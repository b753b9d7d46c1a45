/*
 * Lays out the home screen: the grid of apps and folders, and what each folder holds. WithAll
 * compares the dock, the grid and the written folders with the whole range of app ids, so that a
 * new app without a place still turns up in the last folder.
 */
#include "UI/Phone/Places.h"

#include <set>

#include "Game/Records.h"

using enum AppId;

const std::vector<int32_t> HomeGrid = [] {
    std::vector<int32_t> grid;
    for (AppId app :
         {Jobs, Market, Chat, Showroom, Sto, ZiziZo, LiveAuction, ClubWar, RealEstate, Clubs, Vip, Settings})
        grid.push_back(static_cast<int32_t>(app));
    grid.insert(grid.end(), {-1, -2, -3, -4});
    return grid;
}();

// Who has no place of his own lies in the last folder. The logistics live in another app.
static std::vector<Folder> WithAll(std::vector<Folder> folders) {
    std::set<AppId> placed{Dock.begin(), Dock.end()};
    placed.insert(Logistic);
    // The folder marks are negative and the loop below counts from 0, so they never hide an app.
    for (int32_t entry : HomeGrid) placed.insert(static_cast<AppId>(entry));
    for (auto& folder : folders) placed.insert(folder.apps.begin(), folder.apps.end());
    for (int32_t app = 0; app < AppCount; app++)
        if (!placed.contains(static_cast<AppId>(app))) folders.back().apps.push_back(static_cast<AppId>(app));
    return folders;
}

const std::vector<Folder>& Folders() {
    // Built at the first call, which must not come before HomeGrid is initialised.
    static const std::vector<Folder> folders = WithAll({
        {"Бизнес", {Auction, Career, Biz, Estate, MyBrand, Taxi, VodivOvod, Import}},
        {"Азарт", {Cases, Race, Mandarin, Containers, Divazida, Bet, Plates, Rynok}},
        {"Улица", {Black, Crime}},
        {"Сервисы", {Charity, Radio, MyMusic, Maps, Docs, Notary, Sim, Stats, Qel, Safe}},
    });
    return folders;
}
