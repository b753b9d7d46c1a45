/*
 * Picks the dispatcher's page by tab and holds the helpers its pages, maps and sheets share: the
 * fleet filtered by kind, and a vehicle's colour, icon and wear text.
 */
#include "Apps/VodivOvod/LogisticApp.h"

#include "Apps/VodivOvod/VodivOvodApp.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Game/Transport/Lines.h"
#include "UI/Phone.h"

const Theme LogisticApp::th = ::Theme::Make("#22C55E", "#15803D", "#052E16", "#060A07", "#101712");

void LogisticApp::Build(Ui& ui) { Tab == 2 ? Lines(ui) : Tab == 1 ? Trips(ui) : Dispatcher(ui); }

void LogisticApp::ToCatalog() {
    Phone::I->OpenApp(AppId::VodivOvod);
    Phone::I->SelectTab(VodivOvodApp::CatalogTab);
}

List<Car> LogisticApp::Heavy(int32_t kind) {
    // A copy of the list: erase_if must not take cars away from the player.
    auto cars = Game::S->cars;
    std::erase_if(cars, [=](auto& car) { return Game::M(*car).kind != kind; });
    return cars;
}

Color LogisticApp::KindColor(const Car& car) {
    // Tested first, so being on a trip outweighs the kind.
    if (Game::OnTrip(car)) return Trip;
    return Game::M(car).kind == CarModel::Bus ? Bus : Cargo;
}

Ic LogisticApp::KindIcon(const Car& car) {
    const int32_t kind = Game::M(car).kind;
    return kind == CarModel::Bus ? Ic::Bus : kind == CarModel::CityTruck ? Ic::Cargo : Ic::Truck;
}

std::string LogisticApp::Wear(const Car& car) { return "состояние " + Fmt::Pct(car.cond); }
