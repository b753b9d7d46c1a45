// Arena: the stage on which two clubs face each other while their battle is announced or runs. It is built
// once and then follows the war as it is known (WarNews::View): scores count up, points fly, the bar between
// the clubs moves.
#pragma once
#include <array>

#include "Apps/ClubWar/ClubWarApp.h"
#include "Engine/Random.h"
#include "UI/Phone/Music.h"
#include "UI/Reveal/Effects.h"

class Arena : public Engine::Component {
  public:
    static void Add(Ui& ui, const NWarView& war);
    static AppMusic music;

    void Step();  // thirty times a second

  private:
    struct Fighter {
        ObjectRef frame;
        Ref<Engine::Text> score;
        Ref<Engine::Image> halo, glow;
    };
    struct Pop {  // "+120", on its way up
        Ref<Engine::Text> text;
        double born = -9;
        float x = 0;
    };

    // ArenaScene.cpp: what it looks like
    void Build(const NWarView& war);
    void BuildGround();
    void BuildHead(const NWarView& war);
    void BuildMusicButton();
    Fighter BuildFighter(const NWarSide& side, Color color, float x, bool own);
    void BuildVersus();
    void BuildBar();
    void BuildLines();

    // Arena.cpp: how it moves
    void Time(const NWarView& war);
    void Arrivals(const NWarView& war);
    void Launch(float x, int64_t points, Color color);
    void Fly();
    void Shake();
    void Scores(const NWarView& war, float dt);
    void Bar(const NWarView& war, float dt);
    void Lines(const NWarView& war);
    void Breathe(float lead);

    ObjectRef stage_, plate_, versus_, barA_, barB_;
    Ref<Engine::Image> flash_, versusGlow_, edge_;
    ObjectRef edgeSpark_;
    Ref<Engine::Text> clock_, shareA_, shareB_, leader_, burnt_;
    std::array<ObjectRef, 3> sparks_;
    std::array<ObjectRef, 9> stripes_;
    std::array<Pop, 8> pops_;
    size_t next_ = 0;  // of the pops
    Fighter a_, b_;
    Color colorA_, colorB_;
    int32_t phase_ = 0;  // that it was built for
    double begun_ = 0, last_ = 0, shakeUntil_ = -9, flashAt_ = -9, punchAt_ = -9;
};

// Glowing pieces that rise from below. A battle's are the same each time it is looked at.
class Embers : public Specks {
  public:
    Embers();
    void Begin(int64_t war);
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  private:
    struct Coal {
        Vec2 place;  // from the lower left corner
        float size = 0, speed = 0, phase = 0, alpha = 0, sway = 0;
        Color color;
    };
    std::array<Coal, 26> coals_;
    Engine::Random chance_;
    float time_ = 0, waited_ = 0;
};
