/*
 * Brings painted pictures to the graphics card by one of two ways. Small ones that neither repeat
 * nor want point filtering get copies in the shared atlas, which Find picks or orders in the size
 * needed. The others, and small ones without a place there, get a texture of their own in Bind,
 * filled from a parcel of finished levels. PictureDone closes each picture of the screen and takes
 * long unseen textures off the card; ComesNear starts the work of painting them again. Along the
 * way facts about clear and white parts are gathered, from which IsOpaque and LookOf answer.
 */
#include "Engine/Drawing/TextureStore.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Drawing/Gpu.h"
#include "Engine/Drawing/Shrink.h"

namespace Engine::Textures {
namespace {

constexpr int LargestShared = 256;              // pixels a side
constexpr int64_t MostAhead = 48 << 20;         // bytes of pictures that nobody has seen yet
constexpr int64_t MostOnCard = 160 << 20;       // bytes of those that can be painted again
constexpr uint32_t AnisotropySetting = 0x84FE;  // of a common extension
constexpr int Margin = 1;                       // repeats the edge, so that neighbours never shine through
constexpr float Step = 1.1892071f;              // four steps halve a side

// Textures that can be painted again. Never destroyed: pictures with static life take themselves off it.
std::vector<TextureStore*>& OnCard() {
    static auto* stores = new std::vector<TextureStore*>;
    return *stores;
}
int64_t pictureNumber = 1;  // of the screen

// Colours multiplied by alpha: transparent neighbours then add nothing to a soft edge.
std::vector<uint8_t> Multiplied(std::vector<uint8_t> rgba) {
    // Adding 127 before the division rounds to nearest: 200 at alpha 128 gives 25727 / 255 = 100.
    for (size_t i = 0; i < rgba.size(); i += 4) {
        const int a = rgba[i + 3];
        if (a == 255) continue;
        for (size_t c = i; c < i + 3; c++) rgba[c] = static_cast<uint8_t>((rgba[c] * a + 127) / 255);
    }
    return rgba;
}

// Clamping the source position repeats the outermost pixels, corners included. A picture of 10 by
// 6 becomes 12 by 8.
std::vector<uint8_t> WithMargin(const std::vector<uint8_t>& rgba, int width, int height) {
    std::vector<uint8_t> wide;
    wide.reserve(size_t(width + 2 * Margin) * size_t(height + 2 * Margin) * 4);
    for (int y = -Margin; y < height + Margin; y++)
        for (int x = -Margin; x < width + Margin; x++) {
            const int fromX = std::clamp(x, 0, width - 1), fromY = std::clamp(y, 0, height - 1);
            const uint8_t* p = &rgba[(size_t(fromY) * size_t(width) + size_t(fromX)) * 4];
            wide.insert(wide.end(), p, p + 4);
        }
    return wide;
}

// On a worker, as soon as the picture is painted: it is needed only when everything is drawn.
void WriteCopy(const TextureStore& store, const TextureStore::Copy& copy) {
    // The job holds the pixels' handle and plain numbers, not the references: the copy lies in a
    // vector that may move when another is added.
    auto make = [from = store.pixels, step = copy.step, width = copy.width, height = copy.height] {
        const Pixels& pixels = from.Get();
        auto rgba = Multiplied(pixels.rgba);
        if (step > 0) rgba = Shrink(rgba, pixels.width, pixels.height, width, height);
        return WithMargin(rgba, width, height);
    };
    Atlas::Write(copy.place, Ahead<std::vector<uint8_t>>(std::move(make)));
}

// Repeating needs the edges of a whole texture, which a place within a page doesn't have. A
// picture without size isn't shared either.
bool Shared(const Texture& texture) {
    const Texture::Options& options = texture.Settings();
    const int longer = std::max(texture.Width(), texture.Height());
    return !options.repeat && !options.point && longer > 0 && longer <= LargestShared;
}

// Gives the copy of exactly this step, made now if need be, or null when the atlas has no place
// for it. The pointer holds only until the next copy is added to the store.
const TextureStore::Copy* CopyFor(Texture& texture, TextureStore& store, int step) {
    for (const TextureStore::Copy& copy : store.copies)
        if (copy.step == step) return &copy;
    const float k = std::pow(Step, -float(step));
    // Step 4 halves: 100 becomes 50. Rounding up would make 51 of a result that lies a hair above
    // 50, so 0.01 is taken off first.
    const auto side = [&](int old) { return std::max(1, int(std::ceil(float(old) * k - 0.01f))); };
    TextureStore::Copy copy{step, side(texture.Width()), side(texture.Height()), {}};
    auto place = Atlas::Reserve(copy.width + 2 * Margin, copy.height + 2 * Margin);
    if (!place) return nullptr;
    copy.place = *place;
    store.copies.push_back(copy);
    WriteCopy(store, copy);
    return &store.copies.back();
}

// What grows or shrinks takes a copy that is there, up to twice as large as needed, so that an animation does
// not fill the atlas.
const TextureStore::Copy* AnyCopyFor(Texture& texture, TextureStore& store, int step) {
    // For step 6 the copies of steps 3 to 6 will do, the smallest of them first. If there is none,
    // one of step 4 is made: rounding down to a multiple of four keeps it large enough, and it
    // then serves steps 4 to 7.
    constexpr int half = 4;
    const TextureStore::Copy* best = nullptr;
    for (const TextureStore::Copy& copy : store.copies)
        if (copy.step <= step && copy.step > step - half && (!best || copy.step > best->step)) best = &copy;
    return best ? best : CopyFor(texture, store, step / half * half);
}

// --- What a picture is like ---

bool IsOpaque(const Pixels& pixels) {
    uint8_t all = 255;
    for (size_t i = 3; i < pixels.rgba.size(); i += 4) all &= pixels.rgba[i];
    return all == 255;
}

// The part (cx, cy) of the picture with one pixel around it.
Look LookAtCell(const Pixels& pixels, int cx, int cy) {
    // The ring is there because smooth filtering also reads the neighbours of a pixel. The end is
    // exclusive and its division rounds down, hence 2 there: one for the cut-off pixel, one for
    // the ring.
    const auto from = [](int cell, int size) { return std::max(0, cell * size / TextureStore::Cells - 1); };
    const auto to = [](int cell, int size) {
        return std::min(size, (cell + 1) * size / TextureStore::Cells + 2);
    };
    const int x0 = from(cx, pixels.width), x1 = to(cx, pixels.width);
    uint8_t some = 0, all = 255, color = 255;
    for (int y = from(cy, pixels.height); y < to(cy, pixels.height); y++) {
        const uint8_t* p = &pixels.rgba[(size_t(y) * size_t(pixels.width) + size_t(x0)) * 4];
        for (int x = x0; x < x1; x++, p += 4) {
            some |= p[3];
            all &= p[3];
            color &= p[0] & p[1] & p[2];
        }
        // Once something shows, a single pixel that is not solid white settles it. Clear rows
        // followed by white ones are mixed too, since their alpha of 0 stays in all.
        if (some && (all & color) != 255) return Look::Mixed;
    }
    return some ? Look::White : Look::Clear;
}

// Each row of cells is one number for clear and one for white, with bit cx for column cx. LookOf
// tests a whole stretch of columns at once with them.
TextureStore::Facts FactsOf(const Pixels& pixels) {
    TextureStore::Facts facts;
    facts.opaque = IsOpaque(pixels);
    for (int cy = 0; cy < TextureStore::Cells; cy++)
        for (int cx = 0; cx < TextureStore::Cells; cx++) {
            const Look look = LookAtCell(pixels, cx, cy);
            if (look == Look::Clear) facts.clear[cy] |= 1u << cx;
            if (look == Look::White) facts.white[cy] |= 1u << cx;
        }
    return facts;
}

// Finds the facts once and keeps them, even after the pixels or the parcel are gone. An early
// return leaves looked unset, so that a later call tries again.
void LookAt(TextureStore& store) {
    if (store.looked || (!store.parcel && (!store.pixels || store.pixels.Get().Empty()))) return;
    if (store.late && store.parcel && !store.parcel.Ready()) return;  // then it counts as mixed
    store.looked = true;
    store.facts = store.parcel ? store.parcel.Get().facts : FactsOf(store.pixels.Get());
}

}  // namespace

// Gives the page and the picture's rectangle in it, without the margin, as fractions of the page.
// The result is empty when the picture has a texture of its own, is drawn, isn't fit for sharing
// or finds no place; Bind is the way for those.
InAtlas Find(Texture& texture, float pixelsToOne, bool atRest) {
    TextureStore& store = TextureAccess::Store(texture);
    if (!Shared(texture) || store.id || store.drawn) return {};
    // At 3 picture pixels to one the logarithm gives 6.34, so step 6. The 0.05 keeps a value just
    // short of a whole step from falling to the one before.
    const int step = pixelsToOne > 1 ? int(std::log(pixelsToOne) / std::log(Step) + 0.05f) : 0;
    const TextureStore::Copy* copy =
        atRest ? CopyFor(texture, store, step) : AnyCopyFor(texture, store, step);
    if (!copy) return {};
    constexpr float k = 1.0f / Atlas::PageSize;
    const Atlas::Place& place = copy->place;
    return {place.page,
            {float(place.x + Margin) * k, float(place.y + Margin) * k, float(copy->width) * k,
             float(copy->height) * k}};
}

// Writes the copies over at the places they already have, so rectangles from Find stay valid. It
// takes the pixels that the store holds at the call, so the new ones must be in it before.
void CopyAnew(Texture& texture) {
    TextureStore& store = TextureAccess::Store(texture);
    store.again = nullptr;  // it would paint the old one
    // LeaveCard builds the next parcel from again, so a store without it must not stay in the
    // list.
    std::erase(OnCard(), &store);
    for (const TextureStore::Copy& copy : store.copies) WriteCopy(store, copy);
}

bool IsOpaque(Texture& texture) {
    TextureStore& store = TextureAccess::Store(texture);
    LookAt(store);
    return store.facts.opaque;
}

namespace {

// Down to a single pixel: 300 by 100 has 9 levels, with longer sides of 300, 150, 75, 37, 18, 9,
// 4, 2 and 1.
int LevelsOf(const Texture& texture) {
    return texture.Settings().mipmaps ? 1 + int(std::log2(std::max(texture.Width(), texture.Height()))) : 1;
}

// The smaller levels are made here: quicker than by a driver's first try, and the same everywhere. Who no
// longer needs the pixels moves them in: a copy of a large picture takes as long as to read it.
TextureStore::Parcel Pack(Pixels pixels, int levels) {
    if (pixels.Empty()) return {};
    // The facts come first, as the next line moves the pixels away. They also tell whether there
    // is any alpha to multiply by.
    TextureStore::Parcel parcel{FactsOf(pixels), {}};
    parcel.levels.push_back(parcel.facts.opaque ? std::move(pixels.rgba)
                                                : Multiplied(std::move(pixels.rgba)));
    for (int width = pixels.width, height = pixels.height; int(parcel.levels.size()) < levels;
         width = std::max(1, width / 2), height = std::max(1, height / 2))
        parcel.levels.push_back(Halve(parcel.levels.back(), width, height));
    return parcel;
}

// Fills the texture that is bound at the moment. The sides are halved just as in Pack, so each
// level's size fits its data; an empty parcel sends nothing.
void Send(const Texture& texture, const TextureStore::Parcel& parcel) {
    int width = texture.Width(), height = texture.Height();
    for (size_t level = 0; level < parcel.levels.size(); level++) {
        glTexSubImage2D(GL_TEXTURE_2D, int(level), 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE,
                        parcel.levels[level].data());
        width = std::max(1, width / 2), height = std::max(1, height / 2);
    }
}

// Puts the store back to where Bind creates and fills a texture anew. Being late, its parcel is
// not waited for by LookAt, and the facts found earlier remain. The caller takes it off the list.
void LeaveCard(TextureStore& store) {
    glDeleteTextures(1, &store.id);
    store.id = 0;
    store.waiting = store.late = true;
    store.parcel = Ahead<TextureStore::Parcel>::Later(store.again);
}

}  // namespace

// Shared pictures and those that keep their pixels hold plain pixels, from which copies can be
// made later. For the rest the job paints and packs in one go, and again keeps the recipe for
// another time. The number of levels is read now, so the job need not touch the texture.
void PaintAhead(Texture& texture, std::function<Pixels()> paint) {
    TextureStore& store = TextureAccess::Store(texture);
    if (Shared(texture) || texture.Settings().keepPixels) {
        store.pixels = Ahead<Pixels>(std::move(paint));
        return;
    }
    store.pixels = {};
    store.again = [paint = std::move(paint), levels = LevelsOf(texture)] { return Pack(paint(), levels); };
    store.parcel = Ahead<TextureStore::Parcel>::Later(store.again);
    store.late = TextureStore::Room::taken >= MostAhead;
    if (!store.late) ComesNear(texture);
}

// Keeps to the limit for work done ahead; ComesNear itself starts the work however much is taken.
void WillBeShown(Texture& texture) {
    if (TextureStore::Room::taken < MostAhead) ComesNear(texture);
}

// Does nothing without a parcel or when room is already held, so repeated calls start the work
// once. The room counts the largest level only: 1920 by 1080 takes 8294400 bytes. Bind gives it
// back after sending.
void ComesNear(Texture& texture) {
    TextureStore& store = TextureAccess::Store(texture);
    if (!store.parcel || store.room) return;
    store.room = TextureStore::Room(std::max<int64_t>(1, int64_t{texture.Width()} * texture.Height() * 4));
    store.parcel.Start();
}

void DrawWaiting(Texture& texture) {
    if (!texture.Alive()) return;
    // The function is taken out before it runs, so it runs once, and a new one set meanwhile is
    // not lost.
    if (auto draw = std::exchange(TextureAccess::Store(texture).draw, nullptr)) draw();
}

void Bind(Texture& texture) {
    TextureStore& store = TextureAccess::Store(texture);
    if (store.drawn) return glBindTexture(GL_TEXTURE_2D, store.id);
    const Texture::Options& options = texture.Settings();
    if (!store.id) {
        glGenTextures(1, &store.id);
        glBindTexture(GL_TEXTURE_2D, store.id);
        glTexStorage2D(GL_TEXTURE_2D, LevelsOf(texture), GL_RGBA8, texture.Width(), texture.Height());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, options.point ? GL_NEAREST : GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                        options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR
                        : options.point ? GL_NEAREST
                                        : GL_LINEAR);
        for (auto setting : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, setting, options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
        if (options.mipmaps && Gpu::HasAnisotropy()) glTexParameterf(GL_TEXTURE_2D, AnisotropySetting, 2);
        // Four bytes a pixel, and a third more for the smaller levels: 1024 by 1024 counts 5592405
        // bytes with them and 4194304 without.
        store.bytes = int64_t{texture.Width()} * texture.Height() * (options.mipmaps ? 16 : 12) / 3;
        if (store.again) OnCard().push_back(&store);
    }
    // Marks the texture as used in this picture, which keeps PictureDone from taking it away.
    store.seen = pictureNumber;
    glBindTexture(GL_TEXTURE_2D, store.id);
    if (!store.waiting || !(store.parcel || store.pixels)) return;
    if (!store.parcel)
        store.parcel = Ahead<TextureStore::Parcel>::Of(Pack(store.pixels.Get(), LevelsOf(texture)));
    Send(texture, store.parcel.Get());
    // The facts must be read before the parcel goes: for many pictures it is their only source.
    LookAt(store);
    store.parcel = {};
    store.room = {};
    store.waiting = false;
    if (!options.keepPixels && !Shared(texture)) store.pixels = {};
}

// Those that have not been seen for the longest time give their memory back. They are painted again when they
// come near the screen.
void PictureDone() {
    auto& all = OnCard();
    int64_t bytes = 0;
    for (const TextureStore* store : all) bytes += store->bytes;
    if (bytes > MostOnCard)
        std::sort(all.begin(), all.end(), [](auto* a, auto* b) { return a->seen < b->seen; });
    size_t left = 0;
    // After sorting, the longest unseen come first. What was bound for this picture stays, even
    // above the limit. The index can't run past the end: with all of them gone, bytes would be 0.
    // With 40, 50 and 100 MiB in that order, dropping the first leaves 150 and ends the loop.
    for (; bytes > MostOnCard && all[left]->seen < pictureNumber; left++) {
        bytes -= all[left]->bytes;
        LeaveCard(*all[left]);
    }
    all.erase(all.begin(), all.begin() + std::ptrdiff_t(left));
    pictureNumber++;
}

// Clear or white only if every cell that the box touches is; without facts it is mixed. Places
// outside the picture count as its edge cells, and a mirrored box has its ends swapped.
Look LookOf(Texture& texture, Box uv) {
    TextureStore& store = TextureAccess::Store(texture);
    LookAt(store);
    auto cell = [](float at) {
        return std::clamp(int(at * TextureStore::Cells), 0, TextureStore::Cells - 1);
    };
    int x0 = cell(uv.x), x1 = cell(uv.Right()), y0 = cell(uv.y), y1 = cell(uv.Top());
    if (x0 > x1) std::swap(x0, x1);
    if (y0 > y1) std::swap(y0, y1);
    // Columns 3 to 5 give 7 << 3 = 56, the bits 3, 4 and 5. All 32 columns need their own case, as
    // shifting a 32-bit number by 32 is undefined.
    uint32_t wanted = (x1 - x0 == 31 ? ~0u : ((1u << (x1 - x0 + 1)) - 1) << x0);
    bool clear = true, white = true;
    for (int y = y0; y <= y1; y++) {
        clear = clear && (store.facts.clear[y] & wanted) == wanted;
        white = white && (store.facts.white[y] & wanted) == wanted;
    }
    return clear ? Look::Clear : white ? Look::White : Look::Mixed;
}

}  // namespace Engine::Textures

// PictureDone reads through each pointer in the list, so none may outlive its store.
Engine::TextureStore::~TextureStore() { std::erase(Textures::OnCard(), this); }
