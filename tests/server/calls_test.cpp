// Calls on a phone, with another player at the other end: what is seen, what is heard, and what is left
// running. With SHOTS=DIR in the environment they leave pictures there.
#include <cmath>

#include "Core/Voice/VoiceCodec.h"
#include "Engine/Files.h"
#include "Engine/Microphone.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Channels.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Voice/VoiceNet.h"
#include "Net/Wire/WireCalls.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireJail.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Chat/TgChat.h"
#include "UI/Music/RadioPlayer.h"
#include "UI/Voice/CallUi.h"
#include "UI/Voice/GroupCallUi.h"
#include "UI/Voice/VoiceAudio.h"
#include "fault_proxy.h"
#include "password_login.h"
#include "phone_here.h"
#include "soon.h"
#include "voice_line.h"

namespace {

using Clock = std::chrono::steady_clock;

// A sine with a period of 48 samples, whatever the rate. The level is its peak, so the default
// stays well above the 0.1 by which the tests tell a voice from silence.
std::vector<float> Tone(double seconds, double level = 0.3) {
    std::vector<float> samples(size_t(seconds * VoiceCodec::Rate));
    for (size_t i = 0; i < samples.size(); i++)
        samples[i] = float(level * std::sin(2 * M_PI * double(i) / 48));
    return samples;
}

std::string SoundFile(const std::vector<float>& samples) {  // WAV, one channel of 16 bits
    std::string file;
    // Writes the lowest byte first, as WAV wants it: put(1, 2) gives the bytes 1 and 0.
    auto put = [&](uint32_t number, int bytes) {
        for (; bytes > 0; bytes--, number >>= 8) file += char(number);
    };
    // The head is what follows the RIFF length field before the samples: 8 for the two tags, 4 for
    // a length, 16 for the format, 8 for the data tag and its length. So 100 samples have a length
    // of 200 and the field says 236.
    constexpr int sample = 2, head = 36;
    const auto length = uint32_t(samples.size() * sample);
    file += "RIFF", put(head + length, 4), file += "WAVEfmt ", put(16, 4);
    put(1, 2), put(1, 2), put(VoiceCodec::Rate, 4), put(VoiceCodec::Rate * sample, 4), put(sample, 2);
    put(8 * sample, 2), file += "data", put(length, 4);
    // Negative values wrap round, and their two low bytes are the signed 16 bits that are wanted:
    // -0.3 becomes -9830 and is written as 9A D9. Samples must stay between -1 and 1.
    for (float value : samples) put(uint32_t(std::lround(value * 32767)), sample);
    return file;
}

// The player's phone is the program itself, moved by the driver, while Anna at the other end is a
// fake phone that talks to the server through plain requests. Tests therefore check a call twice:
// by what the screen shows and by what the server answers her.
class Calls : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        anna.Listen();
        // Somebody speaks in the microphone's place. What never pauses would be taken for noise.
        auto voice = Tone(0.4);
        // The added samples are zeros, so 0.4 seconds of tone are followed by half a second of
        // silence.
        voice.resize(size_t(0.9 * VoiceCodec::Rate));
        ASSERT_TRUE(Engine::Files::Write(TestFolder() + "/voice.wav", SoundFile(voice)));
        ASSERT_TRUE(Engine::Microphone::Speak(TestFolder() + "/voice.wav"));
    }
    void TearDown() override {
        Engine::Microphone::Speak("");
        PhoneHere::TearDown();
    }
    // In the world's time, frame by frame
    void Live(double seconds) {
        // Each round gives the phone one frame without moving its clock ahead and then really
        // sleeps, so sound and network keep pace with it. With driver.Wait(seconds) the phone's
        // time would outrun them.
        for (const auto end = Clock::now() + std::chrono::duration<double>(seconds); Clock::now() < end;) {
            driver.Wait(0);
            usleep(15'000);
        }
    }
    NEvt Event(const std::string& type) {
        // Events of other types are dropped on the way and can't be asked for later. An empty type
        // means that nothing more came; it is returned as it is, so the caller's check fails
        // instead of waiting for ever.
        auto event = anna.Hear();
        while (event.type != type && !event.type.empty()) event = anna.Hear();
        return event;
    }
    NCallRes Ring() { return anna.Post<NCallRes>("/api/call/start", NCallReq{.to = player}); }
    // The call as the server has it for Anna: "ring", "active", or empty when there is none.
    std::string State() { return anna.Get<NCallRes>("/api/call/state").state; }
};

}  // namespace

TEST_F(Calls, TwoTalkAndNothingIsLeftRunning) {
    ASSERT_TRUE(Ring().ok);
    ASSERT_TRUE(Sees("Входящий звонок · Вендаро"));
    Shot("call_in");
    // While it rings, Escape must not put the call away; once they talk, further down, the same
    // key only shrinks it to the pill.
    driver.Key(Engine::Key::Escape);
    EXPECT_TRUE(driver.Sees("Принять")) << "it wants an answer";
    driver.Tap("Принять");
    driver.Tap(Engine::Vec2{215, 400});
    // In the world's time: a phone whose own runs ahead gives up a line that takes long.
    ASSERT_TRUE(::Soon([&] { return Live(0.1), VoiceNet::Up(); }));
    EXPECT_EQ(State(), "active");

    VoiceLine line(server, anna);
    Live(0.5);
    VoiceCodec::Dec decoder;
    float frame[VoiceCodec::Frame], loudest = 0;
    // The voice is silent for more than half of the time, so a single packet may well hold
    // nothing. The loudest sample of many is compared instead.
    for (int i = 0; i < 60; i++) {
        std::string heard;
        ASSERT_TRUE(::Soon([&] {  // only while the phone lives does he speak
            Live(0.02);
            heard = line.Next({}).data;
            return !heard.empty();
        }));
        ASSERT_GT(heard.size(), 7u);
        // The first 7 bytes of a packet stand before the encoded sound and have to be cut off for
        // the decoder.
        decoder.Decode(std::string_view(heard).substr(7), frame);
        for (float sample : frame) loudest = std::max(loudest, sample);
    }
    EXPECT_GT(loudest, 0.1f);

    driver.Tap("Микрофон");
    Live(0.2);
    // Packets already on their way may still arrive after the tap. So the test first waits for
    // silence and then checks after a further 0.3 seconds that it has lasted.
    ASSERT_TRUE(::Soon([&] { return line.Silent(); }));
    Live(0.3);
    EXPECT_TRUE(line.Silent()) << "he has switched it off";
    Shot("call_muted");

    // The page below is built, and her voice goes on.
    const auto said = Tone(3);
    VoiceCodec::Enc encoder(true);
    // The encoder gets a bare pointer to each frame, so the length of the tone has to be a whole
    // number of frames.
    for (size_t at = 0; at < said.size(); at += VoiceCodec::Frame) {
        line.Say(std::string(encoder.Encode(&said[at])));
        // Once the phone stands still for 60 ms on top of the usual 15, as when a page takes long
        // to build. She must still count as speaking afterwards.
        if (at == 24000) usleep(60'000);
        driver.Wait(0);
        usleep(15'000);
    }
    EXPECT_TRUE(VoiceNet::Voices().Speaking(anna.id));
    EXPECT_TRUE(driver.Sees("говорит"));
    driver.Key(Engine::Key::Escape);
    EXPECT_FALSE(CallUi::Covers());
    EXPECT_TRUE(CallUi::Live());
    Shot("call_pill");
    driver.TapName("CallPill");
    driver.Tap("Завершить");
    EXPECT_TRUE(driver.Sees("Звонок завершён · "));
    // Her phone has kept the events of the whole call and Event takes them in order, so the
    // connection has to come first and the end after it.
    EXPECT_EQ(Event("call").text, "active");
    EXPECT_EQ(Event("call").text, "end");
    Live(1);
    driver.Wait(9);
    EXPECT_TRUE(Soon(VoiceNet::Quiet));
    driver.Wait(0.1);
    EXPECT_EQ(Engine::Microphone::Now(), Engine::Microphone::State::Closed);
}

TEST_F(Calls, EndsAsThePhonesAndTheServerKnowThem) {
    // The smaller id comes first, so both ends name the same chat: players 7 and 3 share "dm:3:7".
    TgChat::Open(
        "dm:" + std::to_string(std::min(player, anna.id)) + ":" + std::to_string(std::max(player, anna.id)),
        "Анна Орлов");
    auto call = [&] {
        driver.TapName("CallBtn");
        const auto ring = Event("call");
        EXPECT_EQ(ring.text, "ring");
        // The ring that reaches Anna carries the id of the call, without which she couldn't answer
        // it.
        return ring.refId;
    };
    auto answer = [&](int64_t id, bool accept) {
        anna.Post<NCallRes>("/api/call/answer", NCallReq{.id = id, .accept = accept});
    };
    answer(call(), false);
    EXPECT_TRUE(Sees("Вызов отклонён"));
    Shot("call_record");

    answer(call(), true);
    ASSERT_TRUE(Soon(CallUi::Talking));
    // The call is cut in the middle of the talk, and the phone has to notice by itself that it is
    // over.
    server.Restart();
    EXPECT_TRUE(Sees("Звонок завершён"));
    EXPECT_FALSE(CallUi::Live());

    for (int i = 0; i < 5 && !Net::Realtime(); i++) Soon(Net::Realtime);  // the line takes its time
    anna.Login();
    // Tried again until it succeeds, because after the restart both ends first have to be
    // connected anew.
    ASSERT_TRUE(Soon([&] { return Ring().ok; }));
    ASSERT_TRUE(Sees("Отклонить"));
    driver.Tap("Отклонить");
    EXPECT_TRUE(Soon([&] { return State().empty(); }));
}

TEST_F(Calls, AShortCutOfTheLineBreaksNoCallALongOneEndsIt) {
    FaultProxy line(server.Port());
    ReachAt("http://127.0.0.1:" + line.Port());
    ASSERT_TRUE(Soon([] { return Net::Ready() && Net::Realtime(); }));
    ASSERT_TRUE(Ring().ok);
    ASSERT_TRUE(Sees("Принять"));
    driver.Tap("Принять");
    ASSERT_TRUE(Soon(CallUi::Talking));
    auto wait = [&](int seconds) {  // while she stays where she is
        // Asking for the state after every five seconds keeps Anna present on the server, so that
        // only the player's line can end the call: wait(20) makes four steps and four requests.
        for (; seconds > 0; seconds -= 5, State()) driver.Wait(5);
    };
    line.faults = 100;
    wait(20);
    EXPECT_TRUE(CallUi::Live());
    line.faults = 0;
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    wait(5);
    EXPECT_TRUE(CallUi::Talking());
    EXPECT_EQ(State(), "active");
    // The same break as before, only longer: 20 seconds had to be survived, 60 must not be.
    line.faults = 100;
    wait(60);
    EXPECT_FALSE(CallUi::Live());
    // The server has to live through a second of its own before its side of the call is checked.
    server.PassSecond();
    EXPECT_EQ(State(), "");
}

// Else the other one would hear what he said half a minute ago, and everything since.
TEST_F(Calls, WhatALineCannotTakeIsSoonForgotten) {
    FaultProxy line(server.Port());
    ReachAt("http://127.0.0.1:" + line.Port());
    ASSERT_TRUE(Soon([] { return Net::Ready() && Net::Realtime(); }));
    ASSERT_TRUE(Ring().ok);
    ASSERT_TRUE(Sees("Принять"));
    driver.Tap("Принять");
    ASSERT_TRUE(::Soon([&] { return Live(0.1), VoiceNet::Up(); }));

    // The line stays open but passes nothing on, so whatever is sent piles up on the phone's side.
    line.stands = true;
    const auto before = line.Heard().size();
    constexpr size_t frames = 5000, bytes = 300;
    // 5000 packets of 300 bytes are 1,500,000 bytes, sent over at least a second. Less than a
    // quarter of that, 375,000, may come out once the line moves again.
    for (size_t i = 0; i < frames; i++) {
        VoiceNet::SendPacket(std::string(bytes, 'x'));
        usleep(200);
    }
    line.stands = false;
    size_t heard = 0;
    // Reads the size every half second until two readings agree, which means that the backlog has
    // drained. Starting with 1 against 0 only lets the loop begin.
    for (size_t now = 1; now != heard; usleep(500'000)) heard = std::exchange(now, line.Heard().size());
    EXPECT_LT(line.Heard().size() - before, frames * bytes / 4) << "the machine itself holds a part of it";
}

TEST_F(Calls, AVoiceMessageIsRecordedSentAndHeard) {
    const auto channel =
        "dm:" + std::to_string(std::min(player, anna.id)) + ":" + std::to_string(std::max(player, anna.id));
    TgChat::Open(channel, "Анна Орлов");
    driver.Wait(1);
    // With nothing typed the button records, and the next tap on it ends the recording and sends
    // it.
    driver.TapName("Send");
    ASSERT_TRUE(Sees("до 1 мин"));
    driver.Wait(2.5);
    Shot("recording");
    driver.TapName("Send");
    NMsg message;
    ASSERT_TRUE(Soon([&] {
        auto reply = anna.Get<NChatRes>("/api/chat?channel=" + channel);
        if (!reply.messages.empty()) message = reply.messages[0];
        return message.vo > 0;
    }));
    // About 2.5 seconds were recorded, so 2 leaves room for a late start and for rounding down.
    EXPECT_GE(message.vd, 2);
    EXPECT_EQ(message.vw.size(), 40u);
    const auto heard =
        VoiceCodec::DecodeMessage(anna.Send("GET", "/api/voice/" + std::to_string(message.vo), "")->Body());
    ASSERT_TRUE(heard);
    EXPECT_GT(*std::ranges::max_element(*heard), 0.1f);

    ASSERT_TRUE(Soon([&] { return bool(Phone::I->onboard->FindDeep("Wave")); }));
    Shot("voice_message");
    driver.TapName("Play");
    EXPECT_TRUE(Soon([&] { return VoiceAudio::IsPlaying(message.vo); }));
    driver.TapName("Play");
    EXPECT_FALSE(VoiceAudio::IsPlaying(message.vo));
    driver.TapName("Play");
    ASSERT_TRUE(Soon([&] { return VoiceAudio::IsPlaying(message.vo); }));
    // The message is started a third time so that it is still playing when the call comes in,
    // which has to silence it.
    ASSERT_TRUE(Ring().ok);
    ASSERT_TRUE(Soon(CallUi::Covers));
    EXPECT_FALSE(VoiceAudio::IsPlaying(message.vo));
    driver.Tap("Отклонить");

    driver.TapName("Send");  // and one that is too short
    ASSERT_TRUE(Sees("до 1 мин"));
    driver.TapName("Send");
    EXPECT_TRUE(driver.Sees("Слишком короткое голосовое"));
}

// Neither who types when a call comes, nor who is about to decline one that the caller gives up.
TEST_F(Calls, ATapMeantForWhatWasThereBeforeDoesNothing) {
    int paid = 0;
    // Six tall buttons fill the sheet under the call, so a tap that falls through to it shows up
    // in the count.
    Phone::I->Sheet("Оплата", [&](Ui& ui) {
        for (int i = 0; i < 6; i++) ui.Button("Оплатить", [&] { paid++; }, {.h = 80});
    });
    driver.Wait(1);
    Engine::Input::FeedPointer(1, {9, 9}, true);  // one of two thumbs that type
    ASSERT_TRUE(Ring().ok);
    ASSERT_TRUE(Soon(CallUi::Covers));
    // Turns a place on the screen into the canvas's units, with y counted from the other edge: at
    // a scale of 2 and a canvas 800 high, pixel (300, 200) becomes (150, 700).
    const auto place = [](const char* text) {
        const auto canvas = U::RootCanvas(Phone::I);
        const auto pixel = ScreenReader::PixelOf(*ScreenReader::FindText(text)) * (1 / canvas->ScaleFactor());
        return Engine::Vec2{pixel.x, canvas->Size().y - pixel.y};
    };
    // Both are measured while the buttons are there, as the later taps go to the same places after
    // the call has gone.
    const auto accept = place("Принять"), decline = place("Отклонить");
    driver.Tap(accept);
    Engine::Input::FeedPointer(1, {9, 9}, false);
    driver.Tap(decline);
    driver.Wait(0.2);
    driver.Tap(accept);
    driver.Wait(0.2);
    // Three taps were ignored: one with the other thumb still down, one right after it was lifted,
    // and one a moment later.
    EXPECT_EQ(State(), "ring");
    driver.Wait(1);

    anna.Post<NRes>("/api/call/end", NCallReq{.id = anna.Get<NCallRes>("/api/call/state").id});
    ASSERT_TRUE(Soon([] { return !CallUi::Live(); }));
    driver.Tap(decline);
    EXPECT_EQ(paid, 0);
    // A second later the same tap does pay. This shows that a button really lay there, and that
    // the tap before was held back and hadn't simply missed.
    driver.Wait(1);
    driver.Tap(decline);
    EXPECT_EQ(paid, 1);
}

TEST_F(Calls, MakesWayForTheAdministration) {
    ASSERT_TRUE(Ring().ok);
    ASSERT_TRUE(Soon(CallUi::Covers));
    Order({"summon", std::to_string(player), "Сделка"});
    ASSERT_TRUE(Soon([] { return TgChat::IsOpen(); }));
    EXPECT_TRUE(driver.Sees("Принять")) << "that he still has to decide";
    driver.Wait(1);
    driver.Tap("Принять");
    ASSERT_TRUE(Soon(CallUi::Talking));
    // Accepting a call normally brings its page to the front, but here the conversation with the
    // administration has to stay in sight.
    EXPECT_FALSE(CallUi::Covers());
    EXPECT_TRUE(driver.Sees("Тема: Сделка"));
    Order({"release", std::to_string(player), ""});
}

TEST_F(Calls, ASecondTapOnSendRecordsNothing) {
    TgChat::Open("global", "Общий чат");
    driver.Wait(1);
    driver.Tap("Сообщение");
    driver.Type("Привет");
    driver.TapName("Send");
    // By now the field is empty, so this tap would mean recording. It has to be ignored for a
    // moment after a message was sent.
    driver.TapName("Send");
    driver.Wait(1);
    EXPECT_FALSE(VoiceAudio::Recording());
    driver.TapName("Send");
    EXPECT_TRUE(Soon(VoiceAudio::Recording)) << "later it records again";
}

TEST_F(Calls, WhoDeclinesAfterAllLeavesNobodyTalkingToHim) {
    ASSERT_TRUE(Ring().ok);
    ASSERT_TRUE(Sees("Принять"));
    // The buttons are collected beforehand and their handlers called directly, so that declining
    // is still possible after the page has changed. They are found in the page's order, decline
    // first.
    std::vector<Engine::Ref<Engine::Button>> buttons;
    for (auto& part : Phone::I->TopLayer()->Find("Call")->Children())
        if (part->Name() == "Btn") buttons.push_back(part->Get<Engine::Button>());
    ASSERT_EQ(buttons.size(), 2u);
    const auto decline = buttons[0], accept = buttons[1];
    accept->onClick();
    // This wait asks only the server and gives the phone no frames, so the phone still believes
    // that it is connecting when the decline follows.
    ASSERT_TRUE(::Soon([&] { return State() == "active"; }));
    decline->onClick();  // before the phone has heard that they are connected
    EXPECT_FALSE(CallUi::Live());
    constexpr double patience = 5;  // after half a minute the server would miss him by itself
    EXPECT_TRUE(driver.WaitFor([&] { return State().empty(); }, patience));
}

// Each time it is closed a moment later, also while it connects.
TEST_F(Calls, TheLineForVoicesEndsWheneverTheProgramDoes) {
    // Even rounds end a line that is up. Odd ones end it after 50 µs times the round, from 50 to
    // 7,450, and so catch the connecting at many different stages.
    for (int i = 0; i < 150; i++) {
        VoiceNet::Tick(0, true);
        if (i % 2)
            usleep(useconds_t(50 * i));
        else
            ASSERT_TRUE(::Soon(VoiceNet::Up));
        VoiceNet::End();
        // Checked without any waiting: End may return only when nothing of the line is running any
        // more.
        EXPECT_TRUE(VoiceNet::Quiet());
    }
}

TEST_F(Calls, TheNextPlayerOfThePhoneHearsNothingOfTheLastOne) {
    FakePhone boris(server, "Борис");
    ASSERT_TRUE(boris.Post("/api/me/credentials", NCredReq{.login = "boris77", .password = "secret77"}).ok);
    RadioPlayer::Play({.id = "hit", .name = "Хит", .urls = {server.Url() + "/radio/hit"}});
    VoiceAudio::StartRecording({}, {});
    ASSERT_TRUE(Soon(VoiceAudio::Recording));
    LogInByPassword("boris77", "secret77");
    // The new player has to be in and ready first, or the checks below would still look at the old
    // one's phone.
    ASSERT_TRUE(Soon([&] { return Net::Me && Net::Me->id == boris.id && Net::Ready(); }));
    EXPECT_FALSE(VoiceAudio::Recording());
    // Both are needed: the player has to be off, and the game's own flag must not say that the
    // radio is on.
    EXPECT_EQ(RadioPlayer::State, RadioPlayer::St::Off);
    EXPECT_FALSE(Game::S->radioOn);
}

TEST_F(Calls, AGroupCallsAndSeesWhoSpeaks) {
    FakePhone boris(server, "Борис"), vera(server, "Вера");
    boris.Listen();
    const NGroupReq people{.title = "Гараж", .ids = {player, boris.id, vera.id}};
    const int64_t group = anna.Post<NGroupRes>("/api/groups/create", people).group->id;
    const auto call = anna.Post<NGCallRes>("/api/gcall/start", NGCallReq{.chat = group});
    ASSERT_TRUE(Sees("зовёт в общий звонок"));
    Shot("group_in");
    driver.Tap("Войти");
    ASSERT_TRUE(Soon(GroupCallUi::Talking));
    // Anna, who started the call, and the player are in; Boris and Vera belong to the group but
    // haven't joined.
    ASSERT_TRUE(Sees("2 из 10"));
    VoiceLine a(server, anna);
    Live(0.3);
    const auto said = Tone(0.6);
    VoiceCodec::Enc encoder(true);
    for (size_t at = 0; at < said.size(); at += VoiceCodec::Frame)
        a.Say(std::string(encoder.Encode(&said[at])));
    ASSERT_TRUE(Soon([&] { return VoiceNet::Voices().Speaking(anna.id); }));
    driver.Tap("Микрофон");
    Shot("group_talk");
    driver.Tap("Позвать");
    ASSERT_TRUE(Sees("Свободно мест: 7 из 10"));
    Shot("group_invite");
    driver.Tap("Отмена");
    driver.Wait(0.5);
    // He is now the only one left, yet the call isn't closed over his head: he goes on waiting
    // until he leaves by himself.
    anna.Post("/api/gcall/leave", NGCallReq{.id = call.id});
    EXPECT_TRUE(Sees("Ждём, пока ответят…"));
    driver.Tap("Выйти");
    EXPECT_TRUE(driver.Sees("Вы вышли из звонка"));
}

TEST_F(Calls, TheCellHearsWhoHoldsTheButton) {
    // Anna is put in the cell first, and for longer, 1200 against his 600 in the game's time, so
    // she is there for as long as he is.
    anna.Post("/api/jail/state", NJailReq{int64_t(Game::Now()) + 1200, "Обнести ларёк"});
    Game::Jail(600, "Слить бензин");
    ASSERT_TRUE(Sees("Сокамерники · 1"));
    ASSERT_TRUE(Sees("Удерживайте, чтобы говорить"));
    VoiceLine line(server, anna);
    line.Send("jail:1", false);
    // The button stays pressed until "up" further down, so Anna is also heard while he is speaking
    // himself.
    driver.Do("down @Talk");
    ASSERT_TRUE(Soon([&] {
        Live(0.3);
        return !line.Silent();
    }));
    EXPECT_TRUE(Sees("Вас слышат сокамерники"));
    VoiceCodec::Enc encoder(true);
    const auto said = Tone(0.5);
    for (size_t at = 0; at < said.size(); at += VoiceCodec::Frame)
        line.Say(std::string(encoder.Encode(&said[at])));
    ASSERT_TRUE(Sees("Говорит: Анна"));
    Shot("jail_voice");
    driver.Do("up");
    Live(0.3);
    // As with the muted call: first the packets under way run out, then the silence has to last.
    ASSERT_TRUE(::Soon([&] { return line.Silent(); }));
    Live(0.3);
    EXPECT_TRUE(line.Silent());
}
