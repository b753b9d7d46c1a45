// Attachments: what a message carries in place of text, and how the player sends it.
//
//     VoiceBody.cpp  CallBody.cpp  GiftBody.cpp  PhotoBody.cpp    how it looks in the list (see Body in TgChat.h)
//     VoiceBar.cpp                   recording a voice message
//     PhotoSheet.cpp                 choosing a photo; ChatPhotos.h: what becomes of it
//     Gifts.h                        giving money
//     Uploads.cpp                    the way to the server: of voices, photos and whatever else is bytes
#pragma once
#include "UI/Chat/TgChat.h"

namespace TgChat {

Body VoiceBody(const std::shared_ptr<NMsg>& message, bool own, float head, float most);
Body CallBody(const std::shared_ptr<NMsg>& message, bool own, float head, float most);
Body PhotoBody(const std::shared_ptr<NMsg>& message, float head, float most);
Vec2 PhotoSize(const NMsg& message, float most);
std::optional<Body> GiftBody(const NMsg& message, bool own, float head,
                             float most);  // none: it is plain text
struct GiftLine {
    std::string to, amount, wish;
};
std::optional<GiftLine> GiftParse(const std::string& text);
void PlayVoice(int64_t voice);  // or stops it; tells the player when it is gone
void CallBack();                // the other player of the open private talk

void StartVoice();  // the recording, with its bar above the composer
void SendVoice();   // ends and sends it
bool VoiceRuns();

// Bytes on their way into a chat. They count once, however often they are sent; when the connection fails,
// the player is asked whether to go on.
struct Upload {
    std::string channel;
    std::string path;  // of the route, with all that belongs to the bytes
    std::string bytes;
    std::string name;                                    // for the player: "Голосовое сообщение"
    std::string refused;                                 // told when the server gives no reason
    std::function<void(bool sent)> ended = [](bool) {};  // the chat has it, or never will
};
void SendBytes(Upload upload);

}  // namespace TgChat
