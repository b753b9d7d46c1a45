// ZiziZoApp: the app of a driver who works for himself. The first tab sends him on the line (TaxoGame), the
// second is the filling station of the city where he is.
#pragma once
#include <memory>

#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "UI/AppBase.h"

class ZiziZoApp : public AppBase {
  public:
    AppId Id() const override { return AppId::ZiziZo; }
    std::string Subtitle() const override { return "Приложение водителя"; }
    std::vector<std::string> Tabs() const override { return {"Линия", "АЗС"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Route, Ic::Bolt}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Y, Green, Red;

  private:
    static void Line(Ui& ui);
    static void Driver(Ui& ui);
    static void Strength(Ui& ui);
    static void CarTile(Ui& ui, const std::shared_ptr<Car>& car);
    static void Start(Ui& ui);

    static void Station(Ui& ui);
    static void Fuels(Ui& ui);
    static void Services(Ui& ui, const std::shared_ptr<Car>& car);

    static List<Car> Cars(bool here);  // that can take passengers; only those in this city

    struct Choice {
        int32_t carId = -1;
        int32_t grade = 1;  // row of Game::Grades
        int32_t fill = 0;   // a full tank, 20 or 10 litres
    };
    static Game::OfPlayer<Choice> choice;
};
