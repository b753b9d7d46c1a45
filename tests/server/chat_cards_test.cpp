// Cards in the chat: adverts and events, and the bar of a deal. With SHOTS=DIR in the environment it leaves
// pictures there.
#include "Net/Link/Events.h"
#include "Net/Sync/ChatCache.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Chat/AdTexts.h"
#include "UI/Chat/TgChat.h"
#include "phone_here.h"

namespace {

// Puts ready-made cards and deals into the server's tables and checks what the chat on the driven
// phone makes of them. Card writes a message as sender 0 into the common channel, past the route
// that players use, and Open then shows the channel and gives it a second to load. The deal test
// writes its listings the same way and views them once as the buyer and once as the seller. The
// texts at the end are checked without a phone.
class ChatCards : public PhoneHere {
  protected:
    void TearDown() override {
        TgChat::Close(true);
        PhoneHere::TearDown();
    }
    void Open(const std::string& channel, const std::string& title) {
        TgChat::Open(channel, title);
        driver.Wait(1);
    }
    // From the game itself
    void Card(NMsg card) {
        card.channel = "global";
        card.time = 1;
        server.Data().Run(
            "INSERT INTO messages(channel, sender, time, lid, body) VALUES('global', 0, 1, '', ?)",
            Engine::Json::Write(card));
    }
};

}  // namespace

TEST_F(ChatCards, AdvertsLeadToWhatTheyShow) {
    // The fields hold what a card must cope with: a tag inside the title, and a second line with a
    // number that does not belong to the price.
    Card({.ck = "car",
          .ct = "Mercedes-Benz S-класс W222 <b>AMG</b>",
          .cs = "1 200 000 ₽ · торг\n55",
          .cp = "А777АА 77",
          .cr = 5,
          .cm = 3,
          .cc = 2,
          .ci = "Один владелец\n«Не бита, не крашена»"});
    Card({.ck = "club",
          .ct = "Ночной дозор [НД]",
          .cs = "Вход по заявке\n+5% к опыту\nДве бесплатные мойки",
          .cp = "#203050",
          .cid = "7",
          .ci = "12 участников"});
    Card({.ck = "work",
          .ct = "Шиномонтаж на Ленина",
          .cs = "от 3 000 ₽ за смену",
          .cr = 4,
          .ci = "Город: Тула"});
    Card({.ck = "stock", .ct = "ООО «Колесо»", .cs = "125 ₽ за акцию\nДивиденды каждый день", .cr = 4});
    Open("global", "Общий чат");
    // This number is in no field of the card: the phone has to derive it.
    EXPECT_TRUE(Sees("1 500 000"));  // what it cost before
    EXPECT_TRUE(driver.Sees("Подать заявку") && driver.Sees("Дивиденды каждый день"));
    Shot("ads_1");
    driver.Swipe({10, 300}, {10, 700}, 0.3);
    EXPECT_FALSE(TgChat::AtBottom()) << "it is pulled beside the cards too";
    TgChat::win.scroll->SetNormalized({0, 1});
    Shot("ads_2");
}

TEST_F(ChatCards, EventsAreCelebrated) {
    Card({.avatar = 4,
          .cs = "Редкость: легендарная",
          .cp = "Анна Орлова",
          .cr = anna.id,
          .cm = 8,
          .fx = "upg"});
    Card({.cp = "Очень Длинное-Предлинное Имя Игрока", .cr = anna.id, .fx = "vip"});
    // cp packs six values between bars, among them two colours and the two club tags.
    Card({.ck = "war",
          .ct = "Клуб «Ночной дозор» объявил войну за Казань",
          .cs = "Битва начнётся в 20:00",
          .cp = "9|0|#22C55E|#A855F7|НД|ВОЛКИ",
          .cid = "7",
          .cc = 4});
    // The same six values, of which only the fifth is filled: the card has to cope with the
    // blanks.
    Card({.ck = "war",
          .ct = "Казань взята!",
          .cs = "Клубу — 5 000 000 ₽",
          .cp = "||||НД|",
          .cid = "7",
          .cc = 3});
    Open("global", "Общий чат");
    EXPECT_TRUE(Sees("Карта городов"));
    Shot("events_1");
    driver.Tap("👏 Поздравить");
    EXPECT_TRUE(Sees("👏 Вы поздравили · 1"));
    TgChat::win.scroll->SetNormalized({0, 1});
    Shot("events_2");
}

TEST_F(ChatCards, TheBarOfADealTellsThePrice) {
    auto data = server.Data();
    // The same deal from both sides: first the player buys from Anna, then he sells to her.
    struct {
        int64_t seller, buyer;
    } const deals[] = {{anna.id, player}, {player, anna.id}};
    for (auto& deal : deals) {
        data.Run(
            "INSERT INTO deals(kind, seller, buyer, price, fee, created, region, model, year, color, "
            "mileage, pts, cond, title, plate, car, text, cm) VALUES(0, ?, 0, 1000000, 0, 1, 0, 3, 2015, "
            "1, 90000, 0, 80, 'Лада Гранта', '', '{}', '', '')",
            deal.seller);
        // Has to be read before the next insert, which would set it anew.
        const int64_t id = data.LastId();
        data.Run("INSERT INTO personal_prices(listing, buyer, price, time) VALUES(?, ?, 900000, 1)", id,
                 deal.buyer);
        // The channel names the listing and the buyer, also when the buyer is the player himself,
        // because one listing may have a talk with each buyer.
        Open("deal:" + std::to_string(id) + ":" + std::to_string(deal.buyer), "Анна Орлова");
        const bool selling = deal.seller == player;
        // The bar has to show the personal price of 900 000, not the 1 000 000 of the listing.
        EXPECT_TRUE(Sees(selling ? "Цена для покупателя 900 000 ₽" : "Цена для вас 900 000 ₽"));
        EXPECT_TRUE(driver.Sees(selling ? "Цена" : "Купить"));
        Shot(selling ? "deal_seller" : "deal_buyer");
        ASSERT_TRUE(Soon([&] { return !driver.Sees("номер выдан"); })) << "that note covers the title";
        driver.Tap("Анна Орлова");
        driver.Wait(0.5);
        EXPECT_EQ(driver.Sees("Назначить цену покупателю"), selling);
        // The menu has to be closed before the next round opens another chat under the same title.
        driver.Tap("Отмена");
        driver.Wait(0.5);
    }
}

TEST(ChatCardTexts, AreReadAsTheyAreWritten) {
    // Spaces inside the number are skipped and reading ends at the currency sign, so the 5 is not
    // added to it. A line break ends it too. Sixteen digits are too many and give 0, as does a
    // text without digits.
    EXPECT_EQ(TgChat::PriceIn("1 200 000 ₽ · ещё 5"), 1'200'000);
    EXPECT_EQ(TgChat::PriceIn("12\n34"), 12);
    EXPECT_EQ(TgChat::PriceIn("1234567890123456"), 0);
    EXPECT_EQ(TgChat::PriceIn("договорная"), 0);
    EXPECT_EQ(TgChat::ClubTag("Ночной дозор [НД]"), "НД");
    // Both brackets are there but in the wrong order, so there is no tag.
    EXPECT_EQ(TgChat::ClubTag("]Ночной[ дозор"), "");
    // The channels are 32, 48 and 80. The highest, blue, is raised to 0.88, and the place of green
    // between the other two stays (48 - 32) / (80 - 32) = 1/3, which is what keeps the hue.
    const Color dark = TgChat::Lift(U::Hex("#203050"));  // its hue stays
    EXPECT_NEAR(dark.b, 0.88f, 0.001f);
    EXPECT_NEAR((dark.g - dark.r) / (dark.b - dark.r), 1.0f / 3, 0.01f);
}
