/*
 * Finds paintings by a kind and a key, both texts, and lists the kinds and keys on offer. A
 * constant table gives each kind two functions, one that turns a key into a painting and one that
 * lists keys; the templates make such functions from painters that take one or two numbers.
 * PictureOf only looks the painting up, while PictureByName also paints it on the calling thread.
 * An unknown kind yields nothing or an empty list.
 */
#include "Core/PictureByName.h"

#include <charconv>

#include "Core/Art.h"
#include "Core/ContainerArt.h"
#include "Core/CustomArt.h"
#include "Core/Icons.h"
#include "Core/Insignia.h"
#include "Core/Walls.h"

namespace {

// Pictures that are told apart by numbers: "7", or "2_4".
std::optional<int32_t> Number(std::string_view text) {
    int32_t number = 0;
    auto [stop, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be used up, so "7x" fails as well as an empty text.
    return error == std::errc{} && stop == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

template <Painting (*Picture)(int32_t)>
std::optional<Painting> ByNumber(std::string_view key) {
    // The painter is a template argument, so each use is a plain function that fits Kind::find.
    auto number = Number(key);
    return number ? std::optional(Picture(*number)) : std::nullopt;
}

template <Painting (*Picture)(int32_t, int32_t)>
std::optional<Painting> ByNumbers(std::string_view key) {
    // Without "_" the gap becomes the length, the second part is empty and Number refuses it. The
    // limits also matter because substr throws when it starts beyond the end.
    size_t gap = std::min(key.find('_'), key.size());
    auto first = Number(key.substr(0, gap)), second = Number(key.substr(std::min(gap + 1, key.size())));
    return first && second ? std::optional(Picture(*first, *second)) : std::nullopt;
}

template <int32_t Count>
std::vector<std::string> Numbers() {
    std::vector<std::string> keys;
    for (int32_t i = 0; i < Count; i++) keys.push_back(std::to_string(i));
    return keys;
}

template <int32_t First, int32_t Second>
std::vector<std::string> Pairs() {
    std::vector<std::string> keys;
    for (int32_t i = 0; i < First; i++)
        for (int32_t j = 0; j < Second; j++) keys.push_back(std::to_string(i) + "_" + std::to_string(j));
    return keys;
}

// "mvd_j3"
std::optional<Painting> ShoulderBoard(std::string_view key) {
    // Splits "mvd_j3" into "mvd" and "j3". A key without "_" has an empty code, the same as
    // "mvd_".
    const size_t gap = std::min(key.find('_'), key.size());
    return Insignia::BoardPicture(Insignia::ClothOf(key.substr(0, gap)),
                                  key.substr(std::min(gap + 1, key.size())));
}
std::vector<std::string> ShoulderBoards() {
    std::vector<std::string> keys;
    // Four services with 19 codes each make 76 keys; the empty code gives keys such as "army_".
    for (auto* service : {"army", "mvd", "fsb", "mchs"})
        for (auto* code : {"", "t1", "t2", "t3", "w", "L", "p2", "p3", "j1", "j2", "j3", "j4", "s1", "s2",
                           "s3", "g1", "g2", "g3", "g4"})
            keys.push_back(std::string(service) + "_" + code);
    return keys;
}

std::optional<Painting> Medal(std::string_view key) {
    constexpr std::string_view dark = "#7A5A24", middle = "#D9B46A", light = "#F4DFA4";
    if (key != "gold") return {};
    return Insignia::MedalPicture({Painter::Hex(dark), Painter::Hex(middle), Painter::Hex(light)});
}
std::vector<std::string> Medals() { return {"gold"}; }

// Wall and Thumb fix the second argument, so that ByNumber can use them.
Painting Wall(int32_t row) { return Art::WallPicture(row, 360); }
Painting Thumb(int32_t row) { return Art::WallPicture(row, 96); }

struct Kind {
    std::string_view name;
    std::optional<Painting> (*find)(std::string_view key);
    std::vector<std::string> (*keys)();
};

// The order here is the order of PictureKinds. The counts given to Numbers and Pairs only decide
// which keys are listed; looking up a key does not consult them.
constexpr Kind Kinds[] = {
    {"art", Art::StandardPicture, Art::StandardKeys},
    {"icon", Icons::PictureOf, Icons::Names},
    {"app", Art::AppPicture, Art::AppNames},
    {"document", Art::DocumentPicture, Art::DocumentKeys},
    {"guilloche", ByNumber<Art::GuillochePicture>, Numbers<3>},
    {"qr", ByNumber<Art::QrPicture>, Numbers<3>},
    {"car", ByNumbers<Art::CarPicture>, Pairs<10, 13>},          // body, colour
    {"building", ByNumbers<Art::BuildingPicture>, Pairs<4, 4>},  // category, seed
    {"body", ByNumbers<CustomArt::Picture>, Pairs<8, 13>},       // style, colour
    {"board", ShoulderBoard, ShoulderBoards},
    {"medal", Medal, Medals},
    {"container", ContainerArt::PictureOf, ContainerArt::Keys},
    {"wall", ByNumber<Wall>, Numbers<Art::WallCount - 2>},
    {"thumb", ByNumber<Thumb>, Numbers<Art::WallCount - 2>},
};

const Kind* Find(std::string_view name) {
    for (const Kind& kind : Kinds)
        if (kind.name == name) return &kind;
    return nullptr;
}

}  // namespace

std::optional<Painting> PictureOf(std::string_view kind, std::string_view key) {
    const Kind* found = Find(kind);
    // An empty result means either an unknown kind or a key its function refuses; callers cannot
    // tell which.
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
