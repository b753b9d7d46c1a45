/*
 * Tells which kind of rare a car model is and draws that onto its picture. Frame takes the kind
 * that Of returns, gets its colour from ColorOf, and lays two sets of edge strips and, on larger
 * pictures, a tag over the holder.
 */
#include "UI/Cars/Rarity.h"

#include <cmath>

#include "Core/Art.h"
#include "Game/Tables/DataRules.h"
#include "UI/Ui.h"

using namespace Engine;

namespace Rarity {

int Of(int32_t model) {
    // An index outside the catalogue is an ordinary car; the check must come before the access
    // below.
    if (!Data::Has(Data::Cars(), model)) return None;
    // Gold is asked first, so a model that is both counts as gold.
    if (Data::IsGold(model)) return Gold;
    const CarModel& m = Data::Cars()[static_cast<size_t>(model)];
    return m.excl == 3 && !m.custom ? Limited : None;
}

Color ColorOf(int kind) { return U::Hex(kind == Gold ? "#F7C948" : "#FF3B47"); }

// One strip along an edge of the holder, from its outer to its inner colour.
static void Strip(ObjectArg holder, char side, SpritePtr fade, Color flat, Vec2 anchorMin, Vec2 anchorMax,
                  Vec2 offsetMin, Vec2 offsetMax) {
    auto strip = U::Sprite(holder, fade, fade ? White : flat, std::string("Rarity") + side, false);
    strip->object().rect.SetAnchors(anchorMin, anchorMax);
    strip->object().rect.SetOffsets(offsetMin, offsetMax);
    // Takes the strip out of the holder's layout, which would otherwise place it among the
    // contents.
    U::NoLayout(strip);
}

static void Edges(ObjectArg holder, Color outer, Color inner, float w) {
    using Make = SpritePtr (*)(Color, Color);
    // Equal colours need no gradient: without a sprite, Strip fills itself with the flat colour.
    auto fade = [&](Make make, Color a, Color b) { return outer == inner ? SpritePtr() : make(a, b); };
    Strip(holder, 'T', fade(Art::Gradient, outer, inner), outer, {0, 1}, {1, 1}, {0, -w}, {0, 0});
    Strip(holder, 'B', fade(Art::Gradient, inner, outer), outer, {0, 0}, {1, 0}, {0, 0}, {0, w});
    Strip(holder, 'L', fade(Art::HGradient, outer, inner), outer, {0, 0}, {0, 1}, {0, 0}, {w, 0});
    Strip(holder, 'R', fade(Art::HGradient, inner, outer), outer, {1, 0}, {1, 1}, {-w, 0}, {0, 0});
}

static void Tag(ObjectArg holder, std::string_view s, Color c) {
    auto tag = U::Img(holder, {0.04f, 0.03f, 0.03f, 0.82f}, 9, "RarityTag");
    U::NoLayout(tag);
    auto text = U::TxtW(tag, s, 10, c, Align::MiddleCenter, U::Wt::Bold);
    text->SetWrap(false);
    U::Stretch(text);
    // As wide as its text and 9 on either side, so it has to be measured first.
    U::Place(tag, 1, 1, -10, -10, std::ceil(text->PreferredWidth()) + 18, 22);
    Ui::Border(tag, 9, 0.9f);
    auto rim = tag->object().Find("Border");
    rim->SetName("Rim");
    rim->Get<Image>()->SetColor(c.WithAlpha(0.9f));
}

void Frame(ObjectArg holder, int kind, float h) {
    if (!holder || kind == None) return;
    Color c = ColorOf(kind);
    // First the soft halo, then the solid line over it. The halo is 9% of the height: 13.5 for a
    // picture of 150, held between 8 and 22.
    Edges(holder, c.WithAlpha(0.3f), c.WithAlpha(0), std::clamp(0.09f * h, 8.0f, 22.0f));
    Edges(holder, c, c, h >= 150 ? 3 : 2);
    if (h >= 120) Tag(holder, kind == Gold ? "GOLD EDITION" : "ЛИМИТИРОВАННАЯ", c);
}

}  // namespace Rarity
