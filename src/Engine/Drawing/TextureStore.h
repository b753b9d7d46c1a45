// TextureStore: where a texture's pixels lie for the graphics card. Engine-internal.
//
// Small clamped pictures share the pages of the Atlas, as copies made for the size at which they are seen:
// that is sharper than any filter, and what is seen small takes little room. Others have textures of their
// own.
#pragma once
#include <functional>
#include <utility>

#include "Engine/Ahead.h"
#include "Engine/Drawing/Atlas.h"
#include "Engine/Texture.h"

namespace Engine {

struct TextureStore {
    ~TextureStore();
    Ahead<Pixels> pixels;  // perhaps still being painted; gone when a texture of its own has them
    bool waiting = true;   // for a texture of its own
    uint32_t id = 0;       // the graphics card's number of that
    int age = 0;           // grows with every new picture

    struct Copy {
        int step;  // made smaller so many times
        int width, height;
        Atlas::Place place;
    };
    std::vector<Copy> copies;

    // What the pixels are like, looked at in Cells × Cells parts. A part is clear, or white without any
    // transparency, only when its neighbourhood of one pixel is so too.
    static constexpr int Cells = 32;
    struct Facts {
        uint32_t clear[Cells] = {}, white[Cells] = {};  // a bit for each part
        bool opaque = false;                            // everywhere
    };
    Facts facts;
    bool looked = false;

    // All that a texture of its own sends to the graphics card: itself and its smaller levels.
    struct Parcel {
        Facts facts;
        std::vector<std::vector<uint8_t>> levels;
    };
    Ahead<Parcel> parcel;  // painted and packed on a worker

    // What parcels take that are being made or wait to be shown.
    class Room {
      public:
        Room() = default;
        explicit Room(int64_t bytes) : bytes_(bytes) { taken += bytes; }
        Room(Room&& from) noexcept : bytes_(std::exchange(from.bytes_, 0)) {}
        Room& operator=(Room from) noexcept {
            std::swap(bytes_, from.bytes_);
            return *this;
        }
        ~Room() { taken -= bytes_; }
        explicit operator bool() const { return bytes_ > 0; }
        static inline int64_t taken = 0;

      private:
        int64_t bytes_ = 0;
    } room;
    bool late = false;  // made only since it came near the screen

    std::function<Parcel()> again;  // paints it anew; none when nobody can
    bool drawn = false;             // by the card itself: it never has pixels here
    std::function<void()> draw;     // does so, before the next picture of the screen that shows it
    int64_t bytes = 0;              // of its texture on the card
    int64_t seen = 0;               // number of the last picture of the screen that showed it
};

struct TextureAccess {
    static TextureStore& Store(Texture& texture) { return *texture.store_; }
};

namespace Textures {

// Where a copy lies that suits so many pixels of the picture to one of the screen.
struct InAtlas {
    int page = -1;  // none: the texture is for Bind
    Box uv;         // 0..1 of the page
};
InAtlas Find(Texture& texture, float pixelsToOne, bool atRest);
void CopyAnew(Texture& texture);  // the picture changed

// While the main thread goes on. A long list has many pictures that nobody may ever see: when enough are
// being made, the others wait until they come near the screen.
void PaintAhead(Texture& texture, std::function<Pixels()> paint);
void ComesNear(Texture& texture);
void WillBeShown(Texture& texture);  // some frames from now: painted meanwhile, if there is room
void DrawWaiting(Texture& texture);  // what the card draws into it; before any Bind of the picture
void Bind(Texture& texture);         // one of its own; uploads what waits
void PictureDone();                  // all that the screen shows was bound: others may leave the card

enum class Look { Mixed, Clear, White };
Look LookOf(Texture& texture, Box uv);  // of a part, 0..1 of the texture
bool IsOpaque(Texture& texture);

}  // namespace Textures
}  // namespace Engine
