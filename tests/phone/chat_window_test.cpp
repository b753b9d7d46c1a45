// The chat window without a server: what it makes of the messages that the phone knows. With SHOTS=DIR in the
// environment it leaves pictures there.
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Links.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/IosSheet.h"
#include "phone_in_hand.h"

using namespace TgChat;

namespace {

// The name of Talk holds the ids of Own and Anna, so they must change together.
constexpr int64_t Own = 7, Anna = 8, Boris = 9;
const std::string Talk = "dm:7:8";

// The tests put messages straight into what the phone knows, let the driver's time pass and then
// look at win.rows, where a drawn message is found by its id.
class ChatWindow : public PhoneInHand {
  protected:
    // Chats, drafts and marks outlive a test, so they are emptied here. Net::Me has to be set
    // before the marks are cleared, because the lists belong to the account that is logged in.
    void SetUp() override {
        PhoneInHand::SetUp();
        Net::Me = std::make_shared<NPlayer>(NPlayer{.id = Own, .nick = "Максим"});
        Net::ForgetChats();
        drafts->clear();
        for (auto player : TgMute::Marked()) TgMute::SetMuted(player, false, "");
        Unlock();
    }
    // Close(true) also ends the administration's room, which Back would leave open. Net::Me goes
    // last, so that the phone is taken down while there is still a player.
    void TearDown() override {
        Close(true);
        PhoneInHand::TearDown();
        Net::Me = nullptr;
    }
    void Shot(const std::string& name) {
        driver.Wait(1);
        if (auto* folder = std::getenv("SHOTS")) driver.Shot(std::string(folder) + "/" + name + ".png");
    }

    static int64_t Now() { return static_cast<int64_t>(Engine::Clock::Utc()); }
    // The id is given here whatever the caller has set; time and channel are filled in where they
    // were left empty. The id comes back so that a test can find the row.
    int64_t Say(NMsg m) {
        m.id = ++last;
        if (!m.time) m.time = Now();
        if (m.channel.empty()) m.channel = "global";
        Net::AddMsg(std::make_shared<NMsg>(m));
        return last;
    }
    // Anyone but Anna is called Борис here, even Own. A test that cares about nicks has to use the
    // other Say.
    int64_t Say(int64_t from, const std::string& text, const std::string& channel = "global") {
        return Say({.from = from, .channel = channel, .nick = from == Anna ? "Анна" : "Борис", .text = text});
    }
    // The ids follow one another without a gap, so a test can reckon them: message i has the
    // earlier value of last plus i.
    void Talkative(int count) {
        for (int i = 1; i <= count; i++) Say(Anna, "Строка " + std::to_string(i));
    }
    void OpenGlobal() {
        Open("global", "Общий чат");
        driver.Wait(0.5);
    }
    static bool Has(int64_t message, const std::string& part) {
        // It is asked first whether the row exists, since [] would add an empty one for an unknown
        // id and spoil the count of rows.
        return win.rows.contains(message) && win.rows[message]->FindDeep(part);
    }
    // Grows downwards: 0 is a row whose upper edge lies at the top of the viewport, and a negative
    // value one that begins above it. The row must exist.
    static float FromTop(int64_t message) {  // of what is seen
        auto& place = win.rows[message]->rect;
        return win.viewport->rect.Local().Top() - place.PointIn(*win.viewport, {0, place.Local().Top()}).y;
    }
    // 1 is the oldest end and 0 the newest, so 0.5 is far enough from the bottom that the list
    // does not follow new messages.
    static void ScrollUp() { win.scroll->SetNormalized({0, 0.5f}); }

    // What may lie above it, by a text in it
    static inline const std::pair<const char*, Action> Over[] = {
        {"Лист", [] { Phone::I->Sheet("Лист", [](Ui&) {}); }},
        {"Ответить", [] { IosSheet::Actions("", "", {{"Ответить", {}}}); }},
        {"Папка", [] { Phone::I->OpenFolder("Папка", {AppId::Bank}, nullptr); }},
        {"Уведомления", [] { Phone::I->OpenCenter(); }},
    };

    static inline int64_t last = 0;  // what one test has hidden is no message of another
};

}  // namespace

TEST_F(ChatWindow, ALongTalkBeginsWithItsNewestMessages) {
    const int64_t before = last;
    Talkative(150);
    OpenGlobal();
    // Of the 150 messages the rows are before + 51 to before + 150, so before + 50 is the newest
    // one left out.
    EXPECT_EQ(win.rows.size(), 100u);
    EXPECT_FALSE(win.rows.contains(before + 50));
    ASSERT_TRUE(win.content->Find("Older"));
    win.scroll->SetNormalized({0, 1});
    driver.Wait(0.1);
    driver.Tap("Показать более ранние");
    driver.Wait(0.3);
    EXPECT_EQ(win.rows.size(), 150u);
    // The 50 earlier rows go in above it, and the scroll position has to make up for their height.
    EXPECT_NEAR(FromTop(before + 51), 52, 1) << "what was the oldest stays in view";
    EXPECT_FALSE(win.content->Find("Older")) << "nobody has more";

    // One more message makes 151 rows. Falling back to the newest 100 would take away what has
    // just been asked for.
    Say(Anna, "Ещё одна");
    ToEnd();
    driver.Wait(0.5);
    EXPECT_EQ(win.rows.size(), 151u) << "nothing is cut off where the player looks far back";
}

TEST_F(ChatWindow, NewMessagesDoNotMoveWhatIsRead) {
    Talkative(60);
    // The 30th of 60 messages, near the middle where ScrollUp stops.
    const int64_t read = last - 30;
    OpenGlobal();
    ScrollUp();
    const float before = FromTop(read);
    Say(Boris, "Новость");
    driver.Wait(0.5);
    EXPECT_NEAR(FromTop(read), before, 1);
    EXPECT_TRUE(driver.Sees("1 новое"));
    // The button counts on while the player is away from the end: 1 and 2 more make 3, and the
    // word changes its form with the number.
    Say(Boris, "Ещё");
    Say(Boris, "И ещё");
    driver.Wait(0.5);
    EXPECT_NEAR(FromTop(read), before, 1);

    // An edit draws all rows anew, in the same place.
    Net::MarkEdit("global");
    driver.Wait(1);
    EXPECT_NEAR(FromTop(read), before, 1);

    driver.Tap("3 новых");
    driver.Wait(0.5);
    EXPECT_TRUE(AtBottom());
    EXPECT_FALSE(driver.Sees("3 новых"));
    // Now that the list is at its end, it follows a new message by itself and needs no button.
    Say(Boris, "Последняя");
    driver.Wait(0.5);
    EXPECT_TRUE(AtBottom());
    EXPECT_TRUE(driver.Sees("Последняя"));
}

// What a finger is on stays: nothing is drawn until it lifts.
TEST_F(ChatWindow, NothingMovesUnderAFinger) {
    Talkative(60);
    const int64_t read = last - 10;
    OpenGlobal();
    driver.Do("down 200 500");
    Engine::Input::FeedPointer(0, {500, 1300}, true);  // he drags
    driver.Wait(0.3);
    const float before = FromTop(read);
    // This reference turns empty once the row is destroyed, so it tells a row that was kept from
    // one drawn anew with the same id.
    const auto row = win.rows[read];
    // A new message and an edit both ask for drawing, and both have to wait for the finger.
    Say(Boris, "Новость");
    Net::MarkEdit("global");
    driver.Wait(1);
    EXPECT_NEAR(FromTop(read), before, 1);
    EXPECT_TRUE(row) << "a tap would be lost with it";
    EXPECT_FALSE(driver.Sees("Новость"));
    driver.Do("up");
    driver.Wait(1.5);
    // The edit that was put off is made up for after the finger has lifted: all rows are drawn
    // anew, and the old one is gone.
    EXPECT_FALSE(row);
    EXPECT_TRUE(driver.Sees("Новость"));
}

// The first message of a run has the name, the last one the picture and the tail.
TEST_F(ChatWindow, MessagesOfOneAuthorStandTogether) {
    OpenGlobal();
    const int64_t first = Say(Anna, "Раз"), second = Say(Anna, "Два"), third = Say(Boris, "Три");
    // Without an author it breaks the run of Boris. So Три and Четыре are each the first and the
    // last of their own run and have name, tail and picture.
    Say({.text = "Сервер обновится в полночь"});
    const int64_t fourth = Say(Boris, "Четыре"), own = Say(Own, "Пять");
    driver.Wait(0.5);
    for (auto [id, name, end] :
         {std::tuple{first, true, false}, {second, false, true}, {third, true, true}, {fourth, true, true}}) {
        EXPECT_EQ(Has(id, "Name"), name) << id;
        EXPECT_EQ(Has(id, "Tail"), end) << id;
        EXPECT_EQ(Has(id, "Ava"), end) << id;
    }
    EXPECT_TRUE(Has(own, "Name"));
    EXPECT_FALSE(Has(own, "Ava"));

    // In a talk of two it is plain who writes, so even a run of one has neither name nor picture.
    const int64_t inPrivate = Say(Anna, "Между нами", Talk);
    Open(Talk, "Анна");
    driver.Wait(0.5);
    EXPECT_FALSE(Has(inPrivate, "Name"));
    EXPECT_FALSE(Has(inPrivate, "Ava"));
}

TEST_F(ChatWindow, SomeMessagesAreNotShown) {
    const int64_t muted = Say(Anna, "Реклама"), hidden = Say(Boris, "Удалено у меня"),
                  seen = Say(Boris, "Остаётся"), inPrivate = Say(Anna, "Лично", Talk);
    OpenGlobal();
    // The window is open already, so muting has to reach rows that are drawn. The hidden message
    // is looked for only after Reflow.
    TgMute::SetMuted(Anna, true, "Анна");
    Hide(hidden);
    driver.Wait(1);
    EXPECT_FALSE(win.rows.contains(muted));
    EXPECT_TRUE(win.rows.contains(seen));
    Reflow();
    EXPECT_FALSE(win.rows.contains(hidden));
    Open(Talk, "Анна");
    EXPECT_TRUE(win.rows.contains(inPrivate)) << "a talk of two is never silenced";
    TgMute::SetMuted(Anna, false, "Анна");
    // Muting took the message out of the window and not out of what the phone knows, so it is back
    // once Anna may be heard.
    OpenGlobal();
    EXPECT_TRUE(win.rows.contains(muted));
}

TEST_F(ChatWindow, EachAccountHasItsOwnLists) {
    // The tab and the line break have to come back as blanks, as NickOf shows below.
    TgMute::SetMuted(Anna, true, "Анна\tиз\nТвери");
    TgMute::SetSilent(Boris, true, "Борис");
    // Ten pins fill the list. The eleventh is refused, while one that is already there is accepted
    // and takes no more room.
    for (int i = 0; i < 10; i++) EXPECT_TRUE(TgPins::Set("grp:" + std::to_string(i), true));
    EXPECT_FALSE(TgPins::Set("global", true)) << "no room";
    EXPECT_TRUE(TgPins::Set("grp:3", true)) << "it is there already";
    // The latest pin stands first, and pinning grp:3 again has not moved it there.
    EXPECT_EQ(TgPins::All().front(), "grp:9");

    // Another account on the same phone starts with empty lists, and the first one finds its own
    // again when it returns.
    Net::Me->id = 70;
    EXPECT_FALSE(TgMute::Muted(Anna));
    EXPECT_TRUE(TgPins::All().empty());

    Net::Me->id = Own;
    EXPECT_TRUE(TgMute::Muted(Anna));
    EXPECT_EQ(TgMute::NickOf(Anna), "Анна из Твери");
    // Marked has the muted and the silenced alike, which is why SetUp can clean up with it.
    EXPECT_EQ(TgMute::Marked(), (std::vector{Anna, Boris}));
    EXPECT_EQ(TgMute::NickOf(55), "Игрок ID 55");
    EXPECT_EQ(TgPins::All().size(), 10u);
    std::vector<IosSheet::Item> items;
    TgMute::AddItems(items, Own, "Максим");
    EXPECT_TRUE(items.empty());
}

TEST_F(ChatWindow, UnreadIsWhatOthersWroteSince) {
    EXPECT_EQ(Unread(Talk, Now()), 1) << "nothing of it is known but its last message";
    MarkRead(Talk);
    EXPECT_EQ(Unread(Talk, Now() - 5), 0);
    // A negative number lies ahead of now. Anna's message of 60 seconds ago is older than the mark
    // and her own two ahead are new, while what the player wrote himself does not count: 2 remain.
    for (auto [from, ago] : {std::pair{Anna, 60}, {Anna, -1}, {Own, -1}, {Anna, -2}})
        Say({.from = from, .time = Now() - ago, .channel = Talk, .text = "…"});
    EXPECT_EQ(Unread(Talk, Now()), 2);
    MarkRead(Talk);
    EXPECT_EQ(Unread(Talk, Now()), 0) << "also what the server's clock has dated ahead of the phone's";
}

TEST_F(ChatWindow, BackClosesWhatLiesOverItFirst) {
    OpenGlobal();
    for (auto& [text, open] : Over) {
        SCOPED_TRACE(text);
        open();
        driver.Wait(0.6);
        ASSERT_TRUE(driver.Sees(text));
        // One step back takes away one layer. The chat below stays and needs a step of its own,
        // after the loop.
        Phone::I->Back();
        driver.Wait(0.6);
        EXPECT_FALSE(driver.Sees(text));
        EXPECT_TRUE(IsOpen());
    }
    Phone::I->Back();
    EXPECT_FALSE(IsOpen());
}

TEST_F(ChatWindow, WhatWouldHideItMakesWay) {
    for (auto& [text, open] : Over) {
        SCOPED_TRACE(text);
        open();
        driver.Wait(0.6);
        ASSERT_TRUE(driver.Sees(text));
        // From the second round on the chat is open already under the layer. Opening it again must
        // still clear what covers it.
        OpenGlobal();
        EXPECT_FALSE(driver.Sees(text));
        EXPECT_TRUE(IsOpen());
    }
    ChatPhotos::View(std::make_shared<NMsg>(NMsg{.pi = 1, .pw = 30, .ph = 20}));
    driver.Wait(0.1);
    ASSERT_TRUE(Named("PhotoView"));
    // The room has to be seen at once, so it also puts away a photo that is being viewed.
    Open("qel:7", "Комната администрации", 0, nullptr, true);
    driver.Wait(0.1);
    EXPECT_FALSE(Named("PhotoView"));
}

// From an advert or a profile, while the app it leads to is the one below the chat
TEST_F(ChatWindow, ADoorIntoTheAppBelowLeavesIt) {
    const std::pair<AppId, Action> doors[] = {
        {AppId::Market, [] { Links::OpenListing(1); }},
        {AppId::Jobs, [] { Links::OpenVacancy(1); }},
        {AppId::Biz, [] { Links::OpenCompany(1); }},
        {AppId::Clubs, [] { Links::JoinClub("1", "Клуб", 2); }},
    };
    // The app is already the current one, so opening it changes nothing below. The chat has to
    // close by itself, or the player would see no effect of his tap.
    for (auto& [app, open] : doors) {
        SCOPED_TRACE(AppName(app));
        Phone::I->OpenApp(app);
        driver.Wait(0.6);
        OpenGlobal();
        open();
        EXPECT_FALSE(IsOpen());
        EXPECT_EQ(Phone::CurrentApp(), app);
    }
}

TEST_F(ChatWindow, TheAdministrationsRoomIsLeftWhenItIsOver) {
    // The last argument makes it a room that cannot be left: there is no way to the list of chats,
    // and Back does nothing.
    Open("qel:7", "Комната администрации", 0, nullptr, true);
    driver.Wait(0.5);
    EXPECT_FALSE(driver.Sees("Чаты"));
    Phone::I->Back();
    EXPECT_TRUE(IsOpen());
    // An attempt to go to another app leaves the room in front and tells the player why.
    Phone::I->OpenApp(AppId::Garage);
    EXPECT_TRUE(Shows("qel:7"));
    EXPECT_TRUE(driver.Sees("Выйти можно только после того, как администратор завершит беседу"));
    Close(true);
    EXPECT_FALSE(IsOpen());

    Phone::I->OpenApp(AppId::Garage);
    driver.Wait(0.5);
    OpenGlobal();
    // An ordinary chat lets go at once and shows the app that was open below it.
    driver.Tap("Чаты");
    EXPECT_FALSE(IsOpen());
    EXPECT_EQ(Phone::CurrentApp(), AppId::Garage);
}

TEST_F(ChatWindow, WhatWasTypedWaitsInItsChannel) {
    OpenGlobal();
    driver.Tap("Сообщение");
    driver.Type("продам гараж");
    driver.Wait(0.3);
    Open(Talk, "Анна");
    driver.Wait(0.5);
    // The first letter is left out, so the check holds whether or not the field has made it a
    // capital.
    EXPECT_FALSE(driver.Sees("родам гараж"));
    EXPECT_FALSE(PhoneHooks::KeyboardOpen());
    OpenGlobal();
    EXPECT_TRUE(driver.Sees("родам гараж"));
}

// What people write and how they call themselves, at its worst. Nothing may leave the window.
TEST_F(ChatWindow, EverythingFits) {
    // Without a blank there is no place to break the line, neither in the message nor in the quote
    // of it below.
    const std::string word(120, 'W');
    Say({.from = Anna, .nick = "Анна <b>", .text = "<size=90>Скидка</size> <3", .level = 12});
    Say({.from = Boris,
         .nick = "Константин-Константинопольский-Заозёрный Младший Второй",
         .text = word,
         .level = 99});
    Say({.from = 10,
         .nick = "Вера",
         .text = "Я с префиксом",
         .role = 1,
         .nc = "#F472B6",
         .px = "Королева трасс и дорог",
         .pc = "#FB923C"});
    Say({.from = 11, .nick = "Глеб", .text = "Порядок в чате", .role = 2, .sr = 1});
    Say({.from = 12, .nick = "Дина", .text = "Проверим", .role = 2, .sl = 3});
    Say({.from = 13, .nick = "Егор", .text = "Решено", .role = 2, .sl = 6, .zg = true});
    Say({.mc = 3, .gs = "Майор полиции", .gk = "mvd", .from = 14, .nick = "Жанна", .text = "Ок"});
    Say({.from = 14, .edited = 5, .nick = "Жанна", .text = "Исправлено"});
    const int64_t quoting = Say({.from = Own,
                                 .nick = "Максим",
                                 .text = "Да",
                                 .replyTo = 2,
                                 .replyFrom = Boris,
                                 .replyNick = "Константин-Константинопольский",
                                 .replyText = word});
    Say({.from = Own, .nick = "Максим", .text = "👍🏽👨‍👩‍👧"});
    Say({.from = Own, .edited = 5, .nick = "Максим", .text = "Пока 👋"});
    OpenGlobal();
    // Both ends are shown in turn. The list has to finish at the newest message, which is looked
    // for at the end.
    win.scroll->SetNormalized({0, 1});
    Shot("chat_all_top");
    win.scroll->SetNormalized({0, 0});
    Shot("chat_all_end");
    // Only left and right are compared, for rows above and below the viewport are there to be
    // scrolled to.
    const auto room = win.viewport->rect.WorldBounds();
    for (auto& [id, row] : win.rows)
        for (auto& part : row->Children()) {
            const auto place = part->rect.WorldBounds();
            EXPECT_GE(place.x, room.x) << id << part->Name();
            EXPECT_LE(place.Right(), room.Right()) << id << part->Name();
        }
    EXPECT_TRUE(driver.Sees("Пока 👋"));
    auto quote = win.rows[quoting]->FindDeep("Quote");
    // The quoted text is the long word, so the quote would grow far beyond this if it were not cut
    // or wrapped.
    EXPECT_LE(quote->rect.Width(), 300);
}
