/*
 * Keeps the running calls by id, finds them by group or player, and works out whose voice reaches
 * whom. Both kinds of calls open their talk here, fill in its guests themselves, and end through
 * Part, which chooses the way by whether the talk has a group. With gives the first talk that
 * holds a player, so he has to leave one before he enters another; LeaveOthers sees to that.
 */
#include "server/Voice/Switchboard.h"

#include <algorithm>

namespace Server::Voice {

// Points into the vector of guests: adding or erasing a guest may leave it dangling.
Guest* Talk::Find(int64_t player) {
    auto found = std::ranges::find(guests, player, &Guest::player);
    return found == guests.end() ? nullptr : &*found;
}

int64_t Talk::Other(int64_t player) const {
    for (auto& guest : guests)
        if (guest.player != player) return guest.player;
    return 0;
}

std::vector<int64_t> Talk::Joined() const {
    std::vector<int64_t> players;
    for (auto& guest : guests)
        if (guest.joined) players.push_back(guest.player);
    return players;
}

Guest Present(Call& call, int64_t player) { return {player, true, call.now, call.now}; }

Guest Called(Call& call, int64_t player, NEvt ring) {
    call.Push(player, ring);
    return {player, false, call.now, call.now, std::move(ring)};
}

// The database counts on over restarts, and keeps nothing else of it.
Talk& Switchboard::Open(Call& call, int64_t group) {
    call.db.Run("INSERT INTO calls DEFAULT VALUES");
    const int64_t id = call.db.LastId();
    call.db.Run("DELETE FROM calls");
    return talks_[id] = {.id = id, .group = group, .owner = call.me};
}

Talk* Switchboard::Find(int64_t id) {
    auto found = talks_.find(id);
    return found == talks_.end() ? nullptr : &found->second;
}

// Needs a real group: 0 would match a call between two.
Talk* Switchboard::OfGroup(int64_t group) {
    for (auto& [id, talk] : talks_)
        if (talk.group == group) return &talk;
    return nullptr;
}

Talk* Switchboard::With(int64_t player) {
    for (auto& [id, talk] : talks_)
        if (talk.Find(player)) return &talk;
    return nullptr;
}

// A copy, so talks may be closed while the ids are walked through.
std::vector<int64_t> Switchboard::Ids() const {
    std::vector<int64_t> ids;
    for (auto& entry : talks_) ids.push_back(entry.first);
    return ids;
}

void Switchboard::ListenToCell(int64_t player, bool on) {
    // Asking again keeps what is noted about his sitting, as try_emplace leaves an existing entry
    // alone.
    if (on)
        cell.try_emplace(player, false);
    else
        cell.erase(player);
}

// A call goes before the cell: whoever is in a talk is not heard in the cell, and while his phone
// merely rings nobody hears him.
std::vector<int64_t> Switchboard::Hearers(int64_t speaker) {
    std::vector<int64_t> hearers;
    if (auto talk = With(speaker)) {
        if (talk->Find(speaker)->joined) hearers = talk->Joined();
    } else if (auto place = cell.find(speaker); place != cell.end() && place->second) {
        for (auto& [player, sits] : cell)
            if (sits) hearers.push_back(player);
    }
    std::erase(hearers, speaker);
    return hearers;
}

bool Jailed(Call& call, int64_t player) {
    return static_cast<bool>(
        call.db.Find("SELECT 1 FROM accounts WHERE id = ? AND jailUntil > ?", player, call.now));
}

void NeedPhone(Call& call) {
    if (Jailed(call, call.me)) throw Refuse("В СИЗО телефон изъят");
}

void LeaveOthers(Call& call, int64_t but) {
    auto talk = Board(call).With(call.me);
    if (talk && talk->id != but) Part(call, *talk, call.me);
}

// The talk may be gone when this returns.
void Part(Call& call, Talk& talk, int64_t player, const std::string& why) {
    talk.group ? PartGroup(call, talk, player, why) : PartTwo(call, talk, player, why);
}

GroupNow InGroup(Call& call, int64_t group) {
    auto talk = Board(call).OfGroup(group);
    return talk ? GroupNow{talk->id, static_cast<int32_t>(talk->Joined().size())} : GroupNow{};
}

}  // namespace Server::Voice
