// The bar above the keys: what the clipboard holds, a hint, and the way out.
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/State.h"
#include "UI/Kit/Ellipsis.h"

using namespace Engine;

namespace IosKeyboard {
namespace {

void PasteButton(ObjectArg bar, const std::string& text) {
    auto button = U::Img(bar, U::A(White, 0.08f), 9, "Paste");
    U::Place(button, 0, 0.5f, 10, 0, 112, 30);
    U::Place(U::Sprite(button, Icons::Get(Ic::Doc), Sub), 0, 0.5f, 10, 0, 14, 14);
    auto label = U::TxtW(button, "Вставить", 13, TextC, Align::MiddleLeft, U::Wt::Medium);
    U::Place(label, 0, 0.5f, 30, 0, 80, 20);
    // The button keeps its own copy of the text read when the bar was built. A tap pastes that,
    // even if the clipboard has changed since.
    U::Clickable(button, [text] { Paste(text); });
}

void Hint(ObjectArg bar) {
    auto placeholder = s.active->placeholder ? s.active->placeholder->Get<Text>() : nullptr;
    if (!placeholder) return;
    auto text =
        Ellipsis::Line(bar, placeholder->GetText(), 12, Sub, U::Wt::Regular, Align::MiddleCenter, "Hint");
    // What is left between the two buttons: 430 units of width give 160. On a very narrow panel it
    // keeps 60.
    U::Place(text, 0.5f, 0.5f, 0, 0, std::max(s.W - 270, 60.0f), 20);
}

void DoneButton(ObjectArg bar) {
    auto done = U::Place(U::New("Done", bar), 1, 0.5f, -6, 0, 90, 36);
    auto label = U::TxtW(done, "Готово", 16, Blue, Align::MiddleRight, U::Wt::SemiBold);
    U::Stretch(label, 0, 0, 8, 0);
    U::Clickable(done, Close);
}

}  // namespace

// The bar is built along with the panel for the field in s.active, which must be set before. The
// clipboard is read just this once, and a text of nothing but spaces brings no button. A password
// field gets none either.
void BuildBar() {
    auto bar = U::TopStrip(U::New("Bar", s.panel), 0, Bar);
    const std::string clipboard = Strings::Trim(Device::Clipboard());
    if (!clipboard.empty() && s.active->content != InputField::Content::Password) PasteButton(bar, clipboard);
    Hint(bar);
    DoneButton(bar);
    BuildSuggestions();  // above all that, while there are any
}

}  // namespace IosKeyboard
