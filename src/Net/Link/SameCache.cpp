/*
 * Keeps replies by key together with a hash of their text, so that a caller can recognise an
 * unchanged text and reuse the old reply.
 */
#include "Net/Link/SameCache.h"

#include <algorithm>
#include <map>

namespace Net {
namespace {

constexpr size_t Most = 160;
std::map<std::string, KnownReply> lastBody;

}  // namespace

bool SameCache(std::string_view path) {
    static constexpr std::string_view routes[] = {
        "/api/market", "/api/pauction", "/api/qel/",   "/api/war",    "/api/rynok",   "/api/works",
        "/api/clubs",  "/api/dialogs",  "/api/notary", "/api/stocks", "/api/charity", "/api/transfers",
        "/api/top",    "/api/players/", "/api/jail",   "/api/gs",     "/api/brands"};
    return std::ranges::any_of(routes, [&](auto route) { return path.starts_with(route); });
}

// FNV-1a over the text's 16-bit units.
uint64_t Fnv(std::string_view body) {
    uint64_t h = 14695981039346656037u;
    auto add = [&h](uint32_t unit) { h = (h ^ unit) * 1099511628211u; };
    for (size_t i = 0; i < body.size();) {
        const auto lead = static_cast<unsigned char>(body[i++]);
        // The lead byte tells how many of its bits count: D1 8F gives 0x11, then 0x44F, which is
        // one unit.
        uint32_t c = lead < 0x80 ? lead : lead < 0xE0 ? lead & 0x1F : lead < 0xF0 ? lead & 0x0F : lead & 0x07;
        for (; i < body.size() && (body[i] & 0xC0) == 0x80; i++) c = c << 6 | (body[i] & 0x3F);
        if (c < 0x10000) {
            add(c);
        } else {  // two units
            // 0xD7C0 is 0xD800 less 0x10000 >> 10, so U+1F600 gives D83D and DE00.
            add(0xD7C0 + (c >> 10));
            add(0xDC00 | (c & 0x3FF));
        }
    }
    return std::max<uint64_t>(h, 1);
}

// A missing key gives hash 0, which Fnv never returns, so no text matches it.
KnownReply Known(const std::string& key) {
    auto found = lastBody.find(key);
    return found == lastBody.end() ? KnownReply() : found->second;
}

void Remember(const std::string& key, KnownReply known) {
    // Checked before the insert, so up to 161 entries can stand here.
    if (lastBody.size() > Most) lastBody.clear();
    lastBody[key] = std::move(known);
}

}  // namespace Net
