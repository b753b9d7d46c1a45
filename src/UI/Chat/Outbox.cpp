#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/ChatCache.h"
#include "Net/Session.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone.h"
#include "UI/Sfx.h"

using namespace Engine;

namespace TgChat {

// Posts at once; what is refused goes back into the composer.
static void Post(const NChatReq& message, const std::string& typed) {
    Net::Post<NChatRes>("/api/chat", message, [=](auto reply) {
        if (!reply->ok) {
            Phone::I->Toast(Strings::Literal(reply->error), true);
            if (Shows(message.channel) && win.input->GetText().empty()) win.input->SetText(typed);
            return;
        }
        for (auto& m : reply->messages) Net::AddMsg(std::make_shared<NMsg>(m));
        Sfx::Click();
        if (Shows(message.channel)) Fill(true);
    });
}

void Send() {
    if (!win.input) return;
    const std::string text = Strings::Trim(win.input->GetText());
    if (text.empty()) return;
    win.input->SetText("");
    Post({.channel = win.channel, .text = text, .replyTo = win.replyId}, text);
}

void SendRaw(const std::string& text) { Post({.channel = win.channel, .text = text}, ""); }

void PumpOutbox() {}
void OnReconnect() {
    if (IsOpen()) Net::LoadChat(win.channel);
}
void OutRedraw() {}
void Delivered(const std::string&) {}

}  // namespace TgChat
