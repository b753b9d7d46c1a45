// What makes a reveal festive: smoke, a band of light, paper that rains, and the steps of the show itself.
#pragma once
#include <vector>

#include "Engine/Random.h"
#include "UI/U.h"

// A part of the show, moved step by step. What it plays ends with its object.
class RevealAct : public Engine::Component {
  protected:
    void Play(float seconds, std::function<void(float)> step, Action done = {});
};

// Many small pictures of one kind, drawn as a single graphic.
class Specks : public Engine::Graphic {
  public:
    void OnCreate() override;
    Engine::TexturePtr GetTexture() const override { return picture_->texture; }
    Engine::Box TextureBox() const override;

  protected:
    explicit Specks(SpritePtr picture) : picture_(std::move(picture)) {}
    static void Draw(Engine::VertexList& list, Vec2 centre, Vec2 size, float degrees, Color color);

  private:
    SpritePtr picture_;
};

// Smoke rolls away to both sides, thick at first, and thin for as long as its object lives.
class Smoke : public Specks {
  public:
    static void Add(ObjectArg parent, Color tint, float share, float alpha);  // share: of all the smoke
    Smoke();
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  private:
    struct Puff {
        Vec2 place, velocity;  // from the middle of the lower edge to that of the puff
        float age = 0, life = 0, from = 0, to = 0;
    };
    Puff NewPuff();
    Engine::Random chance_;
    float time_ = 0, owed_ = 0, share_ = 1, alpha_ = 0;
    std::vector<Puff> puffs_;
};

// A faint band of light that crosses its parent every few seconds.
class LightSweep : public Engine::Component {
  public:
    static void Add(ObjectArg parent);
    void OnUpdate() override;

  private:
    float time_ = -0.6f;
};

// Coloured paper, thrown up once. It takes itself away.
class Confetti : public Specks {
  public:
    static void Throw(ObjectArg parent, int32_t pieces);
    Confetti();
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  private:
    struct Piece {
        Vec2 place, velocity, size;
        float spin = 0, life = 0;  // degrees and seconds
        Color color;
    };
    float time_ = 0;
    std::vector<Piece> pieces_;
};
