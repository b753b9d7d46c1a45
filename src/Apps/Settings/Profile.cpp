// The player as others see him, and the papers that carry his name.
#include "Apps/Settings/SettingsApp.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Session.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

// Builds the player's page from six parts drawn one after another: portrait, photo, avatar styles,
// ID, name and signature, papers. The parts read Game::S, Net and AvatarPhotos and share nothing
// else. Choosing a style is the one change made to Game::S here; names and the signature are left
// to the sheets that the rows open. A change is seen once the page is built again, which the style
// tap asks for itself.
constexpr int32_t AvatarStyles = 12;

void Portrait(Ui& ui) {
    auto row = ui.Row(120, 0, Align::MiddleCenter);
    ui.In(row).Avatar(Game::S->avatar, Widgets::PlayerName(), 110, true);
    ui.W(Strings::Literal(Game::FullName()), 20, U::Wt::SemiBold, {}, Align::MiddleCenter);
    ui.W(Game::Reg().name + " · уровень " + std::to_string(Game::S->level), 13, U::Wt::Regular, ui.T.sub,
         Align::MiddleCenter);
}

// While a photo is loading, the first button says so and is disabled. The second appears only when
// there is a photo to remove.
void Photo(Ui& ui) {
    const bool busy = AvatarPhotos::Busy, has = AvatarPhotos::Mine != nullptr;
    auto row = ui.In(ui.Row(44, 8));
    row.FlexButton(busy  ? "Загружаем…"
                   : has ? "Сменить фото"
                         : "Загрузить фото",
                   AvatarPhotos::Pick, {.icon = Ic::Camera, .enabled = !busy, .h = 44, .textSize = 15});
    if (has)
        row.FlexButton("Удалить фото", AvatarPhotos::Remove, Btn::Glass,
                       {.icon = Ic::Trash, .h = 44, .textSize = 15});
    ui.Sub(
        "Фото видят другие игроки в чатах, профиле, топах и на ReruDuvoе. Без фото показывается стиль "
        "аватара ниже.",
        11);
}

// Every style gets a ring, but it is transparent unless the style is the current one. The avatar
// is 50 wide in a ring of 56, which leaves a rim of 3.
void Style(const Ui& grid, int32_t style) {
    auto cell = U::New("Style" + std::to_string(style), grid.Root);
    const bool current = Game::S->avatar == style;
    auto ring = U::Img(cell, current ? grid.T.accent : Clear, 28, "Ring");
    U::Place(ring, 0.5f, 0.5f, 0, 0, 56, 56);
    auto avatar = U::Place(U::New("Avatar", ring), 0.5f, 0.5f, 0, 0, 50, 50);
    Widgets::AvatarInto(avatar, style, Widgets::PlayerName(), 50);
    // Holds a copy of the grid, because the tap comes after the page is built. Without the refresh
    // the ring would stay on the old style.
    U::Clickable(ring, [grid, style] {
        Game::S->avatar = style;
        grid.Refresh();
    });
}

void Styles(Ui& ui) {
    ui.Section("Стиль аватара");
    const Ui grid = ui.In(ui.Grid(6, 56, 8));
    // The styles are numbered from 0 to 11, and this number is what is stored as the avatar.
    for (int32_t style = 0; style < AvatarStyles; style++) Style(grid, style);
}

// The ID comes from the server's record of the player, so without one the card is left out.
void PlayerId(Ui& ui) {
    if (!Net::Me) return;
    auto card = ui.In(ui.Card(14, 4));
    auto row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Key, U::Hex("#0A84FF"));
    row.TwoLine("ID " + std::to_string(Net::Me->id),
                "Выдаётся один раз и не меняется никогда — по нему вас находят администрация и игроки", 15);
}

void Signs(Ui& ui) {
    ui.Section("Ник и подпись");
    auto list = ui.List();
    list.Item(Ic::Edit, ui.T.accent, "Ник и ФИО",
              Strings::Literal(Widgets::PlayerName()) + " · ник раз в сутки, отчество — когда угодно",
              "изменить", SettingsApp::NickSheet);
    list.Item(Ic::Spark, U::Hex("#A855F7"), "Оформление ника", "Примерка цвета и префикса", "открыть",
              [ui] { ui.Push("Оформление ника", SettingsApp::NickStyle); });
    list.Item(Ic::Signature, ui.T.accent, "Электронная подпись",
              Game::S->signature.empty() ? "Не поставлена" : "Стоит на документах и в сертификате ЭЦП",
              "заново", SettingsApp::SignSheet);
}

void Papers(Ui& ui) {
    const auto documents = [] { Phone::I->OpenApp(AppId::Docs); };
    const auto& state = *Game::S;
    ui.Section("Данные");
    auto list = ui.List();
    // The action is taken by value, so it can be moved into the list. Rows given an empty one just
    // show their value.
    auto row = [&](Ic icon, const char* title, const std::string& value, const char* right, Action action) {
        list.Item(icon, ui.T.accent, title, value, right, std::move(action));
    };
    row(Ic::User, "ФИО", Strings::Literal(Game::FullName()), "изменить", SettingsApp::NickSheet);
    row(Ic::Clock, "Дата рождения", state.birth, "", {});
    row(Ic::Doc, "Водительское удостоверение", state.licenseNo, "", documents);
    // The serial is derived from the licence number each time and not stored, so it stays the same
    // as long as that number does.
    row(Ic::Signature, "Сертификат ЭЦП", Widgets::SerialFor(state.licenseNo), "", documents);
    row(Ic::Pin, "Регион", Game::Reg().name, "", {});
}

}  // namespace

void SettingsApp::Profile(Ui& ui) {
    // The list sets the order on the page. Its type is deduced from the functions, so a new part
    // must have the same signature as the rest.
    for (auto part : {Portrait, Photo, Styles, PlayerId, Signs, Papers}) part(ui);
}
