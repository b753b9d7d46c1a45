// The order of the items, and the way to any page.
#include <cmath>

#include "Apps/Inventory/InvArt.h"
#include "Apps/Inventory/Shelf.h"
#include "Game/Fmt.h"
#include "UI/Phone.h"

using namespace Engine;
using Inventory::Pages;

namespace Case {
namespace {

constexpr auto& M = InventoryApp::M;
constexpr Color FaceTop = U::Hex("#1B1915"), FaceBottom = U::Hex("#0B0A09");

// The place in this array is the value of Inventory::Sort: Toolbar and SortRow index by it, and
// SortRow casts the index back. Reordering the rows or the enum alone would make a row choose
// another order than it names.
constexpr struct {
    std::string_view name, about;
} Sorts[] = {{"Как получены", "Права, награды, затем ключи — по порядку"},
             {"По редкости", "От легендарных к обычным"},
             {"По имени", "От А до Я"},
             {"Сначала новые", "Последние полученные — первыми"},
             {"По количеству", "Самые большие стопки — первыми"}};

// A capsule with a text, and before it an icon or a stone.
void Pill(ObjectArg row, std::string_view text, MaybeIcon icon, int32_t stone, Action onTap) {
    auto pill = Lux::Grad(row, FaceTop, FaceBottom, 17, "Pill");
    Lux::Hairline(pill, M, 17, 0, 0.24f);
    auto inner = U::Stretch(U::New("Row", pill));
    U::HL(inner, 6, 13, 14, 0, 0, Align::MiddleCenter);
    if (icon) {
        auto picture = U::Sprite(inner, Icons::Get(*icon), M.hi.WithAlpha(0.9f), "I");
        U::LE(picture, {.h = 13, .w = 13, .flexW = 0});
        // The quarter turn applies to whatever icon is passed in, not just to the arrows of the
        // sort button.
        picture->object().rect.SetRotation(90);
    }
    // A negative stone means none, as a negative rarity means all in Shelf.
    if (stone >= 0) Gem(inner, stone, 12);
    auto label = Lux::T(inner, text, 12, M.hi, Align::MiddleCenter, U::Wt::SemiBold);
    label->SetWrap(false);
    U::LE(label, {.flexW = 0});
    // The capsule is sized by hand from what stands in it: 13 + 14 of padding, 13 + 6 for an icon
    // with its gap, 12 + 6 for a stone with its gap. With an icon and a text 80.3 wide that is 27
    // + 19 + 81 = 127. Rounding up keeps the text from getting less room than it needs.
    const float around = 27 + (icon ? 19.0f : 0) + (stone >= 0 ? 18.0f : 0);
    U::LE(pill, {.h = 34, .w = around + std::ceil(label->PreferredWidth()), .flexW = 0});
    U::Clickable(pill, std::move(onTap));
}

void Round(ObjectArg row, Ic icon, bool enabled, int32_t page) {
    auto button = Lux::Grad(row, FaceTop, FaceBottom, 17, "Round");
    U::LE(button, {.h = 34, .w = 34, .flexW = 0});
    Lux::Hairline(button, M, 17, 0, enabled ? 0.28f : 0.08f);
    auto picture = U::Sprite(button, Icons::Get(icon), M.hi.WithAlpha(enabled ? 1 : 0.22f), "I");
    U::Place(picture, 0.5f, 0.5f, 0, 0, 14, 14);
    // A disabled button gets no handler at all. That is what keeps page -1 and the page after the
    // last, which Toolbar passes at the ends, from reaching Go.
    if (enabled) U::Clickable(button, [page] { shelf->Go(page); });
}

void SortRow(const Ui& rows, size_t i) {
    const bool selected = size_t(shelf->sort) == i;
    auto row = U::New("Sort", rows.Root);
    U::LE(row, 58);
    U::HL(row, 10);
    auto column = U::New("Column", row);
    U::VL(column, 2, 0, 0, 0, 0, Align::MiddleLeft);
    // No width of its own and all the spare room: the column pushes the check mark to the right
    // edge.
    U::LE(column, {.w = 0, .flexW = 1});
    Lux::T(column, Sorts[i].name, 15, White.WithAlpha(selected ? 1 : 0.86f), Align::MiddleLeft,
           selected ? U::Wt::SemiBold : U::Wt::Medium);
    Lux::T(column, Sorts[i].about, 12, InventoryApp::Muted);
    if (selected) U::LE(U::Sprite(row, Icons::Get(Ic::Check), M.hi, "Check"), {.h = 16, .w = 16, .flexW = 0});
    // Choose also goes back to the first page, even when the order tapped is the one already
    // selected.
    U::Clickable(row, [i, close = rows.Close] {
        close();
        shelf->Choose(&Shelf::sort, Inventory::Sort(i));
    });
}

void SortSheet() {
    Phone::I->Sheet(
        "Сортировка",
        [](Ui& ui) {
            Ui rows = Rows(ui, 0.85f, {16, 14, 4, 4});
            for (size_t i = 0; i < std::size(Sorts); i++) {
                if (i > 0) Line(rows);
                SortRow(rows, i);
            }
        },
        &InventoryApp::th);
}

// Pages count from 0 and are printed from 1. The page on screen is drawn in metal whether or not
// it holds items; filled only tells the other tiles apart.
void PageTile(const Ui& grid, int32_t page, bool filled) {
    const bool shown = page == shelf->page;
    Ref<Image> tile;
    if (shown) {
        tile = Lux::Metal(grid.Root, M, 8, "Tile");
    } else {
        tile = Lux::Grad(grid.Root, U::Hex(filled ? "#201C15" : "#0F0E0C"), U::Hex("#0A0908"), 8, "Tile");
        Lux::Hairline(tile, M, 8, 0, filled ? 0.32f : 0.07f);
    }
    const Color ink = shown ? M.ink : filled ? M.hi : InventoryApp::Faint;
    U::Stretch(Lux::T(tile, std::to_string(page + 1), 11, ink, Align::MiddleCenter,
                      shown || filled ? U::Wt::SemiBold : U::Wt::Medium));
    U::Clickable(tile, [page, close = grid.Close] {
        close();
        shelf->Go(page);
    });
}

void PagesSheet(size_t count) {
    Phone::I->Sheet(
        "Страницы",
        [count](Ui& ui) {
            // Items beyond the last slot are left out of the figure, so it can't exceed the total
            // printed beside it.
            const size_t shown = std::min(count, size_t(Inventory::Slots));
            ui.W("Занято ячеек: " + std::to_string(shown) + " из " + std::to_string(Inventory::Slots) +
                     ". Золотом — страницы с предметами.",
                 12, U::Wt::Regular, InventoryApp::Muted, Align::MiddleCenter);
            Ui grid = ui.In(ui.Grid(10, 32, 5));
            // A page is filled if its first slot is below the count. Were a page to hold 25, 60
            // items would fill pages 0, 1 and 2, since 50 < 60, but not page 3, since 75 is not.
            for (int32_t page = 0; page < Pages; page++)
                PageTile(grid, page, size_t(page) * Inventory::PerPage < count);
        },
        &InventoryApp::th);
}

}  // namespace

// The arrows and the handlers keep the page and the count of the moment they were built, so the
// row has to be built anew after the page or the list changes.
void Toolbar(Ui& ui, const Items& list) {
    Ui row = ui.In(ui.Row(36, 8));
    Pill(row.Root, Sorts[size_t(shelf->sort)].name, Ic::Swap, -1, SortSheet);
    row.Flex();
    Round(row.Root, Ic::ChevronL, shelf->page > 0, shelf->page - 1);
    const std::string number =
        Fmt::Digits(shelf->page + 1, 2) + " <color=#FFFFFF59>/ " + std::to_string(Pages) + "</color>";
    auto label = Lux::T(row.Root, number, 14, White, Align::MiddleCenter, U::Wt::SemiBold);
    U::LE(label, {.h = 34, .w = 76, .flexW = 0});
    // The count is copied because the sheet opens later, when the list may no longer exist.
    U::Clickable(label, [count = list.size()] { PagesSheet(count); });
    Round(row.Root, Ic::ChevronR, shelf->page < Pages - 1, shelf->page + 1);

    // The second row exists only while one rarity is chosen; tapping its capsule sets -1, which
    // shows all again.
    if (shelf->rarity < 0) return;
    Ui second = ui.In(ui.Row(34, 8));
    Pill(second.Root, "Только «" + std::string(Inventory::NameOf(shelf->rarity)) + "»   ×", {}, shelf->rarity,
         [] { shelf->Choose(&Shelf::rarity, -1); });
}

}  // namespace Case
