// GridAutoWidth: keeps the cells of a grid as wide as its width allows. It stands before the grid's own
// layout and so has its say first.
#pragma once
#include "Engine/Layout.h"

class GridAutoWidth : public Engine::Component {
  public:
    int cols = 2;
    static float CellWidth(float width, int cols, float spacing);
    void LayOut(int axis) override;

  private:
    float width_ = 0;  // that of the last fit
};
