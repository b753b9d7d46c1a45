// Gift3D: a present that turns, and whose lid hops now and then, as if something wanted out.
#pragma once
#include "Engine/Graphic.h"
#include "UI/Reveal/Mesh3D.h"

class Gift3D : public Engine::Graphic {
  public:
    Engine::Ref<Engine::Object> shadow;  // below it: smaller while it is higher

    void OnCreate() override;
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  private:
    void Build();
    void Strip(Vec3 centre, Vec3 u, Vec3 v, Vec3 normal);
    void Bow();
    void Loop(float degrees);

    Mesh3D mesh_;
    float yaw_ = 30, lift_ = 0, bob_ = 0;
};
