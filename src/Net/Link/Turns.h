// Turns: pictures come one at a time, and more as long as they come quickly. All at once they would share a thin line
// until none of them is there in time, and every page would wait behind them.
//
//     Net::Turns turns;  // whoever plays
//
//     Net::Turns::Turn turn(turns, key, order);
//     co_await Until(&turn);  // it lasts as long as `turn` does
//
// The highest order comes first, and among equals who asked first. Without a connection everybody waits.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "Engine/Clock.h"
#include "Net/Link/Net.h"

namespace Net {

class Turns {
  public:
    class Turn {
      public:
        Turn(Turns& all, std::string key, int64_t order) : all_(all), key_(std::move(key)), order_(order) {
            all_.waiting_.push_back(this);
        }
        ~Turn() { begun_ < 0 ? void(std::erase(all_.waiting_, this)) : all_.End(*this); }
        Turn(const Turn&) = delete;
        bool Done() {  // it has come
            all_.Begin();
            return begun_ >= 0;
        }

      private:
        friend Turns;
        Turns& all_;
        const std::string key_;
        int64_t order_;
        double begun_ = -1;
    };

    void Move(const std::string& key, int64_t order) {  // somebody has asked for the same once more
        for (auto* turn : waiting_)
            if (turn->key_ == key) turn->order_ = order;
    }

  private:
    void Begin() {
        while (underWay_ < atOnce_ && !waiting_.empty() && Ready()) {
            const auto next = std::ranges::max_element(waiting_, {}, &Turn::order_);
            (*next)->begun_ = Engine::Clock::Monotonic();
            waiting_.erase(next);
            underWay_++;
        }
    }
    void End(const Turn& turn) {
        constexpr double quick = 1;  // seconds
        constexpr int most = 16;
        atOnce_ = Engine::Clock::Monotonic() - turn.begun_ < quick ? std::min(atOnce_ + 1, most) : 1;
        underWay_--;
    }

    std::vector<Turn*> waiting_;
    int underWay_ = 0, atOnce_ = 1;
};

}  // namespace Net
