// RepairAnim: a wrench at work, with sparks. RunBar: a bar that runs through its track again and again.
#pragma once
#include <vector>

#include "UI/U.h"

class RunBar : public Engine::Component {
  public:
    ObjectRef bar;
    void OnStart() override;
    void OnUpdate() override;
};

class RepairAnim : public Engine::Component {
  public:
    Ref<RepairAnim> Init(ObjectRef wrench, Color spark);
    void OnStart() override;
    void OnUpdate() override;

  private:
    struct Spark {
        Ref<Engine::Image> image;
        Vec2 speed;
        float life;
    };
    void Strike();
    bool Fly(Spark& spark, float dt);  // false when it has gone out

    ObjectRef wrench_;
    Color spark_;
    std::vector<Spark> sparks_;
    float next_ = 0;
};
