// Channels: where the game server is, and the three ways to it: by its name, by its address, and in the open
// on port 8080. The game moves on when one stops answering and comes back to the first when that answers
// again.
//
// A build for players sets these preferences; without them it begins with the server on this machine:
//     "server_url"  the game's own server, "https://…"
//     "server_ip"   its address
//     "server_key"  its public key (Sec.h)
#pragma once
#include <functional>
#include <string>

#include "Engine/Http.h"

namespace Net {

std::string ProdUrl();  // the game's own server; "" in a build that has none
std::string ServerIp();
inline std::string LocalUrl = "http://127.0.0.1:5080";  // the server of ./play, which tells its port
std::string DefaultUrl();
std::string BaseUrl();  // the configured address, made safe to use
std::string Resolve(const std::string& address);
std::string CleanUrl(std::string typed);  // as people write or copy it: "192.168.1.5:5080/"; "" = none
std::string Url();                        // where requests go now
void SetUrl(const std::string& address);  // another server, "" = the default one: the phone begins anew there
bool OnThisMachine(const std::string& url);
bool InTheOpen(const std::string& url);  // plain HTTP beyond this machine: others can read and forge it

// Whoever answers there is the server that the player means: on this machine, or at the game's own server. A friend may
// hand out another server's key as his own, over https, too, and pass all on to it: he is believed only what that key
// proves. Who gives no key can pass for nobody else.
bool Trusted(const std::string& url);

// How an address of ours is dialled: the one by IP must still prove the server's name.
struct Place {
    std::string url;
    Engine::Http::CertificateRule certificate;
};
Place Dial(const std::string& base, const std::string& path);

inline constexpr int32_t ChannelCount = 3;
int32_t Channel();  // from 0, the one by name
std::string ChannelUrl(int32_t channel);
std::string ChannelName(int32_t channel);
bool OnProd();  // at the game's own server, whose address is known: only that one has channels
void UseChannel(int32_t channel, const std::string& why);
void ChannelFailed(const std::string& why, bool login);  // a request found nobody there
void ChannelAnswered();
void ProbePrimary();

// Players see neither the server's name nor its address.
std::string Hide(const std::string& text);
std::string Mask(const std::string& ip);
std::string ServerName();

bool DevMode();
void SetDevMode(bool on);

inline int32_t ServerOnline = -1;  // players on the server as last asked; -1 = unknown
void RefreshServerOnline(std::function<void()> done = {});

}  // namespace Net
