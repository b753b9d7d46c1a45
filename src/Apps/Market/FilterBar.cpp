/*
 * Shows the conditions of the applied filter as chips that can be removed one by one, below the
 * buttons that open the sheet or reset everything. The state lives in choice->filter and is read
 * afresh on each build; a removal changes it and then calls AskAnew, so that the next route is
 * made without that condition. The brand list and the number parsing serve the filter sheet as
 * well.
 */
#include <algorithm>

#include "Apps/Market/Feed.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"

using namespace Engine;

namespace MarketOnline {

static void Buttons(Ui& ui, int32_t count) {
    Ui row = ui.In(ui.Row(42, 8));
    row.FlexButton(count == 0 ? "Фильтры" : "Фильтры · " + std::to_string(count), FilterSheet,
                   count == 0 ? Btn::Glass : Btn::Primary, {.icon = Ic::Gear, .h = 42});
    if (count == 0) return;
    auto drop = [refresh = ui.Refresh] {
        choice->filter = {};
        AskAnew(refresh);
    };
    row.FlexButton("Сбросить", drop, Btn::Ghost, {.icon = Ic::Cross, .h = 42, .textSize = 13});
}

void FilterBar(Ui& ui) {
    const auto count = choice->filter.Count();
    Buttons(ui, count);
    if (count == 0) return;

    auto strip = ui.Carousel(34, 8);
    // The condition has to be cleared before AskAnew, because the rebuilt page makes its route
    // from the filter.
    auto chip = [&](bool set, const std::string& text, Action clear) {
        if (!set) return;
        Lux::Chip(strip, text + "  ×", M, true, [clear, refresh = ui.Refresh] {
            clear();
            AskAnew(refresh);
        });
    };
    // One helper for the fields that hold an index into a list of names, with -1 for no choice.
    // NameAt runs before chip can decline, so it is called with -1 too.
    auto named = [&](const Names& names, int32_t MFilter::* field) {
        const int32_t index = choice->filter.*field;
        const bool known = index >= 0 && index < static_cast<int32_t>(names.size());
        chip(known, NameAt(names, index), [field] { choice->filter.*field = -1; });
    };
    auto flag = [&](const char* text, bool MFilter::* field) {
        chip(choice->filter.*field, text, [field] { choice->filter.*field = false; });
    };
    chip(!choice->filter.brand.empty(), choice->filter.brand, [] { choice->filter.brand.clear(); });
    // Both bounds share one chip, and removing it clears them together.
    chip(choice->filter.pmin >= 1 || choice->filter.pmax >= 1,
         PriceText(choice->filter.pmin, choice->filter.pmax),
         [] { choice->filter.pmin = choice->filter.pmax = 0; });
    chip(choice->filter.ymin >= 1 || choice->filter.ymax >= 1,
         YearText(choice->filter.ymin, choice->filter.ymax),
         [] { choice->filter.ymin = choice->filter.ymax = 0; });
    chip(choice->filter.mmax >= 1, "пробег до " + Fmt::Km(choice->filter.mmax),
         [] { choice->filter.mmax = 0; });
    chip(choice->filter.cmin >= 1, "состояние от " + std::to_string(choice->filter.cmin) + "%",
         [] { choice->filter.cmin = 0; });
    named(Bodies, &MFilter::body);
    named(Origins, &MFilter::origin);
    named(Kinds, &MFilter::kind);
    named(ColorNames, &MFilter::color);
    flag("с номерами", &MFilter::plate);
    flag("продавец в сети", &MFilter::online);
    flag("оригинал ПТС", &MFilter::orig);
    flag("новинки", &MFilter::fresh);
}

const Names& Brands() {
    // Built once, on first use. Models with excl 3 or more are left out, so their brands appear
    // just when a freely sold model shares them.
    static const Names brands = [] {
        Names all;
        for (auto& model : Data::Cars())
            if (model.excl < 3) all.push_back(Game::Brand(model));
        std::ranges::sort(all, [](auto& a, auto& b) { return Strings::CompareRussian(a, b) < 0; });
        // Unique drops equal neighbours alone, so it relies on the sort above.
        all.erase(std::unique(all.begin(), all.end()), all.end());
        return all;
    }();
    return brands;
}

std::string PriceText(int64_t least, int64_t most) {
    // Expects at least one bound to be set; the caller checks that. 0 and 5 million give "до", 5
    // million and 0 give "от".
    if (least < 1) return "до " + Fmt::Short(most);
    return most < 1 ? "от " + Fmt::Short(least) : Fmt::Short(least) + " – " + Fmt::Short(most);
}

std::string YearText(int32_t least, int32_t most) {
    const auto from = std::to_string(least), to = std::to_string(most);
    if (least < 1) return "до " + to + " г.";
    if (most < 1) return "с " + from + " г.";
    // Equal bounds shrink to one year: 2015 and 2015 give "2015 г.", 2000 and 2009 give "2000–2009
    // г.".
    return least == most ? from + " г." : from + "–" + to + " г.";
}

int64_t ParseL(const std::string& text) {
    // Anything between the digits is dropped, so "1 500 000 ₽" gives 1500000. The result is cut
    // off at a million million.
    constexpr int64_t most = 1'000'000'000'000;
    return std::min(Strings::ToInt(Strings::DigitsIn(text)).value_or(0), most);
}

}  // namespace MarketOnline
