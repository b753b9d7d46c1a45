// SafeApp: cash under lock. No charge, fine or search reaches it, and no payment either: to spend the money
// the player takes it out first.
#pragma once
#include <string>

#include "UI/AppBase.h"

class SafeApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Safe; }
    std::string Subtitle() const override { return "Наличные под замком"; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Gold, Green;

    static void Put(const Ui& ui);  // each asks for the amount
    static void Take(const Ui& ui);
};
