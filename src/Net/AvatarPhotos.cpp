#include "Net/AvatarPhotos.h"

#include "Engine/Canvas.h"
#include "Engine/Image.h"
#include "UI/Kit/CoverFit.h"
#include "UI/U.h"

using namespace Engine;

namespace AvatarPhotos {

TexturePtr Mine;

void Overlay(ObjectArg holder, const TexturePtr& photo, float) {
    if (!holder || !photo) return;
    if (auto old = holder->Find("Photo")) old->Destroy();
    auto disc = U::Sprite(holder, Art::AvatarBg(0), {}, "Photo", false);
    U::Stretch(disc);
    disc->object().Add<Mask>()->SetShowPicture(false);
    U::Stretch(U::New("Tex", disc))->Add<TextureImage>()->SetTexture(photo);
    for (const char* above : {"Ring", "OnRing"})
        if (auto ring = holder->Find(above)) ring->MoveToLast();
}

void DocPhoto(ObjectArg frame, const TexturePtr& photo) {
    if (!frame || !photo) return;
    frame->ClearChildren();
    auto picture = U::Stretch(U::New("Photo", frame));
    picture->Add<TextureImage>()->SetTexture(photo);
    picture->Add<CoverFit>();
}

void Get(int64_t, int32_t, std::function<void(TexturePtr)>) {}  // the server serves no photos yet

}  // namespace AvatarPhotos
