/*
 * Decides which address requests go to and by which channel, and changes the channel when one
 * fails. The configured address passes through Resolve to become BaseUrl; when that equals the
 * game's own server and its IP is known, Url picks the address of the current channel instead.
 * Failures and answers reported from outside feed one counter, and a change of channel is saved,
 * restarts the live socket of a logged-in player and announces itself through Changed. The rest
 * cleans typed addresses, hides the server's address in texts and names the server for the player.
 */
#include "Net/Link/Channels.h"

#include <algorithm>

#include "Engine/Device.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Sec.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ServerFolders.h"

using namespace Engine;

namespace Net {
namespace {

int32_t channel = -1;  // -1 = not read from the settings yet
int32_t chFails = 0;   // on this channel, since it last answered

// Gives the bare host, or "" when there is no "://". The path, query and fragment are cut off
// before the user part and the port, so an '@' or ':' further back in the address cannot be taken
// for one of the host's.
std::string HostOf(const std::string& url) {
    const auto start = url.find("://");
    if (start == url.npos) return "";
    auto place = url.substr(start + 3, url.find_first_of("/?#", start + 3) - start - 3);
    place.erase(0, place.rfind('@') + 1);  // a user's name, which may look like a host
    // An IPv6 host has colons of its own, so it is read up to the bracket: "[::1]:5080" gives
    // "::1".
    if (place.starts_with('[')) return place.substr(1, place.find(']') - 1);
    return place.substr(0, place.find(':'));
}

bool Private(const std::string& host) {
    static constexpr std::string_view starts[] = {"192.168.", "10.",     "127.",    "localhost",
                                                  "172.16.",  "172.17.", "172.18.", "172.19.",
                                                  "172.2",    "172.30.", "172.31."};
    return std::ranges::any_of(starts, [&](auto start) { return host.starts_with(start); });
}

bool OwnServer() { return !ProdUrl().empty() && BaseUrl() == ProdUrl(); }

// Clears the failure count with the change, so the new channel gets its full number of attempts.
// The choice is saved and the next start begins with it.
void KeepChannel(int32_t next) {
    channel = next;
    chFails = 0;
    Prefs::Set("vendaro_channel", next);
    Prefs::Save();
}

void FollowChannel() {
    if (Me) StartWs();
    Changed();
}

}  // namespace

std::string ProdUrl() { return Prefs::Text("server_url"); }
std::string ServerIp() { return Prefs::Text("server_ip"); }

std::string DefaultUrl() {
    auto own = ProdUrl();
    return own.empty() ? LocalUrl : own;
}

std::string BaseUrl() { return Resolve(Prefs::Text("vendaro_server", DefaultUrl())); }

// The order matters. An address that contains the server's IP becomes the server's name, so that
// OwnServer, which compares whole addresses, recognises it and the channels apply. An empty one
// means the default. Outside development builds, a private address gives way to the game's own
// server if there is one.
std::string Resolve(const std::string& address) {
    const auto own = ProdUrl(), ip = ServerIp();
    if (!own.empty() && !ip.empty() && Strings::Contains(address, ip)) return own;
    if (address.empty()) return DefaultUrl();
    if (own.empty() || Device::DevelopmentBuild()) return address;
    const auto bare = Strings::Replace(Strings::Replace(address, "http://", ""), "https://", "");
    return Private(bare) ? own : address;
}

bool OnProd() { return OwnServer() && !ServerIp().empty(); }

std::string Url() { return OnProd() ? ChannelUrl(Channel()) : BaseUrl(); }

std::string CleanUrl(std::string typed) {
    std::erase_if(typed, [](unsigned char c) { return c <= ' '; });
    const auto mark = typed.find("://");
    const auto scheme = mark == typed.npos ? "http" : Strings::Lower(typed.substr(0, mark));
    if (mark != typed.npos) typed.erase(0, mark + 3);
    while (typed.ends_with('/') || typed.ends_with('.')) typed.pop_back();
    return typed.empty() ? "" : scheme + "://" + typed;
}

void SetUrl(const std::string& address) { ServerFolders::GoTo(CleanUrl(address)); }

// The check for digits and dots keeps a name that merely begins with "127." from counting as this
// machine.
bool OnThisMachine(const std::string& url) {
    const auto host = HostOf(url);
    return host == "localhost" || host == "::1" ||
           (host.starts_with("127.") && host.find_first_not_of("0123456789.") == host.npos);
}

bool InTheOpen(const std::string& url) { return !url.starts_with("https://") && !OnThisMachine(url); }

bool Trusted(const std::string& url) {
    return OnThisMachine(url) || (!InTheOpen(url) && (OwnServer() || Sec::ServerKey().empty()));
}

Place Dial(const std::string& base, const std::string& path) {
    // The by-IP channel keeps the name in the URL and passes the IP separately as the place to
    // connect to.
    if (OnProd() && base == ChannelUrl(1)) return {ProdUrl() + path, {.connectTo = ServerIp()}};
    return {base + path, {}};
}

int32_t Channel() {
    // Read on first use. The clamp keeps a stored number within the known channels: 7 would become
    // 2.
    if (channel < 0) channel = std::clamp(Prefs::Number("vendaro_channel"), 0, ChannelCount - 1);
    return channel;
}

std::string ChannelUrl(int32_t c) {
    if (c == 0) return ProdUrl();
    return c == 1 ? "https://" + ServerIp() : "http://" + ServerIp() + ":8080";
}

std::string ChannelName(int32_t c) {
    return c == 0 ? "основной канал" : c == 1 ? "резерв по IP" : "резерв 8080";
}

void UseChannel(int32_t c, const std::string& why) {
    if (c == Channel()) return;
    Log::Info("[Net] переключаюсь на " + ChannelName(c) + ": " + why);
    KeepChannel(c);
    FollowChannel();
}

// A failed login moves on at once, another request at the second failure without an answer between
// them. The channels go round: 0, 1, 2 and back to 0.
void ChannelFailed(const std::string& why, bool login) {
    if (!OnProd()) return;
    if (++chFails < (login ? 1 : 2)) return;
    const auto old = Channel();
    KeepChannel((old + 1) % ChannelCount);
    Log::Warning("[Net] " + ChannelName(old) + " не отвечает (" + Hide(why) + ") → пробую " +
                 ChannelName(channel));
    FollowChannel();
}

void ChannelAnswered() { chFails = 0; }

// Asks by name whatever channel is in use. The channel is looked at after the wait, since it may
// have changed meanwhile.
void ProbePrimary() {
    RunTask([]() -> Task {
        auto call = Http::Send({.url = ProdUrl() + "/api/status", .timeout = 8});
        co_await Until(call);
        if (call->Result() == Http::Outcome::Success && Channel() != 0)
            UseChannel(0, "основной канал снова отвечает");
    });
}

std::string Hide(const std::string& text) {
    auto hidden = text;
    for (auto& secret : {ServerIp(), HostOf(ProdUrl())})
        if (!secret.empty()) hidden = Strings::Replace(hidden, secret, "сервер");
    return hidden;
}

std::string Mask(const std::string& ip) {
    const auto parts = Strings::Split(ip, ".");
    if (parts.size() == 4) return parts[0] + "." + parts[1] + ".x.x";
    return Strings::Contains(ip, ":") ? "IPv6" : "—";
}

std::string ServerName() {
    if (!OwnServer()) return "Тестовый сервер";
    return Channel() == 0 || !OnProd() ? "Москва-1" : "Москва-1 (" + ChannelName(Channel()) + ")";
}

bool DevMode() {
    // Outside development builds the saved switch counts before login, but once somebody is logged
    // in he must have a staff role.
    return Device::DevelopmentBuild() || (Prefs::Number("vendaro_dev") == 1 && (!Me || IsStaffRole()));
}

void SetDevMode(bool on) {
    Prefs::Set("vendaro_dev", on ? 1 : 0);
    Prefs::Save();
}

void RefreshServerOnline(std::function<void()> done) {
    Get<NStatusRes>("/api/status", [done](auto reply) {
        // A failed request leaves the last known number standing; `done` is called either way.
        if (reply->ok) ServerOnline = reply->online;
        if (done) done();
    });
}

}  // namespace Net
