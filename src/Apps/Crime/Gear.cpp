// What crimes need, and what makes them safer.
#include "Apps/Crime/CrimeApp.h"
#include "Game/Fmt.h"
#include "Game/Street/Crimes.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Phone.h"

using namespace Engine;

// The index identifies the tool everywhere: whether it is owned, which picture it has ("tool_3"
// for index 3) and what is bought. Reordering the table of tools would therefore move pictures and
// purchases to other tools.
static void ToolCard(Ui& ui, int32_t index, const CrimeTool& tool) {
    using App = CrimeApp;
    const bool owned = Game::HasCrimeTool(index);
    Ui card = App::Box(ui, owned ? 0.95f : 0.72f);
    Ui row = App::Head(card, {"tool_" + std::to_string(index), tool.icon, owned ? App::Green : App::Acid},
                       tool.name, tool.desc);
    if (owned) {
        Lux::Pill(row.Root, "Есть", App::M, true);
        return;
    }
    // Runs on a later tap, so it copies the index and the name and keeps no reference to the tool.
    auto buy = [index, name = tool.name] {
        Phone::I->Res(Game::BuyCrimeTool(index), "Куплено: " + name, true);
    };
    auto button = Lux::Button(row.Root, Fmt::Short(tool.price), App::M, buy, {.h = 36, .textSize = 13});
    U::LE(button, {.w = 104, .flexW = 0});
}

void CrimeApp::Gear(Ui& ui) {
    const auto& tools = Game::CrimeTools();
    // The caption is a function, so the number of owned tools is read whenever it is called, while
    // the total is fixed when the page is built. Two of eight read "2/8".
    Lux::Header(ui, "Наличными — не светится в банке", "Снаряжение", Acid, [count = tools.size()] {
        return std::to_string(Game::S->crimeTools.size()) + "/" + std::to_string(count);
    });
    ui.W("Нужно для дел и снижает риск. Можно оплатить наличными — так не светится в банке.", 12,
         U::Wt::Regular, th.sub);
    for (size_t i = 0; i < tools.size(); i++) ToolCard(ui, static_cast<int32_t>(i), tools[i]);
}
