#include "Game/Transport/TaxiPark.h"

#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"

namespace Game {

void StopTaxi(Car& car, const std::string& reason) {
    if (car.state != CarState::Taxi) return;
    car.state = CarState::Idle;
    if (!reason.empty())
        Notify(AppId::Taxi, "Машина вернулась из таксопарка",
               CarName(car) + ": " + reason + ". Заработано " + Fmt::Rub(car.taxiEarned));
    MarkChanged();
}

}  // namespace Game
