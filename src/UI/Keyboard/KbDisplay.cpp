/*
 * Shows the text of the edited field, with a blinking caret, while the keyboard holds the edit. A
 * field of one line gets a box over its own text, which is switched off until the box is
 * destroyed; a field of several lines keeps drawing its text and gets just the caret and a layer
 * for taps. The keyboard calls Show after each change with the raw text and the caret in 16-bit
 * units. A tap goes the other way: IndexAt turns the point into such an index, and PlaceCaret
 * leads back to Show.
 */
#include "UI/Keyboard/KbDisplay.h"

#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/State.h"

using namespace Engine;

namespace {

constexpr double BlinkCycle = 1.06, BlinkShown = 0.6;  // seconds
constexpr float Margin = 6;                            // the caret keeps so far inside the box

}  // namespace

Ref<KbDisplay> KbDisplay::Over(Ref<PhoneInput> field) {
    auto own = field->text;
    if (!own) return nullptr;
    if (field->multiline) return OverLines(field);
    const Rect& place = own->object().rect;
    auto box = U::New("KbDisplay", own->object().Parent());
    // The box takes the place right after the field's text, under the same parent and with the
    // same anchors and offsets. It thus covers that text exactly and follows it when the layout
    // changes.
    box->MoveTo(own->object().Index() + 1);
    box->rect.SetPivot(place.Pivot());
    box->rect.SetAnchors(place.AnchorMin(), place.AnchorMax());
    box->rect.SetOffsets(place.OffsetMin(), place.OffsetMax());
    U::NoLayout(box);
    box->Add<RectClip>();
    // A clear image draws nothing but receives the taps that place the caret.
    U::Img(box, Clear, 0, "Tap")->SetTouchable(true);
    U::Stretch(box->Find("Tap"));

    auto display = box->Add<KbDisplay>();
    display->field_ = field;
    TextStyle style = own->Style();
    style.align = Align::MiddleLeft;
    // Tags are off so that typed brackets are shown as they are. Wrapping and fitting are off too:
    // a long text must slide sideways, neither breaking nor shrinking, or the measured widths
    // would not match.
    style.tags = style.wrap = false;
    style.fitMin = style.fitMax = 0;
    const Color color = own->GetColor();
    display->text_ = U::New("Text", box)->Add<Text>();
    display->text_->SetStyle(style);
    // A field may keep its own text nearly transparent. That colour would make the typing
    // invisible, so white takes its place.
    display->text_->SetColor(color.a > 0.05f ? color : White);
    display->caret_ = U::Img(box, field->caretColor, 1, "Caret");
    U::Place(display->caret_, 0, 0.5f, 0, 0, 2, 1.3f * static_cast<float>(style.size));
    own->SetEnabled(false);
    return display;
}

void KbDisplay::OnDestroy() {
    // Gives the field its own text back. The field may have been destroyed first, hence the
    // checks.
    if (field_ && field_->text) field_->text->SetEnabled(true);
}

// --- Measures ---

std::string KbDisplay::Visible(const std::string& text) const {
    if (!field_ || field_->content != InputField::Content::Password)
        return field_ ? field_->Seen(text) : text;
    std::string dots;
    // One dot for each 16-bit unit and not for each character. The dots are thus as long as the
    // text, and WidthBefore can count back from the end in the same units.
    for (int32_t i = Strings::Length(text); i > 0; i--) dots += "•";
    return dots;
}

// How far the text reaches up to there. What follows decides on where the gaps of a sum are.
float KbDisplay::WidthBefore(int32_t index) const {
    const auto whole = Visible(shown_), rest = Visible(Strings::Part(shown_, index));
    // Takes the shown tail off the shown whole. If "1000000" is seen as "1 000 000" and the caret
    // is at 4, the tail "000" leaves "1 000 ", and the gaps before the caret are counted in.
    const auto before = Strings::Cut(whole, Strings::Length(whole) - Strings::Length(rest));
    return before.empty() ? 0 : TextMeasure::Width(before, text_->Style());
}

// Where the text begins in the box. A long one moves only as far as the caret needs.
float KbDisplay::Offset(float width, float caretAt) const {
    const float room = object().rect.Width();
    if (width + 4 <= room) {
        const bool centred = field_ && field_->text && AlignX(field_->text->Style().align) == 0.5f;
        return centred ? (room - width) / 2 : 0;
    }
    // Starts from the last offset, so the text stands still while the caret stays inside the
    // margins. In a room of 100, a text 150 wide with the caret at its end gives 100 - 6 - 150 =
    // -56, which the clamp makes -54. Moving the caret to 20 then gives 6 - 20 = -14.
    float x = offX_;
    if (caretAt + x > room - Margin) x = room - Margin - caretAt;
    if (caretAt + x < Margin) x = Margin - caretAt;
    return std::clamp(x, room - width - 4, 0.0f);
}

void KbDisplay::Show(const std::string& text, int32_t caret) {
    shown_ = text;
    // The blinking starts over, so the caret is visible right after each key.
    blinkFrom_ = Clock::Now();
    if (field_ && field_->multiline) return ShowInLines(caret);
    text_->SetText(Visible(text));
    const float width = text_->PreferredWidth();
    const float caretAt = caret < Strings::Length(text) ? WidthBefore(caret) : width;
    offX_ = Offset(width, caretAt);
    U::Place(text_, 0, 0.5f, offX_, 0, width + 4, std::max(object().rect.Height(), 10.0f));
    caret_->object().rect.SetPosition({caretAt + offX_ + 1, 0});
    caret_->SetEnabled(true);
}

int32_t KbDisplay::IndexAt(Vec2 pixels) const {
    if (field_ && field_->multiline) return field_->IndexAt(pixels);
    const float x = object().rect.FromScreen(pixels).x - object().rect.Local().x - offX_;
    // Between which two characters: the first one whose middle lies behind the point.
    const auto characters = Strings::Graphemes(shown_);
    // Holds one entry more than there are characters: the last is the end of the text, where a
    // point behind everything lands.
    std::vector<int32_t> begins{0};
    for (auto& c : characters) begins.push_back(begins.back() + Strings::Length(c));
    const auto edge = [&](size_t i) { return WidthBefore(begins[i]); };
    size_t low = 0, high = characters.size();
    // The search halves the range, as each step measures text. With three characters 10 wide and x
    // = 12, the middle of the second is 15, so high becomes 1; the middle of the first is 5, so
    // low becomes 1. The caret goes between the first and the second.
    while (low < high) {
        const size_t middle = (low + high) / 2;
        if (x < (edge(middle) + edge(middle + 1)) / 2)
            high = middle;
        else
            low = middle + 1;
    }
    return begins[low];
}

void KbDisplay::OnUpdate() {
    caret_->SetEnabled(std::fmod(Clock::Now() - blinkFrom_, BlinkCycle) < BlinkShown);
    if (!field_ || !field_->multiline) return;
    // A field that has grown by a line may reach under the keyboard, so it is lifted again. The
    // first frame has no earlier height to compare with and is passed over.
    const float before = std::exchange(height_, object().rect.Height());
    if (before > 0 && height_ > before) IosKeyboard::LiftBy(field_, IosKeyboard::Height());
}

void KbDisplay::OnClick(PointerEvent& event) { IosKeyboard::PlaceCaret(IndexAt(event.position)); }

// --- Several lines ---

Ref<KbDisplay> KbDisplay::OverLines(Ref<PhoneInput> field) {
    // The box is a child of the field's own text, stretched over it, so it grows along with the
    // lines.
    auto box = U::Stretch(U::Img(field->text, Clear, 0, "KbDisplay"));
    box->Get<Image>()->SetTouchable(true);
    auto display = box->Add<KbDisplay>();
    display->field_ = field;
    display->text_ = field->text;
    display->caret_ = U::Img(box, field->caretColor, 1, "Caret");
    U::Place(display->caret_, 0, 1, 0, 0, 2, 1.3f * static_cast<float>(field->text->Style().size));
    return display;
}

void KbDisplay::ShowInLines(int32_t caret) {
    // The field gives the place of the caret in its text's own coordinates. Taking off the left
    // and top edges makes it relative to the corner the caret is anchored to.
    const Box own = text_->object().rect.Local(), at = field_->CaretAt(caret);
    caret_->object().rect.SetPosition({at.x - own.x, at.Top() - own.Top()});
    caret_->SetEnabled(true);
}
