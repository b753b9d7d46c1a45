#include <algorithm>

#include "Engine/Strings.h"
#include "Net/PlayerSheet.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone.h"

using namespace Engine;

namespace TgChat {

void StartReply(const std::shared_ptr<NMsg>&) { ProfileLinks::ToCome("Ответ на сообщение"); }
void CancelReply() {}
void StartEdit(const std::shared_ptr<NMsg>&) { ProfileLinks::ToCome("Изменение сообщения"); }
void CancelEdit() {}

void KbLift(float height) {
    if (win.composer) SetLift(std::max(0.0f, height - Phone::I->BottomSafe));
}

void SendOrVoice() {
    if (!Strings::Trim(win.input->GetText()).empty()) return Send();
    Phone::I->Toast("Голосовых сообщений в этой сборке ещё нет", true);
}

void AttachPhoto() { ProfileLinks::ToCome("Фото в чате"); }

}  // namespace TgChat
