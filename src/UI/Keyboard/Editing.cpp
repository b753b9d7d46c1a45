// What typing does to the text. Places in it are counted in 16-bit units.
#include <algorithm>

#include "Engine/Strings.h"
#include "UI/Keyboard/KbDisplay.h"
#include "UI/Keyboard/State.h"
#include "UI/Phone.h"
#include "UI/Sfx.h"

using namespace Engine;
using Content = InputField::Content;

namespace IosKeyboard {
namespace {

// The field gets a new text. The caret stands before the tail, whatever the field or its listener made of the
// rest. False when the field has not taken it.
bool Write(const std::string& head, const std::string& tail) {
    auto f = s.active;
    const std::string before = f->GetText();
    f->SetText(head + tail);
    if (!f) return true;  // its listener closed the page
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

bool Full(const PhoneInput& f, const std::string& addition) {
    if (f.limit <= 0 || Strings::Length(f.GetText()) + Strings::Length(addition) <= f.limit) return false;
    Phone::I->Toast("Не больше " + std::to_string(f.limit) + " символов", true);
    return true;
}

void CapitalAtSentenceStart() {
    if (s.shift == Shift::Off && AutoCap()) SetShift(Shift::Once);
}

}  // namespace

int32_t Cur(const std::string& text) { return std::clamp(s.cur, 0, Strings::Length(text)); }

Moment Now() {
    if (!s.active) return {};
    const std::string& text = s.active->GetText();
    return {text, Cur(text)};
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
    if (!f || text.empty() || !Allowed(*f, text) || Full(*f, text)) return false;
    const Moment now = Now();
    const bool taken = Write(Head(now) + text, Tail(now));
    Refresh();
    return taken;
}

bool Insert(const std::string& text) {
    if (!Type(text)) return false;
    if (s.shift == Shift::Once && HasLetter(text)) SetShift(Shift::Off);
    if (text == " ") CapitalAtSentenceStart();
    return true;
}

void ReplaceTyped(const std::string& another) {
    const Moment now = Now();
    if (!s.active || now.caret == 0) return;
    Write(Strings::WithoutLastGrapheme(Head(now)) + another, Tail(now));
    if (s.shift == Shift::Once) SetShift(Shift::Off);
    Refresh();
}

void Paste(std::string text) {
    auto f = s.active;
    if (!f) return;
    if (f->limit > 0) {
        const int32_t room = f->limit - Strings::Length(f->GetText());
        std::string fitting;
        for (auto& character : Strings::Graphemes(text)) {  // no emoji is halved
            if (Strings::Length(fitting) + Strings::Length(character) > room) break;
            fitting += character;
        }
        text = fitting;
    }
    if (f->content == Content::Whole) std::erase_if(text, [](char c) { return c < '0' || c > '9'; });
    Type(text);
}

void Backspace() {
    if (!s.active) return;
    const Moment now = Now();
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
    if (end == before.npos) return before.empty();
    const char last = before[end];
    return before.back() == ' ' && (last == '.' || last == '!' || last == '?');
}

void PlaceCaret(int32_t index) {
    s.cur = index;
    Refresh();
}

void MoveCursor(int n) {
    if (n == 0 || !s.active) return;
    const Moment now = Now();
    int32_t to = now.caret;
    if (n < 0) {
        const auto before = Strings::Graphemes(Head(now));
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
    auto act = f->onReturn;
    if (!act) return Close();
    act();
    if (!s.active) return;
    s.cur = Strings::Length(s.active->GetText());
    CapitalAtSentenceStart();  // a message was sent, and the next one begins
    Refresh();
}

// Keys of a hardware keyboard bring their own case.
void OnHwChar(const std::string& c) {
    if (!s.active || c.empty()) return;
    if (c == "\b") return Backspace();
    if (c == "\n" || c == "\r") return Return();
    if (c == "\x1b") return Close();
    if (static_cast<unsigned char>(c[0]) < ' ') return;
    Type(c);
    if (s.shift == Shift::Once) SetShift(Shift::Off);
}

void Refresh() {
    if (!s.active || !s.display) return;
    const Moment now = Now();
    s.cur = now.caret;
    s.display->Show(now.text, now.caret);
}

}  // namespace IosKeyboard
