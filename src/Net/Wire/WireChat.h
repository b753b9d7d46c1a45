// What is exchanged with the game server about chat, dialogs, contacts and live events. Field names and
// order are the wire format; times are Unix seconds of server time, money is whole roubles.
#pragma once
#include "Net/Link/Net.h"
#include "Net/Wire/WirePlayers.h"

struct NReact {
    std::string e;             // the reaction's emoji
    std::vector<int64_t> who;  // ids of the players who gave it
    FIELDS(e, who)
};

// One chat message
struct NMsg {
    static constexpr int64_t AdvertEvery = 600;      // seconds between two of the same thing
    static constexpr size_t LargestPhoto = 380'000;  // bytes of a JPEG
    static constexpr int LongestSide = 1080;         // its pixels
    static constexpr int SentWithin = 60;            // seconds within which more of it must come
    int32_t mc = 0;  // the sender's patron level (charity), shown as "Меценат · " and the level when above 0
    std::string cx;  // context marker: "case" marks the announcement of a loot-case drop in "global"
    std::string gs;  // the sender's state-service title, shown as a pill
    std::string gk;  // the key of that title (selects the pill's colour)
    std::string fr;  // the sender's profile frame key
    int32_t gf = 0;  // above 0: the text carries a gift, drawn as a gift card
    int64_t id = 0;  // message id, unique in its channel, increasing with time
    int64_t from = 0;     // sender's player id; 0 for a system message or card
    int64_t time = 0;     // time sent
    int64_t edited = 0;   // time of the last edit, 0 when never edited
    std::string channel;  // the channel
    std::string nick;     // sender's display name
    // message text (may hold sticker, animated-picture and gift codes interpreted by the messenger)
    std::string text;
    int32_t avatar = 0;  // sender's drawn avatar index
    int32_t level = 0;   // sender's level
    int32_t photo = 0;   // version of the sender's profile photo, 0 when none
    int32_t role = 0;    // sender's role: 0 player, 1 VIP, 2 staff
    int64_t pi = 0;      // id of an attached photo, 0 when none
    int32_t pw = 0;      // width of that photo in pixels
    int32_t ph = 0;      // height of that photo in pixels (the messenger uses 0.75 of the width when it is 0)
    bool pg = false;     // the attached photo was removed ("Фото удалено" is shown instead)
    std::string nc, px, pc;  // the sender's nick colour, nick prefix and prefix colour
    int32_t sr = 0, sl = 0;  // the sender's staff rank and staff position (as in NPlayer)
    bool zg = false;         // the sender is the deputy chief administrator (with rank 6)
    // kind of a system card: "war" (club-war report), "car" (advert of a car listing), "club" (club
    // recruitment), "work" (a business hiring), "stock" (a company on the exchange); empty for no card
    std::string ck;
    std::string ct;  // the card's title (car title, club name)
    // the card's second line (a price text on car cards, the line under the name on celebration cards)
    std::string cs;
    // by the card: a hex colour (club, work, stock), a player's nick (celebration, loot case), a car's plate,
    // or what else a war card shows of both clubs, with "|" between
    std::string cp;
    std::string cid;  // id of the card's subject (a club); key of a car card's player-designed model
    int64_t cr = 0;   // reference id of the card (the listing of a car card, the player of a celebration)
    int32_t cm = -1;  // model index of a car card, logo version on club cards, −1 for none
    int32_t cc = 0;   // colour index of a car card's photo; other cards use it as a sub-kind
    std::string ci;   // facts line of a card
    // card value: the price of a car card; the join mode of a club card (0 open, 1 by request, 2 closed)
    int64_t cv = 0;
    int64_t replyTo = 0;    // id of the message this one answers, 0 for none
    int64_t replyFrom = 0;  // sender of that message
    std::string replyNick;  // its sender's nick
    std::string replyText;  // an excerpt of its text
    int64_t vo = 0;         // id of an attached voice message, 0 when none
    int32_t vd = 0;         // its length in seconds
    int32_t cl = 0;         // call record: 0 none, 1 answered call, 2 not answered, 3 declined, 4 cancelled
    std::string vw;         // the voice message's waveform as a text of 40 letters
    std::string fx;         // key of a celebration effect ("vip" has a card of its own)
    std::vector<NReact> reactions;  // the reactions on the message
    // local id of a message the player sent: the first 16 characters of a newly generated unique id written
    // as 32 hexadecimal digits; the server echoes it so that the outbox can match its copy
    std::string lid;
    FIELDS(mc, cx, gs, gk, fr, gf, id, from, time, edited, channel, nick, text, avatar, level, photo, role,
           pi, pw, ph, pg, nc, px, pc, sr, sl, zg, ck, ct, cs, cp, cid, cr, cm, cc, ci, cv, replyTo,
           replyFrom, replyNick, replyText, vo, vd, cl, vw, fx, reactions, lid)
};

struct NChatRes : NRes {
    std::vector<NMsg> messages;  // oldest first
    bool more = false;           // older messages exist; asked only for new ones: more of those do
    FIELDS_OF(NRes, messages, more)
};

// One row of the player's conversation list
struct NDialog {
    std::string channel;  // the conversation's channel
    std::string nick;     // the other player's name, or the group's name
    std::string last;     // the last message's text
    int64_t with = 0;     // the other player's id
    int64_t time = 0;     // time of the last message
    int32_t avatar = 0;   // the other player's avatar index
    int32_t photo = 0;    // the other player's profile photo version
    int32_t role = 0;     // the other player's role
    bool online = false;  // the other player is online
    bool grp = false;     // the conversation is a group
    int32_t gav = 0;      // the group's avatar index
    int32_t members = 0;  // number of group members
    int64_t call = 0;     // id of the group call in progress, 0 when none
    int64_t seen = 0;     // time up to which the conversation was read
    FIELDS(channel, nick, last, with, time, avatar, photo, role, online, grp, gav, members, call, seen)
};

struct NDialogsRes : NRes {
    std::vector<NDialog> dialogs;
    FIELDS_OF(NRes, dialogs)
};

// A message to send
struct NChatReq {
    static constexpr int32_t LongestText = 300;  // of a photo's caption too
    std::string channel;
    std::string text;
    int64_t replyTo = 0;
    std::string lid;  // as in NMsg
    FIELDS(channel, text, replyTo, lid)
};

constexpr int64_t EditableFor = 48 * 3600;  // seconds after it was sent, a message may be changed
struct NMsgEditReq {
    int64_t id = 0;    // the message
    std::string text;  // the new text for an edit, the emoji for a reaction, left empty for a deletion
    FIELDS(id, text)
};

struct NMsgManyReq {
    std::vector<int64_t> ids;
    FIELDS(ids)
};
struct NCountRes : NRes {
    int32_t count = 0;  // how many it were
    FIELDS_OF(NRes, count)
};

struct NClearReq {
    std::string channel;
    FIELDS(channel)
};

struct NReportReq {
    std::string channel;
    std::string reason;
    int64_t player = 0;  // the player reported
    int64_t msg = 0;     // the message reported, 0 for none
    FIELDS(channel, reason, player, msg)
};

struct NSocialReq {
    std::string action;  // "add", "remove", "block", "unblock" or "privacy"
    int64_t player = 0;
    bool on = false;  // for "privacy", only contacts may write
    FIELDS(action, player, on)
};

struct NSocialRes : NRes {
    std::vector<NPlayer> contacts;
    std::vector<NPlayer> blocked;
    bool contactsOnly = false;  // the privacy switch is on
    FIELDS_OF(NRes, contacts, blocked, contactsOnly)
};

// One live event pushed over the socket
struct NEvt {
    std::string type;   // the event type
    std::string title;  // a title (a note's title, a staff nick, a broadcast's title)
    std::string text;   // a text, or a JSON payload for war events
    // the name of the AppId value the event concerns, or a marker ("Containers", "personal")
    std::string app;
    std::string channel;        // a channel or a sub-kind ("fest" for broadcasts)
    std::shared_ptr<NMsg> msg;  // the message of chat events
    int64_t refId = 0;          // id of what the event concerns (a war, a race, a broadcast)
    int64_t time = 0;           // of a note that has waited for the player; 0 = now
    FIELDS(type, title, text, app, channel, msg, refId, time)
};
