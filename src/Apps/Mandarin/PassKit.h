// PassKit: what the pages of the pass are made of beside the metal skin (UI/Lux.h): gold for VIP players,
// platinum for everybody.
#pragma once
#include <functional>

#include "Game/Fmt.h"
#include "Net/Wire/WirePass.h"
#include "UI/Lux.h"

namespace PassKit {

inline constexpr Color Gold = U::Hex("#D9B46A"), GoldHi = U::Hex("#F4DFA4"), Silver = U::Hex("#BFC6D0"),
                       Obsidian = U::Hex("#060709"), DarkText = U::Hex("#1B1407"), Dim{1, 1, 1, 0.48f},
                       Faint{1, 1, 1, 0.07f};

inline std::string Sums() {  // of a gift: "100 000 до 450 000 ₽"
    return Fmt::Num(NBpReq::LeastGift * 1000) + " до " + Fmt::Rub(NBpReq::MostGift * 1000);
}

inline const LuxMetal& Metal(bool gold) { return gold ? LuxMetal::Gold : LuxMetal::Platinum; }
inline Color Hi(bool gold) { return Metal(gold).hi; }

Ui GoldPanel(const Ui& ui, std::string_view top, std::string_view bottom,
             float spacing = 6);  // with falling snow
void SnowOver(ObjectArg area, int flakes, float brightest);
void Centred(const Ui& ui, const std::string& text, int size, Color color, U::Wt weight = U::Wt::Regular);
Ref<Engine::Text> LiveText(Ui& ui, ObjectArg parent, int size, Color color, Align align, U::Wt weight,
                           std::function<std::string()> text);  // looked at once a second
void LevelBar(Ui& ui, int64_t inside, int64_t need);
float Share(int64_t inside, int64_t need);  // 0..1; a level that needs nothing is full

// A photo of the model in a metal frame, or its drawing in the colour that the player gets
ObjectRef CarPhoto(ObjectArg parent, const NBpRew& car, bool gold, float radius, float dim);

std::string SeasonAt(int64_t time);               // "Сезон I · Зима 2027": the one that ends next
std::string Left(int64_t seconds);                // "2 д 4 ч", "1 ч 05 мин", "3 мин 07 с"
std::string Reset(const char* what, int64_t at);  // what is left until that time of the server

}  // namespace PassKit
