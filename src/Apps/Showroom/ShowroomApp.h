// ShowroomApp: new cars and motorcycles from the factory, by brand, class and price. A second tab shows the
// gold editions. The rules: Game/Trade/Showroom.h.
#pragma once
#include "UI/AppBase.h"

class ShowroomApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Showroom; }
    std::string Subtitle() const override { return "Новые автомобили с завода"; }
    std::vector<std::string> Tabs() const override { return {"Каталог", "Gold Edition"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Car, Ic::Star}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr Color Gold = U::Hex("#E8C766"), GoldDeep = U::Hex("#9C7A2B");

    static void Catalog(Ui& ui);
    static void ModelPage(Ui& ui, int32_t model);
    static void GoldTab(Ui& ui);
};
