// What the server pushes, and whom it is believed.
#include "Net/Link/Events.h"

#include "Apps/Chat/TgGroups.h"
#include "Engine/Files.h"
#include "Net/Link/Schedule.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/Social.h"
#include "Net/Wire/WireAccount.h"
#include "phone_online.h"

namespace {

using Reply = LinkServer::Reply;

// Hands hand-made events to Net::Handle and checks what they leave behind: notes in Game::S, the
// unread counter, cached messages, calls of listeners and the player's own registration. Message
// builds on Event and adds the chat message that the chat types work on; Newest turns the first
// note into one string to compare. The server behind the phone is scripted by routes, which matter
// where an event makes the phone ask back before it acts.
class Events : public PhoneOnline {
  protected:
    void SetUp() override {
        PhoneOnline::SetUp();
        // These globals outlive a test: a cached message with the same id, or a channel left open
        // on the screen, would silence the next test's notes.
        Net::ForgetChats();
        Net::ViewingChannel.clear();
        Net::UnreadDm = 0;
        LogIn();
        driver.Wait(0.1);
        // Logging in leaves notes of its own, such as the one about the phone number. They go
        // last, so that Newest starts out empty.
        Game::S->notes.clear();
    }
    static NEvt Event(const std::string& type, const std::string& app = "") {
        NEvt e;
        e.type = type;
        e.title = "Заголовок";
        e.text = "Текст";
        e.app = app;
        return e;
    }
    // The server logs this phone in as player 12, so the default sender 7 is somebody else. A
    // sender of 0 is the game itself.
    static NEvt Message(int64_t id, const std::string& channel, int64_t from = 7) {
        NEvt e = Event("chat");
        e.msg = std::make_shared<NMsg>();
        e.msg->id = id;
        e.msg->channel = channel;
        e.msg->from = from;
        e.msg->nick = "Пётр";
        e.msg->text = "Привет";
        return e;
    }
    // The newest note stands at index 0. With no notes the result is "", which the tests compare
    // with when silence is expected.
    static std::string Newest() {
        if (Game::S->notes.empty()) return "";
        auto& note = *Game::S->notes[0];
        return AppName(AppId(note.app)) + ": " + note.title + ": " + note.text;
    }
};

}  // namespace

TEST_F(Events, PrivateMessagesBecomeNotesUnlessThePlayerReadsThem) {
    const struct {
        const char* channel;
        int64_t from;
        const char* note;
    } cases[] = {
        {"dm:7:12", 7, "Chat: Пётр: Привет"},
        {"deal:5", 7, "Market: Пётр: Привет"},
        {"deal:5:12", 0, "Market: ReruDuvo: Привет"},
        {"deal:5:7", 0, ""},  // what the player himself has done as its seller
        {"qel:12", 0, "Chat: QEL · администрация: Привет"},
        {"grp:3", 7, "Chat: Группа · Пётр: Привет"},
        {"global", 7, ""},
        {"dm:7:12", 12, ""},  // the player's own, from another screen
        {"dm:9:12", 9, ""},   // blocked
        {"dm:8:12", 8, ""},   // open on the screen
    };
    // The block list must have arrived before the loop starts, since nothing else tells "dm:9:12"
    // from the first row.
    server.routes["/api/social"] = [](auto&) { return Reply{R"({"ok":true,"blocked":[{"id":9}]})"}; };
    bool loaded = false;
    Net::LoadSocial([&](auto) { loaded = true; });
    ASSERT_TRUE(driver.WaitFor([&] { return loaded; }));
    Net::ViewingChannel = "dm:8:12";
    Net::MeetGroup = [](auto&, auto then) {
        then();
    };  // a phone of another test would ask for its name first
    // Each row gets a fresh id. "dm:7:12" comes twice in the table, and with one id for both the
    // second would be silent as a repeat and not because the player wrote it.
    int64_t id = 0;
    for (auto& c : cases) {
        Game::S->notes.clear();
        const int unread = Net::UnreadDm;
        const auto event = Message(++id, c.channel, c.from);
        Net::Handle(event);
        EXPECT_EQ(Newest(), c.note) << c.channel;
        // Cleared between the two calls, or the first note would hide whether the repeat has made
        // another.
        Game::S->notes.clear();
        Net::Handle(event);  // the same once more
        EXPECT_EQ(Newest(), "");
        // Compared after both calls, so a message with a note counts exactly once although it was
        // handled twice, and a silent one not at all.
        EXPECT_EQ(Net::UnreadDm - unread, *c.note ? 1 : 0) << c.channel;
    }
    server.routes["/api/social"] = [](auto&) { return Reply{}; };
    Net::LoadSocial();
    driver.Wait(0.1);
}

TEST_F(Events, NotesKnowTheNameOfAGroupThatIsNew) {
    // Both hooks are global. They are saved before TgGroups::Install and put back at the end, so
    // that later tests don't ask for group titles.
    const auto titles = Net::GroupTitle;
    const auto meet = Net::MeetGroup;
    TgGroups::Install();
    std::string title = "Ралли";
    // The title is captured by reference: assigning "Дрифт" below renames the group on the server
    // without a new route.
    server.routes["/api/groups/4"] = [&](auto&) {
        return Reply{R"({"ok":true,"group":{"id":4,"channel":"grp:4","title":")" + title + R"("}})"};
    };
    // The group is not known yet, so the note can carry "Ралли" only after /api/groups/4 has
    // answered; hence the wait before looking.
    Net::Handle(Message(1, "grp:4"));
    driver.Wait(0.1);
    EXPECT_EQ(Newest(), "Chat: Ралли · Пётр: Привет");
    title = "Дрифт";
    // The message still has the nick "Пётр", but with sender 0 the note leaves it out and shows
    // the title alone.
    Net::Handle(Message(2, "grp:4", 0));  // the game itself tells of a new name
    driver.Wait(0.1);
    EXPECT_EQ(Newest(), "Chat: Дрифт: Привет");
    for (auto path : {"/api/groups/4", "/api/chat"})
        server.routes[path] = [](auto&) { return Reply{.body = "", .status = 500}; };
    Game::S->notes.clear();
    Net::Handle(Message(3, "grp:4", 0));  // a bad line costs no note
    driver.Wait(30);
    EXPECT_EQ(Newest(), "Chat: Дрифт: Привет");
    Net::GroupTitle = titles;
    Net::MeetGroup = meet;
}

TEST_F(Events, MessagesAreChangedAndDeletedInPlace) {
    Net::Handle(Message(1, "global"));
    Net::Handle(Message(2, "global"));
    // An edit finds its message by channel and id: here the first of the two cached ones, which
    // keeps its place.
    auto edit = Message(1, "global");
    edit.type = "chatedit";
    edit.msg->text = "Пока";
    edit.msg->edited = 5;
    edit.msg->pg = true;
    Net::Handle(edit);
    EXPECT_EQ(Net::CachedChat("global")->at(0)->text, "Пока");
    EXPECT_TRUE(Net::CachedChat("global")->at(0)->pg) << "the server keeps photos for a while only";
    auto gone = Message(2, "global");
    gone.type = "chatdel";
    // The version tells others that the cache has changed. Deleting message 2 raises it by one;
    // deleting it again finds nothing and must leave it alone.
    const int version = Net::ChatVersion;
    Net::Handle(gone);
    EXPECT_EQ(Net::CachedChat("global")->size(), 1u);
    EXPECT_EQ(Net::ChatVersion, version + 1);
    Net::Handle(gone);
    EXPECT_EQ(Net::ChatVersion, version + 1);
    // Event leaves msg null. Nothing is expected here but that all three types come through it
    // without a crash.
    for (auto type : {"chat", "chatedit", "chatdel"}) Net::Handle(Event(type));  // without a message
}

TEST_F(Events, FeaturesHearWhatIsTheirs) {
    const auto heard = std::make_shared<std::string>();  // listeners stay for good
    for (auto type : {"war", "inbox", "unheard of"})
        Net::On(type, [ear = std::weak_ptr(heard)](const NEvt& e) {
            if (auto open = ear.lock()) *open += e.type + "(" + e.text + ") ";
        });
    // What a listener throws has to end inside Net::Handle, or the first event below would break
    // off the test.
    Net::On("war", [](const NEvt&) { throw std::runtime_error("expected in this test"); });
    int polls = 0, changes = 0;
    // This hook and the listener below refer to locals, so both are taken off before the test
    // returns.
    Schedule::PollInbox = [&] { polls++; };
    const int listener = Net::Changed.Add([&] { changes++; });
    Net::Handle(Event("war"));
    EXPECT_EQ(changes, 0);
    Net::Handle(Event("inbox"));
    Net::Handle(Event("unheard of"));
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(polls, 1);
    EXPECT_EQ(*heard, "war(Текст) inbox(Текст) unheard of(Текст) ");
    Net::Handle(Event("notify", "Stocks"));
    EXPECT_EQ(Newest(), "Biz: Заголовок: Текст");
    Net::Handle(Event("notify", "No such app"));
    EXPECT_EQ(Newest(), "Chat: Заголовок: Текст");
    Schedule::PollInbox = Schedule::Nothing;
    Net::Changed.Remove(listener);
}

// On a line without encryption anybody could write "deleted".
TEST_F(Events, OnlyTheServerItselfCanDeleteAPlayer) {
    setenv("no_proxy", "0.0.0.0", 1);
    Engine::Prefs::Set("vendaro_server", Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));
    ASSERT_TRUE(Net::InTheOpen(Net::Url()));
    const Reply gone{R"({"ok":false,"error":"deleted"})"}, unsignedGone{.body = gone.body, .sign = false};

    // The event alone decides nothing: /api/me still answers with player 12, and that outweighs
    // it.
    Net::Handle(Event("deleted"), true);
    driver.Wait(0.1);
    EXPECT_TRUE(Game::S->registered) << "the server knows the account";
    server.routes["/api/me"] = [=](auto&) { return unsignedGone; };
    Net::Handle(Event("deleted"), true);
    driver.Wait(0.1);
    EXPECT_TRUE(Game::S->registered) << "an unsigned reply is nobody's word";
    server.routes["/api/auth/guest"] = [=](auto&) { return unsignedGone; };
    Net::Me = nullptr;
    Net::Login();
    driver.Wait(0.1);
    EXPECT_TRUE(Game::S->registered) << "neither is that of a login";

    server.routes["/api/auth/guest"] = [this](auto& r) { return server.LogIn(r); };
    LogIn();
    // Static, because the listener stays registered after the test and would otherwise write to a
    // local that is gone.
    static bool restored = false;
    Net::On("restore", [](auto&) { restored = true; });
    // The server's saveAt of 101 is ahead of the 100 noted here, and even so no restore may
    // follow.
    Engine::Prefs::Set("vendaro_cloud_at", "100");
    server.routes["/api/me/account"] = [](auto&) { return Reply{R"({"ok":true,"saveAt":101})"}; };
    Net::Handle(Event("restore"), true);
    driver.Wait(0.1);
    EXPECT_FALSE(restored) << "this phone has sent that copy: only the answer was held back";

    // The same text as in the unsigned replies, now with a signature: this one counts.
    server.routes["/api/me"] = [=](auto&) { return gone; };
    Net::Handle(Event("deleted"), true);
    driver.Wait(0.1);
    EXPECT_FALSE(Game::S->registered);
    EXPECT_EQ(Net::Token(), "");
    // The save is put aside under a new name and not erased, so the folder must still hold a file
    // with that prefix.
    bool kept = false;
    for (auto& file : Engine::Files::List(TestFolder())) kept |= file.starts_with("vendaro_save.deleted-");
    EXPECT_TRUE(kept);
}

TEST_F(Events, APasswordNeverTravelsInTheOpen) {
    setenv("no_proxy", "0.0.0.0", 1);
    Engine::Prefs::Set("vendaro_server", Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));
    // An ordinary request passes on this line, so the failures below are due to their paths.
    EXPECT_TRUE(Ask("/api/x")->ok);
    for (auto path : {"/api/qel/login", "/api/qel/owner/account", "/api/qel/admin/player"}) {
        EXPECT_FALSE(Ask(path, "POST")->ok);
        EXPECT_TRUE(server.Seen(path).empty());
    }
    for (auto path : {"/api/auth/login", "/api/me/password", "/api/me/credentials"}) {
        // With a key given, the server signs by the session and not by the letter's secret. Only
        // the latter shows that the letter was opened, so the phone must take this "yes" for a
        // failure.
        server.routes[path] = [this](auto&) { return LinkServer::Reply{.key = server.key}; };
        Net::Reply<NRes> answer;
        Net::Post<NRes>(path, NPassReq{"secret77", ""}, [&](auto reply) { answer = reply; });
        ASSERT_TRUE(Soon([&] { return answer != nullptr; })) << path;
        ASSERT_EQ(server.Seen(path).size(), 1u) << path;
        // Seen keeps the body as it came, before the server opens it, so a password sent readably
        // would be found here.
        EXPECT_EQ(server.Seen(path)[0].body.find("secret"), std::string::npos) << path;
        EXPECT_FALSE(answer->ok) << "who says yes to " << path << " has not read it";
    }
}
