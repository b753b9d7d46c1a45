// Versions: which version of the game this is, and which the server wants.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "Net/Wire/WirePlayers.h"

namespace Net {

inline const std::string Version = "1.7.6";

inline std::shared_ptr<NVersionRes> VersionInfo;  // as the server last told; none until then
inline bool UpdateRequired = false;               // it refuses this version
inline bool checkingVersion = false;
bool UpdateAvailable();
std::string StoreUrl();

void CheckVersion(std::function<void()> done = {});
int CompareVersions(const std::string& a, const std::string& b);  // -1, 0, 1

}  // namespace Net
