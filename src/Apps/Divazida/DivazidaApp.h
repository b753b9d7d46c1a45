// DivazidaApp: the wheel of chance. Money is staked for a multiple of it, cars for a dearer one. The server
// decides.
#pragma once
#include "UI/AppBase.h"

class DivazidaApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Divazida; }
    std::string Subtitle() const override { return "Апгрейд денег и машин · колесо шанса"; }
    std::vector<std::string> Tabs() const override { return {"Деньги", "Машины", "История"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Cash, Ic::Car, Ic::History}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    bool Moves() const override { return true; }

    static const ::Theme th;
};
