// The tables of the administration's chips: categories and states of tickets, colours of nicks.
#include <algorithm>

#include "Apps/Qel/Kit.h"
#include "Engine/Strings.h"

using namespace Engine;

namespace QelUi {

const std::array<Category, Tickets::Categories> Cats = {{{"Ошибка", Ic::Warn},
                                                         {"Вопрос", Ic::Info},
                                                         {"Предложение", Ic::Spark},
                                                         {"Жалоба на игрока", Ic::Hand},
                                                         {"Оплата и покупки", Ic::Card},
                                                         {"Аккаунт", Ic::User}}};

namespace {

constexpr std::array<std::string_view, Tickets::Statuses> statusColors = {"#FBBF24", "#60A5FA", "#4ADE80",
                                                                          "#F87171"};
constexpr Color Grey = U::Hex("#64748B");

size_t StatusOf(int32_t status) {
    return static_cast<size_t>(std::clamp<int32_t>(status, 0, Tickets::Statuses - 1));
}

void PickChip(Ui& row, std::string_view text, Color color, bool on, MaybeColor ink, int size, Action pick) {
    U::Clickable(row.Chip(text, color, ink, size, on), std::move(pick));
}

std::string Found(std::string_view text, std::string_view NickPaint::*by,
                  std::string_view NickPaint::*wanted) {
    const auto* style = std::ranges::find(NickPaints, text, by);
    return style == NickPaints.end() ? "" : std::string(style->*wanted);
}

}  // namespace

const Category& CatOf(int32_t category) {
    return Cats[static_cast<size_t>(std::clamp<int32_t>(category, 0, Tickets::Categories - 1))];
}

Color StatusColor(int32_t status) { return U::Hex(statusColors[StatusOf(status)]); }

void StatusChip(Ui& ui, int32_t status) {
    ui.Chip(Tickets::StatusNames[StatusOf(status)], StatusColor(status), {}, 12);
}

void CatChips(Ui& ui, int32_t selected, std::function<void(int32_t)> pick) {
    Ui row = ui.In(ui.Flow(6));
    for (int32_t i = -1; i < Tickets::Categories; i++) {
        const bool on = i == selected;
        PickChip(row, i < 0 ? "Все темы" : CatOf(i).name, on ? ui.T.accent : Grey, on,
                 on ? MaybeColor(White) : MaybeColor(), 12, [=] { pick(i); });
    }
}

std::string StyleHex(std::string_view id) { return Found(id, &NickPaint::key, &NickPaint::hex); }
std::string StyleName(std::string_view id) {
    return Strings::Lower(Found(id, &NickPaint::key, &NickPaint::name));
}
std::string StyleId(std::string_view hex) {
    return Found(Strings::Upper(hex), &NickPaint::hex, &NickPaint::key);
}

void StyleChips(Ui& ui, std::string_view current, bool none, std::function<void(const std::string&)> pick) {
    Ui row = ui.In(ui.Flow(6));
    if (none)
        PickChip(row, "Без цвета", current.empty() ? ui.T.accent : Grey, current.empty(),
                 current.empty() ? MaybeColor(White) : MaybeColor(), 13, [=] { pick(""); });
    for (auto& style : NickPaints) {
        const bool on = style.key == current, light = style.key == "white" || style.key == "gold";
        PickChip(row, style.name, U::Hex(style.hex), on,
                 on ? MaybeColor(light ? Black : White) : MaybeColor(), 13,
                 [pick, id = std::string(style.key)] { pick(id); });
    }
}

}  // namespace QelUi
