/*
 * Gathers what the player does and passes it to the server when Schedule calls for it. Counters
 * are sums by kind, sent as numbered reports that stay until they are answered. Lines go into two
 * queues, are taken out for a request and come back to the front if it fails. SaveEvents writes
 * both to the settings, and the first sending or saving after a login reads them back. Nothing is
 * sent unless CloudSave::MaySync allows it.
 */
#include "Net/Sync/Activity.h"

#include <algorithm>
#include <deque>
#include <map>

#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Model.h"
#include "Game/Money/Titles.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudSave.h"
#include "Net/Wire/WireInbox.h"

using namespace Engine;

namespace NetGame {
namespace {

constexpr size_t MostEvents = 600, MostPassEvents = 400, MostKept = 300, MostAtOnce = 100;
constexpr int64_t SmallSum = 500;
constexpr std::string_view KeptKey = "vendaro_events168";
constexpr std::string_view CashMark = "[нал] ", TaxiPrefix = "Таксопарк: ";

// Lines that wait to be sent, the oldest first. When there are too many the oldest go.
struct Queue {
    std::deque<NGameEvent> lines;
    size_t most;

    void Add(const NGameEvent& event) {
        lines.push_back(event);
        Trim();
    }
    // Trim takes from the front, so in a full queue the lines that come back are the first to go,
    // not the newer ones.
    void AddInFront(const std::vector<NGameEvent>& older) {
        lines.insert(lines.begin(), older.begin(), older.end());
        Trim();
    }
    void Trim() {
        while (lines.size() > most) lines.pop_front();
    }
    std::vector<NGameEvent> Take(size_t count) {
        const auto end = lines.begin() + static_cast<ptrdiff_t>(std::min(count, lines.size()));
        std::vector<NGameEvent> taken(lines.begin(), end);
        lines.erase(lines.begin(), end);
        return taken;
    }
};
// Two queues, so that a flood of ordinary lines cannot push out those that the pass waits for.
Queue events{{}, MostEvents}, passEvents{{}, MostPassEvents};

struct {
    int64_t sum = 0;
    int32_t rides = 0;
} taxi;  // its many small incomes make one line

// Counters are told in reports, one of each kind at a time. A report that was not answered is repeated as it
// was, with its number: the server counts it once.
struct Counters {
    std::map<std::string, int64_t> waiting;
    std::map<std::string, NEventReq> reports;
};
Game::OfPlayer<Counters> counters;
bool urgent = false;  // the seasonal pass waits
bool keptLoaded = false, kept = false;

int64_t Player() { return Net::Me ? Net::Me->id : 0; }

NGameEvent Line(const std::string& text, int64_t amount) {
    return {static_cast<int64_t>(ServerClock::Now()), amount, Strings::Cut(text, NGameEvent::LongestText),
            Player()};
}

// Three rides of 600 become one line of 1800 with "3 поездки". It is added to the queue directly:
// Event would see the prefix and count it as a ride again.
void FlushTaxi() {
    if (taxi.rides < 1) return;
    events.Add(Line(std::string(TaxiPrefix) + std::to_string(taxi.rides) + " " +
                        Fmt::Plural(taxi.rides, "поездка", "поездки", "поездок"),
                    taxi.sum));
    taxi = {};
}

void KeepCounters(NEvStore& store) {
    for (auto& [kind, report] : counters->reports) store.counts.push_back(report);
    for (auto& [kind, amount] : counters->waiting) store.counts.push_back({kind, amount});
}

// Number 0 marks an amount that was in no report yet. A report keeps its number, so that the
// server knows it again if it had arrived before the game was closed.
void LoadCounters(const NEvStore& store) {
    for (auto& count : store.counts)
        if (count.number == 0 || !counters->reports.emplace(count.kind, count).second)
            counters->waiting[count.kind] += count.amount;
}

void SendCounters() {
    auto& [waiting, reports] = *counters;
    const auto number = static_cast<int64_t>(ServerClock::Now() * 1000);
    // An amount moves into a report only if none of its kind is open. With a "sale" report of 3
    // unanswered, 2 more stay in waiting; the 3 go out again under the old number, and the 2
    // follow under a new one after the answer.
    std::erase_if(waiting, [&](auto& count) {
        return reports.emplace(count.first, NEventReq{count.first, count.second, number}).second;
    });
    for (auto& [kind, report] : reports)
        Net::Post<NRes>("/api/event", report, [report, same = Game::SameRecord()](auto reply) {
            // Any answer of the route itself ends the report, a refusal too. Without one it stays
            // and is repeated.
            if (!same || reply->word != NRes::Word::Route) return;
            // The number is compared as well: a report sent twice is answered twice, and by the
            // second answer a newer one of the same kind may stand here.
            std::erase_if(counters->reports, [&](auto& told) {
                return told.second.number == report.number && told.first == report.kind;
            });
        });
}

// What was kept when the game was last closed, once
void LoadKept() {
    if (keptLoaded || !Net::Me) return;
    keptLoaded = true;
    const auto text = Prefs::Text(KeptKey);
    Prefs::Delete(KeptKey);
    Prefs::Save();
    const auto store = Json::Read<NEvStore>(text);
    if (!store || store->owner != Player()) return;
    LoadCounters(*store);
    std::vector<NGameEvent> ofPass, others;
    for (auto event : store->events) {
        event.by = Player();
        (IsPass(event.text) ? ofPass : others).push_back(event);
    }
    urgent |= !ofPass.empty();
    passEvents.AddInFront(ofPass);
    events.AddInFront(others);
}

// A failed request may bring lines back after another player has logged in; their id gives them
// away. Lines made with nobody logged in carry 0 and stay.
void ForgetOtherPlayers() {
    auto ofAnother = [](auto& event) { return event.by != 0 && event.by != Player(); };
    for (auto* queue : {&passEvents, &events}) std::erase_if(queue->lines, ofAnother);
}

// What is done counts on the day on which it is told. Lines wait on all the same: told twice, each counts once.
void TellWhatCounts() {
    SendCounters();
    const auto& lines = passEvents.lines;
    if (!lines.empty())
        Net::Post<NRes>("/api/me/events", NEventsReq{{lines.begin(), lines.end()}}, [](auto) {});
}

void SendLines() {
    if (CloudSave::MaySync()) LoadKept();
    FlushTaxi();
    if (!CloudSave::MaySync()) return;
    ForgetOtherPlayers();
    // Pass lines fill the request first: 30 of them leave room for 70 others. Of 130, 100 go now,
    // and the 30 left make the next sending urgent.
    const auto ofPass = passEvents.Take(MostAtOnce);
    const auto others = events.Take(MostAtOnce - ofPass.size());
    NEventsReq request{ofPass};
    request.events.insert(request.events.end(), others.begin(), others.end());
    if (request.events.empty()) return;
    Net::Post<NRes>("/api/me/events", request, [=](auto reply) {
        if (reply->ok) return;
        passEvents.AddInFront(ofPass);
        events.AddInFront(others);
    });
    urgent |= !passEvents.lines.empty() || events.lines.size() >= MostAtOnce;
}

}  // namespace

bool PassCounts(const std::string& text) {
    // A payment in cash counts like any other, so its mark is cut off before the titles are
    // compared.
    const auto line = std::string_view(text).substr(text.starts_with(CashMark) ? CashMark.size() : 0);
    return Game::TitleIs(Game::Title::ForPass, line);
}

bool IsPass(const std::string& text) { return PassCounts(text) || text.starts_with("Темка: "); }

void Event(const std::string& text, int64_t amount) {
    if (text.empty() || text.starts_with("Кешбэк")) return;
    // A sum of 499 either way is dropped unless it counts for the pass, 500 is kept. An amount of
    // 0 passes, as a line without money.
    if (amount != 0 && std::abs(amount) < SmallSum && !PassCounts(text)) return;
    if (amount > 0 && text.starts_with(TaxiPrefix)) {
        taxi.sum += amount;
        taxi.rides++;
        return;
    }
    const bool ofPass = IsPass(text);
    (ofPass ? passEvents : events).Add(Line(text, amount));
    urgent |= ofPass;
}

void Stat(const std::string& kind, int64_t amount) {
    if (amount <= 0) return;
    counters->waiting[kind] += amount;
    urgent |= kind != "earn";  // money comes all the time
}

void FlushStats() {
    // Cleared before the sending, because SendLines sets it again when lines are left over.
    urgent = false;
    SendLines();
    if (CloudSave::MaySync()) SendCounters();
}

void SaveEvents() {
    if (!Net::Me) return;
    // What was kept last time must be in the queues first, or the new store would overwrite it
    // unread.
    LoadKept();
    FlushTaxi();
    ForgetOtherPlayers();
    if (CloudSave::MaySync()) TellWhatCounts();
    NEvStore store{Player(), {passEvents.lines.begin(), passEvents.lines.end()}};
    KeepCounters(store);
    if (store.events.empty() && events.lines.empty() && store.counts.empty())
        return ForgetSavedEvents();  // sent meanwhile
    // Pass lines are kept whole, and the newest others fill up to 300: 120 leave room for 180. The
    // inner min keeps the unsigned difference at 0 when there are more than 300.
    const auto room = MostKept - std::min(MostKept, store.events.size());
    const auto newest = std::min(room, events.lines.size());
    store.events.insert(store.events.end(), events.lines.end() - static_cast<ptrdiff_t>(newest),
                        events.lines.end());
    // The store names its owner once; LoadKept puts the id back into each line.
    for (auto& event : store.events) event.by = 0;
    Prefs::Set(KeptKey, Json::Write(store));
    Prefs::Save();
    kept = true;
}

void ForgetSavedEvents() {
    // Only a store written since the login is deleted. One from an earlier run that LoadKept has
    // not read yet stays.
    if (!std::exchange(kept, false)) return;
    Prefs::Delete(KeptKey);
    Prefs::Save();
}

void InstallActivity() {
    Hooks::Activity = Event;
    Hooks::Stat = Stat;
    Schedule::FlushStats = FlushStats;
    Schedule::StatsUrgent = [] { return urgent; };
    Schedule::KeepEvents = SaveEvents;
    Schedule::ForgetKeptEvents = ForgetSavedEvents;
    Net::Begun.Add([] {  // what waits is in the settings
        for (auto* queue : {&passEvents, &events}) queue->lines.clear();
        taxi = {};
        urgent = keptLoaded = kept = false;
    });
}

}  // namespace NetGame
