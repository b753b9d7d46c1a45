/*
 * Turns the text key of a designed model into a row of Data::Cars, and a design back into a key.
 * Index is the centre: it looks the key up among those already met, and otherwise splits it and
 * lets AddModel check the fields and add the row. ModelFor and Fix build on it, so that a stored
 * row is replaced by the one that the key has here.
 */
#include "Game/Cars/CustomCars.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>

#include "Core/CustomArt.h"
#include "Engine/Strings.h"
#include "Game/Tables/Data.h"

namespace CustomCars {
namespace {

constexpr int64_t MostDear = 152'870'000;  // roubles: the best of everything, built five times
constexpr int32_t LastStyle = CustomArt::Styles.size() - 1;

// Adds the model that a key describes; nothing when a number in it cannot be read.
int32_t AddModel(const std::string& key, const std::vector<std::string>& fields) {
    // Fields 1 to 5 and 6 to 8 of the key, in its order; field 0 is not read, and 9 and 10 are the
    // names.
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
    // Power, year and price out of range refuse the whole key, whereas style and class are only
    // brought into range below. All of this happens in 64 bits, before anything is narrowed.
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
    static std::unordered_map<std::string, int32_t>
        known;  // by the whole key: a false one stands for no other
    if (key.empty()) return -1;
    if (auto found = known.find(key); found != known.end()) return found->second;
    const auto fields = Engine::Strings::Split(key, "|");
    if (fields.size() < 11) return -1;
    const int32_t index = AddModel(key, fields);
    // Only keys that gave a row are remembered; a broken one is parsed anew at each call. Without
    // the memory, every call would add the same model again.
    if (index >= 0) known[key] = index;
    return index;
}

// The key decides when it can be read. Otherwise the told row counts only if it exists and is not
// a custom one, since the rows of custom models differ between devices.
int32_t ModelFor(const std::string& key, int32_t told) {
    if (const int32_t index = Index(key); index >= 0) return index;
    return Data::Has(Data::Cars(), told) && !Data::At(Data::Cars(), told).custom ? told : -1;
}

// A car with an empty or broken key keeps the row that it has.
void Fix(Car& car) {
    if (const int32_t index = Index(car.cm); index >= 0) car.model = index;
}

std::string Clean(const std::string& text) {
    // A bar within a name would shift the fields behind it when the key is split: "A|B" becomes "A
    // B".
    return Engine::Strings::Trim(Engine::Strings::Replace(text, "|", " "));
}

std::string Make(const Design& d) {
    auto whole = [](float v) { return std::to_string(std::lround(v)); };
    const auto hundredths = std::lround(d.accel * 100);
    // Adding 100 and cutting the first digit keeps a leading zero: 3.05 seconds are 305
    // hundredths, 105 becomes "05", and the key says "3.05".
    const auto rest = std::to_string(100 + hundredths % 100).substr(1);
    return "B" + std::to_string(d.brand) + "M" + std::to_string(d.model) + "|" + std::to_string(d.style) +
           "|" + std::to_string(d.cls) + "|" + std::to_string(d.hp) + "|" + std::to_string(d.value) + "|" +
           std::to_string(d.year) + "|" + std::to_string(hundredths / 100) + "." + rest + "|" + whole(d.top) +
           "|" + whole(d.handling) + "|" + Clean(d.brandName) + "|" + Clean(d.modelName);
}

}  // namespace CustomCars
