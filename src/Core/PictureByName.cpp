#include "Core/PictureByName.h"

#include "Core/Art.h"
#include "Core/Icons.h"

namespace {

struct Kind {
    std::string_view name;
    std::optional<Painting> (*find)(std::string_view key);
    std::vector<std::string> (*keys)();
};

constexpr Kind Kinds[] = {
    {"art", Art::StandardPicture, Art::StandardKeys},
    {"icon", Icons::PictureOf, Icons::Names},
    {"app", Art::AppPicture, Art::AppNames},
};

const Kind* Find(std::string_view name) {
    for (const Kind& kind : Kinds)
        if (kind.name == name) return &kind;
    return nullptr;
}

}  // namespace

std::optional<Painting> PictureOf(std::string_view kind, std::string_view key) {
    const Kind* found = Find(kind);
    return found ? found->find(key) : std::nullopt;
}

std::optional<Engine::Pixels> PictureByName(std::string_view kind, std::string_view key) {
    auto picture = PictureOf(kind, key);
    if (!picture) return std::nullopt;
    return picture->Canvas().ToPixels();
}

std::vector<std::string> PictureKinds() {
    std::vector<std::string> names;
    for (const Kind& kind : Kinds) names.emplace_back(kind.name);
    return names;
}

std::vector<std::string> PictureKeys(std::string_view kind) {
    const Kind* found = Find(kind);
    return found ? found->keys() : std::vector<std::string>{};
}
