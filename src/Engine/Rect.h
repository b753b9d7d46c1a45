// Rect: where an object lies inside its parent, and how it is turned and scaled.
//
// With A0 and A1 the points of the parent at AnchorMin and AnchorMax:
//     lower left corner  = A0 + OffsetMin        size delta = OffsetMax - OffsetMin
//     upper right corner = A1 + OffsetMax        position   = pivot point - (A0 + (A1 - A0) * pivot)
// Sizes follow at once, so a stretched child knows its own in the call that made it.
// Scale and rotation act about the pivot; they change drawing and touches, never layout.
#pragma once
#include "Engine/Types.h"

namespace Engine {

class Object;

class Rect {
  public:
    explicit Rect(Object& object) : object_(object) {}

    Vec2 AnchorMin() const { return anchorMin_; }
    Vec2 AnchorMax() const { return anchorMax_; }
    Vec2 Pivot() const { return pivot_; }
    Vec2 Position() const { return position_; }
    Vec2 SizeDelta() const { return sizeDelta_; }
    Vec2 OffsetMin() const;
    Vec2 OffsetMax() const;

    void SetAnchors(Vec2 min, Vec2 max);  // keeps position and size delta, as SetPivot does
    void SetPivot(Vec2 pivot);
    void SetPosition(Vec2 position);
    void SetSizeDelta(Vec2 size);
    void SetOffsets(Vec2 min, Vec2 max);
    void SetWidth(float width);  // the real width, whatever the anchors
    void SetHeight(float height);
    // Along one axis (0 = across, 1 = down): so far from the parent's upper left corner, and so large.
    void SetFromCorner(int axis, float distance, float size);

    float Width() const { return size_.x; }
    float Height() const { return size_.y; }
    Vec2 Size() const { return size_; }
    Box Local() const;  // the rectangle in its own space: the pivot is the origin

    float Rotation() const { return rotation_; }  // degrees, counter-clockwise
    Vec2 Scale() const { return scale_; }
    void SetRotation(float degrees);
    void SetScale(Vec2 scale);
    void SetScale(float scale) { SetScale({scale, scale}); }
    void SetTilt(Vec2 degrees);  // about x and y, drawn as a flat projection

    // The world is the root canvas in UI units, its lower left corner at (0, 0).
    Affine ToParent() const;     // this rectangle's own space (the pivot is its origin) to that of the parent
    Affine WorldMatrix() const;  // the same to the world
    Vec2 ToWorld(Vec2 local) const;
    Vec2 FromWorld(Vec2 world) const;
    Vec2 CenterInWorld() const;
    Box WorldBounds() const;                              // smallest upright box around the four corners
    Vec2 FromScreen(Vec2 pixels) const;                   // a pointer's position in this rectangle's space
    Vec2 PointIn(const Object& other, Vec2 local) const;  // a point of this rectangle in another's space

  private:
    friend class Object;
    friend class Canvas;
    void Changed();  // after a setter: works the size out anew and tells who depends on it
    Vec2 Anchored() const;
    bool Refit();        // true when the size changed
    bool Plain() const;  // neither turned nor scaled

    Object& object_;
    Vec2 anchorMin_{0.5f, 0.5f}, anchorMax_{0.5f, 0.5f}, pivot_{0.5f, 0.5f};
    Vec2 position_, sizeDelta_{100, 100};
    float rotation_ = 0;
    Vec2 scale_{1, 1}, tilt_;
    Vec2 size_{100, 100};  // kept up to date by every change here and in the parents
};

}  // namespace Engine
