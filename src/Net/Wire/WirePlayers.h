// What is exchanged with the game server about players, accounts, SIM cards and the server itself. Field
// names and order are the wire format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"

// One entry of a player's book of state service
struct NGsBook {
    int64_t t = 0;  // time
    int32_t f = 0;  // service number
    int32_t e = 0;  // event kind
    std::string x;
    FIELDS(t, f, e, x)
};

// The public card of one player, as the server sends it in login replies (the own card is stored in Me),
// tops, searches, the contact lists, marketplace pages and profiles
struct NPlayer {
    std::string fr;   // key of the profile frame drawn around the avatar
    std::string gsT;  // state-service career title; not read by the client
    std::string gsN;  // name of the state-service post the player holds now (shown as "Служит сейчас")
    std::string gsK;  // key of that post (selects its icon, colour and metal)
    std::vector<NGsBook> gsB;
    int32_t mc = 0;             // patron level from charity, shown as "Меценат · " and the level when above 0
    int32_t bp = 0;             // level of the seasonal pass, 0 when not started
    int64_t id = 0;             // player id
    int64_t netWorth = 0;       // net worth in roubles
    int64_t carsCount = 0;      // number of cars owned
    int64_t deals = 0;          // number of marketplace deals
    int64_t lastSeen = 0;       // time the player was last online
    int64_t vipUntil = 0;       // end of the VIP status
    int64_t bankruptUntil = 0;  // end of a bankruptcy
    int32_t role = 0;           // 0 player, 1 VIP, 2 staff
    std::string nick;           // display name
    std::string name;           // full name
    std::string bizName;        // name of the player's company
    std::string clubId;         // id of the player's club, empty when none
    std::string clubTag;        // tag of that club
    std::string docs;           // the player's documents as JSON text of NDocs
    std::string garage;         // the player's garage as JSON text of NGarage
    int32_t region = 0;         // home region index
    int32_t avatar = 0;         // index of the drawn avatar
    int32_t level = 0;          // player level
    int32_t bizForm = 0;        // legal form of the player's business
    int32_t ratingCount = 0;    // number of seller reviews
    float sellerRating = 0;     // average seller rating
    bool online = false;        // online now
    int32_t photo = 0;          // version of the uploaded profile photo, 0 when none
    std::string nc;             // nick colour as a hex colour, empty for the default
    std::string px;             // nick prefix shown as a pill
    std::string pc;             // hex colour of the prefix pill
    int32_t sr = 0;             // staff rank 1 to 7 (moderator up to the administration), 0 for none
    int32_t sl = 0;             // explicit staff position for ordering, 0 for the rank's default
    bool zg = false;            // with rank 6: the deputy of the chief administrator
    FIELDS(fr, gsT, gsN, gsK, gsB, mc, bp, id, netWorth, carsCount, deals, lastSeen, vipUntil, bankruptUntil,
           role, nick, name, bizName, clubId, clubTag, docs, garage, region, avatar, level, bizForm,
           ratingCount, sellerRating, online, photo, nc, px, pc, sr, sl, zg)
};

// One in-game SIM card
struct NSim {
    int64_t id = 0;
    int64_t owner = 0;     // player id
    int64_t created = 0;   // time issued
    std::string number;    // the phone number
    std::string op;        // the operator's name
    bool primary = false;  // the player's main number
    FIELDS(id, owner, created, number, op, primary)
};

// The reply of the login routes and of "/api/me"
struct NMeRes : NRes {
    static constexpr auto Moved = "moved", Deleted = "deleted";
    static constexpr auto Banned = "Аккаунт заблокирован: ";  // and why
    static constexpr auto PhoneBanned = "Доступ с этого телефона заблокирован администрацией игры";
    int32_t sec = 0;                  // 1 when the server accepted the pending request-signing key
    int32_t lvOk = 0;                 // the player level the server confirms, 0 when not sent
    bool banned = false;              // the account is banned
    int64_t banUntil = 0;             // end of the ban
    int64_t now = 0;                  // server time of the reply
    std::string banReason;            // reason of the ban
    std::string token;                // the session token
    std::shared_ptr<NPlayer> player;  // the own player card
    std::vector<NSim> sims;           // the player's SIM cards
    int32_t inbox = 0;                // not read by the client
    bool frozen = false;              // the account is frozen by the administration
    std::string frozenWhy;            // reason of the freeze
    std::string summonWhy;            // reason for a call into the administration room
    std::string summonNick;           // nick of the staff member who called
    int64_t summonedBy = 0;           // id of that staff member, 0 when the player is not held
    bool fresh = false;               // the account has no game yet: it begins on this phone,
    std::string freshFirst, freshLast, freshMiddle;  // under this name
    int32_t freshRegion = 0;                         // in this region
    std::string world;  // which data the server has: another text when it has begun anew under the same key
    bool receipts = false;  // the server gives them, see Sec.h
    bool outdated = false;  // he has played on by another id since, see NGuestReq::idsBefore
    FIELDS_OF(NRes, sec, lvOk, banned, banUntil, now, banReason, token, player, sims, inbox, frozen,
              frozenWhy, summonWhy, summonNick, summonedBy, fresh, freshFirst, freshLast, freshMiddle,
              freshRegion, world, receipts, outdated)
};

struct NSimRes : NRes {
    std::shared_ptr<NSim> sim;  // the SIM acted on
    std::vector<NSim> sims;     // all the player's SIMs
    FIELDS_OF(NRes, sim, sims)
};

struct NSimReq {
    static constexpr int64_t Price = 500;  // of a number beside the first
    static constexpr size_t Most = 2;
    std::string op;  // the operator chosen when issuing
    int64_t id = 0;  // the SIM acted on
    FIELDS(op, id)
};

// The player behind a phone number
struct NPhoneRes : NRes {
    std::string name;
    std::string phone;
    int32_t avatar = 0;
    int64_t id = 0;
    FIELDS_OF(NRes, name, phone, avatar, id)
};

// The guest login request
struct NGuestReq {
    std::string hw;        // hashed device identifier
    std::string drm;       // hashed media-DRM identifier
    std::string deviceId;  // the installation id
    std::string nick;
    std::string firstName, lastName, middleName;
    int32_t region = 0;
    int32_t avatar = 0;
    int32_t terms = 0;                   // the version of the terms the player accepted
    std::string ek;                      // the session signing key encrypted for the server
    std::vector<std::string> idsBefore;  // by which the server may have known the phone: Sec::SealId
    FIELDS(hw, drm, deviceId, nick, firstName, lastName, middleName, region, avatar, terms, ek, idsBefore)
};

struct NTermsReq {
    int32_t version = 0;
    FIELDS(version)
};

struct NPhotoReq {
    std::string data;
    FIELDS(data)
};

struct NNickReq {
    static constexpr int32_t LongestName = 24;  // of each
    std::string first, last, middle;
    bool mid = false;
    FIELDS(first, last, middle, mid)
};

// The version record
struct NVersionRes : NRes {
    std::string min;         // the lowest version the server accepts
    std::string latest;      // the newest version
    std::string url;         // the address to open for updating
    std::string notes;       // what is new
    std::string yours;       // the version the server saw in the request
    std::string apkUrl;      // the address of the installation package
    bool required = false;   // this version must be updated before playing
    bool available = false;  // a newer version exists
    bool apk = false;        // an installation package is offered
    int64_t size = 0;        // size of the package in bytes
    int32_t code = 0;        // build number of the newest version
    std::string publicKey;   // the server's
    std::string world;       // as in NMeRes
    std::string key;         // Sec::Kid of it: an older ./play looks whether its copy belongs to the server
    FIELDS_OF(NRes, min, latest, url, notes, yours, apkUrl, required, available, apk, size, code, publicKey,
              world, key)

    const std::string& Newest() const { return latest.empty() ? min : latest; }
};

// The public status
struct NStatusRes : NRes {
    int32_t online = 0;    // players online
    int32_t players = 0;   // players in all
    int32_t listings = 0;  // marketplace listings
    int64_t time = 0;      // server time
    std::string version;   // the server's version
    FIELDS_OF(NRes, online, players, listings, time, version)
};

struct NTopRes : NRes {
    std::vector<NPlayer> players;  // the ranking, best first
    int32_t myRank = 0;            // the own place
    std::string by;                // the ranking key, for example "networth"
    FIELDS_OF(NRes, players, myRank, by)
};

struct NSearchRes : NRes {
    std::vector<NPlayer> players;
    FIELDS_OF(NRes, players)
};

struct NCarCounts : NRes {
    std::vector<int32_t> counts;
    FIELDS_OF(NRes, counts)
};
