// PhotoPlate: the player's own number plate on the photo of his car, bent so that it sits where the photo's
// own plate is. It follows the photo when that is resized or cut.
//
//     PhotoPlate::Attach(raw, Game::M(*car), *car);
#pragma once
#include <memory>

#include "Engine/Image.h"
#include "Game/Records.h"
#include "UI/Cars/PlateBoxes.h"

class PhotoPlate : public Engine::Component {
  public:
    // Nothing without a number, or without a place for it.
    static void Attach(Engine::Ref<Engine::TextureImage> raw, const CarModel& model, const Car& car);
    static void Attach(Engine::Ref<Engine::TextureImage> raw, const CarModel& model, const std::string& num,
                       const std::string& reg, int kind = 0);

    void OnLaidOut() override;

  private:
    void Put(const PlateBoxes::Quad& quad);
    void Bend(Engine::Object& holder, const PlateBoxes::Quad& corners, Engine::Box flat) const;

    std::string num_, reg_;
    int kind_ = 0;
    PlateBoxes::Quads boxes_;
    Engine::Ref<Engine::TextureImage> photo_;
    Engine::Vec2 size_;
    Engine::Box window_;
    std::weak_ptr<Engine::Texture> texture_;
    std::vector<Engine::Ref<Engine::Object>> made_;
};

// Bends a graphic from a flat place on the photo to four corners there.
class QuadWarp : public Engine::VertexEffect {
  public:
    Engine::Ref<Engine::Object> photo;
    Engine::Box flat;          // both from the photo's lower left corner
    PlateBoxes::Quad corners;  // upper left, upper right, lower right, lower left
    void Change(Engine::VertexList& list) override;
};
