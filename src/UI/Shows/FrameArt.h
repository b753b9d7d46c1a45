// FrameArt: the frames around avatars. In lists and chats they stand still; in profiles a light runs over them.
// Which frame somebody wears comes with his card and his messages (`fr`); the staff wear that of their rank.
//
//     Frames::Decorate(avatar, player.role, rank, player.fr, 34, false);
//
// Where nobody has chosen one, or its picture is missing, the coloured ring of his role is there instead.
#pragma once
#include <string>

#include "Game/Player/Frames.h"
#include "UI/U.h"

namespace Frames {

using Picture = Ref<Engine::Image>;

SpritePtr Get(std::string_view id);  // none without a picture
Picture Apply(ObjectArg avatar, std::string_view id, float size, bool live);
Picture Decorate(ObjectArg avatar, int32_t role, int32_t rank, std::string_view id, float size, bool live);
void Room(ObjectArg avatar, const Picture& frame, float size);  // inside a row, so that it covers nothing

void Sheet();  // the player chooses one

}  // namespace Frames

// A band of light that crosses a picture now and then, cut to its shape.
class FrameShine : public Engine::Component {
  public:
    float size = 100, alpha = 0.7f;
    void OnStart() override;
    void OnUpdate() override;

  private:
    ObjectRef band_;
    double next_ = 0;
    float time_ = -1, gathered_ = 0;
};
