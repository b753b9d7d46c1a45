/*
 * Picks the page of the statistics app by Tab and holds the helpers that the pages share: the
 * card, the donut with its legend, the softened graph and the distance text. The pages read the
 * game's state and pass plain sums here.
 */
#include "Apps/Stats/StatsApp.h"

#include <algorithm>

#include "Game/Fmt.h"
#include "UI/Kit/Charts.h"

using namespace Engine;
using App = StatsApp;

const Theme App::th = ::Theme::Make("#0A84FF", "#1C1C1E", "#1C1C1E", "#0A0B0F", "#15171C");

void App::Build(Ui& ui) {
    // Any tab other than 1, 2 or 3 falls through to the overview.
    Tab == 1 ? Money(ui) : Tab == 2 ? Business(ui) : Tab == 3 ? Records(ui) : Overview(ui);
}

Ui App::Glass(Ui& ui) { return ui.In(ui.Card()); }

// size is the side of the donut and the height of the row, width the room for the values. told
// gets a part's sum and the total, so each caller chooses between money and percent.
void App::Shares(Ui& ui, const std::vector<Part>& parts, float size, float width,
                 const std::function<std::string(int64_t, int64_t)>& told) {
    Charts::Values values;
    Charts::Colors colors;
    int64_t all = 0;
    // The total has to be complete before the legend, which hands it to told for each part.
    for (auto& part : parts) {
        values.push_back(static_cast<float>(part.sum));
        colors.push_back(part.color);
        all += part.sum;
    }
    Ui row = ui.In(ui.Row(size, 16));
    auto donut = U::Sprite(row.Root, Charts::Donut(values, colors), {}, "Donut");
    U::LE(donut, {.h = size, .w = size, .flexW = 0});
    auto legend = U::New("Legend", row.Root);
    U::VL(legend, 8, 0, 0, 0, 0, Align::MiddleLeft);
    U::LE(legend, {.w = 0, .flexW = 1, .minW = 0});
    for (auto& part : parts) {
        Ui line = row.In(row.In(legend).Row(20, 8));
        U::LE(U::Img(line.Root, part.color, 5, "Dot"), {.h = 10, .w = 10, .flexW = 0});
        U::LE(line.W(part.name, 13, U::Wt::Medium), {.w = 0, .flexW = 1});
        auto value = line.W(told(part.sum, all), 13, U::Wt::SemiBold, ui.T.sub, Align::MiddleRight);
        value->SetBestFit(9, 13);
        U::LE(value, {.w = width, .flexW = 0});
    }
}

// Single outliers go first, then what is left is softened.
std::vector<float> App::Smooth(const std::vector<float>& values) {
    // Too few points to tell an outlier from a real change.
    if (values.size() <= 3) return values;
    // Writes into a new list, so each point is blended from untouched neighbours. At the ends the
    // point stands in for the missing neighbour.
    const auto pass = [](const std::vector<float>& from, auto blend) {
        std::vector<float> to;
        for (size_t i = 0; i < from.size(); i++)
            to.push_back(blend(from[i > 0 ? i - 1 : 0], from[i], from[std::min(i + 1, from.size() - 1)]));
        return to;
    };
    const auto calm = pass(values, [](float a, float b, float c) {
        // For 10, 90, 12 this is max(10, 12) = 12, so the lone peak is gone.
        return std::max(std::min(a, b), std::min(std::max(a, b), c));  // the median
    });
    // The middle counts double: 10, 12, 20 become 54 / 4 = 13.5.
    auto smooth = pass(calm, [](float a, float b, float c) { return (a + 2 * b + c) / 4; });
    // The last point is put back, so the line ends at the true present value.
    smooth.back() = values.back();
    return smooth;
}

// Capped before the cast: 3 000 000 000 km becomes 2 147 483 647 and doesn't wrap round.
std::string App::Km(int64_t km) { return Fmt::Km(static_cast<int32_t>(std::min<int64_t>(km, INT32_MAX))); }
