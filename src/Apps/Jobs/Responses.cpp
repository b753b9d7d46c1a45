// What the player has worked: every shift that was paid.
#include <algorithm>

#include "Apps/Jobs/JobsApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"

using namespace Engine;

namespace {

// "Business — position"
void Split(const std::string& where, JobsApp::Shift& shift) {
    // The last dash divides, because the name of a business may contain one: "Кафе — бар — повар"
    // gives the place "Кафе — бар" and the position "повар".
    constexpr std::string_view dash = " — ";
    const auto at = where.rfind(dash);
    shift.place = where.substr(0, at);
    // With no dash, or nothing before it, the whole text is the place and the position stays
    // empty. Row and Past both allow for that.
    if (at == std::string::npos || at == 0)
        shift.place = where;
    else
        shift.pos = where.substr(at + dash.size());
}

// Needs at least three fields, which History checks before the call. The first is "w" for a
// business or else the row of an odd job, then come the pay and the time; a business may add where
// and its kind. A number that can't be read counts as 0.
JobsApp::Shift Parse(const std::vector<std::string>& fields) {
    JobsApp::Shift shift;
    shift.pay = Strings::ToInt(fields[1]).value_or(0);
    shift.t = Strings::ToDouble(fields[2]).value_or(0);
    if (fields[0] == "w") {
        shift.biz = true;
        Split(fields.size() > 3 ? fields[3] : "", shift);
        if (fields.size() > 4) shift.kind = fields[4];
        return shift;
    }
    const int64_t last = static_cast<int64_t>(Data::Jobs().size()) - 1;
    // A row outside the table is moved to its nearest end: with 10 jobs, 12 becomes 9. The table
    // must not be empty, as clamp needs an upper bound that isn't below the lower one.
    shift.ji = static_cast<int32_t>(std::clamp<int64_t>(Strings::ToInt(fields[0]).value_or(0), 0, last));
    shift.place = JobsApp::Employer(shift.ji);
    shift.pos = Data::Jobs()[static_cast<size_t>(shift.ji)].name;
    shift.kind = "Подработка сервиса";
    return shift;
}

void Row(ListUi& list, const JobsApp::Shift& shift) {
    const auto when = JobsApp::When(shift.t);
    // A business shows "position · place", or the place alone if no position is known. An odd job
    // shows its position here and its employer on the second line.
    const auto title = shift.biz && !shift.pos.empty() ? shift.pos + " · " + shift.place
                       : shift.biz                     ? shift.place
                                                       : shift.pos;
    const auto kind = !shift.biz ? shift.place : shift.kind.empty() ? "Бизнес игрока" : shift.kind;
    Ui row = list.Custom();
    row = row.In(row.Row(-1, 12));
    row.Root->Get<LayoutGroup>()->SetPadding({0, 0, 8, 8});
    U::LE(row.Root, {.minH = 58});
    if (shift.biz)
        row.IconBadge(Ic::Building, U::Hex("#3B82F6"), 38, {.solid = true});
    else
        JobsApp::Logo(row, shift.ji, 38);
    row.TwoLine(Strings::Literal(title), Strings::Literal(kind) + " · " + when, 15);
    Ui paid = row.In(row.Group(2));
    U::LE(paid.Root, {.flexW = 0});
    paid.W("+" + Fmt::Rub(shift.pay), 15, U::Wt::Bold, JobsApp::Green, Align::MiddleRight);
    paid.W(shift.biz ? "Зарплата" : "Оплачено", 11, U::Wt::Medium, row.T.sub, Align::MiddleRight);
}

}  // namespace

// Keeps the order of jobHistory and doesn't sort, so the newest comes first only if the lines are
// stored that way. Lines with fewer than three fields are skipped.
std::vector<JobsApp::Shift> JobsApp::History() {
    std::vector<Shift> shifts;
    for (auto& line : Game::S->jobHistory)
        if (const auto fields = Strings::Split(line, "|"); fields.size() > 2) shifts.push_back(Parse(fields));
    return shifts;
}

std::string JobsApp::When(double t) {
    if (t <= 0) return {};
    // A time more than a minute ahead of the clock has no sensible age, so it just reads as
    // earlier. A time of 0, which Parse gives for an unreadable one, returns an empty text above.
    return t > Game::Now() + 60 ? "ранее" : Fmt::Ago(Game::Now() - t);
}

void JobsApp::Responses(Ui& ui) {
    ui.Sub("История смен — у сервиса и в бизнесах игроков. Каждая оплачивается сразу после окончания.");
    const auto shifts = History();
    if (shifts.empty())
        return ui.Empty(Ic::Check, "Откликов пока нет", "Откликнитесь на вакансию во вкладке «Поиск».");
    auto list = ui.List();
    for (auto& shift : shifts) Row(list, shift);
}
