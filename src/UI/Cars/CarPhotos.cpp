/*
 * Gets a photo by its key from several places in turn: shipped, in memory, in the player's folder,
 * then the net. A Request that needs the net leaves a Wish and queues its key; Pump starts Fetch
 * tasks on the host, and as one ends, Tell files the outcome and runs the callbacks, and Pump goes
 * on. Downloaded bytes are decoded on a worker, while the maps, the queue and the counter are used
 * outside it, without locks. Init has to come first: until there is a host, Request refuses.
 */
#include "UI/Cars/CarPhotos.h"

#include <algorithm>
#include <cstdio>
#include <deque>
#include <map>
#include <set>

#include "Core/CustomArt.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Engine/Worker.h"
#include "UI/Cars/PhotoSource.h"

using namespace Engine;

namespace {

constexpr int Width = 640, AtOnce = 3;
constexpr int32_t PropVariants = 3;
constexpr double DownloadTimeout = 25;
// Compared before decoding: 8000 by 5000 just passes, one more row does not.
constexpr int64_t MostPixels = 40'000'000;

struct Wish {
    std::string spec, search;
    std::vector<CarPhotos::Got> done;
    std::vector<CarPhotos::Failed> failed;
};

std::map<std::string, TexturePtr> photos;  // by key, as everything here
// Init leaves these and the photos alone, so a key that failed is not tried again until the
// program ends.
std::set<std::string> missing;             // asked for in vain
std::map<std::string, Wish> wishes;
std::deque<std::string> queue;
Ref<Object> runner;
int running = 0;

// --- Pictures ---

bool Acceptable(std::string_view coded) {
    // Widened first: 50,000 by 50,000 is 2.5 billion, more than a 32-bit int holds.
    auto size = Pictures::SizeOf(coded);
    return size && int64_t{size->width} * size->height <= MostPixels;
}

std::optional<Pixels> Read(const std::string& coded) {
    return Acceptable(coded) ? Pictures::DecodeReduced(coded, Width) : std::nullopt;
}

TexturePtr Show(Pixels pixels) { return Texture::Create(std::move(pixels), {.mipmaps = true}); }

TexturePtr Kept(const std::string& key) {
    auto coded = Files::Read(CarPhotos::FileFor(key));
    return coded ? Texture::Decode(std::move(*coded), {.mipmaps = true}) : nullptr;
}

// On a worker: only what can be shown is kept, so that the next start can show it without reading it first.
std::optional<Pixels> ReadAndKeep(const std::string& coded, const std::string& file) {
    // A body that is no picture is never written. One that decodes without looking whole is kept
    // as a PNG of the reduced pixels instead of its own bytes.
    auto pixels = Read(coded);
    if (pixels &&
        !Files::WriteSafely(file, Pictures::LooksWhole(coded) ? coded : Pictures::EncodePng(*pixels)))
        Log::Warning("[Photos] a photo cannot be kept");
    return pixels;
}

// --- Downloads ---

Task Download(std::string key, std::shared_ptr<TexturePtr> photo) {
    // Every early co_return below leaves the photo null, which Tell takes as a failure.
    auto urls = std::make_shared<std::vector<std::string>>();
    co_await PhotoSource::Resolve(wishes[key].spec, wishes[key].search, Width, 1, urls);
    auto call = urls->empty() ? nullptr : PhotoSource::Send(urls->front(), DownloadTimeout);
    if (!call) co_return;
    co_await Until(call);
    if (call->Result() != Http::Outcome::Success) co_return;
    auto job =
        Worker::Start([call, file = CarPhotos::FileFor(key)] { return ReadAndKeep(call->Body(), file); });
    co_await Until(job);
    if (job.Failed()) co_return;
    auto pixels = job.Take();
    if (pixels) *photo = Show(std::move(*pixels));
}

// The outcome is filed before a callback runs: one that asks for the same key again gets its
// answer from photos or missing and starts no second download.
void Tell(const std::string& key, const TexturePtr& photo) {
    if (photo)
        photos[key] = photo;
    else
        missing.insert(key);
    auto wish = wishes.extract(key);  // a callback may ask for more
    for (auto& done : wish.mapped().done)
        if (photo) Log::Guard("photo", [&] { done(photo); });
    for (auto& failed : wish.mapped().failed)
        if (!photo) Log::Guard("photo", failed);
}

void Pump();

Task Fetch(std::string key) {
    auto photo = std::make_shared<TexturePtr>();
    co_await Download(key, photo);
    // The place is given back before Tell, so a callback's own Request can begin at once: Request
    // calls Pump, too.
    running--;
    Tell(key, *photo);
    Pump();
}

void Pump() {
    while (running < AtOnce && !queue.empty()) {
        // Counted before Run, because a Fetch that ends at once takes its own one off again: 2, 3,
        // 2.
        running++;
        const std::string key = queue.front();
        queue.pop_front();  // before it begins: what ends at once asks for the next
        runner->Run([key] { return Fetch(key); });
    }
}

}  // namespace

namespace CarPhotos {

// Wishes still open are dropped without a call to done or failed.
void Init(ObjectArg host) {
    runner = host.Get();  // what ran on the old one ended with it
    running = 0;
    queue.clear();
    wishes.clear();
}

void ForCar(const CarModel& m, Got done, Failed failed) {
    if (m.custom) return done(CustomArt::Texture(m.art, 0));
    if (auto shipped = Bundled(m)) return done(shipped);
    Request(Key(m), m.wiki, PhotoSource::SearchFor(m), std::move(done), std::move(failed));
}

void ForProp(int32_t type, int32_t seed, Got done, Failed failed) {
    // The seed picks which variant is tried first: from 2 the order is 2, 0, 1. A download is kept
    // under variant 0, so all seeds of a type share one.
    auto first = int32_t(Art::Wrapped(seed, PropVariants));
    for (int32_t i = 0; i < PropVariants; i++)
        if (auto shipped = BundledKey(PropKey(type, (first + i) % PropVariants))) return done(shipped);
    const PropType& row = Data::At(Data::Props(), type);
    Request(PropKey(type, 0), row.spec, row.photo, std::move(done), std::move(failed));
}

void Get(const std::string& spec, Got done, Failed failed) {
    Request("w" + Hash(spec), spec, "", std::move(done), std::move(failed));
}

void Request(const std::string& key, const std::string& spec, const std::string& search, Got done,
             Failed failed) {
    auto refuse = [&] {
        if (failed) failed();
    };
    if (!runner) return refuse();
    if (auto known = photos.find(key); known != photos.end()) return done(known->second);
    if (missing.contains(key)) return refuse();
    if (auto kept = Kept(key)) return done(photos[key] = kept);
    // Not put into missing: a later Request may find the source ready.
    if (!PhotoSource::Ready()) return refuse();

    // A key that is already wished for gains callbacks but no second place in the queue.
    auto [wish, isNew] = wishes.try_emplace(key);
    wish->second.spec = spec, wish->second.search = search;
    wish->second.done.push_back(std::move(done));
    if (failed) wish->second.failed.push_back(std::move(failed));
    if (!isNew) return;
    queue.push_back(key);
    Pump();
}

Art::CarLook LookOf(const CarModel& m) {
    using enum Art::CarLook;
    constexpr std::string_view jeeps[] = {"Lada Niva Legend",
                                          "УАЗ Хантер",
                                          "Mercedes-Benz G-",
                                          "Land Rover Defender",
                                          "Suzuki Jimny",
                                          "Tank 300",
                                          "Jeep",
                                          "Hummer",
                                          "Вездеход"};
    // A model from before 2000 is old if it ended by 2016, a Russian one from 2000 on if it ended
    // by 2013; for the rest the bound is 0. So 1995 to 2012 is old, 2003 to 2012 only with the
    // origin Russia.
    const bool old = m.y1 <= (m.y0 < 2000 ? 2016 : m.origin == CarModel::Russia ? 2013 : 0);
    switch (m.body) {
        case CarModel::Hatchback:  // sports cars, too
            // Power is asked before age: with 300 hp even an old one is a Coupe.
            return m.hp >= 640 ? Supercar : m.hp >= 240 ? Coupe : old ? Wedge : Usual;
        case CarModel::Sedan:
            return old ? Saloon : m.cls == CarModel::Premium ? Limousine : Usual;
        case CarModel::Classic:  // a sports car of its time
            return m.hp >= 200 ? Coupe : Usual;
        case CarModel::Offroader:
            return std::ranges::any_of(jeeps, [&](auto name) { return m.name.starts_with(name); }) ? Jeep
                                                                                                   : Usual;
        default:
            return Usual;
    }
}

TexturePtr Bundled(const CarModel& m) { return BundledKey(Key(m)); }

TexturePtr BundledKey(const std::string& key) {
    static std::map<std::string, TexturePtr> known;  // those that are missing, too
    auto [found, isNew] = known.try_emplace(key);
    if (isNew) found->second = Resources::Picture("VendaroCars/" + key);
    return found->second;
}

std::string Key(const CarModel& m) { return KeyOf(m.name); }

std::string PropKey(int32_t type, int32_t variant) {
    char key[32];
    std::snprintf(key, sizeof key, "p%02d_%d", type, variant);
    return key;
}

std::string FileFor(const std::string& key) {
    std::string folder = Files::Home() + "/carphotos2";
    Files::MakeFolder(folder);
    return folder + "/" + key + ".img";
}

}  // namespace CarPhotos
