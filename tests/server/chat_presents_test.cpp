// What players give and show each other in a talk: money, once a day, and photos, for those who belong there.
#include <algorithm>

#include "Core/Voice/VoiceCodec.h"
#include "Engine/Texture.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WirePlayerCard.h"
#include "staff_here.h"

namespace {

// Runs a real server with three phones and checks gifts and photos by the server's replies and by
// counting rows in its database. The helpers return the reply itself, or for a gift its error
// text, where an empty string means success. Age comes from restarting the server with its clock
// moved on, or from shifting the time of stored messages. Whatever has to be many is written
// straight into the tables, past the chat's own calls.
class Presents : public testing::Test {
  protected:
    // The phones are members and so exist before this runs; without a WHERE the update reaches the
    // accounts of all three.
    void SetUp() override { server.Data().Run("UPDATE accounts SET level = 20"); }
    // The smaller id goes first, so both orders of the arguments name one talk: ids 7 and 3 give
    // "dm:3:7" either way.
    std::string Dm(const FakePhone& a, const FakePhone& b) {
        return "dm:" + std::to_string(std::min(a.id, b.id)) + ":" + std::to_string(std::max(a.id, b.id));
    }
    // A paid of 0 stands for "the same as amount", so only a case that names another sum sends a
    // payment that does not match its gift.
    std::string Give(FakePhone& from, const FakePhone& to, const std::string& channel, int64_t amount,
                     int64_t paid = 0) {
        const NGroupReq gift{.who = to.id, .amount = amount, .channel = channel};
        return from.Pay<NRes>("/api/chat/gift", gift, paid ? paid : amount).error;
    }
    // Counts the letters of all players together, so a gift put into the wrong inbox would be
    // noticed too.
    int64_t Gifts() {
        return server.Data().Find("SELECT count(*) FROM inbox WHERE title LIKE 'Подарок%'").Number(0);
    }
    // The channel is escaped here, but more is appended as it stands: it has to begin with "&" and
    // bring its own text already escaped. A body that cannot be read becomes a default NChatRes.
    NChatRes Show(FakePhone& who, const std::string& channel, const std::string& jpeg,
                  const std::string& more = "") {
        const auto call =
            who.Send("POST", "/api/chat/photo?channel=" + Engine::Http::Escape(channel) + more, jpeg);
        return Engine::Json::Read<NChatRes>(call->Body()).value_or(NChatRes());
    }
    // An even picture, every byte 200, four bytes to a pixel. Tests compare a fetched photo with a
    // second call of this, so equal sizes have to give equal bytes.
    static std::string Jpeg(int width, int height) {
        Engine::Pixels pixels{width, height, std::vector<uint8_t>(size_t(width * height * 4), 200)};
        return Engine::Pictures::EncodeJpeg(pixels, 70);
    }
    Engine::Http::CallPtr Look(FakePhone& who, int64_t photo) {
        return who.Send("GET", "/api/chat/photo/" + std::to_string(photo), "");
    }
    NMsg Last(FakePhone& by, const std::string& channel) {
        auto messages = by.Get<NChatRes>("/api/chat?channel=" + channel).messages;
        return messages.empty() ? NMsg() : messages.back();
    }
    // The recursion counts from 1 up to messages and gives a row for each. Its first row comes
    // without a condition, so even 0 would write one message.
    void WriteInGlobal(int messages) {
        server.Data().Run(
            "WITH RECURSIVE n(i) AS (VALUES(1) UNION ALL SELECT i + 1 FROM n WHERE i < ?) INSERT INTO "
            "messages(channel, sender, time, lid, body) SELECT 'global', 0, 0, '', '{}' FROM n",
            messages);
    }
    // The jumps add up over calls: 71 and then 2 make 73 hours, one beyond three days. The second
    // that passes afterwards gives the server a turn to do what is due.
    int64_t PhotosAfter(int hours) {
        server.Restart(hours * 3600.0);
        server.PassSecond();
        return server.Data().Find("SELECT count(*) FROM chat_photos").Number(0);
    }
    // The complaint names a talk and a player but no message. A failed ASSERT here leaves only
    // this helper; the test itself runs on.
    void Complain(const std::string& channel) {  // Anna about Boris
        const NReportReq report{.channel = channel, .reason = "Другое", .player = boris.id};
        ASSERT_TRUE(anna.Post("/api/chat/report", report).ok);
    }
    // Needs Vera signed in as staff beforehand. The ids keep the order of the reply, which the
    // tests rely on when they look at the first.
    std::vector<int64_t> Reviewed(const std::string& channel) {  // what the staff, Vera, sees of his talks
        std::vector<int64_t> ids;
        for (auto& message :
             vera.Get<NStaffChatsRes>("/api/qel/admin/chats?player=" + std::to_string(boris.id) +
                                      "&channel=" + Engine::Http::Escape(channel))
                 .messages)
            ids.push_back(message.id);
        return ids;
    }
    // Stands before the phones, since members are built in this order and destroyed in reverse:
    // the server outlives those who talk to it.
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
};

}  // namespace

TEST_F(Presents, AGiftComesOnceADayToWhoBelongsToTheTalk) {
    const auto talk = Dm(anna, boris);
    // The cases in turn: one outside the talk, the giver herself, too little, too much, a payment
    // of 1000 for a gift of 5000, an open channel, and a talk in which Anna has no part.
    struct {
        const FakePhone& to;
        std::string channel;
        int64_t amount, paid;
    } refused[] = {
        {vera, talk, 5000, 0},
        {anna, talk, 5000, 0},
        {boris, talk, 999, 0},
        {boris, talk, 5'000'001, 0},
        {boris, talk, 5000, 1000},
        {boris, "global", 5000, 0},
        {boris, Dm(vera, boris), 5000, 0},
    };
    for (auto& gift : refused)
        EXPECT_NE(Give(anna, gift.to, gift.channel, gift.amount, gift.paid), "") << gift.channel;
    // An error alone is not enough: a refused gift must not have left a letter either.
    EXPECT_EQ(Gifts(), 0);

    EXPECT_EQ(Give(anna, boris, talk, 5000), "");
    EXPECT_EQ(Gifts(), 1);
    const NMsg card = Last(boris, talk);
    EXPECT_EQ(card.text, "🎁 Подарок для Борис Орлов: 5\u00A0000 ₽");
    EXPECT_EQ(card.gf, 1);
    EXPECT_EQ(card.cr, boris.id) << "others may have his name";
    // The card is an ordinary message in the talk, so without this refusal its sum could be
    // rewritten afterwards.
    EXPECT_FALSE(
        anna.Post("/api/chat/edit", NMsgEditReq{card.id, "🎁 Подарок для Борис Орлов: 5 000 000 ₽"}).ok);
    EXPECT_NE(Give(anna, boris, talk, 5000), "") << "another phone of hers knows nothing of the first";
    // The daily limit counts for each giver, so Boris may give on the day he was given something.
    EXPECT_EQ(Give(boris, anna, talk, 5000), "");
    // One second more than a full day, after which the same gift is accepted again.
    server.Restart(24 * 3600 + 1);
    anna.Login();
    EXPECT_EQ(Give(anna, boris, talk, 5000), "");
}

TEST_F(Presents, APhotoIsSeenByWhoMayReadItsTalk) {
    const auto talk = Dm(anna, boris);
    EXPECT_FALSE(Show(anna, talk, "this is no picture").ok);
    EXPECT_FALSE(Show(anna, talk, Jpeg(1081, 20)).ok);
    EXPECT_FALSE(Show(anna, "jail", Jpeg(30, 20)).ok);
    EXPECT_FALSE(Show(vera, talk, Jpeg(30, 20)).ok);
    // The w and h sent along are false on purpose; the reply must carry the size found in the
    // picture.
    const auto sent =
        Show(anna, talk, Jpeg(30, 20), "&w=4000&h=1&text=" + Engine::Http::Escape("Моя машина"));
    ASSERT_EQ(sent.messages.size(), 1u) << sent.error;
    const NMsg& photo = sent.messages[0];
    EXPECT_EQ(photo.text, "📷 Моя машина");
    // Both sides in one number: 30 * 100 + 20. Swapped sides would give 2030.
    EXPECT_EQ(photo.pw * 100 + photo.ph, 3020) << "as its bytes say";
    EXPECT_EQ(Look(boris, photo.pi)->Body(), Jpeg(30, 20));
    EXPECT_NE(Look(vera, photo.pi)->Body(), Jpeg(30, 20));
    EXPECT_EQ(Look(vera, photo.pi)->Status(), 403) << "phones never ask again for what is gone";
    // No photo has this number yet, so the answer is 404, unlike the 403 for one that exists but
    // is not hers to see.
    EXPECT_EQ(Look(boris, photo.pi + 1)->Status(), 404);
    anna.Post("/api/chat/delete", NMsgEditReq{.id = photo.id});
    EXPECT_EQ(Look(boris, photo.pi)->Status(), 404);
}

TEST_F(Presents, PhotosGoAfterThreeDaysOrAHundredMessages) {
    const auto photo = Show(anna, "global", Jpeg(30, 20)).messages.at(0);
    // With 99 messages after it the photo is the hundredth from the end and still stays; the one
    // written further down pushes it out. Only minutes pass meanwhile, so age plays no part.
    WriteInGlobal(99);
    server.Restart(60);  // what is due each minute is done at the start
    boris.Login();
    EXPECT_EQ(Look(boris, photo.pi)->Status(), 200);
    WriteInGlobal(1);
    server.Restart(60);
    boris.Login();
    EXPECT_EQ(Look(boris, photo.pi)->Status(), 404);
}

TEST_F(Presents, ALetterWaitsForItsPhoto) {
    for (int i = 0; i < 2; i++) ASSERT_TRUE(Show(anna, Dm(anna, boris), Jpeg(30, 20)).ok);
    server.Restart();  // a new minute, at whose end the photos go
    server.Data().Run("UPDATE messages SET time = time - ?", 4 * Server::SecondsOfDay);
    for (int i = 0; i < 2; i++) server.PassSecond();
    // The join counts only photos whose message is still there, so it fails if either of the two
    // went first.
    EXPECT_EQ(server.Data()
                  .Find("SELECT count(*) FROM chat_photos JOIN messages ON messages.id = message")
                  .Number(0),
              2)
        << "phones are told when a photo goes, not when a letter does";
    server.Restart(60);
    server.PassSecond();
    // The photos went in that minute and their letters could follow, except the last one of the
    // talk, which is kept.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM messages").Number(0), 1);
}

// Whom a complaint is about may delete what he has shown: for three days more the staff sees it, and nobody else.
TEST_F(Presents, WhatWasComplainedAboutWaitsForTheStaff) {
    const auto talk = Dm(anna, boris), foreign = Dm(boris, vera);
    const auto show = [&](const std::string& channel) {
        return Show(boris, channel, Jpeg(30, 20)).messages.at(0);
    };
    const NMsg reported = show(talk), seenByAll = show("global"), notHers = show(foreign);
    Complain(talk);
    // Puts the complaint ten seconds into the past, so that the photo shown next is clearly later
    // than it.
    server.Data().Run("UPDATE requests SET time = time - 10");
    // Done before later is shown, which therefore keeps its present time while the other three
    // become two days old.
    server.Data().Run("UPDATE messages SET time = time - ?", 2 * Server::SecondsOfDay);
    const NMsg later = show(talk);
    const NMsgManyReq all{{reported.id, seenByAll.id, notHers.id, later.id}};
    EXPECT_EQ(boris.Post<NCountRes>("/api/chat/delmany", all).count, 4);
    WriteInGlobal(250);

    SignIn(server, vera, 6);
    EXPECT_EQ(Reviewed(foreign), std::vector<int64_t>());
    // What he showed after the complaint is missing here, and the talk with Vera, about which
    // nobody complained, gives nothing at all.
    EXPECT_EQ(Reviewed(talk), std::vector{reported.id});
    EXPECT_EQ(Reviewed("global").at(0), seenByAll.id) << "however much was written since";
    for (auto& photo : {reported, seenByAll}) {
        EXPECT_EQ(Look(vera, photo.pi)->Status(), 200);
        for (auto* phone : {&anna, &boris}) {
            EXPECT_EQ(Look(*phone, photo.pi)->Status(), 404) << "as if nobody had complained";
            EXPECT_EQ(phone->Post("/api/chat/react", NMsgEditReq{.id = photo.id, .text = "👍"}).error,
                      "Сообщение не найдено");
        }
    }
    const auto again = boris.Post<NCountRes>("/api/chat/delmany", all);
    EXPECT_TRUE(again.ok && again.count == 0) << "his phone missed the first answer";

    // The messages are now 48 + 71 = 119 hours old, so the three days do not run from when they
    // were written.
    EXPECT_EQ(PhotosAfter(71), 2);
    EXPECT_EQ(PhotosAfter(2), 0);
}

TEST_F(Presents, WhatWasComplainedAboutOutlivesItsUsualTime) {
    const auto talk = Dm(anna, boris);
    // These are the first messages of a new database and get the ids 1, 2 and 3; the one in the
    // global channel is the 3 expected below.
    for (auto& channel : {talk, talk, std::string("global")}) Show(boris, channel, Jpeg(30, 20));
    // One hour short of three days: without the complaint, the next 71 hours would end the usual
    // time of the two in the talk.
    server.Data().Run("UPDATE messages SET time = time - ?", 3 * Server::SecondsOfDay - 3600);
    WriteInGlobal(250);
    Complain(talk);
    SignIn(server, vera, 6);
    EXPECT_EQ(Reviewed("global").at(0), 3);
    EXPECT_EQ(PhotosAfter(71), 3);
    EXPECT_EQ(PhotosAfter(2), 0);
}

TEST_F(Presents, WhoLeavesAGroupLastTakesNothingAlongThatWasComplainedAbout) {
    const auto group =
        boris.Post<NGroupRes>("/api/groups/create", NGroupReq{.title = "Гаражи", .ids = {anna.id}}).group;
    ASSERT_TRUE(group);
    boris.Send("POST", "/api/chat/voice?channel=" + group->channel + "&wave=" + std::string(40, 'c'),
               VoiceCodec::EncodeMessage(std::vector<float>(4800, 0.1f)));
    Complain(group->channel);
    // Boris goes last, and his leaving empties the group; the complaint has to keep his voice
    // message readable for the staff.
    for (auto* phone : {&anna, &boris})
        EXPECT_TRUE(phone->Post("/api/groups/leave", NGroupReq{.id = group->id}).ok);
    SignIn(server, vera, 6);
    EXPECT_EQ(Reviewed(group->channel).size(), 1u);
    EXPECT_EQ(vera.Send("GET", "/api/voice/1", "")->Status(), 200);
}

TEST_F(Presents, PhotosThatMayStayHoldUpNoOthers) {
    constexpr int staying = 2100;
    {
        auto data = server.Data();
        Server::Transaction all(data);
        // 2100 messages over 70 regions are 30 in each, too few to push a photo out. Their time of
        // 0 is long past, and they stay all the same.
        for (int i = 0; i < staying; i++) {  // in regions where hardly anybody writes
            data.Run("INSERT INTO messages(channel, sender, time, lid, body) VALUES(?, 0, 0, '', '{}')",
                     "region:" + std::to_string(i % 70));
            // LastId is read before this insert runs, so it is still the id of the message written
            // just above.
            data.Run("INSERT INTO chat_photos(message, data) VALUES(?, 'x')", data.LastId());
        }
        all.Commit();
    }
    const auto photo = Show(anna, Dm(anna, boris), Jpeg(30, 20)).messages.at(0);
    server.Restart(4 * 86400);
    boris.Login();
    EXPECT_EQ(Look(boris, photo.pi)->Status(), 404);
    // Exactly the old number: the private photo has gone by its age, however many that may stay
    // were stored before it.
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM chat_photos").Number(0), staying);
}
