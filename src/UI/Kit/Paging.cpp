/*
 * Remembers by key how many rows of a list are shown. A list asks PageSize for the number and ends
 * with MoreButton, whose press stores a larger number and refreshes; ResetPage brings back the
 * first step.
 */
#include <map>

#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Widgets {

static std::map<std::string, int>& Pages() {
    static Game::OfPlayer<std::map<std::string, int>> pages;  // rows shown of each list
    return *pages;
}

int PageSize(const std::string& key, int step) {
    auto page = Pages().find(key);
    return page == Pages().end() ? step : page->second;
}

void ResetPage(const std::string& key) { Pages().erase(key); }

void MoreButton(Ui& ui, const std::string& key, int shown, int total, int step) {
    if (shown >= total) return;
    // With 20 of 27 shown and a step of 10 the label offers 7, while the press stores 30.
    auto label = Strings::Format("Показать ещё {0} · всего {1}",
                                 {std::to_string(std::min(step, total - shown)), std::to_string(total)});
    auto more = [key, rows = shown + step, refresh = ui.Refresh] {
        Pages()[key] = rows;
        if (refresh) refresh();
    };
    ui.Button(label, more, Btn::Glass, {.icon = Ic::Down, .h = 44});
}

}  // namespace Widgets
