/*
 * Shows the game's update page over the phone and clears away old downloads. Show asks for the
 * version, makes the root with its ground and back key, and calls Rebuild, which fills in the
 * page; the same Rebuild runs again when the version check has answered. The page is in one of
 * three states: still checking, a new version, or up to date. root is shared by them all and is
 * empty while no page is open, which is what Rebuild and Close test first.
 */
#include "UI/Online/Updater.h"

#include <utility>

#include "Engine/Canvas.h"
#include "Engine/Files.h"
#include "Engine/Prefs.h"
#include "Engine/Resources.h"
#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "Game/Player/Rating.h"
#include "Net/Link/Versions.h"
#include "UI/Kit/ScrollColumn.h"
#include "UI/Motion/Ease.h"
#include "UI/Online/StatusScreens.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"

using namespace Engine;

namespace Updater {
namespace {

ObjectRef root;        // the open page
bool reqMode = false;  // it was opened because the server demands an update
constexpr Color Blue = U::Hex("#0A84FF"), CardColor = U::Hex("#1C1C1E");
const Color Sub = White.WithAlpha(0.55f);
constexpr float BarHeight = 44;

void NavBar(ObjectArg page) {
    auto bar = U::TopStrip(U::New("Nav", page), Phone::I->StatusH, BarHeight);
    U::Stretch(U::TxtW(bar, "Обновление ПО", 17, White, Align::MiddleCenter, U::Wt::SemiBold));
    // No way back while the update is demanded. Both flags are needed: if the check finds that the
    // demand has been dropped, the next Rebuild brings the button back. The back key in Show
    // follows the same rule.
    if (reqMode && Net::UpdateRequired) return;
    auto back = U::Img(bar, Clear, 0, "Back");
    U::Place(back, 0, 0.5f, 8, 0, 110, BarHeight);
    U::Place(U::Sprite(back, Icons::Get(Ic::ChevronL), Blue), 0, 0.5f, 0, 0, 22, 22);
    U::Stretch(U::TxtW(back, "Назад", 17, Blue, Align::MiddleLeft, U::Wt::Regular), 24);
    U::Clickable(back, Close);
}

void GameIcon(ObjectArg row) {
    auto icon = U::Img(row, U::Hex("#2C2C2E"), 14, "Icon");
    U::LE(icon, {.h = 64, .w = 64, .flexW = 0});
    icon->object().Add<Mask>();
    if (auto logo = Resources::Picture("VendaroBrand/logo"))
        U::Stretch(U::New("Logo", icon))->Add<TextureImage>()->SetTexture(logo);
}

void NewVersion(Ui& ui) {
    // Rebuild comes here only when Available is true, and that includes VersionInfo being there.
    const auto& info = *Net::VersionInfo;
    const auto store = Game::StoreName(), newest = info.Newest();
    Ui card = ui.In(ui.Card(16, 12, CardColor, 16, false));
    Ui head = card.In(card.Row(64, 14));
    GameIcon(head.Root);
    auto lines = U::New("Lines", head.Root);
    U::VL(lines, 2, 0, 0, 6, 6);
    // The text takes the width that the 64 wide icon leaves over; a minimum of 0 lets long lines
    // shrink to it instead of widening the row.
    U::LE(lines, {.w = 0, .flexW = 1, .minW = 0});
    Ui facts = head.In(lines);
    facts.W("Вендаро Diza " + Strings::Literal(newest), 17, U::Wt::SemiBold, White);
    if (!Net::StoreUrl().empty()) facts.W("Обновление в " + store, 14, U::Wt::Regular, Sub);
    facts.W("Сейчас установлена " + Net::Version, 13, U::Wt::Regular, Sub);
    card.W(info.notes.empty() ? "Исправления ошибок и улучшения. Прогресс сохраняется."
                              : Strings::Literal(info.notes),
           15, U::Wt::Regular, White);

    // The button and the explanation both speak of the store, so without its address the page ends
    // with the notes.
    if (Net::StoreUrl().empty()) return;
    ui.Button("Обновить в " + store, OpenStore, {.icon = Ic::Down, .h = 52, .textSize = 17});
    ui.W("Обновление устанавливается через " + store +
             ": откроется страница игры — нажмите «Обновить». Прогресс хранится на сервере и никуда не "
             "пропадёт.",
         13, U::Wt::Regular, Sub, Align::UpperCenter);
}

void UpToDate(Ui& ui) {
    ui.Space(120);
    auto row = U::New("Check", ui.Root);
    U::LE(row, 60);
    U::Place(U::Sprite(row, Icons::Get(Ic::Check), U::Hex("#30D158")), 0.5f, 0.5f, 0, 0, 60, 60);
    ui.W("Вендаро Diza " + Net::Version, 20, U::Wt::SemiBold, White, Align::MiddleCenter);
    ui.W("Установлена последняя версия игры.", 15, U::Wt::Regular, Sub, Align::MiddleCenter);
}

// Adds the Group that Close fades out later, so a page must have come through here before it is
// closed.
void RiseIn(ObjectRef page) {
    auto group = page->Add<Group>();
    group->SetAlpha(0);
    Phone::I->Tween(0.25f, [=](float t) {
        // The page can be destroyed within the quarter of a second that this runs.
        if (!page) return;
        group->SetAlpha(t);
        // It starts 40 away and slows down as it arrives: at t = 0.5 the ease gives 0.875, which
        // leaves an offset of -5 at half opacity.
        page->rect.SetPosition({0, -40 * (1 - Ease::OutCubic(t))});
    });
}

}  // namespace

// A demanded update counts even when UpdateAvailable says no, but without the version details
// there is nothing to show yet.
bool Available() { return Net::VersionInfo && (Net::UpdateAvailable() || Net::UpdateRequired); }

void Show(bool required) {
    if (!Phone::I) return;
    if (root) root->Destroy();
    // Rebuild is the callback, so the answer refreshes whatever page is open by then and does
    // nothing if it has been closed.
    Net::CheckVersion(Rebuild);
    root = U::Stretch(U::New("Updater", Phone::I->TopLayer()));
    root->MoveToFirst();
    auto ground = U::Img(root, Black, 0, "Bg");
    ground->SetTouchable(true);
    U::Stretch(ground);
    BackKey::On(root, [] {
        if (!reqMode || !Net::UpdateRequired) Close();
    });
    RiseIn(root);
    // Must be set before Rebuild, because NavBar decides by it whether there is a way back.
    reqMode = required;
    Rebuild();
}

void Rebuild() {
    if (!root) return;
    // Only the contents are replaced. The ground, the back key and the opening motion belong to
    // root, so an answer that arrives does not start the motion again.
    if (auto old = root->Find("Page")) old->Destroy();
    auto page = U::Stretch(U::New("Page", root));
    NavBar(page);
    // The notes may be longer than the screen.
    auto area = U::Stretch(U::New("Area", page), 0, Phone::I->StatusH + BarHeight);
    auto column = ScrollColumn(area, 14, {16, 16, 12, Phone::I->BottomSafe + 12})->content;
    static const auto theme = Theme::Make("#0A84FF", "#0A84FF", "#0A3A8F", "#0A0B0F", "#15171C");
    Ui ui(column, theme);
    if (!Net::VersionInfo)
        ui.W("Проверяем обновления…", 15, U::Wt::Regular, Sub, Align::MiddleCenter);
    else if (Available())
        NewVersion(ui);
    else
        UpToDate(ui);
}

void Close() {
    // root is emptied before the fade begins. A second Close then finds nothing to do, a late
    // version answer does not refill the fading page, and Show can open a new one meanwhile.
    auto page = std::exchange(root, {});
    if (!page) return;
    BackKey::Off(page);
    Phone::I->Tween(
        0.2f,
        [page](float t) {
            if (page) page->Get<Group>()->SetAlpha(1 - t);
        },
        [page] {
            if (page) page->Destroy();
        });
}

void OpenStore() { NetUi::OpenStore(); }

void Cleanup() {
    static bool cleaned = false;
    // Later calls in the same run of the program return here.
    if (std::exchange(cleaned, true)) return;
    // The prefix is 8 characters long, so "vendaro-1.apk" is tested as "1.apk" and removed, while
    // "vendaro-notes.txt" stays. The prefix is tested first, since substr(8) throws on a shorter
    // name.
    for (auto& name : Files::List(Files::Cache()))
        if (name.starts_with("vendaro-") && Strings::Contains(name.substr(8), ".apk"))
            Files::Remove(Files::Cache() + "/" + name);
    // Without the key there is nothing to save, which spares a write.
    if (!Prefs::Has("upd_pending")) return;
    Prefs::Delete("upd_pending");
    Prefs::Save();
}

}  // namespace Updater
