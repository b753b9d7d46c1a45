// Button: runs onClick when tapped. In a group that is not interactive it only shields what lies behind.
#pragma once
#include <functional>

#include "Engine/Component.h"

namespace Engine {

class Button : public Component {
  public:
    std::function<void()> onClick;
    void SetInteractable(bool interactable) { interactable_ = interactable; }
    bool Interactable() const { return interactable_; }
    bool Listens() const;  // no group around it is switched off
    void OnClick(PointerEvent& event) override;

  private:
    bool interactable_ = true;
};

}  // namespace Engine
