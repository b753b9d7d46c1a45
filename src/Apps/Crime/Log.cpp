// What the player has done so far.
#include "Apps/Crime/CrimeApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Time/GameClock.h"

using namespace Engine;

namespace {

using App = CrimeApp;

// The log is one string with a deed on each line. Pieces without a "|" are dropped, which also
// removes the empty ones, so an empty log yields an empty list.
std::vector<std::string> Lines() {
    auto lines = Strings::Split(Game::S->crimeLog, "\n");
    std::erase_if(lines, [](auto& line) { return !Strings::Contains(line, "|"); });
    return lines;
}

void Figures(Ui& ui) {
    const auto& s = *Game::S;
    Lux::Stats(
        ui, App::M,
        {{"Дел", std::to_string(s.statCrimes), White}, {"Добыча", Fmt::Short(s.statCrimeLoot), App::Green}});
    Lux::Stats(ui, App::M,
               {{"Ушёл от погони", std::to_string(s.statEscapes), U::Hex("#8EC5FF")},
                {"Задержаний", std::to_string(s.statCaught), s.statCaught > 0 ? App::Red : White}});
}

void Deed(ListUi& list, const std::string& line) {
    auto parts = Strings::Split(line, "|");
    // Pads short lines to three fields so that the reads of parts[1] and parts[2] stay in bounds:
    // "a|b" gets an empty third field. Longer lines keep their extra fields, which go unused.
    parts.resize(std::max<size_t>(parts.size(), 3));
    // A missing or unreadable time counts as 0, so the deed is shown as very old instead of
    // failing.
    const double when = Strings::ToDouble(parts[2]).value_or(0);
    // An arrest is known only by this word in the outcome text; rewording what is written to the
    // log would turn the red lock into a green tick.
    const bool jail = Strings::Contains(parts[1], "СИЗО");
    list.Item(jail ? Ic::Lock : Ic::Check, jail ? App::Red : App::Green, parts[0], parts[1],
              Fmt::Ago(Game::Now() - when), {});
}

void NothingYet(Ui& ui) {
    Ui card = App::Box(ui, 0.72f, App::M, 22);
    Ui row = card.In(card.Row(52, 0, Align::MiddleCenter));
    Lux::EmblemLE(row.Root, App::M, Ic::History, 48);
    card.W("Пока чисто", 16, U::Wt::Bold, White, Align::MiddleCenter);
    card.W("Здесь будет история ваших дел.", 13, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
}

}  // namespace

void CrimeApp::Log(Ui& ui) {
    Lux::Header(ui, "Статистика", "Послужной список", Acid);
    Figures(ui);
    const auto lines = Lines();
    const auto count = lines.empty() ? "" : std::to_string(lines.size()) + " зап.";
    Lux::Header(ui, "Журнал", "Последние дела", Acid, [count] { return count; });
    if (lines.empty()) return NothingYet(ui);
    auto list = Lux::List(ui, M, U::Hex("#10150C"), U::Hex("#050704"));
    for (auto& line : lines) Deed(list, line);
}
