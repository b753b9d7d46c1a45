// Meshes in space: what hides what, from which side they are seen, and that the screen follows.
#include <array>
#include <set>

#include "Engine/DepthPicture.h"
#include "Engine/Image.h"
#include "stage.h"

using namespace Engine;

namespace {

using Rgb = std::array<int, 3>;
constexpr Color8 Red{255, 0, 0}, Green{0, 255, 0};
constexpr Rgb red{255, 38, 38}, green{38, 255, 38}, ground{0, 0, 255};

// A square of side 2 that shines by itself, at that depth; it looks at the viewer, or away.
void AddSquare(DepthMesh& mesh, float depth, Color8 color, bool away = false) {
    const auto first = uint32_t(mesh.vertices.size());
    for (Vec3 corner : {Vec3{-1, -1}, {-1, 1}, {1, 1}, {1, -1}})
        mesh.vertices.push_back(
            {corner + Vec3{0, 0, depth}, {0, 0, away ? 1.0f : -1.0f}, {}, color, Surface::Emit});
    for (uint32_t i : {0, 1, 2, 0, 2, 3}) mesh.indices.push_back(first + (away ? 3 - i : i));
}

class DepthPictures : public Stage {
  protected:
    void SetUp() override {
        Stage::SetUp();
        auto behind = Object::Create("Ground", screen);
        behind->rect.SetSizeDelta({430, 932});
        behind->Add<Image>()->SetColor({0, 0, 1, 1});
        auto object = Object::Create("Picture", screen);
        object->rect.SetSizeDelta({100, 100});
        object->Add<Image>()->SetSprite(Sprite::Create(picture.GetTexture()));
    }
    void Show(float degrees) {
        picture.Show(mesh, {.turn = Turn::AboutY(degrees), .distance = 10, .scale = 60, .reach = 3});
        shot = App::Screenshot();
    }
    Rgb At(float x, float y) const {  // in units, from the middle of the screen
        const float k = 1080 / 430.0f;
        const auto column = size_t(540 + x * k), row = size_t(1200 + y * k);
        const uint8_t* p = &shot.rgba[(row * size_t(shot.width) + column) * 4];
        return {p[0], p[1], p[2]};
    }
    std::shared_ptr<DepthMesh> mesh = std::make_shared<DepthMesh>();
    DepthPicture picture{200, 200};  // small enough for the pages that pictures share
    Pixels shot;
};

TEST_F(DepthPictures, WhatIsNearerHidesWhatIsFartherInAnyOrder) {
    AddSquare(*mesh, 0, Red);
    AddSquare(*mesh, 1, Green);
    AddSquare(*mesh, 1.5f, Green, true);
    Show(0);
    EXPECT_EQ(At(0, 0), red);
    EXPECT_EQ(At(45, 0), ground);  // the square is 60 units wide
    EXPECT_EQ(At(0, -45), ground);
    Show(180);  // only the one that looks away shows its front now
    EXPECT_EQ(At(0, 0), green);
}

TEST_F(DepthPictures, EdgesAreSmooth) {
    AddSquare(*mesh, 0, Red);
    picture.Show(mesh, {.turn = Turn::AboutZ(20), .distance = 10, .scale = 60, .reach = 3});
    shot = App::Screenshot();
    std::set<int> shades;
    for (float x = -50; x < 50; x += 0.4f) shades.insert(At(x, 25)[0]);
    EXPECT_GT(shades.size(), 3u);
    EXPECT_EQ(*shades.rbegin(), 255);
}

TEST_F(DepthPictures, TheEyeStandsWhereItIsPlaced) {
    AddSquare(*mesh, -5, Red);  // half as far from the eye as the centre: twice as large
    AddSquare(*mesh, 0, Green);
    picture.Show(mesh, {.distance = 10, .scale = 20, .reach = 6});
    shot = App::Screenshot();
    EXPECT_EQ(At(18, 18), red);
    EXPECT_EQ(At(22, 0), ground);
    picture.Show(mesh, {.centre = {0.5f, 0, 0}, .distance = 10, .scale = 20, .reach = 4});  // red is cut off
    shot = App::Screenshot();
    EXPECT_EQ(At(-13, 0), green);
    EXPECT_EQ(At(7, 0), ground);
}

}  // namespace
