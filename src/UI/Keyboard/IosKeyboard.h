// IosKeyboard: the phone's own keyboard. There is one, and it edits one field at a time.
//
// Meanwhile the field does not edit itself: the keyboard keeps the caret, shows the text in the field's place
// (KbDisplay) and writes every new text back through SetText, so the field's onChange hears of each key.
#pragma once
#include <string>

#include "UI/Keyboard/PhoneInput.h"
#include "UI/U.h"

namespace IosKeyboard {

void Open(Ref<PhoneInput> f);
void Close();  // ends the edit; the keyboard slides away
bool IsOpen();
Ref<PhoneInput> Active();  // the edited field, or none
bool IsEditing(Ref<PhoneInput> f);
float Height();  // of the whole keyboard, in units of the phone's screen

// Editing, for keys of every kind
bool Insert(const std::string& s);  // as a key of the screen types it; whether the text took it
void Paste(std::string text);       // as much of it as there is room for
void Backspace();
void MoveCursor(int n);  // so many characters; negative = to the left
void Return();
void OnHwChar(const std::string& c);  // a character of a hardware keyboard, or "\b", "\n", "\x1b"
bool Allowed(const PhoneInput& f, const std::string& s);

// Makes room for a keyboard that covers the lowest h units of the phone's screen, and takes it back.
void LiftBy(Ref<PhoneInput> f, float h);
void Unlift(Ref<PhoneInput> f);

void Install();  // connects it to the phone

}  // namespace IosKeyboard
