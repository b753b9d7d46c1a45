/*
 * Drives two endless animations from the clock: a bar that crosses its track, and a swinging
 * wrench that throws sparks. RepairAnim gets its wrench and spark colour through Init; without a
 * wrench it just moves the sparks already in the air. OnUpdate adds sparks through Strike and
 * drops those for which Fly returns false.
 */
#include "UI/Online/RepairAnim.h"

#include <cmath>

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "UI/Motion/Ease.h"

using namespace Engine;

void RunBar::OnStart() { U::Isolate(object()); }

void RunBar::OnUpdate() {
    if (!bar || !bar->Parent()) return;
    const auto turn = static_cast<float>(std::fmod(Clock::Now() / 1.6, 1));
    const float width = bar->rect.Width(), way = bar->Parent()->rect.Width() + width;
    // One pass takes 1.6 s. With a track of 200 and a bar of 60 the way is 260, so x goes from -60
    // to 200, slowing towards the end.
    bar->rect.SetPosition({way * Clamp01(Ease::OutCubic(turn)) - width, 0});
}

Ref<RepairAnim> RepairAnim::Init(ObjectRef wrench, Color spark) {
    wrench_ = wrench;
    spark_ = spark;
    return this;
}

void RepairAnim::OnStart() { U::Isolate(object()); }

void RepairAnim::OnUpdate() {
    const auto time = static_cast<float>(Clock::Now());
    const float swing = std::sin(7 * time);
    if (wrench_) {
        wrench_->rect.SetRotation(28 * swing - 20);
        if (time >= next_) {
            next_ = time + 0.12f;
            // Sparks come in pairs near the low end of the swing, at most one pair per 0.12 s
            // whatever the frame rate.
            if (swing < -0.6f) {
                Strike();
                Strike();
            }
        }
    }
    std::erase_if(sparks_, [this](Spark& spark) { return !Fly(spark, Clock::Delta()); });
}

void RepairAnim::Strike() {
    auto& chance = Game::R;
    auto image = U::Img(object(), Lerp(spark_, U::Hex("#FFD60A"), chance.Range(0.0f, 1.0f)), 2, "Spark");
    U::Place(image, 0.5f, 0.5f, 18, 12, 4, 4);
    sparks_.push_back({image, {chance.Range(-70.0f, 10.0f), chance.Range(30.0f, 90.0f)}, 0.45f});
}

bool RepairAnim::Fly(Spark& spark, float dt) {
    spark.life -= dt;
    if (!spark.image) return false;
    if (spark.life <= 0) {
        spark.image->object().Destroy();
        return false;
    }
    // Gravity: a spark that starts upward at 90 is at about -27 after its 0.45 s.
    spark.speed.y -= 260 * dt;
    auto& rect = spark.image->object().rect;
    rect.SetPosition(rect.Position() + spark.speed * dt);
    // Divides by the life set in Strike; change both together, or the fade no longer starts at
    // full alpha.
    spark.image->SetColor(spark.image->GetColor().WithAlpha(spark.life / 0.45f));
    return true;
}
