#include "Net/Link/Versions.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Player/Rating.h"
#include "Net/Link/Schedule.h"
#include "Net/Sync/ServerFolders.h"

namespace Net {
namespace {

constexpr float CheckTakes = 30;  // longer than that, and another may begin
constexpr float TrySoon = 4;
constexpr int32_t LongestNotes = 5000;  // a page of millions of letters would hold up the phone

float checkingSince = 0;
std::vector<std::function<void()>> waiting;  // all who asked; the next answer is for each of them

}  // namespace

bool UpdateAvailable() { return VersionInfo && VersionInfo->available && !UpdateRequired; }

std::string StoreUrl() {
    return VersionInfo && !VersionInfo->url.empty() ? VersionInfo->url : Game::StorePage();
}

void CheckVersion(std::function<void()> done) {
    const float now = Engine::Clock::Real();
    if (done) waiting.push_back(std::move(done));
    if (checkingVersion && now - checkingSince < CheckTakes) return;
    checkingVersion = true;
    checkingSince = now;
    Get<NVersionRes>("/api/version", [](auto reply) {
        checkingVersion = false;
        if (reply->ok) {
            reply->notes = Engine::Strings::Cut(reply->notes, LongestNotes);
            VersionInfo = reply;
            if (std::exchange(UpdateRequired, reply->required) != reply->required) Changed();
        } else if (!VersionInfo) {
            return Schedule::CheckVersionIn(TrySoon);  // who has asked waits for that answer
        }
        for (auto& answer : std::exchange(waiting, {})) answer();
        ServerFolders::Heard(*reply);
    });
}

int CompareVersions(const std::string& a, const std::string& b) {
    const auto left = Engine::Strings::Split(a, "."), right = Engine::Strings::Split(b, ".");
    for (size_t i = 0; i < std::max(left.size(), right.size()); i++) {
        auto part = [i](auto& parts) {
            return i < parts.size() ? Engine::Strings::ToInt(parts[i]).value_or(0) : 0;
        };
        if (part(left) != part(right)) return part(left) < part(right) ? -1 : 1;
    }
    return 0;
}

}  // namespace Net
