// MarketApp: "ReruDuvo", where players sell their cars to each other. Here is only the app's frame and the
// player's own profile; what all its screens share is Apps/Market/MarketOnline.h.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "UI/AppBase.h"

class MarketApp : public AppBase {
  public:
    MarketApp() { I = this; }

    AppId Id() const override { return AppId::Market; }
    std::string Subtitle() const override { return "Машины от живых людей"; }
    std::vector<std::string> Tabs() const override { return {"Объявления", "Мои", "Сообщения", "Профиль"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Search, Ic::Tag, Ic::Comment, Ic::User}; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;
    void OpenNote(const std::string& title, const std::string& text) override;
    bool FromServer() const override { return true; }
    int Badge() const override;
    void Backdrop(ObjectRef bg) override;

    static void Install();

    static MarketApp* I;
    static const ::Theme& th;  // MarketOnline::Th

    static void Profile(Ui& ui);
};
