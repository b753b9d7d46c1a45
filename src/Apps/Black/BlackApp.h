// BlackApp: the black market. Plates of private sellers, a fence and buyers for the player's own, stolen cars
// for cash, forged titles and a chop shop. The rules: Game/Plates/PlateTrade.h, Game/Trade/BlackCars.h and
// Buyout.h.
#pragma once
#include "Game/Records.h"
#include "UI/AppBase.h"
#include "UI/Lux.h"

class BlackApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Black; }
    std::string Subtitle() const override { return "Номера без лишних вопросов"; }
    std::vector<std::string> Tabs() const override {
        return {"Номера", "Diza", "Продать", "Мои", "Документы"};
    }
    std::vector<Ic> TabIcons() const override { return {Ic::Tag, Ic::Car, Ic::Cash, Ic::Plate, Ic::Doc}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr Color Pink = U::Hex("#FF7A8A"), Red = U::Hex("#E5354F"), Green = U::Hex("#7FE0A8"),
                           Ink = U::Hex("#050506");
    static constexpr const LuxMetal &M = LuxMetal::Gunmetal, &R = LuxMetal::Crimson;

    // Tabs
    static void Catalog(Ui& ui);
    static void Cars(Ui& ui);
    static void Sell(Ui& ui);
    static void Mine(Ui& ui);
    static void Docs(Ui& ui);

    static void SellerSheet(const std::shared_ptr<PlateOffer>& offer);  // who sells it, and the purchase
    static bool Paying(const PlateOffer& offer);                        // the registry hasn't answered yet

    static void Cheated(const std::string& what);  // tells him, whether or not he lets this app send notes

    // Pieces
    static Lux::RimUi Box(const Ui& ui, int pad, float spacing, const LuxMetal& metal = M);
    static void Note(const Ui& ui, std::string_view text);  // in place of an empty list
    static void Empty(const Ui& ui, Ic icon, std::string_view title, std::string_view text);
    static Ui Banner(const Ui& ui, std::string_view title, std::string_view sub, Ic icon,
                     std::string_view kicker);
    static const LuxMetal& MetalOf(int32_t tier) {
        return tier > 2 ? LuxMetal::Gold : M;
    }  // of a plate's frame
};
