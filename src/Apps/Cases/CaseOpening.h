// CaseOpening: the show while a case is opened. It begins with the tap, before the server has answered: the
// case trembles until the result is there, bursts, cars run past and stop at the one that was won.
//
//     auto show = CaseOpening::Show(items);
//     show->Result(reply->m, reply->tier, reply->value, reply->left);   // or Fail(reply->error)
//
// It shows what the server has decided; the car itself comes by the inbox.
#pragma once
#include "Apps/Cases/CaseBits.h"
#include "Apps/Cases/CaseReel.h"
#include "Engine/Audio.h"
#include "UI/Stage/Stage.h"

class CaseOpening : public Stage {
  public:
    // The one that is open already, when there is one; none while there is no phone.
    static Ref<CaseOpening> Show(std::vector<NCaseItem> items);
    static Ref<CaseOpening> Current();
    static bool Active() { return bool(Current()); }
    static bool KeepsSecret();  // what was won is still to be seen: nothing may tell of it

    void Result(int32_t model, int32_t tier, int64_t value, int32_t left);
    void Fail(const std::string& why);
    void Close(Action after = {});

    void OnUpdate() override;
    void OnBack() override;

  private:
    enum St { Intro, Burst, Spin, Reveal, Failed };

    // CaseScene.cpp: what the show looks like
    void Init(std::vector<NCaseItem> items);
    void BuildLights();
    void BuildTexts();
    void BuildFailure();
    void BuildResult();
    void BuildCar(ObjectArg card, Color color);
    void BuildButtons();
    ObjectRef Button(ObjectArg parent, std::string_view name, std::string_view label, Color ink, Action tap);

    void Go(St state);
    void Tap();
    void Tremble(float dt);
    void Explode();
    void Turn();
    void BeginReveal();
    void Celebrate(Color color);
    void Rejoice(float dt);
    void Flash(Color tint, float strength);
    void Shake(float dt);
    void Shout();
    void Play(const Engine::ClipPtr& clip, float volume);
    Color Tint() const;
    std::string CarMeanwhile() const;  // "" or what its note says

    std::vector<NCaseItem> items_;
    St state_ = Intro;
    float time_ = 0, since_ = 0, shake_ = 0;  // seconds: of the show, of its state, of the shaking to come
    Vec2 size_;
    bool answered_ = false, skip_ = false, closing_ = false, failed_ = false;
    int32_t model_ = -1, tier_ = 0, left_ = 0;
    int64_t value_ = 0;
    double began_ = 0;            // Game::Now
    int32_t ticked_ = INT32_MIN;  // the card at the last tick

    ObjectRef stage_, rays_, case_, result_;
    Ref<Engine::Group> fade_, resultFade_;
    Color flashTint_;
    Ref<Engine::Image> flash_, glowA_, glowB_, picture_;
    Ref<Engine::Text> status_, hint_, punch_;
    Ref<Engine::AudioSource> sound_;
    Ref<CaseBits> bits_, paper_;
    CaseReel reel_;
};
