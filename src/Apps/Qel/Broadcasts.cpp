// Messages of the administration to everybody.
#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Follow.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Net/Wire/WireShows.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// Lets the staff write one message for all players and lists the latest ones sent. Typing goes
// straight into a draft kept outside the sheet; the send button checks a trimmed copy and asks for
// a confirmation, and only the confirmed copy is posted. The reply is used twice: it becomes the
// new list, and its arrival empties the draft.
Answer<NBroadcastRes> broadcasts{"/api/qel/admin/broadcasts", {.every = 3600}};

constexpr size_t MostShown = 12;

Game::OfPlayer<NBroadcastReq> draft;

void Send(const NBroadcastReq& message) {
    Do<NBroadcastRes>("/api/qel/admin/broadcast", message, [](auto& reply) {
        // A sent message is answered with the same type as the list, so the reply replaces the
        // list without a second request.
        broadcasts.Take(reply);
        *draft = {};
        Sfx::Win();
        Phone::I->Toast("Отправлено всем игрокам");
    });
}

void AskToSend() {
    IosKeyboard::Close();
    // The alert keeps this copy, so what was shown in the question is what gets sent, even if the
    // draft changes meanwhile.
    const NBroadcastReq message{Strings::Trim(draft->title), Strings::Trim(draft->text)};
    // Measured after trimming, so a text of spaces counts as empty. The title may stay empty: the
    // question then shows the text alone.
    if (Strings::Length(message.text) < NBroadcastReq::ShortestText)
        return Phone::I->Toast("Напишите текст", true);
    Phone::I->Alert("Отправить всем игрокам?",
                    (message.title.empty() ? "" : Literal(message.title) + "\n\n") + Literal(message.text),
                    {{"Отмена", {}, Btn::Ghost}, {"Отправить", [=] { Send(message); }, Btn::Primary}});
}

// Nothing is said about a list that is not there: one can send without it.
void Latest(Ui& ui) {
    const auto known = Follow(ui, broadcasts);
    if (!known || known->items.empty()) return;
    ui.Section("Последние");
    auto list = ui.List();
    for (size_t i = 0; i < std::min(known->items.size(), MostShown); i++) {
        const auto& b = known->items[i];
        list.Item(b.target ? Ic::User : Ic::Megaphone, b.target ? Amber : Blue,
                  (b.target ? "→ " + Literal(b.targetNick) + ": " : "") + Literal(b.title), Literal(b.text),
                  Msk(b.time), {});
    }
}

}  // namespace

void BroadcastSheet() {
    // Each opening of the sheet marks the list as old, so messages sent by others since then can
    // appear.
    broadcasts.Expire();
    Phone::I->Sheet(
        "Пуш всем игрокам",
        [](Ui& ui) {
            ui.Sub(
                "Сообщение появится по центру экрана у всех, кто в сети. Кто не в сети — увидит его при "
                "следующем входе (в течение 7 дней).");
            ui.Caption("Заголовок");
            ui.Input("Например: Технические работы", draft->title, [](auto& text) { draft->title = text; },
                     {.limit = NBroadcastReq::LongestTitle, .icon = Ic::Text});
            ui.Caption("Текст");
            ui.Input("Что нужно сказать всем игрокам", draft->text, [](auto& text) { draft->text = text; },
                     {.limit = NBroadcastReq::LongestText, .icon = Ic::Megaphone, .lines = 4});
            ui.Button("Отправить всем", AskToSend, {.icon = Ic::Megaphone});
            Latest(ui);
        },
        &th);
}

}  // namespace QelUi
