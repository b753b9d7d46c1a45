/*
 * Fits a picture of a car into a given room: a drawing goes in at once, and a photo replaces it if
 * it arrives while the picture is still fully transparent.
 */
#include "UI/Reveal/CarPicture.h"

#include "Game/Tables/Data.h"
#include "UI/Cars/CarPhotos.h"

using namespace Engine;

static void Put(Ref<TextureImage> image, const TexturePtr& texture, Vec2 room) {
    image->SetTexture(texture);
    const auto w = static_cast<float>(texture->Width()), h = static_cast<float>(texture->Height());
    // A 600 by 300 texture in a room of 300 by 172 is halved to 300 by 150. The lower bound of 1
    // avoids division by zero.
    const float scale = std::min(room.x / std::max(w, 1.0f), room.y / std::max(h, 1.0f));
    image->object().rect.SetSizeDelta(Vec2{w, h} * scale);
}

Ref<TextureImage> CarPicture(ObjectArg parent, const Car& car, Vec2 room) {
    const CarModel& model = Data::At(Data::Cars(), car.model);
    auto image = U::New("Car", parent)->Add<TextureImage>();
    image->SetColor(White.WithAlpha(0));
    Put(image, Art::Car(model.body, car.color, CarPhotos::LookOf(model))->texture, room);
    // A photo that comes when the car is seen already would make it jump.
    CarPhotos::ForCar(model, [=](const TexturePtr& photo) {
        if (image && photo && image->GetColor().a == 0) Put(image, photo, room);
    });
    return image;
}
