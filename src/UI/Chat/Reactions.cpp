#include "Net/PlayerSheet.h"
#include "UI/Chat/TgChat.h"

float TgChat::ReactionRow(ObjectArg, const std::shared_ptr<NMsg>&, bool, float) { return 0; }
void TgChat::React(const std::shared_ptr<NMsg>&, const std::string&) { ProfileLinks::ToCome("Реакции"); }
