// FillKeep: the bars and rings of a page that is built anew glide on from where they stood, instead of
// filling up from nothing again.
#pragma once
#include <vector>

#include "UI/U.h"

class FillKeep {
  public:
    explicit FillKeep(ObjectArg old);  // before the old content goes
    void GoOnIn(ObjectArg content) const;

  private:
    struct Fill {
        float value;
        bool radial;
    };
    std::vector<Fill> fills_;
};
