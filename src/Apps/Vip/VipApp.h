// VipApp: VIP status as an app of its own. Its page is UI/Shows/VipUi.h.
#pragma once
#include "UI/AppBase.h"

class VipApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Vip; }
    std::string Subtitle() const override;
    const ::Theme& Theme() const override;
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    bool FromServer() const override { return true; }  // the status begins while he looks on
};
