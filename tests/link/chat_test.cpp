// The messages that the phone remembers.
#include "Net/Link/Events.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/Social.h"
#include "phone_online.h"

namespace {

using Reply = LinkServer::Reply;

// A channel with messages 1 to `newest`, served as the game server does: a page of 50, the newest first.
class ChatCache : public PhoneOnline {
  protected:
    // The cached chats live in Net and outlast a test, so they are dropped first. The route reads
    // `newest`, `deleted` and `texts` at each request, which lets a test change the server's side
    // as it goes.
    void SetUp() override {
        PhoneOnline::SetUp();
        Net::ForgetChats();
        server.routes["/api/chat"] = [this](auto& r) { return Page(r.path); };
        LogIn();
        driver.Wait(0.1);
    }
    // Builds the page from the path. With newest = 120 and no parameters it holds 71 to 120, and
    // "more" is true since 71 > 1. With after=120 and newest = 123 it holds 121 to 123 and "more"
    // is false.
    Reply Page(const std::string& path) {
        auto number = [&](const std::string& name) {
            // A parameter that is absent counts as 0, which is no message's number. std::stoi
            // stops at the first character that is not a digit, so what follows does no harm.
            const auto at = path.find(name + "=");
            return at == path.npos ? 0 : std::stoi(path.substr(at + name.size() + 1));
        };
        const int after = number("after"), before = number("before");
        const int last = before ? before - 1 : newest, first = std::max(after + 1, last - 49);
        std::string list;
        // Deleted messages are left out without being replaced, so a page may hold fewer than 50.
        // Even numbers come from player 1 and odd ones from player 2.
        for (int id = first; id <= last; id++)
            if (!deleted.contains(id))
                list += (list.empty() ? "" : ",") + std::string(R"({"id":)") + std::to_string(id) +
                        R"(,"from":)" + std::to_string(id % 2 + 1) + R"(,"channel":"global","text":")" +
                        texts[id] + "\"}";
        return {R"({"ok":true,"more":)" + std::string(first > after + 1 ? "true" : "false") +
                R"(,"messages":[)" + list + "]}"};
    }
    void Load() {
        bool done = false;
        Net::LoadChat("global", [&] { done = true; });
        ASSERT_TRUE(driver.WaitFor([&] { return done; }));
    }
    int Older() {
        // -2 means that no answer has come yet: LoadOlder itself reports 0 for nothing added and
        // -1 for a failure.
        int added = -2;
        Net::LoadOlder("global", [&](int n) { added = n; });
        EXPECT_TRUE(driver.WaitFor([&] { return added != -2; }));
        return added;
    }
    static void Push(int64_t id, const std::string& channel = "global") {
        auto m = std::make_shared<NMsg>();
        m->id = id;
        m->channel = channel;
        Net::AddMsg(m);
    }
    static std::vector<int64_t> Ids(const std::string& channel = "global") {
        std::vector<int64_t> ids;
        for (auto& m : *Net::CachedChat(channel)) ids.push_back(m->id);
        return ids;
    }
    int newest = 120;
    std::set<int> deleted;
    std::map<int, std::string> texts;
};

}  // namespace

TEST_F(ChatCache, KeepsMessagesInOrderAndTheNewestOfMany) {
    // 5 comes after 7 and has to be sorted in before it, and its second copy is dropped.
    for (int id : {1, 2, 7, 5, 5}) Push(id, "dm:1:2");
    EXPECT_EQ(Ids("dm:1:2"), (std::vector<int64_t>{1, 2, 5, 7}));
    // These are 198 more messages, 202 in all. The cache keeps 200, so 1 and 2 fall out and 5 is
    // now the oldest. ChatMore becomes true because older ones can be fetched again.
    for (int id = 10; id < 208; id++) Push(id, "dm:1:2");
    EXPECT_EQ(Ids("dm:1:2").size(), 200u);
    EXPECT_EQ(Ids("dm:1:2")[0], 5);
    EXPECT_TRUE(Net::ChatMore["dm:1:2"]);
}

TEST_F(ChatCache, LoadsTheNewestPageOnceThenOnlyWhatIsNew) {
    // Pushed messages do not make a channel loaded. The first page brings 71 to 120, and 3 has to
    // go, as nothing would show the gap after it.
    for (int id : {3, 120}) Push(id);  // between them the phone was not connected
    EXPECT_FALSE(Net::ChatLoaded("global"));
    Load();
    EXPECT_TRUE(Net::ChatLoaded("global"));
    EXPECT_EQ(Ids().size(), 50u);
    newest = 123;
    Load();
    EXPECT_NE(server.Seen("/api/chat").back().path.find("after=120"), std::string::npos);
    EXPECT_EQ(Ids().size(), 53u);
    newest = 125;
    // The next request must start from 123, the last number known without a gap, and not from the
    // pushed 125. That gives 71 to 125, which is 55 messages.
    Push(125);  // 124 was not pushed
    Load();
    EXPECT_EQ(Ids().size(), 55u);
    // The page holds 251 to 300 and says there is more, so 126 to 250 are missing. The older
    // messages are dropped rather than joined across the gap.
    newest = 300;  // more than a page: no gap may stay
    Load();
    EXPECT_EQ(Ids().size(), 50u);
    EXPECT_EQ(Ids()[0], 251);
}

TEST_F(ChatCache, GoesBackPageByPageUpToItsLimit) {
    newest = 2000;
    // Before the first page there is nothing to go back from.
    EXPECT_EQ(Older(), 0);
    Load();
    // 50 from the first page and 19 times 50 make 1000, the limit. After that LoadOlder reports 0
    // without asking the server.
    for (int i = 0; i < 19; i++) EXPECT_EQ(Older(), 50);
    EXPECT_EQ(Ids().size(), 1000u);
    const auto asked = server.Seen("/api/chat").size();
    EXPECT_EQ(Older(), 0);
    EXPECT_EQ(server.Seen("/api/chat").size(), asked);
    server.routes["/api/chat"] = [](auto&) { return Reply{.status = 500}; };
    // Brings the channel below its limit, so that LoadOlder asks again and meets the failure.
    Net::Chat["global"]->resize(10);
    EXPECT_EQ(Older(), -1);
}

TEST_F(ChatCache, SeesWhatWasChangedWhileTheLineWasDown) {
    Load();
    Older();
    // The cache holds 21 to 120, so this is message 61. The edit must reach this very object,
    // since whoever holds the pointer would otherwise go on showing the old text.
    const auto known = Net::CachedChat("global")->at(40);  // somebody may hold it
    deleted = {30, 31, 119, 120};
    texts = {{int(known->id), "Иначе"}, {100, "И это"}};
    newest = 121;
    Load();
    EXPECT_EQ(Ids().size(), 101u) << "only the live line tells";
    const auto edits = Net::EditsIn("global");
    NEvt up;
    up.type = "_up";
    // After "_up" the next Load compares all that is held with the server. Of 101 messages the
    // four deleted ones go. Without 30 and 31, index 77 is message 100.
    Net::Handle(up);
    Load();
    EXPECT_EQ(Ids().size(), 97u);
    EXPECT_EQ(known->text + Net::CachedChat("global")->at(77)->text, "ИначеИ это");
    EXPECT_GT(Net::EditsIn("global"), edits);

    // The comparison is made once; later loads again ask only for what is new.
    const auto asked = server.Seen("/api/chat").size();
    Load();
    EXPECT_EQ(server.Seen("/api/chat").size(), asked + 1);
    EXPECT_NE(server.Seen("/api/chat").back().path.find("after=121"), std::string::npos);
}

// The live line overtakes a page that was asked for before.
TEST_F(ChatCache, NoPageBringsBackWhatWasDeletedOrChangedMeanwhile) {
    const auto tell = [](const std::string& type, int64_t id, const std::string& text) {
        const NMsg message{.id = id, .channel = "global", .text = text};
        Net::Handle({.type = type, .msg = std::make_shared<NMsg>(message)});
    };
    for (const int there : {120, 122}) {  // the first page, and one of new messages
        SCOPED_TRACE(there);
        newest = there;
        bool done = false;
        Net::LoadChat("global", [&] { done = true; });
        // The page is already asked for, and the server's lists still have the old state. The news
        // may concern messages the cache does not hold yet, so it has to be remembered and applied
        // when the page arrives.
        tell("chatedit", there - 1, "Иначе");
        tell("chatdel", there, "");
        ASSERT_TRUE(driver.WaitFor([&] { return done; }));
        EXPECT_EQ(Ids().back(), there - 1);
        // Only now does the server itself know of both changes, so the next Load agrees with what
        // the phone was told.
        deleted.insert(there);
        texts[there - 1] = "Иначе";
        Load();
        EXPECT_EQ(Net::CachedChat("global")->back()->text, "Иначе");
    }
    // Message 3 is older than anything held here, so the edit has nothing to change and must not
    // make the cache start over.
    tell("chatedit", 3, "");  // somebody reacts to what was written long ago
    Load();
    EXPECT_EQ(server.Seen("/api/chat").back().path.find("after=0"), std::string::npos)
        << "all is asked for again";
    deleted.clear();
    Net::Handle({.type = "_up"});
    Load();
    EXPECT_EQ(Ids().back(), 122) << "a server that was set back to a backup gives its number to another one";
}

TEST_F(ChatCache, APageThatIsEmptyAndTellsOfMoreSaysNothing) {
    Load();
    const auto known = Ids();
    server.routes["/api/chat"] = [](auto&) { return Reply{R"({"ok":true,"more":true})"}; };
    // After "_up" a held message that is absent from the page counts as deleted, so an empty page
    // could wipe the channel. Load and LoadOlder must also stop after one request each, though
    // "more" stays true.
    Net::Handle({.type = "_up"});
    const auto asked = server.Seen("/api/chat").size();
    Load();
    EXPECT_EQ(Older(), 0);
    EXPECT_EQ(server.Seen("/api/chat").size(), asked + 2);
    EXPECT_EQ(Ids(), known);
}

TEST_F(ChatCache, ABlockedPlayerVanishesFromEveryChannel) {
    Load();
    server.routes["/api/social"] = [](auto&) { return Reply{R"({"ok":true,"blocked":[{"id":1}]})"}; };
    Net::SocialAction("block", 1, "");
    ASSERT_TRUE(driver.WaitFor([] { return Net::IsBlocked(1); }));
    // Of messages 71 to 120 the 25 even ones are from player 1.
    EXPECT_EQ(Ids().size(), 25u);
    // The list of blocked players comes from the server's reply, and this one names nobody. The
    // block is lifted so that it does not stay in Net after the test.
    server.routes["/api/social"] = [](auto&) { return Reply{}; };
    Net::SocialAction("unblock", 1, "");
    ASSERT_TRUE(driver.WaitFor([] { return !Net::IsBlocked(1); }));
}
