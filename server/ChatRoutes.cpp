// The chat: reading, writing, changing and clearing.
#include <algorithm>

#include "Engine/Strings.h"
#include "Net/ChatCache.h"
#include "server/Chat.h"
#include "server/Players.h"

namespace Server {
namespace {

constexpr int32_t LongestText = 1000, Excerpt = 100, LongestReaction = 16;
constexpr size_t MostReactions = 20;

// Trimmed before it is measured: spaces alone count as empty, and those at the ends don't count
// towards the length.
std::string ProperText(const std::string& typed) {
    std::string text = Engine::Strings::Trim(typed);
    if (text.empty()) throw Refuse("Пустое сообщение");
    if (Engine::Strings::Length(text) > LongestText) throw Refuse("Сообщение слишком длинное");
    return text;
}

void Read(Call& call, NChatRes& reply) {
    std::string channel = call.Query("channel");
    Chat::NeedRead(call, channel);
    auto page = Chat::Newest(call, channel, call.QueryNumber("after"), call.QueryNumber("before"));
    reply.messages = std::move(page.messages);
    reply.more = page.more;
}

void Quote(Call& call, NMsg& message, int64_t id) {
    // The channel is compared too: otherwise the id of a message from a chat the sender can't read
    // would bring its text into this one.
    auto quoted = call.db.Find("SELECT 1 FROM messages WHERE id = ? AND channel = ?", id, message.channel);
    if (!quoted) return;  // deleted meanwhile: the answer stands alone
    NMsg original = Chat::Find(call, id);
    message.replyTo = id;
    message.replyFrom = original.from;
    if (original.from) message.replyNick = Card(call, original.from).nick;
    // Nick and excerpt are copied into the answer, so it still shows them when the original is
    // changed or deleted later.
    message.replyText = Engine::Strings::Cut(original.text, Excerpt);
}

// A message whose answer was lost comes again with its lid, and is not written twice.
void Send(Call& call, const NChatReq& request, NChatRes& reply) {
    if (request.lid.size() > 32) throw Refuse("Сообщение не разобрано");
    // Looked up before the right to write and the limit, so that a repeat is neither refused nor
    // counted. Messages without a lid all have '' and must not pass for repeats of each other.
    auto sent = call.db.Find("SELECT id, channel FROM messages WHERE sender = ? AND lid = ? AND lid != ''",
                             call.me, request.lid);
    if (sent) {
        // Both bounds are exclusive: for message 57 they are 56 and 58, which leaves just that
        // one.
        reply.messages = Chat::Newest(call, sent.Text(1), sent.Number(0) - 1, sent.Number(0) + 1).messages;
        return;
    }
    Chat::NeedWrite(call, request.channel);
    call.Limit("chat", 8, 8);
    NMsg message;
    message.from = call.me;
    message.channel = request.channel;
    message.text = ProperText(request.text);
    message.lid = request.lid;
    if (request.replyTo > 0) Quote(call, message, request.replyTo);
    reply.messages.push_back(Chat::Say(call, std::move(message)));
}

// Being the author is not enough: who may no longer write in the channel can't change old messages
// there either.
NMsg Own(Call& call, int64_t id) {
    NMsg message = Chat::Find(call, id);
    if (message.from != call.me) throw Refuse("Это не ваше сообщение");
    Chat::NeedWrite(call, message.channel);
    return message;
}

void Edit(Call& call, const NMsgEditReq& request, NRes&) {
    NMsg message = Own(call, request.id);
    message.text = ProperText(request.text);
    message.edited = call.now;
    Chat::Replace(call, message);
}

void Delete(Call& call, const NMsgEditReq& request, NRes&) {
    // Unlike Own, this asks only for the right to read, so authors who may no longer write can
    // still delete. Staff too must be able to read the channel.
    NMsg message = Chat::Find(call, request.id);
    Chat::NeedRead(call, message.channel);
    if (message.from != call.me && !IsStaff(call, call.me)) throw Refuse("Это не ваше сообщение");
    Chat::Remove(call, message);
}

// The same reaction again takes it back.
void React(Call& call, const NMsgEditReq& request, NRes&) {
    if (request.text.empty() || Engine::Strings::Length(request.text) > LongestReaction)
        throw Refuse("Такой реакции нет");
    NMsg message = Chat::Find(call, request.id);
    Chat::NeedRead(call, message.channel);
    call.Limit("react", 20, 20);
    auto& all = message.reactions;
    auto given = std::ranges::find(all, request.text, &NReact::e);
    if (given == all.end()) {
        // The limit counts different reactions, not people: with 20 there, one can still join or
        // take back any of them.
        if (all.size() >= MostReactions) throw Refuse("Реакций уже достаточно");
        given = all.insert(all.end(), NReact{.e = request.text, .who = {}});
    }
    // erase tells how many it removed; 0 means the player had not given this reaction, so he is
    // added. If 7 was the only one in "who" and reacts again, the list is empty and the whole
    // entry goes, which makes room for another.
    if (!std::erase(given->who, call.me)) given->who.push_back(call.me);
    if (given->who.empty()) all.erase(given);
    Chat::Replace(call, message);
}

void Clear(Call& call, const NClearReq& request, NRes&) {
    Chat::NeedRead(call, request.channel);
    if (!Net::PrivateCh(request.channel)) throw Refuse("Общий чат не очищается");
    // No message is deleted: the mark is in the player's own row, so the others' view stays as it
    // is. The highest id of all channels will do, as ids are shared and later messages get higher
    // ones.
    call.db.Run(
        "UPDATE members SET cleared = (SELECT max(id) FROM messages) WHERE channel = ? AND player = ?",
        request.channel, call.me);
}

}  // namespace

// Three routes share NMsgEditReq: "text" is the new text for edit, the reaction for react, and is
// not read by delete.
void AddChatRoutes(Routes& routes) {
    routes.Get<NChatRes>("/api/chat", Read);
    routes.Post<NChatReq, NChatRes>("/api/chat", Send);
    routes.Post<NMsgEditReq, NRes>("/api/chat/edit", Edit);
    routes.Post<NMsgEditReq, NRes>("/api/chat/delete", Delete);
    routes.Post<NMsgEditReq, NRes>("/api/chat/react", React);
    routes.Post<NClearReq, NRes>("/api/chat/clear", Clear);
}

}  // namespace Server
