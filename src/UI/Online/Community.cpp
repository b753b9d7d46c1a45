/*
 * Offers the game's communities as a card of full lines, a row of pills, or plain functions that
 * other screens give to their buttons. Each of them is drawn from or points into one constant
 * table, and each tap ends in Visit. Visit reads the address from the settings at that moment, so
 * an address that arrives after the screen was built works without a rebuild.
 */
#include "UI/Online/Community.h"

#include <array>

#include "Engine/Device.h"
#include "Engine/Prefs.h"
#include "UI/Phone.h"

using namespace Engine;

namespace Community {
namespace {

struct Place {
    const char *tag, *color, *title, *sub, *setting;
};
// VisitVk and VisitTg pick their entry by its index here, so the order matters. The cards and
// pills follow the same order.
constexpr std::array<Place, 2> Places{{
    {"VK", "#0077FF", "ВКонтакте", "Новости, конкурсы и обсуждения", "community_vk"},
    {"TG", "#229ED9", "Telegram", "Обновления и чат игроков", "community_tg"},
}};

void Visit(const Place& place) {
    const auto url = Prefs::Text(place.setting);
    if (url.empty()) return Phone::I->Toast("Сообщество «" + std::string(place.title) + "» ещё не открыто");
    if (!Device::OpenPage(url)) Phone::I->Toast("Не удалось открыть браузер", true);
}

// A coloured square with the link's two letters.
Ref<Image> Tag(ObjectArg parent, std::string_view name, std::string_view tag, Color color, float side,
               float radius, int size) {
    auto badge = U::Img(parent, color, radius, name);
    U::LE(badge, {.h = side, .w = side, .flexW = 0});
    U::Stretch(U::TxtW(badge, tag, size, White, Align::MiddleCenter, U::Wt::Bold));
    return badge;
}

// Zero width with a flexible share lets the pills of a row divide it evenly. The tag is 14 less
// than the height: in a pill of 40 it is 26, with 7 left above and below.
void Pill(ObjectArg row, const Place& place, float h) {
    auto pill = U::Img(row, White.WithAlpha(0.1f), h / 2, "Btn");
    U::LE(pill, {.h = h, .w = 0, .flexW = 1, .minW = 0});
    auto inner = U::Stretch(U::New("Row", pill));
    U::HL(inner, 8, 0, 0, 0, 0, Align::MiddleCenter);
    Tag(inner, "Tag", place.tag, U::Hex(place.color), h - 14, 7, 11);
    auto title = U::TxtW(inner, place.title, 14, White, Align::MiddleLeft, U::Wt::SemiBold);
    title->SetWrap(false);
    U::LE(title, {.flexW = 0});
    // Holding a reference is fine here: the entry belongs to the constant table, which lives as
    // long as the program.
    U::Clickable(pill, [&place] { Visit(place); });
}

void Line(Ui& ui, const Place& place) {
    const Color color = U::Hex(place.color);
    Ui row = ui.In(ui.Row(56, 12));
    Tag(row.Root, "Badge", place.tag, color, 42, 12, 15);
    row.TwoLine(place.title, place.sub, 15);
    auto open = U::Img(row.Root, color.WithAlpha(0.18f), 15, "Open");
    U::LE(open, {.h = 30, .w = 92, .flexW = 0, .minH = 30});
    U::Stretch(U::TxtW(open, "Открыть", 13, Lerp(color, White, 0.25f), Align::MiddleCenter, U::Wt::Bold));
    U::Clickable(row.Root, [&place] { Visit(place); });
}

}  // namespace

void VisitVk() { Visit(Places[0]); }
void VisitTg() { Visit(Places[1]); }

void Card(Ui& ui) {
    ui.Section("Сообщество");
    Ui card = ui.In(ui.Card(14));
    for (auto& place : Places) Line(card, place);
}

ObjectRef Row(ObjectArg parent, float h) {
    auto row = U::New("Community", parent);
    U::HL(row, 8, 0, 0, 0, 0, Align::MiddleCenter, true);
    U::LE(row, h);
    for (auto& place : Places) Pill(row, place, h);
    return row;
}

}  // namespace Community
