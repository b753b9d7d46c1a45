// MapsApp: the player's way from city to city. A tap on the map or a search picks where he wants to go; below
// it stand the ways to get there, and while he travels, how far he is.
#pragma once
#include "Game/OfPlayer.h"
#include "UI/AppBase.h"
#include "UI/Map/RussiaMap.h"

class MapsApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Maps; }
    std::string Subtitle() const override { return "Маршруты по России"; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Red, Route, Green, Amber;

  private:
    static void Map(Ui& ui, int32_t here);
    static void SearchField(const Ui& ui, ObjectArg map);
    static void Legend(ObjectArg map, int32_t here);
    static void Here(Ui& ui, int32_t here);

    static void TravelCard(Ui& ui);
    static void RouteCard(Ui& ui, int32_t here);
    static void TaxiTariffs(Ui& card, int32_t km);
    static void OwnCars(Ui& card, int32_t km);
    static void SearchSheet(const Ui& page);

    struct Choice {
        int32_t dest = -1;  // where he wants to go
        int32_t mode = 0;   // Game::TravelMode
        int32_t tariff = 1;
        int32_t carId = -1;
    };
    static Game::OfPlayer<Choice> choice;
};
