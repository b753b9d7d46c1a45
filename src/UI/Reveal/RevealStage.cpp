/*
 * Builds the container scene once and then plays it in four steps: Enter, Open, CarComesOut and
 * Leave. Each step starts timed tweens through Play, and those that turn, shake or open the
 * container write their progress into turned_, trembling_ and opened_. Pose then works out the
 * container's view and its glow from these three together, so tweens that overlap add up instead
 * of overwriting one another. The steps don't check their order; the caller keeps it, using the
 * callback of Open to learn when the doors have swung.
 */
#include "UI/Reveal/RevealStage.h"

#include <cmath>
#include <numbers>

#include "Core/Art.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone/Sfx.h"
#include "UI/Reveal/CarPicture.h"

using namespace Engine;

static constexpr float Side = 300;  // of the stage before it is scaled

ObjectRef RevealRays(ObjectArg parent, int32_t beams, Vec2 size, Color color, float speed) {
    auto rays = U::Place(U::New("Rays", parent), 0.5f, 0.5f, 0, 0, 10, 10);
    rays->Add<Spin>()->speed = speed;
    for (int32_t i = 0; i < beams; i++) {
        auto ray =
            U::Place(U::Sprite(rays, Art::Glow(), color, "Ray", false), 0.5f, 0.5f, 0, 0, size.x, size.y);
        // A beam is centred on the pivot and so shows on both sides of it; half a turn is enough.
        // Six beams stand at 0, 30, 60, 90, 120 and 150 degrees.
        ray->rect.SetRotation(180 * static_cast<float>(i) / static_cast<float>(beams));
    }
    return rays;
}

Ref<RevealStage> RevealStage::Build(ObjectArg parent, const BoxReveal::Found& found, float top,
                                    float bottom) {
    auto stage = U::New("Stage", parent)->Add<RevealStage>();
    // A gap of 240 units gives 0.8. A gap of 400 would give 1.33 and is held at 1.15, one of 150
    // would give 0.5 and is raised to 0.6.
    stage->scale_ = std::clamp((top - bottom) / Side, 0.6f, 1.15f);
    stage->y_ = (top + bottom) / 2;
    auto place = U::Place(stage, 0.5f, 0.5f, 0, stage->y_, Side, Side);
    place->rect.SetScale(stage->scale_);
    stage->group_ = place->Add<Group>();

    stage->rays_ = RevealRays(place, 6, {46, 760}, U::Hex("#FDE68A").WithAlpha(0.35f), 14)->Add<Group>();
    // Hidden until SwingDoors raises it along with the doors.
    stage->rays_->SetAlpha(0);
    auto box = U::Place(U::New("Box3D", place), 0.5f, 0.5f, 0, 0, 380, 320)->Add<Container3D>();
    stage->box_ = box;
    box->Setup(found.origin, found.size > 39);
    box->sway = false;
    box->pitch = -14;
    stage->glow_ = U::Sprite(box, Art::Glow(), Engine::Clear, "Glow", false);
    U::Place(stage->glow_, 0.5f, 0.5f, 0, 0, 260, 220);
    stage->car_ = CarPicture(box, *found.car, {270, 200});
    // Puts the container into its starting view, yaw 40 with closed doors, before any tween has
    // run.
    stage->Pose();
    return stage;
}

// Everything that moves the container goes together here.
void RevealStage::Pose() {
    // Yaw goes from 40 to 70 while the stage enters and on to 74 as the doors open; the trembling
    // is added on top.
    box_->yaw = 40 + 30 * turned_ + trembling_ + 4 * opened_;
    box_->focusX = box_->DoorCentre().x * (0.375f + 0.275f * turned_);
    box_->zoom = 1 + 0.3f * turned_;
    box_->open = opened_;
    box_->MarkMesh();
    glow_->SetColor(U::Hex("#FFD58A").WithAlpha(0.42f * opened_));
    // Comes after the new view is written, so that the glow stays on the doors as they move across
    // the picture.
    glow_->object().rect.SetPosition(box_->Project(box_->DoorCentre()));
}

void RevealStage::Enter() {
    Play(1.2f, [this](float t) {
        turned_ = Ease::InOut(t);
        Pose();
    });
}

// The shaking runs alone for 0.45 s; then the seal and the doors start together. `done` hangs on
// the doors, the longer of the two, and so comes about 1.75 s after the call.
void RevealStage::Open(Action done) {
    Play(
        0.45f, [this](float t) { Shake(t); },
        [this, done] {
            Sfx::Cash();
            Play(0.55f, [this](float t) { box_->sealOff = t; });
            Play(1.3f, [this](float t) { SwingDoors(t); }, done);
        });
}

void RevealStage::Shake(float t) {
    // The factor 1 - t brings both swings to zero at the end, leaving the stage centred and
    // straight. y_ is repeated because the position is set as a whole.
    object().rect.SetPosition({(1 - t) * std::sin(70 * t) * 4, y_});
    trembling_ = (1 - t) * std::sin(40 * t) * 2.5f;
    Pose();
}

void RevealStage::SwingDoors(float t) {
    // The doors stay shut until t is about 0.09 and are fully open at about 0.96. The light starts
    // at once and is full at about 0.77, so it shows ahead of them.
    opened_ = Ease::InOut(Clamp01(1.15f * t - 0.1f));
    box_->light = Clamp01(1.3f * t);
    rays_->SetAlpha(opened_);
    Pose();
}

void RevealStage::CarComesOut() {
    // The starting point is projected once, when the step begins, so the doors should have
    // finished moving by then.
    Play(0.9f, [this, from = box_->Project(box_->DoorCentre())](float t) {
        const Vec2 to{0, -40};
        auto& rect = car_->object().rect;
        rect.SetPosition(from + (to - from) * Ease::OutCubic(t));
        // Grows from 0.25 to 1.05, passing the final size for a moment on the way.
        rect.SetScale(0.25f + 0.8f * Ease::OutBack(t, 1.15f));
        car_->SetColor(White.WithAlpha(Clamp01(2.2f * t)));
        // Half a sine wave: the stage swells by 4% in the middle and is back at scale_ at the end.
        object().rect.SetScale(scale_ * (1 + 0.04f * std::sin(std::numbers::pi_v<float> * t)));
    });
}

void RevealStage::Leave() {
    Play(
        0.4f,
        [this](float t) {
            // Shrinks to 82% of scale_ while fading; the object is then switched off, not
            // destroyed.
            object().rect.SetScale(scale_ * (1 - 0.18f * t));
            group_->SetAlpha(1 - t);
        },
        [this] { object().SetActive(false); });
}
