// What jewellery costs while one looks at it: a page of the rarest items with all their lights, and a key
// that turns.
#include <benchmark/benchmark.h>

#include "Apps/Inventory/InventoryApp.h"
#include "Apps/Inventory/Shelf.h"
#include "Game/Model.h"
#include "Game/Player/Registration.h"
#include "UI/Items/Item3D.h"
#include "UI/Items/KeyModels.h"
#include "bench_page.h"

using namespace Engine;

namespace {

ObjectRef Content() {
    static const ObjectRef content = ScrollingList("inventory_bench");
    if (!Game::S->registered) Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    U::Clear(content);
    return content;
}

void Frames(benchmark::State& state) {
    for (int i = 0; i < 120; i++) App::Step(1 / 60.0f, true);  // everything is built and painted
    for (auto _ : state) {
        App::Step(1 / 60.0f, true);
        state.SetIterationTime(App::LastFrame().frameMs / 1000);
    }
}

void RarePage(benchmark::State& state) {
    Ui ui(Content(), InventoryApp::th);
    InvItem item;
    item.kind = "key";
    item.rarity = 5;
    item.design = KeyModels::Gold;
    Case::Page(ui, Case::Items(Inventory::PerPage, item));
    Frames(state);
}
BENCHMARK(RarePage)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(300);

void TurningKey(benchmark::State& state) {
    auto area = U::New("Area", Content());
    U::LE(area, 300);
    U::Stretch(area->Add<Item3D>())->Get<Item3D>()->SetKey(KeyModels::Hyper, White, White, true, true);
    Frames(state);
}
BENCHMARK(TurningKey)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(300);

}  // namespace
