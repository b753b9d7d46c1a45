/*
 * Tells where the player stands in the list and moves it: to the end, to one message, or just
 * enough to hold its place while rows change. It works on the shared `win`, and LayOutNow runs
 * before the list is moved, since changed rows have no true height until then. JumpTo and
 * SeekOlder call each other until the message has a row or cannot be found.
 */
#include <algorithm>
#include <utility>

#include "Core/Icons.h"
#include "Engine/Input.h"
#include "Game/Fmt.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone.h"
#include "UI/Ui.h"

using namespace Engine;

namespace TgChat {
namespace {

// The newest message that the server knows, and how high it stands on the screen
struct Mark {
    int64_t id = 0;
    float y = 0;
};

float HeightOf(const ObjectRef& row) { return row->rect.PointIn(*win.viewport, {0, row->rect.Local().y}).y; }

// Rows are ordered by id, and messages on their way have the highest ids, so the walk from the
// back passes over them. With no real row the id stays 0.
Mark NewestRow() {
    for (auto row = win.rows.rbegin(); row != win.rows.rend(); ++row)
        if (Real(row->first) && row->second) return {row->first, HeightOf(row->second)};
    return {};
}

ObjectRef newPill;
Ref<Engine::Text> newPillText;

}  // namespace

bool Touched() {
    Vec2 finger;
    if (!win.area || !Input::PointerPressed(&finger)) return false;
    const Rect& area = win.area->rect;
    return area.Local().Contains(area.FromScreen(finger));
}

// A list that fits the view to within 2 units is at its end. Otherwise the content's y decides:
// -50 still counts as the end, -200 does not.
bool AtBottom() {
    if (!win.scroll || !win.content || !win.viewport) return true;
    constexpr float almost = 80;
    return win.scroll->Range().y <= 2 || win.content->rect.Position().y > -almost;
}

void ScrollEnd() {
    if (!win.scroll || !win.content) return;
    auto toEnd = [scroll = win.scroll](float) {
        if (!scroll) return;
        scroll->velocity = {};
        scroll->SetNormalized({0, 0});
    };
    win.content->LayOutNow();
    toEnd(0);
    Phone::I->Tween(0.05f, toEnd);  // rows may still find their size
}

// The newest real row is the landmark. If it stood at 120 before the change and at 90 after it,
// the content goes up by 30. Without that row the list is left as it is.
void KeepPlace(const Action& change) {
    const Mark before = NewestRow();
    change();
    auto row = win.rows.find(before.id);
    if (!win.content || row == win.rows.end() || !row->second) return;
    win.content->LayOutNow();
    const Vec2 place = win.content->rect.Position();
    win.content->rect.SetPosition({place.x, place.y + before.y - HeightOf(row->second)});
}

// It stands on an older page: one after the other is loaded, until it is there or cannot come any more.
static void SeekOlder(int64_t id) {
    const auto gone = [] { Phone::I->Toast("Сообщение уже не в истории"); };
    // The flag is cleared first, so if the restored rows lack the message too, the next call goes
    // on to the server.
    if (std::exchange(win.trimmed, false)) {
        win.deep = true;
        Rebuild(0);
        return JumpTo(id);
    }
    const auto known = Net::CachedChat(win.channel);
    if (win.loadingOlder) return;  // a page is on its way already
    // Older pages help only when the oldest known message is newer than the one sought: with 500
    // in front, 300 may still come, 620 will not.
    if (!Net::ChatMore[win.channel] || !known || known->empty() || known->front()->id <= id) return gone();
    win.loadingOlder = true;
    Net::LoadOlder(win.channel, [=, root = win.root](int32_t added) {
        // `win` may belong to a later opening by now; the old root reads null then, and the answer
        // is dropped.
        if (!root) return;
        win.loadingOlder = false;
        if (added < 0) return Phone::I->Toast("Не удалось загрузить — проверьте связь", true);
        if (added < 1) return gone();
        win.deep = true;
        Rebuild(0);
        JumpTo(id);
    });
}

void JumpTo(int64_t id) {
    if (!win.content) return;
    auto found = win.rows.find(id);
    auto row = found == win.rows.end() ? nullptr : found->second;
    if (!row) return SeekOlder(id);
    win.content->LayOutNow();
    const float view = win.viewport->rect.Height(), range = win.content->rect.Height() - view;
    // A list that fits ends here, before the division by `range`. Content of 2000 in a view of 600
    // leaves 1400: a row centred at 1000 gives (1000 - 300) / 1400 = 0.5.
    if (range <= 0) return;
    const float middle = row->rect.PointIn(*win.content, row->rect.Local().Center()).y;
    win.scroll->velocity = {};
    win.scroll->SetNormalized({0, std::clamp(middle - view / 2, 0.0f, range) / range});

    constexpr float bright = 0.22f;
    auto flash = U::Img(row, U::A(Blue, bright), 0, "Flash");
    U::Stretch(flash, -8, 0, -8, 0);
    flash->object().MoveToFirst();
    Phone::I->Tween(
        1.1f,
        [flash](float t) {
            if (flash) flash->SetColor(U::A(Blue, (1 - t) * bright));
        },
        [flash] {
            if (flash) flash->object().Destroy();
        });
}

// The button that leads to new messages --------------------------------------------------------------------

void BuildNewPill() {
    auto pill = U::Img(win.area, {0.16f, 0.3f, 0.45f, 0.96f}, 17, "NewPill");
    U::Place(pill, 1, 0, -12, 12, 118, 34);
    Ui::Border(pill, 17, 0.22f);
    U::Place(U::Sprite(pill, Icons::Get(Ic::ChevronD), White), 0, 0.5f, 10, 0, 16, 16);
    newPillText = U::TxtW(pill, "", 13, White, Align::MiddleLeft, U::Wt::SemiBold);
    U::Place(newPillText, 0, 0.5f, 30, 0, 84, 20);
    U::Clickable(pill, ToEnd);
    newPill = &pill->object();
    newPill->SetActive(false);
}

void NewBelow(int32_t count) { win.newCount += std::max(count, 0); }

void TickNewPill() {
    if (!newPill) return;
    if (AtBottom()) win.newCount = 0;
    if (win.newCount > 0)
        newPillText->SetText(std::to_string(win.newCount) + " " +
                             Fmt::Plural(win.newCount, "новое", "новых", "новых"));
    newPill->SetActive(win.newCount > 0);
}

void ToEnd() {
    win.newCount = 0;
    // Rows are cut before the scroll, so that it aims at the end of the shorter list.
    if (win.content && !win.deep) Trim();
    ScrollEnd();
}

}  // namespace TgChat
