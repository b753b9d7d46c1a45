// InputField: a text that the player edits. By itself it is driven by the hardware keyboard; the game's
// own on-screen keyboard edits it from outside through SetText.
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "Engine/Component.h"
#include "Engine/Text.h"

namespace Engine {

namespace Input {
struct Stroke;
}

class InputField : public Component {
  public:
    enum class Content {
        Standard = 0,
        Whole = 2,
        Decimal = 3,
        LettersAndDigits = 4,
        Name = 5,
        Password = 7,
        Pin = 8
    };

    Ref<Text> text;
    Ref<Object> placeholder;  // seen while the field is empty
    Content content = Content::Standard;
    bool checkCharacters = true;
    bool multiline = false, readOnly = false, interactable = true;
    int32_t limit = 0;  // 16-bit units; 0 = none
    Color caretColor = White, selectionColor{0.25f, 0.5f, 1, 0.4f};
    float caretWidth = 2;

    std::function<void(const std::string&)> onChange;  // on every write of a different text
    std::function<void(const std::string&)> onEndEdit;

    const std::string& GetText() const { return value_; }
    void SetText(const std::string& text);
    void SetTextSilently(std::string text);
    virtual std::string Accepted(const std::string& addition, int32_t at) const;  // what may be typed there
    bool Editing() const { return editing_; }
    void StartEditing();
    void StopEditing();
    int32_t IndexAt(Vec2 pixels) const;                   // the nearest place for the caret
    Box CaretAt(int32_t index) const;                     // where it stands there, in the text's own space
    int32_t IndexBelow(int32_t index, int lines) const;   // where an arrow leads from there; above: < 0
    virtual bool TakesSelection() const { return true; }  // whether a press selects it (Input::Select)

    void OnUpdate() override;
    void OnDisable() override;
    void OnResize() override;
    void OnClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

  protected:
    virtual void ShowValue();  // writes the value, masked for passwords, into the text element
    virtual void Entered() { StopEditing(); }  // Enter, in a field of one line
    std::string value_;
    bool editing_ = false;
    int32_t caret_ = 0, anchor_ = 0;  // in 16-bit units; different while something is selected

  private:
    void Replace(int32_t from, int32_t to, const std::string& with);  // the caret goes behind it
    void HandleKey(const Input::Stroke& stroke);
    void MoveCaret(int32_t to, bool selecting);
    void Select(int32_t from, int32_t to);
    int32_t IndexNear(Vec2 point) const;
    Box CaretAt(const Text::Layout& layout, int32_t index) const;
    std::string Shown() const;  // as many signs as the value has units
    void ShowMarks();
    int32_t firstShown_ = 0;  // a line longer than the field shows the part around the caret
    double blinkFrom_ = 0;
    int32_t begun_ = -1;  // the frame in which the edit began
    Ref<class CaretMarks> marks_;
};

}  // namespace Engine
