// The tables of the administration's chips: categories and states of tickets, colours of nicks.
#include <algorithm>

#include "Apps/Qel/Kit.h"
#include "Engine/Strings.h"

using namespace Engine;

namespace QelUi {

// Keeps the tables of ticket categories and status colours and draws chips from them and from the
// nick palette. Category and status numbers are clamped into range before they index a table, so
// an unknown one shows the nearest entry. The style lookups share one search that matches one
// column of the palette and returns another. The pickers keep no state: the caller passes the
// current choice and is told of a new one through a callback. The position in Cats is the category
// number, so reordering it relabels existing tickets.
const std::array<Category, Tickets::Categories> Cats = {{{"Ошибка", Ic::Warn},
                                                         {"Вопрос", Ic::Info},
                                                         {"Предложение", Ic::Spark},
                                                         {"Жалоба на игрока", Ic::Hand},
                                                         {"Оплата и покупки", Ic::Card},
                                                         {"Аккаунт", Ic::User}}};

namespace {

// Indexed by the same number as Tickets::StatusNames, so the two must keep one order.
constexpr std::array<Color, Tickets::Statuses> statusColors = {Signal::Amber, Signal::Blue, Signal::Green,
                                                               Signal::Red};

// A status of -1 becomes 0, and one past the end becomes the last.
size_t StatusOf(int32_t status) {
    return static_cast<size_t>(std::clamp<int32_t>(status, 0, Tickets::Statuses - 1));
}

// The two pointers to members name the column to search and the column to return. The match is
// exact, and a value that is not in the palette gives an empty string.
std::string Found(std::string_view text, std::string_view NickPaint::* by,
                  std::string_view NickPaint::* wanted) {
    const auto* style = std::ranges::find(NickPaints, text, by);
    return style == NickPaints.end() ? "" : std::string(style->*wanted);
}

}  // namespace

const Category& CatOf(int32_t category) {
    return Cats[static_cast<size_t>(std::clamp<int32_t>(category, 0, Tickets::Categories - 1))];
}

Color StatusColor(int32_t status) { return statusColors[StatusOf(status)]; }

void StatusChip(Ui& ui, int32_t status) {
    ui.Chip(Tickets::StatusNames[StatusOf(status)], StatusColor(status));
}

void PickChip(Ui& row, std::string_view text, int size, bool on, Action pick) {
    U::Clickable(row.Chip(text, on ? row.T.accent : Grey, {.solid = on, .textSize = size}), std::move(pick));
}

void CatChips(Ui& ui, int32_t selected, std::function<void(int32_t)> pick) {
    Ui row = ui.In(ui.Flow());
    // Starts at -1, which means all topics and is passed to pick like a real category. It is named
    // separately because CatOf would clamp it to category 0.
    for (int32_t i = -1; i < Tickets::Categories; i++) {
        const auto name = i < 0 ? "Все темы" : CatOf(i).name;
        PickChip(row, name, 12, i == selected, [=] { pick(i); });
    }
}

std::string StyleHex(std::string_view id) { return Found(id, &NickPaint::key, &NickPaint::hex); }
// Lower case because the name is put in the middle of a sentence, as in AskStyle.
std::string StyleName(std::string_view id) {
    return Strings::Lower(Found(id, &NickPaint::key, &NickPaint::name));
}
// The search is case-sensitive, so the input is raised first: "#ff8a80" is looked up as "#FF8A80".
// Palette entries must therefore be in upper case.
std::string StyleId(std::string_view hex) {
    return Found(Strings::Upper(hex), &NickPaint::hex, &NickPaint::key);
}

void StyleChips(Ui& ui, std::string_view current, bool none, std::function<void(const std::string&)> pick) {
    Ui row = ui.In(ui.Flow());
    if (none) PickChip(row, "Без цвета", 13, current.empty(), [=] { pick(""); });
    for (auto& style : NickPaints) {
        // A selected chip is filled with its own colour, and white and gold are too light for the
        // usual ink, so only these two switch to black, and only while selected.
        const bool on = style.key == current, light = style.key == "white" || style.key == "gold";
        const auto ink = on && light ? MaybeColor(Black) : MaybeColor();
        U::Clickable(row.Chip(style.name, U::Hex(style.hex), {.ink = ink, .solid = on, .textSize = 13}),
                     [pick, id = std::string(style.key)] { pick(id); });
    }
}

}  // namespace QelUi
