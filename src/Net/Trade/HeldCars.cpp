// Cars that are out of the garage because of a deal.
#include <algorithm>

#include "Engine/Json.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/SpecialPlates.h"
#include "Game/Player/Life.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Link.h"
#include "Net/Link/Screen.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Sync/Inbox.h"
#include "Net/Trade/Deals.h"

namespace NetGame {

std::shared_ptr<NetHeld> HeldFor(int64_t deal) {
    for (auto& held : Game::S->netHeld)
        if (held->listing == deal) return held;
    return nullptr;
}

void HoldCar(int32_t carId, int64_t deal, const std::string& title, int64_t price) {
    const auto car = Game::CarById(carId);
    if (!car) return;
    auto held = std::make_shared<NetHeld>();
    // There was room when he offered it: what has come to the reserve since doesn't cost him the plate.
    if (car->keepPlate && car->registered && !car->plateNum.empty() && !Game::PlateFresh(*car)) {
        Game::AddPlate({car->plateNum, car->plateReg});
        held->keptNum = car->plateNum;
        held->keptReg = car->plateReg;
        Game::TakeOffPlate(*car);
    }
    Game::HandOverCar(*car);
    held->listing = deal;
    held->car = Engine::Json::Write(*car);
    held->title = title;
    held->price = price;
    held->since = Game::Now();
    Game::S->netHeld.push_back(held);
    Game::Save();
    CloudSave::Soon();
    Game::MarkChanged();
}

namespace {

// Takes a plate out of the reserve; false when it is not there any more.
bool FromReserve(const std::string& num, const std::string& reg) {
    return !num.empty() && std::erase_if(Game::S->plates, [&](auto& plate) {
                               return plate->num == num && plate->reg == reg;
                           }) > 0;
}

// The plate that it left with, unless that has gone elsewhere meanwhile.
void PlateOfReturned(Car& car, const NetHeld& held) {
    if (!car.registered || car.plateNum.empty() ||
        (!FromReserve(car.plateNum, car.plateReg) && Game::HasPlate(car.plateNum, car.plateReg)))
        Game::TakeOffPlate(car);
    if (car.registered || !FromReserve(held.keptNum, held.keptReg)) return;
    car.registered = true;
    car.plateNum = held.keptNum;
    car.plateReg = held.keptReg;
}

// Load clears what a car loses with its owner, but this one has never changed hands. Only its coloured plate may be
// one too many by now.
void KeepAsOwn(Car& car, const Car& left) {
    car.coll = left.coll;
    car.plateKind = left.plateKind;
    car.plateKey = left.plateKey;
    const int32_t kind = Game::PlateKindOf(car);
    const bool another = Game::SvcKind(kind)
                             ? Game::CarOfService() != nullptr
                             : kind == Game::TaxiPlate && Game::YellowPlates() >= Game::YellowMax;
    if (another) Game::SetPlateKind(car, Game::PlainPlate);
}

void TellIfNoRoom(const Car& car) {
    const int32_t heavy = Game::HeavyCount(), places = Game::DepotSlots();
    if (Game::M(car).kind == CarModel::Ordinary || heavy <= places) return;
    const auto all = std::to_string(places);
    Game::Notify(
        AppId::Logistic, "Техника вернулась на базу",
        Engine::Strings::Format("{0}: на базах нет свободного места ({1} из {2}), поэтому работают не "
                                "больше {3} {4}. Продайте лишнюю технику или купите базу.",
                                {Game::CarName(car), std::to_string(heavy), all, all,
                                 Fmt::Plural(places, "машины", "машин", "машин")}));
}

}  // namespace

void ReturnHeld(int64_t deal) {
    const auto held = HeldFor(deal);
    if (!held) return;
    const auto car = Load(held->car);
    if (!car) return CarUnreadable(held->title, deal);  // the entry stays: a newer version may read it
    PlateOfReturned(*car, *held);
    if (held->since < static_cast<double>(car->plateFresh)) car->keepPlate = true;  // nobody had a choice
    car->id = Game::NextId();
    car->state = CarState::Idle;
    KeepAsOwn(*car, *Engine::Json::Read<Car>(held->car));
    car->src = Car::BackFromDeal;
    Game::S->cars.push_back(car);
    EndHeld(deal);
    TellIfNoRoom(*car);
    Game::Save();
    CloudSave::Soon();
    Game::MarkChanged();
}

void AskReturnHeld(int64_t deal) {
    Net::Get<NHeldRes>(
        "/api/deals/held/" + std::to_string(deal), [deal, same = Game::SameRecord()](auto reply) {
            if (!same) return;
            auto refuse = [](const std::string& why) { Screen::Result(Engine::Strings::Literal(why), ""); };
            if (!reply->ok) return refuse(reply->error.empty() ? Net::NoLink : reply->error);
            if (reply->state == "open" || reply->state == "sold") return refuse(reply->text);
            ReturnHeld(deal);
            if (!HeldFor(deal)) Screen::Result("", "Машина в гараже");
        });
}

void Withdrawn(int64_t deal, const NRes& reply) {
    if (reply.ok)
        ReturnHeld(deal);
    else
        LoadDeals();  // it may have ended all the same
}

}  // namespace NetGame
