// Outbox: what the player has said stays here, on the disk, until the server has stored it. One message is
// under way at a time. When its answer is lost it goes out again with the same `lid`, by which the server
// knows it; so it is written once, whoever dies in between.
//
//     waiting ──PumpOutbox──> sending ──stored──> gone
//        ^                       │
//        └── no connection ──────┴── refused ──> failed: the player decides
//
// Outbox.cpp sends, OutRows.cpp shows.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "Engine/Json.h"
#include "Net/Link/Session.h"

namespace TgChat {

struct OutMsg {
    enum State : int32_t { Sending, Waiting, Failed };

    std::string lid, ch, text;
    std::string err;      // why it failed
    int64_t replyTo = 0;  // the message that it answers, 0 = none
    int64_t at = 0;       // server time
    int64_t me = 0;       // who wrote it: on this phone others may log in
    int32_t tries = 0;
    State state = Waiting;
    float nextAt = 0;    // not before, in seconds of Clock::Real
    bool later = false;  // it failed for trouble on the way: another time it may arrive
    FIELDS(lid, ch, text, err, replyTo, at, me, tries, state, nextAt, later)

    bool Own() const { return Net::Me && me == Net::Me->id; }
};
struct OutList {
    std::vector<OutMsg> items;  // in the order in which they were written
    FIELDS(items)
};

OutList& Outbox();
void SaveOut();                                                                        // after every change
void Queue(const std::string& channel, const std::string& text, int64_t replyTo = 0);  // the player says it
void Retry(const std::string& lid);                                                    // a failed one, now
void Drop(const std::string& lid);
void OutChanged(const std::string& channel);  // shows it, if that channel is open

}  // namespace TgChat
