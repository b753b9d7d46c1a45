#include "Game/Cars/CustomCars.h"

#include <algorithm>
#include <array>
#include <unordered_map>

#include "Core/CustomArt.h"
#include "Engine/Strings.h"
#include "Game/Tables/Data.h"

namespace CustomCars {
namespace {

constexpr std::array<float, CustomArt::Styles.size()> Weights{1750, 1500, 1800, 2100, 1250, 1450, 1350, 2200};
constexpr int64_t MostDear = 152'870'000;  // roubles: the best of everything, built five times
constexpr int32_t LastStyle = Weights.size() - 1;

// Adds the model that a key describes; nothing when a number in it cannot be read.
int32_t AddModel(const std::string& key, const std::vector<std::string>& fields) {
    std::array<int64_t, 5> whole;  // style, class, power, price, year
    std::array<float, 3> drive;    // acceleration, top speed, handling
    for (size_t i = 0; i < whole.size(); i++) {
        auto number = Engine::Strings::ToInt(fields[1 + i]);
        if (!number) return -1;
        whole[i] = *number;
    }
    for (size_t i = 0; i < drive.size(); i++) {
        auto number = Engine::Strings::ToDouble(fields[6 + i]);
        if (!number) return -1;
        drive[i] = static_cast<float>(*number);
    }
    const auto [style, cls, hp, price, year] = whole;
    if (std::ranges::any_of(std::array{hp, year}, [](auto v) { return v < 0 || v > 100000; }) || price < 1 ||
        price > MostDear)
        return -1;

    const auto art = static_cast<int32_t>(std::clamp<int64_t>(style, 0, LastStyle));
    const auto made = static_cast<int32_t>(year);
    CarModel model(Engine::Strings::Literal(fields[9] + " " + fields[10]), "",
                   static_cast<int32_t>(std::clamp<int64_t>(cls, 0, 3)),
                   static_cast<CarModel::Body>(CustomArt::GameBody[art]), made, made, price, price,
                   static_cast<int32_t>(hp), CarModel::Russia, 0);
    model.excl = 3;
    model.custom = true;
    model.cm = key;
    model.art = art;
    model.bAccel = drive[0];
    model.bTop = drive[1];
    model.bHandling = drive[2];
    return Data::AddCar(std::move(model));
}

}  // namespace

int32_t Index(const std::string& key) {
    static std::unordered_map<std::string, int32_t> known;  // by the first field, which names the model
    if (key.empty()) return -1;
    const auto identity = key.substr(0, key.find('|'));
    if (auto found = known.find(identity); found != known.end()) return found->second;
    const auto fields = Engine::Strings::Split(key, "|");
    if (fields.size() < 11) return -1;
    const int32_t index = AddModel(key, fields);
    if (index >= 0) known[identity] = index;
    return index;
}

int32_t ModelFor(const std::string& key, int32_t fallback) {
    const int32_t index = Index(key);
    return index < 0 ? fallback : index;
}

void Fix(Car& car) { car.model = ModelFor(car.cm, car.model); }

float ArtWeight(int32_t style, int32_t cls) {
    return Weights[std::clamp(style, 0, LastStyle)] + 70.0f * static_cast<float>(cls);
}

}  // namespace CustomCars
