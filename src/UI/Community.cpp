/*
 * Shows links to the game's two communities and opens them outside the game. One table holds their
 * looks and their open functions, and both Row and Section are built by walking it. A tap runs the
 * entry's function, which reads the address from the settings at that moment and hands it to the
 * device.
 */
#include "UI/Community.h"

#include "Engine/Device.h"
#include "Engine/Prefs.h"
#include "UI/Phone.h"

using namespace Engine;

namespace Community {
namespace {

// Holds plain pointers, so the texts must be literals or otherwise outlive the table.
struct Place {
    const char *tag, *color, *title, *sub;
    void (*open)();
};
// The order here is the order on screen. A new entry appears in the pills and in the section
// without further changes.
constexpr Place places[] = {
    {"VK", "#0077FF", "ВКонтакте", "Новости, конкурсы и обсуждения", OpenVk},
    {"TG", "#229ED9", "Telegram", "Обновления и чат игроков", OpenTelegram},
};

void Open(const std::string& setting) {
    const auto address = Prefs::Text(setting);
    // An empty address also goes through OpenPage; the toast tells the two failures apart
    // afterwards. Without a phone the failure stays silent.
    if (!Device::OpenPage(address) && Phone::I)
        Phone::I->Toast(
            address.empty() ? "В этой сборке нет адреса сообщества" : "Не удалось открыть страницу", true);
}

void Tag(ObjectArg parent, const Place& place, float size, float radius, int textSize) {
    auto tag = U::Img(parent, U::Hex(place.color), radius, "Tag");
    // No flexible width, so the layout can't stretch the square.
    U::LE(tag, {.h = size, .w = size, .flexW = 0, .minH = size});
    U::Stretch(U::TxtW(tag, place.tag, textSize, White, Align::MiddleCenter, U::Wt::Bold));
}

void Link(Ui& ui, const Place& place) {
    auto row = ui.In(ui.Row(56, 12));
    Tag(row.Root, place, 42, 12, 15);
    row.TwoLine(place.title, place.sub, 15);
    const Color color = U::Hex(place.color);
    auto open = U::Img(row.Root, U::A(color, 0.18f), 15, "Open");
    U::LE(open, {.h = 30, .w = 92, .flexW = 0, .minH = 30});
    U::Stretch(U::TxtW(open, "Открыть", 13, Lerp(color, White, 0.25f), Align::MiddleCenter, U::Wt::Bold));
    // The whole row takes the tap; the "open" label is only drawn.
    U::Clickable(row.Root, place.open);
}

}  // namespace

void OpenVk() { Open("vk_url"); }
void OpenTelegram() { Open("tg_url"); }

ObjectRef Row(ObjectArg parent, float height) {
    auto row = U::New("Community", parent);
    U::HL(row, 8, 0, 0, 0, 0, Align::MiddleCenter, true);
    U::LE(row, height);
    for (auto& place : places) {
        auto pill = U::Img(row, U::A(White, 0.1f), height / 2, "Btn");
        U::LE(pill, height, -1, 1);
        auto inner = U::Stretch(U::New("Row", pill));
        U::HL(inner, 8, 0, 0, 0, 0, Align::MiddleCenter);
        // Leaves 7 above and below the tag: a row of 44 gets a tag of 30.
        Tag(inner, place, height - 14, 7, 11);
        U::TxtW(inner, place.title, 14, White, Align::MiddleLeft, U::Wt::SemiBold)->SetWrap(false);
        U::Clickable(pill, place.open);
    }
    return row;
}

void Section(Ui& ui) {
    ui.Section("Сообщество");
    auto card = ui.In(ui.Card(14, 10));
    for (auto& place : places) Link(card, place);
}

}  // namespace Community
