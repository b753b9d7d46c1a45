// The chat window on the player's phone, with a real server and another player who writes. With SHOTS=DIR in
// the environment it leaves pictures there.
#include <algorithm>

#include "Apps/Market/MarketOnline.h"
#include "Engine/Texture.h"
#include "Game/Fmt.h"
#include "Game/Player/Arrest.h"
#include "Net/Link/Events.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Sync/ChatCache.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Stage/Stage.h"
#include "phone_here.h"

namespace {

// Drives the real phone by reading and tapping its screen, while Anna writes to it through a real
// server. What the player does shows in the chat window, what reaches the phone in its cache of
// messages, and what it tells him in the game's notes. Pushed messages arrive at their own pace,
// so the tests wait with Soon for a condition before they check that something else has not
// happened. Windows, drafts and muted players are shared by the whole program and are put back
// after each test.
class ChatWindow : public PhoneHere {
  protected:
    // What a test leaves in these shared places would change the next one: an open window or a
    // muted Anna would swallow its notes. They are undone first, before the base class takes down
    // the rest.
    void TearDown() override {
        TgChat::Close(true);
        TgChat::drafts->clear();
        for (auto id : TgMute::Marked()) TgMute::SetSilent(id, false, "");
        PhoneHere::TearDown();
    }
    // Walks the rows from the oldest to the newest. y grows upwards, so the heights have to fall,
    // as in 90, 60, 30; equal heights pass as well.
    static bool InOrder() {  // the newest at the bottom
        std::vector<float> heights;
        for (auto& [id, row] : TgChat::win.rows)
            heights.push_back(row->rect.PointIn(*TgChat::win.content, {}).y);
        return std::ranges::is_sorted(heights, std::greater());
    }
    // A refused message is reported as a failure, but the test goes on with an empty NMsg.
    NMsg Says(const std::string& text, const std::string& channel = "global", int64_t replyTo = 0) {
        auto reply =
            anna.Post<NChatRes>("/api/chat", NChatReq{.channel = channel, .text = text, .replyTo = replyTo});
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.messages.empty() ? NMsg() : reply.messages.back();
    }
};

}  // namespace

TEST_F(ChatWindow, TwoPlayersTalk) {
    anna.Listen();
    NetUi::PlayerSheet(anna.id);
    ASSERT_TRUE(Sees("Написать"));
    driver.Wait(1);
    driver.Tap("Написать");
    EXPECT_TRUE(Sees("Здесь пока пусто"));
    const auto dm = Net::DmChannel(anna.id);
    ASSERT_TRUE(TgChat::Shows(dm));
    Shot("chat_empty");
    // A ready question of the empty chat; the tap sends it at once, without the text field.
    driver.Tap("Ещё актуально?");
    EXPECT_TRUE(Soon([&] { return anna.Hear().type == "chat"; }));

    driver.Tap("Сообщение");
    driver.Type("<b>привет</b>");
    driver.Tap("Отпр.");
    // The ready question and the typed text make two rows.
    EXPECT_TRUE(Soon([&] { return TgChat::win.rows.size() == 2; }));
    // Tags that a player types have to arrive as letters and not as formatting; the same is
    // checked on his own screen further down.
    EXPECT_EQ(anna.Hear().msg->text, "<b>привет</b>");

    // Cleared so that the check below speaks only of the messages that come while the chat is
    // open.
    Game::S->notes.clear();
    const auto first = Says("И вам привет! Машина ещё продаётся?", dm);
    EXPECT_TRUE(Sees("И вам привет!"));
    Says("<size=90>Скидка", dm, first.id);
    EXPECT_TRUE(Sees("<size=90>Скидка"));
    EXPECT_TRUE(Game::S->notes.empty()) << "he reads it already";
    Shot("chat_dm");

    TgChat::Close();
    driver.Wait(0.3);
    EXPECT_EQ(TgChat::Unread(dm, first.time), 0);
    Says("Ау", dm);
    EXPECT_TRUE(Soon([] { return !Game::S->notes.empty(); }));
    driver.Wait(0.7);
    driver.Tap("Ау");
    EXPECT_TRUE(TgChat::Shows(dm)) << "its note leads there";
    TgChat::Close();
    Phone::I->GoHome();
    // Puts the game into its lessons and remembers the earlier value, which is restored before the
    // note is tried again.
    const auto [lessons, note] = std::pair(std::exchange(Game::S->tutor, 1), PhoneHere::Newest());
    Phone::I->AppOf(AppId::Chat)->OpenNote(note.title, note.text);
    EXPECT_FALSE(TgChat::IsOpen()) << "not in the lessons";
    Game::S->tutor = lessons;
    Phone::I->AppOf(AppId::Chat)->OpenNote(note.title, note.text);
    EXPECT_TRUE(TgChat::Shows(dm));
    TgChat::Close();
    // Tells whether the phone's cache still holds a message. The talk has to be cached already, as
    // the result is used without a check for null.
    const auto known = [&](int64_t id) {
        return std::ranges::count(*Net::CachedChat(dm), id, [](auto& m) { return m->id; }) > 0;
    };
    const auto mistake = Says("Это не вам", dm).id, again = Says("Это не вам", dm).id;
    EXPECT_TRUE(Soon([&] { return known(again); }));
    // Each turn first finds the note, then deletes one message and waits until the phone has
    // dropped it. So the second turn proves that the note outlived the first deletion.
    for (const auto id : {mistake, again}) {
        EXPECT_EQ(Newest().text, "Это не вам") << "one note tells of both";
        EXPECT_TRUE(anna.Post("/api/chat/delete", NMsgEditReq{id, ""}).ok);
        EXPECT_TRUE(Soon([&] { return !known(id); }));
    }
    EXPECT_NE(Newest().text, "Это не вам") << "gone for all";
    TgMute::SetSilent(anna.id, true, "Анна");
    Game::S->notes.clear();
    Says("Ау!", dm);
    // Six: the ready question, the typed text, Anna's first two, "Ау" and "Ау!"; the two deleted
    // ones no longer count. Waiting for this shows that the message has arrived, so the missing
    // note is due to the muting.
    EXPECT_TRUE(Soon([&] { return Net::Chat[dm]->size() == 6; }));
    EXPECT_TRUE(Game::S->notes.empty());
}

// One is deleted while the game is closed, others in its next run, with and without a live line.
TEST_F(ChatWindow, AMessageDeletedForAllLeavesTheNotesOfAnEarlierRun) {
    const auto dm = Net::DmChannel(anna.id);
    // Counts the notes with this text; as the tests use it, 0 means that the note is gone.
    const auto told = [](const char* text) {
        return std::ranges::count(Game::S->notes, text, [](auto& note) { return note->text; });
    };
    const auto takeBack = [&](const NMsg& message) {
        EXPECT_TRUE(anna.Post("/api/chat/delete", NMsgEditReq{message.id, ""}).ok);
    };
    // Plays a restart: the network stops, the game is saved, meanwhile runs as if the phone were
    // off, then the game is loaded and connected again. Whatever meanwhile changes in the game
    // itself it has to save, or the loading undoes it.
    const auto restart = [&](const std::function<void()>& meanwhile) {
        NetRunner::I->object().Destroy();
        driver.Wait(0);
        Game::SaveNow();
        meanwhile();
        Game::Load();
        Net::Init();
        ASSERT_TRUE(Soon([] { return Net::Ready() && Net::Realtime(); }));
    };
    // A note of another app, which must still stand at the end, whatever is deleted in the chat.
    Game::Notify(AppId::Bank, "Анна Орлова", "Перевод");
    const auto twice = Says("Ау", dm), mistake = Says("Это не вам", dm), again = Says("Ау", dm);
    const auto old = Says("Старое", dm), hello = Says("Привет", dm);
    ASSERT_TRUE(Soon([&] { return told("Привет"); }));

    restart([&] {
        // The note becomes four days old and its message is removed from the table directly, with
        // no deletion reported: this is how a letter looks that the server has dropped for its
        // age.
        for (auto& note : Game::S->notes)
            if (note->text == "Старое") note->time -= 4 * 86400;
        Game::SaveNow();
        server.Data().Run("DELETE FROM messages WHERE id = ?", old.id);
        // Both messages behind one note go while the phone is off, so it has to find out by itself
        // after the start.
        for (auto& message : {mistake, again}) takeBack(message);
    });
    EXPECT_TRUE(Soon([&] { return !told("Это не вам"); }));
    EXPECT_TRUE(told("Ау")) << "he has said it twice";
    EXPECT_TRUE(told("Старое")) << "nobody has deleted it: the server keeps letters for some days";
    // The other "Ау" was deleted before; with this one nothing stands behind the note any more.
    // Here the news comes over the live line.
    takeBack(twice);
    EXPECT_TRUE(Soon([&] { return !told("Ау"); }));
    Net::StopWs();
    // Deleted while the live line is down, within the same run: the phone has to catch up once it
    // is connected again.
    takeBack(hello);
    Net::StartWs();
    EXPECT_TRUE(Soon([&] { return !told("Привет"); }));
    EXPECT_TRUE(told("Перевод"));
}

TEST_F(ChatWindow, OneNoteTellsOfTheSameQuestionAboutTwoCars) {
    // Hands the event straight to the phone, without the server. The number of the car serves as
    // the message's id too, so the ids below tell which talk is meant.
    const auto tell = [&](const char* type, int64_t car) {
        NMsg message;
        message.id = car;
        message.from = anna.id;
        message.channel = "deal:" + std::to_string(car) + ":" + std::to_string(anna.id);
        message.nick = "Анна";
        message.text = "Ещё актуально?";
        Net::Handle({.type = type, .msg = std::make_shared<NMsg>(message)});
    };
    Game::S->notes.clear();
    // Gives the id of the message that the note leads to, or 0 if the app has none.
    const auto leadsTo = [&](AppId app) {
        const auto message = Net::MessageOfNote(app, "Анна", "Ещё актуально?");
        return message ? message->id : 0;
    };
    for (const int car : {1, 2}) tell("chat", car);
    EXPECT_EQ(Game::S->notes.size(), 1u);
    // Both questions share one note, which leads to the newer; once that is deleted it falls back
    // to the other.
    EXPECT_EQ(leadsTo(AppId::Market), 2);
    EXPECT_EQ(leadsTo(AppId::Chat), 0) << "there she has said nothing";
    tell("chatdel", 2);
    EXPECT_EQ(Game::S->notes.size(), 1u) << "the other one still stands";
    EXPECT_EQ(leadsTo(AppId::Market), 1);
    tell("chatdel", 1);
    EXPECT_TRUE(Game::S->notes.empty());
}

TEST_F(ChatWindow, APhotoThatCouldNotBeFetchedIsAskedForAgain) {
    const Engine::Pixels grey{30, 20, std::vector<uint8_t>(30 * 20 * 4, 200)};
    anna.Send("POST", "/api/chat/photo?channel=global", Engine::Pictures::EncodeJpeg(grey, 70));
    // Without its table the server cannot answer for the photo, though nobody has deleted it.
    // Renaming it back ends the trouble with the photo unharmed.
    server.Data().Run("ALTER TABLE chat_photos RENAME TO elsewhere");
    TgChat::Open("global", "Общий чат");
    ASSERT_TRUE(Sees("Загружаем фото…"));
    // Leaves time for the fetch to fail: a failure must not be shown as a deletion, for the phone
    // would then have no reason to ask again.
    driver.Wait(3);
    EXPECT_FALSE(driver.Sees("Фото удалено")) << "nobody has said so";
    server.Data().Run("ALTER TABLE elsewhere RENAME TO chat_photos");
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Загружаем фото…"); }));
    EXPECT_FALSE(driver.Sees("Фото удалено"));
}

// Changes are pushed; whoever was away finds them when he is back, in the open chat and in one opened later.
TEST_F(ChatWindow, ThePlayerComesBackToWhatWasSaidMeanwhile) {
    const auto dm = Net::DmChannel(anna.id);
    const auto first = Says("Продаю за миллион", dm), second = Says("Это шутка", dm);
    const auto open = Says("Всем привет");
    // Both chats are opened once so that the phone knows their messages; the changes below then
    // concern things it already holds.
    TgChat::Open("global", "Общий чат");
    EXPECT_TRUE(Sees("Всем привет"));
    TgChat::Open(dm, "Анна Орлова");
    EXPECT_TRUE(Sees("Продаю за миллион"));

    Net::StopWs();
    driver.Wait(0.1);
    // Four kinds of change while it is away: an edit, a deletion, a reaction and a new message.
    // The reaction is in the chat that is not open.
    EXPECT_TRUE(anna.Post("/api/chat/edit", NMsgEditReq{first.id, "Продаю за полмиллиона"}).ok);
    EXPECT_TRUE(anna.Post("/api/chat/delete", NMsgEditReq{second.id, ""}).ok);
    EXPECT_TRUE(anna.Post("/api/chat/react", NMsgEditReq{open.id, "🔥"}).ok);
    Says("Ну что?", dm);
    Net::StartWs();
    ASSERT_TRUE(Soon([] { return Net::Realtime(); }));
    EXPECT_TRUE(Sees("Продаю за полмиллиона"));
    EXPECT_TRUE(Soon([&] { return driver.Sees("Ну что?") && !driver.Sees("Это шутка"); }));
    TgChat::Open("global", "Общий чат");
    EXPECT_TRUE(Sees("🔥"));
}

TEST_F(ChatWindow, OlderMessagesThatComeLaterStandAbove) {
    // Checks for null first, as nothing is cached for a channel that the phone has not met or has
    // forgotten.
    auto knows = [](size_t count) {
        auto known = Net::CachedChat("global");
        return known && known->size() == count;
    };
    ASSERT_TRUE(Soon([] { return Net::Realtime(); }));  // else nothing is pushed to it
    for (auto* text : {"Раз", "Два"}) Says(text);
    ASSERT_TRUE(Soon([&] { return knows(2); }));
    // Makes the phone forget the first two, so that the third arrives before them and the older
    // ones have to be fetched when the chat opens.
    Net::ForgetChats();
    Says("Три");  // is pushed: the only one that the phone knows
    ASSERT_TRUE(Soon([&] { return knows(1); }));
    TgChat::Open("global", "Общий чат");
    EXPECT_TRUE(Soon([] { return TgChat::win.rows.size() == 3; }));
    // Gives the rows time to take their places before their heights are compared.
    driver.Wait(0.1);
    EXPECT_TRUE(InOrder());
}

TEST_F(ChatWindow, BuyerAndSellerTalkAboutAListing) {
    const NListReq offer{.price = 90'000, .car = NewCarJson()};
    const auto listing = anna.Post<NListingsRes>("/api/market", offer).listing->id;
    Phone::I->OpenApp(AppId::Market);
    driver.Wait(1);
    MarketOnline::Open(listing);
    ASSERT_TRUE(Sees("Объявление"));
    driver.Wait(1);
    ScrollTo("Написать продавцу");
    driver.Swipe({215, 700}, {215, 500}, 0.3);
    driver.Wait(0.5);
    driver.Tap("Написать продавцу");
    // The listing and then the buyer, who is the player here; Anna is the seller.
    const auto channel = "deal:" + std::to_string(listing) + ":" + std::to_string(player);
    ASSERT_TRUE(Soon([&] { return TgChat::Shows(channel); }));
    EXPECT_TRUE(Sees("сделка на ReruDuvoе"));
    driver.Wait(0.5);
    driver.Tap("Торг уместен?");
    EXPECT_TRUE(Soon([&] { return TgChat::win.rows.size() == 1; }));
    Says("Немного уступлю", channel);
    EXPECT_TRUE(Sees("Немного уступлю"));
    Shot("chat_deal");
    // Back closes only the talk and leaves the listing beneath it open.
    Phone::I->Back();
    EXPECT_FALSE(TgChat::IsOpen());
    EXPECT_TRUE(Sees("Объявление"));
}

TEST_F(ChatWindow, WhosePriceWasAcceptedPaysItFromTheTalk) {
    const NListReq offer{.price = 90'000, .car = NewCarJson()};
    const auto id = std::to_string(anna.Post<NListingsRes>("/api/market", offer).listing->id);
    std::shared_ptr<NListingsRes> offered;
    Net::Post<NListingsRes>("/api/market/" + id + "/offer", NOfferReq{.price = 70'000},
                            [&](auto reply) { offered = reply; });
    // The offer has to be on the server before Anna looks for it below, where at(0) would
    // otherwise fail.
    ASSERT_TRUE(Soon([&] { return offered != nullptr; }));
    ASSERT_TRUE(Soon([] { return Net::Realtime(); }));
    TgChat::Open("deal:" + id + ":" + std::to_string(player), "Анна Орлова");
    ASSERT_TRUE(Sees("Купить"));
    const auto his =
        "/api/offers/" + std::to_string(anna.Get<NListingsRes>("/api/market/" + id).offers.at(0).id);
    // Counted beforehand, since earlier steps may have left notes; with the talk open, the
    // accepted price must not add one.
    const auto notes = Game::S->notes.size();
    ASSERT_TRUE(anna.Post(his + "/accept").ok);
    ASSERT_TRUE(Sees("Оплатить"));
    EXPECT_FALSE(driver.Sees("Купить"));
    EXPECT_TRUE(driver.Sees("Цена для вас 70 000 ₽"));
    EXPECT_EQ(Game::S->notes.size(), notes) << "he reads it there";
    Shot("chat_pay");

    ASSERT_TRUE(anna.Post(his + "/decline").ok);
    // A withdrawn acceptance brings the ordinary button back.
    ASSERT_TRUE(Sees("Купить"));
    Net::Post<NListingsRes>("/api/market/" + id + "/offer", NOfferReq{.price = 80'000}, [](auto) {});
    ASSERT_TRUE(Soon([&] { return anna.Get<NListingsRes>("/api/market/" + id).offers.size() == 2; }));
    // Closed before the second acceptance, so that this time a note has to tell him.
    TgChat::Close();
    // The newest offer comes first: the 70 000 stood here alone before, now it is the 80 000.
    const auto second = anna.Get<NListingsRes>("/api/market/" + id).offers.at(0).id;
    ASSERT_TRUE(anna.Post("/api/offers/" + std::to_string(second) + "/accept").ok);
    EXPECT_TRUE(Soon([] { return Newest().text.starts_with("Цена принята: " + Fmt::Rub(80'000)); }));

    TgChat::Open("deal:" + id + ":" + std::to_string(player), "Анна Орлова");
    ASSERT_TRUE(Sees("Оплатить"));
    driver.Wait(1);
    driver.Tap("Оплатить");
    ASSERT_TRUE(Sees("Оплатить 80 000 ₽?"));
    driver.Wait(1);
    Shot("chat_pay_ask");
    // The first tap only opened the question; this one, on a button with the same label, pays.
    driver.Tap("Оплатить");
    // 10 000 000 - 80 000 leaves 9 920 000: the accepted price is taken, not the 90 000 of the
    // listing.
    EXPECT_TRUE(Soon([] { return Game::S->account == 10'000'000 - 80'000 && Game::S->cars.size() == 1; }));
    EXPECT_TRUE(Sees("Продано · 80 000 ₽"));

    server.Data().Run("UPDATE deals SET dealPrice = 0");  // as after a sale by the server itself
    TgChat::Close();
    TgChat::Open("deal:" + id + ":" + std::to_string(player), "Анна Орлова");
    EXPECT_TRUE(Sees("Продано"));
    driver.Wait(1);
    EXPECT_FALSE(driver.Sees("Продано · 0 ₽"));
}

TEST_F(ChatWindow, ANewPriceIsNoNewsForWhoHasSetIt) {
    const NListReq offer{.price = 90'000, .car = NewCarJson()};
    const auto id = anna.Post<NListingsRes>("/api/market", offer).listing->id;
    // Makes the player the seller of Anna's listing without driving the sale through the screen;
    // Anna becomes the one who asks, so the channel ends with her id.
    server.Data().Run("UPDATE deals SET seller = ? WHERE id = ?", player, id);
    const auto channel = "deal:" + std::to_string(id) + ":" + std::to_string(anna.id);
    const auto asked = Says("Уступите?", channel);
    TgChat::Open(channel, "Анна Орлова");
    ASSERT_TRUE(Sees("Уступите?"));
    TgChat::Close();
    // Sets the new price five seconds apart from her question, so that the times compared below
    // can differ.
    Engine::Clock::Step(5);

    std::shared_ptr<NListingsRes> done;
    Net::Post<NListingsRes>("/api/market/" + std::to_string(id) + "/edit", NListEditReq{.price = 80'000},
                            [&](auto reply) { done = reply; });
    ASSERT_TRUE(Soon([&] { return done != nullptr; }));
    EXPECT_TRUE(done->ok) << done->error;
    const auto hers = anna.Get<NDialogsRes>("/api/dialogs").dialogs.at(0);
    EXPECT_TRUE(hers.last.starts_with("Новая цена")) << hers.last;
    std::shared_ptr<NDialogsRes> his;
    Net::Get<NDialogsRes>("/api/dialogs", [&](auto reply) { his = reply; });
    ASSERT_TRUE(Soon([&] { return his != nullptr; }));
    // In his list the talk keeps the time of her question, while in hers the new price is the last
    // message.
    EXPECT_EQ(his->dialogs.at(0).time, asked.time);
    bool loaded = false;
    Net::LoadChat(channel, [&] { loaded = true; });
    ASSERT_TRUE(Soon([&] { return loaded; }));
    // The message about the price is in his talk like any other; it just does not count as unread.
    ASSERT_EQ(Net::CachedChat(channel)->size(), 2u);
    EXPECT_EQ(TgChat::Unread(channel, hers.time), 0);

    // She asks again, and then the phone is started anew: all that it hears of the talk is the sale.
    const auto again = Says("А торг?", channel);
    ASSERT_TRUE(Soon([&] { return Net::CachedChat(channel)->size() == 3; }));
    // Forgotten only after her question has arrived, so the sale is the single message in the
    // cache afterwards.
    Net::ForgetChats();
    FakePhone boris(server, "Борис");
    ASSERT_TRUE(boris.Pay<NRes>("/api/market/" + std::to_string(id) + "/buy", NOfferReq{80'000}, 80'000).ok);
    ASSERT_TRUE(Soon([&] { return Net::CachedChat(channel) != nullptr; }));
    EXPECT_TRUE(Net::CachedChat(channel)->back()->text.starts_with("Машина продана"));
    // Her question still counts as unread, although the cache no longer holds it; the sale itself
    // adds nothing.
    EXPECT_EQ(TgChat::Unread(channel, again.time), 1);
    Phone::I->OpenApp(AppId::Chat);
    EXPECT_TRUE(Sees("А торг?"));
    EXPECT_TRUE(std::ranges::none_of(Game::S->notes,
                                     [](auto& note) { return note->text.starts_with("Машина продана"); }));
}

TEST_F(ChatWindow, LiesOverAPageThatCoversThePhone) {
    auto page = Stage::Open("Map", Engine::Black);
    TgChat::Open("global", "Общий чат");
    driver.Wait(0.5);
    EXPECT_TRUE(driver.Sees("Общий чат"));
    EXPECT_TRUE(page->Covered());
    // Escape takes away only the topmost, the chat; the page beneath it stays.
    driver.Key(Engine::Key::Escape);
    EXPECT_FALSE(TgChat::IsOpen());
    EXPECT_TRUE(page);
    TgChat::Open("global", "Общий чат");
    Game::Jail(600, "Слить бензин");
    driver.Wait(1);
    EXPECT_FALSE(TgChat::IsOpen()) << "the phone is taken away";
    EXPECT_FALSE(page);
}

TEST_F(ChatWindow, APhotoThatIsNoPictureIsGone) {
    const Engine::Pixels grey{30, 20, std::vector<uint8_t>(30 * 20 * 4, 200)};
    // The next photo gets the number 901, so the phone cannot show a picture that it has kept from
    // another test.
    server.Data().Run(
        "INSERT INTO sqlite_sequence VALUES('chat_photos', 900)");  // the phone knows none of these
    anna.Send("POST", "/api/chat/photo?channel=global", Engine::Pictures::EncodeJpeg(grey, 70));
    // Spoiled after the sending, since the server takes only real pictures. The fetch itself
    // succeeds here, and so the phone may call the photo gone, unlike after a failed one.
    server.Data().Run("UPDATE chat_photos SET data = 'no picture'");
    TgChat::Open("global", "Общий чат");
    EXPECT_TRUE(Sees("Фото удалено"));
}
