/*
 * Builds the pages that stand over the phone while the server cannot be played with, and hands
 * them to the phone as callbacks. InstallStatusScreens fills PhoneHooks with conditions paired
 * with builders, so the screens are not called directly here. A builder makes a root with
 * ScreenFrame, lays a column on it and adds the parts in the order they are to appear. Texts that
 * depend on the link are registered with ui.Live, which reads the Net state again while the screen
 * stands.
 */
#include "UI/Online/StatusScreens.h"

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Net/Link/Channels.h"
#include "Net/Link/ConnDiag.h"
#include "Net/Link/Link.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/Community.h"
#include "UI/Online/LoginForm.h"
#include "UI/Online/NetHelp.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/RepairAnim.h"
#include "UI/Online/ReportForm.h"
#include "UI/Online/ScreenFrame.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"

using namespace Engine;

namespace NetUi {
namespace {

constexpr float CommunityHeight = 40;

Theme BlueTheme() { return Theme::Make("#0A84FF", "#0A84FF", "#0B2A40", "#000000", "#1C1C1E"); }

}  // namespace

// No connection -------------------------------------------------------------------------------------------

namespace {

// The last error goes on a second line, and only when there is one: not busy with the error
// "timeout" gives "Сервер не отвечает", a line break and "timeout".
std::string LinkStatus() {
    std::string status = Net::Busy ? "Подключаемся к серверу…" : "Сервер не отвечает";
    return Net::LastError.empty() ? status : status + "\n" + Net::LastError;
}

// Takes a function rather than a string, because the text has to be asked for again later. The
// first call fills the label at once, so it is not blank until the first refresh.
void AddLiveText(Ui& ui, int size, U::Wt weight, Color color, std::string (*text)()) {
    auto label = ui.W(Strings::Literal(text()), size, weight, color, Align::MiddleCenter);
    // Captured by copy: the callback runs long after this function has returned, and its
    // parameters are gone by then.
    ui.Live([=] { label->SetText(Strings::Literal(text())); }, 0.5f);
}

// For developers: another server's address
void AddressPanel(Ui& ui) {
    // The input and the button share this string, and their callbacks keep it alive after the
    // function returns. Typing changes only this copy; the link gets the address when the button
    // is pressed.
    auto url = std::make_shared<std::string>(Net::Url());
    auto panel = U::New("Adv", ui.Root);
    U::VL(panel, 8);
    auto inner = ui.In(panel);
    inner.Input("http://IP:5080", *url, [=](const std::string& text) { *url = text; },
                {.limit = 80, .icon = Ic::Globe});
    inner.Button("Сохранить адрес", [=] { Net::SetUrl(*url); }, Btn::Glass, {.icon = Ic::Check, .h = 44});
    // Folded away at first. The link below captures the panel and turns its active state round at
    // each tap.
    panel->SetActive(false);
    auto link = ui.W("Адрес сервера", 13, U::Wt::Medium, ui.T.accent2, Align::MiddleCenter);
    U::Link(link, [panel] { panel->SetActive(!panel->Active()); });
}

}  // namespace

ObjectRef BlockScreen(ObjectRef parent) {
    auto theme = Theme::Make("#2AABEE", "#1D6FA5", "#0B2A40", "#07090D", "#12151B");
    auto root = ScreenFrame::Root(parent, "NoNet");
    U::Place(U::Sprite(root, Art::Glow(), U::A(theme.accent, 0.25f), "Glow"), 0.5f, 0.5f, 0, 160, 520, 520);
    auto ui = ScreenFrame::Column(root, theme, {0, 10}, 364, 10);
    auto wifi =
        ScreenFrame::RoundIcon(ui, {.icon = Ic::Wifi, .size = 88, .inset = 22, .tint = theme.accent2});
    wifi->object().Add<Pulse>();
    Ui::Border(wifi->object().Parent(), 44, 0.12f);
    ui.W("Нет подключения", 26, U::Wt::Bold, White, Align::MiddleCenter);
    ui.W(
        "Вендаро Diza — онлайн-игра: торги, сделки и деньги живут на сервере. Проверьте интернет — игра "
        "продолжится сама, как только связь появится.",
        14, U::Wt::Regular, theme.sub, Align::MiddleCenter);
    NetHelp::Card(ui);
    AddLiveText(ui, 12, U::Wt::Medium, theme.sub2, LinkStatus);
    AddLiveText(ui, 10, U::Wt::Regular, U::A(theme.sub2, 0.8f), Net::Diag);
    DiagCard(ui.Root, theme);
    ui.Button("Повторить",
              [] {
                  // The diagnosis is run again along with the new attempt, so that its findings
                  // belong to this attempt and not to the one before.
                  Net::Reconnect();
                  ConnDiag::Run();
              },
              {.icon = Ic::Swap});
    ServerBadge(ui.Root, true);
    ReportForm(ui);
    Community::Row(ui.Root, CommunityHeight);
    // The address field is added only in developer mode; other players have the retry button and
    // the help above.
    if (Net::DevMode()) AddressPanel(ui);
    return root;
}

// Maintenance ---------------------------------------------------------------------------------------------

namespace {

// The server's own words come first, with a blank line after them. Without any, the fixed text
// stands alone and no empty lines are left at the top.
std::string MaintenanceNote() {
    return (Net::MaintenanceText.empty() ? "" : Net::MaintenanceText + "\n\n") +
           "Сервер обновляется. Ваш прогресс в безопасности — игра откроется сама, как только работы "
           "закончатся.";
}

// The place is counted from the middle of the parent, and the sign of speed sets the direction of
// the turn.
void Gear(ObjectArg parent, std::string_view name, Color color, Vec2 place, float size, float speed) {
    auto gear = U::Sprite(parent, Icons::Get(Ic::Gear), color, name);
    U::Place(gear, 0.5f, 0.5f, place.x, place.y, size, size);
    gear->object().Add<Spin>()->speed = speed;
}

void RepairPicture(Ui& ui) {
    auto row = ScreenFrame::IconRow(ui, 120);
    auto picture = U::New("Repair", row);
    U::Place(picture, 0.5f, 0.5f, 0, 0, 150, 120);
    auto glow = U::Img(picture, U::A(ui.T.accent, 0.1f), 60, "Glow");
    U::Place(glow, 0.5f, 0.5f, -12, 0, 120, 120);
    glow->object().Add<Pulse>()->amount = 0.08f;
    // The gears turn opposite ways, and the smaller one faster, so that their rims seem to mesh:
    // 78 × 70 = 5460 against 50 × 110 = 5500. Whoever changes a size should change the speed with
    // it.
    Gear(picture, "Gear1", ui.T.accent, {-26, 6}, 78, -70);
    Gear(picture, "Gear2", U::Hex("#FFB340"), {26, -24}, 50, 110);
    auto wrench = U::Sprite(picture, Icons::Get(Ic::Wrench), U::Hex("#E5E7EB"), "Wrench");
    U::Place(wrench, 0.5f, 0.5f, 34, 26, 44, 44);
    picture->Add<RepairAnim>()->Init(&wrench->object(), ui.T.accent);
}

}  // namespace

ObjectRef MaintenanceScreen(ObjectRef parent) {
    auto theme = Theme::Make("#FF9F0A", "#FF9F0A", "#3A2506", "#000000", "#1C1C1E");
    auto root = ScreenFrame::Root(parent, "Maintenance");
    auto ui = ScreenFrame::Column(root, theme, {0, 20}, 350, 12);
    RepairPicture(ui);
    ui.W("Технические работы", 22, U::Wt::Bold, White, Align::MiddleCenter);
    auto run = ScreenFrame::Track(ui, 240, "Run");
    run->rect.SetSizeDelta({90, 6});
    // RunBar goes on the object two levels above the strip that Track returned, so this line
    // depends on how Track nests its objects. If that nesting changes, the count of Parent calls
    // must follow.
    run->Parent()->Parent()->Add<RunBar>()->bar = run;
    auto text = ui.W(Strings::Literal(MaintenanceNote()), 14, U::Wt::Regular, theme.sub, Align::MiddleCenter);
    // The note is put together again each time, so a MaintenanceText that arrives or changes while
    // the screen is up still gets shown.
    ui.Live([text] { text->SetText(Strings::Literal(MaintenanceNote())); }, 1);
    NetHelp::Card(ui);
    ui.Button("Проверить снова", Net::Reconnect, Btn::Glass, {.icon = Ic::Swap, .h = 44, .textSize = 15});
    ui.Caption("Новости — в наших сообществах")->SetAlign(Align::MiddleCenter);
    Community::Row(ui.Root, CommunityHeight);
    return root;
}

// Moved ---------------------------------------------------------------------------------------------------

ObjectRef MovedScreen(ObjectRef parent) {
    auto root = ScreenFrame::Root(parent, "Moved");
    auto ui = ScreenFrame::Column(root, BlueTheme(), {0, 20}, 350, 12);
    ScreenFrame::RoundIcon(ui, {.icon = Ic::Phone, .size = 88, .inset = 24, .tint = ui.T.accent});
    ui.W("Аккаунт открыт на другом телефоне", 22, U::Wt::Bold, White, Align::MiddleCenter);
    ui.W(
        "Вы вошли в этот аккаунт на другом устройстве, и прогресс переехал туда. Чтобы играть здесь, войдите "
        "снова — загрузится последнее сохранение с сервера.",
        14, U::Wt::Regular, ui.T.sub, Align::MiddleCenter);
    // The one way on from this screen: it has no retry button, since the session has gone to the
    // other phone and the player has to sign in again.
    CloudSave::LoginForm(ui);
    return root;
}

// What the phone asks -------------------------------------------------------------------------------------

void InstallStatusScreens() {
    // The list wants builders that take the layer alone, so this fixes the second argument of
    // UpdateScreen to true.
    const auto mustUpdate = [](ObjectRef layer) { return UpdateScreen(layer, true); };
    // The first two rows share a builder and differ only in VersionInfo. When the version details
    // arrive, the first condition turns false while the second still holds. Keep the narrower row
    // ahead of the wider one.
    PhoneHooks::ServerScreens = {
        {[] { return Net::UpdateRequired && !Net::VersionInfo; }, mustUpdate},  // built anew once it is known
        {[] { return Net::UpdateRequired; }, mustUpdate},
        {[] { return Net::Maintenance; }, MaintenanceScreen, true},
        {[] { return Net::Moved; }, MovedScreen},
        {[] { return Net::Banned; }, BanScreen},
    };
    // A link that has not been started counts as usable, so the phone is not told of a lost
    // connection before there was an attempt to connect.
    PhoneHooks::LinkUsable = [] { return !Net::Started() || Net::Playable(); };
    PhoneHooks::ShowOffline = BlockScreen;
    PhoneHooks::HelpTitle = NetHelp::Title;
    PhoneHooks::HelpText = NetHelp::Advice;
    PhoneHooks::UpdateAvailable = Net::UpdateAvailable;
    PhoneHooks::OfferUpdate = UpdatePrompt;
    // Asked for at each call instead of being stored here, because Net::Me can still be null at
    // installation; 0 stands for no player yet.
    PhoneHooks::PlayerId = [] { return Net::Me ? Net::Me->id : 0; };
}

}  // namespace NetUi
