// RevealStage: the container in the middle of the show. It turns its doors to the player, loses its seal,
// opens, and the car comes out.
#pragma once
#include "UI/Reveal/BoxReveal.h"
#include "UI/Reveal/Container3D.h"
#include "UI/Reveal/Effects.h"

class RevealStage : public RevealAct {
  public:
    // Fills the height between two places, measured from the middle of the parent.
    static Ref<RevealStage> Build(ObjectArg parent, const BoxReveal::Found& found, float top, float bottom);
    float Scale() const { return scale_; }
    float Y() const { return y_; }

    void Enter();
    void Open(Action done);
    void CarComesOut();
    void Leave();

  private:
    void Shake(float t);
    void SwingDoors(float t);
    void Pose();

    Ref<Container3D> box_;
    Ref<Engine::Image> glow_;
    Ref<Engine::Group> group_, rays_;
    Ref<Engine::TextureImage> car_;
    float scale_ = 1, y_ = 0;
    float turned_ = 0, trembling_ = 0, opened_ = 0;  // how far it has come; a tap need not wait for the first
};

// Beams of light that turn slowly around a point.
ObjectRef RevealRays(ObjectArg parent, int32_t beams, Vec2 size, Color color, float speed);
