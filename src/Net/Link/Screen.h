// Screen: what the server link tells the player, and asks of the phone in his hand. The phone answers through
// UI/Online/LinkScreen.cpp. Without one nothing here does any harm: the link is tested, and the server runs,
// without a screen.
//
//     Screen::Toast("Загружаем прогресс…");
//     Screen::Alert("Начать заново?", text,
//                   {{"Отмена", {}, Btn::Ghost}, {"Начать заново", again, Btn::Danger}});
//
// What others want to hear of is an event: Net::LoggedIn, Net::PlayerLeft (Net/Link/Session.h).
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "Core/AppId.h"
#include "Core/Btn.h"

struct AlertButton {
    std::string label;
    std::function<void()> action;
    Btn style = Btn::Primary;
};

namespace Screen {

using Text = const std::string&;

// Telling the player
inline std::function<void(Text text)> Toast = [](auto&) {};
inline std::function<void(Text why)> Refuse = [](auto&) {};
inline std::function<void(Text refusal, Text done)> Result = [](auto&, auto&) {};  // one of the two is empty
inline std::function<void(Text title, Text text, const std::vector<AlertButton>&)> Alert = [](auto&, auto&,
                                                                                              auto&) {};
inline std::function<void()> Win = [] {};  // the sound of luck

// What is on it
inline std::function<std::optional<AppId>()> CurrentApp = [] { return std::optional<AppId>(); };
inline std::function<bool()> ChatOpen = [] { return false; };
inline std::function<void()> CloseChat = [] {};
inline std::function<void()> Rebuild = [] {};
inline std::function<void()> Restart = [] {};  // after the player's record was replaced
// All begins as when the program starts, after `first`, which says why something has failed, or nothing.
inline std::function<void(std::function<std::string()> first)> StartAnew = [](auto first) { first(); };

// Asking the player
inline std::function<void()> LogIn = [] {};  // by login and password
// The server wants to know that no machine is playing, and says so in its refusal. Then `retry` runs.
inline std::function<void(Text refusal, std::function<void()> retry)> ProveHuman = [](auto&, auto) {};

}  // namespace Screen
