/*
 * Builds a number plate from a painted face, one text for each character and a flag, sized as
 * parts of its width and height. Build lays it out once: PlateBuilder makes the slots, the view
 * keeps their texts with the size and the ink, and Set fills them in at the end. Later calls to
 * Set change the characters and lay out the region anew for two or three digits. The light band is
 * a component of its own, and rolling is handed to a PlateRoll, added when it is first needed.
 */
#include "UI/Cars/MetalPlate.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "UI/Cars/PlateRoll.h"
#include "UI/Motion/Ease.h"

using namespace Engine;

// Where the region field lies, as parts of the plate's width.
static constexpr float RegionFrom = 0.769f, RegionWidth = 0.221f;

// Pictures

// Brushed white metal: lighter towards the top, with fine rows and a diagonal shine.
static Color Brushed(float x, float y) {
    auto row = static_cast<uint32_t>(y);
    // A hash of the row in place of a random number: neighbouring rows differ, yet a row looks the
    // same in each painting. The grain below lies between -0.014 and 0.014.
    uint32_t h = row * 374761393u ^ 0x9E3779B9u;
    h ^= h >> 13;
    float grain = 0.028f * (static_cast<float>(h * 97 & 255) / 255 - 0.5f);
    // From 0.86 at y 13 to 1 at y 211, the edges of the inner face. The max keeps pow from a
    // negative base, which would give NaN.
    float shade = 0.86f + 0.14f * Clamp01(std::pow(std::max(0.0f, (y - 13) / 198), 0.55f));
    float brush = 0.012f * std::sin(0.045f * x + 0.7f * static_cast<float>(row));
    float u = (0.42f * x + y - 270.816f) / 123.2f;
    float e = Clamp01(shade + grain + brush + 0.06f * std::exp(-u * u));
    return {0.985f * e, 0.99f * e, e, 1};
}

static void PaintFace(Painter& p) {
    constexpr float cx = 520, cy = 112;
    auto hex = Painter::Hex;
    p.BoxGrad(cx, cy, 519, 111, 24, hex("#FBFCFD"), hex("#9DA3AC"));
    p.Box(cx, cy, 513, 105, 19, hex("#131416"));
    p.Fill([](float x, float y) { return Painter::SdBox(x, y, cx, cy, 507, 99, 13); }, Brushed, 13, 13, 1027,
           211);
    // The absolute distance less 1.2 is below zero on both sides of the edge, which makes an
    // outline 2.4 wide of a filled box.
    p.Fill([](float x, float y) { return std::abs(Painter::SdBox(x, y, cx, cy, 503, 95, 10)) - 1.2f; },
           [](float, float y) { return y > cy ? Color{1, 1, 1, 0.7f} : Color{0.55f, 0.58f, 0.62f, 0.3f}; },
           10, 10, 1030, 214);
    p.Box(796.64f, cy, 4.5f, 98, 1, hex("#131416"));  // before the region
    p.Box(802.64f, cy, 1.2f, 90, 1, White.WithAlpha(0.85f));
    for (float x : {36.4f, 766.48f}) {
        p.Circle(x, cy, 7.5f, hex("#8A9099"));
        p.Circle(x - 1.5f, cy + 1.5f, 5, hex("#E9ECEF"));
        p.Circle(x, cy, 2.6f, hex("#5B616A"));
    }
}

SpritePtr MetalPlate::Face() { return Art::Painted("plateface", 1040, 224, PaintFace); }

SpritePtr MetalPlate::Band() {
    auto paint = [](Painter& p) {
        for (size_t i = 0; i < p.Px.size(); i++) {
            // Measured from 31.5, the middle of 64 columns; the light fades to almost nothing at
            // columns 0 and 63, so the band has no hard edge.
            float d = (static_cast<float>(i % 64) - 31.5f) / 11;
            p.Px[i] = White.WithAlpha(0.65f * std::exp(-d * d));
        }
    };
    return Art::Painted("plateband", 64, 4, paint, {}, false);
}

// Kinds

bool MetalPlate::DarkKind(int kind) { return kind >= 1 && kind <= 3; }

// The kinds 1 to 3 here are those of DarkKind, which gives them light ink; a further dark colour
// needs a change there, too.
static Color FaceColor(int kind) {
    switch (kind) {
        case 1:
            return U::Hex("#3F72E0");
        case 2:
        case 3:
            return U::Hex("#2A2C2F");
        case 4:
            return U::Hex("#FFD23A");
        default:
            return White;
    }
}

// Building

struct PlateBuilder {
    float w, h;
    Color ink;

    // Two shadows make a character look pressed into the metal; on a small plate they would only blur it.
    void Emboss(Ref<Text> text, float height) const {
        if (h < 30) return;
        // A character 46 high has a factor of 1, one of 23 or less 0.5: the shadows grow with it,
        // up to 2.2.
        float k = std::clamp(height / 46, 0.5f, 2.2f);
        text->object().Add<Shadow>()->Set(White.WithAlpha(0.95f), {-k, k});
        text->object().Add<Shadow>()->Set(Black.WithAlpha(0.42f), {0.9f * k, -1.3f * k});
    }

    Ref<Text> Slot(ObjectArg face, float x, float cy, float width, float height, float size) const {
        auto slot = U::Place(U::New("Slot", face), 0, 0.5f, x, cy, width, height);
        return Character(slot, std::max(4, static_cast<int>(std::nearbyint(size))));
    }

    Ref<Text> Character(ObjectArg slot, int size) const {
        auto text = U::TxtW(slot, "", size, ink, Align::MiddleCenter, U::Wt::SemiBold);
        text->SetWrap(false);
        U::Stretch(text);
        Emboss(text, h);
        return text;
    }

    // One letter, three digits, two letters; letters are smaller and sit lower.
    void Number(ObjectArg face, PlateView& view) const {
        // The six places take 3 × 0.098 + 3 × 0.117 = 0.645 of the width and end at 0.711, clear
        // of the region at 0.769.
        float x = 0.066f * w;
        for (size_t i = 0; i < 6; i++) {
            bool digit = i >= 1 && i <= 3;
            float width = (digit ? 0.117f : 0.098f) * w;
            view.number_[i] =
                Slot(face, x, (digit ? -0.02f : -0.085f) * h, width, 0.86f * h, (digit ? 0.8f : 0.62f) * h);
            x += width;
        }
    }

    // "RUS" and the flag, centred under the region. On a tiny plate there is room for the flag alone.
    void Country(ObjectArg face, Color color) const {
        float flag = 0.055f * w, text = 0, gap = 0;
        if (h >= 22) {
            auto rus = U::TxtW(face, "RUS", 40, color, Align::MiddleLeft, U::Wt::Bold);
            rus->SetWrap(false);
            // Laid out at size 40 and scaled down, so the heights for its place and its shadows
            // are divided by the scale to come out right afterwards: a plate 100 high has a scale
            // of 0.475.
            float scale = 0.19f * h / 40, width = rus->PreferredWidth();
            text = scale * width;
            gap = 0.012f * w;
            U::Place(rus, 0, 0, RegionFrom * w + (RegionWidth * w - flag - gap - text) / 2, 0.085f * h,
                     width + 4, 0.22f * h / scale);
            rus->object().rect.SetScale(scale);
            Emboss(rus, h / scale);
        }
        // Without the letters text and gap are 0, and the same sum centres the flag alone.
        float left = RegionFrom * w + (RegionWidth * w - flag - gap - text) / 2;
        U::Place(U::Sprite(face, Art::Flag(), {}, "Flag", false), 0, 0, left + text + gap, 0.115f * h, flag,
                 0.16f * h);
    }
};

// A band of light that crosses the plate every few seconds.
class PlateSweep : public Component {
  public:
    void OnStart() override {
        U::Isolate(*object().Parent()->Parent());
        at_ = Clock::Now() + Random::Shared().Range(0.6f, 3.6f);
    }
    void OnUpdate() override {
        auto t = static_cast<float>((Clock::Now() - at_) / 0.85);
        if (t < 0) return;
        float w = object().Parent()->rect.Width();
        // Once past the end the band is parked left of the plate, where the face's Mask hides it
        // until the next pass.
        object().rect.SetPosition({t > 1 ? -0.5f * w : -0.4f * w + 1.55f * w * Clamp01(Ease::InOut(t)), 0});
        if (t > 1) at_ = Clock::Now() + Random::Shared().Range(3.5f, 6.5f);
    }
    void Pass() { at_ = Clock::Now(); }

  private:
    double at_ = 0;
};

Ref<PlateView> MetalPlate::Build(ObjectArg holder, std::string_view num, std::string_view reg, float w,
                                 bool sweep, int kind) {
    float h = w * Ratio;
    auto root = U::Place(U::New("MetalPlate", holder), 0.5f, 0.5f, 0, 0, w, h);
    auto view = root->Add<PlateView>();
    view->w_ = w;
    view->h_ = h;
    auto shadow = U::Img(root, Black.WithAlpha(0.32f), std::max(3.0f, 0.12f * h), "Shadow");
    U::Place(shadow, 0.5f, 0.5f, 0, -std::max(1.0f, 0.06f * h), 0.99f * w, 0.98f * h);
    auto face = U::Sprite(root, Face(), FaceColor(kind), "Face", false);
    U::Stretch(face);

    PlateBuilder plate{w, h, DarkKind(kind) ? U::Hex("#F2F4F7") : Color{0.075f, 0.078f, 0.086f, 1}};
    view->ink_ = plate.ink;
    plate.Number(face, *view);
    for (auto& text : view->region_)
        text = plate.Slot(face, RegionFrom * w, 0.12f * h, 10, 0.6f * h, 0.5f * h);
    plate.Country(face, DarkKind(kind) ? plate.ink : U::Hex("#141517"));
    if (sweep && w >= 70) {
        face->object().Add<Mask>();
        auto band =
            U::Place(U::Sprite(face, Band(), {}, "Sweep", false), 0, 0.5f, -0.5f * w, 0, 0.32f * w, 2.2f * h);
        band->rect.SetRotation(-22);
        band->Add<PlateSweep>();
    }
    // Last, as it needs the view's size and the slots; it also gives the region's slots, made with
    // a width of 10, their true places.
    view->Set(num, reg);
    return view;
}

// Showing

void PlateView::LayoutRegion(int n) {
    // Fewer than two characters still take two cells. On a plate 1040 by 224 three cells are 64.5
    // wide each and begin at about 818, which leaves 18 free on either side of the field.
    size_t cells = n > 2 ? 3 : 2;
    float size = (n > 2 ? 0.48f : 0.56f) * h_, width = 0.6f * size;
    float x = RegionFrom * w_ + (RegionWidth * w_ - width * static_cast<float>(cells)) / 2;
    for (size_t i = 0; i < region_.size(); i++) {
        auto slot = region_[i]->object().Parent();
        slot->SetActive(i < cells);
        U::Place(slot, 0, 0.5f, x + width * static_cast<float>(i), 0.12f * h_, width, 0.6f * h_);
        region_[i]->SetSize(std::max(4, static_cast<int>(std::nearbyint(size))));
    }
}

// A letter wider than its place, as М is, becomes narrower.
float PlateView::Fit(Ref<Text> text) {
    // A place 50 wide and a text of 60 give 0.83; a narrow character is not stretched, as 1 is the
    // most.
    return std::min(1.0f, text->object().Parent()->rect.SizeDelta().x / text->PreferredWidth());
}

void PlateView::Put(Ref<Text> text, std::string_view character) {
    text->SetText(character);
    text->object().rect.SetScale({Fit(text), 1});
}

template <size_t N>
static void Show(std::array<Ref<Text>, N>& slots, std::string_view s,
                 void (*put)(Ref<Text>, std::string_view)) {
    // Code points, not bytes: a Cyrillic letter takes two in UTF-8. Places left over get a space,
    // which wipes what stood there; characters too many are dropped.
    auto letters = Strings::CodePoints(s);
    for (size_t i = 0; i < N; i++)
        put(slots[i], i < letters.size() ? Strings::FromCodePoint(letters[i]) : " ");
}

void PlateView::Set(std::string_view num, std::string_view reg) {
    // Before the characters: Fit measures them against the width that the slot has now.
    LayoutRegion(Strings::Length(reg));
    Show(number_, num, Put);
    Show(region_, reg, Put);
}

// Rolling. Most plates never do, and carry nothing for it.

Ref<Text> PlateView::Twin(Ref<Text> text) const {
    // Put into the same slot as the text, at its size and with the plate's ink, so that the two
    // match.
    return PlateBuilder{w_, h_, ink_}.Character(text->object().Parent(), text->Style().size);
}

void PlateView::SweepNow() {
    // A plate built without the band has no such object, and nothing happens.
    if (auto sweep = object().FindDeep("Sweep")) sweep->Get<PlateSweep>()->Pass();
}

void PlateView::Roll(std::string_view num, std::string_view reg, int tier, Action done) {
    object().GetOrAdd<PlateRoll>()->Start(num, reg, tier, std::move(done));
}

void PlateView::Celebrate(int tier) { object().GetOrAdd<PlateRoll>()->Celebrate(tier); }

bool PlateView::Rolling() const {
    // Get, not GetOrAdd: asking must not add the component.
    auto roll = object().Get<PlateRoll>();
    return roll && roll->Rolling();
}
