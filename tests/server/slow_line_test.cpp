// What the player sees and does while an answer takes its time.
#include "Apps/Clubs/OwnClub.h"
#include "Apps/Market/Trade.h"
#include "Core/Voice/VoiceCodec.h"
#include "Engine/App.h"
#include "Engine/Files.h"
#include "Engine/Picker.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Hooks.h"
#include "Game/Trade/Auction.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Trade/NetTrade.h"
#include "Net/Voice/VoiceNet.h"
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireInbox.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Chat/Attachments.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Online/PlayerSheet.h"
#include "fault_proxy.h"
#include "found_club.h"
#include "phone_here.h"

namespace {

// The player's phone talks to the server through a FaultProxy, which can hold, lose, slow down or
// cut what passes. The proxy is a member of this class, so Url may be asked only once construction
// is over, not from the base's constructor.
class SlowLine : public PhoneHere {
  protected:
    std::string Url() override { return "http://127.0.0.1:" + line.Port(); }
    // The driver's frames wait for all answers, a player's don't.
    static bool Live(const std::function<bool()>& until) {
        // One frame of a sixtieth of a second, then the question: the comma throws the step's
        // result away and returns that of `until`.
        return ::Soon([&] { return Engine::App::Step(1 / 60.0f), until(); });
    }
    static void PassFrames(int count) {
        // The count is looked at after each frame and must fall below zero: from 70 it fails at 70
        // down to 0 and holds on the 72nd frame, so a little more than `count` passes.
        EXPECT_TRUE(Live([&] { return count-- < 0; }));
    }
    static constexpr int Slow = 70;  // frames: whatever takes so long comes over a thin line
    static std::string Photo(int side) {
        Engine::Random chance{1};  // what is alike would be small
        Engine::Pixels pixels{side, side, std::vector<uint8_t>(size_t(side) * size_t(side) * 4)};
        for (auto& part : pixels.rgba) part = uint8_t(chance.Next(256));
        return Engine::Pictures::EncodeJpeg(pixels, 70);
    }
    int64_t Sent(const std::string& path, const std::string& bytes) {  // by Anna, to all
        const auto sent = anna.Send("POST", path + "?channel=global&wave=" + std::string(40, 'c'), bytes,
                                    {{"X-Op", FakePhone::NewOp()}});
        const auto reply = Engine::Json::Read<NChatRes>(sent->Body()).value_or(NChatRes());
        // A photo fills `pi` and a voice message `vo`, the other staying zero, so the sum is the
        // id of whichever was sent. Zero means that it was refused or could not be read.
        return reply.messages.empty() ? 0 : reply.messages[0].pi + reply.messages[0].vo;
    }
    // Built after the base, whose server must already have its port.
    FaultProxy line{server.Port()};
};

}  // namespace

// Real time passes here: more than phone and server wait when nothing comes.
TEST_F(SlowLine, WhatIsOnItsWayForLongArrives) {
    constexpr int speed = 2000, soon = 18, late = 45;  // bytes a second; seconds
    std::vector<float> noise(size_t(VoiceCodec::Rate * 21));
    Engine::Random chance{1};
    for (auto& sample : noise) sample = float(chance.Next(1000)) / 2000;
    const auto speech = VoiceCodec::EncodeMessage(noise), jpeg = Photo(256);
    // At 2000 bytes a second, more than 90,000 bytes take over 45 seconds, and a photo of more
    // than 36,000 takes over 18. Smaller ones would arrive too soon to prove anything.
    ASSERT_GT(speech.size(), speed * late);
    ASSERT_GT(jpeg.size(), speed * soon);
    const auto photo = Sent("/api/chat/photo", jpeg), voice = Sent("/api/chat/voice", speech);
    // 36,000 random bytes become 48,000 characters in Base64, about 24 seconds on this line, and
    // being random they hardly shrink if packed.
    const auto record = Engine::Crypto::Base64(Engine::Crypto::RandomBytes(speed * soon));
    server.Data().Run("INSERT OR REPLACE INTO saves(account, at, level, data) VALUES(?, 1, 1, ?)", player,
                      record);

    line.speed = speed;
    // Shared with the callbacks, since an answer may still come after a failed check has ended the
    // test and its locals are gone.
    const auto came = std::make_shared<std::map<std::string, bool>>();
    ChatPhotos::Full(photo, [=](auto texture) { (*came)["a photo"] = bool(texture); });
    VoiceNet::Load(voice, [=](auto samples) { (*came)["a voice"] = bool(samples); });
    Net::Get<NSaveRes>("/api/save", [=](auto reply) { (*came)["a copy"] = reply->data == record; });
    // The same record goes the other way, so a long upload is tried as well as long downloads.
    Net::Post<NRes>("/api/me/snapshot", NSnapReq{.docs = "{\"x\":\"" + record + "\"}", .garage = "="},
                    [=](auto reply) { (*came)["a report"] = reply->ok; });
    // Waits for four answers of whatever kind; the loop after it says which of them came without
    // its content.
    EXPECT_TRUE(Live([&] { return came->size() == 4; }));
    for (auto& [what, arrived] : *came) EXPECT_TRUE(arrived) << what;
    line.speed = 0;
}

// All at once would share a thin line, and pages would wait behind them.
TEST_F(SlowLine, PicturesComeOneAfterAnotherAndFirstWhereThePlayerLooks) {
    server.Data().Run("INSERT INTO photos VALUES(?, ?)", anna.id, Photo(30));
    std::vector<int> came;
    const auto look = [&](int version) {
        AvatarPhotos::Get(anna.id, version, [&came, version](auto) { came.push_back(version); });
    };
    line.HoldAnswersTo("GET /api/photo/");
    // The first picture is held past the Slow limit. From this the phone learns that its line is
    // thin, and the rest of the test depends on it.
    look(1);
    PassFrames(Slow);
    line.HoldAnswersTo("");
    ASSERT_TRUE(Live([&] { return came.size() == 1; }));

    line.HoldAnswersTo("GET /api/photo/");
    // Six more, versions 2 to 7, of which only one may be on its way at a time.
    for (int version = 2; version < 8; version++) look(version);
    PassFrames(Slow);
    EXPECT_EQ(line.waiting, 1);
    look(5);  // he has tapped it
    line.HoldAnswersTo("");
    // One from the beginning, six from the loop and the second call for version 5.
    EXPECT_TRUE(Live([&] { return came.size() == 8; }));
    // 2 was already under way when he tapped, so 5 can only come next. It is there twice because
    // both of its callers are answered at once; the others follow.
    EXPECT_EQ(std::vector(came.begin(), came.begin() + 4), (std::vector{1, 2, 5, 5}));
}

TEST_F(SlowLine, APictureThatGotLostComesLater) {
    server.Data().Run("INSERT INTO photos VALUES(?, ?)", anna.id, Photo(30));
    bool came = false;
    line.LoseAnswersTo("GET /api/photo/");
    AvatarPhotos::Get(anna.id, 1, [&](auto) { came = true; });
    driver.Wait(1);
    // A lost answer is not passed on as an empty picture: the callback keeps waiting.
    EXPECT_FALSE(came);
    line.LoseAnswersTo("");
    // Nobody asks again here, so the phone must have repeated the request by itself.
    EXPECT_TRUE(Soon([&] { return came; }));
}

TEST_F(SlowLine, PicturesAskedForWhileTheServerRestartsComeWhenItIsBack) {
    server.Data().Run("INSERT INTO photos VALUES(?, ?)", anna.id, Photo(30));
    int asked = 0, came = 0;
    for (const int count : {1, 40})
        for (const int seconds : {5, 40}) {
            server.Restart(0, [&] {
                Net::Moved = true;  // so that the phone asks for nothing else by itself
                // `asked` serves as the version too, so no picture was seen before. It goes on
                // counting through the four rounds, up to 1 + 1 + 40 + 40 = 82.
                for (int i = 0; i < count; i++) AvatarPhotos::Get(anna.id, ++asked, [&](auto) { came++; });
                driver.Wait(seconds);
                Net::Moved = false;
            });
            // The totals are compared, so a single picture lost in an earlier round would show
            // here.
            EXPECT_TRUE(Soon([&] { return came == asked; })) << count << ", " << seconds << " seconds";
        }
}

TEST_F(SlowLine, ATalksNewestPhotoComesFirstAndNoneForWhoHasLeft) {
    // Taken from the requests the proxy has heard, in their order, so it shows what was asked for
    // and not just what was drawn.
    const auto asked = [&] {
        std::vector<int64_t> photos;
        for (auto& match : Engine::Strings::MatchAll(line.Heard(), "GET /api/chat/photo/([0-9]+)"))
            photos.push_back(*Engine::Strings::ToInt(match[1]));
        return photos;
    };
    const auto visit = [&] {
        line.HoldAnswersTo("GET /api/chat/photo/");
        TgChat::Open("global", "Общий чат");
        EXPECT_TRUE(Live([&] { return line.waiting > 0; }));
        PassFrames(Slow);
        TgChat::Close(true);
        EXPECT_TRUE(Live([] { return !TgChat::IsOpen(); }));
        // The answer is let through only when the chat is closed. The second after it gives the
        // phone time to ask for more, which it should not do.
        line.HoldAnswersTo("");
        driver.Wait(1);
    };
    const auto first = Sent("/api/chat/photo", Photo(30));
    // With one photo only, this visit shows the phone that the line is thin.
    visit();
    int64_t last = 0;
    for (int i = 0; i < 4; i++) last = Sent("/api/chat/photo", Photo(30));
    visit();
    // Of the four new photos only the newest was asked for before he left, and the one from the
    // first visit is not fetched again.
    EXPECT_EQ(asked(), (std::vector{first, last}));
}

TEST_F(SlowLine, ATransferUnderWayIsKnownToEverySheet) {
    server.Data().Run("UPDATE accounts SET level = 20");
    // The space ends the path, so that longer routes with the same beginning are not held.
    line.HoldAnswersTo("POST /api/transfer ");
    NetUi::TransferSheet("", anna.id, "Анна");
    driver.Wait(1);
    driver.Tap("Ввести сумму");
    driver.Wait(1);
    driver.Tap("10%");
    driver.Tap("Подтвердить");
    ASSERT_TRUE(Sees("Переводим…"));

    // The sheet that began the transfer is gone while its request is still held, so the new sheet
    // must know of it from elsewhere.
    Phone::I->OpenSheets().back()->Close(true);
    NetUi::TransferSheet("", anna.id, "Анна");
    ASSERT_TRUE(Sees("Переводим…"));
    EXPECT_FALSE(driver.Sees("Ввести сумму"));
    line.HoldAnswersTo("");
    ASSERT_TRUE(Sees("Перевод выполнен"));
    // Ten percent of 10,000,000 has left once; Anna's inbox below shows that it also arrived once.
    EXPECT_EQ(Game::S->account, 9'000'000);
    EXPECT_EQ(anna.Get<NInboxRes>("/api/inbox").items.size(), 1u);
}

TEST_F(SlowLine, WhoMeansItTwiceIsToldToWaitAndPaysOnce) {
    constexpr auto wait = "Подождите: прошлая операция ещё идёт";
    ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="}).ok);
    const auto club = FoundClub(anna, NClubReq{.name = "Питерские", .tag = "SPB"}).club;
    ASSERT_TRUE(club);
    Net::Post<NClubsRes>("/api/clubs/" + club->id + "/join", NClubReq());
    const auto deposited = [&]() -> int64_t {
        auto data = server.Data();  // the row needs it
        const auto row = data.Find("SELECT deposited FROM club_members WHERE player = ?", player);
        // -1 means that he is not yet a member, while 0 is a member who has given nothing. The
        // wait below for 0 is therefore a wait for the joining.
        return row ? row.Number(0) : -1;
    };
    ASSERT_TRUE(Soon([&] { return deposited() == 0; }));

    line.HoldAnswersTo("POST /api/club/deposit");
    // Four deposits while the first is unanswered: the same sum at once is taken for a double tap
    // and passes in silence, another sum is told to wait, and so is the same sum some seconds
    // later. None of the three may be paid.
    OwnClub::Deposit(*club, 1'000'000);
    OwnClub::Deposit(*club, 1'000'000);
    EXPECT_FALSE(driver.Sees(wait)) << "a double tap";
    OwnClub::Deposit(*club, 2'000'000);
    EXPECT_TRUE(driver.Sees(wait)) << "something else";
    driver.Wait(4);  // the word goes
    ASSERT_FALSE(driver.Sees(wait));
    OwnClub::Deposit(*club, 1'000'000);
    EXPECT_TRUE(driver.Sees(wait)) << "he has thought about it";

    line.HoldAnswersTo("");
    ASSERT_TRUE(Soon([] { return !OwnClub::asking; }));
    // Only the first million is gone, and the club has got the same one.
    EXPECT_EQ(Game::S->account, 9'000'000);
    EXPECT_EQ(deposited(), 1'000'000);
}

TEST_F(SlowLine, AListingsDescriptionIsAskedForUntilItComes) {
    const auto id =
        anna.Post<NListingsRes>("/api/market", NListReq{.price = 90'000, .car = NewCarJson(7)}).listing->id;
    line.LoseAnswersTo("GET /api/market/" + std::to_string(id));
    // The listing is handed over with no description, so the sheet has to ask for it.
    MarketOnline::EditSheet(std::make_shared<NListing>(NListing{.id = id, .price = 90'000}));
    ASSERT_TRUE(Sees("Загружаем описание…"));
    driver.Wait(1);
    line.LoseAnswersTo("");
    // The sheet stays open and nothing is tapped: it must repeat its request until an answer gets
    // through.
    EXPECT_TRUE(Soon([&] { return !driver.Sees("Загружаем описание…"); }));
}

TEST_F(SlowLine, WhatIsTypedWhileAMessageIsBeingSavedStays) {
    using namespace TgChat;
    Open("global", "Общий чат");
    driver.Wait(1);
    SendRaw("раз");
    ASSERT_TRUE(Soon([] { return win.rows.size() == 1; }));
    const auto message = Net::Chat["global"]->back();
    StartEdit(message);
    win.input->SetText("раз два");
    Send();
    // Typed after the sending but before the answer, which knows only of "раз два".
    win.input->SetText("раз два три");
    // The message changes when the answer is in, so this is the moment at which the field might
    // have been cleared.
    ASSERT_TRUE(Soon([&] { return message->text == "раз два"; }));
    EXPECT_EQ(win.input->GetText(), "раз два три");
    EXPECT_EQ(win.editingId, message->id) << "he is not done with it";
    // Still the same edit, so it changes the message again instead of adding a second one.
    Send();
    // Now nothing was typed in between, so the answer ends the edit and empties the field.
    EXPECT_TRUE(Soon([&] { return message->text == "раз два три" && !win.editingId; }));
    EXPECT_EQ(win.input->GetText(), "");
    Close(true);
}

TEST_F(SlowLine, AStickerShowsAtOnceAndOnce) {
    TgChat::Open("global", "Общий чат");
    driver.Wait(1);
    TgChat::SendRaw("раз");
    // Looked for right after the sending, without a wait, so it must be there before the server
    // has answered.
    EXPECT_TRUE(driver.Sees("Отправляется…"));
    // The waiting row has to give way to the real message; if both stayed, there would be two.
    EXPECT_TRUE(Soon([this] { return TgChat::win.rows.size() == 1 && !driver.Sees("Отправляется…"); }));
    EXPECT_EQ(Net::Chat["global"]->size(), 1u);
    TgChat::Close(true);
}

TEST_F(SlowLine, APhotoThatStandsInTheChatCountsAsSent) {
    const Engine::Pixels grey{30, 20, std::vector<uint8_t>(30 * 20 * 4, 200)};
    // The server gets the photo and puts it into the chat, but the phone never hears that its
    // request succeeded.
    line.LoseAnswersTo("POST /api/chat/photo");
    auto sent = std::make_shared<std::optional<bool>>();
    TgChat::SendBytes({.channel = "global",
                       .path = "/api/chat/photo?channel=global",
                       .bytes = Engine::Pictures::EncodeJpeg(grey, 70),
                       .name = "Фото",
                       .ended = [sent](bool arrived) { *sent = arrived; }});
    // An optional without a value is not equal to true, so this holds neither before the end nor
    // after a failure.
    EXPECT_TRUE(Soon([&] { return *sent == true; }));
    // Sending it again after the lost answer must not have added a second photo.
    EXPECT_EQ(Net::Chat["global"]->size(), 1u);
}

// The list of lots was asked for before the bid, and comes after it.
TEST_F(SlowLine, WhoHasBidSeesNoFormerLeaderAgain) {
    Phone::I->OpenApp(AppId::Auction);
    ASSERT_TRUE(Soon([] { return !Game::S->lots.empty(); }));
    const auto lot = Game::S->lots.front();
    server.resting = true;  // nobody else bids
    // From here the phone's next question for the lots is answered with a list that knows nothing
    // of his bid.
    line.HoldAnswersTo("GET /api/lots");
    driver.Wait(9);  // it asks again
    ASSERT_TRUE(
        Soon([] { return Net::NeedOnline().empty(); }));  // on a busy machine it may miss other answers
    // An empty text means that the bid was accepted.
    ASSERT_EQ(Game::Bid(*lot, Game::MinBid(*lot)), "");
    // The bid must be in the table before the old list is let go, or the two would not cross.
    ASSERT_TRUE(
        Soon([&] { return bool(server.Data().Find("SELECT 1 FROM lot_bids WHERE player = ?", player)); }));
    line.HoldAnswersTo("");
    bool always = true;
    for (int i = 0; i < 100; i++, usleep(10'000)) {
        driver.Wait(0.05);
        // Looked at in each of the hundred rounds, because the former leader might come back for a
        // moment only and be gone at the end.
        always &= lot->playerLeads;
    }
    EXPECT_TRUE(always);
}

// Some networks pass no web socket on.
TEST_F(SlowLine, WhoHasNoLiveLineHearsOfThingsABitLater) {
    // With the socket's answers lost, what follows can reach the phone only through its own
    // questions.
    line.LoseAnswersTo("GET /ws");
    Net::StartWs();

    const auto id = std::to_string(player);
    Order({"summon", id, "Сделка"});
    ASSERT_TRUE(Soon([&] { return TgChat::Shows("qel:" + id); }));
    Order({"release", id});
    ASSERT_TRUE(Soon([] { return !TgChat::IsOpen(); }));
    Order({"broadcast", "Важное", "Сервер обновится ночью"});
    EXPECT_TRUE(Sees("Важное"));
    server.Data().Run("INSERT INTO notes(player, title, text) VALUES(?, 'Вы приняты в клуб', '«Питерские»')",
                      player);
    EXPECT_TRUE(Soon([] { return Newest().title == "Вы приняты в клуб"; }));

    const auto say = [&](const char* text) {
        const NChatReq message{.channel = Net::DmChannel(anna.id), .text = text};
        return anna.Post<NChatRes>("/api/chat", message).messages.at(0).id;
    };
    const auto told = [](const char* text) {
        return std::ranges::count(Game::S->notes, text, [](auto& note) { return note->text; });
    };
    const auto night = say("Спишь?");
    // Eight hours, 28,800 seconds, so that the first message is old when the phone comes to tell
    // of it and the next two are new.
    Engine::Clock::Sleep(8 * 3600);
    const auto hello = say("Привет"), mistake = say("Это не вам");
    EXPECT_TRUE(Soon([&] { return told("Привет") && told("Это не вам"); }));
    EXPECT_FALSE(told("Спишь?")) << "the list of talks tells enough of a night";
    const auto takeBack = [&](int64_t id) {
        EXPECT_TRUE(anna.Post("/api/chat/delete", NMsgEditReq{id, ""}).ok);
    };
    takeBack(mistake);
    EXPECT_TRUE(Soon([&] { return !told("Это не вам"); })) << "gone for all";
    // Taking one message back must not remove the note about the other.
    EXPECT_EQ(told("Привет"), 1);
    for (const auto id : {night, hello}) takeBack(id);
    EXPECT_TRUE(Soon([&] { return !told("Привет"); })) << "and the whole talk with it";
    // Shows that everything above did arrive without a live line.
    EXPECT_FALSE(Net::Realtime());
}

// As in a tunnel
TEST_F(SlowLine, WhatHappensWhileHisLineIsBrokenIsToldOnce) {
    const auto told = std::make_shared<int>(0);  // it may be counted after a failure, too
    const int listener = Game::OnNotify.Add([told](auto...) { ++*told; });
    for (const auto* text : {"Где вы?", "Ау!"}) {
        // The way back is closed before the line is cut; the other way round the phone could
        // connect again at once.
        line.LoseAnswersTo("GET /ws");
        line.CutLiveLines();
        ASSERT_TRUE(Soon([] { return !Net::Realtime(); }));
        *told = 0;
        const NChatReq message{.channel = Net::DmChannel(anna.id), .text = text};
        ASSERT_TRUE(anna.Post<NChatRes>("/api/chat", message).ok);
        server.Data().Run("INSERT INTO notes(player, title, text) VALUES(?, 'Вы приняты в клуб', ?)", player,
                          std::string(text));
        line.LoseAnswersTo("");
        // Two things happened, a message and a note, so two are told.
        EXPECT_TRUE(Soon([&] { return *told == 2; })) << text;
        ASSERT_TRUE(Soon([] { return Net::Realtime(); }));
        driver.Wait(70);
        // For 70 more seconds neither the live line nor the phone's own questions may bring the
        // same things again. The second round of the loop tries it once more after a line that had
        // recovered.
        EXPECT_EQ(*told, 2) << text;
    }
    Game::OnNotify.Remove(listener);
}

TEST_F(SlowLine, ARefusalLeavesNoButtonWaiting) {
    Game::S->account = Game::S->cash = 0;
    // Waits until the button shows that it is waiting, lets the refusal through and looks whether
    // that text has gone. The answers are held again at the end for the next button.
    const auto refused = [&](const char* waiting) {
        ASSERT_TRUE(Sees(waiting));
        line.HoldAnswersTo("");
        ASSERT_TRUE(Sees("Недостаточно средств"));
        driver.Wait(0.5);
        EXPECT_FALSE(driver.Sees(waiting));
        line.HoldAnswersTo("POST /api/plates/issue");
    };
    line.HoldAnswersTo("POST /api/plates/issue");
    Phone::I->OpenApp(AppId::Plates);
    driver.Tap("Крутить");
    refused("Подбираем номер…");
    Phone::I->OpenApp(AppId::Black);
    // The purchase in this app goes to the same route as the first, so what `refused` has held
    // again applies here too.
    for (auto* button : {"Забрать", "Купить ", "Перевести"}) driver.Tap(button);
    refused("Ждём…");
}

// Pictures that come while pages come and go -----------------------------------------------------------------

namespace {

// The player presides over a club in which Anna is; she has a photo, and the club a logo.
class LatePictures : public SlowLine {
  protected:
    void SetUp() override {
        SlowLine::SetUp();
        const Engine::Pixels grey{30, 20, std::vector<uint8_t>(30 * 20 * 4, 200)};
        const auto picture = Engine::Pictures::EncodeJpeg(grey, 70), sent = Engine::Crypto::Base64(picture);
        // For the picker, which is given a file, while Anna sends the same picture as Base64.
        ASSERT_TRUE(Engine::Files::Write(File(), picture));
        ASSERT_TRUE(anna.Post("/api/me/snapshot", NSnapReq{.level = 30, .docs = "=", .garage = "="}).ok);
        ASSERT_TRUE(anna.Post<NMeRes>("/api/me/photo", NPhotoReq{sent}).ok);
        const auto club = FoundClub(anna, NClubReq{.name = "Питерские", .tag = "SPB"}).club;
        ASSERT_TRUE(club);
        // Given while Anna still leads the club; further down the presidency goes to the player.
        ASSERT_TRUE(anna.Post<NClubsRes>("/api/club/logo", NClubReq{.data = sent}).ok);
        Net::Post<NClubsRes>("/api/clubs/" + club->id + "/join", NClubReq());
        // The joining has to reach the server before a rank can be given to him.
        driver.Wait(0.1);
        const NClubReq president{.player = player, .rank = OwnClub::President};
        ASSERT_TRUE(anna.Post<NClubsRes>("/api/clubs/rank", president).ok);
        OpenClub();
        ASSERT_TRUE(Sees("Питерские"));
        driver.Tap("Состав");
    }
    static std::string File() { return TestFolder() + "/logo.jpg"; }
    // What has come once is kept: these are others.
    void NewPictures() {
        // A higher version makes another picture of the same bytes, so the phone has to ask for it
        // again.
        server.Data().Run("UPDATE accounts SET photo = photo + 1 WHERE id = ?", anna.id);
        server.Data().Run("UPDATE clubs SET logo = logo + 1, logoCount = logoCount + 1");
    }
    static void OpenClub() {
        // Otherwise the page could be built from the clubs it remembers, with the old version of
        // the logo.
        ClubsApp::clubs.Forget();
        Phone::I->OpenApp(AppId::Clubs, 2);
    }
    static void GiveLogo() {
        Engine::Picker::Offer(File());
        ClubsApp::EditSheet(*ClubsApp::Mine());
        ObjectRef change;
        ASSERT_TRUE(Live([&] { return bool(change = ScreenReader::FindText("Сменить")); }));
        // Clicked directly: the driver's frames would wait for the very answers that are being
        // held.
        change->GetInParents<Engine::Button>()->onClick();
    }
    static void CloseSheet() { Phone::I->OpenSheets().back()->Close(); }
};

}  // namespace

TEST_F(LatePictures, HarmNobodyWhosePageHasGone) {
    const struct {
        const char* how;
        Action come;
        // The name of an object that the late picture is meant for.
        const char* place;  // of one of them
        Action leave;
    } visits[] = {
        {"another tab", OpenClub, "Logo", [] { Phone::I->OpenTab(0); }},
        {"the page is built anew", OpenClub, "Logo", [] { Phone::I->RebuildAll(); }},
        {"the app is closed", OpenClub, "Logo", [] { Phone::I->GoHome(); }},
        {"a player's sheet is closed", [&] { NetUi::PlayerSheet(anna.id); }, "Avatar", CloseSheet},
        {"the president has given his club a logo", GiveLogo, "Logo", CloseSheet},
    };
    for (auto& visit : visits) {
        SCOPED_TRACE(visit.how);
        Phone::I->GoHome();
        driver.Wait(1);
        NewPictures();
        // Holds the requests that carry a version, which are those for pictures; pages still come.
        line.HoldAnswersTo("?v=");
        visit.come();
        ObjectRef place;
        // Both are needed before he leaves: an object waiting for its picture and a request under
        // way. Leaving earlier would try nothing.
        ASSERT_TRUE(Live([&] {
            place = ScreenReader::FindName(visit.place);
            return place && line.waiting;
        }));
        visit.leave();
        // The reference turns false when its object is destroyed. Only then are the answers let
        // go, so they find nobody to give the picture to.
        ASSERT_TRUE(Live([&] { return !place; }));
        line.HoldAnswersTo("");
        driver.Wait(0.1);  // they come
    }
    OpenClub();
    // After all these visits a page that stays open still gets its pictures.
    EXPECT_TRUE(Soon([] { return bool(ScreenReader::FindName("Pic")); }));
}
