/*
 * Builds the badge of a rank at a given height. The first letter of the code decides its kind:
 * with "n" the rest of the code becomes the number on a medal composed of disc, icon and text,
 * otherwise one ready picture of a board fills the holder.
 */
#include "Core/Insignia.h"

#include <cmath>

#include "Apps/Career/Career.h"
#include "Engine/Strings.h"

using namespace Engine;

namespace Career {
namespace {

constexpr float Readable = 80;  // smaller medals go without a caption

void Medal(ObjectArg holder, const std::string& number, const std::string& key, float size, bool captioned) {
    const auto& metal = MetalOf(key);
    auto disc = U::Sprite(holder, ::Insignia::Medal(key, {metal.lo, metal.mid, metal.hi}), {}, "Medal");
    // With a caption the disc moves up by 8 to leave room for the words at the bottom edge.
    U::Place(disc, 0.5f, 0.5f, 0, captioned ? 8 : 0, size, size);
    auto icon = U::Sprite(disc, Icons::Get(IconOf(key)), U::A(metal.hi, 0.14f), "Icon");
    U::Place(icon, 0.5f, 0.5f, 0, 0, 0.5f * size, 0.5f * size);
    // Longer numbers get smaller letters: at size 100 "7" is drawn at 40 and "12" at 32.
    const int letters = static_cast<int>(std::nearbyint((number.size() > 1 ? 0.32f : 0.4f) * size));
    U::Stretch(U::TxtW(disc, Strings::Literal(number), letters, metal.hi, Align::MiddleCenter, U::Wt::Bold));
    if (!captioned) return;
    auto caption = U::TxtW(holder, key == "opg" ? "РАНГ" : "УРОВЕНЬ", 10, U::A(metal.hi, 0.85f),
                           Align::MiddleCenter, U::Wt::SemiBold, "Caption");
    U::Place(caption, 0.5f, 0, 0, 0, size + 20, 16);
}

}  // namespace

ObjectRef Insignia(ObjectArg parent, const std::string& code, const std::string& key, float height) {
    const bool medal = code.starts_with('n');
    const float width = std::nearbyint(height * (medal ? ::Insignia::MedalWidth : ::Insignia::BoardWidth));
    auto holder = U::New("Insignia", parent);
    // No flex and a minimum equal to the width, so a row can neither stretch nor squeeze the
    // badge.
    U::LE(holder, {.h = height, .w = width, .flexW = 0, .minW = width});
    if (medal)
        Medal(holder, code.substr(1), key, width, height >= Readable);
    else
        U::Stretch(U::Sprite(holder, ::Insignia::Board(key, code), {}, "Board"));
    return holder;
}

}  // namespace Career
