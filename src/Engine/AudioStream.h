// AudioStream: plays sound that comes from an address, as that of a radio station.
//
//     auto radio = object->Add<AudioStream>();
//     radio->Open("http://example.org/stream");
//     if (radio->Now() == AudioStream::State::Failed) …   // asked each frame
//
// Opening, reading and letting go happen on a thread of its own and never hold up a frame. Only http and https
// are opened, also by what a playlist names.
#pragma once
#include <memory>
#include <string>

#include "Engine/Component.h"

namespace Engine {

class AudioStream : public Component {
  public:
    enum class State { Closed, Opening, Playing, Ended, Failed };

    void Open(const std::string& url);  // another one ends
    void Close();
    State Now() const;
    void SetVolume(float volume);  // may change every frame
    void OnDestroy() override { Close(); }

  private:
    struct Feed;
    std::shared_ptr<Feed> feed_;
    float volume_ = 1;
};

}  // namespace Engine
