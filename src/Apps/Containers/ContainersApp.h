// ContainersApp: sea containers are auctioned closed, each with a new car inside that nobody knows. Bids and
// the opening are rules of the game (Game/Trade/Boxes.h); the app shows them.
//
// Files in Apps/Containers/: the three tabs, and the card of one container with its stage.
#pragma once
#include <string>
#include <vector>

#include "Game/Records.h"
#include "UI/AppBase.h"
#include "UI/Lux.h"

class ContainersApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Containers; }
    std::string Subtitle() const override { return "Морской порт · торги вслепую"; }
    std::vector<std::string> Tabs() const override { return {"Торги", "Мои", "Правила"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Gavel, Ic::Cargo, Ic::Info}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    bool Moves() const override { return true; }

    // Its look
    static const ::Theme th;
    static constexpr const LuxMetal& M = LuxMetal::Copper;
    static constexpr Color Amber = U::Hex("#F0B27C"), Green = U::Hex("#7FE0A8"), Rose = U::Hex("#FF8FA3"),
                           CardTop = U::Hex("#15110D"), CardBottom = U::Hex("#070605");
    static const LuxMetal& OriginMetal(int32_t origin);
    static Ui Panel(const Ui& ui, float spacing, float glow);  // at the head of a tab

    // Tabs
    static void Auction(Ui& ui);
    static void Mine(Ui& ui);
    static void Rules(Ui& ui);

    // One container
    static void BoxCard(const Ui& ui, const std::shared_ptr<CargoBox>& box);  // that is being auctioned
    static void Stage(ObjectArg card, const CargoBox& box, bool ready, float height);  // ready: to be opened
    static std::string BoxNo(const CargoBox& box);                                     // "MSKU 104211"
};
