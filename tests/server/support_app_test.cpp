// The administration's app: the support desk as a player uses it, and the staff's tab behind its password.
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/QelApp.h"
#include "Net/Wire/WireTickets.h"
#include "UI/Online/StaffRights.h"
#include "phone_here.h"
#include "staff_here.h"

namespace {

// Drives the support app by the texts that can be read on the screen, as a finger would, while
// other players and staff act through bare FakePhones on the same server. Open brings up a tab,
// Fill types into a field found by its hint, and SignIn joins the two for the staff's password.
// Ticket goes past the screen and files a ticket straight at the server. The waits between the
// steps let the screen settle before the next tap.
class SupportHere : public PhoneHere {
  protected:
    void Open(const std::string& tab) {
        Phone::I->OpenApp(AppId::Qel);
        driver.Wait(0.8);
        driver.Tap(tab);
        driver.Wait(0.8);
    }
    // The field is found by the hint that it shows while empty, so a field that already holds text
    // can't be reached this way.
    void Fill(const std::string& field, const std::string& text) {
        driver.Tap(field);
        driver.Wait(0.5);
        driver.Type(text);
    }
    // Four long swipes upwards, then a pause so that the list stands still before something on it
    // is tapped.
    void ToTheEnd() {
        for (int i = 0; i < 4; i++) driver.Swipe({215, 800}, {215, 150}, 0.2);
        driver.Wait(1);
    }
    void SignIn(const std::string& password) {
        Open("Персонал");
        Fill("Пароль", password);
        driver.Tap("Войти");
    }
    int64_t Ticket(FakePhone& from, const std::string& title, int32_t category = 1) {
        const NTopicReq request{
            .category = category, .title = title, .text = "Подробности", .meta = "v1 · счёт 7"};
        return from.Post<NTicketsRes>("/api/qel/topics", request).topic->id;
    }
};

}  // namespace

TEST_F(SupportHere, APlayerAsksAndHearsTheAnswer) {
    Open("Новое");
    driver.Tap("Жалоба на игрока");
    driver.Wait(0.5);
    Fill("Ник, ID или номер +7 0XX…", "Анна Орлов");
    // The tags in the title are there to be seen: further down the same text must appear letter
    // for letter and not as bold type.
    Fill("Например: не оплатил сделку", "Не отдаёт <b>машину</b>");
    driver.Tap("Отправить");  // with the keyboard still open
    EXPECT_TRUE(Sees("Опишите подробности"));
    // Only the details are filled in after the refusal, so the form must have kept the nick and
    // the title.
    Fill("Опишите ситуацию: когда, с кем, что случилось", "Вчера на рынке");
    driver.Tap("Отправить");
    ASSERT_TRUE(Sees("отправлено"));
    driver.Tap("Хорошо");
    ASSERT_TRUE(Sees("Не отдаёт <b>машину</b>"));
    EXPECT_TRUE(driver.Sees("Лично"));

    // Signed in with the global SignIn, hence the colons in the call; the fixture's own method of
    // that name would hide it.
    FakePhone vera(server, "Вера");
    ::SignIn(server, vera, 1);
    const auto id = server.Data().Find("SELECT max(id) FROM tickets").Text(0);
    driver.Tap("Не отдаёт <b>машину</b>");
    ASSERT_TRUE(Sees("Вчера на рынке"));
    // Typed but not sent. The answer that comes now is announced by a note, yet the page must not
    // be rebuilt under the draft; sending it brings both texts into view.
    Fill("Ваш ответ…", "Ещё одно");
    ASSERT_TRUE(vera.Post("/api/qel/topics/" + id + "/reply", NReplyReq{"Разбираемся", false}).ok);
    EXPECT_TRUE(Soon([&] { return Newest().title == "Ответ поддержки · #" + id; }));
    driver.Wait(10);
    EXPECT_FALSE(driver.Sees("Разбираемся")) << "nothing moves under typing fingers";
    driver.Tap("Отправить");
    EXPECT_TRUE(Sees("Разбираемся"));
    EXPECT_TRUE(driver.Sees("Ещё одно"));
}

TEST_F(SupportHere, TheStaffSignsInTakesATicketAndDecides) {
    const auto id = Ticket(anna, "Пропала машина", Tickets::Complaint);
    Appoint(server, player, 3);
    // The phone must be connected again after the appointment before a password can be tried.
    ASSERT_TRUE(Soon([] { return Net::Ready(); }));
    SignIn("не он");
    EXPECT_TRUE(Sees("Неверный пароль. Осталось попыток: 4"));
    SignIn(StaffPassword);
    ASSERT_TRUE(Sees("1 обращение ждёт ответа"));
    EXPECT_EQ(QelUi::Rank(), 3);
    EXPECT_TRUE(driver.Sees("Действия админов"));
    EXPECT_FALSE(driver.Sees("Техработы"));

    ToTheEnd();
    driver.Tap("Пропала машина");
    ASSERT_TRUE(Sees("Данные клиента: v1 · счёт 7"));
    driver.Tap("Взять себе");
    ASSERT_TRUE(Sees("ведёт Максим Орлов"));
    // Closing without having answered brings a warning first, and saving with no decision written
    // is refused; only then is the text filled in.
    driver.Tap("Решено");
    ASSERT_TRUE(Sees("Вы не отвечали в этом обращении"));
    driver.Tap("Сохранить");
    EXPECT_TRUE(Sees("Напишите решение для игрока"));
    Fill("Решение — его увидит игрок", "Машина найдена");
    driver.Tap("Готово");  // the keyboard covers the button
    driver.Wait(0.5);
    driver.Tap("Сохранить");
    ASSERT_TRUE(Sees("Решение поддержки"));
    // Read through the author's phone, which proves that the decision reached the server and not
    // just this screen.
    EXPECT_EQ(anna.Get<NTicketsRes>("/api/qel/topics/" + std::to_string(id)).topic->resolution,
              "Машина найдена");

    Phone::I->Back();
    driver.Wait(1);
    driver.Swipe({215, 300}, {215, 900}, 0.2);
    driver.Swipe({215, 300}, {215, 900}, 0.2);
    driver.Wait(1);
    // The first tap asks, the second confirms. After that the rank must be back at 0, so that the
    // staff's pages are closed again.
    driver.Tap("Выйти");
    driver.Wait(0.5);
    driver.Tap("Выйти");
    EXPECT_TRUE(Sees("Центр управления"));
    EXPECT_EQ(QelUi::Rank(), 0);
}
