// Accounts: how a game goes to another phone, and that no road there mixes two players or loses a game.
#include "Engine/Device.h"
#include "Engine/Files.h"
#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "Game/Money/Payments.h"
#include "Net/Link/ServerClock.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Sync/CloudSwitch.h"
#include "Net/Sync/ServerFolders.h"
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WirePlayerCard.h"
#include "Start/Apps.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Online/LoginForm.h"
#include "password_login.h"
#include "phone_here.h"
#include "server/Players/Players.h"
#include "staff_here.h"

namespace {

const std::string Password = "кот-и-пёс";

// Two players share one server here. The phone under test is Maxim's, and `me` is his account;
// Anna plays on a FakePhone, with a copy on the server at level 12 and a balance of 777. Balances
// serve as marks: the sum shows whose game is on the phone or in the database. Tests act through
// the screens or as Anna's phone, wait with Soon for the network, and read much of the outcome
// from the server's database.
class Accounts : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        me = Net::Me->id;
        GameState game;
        game.registered = true;
        game.firstName = "Анна";
        game.lastName = "Орлова";
        game.level = 12;
        game.account = 777;
        ASSERT_TRUE(Upload(anna, game).ok);
        ASSERT_TRUE(anna.Post<NAccountRes>("/api/me/credentials", NCredReq{"anna_77", Password}).ok);
    }
    // Sends a game as a phone would, packed from its JSON. `at` is the time of the save in Unix
    // seconds, and `reset` says that a fall in level is meant; the server refuses such a fall
    // without it.
    static NSaveRes Upload(FakePhone& phone, const GameState& game,
                           int64_t at = Engine::Clock::UtcMs() / 1000, bool reset = false) {
        return phone.Post<NSaveRes>(
            "/api/save", NSaveReq{CloudSave::Pack(Engine::Json::Write(game)), at, game.version, reset});
    }
    // Reads the copy past the network, straight from the database. One that cannot be unpacked
    // becomes a GameState with its defaults.
    GameState SavedOf(int64_t account) {
        auto db = server.Data();
        const auto json =
            CloudSave::Unpack(db.Find("SELECT data FROM saves WHERE account = ?", account).Text(0));
        return std::move(*Engine::Json::Read<GameState>(json.value_or("{}")));
    }
    void LogInAsAnna() {
        CloudSave::LoginSheet();
        driver.Wait(1);
        if (driver.Sees("Логин, ID, ник или номер")) {  // else the form still knows it
            driver.Tap("Логин, ID, ник или номер");
            driver.Type("ANNA_77");
            driver.Tap("Готово");
            driver.Wait(0.5);
        }
        driver.Tap("Пароль или код восстановления");
        driver.Type(Password);
        driver.Tap("Готово");
        driver.Wait(0.5);
        driver.Tap("Войти и восстановить прогресс");
    }
    // The server cannot carry it out, until the trigger goes.
    void BuySimInTrouble() {
        // With this trigger the server fails at storing a SIM, so the payment made below stays
        // under way: the 500 have been paid, and the phone goes on repeating the request.
        server.Data().Script(
            "CREATE TRIGGER trouble BEFORE INSERT ON sims BEGIN SELECT RAISE(ABORT, 'trouble'); END");
        ASSERT_TRUE(Game::Pay(500, "DER Ozover: номер"));
        Net::PostPaid<NSimRes>("/api/sim/issue", NSimReq(), 500, "Возврат: номер");
        ASSERT_TRUE(Sees("повторяем операцию"));
    }
    static std::string Photo(int side) {
        return Engine::Pictures::EncodePng({side, side, std::vector<uint8_t>(side * side * 4, 200)});
    }
    static void LeavePhoto() {
        Engine::Files::Write(Engine::Files::Data() + "/avatar.jpg", Photo(64));
        AvatarPhotos::LoadMine();
        ASSERT_TRUE(AvatarPhotos::Mine);
    }
    static int SetAside() {
        int count = 0;
        for (auto& name : Engine::Files::List(Engine::Files::Data()))
            count += name.starts_with("vendaro_save.broken-");
        return count;
    }
    int64_t me = 0;
};

bool Is(const std::string& name) { return Net::Ready() && Game::S->registered && Game::S->firstName == name; }

}  // namespace

TEST_F(Accounts, AGameMovesToAnotherPhoneAndBothAreKept) {
    Game::S->account = 31'337;
    LeavePhoto();
    LogInAsAnna();
    ASSERT_TRUE(Soon([] { return Is("Анна"); }));
    EXPECT_EQ(Game::S->account, 777);
    EXPECT_EQ(Net::Me->id, anna.id);
    EXPECT_TRUE(Sees("Прогресс восстановлен"));
    EXPECT_EQ(SavedOf(me).account, 31'337);  // it was uploaded before it made room
    // An account lives on one phone: her former one learns at its next login that it has moved.
    EXPECT_EQ(anna.Login().error, "moved");
    // Time for the phone to upload by itself; each copy must still hold its own player's game
    // afterwards.
    driver.Wait(300);
    EXPECT_EQ(SavedOf(me).firstName, "Максим");
    EXPECT_EQ(SavedOf(anna.id).firstName, "Анна");
    EXPECT_FALSE(AvatarPhotos::Mine);  // nor does the photo of the player before go to her
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM photos").Number(0), 0);
}

// As friends play who are no guests of this machine
TEST_F(Accounts, AGameAlsoMovesOverALocalNetwork) {
    // The wildcard address leads to the same machine, but not by the name that marks it as local.
    // no_proxy keeps a proxy from the environment out of the way.
    setenv("no_proxy", "0.0.0.0", 1);
    Engine::Prefs::Set("vendaro_server", Engine::Strings::Replace(server.Url(), "127.0.0.1", "0.0.0.0"));
    LogInAsAnna();
    ASSERT_TRUE(Soon([] { return Is("Анна"); }));
    Net::Reply<NAccountRes> changed;
    Net::Post<NAccountRes>("/api/me/password", NPassReq{"another one", Password},
                           [&](auto reply) { changed = reply; });
    ASSERT_TRUE(Soon([&] { return changed != nullptr; }));
    EXPECT_TRUE(changed->ok) << changed->error;

    const std::string route = "/api/auth/login";
    // Seals a login the way the phone does. The path and the token go into the seal, which binds
    // the letter to one route and one session; the checks below break one of these at a time.
    const auto letter = [&](const std::string& device, const std::string& path) {
        const NLoginReq login{"anna_77", "another one", device};
        return Sec::Lock(Engine::Json::Write(login), path, anna.Token());
    };
    // Whether the phone believes that it is in
    const auto send = [&](const Sec::Letter& letter, const std::string& path, const std::string& body) {
        const auto answer = anna.Send("POST", path, body);
        // The signature is reckoned from the letter's own answer key, the server's time and the
        // body. An answer without the right one counts as none, even if it says ok.
        const auto signature = Sec::SignAnswer(letter.answerKey, answer->Header("X-Now"), answer->Body());
        return answer->Header("X-Rsig") == signature && Engine::Json::Read<NMeRes>(answer->Body())->ok;
    };
    const auto stray = letter("old phone", "/api/me/password"), heard = letter("old phone", route);
    EXPECT_FALSE(send(stray, route, stray.text)) << "whoever has heard it sends it elsewhere";
    FakePhone boris(server, "Борис");
    const auto asHis = boris.Send("POST", "/api/me/password", letter("", "/api/me/password").text);
    EXPECT_FALSE(Engine::Json::Read<NRes>(asHis->Body())->ok) << "nor in a session of his own";
    EXPECT_TRUE(send(heard, route, heard.text));
    // A letter works once: its second use is refused.
    EXPECT_FALSE(send(heard, route, heard.text));
    EXPECT_EQ(anna.Send("POST", route, heard.text)->Header("X-Rsig"), "")
        << "the phone would believe that it was refused";
    // He cannot read the letter, but he can copy its locked key into a request of his own. The
    // answer to that must not check out against the letter's answer key.
    const NGuestReq listener{.deviceId = "the listener's",
                             .ek = Engine::Json::Read<NLocked>(heard.text)->key};
    EXPECT_FALSE(send(heard, "/api/auth/guest", Engine::Json::Write(listener))) << "answered in his place";

    const double hour = 3600, time = ServerClock::Now();
    // The phone's idea of the server's time is pushed an hour ahead for one letter and then set
    // right, which leaves a letter dated in the future.
    ServerClock::Sync(time + hour, 0, true);
    const auto early = letter("old phone", route);
    ServerClock::Sync(time, 0, true);
    EXPECT_FALSE(send(early, route, early.text));

    const auto now = letter("new phone", route);
    EXPECT_TRUE(send(now, route, now.text));
    // Restarted with the same hour by which `early` was dated ahead. Neither the used letter nor
    // that one may work now, though the server that saw them has been stopped.
    server.Restart(hour);
    for (auto& old : {heard, early})
        EXPECT_FALSE(send(old, route, old.text)) << "whoever has heard it brings the account back";
}

// He could have the phone told that its account is deleted.
TEST_F(Accounts, AListenerCannotNameAnotherPhoneInALogin) {
    const auto login = [&](const std::string& added) {
        // The phone's id travels inside the RSA-locked key, behind 32 random bytes, while `added`
        // stands in the open. Both calls must reach the same account, so the open field has no
        // say.
        const auto key = Engine::Crypto::RandomBytes(32) + "the phone's own";
        const auto ek = Engine::Crypto::RsaOaep(key, server.PublicKey(), "AQAB");
        const NGuestReq request{.deviceId = added, .ek = Engine::Crypto::Base64(*ek)};
        return anna.Post<NMeRes>("/api/auth/guest", request).player->id;
    };
    EXPECT_EQ(login("the listener's"), login(""));
}

// Older phones believe it to be their own. They lock in their id with a letter's key: it would open their account.
TEST_F(Accounts, NoPasswordIsSetInASessionThatAListenerHasHandedOut) {
    const std::string route = "/api/me/credentials", device = "the older phone's own";
    const auto login = [&](const std::string& key) {
        return anna.Post<NMeRes>("/api/auth/guest", NGuestReq{.deviceId = "the listener's", .ek = key});
    };
    const auto once = Engine::Crypto::RandomBytes(32);
    // The letter is sound in itself: the one-time key and the device id are locked for the server,
    // and the body is locked for this route, token and time. What does not fit is the session,
    // which belongs to another device.
    const auto key =
        Engine::Crypto::Base64(*Engine::Crypto::RsaOaep(once + device, server.PublicKey(), "AQAB"));
    const int64_t at = Engine::Clock::UtcMs() / 1000;
    const auto text = Engine::Crypto::Lock(Engine::Json::Write(NCredReq{"maksim", Password}), once,
                                           Sec::UseOf(route, anna.Token(), at));
    const auto answer =
        anna.Send("POST", route, Engine::Json::Write(NLocked{Engine::Crypto::Base64(text), at, key}));
    EXPECT_NE(answer->Body().find("кто-то вмешался"), std::string::npos) << answer->Body();
    EXPECT_FALSE(login(key).ok);
}

// What the server reads of a record ahead of its turn would be another one than it keeps.
TEST_F(Accounts, NoRecordComesLocked) {
    const auto record = server.Data().Find("SELECT data FROM saves WHERE account = ?", anna.id).Text(0);
    ASSERT_TRUE(anna.Post("/api/save", NSaveReq{.data = record}).ok);
    const auto letter = Sec::Lock(Engine::Json::Write(NSaveReq{.data = "?"}), "/api/save", anna.Token());
    auto both = letter.text;
    // Placed before the closing brace, so one envelope holds a locked record and an open one at
    // once.
    both.insert(both.size() - 1, R"(,"data":")" + record + "\"");
    EXPECT_FALSE(Engine::Json::Read<NRes>(anna.Send("POST", "/api/save", both)->Body())->ok);
}

// The thief is still on it, and knows its password.
TEST_F(Accounts, AStolenOneCanBeGivenBack) {
    FakePhone vera(server, "Вера");
    SignIn(server, vera, 6);
    FakePhone thief(server, "Тимур");
    ASSERT_TRUE(thief.Post<NAccountRes>("/api/me/credentials", NCredReq{"stolen", Password}).ok);
    // The note in the answer carries what the owner logs in with, after five characters that
    // substr cuts off.
    const auto given = vera.Post<NStaffPlayerRes>("/api/qel/admin/player",
                                                  NStaffPlayerReq{.player = thief.id, .action = "resetpass"});
    // He tries with no old password and with the one he knows. His answers are not looked at: that
    // the owner gets in afterwards shows that neither attempt kept him out.
    for (auto& known : {std::string(), Password})
        thief.Post("/api/me/password", NPassReq{"the thief's own", known});
    const auto owner =
        thief.Post<NMeRes>("/api/auth/login", NLoginReq{"stolen", given.note.substr(5), "the owner's phone"});
    EXPECT_TRUE(owner.ok) << owner.error;
    EXPECT_EQ(thief.Login().error, "moved");
}

// The server has let the player in, and the phone does not hear of it.
TEST_F(Accounts, AnInterruptedSwitchGoesOnAtTheNextLogin) {
    // Marks a switch as begun, as if the phone had just sent its login.
    CloudSwitch::Trying();
    LeavePhoto();
    ASSERT_TRUE(anna.Post<NMeRes>("/api/me/photo", NPhotoReq{Engine::Crypto::Base64(Photo(32))}).ok);
    // Anna's phone sends the login in this one's name, by its DeviceId. The server now gives her
    // account to this phone, which has heard no answer.
    ASSERT_TRUE(anna.Post<NMeRes>("/api/auth/login", NLoginReq{"anna_77", Password, Net::DeviceId()}).ok);
    // Until it is known whose account this is, an upload could put his game over hers.
    EXPECT_FALSE(CloudSave::MaySync());
    CloudSwitch::Failed(false);
    ASSERT_TRUE(Soon([] { return Is("Анна"); }));
    driver.Wait(300);
    EXPECT_EQ(SavedOf(anna.id).account, 777);
    EXPECT_EQ(SetAside(), 1);
    ASSERT_TRUE(AvatarPhotos::Mine);
    EXPECT_EQ(AvatarPhotos::Mine->Width(), 32);  // hers
}

// Played further on another phone, and back here by a login whose answer is lost
TEST_F(Accounts, AnOldRecordNeverReplacesTheNewerOne) {
    LogInAsAnna();
    ASSERT_TRUE(Soon([] { return Is("Анна"); }));
    anna.Post<NMeRes>("/api/auth/login", NLoginReq{"anna_77", Password, "her other phone"});
    ASSERT_TRUE(Soon([] { return Net::Moved; }));
    driver.Wait(1);
    driver.Tap("Не помню логин или пароль");
    EXPECT_TRUE(Sees("Попробуйте так")) << "above the screen that says so";
    // Her record moves on in the database while the phone still holds the one with 777, so the two
    // can be told apart.
    auto further = SavedOf(anna.id);
    further.account = 888;
    server.Data().Run("UPDATE saves SET data = ? WHERE account = ?",
                      CloudSave::Pack(Engine::Json::Write(further)), anna.id);
    CloudSwitch::Trying();
    ASSERT_TRUE(anna.Post<NMeRes>("/api/auth/login", NLoginReq{"anna_77", Password, Net::DeviceId()}).ok);
    CloudSwitch::Failed(false);
    // The name alone could be true at once, for the older record on this phone is hers as well.
    // MaySync tells that the phone has settled which one holds.
    ASSERT_TRUE(Soon([] { return Is("Анна") && CloudSave::MaySync(); }));
    EXPECT_EQ(Game::S->account, 888);
}

TEST_F(Accounts, AServerThatDiesInTheMiddleOfASwitchIsWaitedFor) {
    LogInAsAnna();
    ASSERT_TRUE(Soon([] { return !Net::Me && CloudSave::Switching(); }));
    server.Restart();
    ASSERT_TRUE(driver.WaitFor([] { return Is("Анна"); }, 60));
    EXPECT_EQ(SavedOf(me).firstName, "Максим");
    driver.Wait(300);
    EXPECT_EQ(SavedOf(anna.id).account, 777);
}

// The phone breaks in the middle of a payment: its settings, which remember it, do not come along.
TEST_F(Accounts, ACopyBringsTheMoneyThatWasOnItsWay) {
    const int64_t money = Game::S->account;
    BuySimInTrouble();
    CloudSave::Soon();
    ASSERT_TRUE(Soon([&] { return SavedOf(me).paidOps.size() == 1; }));
    EXPECT_EQ(SavedOf(me).device, "") << "it opens the account";
    const auto copy = server.Data().Find("SELECT data FROM saves WHERE account = ?", me).Text(0);
    // Ends the network part as a crash would; the empty wait lets the destruction take place
    // before Init begins a new one.
    NetRunner::I->object().Destroy();
    driver.Wait(0);
    Engine::Prefs::Delete("vendaro_paid_pending");
    Net::Init();
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    // Puts back the copy from the time of the payment, in case the phone has uploaded a newer one
    // since Init.
    server.Data().Run("UPDATE saves SET data = ? WHERE account = ?", copy, me);
    CloudSave::RestoreNow("");
    ASSERT_TRUE(Soon([] { return CloudSave::MaySync() && Game::S->paidOps.empty(); }));
    // The trigger still stands, so no SIM can be issued and the 500 have to come back.
    EXPECT_EQ(Game::S->account, money);
}

TEST_F(Accounts, LostSettingsMakeNoOtherAccountAndACopiedRecordNone) {
    ASSERT_TRUE(Soon([&] { return Game::S->player == me; }));
    const auto device = Net::DeviceId();
    // Starts the network part over with the given device id as the one setting left of these
    // three. Net::Me is cleared, so nothing of the session before is taken for the new one.
    auto begin = [&](const std::string& settings) {
        NetRunner::I->object().Destroy();
        driver.Wait(0);
        for (auto* key : {"vendaro_save_player", "vendaro_token"}) Engine::Prefs::Delete(key);
        Engine::Prefs::Set("vendaro_device", settings);
        Net::Me = nullptr;
        Net::Init();
        ASSERT_TRUE(Soon([] { return CloudSave::MaySync(); }));
    };
    // With no id in the settings, the record on the phone has to supply it, and the account stays
    // the same.
    begin("");
    EXPECT_EQ(Net::Me->id, me);
    EXPECT_EQ(Net::DeviceId(), device);

    // On the phone of somebody who has played here: his own game comes back. On a new one a new game begins.
    for (const bool known : {true, false}) {
        if (known)
            server.Data().Run("UPDATE accounts SET device = ? WHERE id = ?", Sec::DeviceHash("annas phone"),
                              anna.id);
        const auto his = Engine::Json::Write(*Game::S);
        begin(known ? "annas phone" : "a new phone");
        EXPECT_NE(Net::Me->id, me);
        EXPECT_EQ(Game::S->player, Net::Me->id);
        EXPECT_EQ(Game::S->account == 777, known);
        EXPECT_TRUE(!known || Net::Me->id == anna.id);
        ASSERT_TRUE(Game::ReplaceSave(his));
    }
}

// The second table in ServerFolders.h: each of its cells, and each note by which the phone finds the cell.
TEST_F(Accounts, ALoginKnowsWhoseTheGameOnThePhoneIs) {
    // The balance names the game that is being played: the one on the phone, the server's copy or
    // a new one. Anew also stands for whatever other sum a fresh game begins with.
    enum Plays : int64_t { This = 111, Copy = 777, Anew = 0 };
    struct Notes {
        int64_t player = 0, setting = 0;  // of whom the record speaks, and of whom vendaro_save_player
        bool begunAnew = false, cutOff = false, copied = false;
    };
    const int64_t other = anna.id, outdated = CloudSwitch::Outdated;
    // A row gives what the phone knows of its game and which game must be played after the login,
    // with a copy on the server and without. Take another's game, cut off: the record is Anna's
    // and a switch was interrupted, so the copy (777) is loaded, or a new game begins if there is
    // none, but her record is not taken into this account.
    const struct {
        std::string game;
        Notes notes;
        Plays withCopy, without;
    } table[] = {
        {"the account's", {.player = me, .setting = other}, This, This},
        {"the account's, cut off", {.setting = me, .cutOff = true}, This, This},
        {"the account's, copied", {.player = me, .copied = true}, This, This},
        {"nobody's", {}, This, This},
        {"nobody's, cut off", {.cutOff = true}, Copy, This},
        {"nobody's, copied", {.copied = true}, Copy, This},
        {"another's", {.player = other, .setting = me}, Copy, This},
        {"another's, by the setting", {.setting = other}, Copy, This},
        {"another's, cut off", {.player = other, .cutOff = true}, Copy, Anew},
        {"another's, copied", {.player = other, .copied = true}, Copy, Anew},
        {"outdated", {.player = outdated, .setting = me}, Copy, This},
        {"outdated, by the setting", {.player = me, .setting = outdated}, Copy, This},
        {"outdated, copied", {.player = outdated, .copied = true}, Copy, This},
        {"of other data", {.player = me, .begunAnew = true}, Copy, This},
        {"of other data, cut off", {.player = other, .begunAnew = true, .cutOff = true}, Copy, This},
    };
    // Forget comes first, so that a row does not inherit the notes of the one before. A setting of
    // 0 is not written at all, which is how a phone without that note looks.
    const auto set = [](const Notes& notes) {
        CloudSwitch::Forget();
        Game::S->player = notes.player;
        if (notes.setting) Engine::Prefs::Set("vendaro_save_player", std::to_string(notes.setting));
        if (notes.cutOff) Engine::Prefs::Set("vendaro_switch", 1);
        if (notes.copied) Game::S->device = "the other phone's id";
        Game::S->server = notes.begunAnew ? "key:other data" : ServerFolders::ThisServer();
    };
    GameState kept;
    kept.registered = true;
    kept.account = Copy;
    const auto copy = CloudSave::Pack(Engine::Json::Write(kept));
    auto db = server.Data();
    // What the phone sends meanwhile must not pass for the copy.
    db.Script(
        "CREATE TRIGGER no_upload BEFORE INSERT ON saves WHEN new.at > 1 BEGIN SELECT RAISE(IGNORE); END");
    for (auto& [game, notes, withCopy, without] : table)
        for (const bool hasCopy : {true, false}) {
            SCOPED_TRACE(game + (hasCopy ? ", with a copy" : ", without one"));
            db.Run("DELETE FROM saves WHERE account = ?", me);
            // Stored with a time of 1, which the trigger lets pass; what the phone uploads has a
            // later time and is dropped without an error.
            if (hasCopy) db.Run("INSERT INTO saves(account, at, level, data) VALUES(?, 1, 1, ?)", me, copy);
            Game::S->account = This;
            set(notes);
            NetRunner::I->object().Destroy();
            driver.Wait(0);
            Net::Init();
            ASSERT_TRUE(Soon([] { return CloudSave::MaySync(); }));
            const int64_t money = Game::S->account;
            // A balance other than 111 or 777 counts as a new game.
            EXPECT_EQ(money == This || money == Copy ? money : Anew, hasCopy ? withCopy : without);
        }
}

TEST_F(Accounts, MoneyOnItsWayWaitsForItsPlayer) {
    auto db = server.Data();
    const int64_t money = Game::S->account;
    BuySimInTrouble();
    LogInAsAnna();
    ASSERT_TRUE(Soon([] { return Is("Анна"); }));
    // Now the server could store a SIM again, and the phone is in Anna's hands. Forty seconds
    // leave room for a repeat, which must give her no second number.
    db.Script("DROP TRIGGER trouble");
    driver.Wait(40);
    EXPECT_EQ(db.Find("SELECT count(*) FROM sims WHERE owner = ?", anna.id).Number(0), 1);

    // Maxim has set no password of his own, so he gets Anna's hash and can log in by his id.
    db.Run("UPDATE accounts SET password = (SELECT password FROM accounts WHERE id = ?)", anna.id);
    LogInByPassword(std::to_string(me), Password, [](auto& error) { EXPECT_EQ(error, ""); });
    ASSERT_TRUE(Soon([] { return Is("Максим") && Game::S->paidOps.empty(); }));
    EXPECT_EQ(Game::S->account, money);
}

TEST_F(Accounts, APhoneWhoseRecordIsBrokenGetsItFromTheServer) {
    Game::S->account = 31'337;
    CloudSave::Upload(true);
    ASSERT_TRUE(Soon([&] { return SavedOf(me).account == 31'337; }));
    Phone::I->object().Destroy();
    NetRunner::I->object().Destroy();
    driver.Wait(0);
    // Broken JSON in the record and in its backup, so neither can stand in for the other.
    for (auto* end : {"", ".bak"}) Engine::Files::Write(Game::SavePath() + end, R"({"registered":true)");
    const auto token = Net::Token();
    Sec::Forget();  // what only the program knew
    StartPhone();
    ASSERT_TRUE(Sees("Сохранение на телефоне повреждено"));
    // A broken record must not cost the session: the phone still has the token it had before.
    EXPECT_EQ(Net::Token(), token);
    driver.Wait(1);
    driver.Tap("Загрузить с сервера");
    ASSERT_TRUE(Soon([] { return Is("Максим"); }));
    EXPECT_EQ(Game::S->account, 31'337);
    EXPECT_EQ(Net::Me->id, me);
    EXPECT_EQ(Net::Me->nick, "Максим Орлов");
}

TEST_F(Accounts, ADamagedCopyDoesNotEraseTheGameThatWasHere) {
    server.Data().Run("UPDATE saves SET data = 'H4sI' WHERE account = ?", anna.id);
    LogInAsAnna();
    EXPECT_TRUE(Sees("Не удалось загрузить сохранение"));
    EXPECT_FALSE(Game::S->registered);
    EXPECT_EQ(SetAside(), 1);
}

TEST_F(Accounts, AServerThatBeginsAnewTakesTheGameOnThePhone) {
    server.Data().Run("DELETE FROM accounts");
    Net::Reconnect();
    ASSERT_TRUE(Soon([&] { return Is("Максим") && Net::Me->id != me && CloudSave::MaySync(); }));
    driver.Wait(300);
    EXPECT_EQ(SavedOf(Net::Me->id).firstName, "Максим");
}

TEST_F(Accounts, ALostGameIsNotUploadedOverItsCopy) {
    GameState lost;
    lost.registered = true;
    // A game at the first level against a copy of level 12 looks like a loss, and the error names
    // the level it would fall from. With `reset` the same upload passes.
    EXPECT_TRUE(Upload(anna, lost).error.starts_with("regress:12:"));
    EXPECT_TRUE(Upload(anna, lost, Engine::Clock::UtcMs() / 1000, true).ok);
    GameState late;
    late.registered = true;
    late.level = 2;
    // Dated 1000, long before the copy that is there, so it is put aside in spite of its higher
    // level: 2 against 1.
    EXPECT_TRUE(Upload(anna, late, 1000).aside);  // it was overtaken on its way
    EXPECT_EQ(SavedOf(anna.id).level, 1);
    EXPECT_FALSE(anna.Post<NSaveRes>("/api/save", NSaveReq{"neither gzip nor Base64"}).ok);
    for (int i = 0; i < 10; i++) EXPECT_TRUE(Upload(anna, lost).ok);
    const auto copy = server.Data().Find("SELECT id FROM old_saves WHERE level = 12").Text(0);
    ASSERT_FALSE(copy.empty()) << "what was given up is kept for good";
    Order({"restore", std::to_string(anna.id), copy});
    EXPECT_EQ(SavedOf(anna.id).account, 777);

    Game::S->level = 20;
    CloudSave::Upload(true);
    ASSERT_TRUE(Soon([&] { return SavedOf(me).level == 20; }));
    Game::S->level = 1;
    CloudSave::LoadAccount();
    EXPECT_TRUE(Sees("Найден ваш прогресс на сервере"));
    driver.Wait(0.5);
    driver.Tap("Восстановить прогресс");
    EXPECT_TRUE(Soon([] { return Game::S->level == 20; }));
}

TEST_F(Accounts, CopiesReachBackAWeek) {
    const int64_t now = Engine::Clock::UtcMs() / 1000, day = 24 * 3600;
    // 1200 copies ten minutes apart reach back 720,000 seconds, a little over eight days, so there
    // is something to keep in each window counted below.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1200) INSERT INTO "
        "old_saves(account, at, level, data) SELECT ?, ? - i * 600, 5, '' FROM n",
        anna.id, now);
    ASSERT_TRUE(Upload(anna, SavedOf(anna.id)).ok);
    // Counts the copies between `from` and `to` seconds ago. `from` is the farther end, because
    // BETWEEN wants the smaller time first.
    auto kept = [&](int64_t from, int64_t to) {
        return server.Data()
            .Find("SELECT count(*) FROM old_saves WHERE account = ? AND at BETWEEN ? AND ?", anna.id,
                  now - from, now - to)
            .Number(0);
    };
    // Six windows of three hours, from 6 to 24 hours ago, then six of one day, up to a week back,
    // and yet no more than 30 copies in the end.
    for (int64_t hours = 6; hours <= 21; hours += 3)
        EXPECT_GE(kept((hours + 3) * 3600, hours * 3600), 1) << hours;
    for (int64_t days = 1; days < 7; days++) EXPECT_GE(kept((days + 1) * day, days * day), 1) << days;
    EXPECT_LE(kept(100 * day, 0), 30);
}

// Those that it went back from are of the same level as what came in their place, and older by now than a day's newest.
TEST_F(Accounts, TheStaffCanUndoEachReturnToAnOlderCopy) {
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    auto game = SavedOf(anna.id);
    game.account = 50'000'000;
    ASSERT_TRUE(Upload(anna, game).ok);
    const auto copy = [&](const std::string& which) {
        return server.Data()
            .Find("SELECT " + which + "(id) FROM old_saves WHERE account = ?", anna.id)
            .Text(0);
    };
    const auto restore = [&](const std::string& id) {
        Order({"restore", std::to_string(anna.id), id});
        return SavedOf(anna.id).account;
    };
    const auto first = copy("min");
    ASSERT_EQ(restore(first), 777);
    // The newest old copy is now the game that the restore put out of its place, the one with 50
    // million. It is what the last line must still find.
    const auto left = copy("max");
    ASSERT_EQ(restore(first), 777);
    server.Data().Run("UPDATE old_saves SET at = at - 86400");
    // A hundred copies within a day (100 times 860 is 86,000 seconds), each 1.4 million characters
    // long, press on those that were just aged by a day.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 100) INSERT INTO "
        "old_saves(account, at, level, data) SELECT ?, ? - i * 860, 12, hex(zeroblob(700000)) FROM n",
        anna.id, now);
    const NSaveReq later{server.Data().Find("SELECT data FROM saves WHERE account = ?", anna.id).Text(0), now,
                         game.version, false, now + 9};
    ASSERT_TRUE(anna.Post<NSaveRes>("/api/save", later).ok);
    EXPECT_EQ(restore(left), 50'000'000);
}

// The phone has sent its own in the same second, and knows nothing of that one yet.
TEST_F(Accounts, ACopyThatTheStaffGivesBackIsNotOverwritten) {
    NSaveReq own{server.Data().Find("SELECT data FROM saves WHERE account = ?", anna.id).Text(0)};
    // `from` names the server's version that the phone built on. The staff's copy replaces that
    // version, so the next upload, still telling the old one, is refused.
    own.from = anna.Post<NSaveRes>("/api/save", own).serverAt;
    Order({"restore", std::to_string(anna.id), server.Data().Find("SELECT max(id) FROM old_saves").Text(0)});
    EXPECT_EQ(anna.Post<NSaveRes>("/api/save", own).error, NSaveRes::Restored);
}

// Phones may send one every ten seconds: what was lost ten minutes ago is still there.
TEST_F(Accounts, TheNewestCopiesReachBackSomeMinutes) {
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    // Two hundred copies ten seconds apart reach back 33 minutes. Keeping the newest by a small
    // number alone would leave the window of 10 to 17 minutes ago empty.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 200) INSERT INTO "
        "old_saves(account, at, level, data) SELECT ?, ? - i * 10, 12, '' FROM n",
        anna.id, now);
    ASSERT_TRUE(Upload(anna, SavedOf(anna.id)).ok);
    EXPECT_TRUE(server.Data().Find("SELECT 1 FROM old_saves WHERE account = ? AND at BETWEEN ? AND ?",
                                   anna.id, now - 17 * 60, now - 10 * 60));
}

// Whatever times and levels they tell: of three million bytes each there would be eighty.
TEST_F(Accounts, OldCopiesTakeSixteenMegabytes) {
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    // hex doubles the length, so a copy takes 3 million characters, and 30 of them 90 million. The
    // one that is 75 hours old stands at level 30, above the rest at 12.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 30) INSERT INTO "
        "old_saves(account, at, level, data) SELECT ?, ? - i * 10800, iif(i = 25, 30, 12), hex(zeroblob(1500000)) "
        "FROM n",
        anna.id, now);
    ASSERT_TRUE(Upload(anna, SavedOf(anna.id)).ok);
    auto data = server.Data();
    auto kept = [&](const std::string& which) {
        return data.Find("SELECT count(*) FROM old_saves WHERE account = ? AND " + which, anna.id).Number(0);
    };
    EXPECT_LE(data.Find("SELECT sum(length(data)) FROM old_saves WHERE account = ?", anna.id).Number(0),
              16 << 20);
    // Five times 3 million fit below 16,777,216 and six do not, so the limit must also be used to
    // the full.
    EXPECT_GE(kept("1"), 5);
    EXPECT_EQ(kept("level = 30"), 1) << "what he has given up";
    EXPECT_EQ(kept("at = " + std::to_string(now - 10800)), 1) << "the newest";
}

TEST_F(Accounts, ThePasswordIsChangedByWhoKnowsIt) {
    // Changes the password through the sheet and expects `outcome`. An empty `old` means a first
    // password: the sheet has another title then, and the field for the old one is passed over.
    auto change = [&](const std::string& old, const std::string& next, const std::string& outcome) {
        CloudSave::PasswordSheet();
        EXPECT_TRUE(Sees(old.empty() ? "Пароль для входа" : "Сменить пароль"));
        for (auto& [field, text] : {std::pair{"Текущий пароль", old},
                                    {"Новый пароль (от 6 символов)", next},
                                    {"Повторите пароль", next}}) {
            if (text.empty()) continue;
            driver.Wait(0.5);
            driver.Tap(field);
            driver.Wait(0.5);
            driver.Type(text);
            Shot("password_" + text);
            driver.Tap("Готово");
        }
        driver.Wait(0.5);
        driver.Tap("Сохранить пароль");
        EXPECT_TRUE(Sees(outcome));
        Shot("password_" + old + "_" + next);
        if (!Phone::I->OpenSheets().empty()) driver.TapName("Close");
        driver.Wait(3);
    };
    change("", "first1", "Пароль сохранён");
    // The wrong old password leaves the first one in force, as the next line shows by using it.
    change("first2", "second", "Текущий пароль неверный");
    change("first1", "second", "Пароль сохранён");

    auto again = anna.Post<NAccountRes>("/api/me/credentials", NCredReq{"anna_77", Password});
    EXPECT_TRUE(again.ok) << "the answer was lost: " << again.error;

    AccountGate::Show();  // as from the settings
    EXPECT_TRUE(Sees("Новый вход по логину"));
    Shot("gate_change");
    EXPECT_TRUE(driver.Sees("Повторите новый пароль"));
}

TEST_F(Accounts, WhoLeavesAnAccountWithoutALoginLearnsWhyItNeedsOneAndGoesOn) {
    const bool development = Engine::Device::DevelopmentBuild();
    Engine::Device::SetDevelopmentBuild(true);  // else nobody leaves his own server's form without a login
    Engine::Prefs::Delete("vendaro_gate_off");
    CloudSave::LoginSheet();
    ASSERT_TRUE(Soon(AccountGate::Open));  // by itself
    EXPECT_TRUE(Sees("Потом войдёте в другой"));
    for (int i = 0; i < 2; i++) {  // as one may who plays on a friend's server
        Phone::I->Back();
        driver.Wait(1);
    }
    // The login does not go out yet: as his own account has no login, the reminder comes in
    // between.
    LogInAsAnna();
    ASSERT_TRUE(Sees("Потом войдёте в другой"));
    Shot("gate_before_another");
    const std::pair<const char*, const char*> fields[] = {{"Например, vendaro_77", "anna_2"},
                                                          {"Пароль (от 6 символов)", "second"},
                                                          {"Повторите пароль", "second"}};
    for (auto& [field, text] : fields) {
        driver.Tap(field);
        driver.Type(text);
        driver.Tap("Готово");
        driver.Wait(0.5);
    }
    driver.Tap("Сохранить и продолжить");
    ASSERT_TRUE(Sees("Аккаунт защищён"));
    driver.Tap("Готово");
    driver.Wait(1);
    Shot("login_goes_on");
    driver.Tap("Войти и восстановить прогресс");  // the form still knows what was typed
    EXPECT_TRUE(Soon([this] { return CloudSave::MaySync() && Net::Me->id == anna.id; }));
    Engine::Device::SetDevelopmentBuild(development);
}

TEST_F(Accounts, NoLoginStandsBeforeAnotherPlayersId) {
    const auto set = [&](const std::string& login) {
        return anna.Post<NAccountRes>("/api/me/credentials", NCredReq{.login = login, .old = Password}).ok;
    };
    // «id» and digits, in either case, reads as a player's id, which can itself be used to log in.
    // «id17.ru» has more than digits and is free.
    for (auto* taken : {"id17", "ID017", "iD1000000"}) EXPECT_FALSE(set(taken)) << taken;
    EXPECT_TRUE(set("id17.ru"));
    server.Data().Run("UPDATE accounts SET login = 'id17' WHERE id = ?", anna.id);
    EXPECT_TRUE(set("id17")) << "it was his before it was forbidden";
}

TEST_F(Accounts, PasswordsAreGuessedSlowlyAndLostOnesReplaced) {
    // The default argument is evaluated at each call, so a login without a device comes from a new
    // phone.
    auto login = [&](const std::string& password, const std::string& device = Engine::Crypto::Guid()) {
        return anna.Post<NMeRes>("/api/auth/login", NLoginReq{"anna_77", password, device});
    };
    const auto hash = server.Data().Find("SELECT password FROM accounts WHERE id = ?", anna.id).Text(0);
    EXPECT_EQ(hash.find(Password), std::string::npos);
    const auto newCode = [&] {
        return Server::GiveOrder(server.Folder(), {"code", std::to_string(anna.id)});
    };
    const auto change = [&](const std::string& password, const std::string& old) {
        return anna.Post<NAccountRes>("/api/me/password", NPassReq{password, old}).ok;
    };
    // A code from the staff serves in place of the old password. The next line then sets the known
    // password again for the checks that follow.
    EXPECT_TRUE(change("another one", newCode())) << "he is still logged in";
    EXPECT_TRUE(change(Password, "another one"));
    const auto code = newCode();
    EXPECT_TRUE(login(Engine::Strings::Lower(code), "her new phone").ok);
    EXPECT_TRUE(login(code, "her new phone").ok) << "the first answer may be lost";
    EXPECT_FALSE(login(code).ok) << "a code opens the account on one phone";
    // Once the code has been used to log in, the old password is void too.
    EXPECT_FALSE(login(Password).ok) << "a new password is due";
    const FakePhone another(server, "Анна");
    auto error = anna.Post<NMeRes>("/api/auth/login", NLoginReq{"Анна", code, "her new phone"}).error;
    EXPECT_TRUE(error.starts_with("Так зовут нескольких")) << error;
    // The guesses come last, since the block they bring on could also stop the logins above.
    for (int i = 0; i < 12; i++) error = login("guess" + std::to_string(i)).error;
    EXPECT_TRUE(error.starts_with("Слишком много попыток")) << error;
}
