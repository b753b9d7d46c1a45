// RoundLayoutFix: a rounded panel that holds a layout group is as large as its content wishes. Without it the
// corners of its sprite would have a say.
#pragma once
#include "Engine/Layout.h"

class RoundLayoutFix : public Engine::Component {
  public:
    Engine::SizeRequest RequestSize(int axis) override;
};
