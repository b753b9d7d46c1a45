// SettingsApp: the phone's settings, and the player's way to his account, his profile and the server. A page
// is a static build function; their files are in Apps/Settings/.
#pragma once
#include <string>

#include "UI/AppBase.h"

class SettingsApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Settings; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;
    bool FromServer() const override { return true; }
    int Badge() const override;  // the newcomer's rewards that wait
    void OpenNote(const std::string& title, const std::string& text) override;

    static const ::Theme th;

    // The connection and the account
    static void Online(Ui& ui);
    static void AccountBlock(Ui& ui);  // nothing while there is no connection
    static void DeleteEverything();    // the account, after the player has confirmed it twice

    // The player as others see him
    static void Profile(Ui& ui);
    static void NickStyle(Ui& ui);
    static void NickSheet();
    static void SignSheet();
    static void HomeCity();  // a sheet to choose it

    // The phone
    static void Display(Ui& ui);
    static void Wallpapers(Ui& ui);
    static void BatteryPage(Ui& ui);
    static void ScreenTime(Ui& ui);
    static void Sounds(Ui& ui);
    static void Notifications(Ui& ui);
    static void Wifi(Ui& ui);
    static void General(Ui& ui);
    static void Privacy(Ui& ui);
    static void Guide(Ui& ui);
    static float Battery();               // 0 to 1, a likely level where the device tells none
    static std::string BatteryPercent();  // "86%"
};
