// A new ticket: anybody may write one. Errors, questions and ideas become topics of the forum.
#include "Apps/Qel/Desk.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/QelApp.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Versions.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/Toasts.h"

using namespace Engine;

namespace QelUi {
namespace {

// The ticket being written. It lives outside the page, so a rebuild after a change of category
// keeps the texts; Sent empties them.
struct Draft {
    int32_t category = 0;
    std::string title, text, target;
};
Game::OfPlayer<Draft> draft;

ServerAction<NTicketsRes> sending;

// What helps to find an error; only the staff sees it.
std::string ClientData() {
    // The model and system come from the device, the level and money from the game's state, all
    // read at the moment of sending.
    const auto& s = *Game::S;
    return Strings::Format("v{0} · {1} · {2} · ур. {3} · {4} · счёт {5} · нал {6}",
                           {Net::Version, Device::Model(), Device::System(), std::to_string(s.level),
                            Game::Reg().name, Fmt::Short(s.account), Fmt::Short(s.cash)});
}

// Runs once the server has returned the created topic. The texts are emptied so the same ticket
// isn't sent again by mistake, while the category stays chosen for the next one.
void Sent(const NTicket& ticket) {
    const auto category = draft->category;
    *draft = {.category = category};
    TicketsChanged();
    Sfx::Win();
    // The answer may come after the player has moved to another app. Then just the tab is set, so
    // that he finds his tickets on coming back and isn't torn away from what he is doing; the
    // outcome below is shown either way.
    if (Phone::CurrentApp() == AppId::Qel)
        Phone::I->OpenTab(QelApp::MineTab);
    else
        Phone::I->AppOf(AppId::Qel)->Tab = QelApp::MineTab;
    Toasts::Outcome(
        AppId::Qel, "Обращение #" + std::to_string(ticket.id) + " отправлено",
        "Статус: «Ожидание». Оно в списке «Мои обращения». Когда поддержка ответит, придёт уведомление.",
        {{"Хорошо", {}, Btn::Primary}});
}

void Send() {
    IosKeyboard::Close();  // while it is open no page is built anew
    // Filled by position, so the order has to stay that of the fields of NTopicReq: category,
    // title, text, client data, target.
    const NTopicReq request{draft->category, draft->title, draft->text, ClientData(), draft->target};
    // The draft is emptied only when the reply brings a topic. After a failure, or a reply without
    // one, everything typed stays for another try.
    sending.Ask("/api/qel/topics", request, [](auto& reply) {
        if (reply->topic) Sent(*reply->topic);
    });
}

void Categories(Ui& ui) {
    Ui row = ui.In(ui.Flow(8));
    // The index is the category's number itself: it is stored in the draft, sent to the server and
    // given to CatOf.
    for (int32_t i = 0; i < Tickets::Categories; i++) {
        const bool on = i == draft->category;
        // The page has to be built anew at once, since the hints, the field for the target and the
        // notes under the fields all depend on the category.
        U::Clickable(row.Chip(CatOf(i).name, on ? ui.T.accent : Grey), [i] {
            draft->category = i;
            Phone::I->RefreshNow();
        });
    }
}

// Every category but the two named here gets the general hint, so a new one needs no change.
const char* TitleHint(int32_t category) {
    return category == Tickets::Bug         ? "Например: не открывается карта"
           : category == Tickets::Complaint ? "Например: не оплатил сделку"
                                            : "Коротко о главном";
}

}  // namespace

void New(Ui& ui) {
    // Read once for the whole build, so all parts of the page agree on the category.
    const int32_t category = draft->category;
    ui.Section("Раздел");
    Categories(ui);
    ui.Sub(Tickets::ForAll(category) ? "Тема появится на форуме — её увидят все игроки."
                                     : "Обращение увидите только вы и поддержка QEL.",
           12);
    // The target is asked for just in a complaint. Its text is kept in the draft while another
    // category hides the field.
    if (category == Tickets::Complaint) {
        ui.Caption("На кого жалоба");
        ui.Input("Ник, ID или номер +7 0XX…", draft->target, [](auto& text) { draft->target = text; },
                 {.limit = Tickets::LongestTarget, .icon = Ic::User});
    }
    ui.Caption("Тема");
    ui.Input(TitleHint(category), draft->title, [](auto& text) { draft->title = text; },
             {.limit = Tickets::LongestTitle, .icon = Ic::Text});
    ui.Caption("Подробности");
    ui.Input(category == Tickets::Bug ? "Что делали, что ожидали, что произошло"
                                      : "Опишите ситуацию: когда, с кем, что случилось",
             draft->text, [](auto& text) { draft->text = text; },
             {.limit = Tickets::LongestText, .icon = Ic::Comment, .lines = 4});
    if (category == Tickets::Bug || category == Tickets::Payment)
        ui.Sub(
            "К обращению автоматически приложим версию игры, модель телефона, уровень и регион — это поможет "
            "быстрее найти ошибку.",
            11);
    // Switched off until the answer is there, so that an impatient second press doesn't write a
    // second ticket.
    ui.Button(sending ? "Отправляем…" : "Отправить", Send, {.icon = Ic::Check, .enabled = !sending});
}

}  // namespace QelUi
