/*
 * Gives each tracked object a numbered slot and hands out slot and generation in place of a
 * pointer. Forget empties the slot and raises its generation, so old handles resolve to null even
 * after another object has taken the slot.
 */
#include "Engine/Ref.h"

#include <vector>

namespace Engine {
namespace {

struct Slot {
    Tracked* target = nullptr;
    uint32_t generation = 0;
};

// Never destroyed: objects with static life may outlast any order of destruction.
std::vector<Slot>& Slots() {
    // The first entry never gets a target, so a default handle resolves to null.
    static auto* slots = new std::vector<Slot>(1);
    return *slots;
}
std::vector<uint32_t>& FreeSlots() {
    static auto* free = new std::vector<uint32_t>;
    return *free;
}

}  // namespace

Tracked::Tracked() {
    auto& slots = Slots();
    auto& free = FreeSlots();
    if (free.empty()) {
        handle_.slot = static_cast<uint32_t>(slots.size());
        slots.emplace_back();
    } else {
        handle_.slot = free.back();
        free.pop_back();
    }
    slots[handle_.slot].target = this;
    handle_.generation = slots[handle_.slot].generation;
}

Tracked::~Tracked() {
    Forget();
    FreeSlots().push_back(handle_.slot);
}

void Tracked::Forget() {
    Slot& slot = Slots()[handle_.slot];
    // The destructor calls this again after an earlier Forget; the generation must rise only once.
    if (slot.target != this) return;
    slot.target = nullptr;
    slot.generation++;
}

Tracked* Tracked::Resolve(Handle handle) {
    const Slot& slot = Slots()[handle.slot];
    return slot.generation == handle.generation ? slot.target : nullptr;
}

}  // namespace Engine
