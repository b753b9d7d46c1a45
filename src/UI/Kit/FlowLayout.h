// FlowLayout: places its children left to right and begins a new line where the room ends. Its
// alignment says where a line that leaves room stands.
#pragma once
#include <functional>

#include "Engine/Layout.h"

class FlowLayout : public Engine::LayoutGroup {
  public:
    void SetSpacing(Engine::Vec2 spacing);
    Engine::SizeRequest RequestSize(int axis) override;
    void LayOut(int axis) override;

  private:
    // Visits every child with its place from the upper left corner; returns the height of all lines.
    using Visit = std::function<void(Engine::Object& child, Engine::Box place)>;
    float Lines(int axis, const Visit& visit) const;
    Engine::Vec2 spacing_{6, 6};
};
