/*
 * Finds what a typed word may have been meant to be: For gives several suggestions, Correction a
 * single replacement or nothing. Both work on the form that Norm makes and ask the WordIndex as
 * well as the player's learned words. Warm has a Worker build the index and Ready takes it over;
 * until then Known accepts every word, and For and Correction stay silent. Inside the index a
 * letter is one byte, so words pass through WordIndex::Code on the way in and WordIndex::Word on
 * the way out.
 */
#include "UI/Keyboard/Spell.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <memory>

#include "Engine/Prefs.h"
#include "Engine/Resources.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Tables/Data.h"
#include "UI/Keyboard/WordIndex.h"

using namespace Engine;

namespace Spell {
namespace {

// A lower rank comes first. At this one a learned word goes before the rarer words of the index
// and stays well within the limit in Correction.
constexpr int32_t LearnedRank = 1500;
constexpr size_t MostStored = 3000;  // learned words

// --- The index ---

using Index = std::unique_ptr<WordIndex>;
Index index;
Engine::Job<Index> loading;
bool started = false;

// What the game's cars are called.
std::vector<std::string> CarWords() {
    std::vector<std::string> words;
    for (auto& car : Data::Cars()) {
        std::string name = car.name;
        // Marks become spaces, so a name with a hyphen gives two words, and single letters are
        // then dropped.
        for (const char* mark : {"-", "«", "»", "(", ")"}) name = Strings::Replace(name, mark, " ");
        for (auto& word : Strings::Split(name, " "))
            if (Strings::Length(word) >= 2) words.push_back(word);
    }
    return words;
}

// --- The player's words ---

// Normal form and the number of its addition. They have nothing to do with the index, so they may change
// while that is still being built.
std::map<std::string, int, std::less<>>& User() {
    // Read from the preferences once, at the first use. The numbers follow the order of the stored
    // lines, which Store keeps, so the age of a word survives a restart. A word stored twice
    // counts once.
    static auto words = [] {
        std::map<std::string, int, std::less<>> stored;
        for (auto& word : Strings::Split(Prefs::Text("kb_words"), "\n"))
            if (!word.empty()) stored.emplace(Norm(word), static_cast<int>(stored.size()));
        return stored;
    }();
    return words;
}

void Store() {
    std::vector<std::pair<int, std::string>> words;
    for (auto& [word, number] : User()) words.emplace_back(number, word);
    std::sort(words.begin(), words.end());
    std::string text;
    // Sorted by number, the oldest come first and are the ones left out: of 3100 words the first
    // 100 are not written. The map still has them until the program ends.
    for (size_t i = words.size() - std::min(words.size(), MostStored); i < words.size(); i++)
        text += (text.empty() ? "" : "\n") + words[i].second;
    Prefs::Set("kb_words", text);
    Prefs::SaveSoon();
}

void Switch(const char* key, bool on) {
    Prefs::Set(key, on ? 1 : 0);
    Prefs::SaveSoon();
}

// --- Letters ---

bool IsWord(const std::vector<char32_t>& letters) {
    return std::all_of(letters.begin(), letters.end(),
                       [](char32_t c) { return Strings::IsLetter(c) || c == '-'; });
}

// Whether two letters (in the index's code) lie beside each other on a keyboard.
bool Near(char a, char b) {
    struct Place {
        int layout = -1, row = 0, column = 0;
    };
    // A table by the code of a letter; what is on no key keeps layout -1 and is near nothing.
    // Diagonals count: q (row 0, column 0) is near s (1, 1) but not near d (1, 2). Letters of
    // different layouts are never near.
    static const auto places = [] {
        std::vector<Place> all(256);
        const std::vector<std::vector<const char*>> layouts{{"йцукенгшщзх", "фывапролджэ", "ячсмитьбю"},
                                                            {"qwertyuiop", "asdfghjkl", "zxcvbnm"}};
        for (int layout = 0; layout < 2; layout++)
            for (int row = 0; row < 3; row++) {
                int column = 0;
                for (char c : WordIndex::Code(layouts[size_t(layout)][size_t(row)]))
                    all[uint8_t(c)] = {layout, row, column++};
            }
        return all;
    }();
    const Place &p = places[uint8_t(a)], &q = places[uint8_t(b)];
    return a != b && p.layout >= 0 && p.layout == q.layout && std::abs(p.row - q.row) <= 1 &&
           std::abs(p.column - q.column) <= 1;
}

std::string Alphabet(const std::string& code) {
    const bool english = std::any_of(code.begin(), code.end(), [](char c) { return c >= 'a' && c <= 'z'; });
    std::string letters;
    // c is an int because a byte could never go past 0xFF and end the loop. One Latin letter is
    // enough to make the whole word English.
    for (int c = english ? 'a' : uint8_t(WordIndex::FirstRussian); c <= (english ? 'z' : 0xFF); c++)
        letters += static_cast<char>(c);
    return letters;
}

int32_t RankOfCode(const std::string& code) {
    const int32_t rank = index ? index->Rank(code) : WordIndex::Unknown;
    // Without learned words the way back from code to text is spared, which Fixes would otherwise
    // go for each candidate that is no word.
    if (rank != WordIndex::Unknown || User().empty()) return rank;
    return User().contains(WordIndex::Word(code)) ? LearnedRank : WordIndex::Unknown;
}

}  // namespace

// --- Life ---

void Warm() {
    if (started) return;
    started = true;
    // CarWords runs here, in the caller, and the job gets its own copy of the list; only the
    // reading and the building are left to the Worker. A dictionary that cannot be read counts as
    // empty.
    loading = Worker::Start([extra = CarWords()] {
        const auto read = [](const char* path) { return Resources::TextFile(path).value_or(""); };
        return std::make_unique<WordIndex>(read("VendaroDict/ru"), read("VendaroDict/en"), extra);
    });
}

bool Ready() {
    // The result is taken over by whoever asks first after the job is done. If the job failed,
    // index stays null for good, as Warm does not start a second one.
    if (!index && loading.Done() && !loading.Failed()) index = loading.Take();
    return index != nullptr;
}

bool Suggest() { return Prefs::Number("kb_suggest", 1) == 1; }
void SetSuggest(bool on) { Switch("kb_suggest", on); }
bool AutoCorrect() { return Prefs::Number("kb_autocorrect2") == 1; }
void SetAutoCorrect(bool on) { Switch("kb_autocorrect2", on); }

// --- Learned words ---

void Learn(const std::string& word) {
    const std::string n = Norm(word);
    // Only letters and hyphens pass, so no learned word can hold the line break that separates
    // them in the preferences.
    if (Strings::Length(n) < 2 || !IsWord(Strings::CodePoints(n))) return;
    int last = 0;
    for (auto& [other, number] : User()) last = std::max(last, number);
    // A word that is there already keeps its number, and nothing is written.
    if (User().emplace(n, last + 1).second) Store();
}

void Forget(const std::string& word) {
    if (User().erase(Norm(word)) > 0) Store();
}

void ForgetAll() {
    User().clear();
    Prefs::Delete("kb_words");
    Prefs::SaveSoon();
}

int UserCount() { return static_cast<int>(User().size()); }

// --- Questions about a word ---

std::string Norm(const std::string& word) { return Strings::Replace(Strings::Lower(word), "ё", "е"); }

// Expects the form that Norm makes. A word for which the index has no code can only be a learned
// one.
int32_t Rank(const std::string& n) {
    const std::string code = WordIndex::Code(n);
    if (!code.empty()) return RankOfCode(code);
    return User().contains(n) ? LearnedRank : WordIndex::Unknown;
}

bool Known(const std::string& word) {
    // Without an index nothing can be called a mistake. Single letters and words with a digit are
    // never called one either.
    if (!Ready()) return true;
    const std::string n = Norm(word);
    const auto letters = Strings::CodePoints(n);
    return letters.size() <= 1 || std::any_of(letters.begin(), letters.end(), Strings::IsDigit) ||
           Rank(n) != WordIndex::Unknown;
}

// Tries each word one change away: a letter dropped, two neighbours swapped, one replaced, one
// added. For five English letters that is 5 + 4 + 130 + 156 = 295 lookups, so the work grows with
// the length. Expects the form that Norm makes.
std::vector<Fix> Fixes(const std::string& n) {
    struct Candidate {
        std::string code;
        double score;
    };
    std::vector<Candidate> found;
    const std::string code = WordIndex::Code(n), alphabet = Alphabet(code);
    const auto offer = [&](const std::string& candidate, double weight) {
        if (candidate.empty() || candidate == code) return;
        const int32_t rank = RankOfCode(candidate);
        if (rank == WordIndex::Unknown) return;
        // The lower, the better. At rank 950 a slip to a neighbouring key scores 1000 * 0.45 = 450
        // and a distant letter 2200. The 50 lets the weight count even at rank 0.
        const double score = (rank + 50.0) * weight;
        // Different changes may give the same word, as dropping either a of "aab" does; it is kept
        // once, with its best score.
        for (auto& other : found)
            if (other.code == candidate) {
                other.score = std::min(other.score, score);
                return;
            }
        found.push_back({candidate, score});
    };
    for (size_t i = 0; i < code.size(); i++) {
        std::string other = code;
        offer(other.erase(i, 1), 1.6);
        other = code;
        if (i + 1 < code.size()) {
            std::swap(other[i], other[i + 1]);
            offer(other, 0.6);
            other = code;
        }
        for (char c : alphabet) {
            // When c is the letter already there, the result is the word itself, which offer turns
            // away.
            other[i] = c;
            offer(other, Near(code[i], c) ? 0.45 : 2.2);
        }
    }
    // Up to and including the end, so that a missing last letter is found too. An empty code would
    // otherwise offer every single letter.
    for (size_t i = 0; i <= code.size() && !code.empty(); i++)
        for (char c : alphabet) offer(std::string(code).insert(i, 1, c), 1.4);

    std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.score < b.score; });
    std::vector<Fix> fixes;
    for (auto& candidate : found) fixes.push_back({WordIndex::Word(candidate.code), candidate.score});
    return fixes;
}

std::vector<std::string> Completions(const std::string& n, size_t max) {
    const std::string code = WordIndex::Code(n);
    std::vector<WordIndex::Ranked> found;
    if (index && !code.empty()) found = index->LongerThan(code, max);
    for (auto& word : found) word.code = WordIndex::Word(word.code);
    // upper_bound skips n itself. The map is in order, so the words that begin with n lie together
    // and the first other one ends the search.
    for (auto at = User().upper_bound(n); at != User().end() && at->first.starts_with(n); ++at)
        found.push_back({at->first, LearnedRank});
    std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.rank < b.rank; });
    std::vector<std::string> words;
    for (size_t i = 0; i < std::min(max, found.size()); i++) words.push_back(found[i].code);
    return words;
}

std::string Case(const std::string& typed, const std::string& w) {
    const auto letters = Strings::CodePoints(typed);
    const auto upper = [](char32_t c) { return Strings::IsUpper(c) || !Strings::IsLetter(c); };
    // A single capital is not taken for capitals throughout, as it may just begin a sentence: it
    // goes on to the last line, which raises only the first letter of w.
    if (letters.size() > 1 && std::all_of(letters.begin(), letters.end(), upper)) return Strings::Upper(w);
    if (letters.empty() || !Strings::IsUpper(letters[0])) return w;
    return Strings::Upper(Strings::Cut(w, 1)) + Strings::Part(w, 1);
}

// --- Answers for the keyboard ---

std::string Correction(const std::string& word) {
    // Stricter than For, since this replaces what was typed. Left alone are very short and very
    // long words, those with a capital after the first letter, and those whose best fix is itself
    // rare. Under five letters the best must also lead clearly: scores of 450 and 500 give
    // nothing, as 500 is below 562.5.
    const auto letters = Strings::CodePoints(word);
    if (!Ready() || !AutoCorrect() || letters.size() < 3 || letters.size() > 24 || !IsWord(letters))
        return "";
    if (std::any_of(letters.begin() + 1, letters.end(), Strings::IsUpper) || Known(word)) return "";
    const auto fixes = Fixes(Norm(word));
    if (fixes.empty() || Rank(fixes[0].word) > 40'000) return "";
    // Of a short word two corrections may be equally good.
    if (letters.size() < 5 && fixes.size() > 1 && fixes[1].score < 1.25 * fixes[0].score) return "";
    return Case(word, fixes[0].word);
}

std::vector<std::string> For(const std::string& word, size_t max) {
    const auto letters = Strings::CodePoints(word);
    if (!Ready() || !Suggest() || std::none_of(letters.begin(), letters.end(), Strings::IsLetter)) return {};
    std::vector<std::string> words;
    const std::string n = Norm(word);
    // Fixes come first and may fill the list; completions get the places that remain.
    if (!Known(word) && letters.size() > 1)
        for (auto& fix : Fixes(n))
            if (words.size() < max) words.push_back(Case(word, fix.word));
    for (auto& longer : Completions(n, max)) {
        // Compared in its final case, the form in which the fixes were stored, so a word found
        // both ways is offered once.
        const std::string cased = Case(word, longer);
        if (words.size() < max && std::find(words.begin(), words.end(), cased) == words.end())
            words.push_back(cased);
    }
    return words;
}

}  // namespace Spell
