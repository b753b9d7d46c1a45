// What players give and show each other in a talk: money, once a day, and photos, for those who belong there.
#include <algorithm>

#include "Engine/Texture.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireInbox.h"
#include "fake_phone.h"

namespace {

class Presents : public testing::Test {
  protected:
    void SetUp() override { server.Data().Run("UPDATE accounts SET level = 20"); }
    std::string Dm(const FakePhone& a, const FakePhone& b) {
        return "dm:" + std::to_string(std::min(a.id, b.id)) + ":" + std::to_string(std::max(a.id, b.id));
    }
    std::string Give(FakePhone& from, const FakePhone& to, const std::string& channel, int64_t amount,
                     int64_t paid = 0) {
        const NGroupReq gift{.who = to.id, .amount = amount, .channel = channel};
        return from.Pay<NRes>("/api/chat/gift", gift, paid ? paid : amount).error;
    }
    int64_t Gifts() {
        return server.Data().Find("SELECT count(*) FROM inbox WHERE title LIKE 'Подарок%'").Number(0);
    }
    NChatRes Show(FakePhone& who, const std::string& channel, const std::string& jpeg,
                  const std::string& more = "") {
        const auto call =
            who.Send("POST", "/api/chat/photo?channel=" + Engine::Http::Escape(channel) + more, jpeg);
        return Engine::Json::Read<NChatRes>(call->Body()).value_or(NChatRes());
    }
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
    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
};

}  // namespace

TEST_F(Presents, AGiftComesOnceADayToWhoBelongsToTheTalk) {
    const auto talk = Dm(anna, boris);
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
    EXPECT_EQ(Gifts(), 0);

    EXPECT_EQ(Give(anna, boris, talk, 5000), "");
    EXPECT_EQ(Gifts(), 1);
    const NMsg card = Last(boris, talk);
    EXPECT_EQ(card.text, "🎁 Подарок для Борис Орлов: 5\u00A0000 ₽");
    EXPECT_EQ(card.gf, 1);
    EXPECT_EQ(card.cr, boris.id) << "others may have his name";
    EXPECT_FALSE(
        anna.Post("/api/chat/edit",
                  NMsgEditReq{card.id, "🎁 Подарок для Борис Орлов: 5 000 000 ₽"})
            .ok);
    EXPECT_NE(Give(anna, boris, talk, 5000), "") << "another phone of hers knows nothing of the first";
    EXPECT_EQ(Give(boris, anna, talk, 5000), "");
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
    const auto sent =
        Show(anna, talk, Jpeg(30, 20), "&w=4000&h=1&text=" + Engine::Http::Escape("Моя машина"));
    ASSERT_EQ(sent.messages.size(), 1u) << sent.error;
    const NMsg& photo = sent.messages[0];
    EXPECT_EQ(photo.text, "📷 Моя машина");
    EXPECT_EQ(photo.pw * 100 + photo.ph, 3020) << "as its bytes say";
    EXPECT_EQ(Look(boris, photo.pi)->Body(), Jpeg(30, 20));
    EXPECT_NE(Look(vera, photo.pi)->Body(), Jpeg(30, 20));
    EXPECT_EQ(Look(vera, photo.pi)->Status(), 403) << "phones never ask again for what is gone";
    EXPECT_EQ(Look(boris, photo.pi + 1)->Status(), 404);
    anna.Post("/api/chat/delete", NMsgEditReq{.id = photo.id});
    EXPECT_EQ(Look(boris, photo.pi)->Status(), 404);
}

TEST_F(Presents, PhotosGoAfterThreeDaysOrAHundredMessages) {
    const auto photo = Show(anna, "global", Jpeg(30, 20)).messages.at(0);
    for (int i = 0; i < 99; i++)
        server.Data().Run(
            "INSERT INTO messages(channel, sender, time, lid, body) VALUES('global', 0, 0, '', '{}')");
    server.Restart(60);  // what is due each minute is done at the start
    boris.Login();
    EXPECT_EQ(Look(boris, photo.pi)->Status(), 200);
    server.Data().Run(
        "INSERT INTO messages(channel, sender, time, lid, body) VALUES('global', 0, 0, '', '{}')");
    server.Restart(60);
    boris.Login();
    EXPECT_EQ(Look(boris, photo.pi)->Status(), 404);
}

TEST_F(Presents, PhotosThatMayStayHoldUpNoOthers) {
    constexpr int staying = 2100;
    {
        auto data = server.Data();
        Server::Transaction all(data);
        for (int i = 0; i < staying; i++) {  // in regions where hardly anybody writes
            data.Run("INSERT INTO messages(channel, sender, time, lid, body) VALUES(?, 0, 0, '', '{}')",
                     "region:" + std::to_string(i % 70));
            data.Run("INSERT INTO chat_photos(message, data) VALUES(?, 'x')", data.LastId());
        }
        all.Commit();
    }
    const auto photo = Show(anna, Dm(anna, boris), Jpeg(30, 20)).messages.at(0);
    server.Restart(4 * 86400);
    boris.Login();
    EXPECT_EQ(Look(boris, photo.pi)->Status(), 404);
    EXPECT_EQ(server.Data().Find("SELECT count(*) FROM chat_photos").Number(0), staying);
}
