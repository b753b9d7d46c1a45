// make_words SOURCES OUT: writes the word lists of the phone's keyboard, OUT/ru.txt and OUT/en.txt, a word a
// line, the most common first. SOURCES holds the most common words; the rest comes from the machine's own
// dictionaries. Without those the lists are short.
#include <algorithm>
#include <climits>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <string>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "Engine/Strings.h"

namespace fs = std::filesystem;
using namespace Engine;
using Units = std::u16string;  // every letter is one unit
using Lines = std::vector<std::string>;

static const std::string Hunspell = "/usr/share/hunspell/ru_RU", Scowl = "/usr/share/dict/scowl";

static Lines Read(const fs::path& file) {
    Lines lines;
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    return lines;
}

// Words in the order in which they were added, each once.
class List {
  public:
    void Add(const std::string& word) {
        if (seen_.insert(word).second) words_.push_back(word);
    }
    bool Write(const fs::path& file) const {
        std::ofstream out(file);
        for (auto& word : words_) out << word << '\n';
        return bool(out.flush());
    }

  private:
    std::unordered_set<std::string> seen_;
    Lines words_;
};

// --- Russian: every form of every word ---

// A rule of a hunspell affix file: takes the end off a word that matches the condition and puts another on.
struct Suffix {
    Units strip, add;
    std::vector<Units> condition;  // one for each last letter: those allowed, or "^" and those forbidden

    bool Fits(const Units& word) const {
        if (word.size() < condition.size() || !word.ends_with(strip)) return false;
        const size_t begin = word.size() - condition.size();
        for (size_t i = 0; i < condition.size(); i++) {
            const bool forbids = condition[i][0] == u'^';
            if ((condition[i].find(word[begin + i]) != Units::npos) == forbids) return false;
        }
        return true;
    }
    Units operator()(const Units& word) const { return word.substr(0, word.size() - strip.size()) + add; }
};

// "[^ая]ть" in letters: "^ая", "т", "ь"
static std::vector<Units> Condition(const Units& text) {
    std::vector<Units> condition;
    for (size_t i = 0; i < text.size() && text != u"."; i++) {
        if (text[i] != u'[') {
            condition.push_back(text.substr(i, 1));
            continue;
        }
        const size_t end = text.find(u']', i);
        condition.push_back(text.substr(i + 1, end - i - 1));
        i = end;
    }
    return condition;
}

// Lines "SFX flag strip add condition"; "0" stands for nothing.
static std::map<char, std::vector<Suffix>> ReadSuffixes() {
    std::map<char, std::vector<Suffix>> suffixes;
    for (auto& line : Read(Hunspell + ".aff")) {
        Lines parts = Strings::Split(line, " ");
        std::erase(parts, "");
        if (parts.size() < 5 || parts[0] != "SFX") continue;
        const auto units = [&](size_t i) { return parts[i] == "0" ? Units() : Strings::ToUnits(parts[i]); };
        suffixes[parts[1][0]].push_back({units(2), units(3), Condition(units(4))});
    }
    return suffixes;
}

// A word with all its forms, from "слово/flags".
static Lines Forms(const std::string& line, const std::map<char, std::vector<Suffix>>& suffixes) {
    const size_t slash = std::min(line.find('/'), line.size());
    const Units word = Strings::ToUnits(line.substr(0, slash));
    Lines forms{Strings::Lower(line.substr(0, slash))};
    for (size_t i = slash + 1; i < line.size(); i++)
        if (auto rules = suffixes.find(line[i]); rules != suffixes.end())
            for (auto& suffix : rules->second)
                if (suffix.Fits(word)) forms.push_back(Strings::Lower(Strings::FromUnits(suffix(word))));
    return forms;
}

// What players of this game write about comes after the most common words.
static List Russian(const Lines& common, const Lines& game) {
    constexpr size_t beforeGame = 3000;
    List list;
    const auto suffixes = ReadSuffixes();
    std::unordered_map<std::string, int> rank;
    for (auto& word : common) {
        if (rank.size() == beforeGame)
            for (auto& line : game)
                for (auto& form : Forms(line, suffixes)) list.Add(form);
        rank.emplace(word, int(rank.size()));
        list.Add(word);
    }
    // A word is as common as the second of its forms: the most common one may be another word's ("просто").
    struct Entry {
        int first = INT_MAX, second = INT_MAX;
        Lines forms;
        auto Key() const {
            return std::tuple(second, first, forms[0].size());
        }  // of rare words the short ones
    };
    std::vector<Entry> entries;
    Lines dictionary = Read(Hunspell + ".dic");
    if (!dictionary.empty()) dictionary.erase(dictionary.begin());  // their number
    for (auto& line : dictionary) {
        Entry entry{.forms = Forms(line, suffixes)};
        for (auto& form : entry.forms) {
            const auto found = rank.find(form);
            if (found == rank.end() || found->second == entry.first) continue;
            entry.second = std::min(entry.second, std::max(entry.first, found->second));
            entry.first = std::min(entry.first, found->second);
        }
        entries.push_back(std::move(entry));
    }
    std::stable_sort(entries.begin(), entries.end(), [](auto& a, auto& b) { return a.Key() < b.Key(); });
    for (auto& entry : entries)
        for (auto& form : entry.forms) list.Add(form);
    return list;
}

// --- English: size class after size class ---

static List English(const Lines& common) {
    List list;
    for (auto& word : common) list.Add(word);
    for (const char* size : {"10", "20", "35", "40", "50", "55", "60", "70"})
        for (const char* kind : {"english-words", "american-words", "english-upper", "english-proper-names"})
            for (std::string word : Read(Scowl + "/" + kind + "." + size)) {
                for (char& c : word)
                    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
                if (std::all_of(word.begin(), word.end(), [](char c) { return c >= 'a' && c <= 'z'; }))
                    list.Add(word);
            }
    return list;
}

int main(int count, char** values) {
    if (count != 3) return 2;
    const fs::path sources = values[1], out = values[2];
    fs::create_directories(out);
    if (!fs::exists(Hunspell + ".dic") || !fs::exists(Scowl))
        std::cerr << "The keyboard knows only the most common words: install hunspell-ru and scowl.\n";
    const bool written =
        Russian(Read(sources / "russian.txt"), Read(sources / "game.txt")).Write(out / "ru.txt") &&
        English(Read(sources / "english.txt")).Write(out / "en.txt");
    return written ? 0 : 1;
}
