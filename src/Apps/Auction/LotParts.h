// LotParts: what the auction's pages show alike.
#pragma once
#include <memory>
#include <string>

#include "Game/Records.h"
#include "UI/Ui.h"

namespace LotParts {

inline constexpr double HurryUp = 30;  // seconds before the end at which clocks turn red

std::string ColorName(const Lot& lot);
void OpenGarage();                                // where the won car stands
std::string SpacedNick(const std::string& nick);  // "Гараж_54" as "Гараж 54", safe to show

// A price that flashes when somebody has raised it. Call it again and again.
class Price {
  public:
    Price(Ref<Engine::Text> text, const Lot& lot) : text_(text), seen_(lot.current) {}
    void Show(const Lot& lot);

  private:
    Ref<Engine::Text> text_;
    int64_t seen_;
};

// Runs it now, so that nothing is empty at first sight, and again and again.
void Live(Ui& ui, float interval, const Action& show);
// A list that is drawn anew when its sign, a text made of what matters, has changed. Seen twice a second.
void Follow(Ui& ui, float spacing, std::function<std::string()> sign, std::function<void(Ui&)> draw);

}  // namespace LotParts
