// Tasks: each member has his own for the day; the club's are done by all of its members together.
#include <algorithm>
#include <map>

#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "UI/Online/NetUi.h"

using namespace Engine;
using namespace OwnClub;
using Strings::Literal;

namespace {

const Color Violet = U::Hex("#A78BFA"), DoneCard = U::Hex("#0E2417");

// Picks the icon by the task's kind; a kind that is not in the table gets a star, so a new one
// still draws. The table is built once, and its keys may be views because they point at literals.
Ic TaskIcon(const std::string& kind) {
    static const std::map<std::string_view, Ic> icons{
        {"sale", Ic::Tag},      {"buy", Ic::Gavel}, {"taxi", Ic::Taxi},    {"earn", Ic::Cash},
        {"job", Ic::Briefcase}, {"box", Ic::Cargo}, {"deposit", Ic::Piggy}};
    const auto found = icons.find(kind);
    return found == icons.end() ? Ic::Star : found->second;
}

std::string Progress(const NClubTask& task) {
    const bool money = task.kind == "earn" || task.kind == "deposit";  // all others count deeds
    // Both functions must have the same signature, since the choice yields a single function
    // pointer.
    const auto show = money ? Fmt::Short : Points;
    return show(task.progress) + " из " + show(task.goal);
}

// The card's first line; what else it tells, and the bar, follow.
Ui TaskCard(Ui& ui, const NClubTask& task, Color card, Color accent, const std::string& done,
            const std::string& reward = "") {
    // A finished task overrides the colours it was given: the card turns dark green, the icon
    // becomes a green tick, and `done` stands in place of the progress.
    Ui box = ui.In(ui.Card(14, 6, task.done ? DoneCard : card));
    Ui row = box.In(box.Row());
    row.IconBadge(task.done ? Ic::Check : TaskIcon(task.kind), task.done ? NetUi::Green : accent, 36);
    row.TwoLine(Literal(task.title), task.done ? done : Progress(task), 14);
    if (!reward.empty()) row.Chip(reward, ClubsApp::Gold);
    return box;
}

void TaskBar(Ui& card, const NClubTask& task, Color accent) {
    // A goal below 1 gives an empty bar instead of a division by zero. Otherwise 30 of 40 fills
    // 0.75, and 50 of 40 gives 1.25, which Clamp01 cuts to a full bar.
    const float share =
        task.goal < 1 ? 0 : static_cast<float>(double(task.progress) / static_cast<double>(task.goal));
    card.Bar(Clamp01(share), task.done ? NetUi::Green : accent, 6);
}

void MyTasks(Ui& ui, const NClub& club) {
    // With no personal tasks the whole section goes, heading included, whereas ClubTasks keeps its
    // heading and says that tasks will come.
    if (club.mine.empty()) return;
    ClubsApp::Sec(ui, "Мои задания · сегодня");
    for (auto& task : club.mine) {
        Ui card = TaskCard(ui, task, U::Hex("#1A1530"), Violet, "Выполнено — награда на счёте");
        Ui chips = card.In(card.Flow());
        // The pay goes through AfterBailiffs first, so the chip shows what that leaves rather than
        // the task's raw sum. The club's share below is shown as it came.
        chips.Chip("вам +" + Fmt::Short(Game::AfterBailiffs(task.pay)) + " · +" +
                       std::to_string(task.reward) + " XP",
                   ClubsApp::Gold);
        // The club's experience is worked out here from the player's: half of it, rounded down,
        // but at least 1. A reward of 15 gives 7, and a reward of 1 gives 1 instead of 0.
        chips.Chip("клубу +" + Fmt::Short(task.clubPay) + " · +" +
                       std::to_string(std::max(1, task.reward / 2)) + " опыта",
                   Violet);
        TaskBar(card, task, Violet);
    }
    ui.Sub("Личные задания обновляются каждый день в 00:00 МСК — у каждого участника свои.", 11);
}

// Serves the day's and the week's list alike. The reward goes to TaskCard as a chip on the first
// line, while personal tasks leave it empty and add their two chips below.
void ClubTasks(Ui& ui, const std::string& title, const std::vector<NClubTask>& list) {
    ClubsApp::Sec(ui, title);
    if (list.empty()) ui.Sub("Задания скоро появятся.", 12);
    for (auto& task : list) {
        Ui card = TaskCard(ui, task, ui.T.card, ui.T.accent, "Выполнено",
                           "+" + std::to_string(task.reward) + " XP");
        TaskBar(card, task, ui.T.accent);
    }
}

}  // namespace

void ClubsApp::Tasks(Ui& ui, const NClub& club) {
    MyTasks(ui, club);
    ClubTasks(ui, "Задания дня", club.daily);
    ClubTasks(ui, "Задания недели", club.tasks);
    ui.Sub(
        "Задания засчитываются автоматически: продажи, покупки, ZuzovIZ, подработка, контейнеры, "
        "заработок и взносы в общак. Награда — опыт клуба и деньги в общак.",
        11);
}
