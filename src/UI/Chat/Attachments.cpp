#include "UI/Chat/TgChat.h"

std::optional<TgChat::Body> TgChat::BodyOf(const std::shared_ptr<NMsg>&, bool, float, float) { return {}; }
