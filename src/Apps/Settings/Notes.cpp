// Which notes reach the player.
#include <algorithm>

#include "Apps/Settings/SettingsApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// Those whose notes are on at first, then all others by name
std::vector<AppId> Apps() {
    // The defaults keep their own order at the top. Their number marks where sorting begins: with
    // five of them, the sort touches the apps from index 5 on.
    auto apps = Game::NotifyDefault();
    const auto named = static_cast<std::ptrdiff_t>(apps.size());
    // Adds every app that is not among the defaults, except the settings themselves.
    for (int32_t i = 0; i < AppCount; ++i)
        if (AppId app{i}; app != AppId::Settings && !std::ranges::count(apps, app)) apps.push_back(app);
    std::sort(apps.begin() + named, apps.end(),
              [](AppId a, AppId b) { return Strings::CompareRussian(AppTitle(a), AppTitle(b)) < 0; });
    return apps;
}

// Keeps both lists in step. The app is erased first, so muting it twice leaves one entry, and
// unmuting needs nothing more.
void Mute(AppId app, bool muted) {
    for (auto* list : {&Game::S->muted, &Game::S->silenced}) {
        std::erase(*list, int32_t(app));
        if (muted) list->push_back(int32_t(app));
    }
}

// A locked app says that its notes stay on and gets no switch, whatever the muted list holds.
void AppRow(Ui list, AppId app) {
    const bool locked = Game::NotifyLocked(app), muted = std::ranges::count(Game::S->muted, int32_t(app)) > 0;
    auto shell = list.Row(-1, 12);
    shell->Get<LayoutGroup>()->SetPadding({0, 0, 8, 8});
    U::LE(shell, {.minH = 54});
    Ui row = list.In(shell);
    row.Icon(Art::AppIcon(app), 34);
    row.TwoLine(AppTitle(app),
                locked  ? "Всегда включены — сообщения администрации"
                : muted ? "Выключены"
                        : "Баннеры, звуки, наклейки",
                15);
    if (locked) return;
    // The switch means "on" while the list means "muted", hence both negations. The refresh renews
    // the line under the title.
    row.Toggle(!muted, [list, app](bool on) {
        Mute(app, !on);
        list.Refresh();
    });
}

}  // namespace

void SettingsApp::Notifications(Ui& ui) {
    // These two switches write straight to the state and need no refresh, as no text on the page
    // depends on them.
    ui.List().Toggle(Ic::Eye, U::Hex("#3B82F6"), "Показ миниатюр", "Текст уведомлений на экране блокировки",
                     Game::S->previews, [](bool on) { Game::S->previews = on; });
    ui.List().Toggle(Ic::Gavel, U::Hex("#F59E0B"), "Штрафы", "Новые штрафы и их оплата — в любом приложении",
                     Game::S->notifyFines, [](bool on) { Game::S->notifyFines = on; });
    ui.Section("Приложения");
    auto list = ui.List();
    for (AppId app : Apps()) AppRow(list.Custom(), app);
}
