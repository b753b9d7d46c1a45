// Photos in chats: small JPEGs, seen by whoever may read their message, and gone after a while.
#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

// Counted in messages of any kind, not in photos: a busy channel loses its photos sooner.
constexpr int64_t KeptMessages = 100;  // in channels that are open to all
constexpr size_t AtATime = 200;        // everybody waits meanwhile

// Whatever the sender says of it, it is what its bytes say.
Engine::Pictures::Size SizeOf(const std::string& bytes) {
    const auto size = Engine::Pictures::SizeOf(bytes);
    const bool jpeg = bytes.starts_with("\xFF\xD8\xFF");
    // The size is empty when the bytes can't be read as a picture, so it is tested before its
    // fields are.
    if (!jpeg || !size || size->width > NMsg::LongestSide || size->height > NMsg::LongestSide ||
        !Engine::Pictures::LooksWhole(bytes))
        throw Refuse("Фото не подходит");
    return *size;
}

// Chat::NeedWrite alone would not do: "jail" is turned down before the usual right to write is
// asked for.
void NeedPhotos(Call& call, const std::string& channel) {
    if (channel == "jail") throw Refuse("В этот чат фото не отправить");
    Chat::NeedWrite(call, channel);
}

// The body is the picture itself, so the channel, caption and quoted id come in the query and the
// lid in a header.
void Send(Call& call, const std::string& bytes, NChatRes& reply) {
    NMsg message;
    message.from = call.me;
    message.channel = call.Query("channel");
    message.lid = call.http.Header("x-op");  // by which the phone knows it though the answer is lost
    NeedPhotos(call, message.channel);
    // The same key and numbers as for written messages, so that photos are no way around their
    // limit.
    call.Limit("chat", 8, 8);
    const auto size = SizeOf(bytes);
    message.pw = size.width;
    message.ph = size.height;
    const auto caption = OneLine(call.Query("text"));
    if (Engine::Strings::Length(caption) > NChatReq::LongestText) throw Refuse("Подпись слишком длинная");
    // With or without a caption the text is never empty, so a quote of this message has something
    // to show.
    message.text = caption.empty() ? "📷 Фото" : "📷 " + caption;
    Chat::Quote(call, message, call.QueryNumber("reply"));
    Chat::LimitUploads(call, bytes);
    // Photo and message each hold the other's id. The photo is written first, without its message,
    // because the message must carry pi when it is said; the UPDATE below closes the circle. Until
    // then the join in Look and Those does not find the photo.
    call.db.Run("INSERT INTO chat_photos(data) VALUES(?)", bytes);
    message.pi = call.db.LastId();
    reply.messages.push_back(Chat::Say(call, message));
    call.db.Run("UPDATE chat_photos SET message = ? WHERE id = ?", reply.messages[0].id, message.pi);
}

std::string Look(Call& call) {
    // An argument that is no number becomes 0, which no photo has. An expired photo, one whose
    // message is gone and one in a hidden channel all get the same answer.
    auto row = call.db.Find(
        "SELECT channel, data FROM chat_photos JOIN messages ON messages.id = message WHERE chat_photos.id = ?",
        Engine::Strings::ToInt(call.arg).value_or(0));
    if (!row || Chat::Hidden(call, row.Text(0))) throw NotFound("Фото удалено");
    if (!Staff::HasReviewed(call, row.Text(0)) && !Chat::MayRead(call, row.Text(0)))
        throw Forbidden("Это фото вам недоступно");
    return row.Text(1);
}

// The message outlives its photo: it keeps its text and place, and pg marks that the picture is
// gone.
void Expire(Call& call, int64_t photo, int64_t message) {
    call.db.Run("DELETE FROM chat_photos WHERE id = ?", photo);
    NMsg changed = Chat::Find(call, message);
    changed.pg = true;
    Chat::Replace(call, changed);
}

struct Photo {
    int64_t id, message;
};

// CROSS: from the photos to their messages, never the other way round: of messages there are far more.
const std::string Sent = "FROM chat_photos CROSS JOIN messages ON messages.id = message WHERE ";

// The oldest first. What may stay is not looked at: there may be any number of it.
template <class... Args>
std::vector<Photo> Those(Call& call, const std::string& which, const Args&... args) {
    std::vector<Photo> photos;
    // The values follow the order of the question marks: first those in "which", then the time
    // that Chat::Reported needs, then the limit. "which" becomes part of the SQL, so pass constant
    // text and give values as args.
    for (auto row = call.db.Find("SELECT chat_photos.id, message " + Sent + which + " AND NOT " +
                                     Chat::Reported + " ORDER BY message LIMIT ?",
                                 args..., call.now - Chat::KeptFor, AtATime);
         row; row.Next())
        photos.push_back({row.Number(0), row.Number(1)});
    return photos;
}

// Two rules: in channels open to all a photo goes once enough messages have followed it, elsewhere
// by its age. "kept:" channels fall under neither.
void ExpireAll(Call& call) {
    const std::string open = "(channel = 'global' OR channel LIKE 'region:%')";
    auto over =
        Those(call, "time < ? AND channel NOT LIKE 'kept:%' AND NOT " + open, call.now - Chat::KeptFor);
    std::vector<std::string> channels;
    for (auto row = call.db.Find("SELECT DISTINCT channel " + Sent + open); row; row.Next())
        channels.push_back(row.Text(0));
    for (auto& channel : channels) {
        // Skipping 99 finds the 100th newest message. With ids 1 to 250 in the channel that is
        // 151, so photos of messages below 151 may go. A channel with fewer messages gives no row,
        // which has to read as 0: no id is below that.
        const auto oldestKept =
            call.db.Find("SELECT id FROM messages WHERE channel = ? ORDER BY id DESC LIMIT 1 OFFSET ?",
                         channel, KeptMessages - 1);
        const auto more = Those(call, "channel = ? AND message < ?", channel, oldestKept.Number(0));
        over.insert(over.end(), more.begin(), more.end());
    }
    // Each query keeps to the limit, but their sum may not. What is cut off here is found again by
    // the next run, since its rows are still there.
    if (over.size() > AtATime) over.resize(AtATime);
    for (auto& photo : over) Expire(call, photo.id, photo.message);
}

}  // namespace

void MakePhotoTable(Database& db) {
    // A photo is deleted along with its message, and the index spares that a search through all
    // photos. AUTOINCREMENT never gives an id twice, so an old pi can't lead to a newer picture.
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS chat_photos(
            id INTEGER PRIMARY KEY AUTOINCREMENT, message INTEGER REFERENCES messages ON DELETE CASCADE,
            data BLOB NOT NULL);
        CREATE INDEX IF NOT EXISTS chat_photos_message ON chat_photos(message);
    )");
    GoOnAbove(db, "chat_photos");
}

void ExpirePhotos(Call& call) { ExpireAll(call); }

void AddChatPhotoRoutes(Routes& routes) {
    routes.PostBytes<NChatRes>("/api/chat/photo", Send, NMsg::LargestPhoto);
    routes.GetBytes("/api/chat/photo/{}", Look, Routes::Access::Session);
}

}  // namespace Server
