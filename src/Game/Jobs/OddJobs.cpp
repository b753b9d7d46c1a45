/*
 * Runs one shift at a time from S->job, the index of its row, where a negative value means none.
 * StartJob refuses with a text for the player or sets the start and end times. TickJob waits until
 * the time it is given reaches that end, then pays through Earn and enters the shift in the
 * history. Both finish with MarkChanged once they have changed the state.
 */
#include "Game/Jobs/OddJobs.h"

#include <utility>

#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Econ.h"
#include "Game/Money/Payments.h"
#include "Game/Player/DrivingSchool.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

constexpr int32_t ForEverybody = 2;  // the first rows ask for no driving licence
constexpr size_t HistoryLines = 60;

// "Which|what it paid|when", the newest first; shifts for other players stand there too, see InboxItems.cpp.
void Remember(int32_t index, int64_t received, double now) {
    auto& history = S->jobHistory;
    history.insert(history.begin(), std::to_string(index) + "|" + std::to_string(received) + "|" +
                                        std::to_string(static_cast<int64_t>(now)));
    // The newest line stands in front, so the cut takes the oldest.
    if (history.size() > HistoryLines) history.resize(HistoryLines);
}

}  // namespace

bool JobOffered(int32_t index) {
    return Data::Has(Data::Jobs(), index) &&
           (index < ForEverybody || !Data::Jobs()[static_cast<size_t>(index)].cat.empty());
}

Refusal StartJob(int32_t index) {
    if (S->job >= 0) return "Вы уже на подработке";
    if (Hooks::OnShift()) return "Вы на смене у работодателя — дождитесь окончания";
    if (!JobOffered(index)) return "Эта подработка больше недоступна — смотрите вакансии игроков";
    const Job& job = Data::Jobs()[static_cast<size_t>(index)];
    if (!DrivingSchool::Has(job.cat)) return "Нужны права категории " + job.cat + " — автошкола в «Госслуге»";
    if (Jailed()) return "Вы под стражей";
    if (Traveling()) return "Вы в дороге — подработка недоступна";
    if (S->level < job.level) return "Нужен уровень " + std::to_string(job.level);
    S->job = index;
    S->jobStart = Now();
    S->jobEnd = S->jobStart + job.seconds;
    MarkChanged();
    return {};
}

int64_t JobTax(int64_t pay) { return Vip() ? 0 : pay * Econ::Ndfl / 100; }

void TickJob(double now) {
    if (S->job < 0 || now < S->jobEnd) return;
    // The job is cleared before anything is paid or told, so a call that came back here could not
    // pay the same shift twice.
    const int32_t index = std::exchange(S->job, -1);
    const Job& job = Data::At(Data::Jobs(), index);
    // Each division drops its fraction before the next step: a pay of 1001 with 10 club percents
    // gives 1101, and 1651 for VIP.
    const int64_t pay = job.pay * (100 + Hooks::ClubJobPay()) / 100 * (Vip() ? 3 : 2) / 2;
    const int64_t tax = JobTax(pay);
    const auto terms = Vip() ? std::string(" (VIP +50%)") : " (НДФЛ 13% −" + Fmt::Short(tax) + ")";
    const auto how = HowPaid(" на счёт");
    const int64_t received = Earn(pay - tax, "Подработка: " + job.name + terms);
    S->statJobs++;
    Hooks::Stat("job", 1);
    Remember(index, received, now);
    AddXp(job.xp);
    Notify(AppId::Jobs, "Смена окончена", job.name + ": +" + Fmt::Rub(received) + how);
    MarkChanged();
}

}  // namespace Game
