// Joining: how players come into a club, as its rating, its page and its settings show it.
#pragma once
#include <algorithm>
#include <string>

#include "Apps/Clubs/ClubsApp.h"
#include "Net/Link/Session.h"

namespace Joining {

inline size_t Known(int32_t mode) {
    return static_cast<size_t>(std::clamp<int32_t>(mode, ClubsApp::Free, ClubsApp::Closed));
}
inline std::string Name(int32_t mode) { return std::string(ClubsApp::JoinNames[Known(mode)]); }
inline Ic Icon(int32_t mode) {
    constexpr Ic icons[] = {Ic::Check, Ic::Doc, Ic::Lock};
    return icons[Known(mode)];
}
inline Color ColorOf(int32_t mode) {
    return mode == ClubsApp::Free        ? U::Hex("#22C55E")
           : mode == ClubsApp::ByRequest ? Signal::Blue
                                         : Signal::Red;
}

inline bool Full(const NClub& club) { return club.members >= club.maxMembers; }

// While the clubs are being loaded, the player's own card tells it.
inline bool InAClub() {
    return ClubsApp::clubs.Last() ? ClubsApp::Mine() != nullptr : Net::Me && !Net::Me->clubId.empty();
}

}  // namespace Joining
