// WarVictory: the end of a battle, over the whole phone: "ПОБЕДА!" with rays, fireworks and paper for the
// club that has won, or "НИЧЬЯ". Each battle's is shown once, to everybody who follows it.
#pragma once
#include <vector>

#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireWar.h"
#include "UI/Stage/Stage.h"

class WarVictory : public Stage {
  public:
    static void Hear(const NEvt& event);  // the server says that a battle has ended
    static void Show(const NWarEnd& end);

    void OnUpdate() override;
    void OnBack() override;

  private:
    void Init(const NWarEnd& end);
    void BuildGround(Color main);
    void BuildWinner(const NWarSide& side, Color color);
    void BuildBoth();
    void BuildWords();
    void BuildScore();
    void BuildGains();
    void BuildButton();
    ObjectRef Frame(ObjectArg parent, const NWarSide& side, Color color, float size, float radius,
                    float logo);
    Ref<Engine::Text> Line(const std::string& text, int size, Color color, float y, float height,
                           U::Wt weight);
    const NWarSide* Winner() const;
    void Arrive();
    void Shine();
    void Leave();

    NWarEnd end_;
    Color colorA_, colorB_;  // of the two clubs
    float time_ = 0;
    bool closing_ = false;
    Ref<Engine::Group> group_, buttonGroup_;
    Ref<Engine::Image> wide_, inner_;
    Ref<Engine::Text> title_;
    ObjectRef logo_, rays_, button_;
    std::vector<Ref<Engine::Image>> rayList_;
};
