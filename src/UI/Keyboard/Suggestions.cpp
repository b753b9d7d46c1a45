// The words offered above the keys while one is being typed in a free text.
#include "Engine/Strings.h"
#include "UI/Keyboard/Spell.h"
#include "UI/Keyboard/State.h"
#include "UI/Phone.h"

using namespace Engine;

namespace IosKeyboard {
namespace {

// The typed word itself, when it is offered, takes one of these places.
constexpr size_t MostOffered = 3;
constexpr float ForDone = 96;  // whoever is ready finds "Готово" where it was

ObjectRef sugBar;
// The word and whether the index was ready, joined by "|". That makes it non-empty after a
// showing, so an empty string means a bar that was just built.
std::string sugFor;  // what it shows now

struct Suggestion {
    std::string label, word;
    bool literal = false;  // what was typed, to be remembered
    bool best = false;     // what an automatic correction would take
};

// Puts the typed word first when it has two letters or more and Spell does not know it;
// corrections and longer words follow. With such a word at most two others fit, otherwise three.
std::vector<Suggestion> SuggestionsFor(const std::string& word) {
    std::vector<Suggestion> all;
    if (Strings::Length(word) > 1 && !Spell::Known(word)) all.push_back({"«" + word + "»", word, true});
    const std::string best = Spell::Correction(word);
    // Asks for a full set although the typed word may already hold a place; the size check below
    // drops the surplus.
    for (auto& other : Spell::For(word, MostOffered))
        if (all.size() < MostOffered) all.push_back({other, other, false, other == best});
    return all;
}

// ReplaceWord may refuse, and then nothing is learned. A suggestion that is not literal ends with
// the replacement.
void Use(const Suggestion& suggestion) {
    if (!s.active) return;
    if (!ReplaceWord(suggestion.word)) return;
    if (!suggestion.literal) return;
    Spell::Learn(suggestion.word);
    Phone::I->Toast("Слово «" + suggestion.word + "» запомнено");
    Refresh();
}

void Cell(const Suggestion& suggestion, size_t i, float w) {
    auto cell = U::New("S", sugBar);
    U::Place(cell, 0, 0.5f, w * static_cast<float>(i), 0, w, Bar);
    if (suggestion.best) U::Stretch(U::Img(cell, U::A(White, 0.09f), 8, "Hi"), 4, 5, 4, 5);
    auto label = U::TxtW(cell, suggestion.label, 15, White, Align::MiddleCenter,
                         suggestion.best ? U::Wt::SemiBold : U::Wt::Regular);
    label->SetBestFit(10, 15);
    U::Stretch(label, 6, 0, 6, 0);
    if (suggestion.literal)
        U::Stretch(U::TxtW(cell, "запомнить", 9, Sub, Align::LowerCenter, U::Wt::Medium), 0, 1, 0, 0);
    if (i > 0) U::Place(U::Img(cell, U::A(White, 0.12f), 0, "Sep"), 0, 0.5f, 0, 0, 1, 20);
    // The callback keeps its own copy, because the list that the suggestion comes from ends with
    // ShowSuggestions.
    U::Clickable(cell, [suggestion] { Use(suggestion); });
}

}  // namespace

void BuildSuggestions() {
    sugFor.clear();
    sugBar = U::TopStrip(U::New("Suggest", s.panel), 1, Bar - 1, 0, ForDone);
    auto bg = U::Img(sugBar, BgC, 0, "Bg");
    U::Stretch(bg);
    bg->SetTouchable(true);
    sugBar->SetActive(false);
}

// Rebuilds the cells only when the word or the readiness of the index differs from what is shown,
// so repeated calls cost little.
void ShowSuggestions() {
    if (!sugBar) return;
    const Moment now = Now();
    const bool wanted = s.mode != Page::Numbers && s.active && Spelled(*s.active);
    const std::string word = wanted ? WordAt(now).word : "";
    // Readiness is part of the key: a word looked up too early is looked up again once the index
    // can answer.
    const std::string key = word + "|" + (Spell::Ready() ? "True" : "False");
    if (key == sugFor) return;
    // The first child is the background and stays; the loop removes the cells behind it.
    sugFor = key;
    while (sugBar->ChildCount() > 1) sugBar->Child(1)->Destroy();
    const auto suggestions = word.empty() ? std::vector<Suggestion>() : SuggestionsFor(word);
    sugBar->SetActive(!suggestions.empty());
    for (size_t i = 0; i < suggestions.size(); i++)
        Cell(suggestions[i], i, (s.W - ForDone) / static_cast<float>(suggestions.size()));
}

}  // namespace IosKeyboard
