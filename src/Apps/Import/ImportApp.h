// ImportApp: "Пригон", cars from abroad. The first tab shows what four markets offer this hour, the second
// the cars on their way and at customs, the third explains it all. The rules: Game/Trade/Import.h.
#pragma once
#include "UI/AppBase.h"

class ImportApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Import; }
    std::string Subtitle() const override { return "Машины из Европы, Японии, Кореи и США"; }
    std::vector<std::string> Tabs() const override { return {"Площадки", "В пути", "Как это"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Search, Ic::Truck, Ic::Info}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr Color Sky = U::Hex("#38BDF8"), Mint = U::Hex("#34D399"), Amber = Signal::Amber,
                           Rose = Signal::Red, Dim = U::Hex("#8B9BB0");

    static void Offers(Ui& ui);
    static void Orders(Ui& ui);
};
