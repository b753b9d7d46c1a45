/*
 * Runs the selection from the first tick to the deletion. StartPick puts a bar over the composer,
 * and Pick then changes the set in `win.picked`, the mark on the row and the counter together. The
 * selection lasts while something is ticked: unticking the last message ends it, as do the cancel
 * button, the back key and a confirmed deletion.
 */
#include "UI/Chat/Selection.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"

using namespace Engine;

namespace TgChat {
namespace {

ObjectRef bar;  // in place of the composer
Ref<Engine::Text> counter;

void Count() { counter->SetText("Выбрано: " + std::to_string(win.picked.size())); }

void Pick(int64_t id, bool on) {
    if (on)
        win.picked.insert(id);
    else
        win.picked.erase(id);
    MarkRow(id, on);
    win.picked.empty() ? EndPick() : Count();
}

// A second press undoes the first: when every real row is ticked already, the selection ends. An
// empty `all` is kept out of that test, because any set includes the empty one.
void PickAll() {
    std::set<int64_t> all;
    for (auto& [id, row] : win.rows)
        if (Real(id) && row) all.insert(id);
    if (!all.empty() && std::ranges::includes(win.picked, all)) return EndPick();
    for (auto id : all) Pick(id, true);
}

// Deleting -------------------------------------------------------------------------------------------------

using Ids = std::vector<int64_t>;

void HideAll(const Ids& ids) {
    for (auto id : ids) Hide(id);
    // EndPick needs the old rows to take their marks off, so it comes before they are made anew.
    EndPick();
    if (!ids.empty()) Reflow(false);
}

// The messages stay in the cache until the server agrees, and a refusal only shows its error. The
// channel is copied, as another one may be open when the reply comes.
void DeleteForAll(const Ids& ids) {
    Net::Post<NCountRes>("/api/chat/delmany", NMsgManyReq{ids}, [ids, channel = win.channel](auto reply) {
        if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
        Forget(channel, {ids.begin(), ids.end()});
        Phone::I->Toast("Удалено сообщений: " + std::to_string(reply->count));
    });
}

void DeletePicked() {
    Ids own, others;
    // Ticked messages that are no longer found drop out here. Of 10, 11 and 12 with only 11 his
    // own, "for all" posts 11 and hides 10 and 12 on this device.
    for (auto id : win.picked)
        if (auto m = FindMsg(id)) (Net::Me && Net::Me->id == m->from ? own : others).push_back(id);
    Ids all = own;
    all.insert(all.end(), others.begin(), others.end());
    if (all.empty()) return EndPick();

    const auto count = static_cast<int64_t>(all.size());
    const std::string title = "Удалить " + std::to_string(count) + " " +
                              Fmt::Plural(count, "сообщение", "сообщения", "сообщений") + "?";
    const std::string ownCount = std::to_string(own.size());
    const AlertButton cancel{"Отмена", {}, Btn::Ghost};
    auto forMe = [all] { HideAll(all); };
    auto forAll = [own, others] {
        DeleteForAll(own);
        // This also ends the selection when `others` is empty.
        HideAll(others);
    };
    if (own.empty())
        return Phone::I->Alert(title, "Чужие сообщения исчезнут только у вас.",
                               {cancel, {"Удалить у меня", forMe, Btn::Danger}});
    if (others.empty())
        return Phone::I->Alert(
            title, "Удалить у всех участников чата или только у себя?",
            {cancel, {"Только у меня", forMe, Btn::Secondary}, {"У всех", forAll, Btn::Danger}});
    Phone::I->Alert(
        title,
        "Ваши сообщения (" + ownCount + ") можно удалить у всех участников, чужие исчезнут только у вас.",
        {cancel,
         {"Только у меня", forMe, Btn::Secondary},
         {"Мои (" + ownCount + ") — у всех", forAll, Btn::Danger}});
}

void BarButton(const char* label, Color color, float side, float x, float w, Action action) {
    auto button = U::Place(U::New("B", bar), side, 1, x, -4, w, 50);
    U::Stretch(U::TxtW(button, label, 16, color, Align::MiddleCenter, U::Wt::SemiBold));
    U::Clickable(button, std::move(action));
}

void BuildBar() {
    auto panel = U::Img(win.root, Bar, 0, "PickBar");
    panel->SetTouchable(true);
    bar = U::BottomStrip(panel, 0, win.baseBottom);
    U::TopStrip(U::Img(bar, U::A(Black, 0.35f), 0, "Line"), 0, 1);
    BarButton("Отмена", Blue, 0, 4, 96, EndPick);
    // The delete button takes 104 from -4 and so reaches -108; 4 more are left as a gap.
    BarButton("Все", Blue, 1, -112, 60, PickAll);
    BarButton("Удалить", U::Hex("#FF5A5F"), 1, -4, 104, DeletePicked);
    counter = U::TxtW(bar, "", 15, Text, Align::MiddleCenter, U::Wt::SemiBold);
    U::Place(counter, 0.5f, 1, -44, -4, 140, 50);
}

}  // namespace

void StartPick(int64_t id) {
    if (!win.root || win.picking || !Real(id)) return;
    win.picking = true;
    win.picked.clear();
    // The bar comes before the first Pick, which writes into its counter.
    BuildBar();
    BackKey::On(bar, EndPick);
    Pick(id, true);
}

void TogglePick(int64_t id) {
    if (Real(id)) Pick(id, !win.picked.contains(id));
}

void EndPick() {
    if (!win.picking) return;
    // The set alone tells which rows are marked, so it is cleared only afterwards.
    for (auto id : win.picked) MarkRow(id, false);
    win.picking = false;
    win.picked.clear();
    if (bar) bar->Destroy();
}

// The channel need not be the open one. The version goes up once, after all messages are dropped,
// and that is what the window watches.
void Forget(const std::string& channel, const std::set<int64_t>& ids) {
    for (const auto id : ids) Net::DropMsg(channel, id);
    Net::MarkEdit(channel);
    Net::ChatVersion++;
}

}  // namespace TgChat
