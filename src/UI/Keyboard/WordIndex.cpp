/*
 * Builds a compact, read-only dictionary and answers two questions from it: how common a word is,
 * and which words continue a beginning. Collector gathers the coded words of the lists and sorts
 * them; the constructor then copies them without duplicates into one string, with parallel arrays
 * for where each begins and how it ranks. Find, a binary search over that order, serves both Rank
 * and LongerThan. The words passed to these must already be in the form that Code makes, since
 * they are compared byte by byte.
 */
#include "UI/Keyboard/WordIndex.h"

#include <algorithm>

namespace {

constexpr int32_t ExtraRank = 3000;
constexpr int32_t CommonUpTo = 40'000;  // of the ranks
constexpr size_t MostLookedAt = 4000;   // words for one answer

// A Russian letter has two bytes in UTF-8. Zero for everything that no word of the lists holds.
char CodeOf(unsigned char first, unsigned char second) {
    // Joins the payload bits of the two bytes: 0xD0 0xB0 gives 0x430, which becomes 0xE0 below.
    const int c = (first & 0x1F) << 6 | (second & 0x3F);
    // 0xE5 is also what "е" gets, so both spellings are one word in the index.
    if (c == 0x401 || c == 0x451) return '\xE5';                               // Ё, ё
    if (c >= 0x410 && c <= 0x42F) return static_cast<char>(c - 0x410 + 0xE0);  // А to Я
    if (c >= 0x430 && c <= 0x44F) return static_cast<char>(c - 0x430 + 0xE0);  // а to я
    return 0;
}

char CodeOf(char c) {
    if (c >= 'A' && c <= 'Z') return static_cast<char>(c - 'A' + 'a');
    return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-' ? c : '\0';
}

// A word on its way into the index.
struct Entry {
    // Eight bytes, the first letter highest and short words filled with zeros, so that comparing
    // numbers orders words as comparing their bytes would.
    uint64_t key;  // its first letters, to compare them at once
    uint32_t begin;
    uint32_t order;  // of the same word the first one counts
    int32_t rank;
    uint8_t length;
};

class Collector {
  public:
    void Add(std::string_view word, int32_t rank) {
        const std::string code = WordIndex::Code(word);
        // Entry keeps the length in one byte, so a longer code is left out, as is a word with a
        // foreign character.
        if (code.empty() || code.size() > UINT8_MAX) return;
        uint64_t key = 0;
        for (size_t i = 0; i < 8; i++) key = key << 8 | (i < code.size() ? static_cast<uint8_t>(code[i]) : 0);
        entries.push_back({key, static_cast<uint32_t>(letters.size()), static_cast<uint32_t>(entries.size()),
                           rank, static_cast<uint8_t>(code.size())});
        letters += code;
    }
    // The rank grows with every line, even one that Add rejects. With a step of 2 the third line
    // has rank 4.
    void AddLines(std::string_view text, int32_t step) {
        for (int32_t rank = 0; !text.empty(); rank += step) {
            std::string_view line = text.substr(0, text.find('\n'));
            // The last line may have no line break; the minimum keeps the cut within the text.
            text.remove_prefix(std::min(line.size() + 1, text.size()));
            while (!line.empty() && static_cast<unsigned char>(line.back()) <= ' ') line.remove_suffix(1);
            while (!line.empty() && static_cast<unsigned char>(line.front()) <= ' ') line.remove_prefix(1);
            Add(line, rank);
        }
    }
    // The view points into letters, so it must not be kept across another Add.
    std::string_view WordOf(const Entry& entry) const {
        return std::string_view(letters).substr(entry.begin, entry.length);
    }
    // Equal words end up side by side in the order they were added, which the removal of
    // duplicates in the constructor relies on.
    void Sort() {
        std::sort(entries.begin(), entries.end(), [this](const Entry& a, const Entry& b) {
            if (a.key != b.key) return a.key < b.key;
            const int order = WordOf(a).compare(WordOf(b));
            return order != 0 ? order < 0 : a.order < b.order;
        });
    }

    std::vector<Entry> entries;
    std::string letters;
};

}  // namespace

std::string WordIndex::Code(std::string_view word) {
    std::string code;
    for (size_t i = 0; i < word.size(); i++) {
        const auto byte = static_cast<unsigned char>(word[i]);
        // A lead byte at the very end has no partner and goes to the one-byte form, which rejects
        // it and with it the whole word.
        const bool two = (byte & 0xE0) == 0xC0 && i + 1 < word.size();
        const char c = two ? CodeOf(byte, static_cast<unsigned char>(word[++i])) : CodeOf(word[i]);
        if (!c) return "";
        code += c;
    }
    return code;
}

std::string WordIndex::Word(std::string_view code) {
    std::string word;
    for (char c : code) {
        // The reverse of CodeOf: 0xF0 gives 0x440, written as 0xD1 0x80. Bytes below 0xE0 stand
        // for themselves.
        const int letter = static_cast<uint8_t>(c) - 0xE0 + 0x430;
        if (letter < 0x430)
            word += c;
        else
            word += {static_cast<char>(0xC0 | letter >> 6), static_cast<char>(0x80 | (letter & 0x3F))};
    }
    return word;
}

// The order of adding decides the rank of a word found twice: Russian list, English list, then
// extra. An extra word that a list already holds keeps the list's rank.
WordIndex::WordIndex(std::string_view russian, std::string_view english,
                     const std::vector<std::string>& extra) {
    Collector words;
    words.AddLines(russian, 1);
    words.AddLines(english, 2);  // the players write Russian
    for (auto& word : extra) words.Add(word, ExtraRank);
    words.Sort();

    letters_.reserve(words.letters.size());
    for (auto& entry : words.entries) {
        const std::string_view word = words.WordOf(entry);
        // The word kept last runs from its beginning to the present end of letters_.
        if (!ranks_.empty() && std::string_view(letters_).substr(begins_.back()) == word) continue;
        begins_.push_back(static_cast<uint32_t>(letters_.size()));
        ranks_.push_back(entry.rank);
        letters_ += word;
    }
    // One more beginning than there are words, so that At can take the length of the last one too.
    begins_.push_back(static_cast<uint32_t>(letters_.size()));
    for (uint32_t i = 0; i < ranks_.size(); i++)
        if (ranks_[i] < CommonUpTo) common_.push_back(i);
    // A Russian and an English word can share a rank; a stable sort leaves those in alphabetical
    // order.
    std::stable_sort(common_.begin(), common_.end(), [&](auto a, auto b) { return ranks_[a] < ranks_[b]; });
}

std::string_view WordIndex::At(size_t i) const {
    return std::string_view(letters_).substr(begins_[i], begins_[i + 1] - begins_[i]);
}

// Returns the number of words when all of them come before the code, so callers must check before
// using At.
size_t WordIndex::Find(std::string_view code) const {
    size_t low = 0, high = ranks_.size();
    while (low < high) {
        const size_t middle = (low + high) / 2;
        if (At(middle) < code)
            low = middle + 1;
        else
            high = middle;
    }
    return low;
}

int32_t WordIndex::Rank(std::string_view code) const {
    const size_t i = Find(code);
    return i < ranks_.size() && At(i) == code ? ranks_[i] : Unknown;
}

// Words with a common beginning lie together, from begin up to end; the beginning itself is
// skipped if it is a word.
std::vector<WordIndex::Ranked> WordIndex::LongerThan(std::string_view beginning, size_t max) const {
    size_t begin = Find(beginning);
    if (begin < ranks_.size() && At(begin) == beginning) begin++;
    const size_t end =
        Find(std::string(beginning) + std::string(3, LastRussian));  // no word goes on with "яяя"
    std::vector<uint32_t> found;
    if (end - begin <= MostLookedAt) {
        for (size_t i = begin; i < end; i++) found.push_back(static_cast<uint32_t>(i));
        // Only the first max places need sorting, which spares the rest of up to 4000 words.
        const auto middle = found.begin() + static_cast<std::ptrdiff_t>(std::min(max, found.size()));
        std::partial_sort(found.begin(), middle, found.end(), [&](uint32_t a, uint32_t b) {
            return ranks_[a] != ranks_[b] ? ranks_[a] < ranks_[b] : a < b;
        });
    } else {
        // So many words begin like this that the common ones will do.
        for (size_t at = 0; at < common_.size() && found.size() < max; at++)
            if (common_[at] >= begin && common_[at] < end) found.push_back(common_[at]);
    }
    std::vector<Ranked> words;
    for (size_t i = 0; i < std::min(found.size(), max); i++)
        words.push_back({std::string(At(found[i])), ranks_[found[i]]});
    return words;
}
