// The server unpacks each copy of a player's record while all others wait, so copies have a bound.
#include <gtest/gtest.h>

#include "Game/Model.h"
#include "Game/Player/Life.h"
#include "Game/Save/FeatureRecords.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Sync/CloudCopy.h"

namespace {

// Whatever a record holds, those lists too that are still to come. Lists within records are shorter.
template <class T>
void Fill(T& value, size_t count) {
    if constexpr (Engine::Json::Record<T>) {
        value.VisitFields([=](auto&... field) { (Fill(field, count), ...); });
    } else if constexpr (Engine::Json::IsMaybe<T>::value) {
        value = std::make_shared<typename T::element_type>();
        Fill(*value, count);
    } else if constexpr (Engine::Json::IsList<T>::value) {
        value.resize(count);
        for (auto& item : value) Fill(item, 10);
    } else if constexpr (std::is_same_v<T, std::string>) {
        value = "Довольно длинное название, 2026";
    } else if constexpr (std::is_arithmetic_v<T>) {
        value = static_cast<T>(1'234'567'890.125);
    }
}

template <class T>
void Resize(List<T>& list, size_t size) {
    list.resize(size);
    for (auto& item : list)
        if (!item) Fill(item, 10);
}

size_t MostCars() {
    auto before = std::exchange(Game::S, std::make_unique<GameState>());
    Game::S->garage = static_cast<int32_t>(Data::Garages().size()) - 1;
    const auto& roomiest = std::ranges::max_element(Data::Props(), {}, &PropType::slots);
    for (int i = 0; i < Game::MaxFlats + Game::MaxHouses; i++) {
        Game::S->props.push_back(std::make_shared<Prop>());
        Game::S->props.back()->type = static_cast<int32_t>(roomiest - Data::Props().begin());
    }
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Depots().size()); i++) Game::S->depots.push_back(i);
    const auto places = static_cast<size_t>(Game::Slots() + Game::DepotSlots());
    Game::S = std::move(before);
    return places;
}

}  // namespace

TEST(LargestRecord, FitsTwiceIntoWhatTheServerTakes) {
    GameState record;
    Fill(record, 100);
    const size_t cars = MostCars();
    Resize(record.cars, cars);
    Resize(record.offers, 3 * cars);  // of buyers, for each car
    record.spins.resize(3);           // each with its stake of cars; the server decides them within seconds
    Resize(record.walletOps, 8'000);  // of a phone that was offline for long
    record.signature = std::string(120'000, 'x');
    const auto json = Engine::Json::Write(record);
    EXPECT_LT(json.size(), CloudSave::LargestRecord / 2) << cars << " cars";
    EXPECT_EQ(CloudSave::Unpack(CloudSave::Pack(json)), json);
    EXPECT_TRUE(Engine::Json::Read<GameState>(json));
    EXPECT_FALSE(CloudSave::Unpack(CloudSave::Pack(std::string(CloudSave::LargestRecord + 1, ' '))));
}
