// CaseBits: sparks and confetti of the opening show, one graphic for each of the two.
#pragma once
#include "UI/Reveal/Effects.h"

class CaseBits : public Specks {
  public:
    // Places are counted from the middle of the show.
    void Sparks(int32_t count, Vec2 at, Color color, float speed, Color second, int32_t everyOther);
    void Spark(Vec2 at, Color color, float speed);
    void Confetti(int32_t count, Color tier);  // falls from above the upper edge

    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  protected:
    explicit CaseBits(SpritePtr picture);

  private:
    struct Bit {
        Vec2 place, velocity, size;
        float life = 0, turn = 0, turning = 0;  // seconds, degrees, degrees a second
        Color color;
        bool confetti = false;
        float age = 0;
    };
    bool Full() const { return bits_.size() >= Most; }
    void Move(Bit& bit, float dt) const;
    static constexpr size_t Most = 280;
    float time_ = 0;
    std::vector<Bit> bits_;
};

struct CaseEmbers : CaseBits {
    CaseEmbers();
};
struct CasePaper : CaseBits {
    CasePaper();
};
