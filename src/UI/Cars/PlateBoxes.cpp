/*
 * Keeps a table of where the number plates sit in car photos, read from two text resources at the
 * first lookup. For calls Load once, Read splits the text into lines, and ReadLine turns a line's
 * numbers into quads. The pointers that For returns lead into `known`, so another Load would leave
 * them dangling.
 */
#include "UI/Cars/PlateBoxes.h"

#include <optional>

#include "Engine/Resources.h"
#include "Engine/Strings.h"
#include "UI/Cars/CarPhotos.h"

using namespace Engine;

namespace PlateBoxes {
namespace {

std::optional<Table> known;

Quad Upright(const float* n) {
    const auto [x, y, w, h] = std::array{n[0], n[1], n[2], n[3]};
    // The corners run clockwise from the upper left, with y growing downwards: 0.4 0.7 0.2 0.05
    // ends at (0.6, 0.75) on the lower right.
    return {Vec2{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}};
}
Quad Free(const float* n) { return {Vec2{n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]}, {n[6], n[7]}}; }

Quads ReadLine(const std::vector<std::string>& words) {
    // A "q" after the key means four free corners, eight numbers to a box.
    const bool free = words[1] == "q";
    const size_t first = free ? 2 : 1, each = free ? 8 : 4;
    std::vector<float> numbers;
    // An unreadable word becomes 0, so the numbers after it keep their places.
    for (size_t i = first; i < words.size(); i++)
        numbers.push_back(static_cast<float>(Strings::ToDouble(words[i]).value_or(0)));
    Quads quads;
    for (size_t i = 0; i + each <= numbers.size(); i += each)
        quads.push_back(free ? Free(&numbers[i]) : Upright(&numbers[i]));
    return quads;
}

}  // namespace

void Read(std::string_view text, Table& table) {
    constexpr size_t least = 5;  // a key and one box
    for (auto& line : Strings::Split(text, "\n")) {
        const auto words = Strings::Split(Strings::Trim(line), " ");
        if (words.size() < least) continue;
        // A key that comes again replaces the earlier boxes, so the second resource overrides the
        // first.
        if (auto quads = ReadLine(words); !quads.empty()) table[words[0]] = std::move(quads);
    }
}

void Load() {
    known.emplace();
    for (auto* resource : {"VendaroCars/_plates", "VendaroBodies/_plates"})
        if (auto text = Resources::TextFile(resource)) Read(*text, *known);
}

std::string KeyFor(const CarModel& model) {
    return model.custom ? "b" + std::to_string(model.art) : CarPhotos::Key(model);
}

const Quads* For(const CarModel& model) {
    if (!known) Load();
    const auto found = known->find(KeyFor(model));
    return found == known->end() ? nullptr : &found->second;
}

}  // namespace PlateBoxes
