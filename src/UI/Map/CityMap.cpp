/*
 * Builds a city view as a stack of children whose order matters: the picture of the seed, the
 * names over it, then an empty layer for what moves. City goes on with shade, title and border and
 * adds a component that ticks the routes; Board leaves its layer to the caller, who fills it
 * through Sign and PutAt. Places are fractions of the parent used as anchors, so names keep their
 * spots when the map changes size, while their letters keep the size they were made with. Picture
 * and names need the same seed to fit together.
 */
#include "UI/Map/CityMap.h"

#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "Game/Map/City.h"
#include "Game/Map/CityPicture.h"
#include "UI/Map/MapCard.h"

using namespace Engine;

namespace MapView {

// Both anchors fall on one point, so the size delta is the whole size: at {0.25, 0.5} on a parent
// 400 wide, the middle lies 100 units from the left.
ObjectRef PutAt(ObjectArg object, Vec2 place, float w, float h) {
    object->rect.SetAnchors(place, place);
    object->rect.SetPivot({0.5f, 0.5f});
    object->rect.SetSizeDelta({w, h});
    object->rect.SetPosition({0, 0});
    return object.Get();
}

namespace {

// Goes by code points, not bytes, so letters of several bytes stay whole. The thin space comes
// only between letters, and empty text stays empty.
std::string Spaced(const std::string& text) {
    std::string spaced;
    for (char32_t c : Strings::CodePoints(text)) {
        if (!spaced.empty()) spaced += "\u2009";
        spaced += Strings::FromCodePoint(c);
    }
    return spaced;
}

struct Look {
    Color color;
    float size;  // times the base size
    bool capitals = false;
};
Look LookOf(CityName::Kind kind) {
    switch (kind) {
        case CityName::Major:
            return {{0.95f, 0.83f, 0.55f, 0.92f}, 1};
        case CityName::Minor:
            return {{0.82f, 0.84f, 0.88f, 0.8f}, 0.92f};
        default:
            return {White.WithAlpha(0.2f), 1.35f, true};
    }
}

void Name(ObjectArg layer, const CityName& name, float base) {
    const auto look = LookOf(name.kind);
    const auto size = static_cast<int>(std::nearbyint(base * look.size));
    auto text = U::TxtW(layer, look.capitals ? Spaced(name.text) : name.text, size, look.color,
                        Align::MiddleCenter, look.capitals ? U::Wt::Bold : U::Wt::SemiBold, "L");
    text->SetWrap(false);
    PutAt(text, name.place, 220, base * look.size * 1.6f)->rect.SetRotation(name.upright ? 90.0f : 0.0f);
    text->object().Add<Outline>()->Set({0.07f, 0.08f, 0.09f, look.capitals ? 0.5f : 0.85f}, {1.1f, -1.1f});
}

// The corner radius is half the side, which makes the square a disc: at base 8 it is 12.4 wide
// with a letter of 8.
void Metro(ObjectArg layer, const CityName& name, float base) {
    const float size = base * 1.55f;
    auto sign = U::Img(layer, U::Hex("#D9383A"), size / 2, "Metro");
    PutAt(sign, name.place, size, size);
    U::Stretch(U::TxtW(sign, name.text, static_cast<int>(std::nearbyint(base * 1.05f)), White,
                       Align::MiddleCenter, U::Wt::Bold));
}

// Keeps the vehicles of a city moving.
class CityTraffic : public Component {
  public:
    // Has to be set before the first layout or click, as both use it unchecked; City does so right
    // after adding the component.
    std::unique_ptr<RouteLayer> routes;

    void OnLaidOut() override {
        const Vec2 size = object().rect.Size();
        const bool resized = size != size_;
        // A new size gets through at once; otherwise RouteLayer::Step has to pass between two
        // moves.
        if (size.x < 10 || size.y < 10 || (!resized && Clock::Now() < movedAt_ + RouteLayer::Step)) return;
        size_ = size;
        movedAt_ = Clock::Now();
        // A culled card skips its ticks, except after a resize, when the routes must still learn
        // of the new size.
        if (resized || !object().Get<Graphic>()->Culled()) routes->Tick(resized);
    }
    void OnClick(PointerEvent& event) override { routes->Tap(event.position); }

  private:
    Vec2 size_;
    double movedAt_ = 0;
};

}  // namespace

// The seed is first reduced to a variant, so seeds with the same variant share one name and one
// picture. A shipped picture goes before a painted one.
SpritePtr CityTexture(int32_t seed) {
    const int32_t variant = CityVariant(seed);
    const auto name = "city_" + std::to_string(variant);
    if (auto shipped = Art::Shipped("VendaroMaps/" + name)) return shipped;
    return Art::Painted(name, 440, 374, [variant](Painter& p) { PaintCity(p, variant); });
}

ObjectRef Labels(ObjectArg parent, int32_t seed, float height) {
    // Three hundredths of the height within limits: 200 gives 6, raised to 8; 600 gives 18,
    // lowered to 13.
    const float base = std::clamp(height * 0.03f, 8.0f, 13.0f);
    auto layer = U::Stretch(U::New("Labels", parent));
    for (auto& name : CityNames(seed))
        name.kind == CityName::Metro ? Metro(layer, name, base) : Name(layer, name, base);
    return layer;
}

ObjectRef City(const Ui& ui, float height, int32_t seed, std::vector<MapRoute> routes,
               std::string_view title) {
    auto card = MapCard::Create(ui, height, ui.T.card);
    U::Stretch(U::Sprite(card, CityTexture(seed), {}, "MapTex", false));
    Labels(card, seed, height);
    auto layer = U::Stretch(U::New("Layer", card));
    // Added after the layer, so shade, title and border lie over the vehicles.
    MapCard::Shade(card, 0.75f, 1, 0.5f, 0);
    MapCard::Title(card, title);
    Ui::Border(card, 24, 0.08f);
    card->object().Add<CityTraffic>()->routes =
        std::make_unique<RouteLayer>(std::move(routes), layer, layer, card, 10);
    return &card->object();
}

ObjectRef Board(ObjectArg card, int32_t seed, Vec2 size) {
    auto map = U::Img(card, U::Hex("#111216"), 22, "Map");
    U::Stretch(map);
    // The mask sits on the rounded image itself, so picture, names and streets are all cut to its
    // corners.
    map->object().Add<Mask>();
    U::Stretch(U::Sprite(map, CityTexture(seed), {}, "City", false));
    Labels(map, seed, size.y);
    auto board = U::Stretch(U::New("Streets", map));
    Ui::Border(map, 22, 0.12f);
    return board;
}

ObjectRef Sign(ObjectArg board, Ic icon, Color color, float side, Color glyph) {
    // Starts at the board's corner. With its pivot in the middle, whatever position it is given
    // later is that of its centre.
    auto sign = U::Place(U::New("Marker", board), 0, 0, 0, 0, side, side);
    sign->rect.SetPivot({0.5f, 0.5f});
    U::Isolate(sign);
    U::Stretch(U::Img(sign, color, side / 2, "Dot"));
    Ui::Border(sign, side / 2, 0.9f);
    // At a side of 50 the icon keeps 11 free on each edge and is 28 wide.
    const float inset = 0.22f * side;
    U::Stretch(U::Sprite(sign, Icons::Get(icon), glyph), inset, inset, inset, inset);
    return sign;
}

}  // namespace MapView
