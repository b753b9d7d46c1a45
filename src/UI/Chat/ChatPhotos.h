// ChatPhotos: photos in talks. What a camera took becomes a small JPEG; the server keeps it for a while and shows
// it to whoever may read the talk.
//
//     auto photo = ChatPhotos::Prepare(bytes);         // on a worker
//     ChatPhotos::Thumb(message->pi, [](auto texture) { … });
//     ChatPhotos::View(message);                       // over the whole phone
//
// Thumbnails stay as long as something holds them, and the newest of all others.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "Engine/Texture.h"
#include "Net/Wire/WireChat.h"
#include "UI/U.h"

namespace ChatPhotos {

bool AllowedIn(const std::string& channel);
bool OpenCh(const std::string& channel);  // to everybody: photos go after 100 further messages

struct Prepared {
    std::string jpg;
    int32_t w = 0, h = 0;
};
std::optional<Prepared> Prepare(const std::string& bytes);  // none: it is no picture. Any thread

using Got = std::function<void(Engine::TexturePtr)>;  // none: it is gone, or nobody answers
void Thumb(int64_t photo, Got done);
void Full(int64_t photo, Got done);
bool Gone(int64_t photo);                   // for ever, as the server has said
void Hold(ObjectArg shown, int64_t photo);  // as long as this object exists

std::string Caption(const std::string& text);  // of a photo's message
void View(const std::shared_ptr<NMsg>& message);

}  // namespace ChatPhotos
