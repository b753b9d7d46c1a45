// Ads: adverts that the player watches for a reward.
//
//     Ads::Show("market_bump", [] { … });   // runs only when it was watched to the end
#pragma once
#include <functional>
#include <string>

namespace Ads {

// The advertising network sets this. Until there is one, the phone says so.
void NoNetwork(const std::string& placement, std::function<void()> reward);
inline std::function<void(const std::string& placement, std::function<void()> reward)> Show = NoNetwork;

}  // namespace Ads
