// SolidModel: triangles in space, built part by part in code; everything in the inventory is made of it.
//
//     SolidModel m(0.5f);                                          // half as many points on curves
//     auto steel = m.AddMat(Surface::Steel, {0.8f, 0.82f, 0.85f});
//     m.Push({0, 0.3f, 0}, {0, 0, 12});                            // from here on, moved and turned
//     m.Slab({.o = m.o.RoundRect(0.3f, 0.5f, 0.05f, 6), .z0 = -0.02f, .z1 = 0.02f, .bevel = 0.01f}, steel);
//     m.Pop();
//
// x runs to the right, y up, z away from the viewer: what is flat lies in x and y and has its front at -z.
// A model is built once, on any thread, and then only read.
#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "Apps/Inventory/Items/Outline.h"
#include "Engine/DepthPicture.h"

class SolidModel {
  public:
    using Color = Engine::Color;
    using Surface = Engine::Surface;
    using Turn = Engine::Turn;
    using Vec2 = Engine::Vec2;
    using Vec3 = Engine::Vec3;

    struct Mat {
        Surface kind;
        Color col;
        bool cut = false;  // a stone with facets
        bool operator==(const Mat&) const = default;
    };
    std::vector<Vec3> P, N;    // points and where their surface looks
    std::vector<uint8_t> VM;   // of each point: its material
    Points UV;                 // of each point: where it lay before it was moved and turned
    std::vector<Vec3> Raised;  // of each point on a layer: outwards, as far as the layer lifts it
    std::vector<int> T;        // three points to a triangle
    std::vector<uint8_t> TL;   // of each triangle: its layer
    std::vector<Mat> Mats;
    uint8_t Layer = 0;  // 0 = bodies, 1 = what lies on them, 2 = what lies on that, 3 = drawn on a screen
    float LayerLift = 0.004f;  // so far is each layer raised, where its body bulges; see DepthMesh::Vertex

    const O o;  // outlines with this model's detail

    explicit SolidModel(float detail = 1);
    uint8_t AddMat(Surface kind, Color col, bool cut = false);
    void Push(Vec3 shift, Vec3 degrees = {}, float scale = 1);  // turns about z, then x, then y
    void Pop();

    // --- Round things ---
    struct Spin {  // a profile of (radius, height) turned about the y axis
        Vec3 c;
        Turn q;
        Points prof;
        int seg = 12;
        float zs = 1;  // flattened along z
        bool capBottom = false;
        float a0 = 0, a1 = 6.2831853f;
    };
    void Lathe(const Spin& spin, uint8_t m);
    void Tube(Vec3 a, Vec3 b, float ra, float rb, int seg, uint8_t m, bool round = true);
    void Ellipsoid(Vec3 c, Vec3 r, int seg, int rings, uint8_t m);
    void Super(Vec3 c, Vec3 r, float e1, float e2, const Turn& q, int seg, int rings, uint8_t m);
    void Torus(Vec3 c, Vec3 axis, float R, float r1, float r2, int seg, int segTube, uint8_t m);
    struct Section {  // lies flat; e as in O::Super
        Vec3 c;
        Vec2 r;
        float e;
    };
    void Loft(const std::vector<Section>& sections, int seg, uint8_t m, bool caps = true);
    void Sweep(const std::vector<Vec3>& path, const std::vector<float>& r, int seg, uint8_t m);
    void SplitRing(Vec3 c, Vec3 axis, float R, float r, float turns, int seg, uint8_t m);

    // --- Flat things. `face` is -1 for what lies on the front, 1 on the back ---
    struct Plate {  // an outline with thickness and round edges; d0 and d1 bulge its front and back
        Points o;
        Vec2 at;
        float z0 = 0, z1 = 0, bevel = 0, d0 = 0, d1 = 0;
        int bseg = 1, dr = 1;
    };
    void Slab(const Plate& plate, uint8_t m);
    struct Rim {  // a bead around an outline
        Points o;
        Vec2 at;
        float off = 0, z = 0, r = 0, rz = 0;
        int seg = 6;
    };
    void OTube(const Rim& rim, uint8_t m);
    struct Strip {
        float w = 0, z = 0;
        bool closed = false;
        int raised = 1;  // -1 = engraved
        int face = -1;
    };
    void Ribbon(const Points& pts, const Strip& strip, uint8_t m);
    void Icon(std::string_view name, Vec2 at, float s, float z, uint8_t m, int face = -1);
    struct Seam {
        bool closed = false;
        float z = 0;
        int face = -1;
        float dash = 0, gap = 0, w = 0;
    };
    void Stitches(const Points& pts, const Seam& seam, uint8_t m);

    int Seg(int n, int atLeast = 6) const { return o.Segs(n, atLeast); }
    int V(Vec3 p, Vec3 n, uint8_t m);  // a point; its number
    void Tri(int a, int b, int c);

    std::shared_ptr<Engine::DepthMesh> ToMesh() const;  // as the graphics card wants it

  private:
    template <class Point, class Normal>
    void Grid(int rows, int cols, bool wrap, Point pos, Normal nrm, uint8_t m);
    void Cap(const std::vector<Vec3>& ring, Vec3 c, Vec3 nrm, uint8_t m);

    struct Place {
        Turn turn;
        Vec3 shift;
        float scale = 1;
    };
    Place place_;
    std::vector<Place> places_;
};
