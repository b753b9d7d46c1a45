// SettingsApp: the phone's settings. So far only what other screens show of it: the links to the game's
// communities.
#pragma once
#include <string>

#include "UI/Ui.h"

class SettingsApp {
  public:
    // Apps/Settings/Community.cpp
    static void Community(Ui& ui);
    static void Link(Ui& ui, const std::string& tag, Engine::Color color, const std::string& title,
                     const std::string& sub, const std::string& url);
    static ObjectRef CommunityRow(ObjectArg parent, float h);  // two pills for other screens
    static void VisitVk();
    static void VisitTg();
    // The settings "community_vk" and "community_tg"; "" = not open yet, and the player is told so.
    static std::string VkUrl();
    static std::string TgUrl();
};
