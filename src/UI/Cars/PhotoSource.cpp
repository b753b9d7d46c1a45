/*
 * Asks a MediaWiki query API for picture addresses and gathers them in a list that the caller
 * shares. Resolve tries the named pages and files first, then a media search, then page searches
 * in both languages, and stops as soon as the list is long enough. Ask fills a query's gaps and
 * passes it to Send, which refuses addresses that are not allowed. A missing setting, a refused
 * address or a failed call raises no error: that step adds nothing and the next one follows.
 */
#include "UI/Cars/PhotoSource.h"

#include <algorithm>

#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Records.h"

using namespace Engine;

namespace {

constexpr double QueryTimeout = 20;
constexpr size_t LargestAnswer = 200'000;  // bytes, to a query
// The order matters: SetAddresses deals out its addresses by position in this list.
constexpr const char* Settings[] = {"photos_ru", "photos_en", "photos_media"};
constexpr const char* Agent = "VendaroAutoGame/1.0 (Linux; educational game)";

// What the service is asked; the width and the escaped value go into the gaps.
struct Query {
    const char *before, *between;
};
// A macro, so that the shared start joins the literals at compile time.
#define QUERY "/w/api.php?action=query&format=json&formatversion=2"
constexpr Query PageImage{QUERY "&prop=pageimages&piprop=thumbnail|name&pithumbsize=",
                          "&redirects=1&titles="};
constexpr Query FileInfo{QUERY "&prop=imageinfo&iiprop=url&iiurlwidth=", "&titles="};
constexpr Query MediaSearch{
    QUERY "&generator=search&gsrnamespace=6&gsrlimit=20&prop=imageinfo&iiprop=url|size|mime&iiurlwidth=",
    "&gsrsearch="};
constexpr Query PageSearch{
    QUERY "&generator=search&gsrlimit=6&prop=pageimages&piprop=thumbnail|name&pithumbsize=", "&gsrsearch="};
#undef QUERY

Http::CallPtr Ask(const std::string& setting, const Query& query, int width, const std::string& value) {
    std::string service = Prefs::Text(setting);
    if (service.empty()) return nullptr;
    return PhotoSource::Send(
        service + query.before + std::to_string(width) + query.between + Http::Escape(value), QueryTimeout,
        LargestAnswer);
}

// The reply with its slashes as they are meant; "" when there is none.
std::string Reply(const Http::CallPtr& call) {
    // JSON may write a slash as \/, which would spoil the addresses taken from it.
    return call->Result() == Http::Outcome::Success ? Strings::Replace(call->Body(), "\\/", "/") : "";
}

// Replies are read by their patterns: the first member of that name counts.
std::string TextOf(std::string_view reply, const std::string& member) {
    // The quotes around the name make it match whole: "width" does not find "thumbwidth". In
    // "mime":"image/jpeg" the group gives image/jpeg, and without a match the result is empty.
    auto match = Strings::Match(reply, "\"" + member + "\":\"([^\"]+)\"");
    return match.empty() ? "" : match[1];
}
int64_t NumberOf(std::string_view reply, const std::string& member, int64_t fallback) {
    auto match = Strings::Match(reply, "\"" + member + "\":(\\d+)");
    return match.empty() ? fallback : Strings::ToInt(match[1]).value_or(fallback);
}

void Add(std::vector<std::string>& found, const std::string& url) {
    // Repeats are dropped while the order stays, so the list's size, which is compared with
    // `want`, counts different pictures.
    if (!url.empty() && std::ranges::find(found, url) == found.end()) found.push_back(url);
}

// The picture of a page, unless its name speaks against it.
std::string PagePicture(std::string_view reply) {
    std::string source = TextOf(reply, "source"), name = TextOf(reply, "pageimage");
    // Without a file name the address itself is judged. A page without a picture gives "", which
    // Add ignores.
    return PhotoSource::BadName(name.empty() ? source : name) ? "" : source;
}

bool TooTall(std::string_view reply) {
    auto size = Strings::Match(reply, R"("width":(\d+),"height":(\d+))");
    if (size.empty()) return false;
    auto width = Strings::ToDouble(size[1]), height = Strings::ToDouble(size[2]);
    // A picture must be at least 5% wider than high: 1000 by 960 is too tall, since 1.05 * 960 =
    // 1008, while 1000 by 900 passes. Unknown sizes pass too.
    return width && height && *width < 1.05 * *height;
}

// Of the hits of a media search, those that show a car from outside, the best first.
std::vector<std::string> Hits(std::string_view reply) {
    std::vector<std::pair<int64_t, std::string>> hits;
    // Cutting at "pageid" leaves one hit to a piece, so a search for the first member of a name
    // cannot stray into the next hit. What precedes the first hit has no thumburl and drops out.
    for (const std::string& hit : Strings::Split(reply, "\"pageid\"")) {
        std::string title = TextOf(hit, "title"), picture = TextOf(hit, "thumburl"),
                    mime = TextOf(hit, "mime");
        if (title.empty() || picture.empty() || PhotoSource::BadName(title)) continue;
        if (!mime.empty() && mime != "image/jpeg") continue;
        int64_t width = NumberOf(hit, "width", -1), height = NumberOf(hit, "height", -1);
        // Stricter than TooTall: 1200 by 1000 stays and 1100 by 1000 goes. A size that is not
        // given reads as -1 and does not count against the hit.
        if (width >= 0 && height >= 0 && double(width) < 1.15 * double(height)) continue;
        // The index is the hit's rank in the search, as the reply need not be in that order. A hit
        // without one gets 99 and sorts behind the better ranks.
        hits.emplace_back(NumberOf(hit, "index", 99), picture);
    }
    std::ranges::stable_sort(hits, {}, [](auto& hit) { return hit.first; });
    std::vector<std::string> pictures;
    for (auto& [index, picture] : hits) pictures.push_back(picture);
    return pictures;
}

// The texts are taken by value because the coroutine goes on after its caller's arguments may be
// gone; the shared pointer likewise keeps the list alive.
Task AskForPart(std::string part, int width, PhotoSource::Addresses found) {
    bool file = part.starts_with("File:"), russian = part.starts_with("ru:");
    // "ru:" is a mark of this program and is cut off, whereas "File:" belongs to the title and
    // stays.
    if (russian) part.erase(0, 3);
    auto call = file ? Ask("photos_media", FileInfo, width, part)
                     : Ask(russian ? "photos_ru" : "photos_en", PageImage, width, part);
    if (!call) co_return;
    co_await Until(call);
    std::string reply = Reply(call);
    if (file)
        Add(*found, TextOf(reply, "thumburl"));
    else if (!TooTall(reply))
        Add(*found, PagePicture(reply));
}

Task SearchMedia(std::string text, int width, size_t want, PhotoSource::Addresses found) {
    auto call = Ask("photos_media", MediaSearch, width, text + " filetype:bitmap");
    if (!call) co_return;
    co_await Until(call);
    for (const std::string& picture : Hits(Reply(call)))
        if (found->size() < want) Add(*found, picture);
}

Task SearchPages(std::string setting, std::string text, int width, size_t want,
                 PhotoSource::Addresses found) {
    auto call = Ask(setting, PageSearch, width, text);
    if (!call) co_return;
    co_await Until(call);
    for (const std::string& page : Strings::Split(Reply(call), "\"pageid\""))
        if (found->size() < want) Add(*found, PagePicture(page));
}

}  // namespace

namespace PhotoSource {

bool Ready() {
    return std::ranges::any_of(Settings, [](const char* setting) { return !Prefs::Text(setting).empty(); });
}

void SetAddresses(const std::string& all) {
    auto addresses = Strings::Split(all, ",");
    // The last address serves the settings left over: "A" goes to all three, and "A,B" gives A to
    // Russian, B to English and B to media. At least one piece is needed, or size() - 1 would wrap
    // around.
    for (size_t i = 0; i < std::size(Settings); i++)
        Prefs::Set(Settings[i], addresses[std::min(i, addresses.size() - 1)]);
}

Task Resolve(std::string spec, std::string search, int width, size_t want, Addresses found) {
    // A "?" text replaces the `search` passed in, and the emptied spec leaves the loop below no
    // pages to ask for.
    if (spec.starts_with("?")) search = spec.substr(1), spec.clear();
    for (const std::string& part : Strings::Split(spec, "|")) {
        // Parts are asked for one after another, so no request goes out once enough pictures are
        // there.
        if (found->size() >= want) co_return;
        std::string name = Strings::Trim(part);
        if (!name.empty() && name != "ru:") co_await AskForPart(name, width, found);
    }
    if (found->size() >= want || search.empty()) co_return;
    co_await SearchMedia(search, width, want, found);
    for (const char* setting : {"photos_ru", "photos_en"}) {
        if (found->size() >= want) co_return;
        co_await SearchPages(setting, search, width, want, found);
    }
}

std::string SearchFor(const CarModel& model) {
    if (model.wiki.starts_with("?")) return model.wiki.substr(1);
    std::string russian;
    for (const std::string& part : Strings::Split(model.wiki, "|")) {
        std::string title = Strings::Trim(part);
        if (title.starts_with("ru:")) {
            if (russian.empty()) russian = title.substr(3);
        } else if (!title.empty()) {
            // The first title that is not Russian wins at once, even after a Russian one:
            // "ru:ВАЗ-2106|VAZ-2106" gives "VAZ-2106". Its brackets go, but the words inside them
            // stay.
            return Strings::Replace(Strings::Replace(title, "(", ""), ")", "");
        }
    }
    return russian.empty() ? model.name : russian;
}

Http::CallPtr Send(const std::string& url, double timeout, size_t limit) {
    bool plain = std::ranges::any_of(
        Settings, [](const char* setting) { return Prefs::Text(setting).starts_with("http://"); });
    // Https passes as it is. Plain http passes when at least one setting starts with it; other
    // addresses give null, which callers must check for.
    if (!url.starts_with("https://") && !(plain && url.starts_with("http://"))) return nullptr;
    Http::Request request;
    request.url = url;
    request.headers = {{"User-Agent", Agent}, {"Api-User-Agent", Agent}};
    request.timeout = timeout;
    request.limit = limit;
    return Http::Send(std::move(request));
}

bool BadName(const std::string& picture) {
    constexpr const char* fragments[] = {
        ".svg",         ".gif",      ".tif",   "logo",      "emblem",    "badge", "_map",   "map_",
        "interior",     "innenraum", "engine", "dashboard", "cockpit",   "flag",  "scheme", "diagram",
        "coat_of_arms", "герб",      "схема",  "салон",     "двигатель", "wheel", "rear",   "detail",
        "seat",         "trunk",     "кабина", "steering",  "drawing",   "sketch"};
    // The name is lowered first, so the fragments above must be in lower case to match.
    std::string name = Strings::Lower(picture);
    return std::ranges::any_of(fragments, [&](const char* part) { return Strings::Contains(name, part); });
}

}  // namespace PhotoSource
