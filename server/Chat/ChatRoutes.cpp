// The chat: reading, writing, changing and clearing.
#include <algorithm>

#include "Engine/Strings.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

constexpr int32_t LongestReaction = 16;
constexpr size_t MostReactions = 20, MostAtOnce = 1000;

std::string ProperText(const std::string& typed) {
    std::string text = OneLine(typed);
    if (text.empty()) throw Refuse("Пустое сообщение");
    if (Engine::Strings::Length(text) > NChatReq::LongestText) throw Refuse("Сообщение слишком длинное");
    return text;
}

void Read(Call& call, NChatRes& reply) {
    std::string channel = call.Query("channel");
    Chat::NeedRead(call, channel);
    auto page = Chat::Newest(call, channel, call.QueryNumber("after"), call.QueryNumber("before"));
    reply.messages = std::move(page.messages);
    reply.more = page.more;
}

// A message whose answer was lost comes again with its lid, and is not written twice.
void Send(Call& call, const NChatReq& request, NChatRes& reply) {
    if (request.lid.size() > 32) throw Refuse("Сообщение не разобрано");
    auto sent = call.db.Find("SELECT id, channel FROM messages WHERE sender = ? AND lid = ? AND lid != ''",
                             call.me, request.lid);
    if (sent) {
        reply.messages = Chat::Newest(call, sent.Text(1), sent.Number(0) - 1, sent.Number(0) + 1).messages;
        return;
    }
    if (call.db.Find("SELECT 1 FROM deleted_messages WHERE sender = ? AND lid = ?", call.me, request.lid))
        return;  // it was written, and is gone again
    Chat::NeedWrite(call, request.channel);
    call.Limit("chat", 8, 8);
    NMsg message;
    message.from = call.me;
    message.channel = request.channel;
    message.text = ProperText(request.text);
    message.lid = request.lid;
    Chat::Quote(call, message, request.replyTo);
    reply.messages.push_back(Chat::Say(call, std::move(message)));
}

NMsg Own(Call& call, int64_t id) {
    NMsg message = Chat::Find(call, id);
    if (message.from != call.me) throw Refuse("Это не ваше сообщение");
    Chat::NeedWrite(call, message.channel);
    return message;
}

void Edit(Call& call, const NMsgEditReq& request, NRes&) {
    NMsg message = Own(call, request.id);
    // Else a gift of a thousand would tell of a million.
    if (message.gf || message.pi || message.vo || message.cl) throw Refuse("Это сообщение нельзя изменить");
    if (call.now - message.time >= EditableFor) throw Refuse("Сообщение уже нельзя изменить");
    call.Limit("chat", 8, 8);  // everybody hears of it, as of a new one
    message.text = ProperText(request.text);
    message.edited = call.now;
    Chat::Replace(call, message);
}

void DeleteOne(Call& call, int64_t id) {
    NMsg message = Chat::Find(call, id);
    Chat::NeedRead(call, message.channel);
    if (message.from != call.me) {
        if (!IsStaff(call, call.me)) throw Refuse("Это не ваше сообщение");
        const auto staff = Staff::Need(call, 1);
        staff.NeedAbove(call, message.from);
        staff.Log(call, {"delmessage", message.from,
                         "Удалено сообщение (" + message.channel + "): " + message.text});
    }
    Chat::Remove(call, message);
}

void Delete(Call& call, const NMsgEditReq& request, NRes&) { DeleteOne(call, request.id); }

// All or none; those that are gone already are passed over.
void DeleteMany(Call& call, const NMsgManyReq& request, NCountRes& reply) {
    if (request.ids.size() > MostAtOnce) throw Refuse("Слишком много сообщений за раз");
    for (int64_t id : request.ids) {
        if (!call.db.Find("SELECT 1 FROM messages WHERE id = ? AND channel NOT LIKE 'kept:%'", id)) continue;
        DeleteOne(call, id);
        reply.count++;
    }
}

// One emoji. Everybody's phone draws it, so it must not be a text.
bool IsReaction(const std::string& text) {
    return Engine::Strings::Length(text) <= LongestReaction && Engine::Strings::IsEmoji(text) &&
           Engine::Strings::Graphemes(text).size() == 1;
}

// A player has one reaction to a message. The same one again takes it back.
void React(Call& call, const NMsgEditReq& request, NRes&) {
    if (!IsReaction(request.text)) throw Refuse("Такой реакции нет");
    NMsg message = Chat::Find(call, request.id);
    Chat::NeedRead(call, message.channel);
    call.Limit("react", 20, 20);
    auto& all = message.reactions;
    std::string before;
    for (auto& reaction : all)
        if (std::erase(reaction.who, call.me)) before = reaction.e;
    if (before != request.text) {
        for (int64_t player : {message.from, Chat::Partner(call, message.channel)})
            Chat::NeedNotBlocked(call, player);
        auto given = std::ranges::find(all, request.text, &NReact::e);
        if (given == all.end()) given = all.insert(all.end(), NReact{.e = request.text, .who = {}});
        given->who.push_back(call.me);
    }
    std::erase_if(all, [](auto& reaction) { return reaction.who.empty(); });
    if (all.size() > MostReactions) throw Refuse("Реакций уже достаточно");
    Chat::Replace(call, message);
}

void Clear(Call& call, const NClearReq& request, NRes&) {
    Chat::NeedRead(call, request.channel);
    Chat::Join(call, request.channel, call.me);
    call.db.Run(
        "UPDATE members SET cleared = (SELECT coalesce(max(id), 0) FROM messages) "
        "WHERE channel = ? AND player = ?",
        request.channel, call.me);
}

}  // namespace

void AddChatRoutes(Routes& routes) {
    routes.Get<NChatRes>("/api/chat", Read);
    // The phone lets go of a message as soon as it hears that it is stored.
    routes.Post<NChatReq, NChatRes>("/api/chat", Send, Routes::Access::Session, Transaction::Safe);
    routes.Post<NMsgEditReq, NRes>("/api/chat/edit", Edit);
    routes.Post<NMsgEditReq, NRes>("/api/chat/delete", Delete);
    routes.Post<NMsgManyReq, NCountRes>("/api/chat/delmany", DeleteMany);
    routes.Post<NMsgEditReq, NRes>("/api/chat/react", React);
    routes.Post<NClearReq, NRes>("/api/chat/clear", Clear);
}

}  // namespace Server
