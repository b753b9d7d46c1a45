/*
 * Draws a project's figures as an hourly chart, two tables and a list of proportional bars, and
 * holds the small formatters that turn raw numbers into text. The entry functions read the data
 * passed in, build a card and keep nothing of it afterwards. Only the choice between the short and
 * the long table of days outlives a call, because pressing its button rebuilds the page. Both
 * tables go through the same row builder, so heads and cells share their column weights. A
 * negative number in the data means that nothing is known, and it is written as a dash.
 */
#include "Apps/Qel/StatsCharts.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "UI/Online/MoscowTime.h"

using namespace Engine;

namespace QelUi::Charts {
namespace {

// Hours ---------------------------------------------------------------------------------------------------

constexpr int32_t Slots = 48;
// Bars stand on Floor, which leaves the strip below them to the hour labels. Floor and Highest add
// up to Height (18 + 110 = 128), so the tallest bar just reaches the top; change them together.
constexpr float Height = 128, Floor = 18, Highest = 110, SlotWidth = 1.0f / Slots;
constexpr int64_t Hour = 3600, MoscowHours = 3;

// The slot is anchored as a fraction of the width, so the chart fits any card. The inset of 1 on
// both sides leaves a gap of 2 between neighbours.
void HourBar(ObjectArg area, int32_t slot, Color color, float height) {
    auto bar = U::Img(area, color, 1.5f, "Bar");
    const auto left = static_cast<float>(slot) * SlotWidth;
    bar->object().rect.SetAnchors({left, 0}, {left + SlotWidth, 0});
    bar->object().rect.SetOffsets({1, Floor}, {-1, Floor + height});
}

void HourLabel(ObjectArg area, int32_t slot, int64_t hour) {
    auto text = U::TxtW(area, Fmt::Digits(hour, 2) + ":00", 9, U::A(White, 0.45f), Align::MiddleLeft,
                        U::Wt::Regular, "Hour");
    // The text is far wider than its slot, so it must run on over the following ones instead of
    // wrapping.
    text->SetWrap(false);
    const auto left = static_cast<float>(slot) * SlotWidth;
    const float back = slot == Slots - 1 ? 6 : 0;  // the last one stays on the card
    text->object().rect.SetAnchors({left, 0}, {left, 0});
    text->object().rect.SetOffsets({-back, 0}, {40 - back, 14});
}

// Tables --------------------------------------------------------------------------------------------------

struct Column {
    const char* title;
    float weight;
};

// There must be at least as many cells as columns, as they are matched by index without a check.
void TableRow(Ui& card, const std::vector<Column>& columns, const std::vector<std::string>& cells,
              bool head) {
    auto row = card.Row(head ? 22 : 26, 4);
    for (size_t i = 0; i < columns.size(); i++) {
        auto text =
            U::TxtW(row, cells[i], head ? 10 : 12, head ? U::A(White, 0.45f) : White,
                    i ? Align::MiddleRight : Align::MiddleLeft, head ? U::Wt::SemiBold : U::Wt::Regular);
        text->SetWrap(false);
        // With a base width of 0 the weights alone share out the row, so long text can't push a
        // column out of line with the head.
        U::LE(text, {.w = 0, .flexW = columns[i].weight});
    }
}

void TableHead(Ui& card, const std::vector<Column>& columns) {
    std::vector<std::string> titles;
    for (auto& column : columns) titles.emplace_back(column.title);
    TableRow(card, columns, titles, true);
}

// Takes days since 1 January 1970 by the Moscow calendar, never negative, because the remainder is
// an index. Noon in Moscow is used so that the moment lies well inside the day. Day 18601 is 5
// December 2020: 18601 % 7 = 2, which gives "сб".
std::string DayName(int64_t day) {                                               // "05.12 сб"
    constexpr const char* names[] = {"чт", "пт", "сб", "вс", "пн", "вт", "ср"};  // the first of 1970 was a чт
    constexpr int64_t noon = 12 * Hour;
    return MskAt(day * 24 * Hour + noon - MoscowHours * Hour, "dd.MM") + " " + names[day % 7];
}

constexpr int32_t FewDays = 14, ManyDays = 30;
struct Shown {
    int32_t days = FewDays;
};
Game::OfPlayer<Shown> shown;

// The order of the cells must match the columns listed in Days. A peakMin below 0 marks a day
// without online counting, which blanks the peak, the average and the players; the newcomers are
// printed regardless, and Pct decides on its own dash.
std::vector<std::string> CellsOf(const NStatsDay& d) {
    const bool counted = d.peakMin >= 0;
    return {DayName(d.day),
            counted ? std::to_string(d.peak) + " · " + Hm(d.peakMin) : "—",
            counted ? Avg(d.avgX10) : "—",
            counted ? std::to_string(d.dau) : "—",
            std::to_string(d.newPlayers),
            Pct(d.d1)};
}

}  // namespace

void Hours(Ui& ui, const NStatsRes& s, Color color) {
    Ui card = ui.In(ui.Card(14, 6));
    card.W("Онлайн по часам · 48 ч", 13, U::Wt::SemiBold);
    if (s.hours.empty()) {
        card.Sub("Данные начнут появляться через минуту.", 12);
        return;
    }
    // The pointers lead into s.hours and are used only within this call. Looking hours up by
    // number lets the list come with gaps and in any order.
    std::map<int64_t, const NStatsHour*> hours;
    // Starting from 1 keeps the division in scaled valid when all peaks are 0.
    int32_t most = 1;
    for (auto& hour : s.hours) {
        hours[hour.hour] = &hour;
        most = std::max(most, hour.peak);
    }
    auto area = U::New("Hours", card.Root);
    U::LE(area, Height);
    // With a highest peak of 40, a peak of 20 becomes 55 high, and an avgX10 of 125 (12.5 players)
    // about 34.
    auto scaled = [&](double value) { return static_cast<float>(value * Highest / most); };
    for (int32_t slot = 0; slot < Slots; slot++) {
        // The last slot is the current hour and slot 0 is 47 hours earlier. If now falls in hour
        // 100, the slots run from 53 to 100, and the last one is (100 + 3) % 24 = 7 o'clock in
        // Moscow.
        const int64_t hour = s.now / Hour - (Slots - 1) + slot, ofMoscow = (hour + MoscowHours) % 24;
        if (ofMoscow % 6 == 0) HourLabel(area, slot, ofMoscow);
        const auto known = hours.find(hour);
        // The label is placed before this check, so the time axis stays whole where there is no
        // bar.
        if (known == hours.end() || known->second->peak < 1) continue;
        HourBar(area, slot, U::A(color, 0.35f), scaled(known->second->peak));
        // Added after the peak and from the same floor, so the average lies over it. At least 2
        // high, or a small average would vanish beside a large peak.
        HourBar(area, slot, color, std::max(2.0f, scaled(known->second->avgX10 / 10.0)));
    }
    auto top = U::TxtW(area, "макс " + std::to_string(most), 9, U::A(White, 0.45f), Align::MiddleRight,
                       U::Wt::Regular);
    U::Place(top, 1, 1, 0, 0, 80, 12);
    card.Sub("Светлый столбик — пик часа, яркий — средний онлайн за час. Время московское.", 11);
}

void Days(Ui& ui, const std::vector<NStatsDay>& days) {
    const bool few = shown->days == FewDays;
    // The button names the length it switches to, not the one on display.
    ui.Section("По дням", few ? "30 дней" : "14 дней", [few, refresh = ui.Refresh] {
        shown->days = few ? ManyDays : FewDays;
        if (refresh) refresh();
    });
    const std::vector<Column> columns = {{"День", 1.25f},   {"Пик", 1},      {"Средн.", 1},
                                         {"Игроков", 0.9f}, {"Новых", 0.9f}, {"2-й д.", 0.8f}};
    Ui card = ui.In(ui.Card(10, 0));
    TableHead(card, columns);
    // Rows are taken from the front of the list as it comes, so the caller's order decides which
    // days are left out.
    for (size_t i = 0; i < std::min(days.size(), static_cast<size_t>(shown->days)); i++)
        TableRow(card, columns, CellsOf(days[i]), false);
    card.Sub(
        "«Игроков» — сколько разных людей заходило за день. «2-й д.» — сколько из новичков дня зашли на "
        "следующий день. Пусто — тогда учёт ещё не вёлся.",
        10);
}

void Cohorts(Ui& ui, const std::vector<NStatsCohort>& cohorts) {
    constexpr int most = 10;
    if (std::ranges::none_of(cohorts, [](auto& c) { return c.size > 0; })) return;
    const std::vector<Column> columns = {
        {"Пришли", 1.3f}, {"Человек", 1}, {"2-й день", 1}, {"Неделя", 1}, {"Месяц", 1}};
    Ui card = ui.In(ui.Card(10, 0));
    TableHead(card, columns);
    int count = 0;
    // The counter moves only for cohorts that have people, so empty ones don't use up the ten
    // rows.
    for (auto& c : cohorts)
        if (c.size > 0 && count++ < most)
            TableRow(card, columns,
                     {DayName(c.day), std::to_string(c.size), Pct(c.ret1), Pct(c.ret7), Pct(c.ret30)}, false);
}

void Bars(Ui& ui, const std::vector<NStatsKV>& rows, Color color,
          const std::function<std::string(const std::string&)>& label) {
    if (rows.empty()) {
        ui.Sub("Нет данных.", 12);
        return;
    }
    // Two scales: the fill is measured against the largest row, the percentage against the sum.
    // Rows of 30 and 10 give a full bar with 75% and a third of a bar with 25%. Both divisors are
    // kept at 1 or more for lists of zeros.
    int64_t most = 1, all = 0;
    for (auto& row : rows) most = std::max<int64_t>(most, row.v), all += row.v;
    all = std::max<int64_t>(all, 1);
    Ui card = ui.In(ui.Card(12, 6));
    for (auto& row : rows) {
        auto bar = U::Img(card.Root, U::A(color, 0.12f), 6, "Bar");
        U::LE(bar, 24);
        auto fill = U::Img(U::Stretch(U::New("Part", bar)), U::A(color, 0.45f), 6, "Fill");
        fill->object().rect.SetAnchors({0, 0}, {static_cast<float>(row.v) / static_cast<float>(most), 1});
        fill->object().rect.SetOffsets({0, 0}, {0, 0});
        auto name = U::TxtW(bar, label(row.k), 12, White, Align::MiddleLeft, U::Wt::Medium);
        name->SetWrap(false);
        // The 70 on the right keeps the name clear of the figure written there.
        U::Stretch(name, 8, 0, 70, 0);
        // Each share is rounded by itself, so they need not add up to 100: three equal rows show
        // 33% each. One of eight, 12.5%, becomes 12.
        const auto share =
            std::lrint(static_cast<double>(row.v) * 100 / static_cast<double>(all));  // halves to even
        U::Stretch(U::TxtW(bar, std::to_string(row.v) + " · " + std::to_string(share) + "%", 12, White,
                           Align::MiddleRight, U::Wt::SemiBold),
                   8, 0, 8, 0);
    }
}

// Expects tenths, 0 or more: 123 gives 12 and 3. A negative value has no dash here, so callers
// test for it first, as CellsOf does.
std::string Avg(int32_t x10) { return std::to_string(x10 / 10) + "," + std::to_string(x10 % 10); }
std::string Hm(int32_t minutes) {
    return minutes < 0 ? "—" : Fmt::Digits(minutes / 60, 2) + ":" + Fmt::Digits(minutes % 60, 2);
}
std::string Pct(int32_t percent) { return percent < 0 ? "—" : std::to_string(percent) + "%"; }

}  // namespace QelUi::Charts
