#include "UI/Chat/TgChat.h"
#include "UI/Kit/ToCome.h"
#include "UI/Online/PlayerSheet.h"

void TgChat::TogglePicker() { ToCome("Эмодзи и стикеры"); }
