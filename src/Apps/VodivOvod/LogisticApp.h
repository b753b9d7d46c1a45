// LogisticApp: the dispatcher of the player's buses, lorries and tractor units. It has no window of its own:
// whoever opens it comes to VodivOvodApp, whose first three tabs are its pages. The rules: Lines.h, Trips.h
// and Dispatch.h of Game/Transport.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Game/Records.h"
#include "UI/AppBase.h"

class LogisticApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Logistic; }
    std::string Title() const override { return "RUDOdidazav"; }
    std::string Subtitle() const override { return "Диспетчерская вашего автопарка"; }
    std::vector<std::string> Tabs() const override { return {"Диспетчер", "Рейсы", "Маршруты"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Route, Ic::Truck, Ic::Bus}; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;

    static const ::Theme th;  // of its sheets; its pages wear that of their host
    static constexpr Color Bus = U::Hex("#38BDF8"), Cargo = U::Hex("#F59E0B"), Trip = U::Hex("#A78BFA"),
                           Red = Signal::Red, Green = Signal::Green;

    // Pages
    static void Dispatcher(Ui& ui);
    static void Trips(Ui& ui);
    static void Lines(Ui& ui);

    // Sheets. They remember ids: what is sold under an open sheet is not sent to work.
    static void VehicleSheet(int32_t car);
    static void LinePick(int32_t car);                 // a line for the vehicle
    static void AssignTrip(const Contract& contract);  // a tractor unit for the contract

    static void ToCatalog();  // where vehicles are bought

    // Maps of the vehicles at work
    static void TripMap(Ui& ui, const List<Car>& trips);
    static void CityMap(Ui& ui, const List<Car>& lines);

    // Parts of pages
    static void Vehicles(Ui& ui, const List<Car>& fleet);  // a list that can be searched
    static List<Car> Heavy(int32_t kind);                  // the player's, of one kind
    static Color KindColor(const Car& car);
    static Ic KindIcon(const Car& car);
    static std::string Wear(const Car& car);  // "состояние 85%"
    static bool Worn(const Car& car) { return car.cond < 50; }
};
