// Links: the doors into apps. Apps do not know each other, and what several apps share knows none of them:
// whoever leads the player into an app goes through a door.
//
//     Links::SellCar(car);                          // from anywhere
//     Links::SellCar = MarketOnline::SellSheet;     // once, among the other doors in Start/Apps.cpp
//
// A new door is one line here, closed under the name of what is behind it: until its app has opened it, the
// phone says that this is still to come. To show an app as it is, no door is needed: Phone::I->OpenApp(id).
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "UI/Kit/ToCome.h"

struct Car;
struct NPlayer;

namespace Links {

// Closed doors: of something that opens by itself, and of a page or a part of one
inline auto Closed(const char* what) {
    return [what](auto&&...) { ToCome(what); };
}
inline auto ClosedPage(const char* what) {
    return [what](Ui& ui, auto&&...) { ToCome(ui, what); };
}

// Trade
inline std::function<void(int64_t listing)> OpenListing = Closed("ReruDuvo");
inline std::function<void(const std::shared_ptr<Car>&)> SellCar = Closed("ReruDuvo");  // offers it to players
inline std::function<void(const NPlayer& receiver)> StartNotary = Closed("Нотариус");

inline std::function<void(Ui& page)> CasesBanner = [](auto&) {};  // unopened cases that players sell

// A car
inline std::function<void(const std::shared_ptr<Car>&)> SellToState = Closed("Госвыкуп");
inline std::function<void(const std::shared_ptr<Car>&)> CarDocs = Closed("Документы");
inline std::function<void(int32_t car)> SendToTaxi =
    Closed("Таксопарк");  // gets a licence and a driver there
inline std::function<void(Ui& page, int32_t car)> RepairPage = ClosedPage("СТО");
inline std::function<void(const std::vector<std::shared_ptr<Car>>&)> KaskoForAll = Closed("Страхование");
inline std::function<void(Ui& page)> PolicyTerm = ClosedPage("Страхование");  // for how long it is bought
inline std::function<void(Ui& page, const std::shared_ptr<Car>&, bool kasko)> PolicyButton =
    ClosedPage("Страхование");

// Money
inline std::function<void(std::function<void()> then)> ScoreAd = Closed("Zorozozo");  // a better credit score

// Talks
inline std::function<void(const std::string& channel)> GroupInfo = Closed("Группы");
inline std::function<void(Ui& page, int64_t topic)> TopicPage = ClosedPage("Обсуждение");  // on the forum

// Clubs; mode: 0 whoever wants, 1 who is let in, 2 nobody
inline std::function<void(const std::string& club, const std::string& name, int32_t mode)> JoinClub =
    Closed("Клубы");
inline std::function<void(Ui& page)> TerritoryCard = ClosedPage("Территории клуба");  // of the own club
inline std::function<void()> ClubBattle = Closed("Война клубов");  // while there is one, else the map

// Work and business
inline std::function<void(int64_t vacancy)> OpenVacancy = Closed("Работа");
inline std::function<void(int64_t company)> OpenCompany = Closed("Биржа");

// The administration
inline std::function<void()> NewYearPreview = Closed("Праздничное шоу");

// Service
inline std::function<void(Ui&, const NPlayer&, bool me)> WorkBook = ClosedPage("Служба");  // in his profile
inline std::function<void(Ui& page)> ServicePromo = ClosedPage("Служба");  // a card that leads there
// Whether his career still gives him the plate that he has: now and then, at once when he has just changed it
inline std::function<void(bool changed)> CheckServicePlate = [](bool) {};

}  // namespace Links
