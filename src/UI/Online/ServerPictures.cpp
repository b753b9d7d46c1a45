// Pictures of the server, and the choice of one from this device.
#include <map>

#include "Core/CameraPhoto.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Http.h"
#include "Engine/Log.h"
#include "Engine/Picker.h"
#include "Engine/Worker.h"
#include "Net/Link/Link.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Turns.h"
#include "Net/Wire/WirePlayers.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Phone.h"

using namespace Engine;

namespace AvatarPhotos {
namespace {

constexpr int Side = 256;
// That is 4 MiB for a download and 64 MiB for a picked file.
constexpr size_t LargestDownload = 4 << 20, LargestPicked = 64 << 20;  // bytes
constexpr double PickPatience = 600, RetryPause = 5;                   // seconds
constexpr int MostTries = 3;                                           // while the line breaks off

// Decoded pictures by key; GetUrl answers from here without a request.
std::map<std::string, TexturePtr> cache;
std::map<std::string, std::vector<Got>> waiting;  // for downloads under way
Net::Turns turns;

// Fetches one picture for all who wait under its key. Just a broken connection is tried again: at
// most three requests with two pauses of 5 s between them. Any other outcome ends the loop.
Task Download(std::string key, std::string path) {
    const int32_t asked = Clock::Frame();  // the page that was opened last comes first
    Http::CallPtr call;
    for (int tries = 0; tries < MostTries && (!call || call->Result() == Http::Outcome::ConnectionError);
         tries++) {
        if (call) co_await Seconds(RetryPause);
        // Lives for one pass of the loop, so the pause before the next try is spent without
        // holding a turn.
        Net::Turns::Turn turn(turns, key, asked);
        co_await Until(&turn);
        auto request = Net::Dress("GET", path);
        request.limit = LargestDownload;
        call = Http::Send(std::move(request));
        co_await Until(call);
        // Is the server there? If not, all wait for their turn until it is.
        if (call->Result() == Http::Outcome::ConnectionError) Net::Get<NStatusRes>("/api/status", {});
    }
    const auto photo =
        call->Result() == Http::Outcome::Success ? Texture::Decode(call->Body(), {}) : TexturePtr();
    if (photo) cache[key] = photo;
    auto all = waiting.extract(key);  // a callback may ask for more
    // After a failure the callbacks are dropped without a call. Their entry is gone from
    // `waiting`, so the next GetUrl for this key starts a new download.
    if (!photo || !all) co_return;
    for (auto& done : all.mapped()) Log::Guard("picture", [&] { done(photo); });
}

}  // namespace

// The version is part of the key: player 7 with version 3 is "7:3", and version 4 is fetched as
// another picture.
void Get(int64_t player, int32_t version, Got done) {
    const auto id = std::to_string(player), v = std::to_string(version);
    GetUrl(id + ":" + v, "/api/photo/" + id + "?v=" + v, std::move(done));
}

// A cached picture is handed over at once, before the function returns; otherwise `done` runs
// later, if the download succeeds. Before Net has started the request is dropped.
void GetUrl(const std::string& key, const std::string& path, Got done) {
    if (auto known = cache.find(key); known != cache.end()) return done(known->second);
    if (!Net::Started()) return;
    auto [all, first] = waiting.try_emplace(key);
    all->second.push_back(std::move(done));
    // Later askers join the download under way and just renew its place in the queue, so a key has
    // one task and many callbacks.
    if (!first) return turns.Move(key, Clock::Frame());
    Net::RunTask([=] { return Download(key, path); });
}

// Drops the waiting callbacks too: a download that ends afterwards finds no entry, unless the key
// was asked for again, and calls nobody.
void ForgetPictures() {
    cache.clear();
    waiting.clear();
}

// Choosing ------------------------------------------------------------------------------------------------

namespace {

// Removes the picture and both marker files by which the end of the choice is known.
void ClearAway(const std::string& path) {
    for (auto* end : {"", ".done", ".cancel"}) Files::Remove(path + end);
}

// Waits for a marker file or for 600 s, then reads the picture on a worker. Null from the worker
// means not chosen, unreadable or too large; the marker tells the first from the others.
Task AwaitChoice(std::string path, std::function<void(const Coded&)> picked) {
    const double giveUp = Clock::Real() + PickPatience;
    auto over = [=] {
        return Files::Exists(path + ".done") || Files::Exists(path + ".cancel") || Clock::Real() > giveUp;
    };
    co_await Until(over);
    auto reading = Worker::Start([path] {
        auto bytes = Files::Exists(path + ".done") ? Files::Read(path, LargestPicked) : std::nullopt;
        return bytes ? std::make_shared<const std::string>(std::move(*bytes)) : Coded();
    });
    co_await Until(reading);
    // Has to be asked before ClearAway, which removes the marker.
    const bool chosen = Files::Exists(path + ".done");
    ClearAway(path);  // it may be a private photo: nobody finds a copy here
    // Comes after the clearing: each choice uses the same path, and a new one begun earlier could
    // lose its files.
    SetBusy(false);
    if (!chosen) co_return;
    if (auto coded = reading.Failed() ? Coded() : reading.Take())
        picked(coded);
    else
        Phone::I->Toast("Не удалось прочитать фото: файл недоступен или слишком велик", true);
}

// By what is drawn, not by what is transparent around it
bool IsLight(const Pixels& pixels) {
    // Each pixel weighs as much as its alpha. One opaque white pixel among transparent ones gives
    // 195075 against 128 * 765 = 97920, so the picture is light. A fully transparent one gives 0 >
    // 0 and counts as dark.
    int64_t light = 0, drawn = 0;
    for (size_t i = 0; i < pixels.rgba.size(); i += 4) {
        const uint8_t* p = &pixels.rgba[i];
        light += (p[0] + p[1] + p[2]) * p[3];
        drawn += 3 * p[3];
    }
    return light > 128 * drawn;
}

}  // namespace

void PickFor(std::function<void(const Coded&)> picked) {
    if (Busy) return;
    if (auto why = Net::NeedOnline(); !why.empty()) return Phone::I->Toast(why, true);
    Files::MakeFolder(Files::Cache());  // the system may have removed it
    const auto path = Files::Cache() + "/picked_avatar";
    // A marker left from an earlier choice would end the new wait at once.
    ClearAway(path);
    if (!Picker::Picture(path)) return Phone::I->Toast("Галерея недоступна: на этом устройстве её нет", true);
    // Set once the picker has opened; a failure above leaves the next attempt free.
    SetBusy(true);
    Net::RunTask([=] { return AwaitChoice(path, picked); });
}

// Gives a 256 by 256 picture, or nothing if the bytes cannot be decoded. Decoding aims at 1024,
// which spares memory with large photos and leaves detail for the cut.
std::optional<Pixels> Square(const std::string& bytes) {
    const auto pixels = Pictures::DecodeReduced(bytes, 4 * Side);
    if (!pixels) return {};
    // The orientation is read from the file's bytes, since the decoded pixels no longer carry it.
    // Turning a square leaves its size as it is.
    auto square = Art::Upright(Pictures::CutSquare(*pixels, Side), Art::ExifOrientation(bytes));
    // A light picture is laid on black (0), a dark one on white (255).
    Pictures::LayOn(square, IsLight(square) ? 0 : 255);  // so that a logo's signs stand out
    return square;
}

}  // namespace AvatarPhotos
