// CaseReel: the row of cars that runs past a pointer and stops at the one that was won.
#pragma once
#include <vector>

#include "Engine/Random.h"
#include "Net/Wire/WireCases.h"
#include "UI/U.h"

class CaseReel {
  public:
    void Build(ObjectArg show, float width);  // empty
    // Chooses what passes by. The cards are made a few in each frame: all at once would cost one.
    void Plan(const std::vector<NCaseItem>& items, int32_t model, int32_t tier);
    void Prepare(int cards);
    bool Planned() const { return !plan_.empty(); }

    void SetAlpha(float alpha) { fade_->SetAlpha(alpha); }
    int32_t Roll(float part);               // from 0 to 1; gives the number of the card under the pointer
    void Shiver(float amount, float time);  // of the pointer, as cards brush past
    void Reveal();                          // the winner alone stays bright
    void Beat(float time, float age);       // of the winner, `age` seconds after that
    void GiveWay(float part);               // to the card of the car that was won
    Vec2 Winner() const;                    // its place, from the middle of the show

  private:
    struct Card {
        int32_t model, tier;
    };
    void BuildMarker();
    void MakeCard(size_t number);
    ObjectRef Made(size_t number) const;

    float width_ = 0, from_ = 0, to_ = 0;  // of the reel; where the strip begins and ends its way
    size_t winner_ = 0, made_ = 0;
    std::vector<Card> plan_;
    ObjectRef strip_, marker_;
    Ref<Engine::Group> fade_;
};
