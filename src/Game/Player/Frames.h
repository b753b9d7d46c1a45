// Frames: what players wear around their avatars. The pictures are painted by tools/pictures/frames.cpp; the
// server keeps the ids for ever.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Frames {

struct Def {
    std::string_view id, name;
    float k = 0;  // the picture's side, where the avatar's is 1.08
    std::string_view glow;
};

// clang-format off
inline constexpr std::array<Def, 19> All{{  // for everybody
    {"f01", "Кремль", 2.149f, "#E53935"},    {"f02", "Капитал", 1.825f, "#22C55E"},
    {"f03", "Гонщик", 1.968f, "#E5E7EB"},    {"f04", "ДПС", 1.89f, "#3B82F6"},
    {"f05", "Новый год", 2.128f, "#BFDBFE"}, {"f06", "Курорт", 2.041f, "#F59E0B"},
    {"f07", "Сити", 2.027f, "#94A3B8"},      {"f08", "Дрифт", 1.966f, "#C026D3"},
    {"f09", "Сафари", 1.835f, "#D6A35C"},    {"f10", "Роскошь", 1.998f, "#E8C766"},
    {"f11", "Неон", 2.196f, "#A855F7"},      {"f12", "Механик", 2.194f, "#EF4444"},
    {"f13", "Особняк", 1.946f, "#D4AF37"},   {"f14", "Заправка", 1.968f, "#22C55E"},
    {"f15", "Осень", 1.947f, "#F97316"},     {"f16", "Лёд", 2.003f, "#7DD3FC"},
    {"f17", "Стрит", 2.08f, "#EC4899"},      {"f18", "Миллионер", 2.029f, "#EAB308"},
    {"f19", "Триколор", 1.94f, "#EF4444"},
}};
inline constexpr Def Vip{"vip", "VIP", 1.96f, "#F4C542"};
inline constexpr std::array<Def, 6> Ranks{{  // of the staff
    {"r1", "Модератор", 1.792f, "#38BDF8"},         {"r2", "Мл. Администратор", 1.798f, "#3B82F6"},
    {"r3", "Администратор", 1.809f, "#A855F7"},     {"r4", "Сл. Администратор", 1.811f, "#EC4899"},
    {"r5", "Ст. Администратор", 1.809f, "#EF4444"}, {"r6", "Гл. Администратор", 1.824f, "#F4C542"},
}};
// clang-format on
inline constexpr std::string_view None = "none";  // the player took his off; "" = he has chosen none yet

inline const Def* Find(std::string_view id) {
    if (id == Vip.id) return &Vip;
    if (auto def = std::ranges::find(All, id, &Def::id); def != All.end()) return &*def;
    if (auto def = std::ranges::find(Ranks, id, &Def::id); def != Ranks.end()) return &*def;
    return nullptr;
}
inline bool Has(std::string_view id) { return Find(id) != nullptr; }
inline std::string Name(std::string_view id) {
    const auto def = Find(id);
    return def ? std::string(def->name) : "";
}
// Of a rank of the staff, 1 and above; "" without one
inline std::string RankId(int32_t rank) { return rank < 1 ? "" : "r" + std::to_string(std::min(rank, 6)); }

}  // namespace Frames
