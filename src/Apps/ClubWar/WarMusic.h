// WarMusic: the track behind the arena. It fades as soon as the player looks elsewhere, or hears something
// else.
#pragma once
#include "UI/Phone/Music.h"

class WarMusic : public FadingMusic {
  public:
    static bool Enabled();  // the settings change it too
    static void SetEnabled(bool enabled);
    static void Ensure();   // begins to listen for the arena; it lives on the phone
    static bool Playing();  // can be heard
    void OnUpdate() override;

  private:
    bool loaded_ = false;
};
