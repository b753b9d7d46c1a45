// "Заезд": players race for a stake. The server decides who wins by what the cars can do; the show is
// RaceView.
#pragma once
#include "Game/Records.h"
#include "Net/Wire/WireRace.h"
#include "UI/AppBase.h"
#include "UI/Lux.h"
#include "UI/Online/Answer.h"

class RaceApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Race; }
    std::string Subtitle() const override { return "Гонки на ставку"; }
    std::vector<std::string> Tabs() const override { return {"Заезды", "Создать", "Мои машины"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Flag, Ic::Plus, Ic::Gauge}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    void OpenNote(const std::string& title, const std::string& text) override;
    bool Moves() const override { return true; }

    static const ::Theme th;
    static constexpr const LuxMetal& M = LuxMetal::Chrome;
    static constexpr Color Cyan = U::Hex("#7FE3F5"), Gold = U::Hex("#F4DFA4"), Green = U::Hex("#7FE0A8"),
                           Red = U::Hex("#FF7A7A"), Live = U::Hex("#FF4D5E"), CardTop = U::Hex("#11171D"),
                           CardBottom = U::Hex("#07090B");

    static Answer<NRaceRes> races;
    static void Install();                         // hears of the starts and ends of races
    static void WatchRoom(const NRaceRoom& room);  // who has left the app sees it when he is back
    static int64_t MeId();

    // The pages (Lobby.cpp, RoomPage.cpp, Create.cpp)
    static void Rooms(Ui& ui, const NRaceRes& reply);
    static void RoomPage(Ui& ui, int64_t id);
    static void Create(Ui& ui);
    static void MyCars(Ui& ui);
    using CarPicked = std::function<void(const std::shared_ptr<Car>&)>;
    static void PickCar(const std::string& title, CarPicked pick);

    // Pieces
    static Ref<Engine::Image> TrackPlate(ObjectArg parent, int32_t track, float h,
                                         std::string_view kicker = "", const std::string& value = "");
    static Color TrackColor(int32_t track);
    static Ic TrackIcon(int32_t track);
    static Ui Card(const Ui& ui, int pad, float radius = 20, float spacing = 8);

    static std::string CarCheck(const Car& car);  // why it may not race; empty when it may
    static std::shared_ptr<NRacer> Entry(const Car& car);
};
