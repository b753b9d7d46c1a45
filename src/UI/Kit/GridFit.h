// GridFit: as many columns as the width has room for, each at least `target` wide, and cells that fill it.
#pragma once
#include "Engine/Layout.h"

class GridFit : public Engine::Component {
  public:
    void Set(float target, float aspect);  // of a cell; aspect = its height for each unit of width
    void LayOut(int axis) override;        // runs before the grid's own

  private:
    float target_ = 46, aspect_ = 1;
    float width_ = -1;  // that of the last fit
};
