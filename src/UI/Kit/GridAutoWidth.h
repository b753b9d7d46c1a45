// GridAutoWidth: keeps the cells of a grid as wide as its width allows. Cells are whole units wide; what is
// left over goes between them, so that the last one ends where the grid ends.
#pragma once
#include "Engine/Layout.h"

class GridAutoWidth : public Engine::Component {
  public:
    int cols = 2;
    float spacing = 10;              // between the cells, at least
    void LayOut(int axis) override;  // runs before the grid's own

  private:
    float width_ = 0;  // that of the last fit
};
