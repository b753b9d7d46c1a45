// Inventory: what the player has collected. Only counted stacks are saved; his licence, his statuette and the
// keys of his cars follow from the rest of his record whenever the list is asked for.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Game/Records.h"
#include "UI/Lux.h"

struct InvItem {
    std::string id, kind;     // kind: "license", "statuette", "key", or the stack's
    std::string name, label;  // an empty label: the name
    std::string desc;
    int32_t rarity = 0, count = 1;
    int32_t carId = -1;  // of a key to a car in the garage
    int32_t order = 0;   // of its group, in the usual order
    double at = 0;       // when it was received
    int32_t design = 18;
    Color paint{0.1f, 0.1f, 0.12f, 1}, accent = Engine::White;
    int64_t sn = 0;
    int64_t held = 0;     // the deal that holds the key's car; -1 = it has no number yet, 0 = none does
    std::string heldCar;  // that car's record, to tell such cars apart

    const std::string& Label() const { return label.empty() ? name : label; }
};

namespace Inventory {

inline constexpr int32_t PerPage = 9, Pages = 100, Slots = PerPage * Pages, MaxStack = 999;

// Classes of rarity, 0 to 5; any other counts as the nearest.
int32_t R(int32_t rarity);
Color ColorOf(int32_t rarity);   // of texts, frames and glows
Color GemColor(int32_t rarity);  // deeper: of the stones in a key
std::string_view NameOf(int32_t rarity);
std::string_view StoneOf(int32_t rarity);
const LuxMetal& MetalOf(int32_t rarity);

int32_t KeyRarity(int32_t model);
int32_t KeyDesign(const Car& car, Color& accent);  // a KeyModels::Design
std::string KeyName(int32_t design);
std::string KeyDesc(int32_t design, const std::string& car, bool moto, bool atv);
InvItem KeyItem(const Car& car, int64_t held);

std::vector<InvItem> Items();
// Adds to the stack of this id; the first time tells what it is.
void Give(const std::string& id, const std::string& kind, const std::string& name, const std::string& desc,
          int32_t rarity, int32_t count);

enum class Sort : int32_t { Received, Rarity, Name, Newest, Count };
enum class Section : int32_t { All, Documents, Keys, Rewards, Others };
Section Group(const InvItem& item);
// What fits the group and the rarity (negative = any), the licence always first.
std::vector<InvItem> Arrange(const std::vector<InvItem>& all, Sort sort, Section filter, int32_t rarity);

}  // namespace Inventory
