// The colours of the chat window. What a player's role does to his name is in UI/Online/NickLook.h.
#pragma once
#include "UI/U.h"

namespace TgChat {

inline constexpr Color Bg = U::Hex("#0E1621"), Bar = U::Hex("#17212B"), Field = U::Hex("#242F3D"),
                       Blue = U::Hex("#5EB5F7"), Sub = U::Hex("#7F91A4"), Text = U::Hex("#F5F5F5");

// Bubbles, from top to bottom
struct Shade {
    Color top, bottom;
};
inline constexpr Shade OutFill{U::Hex("#2B5278"), U::Hex("#2B5278")},
    InFill{U::Hex("#182533"), U::Hex("#182533")}, VipFill{U::Hex("#423514"), U::Hex("#2B230F")},
    AdminFill{U::Hex("#3F1B20"), U::Hex("#2B1417")}, ModFill{U::Hex("#163049"), U::Hex("#102235")},
    ChiefFill{U::Hex("#1A1013"), U::Hex("#0D0A0C")};
inline constexpr Color OutTime = U::Hex("#7DA8D3"), InTime = U::Hex("#6D7F8F"), ReadTick = U::Hex("#64B5EF");
inline constexpr Color VipGold = U::Hex("#FFC93C"), AdminRed = U::Hex("#FF4D4F"), ModBlue = U::Hex("#7DD3FC");

// Cards and gifts
inline constexpr Color NeonGreen = U::Hex("#39FF88"), NeonRed = U::Hex("#FF2D55"),
                       NeonGold = U::Hex("#FFC93C"), Fact = U::Hex("#C9D1DB"), Citation = U::Hex("#E8C766"),
                       ClubGold = Citation;

}  // namespace TgChat
