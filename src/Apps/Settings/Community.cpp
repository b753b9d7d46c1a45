// The game's communities outside it.
#include <array>

#include "Apps/Settings/SettingsApp.h"
#include "Engine/Device.h"
#include "Engine/Prefs.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// The address is a function, not a text: the table can stay constexpr while the link is read from
// Prefs when it is needed.
struct Place {
    const char *tag, *color, *title, *sub;
    std::string (*url)();
};
// The order matters: VisitVk takes entry 0 and VisitTg entry 1.
constexpr std::array<Place, 2> Places{{
    {"VK", "#0077FF", "ВКонтакте", "Новости, конкурсы и обсуждения", SettingsApp::VkUrl},
    {"TG", "#229ED9", "Telegram", "Обновления и чат игроков", SettingsApp::TgUrl},
}};

void Visit(const std::string& title, const std::string& url) {
    // An empty address is an expected state and gets a plain message; only a browser that fails to
    // open is shown as an error.
    if (url.empty()) return Phone::I->Toast("Сообщество «" + title + "» ещё не открыто");
    if (!Device::OpenPage(url)) Phone::I->Toast("Не удалось открыть браузер", true);
}

// A coloured square with the link's two letters.
Ref<Image> Tag(ObjectArg parent, std::string_view name, std::string_view tag, Color color, float side,
               float radius, int size) {
    auto badge = U::Img(parent, color, radius, name);
    // Zero flex keeps the badge square when the row has width to spare.
    U::LE(badge, {.h = side, .w = side, .flexW = 0});
    U::Stretch(U::TxtW(badge, tag, size, White, Align::MiddleCenter, U::Wt::Bold));
    return badge;
}

void Pill(ObjectArg row, const Place& place, float h) {
    auto pill = U::Img(row, White.WithAlpha(0.1f), h / 2, "Btn");
    // Zero width with equal flex makes the pills share the row evenly, however long their titles
    // are.
    U::LE(pill, {.h = h, .w = 0, .flexW = 1, .minW = 0});
    auto inner = U::Stretch(U::New("Row", pill));
    U::HL(inner, 8, 0, 0, 0, 0, Align::MiddleCenter);
    // Leaves 7 above and below the badge: a pill 44 high gets one of 30.
    Tag(inner, "Tag", place.tag, U::Hex(place.color), h - 14, 7, 11);
    auto title = U::TxtW(inner, place.title, 14, White, Align::MiddleLeft, U::Wt::SemiBold);
    title->SetWrap(false);
    U::LE(title, {.flexW = 0});
    // The reference outlives the call only because Places is static; an entry from a local list
    // would have to be copied. The address is read at the tap.
    U::Clickable(pill, [&place] { Visit(place.title, place.url()); });
}

}  // namespace

std::string SettingsApp::VkUrl() { return Prefs::Text("community_vk"); }
std::string SettingsApp::TgUrl() { return Prefs::Text("community_tg"); }

void SettingsApp::VisitVk() { Visit(Places[0].title, VkUrl()); }
void SettingsApp::VisitTg() { Visit(Places[1].title, TgUrl()); }

void SettingsApp::Community(Ui& ui) {
    ui.Section("Сообщество");
    Ui card = ui.In(ui.Card(14, 10));
    for (auto& place : Places)
        Link(card, place.tag, U::Hex(place.color), place.title, place.sub, place.url());
}

void SettingsApp::Link(Ui& ui, const std::string& tag, Color color, const std::string& title,
                       const std::string& sub, const std::string& url) {
    Ui row = ui.In(ui.Row(56, 12));
    Tag(row.Root, "Badge", tag, color, 42, 12, 15);
    row.TwoLine(title, sub, 15);
    auto open = U::Img(row.Root, color.WithAlpha(0.18f), 15, "Open");
    U::LE(open, {.h = 30, .w = 92, .flexW = 0, .minH = 30});
    U::Stretch(U::TxtW(open, "Открыть", 13, Lerp(color, White, 0.25f), Align::MiddleCenter, U::Wt::Bold));
    // Everything is copied, since the strings belong to the caller. Unlike in Pill, the address is
    // the one read when the page was built.
    U::Clickable(row.Root, [=] { Visit(title, url); });
}

ObjectRef SettingsApp::CommunityRow(ObjectArg parent, float h) {
    auto row = U::New("Community", parent);
    U::HL(row, 8, 0, 0, 0, 0, Align::MiddleCenter, true);
    U::LE(row, h);
    for (auto& place : Places) Pill(row, place, h);
    return row;
}
