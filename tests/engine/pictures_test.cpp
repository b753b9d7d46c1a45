/*
 * Puts pictures through encoding, decoding and scaling, and feeds the decoder files that are cut
 * short, damaged or built to cost too much time or memory. Pictures made from a colour function
 * serve as the reference, and pixels are compared exactly for PNG but within limits for JPEG,
 * which loses detail. Small helpers at the middle build PNG chunks by hand with zlib, for files
 * that the encoder itself would not write. A refusal shows as an empty result of Decode.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include <array>
#include <ctime>

#include "Engine/Files.h"
#include "Engine/Random.h"
#include "Engine/Texture.h"
#include "source_file.h"

using namespace Engine;

namespace {

// Calls the colour function row by row, from y = 0, the lowest row. Each channel is cut to its low
// eight bits, so colours have to stay within 0 to 255: the faded picture reaches 6 * 4 * 10 = 240
// at most.
Pixels Make(int width, int height, auto color) {
    Pixels pixels{width, height, {}};
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            for (int c : color(x, y)) pixels.rgba.push_back(uint8_t(c));
    return pixels;
}
std::array<int, 4> At(const Pixels& p, int x, int y) {
    // Four bytes to a pixel and no padding between rows: (5, 5) in a picture 40 wide starts at (5
    // * 40 + 5) * 4 = 820.
    const uint8_t* c = &p.rgba[size_t(y * p.width + x) * 4];
    return {c[0], c[1], c[2], c[3]};
}

const Pixels corners = Make(40, 30, [](int x, int y) {  // red below left, blue above right
    return x < 20 && y < 15     ? std::array{255, 0, 0, 255}
           : x >= 20 && y >= 15 ? std::array{0, 0, 255, 255}
                                : std::array{255, 255, 255, 255};
});

TEST(Pictures, PngKeepsEveryPixel) {
    const Pixels faded = Make(7, 5, [](int x, int y) { return std::array{x * 30, y * 50, 9, x * y * 10}; });
    for (const Pixels& pixels : {corners, faded}) {
        auto back = Pictures::Decode(Pictures::EncodePng(pixels));
        ASSERT_TRUE(back);
        EXPECT_EQ(back->rgba, pixels.rgba);
    }
}

TEST(Pictures, JpegStandsUpright) {
    const std::string coded = Pictures::EncodeJpeg(corners, 88);
    EXPECT_EQ(Pictures::SizeOf(coded)->width, 40);
    EXPECT_EQ(Pictures::SizeOf(coded)->height, 30);
    auto back = Pictures::Decode(coded);
    ASSERT_TRUE(back);
    // JPEG changes values slightly, hence limits and not equality. A picture turned upside down
    // would show white here and not red.
    EXPECT_GT(At(*back, 5, 5)[0], 240);
    EXPECT_LT(At(*back, 5, 5)[2], 20);
    EXPECT_GT(At(*back, 35, 25)[2], 240);
    EXPECT_LT(Pictures::EncodeJpeg(corners, 45).size(), coded.size());
}

TEST(Pictures, RefusesWhatIsBrokenOrTooLarge) {
    EXPECT_FALSE(Pictures::Decode(""));
    EXPECT_FALSE(Pictures::Decode("GIF89a"));
    const Pixels wide = Make(4097, 1, [](int, int) { return std::array{1, 2, 3, 255}; });
    // The size can still be read from a picture that Decode refuses, so a caller can learn why.
    EXPECT_EQ(Pictures::SizeOf(Pictures::EncodePng(wide))->width, 4097);
    EXPECT_FALSE(Pictures::Decode(Pictures::EncodePng(wide)));
    for (const std::string& coded : {Pictures::EncodePng(corners), Pictures::EncodeJpeg(corners, 80)}) {
        // Cuts away more than twelve bytes each time. A PNG ends with an empty chunk of just that
        // length (4 length, 4 kind, 4 checksum), and without it the picture data would still be
        // whole.
        for (size_t length = 0; length + 12 < coded.size(); length += 7) {
            EXPECT_FALSE(Pictures::Decode(coded.substr(0, length))) << length;
        }
        // A fixed seed damages the same bytes in each run, so a failure can be repeated.
        Random random(5);
        for (int i = 0; i < 400; i++) {  // whatever comes out, nothing breaks
            std::string damaged = coded;
            for (int k = 0; k < 4; k++)
                damaged[size_t(random.Next(int(damaged.size())))] = char(random.Next(256));
            auto pixels = Pictures::Decode(damaged);
            if (!pixels) continue;
            EXPECT_EQ(pixels->rgba.size(), size_t(pixels->width) * size_t(pixels->height) * 4);
        }
    }
}

// Each pass over the picture costs the reader a while and the sender eleven bytes.
TEST(Pictures, RefusesThousandsOfPasses) {
    std::string coded = *Files::Read(SourceFile("tests/engine/fixtures/progressive.jpg"));
    EXPECT_TRUE(Pictures::Decode(coded));
    // After the two bytes of the frame marker come two of length and one of precision, so height
    // and width start at +5. The pattern for a pass holds zeros, so its length of 10 is given, or
    // the string would end at the first of them.
    const size_t size = coded.find("\xFF\xC2") + 5,
                 pass = coded.find(std::string("\xFF\xDA\0\x08\1\1\0\0\0\x10", 10));
    coded.replace(size, 4, "\x10\0\x10\0", 4);  // 4096 x 4096
    const std::string one = coded.substr(pass, 11);
    // One pass is ten bytes of marker and header plus one of data. 5000 of them add only 55,000
    // bytes to the file.
    for (int i = 0; i < 5000; i++) coded.insert(pass, one);
    EXPECT_FALSE(Pictures::Decode(coded));
}

// A bit of the file is 128 bytes in memory: 1.7 megabytes would take 1.6 gigabytes.
TEST(Pictures, RefusesWhatFillsTheMemory) {
    std::string coded = *Files::Read(SourceFile("tests/engine/fixtures/progressive.jpg"));
    const size_t size = coded.find("\xFF\xC2") + 5, firstBlock = coded.find("\xFF\xDA") + 10;
    coded.replace(size, 4, "\x70\0\x70\0", 4);  // 28672 x 28672
    // 1,700,000 bytes * 8 bits * 128 bytes are 1,740,800,000 bytes. The small size asked for below
    // must not lead past the refusal.
    coded.insert(firstBlock, 1'700'000, '\0');
    EXPECT_FALSE(Pictures::DecodeReduced(coded, 100));
}

uLong Sum(const std::string& bytes) {
    return crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), uInt(bytes.size()));
}
std::string Packed(const std::string& bytes) {
    // compressBound gives the largest size the result can have, so compress can't run out of room.
    // It takes the room in size and leaves the true length there, to which the string is then cut.
    std::string packed(compressBound(bytes.size()), '\0');
    uLongf size = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
             bytes.size());
    return packed.substr(0, size);
}
// Highest byte first, as PNG wants it: 45,455 is 0xB18F and becomes 0, 0, 0xB1, 0x8F.
std::string Number(uLong n) { return {char(n >> 24), char(n >> 16), char(n >> 8), char(n)}; }
std::string PngPart(const std::string& kind, const std::string& data) {
    // The length counts the data alone, while the checksum covers the kind as well.
    return Number(data.size()) + kind + data + Number(Sum(kind + data));
}

// Four megabytes of the file are four gigabytes of text.
TEST(Pictures, UnpacksNoTexts) {
    // The keyword ends with a zero, and a second zero names the packing method: 7 + 2 = 9
    // characters, counted out because a plain literal would end at the first zero.
    const auto part = PngPart("zTXt", std::string("Comment\0\0", 9) + Packed(std::string(7'900'000, 'a')));
    std::string coded = Pictures::EncodePng(corners), parts;
    for (int i = 0; i < 500; i++) parts += part;
    // Four bytes before the kind stands the chunk's length, so the texts go in between two whole
    // chunks.
    coded.insert(coded.find("IDAT") - 4, parts);
    const auto begun = std::clock();
    auto back = Pictures::Decode(coded);
    // clock counts processor time, so waiting for other programs doesn't fail the test. Unpacking
    // 500 * 7.9 million characters would.
    EXPECT_LT(std::clock() - begun, 2 * CLOCKS_PER_SEC);
    ASSERT_TRUE(back);
    EXPECT_EQ(back->rgba, corners.rgba);
}

TEST(Pictures, SixteenBitsAreAsBrightAsTheFileSays) {
    const std::string signature = "\x89PNG\r\n\x1a\n";
    const struct {
        std::string light;
        int grey;
    } files[] = {{"", 128},
                 {PngPart("sRGB", std::string(1, '\0')), 128},
                 {PngPart("gAMA", Number(45'455)), 128},
                 {PngPart("gAMA", Number(100'000)), 186}};  // linear
    const struct {
        char kind;
        std::string pixel;
        int alpha;
    } forms[] = {{0, "\x80\x80", 255},
                 {2, "\x80\x80\x80\x80\x80\x80", 255},
                 {4, "\x80\x80\x40\x40", 64},
                 {6, "\x80\x80\x80\x80\x80\x80\x40\x40", 64}};
    for (auto& [light, grey] : files)
        for (auto& [kind, pixel, alpha] : forms) {
            // Thirteen bytes: width 1, height 1, sixteen bits a channel, the colour type, and
            // zeros for packing, filter and interlacing.
            const auto header = Number(1) + Number(1) + '\x10' + kind + std::string(3, '\0');
            const auto back = Pictures::Decode(signature + PngPart("IHDR", header) + light +
                                               PngPart("IDAT", Packed('\0' + pixel)) + PngPart("IEND", ""));
            ASSERT_TRUE(back);
            EXPECT_EQ(At(*back, 0, 0), (std::array{grey, grey, grey, alpha})) << int(kind);
        }
}

// What comes before the header looks like one, of a lower picture.
TEST(Pictures, AFalseHeaderIsNotBelieved) {
    const std::string coded = Pictures::EncodePng(corners);
    // A header chunk is 4 length + 4 kind + 13 data + 4 checksum = 25 bytes. The height fills
    // bytes 12 to 15, so changing byte 15 turns 30 into 1.
    constexpr size_t signature = 8, header = 25, kind = 4, height = 15;  // bytes; where the header has them
    std::string before = coded.substr(signature, header);
    before.replace(kind, 4, "teSt");
    before[height] = 1;
    const auto forged = std::string(coded).insert(signature, before);
    EXPECT_FALSE(Pictures::LooksWhole(forged));
    EXPECT_FALSE(Pictures::Decode(forged));
}

TEST(Pictures, ScalingKeepsColoursClean) {
    // A red disc's edge: transparent white beside opaque red must not turn pink.
    const Pixels edge = Make(64, 64, [](int x, int) {
        // 64 columns go into 10, so each new one covers 6.4. Column 5 spans 32 to 38.4 and mixes
        // both sides of the edge at 33.
        return x < 33 ? std::array{255, 0, 0, 255} : std::array{255, 255, 255, 0};
    });
    const Pixels small = Pictures::Scale(edge, 10, 10);
    for (int x = 0; x < 10; x++) {
        auto [red, green, blue, alpha] = At(small, x, 5);
        EXPECT_EQ(alpha > 0 ? green + blue : 0, 0) << x;
    }
    EXPECT_EQ(At(small, 0, 0)[3], 255);
    EXPECT_EQ(At(small, 9, 0)[3], 0);
    const Pixels square = Pictures::CutSquare(corners, 10);
    EXPECT_EQ(At(square, 0, 0), (std::array{255, 0, 0, 255}));
    EXPECT_EQ(At(square, 9, 9), (std::array{0, 0, 255, 255}));
}

}  // namespace
