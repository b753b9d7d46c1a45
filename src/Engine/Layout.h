// Layout: who decides the size of an object, and who places its children.
//
// Two passes over changed subtrees: first all widths (requests from the leaves up, sizes from the root
// down), then all heights with the final widths. Texts, images, groups and LayoutElements make requests;
// groups place their children; fitters size their own object.
#pragma once
#include <vector>

#include "Engine/Component.h"
#include "Engine/Types.h"

namespace Engine {

// The wishes of all components of an object, settled: no wish = 0, preferred is at least min.
SizeRequest RequestOf(Object& object, int axis);

// Explicit wishes, of priority 1.
class LayoutElement : public Component {
  public:
    void SetMin(Vec2 min);  // -1 leaves an axis without a wish
    void SetPreferred(Vec2 preferred);
    void SetFlexible(Vec2 flexible);
    void SetMinWidth(float v) { SetMin({v, min_.y}); }
    void SetMinHeight(float v) { SetMin({min_.x, v}); }
    void SetPreferredWidth(float v) { SetPreferred({v, preferred_.y}); }
    void SetPreferredHeight(float v) { SetPreferred({preferred_.x, v}); }
    void SetFlexibleWidth(float v) { SetFlexible({v, flexible_.y}); }
    void SetFlexibleHeight(float v) { SetFlexible({flexible_.x, v}); }
    void SetIgnore(bool ignore);  // groups pass this object over
    bool Ignore() const { return ignore_; }
    SizeRequest RequestSize(int axis) override;

  private:
    Vec2 min_{-1, -1}, preferred_{-1, -1}, flexible_{-1, -1};
    bool ignore_ = false;
};

// Base of everything that places children.
class LayoutGroup : public Component {
  public:
    void SetPadding(Edges padding);
    void SetAlign(Align align);
    const Edges& Padding() const { return padding_; }

  protected:
    std::vector<Object*> LaidOutChildren() const;  // active, not ignored
    // From the upper left corner
    static void PlaceChild(Object& child, int axis, float position, float size);

    Edges padding_;
    Align align_ = Align::UpperLeft;
};

// A column (Vertical) or a row of children.
class LineGroup : public LayoutGroup {
  public:
    void SetVertical(bool vertical);
    void SetSpacing(float spacing);
    void SetControl(bool width, bool height);  // sizes the children; otherwise they keep their own
    void SetExpand(bool width, bool height);   // gives every child a flexible share of at least 1
    SizeRequest RequestSize(int axis) override;
    void LayOut(int axis) override;

  private:
    SizeRequest WishOf(Object& child, int axis) const;
    bool vertical_ = true;
    bool control_[2] = {true, true}, expand_[2] = {false, false};
    float spacing_ = 0;
};

// Cells of one size in a fixed number of columns, left to right, top down.
class GridGroup : public LayoutGroup {
  public:
    void SetColumns(int columns);
    void SetCell(Vec2 size);
    void SetSpacing(Vec2 spacing);
    Vec2 Cell() const { return cell_; }
    Vec2 Spacing() const { return spacing_; }
    SizeRequest RequestSize(int axis) override;
    void LayOut(int axis) override;

  private:
    int CellsAlong(int axis) const;           // columns or rows in use
    float Extent(int cells, int axis) const;  // with the gaps between them
    int columns_ = 1;
    Vec2 cell_{100, 100}, spacing_;
};

// Makes its object as wide and/or as high as it prefers to be. The pivot point stays.
class SizeFitter : public Component {
  public:
    void SetFit(bool width, bool height);
    bool Fits(int axis) const { return fit_[axis]; }
    void LayOut(int axis) override;

  private:
    bool fit_[2] = {false, true};
};

// Keeps width ÷ height inside the parent: the largest fit, or the smallest that covers it.
class AspectFitter : public Component {
  public:
    void SetAspect(float aspect);
    void SetCover(bool cover);
    void LayOut(int axis) override;

  private:
    float aspect_ = 1;
    bool cover_ = false;
};

}  // namespace Engine
