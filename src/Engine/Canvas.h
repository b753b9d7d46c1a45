// Canvas and what governs its drawing: clips, masks and groups.
//
// Everything draws depth-first: parent, then children, later siblings above earlier ones. A nested canvas
// is only a unit of redrawing: its changes do not rebuild its parent, nor the parent's changes it. Moving,
// scaling or fading a canvas rebuilds hardly anything. Clips, masks and groups reach through nested canvases.
#pragma once
#include "Engine/Component.h"
#include "Engine/Graphic.h"
#include "Engine/Types.h"

namespace Engine {

class Canvas : public Component {
  public:
    // A root canvas covers the window; the one of higher order lies on top. Reference sizes and match say how
    // pixels become units: scale = pixel width ÷ reference width (match 0) or the same of heights (match 1).
    void MakeRoot(int order, Vec2 reference);
    void SetMatch(float match);
    bool IsRoot() const { return root_; }
    int Order() const { return order_; }
    float ScaleFactor() const;  // pixels per unit, of its root
    Vec2 Size() const;          // in units
    Ref<Canvas> Root() const;   // itself for a root

    void OnEnable() override;

  private:
    friend class Scene;
    friend struct CanvasAccess;  // the renderer's own view
    void Fit();
    float fitted_ = 0;  // the scale factor at the last Fit
    bool root_ = false;
    int order_ = 0;
    Vec2 reference_{430, 932};
    float match_ = 0;
    std::shared_ptr<struct CanvasStore> store_;
};

// Children show, and are touched, only inside this object's rectangle.
class RectClip : public Component {
    friend struct CanvasAccess;
    std::shared_ptr<struct MaskShape> shape_;  // while it is turned, it cuts like a mask
};

// Children show only where the graphic on this object really draws, whatever its effects made of it.
class Mask : public Component {
  public:
    void SetShowPicture(bool show);  // whether the graphic itself is seen as well
    bool ShowPicture() const { return showPicture_; }

  private:
    friend struct CanvasAccess;
    bool showPicture_ = true;
    std::shared_ptr<struct MaskShape> shape_;
};

// Fades and switches off everything inside; alphas multiply down the tree.
class Group : public Component {
  public:
    void SetAlpha(float alpha);
    float Alpha() const { return alpha_; }
    void SetBlocksTouches(bool blocks);  // false: touches pass through all inside
    bool BlocksTouches() const { return blocksTouches_; }
    void SetInteractive(bool interactive);  // false: buttons inside shield but do not fire
    bool Interactive() const { return interactive_; }

  private:
    float alpha_ = 1;
    bool blocksTouches_ = true, interactive_ = true;
};

}  // namespace Engine
