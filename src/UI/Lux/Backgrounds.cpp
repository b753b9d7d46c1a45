/*
 * Paints screen backgrounds in layers: a gradient, two breathing glows, a faint pattern and a
 * darkening towards the bottom. Back adds them in that order, and AddPattern picks the pattern
 * with its spacing. Grid, Lines, Ribs and Checker only hand a drawing function to a Marks graphic;
 * the rectangles come later, when Fill runs that function and it calls Quad. Such a function
 * therefore has to capture its values by copy.
 */
#include <cmath>

#include "Core/Art.h"
#include "UI/Lux.h"
#include "UI/Motion/Motion.h"

using namespace Engine;

namespace Lux {
namespace {

// Many small rectangles in one graphic. Their edges stand on whole pixels, so that all look alike.
class Marks : public Graphic {
  public:
    using Draw = std::function<void(Marks&)>;
    // The new graphic covers its parent and stays out of its layout; a caller can still place the
    // returned one differently, as Checker does.
    static Ref<Marks> Add(ObjectArg p, string_view name, Color c, Draw draw) {
        auto marks = U::Stretch(U::New(name, p))->Add<Marks>();
        U::NoLayout(marks);
        marks->color_ = c;
        marks->draw_ = std::move(draw);
        return marks;
    }

    // The list is borrowed for this one call, so Quad may be used only from within draw_. The area
    // is read anew each time, so the marks follow a change of size.
    void Fill(VertexList& list) override {
        list_ = &list;
        area_ = object().rect.Local();
        draw_(*this);
    }

    // So far from the upper left corner. What lies outside is left out.
    void Quad(float x, float y, float w, float h, float alpha = 1) {
        // Only the right and lower sides are cut to the area, so x and y should not be negative.
        const float left = Whole(x), top = Whole(y);
        const float right = std::min(left + Width(w), area_.w), bottom = std::min(top + Width(h), area_.h);
        if (right <= left || bottom <= top) return;
        // y counts downwards here but upwards in the rectangle: a mark at y 10 with height 5
        // starts 15 below the top edge and is 5 high.
        list_->AddQuad({area_.x + left, area_.Top() - bottom, right - left, bottom - top},
                       color_.WithAlpha(color_.a * alpha));
    }
    void Across(float y, float width) { Quad(0, y, area_.w, width); }
    void Down(float x, float width) { Quad(x, 0, width, area_.h); }

  private:
    float Whole(float units) const { return std::round(units * PixelsPerUnit()) / PixelsPerUnit(); }
    // Never thinner than a pixel: at 0.4 pixels per unit a width of 1 would round to 0, and
    // becomes 2.5 units instead.
    float Width(float units) const { return std::max(Whole(units), 1 / PixelsPerUnit()); }

    Draw draw_;
    VertexList* list_ = nullptr;
    Engine::Box area_;
};

Ref<Image> Cover(ObjectArg bg, SpritePtr sprite, string_view name, MaybeColor tint = {}) {
    auto image = U::Sprite(bg, std::move(sprite), tint, name, false);
    U::Stretch(image);
    U::NoLayout(image);
    return image;
}

Ref<Image> Light(ObjectArg bg, Color c, string_view name, float speed, float amount) {
    auto glow = U::Sprite(bg, Art::Glow(), c, name, false);
    U::NoLayout(glow);
    auto breath = glow->object().Add<Pulse>();
    breath->speed = speed;
    breath->amount = amount;
    return glow;
}

void AddPattern(ObjectArg bg, Pattern pattern, Color c) {
    switch (pattern) {
        case Pattern::Grid:
            return Grid(bg, 40, c);
        case Pattern::Lines:
            return Lines(bg, 3, c);
        case Pattern::Ribs:
            return Ribs(bg, 9, c);
        case Pattern::Guilloche:
            Cover(bg, Art::Guilloche(3), "Guilloche", c);
            return;
        case Pattern::Checker:
            return Checker(bg, -4, 40, 12, c);
        case Pattern::Diagonal: {
            // The ribs get a parent of their own, so that the rotation turns them and not the rest
            // of the background.
            auto diagonal = U::New("Diag", bg);
            U::NoLayout(diagonal);
            U::Place(diagonal, 0.5f, 0.5f, 0, 0, 1400, 1400)->rect.SetRotation(32);
            return Ribs(diagonal, 26, c);
        }
        case Pattern::None:
            return;
    }
}

}  // namespace

void Back(ObjectArg bg, string_view top, string_view bottom, Color glow, Color glow2, Pattern pattern,
          Color patternColor) {
    Cover(bg, Art::Gradient(U::Hex(top), U::Hex(bottom)), "Back");
    U::Place(Light(bg, glow, "Glow", 0.22f, 0.08f), 0.5f, 1, 60, -40, 760, 560);
    U::Place(Light(bg, glow2, "Glow2", 0.16f, 0.1f), 0, 0.2f, 40, 0, 620, 520);
    AddPattern(bg, pattern, patternColor);
    Cover(bg, Art::Gradient(Black.WithAlpha(0.05f), Black.WithAlpha(0.72f)), "Vignette");
}

void Grid(ObjectArg p, float step, Color c) {
    Marks::Add(p, "Grid", c, [=](Marks& marks) {
        for (int k = 1; k <= 39; k++) {
            marks.Down(static_cast<float>(k) * step, 1);
            marks.Across(static_cast<float>(k) * step, 1);
        }
    });
}

void Lines(ObjectArg p, float step, Color c) {
    Marks::Add(p, "Lines", c, [=](Marks& marks) {
        for (int k = 1; k <= 89; k++) marks.Across(static_cast<float>(k) * step, 1);
    });
}

void Ribs(ObjectArg p, float step, Color c) {
    Marks::Add(p, "Ribs", c, [=](Marks& marks) {
        // Even ribs are 2 units wide, odd ones 1. With a step of 9 the last one starts at 423.
        for (int i = 0; i < 48; i++) marks.Down(static_cast<float>(i) * step, i % 2 ? 1 : 2);
    });
}

void Checker(ObjectArg p, float y, int count, float cell, Color c) {
    auto checker = Marks::Add(p, "Checker", c, [=](Marks& marks) {
        for (int i = 0; i < count; i++) {
            // Counts from the nearer end. Of 40 cells the first and last get 0 and stay invisible,
            // the sixth gets 0.25 and an alpha of 0.55, and from the eleventh on the alpha is
            // full.
            float inwards = static_cast<float>(std::min(i, count - 1 - i)) / (static_cast<float>(count) / 2);
            marks.Quad(static_cast<float>(i) * cell, i % 2 ? cell : 0, cell, cell, Clamp01(inwards * 2.2f));
        }
    });
    // Exactly count cells wide and two high, because Quad cuts off what goes past the area.
    U::Place(checker, 0.5f, 1, 0, y, static_cast<float>(count) * cell, 2 * cell);
}

}  // namespace Lux
