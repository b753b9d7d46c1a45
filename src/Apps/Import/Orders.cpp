// The player's cars from abroad: on their way, at customs, and those already in the garage.
#include <algorithm>

#include "Apps/Import/ImportApp.h"
#include "Game/Fmt.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Import.h"
#include "UI/Online/Ads.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

using App = ImportApp;
using OrderPtr = std::shared_ptr<ImportOrder>;

// Applied after the sorting, so the finished orders are the first to fall off the list.
constexpr size_t MostShown = 20;

// Those under way first, in each group the newest
List<ImportOrder> Shown() {
    // A reversed copy of the pointers; the saved list keeps its order, while the orders themselves
    // are shared.
    List<ImportOrder> orders(Game::S->imports.rbegin(), Game::S->imports.rend());
    // The partition must be stable to keep the newest first within both groups. If A to D were
    // saved in that order, with A and C cleared, the reversed D C B A becomes D B C A.
    std::ranges::stable_partition(orders, [](auto& order) { return order->stage < Import::Cleared; });
    if (orders.size() > MostShown) orders.resize(MostShown);
    return orders;
}

void Journey(Ui& card, const OrderPtr& order) {
    auto track = U::Img(card.Root, White.WithAlpha(0.08f), 3, "Track");
    U::LE(track, 6);
    auto fill = U::Img(track, App::Sky, 3, "Fill");
    auto left = card.Label("", 13, App::Dim);
    // The floor of 60 seconds keeps the division below from meeting zero when both times are
    // equal. Bought at 1000 and due at 1600, a car is 150 / 600 = 0.25 of the way at 1150.
    auto show = [=, total = std::max(60.0, order->arriveAt - order->boughtAt)] {
        const double done = std::clamp((Game::Now() - order->boughtAt) / total, 0.0, 1.0);
        // The share of the way becomes the right anchor, so the fill takes that part of the track
        // whatever its width. The zero offsets leave no margin on top of it.
        fill->object().rect.SetAnchors({0, 0}, {static_cast<float>(done), 1});
        fill->object().rect.SetOffsets({0, 0}, {0, 0});
        left->SetText("Приедет через " + Game::TimeLeft(order->arriveAt));
    };
    // Drawn once at once, since the label starts empty and the next update belongs to the timer.
    show();
    card.Live(show, 0.5f);

    // Time passes while the ad runs, so the closure keeps only the id and looks the order up
    // afterwards. If the player's record has changed or the order is gone, it does nothing.
    auto faster = [id = order->id, same = Game::SameRecord()] {
        const auto order = same ? Game::ById(Game::S->imports, id) : nullptr;
        if (!order) return;
        // 600 is in seconds, the ten minutes promised on the button. When Skip returns false, the
        // message says that the car is at customs already.
        Phone::I->Res("",
                      Import::Skip(*order, 600) ? "Доставка ускорена на 10 минут" : "Машина уже на таможне");
    };
    card.Button("Реклама · −10 мин доставки", [faster] { Ads::Show("import_skip", faster); }, Btn::Glass,
                {.icon = Ic::Timer, .h = 42});
}

// Customs --------------------------------------------------------------------------------------------------

void Clear(const OrderPtr& order, bool bribe) {
    // Both ways through customs end here. The sound is played only on an empty answer, while Res
    // gets the answer in either case.
    const auto why = Import::Clear(*order, bribe);
    if (why.empty()) bribe ? Sfx::Cash() : Sfx::Win();
    Phone::I->Res(why);
}

void AskToBribe(const OrderPtr& order, ObjectRef page) {
    // The alert may be answered late, so the record and the page are checked again before any
    // money moves. The page is the root on which OrderCard drew the card.
    auto risk = [=, same = Game::SameRecord()] {
        if (same && page) Clear(order, true);
    };
    Phone::I->Alert("Решить вопрос на таможне?",
                    "Наличными " + Fmt::Rub(Import::BribeCash(*order)) +
                        " — вдвое дешевле. Но примерно один таможенник из пяти честный: тогда штраф " +
                        Fmt::Rub(Import::BribeFine(*order)) + " и розыск.",
                    {{"Отмена", {}, Btn::Secondary}, {"Рискнуть", risk, Btn::Danger}});
}

void Customs(Ui& card, const OrderPtr& order, ObjectRef page) {
    // A stored amount below zero is shown as zero. The sum on the button comes from CustomsTotal
    // and not from these lines.
    card.KV("Пошлина", Fmt::Rub(std::max<int64_t>(0, order->duty)));
    card.KV("Утильсбор", Fmt::Rub(std::max<int64_t>(0, order->util)));
    card.KV("ПТС", Fmt::Rub(Import::PtsFee));
    Ui buttons = card.In(card.Row(44, 8));
    // The closure copies the shared pointer, so the order stays alive for as long as the button
    // does.
    buttons.FlexButton("Растаможить · " + Fmt::Short(Import::CustomsTotal(*order)),
                       [=] { Clear(order, false); }, {.icon = Ic::Doc, .h = 44, .textSize = 12});
    buttons.FlexButton("«Решить» · " + Fmt::Short(Import::BribeCash(*order)) + " нал",
                       [=] { AskToBribe(order, page); }, Btn::Glass,
                       {.icon = Ic::Cash, .h = 44, .textSize = 12});
}

void OrderCard(Ui& ui, const OrderPtr& order) {
    struct Status {
        const char* name;
        Color color;
    };
    // Indexed by the order's stage, so the entries must stay in the order of the stages.
    static const std::vector<Status> all{
        {"в пути", App::Sky}, {"таможня", App::Amber}, {"в гараже", App::Mint}};
    // The clamp keeps a stage out of range, say 5, on the last entry instead of reading past the
    // end.
    const auto& status = all[static_cast<size_t>(std::clamp(order->stage, 0, 2))];

    Ui card = ui.In(ui.Card());
    card.Root->SetName("Order" + std::to_string(order->id));
    Ui title = card.In(card.Row(-1, 8));
    title.TwoLine(Import::NameOf(*order), Import::MarketOf(*order).name + " · " + Import::WayOf(*order).name);
    title.Fixed(status.name, 14, status.color, 80, Align::MiddleRight, FontStyle::Bold);
    if (!order->note.empty()) card.Label(order->note, 13, App::Rose);
    // Each stage has its own lower half of the card. Only orders that are neither on the way nor
    // at customs reach the final line with the full cost.
    if (order->stage == Import::OnTheWay) return Journey(card, order);
    if (order->stage == Import::AtCustoms) return Customs(card, order, ui.Root);
    card.Label("Обошлась в " + Fmt::Short(Import::PaidFor(*order) + Import::CustomsTotal(*order)) +
                   (order->trim ? " · редкая комплектация" : ""),
               13, App::Dim);
}

}  // namespace

void ImportApp::Orders(Ui& ui) {
    const auto orders = Shown();
    if (orders.empty()) ui.Empty(Ic::Truck, "Пока ничего не везём", "Выберите машину на вкладке «Площадки».");
    for (auto& order : orders) OrderCard(ui, order);
}
