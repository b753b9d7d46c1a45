// The messenger on the player's phone, with a real server and other players. With SHOTS=DIR in the
// environment it leaves pictures there.
#include "Apps/Chat/ChatApp.h"
#include "Net/Link/Events.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/Social.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "phone_here.h"

namespace {

// The player's phone is driven by the words on its screen, while Boris and the inherited anna act
// straight through the server's API. What they do reaches the phone only by way of the server.
class Messenger : public PhoneHere {
  protected:
    // Silent marks and pins are taken back through the same setters that made them, before the
    // base class tears down the rest.
    void TearDown() override {
        TgChat::Close(true);
        for (auto id : TgMute::Marked()) TgMute::SetSilent(id, false, "");
        // Set takes a channel out of the very list that All gives, so the loop walks over a copy.
        for (auto channel : std::vector(TgPins::All())) TgPins::Set(channel, false);
        PhoneHere::TearDown();
    }
    void OpenApp() {
        Phone::I->OpenApp(AppId::Chat);
        driver.Wait(1);
    }
    // An ok reply tells only that the server took the message. Whether the phone shows it is for
    // the caller to check.
    static void Say(FakePhone& who, const std::string& channel, const std::string& text) {
        auto reply = who.Post<NChatRes>("/api/chat", NChatReq{.channel = channel, .text = text});
        EXPECT_TRUE(reply.ok) << reply.error;
    }
    // On a row of the chat list this begins a selection; plain taps on other rows then add to it.
    void Hold(const std::string& text) {
        driver.Do("hold \"" + text + "\" 0.7");
        driver.Wait(0.5);
    }
    // ASSERT_TRUE leaves only this helper: when the text is missing the test is marked as failed,
    // yet its next steps still run.
    void Press(const std::string& text) {
        ASSERT_TRUE(Sees(text)) << text;
        driver.Tap(text);
        driver.Wait(0.5);
    }

    void NoBanner() { driver.Wait(8); }  // it would hide the list

    FakePhone boris{server, "Борис"};
};

}  // namespace

// One long path in which each step stands on the one before: the contact leads to the talk, the
// talk to the unread count, and the row in the list to the block.
TEST_F(Messenger, APlayerIsFoundWrittenToAndBlocked) {
    OpenApp();
    EXPECT_TRUE(Sees("Личных переписок пока нет"));
    Shot("tg_empty");
    Press("Контакты");
    EXPECT_TRUE(Sees("Контактов пока нет"));
    driver.Tap("Найти игрока");
    driver.Type("анна");
    driver.Tap("Готово");
    ASSERT_TRUE(Sees("НАЙДЕНО · 1"));
    Shot("tg_found");
    Press("Анна Орлов");
    Press("Профиль");
    EXPECT_TRUE(Sees("Написать"));
    Shot("tg_profile");
    Press("В контакты");
    ASSERT_TRUE(Soon([&] { return Net::IsContact(anna.id); }));
    Press("Написать");
    const auto dm = Net::DmChannel(anna.id);
    ASSERT_TRUE(TgChat::Shows(dm));
    Press("Сообщение");
    driver.Type("привет");
    driver.Tap("Отпр.");
    // The chat may not be in the cache yet when this is first asked, hence the check before
    // size().
    EXPECT_TRUE(Soon([&] { return Net::CachedChat(dm) && Net::CachedChat(dm)->size() == 1; }));
    TgChat::Close();
    Press("Чаты");
    EXPECT_TRUE(Sees("привет"));

    // Her answers move the preview and the count.
    Say(anna, dm, "Как дела?");
    EXPECT_TRUE(Sees("Как дела?"));
    Say(anna, dm, "Ау");
    EXPECT_TRUE(Sees("Ау"));
    // With the mark this far back the whole talk is newer than it. It holds three messages, but
    // the player's own "привет" does not count, so 2 are unread.
    Engine::Prefs::Set("tg_read_" + dm, "1");  // he looked long ago
    Phone::I->RefreshNow();
    NoBanner();
    EXPECT_EQ(TgChat::Unread(dm, 0), 2);
    EXPECT_TRUE(ScreenReader::FindName("Unread"));
    Shot("tg_unread");
    driver.Tap("Анна Орлов");
    ASSERT_TRUE(Soon([&] { return TgChat::Shows(dm); }));
    driver.Wait(0.5);
    // Going in and coming back is what clears the count; nothing else touches the mark here.
    driver.Tap("Чаты");
    driver.Wait(0.5);
    EXPECT_FALSE(ScreenReader::FindName("Unread"));

    Hold("Анна Орлов");
    EXPECT_TRUE(Sees("Выбрано: 1"));
    Shot("tg_selected");
    Press("Ещё");
    Shot("tg_menu");
    Press("Заблокировать");
    // The same caption again: the first press chose it in the menu, this one confirms.
    Press("Заблокировать");
    ASSERT_TRUE(Soon([&] { return Net::IsBlocked(anna.id); }));
    Press("Готово");
    Press("Контакты");
    EXPECT_TRUE(Sees("ЧЁРНЫЙ СПИСОК · 1"));
    Shot("tg_blocked");
    Press("Анна Орлов");
    Press("Разблокировать");
    EXPECT_TRUE(Soon([&] { return !Net::IsBlocked(anna.id); }));
}

// Anna writes before she deletes herself, so there is a talk left to open. The channel still goes
// by her id, but the list no longer shows her name.
TEST_F(Messenger, ATalkWithADeletedPlayerCanOnlyBeRead) {
    const auto dm = Net::DmChannel(anna.id);
    Say(anna, dm, "Прощай");
    ASSERT_TRUE(anna.Post<NRes>("/api/me/delete", NEmpty()).ok);
    OpenApp();
    Press("Удалённый игрок");
    ASSERT_TRUE(TgChat::Shows(dm));
    EXPECT_TRUE(Sees("Прощай"));
    EXPECT_FALSE(ScreenReader::FindName("CallBtn"));
    // Without an input field nothing can be typed, and the missing call button closes the other
    // way to reach her.
    EXPECT_FALSE(TgChat::win.input);
}

TEST_F(Messenger, SeveralChatsAreHandledAtOnce) {
    const auto first = Net::DmChannel(anna.id), second = Net::DmChannel(boris.id);
    Say(anna, first, "Раз");
    Say(boris, second, "Два");
    OpenApp();
    ASSERT_TRUE(Sees("Борис Орлов"));
    NoBanner();
    Hold("Борис Орлов");
    driver.Tap("Анна Орлов");
    EXPECT_TRUE(Sees("Выбрано: 2"));
    Press("Закрепить");
    // Boris wrote last and so stands above Anna; the pins keep that order, {second, first}.
    EXPECT_EQ(TgPins::All(), (std::vector{second, first})) << "as they stood in the list";
    EXPECT_TRUE(Sees("Закреплено: 2 из 10"));

    Press("Выбрать");
    driver.Tap("Анна Орлов");
    driver.Wait(0.5);
    Press("Без звука");
    EXPECT_TRUE(TgMute::Silent(anna.id));
    Shot("tg_pinned");

    Hold("Анна Орлов");
    driver.Tap("Общий чат");
    driver.Wait(0.3);
    Press("Прочитано");
    EXPECT_EQ(TgChat::Unread(first, 0), 0);

    Hold("Анна Орлов");
    driver.Tap("Борис Орлов");
    driver.Wait(0.5);
    Press("Удалить");
    EXPECT_TRUE(Sees("Удалить выбранные чаты (2)?"));
    Shot("tg_delete");
    // This answers the question; the press before it only opened it. Deleting also drops both
    // pins, as the check of TgPins::All shows.
    driver.Tap("Удалить");
    EXPECT_TRUE(Sees("Удалено чатов: 2"));
    EXPECT_TRUE(Sees("Личных переписок пока нет"));
    EXPECT_TRUE(TgPins::All().empty());
    Say(boris, second, "Я ещё здесь");
    EXPECT_TRUE(Sees("Я ещё здесь")) << "the talk comes back";
}

TEST_F(Messenger, TalksAboutDealsGoAllAtOnce) {
    const NListReq offer{.price = 90'000, .car = NewCarJson()};
    const auto listing = std::to_string(anna.Post<NListingsRes>("/api/market", offer).listing->id);
    // A deal's channel is made of the listing and the buyer. Both buyers share Anna's listing, but
    // only the first channel is the player's, so his button counts 1 and not 2.
    const auto own = "deal:" + listing + ":" + std::to_string(player),
               his = "deal:" + listing + ":" + std::to_string(boris.id), dm = Net::DmChannel(boris.id);
    Say(anna, own, "Ещё продаю");
    Say(boris, his, "Продаёте?");
    Say(boris, dm, "Привет");
    OpenApp();
    ASSERT_TRUE(Sees("Ещё продаю"));
    NoBanner();
    ScrollTo("Удалить все неосновные чаты (1)");
    driver.Wait(0.5);
    Shot("tg_deals");
    Press("Удалить все неосновные чаты (1)");
    EXPECT_TRUE(Sees("Исчезнут 1 чат сделок"));
    Shot("tg_deals_ask");
    driver.Tap("Удалить");
    EXPECT_TRUE(Sees("Удалено чатов: 1"));
    EXPECT_FALSE(driver.Sees("Ещё продаю") || driver.Sees("неосновные чаты"));
    EXPECT_TRUE(driver.Sees("Привет"));
    // Her two are the deals with the player and with Boris. The private talk between those two is
    // not hers.
    EXPECT_EQ(anna.Get<NDialogsRes>("/api/dialogs").dialogs.size(), 2u) << "the other side keeps them";
    Say(anna, own, "Уступлю");
    EXPECT_TRUE(Sees("Уступлю"));
}

TEST_F(Messenger, TheOwnPageDecidesWhoMayWrite) {
    // Two separate marks on one player. "Только сообщения" must lift the first and leave the
    // second, so both are set to tell them apart.
    TgMute::SetMuted(boris.id, true, "Борис");
    TgMute::SetSilent(boris.id, true, "Борис");
    OpenApp();
    Press("Я");
    ASSERT_TRUE(Sees("Сообщения только от контактов"));
    Shot("tg_me");
    driver.TapName("Toggle");
    ASSERT_TRUE(Soon([] { return Net::Social->contactsOnly; }));
    const auto dm = Net::DmChannel(boris.id);
    auto write = [&] { return boris.Post<NChatRes>("/api/chat", NChatReq{.channel = dm, .text = "Можно?"}); };
    // Boris is not among the contacts, so the server must turn him away. He tries only after the
    // setting is seen in Net::Social.
    EXPECT_FALSE(write().ok);
    ScrollTo("Вернуть");
    driver.Wait(0.5);
    Shot("tg_me_end");
    driver.Tap("Вернуть");
    Press("Только сообщения");
    EXPECT_FALSE(TgMute::Muted(boris.id));
    EXPECT_TRUE(TgMute::Silent(boris.id));
}

TEST_F(Messenger, AHundredChatsAreScrolledAndSearched) {
    auto data = server.Data();
    // The rows go straight into the database before the app opens. Every third name is a long one,
    // to try the layout; 97 and 98 leave remainders 1 and 2, so both are "Сосед".
    for (int i = 0; i < 100; i++) {
        const auto nick =
            (i % 3 ? "Сосед " : "Константин-Иннокентий Заозёрный-Приморский ") + std::to_string(i);
        data.Run("INSERT INTO accounts(device, first, created) VALUES(?, ?, 1)", nick, nick);
        // To be read right after the account is inserted, since the next insert moves it on.
        const int64_t other = data.LastId();
        // Each message is a second later than the one before, so no two chats tie for a place in
        // the list.
        const NMsg message{
            .from = other, .time = 1'760'000'000 + i, .channel = Net::DmChannel(other), .text = "Продам"};
        data.Run("INSERT INTO messages(channel, sender, time, lid, body) VALUES(?, ?, ?, '', ?)",
                 message.channel, other, message.time, Engine::Json::Write(message));
        data.Run("INSERT INTO members(channel, player) VALUES(?, ?)", message.channel, player);
    }
    OpenApp();
    ASSERT_TRUE(Sees("Сосед"));
    Shot("tg_many");
    // Ten quick swipes carry the list far down; the search field has to be scrolled back to
    // afterwards.
    for (int i = 0; i < 10; i++) driver.Swipe({215, 700}, {215, 200}, 0.15);
    ScrollTo("Поиск", 500);
    driver.Wait(2);
    driver.Tap("Поиск");
    driver.Type("сосед 98");
    driver.Tap("Готово");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Сосед 98"));
    // "Сосед 97" differs by one digit, so its absence shows that the number counts too, and the
    // common chat is filtered like the rest.
    EXPECT_FALSE(driver.Sees("Сосед 97") || driver.Sees("Общий чат"));
}
