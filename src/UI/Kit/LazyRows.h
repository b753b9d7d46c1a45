// LazyRows: a long list of which only the rows near the screen exist; the others are made when the player
// comes to them, so that a list of any length opens at once. How high each row will be is known before.
//
//     LazyRows::Create(ui, cities.size(), 118, 12, [=](Ui& row, size_t i) { CityCard(row, cities[i]); });
//     LazyRows::Create(ui, heights, 8, [=](Ui& row, size_t i) { MessageCard(row, messages[i]); });
#pragma once
#include <functional>
#include <vector>

#include "Engine/ScrollView.h"
#include "UI/Ui.h"

class LazyRows : public Engine::Component {
  public:
    using Row = std::function<void(Ui& row, size_t i)>;
    static void Create(const Ui& ui, size_t count, float height, float spacing, Row build);
    static void Create(const Ui& ui, const std::vector<float>& heights, float spacing, Row build);

    void OnLaidOut() override;

  private:
    std::function<void(size_t i)> make_;
    std::vector<bool> made_;
    std::vector<float> tops_;  // of all rows, and the end of the last
};
