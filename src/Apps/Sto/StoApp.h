// StoApp: the service station. It needs no tools of the player's own: he chooses one of three repairs, pays,
// and the car is away for a while.
#pragma once
#include <string>

#include "UI/AppBase.h"

class StoApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Sto; }
    std::string Subtitle() const override { return "Автосервис «Reduva» · ремонт под ключ"; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static void CarPage(Ui& ui, int32_t carId);  // the repairs for one car, in the colours of any app
};
