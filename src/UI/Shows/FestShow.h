// FestShow: a festive greeting over the whole phone, with fireworks, paper that rains, a number that changes,
// a gift and a button that thanks. The greeting's theme picks the scene: FestNewYear.cpp has the New Year's,
// all others get the one of FestShow.cpp. What is moved in many pieces is drawn as one graphic each.
#pragma once
#include "Engine/Random.h"
#include "Net/Wire/WireShows.h"
#include "UI/Reveal/Effects.h"
#include "UI/Stage/Stage.h"

// Paper that falls and flutters, thrown again from above for a while.
class FestPaper : public Specks {
  public:
    static void Rain(ObjectArg parent, int32_t seed, const std::vector<Color>& colors, float seconds);
    FestPaper();
    void Begin(int32_t seed, size_t pieces, std::vector<Color> colors, float seconds);
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  protected:
    struct Piece {
        Vec2 place, velocity, size;  // from the lower left corner
        float turn = 0, spin = 0;    // degrees, and degrees a second
        float sway = 0, phase = 0, flip = 0;
        float edge = 0.25f;  // of its width, that is still seen when it turns its edge
        Color color;
        bool alive = true;
    };
    virtual void Throw(Piece& piece, bool fromAbove);
    float R(float from, float to) { return chance_.Range(from, to); }

    std::vector<Color> colors_;

  private:
    Engine::Random chance_;
    std::vector<Piece> pieces_;
    float time_ = 0, again_ = 0;
};

// Lights that glimmer, each in its own time: stars, the bulbs of a garland.
class Lights : public Specks {
  public:
    struct Light {
        Vec2 place, size;  // from the lower left corner
        Color color;
        float least = 1, most = 1, speed = 0, phase = 0;  // of its brightness
    };
    Lights();  // small discs
    std::vector<Light> lights;
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  protected:
    explicit Lights(SpritePtr picture) : Specks(std::move(picture)) {}

  private:
    float time_ = 0;
};
class Halos : public Lights {  // soft ones
  public:
    Halos();
};

class FestShow : public Stage {
  public:
    static void Open(const NBroadcast& greeting);
    void OnUpdate() override;
    void OnBack() override { Leave(); }

  private:
    void Build();
    void BuildFestive();
    void BuildNewYear();
    void StepFestive();
    void StepNewYear();
    void StepNumber();
    void Leave();

    // Parts of both scenes
    void Ground(Color top, Color bottom);
    Ref<Engine::Image> Glow(std::string_view name, Color color, Vec2 place, Vec2 size);
    ObjectRef Column(float y);  // made smaller where the screen is low
    void ThanksButton(ObjectArg column, const std::string& label, Color top, Color bottom, float height);
    void Sign(ObjectArg column, Color color) const;  // whoever greets
    float R(float from, float to) { return chance_.Range(from, to); }
    int32_t Seed() const;

    // The New Year's
    void Stars();
    void Garland();
    void YearBlock(ObjectArg column);
    void Letter(ObjectArg column);
    void GiftCard(ObjectArg column);

    NBroadcast greeting_;
    Engine::Random chance_;
    Vec2 size_;
    float time_ = 0;
    bool newYear_ = false, closing_ = false, flipped_ = false;
    Ref<Engine::Group> group_, button_;
    Ref<Engine::Image> drifting_[2], pulsing_;
    Ref<Engine::Text> number_, sum_;
    ObjectRef gift_, shine_;
    struct Spark {
        ObjectRef object;
        float phase = 0;
    };
    std::vector<Spark> sparks_;
};
