// NickLook: how a player's name looks: the colour of his role, a colour and a prefix of his own, and the pill
// with the rank of a member of the staff.
//
//     NickLook::Row(column, player.nick, 14, White, 0, player.px, player.pc, player.nc);
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "Net/Wire/WireStaff.h"
#include "UI/U.h"

namespace NickLook {

using Paint = NickPaint;
inline constexpr std::span<const Paint> Palette{NickPaints.data(),
                                                7};  // the colours a player may choose from

// The colour of a name by role (1 VIP, 2 staff) and, for the staff, by rank; others get one by their id.
Color NameColor(int64_t player);
Color RoleColor(int32_t role, int64_t player, int32_t rank = 0);
void RoleRing(ObjectArg avatar, int32_t role, float size, int32_t rank = 0);

// Ranks of the staff: 1 to 7, 0 = none. `deputy`: of the chief administrator, with rank 6.
int32_t Pos(int32_t sr, int32_t sl);
std::string RankName(int32_t rank, bool deputy = false);  // "" without a title
Color RankColor(int32_t rank);
Color RankFill(int32_t rank);  // of its pill

// Widths on one line; the bold font unless another is given
float TextW(std::string_view text, int size, Engine::FontPtr font = {});
float PillW(std::string_view text, int size);

// Placed by their upper left corner inside the parent; y grows upwards. None without a title.
ObjectRef RankPill(ObjectArg parent, int32_t rank, Vec2 place, int size, bool deputy = false);
ObjectRef Pill(ObjectArg parent, std::string_view text, Color color, Vec2 place, int size);
ObjectRef Frame(ObjectArg parent, Color color, Vec2 place, Vec2 size);
// The whole name: rank, prefix and nick. `prefixHex` and `nickHex` may be empty.
ObjectRef Row(ObjectArg parent, std::string_view nick, int size, Color color, int32_t rank,
              std::string_view prefix, std::string_view prefixHex, std::string_view nickHex,
              bool deputy = false);

}  // namespace NickLook
