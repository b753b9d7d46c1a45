// What the files of the keyboard share.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "Engine/Canvas.h"
#include "Engine/Input.h"
#include "UI/Keyboard/IosKeyboard.h"

class KbDisplay;

namespace IosKeyboard {

enum class Page { Letters, Symbols, MoreSymbols, Numbers };
enum class Shift { Off, Once, Lock };

// Units of the phone's screen
constexpr float Side = 3, Gap = 6, KeyH = 45, RowGap = 11, Bar = 40, PadT = 6;

inline const Color BgC = U::Hex("#1E1E21"), KeyC = U::Hex("#5B5B60"), FnC = U::Hex("#3A3A3E"),
                   KeyDown = U::Hex("#8A8A90"), Blue = U::Hex("#0A84FF"), TextC = Engine::White,
                   Sub = U::Hex("#A1A1A6");

// A text and the place of its caret, in 16-bit units.
struct Moment {
    std::string text;
    int32_t caret = 0;
    bool operator==(const Moment&) const = default;
};

// An automatic correction, until the next edit or movement of the caret.
struct Corrected {
    int32_t at = 0;  // where the word begins
    std::string word, fix;
    Moment after;  // right after the correction
};

struct State {
    Ref<PhoneInput> active;
    Ref<KbDisplay> display;
    int32_t cur = 0;  // where the caret stands in the field's text, in 16-bit units
    std::optional<Corrected> lastAc;

    ObjectRef root, panel, keys;
    Ref<Engine::Group> keysCg;
    float H = 0, W = 0;

    Page mode = Page::Letters;
    bool en = false;
    Shift shift = Shift::Off;
};
extern State s;

// Building (IosKeyboard.cpp, Pages.cpp, Bar.cpp, Suggestions.cpp)
void BuildKeys();
void BuildBar();
void BuildSuggestions();
void ShowSuggestions();  // for the word before the caret
void Relabel();          // the letters follow shift
void SetShift(Shift shift);

// Editing (Editing.cpp)
Moment Now();
bool Type(const std::string& s);                // leaves shift alone
void ReplaceTyped(const std::string& another);  // the character before the caret
bool ReplaceWord(const std::string& another);   // the one before the caret, with a space behind it
void PlaceCaret(int32_t index);
void FollowText();                                  // something else changed it
void OnHwKey(const Engine::Input::Stroke& stroke);  // of a hardware keyboard, one without a character
void Refresh();                                     // shows the field's present text and caret

// What the text tells (Corrections.cpp, Editing.cpp)
struct WordPlace {
    int32_t start;
    std::string word;
};
WordPlace WordAt(const Moment& at);  // the word that ends at the caret
bool Spelled(const PhoneInput& f);   // free text: gets suggestions and corrections
bool AutoCap();                      // whether a sentence begins at the caret
// The correction of the last word, when that addition ends it.
std::optional<Corrected> CorrectionAt(const Moment& at, const std::string& addition);

}  // namespace IosKeyboard
