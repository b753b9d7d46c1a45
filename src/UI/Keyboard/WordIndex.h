// WordIndex: the words that the keyboard knows, in alphabetical order, each with its rank: the lower, the
// more common. A million and a half of them fit, because a letter takes one byte (Code).
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class WordIndex {
  public:
    static constexpr int32_t Unknown = INT32_MAX;

    // The normal form of a word, a byte a letter: lower case, "е" for "ё". Empty when it has other letters
    // than Russian and English ones, digits and "-".
    static std::string Code(std::string_view word);
    static std::string Word(std::string_view code);
    static constexpr char FirstRussian = '\xE0', LastRussian = '\xFF';  // "а" and "я"

    // Lists of one word a line, most common first.
    WordIndex(std::string_view russian, std::string_view english, const std::vector<std::string>& extra);

    int32_t Rank(std::string_view code) const;
    struct Ranked {
        std::string code;
        int32_t rank;
    };
    std::vector<Ranked> LongerThan(std::string_view beginning, size_t max) const;  // the most common first
    size_t Size() const { return ranks_.size(); }

  private:
    std::string_view At(size_t i) const;
    size_t Find(std::string_view code) const;  // the first word that is not before it

    std::string letters_;           // of all words, one after another
    std::vector<uint32_t> begins_;  // of each in them, and the end
    std::vector<int32_t> ranks_;
    std::vector<uint32_t> common_;  // numbers of the common words, by rank
};
