// The player's reserve of plates: as a page, and as the sheet that picks one of them.
#include <algorithm>

#include "Apps/Gos/GosApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"
#include "UI/Widgets.h"

using namespace Engine;

// The most beautiful first; `show` fills one plate's row.
static void EachPlate(Ui& ui, const std::string& key, int pad, float spacing, float width,
                      const std::function<void(Ui& row, const std::shared_ptr<Plate>&)>& show) {
    // A copy of the list, so sorting for display doesn't reorder the reserve itself. The plates
    // are shared pointers and stay the same objects.
    auto plates = Game::S->plates;
    std::ranges::stable_sort(plates, std::greater(),
                             [](auto& plate) { return Plates::Score(plate->num, plate->reg); });
    const int total = static_cast<int>(plates.size()), shown = std::min(total, Widgets::PageSize(key));
    // Rows are built only up to the page size kept under key; the page and the sheet use different
    // keys, so unfolding one leaves the other as it was.
    for (int i = 0; i < shown; i++) {
        auto& plate = plates[static_cast<size_t>(i)];
        Ui box = GosApp::Box(ui, pad, spacing);
        Ui row = box.In(box.Row());
        row.Plate(plate->num, plate->reg, width);
        show(row, plate);
    }
    Widgets::MoreButton(ui, key, shown, total);
}

// Hands the chosen plate to pick and changes nothing in the reserve itself. Closing the sheet
// without a choice means that pick is never called.
void GosApp::PickReserve(std::function<void(const std::shared_ptr<Plate>&)> pick) {
    auto build = [pick](Ui& ui) {
        // Tested inside build, so the sheet also copes with a reserve that has become empty by the
        // time it is built.
        if (Game::S->plates.empty()) return ui.Empty(Ic::Plate, "Резерв пуст", "Получите номер в Госслуге");
        EachPlate(ui, "gos.pick", 12, 6, 190, [&](Ui& row, auto& plate) {
            row.Flex();
            row.SmallButton("Выбрать",
                            [pick, plate, close = ui.Close] {
                                // Close comes first because pick may open a sheet of its own, as
                                // the registration does with its procedure; closing afterwards
                                // could hit that one. The captures are copies, since the row's
                                // locals are gone by the time of the click.
                                close();
                                pick(plate);
                            },
                            Btn::Primary, {.w = 90});
        });
    };
    Phone::I->Sheet("Номер из резерва", build, &th);
}

void GosApp::ReservePage(Ui& ui) {
    ui.Sub(Strings::Format(
        "Номера в резерве можно повесить на машину или продать на чёрном рынке. В резерве {0} из {1}.",
        {std::to_string(Game::S->plates.size()), std::to_string(Game::PlateReserveMax)}));
    if (Game::S->plates.empty())
        return ui.Empty(Ic::Plate, "Резерв пуст", "Получите номер в разделе «Получить номер».");
    EachPlate(ui, "gos.reserve", 14, 8, 200, [](Ui& row, auto& plate) {
        const int32_t tier = Plates::Tier(Plates::Score(plate->num, plate->reg));
        Ui column = row.In(row.Group(2));
        // Starts from width 0 and takes the space the plate leaves, so a long tier name can't push
        // the row wider.
        U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
        column.W(Data::At(Plates::TierNames(), tier), 14, U::Wt::SemiBold, Plates::TierColor(tier),
                 Align::MiddleRight);
        column.W("≈ " + Fmt::Short(Plates::Value(plate->num, plate->reg)), 13, U::Wt::Medium, row.T.sub,
                 Align::MiddleRight);
    });
    ui.Button("Продать на чёрном рынке", [] { Phone::I->OpenApp(AppId::Black); }, Btn::Glass,
              {.icon = Ic::Tag, .h = 46});
}
