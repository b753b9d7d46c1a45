// Media: opens a sound file or a film and decodes it piece by piece. Engine-internal; any thread, one at a
// time.
#pragma once
#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Texture.h"

namespace Engine {

struct StereoFrame {
    float left, right;  // plain: big buffers are not cleared for nothing
};

class Media {
  public:
    // Without pictures only the sound is read. On failure nothing, and error says why.
    static std::unique_ptr<Media> Open(const std::string& file, bool pictures, std::string* error);
    // The sound behind an address. It waits for the network, for some seconds or until `over` becomes true.
    static std::unique_ptr<Media> OpenStream(const std::string& url, std::shared_ptr<std::atomic<bool>> over,
                                             std::string* error);
    ~Media();

    double Length() const;  // seconds
    int Rate() const;       // of the sound; 0 = silent
    int Width() const;      // of the pictures; 0 = none
    int Height() const;

    // The next decoded piece: some sound, or one picture.
    struct Piece {
        double time = 0;  // where it belongs, in seconds
        std::vector<StereoFrame> sound;
        Pixels picture;
    };
    bool Next(Piece& piece);    // false at the end
    void Seek(double seconds);  // the next sound begins exactly there

  private:
    Media();
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Engine
