// RevealCard: the card that ends the show. It presents the car, what it is worth and what that brings.
#pragma once
#include "UI/Reveal/Effects.h"
#include "UI/Reveal/Verdict.h"

class RevealCard : public RevealAct {
  public:
    // `height`: of the screen part that it may fill from the bottom up
    static Ref<RevealCard> Build(ObjectArg parent, const BoxReveal::Found& found, float height, float bottom);
    void Present();

  private:
    void BuildHero(ObjectArg card, const BoxReveal::Found& found);
    void BuildFacts(ObjectArg card, const BoxReveal::Found& found);
    void BuildPrice(ObjectArg card, const BoxReveal::Found& found);
    void BuildButtons();

    BoxReveal::Verdict verdict_;
    float scale_ = 1, bottom_ = 0;
    Ref<Engine::Group> shown_;
    ObjectRef group_, behindCar_, beforeCar_;
    Ref<Engine::TextureImage> car_;
    Ref<Engine::Text> price_;
};
