// Random: chance. The shared one is unseeded; a seeded one repeats exactly on every device, so that
// two players see the same race, the same wallpaper and the same salute.
#pragma once
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace Engine {

class Random {
  public:
    Random();  // from the machine's entropy
    explicit Random(int32_t seed);

    double Sample();                          // [0, 1)
    int32_t Next();                           // [0, 2147483647)
    int32_t Next(int32_t n);                  // [0, n); 0 when n < 1
    int32_t Range(int32_t from, int32_t to);  // [from, to); from when to <= from
    float Range(float from, float to);        // both ends included
    template <class T>
    const T& Pick(const std::vector<T>& from) {
        return from.at(static_cast<size_t>(Next(int32_t(from.size()))));
    }
    template <class T>
    std::vector<T> Shuffled(std::vector<T> list) {
        for (int32_t i = int32_t(list.size()) - 1; i > 0; i--)
            std::swap(list[size_t(i)], list[size_t(Next(i + 1))]);
        return list;
    }

    static Random& Shared();

  private:
    int32_t Draw();
    int32_t table_[56] = {};
    int first_ = 0, second_ = 21;
};

}  // namespace Engine
