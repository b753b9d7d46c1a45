/*
 * Gives a field two ways of being edited, chosen by OwnKeyboard. With the phone's keyboard a tap
 * opens IosKeyboard and drags go to the scroll view around the field; with the system's, both are
 * left to InputField. A field that holds a sum filters what is entered in Accepted and groups the
 * digits only in what it draws, so value_ never contains the spaces.
 */
#include "UI/Keyboard/PhoneInput.h"

#include <algorithm>

#include "Engine/Input.h"
#include "Engine/Prefs.h"
#include "Game/Fmt.h"
#include "Game/SumIn.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Keyboard/SysKeyboard.h"

using namespace Engine;

void PhoneInput::LoadPref() { OwnKeyboard = Prefs::Number("kb_system") == 0; }

PhoneInput::PhoneInput() { caretColor = U::Hex("#0A84FF"); }

void PhoneInput::Focus() { OwnKeyboard ? IosKeyboard::Open(this) : StartEditing(); }

void PhoneInput::LeadTo(Ref<PhoneInput> next) {
    next_ = next;
    returnLabel = "Далее";
    onReturn = [next] {
        if (next) next->Focus();
    };
}

void PhoneInput::OnStart() {
    if (!OwnKeyboard) SysKeyboard::Ensure();
}

void PhoneInput::OnClick(PointerEvent& event) {
    if (!OwnKeyboard) return InputField::OnClick(event);
    if (event.button == 0) IosKeyboard::Open(this);
}

// Text

// A sum that has lost its last digits would be another one.
std::string PhoneInput::Accepted(const std::string& addition, int32_t at) const {
    if (!sum_) return InputField::Accepted(addition, at);
    const auto sum = SumIn(addition);
    return InputField::Accepted(sum, at) == sum ? sum : "";
}

void PhoneInput::HoldsSum() {
    sum_ = true;
    ShowValue();
}

std::string PhoneInput::Seen(std::string typed) const {
    // Goes from the right, so an insertion does not shift the places still to come: 1500000 is
    // split at 4, then at 1, and becomes 1 500 000. For other fields left begins at 0 and nothing
    // happens.
    for (size_t left = sum_ ? typed.size() : 0; left > 3;) typed.insert(left -= 3, Fmt::NB);
    return typed;
}

void PhoneInput::ShowValue() {
    InputField::ShowValue();
    if (sum_ && text && !editing_) text->SetText(Seen(value_));  // the system's caret counts what is drawn
}

// With the system's keyboard. The phone's own does the same.
void PhoneInput::Entered() {
    // A copy, so that the function outlives its own call even if it gives the field another
    // onReturn.
    auto act = onReturn;
    act ? act() : StopEditing();
}

// Drags

Ref<ScrollView> PhoneInput::ParentScroll() const {
    auto parent = object().Parent();
    return parent ? parent->GetInParents<ScrollView>() : nullptr;
}

void PhoneInput::OnPotentialDrag(PointerEvent& event) {
    if (auto scroll = ParentScroll(); scroll && OwnKeyboard) scroll->OnPotentialDrag(event);
}

void PhoneInput::OnBeginDrag(PointerEvent& event) {
    if (!OwnKeyboard) return InputField::OnBeginDrag(event);
    if (auto scroll = ParentScroll()) scroll->OnBeginDrag(event);
}

void PhoneInput::OnDrag(PointerEvent& event) {
    if (!OwnKeyboard) return InputField::OnDrag(event);
    if (auto scroll = ParentScroll()) scroll->OnDrag(event);
}

void PhoneInput::OnEndDrag(PointerEvent& event) {
    if (auto scroll = ParentScroll(); scroll && OwnKeyboard) scroll->OnEndDrag(event);
}
