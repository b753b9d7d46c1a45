// MetalPlate: a car's number plate as a small embossed sign.
//
//     auto plate = MetalPlate::Build(holder, "А777АА", "77", 230);
//     plate->Set("О001ОО", "99");
//     plate->Roll("М777ММ", "77", 4, [] { ... });   // its characters turn until they stop there
#pragma once
#include <array>

#include "UI/U.h"

class PlateView;

namespace MetalPlate {

inline constexpr float Ratio = 0.21538462f;  // height ÷ width

Ref<PlateView> Build(ObjectArg holder, std::string_view num, std::string_view reg, float w, bool sweep = true,
                     int kind = 0);
// Special plates have faces of their own: 1 police, 2 army, 3 security service, 4 taxi.
bool DarkKind(int kind);
SpritePtr Face();
SpritePtr Band();  // the light that sweeps over it

}  // namespace MetalPlate

class PlateView : public Engine::Component {
  public:
    void Set(std::string_view num, std::string_view reg);
    // To a new number of that tier (0 to 4), and then `done`. The finish of a rare one is a feast.
    void Roll(std::string_view num, std::string_view reg, int tier, Action done = {});
    void Celebrate(int tier);  // only the glow of that feast
    bool Rolling() const;

  private:
    friend class PlateRoll;
    friend struct PlateBuilder;
    friend Ref<PlateView> MetalPlate::Build(ObjectArg, std::string_view, std::string_view, float, bool, int);
    void LayoutRegion(int n);
    void SweepNow();
    Ref<Engine::Text> Twin(Ref<Engine::Text> text) const;  // another like it, in the same cell
    static void Put(Ref<Engine::Text> text, std::string_view character);
    static float Fit(Ref<Engine::Text> text);  // how much a wide letter is narrowed

    float w_ = 0, h_ = 0;
    Color ink_;
    std::array<Ref<Engine::Text>, 6> number_;
    std::array<Ref<Engine::Text>, 3> region_;
};
