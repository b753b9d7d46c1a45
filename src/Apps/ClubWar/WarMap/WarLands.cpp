/*
 * Turns the list of held cities into one picture of the clubs' lands, which all maps share. Show
 * compares a signature of the holdings with the picture it has and the one being painted, and
 * starts a pool job only for something new. The job unpacks the cell file once, gives each cell
 * its club, paints it, and posts the pixels back, where the texture is made and the waiting
 * callbacks are served. The shared state in latest has no lock: the pool job works on its own
 * copies, and only Show and the posted callback touch it.
 */
#include "Apps/ClubWar/WarMap/WarLands.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "Engine/Graphic.h"
#include "Engine/Resources.h"
#include "Engine/Worker.h"

using namespace Engine;

namespace WarLands {
namespace {

constexpr size_t Cells = size_t(Side) * Side;

// The static is filled by the first call, and later calls ignore their argument. Workers arriving
// together wait for that one unpacking. An empty result is kept as well.
const std::vector<uint8_t>& AllCells(const std::string& file) {  // unpacked by the first worker that paints
    static const auto cells = ReadCells(file);
    return cells;
}

// A border is where others live within two cells.
uint8_t AlphaAt(const std::vector<uint8_t>& owners, int32_t x, int32_t y) {
    constexpr int32_t near = 2;
    const uint8_t owner = owners[static_cast<size_t>(y * Side + x)];
    int32_t own = 0;
    // Compares clubs, not cities, so neighbouring cities of one club show no border between them.
    // Cells beyond the picture are not counted while the divisor stays 25, so its rim looks like a
    // border too.
    for (int32_t row = std::max(0, y - near); row <= std::min(Side - 1, y + near); row++)
        for (int32_t column = std::max(0, x - near); column <= std::min(Side - 1, x + near); column++)
            own += owners[static_cast<size_t>(row * Side + column)] == owner;
    // Deep inside, all 25 cells match and alpha is 50. Right at a straight border 15 match: 2.2 *
    // 0.4 = 0.88, which gives 199. The most is 220.
    const float edge = std::min(1.0f, 2.2f * (1 - static_cast<float>(own) / 25));
    return static_cast<uint8_t>(170 * edge + 50);
}

// What is clear has its neighbour's colour: else smoothed edges would darken.
void SpreadColors(Pixels& picture) {
    auto pixel = [&](int32_t x, int32_t y) { return &picture.rgba[4 * static_cast<size_t>(y * Side + x)]; };
    constexpr std::pair<int32_t, int32_t> ways[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    for (int32_t y = 0; y < Side; y++)
        for (int32_t x = 0; x < Side; x++) {
            if (pixel(x, y)[3]) continue;
            for (auto [dx, dy] : ways) {
                if (x + dx < 0 || x + dx >= Side || y + dy < 0 || y + dy >= Side || !pixel(x + dx, y + dy)[3])
                    continue;
                // Only the colour is copied and alpha stays 0, so a filled pixel never serves as a
                // source and the colour spreads by just one pixel.
                std::copy_n(pixel(x + dx, y + dy), 3, pixel(x, y));
                break;
            }
        }
}

// Holds only what the picture depends on: city, club and colour of the held cities. Changes of
// people, battles or tasks therefore cause no repainting.
std::string Signature(const std::vector<WarMapCity>& cities) {
    std::string text;
    for (auto& city : cities) {
        if (!city.owned) continue;
        const Color8 c = ToColor8(city.col);
        text += std::to_string(city.city) + ":" + city.club + ":" +
                std::to_string(c.r << 16 | c.g << 8 | c.b) + ";";
    }
    return text;
}

// The newest picture, and who waits for the next one
struct Latest {
    std::string of;
    TexturePtr texture;
    std::string painting;
    std::vector<std::function<void(TexturePtr)>> waiting;
};
Latest latest;  // whoever plays

}  // namespace

// The head is "WC1" and two 16-bit numbers, low byte first, which must both equal Side. Then come
// runs of three bytes: a city and a 16-bit length.
std::vector<uint8_t> ReadCells(std::string_view file) {
    auto byte = [&](size_t i) { return static_cast<uint8_t>(file[i]); };
    auto number = [&](size_t i) { return size_t(byte(i) | byte(i + 1) << 8); };
    constexpr size_t head = 7;
    if (file.size() < head || !file.starts_with("WC1") || number(3) != Side || number(5) != Side) return {};
    std::vector<uint8_t> rows;  // from the north
    rows.reserve(Cells);
    for (size_t i = head; i + 3 <= file.size() && rows.size() < Cells; i += 3)
        rows.insert(rows.end(), std::min(number(i + 1), Cells - rows.size()), byte(i));
    if (rows.size() != Cells) return {};
    for (auto low = rows.begin(), high = rows.end() - Side; low < high; low += Side, high -= Side)
        std::swap_ranges(low, low + Side, high);
    return rows;
}

// Needs exactly Cells entries; Show leaves the call out when the file gave none.
Pixels Paint(const std::vector<uint8_t>& cells, const std::vector<WarMapCity>& cities) {
    std::array<uint8_t, 256> clubOf{};  // 0 = none
    std::array<Color8, 256> colors{};
    std::map<std::string, uint8_t> clubs;
    for (auto& city : cities) {
        if (!city.owned || city.city < 0 || city.city >= Nobody) continue;
        const auto region = static_cast<size_t>(city.city);
        // Clubs are numbered from 1, as 0 means none: holders a, b, a give 1, 2, 1.
        clubOf[region] = clubs.emplace(city.club, static_cast<uint8_t>(clubs.size() + 1)).first->second;
        colors[region] = ToColor8(city.col);
    }
    std::vector<uint8_t> owners(cells.size());
    std::ranges::transform(cells, owners.begin(), [&](uint8_t region) { return clubOf[region]; });

    Pixels picture{Side, Side, std::vector<uint8_t>(4 * Cells)};
    for (int32_t y = 0; y < Side; y++)
        for (int32_t x = 0; x < Side; x++) {
            const auto i = static_cast<size_t>(y * Side + x);
            if (!owners[i]) continue;
            const Color8 c = colors[cells[i]];
            const uint8_t rgba[] = {c.r, c.g, c.b, AlphaAt(owners, x, y)};
            std::copy_n(rgba, 4, &picture.rgba[4 * i]);
        }
    SpreadColors(picture);
    return picture;
}

void Show(const std::vector<WarMapCity>& cities, std::function<void(TexturePtr)> show) {
    const auto signature = Signature(cities);
    if (signature == latest.of) return show(latest.texture);
    if (signature.empty()) {
        // Resets painting as well, so a job still running no longer matches and its picture is
        // dropped.
        latest = {};
        return show(nullptr);
    }
    latest.waiting.push_back(std::move(show));
    // With the same signature already being painted, the callback just waits for it. A new
    // signature replaces the old one, and all who wait get the newer picture.
    if (std::exchange(latest.painting, signature) == signature) return;
    static const std::string file = Resources::TextFile("VendaroMaps/war_cells").value_or("");
    WorkerPool::Enqueue([cities, signature] {
        auto& cells = AllCells(file);
        auto picture = std::make_shared<Pixels>(cells.empty() ? Pixels() : Paint(cells, cities));
        Worker::Post([picture, signature] {
            if (signature != latest.painting) return;  // somebody has taken a city meanwhile
            latest.texture =
                picture->Empty() ? nullptr : Texture::Create(std::move(*picture), {.mipmaps = true});
            latest.of = std::exchange(latest.painting, "");
            // The list is taken out before the calls, so a callback may call Show again without
            // changing the list being walked.
            for (auto& shown : std::exchange(latest.waiting, {})) shown(latest.texture);
        });
    });
}

}  // namespace WarLands
