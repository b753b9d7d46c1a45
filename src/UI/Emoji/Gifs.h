// Gifs: short loops out of the game's catalogue (assets/VendaroGif). In a talk one is the text "[gif:drive]".
#pragma once
#include <string>
#include <vector>

#include "Engine/Json.h"
#include "UI/U.h"

namespace Gifs {

// All frames are on one picture, in rows from the top.
struct Def {
    std::string id;
    int32_t cols = 0, rows = 0, n = 0;  // n frames are used
    int32_t w = 0, h = 0;               // of a frame, in pixels
    std::vector<int32_t> ms;            // how long each lasts
    FIELDS(id, cols, rows, n, w, h, ms)
};
const std::vector<Def>& All();

std::string Code(const Def& def);
const Def* Parse(const std::string& text);  // none: it is something else
Vec2 Fit(const Def& def, float width, float height);
ObjectRef Make(ObjectArg parent, const Def& def, float width, float height, float radius);  // in its middle

}  // namespace Gifs

// Shows one frame after the other on the TextureImage beside it. What is out of sight stands still.
class GifAnim : public Engine::Component {
  public:
    const Gifs::Def* def = nullptr;
    void OnStart() override;
    void OnEnable() override;
    void OnUpdate() override;

  private:
    void Show();
    int32_t frame_ = -1;
    float shown_ = 0;  // milliseconds
};
