// CaseMusic: the track behind the app of the cases; quieter while one is opened.
#pragma once
#include "UI/Phone/Music.h"

class CaseMusic : public FadingMusic {
  public:
    static bool Enabled();
    static void SetEnabled(bool enabled);
    static void Ensure();   // begins to listen for the app; it lives on the phone
    static bool Playing();  // can be heard
    void OnUpdate() override;

  private:
    bool loaded_ = false;
};
