// RaceView: the show of a race over the whole phone. Everybody who watches a running one sees the same
// moment; a replay begins when it is opened.
#pragma once
#include <array>

#include "Apps/Race/RaceRun.h"
#include "UI/Lux.h"
#include "UI/Stage/Stage.h"

class RaceGlow;

class RaceView : public Stage {
  public:
    static void Watch(const NRaceRoom& room, bool live);  // nothing happens when nothing is decided yet
    static bool Shows(int64_t room);                      // it is open with that one

    void OnUpdate() override;
    void OnBack() override { Leave(); }

  private:
    struct Car {
        Color color;
        ObjectRef holder, body;
        Vec2 at;                    // on the map
        std::array<Vec2, 7> trail;  // where it was, the newest first
    };
    struct Row {
        Ref<Engine::Text> name, gap;
        Ref<Engine::Image> stripe;
        size_t runner = SIZE_MAX;  // who is shown there
    };

    void Begin(const NRaceRoom& room, bool live);
    void BuildHead(float y);
    void BuildMap(float y);
    void BuildCar(ObjectArg map, size_t i);
    void BuildBoard(float y);
    void BuildComments(float y);
    void BuildFinish();
    void BuildGantry();
    void BuildClose();
    void Leave();

    float Time() const;  // seconds after the start; below 0 the lamps still count
    void CountDown(float t);
    void GreenLight();
    void MoveCars(float t);
    void ShowBoard(float t, const std::vector<size_t>& order);
    void Comment(float t, const std::vector<size_t>& order);
    void Finish(float t);
    void Say(const std::string& text, Color color = Engine::White);
    Vec2 Place(size_t i, float t) const;
    bool Own(size_t i) const;
    std::string Nick(size_t i) const;

    NRaceRoom room_;
    std::unique_ptr<RaceRun> run_;
    bool live_ = false, done_ = false;
    double openedAt_ = 0;
    int32_t lastCount_ = 99, lastLap_ = 0;
    int64_t leader_ = -1;
    double lastSaid_ = -99;
    float rest_ = 0;
    std::vector<Car> cars_;
    std::vector<Row> rows_;
    ObjectRef map_, gantry_;
    Ref<RaceGlow> glow_;
    Ref<Engine::Image> plate_;
    Ref<Engine::Text> big_, comment_, close_;
    std::array<Ref<Engine::Image>, 5> lamps_;
};
