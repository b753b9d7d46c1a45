/*
 * Builds the page of one auction lot, from the look-up by id down to the latest bids. An unknown
 * id leaves just a notice, a finished lot gets its photo, facts and outcome, and a running one
 * goes on to its place, the bidding and the sections about seller, bids and talk. History keeps
 * the shared lot pointer in its callbacks, because it looks at the lot again long after the build,
 * while Riddle and Seller read a plain reference once.
 */
#include "Apps/Auction/LotPage.h"

#include "Apps/Auction/LotParts.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Lots.h"
#include "Game/Transport/Transit.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

// "85 т. км", "9 500 км"
std::string ShortKm(int32_t km) {
    // Borrows the short form for money: the currency sign goes, "тыс" becomes "т.", and Trim
    // removes the space that the sign can leave behind before the unit is added.
    auto text = Strings::Replace(Strings::Replace(Fmt::Short(km), "₽", ""), "тыс", "т.");
    return Strings::Trim(text) + " км";
}

void Facts(Ui& ui, const Lot& lot) {
    Ui grid = ui.In(ui.Grid(4, 64, 8));
    Widgets::Spec(grid, "Год", std::to_string(lot.year));
    Widgets::Spec(grid, "Пробег", ShortKm(lot.mileage));
    Widgets::Spec(grid, "Мощность", std::to_string(Data::At(Data::Cars(), lot.model).hp) + " л.с.");
    Widgets::Spec(grid, "Цвет", LotParts::ColorName(lot));
}

// A car that is won stays where it stands until its owner has it brought.
void Place(Ui& ui, const Lot& lot) {
    // A negative region means the player's own city: with home 3 and region -1, place becomes 3
    // and no transport price is added. The closing full stop is added last, so that both forms of
    // the sentence end alike.
    const int32_t home = Game::S->region, place = lot.region < 0 ? home : lot.region;
    auto text = "Машина стоит в городе " + Game::RegionOf(place).city;
    if (place != home) text += ". Автовоз домой — " + Fmt::Rub(Game::TransitCost(lot.model, place, home));
    ui.Sub(text + ".");
}

void Outcome(Ui& ui, const Lot& lot) {
    Ui card = ui.In(ui.Card(16, 10, lot.playerWon ? MaybeColor(U::Hex("#0F2418")) : MaybeColor()));
    card.W(Strings::Literal(lot.result), 15, U::Wt::Bold, lot.playerWon ? U::Hex("#86EFAC") : ui.T.text);
    if (lot.playerWon) card.Button("Открыть гараж", LotParts::OpenGarage, Btn::Success);
}

}  // namespace

void AuctionApp::LotPage(Ui& ui, int32_t id) {
    auto lot = Game::ById(Game::S->lots, id);
    if (!lot) return ui.Empty(Ic::Gavel, "Лот закрыт", "Торги по этому лоту завершены.");
    Overlay(ui.Photo(lot->model, lot->color, 240)->object().Parent(), lot);
    Facts(ui, *lot);
    // Ends the page for a finished lot before anything below can offer a bid on it.
    if (lot->finished) return Outcome(ui, *lot);
    Place(ui, *lot);
    LotPage::Bidding(ui, lot);
    LotPage::Riddle(ui, *lot);
    LotPage::Seller(ui, *lot);
    LotPage::History(ui, lot);
    LotPage::Talk(ui, lot);
}

void LotPage::Riddle(Ui& ui, const Lot& lot) {
    Ui card = ui.In(ui.Card(16, 10, U::Hex("#1A1330")));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Eye, U::Hex("#A78BFA"));
    row.TwoLine("Состояние скрыто", "Узнаете только после покупки");
    // Not lot.good: the server, which has reckoned that, doesn't know in whose city a first car stands.
    card.W(Strings::Format("Продавец пишет: «{0}». Рыночная цена в отличном состоянии ≈ {1}. Комментарии "
                           "участников иногда помогают — но не всегда честны.",
                           {Strings::Literal(lot.note), Fmt::Rub(Game::PerfectPrice(lot))}),
           13, U::Wt::Regular, U::Hex("#C4B5FD"));
}

void LotPage::Seller(Ui& ui, const Lot& lot) {
    // A negative seed becomes 0, which keeps the remainder below from going negative. The avatar
    // thus stays within 100 to 163: seed 130 gives 130 % 64 + 100 = 102.
    const int32_t seed = std::max(0, lot.sellerSeed);
    const auto& name = Game::SellerOf(lot);
    ui.Section("Продавец");
    Ui card = ui.In(ui.Card(16, 12));
    Ui row = card.In(card.Row(-1, 12));
    row.Avatar(seed % 64 + 100, name, 44);
    auto column = row.Group(3);
    // No width of its own and a share of what is left: a long name can't push the avatar out of
    // the row.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui texts = row.In(column);
    texts.W(LotParts::SpacedNick(name), 16, U::Wt::SemiBold);
    texts.Stars(lot.sellerRating, 13);
    for (auto& review : Reviews::For(ReviewKind::Seller, seed, lot.sellerRating, 2)) {
        card.Sep();
        card.ReviewItem(review);
    }
}

// The bids

static void BidLine(Ui& list, const BidRec& bid) {
    Ui row = list.In(list.Row(30, 8));
    U::LE(U::Img(row.Root, bid.me ? U::Hex("#22C55E") : list.T.accent, 4, "Dot"),
          {.h = 8, .w = 8, .flexW = 0});
    auto who = row.W(bid.me ? "Вы" : LotParts::SpacedNick(bid.who), 14, U::Wt::Bold,
                     bid.me ? Signal::Green : list.T.text);
    // The name takes what the dot and the two fixed columns, 70 and 120 wide, leave over, so ages
    // and amounts line up from bid to bid.
    U::LE(who, {.w = 0, .flexW = 1, .minW = 0});
    row.Fixed(Fmt::Ago(Game::Now() - bid.time), 12, list.T.sub, 70, Align::MiddleRight)->SetWrap(false);
    row.Fixed(Fmt::Rub(bid.amount), 14, list.T.text, 120, Align::MiddleRight, FontStyle::Bold);
}

// Two may bid the same at the same time, and only one of them counts.
static std::string SignOf(const BidRec& newest) { return newest.who + std::to_string(newest.amount); }

void LotPage::History(Ui& ui, const LotPtr& lot) {
    ui.Section("История ставок");
    Ui card = ui.In(ui.Card(16, 4));
    // The newest bid stands at the front, so its sign alone tells whether the list is out of date.
    // An empty history has the sign "", which still counts as a change on the first run, and so
    // the notice gets drawn.
    LotParts::Follow(
        card, 0, [lot] { return lot->history.empty() ? "" : SignOf(*lot->history[0]); },
        [lot](Ui& list) {
            if (lot->history.empty()) list.Sub("Ставок пока нет");
            for (size_t i = 0; i < std::min<size_t>(6, lot->history.size()); ++i)
                BidLine(list, *lot->history[i]);
        });
}
