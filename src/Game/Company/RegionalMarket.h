// The regional market: in every region the company competes with others. Its influence there (cars at work, an
// office, advertising, friends in the administration) against the rivals' strength is its share, and the share
// moves all its prices (RegionMult in Income.h) and its luck at tenders (Tenders.h).
#pragma once
#include "Game/Time/GameClock.h"

namespace Game {

RegionBiz& RB(int32_t region);  // the company's record there, made with its rivals when first asked for
const RegionBiz& MarketOf(int32_t region);  // the same to read: where the company is not, nothing is recorded
int32_t RivalCount(int32_t region);
float Competition(const RegionBiz& market);
float MyInfluence(const RegionBiz& market);
float Share(const RegionBiz& market);                   // 0 to 1
float TenderMult(int32_t region, double when = Now());  // what a tender that was won does to logistics

std::vector<int32_t> ActiveRegions();  // with cars at work, offices, advertising or friends
std::vector<int32_t> OfficeRegions();

int64_t OfficePrice(int32_t region);
int64_t OfficeDaily(int32_t region);
Refusal OpenOffice(int32_t region);

int64_t AdPrice(int32_t region, int32_t tier);  // tier: row of AdNames
Refusal RunAds(int32_t region, int32_t tier);

int64_t LobbyPrice(int32_t region);
Refusal Lobby(int32_t region);

int64_t BuyoutPrice(int32_t region, const Rival& rival);
Refusal Buyout(int32_t region, const Rival& rival, int64_t price);  // the one that was asked for

// The manager advertises in all cities with an office; by himself whenever a campaign has ended.
int64_t ManagerCost(int32_t tier, const std::vector<int32_t>& regions);
Refusal ManagerRun(int32_t tier, bool onlyEnded);
void ManagerAuto(int32_t tier);  // -1: off
void TickManager();

// What a limited company pays each time that the tax office comes, about once an hour. VIP players pay none.
int64_t InspectionFine();

}  // namespace Game
