/*
 * Picks the page for the chosen tab and holds the look that the pages share. Build passes its Ui
 * on to one builder, and a tab without a case of its own falls to the search. The theme, the green
 * of pay and the logo are used by those pages, and the logo takes its colour and letters from a
 * job's row in the tables.
 */
#include "Apps/Jobs/JobsApp.h"

#include <cmath>

#include "Apps/Jobs/Vacancies.h"
#include "Engine/Strings.h"
#include "Game/Tables/Data.h"
#include "UI/Lux.h"
#include "UI/Widgets.h"

using namespace Engine;

const Theme JobsApp::th = ::Theme::Make("#E8202A", "#E8202A", "#5B0A0E", "#0B0909", "#171314")
                              .Luxe(&LuxMetal::Platinum, "#191314", "#070606");
const Color JobsApp::Green = Signal::Green;

void JobsApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#130B0C", "#030202", {1, 0.2f, 0.22f, 0.09f}, {1, 1, 1, 0.03f}, Lux::Pattern::Grid,
              White.WithAlpha(0.016f));
}

void JobsApp::Build(Ui& ui) {
    switch (Tab) {
        case 1:
            return Responses(ui);
        case 2:
            return WorksUi::Companies(ui);
        case 3:
            return Resume(ui);
        default:
            return Search(ui);
    }
}

const std::string& JobsApp::Employer(int32_t job) { return Data::At(Data::Employers(), job); }

void JobsApp::Logo(Ui& ui, int32_t job, float size) {
    auto logo = U::Img(ui.Root, Data::At(Data::Jobs(), job).color, 0.26f * size, "Logo");
    U::LE(logo, {.h = size, .w = size, .flexW = 0, .minW = size});
    Ui::Border(logo, 0.26f * size, 0.15f);
    std::string name = Employer(job);
    // Removed first, so that the initials come from the name itself: "ООО «Ромашка»" leaves
    // "Ромашка".
    for (auto* part : {"ООО ", "«", "»"}) name = Strings::Replace(name, part, "");
    const int letters = static_cast<int>(std::nearbyint(0.36f * size));
    U::Stretch(U::TxtW(logo, Widgets::Initials(name), letters, White, Align::MiddleCenter, U::Wt::Bold));
}
