// Faces in space: which are seen, in which order they are painted, and where they come to lie.
#include "UI/Reveal/Container3D.h"
#include "UI/Reveal/Mesh3D.h"
#include "kit_stage.h"

using namespace Engine;

namespace {

// The model's normals of the faces drawn, in their order.
std::vector<Vec3> Drawn(Mesh3D& mesh, const Mesh3D::Picture& picture = {}) {
    std::vector<Vec3> normals;
    VertexList list;
    mesh.Draw(
        list,
        [&](const Mesh3D::Face& face, Vec3) {
            normals.push_back(face.n);
            return White;
        },
        picture);
    return normals;
}

// The colours of the faces drawn, in the order in which they lie in the list: "rgb" = red first.
std::string Painted(Mesh3D& mesh, const Mesh3D::Picture& picture = {}) {
    VertexList list;
    mesh.Draw(list, [](const Mesh3D::Face& face, Vec3) { return face.col; }, picture);
    std::string order;
    for (size_t i = 0; i < list.vertices.size(); i += 4) {
        const Color8 c = list.vertices[i].color;
        const char sign = c.r ? 'r' : c.g ? 'g' : 'b';
        if (order.empty() || order.back() != sign) order += sign;
    }
    return order;
}

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

}  // namespace

TEST(Mesh, ABoxShowsTheFacesThatLookAtTheViewer) {
    Mesh3D mesh;
    mesh.Begin();
    mesh.Box({0, 0, 0}, {1, 1, 1}, White);
    mesh.End();
    const struct {
        float yaw, pitch;
        std::vector<Vec3> seen;
    } cases[] = {{0, 0, {{0, 0, -1}}},
                 {90, 0, {{1, 0, 0}}},
                 {40, 0, {{1, 0, 0}, {0, 0, -1}}},
                 {40, -25, {{1, 0, 0}, {0, 1, 0}, {0, 0, -1}}},
                 {-40, 25, {{-1, 0, 0}, {0, -1, 0}, {0, 0, -1}}},
                 {5, 0, {{0, 0, -1}}}};  // so near, its side is still hidden
    for (auto& c : cases) {
        mesh.SetCamera(c.yaw, c.pitch, 0);
        EXPECT_EQ(Drawn(mesh), c.seen) << c.yaw << " " << c.pitch;
    }
}

TEST(Mesh, AWallOfLeaningRibsHasNoHoles) {
    Mesh3D mesh;
    mesh.Begin();
    mesh.Ribs({-1, 0, 0}, {2, 0, 0}, {0, 1, 0}, {10, {0, 0, -1}, {1, 0, 0}, 0.5f}, White);
    mesh.End();
    for (float yaw : {-70.0f, 0.0f, 70.0f}) {
        mesh.SetCamera(yaw, 0, 0);
        EXPECT_EQ(Drawn(mesh).size(), 10) << yaw;
    }
    mesh.SetCamera(180, 0, 0);
    EXPECT_TRUE(Drawn(mesh).empty());
}

TEST(Mesh, NearThingsArePaintedOverFarOnes) {
    const auto boxes = [](Mesh3D& mesh, bool dynamic) {
        const std::pair<float, Color> all[] = {{0, Green}, {-1, Red}, {1, Blue}};
        if (!dynamic) mesh.Begin({.sort = true});
        for (auto [z, color] : all) {
            if (dynamic) mesh.Begin({.dyn = true, .anchor = {0, 0, z}});
            mesh.Box({0, 0, z}, {0.5f, 0.5f, 0.5f}, color);
        }
        mesh.End();
    };
    for (bool dynamic : {false, true}) {
        Mesh3D mesh;
        boxes(mesh, dynamic);
        EXPECT_EQ(Painted(mesh), "bgr");  // blue is the farthest
        mesh.SetCamera(180, 0, 0);
        EXPECT_EQ(Painted(mesh), "rgb");
    }
}

TEST(Mesh, SmallPartsHideWithTheirSurface) {
    Mesh3D mesh;
    mesh.Begin();
    mesh.Hosts({1, 0, 0});
    mesh.Box({1, 0, 0}, {0.1f, 0.1f, 0.1f}, White);
    mesh.End();
    mesh.SetCamera(90, 0, 0);
    EXPECT_EQ(Drawn(mesh).size(), 1);
    mesh.SetCamera(-60, 0, 0);
    EXPECT_TRUE(Drawn(mesh).empty());
}

TEST(Mesh, PointsComeToLieWhereTheEyeExpectsThem) {
    Mesh3D mesh;
    mesh.SetCamera(0, 0, 0.5f);
    const auto at = [&](Vec3 point) { return mesh.Project(mesh.View(point), 100, {10, 20}); };
    EXPECT_EQ(at({0.5f, 0, 0}), (Vec2{10, 20}));  // the focus, in the middle
    EXPECT_EQ(at({1.5f, 1, 0}), (Vec2{110, 120}));
    EXPECT_GT(at({1.5f, 0, -1}).x, 110);  // nearer, so it looks larger
    EXPECT_LT(at({1.5f, 0, 1}).x, 110);

    mesh.Begin();
    mesh.Quad({0, 1, 0}, {1, 1, 0}, {1, 2, 0}, {0, 2, 0}, {0, 0, -1}, White);
    mesh.End();
    VertexList list;
    mesh.Draw(list, [](auto&, Vec3) { return White; }, {.scale = 100, .mirror = true, .floorY = 0.5f});
    ASSERT_EQ(list.vertices.size(), 4u);
    EXPECT_EQ(list.vertices[0].position, (Vec2{-50, 0}));  // one above the floor's half: as far below it
    EXPECT_EQ(list.vertices[2].position, (Vec2{50, -100}));
}

// A container is closed on all sides: from wherever one looks, no line of sight passes through it.
TEST_F(KitStage, AContainerHasNoHoles) {
    auto box = U::Place(U::New("Box3D", screen), 0.5f, 0.5f, 0, 0, 400, 400)->Add<Container3D>();
    box->sway = box->reflection = false;
    const auto covered = [](const VertexList& list, Vec2 p) {
        const auto side = [&](Vec2 a, Vec2 b) {
            return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x);
        };
        for (size_t i = 0; i < list.indices.size(); i += 3) {
            const Vec2 a = list.vertices[list.indices[i]].position,
                       b = list.vertices[list.indices[i + 1]].position,
                       c = list.vertices[list.indices[i + 2]].position;
            const float x = side(a, b), y = side(b, c), z = side(c, a);
            if ((x >= 0 && y >= 0 && z >= 0) || (x <= 0 && y <= 0 && z <= 0)) return true;
        }
        return false;
    };
    for (bool forty : {false, true})
        for (float open : {0.0f, 1.0f})
            for (float yaw = 0; yaw < 360; yaw += 24) {
                box->Setup(0, forty);
                box->open = open;
                box->yaw = yaw;
                VertexList list;
                box->Fill(list);
                const float length = forty ? 1.15f : 0.68f;  // half of it, and a little less
                for (float x = -length; x <= length; x += length / 8)
                    for (float y = -0.28f; y <= 0.29f; y += 0.07f)
                        ASSERT_TRUE(covered(list, box->Project({x, y, 0})))
                            << forty << open << " " << yaw << ": " << x << " " << y;
            }
}
