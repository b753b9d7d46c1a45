// Group chats as the server keeps them, and the group sheets on a phone. With SHOTS=DIR in the environment
// they leave pictures there.
#include "Apps/Chat/ChatApp.h"
#include "Apps/Chat/TgGroups.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/TgChat.h"
#include "phone_here.h"

namespace {

// Checks who may do what in a group chat, first on the server and then on the screens of a phone.
// The server tests send requests from three fake phones and turn each reply into one line of names
// and ranks, so that order, rank and refusal show in a single comparison. The phone tests tap and
// type as a player would, while fake phones act as the other members. News from the server comes
// in its own time, so these tests wait for a text or a state before they go on.
class GroupRights : public testing::Test {
  protected:
    static NGroupRes Ask(FakePhone& who, const std::string& what, const NGroupReq& request) {
        return who.Post<NGroupRes>("/api/groups/" + what, request);
    }
    // "Анна owner, Борис admin, Вера"
    static std::string People(const NGroupRes& reply) {
        // The error stands in for the list, so a failed comparison prints the server's reason.
        if (!reply.ok || !reply.group) return reply.error;
        std::string people;
        // Members keep the order of the reply, and a nick such as "Анна Орлов" is cut at its first
        // space.
        for (auto& m : reply.group->members)
            people += (people.empty() ? "" : ", ") + m.nick.substr(0, m.nick.find(' ')) +
                      (m.owner ? " owner" : "") + (m.admin ? " admin" : "");
        return people;
    }
    // Reads the group as the given phone sees it, which also shows that a change made by one
    // member has reached another.
    std::string Seen(FakePhone& by) { return People(by.Get<NGroupRes>("/api/groups/" + std::to_string(id))); }

    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
    // Members are set up in the order of their declaration, so the phones above must come first:
    // their ids are needed here. The maker is not in ids and still becomes a member. The spaces
    // around the title are dropped by the server.
    int64_t id = Ask(anna, "create", {.title = "  Гараж ", .av = 302, .ids = {boris.id, vera.id}}).group->id;
};

}  // namespace

TEST_F(GroupRights, EachRankHasItsOwn) {
    EXPECT_EQ(Seen(boris), "Анна owner, Борис, Вера");
    const NGroupReq aboutBoris{.id = id, .who = boris.id}, aboutVera{.id = id, .who = vera.id},
        aboutAnna{.id = id, .who = anna.id}, name{.id = id, .title = "Бокс"};
    // Борис is a plain member here, and all four are refused. Later he does two of them, kick and
    // edit, as an admin.
    for (auto& [what, request] :
         {std::pair{"admin", aboutVera}, {"owner", aboutBoris}, {"kick", aboutVera}, {"edit", name}})
        EXPECT_FALSE(Ask(boris, what, request).ok) << what;

    EXPECT_EQ(People(Ask(anna, "admin", aboutBoris)), "Анна owner, Борис admin, Вера");
    // An admin may not put out the owner, nor make himself the owner.
    EXPECT_FALSE(Ask(boris, "kick", aboutAnna).ok);
    EXPECT_FALSE(Ask(boris, "owner", aboutBoris).ok);
    EXPECT_EQ(Ask(boris, "edit", name).group->title, "Бокс");
    // Without its spaces the title is one letter long, and that is too short.
    EXPECT_FALSE(Ask(boris, "edit", {.id = id, .title = " Я "}).ok);
    EXPECT_EQ(People(Ask(boris, "kick", aboutVera)), "Анна owner, Борис admin");
    // Whoever was put out can neither read the group nor write to it.
    EXPECT_FALSE(vera.Get<NGroupRes>("/api/groups/" + std::to_string(id)).ok);
    EXPECT_FALSE(
        vera.Post<NChatRes>("/api/chat", NChatReq{.channel = "grp:" + std::to_string(id), .text = "!"}).ok);

    // Handing over the group does not make the old owner a plain member: she stays as admin.
    EXPECT_EQ(People(Ask(anna, "owner", aboutBoris)), "Борис owner, Анна admin");
    // Вера is named twice in one request and must appear once.
    EXPECT_EQ(People(Ask(anna, "add", {.id = id, .ids = {vera.id, vera.id}})),
              "Борис owner, Анна admin, Вера");
}

TEST_F(GroupRights, AGroupOutlivesItsOwner) {
    // As admin, Вера inherits before Борис, who is a plain member and was listed ahead of her.
    ASSERT_TRUE(Ask(anna, "admin", {.id = id, .who = vera.id}).ok);
    ASSERT_TRUE(Ask(anna, "leave", {.id = id}).ok);
    EXPECT_EQ(Seen(boris), "Вера owner, Борис");
    EXPECT_FALSE(Ask(boris, "add", {.id = id, .ids = {anna.id}}).ok) << "she has left by herself";
    // Taking Борис into her contacts is what allows him to bring her back.
    anna.Post<NSocialRes>("/api/social", NSocialReq{.action = "add", .player = boris.id});
    EXPECT_EQ(People(Ask(boris, "add", {.id = id, .ids = {anna.id}})), "Вера owner, Анна, Борис");
    ASSERT_TRUE(vera.Post("/api/me/delete").ok);
    // Deleting the account of an owner passes the group on just as leaving does, here with no
    // admin to choose.
    EXPECT_EQ(Seen(boris), "Анна owner, Борис");
    ASSERT_TRUE(Ask(anna, "leave", {.id = id}).ok);
    ASSERT_TRUE(Ask(boris, "leave", {.id = id}).ok);
    // When the last member goes, the group itself goes too, and no empty one is left behind.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM chat_groups").Number(0), 0);
    EXPECT_TRUE(boris.Get<NDialogsRes>("/api/dialogs").dialogs.empty());
}

TEST_F(GroupRights, TheHeirOfADeletedOwnerStaysOwner) {
    ASSERT_TRUE(anna.Post("/api/me/delete").ok);
    EXPECT_EQ(Seen(boris), "Борис owner, Вера");
    // Naming an admin is the owner's right, so this proves that the heir really has the rank and
    // is not merely shown with it.
    EXPECT_EQ(People(Ask(boris, "admin", {.id = id, .who = vera.id})), "Борис owner, Вера admin");
}

TEST_F(GroupRights, NobodyIsDrawnInWhoWantsPeace) {
    vera.Post<NSocialRes>("/api/social", NSocialReq{.action = "privacy", .on = true});
    auto refused = Ask(anna, "create", {.title = "Ещё одна", .ids = {boris.id, vera.id}});
    EXPECT_FALSE(refused.ok);
    // The refusal begins with the name of the one who does not want to be added, so the maker
    // knows whom to leave out.
    EXPECT_EQ(refused.error.rfind("Вера Орлов", 0), 0u) << refused.error;
    // The one dialog is the group made by the fixture. One unwilling person stops the whole
    // request, and Борис is not put into half a group.
    EXPECT_EQ(boris.Get<NDialogsRes>("/api/dialogs").dialogs.size(), 1u) << "nothing of it was kept";
    // Privacy gives way to those whom Вера has among her own contacts.
    vera.Post<NSocialRes>("/api/social", NSocialReq{.action = "add", .player = anna.id});
    EXPECT_TRUE(Ask(anna, "create", {.title = "Ещё одна", .ids = {boris.id, vera.id}}).ok);
    EXPECT_FALSE(Ask(anna, "create", {.title = "Никто", .ids = {999}}).ok);
}

// Else who leaves out one after another, until all others may come, is refused his friends.
TEST_F(GroupRights, ARefusedGroupUsesUpNoInvitations) {
    vera.Post<NSocialRes>("/api/social", NSocialReq{.action = "privacy", .on = true});
    const auto group = Ask(anna, "create", {.title = "Ещё одна"}).group;
    // Seven tries are more than the five times one player may draw in another. If refused tries
    // counted, the error would in the end be about Борис and no longer about Вера.
    for (int i = 0; i < 7; i++) {
        const auto refused = Ask(anna, "add", {.id = group->id, .ids = {boris.id, vera.id}}).error;
        EXPECT_TRUE(refused.starts_with("Вера")) << refused;
    }
    EXPECT_EQ(People(Ask(anna, "add", {.id = group->id, .ids = {boris.id}})), "Анна owner, Борис");
}

// Each change is a line that all members hear of.
TEST_F(GroupRights, AGroupChangesTenTimesAMinuteAndCanAlwaysBeLeft) {
    int renamed = 0;
    for (int i = 0; i < 30; i++)
        renamed += Ask(anna, "edit", {.id = id, .title = "Имя " + std::to_string(i)}).ok;
    // A lower and an upper bound, not an exact number: ten must pass, and some of the thirty must
    // be refused.
    EXPECT_GE(renamed, 10);
    EXPECT_LT(renamed, 30);
    // Leaving changes the group as well, but it must work even when the changes are used up.
    EXPECT_TRUE(Ask(anna, "leave", {.id = id}).ok);
}

TEST_F(GroupRights, AClearedGroupStaysInTheList) {
    const auto channel = "grp:" + std::to_string(id);
    ASSERT_TRUE(boris.Post("/api/chat/clear", NClearReq{channel}).ok);
    auto dialogs = boris.Get<NDialogsRes>("/api/dialogs").dialogs;
    ASSERT_EQ(dialogs.size(), 1u);
    EXPECT_TRUE(dialogs[0].grp && dialogs[0].last.empty());
    // Name, number of members and picture are joined into one text, so "Гараж", 3 and 302 are
    // checked at once.
    EXPECT_EQ(dialogs[0].nick + std::to_string(dialogs[0].members) + "/" + std::to_string(dialogs[0].gav),
              "Гараж3/302");
}

class GroupSheets : public PhoneHere {
  protected:
    void TearDown() override {
        TgChat::Close(true);
        PhoneHere::TearDown();
    }
    void Press(const std::string& text) {
        // A failed ASSERT leaves only this method; the test that called it goes on with its next
        // line.
        ASSERT_TRUE(Sees(text)) << text;
        driver.Wait(0.5);
        driver.Tap(text);
        driver.Wait(0.5);
    }
    FakePhone boris{server, "Борис"};
};

TEST_F(GroupSheets, TheNoteOfANewGroupLeadsThere) {
    anna.Post<NGroupRes>("/api/groups/create", NGroupReq{.title = "Гараж", .ids = {player}});
    ASSERT_TRUE(Soon([] { return Newest().text.starts_with("Группа создана"); }));
    // The note hands over nothing but its title and text, and from these the app must find the
    // group's channel.
    ChatApp().OpenNote(Newest().title, Newest().text);
    EXPECT_TRUE(TgGroups::Is(TgChat::Channel()));
}

TEST_F(GroupSheets, AGroupIsMadeAndLed) {
    // Анна has to be a contact before the sheet opens, since she is picked there by name. Борис is
    // none and is found by his id.
    Net::SocialAction("add", anna.id, "");
    ASSERT_TRUE(Soon([&] { return Net::IsContact(anna.id); }));
    Phone::I->OpenApp(AppId::Chat);
    driver.Wait(1);
    Press("Новая группа");
    ASSERT_TRUE(Sees("Создать группу"));
    driver.Wait(1);
    Shot("group_new");
    driver.Tap("Название группы");
    driver.Type("клуб любителей");
    driver.Tap("Готово");
    driver.Wait(0.5);
    driver.Tap("Анна Орлов");
    driver.Wait(0.5);
    driver.Tap("ID игрока");
    driver.Type(std::to_string(boris.id));
    driver.Tap("Готово");
    driver.Wait(0.5);
    Press("Найти");
    // Two are chosen, while the button below says three: it counts the maker too.
    EXPECT_TRUE(Sees("ВЫБРАНО · 2"));
    Shot("group_people");
    ScrollTo("Создать группу · 3 участника");
    Press("Создать группу · 3 участника");
    ASSERT_TRUE(Soon([] { return TgGroups::Is(TgChat::Channel()); }));
    EXPECT_TRUE(Sees("3 участника"));
    Shot("group_chat");
    // Kept now, because the chat is closed before the group's sheet is opened by its channel.
    const auto channel = TgChat::Channel();
    TgChat::Close();
    driver.Wait(8);
    EXPECT_TRUE(Sees("Группа создана"));
    Shot("group_row");

    TgGroups::Info(channel);
    ASSERT_TRUE(Sees("3 участника"));
    Shot("group_info");
    ScrollTo("Покинуть группу");
    driver.Wait(0.5);
    Shot("group_info_end");
    Press("Борис Орлов");
    Shot("group_member");
    Press("Сделать администратором");
    EXPECT_TRUE(Sees("админ"));
    Press("Покинуть группу");
    // Leaving has to be confirmed, and only this second press does it.
    Press("Выйти");
    EXPECT_TRUE(Sees("Вы вышли из группы"));
    driver.Wait(1);
    // The row must go from the list of chats as well, not only the group's sheet.
    EXPECT_FALSE(driver.Sees("Группа создана"));
}

// With the chat closed nothing asks how the group is: the server tells it by itself.
TEST_F(GroupSheets, WhoeverIsPutOutSeesNothingOfTheGroupAnyMore) {
    const NGroupReq people{.title = "Гараж", .ids = {player, boris.id}};
    const auto group = anna.Post<NGroupRes>("/api/groups/create", people).group;
    ASSERT_TRUE(group);
    Phone::I->OpenApp(AppId::Chat);
    ASSERT_TRUE(Sees("Группа создана"));
    // The sheet is open when he is put out, so both it and the row behind it have to vanish
    // without a touch.
    TgGroups::Info(group->channel);
    ASSERT_TRUE(Sees("3 участника"));
    ASSERT_TRUE(anna.Post<NGroupRes>("/api/groups/kick", NGroupReq{.id = group->id, .who = player}).ok);
    ASSERT_TRUE(Sees("Вы больше не в этой группе"));
    EXPECT_TRUE(Soon([] { return Phone::I->OpenSheets().empty(); }));
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Группа создана"); }));

    // He leaves before his phone has heard of it.
    ASSERT_TRUE(anna.Post<NGroupRes>("/api/groups/add", NGroupReq{.id = group->id, .ids = {player}}).ok);
    ASSERT_TRUE(Sees("Теперь в группе"));
    TgGroups::Info(group->channel);
    ASSERT_TRUE(Sees("3 участника"));
    // Removing the row by hand sends the phone no news, so it still shows him as a member and
    // offers to leave.
    server.Data().Run("DELETE FROM members WHERE channel = ? AND player = ?", group->channel, player);
    ScrollTo("Покинуть группу");
    Press("Покинуть группу");
    Press("Выйти");
    // The server no longer knows him as a member, yet leaving must end as usual, with the sheets
    // closed and the row gone. Otherwise he would be stuck with a group he cannot leave.
    EXPECT_TRUE(Soon([] { return Phone::I->OpenSheets().empty(); }));
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Теперь в группе"); }));
}
