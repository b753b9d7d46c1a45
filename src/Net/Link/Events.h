// Events: what the server pushes, handed to whom it concerns. The link itself acts on what concerns the
// session, the chat cache and the notes; everything else is taken by the feature that owns it:
//
//     Net::On("club", [](const NEvt&) { LoadClubs(); });
//     Net::On("lot", HearOfLot);
#pragma once
#include <functional>
#include <string>

#include "Core/AppId.h"
#include "Engine/Event.h"
#include "Net/Wire/WireChat.h"

namespace Net {

void Handle(const NEvt& event, bool doubtful = false);  // somebody on the way may have written it
void On(const std::string& type, std::function<void(const NEvt&)> listener);
extern Engine::Event<const NMsg&> NewMessage;  // pushed, and not known before

// Screens remember these numbers: another one means that what they loaded is out of date.
inline int32_t LiveVersion = 0;     // auctions, races, the inbox, notes
inline int32_t ChatVersion = 0;     // any list of messages
inline int32_t DialogVersion = 0;   // the list of private conversations
inline int32_t RedrawAll = 0;       // messages already shown must be drawn anew, in any channel
inline int32_t UnreadDm = 0;        // private messages that came while the player looked elsewhere
inline std::string ViewingChannel;  // the chat on the screen, "" = none

// What the messenger knows of a private message that is to become a note.
inline std::function<bool(const NMsg&)> MutedChat = [](auto&) { return false; };
inline std::function<std::string(const std::string& channel)> GroupTitle = [](auto&) { return "Группа"; };
inline std::function<void(const NMsg&, std::function<void()> then)> MeetGroup = [](auto&, auto then) {
    then();
};
inline std::function<std::string(const std::string& text)> MessagePreview = [](auto& text) { return text; };
// The newest message that a note has told of; none for other notes, and where the phone doesn't hold it any more.
std::shared_ptr<NMsg> MessageOfNote(AppId app, const std::string& title, const std::string& text);
void ForgetNote(int64_t message);  // which is gone for all: it isn't read under the bell either

AppId ParseApp(const std::string& name);  // "Garage"; the messenger for what is no app
void WipeDeleted();  // the server has deleted this account: the phone begins anew, the old save is set aside

}  // namespace Net
