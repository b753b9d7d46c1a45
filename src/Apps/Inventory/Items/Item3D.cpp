/*
 * Shows an item model as a picture drawn in depth, or as triangles painted in order where
 * DepthPicture is not possible. Set asks for the model, which may still be in the making; OnUpdate
 * takes it up once ready and marks the mesh, and Fill then draws it. A touchable view owns its
 * picture and draws into it again on each change, while the others share pictures from a cache.
 * The picture, the triangles and the statuette's plaque all follow from the same yaw, pitch, roll
 * and zoom, so they stay in step.
 */
#include "Apps/Inventory/Items/Item3D.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <numbers>

#include "Apps/Inventory/Items/ItemTriangles.h"
#include "Apps/Inventory/Items/Statuette.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"

using namespace Engine;

namespace {

constexpr float Dist = 3.6f;                                  // of the eye, in sizes of the item
constexpr float Margin = 1.06f;                               // around what fits
constexpr float LargestPicture = 1280, SmallestPicture = 32;  // pixels a side

// Pictures of items at rest, each drawn once for its item, pose and size.
std::shared_ptr<DepthPicture> StillPicture(const std::string& key, int width, int height,
                                           const std::shared_ptr<const DepthMesh>& mesh,
                                           const DepthView& view) {
    // A hit returns without a look at the mesh or the view, so the key must hold everything that
    // changes the picture.
    constexpr size_t mostKept = 36;
    static std::map<std::string, std::shared_ptr<DepthPicture>> pictures;
    auto& picture = pictures[key];
    // A picture whose texture has died is made anew under the same key.
    if (picture && picture->GetTexture()->Alive()) return picture;
    // The second pointer keeps the count of the new entry above one, so the sweep below cannot
    // take it.
    const auto made = picture = std::make_shared<DepthPicture>(width, height);
    made->Show(mesh, view);
    // A count of one means that the map alone holds the picture. If all are on show none goes, and
    // the map grows past 36.
    if (pictures.size() > mostKept)  // those that nobody shows go
        std::erase_if(pictures, [](const auto& entry) { return entry.second.use_count() == 1; });
    return made;
}

}  // namespace

// --- What is shown ---

void Item3D::SetKey(int design, Color paint, Color accent, bool interactive, bool spinning, float detail) {
    Set({.design = design, .paint = paint, .accent = accent, .detail = detail}, interactive, spinning);
}

void Item3D::SetStatuette(bool interactive, bool spinning, float detail) {
    Set({.statuette = true, .detail = detail}, interactive, spinning);
}

void Item3D::Set(const ItemLook& look, bool interactive, bool spinning) {
    look_ = look;
    spin = spinning;
    SetTouchable(interactive);
    future_ = ItemModel::Of(look);
    model_ = future_.Ready() ? future_.Get() : nullptr;
    // Changed takes a picture as the sign that there is a model. An old one kept here would lead
    // it to a null model_ while the new model is being built.
    picture_ = nullptr;
    MarkMesh();
}

// A touchable view draws into its own picture at the size that Fill chose last, without a new
// mesh. A still one has to go through Fill, because its picture may be on show elsewhere and
// another pose has another key.
void Item3D::Changed() {
    if (!picture_ || !Touchable() || !DepthPicture::Possible()) return MarkMesh();
    picture_->Show(model_->mesh, ViewFor(object().rect.Local(), picturePixels_));
}

Turn Item3D::Rot() const { return Turn::AboutZ(roll) * Turn::AboutX(pitch) * Turn::AboutY(yaw); }

// With fit 2 and zoom 1, a cell of 100 units gives 100 / 2.12, about 47 units to one of the model.
// Until the model is there, 2 stands in for its fit.
float Item3D::ScaleFor(Box r) const {
    return zoom * std::min(r.w, r.h) / ((model_ ? model_->fit : 2) * Margin);
}

// Perspective: a point at the depth of the centre keeps its scale and nearer ones grow. With fit 2
// the eye is 7.2 away, so z = -1 is enlarged by 7.2 / 6.2, about 1.16. The lower bound keeps the
// divisor positive for points at the eye or behind it.
Vec2 Item3D::Proj(Vec3 turned, Box r, float scale) const {
    const float distance = (model_ ? model_->fit : 2) * Dist;
    const float f = distance / std::max(turned.z + distance, 0.05f);
    return r.Center() + Vec2{turned.x, turned.y} * (f * scale);
}

// --- Drawing ---

DepthView Item3D::ViewFor(Box r, float pixels) const {
    // Needs a model: Fill checks for one before it gets here, and Changed relies on picture_.
    const float fit = model_->fit;
    return {.turn = Rot(),
            .centre = model_->center,
            .distance = fit * Dist,
            .scale = ScaleFor(r) * pixels,
            .reach = 1.3f * fit};
}

float Item3D::ScreenScale() const {
    const auto canvas = U::RootCanvas(&object());
    return canvas ? canvas->ScaleFactor() : 1;
}

void Item3D::PickPicture(Box r) {
    // What stands still is drawn once, so it may be twice as fine as the screen.
    const float wanted = ScreenScale() * (Touchable() ? 1 : 2), longer = std::max(r.w, r.h) * wanted;
    // The longer side stays within 1280 pixels. A still item of 800 by 400 units on a canvas of
    // scale 1 wants 1600, so the factor falls from 2 to 1.6 and the picture is 1280 by 640.
    picturePixels_ = wanted * std::min(1.0f, LargestPicture / longer);
    const auto side = [&](float units) {
        return int(std::clamp(std::nearbyint(units * picturePixels_), SmallestPicture, LargestPicture));
    };
    const int width = side(r.w), height = side(r.h);
    const DepthView view = ViewFor(r, picturePixels_);
    if (!Touchable()) {
        char pose[96];
        std::snprintf(pose, sizeof pose, " %g %g %g %g %dx%d", double(yaw), double(pitch), double(roll),
                      double(zoom), width, height);
        // Pose and pixel size join the look in the key, so equal cells share one picture and any
        // other pose gets its own.
        picture_ = StillPicture(look_.Key() + pose, width, height, model_->mesh, view);
        return;
    }
    // While the size in pixels holds, the same texture is drawn again.
    if (!picture_ || picture_->GetTexture()->Width() != width || picture_->GetTexture()->Height() != height)
        picture_ = std::make_shared<DepthPicture>(width, height);
    picture_->Show(model_->mesh, view);
}

void Item3D::Fill(VertexList& list) {
    const Box r = object().rect.Local();
    if (!model_ || r.w < 4 || r.h < 4) return;
    if (DepthPicture::Possible()) {
        PickPicture(r);
        list.AddQuad(r, GetColor());
        return;
    }
    // The triangles carry their own colours, so GetTexture must return none for them.
    picture_ = nullptr;
    const float scale = ScaleFor(r);
    AddItemTriangles(list, *model_, Rot(), model_->fit * Dist, [&](Vec3 p) { return Proj(p, r, scale); });
}

TexturePtr Item3D::GetTexture() const { return picture_ ? picture_->GetTexture() : nullptr; }

// --- Turning ---

void Item3D::OnStart() {
    if (spin) U::Isolate(object());  // it changes all the time
}

void Item3D::OnUpdate() {
    if (!model_ && future_.Ready()) {
        model_ = future_.Get();
        MarkMesh();
    }
    // A finger on the item or a culled view halts both the run and the count of idle seconds.
    if (!dragging_ && !Culled()) TurnByItself(Clock::Delta());
}

void Item3D::TurnByItself(float seconds) {
    constexpr float slow = 4, pause = 1.6f;
    if (std::abs(vel_) > slow) {
        yaw += seconds * vel_;
        // The speed falls by a share of itself: at 60 frames a second 480 becomes 454, and the run
        // ends after about a second and a half. The clamp keeps a long frame from turning it
        // backwards.
        vel_ -= vel_ * Clamp01(3.2f * seconds);
        return Changed();
    }
    if (!spin) return;
    // Counts once the run has ended. It starts at 9, beyond the pause, so an untouched item turns
    // straight away.
    idle_ += seconds;
    if (idle_ < pause || skip_++ % 2 == 0) return;  // every other frame will do
    yaw += 40 * seconds;
    Changed();
}

void Item3D::OnPotentialDrag(PointerEvent& event) { event.useThreshold = false; }

void Item3D::OnBeginDrag(PointerEvent&) {
    vel_ = 0;
    dragging_ = true;
}

void Item3D::OnDrag(PointerEvent& event) {
    // Pixels become units of the canvas, so a swipe turns the item alike at any scale: 100 pixels
    // at scale 2 are 50 units, or 27.5 degrees.
    const Vec2 way = event.delta * (1 / ScreenScale());
    const float turned = -0.55f * way.x;
    yaw += turned;
    pitch = std::clamp(pitch - 0.3f * way.y, -45.0f, 25.0f);
    // Goes half the way to the speed of this step, which evens out jerks: -2.75 degrees in 1/60 s
    // is -165 a second, and from rest vel_ becomes -82.5. The floor on the time guards against
    // division by a tiny or zero frame.
    vel_ += (turned / std::max(Clock::Delta(), 0.008f) - vel_) * 0.5f;
    Changed();
}

void Item3D::OnEndDrag(PointerEvent&) {
    dragging_ = false;
    idle_ = 0;
    vel_ = std::clamp(vel_, -480.0f, 480.0f);
}

// --- The plaque ---

void Item3D::OnLateUpdate() {
    // Runs late, so that the angles of this frame are settled. placed_ forces the first placing
    // whatever the angles are.
    if (!plaque || !model_ || !look_.statuette || (placed_ && plaqueFor_ == Vec2{yaw, pitch})) return;
    placed_ = true;
    plaqueFor_ = {yaw, pitch};
    PlacePlaque();
}

// The text lies on the round front of the plinth: it is drawn straight from where its first letter is seen to
// where its last one is.
void Item3D::PlacePlaque() {
    constexpr float halfAngle = 0.35f;  // of the plinth's round, as far as the text reaches
    const Box r = object().rect.Local();
    const float scale = ScaleFor(r);
    const Turn turn = Rot();
    float facing = 1;  // how squarely the worse end is seen
    const auto end = [&](float angle) {
        // Angle 0 points straight at the viewer, along -z; the plinth's radius there is
        // -PlaquePos.z.
        const Vec3 outwards{std::sin(angle), 0, -std::cos(angle)};
        facing = std::min(facing, -turn(outwards).z);
        const Vec3 place{-PlaquePos.z * outwards.x, PlaquePos.y, -PlaquePos.z * outwards.z};
        return Proj(turn(place - model_->center), r, scale);
    };
    // Both ends must be worked out before the colour is set, since each call may lower `facing`.
    const Vec2 from = end(-halfAngle), way = end(halfAngle) - from;
    plaque->SetSize(std::clamp(int(std::nearbyint(scale * 0.085f)), 6, 16));
    // Invisible up to a facing of 0.05 and full from 0.25; 0.15 gives half.
    plaque->SetColor(plaque->GetColor().WithAlpha(Clamp01((facing - 0.05f) / 0.2f)));
    Rect& place = plaque->object().rect;
    place.SetPosition(from + way * 0.5f - r.Center());
    // The floor under way.x keeps the angle within a quarter turn, so the text never stands on its
    // head.
    place.SetRotation(std::atan2(way.y, std::max(way.x, 0.1f)) * 180 / std::numbers::pi_v<float>);
    place.SetScale({std::max(way.x / plaque->PreferredWidth(), 0.02f), 1});
}
