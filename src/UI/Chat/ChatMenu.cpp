#include "Net/PlayerSheet.h"
#include "UI/Chat/TgChat.h"

namespace TgChat {

void ChatMenu() {
    if (const int64_t other = Other(win.channel)) return NetUi::PlayerSheet(other);
    ProfileLinks::ToCome("Меню чата");
}
void DeleteChat(const std::string&, const std::string&, bool) { ProfileLinks::ToCome("Удаление чата"); }
void DealBar() {}

}  // namespace TgChat
