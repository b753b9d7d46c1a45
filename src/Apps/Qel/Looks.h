// Looks: the colours of the administration's app and the themes of its sheets. No page of it mixes its own; what is
// well, wrong or new on a player's card has the phone's colours, Signal (UI/Theme.h). Kit.h has what is made of them.
#pragma once
#include "UI/Lux.h"
#include "UI/Ui.h"

namespace QelUi {

extern const Theme th, StaffTheme, AccountsTheme;
inline const LuxMetal& PM = LuxMetal::Platinum;

// Glass, and the three colours of the northern lights over it
inline constexpr Color Au1 = U::Hex("#6D7CFF"), Au2 = U::Hex("#A78BFA"), Au3 = U::Hex("#22D3EE"),
                       GTop = U::Hex("#151826"), GBot = U::Hex("#0A0B12"), PanelTop = U::Hex("#13151D"),
                       PanelBottom = U::Hex("#08090C"), Mut = U::Hex("#8C93AD"), Faint = U::Hex("#5A6079");

// Icons, chips and figures
inline constexpr Color Ok = U::Hex("#22C55E"), Amber = U::Hex("#F59E0B"), Bad = U::Hex("#EF4444"),
                       Sky = U::Hex("#38BDF8"), Muted = U::Hex("#94A3B8"), Grey = U::Hex("#64748B"),
                       Mint = U::Hex("#34D399"), Pay = U::Hex("#10B981"), Teal = U::Hex("#14B8A6"),
                       Ice = U::Hex("#64D2FF"), Azure = U::Hex("#0EA5E9"), Blue = U::Hex("#0A84FF"),
                       Pink = U::Hex("#F472B6"), Orange = U::Hex("#F97316"), Gold = U::Hex("#E8C766"),
                       Brass = U::Hex("#C9A227"), VipGold = U::Hex("#FFC93C");

// Cards that stand out
namespace Paper {
inline constexpr Color Danger = U::Hex("#3B1215"), Mark = U::Hex("#2A1306"), Money = U::Hex("#0E1A14"),
                       Rejected = U::Hex("#2A1214"), Solved = U::Hex("#0E2417"), Idea = U::Hex("#1F1A0B"),
                       Note = U::Hex("#2A2408"), Support = U::Hex("#1B1A3A"), Desk = U::Hex("#15122E"),
                       Frost = U::Hex("#0B2533"), Talk = U::Hex("#0E1621");
}
inline constexpr Color DangerInk = U::Hex("#FCA5A5"), FrostInk = U::Hex("#7DD3FC");

}  // namespace QelUi
