// Profile photos: small pictures that other players' phones ask for by player and version.
#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

// 307200 bytes, measured after the Base64 is undone.
constexpr size_t LargestPhoto = 300 << 10;
constexpr int LargestSide = 1024;

std::string HashOf(const std::string& photo) { return Engine::Crypto::Hex(Engine::Crypto::Sha256(photo)); }

void SetPhoto(Call& call, const NPhotoReq& request, NMeRes& reply) {
    call.Limit("photo", 6, 60);
    if (request.data.empty()) {
        ForgetPhoto(call, call.me);
    } else {
        const auto photo = SmallPicture(request.data);
        // The hash is of the decoded bytes, as in ForbidPhoto, and counts for this account alone:
        // another player may still set the same picture.
        if (call.db.Find("SELECT 1 FROM forbidden_photos WHERE account = ? AND hash = ?", call.me,
                         HashOf(photo)))
            throw Refuse("Это фото удалено администрацией");
        call.db.Run("INSERT OR REPLACE INTO photos(account, data) VALUES(?, ?)", call.me, photo);
        // A version that no phone knows: a server that was set back to a backup has forgotten the last ones.
        call.db.Run("UPDATE accounts SET photoCount = max(photoCount + 1, ?) WHERE id = ?", call.now,
                    call.me);
        // A statement of its own, because within one UPDATE photoCount would still read as its old
        // value. With a count of 5 at time 1000 the version is 1000; another photo in that second
        // gets 1001.
        call.db.Run("UPDATE accounts SET photo = photoCount WHERE id = ?", call.me);
    }
    FillOwn(call, call.me, reply);
}

}  // namespace

// Scales nothing: the picture is returned decoded but otherwise as it came, or refused.
std::string SmallPicture(const std::string& base64) {
    auto bytes = Engine::Crypto::FromBase64(base64);
    // The size is checked before the picture is looked into. Whatever fails here leaves no
    // dimensions below, so all failures end in the same refusal.
    const bool whole = bytes && bytes->size() <= LargestPhoto && Engine::Pictures::LooksWhole(*bytes);
    const auto size = whole ? Engine::Pictures::SizeOf(*bytes) : std::nullopt;
    if (!size || size->width > LargestSide || size->height > LargestSide) throw Refuse("Фото не подходит");
    return *bytes;
}

// Version 0 means no photo. photoCount stays, so the next photo doesn't get a version that was
// used before.
void ForgetPhoto(Call& call, int64_t account) {
    call.db.Run("DELETE FROM photos WHERE account = ?", account);
    call.db.Run("UPDATE accounts SET photo = 0 WHERE id = ?", account);
}

void ForbidPhoto(Call& call, int64_t account) {
    // The hash has to be taken before ForgetPhoto deletes the data. Without a photo there is
    // nothing to forbid.
    if (const auto photo = call.db.Find("SELECT data FROM photos WHERE account = ?", account))
        call.db.Run("INSERT OR IGNORE INTO forbidden_photos(account, hash) VALUES(?, ?)", account,
                    HashOf(photo.Text(0)));
    ForgetPhoto(call, account);
}

void AddPhotoRoutes(Routes& routes) {
    routes.Post<NPhotoReq, NMeRes>("/api/me/photo", SetPhoto);
    routes.GetBytes("/api/photo/{}", [](Call& call) -> std::string {
        // Looked up by account alone, so the answer is the present photo, whichever version the
        // phone had in mind.
        auto row = call.db.Find("SELECT data FROM photos WHERE account = ?",
                                Engine::Strings::ToInt(call.arg).value_or(0));
        if (!row) throw NotFound("Фото нет");
        return row.Text(0);
    });
}

}  // namespace Server
