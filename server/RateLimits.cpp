/*
 * Keeps one bucket of allowance for each name and fills it lazily: nothing runs on a timer. Has,
 * Pay and Take go through Refill, which adds what has come back since the last call, while FreeAt
 * only reads. The limit and its time span are not stored, so callers must pass the same ones for a
 * name each time.
 */
#include "server/RateLimits.h"

#include <algorithm>

namespace Server {

RateLimits::Bucket& RateLimits::Refill(const std::string& who, double most, double seconds, double now) {
    if (buckets_.size() >= sweepAt_) {
        std::erase_if(buckets_, [=](auto& entry) { return entry.second.full <= now; });
        sweepAt_ = 2 * buckets_.size() + 1000;
    }
    auto [place, isNew] = buckets_.try_emplace(who, Bucket{most, now, now});
    auto& bucket = place->second;
    bucket.left = std::min(most, bucket.left + std::max(0.0, now - bucket.at) * most / seconds);
    bucket.at = now;
    return bucket;
}

bool RateLimits::Has(const std::string& who, double most, double seconds, double now) {
    return Refill(who, most, seconds, now).left > 0;
}

void RateLimits::Pay(const std::string& who, double cost, double most, double seconds, double now) {
    auto& bucket = Refill(who, most, seconds, now);
    bucket.left -= cost;
    // Pay may push left below zero, which puts this moment off: at 10 in 300 seconds, left = -2 is
    // full after 360.
    bucket.full = now + (most - bucket.left) * seconds / most;
}

bool RateLimits::Take(const std::string& who, int count, double seconds, double now, double cost) {
    const bool allowed = Refill(who, count, seconds, now).left >= cost;
    Pay(who, allowed ? cost : 0, count, seconds, now);
    return allowed;
}

double RateLimits::FreeAt(const std::string& who, int count, double seconds, double now) const {
    const auto bucket = buckets_.find(who);
    if (bucket == buckets_.end()) return now;
    // Seconds until left reaches 1: with 0.5 left of 10 in 300 seconds, 15 after the last refill.
    return std::max(now, bucket->second.at + (1 - bucket->second.left) * seconds / count);
}

}  // namespace Server
