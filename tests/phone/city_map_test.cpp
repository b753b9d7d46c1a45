// Vehicles on the map of a city: a tap shows what one does, another one opens it.
#include "Engine/Strings.h"
#include "Game/Map/City.h"
#include "Start/Driver/Flaws.h"
#include "UI/Map/CityMap.h"
#include "phone_in_hand.h"

namespace {

class CityMapPage : public PhoneInHand {};

TEST_F(CityMapPage, ATappedVehicleTellsWhatItDoes) {
    Unlock();
    int opened = 0;
    const std::string more =
        ", 2014 · Стройка ЖК «Северный»: вывоз грунта\n"
        "12 193 ₽/мин · состояние 90% · водитель Александр Кузнецов";
    OpenPage([&](Ui& ui) {
        std::vector<MapRoute> routes;
        // Each route keeps its own copy of i, while all of them count into the one opened. The
        // vehicles stand still at half of their way, so the test can reckon where to tap.
        for (int i = 0; i < 3; i++)
            routes.push_back({.color = U::Hex(i ? "#FCE000" : "#4C8DFF"),
                              .label = "Такси " + std::to_string(i),
                              .icon = Ic::Taxi,
                              .id = i,
                              .path = [i](int64_t) { return MapView::CityPath(1, i); },
                              .progress = [] { return 0.5f; },
                              .info = [=] { return "Самосвал " + std::to_string(i) + more; },
                              .open = [&] { opened++; }});
        MapView::City(ui, 330, 1, std::move(routes), "Город");
    });
    EXPECT_TRUE(driver.Sees("Такси 2"));
    EXPECT_FALSE(driver.Sees("Самосвал"));

    auto map = Named("Map");
    const auto path = MapView::CityPath(1, 0);
    float length = 0;
    auto leg = [&](size_t i) {  // in units, for the card is not square
        const auto way = (path[i] - path[i - 1]) * map->rect.Size();
        return std::abs(way.x) + std::abs(way.y);
    };
    for (size_t i = 1; i < path.size(); i++) length += leg(i);
    // Walks half of the way leg by leg. With legs of 40, 100 and 60, left is 100; the first leg
    // takes 40, and the place is 60 of 100 along the second.
    float left = length / 2;
    size_t i = 1;
    while (left > leg(i)) left -= leg(i++);
    const auto place = path[i - 1] + (path[i] - path[i - 1]) * (left / leg(i));
    const auto local = map->rect.Local();
    const auto world = map->rect.ToWorld({local.x + place.x * local.w, local.y + place.y * local.h});
    // World coordinates count y from the bottom and the finger from the top, so y is turned over.
    const Engine::Vec2 finger{world.x, U::RootCanvas(map)->Size().y - world.y};
    driver.Tap(finger);
    driver.Wait(0.3);
    EXPECT_TRUE(driver.Sees("Самосвал 0"));
    EXPECT_EQ(Engine::Strings::Join(Flaws::Find(), "\n"), "") << "there is room for all that";
    // The same place is tapped again: the first tap has shown the text and opened nothing, the
    // second opens. A tap on the text itself does so too, which makes 2.
    driver.Tap(finger);
    EXPECT_EQ(opened, 1);
    driver.Tap("Самосвал 0");
    EXPECT_EQ(opened, 2);
}

}  // namespace
