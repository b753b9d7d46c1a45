// RealEstateApp: the player's own homes, garages and premises. The first tab offers them in any region, the
// second shows what he owns. The rules: Game/Company/RealEstate.h.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "Game/Company/RealEstate.h"
#include "Game/OfPlayer.h"
#include "UI/AppBase.h"

struct EstateChoice {
    int32_t reg = -1, cat = 0;             // -1 = his home region
    int32_t mortDown = 20, mortDays = 60;  // percent and game days
};

class RealEstateApp : public AppBase {
  public:
    AppId Id() const override { return AppId::RealEstate; }
    std::string Subtitle() const override { return "Сделки с регистрацией в Росреестре"; }
    std::vector<std::string> Tabs() const override { return {"Купить", "Моё", "Как это работает"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Search, Ic::Home, Ic::Info}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Green, Teal, Amber;

    static Game::OfPlayer<EstateChoice> choice;

    // Tabs
    static void Buy(Ui& ui);
    static void Mine(Ui& ui);
    static void Help(Ui& ui);

    static void RegChip(Ui& ui, int32_t region, const Ui& page);
    static void ListingCard(Ui& ui, const Game::Listing& listing);
    static std::string Named(const Game::Listing& listing);  // how both questions about a purchase begin
    static void Confirm(const Game::Listing& listing);       // without a mortgage
    static void MortgageSheet(const Game::Listing& listing);
};
