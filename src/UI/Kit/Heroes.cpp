/*
 * Builds the gradient card at the head of a page and the strips that scroll sideways. Hero makes
 * the plain card and hands over to LuxHero when the theme has lux; both return the object whose
 * column the caller fills. Carousel nests content in a viewport in a strip and returns the
 * content. Its position is stored with each move under a key made from the strip's place in the
 * object tree, so a strip built anew in the same place finds it and goes back there.
 */
#include <map>

#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Game/OfPlayer.h"
#include "UI/Kit/NestedScroll.h"
#include "UI/Kit/RoundLayoutFix.h"
#include "UI/Lux.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Ui.h"

using namespace Engine;

// Heroes: the big card at the head of a page

static Ref<Image> Light(ObjectArg p, std::string_view name, Color c, float ax, float ay, float x, float y,
                        float w, float h) {
    auto glow = U::Sprite(p, Art::Glow(), c, name, false);
    U::Place(glow, ax, ay, x, y, w, h);
    return glow;
}

ObjectRef Ui::Hero(Color top, Color bottom, int pad, float spacing, float radius, bool pattern) {
    if (T.lux) return LuxHero(top, bottom, pad, spacing, radius);
    auto hero = U::Sprite(Root, Art::RoundGradient(top, bottom), {}, "Hero", false);
    hero->SetMode(Image::Mode::Sliced);
    hero->SetMultiplier(Art::RoundPx / radius);
    float p = static_cast<float>(pad);
    U::VL(hero, spacing, p, p, p, p);
    hero->object().Add<RoundLayoutFix>();
    hero->object().Add<Mask>();

    // The lights lie in a layer of their own that the card's column leaves out, so they take no
    // room from what the caller adds.
    auto deco = U::Stretch(U::New("Deco", hero));
    U::NoLayout(deco);
    if (pattern) U::Stretch(U::Sprite(deco, Art::Guilloche(3), White.WithAlpha(0.035f), "Guil", false));
    Light(deco, "Glow", White.WithAlpha(0.16f), 1, 1, 70, 90, 260, 260);
    Light(deco, "Glow2", Black.WithAlpha(0.25f), 0, 0, -80, -120, 280, 280);
    Border(hero, radius, 0.12f);
    return &hero->object();
}

ObjectRef Ui::LuxHero(Color top, Color bottom, int pad, float spacing, float radius) {
    auto frame = Lux::Metal(Root, *T.lux, radius + 2, "Hero");
    frame->object().Add<Mask>();
    // Both ends stay mostly the theme's own colours, with 32% and 12% of the page's mixed in;
    // alpha 1 keeps the card opaque whatever alpha the mixed colours have.
    Color upper = Lerp(T.luxTop, top, 0.32f).WithAlpha(1),
          lower = Lerp(T.luxBottom, bottom, 0.12f).WithAlpha(1);
    auto fill = Lux::Grad(frame, upper, lower, radius, "Fill");
    // The fill stands 2 inside a frame whose radius is 2 larger, so the metal shows as a rim of
    // even width around the corners too.
    U::Stretch(fill, 2, 2, 2, 2);
    U::NoLayout(fill);
    fill->object().Add<Mask>();

    auto breath =
        Light(fill, "Glow", T.lux->mid.WithAlpha(0.17f), 0.5f, 1, 0, 40, 540, 300)->object().Add<Pulse>();
    breath->speed = 0.35f;
    breath->amount = 0.06f;
    Light(fill, "Glow2", top.WithAlpha(0.22f), 1, 1, 60, 80, 320, 260);
    Lux::Hairline(fill, *T.lux, std::max(radius - 3, 2.0f), 5, 0.38f);
    U::Stretch(U::New("Sweep", fill))->Add<LuxShine>()->period = 6.5f;

    float p = static_cast<float>(pad);
    // The column belongs to the frame, not to the fill: what the caller adds becomes a sibling of
    // the fill, which itself is kept out of the layout.
    U::VL(frame, spacing, p, p, p, p);
    return &frame->object();
}

// Carousels: strips that scroll sideways and stay where they were left

static Game::OfPlayer<std::map<std::string, float>> carouselX;  // where he left each

ObjectRef Ui::Carousel(float h, float spacing) {
    auto strip = U::New("Carousel", Root);
    U::LE(strip, h);
    auto scroll = strip->Add<NestedScroll>();
    scroll->horizontal = true;
    scroll->vertical = false;
    scroll->elasticity = 0.12f;
    scroll->deceleration = 0.12f;

    auto viewport = U::Img(strip, Engine::Clear, 0, "Viewport");  // takes drags anywhere on the strip
    U::Stretch(viewport, -16, 0, -16, 0);                         // to the edges of the page
    viewport->SetTouchable(true);
    viewport->object().Add<RectClip>();

    auto content = U::New("Content", viewport);
    content->rect.SetAnchors({0, 0}, {0, 1});
    content->rect.SetPivot({0, 0.5f});
    content->rect.SetOffsets({0, 0}, {0, 0});
    // The padding of 16 gives back what the viewport reaches beyond the strip: the first item
    // begins in line with the page, yet scrolls out to its edge.
    U::HL(content, spacing, 16, 16)->SetExpand(false, true);
    content->Add<SizeFitter>()->SetFit(true, false);
    scroll->viewport = &viewport->object();
    scroll->content = content;

    // The key depends on the parents, so the strip must already hang in its final place when it is
    // made.
    std::string key = CarouselKey(strip);
    scroll->moved.Add([key, content](Vec2) {
        if (content) (*carouselX)[key] = content->rect.Position().x;
    });
    // Content scrolled to the right has a negative x; less than one unit from the start is not
    // worth restoring. The value is copied into the callback, because the entry may be written
    // again before that runs.
    auto left = carouselX->find(key);
    if (left != carouselX->end() && left->second < -1)
        Phone::I->Tween(
            0.03f, [](float) {}, [scroll, content, x = left->second] {  // once the content has its width
                if (!content || !scroll) return;
                content->rect.SetPosition({x, content->rect.Position().y});
                scroll->velocity = {};
            });
    return content;
}

// Counts only the siblings before this one that share its name: in Text, Carousel, Text, Carousel
// the last gets 1. An object without a parent gets 0.
static int NumberOf(const Object& object) {
    auto parent = object.Parent();
    int number = 0;
    for (size_t i = 0; parent && i < object.Index(); ++i) number += parent->Child(i)->Name() == object.Name();
    return number;
}

// The path of names from the carousel up to the canvas; of siblings with one name, the how-manieth it is. What else
// comes, goes or is switched off beside them changes nothing.
std::string Ui::CarouselKey(ObjectArg t) {
    std::string key;
    // The key grows from the strip upwards, such as "Carousel#1/Page#0/". The limit is checked
    // before each step, so the last name may still carry it past 400 bytes.
    for (ObjectRef o = t.Get(); o && key.size() < 400; o = o->Parent())
        key += o->Name() + "#" + std::to_string(NumberOf(*o)) + "/";
    return key;
}
