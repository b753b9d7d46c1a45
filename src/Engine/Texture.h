// Texture: pixels on the graphics card. Sprite: a part of a texture, with borders that do not stretch.
// Both are shared; what is shown keeps its texture alive. Main thread only, unless stated.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Types.h"

namespace Engine {

// Plain pixels, RGBA with straight alpha, row 0 at the bottom. Free to use on workers.
struct Pixels {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba;
    bool Empty() const { return rgba.empty(); }
};

namespace Pictures {  // coded pictures; any thread
struct Size {
    int width = 0, height = 0;
};
std::optional<Size> SizeOf(std::string_view coded);    // read from the header alone
std::optional<Pixels> Decode(std::string_view coded);  // JPEG and PNG up to 4096 a side; no EXIF turn
// A photo of up to 40 megapixels to be shown at most `side` pixels long: quicker, and at most twice as long. A
// large JPEG is read at a half to an eighth, so that it may be larger still.
std::optional<Pixels> DecodeReduced(std::string_view coded, int side);
bool LooksWhole(std::string_view coded);  // by its header and its end; quick
std::string EncodeJpeg(const Pixels& pixels, int quality);
std::string EncodePng(const Pixels& pixels);
Pixels Scale(const Pixels& pixels, int width, int height);  // bilinear
Pixels CutSquare(const Pixels& pixels, int side);           // the largest centred square, scaled
void LayOn(Pixels& pixels, int grey);  // for a JPEG: in one, all that is transparent would show
}  // namespace Pictures

class Texture {
  public:
    struct Options {
        bool mipmaps = false;
        bool repeat = false;      // else clamped at the edges
        bool point = false;       // sharp pixels
        float bias = 0;           // of the mipmap level; negative = sharper
        bool keepPixels = false;  // for Read
    };
    static std::shared_ptr<Texture> Create(Pixels pixels, Options options);
    static std::shared_ptr<Texture> Create(Pixels pixels) { return Create(std::move(pixels), Options{}); }
    // Painted on a worker while the main thread goes on. Another size than promised shows nothing.
    static std::shared_ptr<Texture> Create(int width, int height, std::function<Pixels()> paint,
                                           Options options);
    // A coded picture, read on a worker. Null when it is none, or cut short.
    static std::shared_ptr<Texture> Decode(std::string coded, Options options);
    ~Texture();

    int Width() const { return width_; }
    int Height() const { return height_; }
    const Options& Settings() const { return options_; }
    void Update(Pixels pixels);  // the same size
    Pixels Read() const;         // empty unless keepPixels
    void Destroy();              // whoever still shows it shows nothing; Alive turns false
    bool Alive() const { return alive_; }

  private:
    friend struct TextureAccess;  // the renderer's own view
    Texture() = default;
    void GiveBack();  // what the graphics card holds
    int width_ = 0, height_ = 0;
    Options options_;
    bool alive_ = true;
    std::unique_ptr<struct TextureStore> store_;
};

struct Sprite {
    std::shared_ptr<Texture> texture;
    Box box;       // pixels of the texture, origin at the bottom left
    Edges border;  // in pixels
    Vec2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;
    bool Alive() const { return texture && texture->Alive(); }

    static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture,
                                          Edges border = {});  // the whole texture
    static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture, Box box, Edges border = {});
};
using SpritePtr = std::shared_ptr<Sprite>;
using TexturePtr = std::shared_ptr<Texture>;

}  // namespace Engine
