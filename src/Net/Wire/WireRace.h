// Races for a stake between players. Field names are the wire format; times are Unix seconds of server time.
#pragma once
#include "Net/Link/Net.h"

struct NRacer {
    int64_t id = 0;  // player
    std::string nick, car;
    std::string cm;  // key of a player-designed model
    int32_t avatar = 0, photo = 0;
    int32_t model = 0, color = 0;
    int32_t place = 0;                               // 1 = winner
    float accel = 0, top = 0, handling = 0, hp = 0;  // of others: 0, they are secret
    float time = 0;                                  // seconds that the race took
    bool paid = false;
    FIELDS(id, nick, car, cm, avatar, photo, model, color, place, accel, top, handling, hp, time, paid)
};

struct NRaceRoom {
    enum Status { Lobby, Live, Finished, Cancelled };
    int64_t id = 0, host = 0, bet = 0;
    int64_t created = 0, startAt = 0, finishedAt = 0;
    int64_t seed = 0;  // all phones show the same race
    int32_t track = 0, max = 8, status = 0;
    std::string hostNick, title;
    std::vector<NRacer> racers;  // in the order in which they joined
    FIELDS(id, host, bet, created, startAt, finishedAt, seed, track, max, status, hostNick, title, racers)
};

struct NRaceRes : NRes {
    std::vector<NRaceRoom> rooms;
    std::shared_ptr<NRaceRoom> room;  // the one that was asked about
    int64_t now = 0;
    FIELDS_OF(NRes, rooms, room, now)
};

struct NRaceReq {
    static constexpr int32_t LongestTitle = 40;
    int32_t track = 0, max = 8;
    int64_t bet = 0;
    std::string title;
    std::shared_ptr<NRacer> car;
    FIELDS(track, max, bet, title, car)
};
