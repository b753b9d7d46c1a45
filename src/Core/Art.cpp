#include "Core/Art.h"

#include <unordered_map>

#include "Core/Icons.h"
#include "Core/Walls.h"
#include "Engine/Resources.h"

Engine::SpritePtr Art::Cached(const std::string& key, const std::function<Engine::SpritePtr()>& make) {
    static std::unordered_map<std::string, Engine::SpritePtr> cache;
    if (auto found = cache.find(key); found != cache.end() && found->second && found->second->Alive())
        return found->second;
    Engine::SpritePtr sprite = make();  // may ask for other pictures itself
    return cache[key] = sprite;
}

Engine::SpritePtr Art::Painted(const std::string& key, int32_t w, int32_t h,
                               std::function<void(Painter&)> paint, Engine::Edges border, bool mip) {
    return Cached(key, [&] { return Painting{w, h, std::move(paint), border, mip}.ToSprite(); });
}

Engine::SpritePtr Art::Shipped(const std::string& path) {
    return Cached(path, [&] {
        Engine::TexturePtr texture = Engine::Resources::Picture(path);
        return texture ? Engine::Sprite::Create(texture) : nullptr;
    });
}

void Art::Prepare() {
    // The first run and a new phone show them; they take longest, so they begin first.
    for (int32_t wall : {WavesIdx, 0}) Wallpaper(wall);
    for (auto sprite : {RoundRect, RoundBorder, Circle, CircleBorder, RingThick, Shadow, Halo, Glow, Signal,
                        Wifi, Battery, BatteryFill, Star})
        sprite();
    for (int32_t i = 0; i < AppCount; i++) AppIcon(AppId(i));
    for (int32_t i = 0; i < IcCount; i++) Icons::Get(Ic(i));
    // The player's own papers lie on one page: painted only when it opens, they would hold it up.
    for (int32_t seed : {11, 51}) Guilloche(seed);
    Rosette();
}

std::string Art::ColorCode(Engine::Color c) {
    std::string code;
    for (float channel : {c.r, c.g, c.b, c.a}) {
        auto byte = static_cast<unsigned>(std::nearbyint(Engine::Clamp01(channel) * 255));
        code += "0123456789ABCDEF"[byte >> 4];
        code += "0123456789ABCDEF"[byte & 15];
    }
    return code;
}
