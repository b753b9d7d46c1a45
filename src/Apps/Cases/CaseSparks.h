// CaseSparks: specks of light that rise slowly behind a case.
#pragma once
#include "UI/Reveal/Effects.h"

class CaseSparks : public Specks {
  public:
    static void Over(ObjectArg panel, int32_t count);
    CaseSparks();
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  private:
    struct Spark {
        Vec2 place;  // from the middle of the lower edge
        float size = 0, speed = 0, sway = 0, life = 0, age = 0;
    };
    Spark New(bool first) const;
    std::vector<Spark> sparks_;
    float waited_ = 0;
};
