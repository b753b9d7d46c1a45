// The chat window on the player's phone, with a real server and another player who writes. With SHOTS=DIR in
// the environment it leaves pictures there.
#include "Net/ChatCache.h"
#include "Net/Events.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Driver/ScreenReader.h"
#include "phone_here.h"

namespace {

class ChatWindow : public PhoneHere {
  protected:
    void TearDown() override {
        TgChat::Close(true);
        TgChat::drafts.clear();
        PhoneHere::TearDown();
    }
    void Open(const std::string& channel, const std::string& title) {
        TgChat::Open(channel, title);
        driver.Wait(1);
    }
    NMsg Says(const std::string& text, const std::string& channel = "global", int64_t replyTo = 0) {
        auto reply =
            anna.Post<NChatRes>("/api/chat", NChatReq{.channel = channel, .text = text, .replyTo = replyTo});
        EXPECT_TRUE(reply.ok) << reply.error;
        return reply.messages.empty() ? NMsg() : reply.messages.back();
    }
};

}  // namespace

TEST_F(ChatWindow, TwoPlayersTalk) {
    const auto dm = Net::DmChannel(anna.id);
    Open(dm, "Анна Орлова");
    EXPECT_TRUE(Sees("Здесь пока пусто"));
    Shot("chat_empty");
    driver.Tap("Сообщение");
    driver.Type("<b>привет</b>");
    Shot("chat_typing");
    driver.Tap("Отпр.");
    EXPECT_TRUE(Sees("<b>привет</b>"));
    const auto first = Says("И вам привет! Машина ещё продаётся?", dm);
    EXPECT_TRUE(Sees("И вам привет!"));
    Says("👍", dm);
    Says(
        "Отправьте, пожалуйста, сюда "
        "https://example.ru/ochen-dlinnyj-adres-bez-edinogo-probela-i-konca-emu-ne-vidno",
        dm);
    Says("<size=90>Скидка", dm, first.id);
    EXPECT_TRUE(Sees("<size=90>Скидка"));
    Shot("chat_dm");
    Open("global", "Общий чат");
    Says("Всем привет");
    Says("Ищу машину до 300 тысяч, желательно с документами и без долгов");
    EXPECT_TRUE(Sees("Ищу машину"));
    Shot("chat_global");
}
