/*
 * Checks how a wallpaper number becomes a picture, and how the user's own photo is read, turned,
 * scaled, stored and fitted into its place. Art, Files and Resources keep their state globally, so
 * SetUp points them at a folder of this process and reads the own photo anew before each test.
 * Photos are made here with one red corner, which shows where turning has moved it. The last test
 * recomputes a painted wall pixel by pixel.
 */
#include "Core/Walls.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "Core/CameraPhoto.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Object.h"
#include "Engine/Random.h"
#include "Engine/Resources.h"

using namespace Engine;
using namespace std::string_literals;

namespace {

class Walls : public testing::Test {
  protected:
    void SetUp() override {
        std::filesystem::create_directories(folder + "/VendaroBrand");
        Files::SetFolders(folder, folder);
        Resources::SetFolder(folder);
        Log::SetQuiet(true);
        // Must follow SetFolders: it looks into the new, empty folder, so the photo of an earlier
        // test is forgotten.
        Art::ReadCustomWall();
    }
    void TearDown() override {
        Resources::SetFolder("");
        std::filesystem::remove_all(folder);
    }
    static std::string Photo(int width, int height) {  // red in its lower left corner
        // Everything begins white and opaque. Clearing green and blue leaves red, and as rows
        // count from the bottom, low x and y are the lower left.
        Pixels pixels{width, height, std::vector<uint8_t>(size_t(width * height) * 4, 255)};
        for (int y = 0; y < height / 2; y++)
            for (int x = 0; x < width / 2; x++)
                pixels.rgba[size_t(x + y * width) * 4 + 1] = pixels.rgba[size_t(x + y * width) * 4 + 2] = 0;
        return Pictures::EncodeJpeg(pixels, 90);
    }
    // The camera's note that the picture is to be turned, in both byte orders.
    static std::string Turned(std::string jpeg, char orient, bool little) {
        std::string tiff =
            little ? "II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0"s + orient + "\0\0\0\0\0\0\0"s
                   : "MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0"s + orient + "\0\0\0\0\0\0"s;
        // The block goes in behind the two bytes that open a JPEG. Its length counts its own two
        // bytes as well: 6 + 26 + 2 = 34, which fits in the lower byte, so the upper one is 0. The
        // s suffix keeps the zeros within the literals.
        std::string block = "Exif\0\0"s + tiff;
        return jpeg.insert(2, "\xFF\xE1\0"s + char(block.size() + 2) + block);
    }
    // Needs a photo that has been kept; both results are used unchecked.
    static Pixels Own() { return *Pictures::Decode(*Files::Read(Art::CustomPath())); }

    const std::string folder = std::filesystem::temp_directory_path() / ("walls." + std::to_string(getpid()));
};

// Reads the photo back from disk even when keeping it failed, so what the tests look at afterwards
// is what was really stored.
bool Choose(const std::string& coded) {
    const bool kept = Art::KeepCustomWall(coded);
    Art::ReadCustomWall();
    return kept;
}

}  // namespace

TEST_F(Walls, EveryNumberShowsOne) {
    EXPECT_EQ(Art::WallNames.front(), "Вендаро");
    EXPECT_EQ(Art::WallNames.back(), "Волны");
    // Without the shipped pictures all of these are the first painted one.
    SpritePtr first = Art::Wallpaper(1);
    // Compares pointers, not looks: every number falls back to the very same sprite.
    for (int32_t other : {0, -2, INT32_MIN, Art::WavesIdx, Art::CustomWall, INT32_MAX})
        EXPECT_EQ(Art::Wallpaper(other), first) << other;
    EXPECT_EQ(first->box, (Box{0, 0, 360, 780}));
    EXPECT_EQ(Art::WallThumb(5)->box, (Box{0, 0, 96, 208}));
    for (int32_t wall : {0, 1, Art::WavesIdx, Art::CustomWall}) EXPECT_FALSE(Art::IsImageWall(wall));

    Files::Write(folder + "/VendaroBrand/home_wall.jpg", Photo(56, 100));
    // The folder is set again after the file is written, so that the next lookup does not rest on
    // what was missing before. The widths 56 and 46 tell the two pictures apart.
    Resources::SetFolder(folder);
    SpritePtr brand = Art::Wallpaper(0);
    EXPECT_EQ(brand->box.w, 56);
    EXPECT_EQ(Art::Wallpaper(Art::WavesIdx), brand);
    EXPECT_EQ(Art::WallThumb(Art::CustomWall), brand);
    EXPECT_EQ(Art::Wallpaper(1), first);

    Files::Write(folder + "/VendaroBrand/wall_waves.jpg", Photo(46, 100));
    Resources::SetFolder(folder);
    EXPECT_EQ(Art::Wallpaper(Art::WavesIdx)->box.w, 46);
    // 40 shows the same picture as WavesIdx, yet IsImageWall does not count it as one, since it is
    // only a fallback.
    EXPECT_EQ(Art::Wallpaper(40), Art::Wallpaper(Art::WavesIdx));
    EXPECT_TRUE(Art::IsImageWall(Art::WavesIdx));
    EXPECT_FALSE(Art::IsImageWall(40));
    for (int32_t shipped : {0, Art::WavesIdx})
        Art::Wallpaper(shipped)->texture->Destroy();  // else kept for good
}

TEST_F(Walls, TheOwnPhotoIsScaledTurnedAndKept) {
    // The longer side is brought down to 1440 and no side may be under 8. 4000 x 3000 becomes 1440
    // x 1080, and orientation 6 swaps the sides. 5000 x 20 would become 1440 x 5.76 and is raised
    // to 8. 800 x 600 fits and stays.
    struct {
        std::string coded;
        int width, height;
    } photos[] = {
        {Photo(4000, 3000), 1440, 1080}, {Turned(Photo(4000, 3000), 6, true), 1080, 1440},
        {Photo(10, 5), 10, 8},           {Photo(800, 600), 800, 600},
        {Photo(5000, 20), 1440, 8},      {Pictures::EncodePng({3, 9, std::vector<uint8_t>(108)}), 8, 9}};
    for (auto& photo : photos) {
        ASSERT_TRUE(Choose(photo.coded));
        EXPECT_EQ(Own().width, photo.width);
        EXPECT_EQ(Own().height, photo.height);
        EXPECT_EQ(Art::Wallpaper(Art::CustomWall)->box, (Box{0, 0, float(photo.width), float(photo.height)}));
    }
    EXPECT_TRUE(Art::IsImageWall(Art::CustomWall));

    // What is no picture, and a full disk, change nothing.
    std::string kept = *Files::Read(Art::CustomPath());
    EXPECT_FALSE(Choose("GIF89a"));
    EXPECT_FALSE(Choose(Photo(800, 600).substr(0, 900)));
    // Makes writing fail as on a full disk. The fault is global, so it is lifted right after,
    // before the stored file is read and other tests run.
    Files::SetFault([](auto, auto&) { return false; });
    EXPECT_FALSE(Choose(Photo(800, 600)));
    Files::SetFault({});
    EXPECT_EQ(Files::Read(Art::CustomPath()), kept);
    // 9 is the height of the last photo in the list, the 3 x 9 one, so that one still stands.
    EXPECT_EQ(Art::Wallpaper(Art::CustomWall)->box.h, 9);
}

TEST_F(Walls, PhotosSayWhichSideIsUp) {
    std::string photo = Photo(40, 30);
    EXPECT_EQ(Art::ExifOrientation(photo), 1);
    for (bool little : {true, false}) {
        std::string turned = Turned(photo, 8, little);
        EXPECT_EQ(Art::ExifOrientation(turned), 8);
        // Nothing is expected of the result; each shortened copy must only be read without running
        // past its end.
        for (size_t length = 0; length < 60; length++) Art::ExifOrientation(std::string(turned, 0, length));
        // Offsets that lead out of the file and round the end of 32 bits
        for (size_t at = 16; at < 20; at++)
            for (char wrong : {'\xFF', '\x7F'}) {
                std::string broken = turned;
                broken[at] = wrong;
                EXPECT_EQ(Art::ExifOrientation(broken), 1);
            }
    }
    // Where the red lower left quarter goes: 3 half a turn, 6 to the right, 8 to the left.
    for (auto [orient, x, y] : {std::array{3, 39, 29}, {6, 0, 39}, {8, 29, 0}, {1, 0, 0}, {2, 0, 0}}) {
        Pixels upright = Art::Upright(*Pictures::Decode(photo), orient);
        EXPECT_EQ(upright.width, orient == 6 || orient == 8 ? 30 : 40);
        const uint8_t* corner = &upright.rgba[size_t(x + y * upright.width) * 4];
        // JPEG loses a little, so the red is near 255 and 0, not exact.
        EXPECT_GT(corner[0], 200) << orient;
        EXPECT_LT(corner[1], 60) << orient;
    }
}

TEST_F(Walls, APictureCoversItsPlaceAndAPatternIsStretched) {
    Choose(Photo(100, 100));
    auto place = Object::Create("Place");
    place->rect.SetSizeDelta({200, 400});
    auto image = Object::Create("Wall", place)->Add<Image>();
    Art::FitWall(image, Art::CustomWall);
    auto fitter = image->object().Get<AspectFitter>();
    ASSERT_TRUE(fitter);
    EXPECT_TRUE(fitter->Enabled());
    // Runs after the photo on purpose: the pattern has to switch the fitter off and undo the size
    // it gave.
    Art::FitWall(image, 5);
    EXPECT_FALSE(fitter->Enabled());
    EXPECT_EQ(image->object().rect.AnchorMax(), (Vec2{1, 1}));
    EXPECT_EQ(image->object().rect.Size(), (Vec2{200, 400}));
    Art::FitWall({}, 5);
    place->Destroy();
}

// The ribbons of "Океан", and the sheen over them, by the formulas for a single pixel.
TEST_F(Walls, RibbonsFollowTheirFormula) {
    Painter wall = Art::WallPicture(4, 360).Canvas();
    const Color colors[] = {Art::H("#0A84FF"), Art::H("#64D2FF"), Art::H("#1E3A8A"), Art::H("#22D3EE")};
    // The same seed and the same order of draws as in the painting are needed, or the phases and
    // with them all ribbons lie elsewhere.
    Random random(4 * 977 + 3);
    float phase[3];
    for (float& p : phase) p = 6 * float(random.Sample());
    for (int y = 0; y < 780; y += 3)
        for (int x = 0; x < 36; x += 7) {  // beyond them shines the light in the corner
            auto px = float(x), py = float(y);
            Color c = Lerp(Art::H("#01060E"), Art::H("#031427"), py / 780);
            // Later ribbons are laid over earlier ones, so the order counts. At x = 180 and
            // without sway their middles lie at y = 195, 366.6 and 538.2, and they get narrower:
            // 117, 93.6 and 70.2 to each side.
            for (int i = 0; i < 3; i++) {
                float k = float(i), sway = std::sin(phase[i] + (0.006f + 0.002f * k) * px);
                float middle =
                    (px - 180) * 0.35f + (0.25f + 0.22f * k) * 780 + (0.06f + 0.03f * k) * 780 * sway;
                float away = std::abs(py - middle) / ((0.09f + 0.03f * (2 - k)) * 780);
                Color ribbon = Lerp(colors[i], colors[i + 1], px / 360);
                if (away < 1) c = Lerp(c, ribbon, 0.85f * std::pow(1 - away, 2.2f));
            }
            // The sheen comes last and is measured from the pixel's center, hence the 0.5, while
            // the ribbons use its corner. At its brightest it mixes in 2.25% white.
            float sheen =
                Clamp01(1 - std::abs(0.55f * (px + 0.5f - 180) + 0.85f * (py + 0.5f - 483.6f)) / 110);
            c = Lerp(c, White, 0.0225f * sheen * sheen);
            Color painted = wall.Px[size_t(x + y * 360)];
            // The tolerance is less than one step of 8-bit color, 1 / 255 = 0.0039.
            constexpr float grain = 0.0026f;
            EXPECT_NEAR(painted.r, c.r, grain) << x << ',' << y;
            EXPECT_NEAR(painted.g, c.g, grain) << x << ',' << y;
            EXPECT_NEAR(painted.b, c.b, grain) << x << ',' << y;
        }
}
