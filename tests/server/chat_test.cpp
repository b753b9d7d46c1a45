// The chat: who may read and write, pages, live events, conversations.
#include "server/Chat/Chat.h"

#include "staff_here.h"

namespace {

// Checks the chat from outside, through requests of four phones and the events pushed to those
// that listen. Say and Read hand back the whole reply, so a test can look at its messages or at
// its error. Hear takes the next event of a phone, so events have to be read in the order in which
// they were caused, and Silent at the end shows that nothing is left over. Ages, roles and long
// histories are set directly in the database.
class Chat : public testing::Test {
  protected:
    // more comes by value: callers fill in what else they need, such as lid, while its channel and
    // text are overwritten here.
    NChatRes Say(FakePhone& who, const std::string& channel, const std::string& text, NChatReq more = {}) {
        more.channel = channel;
        more.text = text;
        return who.Post<NChatRes>("/api/chat", more);
    }
    // Without rest the newest page is asked for; a caller who passes its own has to begin it with
    // "&".
    NChatRes Read(FakePhone& who, const std::string& channel, const std::string& rest = "&after=0") {
        return who.Get<NChatRes>("/api/chat?channel=" + Engine::Http::Escape(channel) + rest);
    }
    // The smaller id comes first; the rights test below shows that the turned form is refused.
    std::string Dm(FakePhone& a, FakePhone& b) {
        return "dm:" + std::to_string(std::min(a.id, b.id)) + ":" + std::to_string(std::max(a.id, b.id));
    }
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"}, staff{server, "Олег"};
};

}  // namespace

TEST_F(Chat, RightsHoldForReadingAndWriting) {
    SignIn(server, staff, 1);
    // Vera gets what the others lack: a jail term far into the future, a region and a club. This
    // lets the table tell her rights from those of a plain player.
    server.Data().Run("UPDATE accounts SET jailUntil = 9000000000, region = 5 WHERE id = ?", vera.id);
    server.Data().Run("INSERT INTO members(channel, player) VALUES('club:7', ?)", vera.id);
    // The hook tells the chat who sells a listing. Only listing 41 has a seller here, so
    // "deal:1:2" belongs to nobody.
    Server::Chat::SellerOf = [&](auto&, int64_t listing) { return listing == 41 ? vera.id : 0; };
    const std::string deal = "deal:41:" + std::to_string(anna.id);
    const std::string private1 = Dm(anna, boris), turned = "dm:" + std::to_string(boris.id) + ":1";
    const std::string room = "qel:" + std::to_string(anna.id);
    // readers and writers list letters in the order in which the loop below tries the phones, so
    // the strings can be compared as they are: "av" would not match "va".
    struct {
        std::string channel;
        const char *readers, *writers;  // of a, b, v(era), s(taff)
    } rules[] = {
        {"global", "abvs", "abvs"}, {"news", "abvs", "s"},
        {"region:5", "abvs", "v"},  {"jail", "vs", "vs"},
        {"region:5000", "", ""},    {"region:05", "", ""},
        {"club:7", "v", "v"},       {private1, "ab", "ab"},
        {turned, "", ""},           {room, "as", "as"},
        {"deal:1:2", "", ""},       {deal, "av", "av"},
        {"grp:1", "", ""},          {"", "", ""},
        {"qel:99", "s", ""},        {"dm:0" + private1.substr(3), "", ""},
        {"global:1", "", ""},       {"kept:global", "", ""},
    };
    for (auto& rule : rules) {
        std::string readers, writers;
        // Everyone reads and then writes in each channel. A right is taken from whether the server
        // accepts the call, not from what it returns.
        for (auto [letter, who] : {std::pair{'a', &anna}, {'b', &boris}, {'v', &vera}, {'s', &staff}}) {
            if (Read(*who, rule.channel).ok) readers += letter;
            if (Say(*who, rule.channel, "Привет").ok) writers += letter;
        }
        EXPECT_EQ(readers, rule.readers) << rule.channel;
        EXPECT_EQ(writers, rule.writers) << rule.channel;
    }
    auto dialogs = vera.Get<NDialogsRes>("/api/dialogs").dialogs;
    ASSERT_EQ(dialogs.size(), 1u);  // the club has a place of its own
    // Channel and name in one check: the seller sees the buyer's name, and of all that was written
    // above only this talk is a dialog of hers.
    EXPECT_EQ(dialogs[0].channel + " " + dialogs[0].nick, deal + " Анна Орлов");
    // The hook is shared by the whole program, and the one set above refers to this test's
    // fixture, which is gone afterwards.
    Server::Chat::SellerOf = [](auto&, auto) { return 0; };
}

TEST_F(Chat, LettersGoAfterThreeDaysButForTheLastOfEach) {
    const auto talk = Dm(anna, boris);
    for (auto* text : {"Продаёте?", "Алло"}) ASSERT_TRUE(Say(anna, talk, text).ok);
    ASSERT_TRUE(Say(boris, talk, "Продал").ok);
    ASSERT_TRUE(Say(anna, "global", "Куплю Ладу").ok);
    // A minute beyond the time for which letters are kept, so every message here is old enough to
    // go.
    server.Data().Run("UPDATE messages SET time = time - ?", Server::Chat::KeptFor + 60);
    for (int i = 0; i < 2; i++) server.PassSecond();  // it may just have been at the end
    // The inner query sorts by id, for group_concat by itself promises no order. "Last" counts for
    // each writer in a talk: of Anna's two only "Алло" stays, next to Boris's "Продал", and her
    // only one in the global channel stays as well.
    EXPECT_EQ(server.Data()
                  .Find("SELECT group_concat(body ->> 'text') FROM (SELECT body FROM messages ORDER BY id)")
                  .Text(0),
              "Алло,Продал,Куплю Ладу");
}

// Clearing makes a member of the one who clears: he neither hears everything twice, nor for ever.
TEST_F(Chat, TheStaffsRoomIsOnlyForTheStaff) {
    // Changes the role behind the server's back, so the test shows that rights are looked up anew
    // and not remembered from the sign-in.
    const auto role = [&](int value) {
        server.Data().Run("UPDATE accounts SET role = ? WHERE id = ?", value, staff.id);
    };
    const std::string room = "qel:" + std::to_string(anna.id);
    SignIn(server, staff, 1);
    EXPECT_TRUE(staff.Post("/api/chat/clear", NClearReq{room}).ok) << "nothing was ever said";
    for (auto* phone : {&anna, &staff}) phone->Listen();
    ASSERT_TRUE(Say(anna, room, "Помогите").ok);
    // Takes one event from each phone. Had the clearing made the staff hear twice, the second
    // would still be waiting and fail the Silent below.
    for (auto* phone : {&anna, &staff}) EXPECT_EQ(phone->Hear().type, "chat");

    ASSERT_TRUE(staff.Post("/api/qel/logout").ok);
    ASSERT_TRUE(Say(anna, room, "Кто-нибудь?").ok);
    EXPECT_EQ(anna.Hear().type, "chat");
    EXPECT_TRUE(staff.Silent());
    // The role is still there, but without the panel's password it opens nothing; EnterPassword
    // then brings the right back.
    EXPECT_EQ(Read(staff, room).error, "Войдите в панель: QEL → «Персонал»");
    EXPECT_FALSE(Say(staff, room, "Слушаю").ok);
    EXPECT_TRUE(EnterPassword(staff).ok);
    EXPECT_TRUE(Read(staff, room).ok);
    ASSERT_TRUE(Say(staff, "qel:" + std::to_string(boris.id), "Есть вопрос").ok);
    const auto rooms = staff.Get<NDialogsRes>("/api/dialogs").dialogs;
    ASSERT_EQ(rooms.size(), 2u) << "where he finds them again";
    // The room written in last stands first.
    EXPECT_EQ(rooms[0].nick, "QEL · Борис Орлов");
    role(0);
    EXPECT_FALSE(Read(staff, room).ok);
    // Without the role the rooms vanish from his list, though he wrote in one of them; Anna keeps
    // hers.
    EXPECT_TRUE(staff.Get<NDialogsRes>("/api/dialogs").dialogs.empty());
    EXPECT_EQ(anna.Get<NDialogsRes>("/api/dialogs").dialogs.size(), 1u);
}

TEST_F(Chat, PhonesHearWhatTheyMayRead) {
    for (auto* phone : {&anna, &boris, &vera}) phone->Listen();
    auto sent = Say(anna, Dm(anna, boris), "Только тебе", {.lid = "0123456789abcdef"});
    ASSERT_EQ(sent.messages.size(), 1u);
    // The same lid again, as from a phone that got no answer: the reply brings the first message
    // with its old id instead of a second one.
    auto repeated = Say(anna, Dm(anna, boris), "Только тебе", {.lid = "0123456789abcdef"});
    ASSERT_EQ(repeated.messages.size(), 1u);
    EXPECT_EQ(repeated.messages[0].id, sent.messages[0].id);
    for (auto* phone : {&anna, &boris}) {
        // Each hears the message once. Another event for the repeated sending would be taken for
        // the reaction by the next Hear of Anna and fail there.
        auto heard = phone->Hear();
        ASSERT_TRUE(heard.type == "chat" && heard.msg);
        EXPECT_EQ(heard.msg->nick + heard.msg->lid, "Анна Орлов0123456789abcdef");
    }
    const NMsgEditReq like{.id = sent.messages[0].id, .text = "👍"};
    // Vera cannot read this talk, so knowing the number of a message must not let her react to it.
    EXPECT_EQ(vera.Post("/api/chat/react", like).ok, false);
    EXPECT_TRUE(boris.Post("/api/chat/react", like).ok);
    EXPECT_EQ(anna.Hear().msg->reactions.at(0).who, std::vector{boris.id});
    EXPECT_TRUE(boris.Post("/api/chat/react", like).ok);  // takes it back
    EXPECT_TRUE(anna.Hear().msg->reactions.empty());
    EXPECT_FALSE(boris.Post("/api/chat/edit", NMsgEditReq{.id = like.id, .text = "Не моё"}).ok);
    EXPECT_TRUE(anna.Post("/api/chat/edit", NMsgEditReq{.id = like.id, .text = "Иначе"}).ok);
    auto edited = anna.Hear();
    EXPECT_EQ(edited.type + edited.msg->text, "chateditИначе");
    EXPECT_TRUE(edited.msg->edited > 0);
    EXPECT_FALSE(boris.Post("/api/chat/delete", NMsgEditReq{.id = like.id}).ok);
    EXPECT_TRUE(anna.Post("/api/chat/delete", NMsgEditReq{.id = like.id}).ok);
    auto deleted = anna.Hear();
    EXPECT_EQ(deleted.type + deleted.msg->channel, "chatdel" + Dm(anna, boris));
    // Covers the whole test at once: neither the message nor its reactions, edit or deletion
    // reached her.
    EXPECT_TRUE(vera.Silent());
}

TEST_F(Chat, AMessageMayBeChangedForTwoDaysAndNotTooOften) {
    // Writes a fresh message of the given age and tries to change it. The column time is 0 for all
    // of them and only the body holds the age, so the limit is judged by the body. An empty result
    // means it was changed.
    auto edit = [&](double age) {
        auto data = server.Data();
        const NMsg old{.from = anna.id, .time = int64_t(Engine::Clock::Utc() - age), .channel = "global"};
        data.Run("INSERT INTO messages(channel, sender, time, lid, body) VALUES('global', ?, 0, '', ?)",
                 anna.id, Engine::Json::Write(old));
        return anna.Post("/api/chat/edit", NMsgEditReq{.id = data.LastId(), .text = "Иначе"}).error;
    };
    EXPECT_EQ(edit(EditableFor + 1), "Сообщение уже нельзя изменить");
    std::string last;
    // Every turn has a message of its own, so the refusal must come from the player's haste, not
    // from one message changed too often. It stops at the first error, or after 20 turns.
    for (int i = 0; i < 20 && last.empty(); i++) last = edit(EditableFor - 60);
    EXPECT_EQ(last, "Не так быстро");
    // The first message was too old to change; the second is the first one the loop has edited.
    EXPECT_EQ(Read(anna, "global").messages.at(1).text, "Иначе");
}

TEST_F(Chat, AMessageIsNoLongerThanItsFieldOnThePhone) {
    const std::string full(NChatReq::LongestText, 'a');
    EXPECT_EQ(Say(anna, "global", full).messages.at(0).text, full);
    // The limit itself is still allowed, one letter more is not.
    EXPECT_EQ(Say(anna, "global", full + "a").error, "Сообщение слишком длинное");
}

TEST_F(Chat, DeletedMessagesStayDeleted) {
    EXPECT_TRUE(boris.Post("/api/chat/clear", NClearReq{.channel = "global"}).ok) << "nothing is there yet";
    const NChatReq keyed{.lid = "0123456789abcdef"};
    const auto rude = Say(anna, "global", "Грубость", keyed).messages.at(0);
    // Markup, a word, two emoji at once and nothing at all: a reaction has to be a single emoji.
    for (auto* text : {"<size=99>", "Ура", "👍👍", ""})
        EXPECT_FALSE(boris.Post("/api/chat/react", NMsgEditReq{.id = rude.id, .text = text}).ok) << text;
    for (auto* text : {"❤️", "👏"})
        EXPECT_TRUE(boris.Post("/api/chat/react", NMsgEditReq{.id = rude.id, .text = text}).ok) << text;

    SignIn(server, staff, 1);
    EXPECT_TRUE(staff.Post("/api/chat/delete", NMsgEditReq{.id = rude.id}).ok);
    auto data = server.Data();
    // The journal has to hold the words themselves, since the message can no longer be read in the
    // chat.
    auto noted = data.Find("SELECT text FROM staff_journal WHERE staff = ?", staff.id);
    EXPECT_TRUE(noted && noted.Text(0).find("Грубость") != std::string::npos);
    // The lid is remembered beyond the deletion: the repeat succeeds so that her phone stops
    // trying, but brings no message back to life.
    auto again = Say(anna, "global", "Грубость", keyed);  // her phone has missed the first answer
    EXPECT_TRUE(again.ok && again.messages.empty());
    EXPECT_TRUE(Read(boris, "global").messages.empty());
}

TEST_F(Chat, PagesLeaveNoGap) {
    auto data = server.Data();
    // In a new database the message with text i gets the id i + 1, which is why the numbers asked
    // for below lie one beside the texts.
    for (int i = 0; i < 130; i++)
        data.Run("INSERT INTO messages(channel, sender, time, lid, body) VALUES('global', ?, 0, '', ?)",
                 anna.id,
                 Engine::Json::Write(NMsg{.from = anna.id, .channel = "global", .text = std::to_string(i)}));
    // Shortens a page to its first and last text, with " more" if the server says that there are
    // others.
    auto texts = [&](const std::string& rest) {
        auto page = Read(boris, "global", rest);
        auto& m = page.messages;
        return (m.empty() ? "" : m.front().text + ".." + m.back().text) + (page.more ? " more" : "");
    };
    EXPECT_EQ(texts("&after=0"), "80..129 more");
    // Before id 81 means up to id 80, whose text is 79, so this page joins the one above without a
    // gap or a repeat.
    EXPECT_EQ(texts("&after=0&before=81"), "30..79 more");
    EXPECT_EQ(texts("&after=0&before=31"), "0..29");
    EXPECT_EQ(texts("&after=120"), "120..129");
    // Ids 81 to 130 are exactly 50 and fill one page. After 79 there would be 51, and the newest
    // 50 come with " more".
    EXPECT_EQ(texts("&after=80"), "80..129");
    EXPECT_EQ(texts("&after=79"), "80..129 more");  // too many: the phone begins anew
    EXPECT_EQ(texts("&after=130"), "");
}

TEST_F(Chat, PlayersChooseWhoWritesToThem) {
    const auto dm = Dm(anna, boris);
    // One call for all actions; on matters only for the privacy switch, player for the rest.
    auto social = [](FakePhone& who, const std::string& action, int64_t player = 0, bool on = false) {
        return who.Post<NSocialRes>("/api/social", NSocialReq{.action = action, .player = player, .on = on});
    };
    EXPECT_TRUE(social(anna, "privacy", 0, true).contactsOnly);
    EXPECT_EQ(Say(boris, dm, "Привет").error, "Игроку могут писать только его контакты");
    EXPECT_EQ(social(anna, "add", boris.id).contacts.at(0).nick, "Борис Орлов");
    const auto hello = Say(boris, dm, "Привет").messages.at(0).id;
    const auto open = Say(anna, "global", "Всем добрый день").messages.at(0).id;
    auto like = [&](int64_t id, const char* emoji) {
        return boris.Post("/api/chat/react", NMsgEditReq{.id = id, .text = emoji}).ok;
    };
    // Given before the block, so that the lines after it can try both a new reaction and the
    // taking back of an old one.
    EXPECT_TRUE(like(open, "👍"));
    auto blocked = social(anna, "block", boris.id);
    // Blocking also takes him off her contacts.
    EXPECT_TRUE(blocked.contacts.empty() && blocked.blocked.size() == 1);
    EXPECT_TRUE(anna.Get<NDialogsRes>("/api/dialogs").dialogs.empty()) << "only he has written there";
    EXPECT_EQ(Say(boris, dm, "Ау").error, "Игрок ограничил сообщения от вас");
    // Neither a first reaction in their talk nor another emoji on her open message gets through.
    EXPECT_FALSE(like(hello, "👍") || like(open, "👎"));
    EXPECT_TRUE(like(open, "👍")) << "he may take back what he gave";
    // The block works one way: she may still write to him, and he receives it.
    EXPECT_TRUE(Say(anna, dm, "Молчи").ok);
    // Makes Anna the seller of every listing, to show that the block also holds in talks about a
    // deal.
    Server::Chat::SellerOf = [&](auto&, auto) { return anna.id; };
    EXPECT_FALSE(Say(boris, "deal:41:" + std::to_string(boris.id), "Продаёте?").ok);
    EXPECT_TRUE(social(anna, "unblock", boris.id).blocked.empty());
    EXPECT_FALSE(social(anna, "add", anna.id).ok);
    EXPECT_FALSE(social(anna, "add", 99).ok);

    auto dialogs = boris.Get<NDialogsRes>("/api/dialogs").dialogs;
    ASSERT_EQ(dialogs.size(), 1u);
    EXPECT_EQ(dialogs[0].nick + ": " + dialogs[0].last, "Анна Орлов: Молчи");
    EXPECT_TRUE(boris.Post("/api/chat/clear", NClearReq{.channel = dm}).ok);
    EXPECT_TRUE(boris.Get<NDialogsRes>("/api/dialogs").dialogs.empty() && Read(boris, dm).messages.empty());
    // Clearing is for oneself only: Anna still has his "Привет" and her "Молчи".
    EXPECT_EQ(Read(anna, dm).messages.size(), 2u);
    Say(anna, "global", "Всем привет");  // open channels are cleared too, and do not become dialogs
    EXPECT_TRUE(boris.Post("/api/chat/clear", NClearReq{.channel = "global"}).ok);
    EXPECT_TRUE(Read(boris, "global").messages.empty());
    Say(anna, "global", "Есть кто?");
    // He sees only what came after his clearing, 1 message, while Anna has all 3.
    EXPECT_EQ(Read(boris, "global").messages.size() + 2, Read(anna, "global").messages.size());
    EXPECT_TRUE(boris.Get<NDialogsRes>("/api/dialogs").dialogs.empty());

    const auto rude = Say(anna, dm, "Ещё раз").messages.at(0);
    auto complaint = NReportReq{.channel = dm, .reason = "Оскорбления", .player = anna.id, .msg = rude.id};
    EXPECT_TRUE(boris.Post("/api/chat/report", complaint).ok);
    // Vera cannot read the talk and so cannot complain about it, even with a true message number.
    EXPECT_FALSE(vera.Post("/api/chat/report", complaint).ok);
    auto data = server.Data();
    auto request = data.Find("SELECT text, about, conversation FROM requests");
    EXPECT_EQ(request.Text(0) + std::to_string(request.Number(1)), "Оскорбления" + std::to_string(anna.id));
    // The request keeps a copy of the conversation, so the staff can read what was said.
    EXPECT_NE(request.Text(2).find("Ещё раз"), std::string::npos);

    const auto other = Dm(anna, vera);
    // Anna still accepts only contacts, and Vera is none until Anna herself writes to her.
    EXPECT_FALSE(Say(vera, other, "Привет").ok);
    EXPECT_TRUE(Say(anna, other, "Привет").ok);
    EXPECT_TRUE(Say(vera, other, "И вам привет").ok) << "whom she has written to may answer";
    EXPECT_TRUE(vera.Post("/api/me/delete").ok);
    // The talk outlives the account; only the name is replaced.
    EXPECT_EQ(anna.Get<NDialogsRes>("/api/dialogs").dialogs.at(0).nick, "Удалённый игрок");
}
