// GarageApp: the player's cars. The first tab shows them as numbered bays, the second is the workshop; the
// page of a car leads to everything that can be done with it. The pages are built in the files of
// Apps/Garage/.
//
// An ordinary car stands in a bay: its number is its place among the ordinary cars of GameState::cars.
// Commercial vehicles stand at depots and have none.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "Game/OfPlayer.h"
#include "Game/Records.h"
#include "UI/AppBase.h"

class GarageApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Garage; }
    std::string Subtitle() const override { return "Ваш автопарк и мастерская"; }
    std::vector<std::string> Tabs() const override { return {"Боксы", "Мастерская", "Регионы"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Garage, Ic::Toolbox, Ic::Globe}; }
    const ::Theme& Theme() const override { return th; }
    void OnOpen() override { choice->most = Page; }
    void Build(Ui& ui) override;
    int Badge() const override;
    void Seen() override;

    static const ::Theme th;  // of all pages and sheets of the garage
    static const Color Amber, Green, Red;

    // What the bays show
    static constexpr int32_t Page = 20;
    struct Choice {
        int32_t filter = 0, sort = 0;  // see BayList.h
        int32_t most = Page;           // bays shown; so many again whenever the app is opened
        int32_t view = -1;             // 0 tiles, 1 list, -1 as suits the number of cars
        std::string search;            // as typed
    };
    static Game::OfPlayer<Choice> choice;
    static bool ListView(int32_t count);

    // Pages and sheets
    static void Bays(Ui& ui);
    static void BaySheet(int32_t carId);  // moves a car to another bay
    static void CarPage(Ui& ui, int32_t id);
    static void ModsPage(Ui& ui, int32_t id);
    static void MileageSheet(int32_t id);
    static void DumpSheet(const std::shared_ptr<Car>& car, const Action& leavePage = {});
    static void RegionsTab(Ui& ui);
    static void TransitSheet(const std::shared_ptr<Car>& car);  // to another region
    static void RentSheet(const std::shared_ptr<Car>& car);     // who would take it for a few minutes
    static void RenterChat(const std::shared_ptr<Car>& car, const Renter& renter);
    static std::string RentA(const Renter& renter, int32_t question);  // his answer, by his rating
    static void Workshop(Ui& ui);
    static void ToolsPage(Ui& ui);
    static void WorkPage(Ui& ui, int32_t carId);

    // Parts of pages
    static void Hazard(ObjectArg parent, float h);  // a strip of warning stripes
    // One thing to do. When `blocked` tells why not, the tile shows it and says it when tapped.
    static void Act(Ui& u, Ic ic, const std::string& title, const std::string& sub, Color c,
                    const std::string& blocked, Action a);
    static std::string BayName(int32_t n);  // "P07"
};
