#include "server/RateLimits.h"

#include <algorithm>

namespace Server {

bool RateLimits::Take(const std::string& who, int count, double seconds, double now) {
    if (buckets_.size() >= sweepAt_) {
        std::erase_if(buckets_, [=](auto& entry) { return entry.second.full <= now; });
        sweepAt_ = 2 * buckets_.size() + 1000;
    }
    auto [place, isNew] = buckets_.try_emplace(who, Bucket{double(count), now, now});
    auto& bucket = place->second;
    const double each = seconds / count;
    bucket.left = std::min(double(count), bucket.left + std::max(0.0, now - bucket.at) / each);
    bucket.at = now;
    const bool allowed = bucket.left >= 1;
    if (allowed) bucket.left -= 1;
    bucket.full = now + (count - bucket.left) * each;
    return allowed;
}

double RateLimits::FreeAt(const std::string& who, int count, double seconds, double now) const {
    const auto bucket = buckets_.find(who);
    if (bucket == buckets_.end()) return now;
    return std::max(now, bucket->second.at + (1 - bucket->second.left) * seconds / count);
}

}  // namespace Server
