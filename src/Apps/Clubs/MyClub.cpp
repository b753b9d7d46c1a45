#include "Apps/ClubsApp.h"

void ClubsApp::MyClub(Ui&) {}
void ClubsApp::Header(Ui&, const NClub&) {}
void ClubsApp::PerksCard(Ui&, const NClub&) {}
void ClubsApp::Tasks(Ui&, const NClub&) {}
void ClubsApp::Journal(Ui&, const NClub&) {}
void ClubsApp::Treasury(Ui&, const NClub&) {}
void ClubsApp::DepositSheet(const NClub&) {}
void ClubsApp::Businesses(Ui&, const NClub&) {}
void ClubsApp::Roster(Ui&, const NClub&) {}
Ic ClubsApp::LogIcon(const std::string&) { return Ic::Info; }
Ic ClubsApp::BizIcon(int32_t) { return Ic::Building; }
std::string ClubsApp::RankRights(int32_t) { return ""; }
