// Another place for a car: the cars in between move up by one.
#include <algorithm>

#include "Apps/Garage/BayList.h"
#include "Apps/Garage/GarageApp.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/Garage.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

void GarageApp::BaySheet(int32_t carId) {
    auto build = [carId](Ui& ui) {
        const auto bays = Bays::Ordinary();
        // The list is read again at each build, so the sheet shows the present numbers; if the car
        // has gone, it stays empty.
        auto own = std::ranges::find(bays, carId, [](auto& bay) { return bay.car->id; });
        if (own == bays.end()) return;
        ui.Sub(Game::CarName(*own->car) + " стоит на " + BayName(own->n) +
               ". Выберите место — остальные машины сдвинутся.");
        Ui grid = ui.In(ui.Grid(4, 46, 8));
        for (auto& bay : bays) {
            // MoveBay gets a place counted from 0, so the button of bay 5 passes 4. The shared
            // pointer is copied because the local list is gone by the time of the press.
            auto move = [car = own->car, to = bay.n - 1, close = ui.Close] {
                Game::MoveBay(*car, to);
                close();
                Phone::I->RefreshNow();
            };
            // The car's own place gets only the error sound, as there is nothing to move.
            if (bay.n == own->n)
                grid.Button(BayName(bay.n), Sfx::Error, {.h = 46, .textSize = 13});
            else
                grid.Button(BayName(bay.n), move, Btn::Glass, {.h = 46, .textSize = 13});
        }
    };
    Phone::I->Sheet("Переставить машину", build, &th);
}
