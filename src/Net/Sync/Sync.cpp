/*
 * Connects the parts of the synchronisation at the program's start by calling their install
 * functions in a fixed order. Nothing is sent from here directly. The snapshot has no install
 * function of its own, so its function is put straight into the schedule, to be called from there.
 */
#include "Net/Sync/Sync.h"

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
#include "Net/Trade/Wheel.h"
#include "Net/Trade/Works.h"

void Net::InstallSync() {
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
}
