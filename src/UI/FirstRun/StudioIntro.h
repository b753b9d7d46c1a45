// StudioIntro: the studio's film, over everything, at every start of the program. A tap ends it.
#pragma once
#include "Engine/VideoPlayer.h"
#include "UI/U.h"

class StudioIntro : public Engine::Component {
  public:
    static void Show();     // nothing when it plays already, or when the film is missing
    static bool Playing();  // from Show until it has faded out; other music waits
    static bool Covers();   // the same until it begins to fade

    void OnDestroy() override;

  private:
    void Run(const std::string& film);
    Engine::Task Guard();  // no film holds the game up
    Engine::Task FadeOut();
    void Finish();

    Ref<Engine::VideoPlayer> vp_;
    Ref<Engine::Group> cg_;
    double started_ = 0;
    float volume_ = 1;
};
