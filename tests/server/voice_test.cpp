// Voices on the server: who may call whom, who hears whom, and what becomes of voice messages.
#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "Core/Voice/VoiceCodec.h"
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireCalls.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireJail.h"
#include "soon.h"
#include "staff_here.h"
#include "voice_line.h"

namespace {

// Calls are made, answered and ended over HTTP by three fake phones, while a VoiceLine for each
// speaker carries the sound. The helpers post to the call routes and read back what the server
// tells of a call: the events on a phone's line, and the record left in the chat of the two. The
// phones listen from SetUp on, as nobody can be called who is not online. A VoiceLine numbers its
// packets itself, so the numbers expected in a frame depend on every Say before it. Tests of
// timeouts step the clock and then let the server look.
class Voices : public testing::Test {
  protected:
    void SetUp() override {
        for (auto* phone : {&anna, &boris, &vera}) phone->Listen();
    }
    static NCallRes Start(FakePhone& who, int64_t to) {
        return who.Post<NCallRes>("/api/call/start", NCallReq{.to = to});
    }
    // With accept false the call is declined, which ends it for both.
    static NCallRes Answer(FakePhone& who, int64_t id, bool accept = true) {
        return who.Post<NCallRes>("/api/call/answer", NCallReq{.id = id, .accept = accept});
    }
    static void End(FakePhone& who, int64_t id) { who.Post("/api/call/end", NCallReq{.id = id}); }
    // The last part of the route comes from the caller: start, join, leave or invite.
    static NGCallRes Group(FakePhone& who, const std::string& what, const NGCallReq& request) {
        return who.Post<NGCallRes>("/api/gcall/" + what, request);
    }
    // "ring", or the title of another event of a call; messages are passed over
    static std::string News(FakePhone& phone) {
        auto event = phone.Hear();
        while (event.type == "chat") event = phone.Hear();
        // An event without a title leaves the space at the end, which is why the tests expect
        // "active " and not "active".
        return event.text + " " + event.title;
    }
    // The smaller id goes first, so both sides name the same chat: players 2 and 1 give "dm:1:2"
    // in either order.
    std::string Channel(const FakePhone& one, const FakePhone& other) {
        return "dm:" + std::to_string(std::min(one.id, other.id)) + ":" +
               std::to_string(std::max(one.id, other.id));
    }
    NMsg LastMessage(FakePhone& by, const std::string& channel) {
        auto reply = by.Get<NChatRes>("/api/chat?channel=" + channel);
        // An empty chat gives a default message, so a test that reads its fields fails on a
        // comparison and does not crash.
        return reply.messages.empty() ? NMsg() : reply.messages.back();
    }

    // Must stay above the phones: members are built in this order and destroyed in reverse, so the
    // server is there before the first phone and after the last.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
};

}  // namespace

TEST_F(Voices, OnlyTheTwoOfACallHearEachOther) {
    // All three lines are open before the call, vera's too: she is the witness that nothing leaks
    // out of it.
    VoiceLine a(server, anna), b(server, boris), v(server, vera);
    const auto call = Start(anna, boris.id);
    ASSERT_TRUE(call.ok) << call.error;
    EXPECT_EQ(call.state, "ring");
    EXPECT_EQ(News(boris), "ring " + anna.Get<NMeRes>("/api/me").player->nick);
    // Nobody has answered yet, so this goes nowhere, but it uses up number 1. That is why "hello"
    // below arrives as number 2.
    a.Say("too early");
    EXPECT_TRUE(b.Silent());
    EXPECT_FALSE(Answer(vera, call.id).ok) << "it is not her call";
    ASSERT_TRUE(Answer(boris, call.id).ok);
    EXPECT_EQ(Answer(boris, call.id).state, "active") << "the answer may come twice";
    EXPECT_EQ(News(anna), "active ");

    a.Say("hello");
    EXPECT_EQ(b.Heard(), Frame(anna.id, 2, "hello"));
    b.Say("yes?");
    EXPECT_EQ(a.Heard(), Frame(boris.id, 1, "yes?"));
    // Would show up at the next Heard of anna or boris, or in the Silent checks further down, if
    // the server passed it on.
    v.Say("me too");
    // None of these is a frame.
    for (auto& bytes :
         {std::string("\x02\x01", 2), std::string("\x02\x01\x00", 3), std::string("\x01\x01\x00x", 4),
          "\x02" + std::string(403, 'x'), std::string(4000, '\x02'), std::string()})
        a.Send(bytes);
    // The bytes would make a good frame, but they go as text, and voice is taken from binary
    // messages only. "jail:1" below is a command, and it must not disturb the call of one who is
    // free.
    a.Send("\x02\x01\x01x", false);
    a.Send("jail:1", false);
    a.Say("still here");
    // Send does not count, so this is packet 3. Heard takes the oldest frame, so getting this one
    // also shows that none of the malformed ones came through.
    EXPECT_EQ(b.Heard(), Frame(anna.id, 3, "still here"));
    // Eight seconds of speech at 50 packets a second, sent in one burst. Passed empties what has
    // come each time, so the loop adds up until a whole second brings nothing.
    for (int i = 0; i < 400; i++) a.Say("x");
    size_t passed = 0;
    while (const size_t more = b.Passed()) passed += more;
    EXPECT_LT(passed, 250) << "nobody speaks so fast";
    EXPECT_TRUE(v.Silent());
    EXPECT_TRUE(a.Silent());

    End(boris, call.id);
    EXPECT_EQ(News(anna), "end Звонок завершён");
    a.Say("bye");
    EXPECT_TRUE(b.Silent());
    // The record belongs to the one who called, though here boris hung up.
    const auto record = LastMessage(anna, Channel(anna, boris));
    EXPECT_EQ(record.cl, 1);
    EXPECT_EQ(record.from, anna.id);
}

// What his line could not take is forgotten: else he would hear it half a minute later, and all that follows.
TEST_F(Voices, WhoseLineIsThinHearsWhatIsSaidNow) {
    // Only anna has a VoiceLine. Its thread would read all the time, so boris gets a bare socket,
    // which takes nothing until the test reads.
    VoiceLine a(server, anna);
    ASSERT_TRUE(Answer(boris, Start(anna, boris.id).id).ok);
    // The small receive buffer is set before connecting, so the window offered to the server is
    // narrow from the start and its sending side soon fills up.
    const int thin = socket(AF_INET, SOCK_STREAM, 0), room = 4096;
    setsockopt(thin, SOL_SOCKET, SO_RCVBUF, &room, sizeof room);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(uint16_t(server.Port()));
    ASSERT_EQ(connect(thin, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    const auto hello = "GET /vws?token=" + boris.Token() +
                       " HTTP/1.1\r\nHost: here\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                       "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n\r\n";
    ASSERT_EQ(send(thin, hello.data(), hello.size(), 0), ssize_t(hello.size()));
    char heard[4096];
    // Takes the answer to the handshake off the socket, so that the bytes counted below are
    // frames.
    ASSERT_GT(recv(thin, heard, sizeof heard, 0), 0);
    // 400 bytes is the largest packet that passes: in the test above a message with 401 bytes
    // after its 3 bytes of head is no frame.
    constexpr size_t frames = 100, bytes = 400;  // two seconds of speech
    for (size_t i = 0; i < frames; i++) a.Say(std::string(bytes, 'x'));
    server.PassSecond();
    size_t all = 0;
    pollfd line{thin, POLLIN, 0};
    // Reads what was kept for him until half a second brings nothing or the connection closes.
    while (poll(&line, 1, 500) > 0) {
        const auto more = recv(thin, heard, sizeof heard, 0);
        if (more <= 0) break;
        all += size_t(more);
    }
    close(thin);
    EXPECT_GT(all, 10 * bytes);
    // 100 * 400 = 40000 bytes were said. More than 4000 must arrive, so the line does work, but
    // fewer than 30000, so at least a quarter was dropped and not queued.
    EXPECT_LT(all, frames * bytes * 3 / 4);
}

TEST_F(Voices, WhoCannotBeCalled) {
    EXPECT_FALSE(Start(anna, anna.id).ok);
    EXPECT_FALSE(Start(anna, 777).ok);
    // Has an account but never listens, so he counts as offline.
    FakePhone quiet(server, "Глеб");
    EXPECT_EQ(Start(anna, quiet.id).error, "Игрок не в сети");
    boris.Post<NSocialRes>("/api/social", NSocialReq{.action = "block", .player = anna.id});
    EXPECT_EQ(Start(anna, boris.id).error, "Игрок ограничил сообщения от вас");
    // The block is lifted so that the refusals that follow can only come from the busy line.
    boris.Post<NSocialRes>("/api/social", NSocialReq{.action = "unblock", .player = anna.id});
    // Nobody answers this call: ringing alone makes the line busy, for the caller as well as for
    // the called.
    ASSERT_TRUE(Start(boris, vera.id).ok);
    EXPECT_EQ(Start(anna, boris.id).error, "Линия занята");
    EXPECT_EQ(Start(anna, vera.id).error, "Линия занята");
    // The term is in seconds since the epoch, here ten minutes ahead, while the clock gives
    // milliseconds. Whoever sits can neither call nor be called.
    vera.Post("/api/jail/state", NJailReq{Engine::Clock::UtcMs() / 1000 + 600, "Угон"});
    EXPECT_FALSE(Start(vera, anna.id).ok);
    EXPECT_FALSE(Start(anna, vera.id).ok);
}

TEST_F(Voices, EachEndHasItsRecord) {
    const auto channel = Channel(anna, boris);
    auto call = Start(anna, boris.id);
    Answer(boris, call.id, false);
    EXPECT_EQ(News(anna), "end Вызов отклонён");
    // The field cl tells how a call ended. In these tests 1 is a call that was talked, 2 one that
    // rang out, 3 a declined one and 4 one that the caller took back.
    EXPECT_EQ(LastMessage(anna, channel).cl, 3);
    EXPECT_EQ(LastMessage(anna, channel).text, "📞 Звонок отклонён") << "nobody is told that he calls again";

    call = Start(anna, boris.id);
    EXPECT_EQ(Start(anna, boris.id).id, call.id) << "asked again: the first answer was lost";
    // She is no part of the call, so her request must leave it as it is.
    End(vera, call.id);
    EXPECT_EQ(anna.Get<NCallRes>("/api/call/state").id, call.id);
    End(anna, call.id);
    EXPECT_EQ(LastMessage(boris, channel).cl, 4);
    EXPECT_EQ(LastMessage(boris, channel).text, "📞 Звонок без ответа");
    // An id of 0 means that there is no call. An answer that comes after the end is refused and
    // does not revive it.
    EXPECT_EQ(anna.Get<NCallRes>("/api/call/state").id, 0);
    EXPECT_FALSE(Answer(boris, call.id).ok);

    // Both call at one moment: it is one call.
    call = Start(anna, boris.id);
    // Calling back the one who is ringing counts as an answer: the same id, active at once, and
    // anna is told just as if he had accepted.
    const auto back = Start(boris, anna.id);
    EXPECT_EQ(back.id, call.id);
    EXPECT_EQ(back.state, "active");
    EXPECT_EQ(News(anna), "active ");
}

TEST_F(Voices, WhoIsNotHeardOfForHalfAMinuteIsOut) {
    const auto call = Start(anna, boris.id);
    ASSERT_TRUE(Answer(boris, call.id).ok);
    VoiceLine a(server, anna);
    // Each is heard of in a different way, boris by asking for the state and anna by a ping on her
    // voice line. Four steps of 9 seconds make 36, more than half a minute, and the call lives on.
    for (int i = 0; i < 4; i++) {
        EXPECT_EQ(boris.Get<NCallRes>("/api/call/state").id, call.id) << i;
        Engine::Clock::Step(9);
        a.Send("ping", false);
        server.PassSecond();  // it looks once in each
    }
    // Now only anna gives a sign. Boris last asked at the start of the fourth round, so 9 + 36 =
    // 45 seconds pass without him, and the call ends for both.
    for (int i = 0; i < 4; i++) {
        Engine::Clock::Step(9);
        a.Send("ping", false);
        server.PassSecond();
    }
    EXPECT_EQ(anna.Get<NCallRes>("/api/call/state").id, 0);
    // His events were not read until now, so the ring comes first. No "active" stands between the
    // two: that is told to the caller, not to the one who answers.
    EXPECT_EQ(News(boris), "ring " + anna.Get<NMeRes>("/api/me").player->nick);
    EXPECT_EQ(News(boris), "end Связь прервалась");

    Start(anna, boris.id);  // nobody answers
    // One step past the time a call may ring. The record then says 2, not answered, which differs
    // from a caller who gives up.
    Engine::Clock::Step(46);
    EXPECT_TRUE(Soon([&] { return anna.Get<NCallRes>("/api/call/state").id == 0; }));
    EXPECT_EQ(LastMessage(anna, Channel(anna, boris)).cl, 2);
}

TEST_F(Voices, ABanOrAnotherPhoneEndsACallAtOnceAndANewLoginDoesNot) {
    const auto call = Start(anna, boris.id);
    ASSERT_TRUE(Answer(boris, call.id).ok);
    EXPECT_EQ(News(anna), "active ");
    // The same phone logs in again, as after a lost connection, and the talk must go on.
    boris.Login();
    EXPECT_EQ(anna.Get<NCallRes>("/api/call/state").id, call.id);
    Server::GiveOrder(server.Folder(), {"ban", std::to_string(boris.id), "60", "Спам"});
    EXPECT_EQ(News(anna), "end Связь прервалась");
    EXPECT_EQ(anna.Get<NCallRes>("/api/call/state").id, 0);

    // A name and a password are needed so that another phone can enter her account.
    ASSERT_TRUE(vera.Post("/api/me/credentials", NCredReq{.login = "vera77", .password = "secret77"}).ok);
    ASSERT_TRUE(Answer(vera, Start(anna, vera.id).id).ok);
    EXPECT_EQ(News(anna), "active ");
    const NLoginReq elsewhere{.login = "vera77", .password = "secret77", .deviceId = "another phone"};
    // Anna's phone only carries the request: the account entered is vera's, from another deviceId.
    // Her old phone is thereby out, and so is its call.
    EXPECT_TRUE(anna.Post<NMeRes>("/api/auth/login", elsewhere).ok);
    EXPECT_EQ(News(anna), "end Связь прервалась");
}

TEST_F(Voices, ARestartEndsCallsAndTheNextOnesHaveHigherNumbers) {
    const auto call = Start(anna, boris.id);
    server.Restart();
    EXPECT_EQ(anna.Get<NCallRes>("/api/call/state").id, 0);
    // A new phone, whose line is surely opened after the restart, so that it can be called at
    // once.
    FakePhone gleb(server, "Глеб");
    gleb.Listen();
    // Were numbers to begin anew, an id that a phone still holds from before the restart could
    // name somebody else's call.
    EXPECT_GT(Start(anna, gleb.id).id, call.id);
}

TEST_F(Voices, AGroupTalksAndWhoeverLeavesItHearsNoMore) {
    FakePhone gleb(server, "Глеб"), stranger(server, "Чужой");
    gleb.Listen();
    const NGroupReq people{.title = "Гараж", .ids = {boris.id, vera.id, gleb.id}};
    const int64_t group = anna.Post<NGroupRes>("/api/groups/create", people).group->id;
    VoiceLine a(server, anna), b(server, boris), v(server, vera), s(server, stranger);

    const auto call = Group(anna, "start", {.chat = group});
    ASSERT_TRUE(call.ok) << call.error;
    // All four of the group are listed from the start, though only anna is in the call yet.
    EXPECT_EQ(call.members.size(), 4u);
    const auto ring = News(boris);
    EXPECT_TRUE(ring.starts_with("ring ") && ring.ends_with(" · Гараж")) << ring;
    EXPECT_EQ(Group(boris, "start", {.chat = group}).id, call.id) << "a moment later it is the same call";
    EXPECT_TRUE(Group(vera, "join", {.id = call.id, .accept = true}).ok);
    EXPECT_FALSE(Group(stranger, "join", {.id = call.id, .accept = true}).ok);
    EXPECT_FALSE(Group(stranger, "start", {.chat = group}).ok);
    auto seen = vera.Get<NGroupRes>("/api/groups/" + std::to_string(group)).group;
    EXPECT_EQ(seen->call, call.id);
    // Anna began it, boris came in by his own start and vera by joining. Gleb is still being rung
    // and does not count.
    EXPECT_EQ(seen->callCount, 3);

    a.Say("all");
    EXPECT_EQ(b.Heard(), Frame(anna.id, 1, "all"));
    EXPECT_EQ(v.Heard(), Frame(anna.id, 1, "all"));
    // His own silence proves little. That nobody else got this shows below, where the next frame
    // of boris is already "without her".
    s.Say("me");
    EXPECT_TRUE(s.Silent());

    // Leaving the group means leaving its call too: no separate request is made for her.
    EXPECT_TRUE(anna.Post<NGroupRes>("/api/groups/kick", NGroupReq{.id = group, .who = vera.id}).ok);
    a.Say("without her");
    EXPECT_EQ(b.Heard(), Frame(anna.id, 2, "without her"));
    EXPECT_TRUE(v.Silent());

    // Without accept this declines the ring. Vera, gleb and anna are now out, so inviting anna
    // back makes 2 with boris. The stranger is passed over, as he is not in the group.
    Group(gleb, "join", {.id = call.id});
    Group(anna, "leave", {.id = call.id});
    EXPECT_EQ(Group(boris, "invite", {.id = call.id, .ids = {anna.id, stranger.id}}).members.size(), 2u);
    // With privacy on gleb can be rung by his contacts only. The same invitation works once he has
    // added boris.
    gleb.Post<NSocialRes>("/api/social", NSocialReq{.action = "privacy", .on = true});
    EXPECT_NE(Group(boris, "invite", {.id = call.id, .ids = {gleb.id}}).error, "")
        << "he hears contacts only";
    gleb.Post<NSocialRes>("/api/social", NSocialReq{.action = "add", .player = boris.id});
    EXPECT_EQ(Group(boris, "invite", {.id = call.id, .ids = {gleb.id}}).error, "");
    // The others are only being rung, so nobody is left in the call and it ends. Joining it
    // afterwards says so, though the ids were valid a moment ago.
    Group(boris, "leave", {.id = call.id});
    EXPECT_TRUE(Group(boris, "join", {.id = call.id, .accept = true}).error.find("завершён") !=
                std::string::npos);
}

TEST_F(Voices, ThoseInJailHearEachOther) {
    VoiceLine a(server, anna), b(server, boris), v(server, vera);
    // Asks to hear the jail before anyone sits there. Vera asks too, but the server goes by its
    // own record of who is in jail, not by this wish.
    for (auto* line : {&a, &b, &v}) line->Send("jail:1", false);
    for (auto* phone : {&anna, &boris})
        phone->Post("/api/jail/state", NJailReq{Engine::Clock::UtcMs() / 1000 + 600, "Угон"});
    EXPECT_TRUE(Soon([&] {  // the server looks once in a second who sits
        a.Say("hello");
        return !b.Silent();
    }));
    EXPECT_TRUE(v.Silent()) << "she is free";
    v.Say("hello");
    // Boris still sits, but no longer wants to hear the others.
    b.Send("jail:0", false);
    // Silent throws away what has come, so frames still on their way are gone before the last
    // check, which is then about the new packet alone.
    ASSERT_TRUE(Soon([&] { return b.Silent(); }));
    a.Say("are you there?");
    EXPECT_TRUE(b.Silent());
}

TEST_F(Voices, MessagesAreForThoseWhoMayReadThem) {
    // Three seconds of samples, hence the length of 3 expected in the message.
    const auto bytes = VoiceCodec::EncodeMessage(std::vector<float>(VoiceCodec::Rate * 3, 0.1f));
    const std::string wave(40, 'c'), channel = Channel(anna, boris);
    // Each call has a new operation id unless one is given. Giving the same id twice plays a phone
    // that repeats a request whose answer was lost.
    auto send = [&](const std::string& data, const std::string& shape,
                    const std::string& op = FakePhone::NewOp()) {
        auto call = anna.Send("POST", "/api/chat/voice?channel=" + channel + "&reply=0&wave=" + shape, data,
                              {{"X-Op", op}});
        return Engine::Json::Read<NChatRes>(call->Body()).value_or(NChatRes());
    };
    const auto sent = send(bytes, wave, "once");
    ASSERT_TRUE(sent.ok) << sent.error;
    const auto message = sent.messages.at(0);
    EXPECT_EQ(message.vd, 3);
    EXPECT_EQ(message.vw, wave);
    EXPECT_EQ(send(bytes, wave, "once").messages.at(0).id, message.id) << "it counts once";

    const auto path = "/api/voice/" + std::to_string(message.vo);
    EXPECT_EQ(boris.Send("GET", path, "")->Body(), bytes);
    EXPECT_NE(vera.Send("GET", path, "")->Body(), bytes);
    EXPECT_EQ(vera.Send("GET", path, "")->Status(), 403);
    // Rank alone opens nothing. The recording is given to her only after the request below, which
    // opens this chat through the staff's route.
    SignIn(server, vera, 5);
    EXPECT_NE(vera.Send("GET", path, "")->Body(), bytes)
        << "the staff only after a look that is written down";
    vera.Get<NRes>("/api/qel/admin/chats?player=" + std::to_string(anna.id) +
                   "&channel=" + Engine::Http::Escape(channel));
    EXPECT_EQ(vera.Send("GET", path, "")->Body(), bytes);

    // A packet is two bytes of length, low byte first, and then its data: 01 00 is a length of 1.
    // At 50 packets a second 3051 of them last just over 61 seconds.
    std::string endless(VoiceCodec::Magic);
    for (int i = 0; i < 3051; i++) endless += std::string("\x01\x00\xf8", 3);
    // The bytes 91 01 are 0x0191 = 401, one more than the 400 a packet may have.
    const std::string large = std::string(VoiceCodec::Magic) + "\x91\x01" + std::string(401, 'x');
    // Each pair has one thing wrong: a wave too short or in capitals, a message too long, a packet
    // too large, no packets at all, a stray byte at the end, or a wrong beginning.
    for (auto& [data, shape] : {std::pair{bytes, std::string(39, 'a')},
                                {bytes, std::string(40, 'A')},
                                {endless, wave},
                                {large, wave},
                                {std::string(VoiceCodec::Magic), wave},
                                {bytes + "x", wave},
                                {"PX" + bytes.substr(2), wave}})
        EXPECT_FALSE(send(data, shape).ok);

    EXPECT_TRUE(anna.Post("/api/chat/delete", NMsgEditReq{.id = message.id}).ok);
    EXPECT_EQ(boris.Send("GET", path, "")->Status(), 404);
    // Zero rows show two things: deleting the message deleted its recording, and none of the
    // refused uploads left one behind.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM voices").Number(0), 0);
}
