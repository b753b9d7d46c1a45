/*
 * Lays the player's plate over the one in a car photo and bends it to that plate's four corners.
 * Attach stores the number and the boxes on the photo and asks for a layout; OnLaidOut then
 * rebuilds the plates whenever the size, the visible window or the texture has changed. Put builds
 * a flat plate around the middle of its box, and Bend gives its graphics a QuadWarp, whose Change
 * moves the vertices. Boxes are fractions of the photo with y running down, but from Put onwards
 * positions are measured from the lower left corner with y running up.
 */
#include "UI/Cars/PhotoPlate.h"

#include <algorithm>
#include <cmath>

#include "Engine/Canvas.h"
#include "Game/Cars/CarFacts.h"
#include "UI/Cars/MetalPlate.h"
#include "UI/Lux/LuxGrad.h"

using namespace Engine;

constexpr float SmallestPhoto = 10, SmallestPlate = 16;
constexpr float Overlap = 1.05f;  // it covers the photo's own plate wholly

static float Distance(Vec2 a, Vec2 b) { return std::hypot(a.x - b.x, a.y - b.y); }

void PhotoPlate::Attach(Ref<TextureImage> raw, const CarModel& model, const Car& car) {
    if (car.registered) Attach(raw, model, car.plateNum, car.plateReg, Game::PlateKindOf(car));
}

void PhotoPlate::Attach(Ref<TextureImage> raw, const CarModel& model, const std::string& num,
                        const std::string& reg, int kind) {
    const auto boxes = PlateBoxes::For(model);
    if (!raw || num.empty() || !boxes) return;
    auto plate = raw->object().GetOrAdd<PhotoPlate>();
    plate->photo_ = raw;
    plate->num_ = num;
    plate->reg_ = reg;
    plate->kind_ = kind;
    plate->boxes_ = *boxes;
    // Forgetting the size makes the next layout see a change. Otherwise a new number on a photo of
    // the same size would not be drawn.
    plate->size_ = {};
    raw->object().MarkLayout();
}

void PhotoPlate::OnLaidOut() {
    const auto texture = photo_ ? photo_->GetTexture() : nullptr;
    if (!texture) return;
    const Vec2 size = object().rect.Size();
    const Box window = photo_->Window();
    // Rebuilding is skipped while nothing has changed. The texture is held weakly, so this memory
    // does not keep it alive, and one that was freed locks to null and cannot match.
    if (size == size_ && window == window_ && texture == texture_.lock()) return;
    size_ = size;
    window_ = window;
    texture_ = texture;
    for (auto& plate : made_)
        if (plate) plate->Destroy();
    made_.clear();
    if (std::min(size.x, size.y) < SmallestPhoto || window.w <= 0 || window.h <= 0) return;
    for (auto& quad : boxes_) Put(quad);
}

void PhotoPlate::Put(const PlateBoxes::Quad& quad) {
    PlateBoxes::Quad at;
    Vec2 middle{0, 0};
    for (size_t i = 0; i < at.size(); i++) {
        // The window is the visible part of the photo, and y is flipped. With a window of x 0, y
        // 0.1, w 1, h 0.8 on a 400 by 240 photo, the corner (0.5, 0.7) lands at x 200 and y (1 -
        // 0.7 - 0.1) / 0.8 * 240 = 60.
        at[i] = {(quad[i].x - window_.x) / window_.w * size_.x,
                 (1 - quad[i].y - window_.y) / window_.h * size_.y};
        middle = middle + at[i] * 0.25f;
    }
    for (auto& corner : at) corner = middle + (corner - middle) * Overlap;
    // The width is the mean of the upper and lower edges. The height follows from the sign's own
    // ratio and not from the box, as the warp fits it to the corners later.
    const float width = (Distance(at[0], at[1]) + Distance(at[3], at[2])) / 2,
                height = width * MetalPlate::Ratio;
    const bool seen = middle.x >= 0 && middle.x <= size_.x && middle.y >= 0 && middle.y <= size_.y;
    if (width < SmallestPlate || !seen) return;

    auto holder = U::New("PlayerPlate", &object());
    U::NoLayout(holder);
    holder->rect.SetAnchors({0, 0}, {0, 0});
    holder->rect.SetPivot({0.5f, 0.5f});
    holder->rect.SetOffsets({middle.x - width / 2, middle.y - height / 2},
                            {middle.x + width / 2, middle.y + height / 2});
    MetalPlate::Build(holder, num_, reg_, width, false, kind_);
    holder->LayOutNow();
    Bend(*holder, at, {middle.x - width / 2, middle.y - height / 2, width, height});
    made_.push_back(holder);
}

void PhotoPlate::Bend(Object& holder, const PlateBoxes::Quad& corners, Box flat) const {
    // Clips are upright rectangles around the flat plate and would cut off what is bent out of
    // them.
    for (auto& clip : holder.GetInside<RectClip>(true)) clip->SetEnabled(false);
    for (auto& graphic : holder.GetInside<Graphic>(true)) {
        const auto& name = graphic->object().Name();
        if (name == "Shadow" || name == "Glow") {
            graphic->SetEnabled(false);
            continue;
        }
        auto warp = graphic->object().GetOrAdd<QuadWarp>();
        warp->photo = &object();
        warp->flat = flat;
        warp->corners = corners;
        graphic->MarkMesh();
    }
}

// Between its vertices a face is bent like a sheet of paper with a fold. So it gets some more of them first.
static void CutIntoGrid(VertexList& list) {
    constexpr int32_t cuts = 4;
    const auto [left, right] = std::ranges::minmax(list.vertices, {}, [](auto& v) { return v.position.x; });
    const auto [low, high] = std::ranges::minmax(list.vertices, {}, [](auto& v) { return v.position.y; });
    const Vec2 from{left.position.x, low.position.y}, to{right.position.x, high.position.y};
    // Three cuts in each direction give 4 by 4 cells; the outer edges need none, so i runs from 1
    // to 3.
    for (int32_t i = 1; i < cuts; i++) {
        const float part = static_cast<float>(i) / cuts;
        LuxGrad::Cut(list, true, Lerp(from.x, to.x, part));
        LuxGrad::Cut(list, false, Lerp(from.y, to.y, part));
    }
}

void QuadWarp::Change(VertexList& list) {
    // An empty flat box would divide by zero below, and the grid's minmax needs at least one
    // vertex.
    if (!photo || flat.w <= 0 || flat.h <= 0 || list.vertices.empty()) return;
    if (list.vertices.size() <= 4) CutIntoGrid(list);
    const Box room = photo->rect.Local();
    const auto& [a, b, c, d] = corners;
    for (auto& vertex : list.vertices) {
        // Positions pass through the photo's space and back, so parts with rectangles of their own
        // bend together as one sheet.
        const Vec2 p = object().rect.PointIn(*photo, vertex.position);
        const float u = (p.x - room.x - flat.x) / flat.w, v = (p.y - room.y - flat.y) / flat.h;
        // First u picks a point on the lower and the upper edge, then v goes from one to the
        // other. With d at (100, 40) and c at (180, 48), u = 0.25 and v = 0 give (120, 42).
        const Vec2 low = d + (c - d) * u, high = a + (b - a) * u, to = low + (high - low) * v;
        vertex.position = photo->rect.PointIn(object(), {room.x + to.x, room.y + to.y});
    }
}
