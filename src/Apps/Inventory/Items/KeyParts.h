// KeyParts: what most keys are put together from. Every design of a key is a list of calls to it.
//
// A key lies in x and y with its blade down and its front towards -z. Lengths are units of the model; a key
// with its ring is about one unit tall.
#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "Apps/Inventory/Items/SolidModel.h"

class KeyParts {
  public:
    using Color = Engine::Color;
    using Surface = Engine::Surface;
    using Vec2 = Engine::Vec2;
    using Vec3 = Engine::Vec3;

    // The first materials of every key
    enum Base : uint8_t { Chrome, Steel, Groove, Gap, Dark, Print };

    explicit KeyParts(SolidModel& model);
    SolidModel& m;
    const O& o;  // the model's outlines

    uint8_t Add(Surface kind, float r, float g, float b) { return m.AddMat(kind, {r, g, b, 1}); }
    uint8_t Add(Surface kind, Color color) { return m.AddMat(kind, color); }
    void Slab(int layer, const SolidModel::Plate& plate, uint8_t material);
    void Rim(int layer, const SolidModel::Rim& rim, uint8_t material);
    void Line(int layer, const Points& points, const SolidModel::Strip& strip, uint8_t material);

    // --- What hangs on it ---
    void Hole(Vec2 at, float r, float t, uint8_t rim = Steel);  // half as thick as t; drawn, not cut
    void Loop(Vec2 at, float R, float r1, float r2, int seg, int tube, uint8_t metal = Chrome);
    void SplitRing(Vec2 centre, uint8_t metal = Chrome, float wire = 0.0085);
    void Tag(Vec2 at, uint8_t leather, uint8_t thread);
    void Strap(Vec2 at, float R, float r1, uint8_t leather, uint8_t thread, float stitchesAt);

    // --- Bodies ---
    struct Bulk {  // as thick before the key's plane as behind it; its faces bulge
        float t, bevel, front, back;
        int rows = 4;
    };
    void Body(const Points& shape, const Bulk& bulk, uint8_t material, Vec2 at = {});
    struct Block {  // of metal: a shoulder between head and blade, a foot, or what carries a loop
        Vec2 at;
        float w, h, r, t, bevel;
        int seg = 4;
    };
    void Metal(const Block& block, uint8_t metal = Chrome);
    void Collar(float w, float h, float y) { Metal({{0, y}, w, h, 0.009, 0.012, 0.005, 6}, Steel); }
    void PartingSeam(const Points& body);
    struct Half {
        float t, bevel, dome;
        uint8_t material;
    };
    struct SeamOf {
        float off, r, rz;
        uint8_t metal = Chrome;
    };
    void Shell(const Points& body, const Half& front, const Half& back, const SeamOf& seam);

    // --- On the front ---
    struct Inlay {  // from z0 to z1, with a domed face
        float z0, z1, bevel, dome;
        int rows = 4;
    };
    void Panel(const Points& shape, const Inlay& inlay, uint8_t material, Vec2 at = {});
    enum class Emblem : uint8_t { Bars, Oval, Ticks, Shield, Hex };
    struct Badge {
        float R;
        Vec2 at;
        float zb;
        uint8_t face;
        Emblem emblem;
        uint8_t bezel = Chrome, print = Chrome;
    };
    void Medallion(const Badge& badge);
    struct Cap {  // what a button is like
        Points o;
        float z0, z1, bevel, dome;
        uint8_t material;
        float icon = 0;  // its size
        uint8_t print = Print;
        std::optional<SolidModel::Rim> frame = {};
        int frameLayer = 1;
    };
    struct Place {
        Vec2 at;
        std::string_view icon = {};
    };
    void Buttons(const Cap& cap, const std::vector<Place>& places);
    struct SideCap {
        Points o;
        float t, bevel, dome;
        uint8_t material;
    };
    struct Edge {
        Vec3 at;
        float lean = 0;  // of the edge there, degrees
    };
    void SideButtons(const SideCap& cap, const std::vector<Edge>& places);  // on the left edge
    void Ribs(float x, const std::vector<float>& ys, float w, float z, uint8_t material, int face = -1);

    // --- Blades, each with its grooves ---
    void SingleCut(float h, float tip, float top, const std::vector<float>& depths, float t,
                   uint8_t material = Steel);
    void DoubleCut(float tip);
    void LaserCut(float h, float top, float tip, float t = 0.0105, float bevel = 0.00672);
};
