// A plain surface in place of pictures that are being painted.
#include "Core/Art.h"
#include "Core/CustomArt.h"

Engine::TexturePtr CustomArt::Texture(int32_t, int32_t color) { return Art::Car(0, color)->texture; }
