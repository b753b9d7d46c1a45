/*
 * Builds framed pictures of cars and property, and the holders of plates and avatars. A frame is
 * filled at once with a drawing or a shimmer, and CarPhotos later calls back with the photo. A
 * shared flag tells that callback whether the frame is still being built, which decides between
 * showing and fading in. Callbacks test their references first, because the page may be gone by
 * then.
 */
#include "Core/CustomArt.h"
#include "Engine/Canvas.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Tables/Data.h"
#include "UI/Cars/CarPhotos.h"
#include "UI/Cars/PhotoPlate.h"
#include "UI/Cars/Rarity.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Kit/Shine.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

Ref<TextureImage> Picture(ObjectArg frame) {
    auto raw = U::Stretch(U::New("Raw", frame))->Add<TextureImage>();
    raw->object().Add<CoverFit>();
    return raw;
}

// White leaves the texture's own colours and also makes a picture opaque that was transparent
// while it waited.
void Put(Ref<TextureImage> raw, const TexturePtr& texture) {
    raw->SetTexture(texture);
    raw->SetColor(White);
}

// A photo that was at hand shows at once; one that had to be fetched fades in.
CarPhotos::Got Shows(Ref<TextureImage> raw, std::shared_ptr<bool> building, Action arrived = {}) {
    // Everything is captured by value, since the caller has returned when a fetched photo comes.
    // The flag is behind a shared pointer so that this copy sees the caller set it to false; a
    // plain bool would stay true and nothing would ever fade.
    return [=](const TexturePtr& texture) {
        if (!raw) return;
        Put(raw, texture);
        if (arrived) arrived();
        if (*building) return;
        raw->SetColor(White.WithAlpha(0));
        // The picture may go away during these 0.3 seconds, so every step tests it again.
        Phone::I->Tween(0.3f, [raw](float t) {
            if (raw) raw->SetColor(White.WithAlpha(t));
        });
    };
}

// Darkens the lower part, so that plates and texts stand out.
void Shade(ObjectArg frame) {
    auto shade =
        U::Sprite(frame, Art::Gradient(Black.WithAlpha(0), Black.WithAlpha(0.45f)), {}, "Shade", false);
    shade->object().rect.SetAnchors({0, 0}, {1, 0.45f});
    shade->object().rect.SetOffsets({0, 0}, {0, 0});
}

ObjectRef Loading(ObjectArg frame) {
    auto shimmer = U::Stretch(U::New("Shimmer", frame));
    shimmer->Add<TextureImage>()->SetTexture(Shine(0.07f));
    shimmer->Add<Shimmer>();
    return shimmer;
}

}  // namespace

Ref<TextureImage> Ui::Photo(int model, int color, float h, float radius, const Car* car) {
    auto frame = U::Img(Root, T.card2, radius, "Photo");
    U::LE(frame, h);
    // Without a layout group in the root the height asked for above has nobody to apply it, so the
    // frame fills the root instead.
    if (!Root->Get<LayoutGroup>()) U::Stretch(frame);
    frame->object().Add<Mask>();
    auto raw = Picture(frame);
    // Transparent until there is a texture, so that the shimmer isn't covered by a blank white
    // picture.
    raw->SetColor(White.WithAlpha(0));

    const CarModel& m = Data::At(Data::Cars(), model);
    // Custom cars are drawn on the spot: they need no shimmer and no callback, and get no rarity
    // frame.
    if (m.custom) {
        Put(raw, CustomArt::Texture(m.art, color));
        Shade(frame);
    } else {
        auto loading = Loading(frame);
        auto building = std::make_shared<bool>(true);
        auto loaded = [loading] {
            if (loading) loading->Destroy();
        };
        // Two ways to end: the photo through Shows, or the drawing from the second callback. Both
        // remove the shimmer, and the drawing appears without a fade.
        CarPhotos::ForCar(m, Shows(raw, building, loaded), [=, body = m.body, look = CarPhotos::LookOf(m)] {
            if (!raw) return;
            raw->object().Get<CoverFit>()->drawing = true;
            Put(raw, Art::Car(body, color, look)->texture);
            loaded();
        });
        *building = false;
        Shade(frame);
        Rarity::Frame(frame, Rarity::Of(model), h);
    }
    if (!car || !car->registered) return raw;
    const bool shipped = m.custom || CarPhotos::Bundled(m);  // only of those it is known where their plate is
    // With a known place the plate is attached to the picture itself; otherwise it goes into a
    // corner of the frame.
    if (shipped && PlateBoxes::Has(m))
        PhotoPlate::Attach(raw, m, *car);
    else
        Widgets::CornerPlate(frame, car->plateNum, car->plateReg, h, Game::PlateKindOf(*car));
    return raw;
}

Ref<TextureImage> Ui::PropPhoto(int type, int seed, float h, float radius) {
    auto frame = U::Img(Root, T.card2, radius, "PropPhoto");
    U::LE(frame, h);
    frame->object().Add<Mask>();
    auto raw = Picture(frame);
    // The drawing is there from the start, so no shimmer is needed and it simply stays if no photo
    // comes.
    Put(raw, Art::Building(Data::At(Data::Props(), type).cat, seed)->texture);
    auto building = std::make_shared<bool>(true);
    CarPhotos::ForProp(type, seed, Shows(raw, building));
    *building = false;
    Shade(frame);
    return raw;
}

ObjectRef Ui::Plate(Text num, Text reg, float w, int kind, bool sweep) {
    auto holder = U::New("PlateHolder", Root);
    // Keeps the proportions 520 to 112: a width of 130 gives a height of 28.
    U::LE(holder, {.h = w * 112 / 520, .w = w, .flexW = 0});
    MetalPlate::Build(holder, num, reg, w, sweep, kind);
    return holder;
}

ObjectRef Ui::Avatar(int style, Text name, float size, bool ring) {
    auto holder = U::New("Avatar", Root);
    U::LE(holder, {.h = size, .w = size, .flexW = 0});
    Widgets::AvatarInto(holder, style, name, size, ring);
    return holder;
}
