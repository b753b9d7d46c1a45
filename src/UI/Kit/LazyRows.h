// LazyRows: a long list of which only the rows near the screen exist; the others are made when the player
// comes to them, so that a list of any length opens at once.
//
//     LazyRows::Create(ui, cities.size(), 118, 12, [=](Ui& row, size_t i) { CityCard(row, cities[i]); });
//
// Rows of several heights tell them first: LazyRows::Create(ui, heights, 12, build).
#pragma once
#include <functional>
#include <vector>

#include "Engine/ScrollView.h"
#include "UI/Ui.h"

class LazyRows : public Engine::Component {
  public:
    using Row = std::function<void(Ui& row, size_t i)>;
    static void Create(const Ui& ui, const std::vector<float>& heights, float spacing, Row build);
    static void Create(const Ui& ui, size_t count, float height, float spacing, Row build) {
        Create(ui, std::vector(count, height), spacing, std::move(build));
    }

    void OnLaidOut() override;
    void OnUpdate() override;

  private:
    void Make(float beyond, size_t most);

    std::function<void(size_t i)> make_;
    std::vector<bool> made_;
    std::vector<float> tops_;  // of the rows, and where the last one ends
};
