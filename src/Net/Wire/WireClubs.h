// What is exchanged with the game server about clubs. Field names and order are the wire format; times are
// Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

struct NClubRequest {
    int64_t id = 0;  // the applicant
    int64_t time = 0;
    int64_t netWorth = 0;
    std::string nick;
    std::string text;  // the applicant's message
    int32_t avatar = 0;
    int32_t photo = 0;
    int32_t level = 0;
    bool online = false;
    FIELDS(id, time, netWorth, nick, text, avatar, photo, level, online)
};

struct NClubTask {
    std::string kind;
    std::string title;
    int64_t goal = 0;
    int64_t progress = 0;
    int32_t reward = 0;  // experience for the member; the club is shown half of it, at least 1
    bool done = false;
    int64_t pay = 0;      // money for the member
    int64_t clubPay = 0;  // money for the treasury
    FIELDS(kind, title, goal, progress, reward, done, pay, clubPay)
};

struct NClubMember {
    int64_t id = 0;
    int64_t contribution = 0;
    int64_t netWorth = 0;
    int64_t earned = 0;
    int64_t deposited = 0;
    int64_t seen = 0;  // last online
    std::string nick;
    std::string title;  // the member's rank title
    int32_t rank = 0;
    int32_t avatar = 0;
    int32_t level = 0;
    int32_t photo = 0;  // profile photo version
    bool online = false;
    FIELDS(id, contribution, netWorth, earned, deposited, seen, nick, title, rank, avatar, level, photo,
           online)
};

struct NClubBiz {
    int32_t type = 0;
    int32_t level = 0;
    int32_t maxLevel = 0;
    int32_t needLevel = 0;  // club level needed
    std::string name;
    std::string desc;
    std::string perk;  // what the business gives
    int64_t income = 0;
    int64_t upgradeCost = 0;
    int64_t earned = 0;
    int64_t idleUntil = 0;  // the business stands idle until then
    int64_t cost = 0;       // purchase price
    bool owned = false;
    FIELDS(type, level, maxLevel, needLevel, name, desc, perk, income, upgradeCost, earned, idleUntil, cost,
           owned)
};

struct NClubLog {
    int64_t time = 0;
    std::string kind;
    std::string text;
    FIELDS(time, kind, text)
};

struct NClubPerks {
    int32_t xp = 0, sto = 0, taxi = 0, slots = 0, job = 0, war = 0;
    FIELDS(xp, sto, taxi, slots, job, war)
};

// One club
struct NClub {
    static constexpr int64_t PriceToFound = 100'000'000;
    static constexpr int32_t LevelToFound = 30;  // of the player
    static constexpr int32_t ShortestName = 3, LongestName = 28, LongestDesc = 200;
    static constexpr int32_t ShortestTag = 2, LongestTag = 5;
    static constexpr int32_t HighestMinLevel = 100, MaxLevel = 30;

    int32_t joinMode = 0;                // 0 anyone may join, 1 by request, 2 closed
    int32_t minLevel = 0;                // lowest player level that may join
    int32_t requestCount = 0;            // join requests waiting
    bool myRequest = false;              // the player has asked to join this club
    std::vector<NClubRequest> requests;  // the waiting join requests (for members allowed to decide)
    std::string id;                      // club id
    std::string name;                    // name
    std::string tag;                     // short tag shown beside members' nicks
    std::string desc;                    // description
    std::string boostText;               // text of the club's current boost
    std::string color;                   // the club's colour as a hex colour
    int32_t logo = 0;                    // version of the uploaded logo, 0 when none
    int32_t maxLevel = MaxLevel;         // highest club level
    int64_t rating = 0;                  // rating points
    int64_t owner = 0;                   // owner's player id
    int64_t xp = 0;                      // experience in all
    int64_t curXp = 0;                   // experience with which the current level began
    int64_t nextXp = 0;                  // experience with which the next one begins
    int64_t treasury = 0;                // money in the club's treasury
    int64_t boostUntil = 0;              // end of the boost
    int64_t bonusAmount = 0;             // the bonus a member can collect
    int64_t levelUpCost = 0;             // treasury money needed for the next level
    int32_t region = 0;                  // the club's region
    int32_t level = 0;                   // club level
    int32_t members = 0;                 // number of members
    int32_t maxMembers = 0;              // member limit of the level
    int32_t myRank = -1;                 // the player's rank in the club, −1 when not a member
    float boost = 1;                     // income multiplier of the boost
    bool bonusReady = false;             // the bonus can be collected now
    int64_t advertAt = 0;                // from when on its next advert may appear
    std::vector<int64_t> salaries;       // salary per rank
    std::vector<std::string> ranks;      // names of the ranks
    std::vector<NClubTask> tasks;        // the club's tasks
    std::vector<NClubTask> daily;        // today's tasks
    std::vector<NClubTask> mine;         // the player's own tasks
    std::vector<NClubMember> roster;     // the members
    std::vector<NClubBiz> biz;           // the club's businesses
    std::vector<NClubLog> log;           // the activity log, newest first
    NClubPerks perks;                    // the perk levels the club gives its members
    FIELDS(joinMode, minLevel, requestCount, myRequest, requests, id, name, tag, desc, boostText, color, logo,
           maxLevel, rating, owner, xp, curXp, nextXp, treasury, boostUntil, bonusAmount, levelUpCost, region,
           level, members, maxMembers, myRank, boost, bonusReady, salaries, ranks, tasks, daily, mine, roster,
           biz, log, perks, advertAt)
};

struct NClubsRes : NRes {
    std::vector<NClub> clubs;
    std::shared_ptr<NClub> club;          // the player's club or the club asked for
    std::vector<std::string> myRequests;  // ids of the clubs the player asked to join
    int32_t removed = 0;                  // members removed by the inactivity clean-up
    FIELDS_OF(NRes, clubs, club, myRequests, removed)
};

// One record for many club actions, and for the logo uploads of the brand and the stock exchange
struct NClubReq {
    static constexpr int32_t LongestText = 140;  // of who asks to join
    std::string name, tag, desc, color, data, text;
    int64_t player = 0;  // the member acted on
    int32_t rank = 0;    // the new rank
    int32_t joinMode = 0;
    int32_t minLevel = 0;
    bool accept = false;  // a join request is accepted, not declined
    FIELDS(name, tag, desc, color, data, text, player, rank, joinMode, minLevel, accept)
};

struct NMoneyReq {
    static constexpr int64_t Least = 1000, MostPaidIn = 1'000'000'000;
    static constexpr int32_t LongestComment = 60;
    int64_t amount = 0;
    int64_t player = 0;  // the member paid
    std::string comment;
    FIELDS(amount, player, comment)
};

// Salaries (array of 5 long, all 0): the salary of each rank
struct NSalaryReq {
    static constexpr int64_t Most = 33'000;
    std::array<int64_t, 5> salaries{};  // of each rank
    FIELDS(salaries)
};

struct NBizReq {
    int32_t type = 0;    // the club business
    std::string action;  // "buy" or "upgrade"
    int64_t cost = 0;    // that the player has read; older phones don't say
    FIELDS(type, action, cost)
};

struct NClubLevelReq {
    int64_t cost = 0;  // as above
    FIELDS(cost)
};

struct NClubInactiveReq {
    int32_t days = 0;
    FIELDS(days)
};
