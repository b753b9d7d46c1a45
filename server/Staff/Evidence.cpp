/*
 * Turns the phones and addresses a player has used into traces, and tells from two such lists
 * whether the accounts met. TracesOf reads the last month from phones_used, counts the accounts on
 * an address and drops what proves nothing. Compare then holds the traces of one player against
 * those of the other by means of Together. The count has to be set before IsEvidence and Crowded
 * are asked, since both go by it.
 */
#include "server/Staff/Evidence.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Net/Link/Session.h"

namespace Server::Staff {
namespace {

constexpr int64_t Month = 30 * SecondsOfDay;
constexpr int64_t Couple = 2, MostOfOnePerson = 50;  // accounts on one address

bool IsEvidence(const Trace& trace) {
    // AccountsOn stops counting at 51, which is enough here: 50 accounts still pass, 51 or more do
    // not.
    if (trace.IsAddress())
        return !trace.id.starts_with("127.") && trace.id != "::1" && trace.accounts <= MostOfOnePerson;
    return !IsThisMachine(trace.id);
}

// No more are counted than matter: thousands may be behind one of a provider.
int64_t AccountsOn(Call& call, const std::string& address) {
    return call.db
        .Find(
            "SELECT count(*) FROM (SELECT 1 FROM phones_used WHERE kind = 'address' AND id = ? AND last > ? "
            "LIMIT ?)",
            address, call.now - Month, MostOfOnePerson + 1)
        .Number(0);
}

}  // namespace

bool IsThisMachine(const std::string& device) {
    static const std::string own[] = {Net::Hw(), Net::Drm()};
    return !device.empty() && std::ranges::find(own, device) != std::end(own);
}

std::vector<Trace> TracesOf(Call& call, int64_t player) {
    std::vector<Trace> traces;
    for (auto row =
             call.db.Find("SELECT kind, id, first, last FROM phones_used WHERE player = ? AND last > ?",
                          player, call.now - Month);
         row; row.Next()) {
        Trace trace{row.Text(0), row.Text(1), row.Number(2), row.Number(3)};
        if (trace.IsAddress()) trace.accounts = AccountsOn(call, trace.id);
        if (IsEvidence(trace)) traces.push_back(trace);
    }
    return traces;
}

bool Trace::Crowded() const { return accounts > Couple; }

// Addresses are given to others after some time.
bool Together(const Trace& one, const Trace& other) {
    // A phone needs no common time. An address does, with a day to spare: if one player left it on
    // Monday noon, another who came on Tuesday morning still counts, and one who came on Wednesday
    // evening does not.
    return one.kind == other.kind && one.id == other.id &&
           (!one.IsAddress() ||
            (one.first <= other.last + SecondsOfDay && other.first <= one.last + SecondsOfDay));
}

Common Compare(const std::vector<Trace>& one, const std::vector<Trace>& other) {
    Common common;
    for (auto& trace : one) {
        if (std::ranges::none_of(other, [&](auto& his) { return Together(trace, his); })) continue;
        (trace.IsAddress() ? common.address : common.phone) = true;
        common.crowded |= trace.Crowded();
    }
    return common;
}

std::string Masked(const std::string& address) {
    const bool six = address.find(':') != std::string::npos;
    const auto parts = Engine::Strings::Split(address, six ? ":" : ".");
    if (parts.size() < 2) return "*";
    return six ? parts[0] + ":" + parts[1] + ":*" : parts[0] + "." + parts[1] + ".*.*";
}

}  // namespace Server::Staff
