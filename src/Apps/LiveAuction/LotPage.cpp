// The page of one lot: what is sold, how the bids stand, and what the player can do about it.
#include <cmath>

#include "Apps/LiveAuction/Countdown.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = LiveAuctionApp;
using LotPtr = App::LotPtr;

// ---- What it is

void WhatIsSold(Ui& ui, const NPLot& l) {
    // The plate car belongs to this function and ends with it; the photo only borrows the pointer.
    // It is null for a car without a plate, which also decides the sentence below.
    const auto plate = App::LotPlate(l);
    ui.Photo(l.model, l.color, 220, 18, plate.get());
    ui.W(Literal(l.title), 20, U::Wt::Bold, ui.T.text);
    ui.W(plate ? "Номер " + Literal(Plates::Pretty(plate->plateNum, plate->plateReg)) +
                     " переходит покупателю вместе с машиной"
               : "Машина продаётся без номеров",
         12, U::Wt::Regular, ui.T.sub);
}

// Both limits are exclusive: 70 is already gold and 40 already red. Facts asks for a colour only
// when cond is not negative, so a hidden condition is never painted red.
Color CondColor(float cond) { return cond > 70 ? App::Green : cond > 40 ? App::Gold : App::Red; }

void Facts(Ui& ui, const NPLot& l) {
    Ui card = ui.In(ui.Card(14, 4));
    // A negative cond hides the market value as well as the condition. Both must stay out of every
    // row here, or the buyer would learn what the seller alone may see.
    if (l.cond < 0) {
        card.KV("Рыночная цена", "скрыта");
        card.KV("Состояние", "скрыто");
        card.Sub(
            "Стартовая цена — от 30 до 80% стоимости машины. Состояние и цену видит только продавец: "
            "торгуйтесь на свой риск.",
            12);
    } else {
        card.KV("Рыночная цена", Fmt::Rub(l.value));
    }
    card.KV("Год · пробег", std::to_string(l.year) + " · " + Fmt::Km(l.mileage));
    if (l.cond >= 0)
        card.KV("Состояние", Data::CondState(l.cond) + " · " + Fmt::Pct(std::nearbyint(l.cond)),
                CondColor(l.cond));
    card.KV("Шаг ставки", Fmt::Rub(l.step));
    card.KV("Продавец", Literal(l.sellerNick));
}

// ---- How it stands

std::string Standing(const NPLot& l) {
    // The end is tested first, because a closed lot may still carry a leader and a price. Below 1,
    // current means that nobody has bid yet.
    if (l.status != NPLot::Running) return "Торги завершены";
    return l.current < 1 ? "Стартовая цена — ставок пока нет" : "Ставка " + Literal(l.leaderNick);
}

std::string TimeLeft(const NPLot& l, const Countdown& now) {
    // The clock can pass the end before a newer list closes the lot, so negative seconds are shown
    // as zero.
    if (now.running) return "⏱ " + Fmt::Timer(static_cast<double>(std::max<int64_t>(0, now.left)));
    return l.status == NPLot::Sold ? "Продано " + Literal(l.leaderNick) : "Без продажи";
}

// It follows the bids by itself: while the player types, the page is not built anew.
void Board(Ui& ui, const LotPtr& built) {
    Ui card = ui.In(ui.Card(16, 6, App::Red.WithAlpha(0.1f)));
    auto standing = card.W("", 13, U::Wt::SemiBold, ui.T.sub);
    auto price = card.W("", 34, U::Wt::Bold);
    auto time = card.W("", 28, U::Wt::Bold, White);
    auto bar = card.Bar(Countdown(*built).share, App::Gold, 6);
    // The callback outlives this function, so it copies the lot, the widgets and the one theme
    // colour it needs, and holds no reference to ui.
    auto show = [=, calm = ui.T.text] {
        const auto newest = App::Find(built->id);
        // Each tick looks the lot up again by id, which is how a new bid gets onto the board. If
        // the lot is no longer in the list, the one that the page was built with goes on being
        // shown.
        const auto& l = newest ? newest : built;
        const Countdown now(*l);
        price->SetText(Fmt::Rub(App::PriceOf(*l)));
        price->SetColor(l->current > 0 ? App::Gold : calm);
        Ui::SetBar(bar, now.share);
        standing->SetText(Standing(*l));
        time->SetText(TimeLeft(*l, now));
        time->SetColor(now.Under(60) ? App::Red : White);
    };
    show();
    card.Live(show, 0.25f);
}

// ---- Bidding

// What the player is typing: the page is built anew whenever somebody bids.
struct Draft {
    int64_t lot = 0;
    std::string text;
};
Game::OfPlayer<Draft> draft;

// The quick buttons and the player's own sum both go through Bid, so this one object covers them
// all. Bidding reads it as well, to disable its buttons while an answer is awaited.
UnderWay bidding;  // a second bid would take the money again

void BidOwnSum(int64_t id) {
    // The lot is looked up at the press, so the minimum is that of the newest state. If somebody
    // bid while the player was typing, the old minimum no longer passes.
    const auto l = App::Find(id);
    if (!l) return;
    // Text that cannot be read as a number counts as 0 and so meets the check against the minimum
    // like any sum that is too low.
    const int64_t amount = Strings::ToInt(Strings::Trim(draft->text)).value_or(0),
                  least = App::QuickBids(*l)[0];
    if (amount < least) return Phone::I->Toast("Минимум " + Fmt::Rub(least), true);
    App::Bid(l, amount);
}

void Bidding(Ui& ui, const LotPtr& l) {
    // The leader gets no buttons at all, so he cannot outbid himself from this page.
    if (l->leader == App::MeId()) {
        ui.W("✓ Ваша ставка лидирует. Если её перебьют — деньги сразу вернутся на счёт.", 13, U::Wt::SemiBold,
             App::Green);
        return;
    }
    const auto quick = App::QuickBids(*l);
    ui.Section("Ваша ставка");
    Ui grid = ui.In(ui.Grid(3, 54, 8));
    for (int64_t amount : quick)
        grid.Button(Fmt::Short(amount), [l, amount] { App::Bid(l, amount); },
                    amount == quick[0] ? Btn::Primary : Btn::Glass,
                    {.enabled = !bidding, .h = 54, .textSize = 16});
    // The draft survives a rebuild of the same lot but is dropped when another one opens, so a sum
    // typed for one car is never offered for the next.
    if (draft->lot != l->id) *draft = {l->id, ""};
    ui.Input("Своя сумма, ₽ (от " + Fmt::Short(quick[0]) + ")", draft->text,
             [](const std::string& text) { draft->text = text; },
             {.limit = 15, .content = static_cast<int>(InputField::Content::Whole), .icon = Ic::Cash})
        ->HoldsSum();
    ui.Button(bidding ? "Отправляем ставку…" : "Сделать ставку", [id = l->id] { BidOwnSum(id); },
              Btn::Secondary, {.icon = Ic::Gavel, .enabled = !bidding, .h = 46, .textSize = 16});
    ui.Sub(
        "Сумма ставки списывается со счёта сразу и хранится у площадки. Перебили — вернём автоматически. "
        "Выиграли — машина приедет в гараж.",
        11);
}

// ---- The seller's side

UnderWay withdrawing;

// The wait is checked when the player confirms and not when the question opens, since a request
// may have started in between. The list is expired on a refusal too, and the page closes only
// after a success.
void AskToWithdraw(int64_t id, const Action& close) {
    auto withdraw = [=] {
        if (withdrawing.MustWait()) return;
        NetGame::WithdrawLot(id, withdrawing.Until([close](const std::string& refusal) {
            App::data.Expire();
            refusal.empty() ? close() : Phone::I->Toast(Literal(refusal), true);
        }));
    };
    Phone::I->Alert("Снять лот?", "Машина вернётся в гараж.",
                    {{"Отмена", {}, Btn::Ghost}, {"Снять", withdraw, Btn::Danger}});
}

void OwnLot(Ui& ui, const NPLot& l) {
    // One bid is enough to take the button away, and the seller is told when the money comes.
    if (l.bids > 0)
        return void(
            ui.Sub("Ставки уже есть — лот снять нельзя. Деньги придут, как только закончится таймер.", 12));
    ui.Button(withdrawing ? "Снимаем…" : "Снять с торгов",
              [id = l.id, close = ui.Close] { AskToWithdraw(id, close); }, Btn::Glass,
              {.icon = Ic::Cross, .enabled = !withdrawing, .h = 46, .textSize = 16});
}

void History(Ui& ui, const NPLot& l) {
    if (l.history.empty()) return;
    ui.Section("История ставок");
    // The id is part of the key, so how far the history is unfolded is remembered for each lot
    // separately.
    const auto key = "live.bids." + std::to_string(l.id);
    const int total = static_cast<int>(l.history.size()), shown = std::min(Widgets::PageSize(key), total);
    auto list = ui.List();
    for (int i = 0; i < shown; i++) {
        // The history is read from its end: with 12 bids, the first row takes index 11 and the
        // second index 10. The cut to shown therefore drops entries from the front of the list.
        const auto& bid = l.history[static_cast<size_t>(total - 1 - i)];
        const bool mine = bid.who == App::MeId();
        list.Item(Ic::Gavel, mine ? App::Green : ui.T.accent, Literal(bid.nick) + (mine ? " (вы)" : ""),
                  Clock::Format(static_cast<double>(bid.time), "HH:mm:ss"), Fmt::Short(bid.amount), {});
    }
    Widgets::MoreButton(ui, key, shown, total);
}

}  // namespace

// The first bid may equal the start; later ones must add a step. At 100 000 with a step of 5 000
// this gives 105 000, 115 000 and 130 000. With no bid and a start of 100 000 it gives 100 000,
// 110 000 and 125 000. BidOwnSum takes its minimum from the first entry.
std::array<int64_t, 3> LiveAuctionApp::QuickBids(const NPLot& l) {
    const int64_t least = l.current != 0 ? l.current + l.step : l.start;
    return {least, least + 2 * l.step, least + 5 * l.step};
}

// Money and garage space are checked before the question is asked, so the player does not confirm
// a bid that cannot go through. Only the confirmed action sends the bid, and accepted handles the
// server's answer.
void LiveAuctionApp::Bid(const LotPtr& l, int64_t amount) {
    if (auto refusal = Game::AccountRefuses(amount); !refusal.empty()) return Phone::I->Toast(refusal, true);
    if (auto refusal = Game::SlotError(l->model); !refusal.empty()) return Phone::I->Toast(refusal, true);
    auto accepted = [](const std::string& refusal) {
        // The list is outdated after either answer. The typed sum is cleared only on success, so
        // after a refusal it is still there to be changed.
        data.Expire();
        if (!refusal.empty()) return Phone::I->Toast(Literal(refusal), true);
        draft->text.clear();
        Sfx::Cash();
        Phone::I->Toast("Ставка принята — вы лидируете");
    };
    auto bid = [=] {
        // The disabled buttons do not cover a question that is already open, so the wait is
        // checked again on confirming.
        if (bidding.MustWait()) return;
        NetGame::BidLive(*l, amount, bidding.Until(accepted));
    };
    Phone::I->Alert("Ставка " + Fmt::Rub(amount) + "?",
                    Literal(l->title) + "\nДеньги спишутся сейчас и вернутся, если ставку перебьют.",
                    {{"Отмена", {}, Btn::Ghost}, {"Поставить", bid, Btn::Primary}});
}

void LiveAuctionApp::LotPage(Ui& ui, int64_t id) {
    *pageOf = id;
    // Until the lots have arrived there is nothing to look up, and Find would wrongly report a
    // missing lot. The open page is noted before this, so the next build comes back here.
    if (!data.Await(ui)) return;
    FollowHot(ui);
    const auto l = Find(id);
    if (!l) return ui.Empty(Ic::Gavel, "Лот не найден", "Возможно, торги уже закрыты.");
    WhatIsSold(ui, *l);
    Board(ui, l);
    Facts(ui, *l);
    // A closed lot offers neither bidding nor withdrawal. For a running one the seller gets his
    // own controls, and everybody else may bid.
    if (l->status == NPLot::Running) l->seller == MeId() ? OwnLot(ui, *l) : Bidding(ui, l);
    History(ui, *l);
}
