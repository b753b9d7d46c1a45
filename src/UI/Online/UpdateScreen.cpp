// A new version: required, or only there.
#include "Core/Art.h"
#include "Engine/Device.h"
#include "Engine/Resources.h"
#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "Game/Player/Rating.h"
#include "Game/Records.h"
#include "Net/Link/Versions.h"
#include "UI/Online/ScreenFrame.h"
#include "UI/Online/StatusScreens.h"
#include "UI/Phone.h"
#include "UI/Phone/Aurora.h"

using namespace Engine;

namespace NetUi {
namespace {

// The caller names the field by a member pointer, as in InfoText(&NVersionRes::min). Before the
// version details are here the result is empty, just as for a field the server left empty.
std::string InfoText(std::string NVersionRes::* field) {
    return Net::VersionInfo ? (*Net::VersionInfo).*field : "";
}

void Logo(Ui& ui) {
    auto icon = U::Img(ScreenFrame::IconRow(ui, 112, "IconRow"), U::Hex("#1C1C1E"), 26, "Icon");
    U::Place(icon, 0.5f, 0.5f, 0, 0, 112, 112);
    // The picture is clipped by the mask to the tile's rounded corners. Without the picture a car
    // icon is drawn, 26 in from each side.
    if (auto logo = Resources::Picture("VendaroBrand/logo")) {
        icon->object().Add<Mask>();
        U::Stretch(U::New("Logo", icon))->Add<TextureImage>()->SetTexture(logo);
    } else {
        U::Stretch(U::Sprite(icon, Icons::Get(Ic::Car), ui.T.accent), 26, 26, 26, 26);
    }
    Ui::Border(icon, 26, 0.15f);
}

// In a card 340 wide the key has the room from 16 to 220 and the value from 140 to 324. The two
// ranges overlap, so keep the labels short.
void Line(ObjectArg card, std::string_view key, std::string_view value, Color color, bool separator) {
    auto row = U::New("Row", card);
    U::LE(row, 48);
    U::Stretch(U::TxtW(row, key, 16, White, Align::MiddleLeft, U::Wt::Regular), 16, 0, 120, 0);
    U::Stretch(U::TxtW(row, Strings::Literal(value), 16, color, Align::MiddleRight, U::Wt::SemiBold), 140, 0,
               16, 0);
    if (separator) U::BottomStrip(U::Img(row, U::A(White, 0.1f), 0, "Sep"), 0, 1, 16, 0);
}

// Fixed at 340 with no flexible width, the same width as the column of UpdateScreen.
ObjectRef Card(Ui& ui, std::string_view name) {
    auto card = U::Img(ui.Root, U::A(U::Hex("#1C1C1E"), 0.92f), 16, name);
    U::LE(card, {.w = 340, .flexW = 0});
    return &card->object();
}

// The player's own version is known at once, the others only with VersionInfo. Without a minimum
// there are two rows, and the second gets no separator because nothing follows it.
void Versions(Ui& ui, Color own) {
    auto card = Card(ui, "Versions");
    U::VL(card, 0);
    const auto least = InfoText(&NVersionRes::min);
    const auto newest = Net::VersionInfo ? Net::VersionInfo->Newest() : "";
    Line(card, "Ваша версия", Net::Version, own, true);
    Line(card, "Новая версия", newest.empty() ? "загружаем…" : newest, U::Hex("#30D158"), !least.empty());
    if (!least.empty()) Line(card, "Минимальная", least, U::A(White, 0.6f), false);
}

void Notes(Ui& ui) {
    const auto notes = InfoText(&NVersionRes::notes);
    if (notes.empty()) return;
    auto card = Card(ui, "Notes");
    U::VL(card, 4, 16, 16, 12, 12);
    U::TxtW(card, "ЧТО НОВОГО", 12, U::A(White, 0.5f), Align::MiddleLeft, U::Wt::SemiBold);
    U::TxtW(card, Strings::Literal(notes), 14, White, Align::UpperLeft, U::Wt::Regular);
}

void CheckAgain() {
    Net::CheckVersion([] {
        // The answer comes later, and the phone may be gone by then. UpdateRequired is read only
        // now, after the check has had its chance to change it.
        if (!Phone::I) return;
        if (!Net::UpdateRequired) return Phone::I->Toast("Версия актуальна");
        // Names the minimum and not the newest version, since the minimum is enough to be let in
        // again.
        Phone::I->Toast("Нужна версия " + (Net::VersionInfo ? Net::VersionInfo->min : "новее"), true);
    });
}

}  // namespace

void OpenStore() {
    // The page is tried even without a phone; only the message about a failure needs one.
    if (!Device::OpenPage(Net::StoreUrl()) && Phone::I) Phone::I->Toast("Не удалось открыть магазин", true);
}

// The argument changes the heading, the text and the colour of the player's own version, red when
// he must update and orange when he may. The parts and their order stay the same.
ObjectRef UpdateScreen(ObjectRef parent, bool required) {
    auto root = ScreenFrame::Root(parent, "Update", "#000000");
    // Found by the name that ScreenFrame::Root gives its background. The aurora and the dark
    // gradient go inside it, so that they lie behind the column and the white text stays readable.
    auto ground = root->Find("Bg");
    Aurora::Create(ground, 0.5f, {"#0A84FF", "#5E5CE6", "#30D158", "#64D2FF", "#020409"});
    U::Stretch(U::Sprite(ground, Art::Gradient(U::A(Black, 0.35f), U::A(Black, 0.8f)), {}, "Dim", false));

    auto theme = Theme::Make("#0A84FF", "#0A84FF", "#0B2A40", "#000000", "#1C1C1E");
    auto ui = ScreenFrame::Column(root, theme, {0, 10}, 340, 12);
    Logo(ui);
    ui.W(required ? "Требуется обновление" : "Доступно обновление", 26, U::Wt::Bold, White,
         Align::MiddleCenter);
    ui.W(required
             ? "Эта версия игры устарела и больше не подключается к серверу. Обновите «Вендаро Diza», чтобы "
               "продолжить — прогресс сохранится."
             : "Вышла новая версия «Вендаро Diza».",
         14, U::Wt::Regular, U::A(White, 0.7f), Align::MiddleCenter);
    Versions(ui, U::Hex(required ? "#FF453A" : "#FF9F0A"));
    Notes(ui);
    // Without a store address there would be nothing to open, so only the button that checks again
    // is left.
    if (!Net::StoreUrl().empty())
        ui.Button("Обновить в " + Game::StoreName(), OpenStore, {.icon = Ic::Down, .h = 52, .textSize = 17});
    ui.Button("Проверить снова", CheckAgain, Btn::Glass, {.icon = Ic::Swap, .h = 44});
    return root;
}

void UpdatePrompt() {
    // There is nothing to announce until the version details are here.
    if (!Net::VersionInfo) return;
    auto& info = *Net::VersionInfo;
    auto text = "Ваша версия: " + Net::Version + "\nНовая версия: " + info.latest +
                (info.notes.empty() ? "" : "\n\n" + info.notes);
    // "Позже" has no action of its own and is put in unconditionally, so the alert can be
    // dismissed even when there is no store button.
    std::vector<AlertButton> buttons{{"Позже", {}, Btn::Ghost}};
    if (!Net::StoreUrl().empty())
        buttons.push_back({"Обновить в " + Game::StoreName(), OpenStore, Btn::Primary});
    Phone::I->Alert("Доступно обновление", Strings::Literal(text), buttons);
}

}  // namespace NetUi
