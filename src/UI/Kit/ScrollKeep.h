// ScrollKeep: holds a list where it was while its rebuilt content grows back, until the player touches it.
#pragma once
#include "Engine/ScrollView.h"

class ScrollKeep : public Engine::Component {
  public:
    // The player has set it going; new content would stand still.
    static bool Gliding(Engine::Ref<Engine::ScrollView> view);
    static void On(Engine::Ref<Engine::ScrollView> view, Engine::ObjectArg content, float y);
    // Glides to the beginning of a page, where something has just begun. A finger on the screen stops it.
    static void ToTop(Engine::ObjectArg content);
    static void To(Engine::ObjectArg content, Engine::ObjectArg part);  // the same, to a part of it
    void OnLaidOut() override;

  private:
    Engine::Ref<Engine::ScrollView> view_;
    float y_ = 0;
    double until_ = 0;
};
