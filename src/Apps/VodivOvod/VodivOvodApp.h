// VodivOvodApp: the player's commercial vehicles. Its first three tabs send them to work (LogisticApp.h); the
// others sell new and used ones, and show the depots where they stand. The rules are in Game/Transport.
#pragma once
#include <string>
#include <vector>

#include "UI/AppBase.h"

struct CarModel;

class VodivOvodApp : public AppBase {
  public:
    AppId Id() const override { return AppId::VodivOvod; }
    std::string Subtitle() const override { return "Техника, базы, рейсы и маршруты"; }
    std::vector<std::string> Tabs() const override {
        return {"Диспетчер", "Рейсы", "Маршруты", "Техника", "Базы"};
    }
    std::vector<Ic> TabIcons() const override {
        return {Ic::Route, Ic::Flag, Ic::Bus, Ic::Truck, Ic::Building};
    }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr Color Green = Signal::Green, Red = Signal::Red;

    static constexpr int CatalogTab = 3;

    // Tabs; Fleet is the second half of the last one
    static void Catalog(Ui& ui);
    static void Depots(Ui& ui);
    static void Fleet(Ui& ui);

    static void Capacity(Ui& ui);  // a card: how many places are taken
    static std::string Cap(const CarModel& model);
};
