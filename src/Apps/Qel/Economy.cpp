// How much money all players have, hour by hour.
#include "Apps/Qel/Economy.h"

#include <algorithm>

#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Online/Answer.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

Answer<NEcoStatsRes> economy{"/api/qel/admin/economy",
                             {.every = 3600, .refusal = Refused, .waiting = "Считаем деньги игроков…"}};

// What one open sheet remembers. The builder and the segment callback share it, so the chosen
// range outlives each rebuild.
struct Sheet {
    bool days = false;
    OpenSheet open = {};
};

// Mut when the earlier value is below 1, the case in which Change gives a dash. An unchanged sum
// counts as growth and is Mint, in step with the plus sign that Change puts there.
Color ChangeColor(int64_t now, int64_t was) { return was < 1 ? Mut : now < was ? Signal::Red : Mint; }

void Total(Ui& ui, const NEcoStatsRes& s) {
    // The signed change picks the wording and the sign in the text below; its absolute value is
    // what gets formatted, so a loss does not show two minus signs.
    const int64_t money = s.cur.money, change = money - s.money24;
    Ui card = ui.In(ui.Card(18, 6, Paper::Money));
    card.W("Деньги игроков на счетах", 13, U::Wt::SemiBold, Mut);
    card.W(Fmt::Rub(money), 30, U::Wt::Bold, White);
    Ui row = card.In(card.Row());
    row.Chip("за сутки " + Change(money, s.money24), ChangeColor(money, s.money24), {.solid = true});
    row.Chip("за неделю " + Change(money, s.money7), ChangeColor(money, s.money7), {.solid = true});
    card.W(s.money24 < 1
               ? "Замеры идут каждый час — рост и спад появятся через сутки после обновления сервера."
               : (change >= 0 ? "Денег в игре становится больше: +" : "Денег в игре становится меньше: −") +
                     Fmt::Short(std::abs(change)) + " за сутки.",
           12, U::Wt::Regular, Mut);
}

void Chart(Ui& ui, const NEcoStatsRes& s, bool days) {
    // With fewer than two points a hint takes the place of the chart. This also keeps an empty
    // list away from Bars and from minmax, both of which need at least one point.
    const auto points = Charted(days ? s.days : s.hours, days);
    if (points.size() < 2) return void(ui.Sub("График появится после нескольких часовых замеров.", 12));
    Ui card = ui.In(ui.Card(14, 6));
    card.W(days ? "Деньги на счетах по дням" : "Деньги на счетах по часам", 13, U::Wt::SemiBold, Mut);
    std::vector<std::string> labels;
    // One label for each point, in the order of the bars: MiniBars gets the two lists separately,
    // so they must stay equally long.
    for (auto& point : points) labels.push_back(MskAt(point.t, days ? "dd" : "HH"));
    card.MiniBars(Bars(points), Mint, 96, labels);
    const auto [least, most] = std::ranges::minmax(points, {}, &NEcoPoint::money);
    card.W("мин. " + Fmt::Short(least.money) + " · макс. " + Fmt::Short(most.money), 11, U::Wt::Regular, Mut);
}

void Facts(Ui& ui, const NEcoStatsRes& s) {
    // Multiplied as double, so that a large sum times 100 cannot overflow, and 0 when there is no
    // money to divide by. With 250 of 1000 in the top ten the share is 25.
    const auto share =
        s.cur.money < 1
            ? 0
            : std::lrint(static_cast<double>(s.cur.top10) * 100 / static_cast<double>(s.cur.money));
    Ui card = ui.In(ui.Card(14, 6));
    card.KV("В сейфах", Fmt::Rub(s.cur.safe));
    card.KV("Капитал игроков (машины, недвижимость, бизнес)", Fmt::Short(s.cur.worth));
    // Without an earlier value the row is left out, where the chips in Total would show a dash.
    if (s.worth24 > 0)
        card.KV("Капитал за сутки", Change(s.cur.worth, s.worth24), ChangeColor(s.cur.worth, s.worth24));
    card.KV("Игроков",
            std::to_string(s.cur.players) + " · активных за неделю " + std::to_string(s.cur.active));
    card.KV("Средний счёт", Fmt::Rub(s.avg));
    card.KV("Средний у активных", Fmt::Rub(s.avgActive));
    card.KV("Медиана", Fmt::Rub(s.median));
    card.KV("У топ-10", Fmt::Short(s.cur.top10) + " · " + std::to_string(share) + "% всех денег");
}

void Richest(Ui& ui, const NEcoStatsRes& s) {
    if (s.top.empty()) return;
    Cap(ui, "Самые богатые");
    auto list = ui.List();
    for (auto& player : s.top) {
        Ui place = list.Custom();
        Ui row = place.In(place.Row());
        U::LE(row.Root, {.minH = 46});  // more for a long name
        row.TwoLine(Literal(player.nick),
                    "ID " + std::to_string(player.id) + " · капитал " + Fmt::Short(player.worth), 14);
        row.Fixed(Fmt::Short(player.money), 14, Mint, 100, Align::MiddleRight, FontStyle::Bold);
        // The id is copied into the callback, because a press comes long after this loop and its
        // player reference are gone.
        U::Pressable(row.Root, [id = player.id] { PlayerCard(std::to_string(id)); }, 0.985f);
    }
}

}  // namespace

// From 1000 to 1032 the difference is 32, which gives 3.2 percent with a plus put in front. For a
// fall the minus comes from the number itself. A former value below 1 gives a dash, which also
// keeps zero out of the division.
std::string Change(int64_t now, int64_t was) {
    if (was < 1) return "—";
    const double percent = static_cast<double>(now - was) * 100 / static_cast<double>(was);
    return (now >= was ? "+" : "") + Fmt::Dec(percent) + "%";
}

// Takes the tail of a list that runs from old to new. Days give the last 14 at most, and up to 24
// hourly points are returned as they are.
std::vector<NEcoPoint> Charted(const std::vector<NEcoPoint>& all, bool days) {
    constexpr size_t few = 24, mostDays = 14;
    const size_t count = all.size();
    // The smaller of the two counts keeps the start inside the list when there are fewer than 14
    // days.
    if (days) return {all.end() - static_cast<ptrdiff_t>(std::min(count, mostDays)), all.end()};
    if (count <= few) return all;
    std::vector<NEcoPoint> points;  // every second hour
    for (size_t i = count % 2; i < count; i += 2) points.push_back(all[i]);
    // Thinning 50 hourly points leaves 25, so one is cut from the front, where the oldest are.
    if (points.size() > few) points.erase(points.begin(), points.end() - few);
    return points;
}

// The difference is taken in whole roubles: sums have more digits than a bar's height can hold.
std::vector<float> Bars(const std::vector<NEcoPoint>& points) {
    // The points must not be empty, since minmax has no answer for that.
    const auto [least, most] = std::ranges::minmax(points, {}, &NEcoPoint::money);
    // The floor lies a quarter of the spread below the least sum, so the lowest bar stays visible.
    // For 1000 and 1400 it is 900, which makes the bars 100 and 500. When all sums are equal the
    // spread is 0, each difference is 0, and the 1.0 below keeps the bars from vanishing.
    const int64_t floor = least.money - (most.money - least.money) / 4;
    std::vector<float> bars;
    for (auto& point : points) bars.push_back(std::max(1.0f, static_cast<float>(point.money - floor)));
    return bars;
}

void EconomySheet() {
    economy.Forget();
    auto sheet = std::make_shared<Sheet>();
    sheet->open.view = Phone::I->Sheet(
        "Экономика сервера",
        [sheet](Ui& ui) {
            const auto s = economy.Await(ui);
            if (!s) return;
            Total(ui, *s);
            ui.Segments({"48 часов", "60 дней"}, sheet->days, [sheet](int i) {
                // Index 1 is the second label, the days. The flag is set before the rebuild,
                // because the builder reads it for both the segments and the chart.
                sheet->days = i == 1;
                sheet->open.Rebuild();
            });
            Chart(ui, *s, sheet->days);
            Facts(ui, *s);
            Richest(ui, *s);
            ui.Sub(
                "Деньги — всё, что есть у игроков, с наличными, вкладами и сейфами. Боты и удалённые "
                "аккаунты не считаются. Замер — каждый час, хранится 90 дней.",
                11);
        },
        &th);
}

}  // namespace QelUi
