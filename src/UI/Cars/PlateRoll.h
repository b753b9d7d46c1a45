// PlateRoll: a plate's characters turn like the drums of a slot machine and stop one after another at a new
// number. The rarer that is, the longer its last letters keep the player waiting, and the bigger the finish.
// PlateView::Roll puts one on the plate; see there.
#pragma once
#include <vector>

#include "UI/Cars/MetalPlate.h"

class PlateRoll : public Engine::Component {
  public:
    void Start(std::string_view num, std::string_view reg, int tier, Action done);
    void Celebrate(int tier);
    bool Rolling() const { return rolling_; }

    void OnCreate() override;
    void OnUpdate() override;

  private:
    struct Drum {
        Ref<Engine::Text> cur, nxt;  // the character seen, and the one that comes in from above
        bool letter = false;
        float height = 0;  // the way from one character to the next
        std::string target;
        float offset = 0, speed = 0, settle = -1;  // settle: the landing's progress, -1 = at rest
        double stopAt = 0;
        bool rolling = false, stopping = false;
    };
    Drum MakeDrum(Ref<Engine::Text> cur, bool letter, float height);
    void Prepare(Drum& drum, std::string_view text, size_t cell, size_t order);
    void Turn(Drum& drum, double now, float dt);
    void Bounce(Drum& drum, float dt);
    void Land(Drum& drum);
    void TurnAll(double now, float dt);
    void HandOver();
    void Finish();
    void Sparks(int count, bool rainbow);
    void MoveFace(float dt);
    void Lights(double now, float dt);

    Ref<PlateView> plate_;
    std::vector<Drum> number_, region_;
    ObjectRef face_;
    Ref<Engine::Image> glow_, flash_;
    Ref<Engine::TextureImage> rainbow_;
    Action done_;
    bool rolling_ = false;
    int tier_ = 0, glowTier_ = 0;  // the glow keeps its colour until the drums have stopped
    float press_ = 0, shake_ = 0;  // what is left of the face's bump and of its trembling
    float flashA_ = 0, glowA_ = 0, glowTarget_ = 0, holoA_ = 0, holoTarget_ = 0;
};
