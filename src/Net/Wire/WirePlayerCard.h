// What is exchanged with the game server about one player in the hands of the staff: his card, the measures
// for and against him, his chats and the copies of his game. Field names and order are the wire format; times
// are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireTickets.h"

// A measure. Each sets what it needs; the actions are listed in server/Staff/Measures.cpp.
struct NStaffPlayerReq {
    static constexpr int64_t LeastSum = 1000;
    static constexpr int32_t LongestNick = 2 * NNickReq::LongestName + 1;  // name and surname
    static constexpr int32_t ShortestReason = 3, LongestReason = 200;
    int32_t index = -1;  // of a car in the list that the staff sees; decides nothing
    int64_t player = 0;
    int64_t car = 0;  // a car, a property or a business
    std::string action;
    std::string reason;              // the player reads it; of a summons the topic, of a notice the text
    std::string title;               // a nick, prefix, plate, car or a notice's title
    std::string password;            // the staff's own, to delete a profile
    std::string middle;              // the new middle name
    std::string nickColor, pxColor;  // keys of NickPaints
    int64_t minutes = 0;             // 0 of a ban: for ever
    int64_t amount = 0;
    int32_t model = 0, year = 0, color = 0;
    bool mid = false;  // `middle` is to be applied
    FIELDS(index, player, car, action, reason, title, password, middle, nickColor, pxColor, minutes, amount,
           model, year, color, mid)
};

struct NStaffWork {
    int64_t id = 0;
    std::string name;
    FIELDS(id, name)
};

struct NStaffPlayer {
    std::string middle;
    std::string nickColor;  // "#F472B6", "" when there is none
    std::string prefix, prefixColor;
    int64_t carsValue = 0, propsValue = 0;  // of those that the server knows
    int64_t salK = 0;                       // salary balance, kopecks
    bool charityHide = false;
    int32_t carsKnown = 0, propsKnown = 0;
    int32_t plates = 0, platesProtected = 0;
    int32_t devices = 0;  // phones he has logged in from
    int32_t clubRank = -1;
    int32_t warns = 0;
    std::string clubRole;
    std::string lastTitle;  // the last thing he did
    std::string clubId;
    std::vector<NStaffWork> works;
    int64_t safe = 0;
    bool bot = false;
    int32_t staffRole = 0;  // rank 1 to 7
    bool zga = false;
    std::string login;
    int32_t passState = 0;  // 1 set, 2 came in by a code and is choosing one, else none
    int32_t saveLevel = 0;
    int64_t recUntil = 0, tempUntil = 0;  // a recovery code, a temporary password
    int64_t saveConflictAt = 0;           // his phone sent a copy of a lower level
    int32_t avatar = 0, photo = 0;
    int32_t pendingCmds = 0;  // decisions that wait for his phone
    std::string appVer;
    int64_t id = 0;
    int64_t netWorth = 0;
    int64_t created = 0, lastSeen = 0, muteUntil = 0;
    int64_t deals = 0;
    int64_t vipUntil = 0;
    int64_t playSec = 0, playToday = 0, session = 0;
    int64_t ecoMoney = 0;
    int64_t summonedBy = 0;
    int64_t wallet = -1;  // his money as the server knows it; -1 = it does not yet
    int64_t walletHold = 0;
    int64_t banUntil = 0;
    std::string nick, name;
    std::string banReason;
    std::string phone;
    std::string club;
    std::string garage;  // JSON of NGarage
    std::string frozenWhy, summonWhy;
    int32_t level = 0, region = 0;
    int32_t staff = 0;  // 1 of the staff, 2 the owner
    int32_t tickets = 0, complaints = 0, flags = 0;
    bool banned = false, online = false, frozen = false;
    FIELDS(middle, nickColor, prefix, prefixColor, carsValue, propsValue, salK, charityHide, carsKnown,
           propsKnown, plates, platesProtected, devices, clubRank, warns, clubRole, lastTitle, clubId, works,
           safe, bot, staffRole, zga, login, passState, saveLevel, recUntil, tempUntil, saveConflictAt,
           avatar, photo, pendingCmds, appVer, id, netWorth, created, lastSeen, muteUntil, deals, vipUntil,
           playSec, playToday, session, ecoMoney, summonedBy, wallet, walletHold, banUntil, nick, name,
           banReason, phone, club, garage, frozenWhy, summonWhy, level, region, staff, tickets, complaints,
           flags, banned, online, frozen)
};

constexpr auto CarHistory = "История машин";  // in place of a nick: the line is about the player's cars
constexpr auto GonePlayer = "Удалённый игрок";

struct NStaffLog {
    int64_t time = 0;
    int64_t staff = 0, target = 0;
    std::string nick;  // of the member of the staff, or CarHistory
    std::string text;
    FIELDS(time, staff, target, nick, text)
};

struct NStaffPlayerRes : NRes {
    std::string note;  // "code:…", "temp:…", or words for the staff
    std::shared_ptr<NStaffPlayer> player;
    std::vector<NTicket> tickets;  // his own, and those about him
    std::vector<NStaffLog> log;
    FIELDS_OF(NRes, note, player, tickets, log)
};

// A chat in which he has written
struct NStaffChat {
    std::string channel, name;
    int32_t count = 0;  // of his messages
    int64_t last = 0;
    FIELDS(channel, name, count, last)
};
struct NStaffChatsRes : NRes {
    std::vector<NStaffChat> chats;
    std::vector<NMsg> messages;
    FIELDS_OF(NRes, chats, messages)
};

// A copy of his game
struct NSaveVer {
    int64_t at = 0;  // when; negative: the one before the present one
    int64_t money = 0;
    int32_t level = 0, cars = 0, props = 0, size = 0;
    bool current = false;
    FIELDS(at, money, level, cars, props, size, current)
};
struct NSaveVerRes : NRes {
    std::vector<NSaveVer> list;
    FIELDS_OF(NRes, list)
};
struct NSaveRestoreReq {
    int64_t player = 0;
    int64_t at = 0;  // as received
    std::string reason;
    FIELDS(player, at, reason)
};

struct NOwnerAdminReq {
    int64_t player = 0;
    bool on = false;  // false dismisses
    bool zga = false;
    int32_t role = 2;  // the rank
    int32_t scale = 2;
    FIELDS(player, on, zga, role, scale)
};
