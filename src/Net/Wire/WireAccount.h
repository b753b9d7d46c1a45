// What is exchanged with the game server about the account itself: the copy of the player's record, logins by
// password, gifts. Field names and order are the wire format; times are Unix seconds of server time.
#pragma once
#include "Net/Link/Net.h"

// The copy of the player's record
struct NSaveReq {
    std::string data;     // the record as JSON, gzip, Base64
    int64_t at = 0;       // time of this upload
    int32_t version = 0;  // the record's layout version
    bool reset = false;   // the player has chosen to begin anew: it may replace one that is ahead
    int64_t from = 0;     // the server's time of the copy that the record grew from
    FIELDS(data, at, version, reset, from)
};
struct NSaveRes : NRes {
    static constexpr auto Regress = "regress:";  // LEVEL:TIME of the copy that would be lost
    static constexpr auto Restored = "restored";
    std::string data;      // as above; "" when there is no copy
    int64_t at = 0;        // read by OldGames alone
    int64_t serverAt = 0;  // when the server stored it
    int32_t size = 0;      // not read by the client
    bool aside = false;    // what was sent is older than the copy, which has stayed
    FIELDS_OF(NRes, data, at, serverAt, size, aside)
};

// What the server knows of the account's safety
struct NAccountRes : NRes {
    bool hasPassword = false;
    int64_t saveAt = 0;     // time of the copy that the server holds
    int32_t saveSize = 0;   // not read by the client
    int32_t saveLevel = 0;  // the player's level in it
    std::string login;      // "" when none is set
    FIELDS_OF(NRes, hasPassword, saveAt, saveSize, saveLevel, login)
};

// Logins by password; the reply is NMeRes (WirePlayers.h)
struct NLoginReq {
    std::string login;                  // login name, id, nick or phone number
    std::string password;               // or a recovery code
    std::string deviceId, hw, drm, ek;  // as in NGuestReq
    FIELDS(login, password, deviceId, hw, drm, ek)
};
// What comes in place of a request that holds a password where others can read the line
struct NLocked {
    static constexpr std::string_view Begin = R"({"locked":)";  // as no other request does

    std::string locked;  // its text; Base64
    int64_t at = 0;      // it opens for some minutes only
    std::string key;     // that opens it, encrypted with the server's public key; older phones add their id
    FIELDS(locked, at, key)
};
// An account that was played on this device
struct NHintAcc {
    int64_t id = 0;
    int64_t lastSeen = 0;
    std::string nick;
    std::string login;
    int32_t level = 0;
    int32_t avatar = 0;
    int32_t photo = 0;
    FIELDS(id, lastSeen, nick, login, level, avatar, photo)
};
struct NHintRes : NRes {
    std::vector<NHintAcc> accounts;
    FIELDS_OF(NRes, accounts)
};

// Both are answered with an NAccountRes.
struct NPassReq {
    std::string password;  // the new one
    std::string old;       // "" when there is none
    FIELDS(password, old)
};
struct NCredReq {
    std::string login;
    std::string password;  // "" keeps the present one
    std::string old;
    FIELDS(login, password, old)
};

// The cars given away with an update
struct NGiftRes : NRes {
    bool silver = false;
    bool gold = false;
    FIELDS_OF(NRes, silver, gold)
};
