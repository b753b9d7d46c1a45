// Photos in chats: small JPEGs, seen by whoever may read their message, and gone after a while.
#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

constexpr int64_t KeptFor = 3 * SecondsOfDay;
constexpr int64_t KeptMessages = 100;  // in channels that are open to all
constexpr int64_t AtATime = 200;       // everybody waits meanwhile

// Whatever the sender says of it, it is what its bytes say.
Engine::Pictures::Size SizeOf(const std::string& bytes) {
    const auto size = Engine::Pictures::SizeOf(bytes);
    const bool jpeg = bytes.starts_with("\xFF\xD8\xFF");
    if (!jpeg || !size || size->width > NMsg::LongestSide || size->height > NMsg::LongestSide ||
        !Engine::Pictures::LooksWhole(bytes))
        throw Refuse("Фото не подходит");
    return *size;
}

void NeedPhotos(Call& call, const std::string& channel) {
    if (channel == "jail") throw Refuse("В этот чат фото не отправить");
    Chat::NeedWrite(call, channel);
}

void Send(Call& call, const std::string& bytes, NChatRes& reply) {
    NMsg message;
    message.from = call.me;
    message.channel = call.Query("channel");
    NeedPhotos(call, message.channel);
    call.Limit("chat", 8, 8);
    const auto size = SizeOf(bytes);
    message.pw = size.width;
    message.ph = size.height;
    const auto caption = OneLine(call.Query("text"));
    if (Engine::Strings::Length(caption) > NChatReq::LongestText) throw Refuse("Подпись слишком длинная");
    message.text = caption.empty() ? "📷 Фото" : "📷 " + caption;
    Chat::Quote(call, message, call.QueryNumber("reply"));
    Chat::LimitUploads(call, bytes);
    call.db.Run("INSERT INTO chat_photos(data) VALUES(?)", bytes);
    message.pi = call.db.LastId();
    reply.messages.push_back(Chat::Say(call, message));
    call.db.Run("UPDATE chat_photos SET message = ? WHERE id = ?", reply.messages[0].id, message.pi);
}

std::string Look(Call& call) {
    auto row = call.db.Find(
        "SELECT channel, data FROM chat_photos JOIN messages ON messages.id = message WHERE chat_photos.id = ?",
        Engine::Strings::ToInt(call.arg).value_or(0));
    if (!row) throw NotFound("Фото удалено");
    if (!Staff::HasReviewed(call, row.Text(0)) && !Chat::MayRead(call, row.Text(0)))
        throw Forbidden("Это фото вам недоступно");
    return row.Text(1);
}

void Expire(Call& call, int64_t photo, int64_t message) {
    call.db.Run("DELETE FROM chat_photos WHERE id = ?", photo);
    NMsg changed = Chat::Find(call, message);
    changed.pg = true;
    Chat::Replace(call, changed);
}

bool IsOver(Call& call, const std::string& channel, int64_t message, int64_t time) {
    if (channel != "global" && !channel.starts_with("region:")) return time < call.now - KeptFor;
    return static_cast<bool>(call.db.Find("SELECT 1 FROM messages WHERE channel = ? AND id > ? LIMIT 1 OFFSET ?", channel,
                                          message, KeptMessages - 1));
}

void ExpireAll(Call& call) {
    struct Photo {
        int64_t id, message, time;
        std::string channel;
    };
    std::vector<Photo> over;
    for (auto row = call.db.Find("SELECT chat_photos.id, message, time, channel FROM chat_photos "
                                 "JOIN messages ON messages.id = message ORDER BY message LIMIT ?",
                                 10 * AtATime);
         row; row.Next())
        over.push_back({row.Number(0), row.Number(1), row.Number(2), row.Text(3)});
    std::erase_if(over, [&](auto& photo) { return !IsOver(call, photo.channel, photo.message, photo.time); });
    for (size_t i = 0; i < over.size() && i < size_t(AtATime); i++) Expire(call, over[i].id, over[i].message);
}

}  // namespace

void MakePhotoTable(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS chat_photos(
            id INTEGER PRIMARY KEY AUTOINCREMENT, message INTEGER REFERENCES messages ON DELETE CASCADE,
            data BLOB NOT NULL);
        CREATE INDEX IF NOT EXISTS chat_photos_message ON chat_photos(message);
    )");
}

void ExpirePhotos(Call& call) { ExpireAll(call); }

void AddChatPhotoRoutes(Routes& routes) {
    routes.PostBytes<NChatRes>("/api/chat/photo", Send, NMsg::LargestPhoto);
    routes.GetBytes("/api/chat/photo/{}", Look, Routes::Access::Session);
}

}  // namespace Server
