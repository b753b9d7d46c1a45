/*
 * Builds two gallery pages from fixed sample data: a company dashboard and a set of charts. Both
 * are plain functions that fill the Ui they are given, and their handlers do nothing.
 * DashboardPages puts them with their titles into a table, from which the gallery makes its list
 * and calls a function when its page is opened.
 */
#include "Game/Fmt.h"
#include "UI/Dashboard.h"
#include "UI/Kit/Charts.h"
#include "pages.h"

using namespace Engine;

static const Color Green = U::Hex("#34D399"), Blue = U::Hex("#60A5FA"), Amber = U::Hex("#FBBF24"),
                   Rose = U::Hex("#FB7185");

static void Dashboard(Ui& ui) {
    Ui hero = Kit::Hero(ui, "Таксопарк", "Жёлтая линия", "12 машин на линии, 3 в ремонте", Ic::Taxi, Amber,
                        {"#FBBF24", "#F97316"});
    Ui row = hero.In(hero.Row());
    Kit::Pill(row.Root, "Лицензия до марта", Green);
    Kit::Pill(row.Root, "VIP", Amber, true);
    Kit::Kpis(ui,
              {{"сегодня", Fmt::Short(126'000), Green}, {"рейтинг", "4.83", Amber}, {"заказов", "48", Blue}});
    Kit::Head(ui, "Водители", Amber, "Все", [] {});
    Ui card = Kit::Card(ui, Amber);
    for (auto [name, part, color] : {std::tuple{"Руслан Ахметов", 0.92f, Green},
                                     {"Пётр Ильин", 0.55f, Amber},
                                     {"Олег Савин", 0.18f, Rose}}) {
        // The text needs a percentage and the bar a fraction, so 0.92 is shown as 92 above a bar
        // filled to 0.92.
        card.KV(name, Fmt::Pct(part * 100), color);
        Kit::Bar(card, part, color);
    }
    Kit::Head(ui, "Без ссылки", Blue);
    Ui other = Kit::Card(ui, Blue);
    other.Label("Карточка с другим цветом");
    other.Sub("Свет в углу и тонкая линия сверху");
}

static void ChartsPage(Ui& ui) {
    Ui price = ui.In(ui.Card());
    price.Caption("Акции «Вендаро»");
    price.Big(Fmt::Rub(1284), 30);
    Charts::Image(price,
                  Charts::Line({980, 1010, 995, 1040, 1120, 1105, 1160, 1148, 1190, 1230, 1215, 1284}, Green),
                  130);
    Ui days = ui.In(ui.Card());
    days.Caption("Цена стоит; сделок ещё нет");
    // Three equal values leave no range to scale the line by, and the empty list below has no
    // points at all. Both cases belong on the page beside the ordinary line.
    Charts::Image(days, Charts::Line({5, 5, 5}, Blue), 90);
    Charts::Image(days, Charts::Line({}, Blue), 90);

    Ui shares = ui.In(ui.Card());
    shares.Caption("На что уходят деньги");
    Ui row = shares.In(shares.Row(130, 20));
    // The shares add up to 100, and the bars of the legend repeat the first three as fractions, 46
    // as 0.46. The chart keeps its 130 while the legend takes the remaining width.
    U::LE(Charts::Image(row, Charts::Donut({46, 27, 18, 9}, {Green, Blue, Amber, Rose}), 130), 130, 130, 0);
    Ui legend = row.In(row.Group());
    U::LE(legend.Root, {.w = 0, .flexW = 1});
    Charts::HBar(legend, "Ремонт", Fmt::Rub(46'000), 0.46f, Green);
    Charts::HBar(legend, "Топливо", Fmt::Rub(27'000), 0.27f, Blue);
    Charts::HBar(legend, "Налоги", Fmt::Rub(18'000), 0.18f, Amber);
}

// The span only points at the table, which is static so that it outlasts the call.
std::span<const GalleryPage> DashboardPages() {
    static constexpr GalleryPage pages[] = {{"Сводка", Dashboard}, {"Графики", ChartsPage}};
    return pages;
}
