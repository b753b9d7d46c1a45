// Group chats on a bad line.
#include "Apps/Chat/TgGroups.h"
#include "phone_online.h"

namespace {

using Groups = PhoneOnline;

// Loads a stored group against scripted refusals. Having "ok":false is not enough to drop it:
// maintenance says that, too. It goes only when the error says that the player isn't in it or that
// it doesn't exist.
TEST_F(Groups, AreLeftOnlyWhenTheServerSaysSo) {
    LogIn();
    const struct {
        LinkServer::Reply reply;
        bool stays;
    } cases[] = {
        {{.body = "", .status = 500}, true},
        {{.body = R"({"ok":false,"error":"Сервер на обслуживании"})"}, true},
        {{.body = R"({"ok":false,"error":"Вы не в этой группе"})"}, false},
        {{.body = R"({"ok":false,"error":"Такой группы нет"})"}, false},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.reply.body);
        auto group = std::make_shared<NGroupView>();
        group->id = 5;
        TgGroups::Store(group);
        server.routes["/api/groups/5"] = [&](auto&) { return c.reply; };
        bool answered = false;
        TgGroups::Load(5, [&] { answered = true; });
        // Either end will do: the callback, or the group's disappearance. The check below then
        // tells which of them was right.
        ASSERT_TRUE(Soon([&] { return answered || !TgGroups::Opened(5); }));
        EXPECT_EQ(TgGroups::Opened(5) != nullptr, c.stays);
    }
}

}  // namespace
