// Selection: the player ticks chats and acts on all of them with the bar below.
#include <algorithm>

#include "Apps/Chat/ChatApp.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Link/Events.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

using Rows = std::vector<ChatApp::Row>;

// Splits chats that vanish entirely from those that only lose their history: "dm:7" gives true,
// "grp:41" gives false. Delete words its question by this, and Forget takes the row out of the
// list only where it holds.
bool Personal(const std::string& channel) {
    return channel.starts_with("dm:") || channel.starts_with("deal:");
}

// Russian needs three forms of the noun, so all three are handed over: 1 чат, 3 чата, 5 чатов.
std::string Chats(size_t n) {
    const auto count = static_cast<int64_t>(n);
    return std::to_string(n) + " " + Fmt::Plural(count, "чат", "чата", "чатов");
}

// A button that is off is drawn at 45% and gets no action at all, which is why the actions of the
// bar may count on a list that is not empty.
void BarBtn(ObjectArg bar, Ic icon, const char* label, bool on, const Action& act) {
    const Color color = on ? TgChat::Blue : U::A(TgChat::Sub, 0.45f);
    auto cell = U::Img(bar, Clear, 0, "BarBtn");
    U::LE(cell, 54, 0, 1);
    U::Place(U::Sprite(cell, Icons::Get(icon), color), 0.5f, 1, 0, -8, 22, 22);
    auto text = U::TxtW(cell, label, 11, color, Align::MiddleCenter, U::Wt::Medium);
    text->SetWrap(false);
    U::Place(text, 0.5f, 1, 0, -34, 90, 16);
    if (on) U::Pressable(cell, act, 0.94f);
}

}  // namespace

// Which ---------------------------------------------------------------------------------------------------

void ChatApp::StartSelect(const std::string& ch) {
    choice->selecting = true;
    // Ticks left from an earlier round must not join the new one. An empty `ch` opens the mode
    // with nothing ticked.
    choice->selected.clear();
    if (!ch.empty()) choice->selected.insert(ch);
    Phone::I->RefreshNow();
}

// Leaves the refresh to the caller, unlike EndSelect: ClearAll comes here first and refreshes only
// after its last answer.
void ChatApp::StopSelect() {
    choice->selecting = false;
    choice->selected.clear();
    DropBar();
}

void ChatApp::EndSelect() {
    StopSelect();
    Phone::I->RefreshNow();
}

void ChatApp::Toggle(const std::string& ch) {
    // `erase` returns how many it removed, so 0 means the chat was not ticked and has to be added.
    if (!choice->selected.erase(ch)) choice->selected.insert(ch);
    Phone::I->RefreshNow();
}

void ChatApp::KeepSelected(const Rows& all) {
    // A tick whose chat has left the list would still be counted in the header, though no row
    // shows it.
    const auto gone = std::erase_if(choice->selected, [&](auto& channel) {
        return std::ranges::find(all, channel, &Row::channel) == all.end();
    });
    // The mode ends only when this very call took the last tick. Without `gone > 0`, a mode just
    // opened with nothing ticked would close at once.
    if (gone > 0 && choice->selected.empty()) StopSelect();
}

// What is seen of it --------------------------------------------------------------------------------------

void ChatApp::SelHeader(Ui& ui, size_t pinned) {
    Ui row = ui.In(ui.Row(30, 8));
    // Stays empty when nothing is being selected and nothing is pinned; the label is still added,
    // ahead of the button.
    std::string text;
    if (choice->selecting)
        text = "Выбрано: " + std::to_string(choice->selected.size());
    else if (pinned > 0)
        text = "Закреплено: " + std::to_string(pinned) + " из " + std::to_string(TgPins::Max);
    U::LE(row.W(text, 13, U::Wt::SemiBold, TgChat::Sub, Align::MiddleLeft), 30, 0, 1);
    auto button = row.W(choice->selecting ? "Готово" : "Выбрать", 15, U::Wt::SemiBold, TgChat::Blue,
                        Align::MiddleRight);
    U::LE(button, 30, 110, 0);
    // The mode is read at the tap, not when the header is built.
    U::Clickable(button, [] { choice->selecting ? EndSelect() : StartSelect(); });
}

void ChatApp::DropBar() {
    if (selBar) selBar->Destroy();
    // Cleared so that a second call doesn't destroy the same bar again.
    selBar = nullptr;
}

// It stays in its place while the list scrolls.
void ChatApp::SelBar(Ui& ui, const Rows& all) {
    // Comes before the early return, so a call outside the mode still takes the old bar away, and
    // a rebuild doesn't leave two.
    DropBar();
    // The bar hangs two levels above the page's root, outside of what scrolls. Without that frame
    // no bar is made.
    auto viewport = ui.Root->Parent();
    auto frame = viewport ? viewport->Parent() : nullptr;
    if (!choice->selecting || !frame) return;

    // Taken from the list and not from the set of ticks, so the rows keep the order in which they
    // are listed; Pin relies on it. `players` narrows them to rows with a positive `with`, the id
    // that TgMute works by.
    Rows chosen, players;
    std::ranges::copy_if(all, std::back_inserter(chosen),
                         [](auto& row) { return choice->selected.contains(row.channel); });
    std::ranges::copy_if(chosen, std::back_inserter(players), [](auto& row) { return row.with > 0; });
    const bool any = !chosen.empty();
    // `all_of` is true for an empty list, so `any` has to come first, or an empty choice would
    // offer to unpin. With one of three pinned the button offers to pin, and that goes for all
    // three.
    const bool allPinned = any && std::ranges::all_of(chosen, TgPins::Has, &Row::channel);
    const bool allSilent = !players.empty() && std::ranges::all_of(players, TgMute::Silent, &Row::with);

    auto bar = U::Img(frame, U::Hex("#17212B"), 18, "SelBar");
    bar->SetTouchable(true);
    // The lift grows with the phone's lower safe area: 30 there gives 18 + 62 + 10 = 90.
    selBar = U::Place(bar, 0.5f, 0, 0, 0.6f * Phone::I->BottomSafe + 62 + 10, 406, 66);
    Ui::Border(bar, 18, 0.12f);
    U::HL(bar, 2, 6, 6, 6, 6, Align::MiddleCenter, true);
    // The actions hold copies of the lists, because these locals are gone by the time of a tap.
    BarBtn(bar, Ic::Pin, allPinned ? "Открепить" : "Закрепить", any, [=] { Pin(chosen, !allPinned); });
    BarBtn(bar, Ic::Check, "Прочитано", any, [=] { MarkRead(chosen); });
    BarBtn(bar, Ic::Bell, allSilent ? "Со звуком" : "Без звука", !players.empty(),
           [=] { Silence(players, !allSilent); });
    BarBtn(bar, Ic::Trash, "Удалить", any, [=] { Delete(chosen); });
    if (chosen.size() == 1) BarBtn(bar, Ic::Info, "Ещё", true, [row = chosen[0]] { RowMenu(row); });
}

// What is done with them ----------------------------------------------------------------------------------

// A new pin goes to the front, so the last one is pinned first.
void ChatApp::Pin(const Rows& chosen, bool on) {
    // Going from the back, A, B, C are set as C, B, A, and A ends up in front. The predicate does
    // the work as well as the counting: `done` is the number of rows for which Set returned true.
    const auto done = static_cast<size_t>(std::count_if(
        chosen.rbegin(), chosen.rend(), [=](auto& row) { return TgPins::Set(row.channel, on); }));
    const auto count = std::to_string(done);
    if (!on)
        Phone::I->Toast(done == 1 ? "Чат откреплён" : "Откреплено чатов: " + count);
    else if (done < chosen.size())
        Phone::I->Toast("Закреплено: " + count + ". Больше " + std::to_string(TgPins::Max) +
                        " чатов закрепить нельзя");
    else
        Phone::I->Toast(done == 1 ? "Чат закреплён наверху" : "Закреплено чатов: " + count);
    EndSelect();
}

void ChatApp::MarkRead(const Rows& chosen) {
    for (auto& row : chosen) TgChat::MarkRead(row.channel);
    // One save after the loop covers all the chats.
    Prefs::SaveSoon();
    Phone::I->Toast(chosen.size() == 1 ? "Отмечено прочитанным"
                                       : "Прочитано чатов: " + std::to_string(chosen.size()));
    EndSelect();
}

void ChatApp::Silence(const Rows& players, bool on) {
    for (auto& row : players) TgMute::SetSilent(row.with, on, row.title, false);
    Phone::I->Toast(on ? "Без звука: " + Chats(players.size()) : "Уведомления включены");
    EndSelect();
}

void ChatApp::Delete(const Rows& chosen) {
    const auto personal = static_cast<size_t>(std::ranges::count_if(chosen, Personal, &Row::channel));
    // Needs at least one row, since the first title is read even when the question only gives a
    // number.
    const std::string name = "«" + Strings::Literal(chosen[0].title) + "»?";
    const auto title = chosen.size() > 1 ? "Удалить выбранные чаты (" + std::to_string(chosen.size()) + ")?"
                       : personal        ? "Удалить чат " + name
                                         : "Очистить историю " + name;
    // Three cases: all personal, some, none. With 2 personal chats out of 3 the question counts 3,
    // the text explains both outcomes, and the button says "Удалить".
    const auto text =
        personal == chosen.size() ? "Переписка исчезнет только у вас. Восстановить её будет нельзя."
        : personal
            ? "Личные чаты и чаты сделок исчезнут только у вас, в общих чатах и группах очистится история."
            : "История этих чатов очистится только у вас.";
    Phone::I->Alert(
        title, text,
        {{"Отмена", {}, Btn::Ghost},
         {personal ? "Удалить" : "Очистить", [=] { ClearAll(chosen, personal > 0); }, Btn::Danger}});
}

// All at once; what came of it is told when the last answer is there.
void ChatApp::ClearAll(const Rows& chosen, bool personal) {
    // `chosen` is a separate copy of the rows, so dropping the ticks here doesn't empty it.
    StopSelect();
    struct Count {
        size_t cleared = 0, left;
    };
    // Shared by all the callbacks, which run after this method has returned. `left` falls with
    // every counted answer, `cleared` rises only with good ones: 3 chats and one refusal end at
    // left 0, cleared 2, and the toast says 2 of 3.
    auto count = std::make_shared<Count>(Count{.left = chosen.size()});
    auto finish = [=, all = chosen.size()] {
        Net::ChatVersion++;
        if (count->cleared != all)
            Phone::I->Toast("Удалено " + std::to_string(count->cleared) + " из " + std::to_string(all) +
                                " — повторите для остальных",
                            true);
        else if (all == 1)
            Phone::I->Toast(personal ? "Чат удалён" : "История очищена");
        else
            Phone::I->Toast("Удалено чатов: " + std::to_string(all));
        Phone::I->RefreshNow();
    };
    for (auto& row : chosen)
        Net::Post<NRes>("/api/chat/clear", NClearReq{row.channel},
                        [=, channel = row.channel, same = Game::SameRecord()](auto reply) {
                            // An answer for another record is not counted, so `left` stays above 0
                            // and neither toast nor refresh reaches the new player.
                            if (!same) return;
                            if (reply->ok) {
                                count->cleared++;
                                // Done per answer, so chats that were cleared go even if others
                                // are refused.
                                Forget(channel);
                            }
                            // Refusals count here too; otherwise one of them would keep the result
                            // from being told.
                            if (--count->left == 0) finish();
                        });
}

void ChatApp::Forget(const std::string& channel) {
    Net::DropChat(channel);
    // Other chats keep their row and their pin, as only their history was cleared.
    if (Personal(channel)) Gone(channel);
}

void ChatApp::Gone(const std::string& channel) {
    // The pin is taken off along with the row, so it doesn't outlive the chat.
    TgPins::Set(channel, false);
    Drop([&](auto& dialog) { return dialog.channel == channel; });
    Redraw();
}
