/*
 * Joins the parts that exchange data with the server to the rest of the program by running their
 * install functions in turn. The snapshot needs none: its function goes straight into the hook
 * that Schedule holds.
 */
#include "Net/Sync.h"

#include "Net/AccountGate.h"
#include "Net/Activity.h"
#include "Net/AvatarPhotos.h"
#include "Net/CloudSave.h"
#include "Net/ClubPerks.h"
#include "Net/Deals.h"
#include "Net/Gifts135.h"
#include "Net/Inbox.h"
#include "Net/NetTrade.h"
#include "Net/PlateReg.h"
#include "Net/Schedule.h"
#include "Net/Snapshot.h"
#include "Net/Wallet.h"

void Net::InstallSync() {
    CloudSave::Install();  // first: the others ask it whether the record may be synchronised
    Wallet::Install();
    NetGame::InstallActivity();
    NetGame::InstallDeals();
    NetGame::InstallInbox();
    NetGame::InstallPerks();
    Schedule::Snapshot = NetGame::Snapshot;
    PlateReg::Install();
    NetTrade::Install();
    AccountGate::Install();
    AvatarPhotos::Install();
    Gifts135::Install();
}
