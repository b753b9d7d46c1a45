/*
 * Computes how large objects ask to be and where groups put their children, one axis at a time: 0
 * is width, 1 is height. Setters store a value and mark the object, and the layout pass later
 * calls LayOut, for widths before heights. RequestSize answers from the children's wishes, which
 * RequestOf settles and keeps, so wishes rise from the leaves while sizes are handed down. A group
 * must pick the same children when it asks and when it places, so both go through ForEachPlaced.
 */
#include "Engine/Layout.h"

#include <cmath>

#include "Engine/Object.h"

namespace Engine {
namespace {

float Along(Vec2 v, int axis) { return axis == 0 ? v.x : v.y; }
float Before(const Edges& e, int axis) { return axis == 0 ? e.left : e.top; }
float Sum(const Edges& e, int axis) { return axis == 0 ? e.left + e.right : e.top + e.bottom; }
float Part(Align a, int axis) { return axis == 0 ? AlignX(a) : AlignY(a); }

// Takes a new value; whoever lays out by it must do so again.
template <class T>
void Set(T& field, const T& value, Component& owner) {
    // An unchanged value marks nothing, so setting the same value repeatedly does not cause
    // another layout.
    if (field == value) return;
    field = value;
    owner.object().MarkLayout();
}

bool TakesPart(const Object& child) {
    if (!child.ActiveSelf()) return false;
    for (auto& c : child.Components())
        if (auto element = c->As<LayoutElement>())
            if (element->Awake() && element->Ignore()) return false;
    return true;
}

// The children that a group places, without making a list of them.
template <class F>
void ForEachPlaced(const Object& object, F visit) {
    auto& children = object.Children();
    for (size_t i = 0; i < children.size(); i++)
        if (TakesPart(*children[i])) visit(*children[i]);
}

}  // namespace

// --- LayoutElement ---

void LayoutElement::SetMin(Vec2 min) { Set(min_, min, *this); }
void LayoutElement::SetPreferred(Vec2 preferred) { Set(preferred_, preferred, *this); }
void LayoutElement::SetFlexible(Vec2 flexible) { Set(flexible_, flexible, *this); }
void LayoutElement::SetIgnore(bool ignore) {
    if (ignore == ignore_) return;
    // MarkLayout stops climbing at an object whose element ignores layout. With the flag down
    // during the call, the parent group is marked both when the object leaves the group and when
    // it returns.
    ignore_ = false;  // the group hears of it only while the object takes part
    object().MarkLayout();
    ignore_ = ignore;
}

SizeRequest LayoutElement::RequestSize(int axis) {
    // Priority 1 outranks requests of priority 0, and RequestOf skips negative values, so an axis
    // left at -1 falls to the other components.
    return {Along(min_, axis), Along(preferred_, axis), Along(flexible_, axis), 1};
}

// --- LayoutGroup ---

void LayoutGroup::SetPadding(Edges padding) { Set(padding_, padding, *this); }
void LayoutGroup::SetAlign(Align align) { Set(align_, align, *this); }

std::vector<Object*> LayoutGroup::LaidOutChildren() const {
    std::vector<Object*> children;
    ForEachPlaced(object(), [&](Object& child) { children.push_back(&child); });
    return children;
}

void LayoutGroup::PlaceChild(Object& child, int axis, float position, float size) {
    child.rect.SetFromCorner(axis, position, size);
}

// --- LineGroup ---

void LineGroup::SetVertical(bool vertical) { Set(vertical_, vertical, *this); }
void LineGroup::SetSpacing(float spacing) { Set(spacing_, spacing, *this); }
void LineGroup::SetControl(bool width, bool height) {
    Set(control_[0], width, *this);
    Set(control_[1], height, *this);
}
void LineGroup::SetExpand(bool width, bool height) {
    Set(expand_[0], width, *this);
    Set(expand_[1], height, *this);
}

// What a child asks of this group. An uncontrolled one keeps its own size, which a fitter on it may be about
// to set.
SizeRequest LineGroup::WishOf(Object& child, int axis) const {
    SizeRequest wish{0, 0, 0};
    if (control_[axis]) {
        wish = RequestOf(child, axis);
    } else {
        auto fitter = child.Get<SizeFitter>();
        // The pass lays out a parent before its children, so the child's rect may still hold the
        // old size here. What the fitter will set is therefore asked for directly.
        const bool fitted = fitter && fitter->Awake() && fitter->Fits(axis);
        // With min equal to preferred, an uncontrolled child is never squeezed when room runs
        // short.
        wish.min = wish.preferred =
            fitted ? RequestOf(child, axis).preferred : Along(child.rect.Size(), axis);
    }
    if (expand_[axis]) wish.flexible = std::max(wish.flexible, 1.0f);
    return wish;
}

// Along the line wishes add up, across it the largest counts. Three children preferring 50 with
// spacing 10 and padding 5 on each side ask for 150 + 20 + 10 = 180 along, and 50 + 10 = 60
// across.
SizeRequest LineGroup::RequestSize(int axis) {
    const bool along = vertical_ == (axis == 1);
    SizeRequest all{0, 0, 0};
    int count = 0;
    ForEachPlaced(object(), [&](Object& child) {
        const SizeRequest wish = WishOf(child, axis);
        count++;
        for (auto value : {&SizeRequest::min, &SizeRequest::preferred, &SizeRequest::flexible})
            all.*value = along ? all.*value + wish.*value : std::max(all.*value, wish.*value);
    });
    float fixed = Sum(padding_, axis);
    if (along && count > 1) fixed += spacing_ * static_cast<float>(count - 1);
    all.min += fixed;
    all.preferred += fixed;
    return all;
}

void LineGroup::LayOut(int axis) {
    const float size = Along(object().rect.Size(), axis);
    const float inner = size - Sum(padding_, axis);
    const float align = Part(align_, axis);
    // An uncontrolled child keeps its size and is aligned in the room that it gets.
    const auto place = [&](Object& child, const SizeRequest& wish, float start, float room) {
        const float own = control_[axis] ? room : wish.preferred;
        PlaceChild(child, axis, start + (room - own) * align, own);
    };

    if (vertical_ != (axis == 1)) {  // across: each child for itself
        ForEachPlaced(object(), [&](Object& child) {
            const SizeRequest wish = WishOf(child, axis);
            // A flexible child fills the inner room but never drops below its minimum; others stop
            // at their preferred size. The upper bound must not be less than min, as clamp
            // requires; RequestOf ensures that for controlled children.
            const float most = wish.flexible > 0 ? std::max(inner, wish.min) : wish.preferred;
            const float room = std::clamp(inner, wish.min, most);
            place(child, wish, Before(padding_, axis) + (inner - room) * align, room);
        });
        return;
    }

    // Along the line: less room than preferred shrinks all towards their minimum in step; more room goes to
    // those who are flexible, or else stays beside the block.
    const SizeRequest all = RequestSize(axis);
    // The totals already include padding and spacing, so they compare with the full size, not with
    // inner.
    const float surplus = std::max(0.0f, size - all.preferred);
    // With min 100, preferred 300 and size 200 this is 0.5, so a child of min 20 and preferred 60
    // gets 40. Below the total minimum it stays 0 and the children run over the end. Equal totals
    // would divide by zero, and then min is already the preferred size.
    const float toPreferred =
        all.preferred > all.min ? Clamp01((size - all.min) / (all.preferred - all.min)) : 0;
    // A surplus of 90 over flexible wishes of 1 and 2 gives a share of 30, so the children grow by
    // 30 and 60.
    const float share = all.flexible > 0 ? surplus / all.flexible : 0;
    float start = Before(padding_, axis) + (all.flexible > 0 ? 0 : surplus * align);
    ForEachPlaced(object(), [&](Object& child) {
        const SizeRequest wish = WishOf(child, axis);
        const float room = wish.min + (wish.preferred - wish.min) * toPreferred + wish.flexible * share;
        place(child, wish, start, room);
        start += room + spacing_;
    });
}

// --- GridGroup ---

void GridGroup::SetColumns(int columns) { Set(columns_, std::max(1, columns), *this); }
void GridGroup::SetCell(Vec2 size) { Set(cell_, size, *this); }
void GridGroup::SetSpacing(Vec2 spacing) { Set(spacing_, spacing, *this); }

float GridGroup::Extent(int cells, int axis) const {
    // Without cells there are no gaps either; the formula would give minus one spacing. Three
    // cells of 100 with spacing 10 give 330 - 10 = 320.
    if (cells <= 0) return 0;
    return static_cast<float>(cells) * (Along(cell_, axis) + Along(spacing_, axis)) - Along(spacing_, axis);
}

int GridGroup::CellsAlong(int axis) const {
    int children = 0;
    ForEachPlaced(object(), [&](Object&) { children++; });
    // Rows round up: 10 children in 4 columns need (10 + 3) / 4 = 3 rows.
    return axis == 0 ? std::min(columns_, children) : (children + columns_ - 1) / columns_;
}

SizeRequest GridGroup::RequestSize(int axis) {
    // The width asked for covers all columns even when fewer children exist, whereas LayOut aligns
    // only the columns in use. The flexible value of -1 expresses no wish.
    const float size = Sum(padding_, axis) + Extent(axis == 0 ? columns_ : CellsAlong(1), axis);
    return {size, size, -1};
}

void GridGroup::LayOut(int axis) {
    const float inner = Along(object().rect.Size(), axis) - Sum(padding_, axis);
    const float start =
        Before(padding_, axis) + (inner - Extent(CellsAlong(axis), axis)) * Part(align_, axis);
    const float step = Along(cell_, axis) + Along(spacing_, axis);
    int index = 0;
    ForEachPlaced(object(), [&](Object& child) {
        // In 4 columns, index 6 lands in column 2 of row 1, both counted from 0.
        const int cell = axis == 0 ? index % columns_ : index / columns_;
        PlaceChild(child, axis, start + step * static_cast<float>(cell), Along(cell_, axis));
        index++;
    });
}

// --- Fitters ---

void SizeFitter::SetFit(bool width, bool height) {
    Set(fit_[0], width, *this);
    Set(fit_[1], height, *this);
}

// Runs before the groups on the same object, so those place their children in the size set here.
void SizeFitter::LayOut(int axis) {
    if (!fit_[axis]) return;
    const float size = RequestOf(object(), axis).preferred;
    axis == 0 ? object().rect.SetWidth(size) : object().rect.SetHeight(size);
}

void AspectFitter::SetAspect(float aspect) { Set(aspect_, aspect, *this); }
void AspectFitter::SetCover(bool cover) { Set(cover_, cover, *this); }

void AspectFitter::LayOut(int) {
    auto parent = object().Parent();
    // Written as a negated comparison so that NaN is turned away along with zero and negative
    // values.
    if (!parent || !(aspect_ > 0)) return;
    const Vec2 room = parent->rect.Size();
    // In a room of 200 by 100 with aspect 1, fitting goes by height and gives 100 by 100; covering
    // flips the choice and gives 200 by 200.
    const bool byHeight = (room.x > room.y * aspect_) != cover_;
    const Vec2 size = byHeight ? Vec2{room.y * aspect_, room.y} : Vec2{room.x, room.x / aspect_};
    Rect& rect = object().rect;
    rect.SetAnchors({0, 0}, {1, 1});  // so that it hears of the parent's changes
    // Half the difference on each side centres the object. The 100 by 100 fit gets offsets of 50
    // and -50 across; a covering size gets negative lower offsets and so reaches beyond the
    // parent.
    rect.SetOffsets((room - size) * 0.5f, (size - room) * 0.5f);
}

}  // namespace Engine
