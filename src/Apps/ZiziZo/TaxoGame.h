// TaxoGame: a shift on the line. The player drives his own car through the city; the rules of the road are in
// Game/Transport/TaxiShift.h, those of the money in Rides.h. There is one at a time.
#pragma once
#include <memory>
#include <string>

#include "Game/Model.h"
#include "Game/Transport/TaxiShift.h"
#include "UI/Map/MapGfx.h"
#include "UI/Stage/Stage.h"
#include "UI/Street/SteerPad.h"

class TaxoGame : public Stage {
  public:
    static void Open(const std::shared_ptr<Car>& car);
    static bool IsOpen();
    const TaxiShift& Shift() const { return *shift_; }

    void OnUpdate() override;
    void OnDestroy() override;
    void OnBeginDrag(Engine::PointerEvent&) override {}
    void OnDrag(Engine::PointerEvent&) override {}
    void OnEndDrag(Engine::PointerEvent& event) override;  // a swipe

  private:
    void Begin(const std::shared_ptr<Car>& car);
    void BuildHead(ObjectArg page);
    void BuildMap(ObjectArg page);
    void BuildOrder(ObjectArg page);
    void BuildControls(ObjectArg page);

    void Hear(TaxiShift::News news);
    void Deliver();
    void ShowStage();
    void ShowRoad();
    void ShowTime();
    std::string Trouble() const;  // why the shift must end, if it must
    void End(const std::string& why);

    std::shared_ptr<Car> car_;
    std::unique_ptr<TaxiShift> shift_;
    Game::SameRecord player_;
    int64_t earned_ = 0;
    int32_t rides_ = 0, jamsShown_ = 0, secondsShown_ = -1;
    bool ended_ = false;

    Ref<Engine::Text> status_, money_, order_, details_, digits_;
    Ref<Engine::Image> ring_;
    Ref<MapGfx> jams_;
    ObjectRef taxi_, pickup_, drop_;
    Ref<SteerPad> pad_;
};
