// RateLimits: how often somebody may do something. A count that has been used up comes back evenly over its
// time.
#pragma once
#include <string>
#include <unordered_map>

namespace Server {

class RateLimits {
  public:
    // False when it is too much. `now` in seconds.
    bool Take(const std::string& who, int count, double seconds, double now);
    double FreeAt(const std::string& who, int count, double seconds, double now) const;  // not before `now`

  private:
    struct Bucket {
        double left = 0, at = 0, full = 0;  // full: when it can be forgotten
    };
    std::unordered_map<std::string, Bucket> buckets_;
    size_t sweepAt_ = 1000;
};

}  // namespace Server
