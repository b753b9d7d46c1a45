// Where money comes from and where it goes, by the last lines of the ledger.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "Apps/Stats/StatsApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Ledger.h"
#include "Game/Tables/Data.h"
#include "UI/Kit/Charts.h"

using namespace Engine;
using App = StatsApp;

namespace {

// One bar of a chart. For income, name is also the key by which Sources finds the group a ledger
// line belongs to.
struct Sum {
    std::string name;
    int64_t sum;
    Color color;
};

// Takes the list by value, as it drops and sorts entries of its own copy. After sorting, sums[0]
// is the largest and sets the scale: 8000 and 2000 give bars of 1 and 0.25. Dropping sums below 1
// keeps that divisor positive, and the check for an empty list has to come before sums[0] is read.
void Bars(Ui& card, std::vector<Sum> sums, const char* none) {
    std::erase_if(sums, [](auto& one) { return one.sum < 1; });
    std::ranges::stable_sort(sums, std::greater(), &Sum::sum);
    if (sums.empty()) return (void)card.Sub(none);
    for (auto& one : sums)
        Charts::HBar(card, one.name, Fmt::Short(one.sum),
                     static_cast<float>(static_cast<double>(one.sum) / static_cast<double>(sums[0].sum)),
                     one.color);
}

// Groups the incoming lines of the ledger by App::Source and adds them up. Lines with an amount
// below 1, which include the spending, are skipped.
std::vector<Sum> Sources() {
    std::vector<Sum> sums;
    for (auto& line : Game::S->txns) {
        if (line->amount < 1) continue;
        const auto name = App::Source(line->title);
        const auto known = std::ranges::find(sums, name, &Sum::name);
        // The first line of a source opens its group without a colour; that is given once the
        // totals are known.
        if (known == sums.end())
            sums.push_back({name, line->amount, {}});
        else
            known->sum += line->amount;
    }
    std::ranges::stable_sort(sums, std::greater(), &Sum::sum);
    // Colours go by rank, so the largest source is always green. There are seven, and the eighth
    // source starts again from green.
    constexpr Color palette[] = {App::Green, App::Blue, App::Violet, App::Amber,
                                 App::Pink,  App::Sky,  App::Red};
    for (size_t i = 0; i < sums.size(); i++) sums[i].color = palette[i % std::size(palette)];
    return sums;
}

void Income(Ui& ui) {
    // The same minutes feed the total and the little bars. Adding starts from 0.0 so that
    // fractions survive until the final cast.
    const auto minutes = Game::IncomeHistory(30);
    Ui card = App::Glass(ui);
    card.W("Доход за последние 30 минут", 13, U::Wt::Medium, ui.T.sub);
    card.Big(Fmt::Rub(static_cast<int64_t>(std::accumulate(minutes.begin(), minutes.end(), 0.0))), 26,
             ui.T.text);
    card.MiniBars(minutes, App::Green, 90);
}

}  // namespace

// The first rule that fits
std::string App::Source(const std::string& title) {
    // The rules below run from special to general, and their order is part of the result. The
    // names returned are both the labels on the page and the keys for grouping.
    const auto begins = [&](std::string_view with) { return title.starts_with(with); };
    const auto has = [&](std::string_view part) { return Strings::Contains(title, part); };
    if (begins("Подработка")) return "Подработка";
    if (begins("Таксопарк")) return "Таксопарк";
    // Must stand before the plain "Аренда" below, which would also fit these titles and count car
    // rent as property.
    if (begins("Аренда:") || begins("Аренда (")) return "Аренда авто";
    if (begins("Аренда")) return "Аренда недвижимости";
    // A title that begins with "Продажа" ends here, even if it mentions "номер", which is looked
    // for further down.
    if (has("ReruDuvo") || begins("Продажа") || has("Вендаро")) return "Продажа машин";
    // Names of cargo shifts come from the table, so a shift added there counts as logistics
    // without a change here.
    const auto& shifts = Data::CargoShifts();
    if (begins("№") || begins("Рейс") || begins("Доход линий") || has("Межгород") || has("Туры") ||
        std::ranges::any_of(shifts, [&](auto& shift) { return begins(shift.first); }))
        return "Логистика";
    if (begins("Наличные:") || begins("Разборка")) return "Темки";
    if (has("номер") || has("Номер") || has("Барыга")) return "Номера";
    return has("КАСКО") ? "Страховка" : "Прочее";
}

void App::Money(Ui& ui) {
    Income(ui);
    ui.Section("Откуда деньги");
    Ui sources = Glass(ui);
    Bars(sources, Sources(), "Доходов пока нет.");
    ui.Section("Куда уходят");
    // Here the categories bring their own colours, while the sources above are coloured by rank.
    // Bars does the filtering and sorting for both.
    std::vector<Sum> spent;
    for (auto& category : Game::SpendingByCategory())
        spent.push_back({category.name, category.sum, category.color});
    Ui spending = Glass(ui);
    Bars(spending, spent, "Расходов пока нет.");
    ui.Sub("По последним операциям банка и кошелька.", 11);
}
