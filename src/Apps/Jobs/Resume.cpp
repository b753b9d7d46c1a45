// The player's résumé, written by what he has worked.
#include <algorithm>
#include <set>
#include <tuple>

#include "Apps/Jobs/JobsApp.h"
#include "Apps/Jobs/Vacancies.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"
#include "UI/Shows/VipUi.h"
#include "UI/Widgets.h"
#include "UI/Works/WorksUi.h"

using namespace Engine;

namespace {

using App = JobsApp;

const Color VipGold = U::Hex("#FFC93C"), Blue = U::Hex("#3B82F6");

using Fmt::Num;

// All shifts for one employer
struct Experience {
    App::Shift newest;
    int32_t count = 0;
    int64_t total = 0;
};

// Expects the newest shift first, though the test of the time below also copes with another order.
// Employers are told apart by the name of the place alone.
std::vector<Experience> ByEmployer(const std::vector<App::Shift>& shifts) {
    std::vector<Experience> groups;
    for (auto& shift : shifts) {
        // The projection returns a reference, so no name is copied for each comparison.
        auto group = std::ranges::find(groups, shift.place, [](auto& g) -> auto& { return g.newest.place; });
        // A new group starts with a count and total of 0, and its first shift is then added by the
        // same lines as the later ones. Insert returns a valid iterator even when the vector has
        // moved its contents.
        if (group == groups.end()) group = groups.insert(groups.end(), Experience{shift});
        group->count++;
        group->total += shift.pay;
        // Only the time and the position follow a newer shift. The kind, the job's row and the
        // business flag stay those of the shift that opened the group.
        if (shift.t > group->newest.t)
            std::tie(group->newest.t, group->newest.pos) = std::tie(shift.t, shift.pos);
    }
    // The number of shifts decides, and the total only between equals: 5 shifts for 900 stand
    // before 3 for 4000. Full ties keep the order in which the employers were met.
    std::ranges::stable_sort(groups, std::greater(), [](auto& g) { return std::pair(g.count, g.total); });
    return groups;
}

// The bounds are 500, 100 and 20: 99 shifts still make a plain employee, 100 a reliable one, and
// 19 a beginner.
std::string Rank(int64_t jobs) {
    return jobs > 499  ? "Опытный сотрудник"
           : jobs > 99 ? "Надёжный сотрудник"
           : jobs < 20 ? "Начинающий"
                       : "Сотрудник";
}

void Face(Ui& ui) {
    const auto& s = *Game::S;
    const bool vip = Game::Vip();
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom, 20, 8));
    Ui row = hero.In(hero.Row(-1, 14));
    row.Avatar(s.avatar, Widgets::PlayerName(), 72, true);
    Ui column = row.In(row.Group(3));
    // No width of its own but all the spare room, so a long name can't push the avatar aside.
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(Strings::Literal(Game::FullName()), 19, U::Wt::Bold, White);
    column.W(Rank(s.statJobs) + (vip ? " · VIP" : " · ищу подработку"), 13, U::Wt::SemiBold,
             vip ? VipGold : White.WithAlpha(0.85f));
    column.W(Game::Reg().city + " · готов к командировкам", 12, U::Wt::Regular, White.WithAlpha(0.7f));

    Ui chips = hero.In(hero.Row(26, 6));
    chips.Chip("Открыт к предложениям", U::Hex("#22C55E"), {.solid = true, .textSize = 11});
    if (s.arrested) chips.Chip("Арест ФССП: ½ зарплаты", Signal::Red, {.solid = true, .textSize = 11});

    // Experience is counted from the very start, so the beginning of the level is subtracted. With
    // levels at 100 and 250 and 160 XP, the line reads 60/150 and the bar stands at 0.4.
    const int64_t base = Data::XpForLevel(s.level), next = Data::XpForLevel(s.level + 1);
    const bool top = s.level >= Data::MaxLevel;
    const auto way = Strings::Format("{0}/{1} XP", {Num(s.xp - base), Num(next - base)});
    hero.W("Уровень " + Num(s.level) + " · " + (top ? "максимальный" : way), 14, U::Wt::SemiBold, White);
    // At least 1, so that two levels with the same threshold don't divide by zero.
    const auto span = static_cast<float>(std::max<int64_t>(1, next - base));
    hero.Bar(top ? 1 : static_cast<float>(s.xp - base) / span, White, 8, White.WithAlpha(0.25f));
}

// The sums cover just the shifts in the history, while the number of shifts worked is a counter of
// its own; the two need not agree.
void Figures(Ui& ui, const std::vector<App::Shift>& shifts, size_t employers) {
    int64_t earned = 0, best = 0;
    for (auto& shift : shifts) {
        earned += shift.pay;
        best = std::max(best, shift.pay);
    }
    Ui grid = ui.In(ui.Grid(2, 74));
    grid.Stat(Ic::Briefcase, "Смен отработано", Num(Game::S->statJobs), ui.T.accent);
    grid.Stat(Ic::Cash, "Заработано (последние)", Fmt::Short(earned), U::Hex("#22C55E"));
    // Without shifts, or with none that paid, there is no best one and a dash stands in its place.
    grid.Stat(Ic::Trophy, "Лучшая смена", best < 1 ? "—" : Fmt::Short(best), U::Hex("#F59E0B"));
    grid.Stat(Ic::Building, "Работодателей", Num(static_cast<int64_t>(employers)), Blue);
}

void VipCard(Ui& ui) {
    const bool vip = Game::Vip();
    auto root = ui.Card(14, 6, U::Hex(vip ? "#231C08" : "#17130A"));
    Ui row = ui.In(root);
    row = row.In(row.Row());
    row.IconBadge(Ic::Star, VipGold, 36, {.solid = true});
    // Returns before the card is made pressable: with VIP there is nothing left to open.
    if (vip) {
        row.TwoLine("VIP: +50% к каждой смене", "И у сервиса, и в бизнесах игроков", 14, VipGold);
        return;
    }
    row.TwoLine("С VIP смены на 50% дороже", "И у сервиса, и в бизнесах игроков — открыть VIP", 14, VipGold);
    U::Pressable(root, [] { VipUi::Sheet(); }, 0.98f);
}

void Past(Ui& ui, const std::vector<Experience>& groups) {
    constexpr size_t shown = 8;
    ui.Section("Опыт работы");
    if (groups.empty())
        return void(ui.Sub("Пока пусто — первая смена появится здесь. Начните во вкладке «Поиск»."));
    auto list = ui.List();
    // The groups come sorted, so these are the employers with the most shifts. Figures still
    // counts all of them.
    for (size_t i = 0; i < std::min(shown, groups.size()); ++i) {
        const auto& [newest, count, total] = groups[i];
        Ui row = list.Custom();
        row = row.In(row.Row(-1, 12));
        row.Root->Get<LayoutGroup>()->SetPadding({0, 0, 8, 8});
        U::LE(row.Root, {.minH = 60});
        if (newest.biz)
            row.IconBadge(Ic::Building, Blue, 40, {.solid = true});
        else
            App::Logo(row, newest.ji, 40);
        row.TwoLine(Strings::Literal(newest.place),
                    (newest.pos.empty() ? "" : Strings::Literal(newest.pos) + " · ") + Num(count) + Fmt::NB +
                        Fmt::Plural(count, "смена", "смены", "смен") + " · " + App::When(newest.t),
                    15);
        row.W(Fmt::Short(total), 14, U::Wt::Bold, App::Green, Align::MiddleRight);
    }
}

void Skills(Ui& ui, const std::vector<Experience>& groups) {
    constexpr size_t mostKinds = 6;
    constexpr int mostJobs = 4;
    ui.Section("Навыки");
    Ui chips = ui.In(ui.Flow());
    std::set<std::string> kinds;
    // The order of the tests matters: the limit is checked before the insert, and the insert
    // itself tells whether the kind is new. Two cafés give one chip, and the kinds of the
    // employers worked for most come first.
    for (auto& [newest, count, total] : groups)
        if (newest.biz && !newest.kind.empty() && kinds.size() < mostKinds &&
            kinds.insert(newest.kind).second)
            chips.Chip(Strings::Literal(newest.kind), Blue);
    int jobs = 0;
    // The counter moves only for jobs whose level the player has reached, so locked ones don't use
    // up the four places.
    for (auto& job : Data::Jobs())
        if (Game::S->level >= job.level && jobs++ < mostJobs) chips.Chip(job.name, job.color);
}

// The businesses that pay most
void Suited(Ui& ui) {
    constexpr size_t most = 3;
    WorksUi::vacancies.Look();
    const auto known = WorksUi::vacancies.Last();
    // Until a list of vacancies is known, the whole section is left out, heading included.
    if (!known || known->list.empty()) return;
    // The pointers lead into known->list, so they must not be used after this function ends.
    std::vector<std::pair<int64_t, const NWork*>> offers;
    // A business without positions has to be skipped, as ranges::max must not be given an empty
    // range.
    for (auto& work : known->list)
        if (!work.pos.empty())
            offers.emplace_back(std::ranges::max(work.pos, {}, &NWorkPosView::salary).salary, &work);
    std::ranges::stable_sort(offers, std::greater(), [](auto& offer) { return offer.first; });
    ui.Section("Подходит вам сейчас");
    // Offers are ranked by the salary as listed. The VIP bonus and the bailiffs' share are applied
    // only to the figure shown: 1501 with VIP becomes 2251, the half being dropped, before
    // AfterBailiffs.
    for (size_t i = 0; i < std::min(most, offers.size()); ++i) {
        const auto& [salary, work] = offers[i];
        Ui card = ui.In(ui.Card(14, 6));
        Ui row = card.In(card.Row(-1, 12));
        WorksUi::Badge(row, *work, 40);
        row.TwoLine(Strings::Literal(work->name),
                    Strings::Literal(work->typeName) + " · до " +
                        Fmt::Rub(Game::AfterBailiffs(Game::Vip() ? salary * 3 / 2 : salary)) + " за смену" +
                        (Game::Vip() ? " с VIP" : ""),
                    15);
        // The handler keeps the id and not the pointer, because it runs long after the list may
        // have been replaced.
        U::Pressable(card.Root, [id = work->id] { WorksUi::OpenVacancy(id); }, 0.98f);
    }
}

}  // namespace

// The history is parsed once, and the groups are shared by the figures, the past and the skills,
// so these agree with each other.
void JobsApp::Resume(Ui& ui) {
    const auto shifts = History();
    const auto groups = ByEmployer(shifts);
    Face(ui);
    Figures(ui, shifts, groups.size());
    VipCard(ui);
    Past(ui, groups);
    Skills(ui, groups);
    Suited(ui);
    ui.Sub(
        "Опыт даёт не только подработка: сделки, аукционы, ремонт и логистика тоже прокачивают уровень. В "
        "бизнесе игрока 25 смен на позиции открывают следующую, более оплачиваемую.",
        12);
}
