#include "Net/PlayerSheet.h"
#include "UI/Chat/TgChat.h"

void TgChat::MessageMenu(const std::shared_ptr<NMsg>&, bool) { ProfileLinks::ToCome("Меню сообщения"); }
void TgChat::EndPick() {}
