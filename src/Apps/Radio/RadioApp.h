// RadioApp: the stations, and the one that plays. The player itself is UI/Music/RadioPlayer.h.
#pragma once
#include "UI/AppBase.h"

class RadioApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Radio; }
    std::string Subtitle() const override { return "Музыка во время игры"; }
    const ::Theme& Theme() const override { return th; }
    void OnOpen() override;
    void Build(Ui& ui) override;

    static std::string Initials(const std::string& name);  // "ЕП" of "Европа Плюс"
    static const ::Theme th;
};
