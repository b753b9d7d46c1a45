#include "Engine/Random.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using Engine::Random;

constexpr int64_t M = 2147483647;

std::vector<int64_t> Draw(Random& random, size_t count) {
    std::vector<int64_t> numbers(count);
    for (auto& number : numbers) number = random.Next();
    return numbers;
}

// How many of the numbers follow from those before them, as a table of 55 makes them
int Foreseen(const std::vector<int64_t>& numbers) {
    int foreseen = 0;
    for (size_t i = 55; i < numbers.size(); i++)
        foreseen += (numbers[i - 55] - numbers[i - 34] + M) % M == numbers[i];
    return foreseen;
}

}  // namespace

TEST(Random, RepeatsWithASeedOnEveryDevice) {
    Random seven(7);
    EXPECT_EQ(Draw(seven, 3), (std::vector<int64_t>{822959691, 1871007331, 1419354884}));
    EXPECT_GT(Foreseen(Draw(seven, 1000)), 900);
}

TEST(Random, IsNotForeseenWithoutOne) {
    Random unseeded;
    for (auto* random : {&unseeded, &Random::Shared()}) {
        const auto numbers = Draw(*random, 3000);  // more than are made at a time
        EXPECT_LT(Foreseen(numbers), 3);
        EXPECT_EQ(std::ranges::count_if(numbers, [](auto n) { return n < 0 || n >= M; }), 0);
    }
    EXPECT_NE(Draw(unseeded, 3), Draw(unseeded, 3));
}
