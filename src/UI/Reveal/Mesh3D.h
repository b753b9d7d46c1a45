// Mesh3D: flat coloured faces in space, drawn into a graphic's triangles. Fill it once, draw it often:
//
//     mesh.Clear();
//     mesh.Begin({.sort = true});
//     mesh.Box({0, 0, 0}, {1, 0.5f, 0.5f}, paint);
//     mesh.End();
//     ...
//     mesh.SetCamera(34, -17, 0);
//     mesh.Draw(list, shade, {.scale = 100, .centre = box.Center()});
//
// There is no depth buffer. Faces that look away are left out, and the rest is painted in order: group after
// group, and within a group as added, or, with `sort`, from the farthest face to the nearest.
#pragma once
#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "Engine/Graphic.h"
#include "Engine/Vec3.h"

using Engine::Turn;
using Engine::Vec3;

class Mesh3D {
  public:
    using Color = Engine::Color;

    struct Face {
        Vec3 a, b, c, d;            // the corners in turn
        Vec3 n;                     // where it looks; may lean a little, to catch the light as a rib does
        std::array<Vec3, 3> hosts;  // see Hosts
        Color col;
        float gloss = 0, emit = 0;  // these two and `inside` are for the shading alone
        bool inside = false;
    };
    struct Order {
        bool sort = false;  // its faces, by their distance
        // The group itself changes places with dynamic neighbours, by its anchor's distance
        bool dyn = false;
        Vec3 anchor;
        int32_t tag = 0;    // tells `lift` which group it is
        int32_t level = 0;  // see Picture::reverseInMirror
    };

    // Building. Faces outside Begin and End are never drawn.
    void Clear();
    void Begin(const Order& order);  // ends the group before it
    void Begin() { Begin(Order{}); }
    void End();
    // Small parts sit on larger surfaces: they are seen only while one of those faces the viewer. Holds for
    // the faces added from now on in this group; none = always seen.
    void Hosts(Vec3 a, Vec3 b = {}, Vec3 c = {}) { hosts_ = {a, b, c}; }
    void Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 n, Color col, float gloss = 0.25f, float emit = 0,
              bool inside = false);
    // A box's faces, by where they look before it is turned
    enum Sides : uint32_t { Right = 1, Left = 2, Up = 4, Down = 8, Away = 16, Near = 32, All = 63 };
    struct Placing {
        Turn turn;
        std::optional<Vec3> pivot;  // its own centre
        uint32_t sides = All;
    };
    void Box(Vec3 centre, Vec3 size, Color col, float gloss = 0.3f) { Box(centre, size, col, gloss, {}); }
    void Box(Vec3 centre, Vec3 size, Color col, float gloss, const Placing& placing);
    // A corrugated panel: n strips along u, each as long as v, that lean by ±k towards `tilt` in turn.
    struct Corrugation {
        int32_t n;
        Vec3 normal, tilt;
        float k = 0.5f;
    };
    void Ribs(Vec3 origin, Vec3 u, Vec3 v, const Corrugation& ribs, Color col, float gloss = 0.3f,
              bool inside = false, float emit = 0);

    // Looking. The camera stands `dist` before the point (focus, 0, 0) and looks away from the viewer.
    void SetCamera(float yawDegrees, float pitchDegrees, float focus);
    Vec3 View(Vec3 point) const;     // from the model's space into the camera's
    Vec3 Dir(Vec3 direction) const;  // the same for a direction
    Engine::Vec2 Project(Vec3 view, float scale, Engine::Vec2 centre) const;
    bool Seen(Vec3 normal, Vec3 point) const;  // whether a surface there, in the model, shows its front

    // Gets a face as it was added, and where it looks as seen by the viewer. Of the result only red, green
    // and blue count; the face's own alpha stays.
    using ShadeFn = std::function<Color(const Face& face, Vec3 viewNormal)>;
    struct Picture {
        float scale = 100;    // units of the screen to one of the model
        Engine::Vec2 centre;  // where the camera's axis meets the screen
        Color tint = Engine::White;
        float alpha = 1;
        bool mirror = false;  // in a floor at height floorY
        float floorY = 0;
        bool reverseInMirror = false;                 // and the groups of the highest level first
        float bob = 0;                                // how far everything is lifted
        std::function<float(int32_t tag)> lift = {};  // and each group besides
        float softEdge = 0;  // width of the faces' smooth edges, a pixel at best; 0 = hard ones
    };
    void Draw(Engine::VertexList& list, const ShadeFn& shade, const Picture& picture);

    // A usual way to shade: light from the upper left, a warm shine on what is glossy.
    static Color Lit(Color col, Vec3 viewNormal, float gloss, float ambient = 0.34f, float diffuse = 0.78f,
                     float specPow = 16, float specAmt = 0.55f);
    static const Vec3 Light;

    float dist = 4.2f;

  private:
    struct Group {
        size_t start = 0, end = 0;
        Order order;
        float key = 0;  // its anchor's distance in the picture being drawn
    };
    struct Out {  // a visible face in the camera's space
        std::array<Vec3, 4> corners;
        std::array<Color, 4> colors;
        float z = 0;
    };
    void PutInOrder(const Picture& picture);
    void CollectFaces(const Group& group, const ShadeFn& shade, const Picture& picture);
    bool HostSeen(const Face& face, Vec3 viewCentre, bool mirror) const;
    void Emit(Engine::VertexList& list, const Out& out, const Picture& picture) const;

    std::vector<Face> faces_;
    std::vector<Group> groups_;
    std::optional<Group> open_;
    std::array<Vec3, 3> hosts_;
    float cosYaw_ = 1, sinYaw_ = 0, cosPitch_ = 1, sinPitch_ = 0, focusX_ = 0;
    std::vector<Group*> sequence_;  // of the picture being drawn, as is the next one
    std::vector<Out> outs_;
};
