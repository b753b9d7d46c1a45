// TaxiApp: the player's taxi park. The first tab is the live one: the city with all that drives, the police
// that has stopped a driver, where taxis are wanted, and the cars that could earn too. The second shows the
// drivers, the third the income. The rules: Game/Transport/TaxiPark.h.
#pragma once
#include <string>
#include <vector>

#include "Game/OfPlayer.h"
#include "Game/Records.h"
#include "Game/Transport/TaxiZones.h"
#include "UI/AppBase.h"

class TaxiApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Taxi; }
    std::string Subtitle() const override { return "Парк «Vadurer» · партнёр агрегатора"; }
    std::vector<std::string> Tabs() const override { return {"Карта", "Водители", "Доход"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Pin, Ic::Users, Ic::Chart}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void OnOpen() override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr Color Y = U::Hex("#FCE000"), Blue = U::Hex("#4DA3FF"), Green = Signal::Green,
                           Red = Signal::Red, Orange = U::Hex("#FB923C"), Gray = U::Hex("#4B5563");

    // Tabs, and the parts of the first one in their order
    static void MapTab(Ui& ui);
    static void StopCard(Ui& ui, const TaxiStop& stop);
    static void Demand(Ui& ui);
    static void Trips(Ui& ui);
    static void Idle(Ui& ui);
    static void Drivers(Ui& ui);
    static void Income(Ui& ui);

    // Sheets. They keep ids: what they show may be gone when the player taps.
    static void DriverSheet(int32_t car);  // also of a car that is let
    static void ZoneSheet(const Game::Zone& zone);
    static void SendSheet(int32_t car);
    static void Applicants(const Car& car);

    // What the parts share
    static List<Car> OnLine();
    static List<Car> Rented();
    static std::string Short(const std::string& name);  // "Иван П."
    static int64_t Rate(const Car& car);                // a minute's income, with that of its zone
    static Color ZoneColor(float mult);
    static std::string Times(float mult);                // "×1,8"
    static std::string Quoted(const std::string& zone);  // «ТЦ „Мега“»
    static void Send(int32_t car, const Game::Zone& zone, const Ui& ui);
    static void TripCard(Ui& ui, const std::shared_ptr<Car>& car);
    static void AskToStop(const Car& car, Action then = {});

    static constexpr int RowPage = 25;

  private:
    static constexpr int DriverPage = 10;
    struct DriverList {
        int shown = DriverPage;
    };
    static Game::OfPlayer<DriverList> driverList;
};
