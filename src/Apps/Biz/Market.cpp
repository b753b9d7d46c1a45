// The strongest rivals, and what has happened on the company's markets.
#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Engine/Strings.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"

using namespace Engine;

namespace {

constexpr size_t MostRivals = 8;

struct Found {
    int32_t region;
    std::shared_ptr<Rival> rival;
};

std::vector<Found> Strongest() {
    std::vector<Found> found;
    for (int32_t region : BizApp::ActiveRegions())
        for (auto& rival : Game::RB(region).rivals) found.push_back({region, rival});
    // Strongest first; equal rivals stay in the order of their regions.
    std::ranges::stable_sort(found, std::greater(), [](auto& f) { return f.rival->strength; });
    // Cuts only when there are too many. Resizing a shorter list would fill it up with entries
    // whose rival is null, and Market dereferences each one.
    if (found.size() > MostRivals) found.resize(MostRivals);
    return found;
}

// One of the words is enough. They must match the wording of the log: a bad event phrased
// otherwise is shown as ordinary news.
bool Warning(const std::string& text) {
    return std::ranges::any_of(std::vector{"демпинг", "переманил", "Проверка", "проигран"},
                               [&](auto* word) { return Strings::Contains(text, word); });
}

}  // namespace

void BizApp::Market(Ui& ui) {
    ui.Section("Сильнейшие конкуренты");
    if (const auto strongest = Strongest(); !strongest.empty()) {
        auto list = ui.List();
        for (auto& [region, rival] : strongest)
            list.Item(Ic::Building, Red, rival->name, Game::RegionOf(region).city + " · " + KindOf(*rival),
                      "сила " + Strings::Fixed(rival->strength, 0), {}, Red);
    } else {
        ui.Sub("В ваших регионах конкурентов не осталось.", 12);
    }

    ui.Section("Лента рынка");
    auto lines = Strings::Split(Game::S->bizLog, "\n");
    // A line without the separator has no time. Dropping it here also guarantees that rfind below
    // finds one.
    std::erase_if(lines, [](auto& line) { return !Strings::Contains(line, "|"); });
    if (lines.empty())
        return ui.Empty(Ic::Comment, "Пока тихо",
                        "Здесь появятся ходы конкурентов, проверки, тендеры и сделки.");
    auto feed = ui.List();
    for (auto& line : lines) {
        // "A|B ушли|12,5" becomes the text "A|B ушли" and the time 12.5.
        const size_t end = line.rfind('|');  // names in the text may hold one, too
        const auto text = line.substr(0, end);
        // The time may be written with a decimal comma. If it can't be read it counts as 0, and
        // the line is still shown.
        const double time = Strings::ToDouble(Strings::Replace(line.substr(end + 1), ",", ".")).value_or(0);
        const bool warning = Warning(text);
        feed.Item(warning ? Ic::Warn : Ic::Chart, warning ? Red : Green, Strings::Literal(text), "",
                  Fmt::Ago(Game::Now() - time), {});
    }
}
