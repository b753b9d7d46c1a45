// MyMusicApp: the player's own tracks under a turning record. The player itself is UI/Music/MyMusic.h.
#pragma once
#include "UI/AppBase.h"

class MyMusicApp : public AppBase {
  public:
    AppId Id() const override { return AppId::MyMusic; }
    std::string Subtitle() const override { return "Ваши треки с телефона"; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static void Player(Ui& ui);
    static const ::Theme th;
    static constexpr Color Accent = U::Hex("#B26BFF"), Pink = U::Hex("#FF4FA3"), Dim = U::Hex("#9A93AE");
};
