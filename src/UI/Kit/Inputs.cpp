/*
 * Builds the controls of a page under Root: text fields, switches, sliders and segments. Each
 * takes a first value and a callback, and afterwards the control itself holds its state, in a
 * component or in data that its handlers share. Switches and segments answer a tap with a short
 * tween and call back only when that ends, so their handlers check that the objects still exist. A
 * search field wraps the caller's onChange to keep its cross up to date.
 */
#include "Core/Icons.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/OneSize.h"
#include "UI/Kit/SimpleSlider.h"
#include "UI/Kit/SteadyRows.h"
#include "UI/Lux.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Ui.h"

using namespace Engine;

// Text fields

namespace {

// The cross that empties a search field, seen while there is something to empty.
struct ClearButton {
    ObjectRef disc, touch;

    ClearButton(Ref<PhoneInput> field, const Theme& theme) {
        auto& box = field->object();
        disc = U::Place(U::Img(box, theme.sub.WithAlpha(0.35f), 10, "Clear"), 1, 0.5f, -12, 0, 20, 20);
        U::Place(U::Sprite(disc, Icons::Get(Ic::Cross), theme.field, "X", false), 0.5f, 0.5f, 0, 0, 11, 11);
        // The disc is only 20 wide, so an unseen square of 44 takes the tap. Show switches both
        // together, else an empty field would still have a place that reacts.
        touch = U::Place(U::Img(box, Engine::Clear, 0, "ClearHit"), 1, 0.5f, 0, 0, 44, 44);
        U::Clickable(
            touch,
            [field] {
                field->StopEditing();
                field->SetText("");
                if (field->onEndEdit)
                    field->onEndEdit("");  // who searches at the end of an edit shows everything
            },
            false);
        // Input sets the first text before it makes this, so a field that starts filled has its
        // cross at once.
        Show(field->GetText());
    }
    void Show(const std::string& text) const {
        disc->SetActive(!text.empty());
        touch->SetActive(!text.empty());
    }
};

// A field of several lines: the text begins at the top and makes the box as high as it needs.
void Widen(Ref<PhoneInput> field, Ref<Text> hint, int lines, float left, float right) {
    constexpr float edge = 15;  // above and below
    auto& box = field->object();
    const float line = TextMeasure::Height("А", hint->Style(), 100);
    // Only the text stays in the column and decides the height. The other children present by now,
    // such as the hint and the border, would otherwise be stacked below it.
    for (auto& child : box.Children())
        if (child.get() != &field->text->object()) U::NoLayout(*child);
    U::VL(box, 0, left, right, edge, edge);
    // Three lines of 21 give a least height of 2 * 15 + 63 = 93. The preferred height of 52 that
    // Input set is taken back, so that the box can grow with its text.
    U::LE(box, {.minH = 2 * edge + static_cast<float>(lines) * line})->SetPreferredHeight(-1);
    field->text->SetAlign(Align::UpperLeft);
    hint->SetAlign(Align::UpperLeft);
    U::Stretch(hint, left, edge, right, edge);
    // The icon was centred for a box of one line; now it hangs from the top, beside the first
    // line.
    if (auto icon = box.Find("Sprite")) U::Place(icon, 0, 1, 14, -edge - 1, 18, 18);
}

}  // namespace

Ref<PhoneInput> Ui::Input(Text placeholder, Text value, std::function<void(const std::string&)> onChange,
                          InputArgs args) {
    auto box = U::Img(Root, T.field, 14, "Input");
    U::LE(box, 52);
    Border(box, 14, 0.06f);
    if (T.lux) box->object().Find("Border")->Get<Image>()->SetColor(T.lux->hi.WithAlpha(0.22f));

    // A search field keeps 40 free at its right end, where ClearButton puts the cross.
    float left = 16, right = args.icon == Ic::Search ? 40 : 14;
    if (args.icon) {
        U::Place(U::Sprite(box, Icons::Get(*args.icon), T.sub), 0, 0.5f, 14, 0, 18, 18);
        left = 42;
    }
    auto text = U::TxtW(box, "", 17, T.text, Align::MiddleLeft, U::Wt::Regular);
    text->SetTags(false);
    U::Stretch(text, left, 0, right, 0);
    auto hint = U::TxtW(box, placeholder, 17, T.sub2, Align::MiddleLeft, U::Wt::Regular);
    hint->SetWrap(false);
    hint->SetBestFit(12, 17);
    U::Stretch(hint, left, 0, right, 0);

    box->SetTouchable(true);
    auto field = box->object().Add<PhoneInput>();
    field->text = text;
    field->placeholder = &hint->object();
    field->limit = args.limit;
    field->content = static_cast<InputField::Content>(args.content);
    field->caretColor = T.accent;
    field->caretWidth = 2;
    field->selectionColor = T.accent.WithAlpha(0.35f);
    field->multiline = args.lines > 1;  // before its text, which would lose its lines
    field->SetText(std::string(value));
    // Set after the first SetText, so the initial value can't be reported as a change.
    field->onChange = std::move(onChange);
    if (args.lines > 1) Widen(field, hint, args.lines, left, right);
    // The caller's handler moves into the new one, which runs after it is stored in its place. It
    // may be empty, hence the check. This comes after Widen, which looks only at the children
    // there at that time.
    if (args.icon == Ic::Search)
        field->onChange = [changed = std::move(field->onChange),
                           clear = ClearButton(field, T)](const std::string& s) {
            clear.Show(s);
            if (changed) changed(s);
        };
    return field;
}

// Switches

namespace {

// The pill is 50 wide and the knob 26, so 25 - 10 - 13 = 2 remain at the end, as much as above and
// below it.
constexpr float KnobWay = 10;  // from the middle of the pill to either side

Color PillColor(bool on) { return on ? U::Hex("#22C55E") : White.WithAlpha(0.16f); }

// The state turns at the tap, but changed hears of it when the knob has arrived. It is read only
// then: if a second tap comes during the move, both calls report the later state. The move starts
// from where the knob stands, so that tap doesn't make it jump.
void Flip(Ref<Image> pill, ObjectRef knob, std::shared_ptr<bool> on, std::function<void(bool)> changed) {
    *on = !*on;
    float from = knob->rect.Position().x, to = *on ? KnobWay : -KnobWay;
    Color before = pill->GetColor(), after = PillColor(*on);
    auto move = [=](float t) {
        if (!knob || !pill) return;
        // OutBack runs a little beyond the end and returns; the colour follows plain t, so it
        // never leaves the range between its two ends.
        knob->rect.SetPosition({from + Ease::OutBack(t, 1.2f) * (to - from), 0});
        pill->SetColor(Lerp(before, after, t));
    };
    // The callback runs even if the pill is gone by then, so a choice isn't lost when the page is
    // rebuilt during the move.
    Phone::I->Tween(0.22f, move, [=] {
        if (changed) changed(*on);
        if (!pill) Phone::I->RebuildAll();  // what was built meanwhile still shows the old choice
    });
}

}  // namespace

void Ui::Toggle(bool on, std::function<void(bool)> changed) {
    auto pill = U::Img(Root, PillColor(on), 15, "Toggle");
    U::LE(pill, {.h = 30, .w = 50, .flexW = 0, .minH = 30});
    auto knob = U::Place(U::Img(pill, White, 13, "Knob"), 0.5f, 0.5f, on ? KnobWay : -KnobWay, 0, 26, 26);
    // The state is shared because the click handler and each running tween hold their own copy of
    // the pointer.
    U::Clickable(pill, [=, state = std::make_shared<bool>(on)] { Flip(pill, knob, state, changed); }, false);
}

void Ui::ToggleRow(Ic icon, Color color, Text title, Text sub, bool on, std::function<void(bool)> changed) {
    auto row = Row(-1, 12);
    row->Get<LayoutGroup>()->SetPadding({0, 0, 8, 8});
    U::LE(row, {.minH = 54});
    Ui inner = In(row);
    inner.IconBadge(icon, color, 34, {.solid = true});
    inner.TwoLine(title, sub);
    inner.Toggle(on, std::move(changed));
}

// Sliders

void Ui::Slider(float value, std::function<void(float)> changed, Ic left, Ic right) {
    Ui row = In(Row(36, 20));  // the knob reaches 13 beyond either end of its track
    row.Icon(Icons::Get(left), 18, T.sub);
    auto track = U::Img(row.Root, White.WithAlpha(0.1f), 6, "Track");
    U::LE(track, {.h = 12, .flexW = 1});
    track->SetTouchable(true);
    auto fill = U::Img(track, T.accent, 6, "Fill");
    // value is a share of the track from 0 to 1: at 0.25 the fill covers the left quarter and the
    // middle of the knob stands at its end, whatever the width.
    fill->object().rect.SetAnchors({0, 0}, {value, 1});
    fill->object().rect.SetOffsets({0, 0}, {0, 0});
    auto knob = U::Img(track, White, 13, "Knob");
    knob->object().rect.SetAnchors({value, 0.5f}, {value, 0.5f});
    knob->object().rect.SetSizeDelta({26, 26});
    knob->SetTouchable(true);  // it is larger than the track
    auto slider = track->object().Add<SimpleSlider>();
    slider->fill = &fill->object();
    slider->knob = &knob->object();
    slider->onChange = std::move(changed);
    row.Icon(Icons::Get(right), 18, T.sub);
}

// Segments

static void PlaceIndicator(ObjectRef indicator, float left, float share) {
    // Anchors are shares of the bar, so the plate fits at any width: with four items the second
    // spans 0.25 to 0.5, less 3 on each side.
    indicator->rect.SetAnchors({left, 0}, {left + share, 1});
    indicator->rect.SetOffsets({3, 3}, {-3, -3});
}

void Ui::Segments(const std::vector<std::string>& items, int selected, std::function<void(int)> onPick) {
    if (T.lux) return Lux::SegmentsAnim(*this, items, selected, *T.lux, std::move(onPick), 38);

    float share = 1 / static_cast<float>(items.size());
    auto bar = U::Img(Root, White.WithAlpha(0.07f), 11, "Seg");
    U::LE(bar, 38);
    auto plate = U::Img(bar, White.WithAlpha(0.14f), 9, "Indicator");
    ObjectRef indicator = &plate->object();
    U::NoLayout(indicator);
    PlaceIndicator(indicator, static_cast<float>(selected) * share, share);
    // With selected at -1 nothing is chosen: the plate waits hidden one share left of the bar, and
    // the first tap shows it and lets it slide in from there.
    plate->SetEnabled(selected >= 0);
    U::HL(bar, 0, 0, 0, 0, 0, Align::MiddleCenter, true);

    // At the tap: not every page is built anew for it.
    auto labels = std::make_shared<std::vector<Str>>();
    // The list is still empty here. All copies of paint share it, so it must be filled by the loop
    // below before the first call, and the click handlers then find every label in it.
    auto paint = [labels, on = T.text, off = T.sub](int picked) {
        for (size_t i = 0; i < labels->size(); i++) {
            const bool chosen = static_cast<int>(i) == picked;
            (*labels)[i]->SetColor(chosen ? on : off);
            (*labels)[i]->SetFont(U::FontFor(chosen ? U::Wt::SemiBold : U::Wt::Medium));
        }
    };
    for (int k = 0; k < static_cast<int>(items.size()); k++) {
        auto item = U::Img(bar, Engine::Clear, 8, "SegItem");
        U::LE(item, {.h = 38, .flexW = 1});
        auto label =
            U::TxtW(item, items[static_cast<size_t>(k)], 13, T.sub, Align::MiddleCenter, U::Wt::Medium);
        labels->push_back(label);
        U::Stretch(label);
        if (items.size() > 4) {  // long words shrink before they break
            U::Stretch(label, 3, 0, 3, 0);
            OneSize::Share(bar, label, 10, 13);
        }
        U::Clickable(
            item,
            [=] {
                paint(k);
                plate->SetEnabled(true);
                // Read at the tap, so a second tap during a slide goes on from where the plate is.
                float from = indicator->rect.AnchorMin().x, to = static_cast<float>(k) * share;
                auto slide = [=](float t) {
                    if (indicator) PlaceIndicator(indicator, Lerp(from, to, Ease::OutCubic(t)), share);
                };
                // onPick may build the page anew, so it waits for the end of the slide. It runs
                // even if the indicator is gone.
                Phone::I->Tween(0.2f, slide, [=] {
                    ListenAtOnce();
                    onPick(k);
                });
            },
            false);
    }
    paint(selected);
}
