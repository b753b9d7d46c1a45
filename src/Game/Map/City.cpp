/*
 * Folds any seed into one of four fixed plans and works out routes, the river's height and the
 * names to write from it. CityNames seeds its generator from the variant alone and places the
 * industrial zone, then streets, districts and metro signs; a street or district name is tested
 * against those before it. The order of the random draws is part of the result: one draw more or
 * less changes what follows.
 */
#include "Game/Map/City.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>

#include "Engine/Random.h"
#include "Engine/Strings.h"

namespace MapView {
namespace {

using Texts = std::vector<std::string>;

// Streets stand in rising order, so neighbours in an array bound a block and Between can take its
// middle. Their indices also decide which are major, see MajorX and MajorY.
const std::array<CityPlan, CityPlans> plans{{
    {{0.0612f, 0.1955f, 0.3635f, 0.4776f, 0.6438f, 0.7783f, 0.9059f},
     {0.0904f, 0.2319f, 0.4167f, 0.5635f, 0.7295f, 0.9112f},
     {0.3400f, 0.3006f, 0.2837f, 0.3176f, 0.3879f, 0.4487f, 0.4703f, 0.4657f, 0.4637f, 0.4669f, 0.4481f},
     {0.02f, 0.70f, 0.33f, 0.28f}},
    {{0.0547f, 0.2105f, 0.3659f, 0.4844f, 0.6601f, 0.7724f, 0.9103f},
     {0.0872f, 0.2471f, 0.4309f, 0.6072f, 0.7731f, 0.9249f},
     {0.6986f, 0.6678f, 0.6540f, 0.6527f, 0.6354f, 0.5931f, 0.5556f, 0.5593f, 0.6036f, 0.6506f, 0.6690f},
     {0.65f, 0.70f, 0.33f, 0.28f}},
    {{0.0470f, 0.2322f, 0.3685f, 0.5048f, 0.6656f, 0.7694f, 0.9173f},
     {0.0900f, 0.2332f, 0.4038f, 0.5920f, 0.7707f, 0.9096f},
     {0.5632f, 0.5452f, 0.5437f, 0.5309f, 0.4929f, 0.4551f, 0.4552f, 0.4978f, 0.5474f, 0.5691f, 0.5660f},
     {0.65f, 0.02f, 0.33f, 0.28f}},
    {{0.0604f, 0.2007f, 0.3716f, 0.5023f, 0.6560f, 0.7829f, 0.9498f},
     {0.1075f, 0.2574f, 0.4422f, 0.5742f, 0.7356f, 0.9351f},
     {0.8163f, 0.8258f, 0.8000f, 0.7736f, 0.7569f, 0.7288f, 0.6735f, 0.6140f, 0.5937f, 0.6295f, 0.6923f},
     {0.02f, 0.70f, 0.33f, 0.28f}},
}};

const Texts majorNames{"просп. Мира",   "просп. Ленина",      "просп. Победы",  "Ворошиловский просп.",
                       "просп. Стачки", "просп. Космонавтов", "ш. Энтузиастов", "просп. Гагарина"};
const Texts minorNames{"ул. Пушкинская",    "ул. Садовая",         "ул. Советская", "ул. Горького",
                       "ул. Чехова",        "ул. Красноармейская", "ул. Шолохова",  "ул. Береговая",
                       "ул. Лермонтовская", "ул. Малиновского",    "ул. Нагибина",  "ул. Суворова",
                       "ул. Комарова",      "ул. Тельмана"};
const Texts districts{"ЦЕНТР", "ЗАРЕЧЬЕ",      "СЕВЕРНЫЙ", "ЗАПАДНЫЙ",
                      "ЮЖНЫЙ", "СТАРЫЙ ГОРОД", "НАГОРНЫЙ", "ЛЕВОБЕРЕЖНЫЙ"};

// Seeds come from ids and hashes of any size: their products wrap.
int32_t Mix(int32_t seed, uint32_t factor, uint32_t plus) {
    return static_cast<int32_t>(static_cast<uint32_t>(seed) * factor + plus);
}

// Hands out the names in an order of its own, from the start again when they are used up.
class Names {
  public:
    Names(const Texts& all, Engine::Random& random) {
        // One draw for each name makes its sort key, so a name added to a table shifts all draws
        // after it.
        std::vector<std::pair<int32_t, std::string>> keyed;
        for (auto& name : all) keyed.emplace_back(random.Next(), name);
        std::stable_sort(keyed.begin(), keyed.end(), [](auto& a, auto& b) { return a.first < b.first; });
        for (auto& [key, name] : keyed) names_.push_back(std::move(name));
    }
    // A plan has 6 major and 7 minor streets against 8 and 14 names, so no street name comes twice
    // there.
    const std::string& Next() { return names_[next_++ % names_.size()]; }

  private:
    Texts names_;
    size_t next_ = 0;
};

template <class Streets>
float Between(const Streets& streets, int32_t block) {
    auto i = static_cast<size_t>(block);
    return (streets[i] + streets[i + 1]) / 2;
}

// The middle of a block along a street where its name stands dry and crosses no other, looked for from a
// random one on; a dry one if there is none.
template <class Streets, class Wet, class Crosses>
float BlockForName(const Streets& streets, Engine::Random& random, Wet wet, Crosses crosses) {
    const auto blocks = static_cast<int32_t>(streets.size()) - 1;
    const int32_t first = random.Next(blocks);
    std::optional<float> dry;
    for (int32_t i = 0; i < blocks; i++) {
        // The walk wraps round the end: 6 crossing streets make 5 blocks, and from block 3 on it
        // tries 3, 4, 0, 1, 2.
        const float at = Between(streets, (first + i) % blocks);
        if (wet(at)) continue;
        if (!crosses(at)) return at;
        if (!dry) dry = at;
    }
    // If all blocks are wet, the name stands in the first one tried.
    return dry.value_or(Between(streets, first));
}

// The room that a name takes, about.
Engine::Box RoomOf(const CityName& name) {
    const bool street = name.kind == CityName::Major || name.kind == CityName::Minor;
    const float letter = street ? 0.0155f : 0.034f, height = street ? 0.03f : 0.04f;
    const float length = static_cast<float>(Engine::Strings::Length(name.text)) * letter;
    const Vec2 size = name.upright ? Vec2{height, length} : Vec2{length, height};
    return {name.place.x - size.x / 2, name.place.y - size.y / 2, size.x, size.y};
}

bool Meet(const Engine::Box& a, const Engine::Box& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}

}  // namespace

// The remainder of a negative number is negative, hence the second round: -1 gives -1, then 3, a
// valid index.
int32_t CityVariant(int32_t seed) { return ((seed % CityPlans) + CityPlans) % CityPlans; }
const CityPlan& Grid(int32_t seed) { return plans[static_cast<size_t>(CityVariant(seed))]; }

float RiverY(int32_t variant, float x) {
    auto& river = Grid(variant).river;
    float at = Engine::Clamp01(x) * 10;
    // The cap at 9 keeps i + 1 inside the table: x = 1 gives 10, so i is 9 and the share 1. For x
    // = 0.25 the result is halfway between points 2 and 3.
    auto i = static_cast<size_t>(std::min(static_cast<int32_t>(at), 9));
    return Engine::Lerp(river[i], river[i + 1], at - static_cast<float>(i));
}

Points CityPath(int32_t citySeed, int32_t routeSeed) {
    // Bound by position, so these names depend on the order of CityPlan's members.
    auto& [xs, ys, river, industry] = Grid(citySeed);
    Engine::Random random(Mix(routeSeed, 7919, 3));
    auto pick = [&](auto& streets) { return random.Next(static_cast<int32_t>(streets.size())); };
    int32_t startX = pick(xs), startY = pick(ys), endX, endY;
    // The ends are at least 4 blocks apart. Every start has such an end, as the farthest corner is
    // 6 or more blocks away.
    do {
        endX = pick(xs);
        endY = pick(ys);
    } while (std::abs(endX - startX) + std::abs(endY - startY) < 4);
    int32_t across = pick(ys);

    auto at = [&](int32_t x, int32_t y) {
        return Vec2{xs[static_cast<size_t>(x)], ys[static_cast<size_t>(y)]};
    };
    Points path{at(startX, startY), at(startX, across), at(endX, across), at(endX, endY)};
    // Backwards, so that an erased point moves none still to be looked at; the start itself stays.
    // If across equals startY, the second point repeats the first and goes.
    for (size_t i = path.size() - 1; i > 0; i--) {  // legs of no length
        Vec2 leg = path[i] - path[i - 1];
        if (leg.x * leg.x + leg.y * leg.y < 0.0001f) path.erase(path.begin() + static_cast<int64_t>(i));
    }
    return path;
}

std::vector<CityName> CityNames(int32_t seed) {
    int32_t variant = CityVariant(seed);
    auto& [xs, ys, river, industry] = Grid(seed);
    Engine::Random random(variant * 53 + 11);
    Names major(majorNames, random), minor(minorNames, random);
    auto wet = [&](Vec2 p) { return std::abs(p.y - RiverY(variant, p.x)) < 0.07f; };

    Points taken{industry.Center()};
    std::vector<CityName> names{{CityName::Industry, "ПРОМЗОНА", taken[0]}};
    auto crosses = [&](const CityName& name) {
        return std::ranges::any_of(names, [&](auto& other) { return Meet(RoomOf(name), RoomOf(other)); });
    };
    // The name comes with its street's own coordinate set; along is the other one, which the
    // search moves from block to block.
    auto nameStreet = [&](CityName name, const auto& crossings, float Vec2::* along) {
        auto at = [&](float place) {
            name.place.*along = place;
            return name;
        };
        // The text must be there before the search, because RoomOf measures it.
        name.text = (name.kind == CityName::Major ? major : minor).Next();
        names.push_back(at(BlockForName(
            crossings, random, [&](float place) { return wet(at(place).place); },
            [&](float place) { return crosses(at(place)); })));
    };
    for (size_t i = 0; i < xs.size(); i++)
        nameStreet({MajorX(i) ? CityName::Major : CityName::Minor, "", {xs[i], 0}, true}, ys, &Vec2::y);
    for (size_t j = 0; j < ys.size(); j++)
        nameStreet({MajorY(j) ? CityName::Major : CityName::Minor, "", {0, ys[j]}}, xs, &Vec2::x);

    Names areas(districts, random);
    CityName area{CityName::District, areas.Next(), {}};
    // The list begins with the industrial zone, so at most three districts are added. The tries
    // are bounded, as there may be no room for them.
    for (int32_t tries = 0; tries < 40 && taken.size() < 4; tries++) {
        const float x = Between(xs, random.Next(static_cast<int32_t>(xs.size()) - 1));
        const float y = Between(ys, random.Next(static_cast<int32_t>(ys.size()) - 1));
        area.place = {x, y};
        const bool apart =
            std::ranges::all_of(taken, [&](Vec2 t) { return std::hypot(t.x - x, t.y - y) >= 0.3f; });
        const Engine::Box room = RoomOf(area);
        // Only the sides need a test: a text of length 12 is 0.408 long, while the middles of
        // blocks keep well clear of the lower and upper edges.
        if (room.x < 0 || room.Right() > 1) continue;
        if (!apart || wet(area.place) || crosses(area)) continue;
        taken.push_back(area.place);
        names.push_back(area);
        // The next text is taken only after a success, so a refused place costs no name.
        area.text = areas.Next();
    }

    int32_t stations = 0;
    // These steps visit just the crossings of two major streets, from the west on, until there are
    // four signs. A sign is shifted off its crossing and not tested against other names.
    for (size_t i = 0; i < xs.size(); i += 3)
        for (size_t j = 0; j < ys.size() && stations < 4; j += 2)
            if (random.Sample() >= 0.35) {
                names.push_back({CityName::Metro, "М", {xs[i] + 0.028f, ys[j] + 0.045f}});
                stations++;
            }
    return names;
}

}  // namespace MapView
