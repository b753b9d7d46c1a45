#include "UI/Chat/TgChat.h"
#include "UI/Online/PlayerSheet.h"

void TgChat::TogglePicker() { ProfileLinks::ToCome("Эмодзи и стикеры"); }
