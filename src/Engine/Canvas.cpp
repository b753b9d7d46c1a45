/*
 * Fits root canvases to the window and tells the renderer when drawing must change. A root's size
 * is the window's pixels divided by its scale, so Fit must run again when either changes. Nested
 * canvases take their scale from the root canvas at the top of their tree.
 */
#include "Engine/Canvas.h"

#include <cmath>

#include "Engine/Object.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"
#include "Engine/Window.h"

namespace Engine {

// --- Canvas ---

void Canvas::MakeRoot(int order, Vec2 reference) {
    root_ = true;
    order_ = order;
    reference_ = reference;
    Fit();
}

void Canvas::SetMatch(float match) {
    match_ = match;
    Fit();
}

// Covers the window. The lower left corner is the origin of the world.
void Canvas::Fit() {
    if (!root_) return;
    Rect& rect = object().rect;
    rect.SetSizeDelta(Size());
    rect.SetPosition(Size() * rect.Pivot());
    if (fitted_ == ScaleFactor()) return;
    fitted_ = ScaleFactor();
    Renderer::Reordered(object());  // everything has other pixels now
}

float Canvas::ScaleFactor() const {
    if (!root_) {
        auto root = Root();
        return root ? root->ScaleFactor() : 1;
    }
    const Vec2 pixels = Window::PixelSize();
    if (pixels.x <= 0 || pixels.y <= 0) return 1;  // no window
    const float byWidth = pixels.x / reference_.x, byHeight = pixels.y / reference_.y;
    if (match_ <= 0) return byWidth;
    if (match_ >= 1) return byHeight;
    // Blends the two scales by powers, not by a sum: with 2 by width, 8 by height and match 0.5
    // the result is 2 · 4^0.5 = 4.
    return byWidth * std::pow(byHeight / byWidth, match_);
}

Vec2 Canvas::Size() const {
    if (!root_) return object().rect.Size();
    return Window::PixelSize() * (1 / ScaleFactor());
}

Ref<Canvas> Canvas::Root() const {
    if (root_) return const_cast<Canvas*>(this);
    Object* top = &object();
    while (auto parent = top->Parent()) top = parent.Get();
    auto canvas = top->Get<Canvas>();
    // Only the topmost object is asked. Without a root canvas there the result is null, and
    // ScaleFactor falls back to 1.
    return canvas && canvas->root_ ? canvas : nullptr;
}

void Canvas::OnEnable() {
    Fit();
    Renderer::Reordered(object());  // while it was hidden, nobody told it what changed
}

// --- Mask, Group ---

void Mask::SetShowPicture(bool show) {
    if (show == showPicture_) return;
    showPicture_ = show;
    Renderer::Reordered(object());
}

// An unchanged alpha returns early, so setting it every frame costs the renderer nothing.
void Group::SetAlpha(float alpha) {
    if (alpha == alpha_) return;
    alpha_ = alpha;
    Renderer::Moved(object());
}
void Group::SetBlocksTouches(bool blocks) { blocksTouches_ = blocks; }
void Group::SetInteractive(bool interactive) { interactive_ = interactive; }

}  // namespace Engine
