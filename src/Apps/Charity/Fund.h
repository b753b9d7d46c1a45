// What both tabs of the fund share.
#pragma once
#include "Net/Wire/WireCharity.h"
#include "UI/Lux.h"
#include "UI/Online/Answer.h"

namespace Fund {

inline constexpr const LuxMetal& M = LuxMetal::Gold;
inline constexpr Color Rose = U::Hex("#FF8FA8"), GoldHi = U::Hex("#F4DFA4"), CardTop = U::Hex("#1C0F14"),
                       CardBottom = U::Hex("#080406");

// One answer for both tabs: the reply to a donation is put here too, which updates the board as
// well.
extern Answer<NCharityRes> fund;

// Both ends count. A rank of 0, which stands for no place, gives false.
inline bool Patron(int32_t rank) { return rank >= 1 && rank <= NCharityDonor::Patrons; }
void Give(Ui& ui, const NCharityRes& state);
void Board(Ui& ui, const NCharityRes& state);

}  // namespace Fund
