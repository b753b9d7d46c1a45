/*
 * Creates the objects of a screen and sets how they are placed, drawn, touched and laid out. Most
 * builders go through New and then add one component; Txt and TxtW meet in AddText, while Link and
 * Pressable build on Clickable. The four fonts are the shared state: InitFont fills them, and
 * FontFor and every text style read them, so it has to run before the first text is made.
 */
#include "UI/U.h"

#include <cmath>
#include <cstdio>

#include "Core/Art.h"
#include "Engine/Resources.h"
#include "Engine/ScrollView.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/PressFx.h"
#include "UI/Kit/RoundLayoutFix.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace U {

// Fonts

FontPtr Font, FontMedium, FontSemi, FontBold;

// Null when neither file is there; InitFont then fills the gap.
static FontPtr FirstFont(const char* first, const char* second) {
    if (auto font = Resources::FontFile(first)) return font;
    return Resources::FontFile(second);
}

static FontPtr MachineFont() {
    for (const char* family : {"Segoe UI", "Roboto", "Arial"})
        if (auto font = Engine::Font::FromSystem(family)) return font;
    return Engine::Font::BuiltIn();
}

void InitFont() {
    // Makes repeated calls cheap: once the regular font is set, nothing is loaded again.
    if (Font) return;
    Font = FirstFont("VendaroFonts/Inter-Regular", "VendaroFonts/Golos-Regular");
    FontMedium = FirstFont("VendaroFonts/Inter-Medium", "VendaroFonts/Golos-Medium");
    FontSemi = FirstFont("VendaroFonts/InterDisplay-SemiBold", "VendaroFonts/Golos-SemiBold");
    FontBold = FirstFont("VendaroFonts/InterDisplay-Bold", "VendaroFonts/Golos-Bold");
    // A missing weight looks like the next lighter one.
    if (!Font) Font = MachineFont();
    // The order matters, as each weight borrows from the one settled just before it. If Medium and
    // SemiBold are both missing, both end up as the regular font.
    if (!FontMedium) FontMedium = Font;
    if (!FontSemi) FontSemi = FontMedium;
    if (!FontBold) FontBold = FontSemi;
}

FontPtr FontFor(Wt w) {
    switch (w) {
        case Wt::Bold:
            return FontBold;
        case Wt::SemiBold:
            return FontSemi;
        case Wt::Medium:
            return FontMedium;
        default:
            return Font;
    }
}

// Placing

ObjectRef New(std::string_view name, ObjectArg parent) {
    return parent ? Object::Create(name, parent) : Object::Create(name);
}

ObjectRef Stretch(ObjectArg rt, float l, float t, float r, float b) {
    rt->rect.SetAnchors({0, 0}, {1, 1});
    // The arguments are insets from the parent's edges, so the right and top ones are negated for
    // the upper corner. Insets of 10 left and right in a parent 430 wide leave 410; negative ones
    // reach beyond the parent.
    rt->rect.SetOffsets({l, b}, {-r, -t});
    return rt.Get();
}

ObjectRef Place(ObjectArg rt, float ax, float ay, float x, float y, float w, float h) {
    rt->rect.SetAnchors({ax, ay}, {ax, ay});
    // Pivot and anchor are the same point, so x and y move that point of the object away from the
    // same point of the parent. With ax = ay = 1 and x = y = -16, its top right corner lies 16
    // inside the parent's.
    rt->rect.SetPivot({ax, ay});
    rt->rect.SetSizeDelta({w, h});
    rt->rect.SetPosition({x, y});
    return rt.Get();
}

ObjectRef TopStrip(ObjectArg rt, float y, float h, float l, float r) {
    rt->rect.SetAnchors({0, 1}, {1, 1});
    rt->rect.SetPivot({0.5f, 1});
    // Here y counts downwards from the parent's top: y 50 and h 40 span -90 to -50.
    rt->rect.SetOffsets({l, -y - h}, {-r, -y});
    return rt.Get();
}

ObjectRef BottomStrip(ObjectArg rt, float y, float h, float l, float r) {
    rt->rect.SetAnchors({0, 0}, {1, 0});
    rt->rect.SetPivot({0.5f, 0});
    // Here y counts upwards from the parent's bottom: y 20 and h 50 span 20 to 70.
    rt->rect.SetOffsets({l, y}, {-r, y + h});
    return rt.Get();
}

void Reach(ObjectArg rt, float l, float t, float r, float b) {
    // An invisible child takes the touches. Engine::Clear is spelled out because the function
    // U::Clear hides the colour inside this namespace.
    auto finger = Img(rt, Engine::Clear, 0, "Finger");
    finger->SetTouchable(true);
    // Negated insets make the child larger than its parent: 10 on each side adds 20 to width and
    // height.
    Stretch(finger, -l, -t, -r, -b);
}

// Pictures and texts

Ref<Image> Img(ObjectArg p, Color c, float radius, std::string_view name) {
    auto img = New(name, p)->Add<Image>();
    img->SetColor(c);
    if (radius > 0) Round(img, radius);
    return img;
}

void Round(Ref<Image> img, float radius) {
    img->SetSprite(Art::RoundRect());
    img->SetMode(Image::Mode::Sliced);
    // The multiplier falls as the radius grows: twice the radius, half the multiplier. Radii below
    // 1 count as 1, which also keeps zero out of the division.
    img->SetMultiplier(Art::RoundPx / std::max(1.0f, radius));
    // GetOrAdd lets Round be called again on the same image, for a new radius, without a second
    // fix.
    img->object().GetOrAdd<RoundLayoutFix>();
}

Ref<Image> Sprite(ObjectArg p, SpritePtr s, MaybeColor tint, std::string_view name, bool preserve) {
    auto img = New(name, p)->Add<Image>();
    img->SetSprite(std::move(s));
    img->SetColor(tint.value_or(White));
    img->SetKeepAspect(preserve);
    return img;
}

// Bold draws semi-bold, bold and italic draws bold: the fonts have no slanted heavy weights.
static Wt WeightOf(FontStyle st) {
    switch (st) {
        case FontStyle::Bold:
            return Wt::SemiBold;
        case FontStyle::BoldItalic:
            return Wt::Bold;
        default:
            return Wt::Regular;
    }
}

// Both text builders take their style from here, so measuring with it matches what is drawn. A
// font size or line spacing changed elsewhere would break that match.
TextStyle StyleOf(Wt w, int size, Align a) {
    TextStyle style;
    style.font = FontFor(w);
    style.size = size;
    style.lineSpacing = 1.08f;
    style.align = a;
    return style;
}

static Ref<Text> AddText(ObjectArg p, std::string_view s, const TextStyle& style, Color c,
                         std::string_view name) {
    auto text = New(name, p)->Add<Text>();
    text->SetStyle(style);
    text->SetColor(c);
    text->SetText(s);
    return text;
}

Ref<Text> Txt(ObjectArg p, std::string_view s, int size, Color c, Align a, FontStyle st,
              std::string_view name) {
    auto style = StyleOf(WeightOf(st), size, a);
    // Only plain italic is slanted; BoldItalic has already become the bold weight in WeightOf.
    style.italic = st == FontStyle::Italic;
    return AddText(p, s, style, c, name);
}

Ref<Text> TxtW(ObjectArg p, std::string_view s, int size, Color c, Align a, Wt w, std::string_view name) {
    return AddText(p, s, StyleOf(w, size, a), c, name);
}

// Touches

// Whoever taps something on a page has typed enough: what it changes shows as soon as the keyboard is gone. After
// the cross that empties the field he types on, and in a chat, which makes room for the keyboard itself.
static Ref<PhoneInput> FieldLeftFor(const Object& tapped) {
    auto field = IosKeyboard::Active();
    // No field is returned when nothing is being typed, when the field belongs to the keyboard, or
    // when the tap is inside the field itself.
    if (!field || field->onKeyboard || tapped.IsInside(field->object())) return nullptr;
    return tapped.GetInParents<ScrollView>() ? field : nullptr;
}

Ref<Button> Clickable(ObjectArg go, Action onClick, bool fx) {
    // A button needs a graphic to receive touches. An existing one is used; otherwise a
    // transparent image is added.
    Ref<Graphic> target = go->Get<Graphic>();
    if (!target) {
        auto img = go->Add<Image>();
        img->SetColor(Engine::Clear);
        target = img;
    }
    target->SetTouchable(true);
    auto button = go->Add<Button>();
    button->onClick = [target, onClick = std::move(onClick)] {
        Sfx::Click();
        // Noted before onClick runs, because the action may rebuild the page or move the typing to
        // another field. The keyboard is closed afterwards only if this same field is still being
        // edited.
        const auto left = FieldLeftFor(target->object());
        if (onClick) onClick();
        if (IosKeyboard::IsEditing(left)) IosKeyboard::Close();
    };
    if (fx) go->Add<PressFx>();
    return button;
}

Ref<Button> Link(ObjectArg word, Action onClick) {
    Reach(word, 10, 10, 10, 10);
    return Clickable(word, std::move(onClick));
}

Ref<Button> Pressable(ObjectArg go, Action onClick, float scale) {
    auto button = Clickable(go, std::move(onClick));
    // Relies on Clickable's default fx = true, which adds the PressFx fetched here.
    go->Get<PressFx>()->pressed = scale;
    return button;
}

// Layout

Ref<LayoutElement> LE(ObjectArg c, LEArgs args) {
    // Reuses the element already there, so several calls add up and each changes only the values
    // it names. Zero is a real value; only negative ones are skipped.
    auto le = c->GetOrAdd<LayoutElement>();
    if (args.h >= 0) le->SetPreferredHeight(args.h);
    if (args.w >= 0) {
        le->SetPreferredWidth(args.w);
        // A width without flex is also the minimum, so the row cannot squeeze it: w 96 sets both
        // to 96. With flexW above 0 the minimum is left alone.
        if (args.flexW <= 0) le->SetMinWidth(args.w);
    }
    if (args.flexW >= 0) le->SetFlexibleWidth(args.flexW);
    if (args.flexH >= 0) le->SetFlexibleHeight(args.flexH);
    if (args.minH >= 0) le->SetMinHeight(args.minH);
    // Comes after the width above, so an explicit minW wins over the minimum taken from w.
    if (args.minW >= 0) le->SetMinWidth(args.minW);
    return le;
}

void NoLayout(ObjectArg c) { c->GetOrAdd<LayoutElement>()->SetIgnore(true); }

static Ref<LineGroup> AddLine(ObjectArg c, bool vertical, float spacing, Edges padding, Align align,
                              bool expandW) {
    auto group = c->Add<LineGroup>();
    group->SetVertical(vertical);
    group->SetSpacing(spacing);
    group->SetPadding(padding);
    group->SetAlign(align);
    // The group sets the width and height of its children, which is why their wishes go through
    // LE. Spare height is not shared out; spare width only with expandW.
    group->SetControl(true, true);
    group->SetExpand(expandW, false);
    return group;
}

Ref<LineGroup> VL(ObjectArg c, float spacing, float l, float r, float t, float b, Align align) {
    // The order is left, right, top, bottom, unlike Stretch and Reach, which take left, top,
    // right, bottom.
    return AddLine(c, true, spacing, {l, r, t, b}, align, true);
}

Ref<LineGroup> HL(ObjectArg c, float spacing, float l, float r, float t, float b, Align align, bool expandW) {
    return AddLine(c, false, spacing, {l, r, t, b}, align, expandW);
}

Ref<SizeFitter> FitV(ObjectArg c) {
    auto fitter = c->Add<SizeFitter>();
    // Fits the height only; the width stays with whoever placed the object.
    fitter->SetFit(false, true);
    return fitter;
}

// Colours in texts

std::string HexOf(Color c) {
    // Clamping keeps each channel within 0 to 255, thus two hex digits, so the text fills its 8
    // chars exactly with the closing zero. 0.5 gives 127.5, rounded to 128, or 80 in hex. Alpha is
    // dropped.
    auto byte = [](float v) { return static_cast<int>(std::nearbyint(Clamp01(v) * 255)); };
    char text[8];
    std::snprintf(text, sizeof text, "#%02X%02X%02X", byte(c.r), byte(c.g), byte(c.b));
    return text;
}

std::string Col(std::string_view text, Color c) {
    // Red around "5" gives <color=#FF0000>5</color>. The text goes in unchanged, so tags inside it
    // keep working.
    return "<color=" + HexOf(c) + ">" + std::string(text) + "</color>";
}

// Canvases

// Clips, masks and groups reach through a nested canvas, so what moves may have its own anywhere: a scrolling
// page stays as it is while a light passes over one of its buttons.
void Isolate(ObjectArg go) {
    if (!go || go->Get<Canvas>()) return;
    auto parent = go->Parent();
    // Without a canvas above, nothing is added: the new one would then be a root instead of a
    // nested one.
    if (parent && parent->GetInParents<Canvas>(true)) go->Add<Canvas>();
}

Ref<Canvas> RootCanvas(ObjectArg c) {
    // Null in, or no canvas above, gives null out, so callers have to check the result.
    auto canvas = c ? c->GetInParents<Canvas>(true) : nullptr;
    return canvas ? canvas->Root() : nullptr;
}

void Clear(ObjectArg t) { t->ClearChildren(); }

}  // namespace U
