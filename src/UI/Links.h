// Links: the doors into apps. Apps do not know each other, and what several apps share knows none of them:
// whoever leads the player into an app goes through a door.
//
//     Links::SellCar(car);                          // from anywhere
//     Links::SellCar = MarketOnline::SellSheet;     // once, among the other doors in Start/Apps.cpp
//
// A new door is one line here, and one there. To show an app as it is, no door is needed: Phone::I->OpenApp(id).
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

struct Car;
struct NPlayer;
class Ui;

namespace Links {

// Trade
inline std::function<void(int64_t listing)> OpenListing;
inline std::function<void(const std::shared_ptr<Car>&)> SellCar;  // offers it to players
inline std::function<void(const NPlayer& receiver)> StartNotary;

inline std::function<void(Ui& page)> CasesBanner = [](auto&) {};  // unopened cases that players sell

// A car
inline std::function<void(const std::shared_ptr<Car>&)> SellToState;
inline std::function<void(const std::shared_ptr<Car>&)> CarDocs;
inline std::function<void(int32_t car)> SendToTaxi;  // gets a licence and a driver there
inline std::function<void(Ui& page, int32_t car)> RepairPage;
inline std::function<void(const std::vector<std::shared_ptr<Car>>&, int64_t price)> KaskoForAll;
inline std::function<void(Ui& page)> PolicyTerm;  // for how long it is bought
inline std::function<void(Ui& page, const std::shared_ptr<Car>&, bool kasko)> PolicyButton;

// Money
inline std::function<void(std::function<void()> then)> ScoreAd;  // a better credit score

// Talks
inline std::function<void(const std::string& channel)> GroupInfo;
inline std::function<void(Ui& page, int64_t topic)> TopicPage;  // on the forum

// Clubs; mode: 0 whoever wants, 1 who is let in, 2 nobody
inline std::function<void(const std::string& club, const std::string& name, int32_t mode)> JoinClub;
inline std::function<void(Ui& page)> TerritoryCard;  // of the own club
inline std::function<void()> ClubBattle;             // while there is one, else the map

// Work and business
inline std::function<void(int64_t vacancy)> OpenVacancy;
inline std::function<void(int64_t company)> OpenCompany;

// The administration
inline std::function<void()> NewYearPreview;

// Service
inline std::function<void(Ui&, const NPlayer&, bool me)> WorkBook;  // in his profile
inline std::function<void(Ui& page)> ServicePromo;                  // a card that leads there
// Whether his career still gives him the plate that he has: now and then, at once when he has just changed it
inline std::function<void(bool changed)> CheckServicePlate = [](bool) {};

}  // namespace Links
