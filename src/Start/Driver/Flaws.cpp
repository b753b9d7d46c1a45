#include "Start/Driver/Flaws.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>
#include <set>

#include "Engine/App.h"
#include "Engine/Canvas.h"
#include "Engine/Image.h"
#include "Engine/ScrollView.h"
#include "Engine/Strings.h"
#include "Engine/Text.h"
#include "Start/Driver/Driver.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr float Slack = 1.5f;  // units by which nobody sees a letter stick out
// Brighter ÷ darker; what is switched off may be pale, but not invisible
constexpr float LeastContrast = 1.6f;

float Area(const Box& box) { return std::max(0.0f, box.w) * std::max(0.0f, box.h); }

Box Common(const Box& a, const Box& b) {
    Box common{std::max(a.x, b.x), std::max(a.y, b.y)};
    common.w = std::min(a.Right(), b.Right()) - common.x;
    common.h = std::min(a.Top(), b.Top()) - common.y;
    return common.w > 0 && common.h > 0 ? common : Box{};
}

Box Around(const Box& a, const Box& b) {
    if (Area(a) == 0) return b;
    const Vec2 corner{std::min(a.x, b.x), std::min(a.y, b.y)};
    return {corner.x, corner.y, std::max(a.Right(), b.Right()) - corner.x,
            std::max(a.Top(), b.Top()) - corner.y};
}

// Paints the letters of a text in one colour and remembers where they stand.
class Dye : public VertexEffect {
  public:
    std::vector<Box> letters;  // in the object's own space

    void Set(Color8 color) {
        color_ = color;
        MarkMesh();
    }
    void Change(VertexList& list) override {
        letters.clear();
        for (size_t i = 0; i + 3 < list.vertices.size(); i += 4) {
            const Vec2 low = list.vertices[i].position, high = list.vertices[i + 2].position;
            letters.push_back({low.x, low.y, high.x - low.x, high.y - low.y});
        }
        for (auto& vertex : list.vertices) vertex.color = color_;
    }

  private:
    Color8 color_;
};

struct Seen {
    Ref<Object> object;
    std::string words;
    Ref<Dye> dye;
    std::vector<Box> shown;  // the part of each that can be seen; the rest may lie behind a bar
    Box ink;                 // around the letters
    float scale = 1;         // pixels in a unit
    float contrast = 0;
    int64_t clearLetters = 0;  // not cut by a bar or a corner to a sliver

    int64_t LettersShown() const {
        return std::ranges::count_if(shown, [](const Box& part) { return Area(part) > 0; });
    }
    // Of a text that is half behind a bar, or of a letter that is in the phone's round corner, the rest tells
    // nothing about its colour.
    bool MostlyVisible() const { return clearLetters * 2 > std::ssize(shown); }
};

// --- Which text is seen where ---

class DyedScreen {
  public:
    explicit DyedScreen(std::vector<Seen>& texts) : texts_(texts) {
        usual_ = App::Screenshot();
        for (auto& text : texts_) text.dye = text.object->Add<Dye>();
        black_ = Dyed([](size_t) { return Color8{0, 0, 0, 255}; });
        white_ = Dyed([](size_t) { return Color8{255, 255, 255, 255}; });
        bare_ = Dyed([](size_t) { return Color8{0, 0, 0, 0}; });
        // Three digits of every text's number in each picture, one in each colour.
        for (size_t digit = 0; texts_.size() >> digit; digit += 3) {
            digits_.push_back(Dyed([&](size_t i) {
                auto shade = [&](size_t d) { return static_cast<uint8_t>((i + 1) >> d & 1 ? 255 : 0); };
                return Color8{shade(digit), shade(digit + 1), shade(digit + 2), 255};
            }));
        }
    }
    ~DyedScreen() {
        for (auto& text : texts_)
            if (text.dye) text.dye->Remove();
    }

    void Look(size_t number) {
        Seen& text = texts_[number];
        const Affine world = text.object->rect.WorldMatrix();
        std::vector<std::pair<int, float>> contrasts;  // by how much of the pixel the letter covers
        for (const Box& letter : text.dye->letters) {
            const Vec2 a = world({letter.x, letter.y}), b = world({letter.Right(), letter.Top()});
            const Box place{std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
            if (Area(place) == 0) continue;
            Box shown;
            EachPixel(place, text.scale, [&](size_t pixel) {
                if (Owner(pixel) != number + 1) return;
                contrasts.push_back({Cover(pixel), Contrast(pixel)});
                const auto width = static_cast<size_t>(usual_.width);
                const auto x = static_cast<float>(pixel % width), y = static_cast<float>(pixel / width);
                shown = Around(shown, {x / text.scale, y / text.scale, 1 / text.scale, 1 / text.scale});
            });
            constexpr float sliver = 0.25f;
            text.clearLetters += Area(shown) > sliver * Area(place);
            text.shown.push_back(shown);
            text.ink = Around(text.ink, place);
        }
        // The middle of the strokes tells the colour, their soft edges do not.
        std::sort(contrasts.rbegin(), contrasts.rend());
        contrasts.resize((contrasts.size() + 3) / 4);
        for (auto& [cover, contrast] : contrasts)
            text.contrast += contrast / static_cast<float>(contrasts.size());
    }

  private:
    template <class F>
    Pixels Dyed(F color) {
        for (size_t i = 0; i < texts_.size(); ++i) texts_[i].dye->Set(color(i));
        return App::Screenshot();
    }

    template <class F>
    void EachPixel(const Box& place, float scale, F visit) const {
        auto limit = [](float v, int most) { return std::clamp(static_cast<int>(std::lround(v)), 0, most); };
        for (int y = limit(place.y * scale, usual_.height); y < limit(place.Top() * scale, usual_.height);
             ++y)
            for (int x = limit(place.x * scale, usual_.width); x < limit(place.Right() * scale, usual_.width);
                 ++x)
                visit(static_cast<size_t>(y) * static_cast<size_t>(usual_.width) + static_cast<size_t>(x));
    }

    int Part(size_t pixel, size_t color) const {
        return white_.rgba[pixel * 4 + color] - black_.rgba[pixel * 4 + color];
    }
    int Cover(size_t pixel) const { return std::max({Part(pixel, 0), Part(pixel, 1), Part(pixel, 2)}); }

    size_t Owner(size_t pixel) const {  // 0 = none
        constexpr int least = 64;       // fainter ones are ornaments, or shine through a bar
        if (Cover(pixel) < least) return 0;
        size_t number = 0;
        for (size_t digit = 0; digit < digits_.size() * 3; ++digit) {
            const size_t color = digit % 3;
            const int lit = digits_[digit / 3].rgba[pixel * 4 + color] - black_.rgba[pixel * 4 + color];
            if (lit * 2 > Part(pixel, color)) number |= size_t{1} << digit;
        }
        return number;
    }

    static float Light(const Pixels& picture, size_t pixel) {
        auto linear = [&](size_t color) {
            const float v = static_cast<float>(picture.rgba[pixel * 4 + color]) / 255;
            return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f);
        };
        return 0.2126f * linear(0) + 0.7152f * linear(1) + 0.0722f * linear(2) + 0.05f;
    }
    float Contrast(size_t pixel) const {
        const float text = Light(usual_, pixel), ground = Light(bare_, pixel);
        return std::max(text, ground) / std::min(text, ground);
    }

    std::vector<Seen>& texts_;
    Pixels usual_, black_, white_, bare_;
    std::vector<Pixels> digits_;
};

// --- What is wrong with one text ---

bool SticksOut(const Box& ink, const Box& frame, bool across, bool down) {
    return (across && (ink.x < frame.x - Slack || ink.Right() > frame.Right() + Slack)) ||
           (down && (ink.y < frame.y - Slack || ink.Top() > frame.Top() + Slack));
}

// Whether a frame around the text, or the screen's edge, cuts it where no finger can bring it into view.
bool Cut(const Seen& text) {
    bool across = true, down = true;
    for (auto object = text.object; object; object = object->Parent()) {
        if (object->Hooks() & Component::Drag) across = down = false;  // as a map, it is moved by itself
        const bool clips = object->Get<RectClip>() || object->Get<Mask>();
        if (clips && SticksOut(text.ink, object->rect.WorldBounds(), across, down)) return true;
        auto scroll = object->GetInParents<ScrollView>();
        if (scroll && scroll->content == object) {
            across = across && !scroll->horizontal;
            down = down && !scroll->vertical;
        }
    }
    auto root = text.object->GetInParents<Canvas>()->Root();
    return SticksOut(text.ink, {0, 0, root->Size().x, root->Size().y}, across, down);
}

bool LinesMissing(const Seen& text) {
    auto drawn = text.object->Get<Text>();
    TextStyle style = drawn->Style();
    if (!style.cutOff || text.words.ends_with("…")) return false;
    if (style.fitMax) style.size = style.fitMin;
    const Vec2 size = drawn->object().rect.Size();
    return TextMeasure::Height(drawn->GetText(), style, size.x) > size.y + Slack;
}

// Plain and rounded rectangles; shines and drawings are no ground to stand on.
bool IsCard(Object& object) {
    auto image = object.Get<Image>();
    return image && image->Enabled() && image->GetColor().a > 0.03f && object.ActiveSelf() &&
           object.Name() != "Gloss" && (!image->GetSprite() || image->GetMode() == Image::Mode::Sliced);
}

bool Scrolls(Object& object) {
    auto scroll = object.GetInParents<ScrollView>();
    return scroll && scroll->content == &object;
}

// The nearest thing that the text was put on. What does not scroll with it is none.
Ref<Object> CardUnder(const Seen& text) {
    const Vec2 middle = text.object->rect.CenterInWorld();
    for (auto object = text.object; object->Parent() && !Scrolls(*object); object = object->Parent()) {
        auto parent = object->Parent();
        for (size_t i = object->Index(); i-- > 0;) {
            auto other = parent->Child(i);
            if (IsCard(*other) && other->rect.WorldBounds().Contains(middle)) return other;
        }
        if (IsCard(*parent) && parent->rect.WorldBounds().Contains(middle)) return parent;
    }
    return nullptr;
}

// The name of the card that is too small for the text; "" when all is well
std::string LeftCard(const Seen& text) {
    auto card = CardUnder(text);
    return card && SticksOut(text.ink, card->rect.WorldBounds(), true, true) ? card->Name() : "";
}

bool Overlap(const Seen& a, const Seen& b) {
    constexpr float much = 0.15f;
    if (Area(Common(a.ink, b.ink)) == 0 || a.words == b.words)
        return false;  // the same again: its shine or shadow
    return std::ranges::any_of(a.shown, [&](const Box& one) {
        return std::ranges::any_of(b.shown, [&](const Box& other) {
            return Area(Common(one, other)) > much * std::min(Area(one), Area(other));
        });
    });
}

// A line that ends in the middle of a word: "Петропавловск-Ка".
bool BreaksWord(const Seen& text) {
    auto drawn = text.object->Get<Text>();
    const auto& all = drawn->GetText();
    if (!drawn->Style().wrap || Strings::Contains(all, "<")) return false;
    auto letter = [&](int32_t unit) {
        const auto c = Strings::Part(all, unit, 1);
        return Strings::Upper(c) != Strings::Lower(c);
    };
    const auto lines = drawn->GetLayout().lines;
    return std::ranges::any_of(lines, [&](auto& line) {
        return line.firstUnit > 0 && letter(line.firstUnit - 1) && letter(line.firstUnit);
    });
}

// Turned texts are patterns on paper; the names on a map and a paper's seal belong to the picture.
bool Ornament(const Object& text) {
    if (text.rect.WorldMatrix().xy != 0) return true;
    for (const char* picture : {"Labels", "Cities", "Seal"})
        for (auto holder = text.Parent(); holder; holder = holder->Parent())
            if (holder->Name() == picture) return true;
    return false;
}

// What lies behind a sheet or a question is darkened and takes no finger: nobody is to read it.
bool Darkens(Object& object) {
    constexpr float little = 0.15f;
    auto image = object.Get<Image>();
    if (!image || !image->Touchable() || image->GetSprite() || image->GetColor().a < little) return false;
    const Box screen = Phone::I->apps->rect.WorldBounds();  // in a wide window the phone has a frame
    return Area(Common(object.rect.WorldBounds(), screen)) > 0.98f * Area(screen);
}

std::string Line(const std::string& what, const Seen& text) {
    auto root = text.object->GetInParents<Canvas>()->Root();
    char place[60];
    std::snprintf(place, sizeof place, "  [%.0f %.0f %.0f×%.0f]", static_cast<double>(text.ink.x),
                  static_cast<double>(root->Size().y - text.ink.Top()), static_cast<double>(text.ink.w),
                  static_cast<double>(text.ink.h));
    return what + ": \"" + Strings::Replace(text.words, "\n", "\\n") + "\"" + place;
}

// The kind of a flaw and its corner on the screen. Its words may count on.
std::string Where(const std::string& flaw) {
    const size_t place = flaw.rfind('[');
    return flaw.substr(0, flaw.find(':')) + flaw.substr(place, flaw.rfind(' ') - place);
}

}  // namespace

void Flaws::Tell(Driver& driver) {
    driver.Wait(0.7);
    auto flaws = Find();
    if (flaws.empty()) return;
    driver.Wait(0.4);  // what turns or flies by is seen at another place, or not at all
    std::set<std::string> still;
    for (auto& flaw : Find()) still.insert(Where(flaw));
    for (auto& flaw : flaws) {
        if (!still.contains(Where(flaw))) continue;
        std::printf("flaw: %s\n", flaw.c_str());
        ++told;
    }
    std::fflush(stdout);
}

std::vector<std::string> Flaws::Find() {
    std::vector<Seen> texts;
    for (auto& item : ScreenReader::Look()) {
        if (Darkens(*item.object)) texts.clear();
        if (item.text.empty() || Ornament(*item.object) || ScreenReader::Passing(*item.object)) continue;
        auto root = item.object->GetInParents<Canvas>()->Root();
        texts.push_back({.object = item.object, .words = item.text, .scale = root->ScaleFactor()});
    }
    {
        DyedScreen screen(texts);
        for (size_t i = 0; i < texts.size(); ++i) screen.Look(i);
    }
    std::erase_if(texts, [](const Seen& text) { return text.LettersShown() == 0; });

    std::vector<std::string> flaws;
    for (size_t i = 0; i < texts.size(); ++i) {
        const Seen& text = texts[i];
        if (Cut(text))
            flaws.push_back(Line("cut", text));
        else if (LinesMissing(text))
            flaws.push_back(Line("lines missing", text));
        else if (auto card = LeftCard(text); !card.empty())
            flaws.push_back(Line("leaves its card " + card, text));
        if (BreaksWord(text)) flaws.push_back(Line("breaks a word", text));
        if (text.MostlyVisible() && text.contrast < LeastContrast)
            flaws.push_back(Line("hard to read", text));
        for (size_t k = i + 1; k < texts.size(); ++k)
            if (Overlap(text, texts[k])) flaws.push_back(Line("overlaps \"" + texts[k].words + "\"", text));
    }
    return flaws;
}
