// BetApp: the bookmaker. Matches before and during play, and the player's bets on them.
#pragma once
#include "Game/Records.h"
#include "UI/AppBase.h"

class BetApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Bet; }
    std::string Title() const override { return "Varozu Zivud"; }
    std::string Subtitle() const override { return "Линия · Лайв · Мои ставки"; }
    std::vector<std::string> Tabs() const override { return {"Линия", "Лайв", "Мои ставки"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Trophy, Ic::Bolt, Ic::History}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
};
