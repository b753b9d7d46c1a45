// Keys and the statuette: outlines, solids, and the 35 designs as they are put together.
#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "Apps/Inventory/Items/Item3D.h"
#include "Apps/Inventory/Items/ItemTriangles.h"
#include "Apps/Inventory/Items/KeyModels.h"
#include "Apps/Inventory/Items/Statuette.h"
#include "kit_stage.h"

using namespace Engine;

namespace {

// Follows an item from flat outline to picture. Outlines are rounded, offset and cut into
// triangles; a SolidModel turns them into points, normals and materials, and ToMesh makes a mesh
// of those. KeyModels builds its designs on such a solid, ItemModel shares and frames the results,
// and Item3D shows one and turns it under the finger. The tests compare counts and places that can
// be worked out by hand, or check what must hold for a whole model, such as unit normals or the
// volume it encloses.
bool Near(Vec3 a, Vec3 b) { return (a - b).Length() < 1e-4f; }
bool Near(Vec2 a, Vec2 b) { return std::hypot(a.x - b.x, a.y - b.y) < 1e-4f; }

TEST(Outlines, HaveTheShapeAndTheDetailAskedFor) {
    // Segs scales the wished count by the detail: 5 * 0.5 = 2.5 becomes 2, and 7 * 0.5 = 3.5
    // becomes 4. The second argument is the least it returns, so 1 at full detail still gives 8.
    const O full, half{0.5f};
    EXPECT_EQ(half.Segs(5, 2), 2);  // halves go to the even neighbour
    EXPECT_EQ(half.Segs(7, 2), 4);
    EXPECT_EQ(full.Segs(1, 8), 8);

    // Four corners of 4 steps have 5 points each, 20 together. The outline runs counter-clockwise
    // from the upper end of the right edge, at y = 0.5 - 0.25, round to the lower end of the same
    // edge.
    const Points plate = full.RoundRect(2, 1, 0.25f, 4);
    ASSERT_EQ(plate.size(), 20u);
    EXPECT_TRUE(Near(plate.front(), Vec2{1, 0.25f}));
    EXPECT_TRUE(Near(plate.back(), Vec2{1, -0.25f}));
    for (Vec2 p : full.Super(3, 2, 2, 40)) EXPECT_NEAR(p.x * p.x / 9 + p.y * p.y / 4, 1, 1e-4);

    const O::Body body{{0, 0.1f, 0.4f}, {0.1f, 0.2f, 0.15f}, 12, 0.02f, 0.05f, 6};
    EXPECT_EQ(full.Profile(body).size(), 2u * 12 + 2 * 6);
    // The curve passes through its knots, so the width at 0.1 is the 0.2 given for it. Beyond
    // either end it stays at the first or last width.
    EXPECT_FLOAT_EQ(O::Cr(body.ys, body.ws, 0.1f), 0.2f);
    EXPECT_FLOAT_EQ(O::Cr(body.ys, body.ws, -1), 0.1f);
    EXPECT_FLOAT_EQ(O::Cr(body.ys, body.ws, 1), 0.15f);
}

TEST(Outlines, GrowEvenlyAndComeApartIntoTriangles) {
    const Points square{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    // Both edges at the corner move out by 0.1, so the corner goes 0.1 along each axis, which is
    // more than 0.1 along the diagonal.
    EXPECT_TRUE(Near(O::Offset(square, O::Normals(square), 0.1f)[0], Vec2{-0.1f, -0.1f}));
    // The triangles keep the winding of the outline: counter-clockwise here, clockwise for the
    // same square backwards.
    EXPECT_EQ(O::EarClip(square), (std::vector<int>{3, 0, 1, 1, 2, 3}));
    const Points backwards(square.rbegin(), square.rend());
    EXPECT_EQ(O::EarClip(backwards), (std::vector<int>{0, 1, 2, 0, 2, 3}));
    EXPECT_TRUE(O::EarClip({{0, 0}, {1, 0}}).empty());
    for (Vec2 p : O{}.RoundPoly(square, 1, 2))  // no rounding takes more than its part of an edge
        EXPECT_TRUE(std::min(p.x, 1 - p.x) < 0.46f || std::min(p.y, 1 - p.y) < 0.46f);
}

TEST(Solids, ChildrenLieInTheFrameOfTheirParent) {
    SolidModel m;
    m.AddMat(Surface::Steel, White);
    // The inner origin (1, 0, 0) is doubled to (2, 0, 0), turned by 90 degrees about y to (0, 0,
    // -2) and then moved to (1, 0, -2). The normal is only turned and brought to length 1; an
    // empty one becomes straight up.
    m.Push({1, 0, 0}, {0, 90, 0}, 2);
    m.Push({1, 0, 0});
    m.V({}, {0, 0, 5}, 0);
    m.Pop();
    m.Pop();
    m.Pop();  // one too many does no harm
    m.V({}, {}, 0);
    EXPECT_TRUE(Near(m.P[0], Vec3{1, 0, -2}));
    EXPECT_TRUE(Near(m.N[0], Vec3{1, 0, 0}));
    EXPECT_TRUE(Near(m.P[1], Vec3{}));
    EXPECT_TRUE(Near(m.N[1], Vec3{0, 1, 0}));
}

TEST(Solids, HaveAsManyPointsAsTheirDetailSays) {
    struct Case {
        const char* name;
        size_t points, triangles;
        void (*build)(SolidModel&);
    };
    // The counts follow from the pieces. The loft has two rings of 6 points and two caps of 6 + 1,
    // with 12 triangles round the side and 12 in the caps. The ellipsoid asks for 2 bands and gets
    // 4, so five rings of 8. A line of length 1 holds two stitches of 0.3 + 0.2. What has no
    // length or no known name adds nothing.
    const Case cases[] = {
        {"full turn", 12, 12, [](SolidModel& m) { m.Lathe({.prof = {{1, 0}, {1, 1}}, .seg = 4}, 0); }},
        {"half turn", 14, 12,
         [](SolidModel& m) { m.Lathe({.prof = {{1, 0}, {1, 1}}, .seg = 4, .a1 = 3.1415927f}, 0); }},
        {"tube of no length", 0, 0, [](SolidModel& m) { m.Tube({}, {}, 1, 1, 8, 0); }},
        {"ellipsoid", 5 * 8, 4 * 8 * 2, [](SolidModel& m) { m.Ellipsoid({}, {1, 1, 1}, 8, 2, 0); }},
        {"loft", 12 + 14, 24, [](SolidModel& m) { m.Loft({{{}, {1, 1}, 2}, {{0, 1, 0}, {1, 1}, 2}}, 6, 0); }},
        {"sweep", 8 * 6, 7 * 6 * 2, [](SolidModel& m) { m.Sweep({{}, {1, 0, 0}}, {0.1f, 0.1f}, 6, 0); }},
        {"ribbon around a square", 12, 16,
         [](SolidModel& m) { m.Ribbon({{0, 0}, {1, 0}, {1, 1}, {0, 1}}, {.w = 0.1f, .closed = true}, 0); }},
        {"two stitches", 12, 8,
         [](SolidModel& m) { m.Stitches({{0, 0}, {1, 0}}, {.dash = 0.3f, .gap = 0.2f, .w = 0.1f}, 0); }},
        {"unknown icon", 0, 0, [](SolidModel& m) { m.Icon("spoon", {}, 1, 0, 0); }},
    };
    for (auto& [name, points, triangles, build] : cases) {
        SolidModel m;
        m.AddMat(Surface::Steel, White);
        build(m);
        EXPECT_EQ(m.P.size(), points) << name;
        EXPECT_EQ(m.TL.size(), triangles) << name;
    }
}

// Whatever is closed must look outwards everywhere, in the notches of a blade too: else it has holes.
TEST(Solids, SurfacesLookOutwards) {
    SolidModel m;
    m.AddMat(Surface::Steel, White);
    // The corners at (0.2, 2) and (0.2, 4) are the notches: the outline turns inwards there, so
    // simply fanning out from one corner would cover ground outside it.
    const Points blade{{0.4f, 0}, {1, 1}, {0.2f, 2}, {1, 3}, {0.2f, 4}, {1, 9}, {-1, 9}, {-1, 1}};
    m.Slab({.o = blade, .z0 = -0.2f, .z1 = 0.2f, .bevel = 0.05f}, 0);
    const auto mesh = m.ToMesh();
    double volume = 0;  // of the pyramids over all faces: right only when each looks outwards
    for (size_t i = 0; i < mesh->indices.size(); i += 3) {
        const Vec3 a = mesh->vertices[mesh->indices[i]].at, b = mesh->vertices[mesh->indices[i + 1]].at,
                   c = mesh->vertices[mesh->indices[i + 2]].at;
        // A triangle and the origin span a pyramid whose signed volume is positive when the face
        // looks away from the origin. On a closed surface the parts outside cancel, while a
        // reversed face is taken off instead of added.
        volume += double(a.Dot(b.Cross(c))) / 6;
    }
    double area = 0;
    for (size_t i = 0; i < blade.size(); i++) {
        const Vec2 p = blade[i], q = blade[(i + 1) % blade.size()];
        area += double(p.x * q.y - p.y * q.x) / 2;
    }
    // The outline has an area of 13.8, which at a thickness of 0.4 makes 5.52. The bevel may take
    // up to 4 percent of that, about 0.22.
    EXPECT_NEAR(volume, area * 0.4, area * 0.4 * 0.04);  // its edges are round
}

// A box with a domed lid has four sides: none of them may show as a crease on the lid.
TEST(Solids, DomesAreSmoothWhateverTheirOutline) {
    SolidModel m;
    m.AddMat(Surface::Metal, White);
    m.Slab({.o = m.o.RoundRect(2, 1, 0.1f, 4), .z1 = 0.4f, .bevel = 0.05f, .d1 = 0.1f, .dr = 4}, 0);
    size_t seen = 0;
    for (size_t i = 0; i < m.P.size(); i++) {
        if (m.P[i].z < 0.399f) continue;
        seen++;
        const Vec3 n = m.N[i];  // as on a round lid: as steep as it is far from the middle
        // A dome 0.1 high over a half width of 1 - 0.05 bevel falls as 0.1 * (x / 0.95)^2, so its
        // slope is 0.2 * x / 0.95^2. Across, the half width is 0.5 - 0.05 = 0.45.
        EXPECT_NEAR(n.x / n.z, 0.2f * m.P[i].x / (0.95f * 0.95f), 0.01f);
        EXPECT_NEAR(n.y / n.z, 0.2f * m.P[i].y / (0.45f * 0.45f), 0.01f);
    }
    // Without this the test would pass on a lid that has no points to look at.
    EXPECT_GT(seen, 60u);
}

TEST(Solids, CutStonesHaveFlatFacets) {
    SolidModel m;
    // The last argument of AddMat asks for facets: the three corners of a triangle then carry
    // exactly the same normal, where a smooth material would blend them with the neighbours.
    m.Ellipsoid({}, {1, 1, 1}, 8, 6, m.AddMat(Surface::Gem, White, true));
    const auto mesh = m.ToMesh();
    for (size_t i = 0; i < mesh->indices.size(); i += 3) {
        const auto corner = [&](size_t k) -> auto& { return mesh->vertices[mesh->indices[i + k]]; };
        EXPECT_EQ(corner(0).normal, corner(1).normal);
        EXPECT_EQ(corner(0).normal, corner(2).normal);
    }
}

TEST(Keys, AreCompleteAndAlwaysTheSame) {
    for (int id = 0; id < KeyModels::Count; id++) {
        SolidModel m(0.5f), again(0.5f);
        KeyModels::Build(m, id, White, Black);
        KeyModels::Build(again, id, White, Black);
        ASSERT_GT(m.P.size(), 500u) << id;
        EXPECT_TRUE(m.P == again.P && m.T == again.T && m.TL == again.TL && m.Mats == again.Mats) << id;
        // A design that moves to another layer has to come back, or whatever is added after it
        // would land there too.
        EXPECT_EQ(m.Layer, 0) << id;
        for (size_t i = 0; i < m.P.size(); i++) {
            // The dot product with (1, 1, 1) adds the coordinates, so one that is infinite or not
            // a number spoils the sum and a single check covers the three.
            ASSERT_TRUE(std::isfinite(m.P[i].Dot({1, 1, 1}))) << id;
            ASSERT_NEAR(m.N[i].Length(), 1, 1e-3) << id;
            ASSERT_LT(m.VM[i], m.Mats.size()) << id;
        }
        float low = 9, high = -9;
        for (Vec3 p : m.P) low = std::min(low, p.y), high = std::max(high, p.y);
        EXPECT_TRUE(high - low > 0.65f && high - low < 1.45f) << id << " is " << high - low << " tall";
        EXPECT_FALSE(KeyModels::Names[id].empty() || KeyModels::About[id].empty()) << id;
    }
}

TEST(Keys, TakeTheColoursThatTheyUse) {
    const std::set<int> paint{19, 34}, accent{23, 24, 25, 26, 27, 29, 32};
    // The loop goes one past the range at both ends: an unknown design must report no colours and
    // still be built.
    for (int id = -1; id <= KeyModels::Count; id++) {
        EXPECT_EQ(KeyModels::UsesPaint(id), paint.contains(id)) << id;
        EXPECT_EQ(KeyModels::UsesAccent(id), accent.contains(id)) << id;
        SolidModel m(0.5f);
        KeyModels::Build(m, id, {0.1f, 0.2f, 0.3f, 1}, {0.3f, 0.2f, 0.1f, 1});
        // Paint is recognised by its blue of 0.3 alone, the accent by its whole colour. A design
        // with a fixed material of exactly that blue would be taken for a painted one.
        std::set<float> blues;
        for (auto& mat : m.Mats) blues.insert(mat.col.b);
        EXPECT_EQ(blues.contains(0.3f), paint.contains(id)) << id;
        EXPECT_EQ(std::ranges::count(m.Mats, Color{0.3f, 0.2f, 0.1f, 1}, &SolidModel::Mat::col) > 0,
                  accent.contains(id))
            << id;
    }
    SolidModel pebble, unknown;
    KeyModels::Build(pebble, KeyModels::Pebble, White, White);
    KeyModels::Build(unknown, 35, White, White);
    EXPECT_EQ(pebble.P, unknown.P);
}

TEST(Items, ThoseThatLookTheSameShareOneModel) {
    const ItemLook red{.design = KeyModels::Pebble, .paint = {1, 0, 0, 1}, .detail = 0.5f};
    ItemLook blue = red;
    blue.paint = {0, 0, 1, 1};
    // The pebble uses no paint, so red and blue lead to the same key and the same model.
    EXPECT_EQ(ItemModel::Of(red).Get(), ItemModel::Of(blue).Get());
    // The key holds the design, paint and accent as six hex digits each, and the detail in
    // percent: 0.5 becomes 50.
    EXPECT_EQ((ItemLook{.design = 34, .paint = White, .detail = 0.5f}.Key()), "K34.FFFFFF00000050");
    EXPECT_EQ((ItemLook{.statuette = true, .detail = 0.42f}.Key()), "S42");

    const auto held = ItemModel::Of(red).Get();
    // Design 34 does use its paint, and steps of 1/45 in red are more than 5 of 255 apart, so
    // these are 45 different keys and older models have to go.
    for (int i = 0; i < 45; i++)
        ItemModel::Of({.design = 34, .paint = {float(i) / 45, 0, 0, 1}, .detail = 0.1f});
    EXPECT_LE(ItemModel::Kept(), 41u);
    EXPECT_GT(held->solid.P.size(), 500u);  // who shows one keeps it
}

TEST(Items, TheStatuetteIsFramedByItsHeight) {
    const auto statuette = ItemModel::Build({.statuette = true, .detail = 0.42f});
    EXPECT_NEAR(statuette->fit, 2.22f, 0.02f);
    EXPECT_NEAR(statuette->center.y, 0.11f, 0.02f);
}

TEST(Items, TheStudioLightsThemAsOnTheCard) {
    const Color ahead = ItemLight::Env({0, 0, -1});
    EXPECT_NEAR(ahead.r, 0.3f, 0.01f);
    EXPECT_NEAR(ahead.b, 0.32f, 0.01f);
    const auto grey = [](Surface kind, Vec3 normal) {
        return int(ItemLight::Shade({kind, {0.5f, 0.5f, 0.5f, 1}}, normal.Unit()).g);
    };
    // A normal with negative z looks at the viewer. The first leans up and to the left, towards
    // the light, and the second is turned the opposite way; what glows by itself ignores the
    // direction.
    EXPECT_GT(grey(Surface::Plastic, {-0.5f, 0.72f, -0.48f}), grey(Surface::Plastic, {0.5f, -0.72f, -0.48f}));
    EXPECT_EQ(grey(Surface::Emit, {0, 0, -1}), grey(Surface::Emit, {0, 1, 0}));
}

class ItemViews : public KitStage {
  protected:
    Ref<Item3D> Show(bool interactive, bool spin) {
        auto object = U::Place(U::New("Item", page), 0, 1, 0, 0, 300, 300);
        U::NoLayout(object);
        auto view = object->Add<Item3D>();
        view->SetKey(KeyModels::Gold, White, White, interactive, spin, 0.2f);
        // The model need not be there right after SetKey, so frames are run until it is; the tests
        // may then use Model() without asking.
        EXPECT_TRUE(Soon([&] {
            Frame();
            return bool(view->Model());
        }));
        return view;
    }
};

TEST_F(ItemViews, TurnUnderTheFingerRunOnAndComeToRest) {
    auto view = Show(true, true);
    const float start = view->yaw;
    // The finger goes 100 units sideways in three moves, and the last one also goes far enough
    // along y to drive the pitch into its limit of 25.
    Drag(view, {0.5f, 0.5f}, {{40, 0}, {40, 0}, {20, -300}});
    const float dragged = view->yaw;
    EXPECT_NEAR(dragged, start - 55, 8.5f);  // it runs on from the frame of the lift
    EXPECT_EQ(view->pitch, 25);              // no farther
    Wait(1.5f);
    EXPECT_LT(view->yaw, dragged - 5);
    const float rest = view->yaw;
    Wait(0.3f);
    EXPECT_NEAR(view->yaw, rest, 2);
    Wait(4);
    EXPECT_GT(view->yaw, rest + 20);  // by itself, the other way
}

TEST_F(ItemViews, WithoutDepthItsTrianglesArePainted) {
    auto view = Show(false, false);
    VertexList list;
    AddItemTriangles(list, *view->Model(), view->Rot(), 3.6f * view->Model()->fit, [&](Vec3 p) {
        return view->Proj(p, {0, 0, 300, 300}, view->ScaleFor({0, 0, 300, 300}));
    });
    ASSERT_GT(list.indices.size(), 300u);
    // Both sides count indices, three for a triangle. Roughly half of a closed solid looks away,
    // so 70 percent leaves room for an uneven shape.
    EXPECT_LT(list.indices.size(), view->Model()->solid.T.size() * 7 / 10);  // not those that look away
    for (const Vertex& v : list.vertices)
        EXPECT_TRUE(v.position.x > 0 && v.position.x < 300 && v.position.y > 0 && v.position.y < 300);
}

}  // namespace
