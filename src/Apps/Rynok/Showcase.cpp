// All that is for sale, nine plates a page.
#include <algorithm>
#include <cmath>

#include "Apps/Rynok/RynokApp.h"
#include "Apps/Rynok/SwipePager.h"
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Game/Fmt.h"
#include "Game/Plates/Plates.h"
#include "UI/Dashboard.h"
#include "UI/Motion/Ease.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

using App = RynokApp;

// Three rows of 150 with two gaps of 8 make 466. The page keeps this height even when its last
// rows are missing, so the pager under it does not jump.
constexpr float CellHeight = 150, Gap = 8, PageHeight = 3 * CellHeight + 2 * Gap;
constexpr int32_t MostDots = 12;

void Back(int32_t& chosen, int32_t value) {  // to the first page of another choice
    // The reference leads into App::choice, so this changes the state that the next build reads.
    // Both fields are set before the refresh, which would otherwise draw the old choice.
    chosen = value;
    App::choice->page = 0;
    Phone::I->RefreshNow();
}

void Filters(Ui& ui) {
    constexpr std::pair<int32_t, const char*> tiers[] = {
        {0, "Все"}, {2, "Редкие"}, {3, "Блатные"}, {4, "Легендарные"}};
    Ui row = ui.In(ui.Row(32, 6));
    for (auto& [tier, name] : tiers) {
        const bool on = App::choice->tier == tier;
        // Tier 0 means no filter and has no tier colour to show, so it takes the app's own when
        // chosen.
        const Color color = !on ? U::Hex("#6B7280") : tier ? Plates::TierColor(tier) : App::Teal;
        // The tier is copied because the tap comes long after the loop; App::choice->tier is
        // looked up only at the tap.
        U::Clickable(row.Chip(name, color, {.solid = on}), [tier = tier] { Back(App::choice->tier, tier); });
    }
}

// The new page comes in from where the finger pulled it.
void SlideIn(ObjectRef slide) {
    // Reading the direction also clears it, so a rebuild that no page turn caused, such as a new
    // filter, shows its plates without the motion.
    const auto from = static_cast<float>(std::exchange(App::choice->turn, 0));
    if (from == 0) return;
    auto group = slide->Add<Group>();
    Phone::I->Tween(0.3f, [=](float t) {
        // A refresh during the 0.3 seconds can remove the slide while the tween still runs.
        if (!slide) return;
        // After a turn of +1 the slide starts 80 to the right and unseen; at e = 0.75 it is 20
        // away, at e = 1 in place. A turn of -1 mirrors this.
        const float e = Ease::OutCubic(t), x = (1 - e) * from * 80;
        slide->rect.SetOffsets({x, 0}, {x, 0});
        group->SetAlpha(e);
    });
}

void Page(Ui& ui, const std::vector<App::LotPtr>& lots, int32_t pages) {
    auto area = U::Img(ui.Root, Clear, 0, "Page");
    area->SetTouchable(true);
    U::LE(area, PageHeight);
    // Cuts off what the shifted slide would show outside the page while it comes in.
    area->object().Add<RectClip>();
    area->object().Add<SwipePager>()->turn = [pages](int32_t direction) {
        if (App::Turn(direction, pages)) Sfx::Click();
    };
    auto slide = U::Stretch(U::New("Slide", area));
    U::VL(slide, 0);
    Ui inside = ui.In(slide);
    Ui grid = ui.In(inside.Grid(3, CellHeight, Gap));
    // With nine a page, page 2 starts at lot 18; of 20 lots it shows 18 and 19. Showcase has
    // already brought the page into range.
    const auto first = static_cast<size_t>(App::choice->page * App::PerPage);
    for (size_t i = first; i < std::min(lots.size(), first + App::PerPage); i++)
        App::PlateCell(grid, lots[i], App::Mine(*lots[i]));
    SlideIn(slide);
}

// ---- The pager

void Arrow(ObjectArg strip, bool right, bool on, Action turn) {
    auto circle =
        U::Img(strip, on ? App::Teal.WithAlpha(0.2f) : White.WithAlpha(0.05f), 22, right ? "Next" : "Prev");
    U::Place(circle, right ? 1 : 0, 0.5f, right ? -6 : 6, 0, 44, 44);
    auto border = U::Sprite(circle, Art::CircleBorder(),
                            on ? App::Teal.WithAlpha(0.4f) : White.WithAlpha(0.08f), "Border", false);
    U::Stretch(border);
    U::Stretch(U::Sprite(circle, Icons::Get(right ? Ic::ChevronR : Ic::ChevronL),
                         on ? App::Teal : White.WithAlpha(0.25f)),
               12, 12, 12, 12);
    // At either end the arrow stays visible but pale and takes no taps.
    if (on) U::Pressable(circle, std::move(turn), 0.9f);
}

void Dots(ObjectArg strip, int32_t pages) {
    const int32_t count = std::min(pages, MostDots);
    // Up to 12 pages have a dot each. Beyond that the position is scaled: page 10 of 34 (from 0)
    // gives 11 * 10 / 33, so dot 3, while the first and last pages still meet the first and last
    // dots. The divisor cannot be 0 here, as pages exceeds 12.
    const int32_t active = pages <= MostDots
                               ? App::choice->page
                               : static_cast<int32_t>(std::nearbyint(
                                     static_cast<double>((count - 1) * App::choice->page) / (pages - 1)));
    for (int32_t i = 0; i < count; i++) {
        const bool on = i == active;
        auto dot = U::Img(strip, on ? App::Teal : White.WithAlpha(0.18f), 3, on ? "DotOn" : "Dot");
        // Offsets are counted from the middle of the row: three dots stand at -12, 0 and 12.
        U::Place(dot, 0.5f, 0, (static_cast<float>(i) - static_cast<float>(count - 1) / 2) * 12, 4,
                 on ? 14 : 6, 6);
    }
}

void Pager(Ui& ui, int32_t pages, int64_t total) {
    auto strip = U::New("Pager", ui.Root);
    U::LE(strip, 58);
    Arrow(strip, false, App::choice->page > 0, [pages] { App::Turn(-1, pages); });
    Arrow(strip, true, App::choice->page < pages - 1, [pages] { App::Turn(1, pages); });
    U::TopStrip(U::TxtW(strip, std::to_string(App::choice->page + 1) + " из " + std::to_string(pages), 16,
                        App::Txt, Align::MiddleCenter, U::Wt::Bold),
                4, 20, 60, 60);
    U::TopStrip(U::TxtW(strip, std::to_string(total) + " " + Fmt::Plural(total, "номер", "номера", "номеров"),
                        11, App::Sub, Align::MiddleCenter, U::Wt::Medium),
                25, 14, 60, 60);
    if (pages > 1) Dots(strip, pages);
}

}  // namespace

std::vector<RynokApp::LotPtr> RynokApp::Shown(const Net::Reply<NRynokRes>& data) {
    std::vector<LotPtr> lots;
    // Each entry points at a lot inside the reply and is built together with that reply, so no lot
    // is copied.
    for (auto& lot : data->lots)
        if (choice->tier == 0 || lot.tier == choice->tier) lots.emplace_back(data, &lot);
    // The keys sort upwards, so a minus puts the greatest first: prices 300 and 500 become -300
    // and -500, and 500 leads. Equal scores go by the lower price; other ties keep the reply's
    // order. An unknown sort value falls to the newest first.
    std::ranges::stable_sort(lots, {}, [](auto& lot) {
        const int64_t first = choice->sort == 1   ? lot->price
                              : choice->sort == 2 ? -lot->price
                              : choice->sort == 3 ? -Plates::Score(lot->num, lot->reg)
                                                  : -lot->time;
        return std::pair(first, choice->sort == 3 ? lot->price : 0);
    });
    return lots;
}

// Needs at least one page, or the clamp has no valid range. At the first page a step of -1 gives 0
// again, so it returns false and nothing is redrawn.
bool RynokApp::Turn(int32_t d, int32_t pages) {
    const int32_t next = std::clamp(choice->page + d, 0, pages - 1);
    if (next == choice->page) return false;
    choice->page = next;
    // Must be set before the refresh, since SlideIn reads it during that rebuild.
    choice->turn = d;
    Phone::I->RefreshNow();
    return true;
}

void RynokApp::Showcase(Ui& ui) {
    Kit::Hero(
        ui, "Номера от игроков", "Рынок",
        "Только редкие, блатные и легендарные номера. Оплата через сервер — номер приходит в резерв сразу.",
        Ic::Tag, Teal, {"#2DD4BF", "#0EA5E9", "#0F766E", "#050B0A"});
    const auto data = market.Await(ui);
    if (!data) return;
    ui.Segments({"Новые", "Дешевле", "Дороже", "Редкость"}, choice->sort,
                [](int picked) { Back(choice->sort, picked); });
    Filters(ui);
    const auto lots = Shown(data);
    if (lots.empty())
        return ui.Empty(Ic::Tag, choice->tier ? "Таких номеров нет" : "Пока пусто",
                        "Выставьте свой редкий номер на вкладке «Продать» — его увидят все игроки.");
    // Rounds up: 20 lots give (20 + 8) / 9 = 3 pages.
    const int32_t pages = std::max(1, (static_cast<int32_t>(lots.size()) + PerPage - 1) / PerPage);
    // The list may have shrunk since the page was chosen: page 4 of what are now 3 pages becomes
    // 2. Page and Pager both rely on this.
    choice->page = std::clamp(choice->page, 0, pages - 1);
    Page(ui, lots, pages);
    Pager(ui, pages, static_cast<int64_t>(lots.size()));
}
