// FireworksFx: fireworks over a rectangle. They end by themselves and take their object with them.
//
//     FireworksFx::Over(Phone::I->TopLayer(), "Salute")->Show(seed, 22, 12);  // 22 rockets within 12 seconds
//
// The same seed gives the same show on every phone. All rockets and sparks are one graphic, and no touch is
// kept from what lies below.
#pragma once
#include "Engine/Audio.h"
#include "UI/Reveal/Effects.h"

class FireworksFx : public Specks {
  public:
    static Ref<FireworksFx> Over(ObjectArg layer, std::string_view name);  // stretched over the layer
    void Show(int32_t seed, int32_t count, float span);
    // The short salute for somebody's luck; Celebration.h adds the banner. Golden: every second rocket is.
    void Salute(int32_t seed, int32_t count, bool golden);

    float Total = 6.2f;  // seconds that it lasts
    float Time() const { return time_; }
    // What a spark looks like, and how much larger that picture is than the core that is seen.
    static SpritePtr Ember();
    static constexpr float EmberSize = 2.6f;

    FireworksFx();
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  private:
    struct Rocket {
        Vec2 from, to;  // from the lower left corner
        float start = 0, flight = 0;
        Color color;
        int32_t kind = 0;  // of its burst: 0 a ball, 1 a clean ring, 2 a golden willow
        bool done = false;
        float way = 0;  // of the whole, that it has flown already
    };
    struct Spark {
        Vec2 place, velocity;
        float life = 0, size = 0;
        Color color;
        bool trail = false;  // of a rocket's trail or a flash: it neither falls nor twinkles
        float twinkle = 0, age = 0;
    };
    void Begin(int32_t seed, float applause);
    float R() { return static_cast<float>(chance_.Sample()); }
    Color AnyColor();
    void Fly(Rocket& rocket);
    void Burst(const Rocket& rocket);
    void Move(Spark& spark, float dt) const;

    Vec2 size_;
    float time_ = 0;
    Engine::Random chance_;
    std::vector<Rocket> rockets_;
    std::vector<Spark> sparks_;
    Ref<Engine::AudioSource> sound_;  // none while the game is silent
};
