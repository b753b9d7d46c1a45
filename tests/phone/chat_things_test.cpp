// What talks carry beside words: photos made small, gifts, stickers and loops.
#include <gtest/gtest.h>

#include "UI/Chat/Attachments.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Emoji/Emoji.h"
#include "UI/Emoji/Stickers.h"
#include "UI/Online/AvatarPhotos.h"
#include "engine_once.h"

using namespace Engine;

namespace {

// Grey, with a white upper left quarter
std::string Shot(int width, int height, int32_t orientation) {
    Pixels pixels{width, height, std::vector<uint8_t>(size_t(width * height * 4), 60)};
    // Row 0 is the bottom of the picture, as Bright reads it too, so the upper half is the rows
    // from height / 2 on.
    for (int y = height / 2; y < height; y++)
        for (int x = 0; x < width / 2; x++)
            std::fill_n(&pixels.rgba[size_t(y * width + x) * 4], 4, uint8_t(255));
    const std::string jpeg = Pictures::EncodeJpeg(pixels, 90);
    // With 0 the photo has no such note at all, while 1 writes one that says it is upright
    // already.
    if (!orientation) return jpeg;
    // The length has to be given, for the text holds zero bytes and would otherwise end at the
    // first. Byte 25 is the low byte of the orientation.
    std::string notes("Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\0\0\0\0\0\0\0", 32);
    notes[25] = char(orientation);
    // The notes must follow the two bytes that begin a JPEG. Their length, 0x22 or 34, counts the
    // 32 bytes and its own two.
    return jpeg.substr(0, 2) + std::string("\xFF\xE1\0\x22", 4) + notes + jpeg.substr(2);
}
// Which quarter of the prepared photo is white: "upper left"
std::string Bright(const ChatPhotos::Prepared& photo) {
    const auto pixels = *Pictures::Decode(photo.jpg);
    for (int up = 0; up < 2; up++)
        for (int right = 0; right < 2; right++) {
            // The middle of a quarter: x is 270 or 810 in a picture 1080 wide, far from the edge
            // between grey and white.
            const int x = pixels.width * (1 + 2 * right) / 4, y = pixels.height * (1 + 2 * up) / 4;
            if (pixels.rgba[size_t(y * pixels.width + x) * 4] > 200)
                return std::string(up ? "upper " : "lower ") + (right ? "right" : "left");
        }
    return "";
}

}  // namespace

TEST(ChatPhotos, AreTurnedUprightAndMadeSmall) {
    // The longer side comes down to 1080, so 1500 becomes 810. 6 and 8 lie on their side and swap
    // width and height; the mirrored 5 is expected to stay as it was shot.
    struct {
        int32_t orientation, w, h;
        std::string bright;
    } cases[] = {{0, 1080, 810, "upper left"},  {1, 1080, 810, "upper left"}, {3, 1080, 810, "lower right"},
                 {6, 810, 1080, "upper right"}, {8, 810, 1080, "lower left"}, {5, 1080, 810, "upper left"}};
    for (auto& camera : cases) {
        const auto photo = ChatPhotos::Prepare(Shot(2000, 1500, camera.orientation));
        ASSERT_TRUE(photo) << camera.orientation;
        EXPECT_EQ(photo->w, camera.w) << camera.orientation;
        EXPECT_EQ(photo->h, camera.h) << camera.orientation;
        EXPECT_EQ(Bright(*photo), camera.bright) << camera.orientation;
    }
    EXPECT_EQ(ChatPhotos::Prepare(Shot(500, 300, 0))->w, 500) << "none is enlarged";
    // At the scale that brings 4000 to 1080, a width of 3 would be 0.81 of a pixel, and still
    // there must be a picture.
    EXPECT_TRUE(ChatPhotos::Prepare(Shot(3, 4000, 0)));
    EXPECT_FALSE(ChatPhotos::Prepare("no picture at all, only some words"));
}

TEST(ProfilePhotos, AreUprightAndALogosSignsStandOut) {
    const auto shot = *AvatarPhotos::Square(Shot(2000, 1500, 6));
    EXPECT_EQ(Bright({.jpg = Pictures::EncodeJpeg(shot, 90)}), "upper right");
    for (const uint8_t sign : {0, 255}) {
        Pixels logo{64, 64, std::vector<uint8_t>(64 * 64 * 4)};
        // Half of the bytes are rows 0 to 31, which get the opaque sign. The rest stays
        // transparent and has to come out opaque in the opposite shade.
        for (size_t i = 0; i < logo.rgba.size() / 2; i += 4) {
            std::fill_n(&logo.rgba[i], 3, sign);
            logo.rgba[i + 3] = 255;
        }
        const auto square = *AvatarPhotos::Square(Pictures::EncodePng(logo));
        EXPECT_EQ(square.rgba.front(), sign);
        EXPECT_EQ(square.rgba.end()[-4], 255 - sign);
        EXPECT_EQ(square.rgba.back(), 255);
    }
}

TEST(Gifts, TheirLineTellsWhoGetsHowMuch) {
    // The name has a colon of its own, so the amount begins after the last one.
    const auto gift = TgChat::GiftParse("🎁 Подарок для Борис: Второй: 5\u00A0000 ₽ — «На шины»");
    ASSERT_TRUE(gift);
    EXPECT_EQ(gift->to + "|" + gift->amount + "|" + gift->wish, "Борис: Второй|5\u00A0000|На шины");
    EXPECT_EQ(TgChat::GiftParse("🎁 Подарок для Бориса: 5 000 ₽")->wish, "");
    for (const char* text : {"🎁 Подарок для Бориса: 5 000 $", "Подарок для Бориса: 5 000 ₽",
                             "🎁 Подарок для Бориса: много ₽", ""})
        EXPECT_FALSE(TgChat::GiftParse(text)) << text;
}

TEST(Stickers, AreKnownByTheirWholeCode) {
    EXPECT_STREQ(Stickers::Parse(" [st:fire] ")->title, "Огонь");
    for (const char* text : {"[st:Fire]", "[st:]", "[st:fire", "a [st:fire]", "[st:fire] !", ""})
        EXPECT_FALSE(Stickers::Parse(text)) << text;
    EXPECT_EQ(Stickers::Preview("[st:love]"), "Стикер 😍");
    EXPECT_EQ(Stickers::Preview("Привет"), "Привет");
}

TEST(Emoji, AnyCodeHasAPictureOfItsOwnOrAFace) {
    const auto heart = Emoji::Paint("❤️").ToPixels().rgba;
    EXPECT_EQ(heart, Emoji::Paint("❤").ToPixels().rgba);
    EXPECT_NE(heart, Emoji::Paint("🦄").ToPixels().rgba);
    // Neither has a picture of its own, so both get the same face.
    EXPECT_EQ(Emoji::Paint("👩‍🚀").ToPixels().rgba, Emoji::Paint("🦄").ToPixels().rgba);
    EXPECT_LE(Emoji::Categories().size(), 6u) << "more have no room";
}
