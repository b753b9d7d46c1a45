/*
 * Fills the page of the commercial vehicle app according to the chosen tab. The first three tabs
 * are drawn by LogisticApp, the rest by this class's own methods. Capacity and Cap turn game
 * figures into a card and a label, and keep no state of their own.
 */
#include "Apps/VodivOvod/VodivOvodApp.h"

#include "Apps/VodivOvod/LogisticApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "UI/Lux.h"

using namespace Engine;

const Theme VodivOvodApp::th = ::Theme::Make("#FF7A1A", "#C2410C", "#2A1206", "#0B0907", "#171310")
                                   .Luxe(&LuxMetal::Gunmetal, "#17120E", "#060504");

void VodivOvodApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#110C08", "#030202", {1, 0.55f, 0.15f, 0.09f}, {1, 0.4f, 0.1f, 0.04f},
              Lux::Pattern::Diagonal, {1, 0.6f, 0.2f, 0.022f});
}

void VodivOvodApp::Build(Ui& ui) {
    switch (Tab) {
        case 0:
            return LogisticApp::Dispatcher(ui);
        case 1:
            return LogisticApp::Trips(ui);
        case 2:
            return LogisticApp::Lines(ui);
        case CatalogTab:
            return Catalog(ui);
        default:
            // The depots tab lands here, as does an index without a case; both parts go into one
            // ui, so the depots stand above the fleet.
            Depots(ui);
            Fleet(ui);
    }
}

std::string VodivOvodApp::Cap(const CarModel& model) {
    const auto number = std::to_string(model.cap);
    // Only a bus is counted in seats, with the Russian word picked by the number; a cap of 20 on
    // another kind reads "20 т".
    if (model.kind != CarModel::Bus) return number + " т";
    return number + " " + Fmt::Plural(model.cap, "место", "места", "мест");
}

void VodivOvodApp::Capacity(Ui& ui) {
    const int32_t places = Game::DepotSlots(), taken = Game::HeavyCount();
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Building, places > 0 ? ui.T.accent : Red, 38);
    // Leaving here also keeps the division for the bar below from having a zero divisor.
    if (places < 1) {
        row.TwoLine("Нет базы для техники",
                    "Технику ставят только на свою базу — купите площадку во вкладке «Базы»", 14);
        return;
    }
    row.TwoLine(
        Strings::Format("Места на базах: {0} из {1}", {std::to_string(taken), std::to_string(places)}),
        "Каждая единица техники занимает одно место", 14);
    // With 3 of 4 places taken the bar is at 0.75 in the accent colour; at 4 of 4 it turns red.
    card.Bar(static_cast<float>(taken) / static_cast<float>(places), taken < places ? ui.T.accent : Red, 6);
}
