// The war of clubs for the cities: battles, declarations, and the tasks in cities that a club holds. Field
// names and order are the wire format; times are Unix seconds of server time, money is whole roubles. A city
// is the index of its region (Data::Regions), a colour a hex text.
#pragma once
#include "Net/Link/Net.h"

struct NWarTop {  // one of a side's best fighters
    int64_t id = 0, pts = 0;
    std::string nick;
    int32_t avatar = 0, photo = 0;
    FIELDS(id, pts, nick, avatar, photo)
};
struct NWarSide {
    std::string club, name, tag, color;
    int32_t logo = 0;  // version of the club's picture, 0 = none
    int64_t score = 0;
    bool defender = false;     // holds the city that is fought for
    std::vector<NWarTop> top;  // the best first
    FIELDS(club, name, tag, color, logo, score, defender, top)
};

struct NWarFeed {  // one line of the battle's log
    enum Kind : int32_t { Tap = 0, Boost = 1, CarBurnt = 2, Host = 9 };
    int64_t t = 0, player = 0, pts = 0;
    std::string nick, text;
    int32_t side = 0, kind = Tap;  // side: 1 a, 2 b, else neither
    FIELDS(t, player, pts, nick, text, side, kind)
    bool operator==(const NWarFeed& o) const { return t == o.t && player == o.player && text == o.text; }
};

struct NWarCity {  // that a club holds
    int32_t city = 0;
    std::string club, name, tag, color;
    int32_t logo = 0;
    int64_t since = 0;
    int32_t held = 0;   // attacks beaten off
    int32_t bonus = 0;  // percent of income
    FIELDS(city, club, name, tag, color, logo, since, held, bonus)
};
struct NWarResult {  // a past battle
    int64_t id = 0, time = 0, scoreA = 0, scoreB = 0;
    int32_t city = 0;
    std::string a, b, aName, bName;  // club ids, and their names
    std::string winner, winnerName;  // the club's id; empty: a draw
    std::string aTag, bTag, aColor, bColor;
    int32_t aLogo = 0, bLogo = 0;
    bool aDef = false, bDef = false;
    FIELDS(id, time, scoreA, scoreB, city, a, b, aName, bName, winner, winnerName, aTag, bTag, aColor, bColor,
           aLogo, bLogo, aDef, bDef)
};
struct NWarBoost {
    int32_t kind = 0;
    std::string name, desc, icon;  // icon: "gun", "users", "hand", "car" or "bolt"
    int64_t price = 0, pts = 0;
    FIELDS(kind, name, desc, icon, price, pts)
};
struct NWarQueue {  // a declared war that waits for its battle
    int32_t city = 0;
    std::string club, tag, name, color, byNick;  // who has declared it
    std::string defTag, defName;                 // who holds the city; empty: nobody
    int32_t logo = 0;
    int64_t at = 0;
    FIELDS(city, club, tag, name, color, byNick, defTag, defName, logo, at)
};

struct NWarView : NRes {
    static constexpr int32_t LongestFeed = 60;
    enum Phase : int32_t { Quiet, Announced, Running, Over };
    int64_t id = 0;  // of the battle that is announced, runs or was the last
    int64_t start = 0, end = 0, now = 0;
    int64_t next = 0;     // the next battle's beginning, as far as the clock tells
    std::string nextWhy;  // why there would be none, for the player
    int64_t myPts = 0, myTaps = 0, lastTapMs = 0;
    int32_t city = 0;
    int32_t mySide = 0;  // 1 or 2; 0 = in neither club; below 0 = he came after the declaration
    int32_t phase = Quiet;
    int32_t winner = 0;  // 1 or 2; else a draw
    int32_t bonus = 0;   // percent that the player's club has from its cities
    std::string cityName;
    NWarSide a, b;
    std::vector<NWarFeed> feed;  // the oldest first
    std::vector<NWarCity> cities;
    std::vector<NWarResult> history;  // the newest first
    std::vector<NWarBoost> boosts;
    int64_t moneyBurnt = 0, carsBurnt = 0;
    std::vector<NWarQueue> queue;
    bool canDeclare = false, declared = false;
    std::string declareWhy, declaredBy;
    int64_t declarePrice = 0;
    int32_t maxDeclares = 0, declaresToday = 0;
    // By city
    std::vector<std::string> cityTier;
    std::vector<int32_t> cityBonus;
    std::vector<int64_t> cityClubPrize, cityClubXp, cityEach, cityPop, cityReward;
    std::vector<int32_t> cityTasks;
    FIELDS_OF(NRes, id, start, end, now, next, myPts, myTaps, lastTapMs, city, mySide, phase, winner, bonus,
              cityName, a, b, feed, cities, history, boosts, moneyBurnt, carsBurnt, queue, canDeclare,
              declared, declareWhy, declaredBy, declarePrice, maxDeclares, declaresToday, cityTier, cityBonus,
              cityClubPrize, cityClubXp, cityEach, cityPop, cityReward, cityTasks, nextWhy)
};

// What is pushed: "war" while a battle runs, "warend" when it has ended; the event's refId is the battle's id
struct NWarLive {
    int64_t id = 0, a = 0, b = 0, end = 0;
    std::vector<NWarFeed> feed;  // new lines
    FIELDS(id, a, b, end, feed)
};
struct NWarEnd {
    int64_t id = 0;
    std::string city;
    int32_t winner = 0;
    bool kept = false;  // by its defender
    NWarSide a, b;
    std::string tier;
    int32_t bonus = 0, fighters = 0;
    int64_t clubPrize = 0, clubXp = 0, eachPrize = 0;
    FIELDS(id, city, winner, kept, a, b, tier, bonus, fighters, clubPrize, clubXp, eachPrize)
};

struct NWarTapReq {
    int32_t n = 0;
    int64_t war = 0;  // the battle in which they were made: they may come late
    FIELDS(n, war)
};
struct NWarBoostReq {
    int32_t kind = 0;
    FIELDS(kind)
};
struct NWarDeclareReq {
    static constexpr int64_t Price = 5'000'000;
    static constexpr int32_t MostADay = 5;  // of a club
    int32_t city = 0;
    FIELDS(city)
};
struct NWarCarReq {
    int64_t car = 0;
    std::string plate, reg;  // empty when it is not registered
    std::string cm;          // the design, of a brand's car
    FIELDS(car, plate, reg, cm)
};
struct WarTestReq {
    int32_t minutes = 0;
    FIELDS(minutes)
};
struct NWarRes : NRes {
    static constexpr auto NoBattle = "Сейчас битвы нет";
    int64_t pts = 0;       // that the action has brought
    int64_t a = 0, b = 0;  // the scores after it
    std::string note;      // for the player, when it is done
    FIELDS_OF(NRes, pts, a, b, note)
};

// Tasks in the cities that the player's club holds ----------------------------------------------------------

struct NTerrTask {
    int32_t task = 0, minutes = 0, xp = 0;
    std::string name, desc, icon;
    int64_t reward = 0, readyAt = 0;  // when it may be taken again
    bool running = false;
    FIELDS(task, minutes, xp, name, desc, icon, reward, readyAt, running)
};
struct NTerrCity {
    int32_t city = 0, tier = 0, bonus = 0, ready = 0;
    int64_t pop = 0;
    std::string tierName;
    std::vector<NTerrTask> tasks;
    FIELDS(city, tier, bonus, ready, pop, tierName, tasks)
};
struct NTerrRun {  // none while `end` is 0 or `city` below 0
    int32_t city = -1, task = 0, xp = 0, clubXp = 0;
    int64_t start = 0, end = 0, reward = 0;
    std::string club, name;
    FIELDS(city, task, xp, clubXp, start, end, reward, club, name)
};
struct NTerrRes : NRes {
    int64_t now = 0;
    int64_t earnedDay = 0;  // in the last 24 hours
    bool inClub = false;
    std::string club, tag, name, color, note;
    int32_t logo = 0, bonus = 0;
    int32_t ready = 0, total = 0, doneDay = 0;
    std::vector<NTerrCity> cities;
    NTerrRun run;
    FIELDS_OF(NRes, now, earnedDay, inClub, club, tag, name, color, note, logo, bonus, ready, total, doneDay,
              cities, run)
};
struct NTerrStartReq {
    int32_t city = 0, task = 0;
    FIELDS(city, task)
};
