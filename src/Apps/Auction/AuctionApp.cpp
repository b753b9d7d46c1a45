/*
 * Draws the main page of the auction: a header with figures that keep moving, two tabs, and the
 * cards of the running or the finished lots. Build sorts the lots of the player's state into the
 * two lists by their finished flag, so a lot changes its tab only when the page is built again.
 * Picking a tab stores its number and asks for such a rebuild. In between, the callbacks given to
 * Live renew single texts in place.
 */
#include "Apps/Auction/AuctionApp.h"

#include <algorithm>

#include "Apps/Auction/LotParts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Auction.h"
#include "Net/Trade/NetTrade.h"
#include "UI/Kit/Gradually.h"
#include "UI/Lux.h"
#include "UI/Motion/Motion.h"

using namespace Engine;
using LotParts::Live;

const Theme AuctionApp::th = ::Theme::Make("#8B5CF6", "#7C3AED", "#2E1065", "#08060E", "#14111D")
                                 .Luxe(&LuxMetal::Amethyst, "#141020", "#06050A");
// Static, so the picked tab outlives the page; Build reads it anew each time.
Game::OfPlayer<int32_t> AuctionApp::tab;

int AuctionApp::Badge() const { return Game::OpenLots(); }
void AuctionApp::Seen() { Game::S->unseenAuction = 0; }

void AuctionApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#0E0A18", "#030205", {0.6f, 0.4f, 1, 0.11f}, {1, 0.8f, 0.5f, 0.04f}, Lux::Pattern::Lines,
              {0.8f, 0.7f, 1, 0.012f});
}

namespace {

void Hall(Ui& ui) {
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom));
    Ui row = hero.In(hero.Row(-1, 8));
    auto dot = U::Img(row.Root, U::Hex("#EF4444"), 5, "Live");
    U::LE(dot, {.h = 10, .w = 10, .flexW = 0});
    dot->object().Add<Pulse>();
    row.W("LIVE · торги идут", 13, U::Wt::Bold, White.WithAlpha(0.85f));
    hero.W(Game::Reg().name, 24, U::Wt::Bold, White);

    auto company = hero.W("", 14, U::Wt::Medium, White.WithAlpha(0.85f));
    // The player counts himself even while Online is 0, so the least number shown is 1. With bots
    // on, 2 online gives the plain text about bots, 1 or 0 the one that says he is alone.
    Live(hero, 0.25f, [company] {
        company->SetText("Игроков в сети: " + std::to_string(std::max(1, NetTrade::Online)) + " · " +
                         (!NetTrade::BotsOn      ? "торгуются только игроки"
                          : NetTrade::Online > 1 ? "торгуются и боты"
                                                 : "торгуются и боты (вы одни онлайн)"));
    });
    // FreeSlots may fall below 0, which is shown as 0. This chip is not given to Live, so it
    // changes only with the next Build.
    Ui chips = hero.In(hero.Row(-1, 8));
    chips.Chip("Свободно мест: " + std::to_string(std::max(0, Game::FreeSlots())) + " из " +
                   std::to_string(Game::Slots()),
               White);
    // The chip is made empty and its inner text picked out for Live to fill; front() needs the
    // chip to hold at least one.
    auto money = chips.Chip("", White)->GetInside<Engine::Text>().front();
    Live(hero, 0.25f, [money] { money->SetText("Доступно " + Fmt::Short(Game::Spendable())); });
}

}  // namespace

void AuctionApp::Build(Ui& ui) {
    Hall(ui);
    List<Lot> running, finished;
    for (auto& lot : Game::S->lots) (lot->finished ? finished : running).push_back(lot);
    // false sorts before true, so a tutor lot comes first even if it ends at 900 and others at 300
    // and 600; those follow by their end. Lots with equal keys keep their order.
    std::ranges::stable_sort(running, {}, [](auto& lot) { return std::pair(!lot->tutor, lot->endTime); });

    ui.Segments(
        {"Активные · " + std::to_string(running.size()), "Завершённые · " + std::to_string(finished.size())},
        *tab, [refresh = ui.Refresh](int picked) {
            *tab = picked;
            // Only after the new number is stored, since Build chooses the list by it.
            refresh();
        });
    if (*tab == 0) {
        if (running.empty())
            ui.Empty(Ic::Gavel, "Лотов пока нет",
                     "Лоты общие для всех игроков — новые появляются каждые пару минут.");
        // The list is captured by value: cards may be made after Build has returned and its local
        // lists are gone.
        Gradually(ui, static_cast<int>(running.size()),
                  [running](Ui& list, int i) { LotCard(list, running[static_cast<size_t>(i)]); });
    } else {
        if (finished.empty()) ui.Empty(Ic::History, "Пока пусто", "Здесь будут результаты торгов.");
        for (auto& lot : finished) DoneCard(ui, *lot);
    }
}
