/*
 * Draws the inventory screen from the player's record and the choices kept in Case::shelf. Build()
 * makes the full list once and an arranged copy of it: header and legend count the full one, while
 * toolbar, page and track get the copy. Taps don't alter the drawn list; they change the shelf,
 * from which the next Build() reads page, sort, filter and rarity. The shelf lives outside the app
 * object, so these choices are not tied to one build.
 */
#include "Apps/Inventory/InventoryApp.h"

#include <algorithm>
#include <cmath>

#include "Apps/Inventory/InvArt.h"
#include "Apps/Inventory/Shelf.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "UI/Lux/LuxGrad.h"
#include "UI/Motion/Ease.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using Inventory::Section;

const Theme InventoryApp::th = ::Theme::Make("#D4B47C", "#1C1913", "#0A0907", "#070605", "#141210")
                                   .Luxe(&LuxMetal::Champagne, "#16140F", "#070606");

Game::OfPlayer<Shelf> Case::shelf;

static constexpr auto& M = InventoryApp::M;
static constexpr auto Muted = InventoryApp::Muted, Faint = InventoryApp::Faint;

void Shelf::Go(int32_t to) {
    // Pages count from 0, so 99 is the last; a step beyond either end stays on the end page.
    page = std::clamp(to, 0, Inventory::Pages - 1);
    // Set before the refresh, because Build() reads the flag and clears it.
    cascade = true;
    Phone::I->RefreshNow();
}

void InventoryApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#100E0B", "#030303", {1, 0.84f, 0.55f, 0.075f}, {0.55f, 0.65f, 1, 0.03f},
              Lux::Pattern::Guilloche, Color{1, 0.9f, 0.72f, 0.012f});
}

void InventoryApp::OnOpen() {
    // Opening returns to the first page; sort, filter and rarity are not touched here.
    Case::shelf->page = 0;
    Case::shelf->cascade = true;
}

void InventoryApp::Build(Ui& ui) {
    // Without a player's record there is nothing to list, and the parts below rely on one.
    if (!Game::S) return NetUi::Loading(ui, "Загрузка…");
    Shelf& shelf = *Case::shelf;
    const auto all = Inventory::Items();
    const auto list = Inventory::Arrange(all, shelf.sort, shelf.filter, shelf.rarity);
    Case::Header(ui, all);
    Case::Tabs(ui);
    Case::Toolbar(ui, list);
    Case::Page(ui, list);
    Case::Track(ui, list);
    Case::Legend(ui, all);
    // Cleared last, once the parts have been built, so that a later refresh for another reason
    // doesn't ask for the cascade again.
    shelf.cascade = false;
}

std::string InventoryApp::Date(double time) { return time > 0 ? Clock::Format(time, "dd.MM.yyyy") : "—"; }

namespace Case {

// --- Pieces ---

void Gem(ObjectArg row, int32_t rarity, float size) {
    U::LE(U::Sprite(row, InvArt::Gem(rarity), {}, "Gem"), {.h = size, .w = size, .flexW = 0});
}

Ui Rows(const Ui& ui, float dim, Edges margins) {
    Ui box = Lux::Box(ui, M, 18, InventoryApp::BoxTop, InventoryApp::BoxBottom, 0, 0, dim);
    // Replaces the padding that Lux::Box gave its layout, so callers set the margins of their
    // rows.
    box.Root->Get<LayoutGroup>()->SetPadding(margins);
    return box;
}

void Line(const Ui& rows) { U::LE(U::Img(rows.Root, M.hi.WithAlpha(0.08f), 0, "Line"), 1); }

// --- Header ---

static void Stat(ObjectArg row, std::string_view key, std::string_view value, int32_t rarity = -1) {
    auto column = U::New("Stat", row);
    U::VL(column, 4, 0, 0, 0, 0, Align::MiddleCenter);
    // A width of 0 with a flexible share of 1 gives the columns of the row equal widths, however
    // long their texts are.
    U::LE(column, {.w = 0, .flexW = 1});
    Lux::T(column, Lux::Track(key), 8, M.mid.WithAlpha(0.8f), Align::MiddleCenter, U::Wt::SemiBold);
    auto line = U::New("Value", column);
    U::HL(line, 5, 0, 0, 0, 0, Align::MiddleCenter);
    U::LE(line, 20);
    // A rarity of 0 or more adds a gem and colours the value; the default of -1 leaves a plain
    // white number.
    const bool stone = rarity >= 0;
    if (stone) Gem(line, rarity, 13);
    auto text = Lux::T(line, value, stone ? 14 : 15, stone ? Inventory::ColorOf(rarity) : White,
                       Align::MiddleCenter, U::Wt::SemiBold);
    text->SetWrap(false);
    U::LE(text, {.flexW = 0});
}

static void Bar(ObjectArg row) {
    U::LE(U::Img(row, M.hi.WithAlpha(0.16f), 0, "Bar"), {.h = 30, .w = 1, .flexW = 0});
}

void Header(Ui& ui, const Items& all) {
    auto panel = Lux::Panel(ui, M, U::Hex("#1B1914"), U::Hex("#0A0908"), {1, 0.86f, 0.58f, 0.12f}, 18, 6);
    auto pattern = U::Sprite(panel.deco, Art::Guilloche(7), Color{1, 0.9f, 0.7f, 0.035f}, "Guilloche", false);
    U::Stretch(pattern);
    Lux::T(panel.Root, Lux::Track("Коллекция вендароа"), 9, M.mid.WithAlpha(0.9f), Align::MiddleCenter,
           U::Wt::SemiBold);
    auto title = Lux::T(panel.Root, "Мой инвентарь", 27, White, Align::MiddleCenter, U::Wt::Bold);
    U::LE(title, 34);
    LuxGrad::On(title, false, std::array{Lerp(M.mid, M.lo, 0.25f), M.hi, M.top},
                std::array{0.0f, 0.6f, 1.0f});
    Lux::Ornament(panel.Root, M, 170);

    // Counts pieces, not cells: a full stack adds 999 here but a single cell to all.size() below.
    // 64 bits leave room for the sum.
    int64_t count = 0;
    int32_t best = 0;
    for (auto& item : all) {
        count += item.count;
        best = std::max(best, Inventory::R(item.rarity));
    }
    auto row = panel.Row(50, 0, Align::MiddleCenter);
    Stat(row, "Предметов", Fmt::Num(count));
    Bar(row);
    Stat(row, "Ячеек", std::to_string(all.size()) + " / " + std::to_string(Inventory::Slots));
    Bar(row);
    Stat(row, "Лучший", Inventory::NameOf(best), best);
}

// --- Tabs ---

static void PutUnder(ObjectArg line, float tab) {
    // tab may lie between two tabs while the line slides: 1.5 gives anchors from 0.3 to 0.5 of the
    // row. The 14 units at both ends make the line shorter than the tab.
    Lux::Abs(line, tab / 5, 0, (tab + 1) / 5, 0, 14, 0, -14, 2);
}

static void PaintTab(Ref<Text> label, bool selected) {
    label->SetColor(selected ? White : Muted);
    label->SetFont(U::FontFor(selected ? U::Wt::SemiBold : U::Wt::Medium));
}

void Tabs(Ui& ui) {
    // The order must follow Section, as the index is cast to it. A further tab also needs the
    // divisor 5 changed, here and in PutUnder.
    static constexpr std::string_view names[] = {"Все", "Документы", "Ключи", "Награды", "Прочее"};
    auto row = U::New("Tabs", ui.Root);
    U::LE(row, 42);
    Lux::Abs(U::Img(row, M.hi.WithAlpha(0.1f), 0, "Base"), 0, 0, 1, 0, 0, 0, 0, 1);
    const ObjectRef line = &Lux::Metal(row, M, 1, "Underline")->object();
    PutUnder(line, float(shelf->filter));

    // Shared by the click handlers of the five tabs, which run long after this function has
    // returned.
    auto labels = std::make_shared<std::vector<Ref<Text>>>();
    auto sliding = std::make_shared<bool>(false);
    for (size_t i = 0; i < std::size(names); i++) {
        auto tab = U::New("Tab", row);
        Lux::Abs(tab, float(i) / 5, 0, float(i + 1) / 5, 1, 0, 3, 0, 0);
        auto label = Lux::T(tab, names[i], 13, White, Align::MiddleCenter, U::Wt::Medium);
        U::Stretch(label, 2, 0, 2, 0);
        label->SetWrap(false);
        label->SetBestFit(10, 13);
        PaintTab(label, Section(i) == shelf->filter);
        labels->push_back(label);
        const auto choose = [=, to = Section(i)] {
            // A tap during the slide is dropped, so two slides never pull at the same line; a tap
            // on the current tab does nothing.
            if (*sliding || to == shelf->filter) return;
            *sliding = true;
            // The labels change at once, while the filter waits for the slide to end.
            for (size_t k = 0; k < labels->size(); k++)
                if ((*labels)[k]) PaintTab((*labels)[k], Section(k) == to);
            // Still the old tab, since the shelf gets its new filter in the callback at the end.
            const float from = float(shelf->filter);
            const auto slide = [=](float t) {
                // The line may be gone before the 0.22 s are over, hence the check.
                if (line) PutUnder(line, from + (float(to) - from) * Clamp01(Ease::OutCubic(t)));
            };
            Phone::I->Tween(0.22f, slide, [to] { shelf->Choose(&Shelf::filter, to); });
        };
        U::Clickable(tab, choose, false);
    }
}

// --- Where we are ---

void Track(Ui& ui, const Items& list) {
    auto block = U::New("Track", ui.Root);
    U::LE(block, 30);
    auto line = U::New("Line", block);
    Lux::Abs(line, 0, 1, 1, 1, 36, -7, -36, -6);
    U::Stretch(U::Img(line, M.hi.WithAlpha(0.1f), 0, "Base"));
    // Dividing by the last index takes the mark to both ends: page 0 gives 0, page 99 gives 1.
    const float part = float(shelf->page) / float(Inventory::Pages - 1);
    auto mark = U::Place(Lux::Metal(line, M, 1.5f, "Mark"), 0.5f, 0.5f, 0, 0, 22, 3);
    // Both anchors meet in one point, so the mark keeps its 22 by 3 units and moves along the line
    // by its share.
    mark->rect.SetAnchors({part, 0.5f}, {part, 0.5f});
    // The page is stored from 0 and shown from 1. The empty text depends on the filtered list, so
    // it also appears when a filter leaves nothing.
    const std::string text = list.empty() ? "здесь пока пусто"
                                          : "страница " + std::to_string(shelf->page + 1) + " из " +
                                                std::to_string(Inventory::Pages) + " · листайте";
    U::BottomStrip(Lux::T(block, Lux::Track(text), 8, Faint, Align::MiddleCenter, U::Wt::SemiBold), 0, 16);
}

// --- The classes, which are also a filter ---

static void ClassRow(const Ui& rows, int32_t rarity, int64_t count) {
    const bool selected = shelf->rarity == rarity;
    auto row = U::Img(rows.Root, Inventory::ColorOf(rarity).WithAlpha(selected ? 0.08f : 0), 8, "Class");
    U::HL(row, 10, 6, 6);
    U::LE(row, 46);
    Gem(row, rarity, 18);
    const auto text = [&](std::string_view s, int size, Color c, U::Wt w) {
        auto label = Lux::T(row, s, size, c, Align::MiddleLeft, w);
        label->SetWrap(false);
        U::LE(label, {.flexW = 0});
    };
    text(Inventory::NameOf(rarity), 14, White, U::Wt::SemiBold);
    text(Inventory::StoneOf(rarity), 12, Muted, U::Wt::Regular);
    // An empty piece takes the width left over and pushes the count to the right.
    U::LE(U::New("Flex", row), {.w = 0, .flexW = 1});
    text(count > 0 ? Fmt::Num(count) + " шт." : "—", 13, count > 0 ? White : Faint, U::Wt::SemiBold);
    if (selected) U::LE(U::Sprite(row, Icons::Get(Ic::Check), M.hi, "Check"), {.h = 14, .w = 14, .flexW = 0});
    // A tap on the chosen class sets -1, which Arrange() reads as any rarity.
    U::Clickable(row, [rarity, selected] { shelf->Choose(&Shelf::rarity, selected ? -1 : rarity); });
}

void Legend(Ui& ui, const Items& all) {
    auto head = U::New("LegendHead", ui.Root);
    U::LE(head, 26);
    auto title = Lux::T(head, Lux::Track("Классы редкости"), 9, M.mid.WithAlpha(0.95f), Align::MiddleLeft,
                        U::Wt::SemiBold);
    U::Stretch(title, 4, 0, 0, 0);
    auto rule = Lux::Metal(head, M, 0, "Rule", true);
    rule->SetColor(White.WithAlpha(0.3f));
    Lux::Abs(rule, 0.52f, 0.5f, 1, 0.5f, 0, -0.5f, -4, 0.5f);

    std::array<int64_t, 6> counts{};
    // Taken from the full list, so the numbers stay the same while a filter is on. R() keeps an
    // odd rarity inside the array: 9 counts as 5.
    for (auto& item : all) counts[size_t(Inventory::R(item.rarity))] += item.count;
    Ui rows = Rows(ui, 0.8f, {12, 12, 4, 4});
    // The rarest class comes first. The line is drawn before a row rather than after it, so none
    // is left at the top or the bottom.
    for (int32_t rarity = 5; rarity >= 0; rarity--) {
        if (rarity < 5) Line(rows);
        ClassRow(rows, rarity, counts[size_t(rarity)]);
    }
    ui.W(shelf->rarity < 0 ? "Нажмите на класс, чтобы оставить в ячейках только его предметы."
                           : "Нажмите на класс ещё раз, чтобы снова показать все предметы.",
         11, U::Wt::Regular, Faint, Align::MiddleCenter);
}

}  // namespace Case
