/*
 * Keeps the rows of the open chat in step with the cached messages. Fill adds rows for what is
 * new, Reflow starts over, and Rebuild starts over but brings a given row back into view. In win,
 * shown holds the ids already dealt with, even those cut off without a row, while rows holds the
 * rows themselves. A long chat shows its newest part; trimmed says that rows were left out, deep
 * that the player asked for older ones, after which nothing is cut any more.
 */
#include <algorithm>

#include "Core/Icons.h"
#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Phone.h"
#include "UI/Ui.h"

using namespace Engine;

namespace TgChat {
namespace {

using Messages = std::vector<std::shared_ptr<NMsg>>;

// Messages left out here do not enter win.shown, so each Fill tests them anew and they appear once
// they are no longer blocked, hidden or muted.
bool Seen(const NMsg& m) {
    return !Net::IsBlocked(m.from) && !Hidden(m.id) && !TgMute::HiddenIn(win.channel, m.from);
}

Messages WithoutRow() {
    Messages found;
    if (auto known = Net::CachedChat(win.channel))
        for (auto& m : *known)
            if (!win.shown.contains(m->id) && Seen(*m)) found.push_back(m);
    return found;
}

void RemoveCards() {
    for (auto* name : {"Empty", "Loading"})
        if (auto card = win.content->Find(name)) card->Destroy();
}

// A long talk begins with its newest messages. The others wait behind the button at the top.
void CutOffOld(Messages& messages) {
    // Cuts only at the first filling, before there are rows. With a MaxRows of 50, the first 20 of
    // 70 messages would be cut; their ids go into shown, or the next Fill would take them for new.
    if (win.deep || !win.rows.empty() || messages.size() <= MaxRows) return;
    const auto first = messages.end() - MaxRows;
    for (auto m = messages.begin(); m != first; ++m) win.shown.insert((*m)->id);
    messages.erase(messages.begin(), first);
    win.trimmed = true;
}

// The run goes as well, since it points to a row that no longer exists.
void RemoveRows() {
    win.content->ClearChildren();
    win.shown.clear();
    win.rows.clear();
    win.run = {};
}

constexpr auto OlderText = "Показать более ранние";
void NameOlderBar(const char* text) {
    if (auto bar = win.content->Find("Older")) bar->FindDeep("T")->Get<Engine::Text>()->SetText(text);
}

}  // namespace

// Adds a row for each cached message that has none yet. With nothing new it returns early and
// leaves cards, bar and scroll position alone.
void Fill(bool toEnd) {
    if (!win.content) return;
    Messages fresh = WithoutRow();
    if (fresh.empty()) return;
    // Rows are only ever added at the end. If 40 is the highest id shown, 41 can follow, but 35
    // makes it start over with all messages.
    if (!win.shown.empty() && fresh.front()->id < *win.shown.rbegin()) {
        RemoveRows();  // they belong between those that are there
        fresh = WithoutRow();
    }
    RemoveCards();
    // Must come before CutOffOld, which fills shown: the first filling appears without animation,
    // later messages with it.
    win.animateNew = !win.shown.empty();
    CutOffOld(fresh);
    for (auto& m : fresh) {
        // Noted before the bubble is made, so that a message whose bubble fails is not tried again
        // at every Fill.
        win.shown.insert(m->id);
        // The player's own message has come back from the server. It leaves the outbox, and
        // OutRedraw below no longer draws its pale row.
        if (!m->lid.empty()) Delivered(m->lid);
        Log::Guard("chat message", [&] { Bubble(m); });
    }
    if (win.channel.starts_with("deal:") && std::ranges::any_of(fresh, [](auto& m) { return m->from == 0; }))
        DealBar();  // the price or the state of the deal changed
    // Draws the pale rows anew so that they stand below the messages just added.
    OutRedraw();
    if (toEnd) {
        // Rows at the top go only when the list jumps to its end; otherwise they could vanish
        // while being read.
        if (!win.deep) Trim();
        ScrollEnd();
    }
    OlderBar();
    // Rows made anew have lost their marks; MarkRow leaves those alone that still have one.
    for (auto id : win.picked) MarkRow(id, true);
}

void Reflow(bool toEnd) {
    if (!win.content) return;
    RemoveRows();
    if (auto known = Net::CachedChat(win.channel); !known || known->empty()) Empty();
    Fill(toEnd);
    // Fill returns early when there is nothing to add, and RemoveRows took the pale rows away too,
    // so they are drawn here in any case.
    OutRedraw();
}

// Makes all rows anew and scrolls so that the row with the id anchor stands 52 below the top. If
// it has no row, or everything fits into the view, the scroll position is not touched.
void Rebuild(int64_t anchor) {
    constexpr float belowTop = 52;
    // Fill sets animateNew to false here because shown is empty, so the former value is put back
    // afterwards.
    const bool animate = win.animateNew;
    RemoveRows();
    Fill(false);
    win.animateNew = animate;
    // The heights read below are right only after the new rows have been laid out.
    win.content->LayOutNow();
    const float range = win.content->rect.Height() - win.viewport->rect.Height();
    auto row = win.rows.find(anchor);
    if (row == win.rows.end() || !row->second || range <= 0) return;
    const Rect& place = row->second->rect;
    // Heights count from the bottom, so this turns them round. With content of 2000 and a view of
    // 600, range is 1400; a row edge at 1248 gives top 752, and (752 - 52) / 1400 scrolls to 0.5,
    // where 1 is the top.
    const float top = win.content->rect.Height() - place.PointIn(*win.content, {0, place.Local().Top()}).y;
    win.scroll->SetNormalized({0, 1 - std::clamp(top - belowTop, 0.0f, range) / range});
}

// Older messages -------------------------------------------------------------------------------------------

void Trim() {
    // Removes the topmost rows beyond MaxRows. They are collected first, as removing them at once
    // would shift the places being counted, and the button for older messages is spared.
    const size_t count = win.content->ChildCount();
    if (count <= MaxRows) return;
    std::vector<ObjectRef> old;
    for (size_t i = 0; i < count - MaxRows; i++)
        if (auto row = win.content->Child(i); row->Name() != "Older") old.push_back(row);
    for (auto& row : old) row->Destroy();
    // References to the rows just destroyed are empty now and must not stay in the map.
    std::erase_if(win.rows, [](auto& row) { return !row.second; });
    win.trimmed |= !old.empty();
}

// The button is there while rows were left out or the server may have more, but not above an empty
// list.
void OlderBar() {
    auto bar = win.content->Find("Older");
    if (!(win.trimmed || Net::ChatMore[win.channel]) || win.rows.empty()) {
        if (bar) bar->Destroy();
        return;
    }
    if (!bar) {
        bar = U::New("Older", win.content);
        U::LE(bar, {.h = 44, .minH = 44});
        auto pill = U::Img(bar, U::A(Black, 0.38f), 15, "Pill");
        U::Place(pill, 0.5f, 0.5f, 0, 0, 250, 32);
        U::Stretch(U::TxtW(pill, OlderText, 13, White, Align::MiddleCenter, U::Wt::SemiBold, "T"));
        U::Clickable(pill, LoadOlder);
    }
    // Rows may have been added since, so the bar is put back at the top each time.
    bar->MoveToFirst();
}

// Works in two steps. The first tap shows what is cached but was left out, without asking the
// server; only when nothing is left out does a tap load more.
void LoadOlder() {
    if (win.loadingOlder || !win.content) return;
    // The first row is to stay in view. An id of 0 finds no row, and Rebuild then leaves the
    // scroll position as it is.
    const int64_t anchor = win.rows.empty() || !Real(win.rows.begin()->first) ? 0 : win.rows.begin()->first;
    if (win.trimmed) {
        // Set before Rebuild, or CutOffOld would cut the same messages off again.
        win.deep = true;
        win.trimmed = false;
        return Rebuild(anchor);
    }
    win.loadingOlder = true;
    NameOlderBar("Загрузка…");
    // The chat may be closed before the answer comes; its root is then gone and the answer is
    // dropped.
    Net::LoadOlder(win.channel, [anchor, root = win.root](int32_t added) {
        if (!root) return;
        win.loadingOlder = false;
        NameOlderBar(OlderText);
        // A negative number means failure. ChatMore stays as it was, so the button remains for
        // another try.
        if (added < 0) return Phone::I->Toast("Не удалось загрузить — проверьте связь", true);
        win.deep = true;
        if (added > 0) return Rebuild(anchor);
        Net::ChatMore[win.channel] = false;
        OlderBar();
        Phone::I->Toast("Более ранних сообщений нет");
    });
}

// Rows that are no messages --------------------------------------------------------------------------------

void DateChip(int64_t time) {
    auto dayOf = [](double utc) { return Clock::Format(utc, "yyyyMMdd"); };
    const auto date = Clock::Local(static_cast<double>(time));
    const auto day = dayOf(static_cast<double>(time));
    auto yesterday = Clock::Local(Clock::Utc());
    yesterday.hour = 12;  // a day has 23 or 25 hours now and then
    std::string text = std::to_string(date.day) + " " + Clock::MonthName(date.month, true);
    if (day == dayOf(Clock::Utc())) text = "Сегодня";
    // Counts back from noon, not from now: at 00:30 after a day of 23 hours, 24 hours back would
    // be 23:30 two days ago.
    if (day == dayOf(Clock::FromLocal(yesterday) - 86400)) text = "Вчера";
    Pill(text, 13, U::Wt::SemiBold, 200);
}

static Ui Card(const char* name) {
    auto holder = U::New(name, win.content);
    U::VL(holder, 6, 20, 20, 30, 30, Align::MiddleCenter)->SetExpand(false, false);
    auto card = U::Img(holder, U::A(Black, 0.35f), 16, "Card");
    U::VL(card, 6, 18, 18, 14, 14, Align::MiddleCenter);
    U::LE(card, {.w = 260, .flexW = 0});
    return {card, Theme::Make("#3390EC", "#3390EC", "#17212B", "#0A0B0F", "#15171C")};
}

void Empty() {
    const bool dm = IsDm(win.channel), room = win.channel.starts_with("qel:");
    Ui card = Card("Empty");
    card.W("Здесь пока пусто", 15, U::Wt::SemiBold, Text, Align::MiddleCenter);
    card.W(!win.input ? "Здесь появятся события сервера."
           : room     ? "Переписку видят только игрок и администрация."
           : dm       ? "Напишите первым — например «Привет! Ещё актуально?»"
                      : "Поздоровайтесь — сообщение увидят все в канале.",
           13, U::Wt::Regular, Sub, Align::MiddleCenter);
    // The phrases below are sent through the field, so they need one.
    if (!win.input) return;  // he may only read
    const std::vector<std::string> phrases =
        room ? std::vector<std::string>{"Здравствуйте!"}
        : dm ? std::vector<std::string>{"Привет!", "Ещё актуально?", "Торг уместен?", "Скинь документы"}
             : std::vector<std::string>{"Всем привет!", "Кто продаёт?", "Ищу машину"};
    Ui quick = card.In(card.Flow());
    quick.Root->SetName("Quick");
    quick.Root->Get<Engine::LayoutGroup>()->SetAlign(Align::UpperCenter);
    for (auto& phrase : phrases)
        U::Clickable(quick.Chip(phrase, Blue), [phrase] {
            // Send reads the text from the field, so it has to be put there first.
            win.input->SetText(phrase);
            Send();
        });
}

// A card that is already there only gets a new text. It is found by the name LoadT, which the
// label gets below.
void Loading(const std::string& text) {
    if (!win.content) return;
    if (auto card = win.content->Find("Loading"))
        return card->FindDeep("LoadT")->Get<Engine::Text>()->SetText(text);
    auto label = Card("Loading").W(text, 14, U::Wt::Medium, Text, Align::MiddleCenter);
    label->object().SetName("LoadT");
}

// One message among them -----------------------------------------------------------------------------------

std::shared_ptr<NMsg> FindMsg(int64_t id) {
    if (auto known = Net::CachedChat(win.channel))
        for (auto& m : *known)
            if (m->id == id) return m;
    return nullptr;
}

void MarkRow(int64_t id, bool on) {
    // Asks with contains first, since the brackets alone would add an empty entry for an unknown
    // id.
    auto row = win.rows.contains(id) ? win.rows[id] : nullptr;
    if (!row) return;
    if (!on) {
        for (auto* name : {"PickHi", "PickCk"})
            if (auto mark = row->Find(name)) mark->Destroy();
        return;
    }
    if (row->Find("PickHi")) return;
    auto band = U::Img(row, U::A(Blue, 0.16f), 0, "PickHi");
    U::Stretch(band, -8, -1, -8, -1);
    band->object().MoveToFirst();
    auto message = FindMsg(id);
    // The tick goes to the left edge for the player's own messages and to the right one for those
    // of others.
    const float side = message && Net::Me && message->from == Net::Me->id ? 0 : 1;  // where it leaves room
    auto disc = U::Img(row, Blue, 11, "PickCk");
    U::Place(disc, side, 0.5f, side > 0 ? -2 : 2, 0, 22, 22);
    Ui::Border(disc, 11, 0.9f);
    U::Stretch(U::Sprite(disc, Icons::Get(Ic::Check), White), 5, 5, 5, 5);
}

}  // namespace TgChat
