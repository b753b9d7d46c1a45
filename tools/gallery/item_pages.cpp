// All designs of keys and the statuette, each from its front and its back.
#include "Apps/Inventory/Items/Item3D.h"
#include "Apps/Inventory/Items/KeyModels.h"
#include "pages.h"

using namespace Engine;

namespace {

constexpr int PerPage = 18, Columns = 6;  // front and back beside each other
constexpr float Width = 66, Height = 124;

void AddView(ObjectArg page, int place, int id, float yaw) {
    auto cell = U::Place(U::New("Item", page), 0, 1, float(place % Columns) * Width,
                         -float(place / Columns) * Height, Width, Height);
    auto view = cell->Add<Item3D>();
    view->yaw = yaw;
    view->pitch = -8;
    const bool wide = id == KeyModels::Pager || id == KeyModels::PagerSilver || id == KeyModels::Count;
    view->zoom = wide ? 1.15f : 1.8f;  // what is tall and narrow fills a tall cell
    if (id < KeyModels::Count) return view->SetKey(id, U::Hex("#1E4FA3"), U::Hex("#C0263A"), false, false);
    view->SetStatuette(false, false);
}

void Keys(Ui& ui, int first) {
    auto page = U::Img(ui.Root, U::Hex("#30333B"), 12, "Keys");
    U::LE(page, Height * PerPage * 2 / Columns);
    for (int i = 0; i < PerPage; i++) {
        AddView(page, 2 * i, first + i, -24);
        AddView(page, 2 * i + 1, first + i, 156);
    }
}

}  // namespace

std::span<const GalleryPage> ItemPages() {
    static constexpr GalleryPage pages[] = {{"Ключи", [](Ui& ui) { Keys(ui, 0); }},
                                            {"Ключи и награда", [](Ui& ui) { Keys(ui, PerPage); }}};
    return pages;
}
