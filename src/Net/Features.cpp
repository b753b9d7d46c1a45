/*
 * Connects the network features to the program and lists the work they repeat. InstallFeatures has
 * to run before the recurring work starts, because some of the steps call through hooks that it
 * fills: the snapshot is put into Schedule there and called from the table through that same hook.
 * RecurringWork pairs each step with the kind of player it is meant for and, where a frame's
 * rhythm is too fast, with a delay and an interval.
 */
#include "Net/Features.h"

#include "Net/Link/Schedule.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/ClubPerks.h"
#include "Net/Sync/Gifts135.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/Snapshot.h"
#include "Net/Sync/TutorReward.h"
#include "Net/Sync/Wallet.h"
#include "Net/Trade/BrandCars.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/NetTrade.h"
#include "Net/Trade/PlateReg.h"
#include "Net/Trade/Stocks.h"
#include "Net/Trade/WarNews.h"
#include "Net/Trade/Wheel.h"
#include "Net/Trade/Works.h"

// clang-format off
void Net::InstallFeatures() {
    CloudSave::Install();  // first: the others ask it whether the record may be synchronised
    Wallet::Install();
    NetGame::InstallActivity();
    NetGame::InstallDeals();
    NetGame::InstallInbox();
    NetGame::InstallBrandCars();
    NetGame::InstallTutorReward();
    NetGame::InstallPerks();
    Schedule::Snapshot = NetGame::Snapshot;
    PlateReg::Install();
    NetTrade::Install();
    NetGame::InstallStocks();
    Works::Install();
    NetGame::InstallWheel();
    Gifts135::Install();
    WarNews::Install();
}

// Whoever is asked for by others too, or belongs to a screen, has his place in Schedule.h and is called there.
const std::vector<Net::Recurring>& Net::RecurringWork() {
    using enum Recurring::Whose;
    // Built at the first call and kept, so the returned reference stays valid. The lambda around
    // Schedule::Snapshot reads the hook at each call; storing the hook's value here would freeze
    // whatever it held when the table was built.
    static const std::vector<Recurring> work = {
        {Anybody, CloudSave::Tick},
        {Player, [](float dt) { Schedule::AccountGate(dt); }},
        {Player, [](float dt) { Schedule::AdminRoom(dt); }},
        {Player, NetGame::TickStocks},
        {Player, Wallet::Tick},
        {Player, Works::Tick},
        {Player, [](float) { Gifts135::Tick(); }},
        {Player, [](float dt) { Schedule::ChatOutbox(dt); }},
        {LoggedIn, NetTrade::Tick},
        {LoggedIn, [](float) { WarNews::SendTaps(); }, 0.5f, 0.5f},
        {LoggedIn, [](float) { NetGame::RefreshPerks(); }, 3, 120},
        {LoggedIn, [](float) { Schedule::Snapshot(); }, 5, 60},
        {LoggedIn, PlateReg::Tick},
    };
    return work;
}
// clang-format on
