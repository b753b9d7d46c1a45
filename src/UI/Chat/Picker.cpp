#include "UI/Chat/TgChat.h"
#include "UI/Kit/ToCome.h"

void TgChat::TogglePicker() { ToCome("Эмодзи и стикеры"); }
