// DepthPicture: a mesh in space, drawn with depth and smooth edges into a texture.
//
//     auto mesh = std::make_shared<DepthMesh>();      // plain data: any thread may fill it
//     DepthPicture picture(600, 400);                 // pixels
//     picture.Show(mesh, {.turn = Turn::AboutY(30), .distance = 7, .scale = 150, .reach = 2});
//     image->SetSprite(Sprite::Create(picture.GetTexture()));
//
// Show costs next to nothing: the graphics card draws it before the next picture of the screen that has this
// texture in sight, once. The ground is transparent. Main thread.
#pragma once
#include <memory>
#include <vector>

#include "Engine/Graphic.h"
#include "Engine/Texture.h"
#include "Engine/Vec3.h"

namespace Engine {

// How a surface answers the light of the studio that everything stands in.
enum class Surface : uint8_t {
    Metal,
    Satin,
    Marble,
    Paint,
    Plastic,
    Chrome,
    Steel,
    Rubber,
    Leather,
    Glass,
    Gem,
    Emit,
    Carbon,
    Matte,
    Pearl,
};

struct DepthMesh {
    struct Vertex {
        Vec3 at, normal;
        Vec2 grain;  // where on the surface: what is woven shows its threads along it
        Color8 color;
        Surface surface = Surface::Plastic;
        // What lies on a bulging surface may sink into it a little: it is seen all the same when it is raised
        // by this. Only what hides what depends on it.
        Vec3 raised;
    };
    std::vector<Vertex> vertices;
    // Three to a triangle, in the order in which (b - a) × (c - a) points outwards. Backs are not drawn.
    std::vector<uint32_t> indices;

    DepthMesh();
    ~DepthMesh();
    mutable std::unique_ptr<struct CardMesh> onCard;  // the graphics card's copy
};

struct DepthView {
    Turn turn;           // of the mesh about `centre`
    Vec3 centre;         // shown in the middle
    float distance = 1;  // of the eye from it
    float scale = 1;     // pixels to one unit of the mesh, at that distance
    float reach = 1;     // nothing of the mesh is farther from the centre
    bool operator==(const DepthView&) const = default;
};

class DepthPicture {
  public:
    DepthPicture(int width, int height);
    void Show(std::shared_ptr<const DepthMesh> mesh, const DepthView& view);
    const TexturePtr& GetTexture() const { return texture_; }

    // False once the graphics card has refused. What was asked for since shows nothing.
    static bool Possible();

  private:
    TexturePtr texture_;
};

}  // namespace Engine
