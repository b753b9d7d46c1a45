/*
 * Puts photos and logos into avatars and frames, and keeps the player's own photo in step between
 * the file on this device, the texture `Mine` and the server. A chosen picture goes from Use
 * through CutSquare to Send, and the file and `Mine` change once the server has agreed. Heal,
 * after a login, fetches the photo or sends it again. Since these steps overlap in time, each new
 * one about the own photo raises `healing`, and an older attempt stops when its number no longer
 * matches. Install ties all this to the session's events.
 */
#include "UI/Online/AvatarPhotos.h"

#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Crypto.h"
#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Model.h"
#include "Net/Link/Link.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Session.h"
#include "Net/Sync/CloudSave.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace AvatarPhotos {

TexturePtr Mine;

namespace {

constexpr int Quality = 86;
constexpr size_t Smallest = 100;  // bytes of a file that can be a photo
constexpr double RetryPause = 3;  // seconds
int32_t healing = 0;              // the number of the last attempt; what the player does himself ends it
bool healed = false;              // the server did not have it and got it from here

std::string MyPath() { return Files::Data() + "/avatar.jpg"; }

// A reply that comes after another player has logged in is about somebody else, so the ids are
// compared before the card is replaced.
void TakeCard(const NMeRes& reply) {
    if (reply.player && Net::Me && reply.player->id == Net::Me->id) Net::Me = reply.player;
}

}  // namespace

// Showing -------------------------------------------------------------------------------------------------

void Overlay(ObjectArg holder, const TexturePtr& photo, float) {
    if (!holder || !photo) return;
    // Avatars are painted repeatedly; without this the photos would pile up.
    if (auto old = holder->Find("Photo")) old->Destroy();
    auto disc = U::Sprite(holder, Art::AvatarBg(0), {}, "Photo", false);
    U::Stretch(disc);
    // The disc only lends its round shape to the mask and is not seen itself.
    disc->object().Add<Mask>()->SetShowPicture(false);
    U::Stretch(U::New("Tex", disc))->Add<TextureImage>()->SetTexture(photo);
    // The new photo is the last child and would cover the ring. Moving "Ring" first and "OnRing"
    // second keeps the latter on top.
    for (const char* above : {"Ring", "OnRing"})
        if (auto ring = holder->Find(above)) ring->MoveToLast();
}

void LogoInto(ObjectArg holder, const std::string& kind, const std::string& id, int32_t version,
              float radius) {
    if (version < 1 || id.empty()) return;
    const auto number = std::to_string(version);
    // The version is part of both key and path: club 7 with version 3 gives "club:7:3" and
    // "/api/clublogo/7?v=3". A changed logo is thus another picture and not the one remembered.
    GetUrl(kind + ":" + id + ":" + number, "/api/" + kind + "logo/" + id + "?v=" + number,
           [holder = ObjectRef(holder.Get()), radius](const TexturePtr& logo) {
               // The holder may have gone while the picture was on its way.
               if (!holder) return;
               if (auto old = holder->Find("Pic")) old->Destroy();
               auto shape = U::Img(holder, White, radius, "Pic");
               U::Stretch(shape);
               shape->object().Add<Mask>()->SetShowPicture(false);
               U::Stretch(U::New("Tex", shape))->Add<TextureImage>()->SetTexture(logo);
           });
}

void DocPhoto(ObjectArg frame, const TexturePtr& photo) {
    // Without a photo it returns before clearing, so what the frame showed before stays.
    if (!frame || !photo) return;
    frame->ClearChildren();
    auto picture = U::Stretch(U::New("Photo", frame));
    picture->Add<TextureImage>()->SetTexture(photo);
    picture->Add<CoverFit>();
}

void Into(ObjectArg holder, int64_t player, int32_t version, float size) {
    if (player <= 0 || version <= 0 || !holder) return;
    // The own photo comes from memory, without a request and whatever the version, as long as it
    // is above 0.
    if (Mine && Net::Me && Net::Me->id == player) return Overlay(holder, Mine, size);
    Get(player, version, [holder = ObjectRef(holder.Get()), size](TexturePtr photo) {
        if (holder) Overlay(holder, photo, size);
    });
}

// The own one ---------------------------------------------------------------------------------------------

void LoadMine() {
    // Without a readable file `Mine` becomes null, which also clears what was there before.
    auto coded = Files::Read(MyPath());
    Mine = coded ? Texture::Decode(std::move(*coded), {}) : nullptr;
}

namespace {

void Send(const Pixels& square, const std::string& jpeg) {
    Net::Post<NMeRes>("/api/me/photo", NPhotoReq{Crypto::Base64(jpeg)},
                      [=, same = Game::SameRecord()](auto reply) {
                          // Comes before the check of the player, or the busy state would stay on
                          // after a change of player.
                          SetBusy(false);
                          if (!same) return;
                          if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
                          // Written only after the server's consent, so a refused photo leaves the
                          // old one in place here too.
                          Files::WriteSafely(MyPath(), jpeg);
                          Mine = Texture::Create(square);
                          TakeCard(*reply);
                          Sfx::Win();
                          Phone::I->Toast("Фото профиля обновлено");
                          Phone::I->RebuildAll();
                      });
}

void Use(const Coded& coded) {
    // Ends a Fetch that still waits; it would otherwise put the older photo over the one just
    // chosen.
    healing++;
    SetBusy(true);
    CutSquare(coded, [](const Cut& cut) {
        if (cut.square) return Send(*cut.square, cut.jpeg);
        SetBusy(false);
        Phone::I->Toast("Это не изображение", true);
    });
}

Http::CallPtr AskFor(int64_t player, int32_t version) {
    return Http::Send(
        Net::Dress("GET", "/api/photo/" + std::to_string(player) + "?v=" + std::to_string(version)));
}

// To the phone on which the player has only now opened his account.
Task Fetch(int64_t player, int32_t version, int32_t attempt) {
    auto call = AskFor(player, version);
    co_await Until(call);
    // The number is compared after the wait, because the player may have chosen or removed a photo
    // meanwhile.
    if (attempt != healing || call->Result() != Http::Outcome::Success) co_return;
    // Decoded before it is written, so that a reply which is no picture never reaches the file.
    auto photo = Texture::Decode(call->Body(), {});
    if (!photo) co_return;
    Files::WriteSafely(MyPath(), call->Body());
    Mine = photo;
    Phone::I->RebuildAll();
}

Task SendAgain(int64_t player, int32_t version, int32_t attempt) {
    if (version > 0) {
        auto call = AskFor(player, version);
        co_await Until(call);
        // Only 404 says that the server lacks the photo. A failed connection or another status
        // proves nothing, so nothing is sent. With version 0 the card itself says that there is
        // none, and the question is skipped.
        if (call->Status() != 404) co_return;
    }
    if (attempt != healing) co_return;
    const auto jpeg = Files::Read(MyPath());
    if (!jpeg || jpeg->size() < Smallest) co_return;
    // Set before the request leaves, not on its reply, so that a Forget in between knows that the
    // photo may have arrived there.
    healed = true;
    Net::Post<NMeRes>("/api/me/photo", NPhotoReq{Crypto::Base64(*jpeg)}, [](auto reply) {
        if (!reply->ok) return;
        TakeCard(*reply);
        Log::Info("[Vendaro] Фото профиля заново загружено на сервер");
    });
}

}  // namespace

// Cutting and encoding run in a worker, since the file may be large. `done` is called in either
// case: after a failed job with an empty Cut, which callers report as no picture.
void CutSquare(const Coded& coded, std::function<void(const Cut&)> done) {
    Net::RunTask([=]() -> Task {
        auto job = Worker::Start([=] {
            Cut cut{Square(*coded), ""};
            if (cut.square) cut.jpeg = Pictures::EncodeJpeg(*cut.square, Quality);
            return cut;
        });
        co_await Until(job);
        done(job.Failed() ? Cut() : job.Take());
    });
}

void PickLogo(std::function<void(const std::string& jpeg)> send) {
    // The player is noted before the choice begins and compared after the cutting, as both can
    // take long.
    PickFor([=, same = Game::SameRecord()](const Coded& coded) {
        CutSquare(coded, [=](const Cut& cut) {
            if (!same) return;
            if (!cut.square) return Phone::I->Toast("Это не изображение", true);
            Phone::I->Toast("Загружаем…");
            send(cut.jpeg);
        });
    });
}

void SetBusy(bool busy) {
    Busy = busy;
    Phone::I->MarkDirty();
}

void Pick() { PickFor(Use); }

void Remove() {
    // Stops a running attempt at once, before the reply, so that it does not bring back what is
    // being removed. The local photo goes only when the server has agreed.
    healing++;
    Net::Post<NMeRes>("/api/me/photo", NPhotoReq(), [same = Game::SameRecord()](auto reply) {
        if (!same) return;
        if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
        Drop();
        TakeCard(*reply);
        Phone::I->Toast("Фото удалено");
        Phone::I->RebuildAll();
    });
}

void Drop() {
    healing++;
    Files::Remove(MyPath());
    Mine = nullptr;
}

// Until the server has heard it, or the player has done something else about his photo.
static void TakeBack(int32_t attempt) {
    if (attempt != healing) return;
    Net::Post<NMeRes>("/api/me/photo", NPhotoReq(), [attempt](auto reply) {
        // The retry carries the same number, so the chain ends by itself once `healing` has moved
        // on.
        if (!reply->ok) Net::After(RetryPause, [attempt] { TakeBack(attempt); });
    });
}

void Forget() {
    // Has to come first: it raises `healing`, and TakeBack must get the number after that, or it
    // would stop at its first check.
    Drop();
    // It may have gone there again before the word of its removal came here.
    if (std::exchange(healed, false)) TakeBack(healing);
    // With version 0 and no file, the next Heal finds nothing to do and does not fetch the photo
    // again.
    if (Net::Me) Net::Me->photo = 0;
    if (Phone::I) Phone::I->RebuildAll();
}

void Heal() {
    if (!CloudSave::MaySync()) return;  // what is here may be another player's
    const bool here = Files::Exists(MyPath());
    if (!here && Net::Me->photo < 1) return;
    // `healing` is raised as the task is created, so a second login ends the attempt of the first.
    // A file here leads to SendAgain, even if the server has a photo too; that one then changes
    // nothing unless it gets a 404.
    Net::RunTask([here, id = Net::Me->id, version = Net::Me->photo, attempt = ++healing] {
        return here ? SendAgain(id, version, attempt) : Fetch(id, version, attempt);
    });
}

void Install() {
    Net::LoggedIn.Add(Heal);
    Net::PlayerLeft.Add(Drop);
    Net::PhotoRemoved.Add(Forget);
    Net::Begun.Add([] {  // perhaps for another server, whose players have the same numbers
        Busy = false;
        ForgetPictures();
        LoadMine();
    });
}

}  // namespace AvatarPhotos
