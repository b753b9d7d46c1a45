// SimApp: the player's phone numbers, two at most. Others send him money by them. The numbers live on the
// server; the app shows the list that it sends.
#pragma once
#include <string>
#include <vector>

#include "Net/Wire/WirePlayers.h"
#include "UI/AppBase.h"
#include "UI/Online/ServerAction.h"

class SimApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Sim; }
    std::string Subtitle() const override { return "Ваш оператор связи"; }
    std::vector<std::string> Tabs() const override { return {"Номера", "Тариф"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Phone, Ic::Gauge}; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;
    bool FromServer() const override { return true; }
    void OnOpen() override;

    static const ::Theme th;
    static const Color A, B;
    static ServerAction<NSimRes> changing;  // the list of numbers

    static void Tariff(Ui& ui);
    static void SimCard(Ui& ui, const NSim& sim);
    static void Logo(Ui& ui, float size);
    static void Issue();  // buys the second number
};
