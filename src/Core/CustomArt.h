// CustomArt: the bodies of cars that players design themselves.
#pragma once
#include <array>

#include "Core/Painting.h"

namespace CustomArt {

inline constexpr std::array<std::string_view, 8> Styles{"Бизнес-седан", "Фастбэк", "Кроссовер", "Минивэн",
                                                        "Хэтчбек",      "Седан",   "Суперкар",  "Пикап"};
inline constexpr std::array<std::string_view, 8> StyleDesc{
    "Вертикальная решётка, длинная база — для директоров и VIP-такси",
    "Седан с покатой крышей — спортивный силуэт на каждый день",
    "Высокая посадка и багажник — самый ходовой класс",
    "Семь мест и рейлинги — для больших семей и трансферов",
    "Компактный, дерзкий, с красными суппортами",
    "Классический седан — город, такси, служебные авто",
    "Среднемоторный суперкар с антикрылом — для рекордов",
    "Двойная кабина и кузов — работа и отдых без компромиссов"};
inline constexpr std::array<int32_t, 8> GameBody{0, 0, 2, 2,
                                                 1, 0, 0, 2};  // what a car of that style counts as

// The car from the side in one of the paint colours of Art. Any two numbers give a picture.
Engine::TexturePtr Texture(int32_t style, int32_t color);
Painting Picture(int32_t style, int32_t color);  // any thread

}  // namespace CustomArt
