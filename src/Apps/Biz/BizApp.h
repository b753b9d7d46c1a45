// BizApp, "Моё дело": the player's own company. What it is and has earned, its standing in every region against the
// rivals there, tenders and contracts of the state. All rules are the model's (Game/Company/); the app shows them.
//
// Files in Apps/Biz/: a tab each, the page of one region, and the screens of tenders.
#pragma once
#include <string>
#include <vector>

#include "Game/Records.h"
#include "UI/AppBase.h"
#include "UI/Lux.h"

class BizApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Biz; }
    std::string Subtitle() const override { return "Компания, регионы и конкуренты"; }
    std::vector<std::string> Tabs() const override {
        return {"Компания", "Бизнесы", "Регионы", "Тендеры", "Рынок", "Биржа"};
    }
    std::vector<Ic> TabIcons() const override {
        return {Ic::Briefcase, Ic::Building, Ic::Globe, Ic::Gavel, Ic::Users, Ic::Chart};
    }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    // Its look
    static const ::Theme th;
    static constexpr Color Green = Signal::Green, Amber = Signal::Amber, Red = Signal::Red,
                           Blue = Signal::Blue;
    static Color MultColor(float mult);  // of a region's income

    // Tabs and pages
    static void Company(Ui& ui);
    static void Regions(Ui& ui);
    static void RegionPage(Ui& ui, int32_t region);
    static void Gov(Ui& ui);
    static void Market(Ui& ui);

    // Parts of them
    static void Manager(Ui& ui);
    static std::vector<int32_t> ActiveRegions();       // the home region is always one
    static std::string KindOf(const Rival& rival);     // "такси и аренда"
    static std::string ShortName(const Rival& rival);  // without "ООО" and quotes
    static std::string CompanyName();
    static std::string Percent(float part);  // "35%"
};
