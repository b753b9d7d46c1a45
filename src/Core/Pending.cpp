// Plain surfaces in place of pictures that are being painted. Whoever paints the real one deletes the one
// here.
#include "Core/Art.h"
#include "Core/CustomArt.h"
#include "Core/Icons.h"

using Engine::SpritePtr;

namespace Art {

static SpritePtr Plain(const char* top, const char* bottom) { return Gradient(H(top), H(bottom)); }

SpritePtr AvatarBg(int32_t i) {
    constexpr const char* tops[] = {"#F59E0B", "#3B82F6", "#EC4899", "#10B981"};
    return CircleGradient(H(tops[static_cast<uint32_t>(i) % 4]), H("#6D28D9"));
}
SpritePtr Person() { return Icons::Get(Ic::User); }
SpritePtr DocPhoto() { return Plain("#B0C4D8", "#6080A0"); }
SpritePtr Guilloche(int32_t) { return Glow(); }
SpritePtr Rosette() { return RingThick(); }
SpritePtr Qr(int32_t) { return RoundRect(); }
Engine::TexturePtr Rainbow() { return HGradient(H("#F0ABFC"), H("#67E8F9"))->texture; }
SpritePtr Car(int32_t, int32_t) { return Plain("#405060", "#203040"); }
SpritePtr Building(int32_t, int32_t) { return Plain("#605040", "#302820"); }
SpritePtr Flag() { return Plain("#FFFFFF", "#D52B1E"); }

}  // namespace Art

Engine::TexturePtr CustomArt::Texture(int32_t, int32_t) { return Art::Car(0, 0)->texture; }
