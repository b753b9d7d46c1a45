// Button: runs onClick when tapped. In a group that is not interactive it only shields what lies behind.
#pragma once
#include <functional>

#include "Engine/Component.h"

namespace Engine {

class Button : public Component {
  public:
    std::function<void()> onClick;
    bool Listens() const;  // no group around it is switched off
    void OnClick(PointerEvent& event) override;
};

}  // namespace Engine
