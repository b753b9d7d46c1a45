/*
 * Compares the shape of the texture with that of its frame and sets the image's window to a
 * centred part of it; a drawing is first moved and sized inside its parent. The work is repeated
 * only when the size or the texture changes, so StandAboveTexts should set lift and scale before
 * the first layout.
 */
#include "UI/Kit/CoverFit.h"

#include <algorithm>

#include "Engine/Object.h"
#include "Game/Tables/Data.h"

using namespace Engine;

void CoverFit::OnCreate() { image_ = object().Get<TextureImage>(); }

void CoverFit::OnLaidOut() {
    auto texture = image_ ? image_->GetTexture() : nullptr;
    if (!texture) return;
    // A drawing is measured by its parent, because the offsets set below change its own size.
    Vec2 size = drawing ? object().Parent()->rect.Size() : object().rect.Size();
    if (size == size_ && texture == texture_.lock()) return;
    size_ = size;
    texture_ = texture;
    if (size.x <= 0 || size.y <= 0) return;

    float picture = static_cast<float>(texture->Width()) / static_cast<float>(texture->Height());
    float frame = size.x / size.y;
    if (drawing) {
        const float side = size.x * (1 - scale) / 2;
        // In a 300 × 300 frame with scale 0.8, a picture of 2:1 is 240 × 120: side is 30 and rest
        // 90. A lift of 14 then moves both edges up, leaving 104 below and 76 above.
        const float rest = std::max(0.0f, size.y - size.x * scale / picture) / 2;
        object().rect.SetOffsets({side, rest + lift}, {-side, lift - rest});
        frame = std::max(frame, picture);
    }
    if (picture > frame) {
        // A picture of 1.5 in a square frame shows 0.667 of its width, starting at 0.167.
        float part = frame / picture;
        image_->SetWindow({(1 - part) / 2, 0, part, 1});
    } else {
        float part = picture / frame;
        image_->SetWindow({0, (1 - part) / 2, 1, part});
    }
}

void CoverFit::StandAboveTexts(Ref<Object> photo, int32_t model) {
    const auto& row = Data::At(Data::Cars(), model);
    const bool tall = row.body == CarModel::Offroader || row.body == CarModel::Van || row.Moto();
    for (auto& car : photo->GetInside<CoverFit>()) {
        car->lift = tall ? 14 : 6;
        car->scale = tall ? 0.8f : 1;
    }
}
