/*
 * Hands out rectangles in shared square textures and carries their pixels to the graphics card
 * later. Reserve asks the existing pages in order and adds a page while the caller's limit allows
 * it; a Place names the page and the corner, and Release finds the span again by them. Write only
 * queues pixels, so neither call needs a graphics card. Upload works through the queue in order,
 * creating a page's texture at the first write to it, and then empties the queue. The pages and
 * the queue are shared state without a lock.
 */
#include "Engine/Drawing/Atlas.h"

#include <GLES3/gl3.h>

#include <algorithm>

namespace Engine::Atlas {
namespace {

// A page is cut into shelves of a few fixed heights; each shelf into taken and free spans.
struct Span {
    int x, width;
    bool taken;
};
struct Shelf {
    int y, height;
    std::vector<Span> spans;
};

// Rounds up to a step that grows with the height, so that similar heights share shelves: 30
// becomes 32, 33 becomes 40, 100 becomes 112.
int ShelfHeight(int height) {
    int step = height <= 32 ? 4 : height <= 64 ? 8 : height <= 128 ? 16 : 32;
    return (height + step - 1) / step * step;
}

class Page {
  public:
    std::optional<Place> Reserve(int number, int width, int height) {
        int shelfHeight = ShelfHeight(height);
        // Only a shelf of exactly the rounded height will do; a higher one is passed over even if
        // it has room.
        for (Shelf& shelf : shelves_)
            if (shelf.height == shelfHeight)
                if (auto x = TakeSpan(shelf, width)) return Place{number, *x, shelf.y, width, height};
        if (top_ + shelfHeight > PageSize) return {};
        shelves_.push_back({top_, shelfHeight, {{0, PageSize, false}}});
        top_ += shelfHeight;
        // The new shelf is one free span as wide as the page, and wider requests were refused
        // before, so TakeSpan finds room here.
        return Place{number, *TakeSpan(shelves_.back(), width), shelves_.back().y, width, height};
    }

    void Release(const Place& place) {
        for (Shelf& shelf : shelves_)
            if (shelf.y == place.y) FreeSpan(shelf, place.x);
        // Only empty shelves at the end give their height back. An empty one with a used one above
        // it keeps its height and waits for pictures of that height.
        while (!shelves_.empty() && shelves_.back().spans.size() == 1 && !shelves_.back().spans[0].taken) {
            top_ = shelves_.back().y;
            shelves_.pop_back();
        }
    }

    uint32_t texture = 0;

  private:
    // Takes the first free span that is wide enough and leaves the rest free behind it: 100 out of
    // {0, 2048} gives a taken {0, 100} and a free {100, 1948}.
    static std::optional<int> TakeSpan(Shelf& shelf, int width) {
        for (size_t i = 0; i < shelf.spans.size(); i++) {
            Span span = shelf.spans[i];
            if (span.taken || span.width < width) continue;
            shelf.spans[i] = {span.x, width, true};
            if (span.width > width)
                shelf.spans.insert(shelf.spans.begin() + std::ptrdiff_t(i) + 1,
                                   {span.x + width, span.width - width, false});
            return span.x;
        }
        return {};
    }

    // Joins the freed span with free neighbours, so two free spans never lie side by side and an
    // empty shelf is a single span again, which Release checks for.
    static void FreeSpan(Shelf& shelf, int x) {
        auto& spans = shelf.spans;
        auto span = std::find_if(spans.begin(), spans.end(), [&](const Span& s) { return s.x == x; });
        if (span == spans.end()) return;
        span->taken = false;
        if (span + 1 != spans.end() && !span[1].taken) {
            span->width += span[1].width;
            spans.erase(span + 1);
        }
        // The right neighbour is merged first: erasing it leaves `span` valid for this step.
        if (span != spans.begin() && !span[-1].taken) {
            span[-1].width += span->width;
            spans.erase(span);
        }
    }

    std::vector<Shelf> shelves_;
    int top_ = 0;
};

// Pixels on their way to a page: `rgba` if they are ready, otherwise `coming`.
struct Writing {
    int page, x, y, width, height;
    std::vector<uint8_t> rgba;
    Ahead<std::vector<uint8_t>> coming;
};

// Never destroyed: pictures with static life give their places back at the very end.
std::vector<Page>& Pages() {
    static auto* pages = new std::vector<Page>;
    return *pages;
}
std::vector<Writing>& Waiting() {
    static auto* waiting = new std::vector<Writing>;
    return *waiting;
}

void AddPage() {
    constexpr int side = 4;
    int number = int(Pages().size());
    Pages().emplace_back();
    // Taken first and not given back, so it stays at (0, 0). WhiteAt points at texel 2, the middle
    // of these 4 × 4 white ones, where linear filtering meets nothing but white.
    Pages().back().Reserve(number, side, side);  // the first place lies in the corner
    Write(number, 0, 0, side, side, std::vector<uint8_t>(side * side * 4, 255));
}

void MakeTexture(Page& page) {
    glGenTextures(1, &page.texture);
    glBindTexture(GL_TEXTURE_2D, page.texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, PageSize, PageSize);
    for (auto setting : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, setting, GL_LINEAR);
    for (auto setting : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, setting, GL_CLAMP_TO_EDGE);
}

}  // namespace

std::optional<Place> Reserve(int width, int height, int pages) {
    if (width > PageSize || height > PageSize) return {};
    for (size_t i = 0; i < std::min(Pages().size(), size_t(pages)); i++)
        if (auto place = Pages()[i].Reserve(int(i), width, height)) return place;
    // A caller with a low limit gets none here, though one with a higher limit may still open
    // another page.
    if (Pages().size() >= size_t(pages)) return {};
    AddPage();
    return Pages().back().Reserve(int(Pages().size()) - 1, width, height);
}

void Release(const Place& place) {
    // A default Place has page -1 and holds nothing.
    if (place.page >= 0) Pages()[size_t(place.page)].Release(place);
}

void Write(int page, int x, int y, int width, int height, std::vector<uint8_t> rgba) {
    Waiting().push_back({page, x, y, width, height, std::move(rgba), {}});
}
void Write(const Place& place, Ahead<std::vector<uint8_t>> rgba) {
    Waiting().push_back({place.page, place.x, place.y, place.width, place.height, {}, std::move(rgba)});
}

void Upload() {
    for (Writing& w : Waiting()) {
        Page& page = Pages()[size_t(w.page)];
        if (!page.texture) MakeTexture(page);
        const std::vector<uint8_t>& rgba = w.coming ? w.coming.Get() : w.rgba;
        // The card would read width × height × 4 bytes whatever the vector holds, so a picture of
        // another size, an empty one included, is left out.
        if (rgba.size() != size_t(w.width) * size_t(w.height) * 4) continue;
        glBindTexture(GL_TEXTURE_2D, page.texture);
        glTexSubImage2D(GL_TEXTURE_2D, 0, w.x, w.y, w.width, w.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        rgba.data());
    }
    Waiting().clear();
}

// 0 until an Upload has made the texture. AddPage queues the white texels, so the next Upload
// makes it even if no picture was written.
uint32_t TextureOf(int page) { return Pages()[size_t(page)].texture; }

}  // namespace Engine::Atlas
