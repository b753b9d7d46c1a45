// A plant's goods: its stock, the discount for players' shops, and the orders of the state.
#include <algorithm>

#include "Apps/Biz/Owner.h"
#include "Engine/Strings.h"
#include "Game/Company/Firms.h"
#include "Game/Fmt.h"
#include "Net/Link/ServerClock.h"
#include "UI/Dashboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace WorksUi {
namespace {

using Tender = NSupplyTender;

using Game::Firms::Discounts;
// The plus sign is fixed, so OrderPays has to stay at 100 or above: a value of 120 would read
// "+20%".
const auto ByOrder = "+" + std::to_string(Game::Firms::OrderPays - 100) + "%";  // above the state's price
const auto Wholesale = std::to_string(Game::Firms::StatePays) + "%";            // of it

// Shared by the whole block: Orders draws from it, and Take first expires it and then hands it the
// answer to its own request.
Answer<NWorksRes> tenders{"/api/works/tenders", {.every = 20, .waiting = "Загружаем госзаказы…"}};

// The share for a bar, kept within 0 and 1: 30 of 120 gives 0.25, and 150 of 120 gives 1. A whole
// below 1 gives 0, so an order or a stock without a size does not divide by zero.
float Part(int64_t part, int64_t whole) {
    return whole < 1 ? 0 : Clamp01(static_cast<float>(part) / static_cast<float>(whole));
}

void Stock(Ui& ui, const NWork& work) {
    Kit::Head(ui, "Склад продукции", ui.T.accent);
    Ui card = ui.In(ui.Card(14, 6));
    // The stock is held as a sum of money at the state's price, not as a number of pieces, which
    // is why it is printed in roubles and compared with stockCap directly.
    card.W(Fmt::Rub(work.stock), 24, U::Wt::Bold, White);
    card.Sub(CatGoods(work.cat) + " по цене государства · вмещается до " + Fmt::Short(work.stockCap), 12);
    card.Bar(Part(work.stock, work.stockCap), NetUi::Green, 6);
    card.Sub(
        Format(
            "Каждая смена выпускает товар. Его покупают магазины игроков, выбравшие ваш завод поставщиком, и "
            "госзаказы ({0}). Что не помещается на склад или нужно на зарплаты, само уходит государству по "
            "{1}.",
            {ByOrder, Wholesale}),
        12);
    // The press comes after the drawing, so the id is copied instead of keeping a reference to
    // work. An empty stock or a request under way disables the button.
    card.Button(
        acting ? "Подождите…"
               : "Продать государству · " + Fmt::Short(work.wholesale) + " (" + Wholesale + ")",
        [id = work.id] { Manage(id, "wholesale", {.amount = 100}, "Продукция продана — деньги в кассе"); },
        Btn::Glass, {.icon = Ic::Cash, .enabled = work.stock > 0 && !acting, .h = 42});
    Ui grid = ui.In(ui.Grid(2, 64, 8));
    grid.Stat(Ic::Factory, "Выпущено всего", Fmt::Short(work.made), NetUi::Blue);
    grid.Stat(Ic::Users, "Магазинов-покупателей", std::to_string(work.buyers), NetUi::Amber);
    grid.Stat(Ic::Cash, "Продано магазинам", Fmt::Short(work.b2bSold), NetUi::Green);
    // Ordinary sales to the state and the money from its orders are shown as one sum.
    grid.Stat(Ic::Bank, "Продано государству", Fmt::Short(work.stateSold + work.tenderWon), NetUi::Green);
}

void Discount(Ui& ui, const NWork& work) {
    Kit::Head(ui, "Скидка для магазинов игроков", ui.T.accent);
    ui.Sub(
        Format(
            "Магазины платят вам цену государства минус скидку: больше скидка — охотнее выбирают ваш завод. "
            "Сейчас {0}%.",
            {std::to_string(work.b2bPct)}),
        12);
    std::vector<std::string> labels;
    for (const int32_t step : Discounts) labels.push_back(std::to_string(step) + "%");
    // A discount that is not among Discounts gives -1, so no segment is marked as chosen; the
    // sentence above still tells the real percent.
    const auto at = std::ranges::find(Discounts, work.b2bPct);
    ui.Segments(labels, at == Discounts.end() ? -1 : static_cast<int>(at - Discounts.begin()),
                [id = work.id](int picked) {
                    // The picked number is an index into Discounts. It fits because the labels
                    // were made from the same list in the same order; sorting or filtering one of
                    // them alone would send the wrong discount.
                    const int32_t step = Discounts.at(static_cast<size_t>(picked));
                    Manage(id, "b2b", {.amount = step},
                           "Скидка для магазинов — " + std::to_string(step) + "%");
                });
}

// Orders of the state ---------------------------------------------------------------------------------------

void Take(int64_t plant, int64_t order) {
    tenders.Expire();
    // The order's id travels in the query, as in "/tender?t=42", and the request itself is left
    // empty.
    acting.Ask(Works::Path(plant, "/tender?t=" + std::to_string(order)), NWorkReq(), [](auto& reply) {
        // The answer to this request goes into the shared list, so Orders finds it there at its
        // next drawing.
        tenders.Take(reply);
        Sfx::Win();
        Phone::I->Toast("Госзаказ взят — склад ушёл в поставку");
    });
}

void Progress(Ui& card, const Tender& order) {
    card.Bar(Part(order.delivered, order.volume), NetUi::Green);
    auto line = card.W("", 12, U::Wt::Medium, card.T.sub);
    // Built once, outside the timer, because within one drawing only the remaining time changes.
    const auto delivered =
        Format("Поставлено {0} из {1} · осталось ", {Fmt::Short(order.delivered), Fmt::Short(order.volume)});
    // Everything is captured by value, since the timer runs on after this call and the order may
    // be gone by then. The time left stops at zero once the deadline has passed.
    auto show = [=, deadline = static_cast<double>(order.deadline)] {
        line->SetText(delivered + Fmt::Timer(std::max(0.0, deadline - ServerClock::Now())));
    };
    // The line was created empty: the first call fills it at once, and Live then repeats the same
    // function.
    show();
    card.Live(show, 1);
    card.Sub(
        "Новые товары завода идут в заказ сами. Не успеете — залог останется у государства, а поставленное "
        "оплатят по оптовой цене.",
        11);
}

void TakeButton(Ui& card, const Tender& order, const NWork& work) {
    card.KV("Срок после взятия", std::to_string(order.hours) + " ч");
    // The wait is the order's own term plus Rest more terms of the same length. With Rest at 2, an
    // order of 6 hours would read 18 hours.
    card.KV("Следующий госзаказ", "через " + std::to_string((1 + Tender::Rest) * order.hours) + " ч");
    // A plant carries one order at a time. The tender may be null, and an id of 0 also counts as
    // having none. Leaving here skips the deposit check, which has no meaning while another order
    // runs.
    if (work.tender && work.tender->id > 0) {
        card.Button("Сначала выполните взятый заказ", {}, Btn::Glass,
                    {.icon = Ic::Doc, .enabled = false, .h = 42});
        return;
    }
    // A till exactly equal to the deposit is enough.
    const bool enough = work.till >= order.deposit;
    // Three things hold the button back: too little in the till, the pause between orders, and a
    // request under way. The first is explained just below and the second by Rest at the top of
    // the list.
    card.Button(acting ? "Подождите…" : "Взять · залог " + Fmt::Short(order.deposit),
                [plant = work.id, id = order.id] { Take(plant, id); },
                {.icon = Ic::Doc, .enabled = enough && !work.restUntil && !acting, .h = 42});
    if (!enough) card.W("В кассе бизнеса не хватает на залог", 11, U::Wt::Medium, NetUi::Red);
}

void TenderCard(Ui& ui, const Tender& order, const NWork& work, bool mine) {
    Ui card = ui.In(ui.Card(14, 6, mine ? U::Hex("#10241B") : ui.T.card));
    // Named by the order's id and not by its place in the list, because other orders come and go
    // around it.
    card.Root->SetName("Order" + std::to_string(order.id));
    card.W(Literal(order.title), 15, U::Wt::SemiBold, White);
    card.KV("Объём", Fmt::Rub(order.volume) + " по цене государства");
    card.KV("Оплата", Fmt::Rub(order.reward) + " (" + ByOrder + ")", NetUi::Green);
    card.KV("Залог из кассы", Fmt::Rub(order.deposit));
    // The plant's own order shows how far it has come; an open one shows its terms and the button.
    mine ? Progress(card, order) : TakeButton(card, order, work);
}

// Takes the first five ended orders of this plant, in the order in which the reply lists them. The
// pointers lead into the reply's own vector, so they must not be kept beyond this call.
void Finished(Ui& ui, const std::vector<Tender>& all, int64_t plant) {
    constexpr size_t most = 5;
    std::vector<const Tender*> own;
    // The test below counts on every ended state having a larger value than Taken; a new state has
    // to be placed in that enum with this in mind.
    for (auto& order : all)
        if (order.status > Tender::Taken && order.work == plant && own.size() < most) own.push_back(&order);
    if (own.empty()) return;
    auto list = ui.List();
    for (auto* order : own) {
        // Whatever ended without being Fulfilled is shown as failed, with what had been delivered
        // by then.
        const bool done = order->status == Tender::Fulfilled;
        list.Item(done ? Ic::Check : Ic::Warn, done ? NetUi::Green : NetUi::Red, Literal(order->title),
                  done ? "Выполнен · +" + Fmt::Short(order->reward)
                       : Format("Сорван · поставлено {0} из {1}",
                                {Fmt::Short(order->delivered), Fmt::Short(order->volume)}),
                  "", {});
    }
}

// The state spreads its orders over the plants.
void Rest(Ui& ui, double until) {
    auto line = ui.Sub("", 12);
    // The same way as in Progress: the text is made from copies, filled once by hand and then
    // repeated by Live.
    auto show = [=] {
        line->SetText("Госзаказы достаются заводам по очереди: следующий вы сможете взять через " +
                      Fmt::Timer(std::max(0.0, until - ServerClock::Now())) + ".");
    };
    show();
    ui.Live(show, 1);
}

void Orders(Ui& ui, const NWork& work) {
    Kit::Head(ui, "Госзаказы на поставку", ui.T.accent);
    if (work.restUntil) Rest(ui, static_cast<double>(work.restUntil));
    // Drawn from the business itself and before the list is awaited, so the order in progress
    // stays visible while the list loads or if it does not come.
    if (work.tender && work.tender->id > 0) TenderCard(ui, *work.tender, work, true);
    const auto reply = tenders.Await(ui);
    if (!reply) return;
    bool any = false;
    for (auto& order : reply->tenders) {
        // The reply is not narrowed to this plant: taken and ended orders, and those for other
        // goods, are passed over here. The ended ones are picked up again by Finished.
        if (order.status != Tender::Open || order.cat != work.cat) continue;
        TenderCard(ui, order, work, false);
        any = true;
    }
    if (!any)
        ui.Sub("Открытых госзаказов для вашей отрасли сейчас нет — новые появляются каждые несколько минут.",
               12);
    Finished(ui, reply->tenders, work.id);
}

}  // namespace

void PlantBlock(Ui& ui, const NWork& work) {
    Stock(ui, work);
    Discount(ui, work);
    Orders(ui, work);
}

}  // namespace WorksUi
