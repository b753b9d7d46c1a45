// PhoneInput: every text field of the phone. It is edited with the phone's own keyboard or with the system's.
#pragma once
#include <functional>
#include <string>

#include "Engine/InputField.h"
#include "Engine/ScrollView.h"

class PhoneInput : public Engine::InputField {
  public:
    static inline bool OwnKeyboard = true;  // which keyboard all fields use
    static void LoadPref();                 // from the preference "kb_system"

    std::string returnLabel = "Готово";  // on the return key while this field is edited
    std::function<void()> onReturn;      // what that key does; by itself it closes the keyboard
    // The owner moves its own layout: gets the keyboard's height when one opens and 0 when it closes.
    std::function<void(float)> onKeyboard;
    bool autoCap = true;  // sentences begin with a capital
    bool latin = false;   // what belongs here is written in Latin letters, as passwords mostly are

    PhoneInput();
    void HoldsSum();                            // of roubles: 1500000 is read as 1 500 000
    std::string Seen(std::string typed) const;  // as it is drawn
    void Focus();                               // gives it the keyboard
    void LeadTo(Engine::Ref<PhoneInput> next);  // its return key goes on there, as Tab does
    Engine::Ref<PhoneInput> Next() const { return next_; }
    Engine::Ref<Engine::ScrollView> ParentScroll() const;

    std::string Accepted(const std::string& addition, int32_t at) const override;

    // The phone's own keyboard opens with a tap and does the editing; a drag over the field scrolls its page.
    bool TakesSelection() const override { return !OwnKeyboard; }
    void OnStart() override;
    void OnClick(Engine::PointerEvent& event) override;
    void OnPotentialDrag(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent& event) override;

  protected:
    void ShowValue() override;
    void Entered() override;

  private:
    Engine::Ref<PhoneInput> next_;
    bool sum_ = false;
};
