// The messages on their way, as pale rows at the end of the list.
#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "UI/Chat/Outbox.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone.h"

using namespace Engine;

namespace TgChat {
namespace {

std::vector<ObjectRef> outRows;
int64_t rowsMade = 0;  // each has an id of its own, counted down from the highest

void Explain(const OutMsg& m) {
    constexpr int32_t longest = 80;
    if (m.state != OutMsg::Failed) return Phone::I->Toast("Сообщение отправляется…");
    std::string text = Net::MessagePreview(m.text);
    if (Strings::Length(text) > longest) text = Strings::Cut(text, longest) + "…";
    Phone::I->Alert("Сообщение не отправлено", Strings::Literal(m.err + "\n\n«" + text + "»"),
                    {{"Удалить", [lid = m.lid] { Drop(lid); }, Btn::Secondary},
                     {"Повторить", [lid = m.lid] { Retry(lid); }}});
}

// The row that the message will have, at the end of the list. It begins a run of its own and leaves the one
// above as it was, for the next message from the server goes there.
ObjectRef BubbleOf(const OutMsg& m) {
    auto message = std::make_shared<NMsg>();
    message->id = INT64_MAX - 1 - rowsMade++;
    message->channel = m.ch;
    message->from = Net::Me->id;
    message->nick = Net::Me->nick;
    message->avatar = Net::Me->avatar;
    message->text = m.text;
    message->time = m.at;
    const auto run = win.run;
    const bool animate = win.animateNew;
    win.run = {.day = DayOf(m.at)};
    win.animateNew = false;
    Log::Guard("message on its way", [&] { Bubble(message); });
    if (win.run.tail) win.run.tail->Destroy();  // it would show through the pale bubble
    win.run = run;
    win.animateNew = animate;
    auto made = win.rows.extract(message->id);
    return made ? made.mapped() : nullptr;
}

void StatusChip(ObjectArg row, bool failed, float y) {
    auto chip = U::Img(row, failed ? U::A(AdminRed, 0.9f) : U::A(Black, 0.35f), 9, "Status");
    Place(chip, true, 6, y, failed ? 196 : 112, 18);
    auto text = failed ? "⚠️ Не отправлено · нажмите" : "🕓 Отправляется…";
    U::Stretch(U::TxtW(chip, text, 11, White, Align::MiddleCenter, U::Wt::SemiBold));
}

void Row(const OutMsg& m) {
    const bool failed = m.state == OutMsg::Failed;
    auto row = BubbleOf(m);
    if (!row) return;
    row->SetName("Out");
    row->MoveToLast();
    row->GetOrAdd<Group>()->SetAlpha(failed ? 1 : 0.6f);
    const float height = RequestOf(*row, 1).preferred;
    U::LE(row, {.h = height + 22, .minH = height + 22});
    StatusChip(row, failed, height + 2);
    U::Clickable(U::Stretch(U::Img(row, Clear, 0, "Hit")), [m] { Explain(m); }, false);
    outRows.push_back(row);
}

}  // namespace

void OutRedraw() {
    for (auto& row : outRows)
        if (row) row->Destroy();
    outRows.clear();
    if (!win.content || !Net::Me) return;
    for (auto& m : Outbox().items) {
        if (m.ch != win.channel || !m.Own()) continue;
        if (auto card = win.content->Find("Empty")) card->Destroy();
        Row(m);
    }
}

void OutChanged(const std::string& channel) {
    if (!Shows(channel)) return;
    if (Touched()) return void(win.outChanged = true);
    auto refresh = [](bool toEnd) {
        Fill(toEnd);
        OutRedraw();
    };
    if (!AtBottom()) return KeepPlace([&] { refresh(false); });
    refresh(true);
    ScrollEnd();
}

}  // namespace TgChat
