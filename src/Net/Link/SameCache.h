// SameCache: lists that screens ask for again and again. A reply whose text has not changed is not read anew:
// the old one comes back, marked `same`.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct NRes;

namespace Net {

struct KnownReply {
    uint64_t hash = 0;  // 0 = none
    std::shared_ptr<NRes> reply;
};

bool SameCache(std::string_view path);     // whether replies of this route are kept
uint64_t Fnv(std::string_view body);       // never 0
KnownReply Known(const std::string& key);  // main thread, like the next
void Remember(const std::string& key, KnownReply known);

}  // namespace Net
