// The walk: from the objects of a canvas to its items, in painter's order.
#include <cmath>

#include "Engine/Drawing/Plan.h"
#include "Engine/Drawing/TextureStore.h"
#include "Engine/Image.h"
#include "Engine/Object.h"

namespace Engine {

// Each side of the box becomes a vector, and its negative parts move the lower corner. A quarter
// turn of {0, 0, 4, 2} gives wy = 4 and hx = -2, so the result is {-2, 0, 2, 4}.
Box BoundsOf(const Affine& place, Box box) {
    const Vec2 corner = place({box.x, box.y});
    const float wx = place.xx * box.w, wy = place.yx * box.w, hx = place.xy * box.h, hy = place.yy * box.h;
    const float x = corner.x + std::min(wx, 0.0f) + std::min(hx, 0.0f);
    const float y = corner.y + std::min(wy, 0.0f) + std::min(hy, 0.0f);
    return {x, y, std::abs(wx) + std::abs(hx), std::abs(wy) + std::abs(hy)};
}

namespace {

// The edges are rounded, not the size, so that neighbours stay without gap or overlap: 0..10.4 and
// 10.4..20 become 0..10 and 10..20.
Box ToWholePixels(Box b) {
    const float x = std::round(b.x), y = std::round(b.y);
    return {x, y, std::round(b.Right()) - x, std::round(b.Top()) - y};
}
// Grows outwards, so that a pixel touched in part is kept: 10.4..12.1 becomes 10..13.
Box AroundPixels(Box b) {
    const float x = std::floor(b.x), y = std::floor(b.y);
    return {x, y, std::ceil(b.Right()) - x, std::ceil(b.Top()) - y};
}

// Of a long list only what can soon be seen is made. The part grows and shrinks in whole strips, so that
// scrolling leaves the batches alone until it has gone on for a while.
Box NearTo(Box clip, const Affine& place) {
    constexpr Box nowhere{1e9f, 1e9f, 0, 0};
    if (clip == Box{}) return nowhere;  // inside something that is too far away itself
    if (clip.w <= 0 || clip.h <= 0) return {};
    // Strips are measured along each axis and divided by the zoom, which makes no sense for
    // something turned or without area. There nothing is left out.
    if (clip == Everywhere || !Upright(place) || place.Determinant() == 0) return Everywhere;
    constexpr float strip = 400;
    const auto along = [](float from, float size, float origin, float zoom, float& start, float& length) {
        // A negative zoom swaps the two ends, hence the min and max below.
        const float a = (from - origin) / zoom, b = (from + size - origin) / zoom;
        // One strip more on either side. A clip of 0..1000 at zoom 1 and origin 0 gives
        // -400..1600, and scrolling to an origin of -200 still gives the same.
        start = (std::floor(std::min(a, b) / strip) - 1) * strip;
        length = (std::ceil(std::max(a, b) / strip) + 1) * strip - start;
    };
    Box near;
    along(clip.x, clip.w, place.x, place.xx, near.x, near.w);
    along(clip.y, clip.h, place.y, place.yy, near.y, near.h);
    return near;
}

// The components of an object that matter here.
struct Parts {
    std::vector<Graphic*> more;
    Graphic* graphic = nullptr;
    Canvas* canvas = nullptr;
    RectClip* clip = nullptr;
    Mask* mask = nullptr;
    float alpha = 1;
    bool faded = false;  // has a group

    explicit Parts(Object& object) {
        // Without this hook the defaults stay: nothing to draw or clip, alpha 1. Visit goes on to
        // the children all the same.
        if (!(object.Hooks() & Component::Visible)) return;
        for (auto& c : object.Components()) {
            const uint32_t hooks = c->Awake() ? c->Hooks() : 0;
            if (hooks & Component::Draws) {
                if (graphic)
                    more.push_back(c->As<Graphic>());
                else
                    graphic = c->As<Graphic>();
            }
            if (hooks & Component::Canvases) canvas = c->As<Canvas>();
            // Both kinds of clipping share one hook, so both casts are tried; an object may have
            // both.
            if (hooks & Component::Clips) {
                if (auto* found = c->As<RectClip>()) clip = found;
                if (auto* found = c->As<Mask>()) mask = found;
            }
            if (hooks & Component::Groups) {
                // Several groups multiply: 0.5 and 0.5 give 0.25. Even at alpha 1 a group makes
                // Visit open a Space of its own.
                alpha *= Clamp01(c->As<Group>()->Alpha());
                faded = true;
            }
        }
    }
};

class Walker {
  public:
    Walker(CanvasStore& store, const View& view, Counts& work) : store_(store), view_(view), work_(work) {}

    void Run(Object& top, const Space& inherited) {
        store_.spaces.clear();
        store_.items.clear();
        store_.nested.clear();
        store_.masks.clear();
        top_ = &top;
        Visit(top, {}, AddSpace(inherited, top));
    }

  private:
    // The reference points into a vector that AddSpace may move, so a Space must be copied before
    // another is added.
    Space& SpaceAt(uint16_t i) { return store_.spaces[i]; }

    uint16_t AddSpace(Space space, const Object& object) {
        // An item keeps its Space as a 16-bit number. Once 65535 exist, the last one, 65534,
        // serves for whatever follows.
        if (store_.spaces.size() == UINT16_MAX) return UINT16_MAX - 1;
        // The corners of unscaled things stand on whole pixels, so that letters and thin lines stay sharp.
        if (IsUnscaled(space.place, space.natural)) {
            const Box rect = object.rect.Local();
            const Vec2 corner = space.place({rect.x, rect.y});
            space.place.x += std::round(corner.x) - corner.x;
            space.place.y += std::round(corner.y) - corner.y;
        }
        // Comes after the shift to whole pixels, because it is reckoned from the final place.
        space.near = NearTo(space.clip, space.place);
        store_.spaces.push_back(std::move(space));
        return uint16_t(store_.spaces.size() - 1);
    }

    // `place` leads from the object's own space to that of the Space.
    void Visit(Object& object, Affine place, uint16_t space) {
        const Parts parts(object);
        // A canvas inside this one is noted, not walked. The top is excepted, or it would just
        // note itself.
        if (parts.canvas && &object != top_) return AddNested(parts, object, place, space);
        // AddNested has multiplied the group's alpha into the inherited Space already; doing it
        // again would turn 0.5 into 0.25.
        const bool fadedAlready = &object == top_ && object.Parent();  // by the canvas around
        if (parts.faded && !fadedAlready) {
            if (parts.alpha <= 0) return;
            Space faded = SpaceAt(space);
            faded.place = faded.place * place;
            faded.alpha *= parts.alpha;
            space = AddSpace(std::move(faded), object);
            // The new Space contains the place now; keeping it here would apply it twice.
            place = {};
        }
        // A mask's hidden picture still goes through See, which keeps its Culled flag up to date.
        if (parts.graphic) See(*parts.graphic, place, space, !parts.mask || parts.mask->ShowPicture());
        for (Graphic* graphic : parts.more) See(*graphic, place, space, true);
        if (!parts.clip && !parts.mask) {
            for (auto& child : object.Children())
                if (child->ActiveSelf()) Visit(*child, place * child->rect.ToParent(), space);
            return;
        }
        // Below a clip or mask each active child gets a Space of its own and starts with an empty
        // place, so when it moves, its Space changes and the places of its items do not.
        const Space inside = Cut(object, parts, place, space);
        for (auto& child : object.Children()) {
            if (!child->ActiveSelf()) continue;
            Space own = inside;
            own.place = own.place * (place * child->rect.ToParent());
            Visit(*child, {}, AddSpace(std::move(own), *child));
        }
    }

    void AddNested(const Parts& parts, Object& object, const Affine& place, uint16_t space) {
        if (parts.alpha <= 0) return;
        Space own = SpaceAt(space);
        own.place = own.place * place;
        own.alpha *= parts.alpha;
        auto& store = CanvasAccess::StoreOf(*parts.canvas);
        // The number of items so far tells where in painter's order the nested canvas belongs.
        store_.nested.push_back({store_.items.size(), AddSpace(std::move(own), object), store, &object});
    }

    void See(Graphic& graphic, const Affine& place, uint16_t space, bool shown) {
        const Space& s = SpaceAt(space);
        const Affine full = s.place * place;
        // Set before any return below, so that it is right even when no items are made. The clip
        // is compared on the screen, but `near` further down in the coordinates of the Space,
        // hence `full` here and `place` there.
        GraphicAccess::Culled(graphic) = !ShowsIn(BoundsOf(full, graphic.object().rect.Local()), s.clip);
        if (!view_.seen || !shown || full.Determinant() == 0) return;
        if (!Meet(BoundsOf(place, graphic.object().rect.Local()), s.near)) return;
        store_.items.push_back(MakeItem(graphic, place, space));
    }

    Item MakeItem(Graphic& graphic, const Affine& place, uint16_t space) {
        const Space& s = SpaceAt(space);
        const Affine full = s.place * place;
        return MakeItem(
            FilledMesh(graphic, std::sqrt(std::abs(full.Determinant())), s.natural, view_.lettersAge, work_),
            place, space);
    }

    Item MakeItem(Mesh& mesh, const Affine& place, uint16_t space) {
        if (mesh.texture) Textures::ComesNear(*mesh.texture);
        const Space& s = SpaceAt(space);
        const Affine full = s.place * place;
        const Box bounds = BoundsOf(full, mesh.bounds);
        const Box clip = s.mask ? Overlap(s.clip, s.maskBounds) : s.clip;
        Item item{&mesh, place, mesh.serial, space};
        // 0 means no mask; otherwise the layers alternate with the depth: 1 gives 2, 2 gives 1, 3
        // gives 2. A mask and the one directly around it thus differ.
        item.maskLayer = s.mask ? uint8_t(1 + s.mask->depth % 2) : 0;
        item.seen = mesh.visible && ShowsIn(bounds, Overlap(clip, view_.screen));
        item.cut = !Inside(bounds, clip);
        // True only if nothing beneath can show anywhere on the screen: a turn, a mask, an alpha
        // below 1 or a picture that is not opaque rules it out.
        item.covers = Inside(view_.screen, bounds) && Inside(view_.screen, clip) && !s.mask && s.alpha == 1 &&
                      Upright(full) && mesh.box && mesh.opaque &&
                      (!mesh.texture || Textures::IsOpaque(*mesh.texture));
        return item;
    }

    // The space of this object's children, before their own places.
    Space Cut(Object& object, const Parts& parts, const Affine& place, uint16_t space) {
        Space inside = SpaceAt(space);
        const Affine full = inside.place * place;
        const Box rect = object.rect.Local();
        const bool plainMask = parts.mask && parts.graphic && IsPlainBox(*parts.graphic);
        // An upright rectangle just narrows the clip. Anything else needs a mask shape, made
        // further down.
        if ((parts.clip || plainMask) && Upright(full))
            inside.clip = Overlap(inside.clip, ToWholePixels(BoundsOf(full, rect)));
        // The empty box is the sign by which NearTo later keeps everything inside from being made.
        if (!Meet(BoundsOf(place, rect), inside.near)) inside.clip = {};
        if (!view_.seen || full.Determinant() == 0 || inside.clip == Box{}) return inside;
        if (parts.clip && !Upright(full)) {
            auto& shape = ShapeFor(CanvasAccess::ShapeOf(*parts.clip));
            FillWithBox(shape->own, rect);
            AddMask(inside, shape, MakeItem(shape->own, place, space), full);
        }
        // If a turned clip has added its shape above, this one lies within it.
        if (parts.mask && parts.graphic && !(plainMask && Upright(full))) {
            auto& shape = ShapeFor(CanvasAccess::ShapeOf(*parts.mask));
            AddMask(inside, shape, MakeItem(*parts.graphic, place, space), full);
        }
        return inside;
    }

    // Hands out the component's own pointer, filled on first use, so that later walks reuse the
    // same shape.
    static std::shared_ptr<MaskShape>& ShapeFor(std::shared_ptr<MaskShape>& shape) {
        if (!shape) shape = std::make_shared<MaskShape>();
        return shape;
    }

    // The mask lies in those that `inside` has already.
    void AddMask(Space& inside, const std::shared_ptr<MaskShape>& shape, const Item& item,
                 const Affine& full) {
        // `under`, `depth` and the bounds are taken from the mask around, so inside.mask may
        // change only at the end. Outer masks are pushed before inner ones and have the lower
        // numbers.
        shape->canvas = &store_;
        shape->number = uint32_t(store_.masks.size());
        shape->under = inside.mask;
        shape->depth = inside.mask ? inside.mask->depth + 1 : 1;
        shape->bounds =
            Overlap(AroundPixels(BoundsOf(full, item.mesh->bounds)), Overlap(inside.clip, view_.screen));
        if (inside.mask) shape->bounds = Overlap(shape->bounds, inside.maskBounds);
        store_.masks.push_back({item, shape});
        inside.mask = shape;
        inside.maskBounds = shape->bounds;
    }

    static bool IsPlainBox(Graphic& graphic) {
        auto* image = graphic.As<Image>();
        // The comparison relies on the order of the values in Image::Mode.
        return image && !image->GetSprite() && !(graphic.object().Hooks() & Component::Effects) &&
               image->GetMode() <= Image::Mode::Tiled;
    }

    CanvasStore& store_;
    const View& view_;
    Counts& work_;
    Object* top_ = nullptr;
};

}  // namespace

void Walk(CanvasStore& store, Object& top, const Space& inherited, const View& view, Counts& work) {
    const bool same = inherited == store.inherited;
    // When seen, `stale` decides; otherwise only the Culled flags matter, and `flagsStale` does.
    if (same && !(view.seen ? store.stale : store.flagsStale)) return;
    store.inherited = inherited;
    store.flagsStale = false;
    // If the inherited Space changed while unseen, `stale` must be set: it has just been stored,
    // so the next walk would find it equal and skip making the items.
    if (view.seen)
        store.stale = false;  // first: a filling may change things again
    else if (!same)
        store.stale = true;
    Walker(store, view, work).Run(top, inherited);
}

}  // namespace Engine
