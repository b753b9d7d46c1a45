/*
 * Mends a record whose times don't fit the server's clock. CheckTime decides when to look, and
 * FixTimeTravel does the work in a fixed order: it shifts moments that lie ahead, caps single
 * values, and then makes startTime agree with S->lastDay. WalkTimes finds the moments through the
 * records' own field lists, and PastTimes() tells which of them can't lie in the future. A repair
 * that was noted is logged, reported and saved at once.
 */
#include "Game/Time/TimeRepair.h"

#include <algorithm>
#include <cmath>

#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Save/FeatureRecords.h"
#include "Game/Save/Save.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

using Engine::Json::IsList;
using Engine::Json::IsMaybe;
using Engine::Json::NextName;
using Engine::Json::Record;

constexpr double Tolerated = 600;  // seconds that the record may be ahead of the server

// Calls visit(field name, moment) for every moment in a record and in the records it holds.
// Doubles outside these years are no moments.
template <class Visit, class T>
void WalkTimes(std::string_view name, T& value, Visit& visit) {
    if constexpr (std::is_same_v<T, double>) {
        if (value > 1.5e9 && value < 4.2e9) visit(name, value);
    } else if constexpr (Record<T>) {
        // The names are used up in step with the fields. The comma fold runs from left to right,
        // which keeps each name with its own field.
        [[maybe_unused]] std::string_view names = T::FieldNames();
        value.VisitFields([&](auto&... fields) { (WalkTimes(NextName(names), fields, visit), ...); });
    } else if constexpr (IsMaybe<T>::value) {
        static_assert(sizeof(*value) > 0, "a record whose header is missing would be passed over");
        if (value) WalkTimes(name, *value, visit);
    } else if constexpr (IsList<T>::value) {
        using Item = typename T::value_type;
        // Items of a list go by the name of the list, as they have none of their own.
        if constexpr (std::is_same_v<Item, double> || IsMaybe<Item>::value)
            for (auto& item : value) WalkTimes(name, item, visit);
    }
}
template <class Visit>
void WalkTimes(GameState& record, Visit visit) {
    WalkTimes("", record, visit);
}

bool IsPast(std::string_view field) { return PastTimes().contains(std::string(field)); }

// How far the record is ahead: no moment of the past may lie in the future.
double Ahead(double now) {
    // The largest lead counts: past moments 100 s and 900 s ahead give 900.
    double ahead = 0;
    WalkTimes(*S, [&](std::string_view field, double& time) {
        if (time > now && IsPast(field)) ahead = std::max(ahead, time - now);
    });
    return ahead;
}

// Brings everything back. Deadlines keep their distance from the moment they were set.
int ShiftBack(double now, double ahead) {
    int changes = 0;
    WalkTimes(*S, [&](std::string_view field, double& time) {
        // A minute of slack leaves near moments alone; startTime is set apart by FixTimeTravel.
        // With a lead of 3600 s, a deadline at now + 3900 moves to now + 300, while a past moment
        // at now + 3600 becomes now.
        if (time <= now + 60 || field == "startTime") return;
        time = IsPast(field) ? now : time - ahead;
        changes++;
    });
    return changes;
}

// True when it had to be cut.
template <class T>
bool Cap(T& value, double most) {
    // Written as a negation so that not-a-number counts as within the limit and stays as it is.
    if (!(static_cast<double>(value) > most)) return false;
    value = static_cast<T>(most);
    return true;
}

// Gives the start that makes `now` the first moment of that day: for day 5 it lies four game days
// back. Days below 1 count as 1.
double StartOfDay(int32_t day, double now) { return now - (std::max(day, 1) - 1.0) * Data::DaySec; }

}  // namespace

void CheckTime(double now) {
    static bool checked = false;
    if (!S || !Hooks::ClockSynced()) return;
    // After the first check with a synced clock, only a last tick more than the tolerance ahead of
    // the server brings another.
    if (checked && S->lastTick <= now + Tolerated) return;
    checked = true;
    Engine::Log::Guard("time repair", [&] { FixTimeTravel(now); });
}

void FixTimeTravel(double now) {
    std::vector<std::string> log;
    if (const double ahead = Ahead(now); ahead > Tolerated) {
        const int changes = ShiftBack(now, ahead);
        log.push_back("часы были впереди на " + Fmt::Timer(ahead) + ", сдвинуто " + std::to_string(changes));
    }
    if (!(S->heat >= 0 && S->heat <= 100)) {  // not-a-number too
        log.push_back("розыск " + Engine::Strings::Fixed(S->heat, 0) + "% → 0");
        S->heat = 0;
    }
    if (Cap(S->crimeCdUntil, now + 300)) log.push_back("«залечь на дно»");
    if (Cap(S->crimeUntil, now + 3600)) log.push_back("дело");
    if (Cap(S->jailUntil, now + 7 * 86400)) log.push_back("срок");
    Cap(S->jailFrom, now);
    Cap(S->chaseAt, now);
    for (auto& car : S->cars) Cap(car->plateFresh, now + 86400);
    // Without this the last tick would stay ahead and CheckTime would start the repair again on
    // the next tick.
    Cap(S->lastTick, now);

    // Must come before Day(), which counts from startTime.
    if (S->startTime > now || S->startTime < 1) S->startTime = StartOfDay(S->lastDay, now);
    if (const int32_t today = Day(); today < S->lastDay) {
        log.push_back("игровой день " + std::to_string(today) + " → " + std::to_string(S->lastDay));
        // The extra second puts `now` just inside the day, so that rounding can't drop it into the
        // one before. For day 5 the start is 1201 s back, and 1201 / 300 still gives four full
        // days.
        S->startTime = StartOfDay(S->lastDay, now) - 1;
    }
    // Caps that add no line to the log, such as those of jailFrom and lastTick, don't cause a save
    // by themselves.
    if (log.empty()) return;

    const auto text = "Время игры сверено с сервером: " + Engine::Strings::Join(log, "; ");
    Engine::Log::Info("[Time] " + text);
    Hooks::Activity(text, 0);
    MarkChanged();
    Save();
}

}  // namespace Game
