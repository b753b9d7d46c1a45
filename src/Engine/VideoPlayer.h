// VideoPlayer: plays one film into a texture, with its sound. Used once, for the film at the start.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "Engine/Component.h"
#include "Engine/Texture.h"

namespace Engine {

class VideoPlayer : public Component {
  public:
    std::function<void()> onPrepared, onEnd;
    std::function<void(const std::string&)> onError;

    void Prepare(const std::string& file);  // answers through onPrepared or onError
    void Play();
    void Stop();
    bool Playing() const;
    int ShownFrame() const;  // -1 before the first
    void SetVolume(float volume);
    TexturePtr Picture() const;

    void OnUpdate() override;
    void OnDestroy() override;

  private:
    struct Impl;
    std::shared_ptr<Impl> impl_;
};

}  // namespace Engine
