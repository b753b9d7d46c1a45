// Spell: the word sense of the phone's keyboard, in Russian and English at once: suggestions for the word
// being typed, corrections of a finished one, and the words that the player taught it. Main thread.
//
// Until the index is ready, nothing is suggested or corrected and every word counts as known.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace Spell {

void Warm();  // begins to build the index, once; a worker does it
bool Ready();

std::vector<std::string> For(const std::string& word, size_t max);  // corrections, then longer words
std::string Correction(const std::string& word);  // to be put in its place unasked; "" = none
bool Known(const std::string& word);

// The player's own words outlive the program.
void Learn(const std::string& word);
void Forget(const std::string& word);
void ForgetAll();
int UserCount();

// The player's switches
bool Suggest();  // on at first
void SetSuggest(bool on);
bool AutoCorrect();  // off at first
void SetAutoCorrect(bool on);

// The parts of all that
std::string Norm(const std::string& word);  // lower case, "е" for "ё": the form in which words are compared
int32_t Rank(const std::string& n);         // of a normal form: the lower, the more common
struct Fix {
    std::string word;
    double score;
};
std::vector<Fix> Fixes(const std::string& n);  // known words one slip away, the best first
std::vector<std::string> Completions(const std::string& n, size_t max);
std::string Case(const std::string& typed, const std::string& w);  // w in the letter case of what was typed

}  // namespace Spell
