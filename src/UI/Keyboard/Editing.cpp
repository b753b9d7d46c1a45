// What typing does to the text. Places in it are counted in 16-bit units.
#include <algorithm>
#include <utility>

#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/KbDisplay.h"
#include "UI/Keyboard/Spell.h"
#include "UI/Keyboard/State.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Content = InputField::Content;

namespace IosKeyboard {
namespace {

// The field gets a new text. The caret stands before the tail, whatever the field or its listener made of the
// rest. False when the field has not taken it.
bool Write(const std::string& head, const std::string& tail) {
    // The Ref is copied because SetText runs the field's listener, which may end the edit and
    // clear s.active. The copy turns null only when the field itself is destroyed, and that is
    // what is tested after the call.
    auto f = s.active;
    s.lastAc.reset();
    const std::string before = f->GetText();
    f->SetText(head + tail);
    if (!f) return true;  // its listener closed the page
    // Counted from the end, since the field may have changed the part before the caret. If its
    // text is now 5 units long and the tail has 2, the caret stands at 3. A text shorter than the
    // tail puts it at 0.
    s.cur = std::max(0, Strings::Length(f->GetText()) - Strings::Length(tail));
    return f->GetText() != before;
}

std::string Head(const Moment& at) { return Strings::Cut(at.text, at.caret); }
std::string Tail(const Moment& at) { return Strings::Part(at.text, at.caret); }

bool HasLetter(const std::string& text) {
    for (char32_t c : Strings::CodePoints(text))
        if (Strings::IsLetter(c)) return true;
    return false;
}

// Whether a text of that length fits the field; if not, the player is told.
bool Fits(const PhoneInput& f, int32_t length) {
    // A limit of 0 or less means no limit at all. Lengths here are in 16-bit units, so one emoji
    // can use up two or more.
    if (f.limit <= 0 || length <= f.limit) return true;
    Phone::I->Toast("Не больше " + std::to_string(f.limit) + " символов", true);
    return false;
}

void CapitalAtSentenceStart() {
    if (s.shift == Shift::Off && AutoCap()) SetShift(Shift::Once);
}

}  // namespace

Moment Now() {
    if (!s.active) return {};
    const std::string& text = s.active->GetText();
    // The text may have been shortened from outside since the caret was placed, so it is brought
    // back into range before anything is cut there.
    return {text, std::clamp(s.cur, 0, Strings::Length(text))};
}

bool Allowed(const PhoneInput& f, const std::string& text) {
    const auto all = [&](auto fits) {
        const auto characters = Strings::CodePoints(text);
        return std::all_of(characters.begin(), characters.end(), fits);
    };
    switch (f.content) {
        case Content::Whole:
        case Content::Pin:
            return all(Strings::IsDigit);
        case Content::Decimal: {
            // The point is counted over the field and the addition together: "1.5" refuses another
            // ".", and a pasted "1.2.3" is refused even by an empty field.
            const std::string whole = f.GetText() + text;
            return all([](char32_t c) { return Strings::IsDigit(c) || c == '.'; }) &&
                   std::count(whole.begin(), whole.end(), '.') <= 1;
        }
        case Content::LettersAndDigits:
            return all([](char32_t c) { return Strings::IsLetter(c) || Strings::IsDigit(c); });
        default:
            return true;
    }
}

bool Type(const std::string& text) {
    auto f = s.active;
    if (!f || text.empty() || !Allowed(*f, text)) return false;
    const Moment now = Now();
    // This measures the text without a correction. CorrectionAt checks the limit for the corrected
    // one itself, and gives up the correction if it would not fit.
    if (!Fits(*f, Strings::Length(now.text + text))) return false;
    auto corrected = CorrectionAt(now, text);
    // A correction cuts the head back to where the word begins and puts the fix there. If "helo"
    // at place 0 becomes "hello", a space then makes the head "hello ".
    const std::string head = corrected ? Strings::Cut(now.text, corrected->at) + corrected->fix : Head(now);
    const bool taken = Write(head + text, Tail(now));
    if (corrected) {
        // Both lines must come after Write, which clears lastAc. The moment stored here is what
        // Backspace compares with, to know that nothing has happened since the correction.
        corrected->after = Now();
        s.lastAc = corrected;
    }
    Refresh();
    return taken;
}

bool Insert(const std::string& text) {
    if (!Type(text)) return false;
    // A single Shift is used up by a letter. A digit, a point or a space leaves it on for the
    // letter that follows.
    if (s.shift == Shift::Once && HasLetter(text)) SetShift(Shift::Off);
    if (text == " ") CapitalAtSentenceStart();
    return true;
}

void ReplaceTyped(const std::string& another) {
    const Moment now = Now();
    if (!s.active || now.caret == 0) return;
    // Swaps the last character before the caret for another, keeping what stands after it. A whole
    // grapheme goes, so an emoji made of several units is not cut in the middle.
    Write(Strings::WithoutLastGrapheme(Head(now)) + another, Tail(now));
    if (s.shift == Shift::Once) SetShift(Shift::Off);
    Refresh();
}

bool ReplaceWord(const std::string& another) {
    const Moment now = Now();
    const std::string head = Strings::Cut(now.text, WordAt(now).start) + another + " ";
    std::string tail = Tail(now);
    // The word brings its own space, so one that already follows the caret is dropped. Otherwise
    // choosing a word in the middle of a sentence would leave two.
    if (tail.starts_with(' ')) tail.erase(0, 1);
    if (!Fits(*s.active, Strings::Length(head + tail))) return false;
    Write(head, tail);
    if (s.shift == Shift::Once) SetShift(Shift::Off);
    Refresh();
    return true;
}

void Paste(std::string text) {
    auto f = s.active;
    if (!f) return;
    // First of all, so that "1 000 000 ₽" does not lose its last digits to the spaces. Two lines may hold two numbers.
    if (f->content == Content::Whole) {
        text = f->Accepted(text, 0);
        // Allowed takes nothing but digits in such a field, so a minus left in place would have
        // the whole text refused.
        std::erase(text, '-');
        if (text.empty()) return Phone::I->Toast("Вставить не получилось — введите число", true);
    } else {
        text = Strings::OneLine(text);
    }
    if (f->limit > 0) {
        const int32_t room = f->limit - Strings::Length(f->GetText());
        std::string fitting;
        for (auto& character : Strings::Graphemes(text)) {  // no emoji is halved
            // It stops at the first character that does not fit and does not look for a shorter
            // one behind it, so what goes in is an unbroken beginning. With no room left the
            // result is empty, and Type ignores it.
            if (Strings::Length(fitting) + Strings::Length(character) > room) break;
            fitting += character;
        }
        text = fitting;
    }
    Type(text);
}

// The word as it was typed comes back and is never corrected again; what ended it stays.
static void TakeBack(Corrected last) {  // a copy: writing forgets it
    const Moment& after = last.after;
    // With "helo" corrected to "hello" and ended by a space, at is 0, end is 5 and the caret is at
    // 6. The ending is then " ", and the text becomes "helo ".
    const int32_t end = last.at + Strings::Length(last.fix);
    const std::string ending = Strings::Part(after.text, end, after.caret - end), word = last.word;
    Write(Strings::Cut(after.text, last.at) + word + ending, Tail(after));
    Spell::Learn(word);
    Refresh();
}

void Backspace() {
    if (!s.active) return;
    const Moment now = Now();
    // Only the very first Backspace after a correction undoes it. Text and caret must both be as
    // the correction left them, and any write or placing of the caret forgets it.
    if (s.lastAc && s.lastAc->after == now) return TakeBack(*s.lastAc);
    if (now.caret == 0) return;
    Write(Strings::WithoutLastGrapheme(Head(now)), Tail(now));
    CapitalAtSentenceStart();
    Refresh();
}

bool AutoCap() {
    auto f = s.active;
    if (!f || !f->autoCap || f->content != Content::Standard) return false;
    const std::string before = Head(Now());
    const auto end = before.find_last_not_of(' ');
    // An empty text begins with a capital, one of spaces alone does not. After a sentence the
    // space is needed: "Да. " gives a capital, "Да." does not yet, so "3.5" or an address is left
    // alone.
    if (end == before.npos) return before.empty();
    const char last = before[end];
    return before.back() == ' ' && (last == '.' || last == '!' || last == '?');
}

void PlaceCaret(int32_t index) {
    // The index need not be in range: Refresh takes the clamped caret from Now and stores it back.
    s.cur = index;
    s.lastAc.reset();
    Refresh();
}

void MoveCursor(int n) {
    if (n == 0 || !s.active) return;
    const Moment now = Now();
    int32_t to = now.caret;
    if (n < 0) {
        const auto before = Strings::Graphemes(Head(now));
        // Steps over whole characters, while the caret is counted in units. With "ab" and a
        // two-unit emoji before it the caret is at 4, and n = -2 takes it to 2 and then to 1.
        // Either end of the text stops it early.
        for (size_t i = before.size(); i > 0 && n < 0; n++) to -= Strings::Length(before[--i]);
    } else {
        for (auto& character : Strings::Graphemes(Tail(now))) {
            if (n-- == 0) break;
            to += Strings::Length(character);
        }
    }
    if (to != now.caret) Sfx::Click();
    PlaceCaret(to);
}

void Return() {
    auto f = s.active;
    if (!f) return;
    s.lastAc.reset();
    // The action is copied out first, because running it may close the page and the field that
    // owns it. FollowText then looks at s.active afresh.
    auto act = f->onReturn;
    if (!act) return Close();
    act();
    FollowText();
}

void FollowText() {
    if (!s.active) return;
    PlaceCaret(Strings::Length(s.active->GetText()));
    CapitalAtSentenceStart();  // a message was sent, and the next one begins
}

// Keys of a hardware keyboard bring their own case.
void OnHwChar(const std::string& c) {
    if (!s.active || c.empty()) return;
    if (c == "\b") return Backspace();
    if (c == "\n" || c == "\r") return s.active->multiline ? void(Type("\n")) : Return();
    if (c == "\x1b") return Close();
    // The cast matters: in UTF-8 the bytes of Cyrillic letters are above 127, and as a signed char
    // they would be negative and pass for control characters.
    if (static_cast<unsigned char>(c[0]) < ' ' || c[0] == 127) return;     // another control character
    const bool point = c == "," && s.active->content == Content::Decimal;  // as on the keyboard of the screen
    Type(point ? "." : c);
    if (s.shift == Shift::Once) SetShift(Shift::Off);
}

// The keys that have no character.
void OnHwKey(const Input::Stroke& stroke) {
    const Moment now = Now();
    const int32_t end = Strings::Length(now.text);
    switch (stroke.key) {
        case Key::Left:
            return MoveCursor(-1);
        case Key::Right:
            return MoveCursor(1);
        case Key::Up:
        case Key::Down:
            if (!s.active->multiline) return;
            return PlaceCaret(s.active->IndexBelow(now.caret, stroke.key == Key::Up ? -1 : 1));
        case Key::Home:
            return PlaceCaret(0);
        case Key::End:
            return PlaceCaret(end);
        case Key::Delete:
            if (now.caret == end) return;
            // Deletes forwards by stepping over the next character and erasing backwards. The step
            // also forgets the last correction, so Backspace cannot take that back instead.
            MoveCursor(1);
            return Backspace();
        case Key::Tab:
            if (auto next = s.active->Next()) next->Focus();
            return;
        case Key::V:
            if (stroke.control) Paste(Device::Clipboard());
            return;
        default:
            return;
    }
}

void Refresh() {
    if (!s.active || !s.display) return;
    const Moment now = Now();
    s.cur = now.caret;
    s.display->Show(now.text, now.caret);
    ShowSuggestions();
}

}  // namespace IosKeyboard
