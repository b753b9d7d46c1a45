#include "UI/Keyboard/PhoneInput.h"

#include "Engine/Input.h"
#include "Engine/Prefs.h"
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
