#include "Engine/Random.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "Engine/Crypto.h"

namespace Engine {
namespace {

constexpr int32_t M = 2147483647;

// a - b in wrapping 32-bit arithmetic, brought back above zero.
int32_t Minus(int32_t a, int32_t b) {
    auto v = static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
    return v < 0 ? v + M : v;
}

// Each number is drawn once: those that players have seen tell nothing of the next.
int32_t Unforeseen() {
    thread_local std::array<uint32_t, 1024> numbers;
    thread_local size_t drawn = numbers.size();
    if (drawn == numbers.size()) {
        const auto bytes = Crypto::RandomBytes(sizeof numbers);  // many at once, which is much faster
        std::memcpy(numbers.data(), bytes.data(), sizeof numbers);
        drawn = 0;
    }
    return static_cast<int32_t>(numbers[drawn++] % M);
}

}  // namespace

Random::Random() : second_(0) {}  // has no table

// Knuth's subtractive generator: a table of 55 numbers, each drawn as the difference of two others.
Random::Random(int32_t seed) {
    int32_t last = 161803398 - (seed == INT32_MIN ? M : std::abs(seed));
    table_[55] = last;
    int32_t next = 1;
    for (int i = 1; i < 55; i++) {
        int at = 21 * i % 55;
        table_[at] = next;
        next = Minus(last, next);
        last = table_[at];
    }
    for (int round = 0; round < 4; round++)
        for (int i = 1; i < 56; i++) table_[i] = Minus(table_[i], table_[1 + (i + 30) % 55]);
}

int32_t Random::Draw() {
    if (second_ == 0) return Unforeseen();
    if (++first_ > 55) first_ = 1;
    if (++second_ > 55) second_ = 1;
    int32_t v = Minus(table_[first_], table_[second_]);
    return table_[first_] = v == M ? M - 1 : v;
}

double Random::Sample() { return Draw() * (1.0 / M); }
int32_t Random::Next() { return Draw(); }
int32_t Random::Next(int32_t n) { return n < 1 ? 0 : static_cast<int32_t>(Sample() * n); }
int32_t Random::Range(int32_t from, int32_t to) {
    return to <= from ? from
                      : static_cast<int32_t>(from + static_cast<int64_t>(Sample() * (int64_t{to} - from)));
}
float Random::Range(float from, float to) {
    auto share = std::min(1.0, Draw() / static_cast<double>(M - 2));
    return from + (to - from) * static_cast<float>(share);
}

Random& Random::Shared() {
    static Random shared;
    return shared;
}

}  // namespace Engine
