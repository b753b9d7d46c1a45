// Plain surfaces in place of pictures that are being painted. Whoever paints the real one deletes the one
// here.
#include "Core/Art.h"
#include "Core/CustomArt.h"

using Engine::SpritePtr;

namespace Art {

static SpritePtr Plain(const char* top, const char* bottom) { return Gradient(H(top), H(bottom)); }

SpritePtr AvatarBg(int32_t) { return CircleGradient(H("#3B82F6"), H("#6D28D9")); }
SpritePtr Person() { return Circle(); }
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
