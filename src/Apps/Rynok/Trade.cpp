// Buying, selling and taking back; and the player's plates and lots.
#include <algorithm>

#include "Apps/Rynok/RynokApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Trade/PlateMarket.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = RynokApp;

std::string Pretty(const NPlateLot& lot) { return Plates::Pretty(lot.num, lot.reg); }
int32_t ScoreOf(const std::shared_ptr<Plate>& plate) { return Plates::Score(plate->num, plate->reg); }

UnderWay trading;  // one thing at a time: a second purchase would take the money again until it is refused
Game::OfPlayer<int64_t> traded;  // the lot that it is about; 0: a new one

// What the server says to it.
Net::Callback<NRynokRes> Then(std::function<void()> done) {
    // The handler is passed through trading, which buying, withdrawing and selling all ask with
    // MustWait before they send anything.
    return trading.Until([=](Net::Reply<NRynokRes> reply) {
        if (reply->ok) {
            // The reply to a deal has the same type as the market's data, so it replaces that data
            // directly and done runs after it. A refusal brings no such data; the market is
            // expired instead, since what the player acted on may be out of date.
            App::market.Take(reply);
            done();
        } else {
            Phone::I->Toast(Literal(reply->error), true);
            App::market.Expire();
        }
    });
}

void PayFor(const App::LotPtr& lot) {
    // Asked again although Buy has asked: another deal may have begun while the question stood
    // open.
    if (trading.MustWait()) return;
    *traded = lot->id;
    // The lot's id is noted before the request goes out, so Awaited can already point to it while
    // the answer is pending.
    NetGame::BuyPlate(*lot, Then([] {
        Sfx::Cash();
        Phone::I->Toast("Номер ваш — он в резерве (Zezodezi → «Мои номера»)");
    }));
}

}  // namespace

// The id stays in traded after the deal is over, so it counts only while trading is under way.
bool RynokApp::Awaited(const NPlateLot& lot) { return trading && *traded == lot.id; }

// Checks what the phone already knows, first the place in the reserve, then the money, and only
// then asks the player. Nothing is sent until he agrees and PayFor runs.
void RynokApp::Buy(const LotPtr& lot) {
    if (trading.MustWait()) return;
    if (Game::ReserveFull())
        return Phone::I->Toast(
            Strings::Format("Резерв полон ({0}/{1}) — освободите место под номер",
                            {Fmt::Plain(int64_t(Game::S->plates.size())), Fmt::Plain(Game::PlateReserveMax)}),
            true);
    // An account that holds exactly the price is enough.
    if (Game::S->account < lot->price)
        return Phone::I->Toast("Не хватает на счёте — нужно " + Fmt::Rub(lot->price), true);
    Phone::I->Alert("Купить " + Pretty(*lot) + "?",
                    TierName(lot->tier) + " номер у " + Literal(lot->sellerNick) + " за " +
                        Fmt::Rub(lot->price) + ". Деньги спишутся со счёта Zorozozo, номер придёт в резерв." +
                        Game::BesidesAccount(lot->price),
                    {{"Отмена", {}, Btn::Ghost}, {"Купить", [lot] { PayFor(lot); }}});
}

void RynokApp::Cancel(const LotPtr& lot) {
    // The wait is checked when the player confirms, not when the question opens, because that is
    // the moment the request would be sent.
    auto withdraw = [lot] {
        if (trading.MustWait()) return;
        *traded = lot->id;
        NetGame::WithdrawPlate(*lot, Then([] { Phone::I->Toast("Лот снят — номер возвращается в резерв"); }));
    };
    Phone::I->Alert("Снять с продажи?", Pretty(*lot) + " вернётся в резерв номеров.",
                    {{"Отмена", {}, Btn::Ghost}, {"Снять", withdraw, Btn::Danger}});
}

// The estimate sets the highest price through NPlateSellReq::Most, and the same limit goes both
// into the hint and into the amount sheet, so the text and the check agree.
void RynokApp::SellSheet(const Plate& plate) {
    const int64_t value = Plates::Value(plate.num, plate.reg), most = NPlateSellReq::Most(value);
    const auto hint = Strings::Format(
        "{0} · оценка ≈ {1}. Цена до {2}. С продажи удержим {3}%.",
        {Plates::Pretty(plate.num, plate.reg), Fmt::Rub(value), Fmt::Short(most), Fmt::Plain(FeePct())});
    // The plate is copied: the caller only lends a reference, and the price is entered after this
    // method has returned.
    auto sell = [plate](int64_t price) {
        if (trading.MustWait()) return;
        *traded = 0;
        // The 0 noted before it says that the deal is about a lot that has no id yet, so Awaited
        // does not mark some earlier lot.
        NetGame::SellPlate(plate, price, Then([price] {
                               Sfx::Cash();
                               Phone::I->Toast("Номер выставлен на Рынок за " + Fmt::Rub(price));
                               // The answer may come when the player has already left for another
                               // app; only if he is still here does the page move to the tab.
                               if (Phone::CurrentApp() == AppId::Rynok) Phone::I->SelectTab(2);
                           }));
    };
    Widgets::AmountSheet("Цена номера", hint, most, NPlateSellReq::Least, sell, &th);
}

// The player's plates ---------------------------------------------------------------------------------------

static void OwnPlate(Ui& ui, const std::shared_ptr<Plate>& plate) {
    const int32_t tier = Plates::Tier(ScoreOf(plate));
    auto card = U::Img(ui.Root, App::Card, 20, "Mine");
    U::LE(card, 84);
    Ui::Border(card, 20, 0.07f);
    // The width of 150 is given twice, for the place and for the drawing; the height follows from
    // the plate's ratio. Change both together.
    Widgets::PlateInto(U::Place(U::New("Plate", card), 0, 1, 14, -14, 150, 150 * MetalPlate::Ratio),
                       plate->num, plate->reg, 150);
    U::Place(U::TxtW(card, App::TierName(tier) + " · ≈ " + Fmt::Short(Plates::Value(plate->num, plate->reg)),
                     11, Lerp(Plates::TierColor(tier), White, 0.2f), Align::MiddleLeft, U::Wt::SemiBold),
             0, 0, 14, 12, 220, 16);
    // The label changes on all the plates at once while any deal is under way, because a new lot
    // carries no id to tell which plate it is. The button keeps its action; the check in SellSheet
    // stops a second deal.
    U::Place(
        App::Pill(card, trading ? "Ждём…" : "Выставить", true, 17, 14, [plate] { App::SellSheet(*plate); }),
        1, 0.5f, -14, 0, 118, 36);
}

void RynokApp::SellTab(Ui& ui) {
    Ui about = ui.In(ui.Card(16, 6));
    about.W("Продайте редкий номер игрокам", 17, U::Wt::Bold);
    about.W(
        Strings::Format(
            "Принимаются номера от категории «Редкий»: редкие, блатные и легендарные. Пока номер на Рынке, "
            "его нет в резерве; снять можно в любой момент. Комиссия Рынка — {0}% с продажи. До {1} лотов "
            "одновременно, срок лота — {2} дней.",
            {Fmt::Plain(FeePct()), Fmt::Plain(MaxLots()), Fmt::Plain(NPlateLot::DaysOnSale)}),
        12, U::Wt::Regular, ui.T.sub);

    // A copy of the list, so that the filter and the sort below leave the player's own reserve as
    // it is. The plates themselves are shared, not copied.
    auto plates = Game::S->plates;
    std::erase_if(plates, [](auto& plate) { return Plates::Tier(ScoreOf(plate)) < NRynokRes::MinTier; });
    // Highest score first; plates with equal scores keep the order of the reserve.
    std::ranges::stable_sort(plates, std::greater(), ScoreOf);
    // What the filter dropped: 10 in the reserve and 4 that fit leave 6. At 0 both notes about
    // unfit plates are left out.
    const auto others = static_cast<int64_t>(Game::S->plates.size() - plates.size());
    ui.Section("Ваш резерв · подходят " + std::to_string(plates.size()));
    if (plates.empty())
        return ui.Empty(Ic::Plate, "Подходящих номеров нет",
                        "Выбейте редкий номер в приложении «Номера» или купите его здесь, на Рынке." +
                            (others ? Strings::Format(" Обычные и красивые ({0}) на Рынок не принимаются.",
                                                      {Fmt::Plain(others)})
                                    : ""));
    for (auto& plate : plates) OwnPlate(ui, plate);
    if (others)
        ui.W(Strings::Format("Ещё {0} {1} в резерве — обычные или красивые, на Рынок не принимаются.",
                             {Fmt::Plain(others), Fmt::Plural(others, "номер", "номера", "номеров")}),
             11, U::Wt::Regular, ui.T.sub);
}

// The player's lots -----------------------------------------------------------------------------------------

static void PastLot(ListUi& list, const NPlateLot& lot) {
    const bool sold = lot.status == NPlateLot::Sold;
    // Any status besides sold and withdrawn reads as expired; lots still on sale never get here,
    // as MineTab sorts them out. A sold lot shows the income in this text and the full price at
    // the end of the row.
    const auto what = sold ? "продан " + Literal(lot.buyerNick) + " · +" + Fmt::Short(App::Income(lot))
                      : lot.status == NPlateLot::Withdrawn ? "снят с продажи"
                                                           : "срок истёк — вернулся в резерв";
    list.Item(Ic::Plate, sold ? App::Teal : App::Sub, Pretty(lot), what, sold ? Fmt::Short(lot.price) : "",
              {});
}

void RynokApp::MineTab(Ui& ui) {
    const auto data = market.Await(ui);
    if (!data) return;
    // Both lists point into the reply, as in Shown, and together hold each lot of the player once.
    std::vector<LotPtr> active, past;
    int64_t revenue = 0;
    // Kept apart from the sum, so that the card's text depends on whether anything was sold and
    // not on the amount.
    bool sales = false;
    for (auto& lot : data->mine) {
        (lot.status == NPlateLot::OnSale ? active : past).emplace_back(data, &lot);
        // Withdrawn and expired lots stay in the history but bring no revenue.
        if (lot.status != NPlateLot::Sold) continue;
        sales = true;
        revenue += Income(lot);
    }
    Ui card = ui.In(ui.Card(16, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Tag, Teal, 42);
    // Counts only the lots on sale against the limit; past ones take up no place.
    row.TwoLine(Strings::Format("На продаже: {0} из {1}",
                                {Fmt::Plain(int64_t(active.size())), Fmt::Plain(MaxLots())}),
                sales ? "Выручка за месяц: " + Fmt::Rub(revenue) : "Продаж пока нет", 14);
    if (active.empty() && past.empty())
        return ui.Empty(Ic::Tag, "Лотов нет", "Выставьте редкий номер на вкладке «Продать».");
    if (!active.empty()) ui.Section("На продаже");
    for (auto& lot : active) LotCard(ui, lot, true);
    if (past.empty()) return;
    ui.Section("История");
    auto list = ui.List();
    for (auto& lot : past) PastLot(list, *lot);
}
