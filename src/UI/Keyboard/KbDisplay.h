// KbDisplay: the text of a field while the phone's keyboard edits it, with the caret. It stands in place of
// the field's own text, scrolls sideways with the caret, and a tap on it puts the caret there. A field of
// several lines keeps showing its own text, which wraps: there it only adds the caret and takes the taps.
#pragma once
#include <string>

#include "UI/Keyboard/PhoneInput.h"
#include "UI/U.h"

class KbDisplay : public Engine::Component {
  public:
    static Ref<KbDisplay> Over(Ref<PhoneInput> field);
    void Show(const std::string& text, int32_t caret);  // the caret in 16-bit units
    const std::string& Shown() const { return shown_; }
    int32_t IndexAt(Vec2 pixels) const;  // the nearest place for the caret

    void OnUpdate() override;  // the caret blinks
    void OnClick(Engine::PointerEvent& event) override;
    void OnDestroy() override;

  private:
    static Ref<KbDisplay> OverLines(Ref<PhoneInput> field);
    void ShowInLines(int32_t caret);
    std::string Visible(const std::string& text) const;
    float WidthBefore(int32_t index) const;
    float Offset(float width, float caretAt) const;

    Ref<PhoneInput> field_;
    Ref<Engine::Text> text_;
    Ref<Engine::Image> caret_;
    std::string shown_;
    float offX_ = 0;    // of the text in the box; negative when it is scrolled
    float height_ = 0;  // of the lines
    double blinkFrom_ = 0;
};
