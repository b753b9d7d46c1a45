/*
 * Turns a player's record into the figures of a ranking and gives its views their common pieces
 * for drawing. The same `by` runs through three steps: one writes the figure with its unit, one
 * returns it as a plain number, and one writes the difference between two such numbers. Their
 * switches must therefore stay in step; a value without a case counts as net worth in each. The
 * placing helpers set an object's rectangle in its parent and return it, so a caller can create
 * and place in one expression. Nothing is kept here between calls.
 */
#include "Apps/Clubs/TopParts.h"

#include <cmath>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/VGradient.h"
#include "UI/Online/NetUi.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Replace;

namespace TopUi {
namespace {

std::string Comma(double v) { return Replace(Strings::Fixed(v, 2), ".", ","); }

// "2,5 млн ₽" is 2,5 and "млн ₽".
Figure Split(const std::string& sum) {
    // Plain spaces become no-break ones first, so the trimming below has only one kind to look for
    // at the end of the number.
    const auto text = Replace(sum, " ", Fmt::NB);
    const std::string nb = Fmt::NB;
    auto number = [&](std::string part) {
        while (part.ends_with(nb)) part.resize(part.size() - nb.size());
        return part;
    };
    // The rouble sign has to come last: "2,5 млн ₽" contains it too, and trying it first would
    // leave "млн" with the number. A unit at the very start is passed over, as there would be no
    // number before it.
    for (const char* unit : {"трлн", "млрд", "млн", "тыс", "₽"})
        if (const auto at = text.find(unit); at != text.npos && at > 0)
            return {number(text.substr(0, at)), Replace(text.substr(at), Fmt::NB, " ")};
    // With no unit found the whole text is the value; Mine checks for the empty unit before it
    // joins the two.
    return {text, ""};
}

std::string DealWord(int64_t n) { return Fmt::Plural(n, "сделка", "сделки", "сделок"); }

}  // namespace

Figure Parts(const NPlayer& p, int32_t by) {
    switch (by) {
        case Level:
            return {std::to_string(p.level), "уровень"};
        case Deals:
            return {Fmt::Num(p.deals), DealWord(p.deals)};
        case Stars:
            // Without reviews a dash is shown in place of a rating, as the pass does below before
            // its first level.
            if (p.ratingCount < 1) return {"—", "нет отзывов"};
            return {"★ " + Comma(static_cast<double>(p.sellerRating)),
                    std::to_string(p.ratingCount) + " " +
                        Fmt::Plural(p.ratingCount, "отзыв", "отзыва", "отзывов")};
        case Pass:
            if (p.bp < 1) return {"—", "не начат"};
            return {std::to_string(p.bp), "ур. пропуска"};
        default:
            return Split(Fmt::Short(p.netWorth));
    }
}

// The figure that Parts writes, left as a number so that WayUp can subtract and WayDone can
// divide.
double Metric(const NPlayer& p, int32_t by) {
    switch (by) {
        case Level:
            return p.level;
        case Deals:
            return static_cast<float>(p.deals);
        case Stars:
            return p.sellerRating;
        case Pass:
            return p.bp;
        default:
            return static_cast<float>(p.netWorth);
    }
}

std::string Gap(double difference, int32_t by) {
    // Whole units are rounded up, so a part of one still counts as one to go. Ratings skip this
    // and keep two decimals: 0.05 is written "★ 0,05".
    const auto n = static_cast<int64_t>(std::ceil(difference));
    switch (by) {
        case Level:
        case Pass:
            return "+" + std::to_string(n) + " ур.";
        case Deals:
            return "+" + Fmt::Num(n) + " " + DealWord(n);
        case Stars:
            return "★ " + Comma(difference);
        default:
            return "+" + Replace(Fmt::Short(n), Fmt::NB, " ");
    }
}

ObjectRef Top(ObjectArg rt, float x, float y, float w, float h) {
    rt->rect.SetAnchors({0.5f, 1}, {0.5f, 1});
    rt->rect.SetPivot({0.5f, 0.5f});
    rt->rect.SetSizeDelta({w, h});
    rt->rect.SetPosition({x, y});
    return rt.Get();
}

ObjectRef Left(ObjectArg rt, float x, float y, float w, float h) { return U::Place(rt, 0, 0.5f, x, y, w, h); }
ObjectRef Right(ObjectArg rt, float x, float y, float w, float h) {
    // x is negated so that callers give a positive distance from the right edge, just as they do
    // for Left from the left one.
    return U::Place(rt, 1, 0.5f, -x, y, w, h);
}
// y is the middle of the strip, while TopStrip is given its upper edge: 17 with a height of 16
// starts at 9.
ObjectRef Strip(ObjectArg rt, float y, float h) { return U::TopStrip(rt, y - h / 2, h); }

Ref<Image> Shaded(ObjectArg parent, float radius, Color top, Color bottom, std::string_view name) {
    auto image = U::Img(parent, White, radius, name);
    VGradient::On(image, top, bottom);
    return image;
}

void Coin(ObjectArg coin, int32_t place, int size) {
    U::Stretch(U::TxtW(coin, std::to_string(place), size, Ink, Align::MiddleCenter, U::Wt::Bold));
}

void Face(ObjectArg holder, const NPlayer& p, float size) {
    Widgets::AvatarInto(holder, p.avatar, p.nick, size);
    NetUi::PhotoFor(holder, p.id, size, p.photo);
}

// The inset of 2.5 on each side leaves the disc visible as a ring: a disc of 14 holds a dot of 9.
void Dot(ObjectArg disc) { U::Stretch(U::Img(disc, Online, 5.5f, "Dot"), 2.5f, 2.5f, 2.5f, 2.5f); }

ObjectRef Tag(ObjectArg parent, const std::string& tag, Color back, Color ink, float radius, float most) {
    auto pill = U::Img(parent, back, radius, "Tag");
    auto text = U::TxtW(pill, Strings::Literal(tag), 10, ink, Align::MiddleCenter, U::Wt::Bold);
    text->SetWrap(false);
    U::Stretch(text);
    // Only the width is set here; height and position are left to the caller. With a radius of 6 a
    // text 50 wide makes a pill of 62, and one of 80 would need 92 but is cut to 78 when `most` is
    // 78.
    pill->object().rect.SetWidth(std::min(most, text->PreferredWidth() + radius + 6));
    return ObjectArg(pill).Get();
}

}  // namespace TopUi
