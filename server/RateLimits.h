// RateLimits: how often somebody may do something, and how much he may use. What has been used up comes back
// evenly over its time.
#pragma once
#include <string>
#include <unordered_map>

namespace Server {

class RateLimits {
  public:
    // False when it is too much: then nothing is used up. `now` in seconds.
    bool Take(const std::string& who, int count, double seconds, double now, double cost = 1);
    double FreeAt(const std::string& who, int count, double seconds, double now) const;  // not before `now`

    // What something costs may be known only afterwards: whoever has anything left may do it, and pays then.
    bool Has(const std::string& who, double most, double seconds, double now);
    void Pay(const std::string& who, double cost, double most, double seconds, double now);

  private:
    struct Bucket {
        double left = 0, at = 0, full = 0;  // full: when it can be forgotten
    };
    Bucket& Refill(const std::string& who, double most, double seconds, double now);
    std::unordered_map<std::string, Bucket> buckets_;
    size_t sweepAt_ = 1000;
};

}  // namespace Server
