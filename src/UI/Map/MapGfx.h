// MapGfx: the many small shapes of a map, drawn as one graphic with one texture.
//
//     auto roads = MapGfx::Create(layer, "Roads", [=](MapGfx& g) { g.Path(points, 2.2f, amber); });
//     roads->MarkMesh();  // when something changed: all is drawn anew before the next frame
//
// Places are in the graphic's own units, as At gives them. The drawing operations serve the function alone.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "Core/Ic.h"
#include "Engine/Graphic.h"
#include "UI/U.h"

class MapGfx : public Engine::Graphic {
  public:
    using Draw = std::function<void(MapGfx&)>;
    enum Shape : int32_t { Glow, Dot, Ring, SolidLine, SoftLine, Arrow, Halo, Square, FirstIcon };
    enum Joints { Open, Round };  // whether the corners of a path are rounded

    static Ref<MapGfx> Create(ObjectArg parent, std::string_view name, Draw draw);  // over the whole parent

    Vec2 At(Vec2 place) const;  // a point of the map, 0 to 1
    void Sprite(int32_t shape, Vec2 centre, float size, Color color);
    void Disc(Vec2 centre, float radius, Color color);
    void Icon(Ic icon, Vec2 centre, float size, Color color);
    void Line(Vec2 a, Vec2 b, float width, Color color, Shape profile = SolidLine, float extension = 0);
    void Path(const std::vector<Vec2>& points, float width, Color color, Joints joints = Open);
    void SoftPath(const std::vector<Vec2>& points, float width, Color color);

    void Fill(Engine::VertexList& list) override;
    Engine::TexturePtr GetTexture() const override;

  private:
    using MaybeVec = std::optional<Engine::Vec2>;  // half the stroke where two pieces share an edge
    static MaybeVec Bend(const std::vector<Vec2>& points, size_t i, float width);
    void Piece(Vec2 a, Vec2 b, MaybeVec from, MaybeVec to, float width, Color color, Shape profile,
               float extension);
    void Strip(const std::vector<Vec2>& points, float width, Color color, Shape profile, float extension);

    Draw draw_;
    Engine::VertexList* list_ = nullptr;  // while draw_ runs
};
