#include "Net/PlayerSheet.h"
#include "UI/Chat/TgChat.h"

void TgChat::TogglePicker() { ProfileLinks::ToCome("Эмодзи и стикеры"); }
