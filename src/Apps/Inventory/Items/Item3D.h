// Item3D: shows a key or the statuette as it is in space. In a cell it stands still; in a showcase it turns
// under the finger, runs on, and after a while turns by itself.
//
//     auto view = U::Stretch(U::New("Item", area))->Add<Item3D>();
//     view->SetKey(design, paint, accent, true, true);
//     view->yaw = -24;
#pragma once
#include <memory>

#include "Apps/Inventory/Items/ItemModel.h"
#include "UI/U.h"

class Item3D : public Engine::Graphic {
  public:
    using Turn = Engine::Turn;
    using Vec3 = Engine::Vec3;

    // Degrees: about the item's own axis, then about the screen's horizontal one, then about the way we look.
    float yaw = 24, pitch = -10, roll = 0;
    float zoom = 1;            // on top of the size at which it fits
    bool spin = true;          // by itself, after a pause
    Ref<Engine::Text> plaque;  // on the plinth of the statuette; the view keeps it in its place

    // An interactive one is turned with the finger; `detail` is that of its curves.
    void SetKey(int design, Color paint, Color accent, bool interactive, bool spin, float detail = 1);
    void SetStatuette(bool interactive, bool spin, float detail = 1);
    void Changed();  // after other angles: shows it anew

    Turn Rot() const;
    float ScaleFor(Engine::Box r) const;  // units of the screen to one of the model, where it turns
    // Where a point is seen that was turned already, measured from where the item turns.
    Vec2 Proj(Vec3 turned, Engine::Box r, float scale) const;
    const std::shared_ptr<const ItemModel>& Model() const { return model_; }

    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;
    void Fill(Engine::VertexList& list) override;
    Engine::TexturePtr GetTexture() const override;

  private:
    void Set(const ItemLook& look, bool interactive, bool spin);
    void TurnByItself(float seconds);
    void PlacePlaque();
    float ScreenScale() const;  // of the screen
    void PickPicture(Engine::Box r);
    Engine::DepthView ViewFor(Engine::Box r, float pixels) const;

    ItemLook look_;
    ItemModel::Future future_;
    std::shared_ptr<const ItemModel> model_;  // once it is built
    std::shared_ptr<Engine::DepthPicture> picture_;
    float picturePixels_ = 1;  // of the picture to one unit of the screen

    bool dragging_ = false;
    float idle_ = 9;  // seconds without a touch
    float vel_ = 0;   // degrees a second
    int skip_ = 0;    // frames in which it turned by itself
    Vec2 plaqueFor_;  // the angles at which the plaque was placed last
    bool placed_ = false;
};
