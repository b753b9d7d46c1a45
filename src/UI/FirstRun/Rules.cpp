/*
 * Lays out the game rules in one column: a short summary, the sections with their items, and the
 * scale of penalties. The sections come from `All` and the penalties from `Scale`; the helpers
 * above Render build the headers, groups and rows. Presets and Reason serve those who punish: the
 * first lists the tagged items, the second words the reason. Render only adds to the column, so
 * the caller must give it an empty one to avoid a second copy.
 */
#include "UI/FirstRun/Rules.h"

#include "Engine/Strings.h"
#include "UI/Ui.h"

using namespace Engine;

namespace Rules {
namespace {

const Color Card = U::Hex("#1C1C1E"), Sub = U::Hex("#98989F"), Body = U::Hex("#EBEBF5"),
            Hair = U::Hex("#38383A");

// `inset` is taken off on each side: a badge of 22 with 4 holds an icon of 14, one of 30 with 6 an
// icon of 18.
ObjectRef Badge(ObjectArg parent, Ic icon, Color color, float size, float radius, float inset) {
    auto badge = U::Img(parent, color, radius, "Badge");
    U::LE(badge, {.h = size, .w = size, .flexW = 0});
    U::Stretch(U::Sprite(badge, Icons::Get(icon)), inset, inset, inset, inset);
    return &badge->object();
}

// The colour matters only with an icon, as the title is grey in either case.
void Header(ObjectArg column, std::string_view title, MaybeIcon icon = {}, Color color = White) {
    U::LE(U::New("Space", column), 8);
    auto row = U::New("Header", column);
    U::HL(row, 8, 4, 4);
    U::LE(row, 26);
    if (icon) Badge(row, *icon, color, 22, 6, 4);
    auto text = U::TxtW(row, Strings::Upper(title), 13, Sub, Align::MiddleLeft, U::Wt::SemiBold);
    U::LE(text, {.w = 0, .flexW = 1, .minW = 0});
}

// The rows touch each other, as the spacing is 0; what parts them is Line.
ObjectRef Group(ObjectArg column) {
    auto group = U::Img(column, Card, 12, "Group");
    U::VL(group, 0);
    return &group->object();
}

// The group lays out the holder, 1 high, and the hair is stretched inside it. That lets it begin
// 16 from the left, level with the padding of the rows, which a direct child of the group could
// not do by itself.
void Line(ObjectArg group) {
    auto line = U::New("Line", group);
    U::LE(line, 1);
    U::Stretch(U::Img(line, Hair), 16);
}

void TwoTexts(ObjectArg row, float spacing, std::string_view title, std::string_view text) {
    auto column = U::New("Col", row);
    U::VL(column, spacing);
    // Takes the width left over beside the icon or dot, so that long texts wrap.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    U::TxtW(column, title, 15, White, Align::MiddleLeft, U::Wt::SemiBold);
    U::TxtW(column, text, 13, Sub, Align::MiddleLeft, U::Wt::Regular);
}

void Short(ObjectArg group, Ic icon, std::string_view color, std::string_view title, std::string_view line) {
    auto row = U::New("Short", group);
    U::HL(row, 12, 16, 16, 10, 10);
    Badge(row, icon, U::Hex(color), 30, 8, 6);
    TwoTexts(row, 1, title, line);
}

void Row(ObjectArg group, const Item& item, Color color, const Ui& ui) {
    auto stack = U::New("Item", group);
    U::VL(stack, 6, 16, 16, 12, 12);
    auto top = U::New("Top", stack);
    U::HL(top, 8);
    U::LE(top, 22);
    auto code = U::TxtW(top, item.code, 15, color, Align::MiddleLeft, U::Wt::Bold);
    U::LE(code, {.w = 34, .flexW = 0});
    // The empty flexible space pushes the penalty to the right edge; an item without a penalty
    // gets no chip.
    ui.In(top).Flex();
    if (!item.penalty.empty()) ui.In(top).Chip(item.penalty, SevColor(item.sev), {.textSize = 11});
    auto text = U::TxtW(stack, item.text, 15, Body, Align::UpperLeft, U::Wt::Regular);
    text->SetLineSpacing(1.1f);
}

void ScaleRow(ObjectArg group, const Measure& measure) {
    auto row = U::New("Measure", group);
    U::HL(row, 12, 16, 16, 11, 11);
    U::LE(U::Img(row, SevColor(measure.sev), 5, "Dot"), {.h = 10, .w = 10, .flexW = 0});
    TwoTexts(row, 2, measure.name, measure.text);
}

void Foot(ObjectArg column, std::string_view text) {
    U::TxtW(column, text, 12, Sub, Align::UpperLeft, U::Wt::Regular)->SetLineSpacing(1.1f);
}

void NewNotice(Ui& ui) {
    Ui card = ui.In(ui.Card(14, 6, U::Hex("#0A2540"), 14, false));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Megaphone, U::Hex("#0A84FF"), 34, {.solid = true});
    auto text =
        row.W("В версии 1.2.8 появились Правила игры. Прочитайте их и нажмите «Принимаю», чтобы продолжить.",
              13, U::Wt::Medium, Body, Align::MiddleLeft);
    U::LE(text, {.w = 0, .flexW = 1, .minW = 0});
}

// These lines are written by hand and not taken from `All`, so a change in the rules must be
// carried over here as well.
void InShort(ObjectArg column) {
    Header(column, "Коротко");
    auto group = Group(column);
    Short(group, Ic::Heart, "#FF375F", "Уважайте других", "Без оскорблений, угроз, спама и рекламы");
    Line(group);
    Short(group, Ic::Swap, "#30D158", "Не обманывайте",
          "Обещали в сделке — выполняйте. Крупное — через нотариуса");
    Line(group);
    Short(group, Ic::Shield, "#BF5AF2", "Играйте честно", "Никаких читов, багов, дюпов и твинков");
    Line(group);
    Short(group, Ic::Gavel, "#FF9F0A", "Слушайте администрацию", "QEL никогда не спрашивает ваш пароль");
}

}  // namespace

const std::vector<Preset>& Presets() {
    // Built at the first call and kept, so the returned reference stays good. Items without a tag
    // are left out.
    static const auto presets = [] {
        std::vector<Preset> named;
        for (auto& section : All)
            for (auto& item : section.items)
                if (!item.tag.empty()) named.push_back({item.code, item.tag});
        return named;
    }();
    return presets;
}

// Code "2.1" and name "Спам" give "Нарушение п. 2.1 Правил игры: спам".
std::string Reason(std::string_view code, std::string_view name) {
    return "Нарушение п. " + std::string(code) + " Правил игры: " + Strings::Lower(name);
}

// From 3 up it is red, 2 is orange, 1 is yellow, and 0 or less is grey.
Color SevColor(int32_t sev) {
    return U::Hex(sev >= 3 ? "#FF453A" : sev == 2 ? "#FF9F0A" : sev == 1 ? "#FFD60A" : "#8E8E93");
}

void Render(ObjectArg column, bool isNew) {
    Ui ui(column, Theme::Make("#0A84FF", "#1C1C1E", "#000000", "#000000", "#1C1C1E"));
    U::TxtW(column, "Правила игры", 30, White, Align::UpperLeft, U::Wt::Bold);
    U::TxtW(column, "Вендаро Diza в России · редакция от " + std::string(Updated), 13, Sub, Align::UpperLeft,
            U::Wt::Regular);
    // `isNew` adds this notice and changes nothing else.
    if (isNew) NewNotice(ui);
    InShort(column);

    for (auto& section : All) {
        const Color color = U::Hex(section.color);
        Header(column, section.title, section.icon, color);
        auto group = Group(column);
        for (auto& item : section.items) {
            // The first item is known by its address, so the loop must go by reference: a copy
            // would never match. The line comes before each item but the first, which leaves none
            // at the top or bottom of the group.
            if (&item != section.items.data()) Line(group);
            Row(group, item, color, ui);
        }
    }

    Header(column, "Меры наказания", Ic::Warn, U::Hex("#FF453A"));
    auto group = Group(column);
    for (auto& measure : Scale) {
        // The same test by address, here against the start of the scale.
        if (&measure != Scale.data()) Line(group);
        ScaleRow(group, measure);
    }
    Foot(column,
         "За повторное нарушение мера ужесточается. Все решения записываются в журнал администрации.");
    Foot(column,
         "Увидели нарушение? Пожалуйтесь в профиле игрока или напишите в QEL → «Новое». Правила являются "
         "частью Пользовательского соглашения.");
}

}  // namespace Rules
