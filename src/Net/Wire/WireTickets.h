// What is exchanged with the game server about tickets: what players write to the staff, and the topics of
// their forum, which are the same thing. Field names and order are the wire format; times are Unix seconds.
#pragma once
#include <array>

#include "Net/Link/Net.h"

// Numbers that phone and server mean alike
namespace Tickets {
enum Category : int32_t { Bug, Question, Idea, Complaint, Payment, Account, Categories };
enum Status : int32_t { Waiting, InWork, Solved, Rejected, Statuses };
constexpr bool ForAll(int32_t category) { return category >= Bug && category <= Idea; }  // a forum topic
constexpr std::array<const char*, Statuses> StatusNames = {"Ожидание", "На рассмотрении", "Решено",
                                                           "Отклонено"};
constexpr auto InTheGame = "Реализовано в игре";  // the decision on an idea that was carried out
constexpr auto StatusWord = "Статус:";            // begins what the staff writes by changing it
constexpr int32_t LongestTitle = 80, LongestText = 2000, LongestDecision = 500, LongestTarget = 40;
}  // namespace Tickets

struct NTicketMsg {
    int64_t id = 0;
    int64_t author = 0;  // 0: nobody whose card could be opened
    int64_t time = 0;
    std::string nick;
    std::string text;
    int32_t avatar = 0;
    int32_t photo = 0;
    bool staff = false;  // written by the support
    bool note = false;   // for the staff only
    FIELDS(id, author, time, nick, text, avatar, photo, staff, note)
};

struct NTicket {
    int64_t id = 0;  // shown as "#17"
    int64_t author = 0;
    int64_t created = 0;
    int64_t updated = 0;
    int64_t assignee = 0;  // of the staff, who has taken it; below 1 nobody
    int64_t target = 0;    // whom a complaint is about
    int32_t category = 0;
    int32_t status = 0;
    int32_t replies = 0;
    int32_t assigneeRank = 0;
    std::string authorNick;
    std::string title;
    std::string assigneeNick;
    std::string targetNick;
    std::string last;        // not read by the client
    std::string meta;        // what the phone said of itself; for the staff only
    std::string resolution;  // the support's decision
    bool isPublic = false;
    bool staffReplied = false;
    bool implemented = false;          // an idea that is in the game now
    std::vector<NTicketMsg> messages;  // only in the reply for one ticket
    FIELDS(id, author, created, updated, assignee, target, category, status, replies, assigneeRank,
           authorNick, title, assigneeNick, targetNick, last, meta, resolution, isPublic, staffReplied,
           implemented, messages)

    bool Implemented() const { return implemented || resolution == Tickets::InTheGame; }
    // Whether players may go on writing
    bool Open() const { return status < Tickets::Solved || Implemented(); }
};

struct NTicketsRes : NRes {
    std::vector<NTicket> topics;
    std::shared_ptr<NTicket> topic;
    std::array<int32_t, Tickets::Statuses> counts{};  // tickets by status, of all categories
    int32_t staff = 0;  // the viewer's level: 0 a player, 1 of the staff, 2 the owner
    FIELDS_OF(NRes, topics, topic, counts, staff)
};

struct NTopicReq {
    int32_t category = 0;
    std::string title;
    std::string text;
    std::string meta;
    std::string target;  // of a complaint, as typed: nick, id or phone number
    FIELDS(category, title, text, meta, target)
};

struct NReplyReq {
    std::string text;
    bool note = false;
    FIELDS(text, note)
};

struct NStaffTopicReq {
    int32_t status = -1;  // -1 leaves it
    bool assignMe = false;
    std::string resolution;
    FIELDS(status, assignMe, resolution)
};
