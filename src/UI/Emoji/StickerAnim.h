// StickerAnim: moves the picture of one sticker, and throws what belongs to it: money, hearts, confetti.
#pragma once
#include "Engine/Random.h"
#include "UI/Emoji/Stickers.h"

class StickerAnim : public Engine::Component {
  public:
    void Init(const Stickers::Def& def, Ref<Engine::Image> picture, float size);
    void OnStart() override;
    void OnUpdate() override;

    struct Pose {  // where the picture stands on the view's lower edge, and how
        Vec2 at, scale{1, 1};
        float turned = 0;  // degrees
        Color color = Engine::White;
    };
    struct Thrown {
        Vec2 from, speed;
        float life, size;  // seconds, and a part of the view's side
        bool turns = false;
    };
    // For the motions. `every` so many seconds; 0 = at each call
    void Throw(float every, const char* emoji, const Thrown& thrown);
    void Confetti(float every);
    float Chance() { return static_cast<float>(random_.Sample()); }
    const Stickers::Def& Def() const { return *def_; }

    static float Pulse(float beats);  // of a heart: a strong beat and a weak one

  private:
    struct Particle {
        Ref<Engine::Image> image;
        Vec2 speed;
        float life, turns, age = 0;  // turns: degrees a second
    };
    bool Due(float every, size_t most);
    void Add(Ref<Engine::Image> image, Vec2 from, Vec2 size, Particle particle);
    bool Fly(Particle& particle, float seconds) const;  // false: it is gone

    const Stickers::Def* def_ = nullptr;
    Pose (*motion_)(StickerAnim& anim, float t, float s) = nullptr;
    Ref<Engine::Image> picture_;
    float size_ = 0, time_ = 0, pause_ = 0;
    Engine::Random random_;
    std::vector<Particle> particles_;
};
