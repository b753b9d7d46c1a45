// What the player does in the chat: sending, answering, changing, reacting, selecting and deleting, with a
// real server and another player. With SHOTS=DIR in the environment it leaves pictures there.
#include "Net/Link/Events.h"
#include "Net/Sync/ChatCache.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Chat/Outbox.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone/BackKey.h"
#include "phone_here.h"

namespace {

// Acts in a private chat on the driven phone and checks each deed twice: on the screen, and by
// what Anna gets from the server. Say sends as the player, Hears lets Anna write and waits until
// the phone shows it, Menu picks an action on a message, and Told joins the texts of a channel in
// order, so that one comparison shows loss, doubling and wrong order alike. The outbox, the drafts
// and the chat window outlive a single test, so SetUp and TearDown clear them.
class ChatDeeds : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        // A message left from the test before would otherwise be sent to this test's server.
        TgChat::Outbox().items.clear();
        // What is hidden is remembered by its id for as long as the program runs.
        static int64_t firstId = 0;
        // SQLite gives the next row the number after seq, so the first test's messages begin at
        // 1001 and the second's at 2001. It has to run before the first message is written.
        server.Data().Run("INSERT INTO sqlite_sequence(name, seq) VALUES('messages', ?)", firstId += 1000);
        dm = Net::DmChannel(anna.id);
        Open(dm, "Анна Орлова");
    }
    void TearDown() override {
        // The chat is closed while the phone below it still stands; the base class takes that
        // down.
        TgChat::Close(true);
        TgChat::drafts->clear();
        PhoneHere::TearDown();
    }
    void Open(const std::string& channel, const std::string& title) {
        TgChat::Open(channel, title);
        driver.Wait(1);
    }
    void Say(const std::string& text) {
        TgChat::win.input->SetText(text);
        TgChat::Send();
    }
    // What the server has of a channel, "Привет|Как дела"
    std::string Told(const std::string& channel) {
        std::string all;
        // Read through Anna, so it tells what the server holds and not what the phone has cached.
        for (auto& m : anna.Get<NChatRes>("/api/chat?channel=" + Engine::Http::Escape(channel)).messages)
            all += (all.empty() ? "" : "|") + m.text;
        return all;
    }
    NMsg Hears(const std::string& text, int64_t replyTo = 0) {  // from Anna
        auto reply =
            anna.Post<NChatRes>("/api/chat", NChatReq{.channel = dm, .text = text, .replyTo = replyTo});
        EXPECT_TRUE(reply.ok && Sees(text)) << reply.error;
        // The last message of the reply is the one just posted; its id is needed to check an
        // answer to it. A refusal gives an empty message, as back() on an empty list would be
        // undefined.
        return reply.ok ? reply.messages.back() : NMsg();
    }
    void Menu(const std::string& message, const std::string& action) {
        driver.Wait(0.5);
        driver.Tap(message);
        driver.Wait(0.5);
        driver.Tap(action);
        driver.Wait(0.5);
    }
    std::string dm;
};

}  // namespace

TEST_F(ChatDeeds, AnswersChangesAndReacts) {
    const auto question = Hears("Машина ещё продаётся?");
    driver.Tap("Машина ещё");
    driver.Wait(0.5);
    Shot("menu_others");
    driver.Tap("Ответить");
    driver.Wait(0.5);
    Shot("reply_bar");
    Say("Да, приезжайте");
    EXPECT_TRUE(Soon([&] { return Told(dm) == "Машина ещё продаётся?|Да, приезжайте"; }));
    EXPECT_TRUE(Soon([] { return TgChat::Outbox().items.empty(); }));
    auto own = Net::CachedChat(dm)->back();
    EXPECT_EQ(own->replyTo, question.id);
    EXPECT_FALSE(TgChat::win.replyId || TgChat::win.editBar);
    Shot("answered");

    // This draft has to survive the change: the field shows the old message meanwhile, and the
    // draft comes back once the change is sent.
    TgChat::win.input->SetText("А торг");  // half written when he sees his mistake
    Menu("Да, приезжайте", "Изменить");
    Shot("edit_bar");
    EXPECT_EQ(TgChat::win.input->GetText(), "Да, приезжайте");
    Say("Да, жду вас");
    EXPECT_TRUE(Soon([&] { return Told(dm) == "Машина ещё продаётся?|Да, жду вас"; }));
    EXPECT_TRUE(Sees("изм."));
    EXPECT_EQ(TgChat::win.input->GetText(), "А торг");
    TgChat::win.input->SetText("");

    Menu("Да, жду вас", "👍");
    Menu("Да, жду вас", "🔥");  // in place of the first
    EXPECT_TRUE(Soon([&] {
        // Anna's question is at 0, the player's answer at 1.
        auto m = anna.Get<NChatRes>("/api/chat?channel=" + Engine::Http::Escape(dm)).messages.at(1);
        return m.reactions.size() == 1 && m.reactions[0].e == "🔥";
    }));
    Shot("reactions");
}

TEST_F(ChatDeeds, DeletesWhatWasSelected) {
    for (auto* text : {"Первое", "Второе", "Третье"}) Hears(text);
    Say("Моё раз");
    Say("Моё два");
    EXPECT_TRUE(Soon([&] { return Told(dm) == "Первое|Второе|Третье|Моё раз|Моё два"; }));
    Menu("Второе", "Выбрать");
    Shot("selection");
    driver.Tap("Второе");  // the last one unticked ends it
    EXPECT_FALSE(TgChat::win.picking);
    Menu("Второе", "Выбрать");
    driver.Tap("Моё раз");
    EXPECT_TRUE(driver.Sees("Выбрано: 2"));
    driver.Tap("Удалить");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Удалить 2 сообщения?"));
    Shot("delete_alert");
    // Of the two selected only one is the player's own. That one goes for both sides, while Anna's
    // "Второе" is hidden on this phone only, so Told still has it.
    driver.Tap("Мои (1) — у всех");
    EXPECT_TRUE(Soon([&] { return Told(dm) == "Первое|Второе|Третье|Моё два"; }));
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Моё раз"); }));
    EXPECT_FALSE(driver.Sees("Второе") || TgChat::win.picking);

    Menu("Моё два", "Удалить у всех");
    driver.Tap("Удалить");
    EXPECT_TRUE(Soon([&] { return Told(dm) == "Первое|Второе|Третье"; }));

    driver.Tap("Анна Орлова");  // the header
    driver.Wait(0.5);
    Shot("chat_menu");
    driver.Tap("Удалить чат");
    driver.Wait(0.5);
    driver.Tap("Удалить");
    EXPECT_TRUE(Soon([] { return !TgChat::IsOpen(); }));
    // The server still had three messages from Anna a moment ago; none of them may return when the
    // chat is opened again.
    Open(dm, "Анна Орлова");
    EXPECT_TRUE(Sees("Здесь пока пусто"));
}

TEST_F(ChatDeeds, WaitsForTheServerAndTellsWhatItRefuses) {
    // The block makes the server refuse, which must not lose the message: it stays in the chat and
    // can be sent again once the block is lifted.
    anna.Post<NSocialRes>("/api/social", NSocialReq{.action = "block", .player = player});
    Say("Ответьте!");
    EXPECT_TRUE(Sees("Не отправлено · нажмите"));
    Shot("failed");
    driver.Tap("Не отправлено");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Игрок ограничил сообщения от вас"));
    Shot("failed_alert");
    anna.Post<NSocialRes>("/api/social", NSocialReq{.action = "unblock", .player = player});
    driver.Tap("Повторить");
    EXPECT_TRUE(Soon([&] { return Told(dm) == "Ответьте!"; }));

    // A pause in which the phone must log in anew and the player says more than the server takes at once
    server.Restart();
    std::string all = "Ответьте!";
    // Twelve messages, 10 to 21. They have to arrive once each and in the order in which they were
    // said.
    for (int i = 10; i < 22; i++) {
        Say(std::to_string(i));
        all += "|" + std::to_string(i);
    }
    EXPECT_TRUE(Sees("Отправляется…"));
    Shot("waiting");
    EXPECT_TRUE(Soon([] { return TgChat::Outbox().items.empty(); }));
    // The restart ended her session as well, and Told reads through her.
    anna.Login();
    EXPECT_EQ(Told(dm), all);
}

TEST_F(ChatDeeds, TheBackKeyClosesWhatLiesOnTop) {
    Hears("Добрый день");
    auto back = [&] {
        Phone::I->Back();
        driver.Wait(0.5);
    };
    driver.Tap("Добрый день");
    driver.Wait(0.5);
    // Each press may close one layer only: here the menu, then the selection, and at last the
    // chat.
    back();
    EXPECT_TRUE(TgChat::IsOpen() && !driver.Sees("Копировать текст"));
    Menu("Добрый день", "Выбрать");
    back();
    EXPECT_TRUE(TgChat::IsOpen() && !TgChat::win.picking && !driver.Sees("Выбрано"));
    back();
    EXPECT_FALSE(TgChat::IsOpen());

    Open(dm, "Анна Орлова");  // closed under an open menu
    driver.Tap("Добрый день");
    driver.Wait(0.1);
    TgChat::Close(true);
    driver.Wait(0.5);
    // False means that nothing is left that would take the key, although the chat was closed while
    // its menu was still opening.
    EXPECT_FALSE(BackKey::Press());
}
