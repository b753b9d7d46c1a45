// ChipFit: a chip is as wide as its text, whatever the text becomes.
#pragma once
#include "Engine/Text.h"

class ChipFit : public Engine::Component {
  public:
    Engine::Ref<Engine::Text> text;
    Engine::SizeRequest RequestSize(int axis) override;
};
