// Ads: adverts that the player watches for a reward.
//
//     Ads::Show("market_bump", [] { … });   // runs once, and only when it was watched to the end
//
// One runs at a time; what is asked for meanwhile is dropped, as the second tap of a double tap.
#pragma once
#include <functional>
#include <string>

namespace Ads {

void Show(const std::string& placement, std::function<void()> reward);

// An advertising network sets this: it shows an advert and says whether it was watched to the end. Without
// one the game shows its own.
using Watched = std::function<void(bool toTheEnd)>;
inline std::function<void(const std::string& placement, Watched done)> Network;

// The game's own advert. A network shows it too when it has none ready.
void Promo(std::function<void()> reward);

}  // namespace Ads
