/*
 * Fetches photos by number, shrinks them to thumbnails and keeps these for as long as they are
 * shown or there is room. Thumb answers from the cache or adds its caller to the list of those
 * waiting; the first caller starts a task that waits for its turn, runs Load and hands the result
 * to the whole list through Answer. Hold counts the objects that show a photo, and a photo without
 * a holder is given up before its download, so callers of Thumb need Hold as well. Full goes to
 * Load directly, past cache and turns. The maps are shared without a lock: just the decoding runs
 * on a worker, and it touches none of them.
 */
#include "UI/Chat/ChatPhotos.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "Engine/Http.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Net/Link/Link.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Session.h"
#include "Net/Link/Turns.h"

using namespace Engine;

namespace ChatPhotos {
namespace {

// Pixels of the longer side.
constexpr int ThumbSide = 560;
constexpr size_t Keep = 24;                  // thumbnails that nothing shows
constexpr size_t LargestDownload = 4 << 20;  // bytes

std::map<int64_t, TexturePtr> thumbs;
std::vector<int64_t> order;                   // of thumbs, the oldest first
// An entry goes when its count reaches zero, so contains() alone tells whether a photo is shown.
std::map<int64_t, int32_t> holders;           // of photos that are shown
// An entry here also means that a task for this photo is running; Thumb starts no second one.
std::map<int64_t, std::vector<Got>> waiting;  // for thumbnails on their way
std::set<int64_t> missing;                    // gone for ever
Net::Turns turns;
int64_t asked = 0;  // the lowest ones of a talk are asked for last, and looked at first

// The limit counts held thumbnails, too, but these are passed over. With 30 stored and 10 held,
// the six oldest free ones go; with 26 held, the four free ones go and 26 stay.
void Trim() {
    for (size_t i = 0; i < order.size() && thumbs.size() > Keep;) {
        if (holders.contains(order[i])) {
            i++;
            continue;
        }
        thumbs.erase(order[i]);
        // i stays put, as the next entry has moved into this place.
        order.erase(order.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

// Does nothing if the list has been taken already, as when the link changed while the photo was
// loading.
void Answer(int64_t photo, const TexturePtr& texture) {
    auto all = waiting.extract(photo);  // a callback may ask for more
    if (!all) return;
    for (auto& done : all.mapped()) Log::Guard("photo", [&] { done(texture); });
}

// `side` 0: as it is
Task Load(int64_t photo, int side, Got done) {
    auto request = Net::Dress("GET", "/api/chat/photo/" + std::to_string(photo));
    request.limit = LargestDownload;
    auto call = Http::Send(std::move(request));
    co_await Until(call);
    // Only a 404 marks the photo for good. After any other failure it may be asked for again.
    if (call->Status() == 404) missing.insert(photo);
    if (call->Result() != Http::Outcome::Success) co_return done(nullptr);
    auto job = Worker::Start([bytes = call->Body(), side]() -> std::optional<Pixels> {
        auto pixels = side ? Pictures::DecodeReduced(bytes, side) : Pictures::Decode(bytes);
        if (!pixels || !side) return pixels;
        // 1200 x 900 becomes 560 x 420. The lower bound of 1 matters for strips: 4000 x 5 would
        // come to a height of 0.
        const int longest = std::max(pixels->width, pixels->height);
        if (longest <= side) return pixels;
        return Pictures::Scale(*pixels, std::max(1, pixels->width * side / longest),
                               std::max(1, pixels->height * side / longest));
    });
    co_await Until(job);
    const bool read = !job.Failed();
    auto pixels = read ? job.Take() : std::nullopt;
    if (read && !pixels) missing.insert(photo);  // all of it came, and it is no picture
    done(pixels ? Texture::Create(std::move(*pixels)) : nullptr);
}

// The next link may lead to another server, whose photos have the same numbers.
void GiveUpWithTheLink() {
    // A static, so the listener is added once, however often Thumb comes by.
    static const int listener = Net::Begun.Add([] {
        while (!waiting.empty()) Answer(waiting.begin()->first, nullptr);
        thumbs.clear();
        order.clear();
        missing.clear();
    });
    (void)listener;
}

class Holder : public Component {
  public:
    int64_t photo = 0;
    void OnDestroy() override {
        // A holder whose photo was never set has counted nothing, and must not lower a count.
        if (!photo || --holders[photo] > 0) return;
        holders.erase(photo);
        Trim();
    }
};

}  // namespace

bool AllowedIn(const std::string& channel) {
    return !channel.empty() && channel != "jail" && (channel != "news" || Net::IsStaffRole());
}
bool OpenCh(const std::string& channel) { return channel == "global" || channel.starts_with("region:"); }

void Thumb(int64_t photo, Got done) {
    if (auto known = thumbs.find(photo); known != thumbs.end()) return done(known->second);
    // These cases answer within the call itself, so the callback may run before Thumb returns.
    if (photo < 1 || missing.contains(photo) || !Net::Started()) return done(nullptr);
    GiveUpWithTheLink();
    auto [all, first] = waiting.try_emplace(photo);
    all->second.push_back(std::move(done));
    const auto key = std::to_string(photo);
    // A later request for the same photo joins the list and moves the running task's turn instead
    // of loading twice.
    if (!first) return turns.Move(key, ++asked);
    Net::RunTask([=]() -> Task {
        Net::Turns::Turn turn(turns, key, ++asked);
        // The pause also gives the caller time to call Hold after Thumb.
        co_await NextFrame();  // until the others of the talk have asked, too
        // The wait ends with the turn or with the last holder, whichever comes first.
        const auto over = [&turn, photo] { return !holders.contains(photo) || turn.Done(); };
        co_await Until(over);
        if (!holders.contains(photo)) co_return Answer(photo, nullptr);  // he looks at something else by now
        co_await Load(photo, ThumbSide, [=](const TexturePtr& texture) {
            // The test of `second` keeps a number from entering `order` twice.
            if (texture && thumbs.emplace(photo, texture).second) order.push_back(photo);
            Answer(photo, texture);
            Trim();
        });
    });
}

// Nothing is cached or shared here: each call downloads the photo anew.
void Full(int64_t photo, Got done) {
    Net::RunTask([=] { return Load(photo, 0, done); });
}

bool Gone(int64_t photo) { return missing.contains(photo); }

void Hold(ObjectArg shown, int64_t photo) {
    holders[photo]++;
    shown->Add<Holder>()->photo = photo;
}

// "📷 Закат" gives "Закат", the bare "📷 Фото" gives nothing, and text without the mark is just
// trimmed.
std::string Caption(const std::string& text) {
    constexpr std::string_view mark = "📷 ";
    const auto whole = Strings::Trim(text);
    if (whole == "📷 Фото") return "";
    return whole.starts_with(mark) ? Strings::Trim(whole.substr(mark.size())) : whole;
}

}  // namespace ChatPhotos
