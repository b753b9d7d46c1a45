// RaceGlow: the lights of all cars and their trails in one picture.
#pragma once
#include "Core/Art.h"
#include "UI/U.h"

class RaceGlow : public Engine::Graphic {
  public:
    void Clear() { spots_.clear(); }
    void Add(Vec2 at, float size, Color color) {
        spots_.push_back({at, size, color});
    }  // from the lower left

    void Fill(Engine::VertexList& list) override {
        const Engine::Box area = object().rect.Local();
        for (auto& [at, size, color] : spots_)
            list.AddQuad({area.x + at.x - size / 2, area.y + at.y - size / 2, size, size}, color);
    }
    Engine::TexturePtr GetTexture() const override { return Art::Glow()->texture; }

  private:
    struct Spot {
        Vec2 at;
        float size;
        Color color;
    };
    std::vector<Spot> spots_;
};
