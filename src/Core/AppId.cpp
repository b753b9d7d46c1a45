/*
 * Looks up an app's texts in a table made from the same list as the enum, so a number within range
 * is its own index.
 */
#include "Core/AppId.h"

namespace {

struct Names {
    const char *member, *title;
};
constexpr Names all[] = {
#define APP(id, title) {#id, title},
    EVERY_APP(APP)
#undef APP
};

const Names* Find(AppId id) {
    const auto number = static_cast<int32_t>(id);
    return number >= 0 && number < AppCount ? &all[number] : nullptr;
}

}  // namespace

std::string AppName(AppId id) {
    const auto* names = Find(id);
    return names ? names->member : std::to_string(static_cast<int32_t>(id));
}

std::string AppTitle(AppId id) {
    const auto* names = Find(id);
    // Settings has an entry, so this second Find is never null.
    return (names ? names : Find(AppId::Settings))->title;
}
