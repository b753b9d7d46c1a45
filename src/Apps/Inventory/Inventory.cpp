/*
 * Builds the list of what the player owns and decides how it is named, ranked and sorted. Items()
 * makes it anew from the player's record: licence, statuette, keys of garage cars and of cars held
 * in deals, then the counted stacks cut into cells. Arrange() filters and sorts a copy of such a
 * list, while Give() is the one function here that changes the record. Rarities pass through R()
 * before they index the table of classes.
 */
#include "Apps/Inventory/Inventory.h"

#include <algorithm>
#include <cmath>

#include "Apps/Inventory/Items/KeyModels.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/Wallet.h"

using namespace Engine;

namespace Inventory {

// --- Rarity ---

namespace {

struct Class {
    std::string_view name, stone;
    Color color, gem;
    const LuxMetal* metal;
};
// The index is the rarity, so the order of the rows matters; R() takes its upper bound from the
// size of this table.
constexpr std::array<Class, 6> Classes{{
    {"Обычный", "сталь", U::Hex("#A9B0BA"), U::Hex("#8E96A3"), &LuxMetal::Gunmetal},
    {"Необычный", "нефрит", U::Hex("#6CC49E"), U::Hex("#2FA36F"), &LuxMetal::Emerald},
    {"Редкий", "сапфир", U::Hex("#6F9FEB"), U::Hex("#2F6FD6"), &LuxMetal::Sapphire},
    {"Эпический", "аметист", U::Hex("#AE8FEB"), U::Hex("#7B4BD4"), &LuxMetal::Amethyst},
    {"Лимитированный", "рубин", U::Hex("#E35C70"), U::Hex("#C0263A"), &LuxMetal::Crimson},
    {"Легендарный", "золото", U::Hex("#EBC46F"), U::Hex("#E0A630"), &LuxMetal::Gold},
}};
const Class& ClassOf(int32_t rarity) { return Classes[size_t(R(rarity))]; }

// Guards the index into Data::Cars(), since a model number may come from a record that doesn't fit
// the table.
bool Known(int32_t model) { return model >= 0 && size_t(model) < Data::Cars().size(); }

}  // namespace

int32_t R(int32_t rarity) { return std::clamp(rarity, 0, int32_t(Classes.size()) - 1); }
Color ColorOf(int32_t rarity) { return ClassOf(rarity).color; }
Color GemColor(int32_t rarity) { return ClassOf(rarity).gem; }
std::string_view NameOf(int32_t rarity) { return ClassOf(rarity).name; }
std::string_view StoneOf(int32_t rarity) { return ClassOf(rarity).stone; }
const LuxMetal& MetalOf(int32_t rarity) { return *ClassOf(rarity).metal; }

// The first match wins: gold comes before excl, and p1 decides last. A custom model with excl 3
// also falls through to p1, so with 25'000'000 it gets 2, and with 7'000'000 it gets 1.
int32_t KeyRarity(int32_t model) {
    if (!Known(model)) return 0;
    const CarModel& m = Data::Cars()[size_t(model)];
    if (Data::IsGold(model)) return 5;
    if (m.excl == 1) return 2;
    if (m.excl == 2) return 3;
    if (m.excl == 3 && !m.custom) return 4;
    return m.p1 >= 20'000'000 ? 2 : m.p1 >= 5'000'000 ? 1 : 0;
}

// --- Keys ---

std::string KeyName(int32_t design) {
    return std::string(KeyModels::Names[std::clamp(design, 0, int32_t(KeyModels::Count) - 1)]);
}

std::string KeyDesc(int32_t design, const std::string& car, bool moto, bool atv) {
    const auto about = KeyModels::About[std::clamp(design, 0, int32_t(KeyModels::Count) - 1)];
    return car + ". " + std::string(about) +
           (atv    ? " Пока ключ у вас — квадроцикл ваш."
            : moto ? " Пока ключ у вас — мотоцикл ваш."
                   : " Пока ключ у вас — машина ваша.");
}

InvItem KeyItem(const Car& car, int64_t held) {
    const CarModel& m = Game::M(car);
    InvItem item;
    // KeyDesign returns the design and writes the accent into the item by reference.
    item.design = KeyDesign(car, item.accent);
    // Two prefixes keep a deal's number from colliding with a car's id: deal 7 is "keyh:7", car 7
    // is "key:7". Deals without a number share "keyh:-1", and heldCar tells those apart.
    item.id = held != 0 ? "keyh:" + std::to_string(held) : "key:" + std::to_string(car.id);
    item.kind = "key";
    item.carId = held != 0 ? -1 : car.id;
    item.name = "Ключ " + m.name;
    item.label = m.name;
    item.rarity = KeyRarity(car.model);
    item.order = 2;
    item.sn = car.sn;
    item.held = held;
    // Without a purchase time the car's id stands in, so such keys still have an order among
    // themselves.
    item.at = car.boughtAt > 0 ? car.boughtAt : double(car.id);
    item.paint = U::Hex(Art::CarColorHex[Art::Wrapped(car.color, Art::CarColorHex.size())]);
    item.desc = KeyDesc(item.design, m.name + ", " + std::to_string(car.year), m.Moto(), m.Atv());
    if (held != 0)
        item.desc +=
            " Машина на сделке: ключ перейдёт к новому владельцу вместе с ней, а если сделка не состоится — "
            "останется у вас.";
    return item;
}

// --- The list ---

namespace {

InvItem License() {
    InvItem item;
    item.id = item.kind = "license";
    item.name = "Водительские права";
    item.desc =
        "Водительское удостоверение на ваше имя: категории, сроки, подпись. Всегда лежит в первой ячейке.";
    item.rarity = 2;
    item.at = Game::S->licenseIssued;
    return item;
}

InvItem Statuette() {
    InvItem item;
    item.id = item.kind = "statuette";
    item.name = "Статуэтка «Вендаро»";
    item.desc =
        "Золотая фигура вендароа с машиной над головой на постаменте из чёрного камня. Её получает каждый, "
        "кто пришёл в профессию, — и она остаётся с вами навсегда.";
    item.rarity = 5;
    item.order = 1;
    item.at = Game::S->startTime;
    return item;
}

void AddKeys(std::vector<InvItem>& items) {
    for (auto& car : Game::S->cars) {
        // Cars listed in NoKey stay in the garage but show no key.
        const bool hidden = std::ranges::find(Wallet::NoKey, int64_t{car->id}) != Wallet::NoKey.end();
        if (!hidden && Game::M(*car).kind == CarModel::Ordinary) items.push_back(KeyItem(*car, 0));
    }
    for (auto& held : Game::S->netHeld) {
        const auto car = NetGame::Load(held->car);
        // The car is rebuilt from its saved text, which can fail. Its model is checked before
        // Game::M looks it up.
        if (!car || !Known(car->model) || Game::M(*car).kind != CarModel::Ordinary) continue;
        // A listing of 0 becomes -1, because KeyItem takes 0 for a car in the garage and would
        // leave out the text about the deal.
        items.push_back(KeyItem(*car, held->listing != 0 ? held->listing : -1));
        items.back().heldCar = held->car;
    }
}

// A cell for each full stack, and one for the rest.
void AddCells(std::vector<InvItem>& items, const InvStack& stack) {
    int32_t left = stack.count;
    // A count of 2500 gives cells of 999, 999 and 502 with the ids "x", "x#1" and "x#2". The first
    // keeps the plain id; a count of 0 gives no cell.
    for (int32_t i = 0; i < Slots && left > 0; i++, left -= MaxStack) {
        InvItem item;
        item.id = i == 0 ? stack.id : stack.id + "#" + std::to_string(i);
        item.kind = stack.kind;
        item.name = stack.name;
        item.desc = stack.desc;
        item.rarity = stack.rarity;
        item.count = std::min(left, MaxStack);
        item.order = 3;
        item.at = stack.at;
        items.push_back(std::move(item));
    }
}

}  // namespace

std::vector<InvItem> Items() {
    std::vector<InvItem> items;
    if (!Game::S) return items;
    items.push_back(License());
    items.push_back(Statuette());
    AddKeys(items);
    for (auto& stack : Game::S->inv) AddCells(items, *stack);
    return items;
}

void Give(const std::string& id, const std::string& kind, const std::string& name, const std::string& desc,
          int32_t rarity, int32_t count) {
    if (count < 1 || !Game::S || id.empty()) return;
    auto& stacks = Game::S->inv;
    // The projection returns a reference, so the search copies no strings.
    auto found = std::ranges::find(stacks, id, [](auto& stack) -> auto& { return stack->id; });
    if (found == stacks.end()) {
        // A new stack starts at 0, and the line that adds to an old one fills it too. For a known
        // id the name, text and rarity passed in are ignored.
        stacks.push_back(std::make_shared<InvStack>(InvStack{id, kind, name, desc, rarity, 0, Game::Now()}));
        // push_back may move the vector's storage, which would leave the old iterator dangling.
        found = stacks.end() - 1;
    }
    // 999 * 900 = 899,100, as many as the cells can show. The sum is made in 64 bits, so a huge
    // count is cut here instead of overflowing.
    constexpr int64_t most = int64_t{MaxStack} * Slots;
    (*found)->count = int32_t(std::min(int64_t{(*found)->count} + count, most));
    Game::MarkChanged();
}

Section Group(const InvItem& item) {
    if (item.kind == "license") return Section::Documents;
    if (item.kind == "key") return Section::Keys;
    // A kind not named here lands in Others, so a new kind of stack still shows up under a tab.
    return item.kind == "statuette" || item.kind == "award" ? Section::Rewards : Section::Others;
}

std::vector<InvItem> Arrange(const std::vector<InvItem>& all, Sort sort, Section filter, int32_t rarity) {
    std::vector<InvItem> list;
    std::ranges::copy_if(all, std::back_inserter(list), [&](const InvItem& item) {
        return (filter == Section::All || Group(item) == filter) && (rarity < 0 || item.rarity == rarity);
    });
    // rest is the part behind the licence, and sorting just that keeps the licence in front. It
    // had to pass the filter first, so under Keys it is absent.
    const auto rest = std::ranges::stable_partition(list, [](auto& item) { return item.kind == "license"; });
    const auto before = [sort](const InvItem& a, const InvItem& b) {
        switch (sort) {
            case Sort::Rarity:
                // Equal rarities fall through to the comparison by name.
                if (a.rarity != b.rarity) return a.rarity > b.rarity;
                [[fallthrough]];
            case Sort::Name:
                return Strings::CompareRussian(a.name, b.name) < 0;
            case Sort::Newest:
                return a.at > b.at;
            case Sort::Count:
                return a.count != b.count ? a.count > b.count : a.rarity > b.rarity;
            case Sort::Received:
                break;
        }
        // The usual order: statuette (1), keys (2), stacks (3), the newest first within a group.
        // Items that tie keep their places, as the sort is stable.
        return a.order != b.order ? a.order < b.order : a.at > b.at;
    };
    std::ranges::stable_sort(rest, before);
    return list;
}

}  // namespace Inventory
