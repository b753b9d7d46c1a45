// The tabs with lots: all of them, and those that concern the player.
#include <algorithm>

#include "Apps/LiveAuction/Countdown.h"
#include "Apps/LiveAuction/LivePulse.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = LiveAuctionApp;
using LotList = App::LotList;

constexpr size_t MostClosed = 10, MostOwn = 5;
constexpr int Page = 10;  // cards with pictures: all are made anew at every bid

// The list comes in by value, so erasing from it leaves the caller's list as it was. Only the
// pointers are copied, and test receives the lot behind each one.
LotList Only(LotList lots, auto test) {
    std::erase_if(lots, [&](auto& l) { return !test(*l); });
    return lots;
}

std::string Bids(const NPLot& l) {
    return std::to_string(l.bids) + " " + Fmt::Plural(l.bids, "ставка", "ставки", "ставок");
}

// A lot without bids counts with its start price: one bid up to 300 000 and one starting at 200
// 000 make 500 000. The figures cover all running lots, including those beyond the cards shown.
void Figures(Ui& hero, const LotList& running) {
    int64_t price = 0, bids = 0;
    for (auto& l : running) {
        price += App::PriceOf(*l);
        bids += l->bids;
    }
    const auto soon = std::ranges::count_if(running, [](auto& l) { return Countdown(*l).Under(300); });
    Ui grid = hero.In(hero.Grid(3, 58, 8));
    App::Stat(grid, "На торгах", Fmt::Short(price), App::Gold);
    App::Stat(grid, "Ставок", Fmt::Num(bids), White);
    App::Stat(grid, "Финиш < 5 мин", std::to_string(soon), App::Red);
}

void Hall(Ui& ui, const LotList& running) {
    Ui hero = ui.In(ui.Hero(U::Hex("#B3122E"), U::Hex("#2A050C")));
    Ui row = hero.In(hero.Row(-1, 8));
    auto dot = U::Img(row.Root, App::Red, 6, "Dot");
    U::LE(dot, {.h = 12, .w = 12, .flexW = 0});
    dot->object().Add<LivePulse>();
    const auto count = static_cast<int64_t>(running.size());
    auto live = row.W("LIVE · " + std::to_string(count) + " " + Fmt::Plural(count, "лот", "лота", "лотов"),
                      13, U::Wt::Bold, White);
    // Taking no width of its own but all that is spare, the text pushes the chip to the right end
    // of the row.
    U::LE(live, {.w = 0, .flexW = 1, .minW = 0});
    if (App::MyLive())
        row.Chip("Ваш лот на торгах", App::Gold, {.ink = App::Gold, .textSize = 11});
    else
        row.Chip("1 машина на игрока", U::Hex("#FCA5A5"), {.ink = U::Hex("#FCA5A5"), .textSize = 11});
    hero.W("Онлайн-аукцион", 28, U::Wt::Bold, White);
    hero.W(
        "Игроки продают машины друг другу. Старт — от 30 до 80% цены, торги идут 15–60 минут, ставка в "
        "последнюю минуту добавляет 3 секунды.",
        12, U::Wt::Regular, White.WithAlpha(0.78f));
    if (!running.empty()) Figures(hero, running);
}

Action OpenSell() {
    return [] { Phone::I->OpenTab(App::SellTab); };
}

void Running(Ui& ui, const LotList& running) {
    if (running.empty()) {
        ui.Empty(Ic::Gavel, "Сейчас торгов нет",
                 "Выставьте свою машину первым — её увидят все игроки онлайн.");
        ui.Button("Выставить машину", OpenSell(), {.icon = Ic::Plus});
        return;
    }
    // The picked row is stored first and the page then refreshed, because the order is worked out
    // only while the page is being built.
    ui.Segments(App::SortNames, App::choice->sort, [](int picked) {
        App::choice->sort = picked;
        Phone::I->RefreshNow();
    });
    // Sorting comes before the cut, so the cards shown are the first in the chosen order and not
    // the first that the server sent.
    const auto sorted = App::Sorted(running);
    const int total = static_cast<int>(sorted.size());
    // PageSize and MoreButton must get the same key and the same Page, or the button would count
    // on from a different number than the cards drawn here.
    const int shown = std::min(Widgets::PageSize("live.lots", Page), total);
    for (int i = 0; i < shown; i++) App::LotCard(ui, sorted[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, "live.lots", shown, total, Page);
}

void ClosedRow(ListUi& list, const NPLot& l) {
    const auto grey = U::Hex("#64748B");
    const auto title = Literal(l.title);
    // Only a sale has a buyer and a price to show. NoBids is named separately, and whatever status
    // is left counts as withdrawn by the seller.
    if (l.status == NPLot::Sold)
        list.Item(Ic::Gavel, App::Green, title, "Продано · " + Literal(l.leaderNick) + " · " + Bids(l),
                  Fmt::Short(l.current), {}, App::Gold);
    else
        list.Item(Ic::Clock, grey, title, l.status == NPLot::NoBids ? "Ставок не было" : "Снят продавцом",
                  "—", {});
}

void Closed(Ui& ui) {
    auto closed = Only(App::All(), [](auto& l) { return l.status != NPLot::Running; });
    if (closed.empty()) return;
    // The latest end comes first. A finishedAt below 1 means that no finish is known, so the
    // planned end takes its place. Lots with equal times keep the order in which they came.
    std::ranges::stable_sort(closed, std::greater(),
                             [](auto& l) { return l->finishedAt < 1 ? l->ends : l->finishedAt; });
    // Resizing may only shrink the list: growing it would add null lots, which ClosedRow would
    // then dereference. Since the list is already sorted, the oldest ones go.
    if (closed.size() > MostClosed) closed.resize(MostClosed);
    ui.Section("Недавно завершились");
    auto list = ui.List();
    for (auto& l : closed) ClosedRow(list, *l);
}

void Hint(Ui& ui, const std::string& text) { ui.W(text, 13, U::Wt::Regular, ui.T.sub); }

}  // namespace

void LiveAuctionApp::Lots(Ui& ui) {
    // The hall and the cards get the same filtered list, so the count in the headline matches the
    // lots below it.
    const auto running = Only(All(), [](auto& l) { return l.status == NPLot::Running; });
    Hall(ui, running);
    Running(ui, running);
    Closed(ui);
}

void LiveAuctionApp::Mine(Ui& ui) {
    ui.Section("Мой лот");
    auto own = Only(All(), [](auto& l) { return l.seller == MeId(); });
    // Lots are grouped by the numeric order of status, and within a group the newest comes first:
    // created at 200 gives -200, which sorts before -100. Reordering the status values would
    // change this page.
    std::ranges::stable_sort(own, {}, [](auto& l) { return std::pair(l->status, -l->created); });
    // The cut follows the sort, so lots from the end of that order are left out first.
    if (own.size() > MostOwn) own.resize(MostOwn);
    for (auto& l : own) LotCard(ui, l);
    if (own.empty()) {
        Hint(ui,
             "Вы ничего не выставляли. На торгах может быть одна ваша машина — выберите её на вкладке "
             "«Выставить».");
        ui.Button("Выставить машину", OpenSell(), Btn::Glass, {.icon = Ic::Plus, .h = 44, .textSize = 16});
    }

    ui.Section("Где я торгуюсь");
    // Own lots are left out, as they already stand above. Closed lots stay in, so the player also
    // sees here what he won or lost, in the order picked on the first tab.
    const auto others = Sorted(Only(All(), [](auto& l) { return l.seller != MeId() && IBid(l); }));
    for (auto& l : others) LotCard(ui, l);
    if (others.empty()) Hint(ui, "Пока вы не делали ставок.");
}
