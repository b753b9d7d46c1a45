/*
 * Turns anchors, pivot, position and size delta into a size and a matrix. Setters return early
 * when nothing differs; those that can affect the size go through Changed, which tells the
 * renderer and lets Refit update the stored size, while the others only report a move. Matrices
 * are not stored: ToParent builds one step, WorldMatrix chains the steps up to the root, and the
 * conversions of points and bounds rest on that.
 */
#include "Engine/Rect.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "Engine/Canvas.h"
#include "Engine/Renderer.h"

namespace Engine {

// With position 10, size delta 100 and pivot 0.5, the offsets along that axis are -40 and 60.
Vec2 Rect::OffsetMin() const { return position_ - sizeDelta_ * pivot_; }
Vec2 Rect::OffsetMax() const { return position_ + sizeDelta_ * (Vec2{1, 1} - pivot_); }

void Rect::SetAnchors(Vec2 min, Vec2 max) {
    if (min == anchorMin_ && max == anchorMax_) return;
    anchorMin_ = min, anchorMax_ = max;
    Changed();
}
void Rect::SetPivot(Vec2 pivot) {
    if (pivot == pivot_) return;
    pivot_ = pivot;
    Renderer::Reordered(object_);  // what lies on a canvas is placed from its pivot
    Changed();
}
void Rect::SetPosition(Vec2 position) {
    if (position == position_) return;
    position_ = position;
    Renderer::Moved(object_);
}
void Rect::SetSizeDelta(Vec2 size) {
    if (size == sizeDelta_) return;
    sizeDelta_ = size;
    Changed();
}
void Rect::SetOffsets(Vec2 min, Vec2 max) {
    // The inverse of OffsetMin and OffsetMax: offsets 10 and 50 with pivot 0.5 give size delta 40
    // and position 30.
    const Vec2 size = max - min, position = min + size * pivot_;
    if (size == sizeDelta_ && position == position_) return;
    sizeDelta_ = size, position_ = position;
    Changed();
}

// The size that the anchors alone would give.
Vec2 Rect::Anchored() const {
    // Anchors at 0.25 and 0.75 in a parent 400 wide give 200; SetWidth(300) then stores a size
    // delta of 100. Without a parent the size delta is the whole size.
    return object_.parent_ ? object_.parent_->rect.size_ * (anchorMax_ - anchorMin_) : Vec2{};
}
void Rect::SetWidth(float width) { SetSizeDelta({width - Anchored().x, sizeDelta_.y}); }
void Rect::SetHeight(float height) { SetSizeDelta({sizeDelta_.x, height - Anchored().y}); }

void Rect::SetFromCorner(int axis, float distance, float size) {
    // The fields are set directly and compared at the end, so that one call leads to one Changed
    // at most.
    const Rect before = *this;
    if (axis == 0) {
        anchorMin_.x = anchorMax_.x = 0;
        sizeDelta_.x = size;
        position_.x = distance + size * pivot_.x;
    } else {
        anchorMin_.y = anchorMax_.y = 1;
        sizeDelta_.y = size;
        // The y axis points up, so going down is negative. Distance 10, size 40 and pivot 0.5 give
        // -30, which puts the upper edge at -10.
        position_.y = -distance - size * (1 - pivot_.y);
    }
    const bool same = position_ == before.position_ && sizeDelta_ == before.sizeDelta_ &&
                      anchorMin_ == before.anchorMin_ && anchorMax_ == before.anchorMax_;
    if (!same) Changed();
}

void Rect::Changed() {
    // Told even when the size stays the same, since new anchors or a new pivot can still shift the
    // rectangle.
    Renderer::Moved(object_);
    if (Refit()) object_.SizeSet();
}

bool Rect::Refit() {
    const Vec2 size = sizeDelta_ + Anchored();
    if (size == size_) return false;
    // The new size is in place before Resized runs, so whatever asks for it during that call gets
    // the new one.
    const Vec2 old = std::exchange(size_, size);
    object_.Resized(old.x != size.x, old.y != size.y);
    return true;
}

void Rect::SetRotation(float degrees) {
    if (degrees == rotation_) return;
    rotation_ = degrees;
    Renderer::Moved(object_);
}
void Rect::SetScale(Vec2 scale) {
    if (scale == scale_) return;
    scale_ = scale;
    Renderer::Moved(object_);
}
void Rect::SetTilt(Vec2 degrees) {
    if (degrees == tilt_) return;
    tilt_ = degrees;
    Renderer::Moved(object_);
}

Box Rect::Local() const { return {-size_.x * pivot_.x, -size_.y * pivot_.y, size_.x, size_.y}; }

bool Rect::Plain() const { return rotation_ == 0 && scale_ == Vec2{1, 1} && tilt_ == Vec2{}; }

Affine Rect::ToParent() const {
    Affine m;
    m.x = position_.x, m.y = position_.y;
    if (object_.parent_) {
        const Box parent = object_.parent_->rect.Local();
        // The pivot's point between the anchors, measured from the parent's own pivot. In a parent
        // 400 wide with pivot 0.5, anchors 0 and 1 and pivot 0.5 give -200 + 400 * 0.5 = 0, the
        // parent's centre.
        m.x += parent.x + parent.w * (anchorMin_.x + (anchorMax_.x - anchorMin_.x) * pivot_.x);
        m.y += parent.y + parent.h * (anchorMin_.y + (anchorMax_.y - anchorMin_.y) * pivot_.y);
    }
    if (Plain()) return m;
    // Scaled, turned in the plane, tilted about x, then about y, and seen from the front.
    constexpr float degree = std::numbers::pi_v<float> / 180;
    const float s = std::sin(rotation_ * degree), c = std::cos(rotation_ * degree);
    const float sx = std::sin(tilt_.x * degree), cx = std::cos(tilt_.x * degree);
    const float sy = std::sin(tilt_.y * degree), cy = std::cos(tilt_.y * degree);
    // Depth is dropped, so a tilt only shortens: 60 degrees about y without rotation gives xx =
    // 0.5, half the width.
    m.xx = (c * cy + s * sx * sy) * scale_.x;
    m.xy = (-s * cy + c * sx * sy) * scale_.y;
    m.yx = s * cx * scale_.x;
    m.yy = c * cx * scale_.y;
    return m;
}

Affine Rect::WorldMatrix() const {
    Affine m = ToParent();
    // Each ancestor is multiplied on the left, so a point passes through the innermost rectangle
    // first.
    for (const Object* o = object_.parent_; o; o = o->parent_) m = o->rect.ToParent() * m;
    return m;
}

Vec2 Rect::ToWorld(Vec2 local) const { return WorldMatrix()(local); }
Vec2 Rect::FromWorld(Vec2 world) const { return WorldMatrix().Inverse()(world); }
Vec2 Rect::CenterInWorld() const { return ToWorld(Local().Center()); }
Vec2 Rect::PointIn(const Object& other, Vec2 local) const { return other.rect.FromWorld(ToWorld(local)); }

Box Rect::WorldBounds() const {
    const Affine m = WorldMatrix();
    const Box b = Local();
    // Once turned, any corner can be the outermost, so all four are compared.
    const Vec2 corners[] = {m({b.x, b.y}), m({b.Right(), b.y}), m({b.x, b.Top()}), m({b.Right(), b.Top()})};
    Vec2 min = corners[0], max = corners[0];
    for (Vec2 p : corners) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y)};
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

Vec2 Rect::FromScreen(Vec2 pixels) const {
    const Object* top = &object_;
    while (top->parent_) top = top->parent_;
    auto canvas = top->Get<Canvas>();
    // At a scale factor of 2, pixel (200, 100) is the point (100, 50) in UI units. Without a
    // canvas on the topmost object, pixels count as units.
    return FromWorld(canvas ? pixels * (1 / canvas->ScaleFactor()) : pixels);
}

}  // namespace Engine
