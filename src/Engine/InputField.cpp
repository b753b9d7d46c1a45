/*
 * Edits a text with a caret and a selection, both kept as 16-bit unit indexes into the value.
 * Strokes of the frame arrive in OnUpdate and lead to Replace or MoveCaret; clicks and drags are
 * turned into indexes by IndexNear and end in Select. Writes pass through Accepted, which drops
 * what the field does not take, and then ShowValue puts the value, or the part of a long line that
 * fits, into the text element. The layout knows only that part, so firstShown_ is added or
 * subtracted wherever layout units and value indexes meet. ShowMarks draws the caret or selection
 * from the same layout and therefore runs after ShowValue.
 */
#include "Engine/InputField.h"

#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/InputQueue.h"
#include "Engine/Object.h"
#include "Engine/Strings.h"

namespace Engine {

// The selection and the caret, in the text's own rectangle.
class CaretMarks : public Graphic {
  public:
    using Mark = std::pair<Box, Color>;
    std::vector<Mark> marks;
    void Fill(VertexList& list) override {
        for (auto& [box, color] : marks) list.AddQuad(box, color);
    }
};

namespace {

constexpr double blinkCycle = 1.06, blinkShown = 0.6;  // seconds

// What a field of each kind takes as the next character.
bool Fits(InputField::Content content, char32_t c, const std::string& before, const std::string& whole) {
    using Content = InputField::Content;
    // A minus is taken only at the very front and once: before "-5" a second one is refused,
    // because the whole text already has it.
    const bool sign = c == '-' && before.empty() && !Strings::Contains(whole, "-");
    switch (content) {
        case Content::Whole:
            return Strings::IsDigit(c) || sign;
        case Content::Decimal:
            return Strings::IsDigit(c) || sign || (c == '.' && !Strings::Contains(whole, "."));
        case Content::Pin:
            return Strings::IsDigit(c);
        case Content::LettersAndDigits:
            return Strings::IsLetter(c) || Strings::IsDigit(c);
        case Content::Name:
            return Strings::IsLetter(c) || c == ' ' || c == '-' || c == '\'';
        case Content::Standard:
        case Content::Password:
            return true;
    }
    return true;
}

}  // namespace

// --- Value ---

std::string InputField::Accepted(const std::string& addition, int32_t at) const {
    // The text before the caret grows with each character taken, so the next one is checked as if
    // the others had been typed. In an empty Decimal field "1.5.2" becomes "1.52": the second
    // point is skipped and the rest goes on.
    std::string before = Strings::Cut(value_, at), taken;
    const std::string after = Strings::Part(value_, at);
    int32_t room = limit > 0 ? limit - Strings::Length(value_) : INT32_MAX;
    for (char32_t c : Strings::CodePoints(addition)) {
        if (c < ' ' && !(c == '\n' && multiline)) continue;
        if (checkCharacters && !Fits(content, c, before, before + after)) continue;
        std::string character = Strings::FromCodePoint(c);
        // Each word of a person's name begins with a capital.
        const bool begins = before.empty() || before.back() == ' ';
        if (checkCharacters && content == Content::Name && begins) character = Strings::Upper(character);
        // Counted after the change to a capital, since that may alter the length.
        room -= Strings::Length(character);
        // Ends at the first character that has no room, even if a shorter one behind it would fit:
        // with one unit left, an emoji of two units stops the addition.
        if (room < 0) break;
        taken += character;
        before += character;
    }
    return taken;
}

void InputField::SetText(const std::string& wanted) {
    const std::string old = value_;
    SetTextSilently(wanted);
    // The comparison is with what was accepted, so a text that differs only by refused characters
    // calls nobody.
    if (value_ == old || !onChange) return;
    auto change = onChange;  // it may replace itself
    change(value_);
}

void InputField::SetTextSilently(std::string wanted) {  // a copy: it may be the field's own
    // Emptied first so that the old text neither uses up the limit nor counts in the character
    // checks.
    value_.clear();
    value_ = Accepted(wanted, 0);
    const int32_t length = Strings::Length(value_);
    caret_ = std::min(caret_, length);
    anchor_ = std::min(anchor_, length);
    ShowValue();
}

std::string InputField::Shown() const {
    if (content != Content::Password) return value_;
    std::string dots;
    // One dot for each unit, not for each character: indexes into the value then fit the dots as
    // well.
    for (int32_t i = Strings::Length(value_); i > 0; i--) dots += "•";
    return dots;
}

// The smallest number in from..to for which the condition holds, or `to`; it holds for all behind it.
template <class F>
static int32_t FirstThat(int32_t from, int32_t to, F holds) {
    // Halves the range each time. If the condition holds from 5 on, 0..8 is tried at 4, 6 and 5
    // and gives 5. The upper end itself is never tried, so it also stands for "nowhere".
    while (from < to) {
        const int32_t middle = from + (to - from) / 2;
        if (holds(middle))
            to = middle;
        else
            from = middle + 1;
    }
    return from;
}

void InputField::ShowValue() {
    if (placeholder) placeholder->SetActive(value_.empty());
    if (!text) return;
    std::string shown = Shown();
    firstShown_ = 0;
    const auto fits = [&](int32_t from, int32_t to) {
        const auto part = Strings::Part(shown, from, to - from);
        return TextMeasure::Width(part, text->Style()) <= text->object().rect.Width();
    };
    // Of one line that is longer than the field its beginning is seen, or the part that ends at the caret.
    const int32_t length = Strings::Length(shown), caret = editing_ ? caret_ : 0;
    if (!multiline && !fits(0, length)) {
        int32_t first = FirstThat(0, caret, [&](int32_t from) { return fits(from, caret); });
        first = length - Strings::Length(Strings::Part(shown, first));  // never inside a character
        // The end is the last one that still fits. With 20 equally wide units and room for 8, a
        // caret at 0 shows 0 to 8, and a caret at 20 shows 12 to 20.
        const int32_t end = FirstThat(caret, length, [&](int32_t to) { return !fits(first, to + 1); });
        shown = Strings::Part(shown, first, end - first);
        firstShown_ = first;
    }
    text->SetText(shown);
}

// --- Editing by itself ---

void InputField::StartEditing() {
    if (editing_ || !interactable) return;
    editing_ = true;
    // OnUpdate passes over the strokes of this frame, so the key that opened the field is not
    // typed into it.
    begun_ = Clock::Frame();
    Input::Select(&object());
    Select(Strings::Length(value_), Strings::Length(value_));
}

void InputField::StopEditing() {
    if (!editing_) return;
    // Cleared before anything is called, so a StopEditing from within a callback returns at once
    // and onEndEdit runs once for each edit.
    editing_ = false;
    if (Input::Selected() == Ref<Object>(&object())) Input::Select({});  // nobody types any more
    ShowValue();
    ShowMarks();
    if (auto end = onEndEdit) end(value_);
}

void InputField::OnDisable() { StopEditing(); }
void InputField::OnResize() { ShowValue(); }

void InputField::Replace(int32_t from, int32_t to, const std::string& with) {
    if (readOnly) return;
    const std::string head = Strings::Cut(value_, from), tail = Strings::Part(value_, to);
    // The selection is taken out while Accepted looks, so its room and its sign or point are free
    // again. With limit 5 and "el" selected in "hello", "abc" finds room for two units and gives
    // "hablo", with the caret at 3. The old value is then put back, or SetText would not see the
    // right change.
    const std::string whole = std::exchange(value_, head + tail);
    const std::string taken = Accepted(with, from);
    value_ = whole;
    caret_ = anchor_ = from + Strings::Length(taken);
    // SetText clamps the caret and onChange may move it, so the wanted place is kept apart.
    const int32_t caret = caret_;
    SetText(head + taken + tail);
    if (editing_) Select(caret, caret);
}

void InputField::Select(int32_t from, int32_t to) {
    const int32_t length = Strings::Length(value_);
    anchor_ = std::clamp(from, 0, length);
    caret_ = std::clamp(to, 0, length);
    // The blink starts anew, so the caret is visible right after each move.
    blinkFrom_ = Clock::Now();
    ShowValue();
    ShowMarks();
}

void InputField::MoveCaret(int32_t to, bool selecting) { Select(selecting ? anchor_ : to, to); }

void InputField::HandleKey(const Input::Stroke& stroke) {
    const Key key = stroke.key;
    const int32_t from = std::min(caret_, anchor_), to = std::max(caret_, anchor_);
    const bool selecting = stroke.shift;
    // One character to either side, as a person counts them.
    const auto before = [&] {
        // The length of what is left is the new index: with the caret at 3 behind "a" and a
        // two-unit emoji it is 1.
        return Strings::Length(Strings::WithoutLastGrapheme(Strings::Cut(value_, caret_)));
    };
    const auto after = [&] {
        auto rest = Strings::Graphemes(Strings::Part(value_, caret_));
        return caret_ + (rest.empty() ? 0 : Strings::Length(rest[0]));
    };
    switch (key) {
        case Key::Backspace:
            return Replace(from == to ? before() : from, to, "");
        case Key::Delete:
            return Replace(from, from == to ? after() : to, "");
        case Key::Left:
            // Without Shift, an arrow drops the selection and goes to its edge on that side, not
            // one character further.
            return MoveCaret(from == to || selecting ? before() : from, selecting);
        case Key::Right:
            return MoveCaret(from == to || selecting ? after() : to, selecting);
        case Key::Up:
            return MoveCaret(IndexBelow(caret_, -1), selecting);
        case Key::Down:
            return MoveCaret(IndexBelow(caret_, 1), selecting);
        case Key::Home:
            return MoveCaret(0, selecting);
        case Key::End:
            return MoveCaret(Strings::Length(value_), selecting);
        case Key::Enter:
            return multiline ? Replace(from, to, "\n") : Entered();
        case Key::Escape:
            return StopEditing();
        default:
            break;
    }
    if (!stroke.control) return;
    const bool secret = content == Content::Password;
    if (key == Key::A) Select(0, Strings::Length(value_));
    // A password is never copied or cut to the clipboard.
    if ((key == Key::C || key == Key::X) && from != to && !secret)
        Device::SetClipboard(Strings::Part(value_, from, to - from));
    if (key == Key::X && !secret) Replace(from, to, "");
    if (key != Key::V) return;
    const bool linesCount = multiline || content == Content::Whole;  // two lines may hold two numbers
    Replace(from, to, linesCount ? Device::Clipboard() : Strings::OneLine(Device::Clipboard()));
}

void InputField::OnUpdate() {
    if (!editing_) return;
    // Whoever else gets selected ends the edit here, in the next update.
    if (Input::Selected().Get() != &object() || !interactable) return StopEditing();
    for (const auto& stroke : Input::Strokes()) {
        // An earlier stroke, such as Escape, may have ended the edit; those behind it are not for
        // this field.
        if (!editing_) return;
        if (begun_ == Clock::Frame()) break;  // that was the key which led here
        if (stroke.text.empty())
            HandleKey(stroke);
        else
            Replace(std::min(caret_, anchor_), std::max(caret_, anchor_), stroke.text);
    }
    // Needed in each frame, even without strokes, because the caret blinks.
    ShowMarks();
}

// --- Caret and selection ---

// Where the character begins to which that unit belongs.
static int32_t CharacterStart(const std::string& text, int32_t unit) {
    // In "a", a two-unit emoji and "b", unit 2 lies inside the emoji and gives 1, while unit 3
    // gives 3.
    int32_t start = 0;
    for (auto& character : Strings::Graphemes(text)) {
        const int32_t end = start + Strings::Length(character);
        if (end > unit) break;
        start = end;
    }
    return start;
}

// The character boundary nearest to a point of the text's own space.
int32_t InputField::IndexNear(Vec2 point) const {
    const Text::Layout layout = text->GetLayout();
    size_t line = 0;
    while (line + 1 < layout.lines.size() && layout.lines[line + 1].top >= point.y) line++;
    const auto units = static_cast<int32_t>(layout.units.size());
    const bool last = line + 1 >= layout.lines.size();
    int32_t index = layout.lines.empty() ? 0 : layout.lines[line].firstUnit;
    // On all lines but the last, the search ends before the line's last unit: a point far to the
    // right stays on this line and does not land at the start of the next.
    const int32_t end = last ? units : layout.lines[line + 1].firstUnit - 1;
    for (; index < end; index++) {
        const auto& unit = layout.units[static_cast<size_t>(index)];
        const bool begins = unit.advance > 0;  // all width of an emoji is its first unit's
        // The middle of a character decides: one at x 10 with advance 8 has the caret before it up
        // to 14 and behind it from there.
        if (begins && point.x < unit.x + unit.advance / 2) break;
    }
    return CharacterStart(value_, firstShown_ + index);
}

int32_t InputField::IndexAt(Vec2 pixels) const {
    return text ? IndexNear(text->object().rect.FromScreen(pixels)) : 0;
}

// Where the caret stands before a unit of the value: no wider than a line.
Box InputField::CaretAt(const Text::Layout& layout, int32_t index) const {
    const auto units = static_cast<int32_t>(layout.units.size());
    const TextStyle& style = text->Style();
    const Box own = text->object().rect.Local();
    const float emptyLine = own.x + own.w * AlignX(style.align);
    // Without units there is no line to measure, so the height comes from the font and the place
    // from the alignment.
    if (!units) {
        const float height = style.font ? style.font->LineHeight(style.size) : 0;
        const float bottom = own.y + (own.h - height) * (1 - AlignY(style.align));
        return {emptyLine, bottom, 0, height};
    }
    index = std::clamp(index - firstShown_, 0, units);
    size_t line = 0;
    while (line + 1 < layout.lines.size() && layout.lines[line + 1].firstUnit <= index) line++;
    const auto& row = layout.lines[line];
    if (row.firstUnit == units) return {emptyLine, row.top - row.height, 0, row.height};  // after Enter
    // Behind the last unit there is none to ask, so the caret takes that unit's right edge: x 30
    // and advance 8 give 38.
    const auto& unit = layout.units[static_cast<size_t>(std::min(index, units - 1))];
    return {unit.x + (index == units ? unit.advance : 0), row.top - row.height, 0, row.height};
}

// Reads the layout directly, so the text element has to be set.
Box InputField::CaretAt(int32_t index) const { return CaretAt(text->GetLayout(), index); }

int32_t InputField::IndexBelow(int32_t index, int lines) const {
    if (!text) return index;
    const Box caret = CaretAt(index);
    const Vec2 middle = caret.Center();
    // y grows upwards: from a middle at 50 with height 20, one line down aims at 30 and one up at
    // 70. Beyond the first or last line, IndexNear stays on that line.
    return IndexNear({middle.x, middle.y - caret.h * static_cast<float>(lines)});
}

void InputField::OnClick(PointerEvent& event) {
    if (!interactable || event.button != 0) return;
    StartEditing();
    const int32_t index = IndexAt(event.position);
    Select(index, index);
}

void InputField::OnBeginDrag(PointerEvent& event) {
    if (!editing_) return;
    // A drag may begin some way from the press, so the anchor goes where the finger came down and
    // the characters between are selected, too.
    const int32_t index = IndexAt(event.pressPosition);
    Select(index, index);
}

void InputField::OnDrag(PointerEvent& event) {
    if (editing_) Select(anchor_, IndexAt(event.position));
}

void InputField::ShowMarks() {
    // Once the marks exist this goes on without an edit as well, since they must be emptied when
    // it ends.
    if (!text || (!marks_ && !editing_)) return;
    if (!marks_) {
        auto place = Object::Create("Caret", text);
        // The same pivot and full stretch give the marks the text's own space, so boxes from
        // CaretAt can be drawn as they are.
        place->rect.SetPivot(text->object().rect.Pivot());
        place->rect.SetAnchors({0, 0}, {1, 1});
        place->rect.SetOffsets({0, 0}, {0, 0});
        marks_ = place->Add<CaretMarks>();
    }
    std::vector<CaretMarks::Mark> marks;
    if (editing_ && caret_ != anchor_) {
        const Text::Layout layout = text->GetLayout();
        const auto units = static_cast<int32_t>(layout.units.size());
        // Cut to the part that is shown: with firstShown_ 12 and 8 units, a selection of 10 to 15
        // marks units 0 to 3.
        const int32_t from = std::max(0, std::min(caret_, anchor_) - firstShown_);
        const int32_t to = std::min(units, std::max(caret_, anchor_) - firstShown_);
        for (int32_t unit = from; unit < to; unit++) {
            Box box = CaretAt(layout, firstShown_ + unit);
            box.w = layout.units[static_cast<size_t>(unit)].advance;
            marks.push_back({box, selectionColor});
        }
    } else if (editing_ && std::fmod(Clock::Now() - blinkFrom_, blinkCycle) < blinkShown) {
        Box box = CaretAt(caret_);
        box.x -= value_.empty() ? caretWidth : caretWidth / 2;  // the hint's first letter stays free
        box.w = caretWidth;
        marks.push_back({box, caretColor});
    }
    // Called in each frame, but the mesh is made anew only when a mark has changed.
    if (marks == marks_->marks) return;
    marks_->marks = std::move(marks);
    marks_->MarkMesh();
}

}  // namespace Engine
