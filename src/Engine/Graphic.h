// Graphic: whatever can be seen. Everything is a list of triangles with a colour at each vertex:
//
//     class Wave : public Graphic {
//         void Fill(VertexList& list) override { list.AddQuad(object().rect.Local(), GetColor()); }
//     };
//
// Fill runs once after MarkMesh (or a change of size), before the next drawing. Then the effects on the
// same object run in the order in which they were added; each may change the whole list. Group opacity,
// masks and clips come last. Nothing is back-face culled.
#pragma once
#include <memory>
#include <vector>

#include "Engine/Component.h"
#include "Engine/Texture.h"
#include "Engine/Types.h"

namespace Engine {

struct Color8 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
};
Color8 ToColor8(Color color);  // clamped, × 255, half to even
Color ToColor(Color8 color);

struct Vertex {
    Vec2 position;  // in the object's own space
    Vec2 uv;        // 0..1 of the graphic's own picture
    Color8 color;
    float depth = 0;  // spare, for meshes that need more than a flat place
};

struct VertexList {
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

    void Clear();
    uint32_t Add(Vertex vertex);  // its index
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c);
    void AddQuad(Box place, Color color, Box uv = {0, 0, 1, 1});
    void AddQuad(const Vertex (&corners)[4]);  // lower left, upper left, upper right, lower right
};

class Graphic : public Component {
  public:
    void SetColor(Color color);
    Color GetColor() const { return color_; }
    void SetTouchable(bool touchable);  // whether touches can hit it; off at first
    bool Touchable() const { return touchable_; }
    bool Culled() const { return culled_; }  // wholly outside its clip: per-frame work may rest

    void MarkMesh();  // fill again before the next drawing; never triggers layout
    virtual void Fill(VertexList& list) = 0;
    virtual TexturePtr GetTexture() const { return nullptr; }  // none = plain colour
    virtual Box TextureBox() const { return {0, 0, 1, 1}; }    // part of the texture that uv 0..1 covers
    float PixelsPerUnit() const { return pixelsPerUnit_; }     // on the screen, when it was last filled

  protected:
    friend struct GraphicAccess;  // the renderer's own view
    Color color_ = White;
    bool touchable_ = false;
    bool culled_ = false;
    bool meshDirty_ = true;
    float pixelsPerUnit_ = 1;
    std::shared_ptr<struct Mesh> mesh_;  // the renderer's copy
};

class VertexEffect : public Component {
  public:
    virtual void Change(VertexList& list) = 0;
    void OnEnable() override { MarkMesh(); }
    void OnDisable() override { MarkMesh(); }

  protected:
    void MarkMesh();  // of the graphic on the same object
};

// A copy of the whole list under it; the copy's alpha is multiplied by the vertex's own.
class Shadow : public VertexEffect {
  public:
    void Set(Color color, Vec2 offset);
    void Change(VertexList& list) override;

  protected:
    Color color_{0, 0, 0, 0.5f};
    Vec2 offset_{1, -1};
};

class Outline : public Shadow {  // four copies at (±x, ±y)
  public:
    void Change(VertexList& list) override;
};

}  // namespace Engine
