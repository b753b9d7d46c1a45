// PlatesApp: a number plate by chance, for a fixed price. The drums on the stage turn to what was drawn; it
// lies in the reserve by then.
#pragma once
#include <memory>
#include <string>

#include "Game/Records.h"
#include "UI/AppBase.h"

class PlatesApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Plates; }
    std::string Subtitle() const override { return "Выбей свой номер"; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Orange, Rose;

    // Drawing (Apps/Plates/Stage.cpp)
    static std::shared_ptr<Plate> Last();  // of this player's draws, while the program runs
    static void ForgetRoll();              // the page is built anew: the plate that turned there is gone
    static void Stage(Ui& ui);
    static void SpinButton(Ui& ui);
    static void QuickActions(Ui& ui);  // for what was drawn last
};
