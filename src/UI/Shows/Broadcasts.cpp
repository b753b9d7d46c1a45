/*
 * Takes in broadcasts from two sides, the server's list (Fetch) and live events (Live), and shows
 * them one at a time. Both go through Enqueue, which drops repeated ids, and then call Next, which
 * opens a page if none is open and the moment allows it. A page that closes clears `open` and
 * calls Next again, and so the queue empties itself. The ids shown are kept on the disk and
 * reported to the server; a later Fetch repeats the reports for those still offered and forgets
 * the rest.
 */
#include "UI/Shows/Broadcasts.h"

#include <algorithm>
#include <deque>
#include <set>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Engine/Task.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Net.h"
#include "Net/Link/Session.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/LineBack.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"
#include "UI/Shows/ScrollText.h"
#include "UI/Stage/Stage.h"

using namespace Engine;
using Strings::Literal;

namespace Broadcasts {
namespace {

constexpr Color Blue = U::Hex("#0A84FF");
// How dark the ground behind an announcement gets once it has faded in.
constexpr float Dim = 0.62f;

struct State {
    std::deque<NBroadcast> queue;
    std::set<int64_t> seen;  // ever accepted
    bool waiting = false;    // for the end of what may not be disturbed
};
Game::OfPlayer<State> state;
// Also works as a lock: Next does nothing while it is set, so a page has to clear it before
// calling Next.
Ref<Stage> open;  // what is on the screen now

void Next();

// A page that ends by its button, or by Back.
class Notice : public Stage {
  public:
    // Being empty means that leaving has begun. The fade-in tweens test this and stop, or else
    // they would fight the fade-out over the same alpha.
    Action leave;
    void OnBack() override {
        if (auto first = std::exchange(leave, {})) first();  // the second tap of a double one does nothing
    }
    bool StaysAtArrest() const override { return true; }
};

// Texts -----------------------------------------------------------------------------------------------------

ObjectRef PushButton(ObjectArg parent, const std::string& label, Color color, float height, float radius,
                     Action tapped) {
    auto button = U::Img(parent, color, radius, "Ok");
    U::LE(button, height);
    U::Stretch(U::TxtW(button, label, 17, White, Align::MiddleCenter, U::Wt::SemiBold));
    U::Clickable(button, std::move(tapped));
    return &button->object();
}

ObjectRef Disc(ObjectArg head, Color light, Color dark, Ic icon, float size, float inset) {
    auto disc = U::Sprite(head, Art::CircleGradient(light, dark), {}, "Disc");
    U::Stretch(U::Sprite(disc, Icons::Get(icon), White), inset, inset, inset, inset);
    return U::Place(disc, 0.5f, 0.5f, 0, -2, size, size);
}

// Next takes a broadcast out of the queue before building its page, so whatever is left here comes
// after the one on the screen.
bool MoreWait() { return !state->queue.empty(); }

// The announcement ------------------------------------------------------------------------------------------

void AnnouncementHead(ObjectArg card) {
    auto head = U::New("Head", card);
    U::LE(head, 96);
    U::Place(U::Sprite(head, Art::Glow(), Blue.WithAlpha(0.45f), "Glow", false), 0.5f, 0.5f, 0, -4, 200, 150);
    Disc(head, U::Hex("#4DB0FF"), U::Hex("#0A5BD6"), Ic::Megaphone, 64, 15);
    auto label =
        U::TxtW(card, "ОБЪЯВЛЕНИЕ АДМИНИСТРАЦИИ", 11, Blue, Align::MiddleCenter, U::Wt::Bold, "Label");
    U::LE(label, 14);
}

void ShowAnnouncement(const NBroadcast& broadcast) {
    auto page = Stage::Open<Notice>("Broadcast", Clear);
    if (!page) return;
    open = page.Get();
    auto ground = page->object().Get<Image>();
    auto picture = U::Img(page, U::Hex("#1C1C1E"), 24, "Card");
    picture->SetTouchable(true);
    auto card = U::Place(picture, 0.5f, 0.5f, 0, 0, 310, 100);
    Ui::Border(card, 24, 0.1f);
    U::VL(card, 10, 22, 22, 0, 18, Align::UpperCenter);
    U::FitV(card);
    AnnouncementHead(card);
    U::TxtW(card, Literal(broadcast.title), 21, White, Align::MiddleCenter, U::Wt::Bold, "Title");
    // The text may take 45% of the page's height, 360 units on a page of 800; the width is the
    // card's 310 less its side padding of 22 each.
    ScrollText(card, Literal(broadcast.text),
               {.width = 266, .most = 0.45f * page->object().rect.Height(), .align = Align::UpperCenter});
    auto foot = U::TxtW(card, When(broadcast.time) + " · «Вендаро Diza»", 12, White.WithAlpha(0.4f),
                        Align::MiddleCenter, U::Wt::Regular, "Foot");
    U::LE(foot, 18);
    U::LE(U::New("Sp", card), 4);

    auto group = card->GetOrAdd<Group>();
    // Invisible until the tween at the end of this function fades it in; that tween starts only
    // after the whole card has been built.
    group->SetAlpha(0);
    page->leave = [=] {
        // The tween runs on the phone and not on the page, so the page may be gone before it ends;
        // hence the checks of `page` in both callbacks.
        Phone::I->Tween(
            0.18f,
            [=](float t) {
                if (!page) return;
                ground->SetColor(Black.WithAlpha(Dim * (1 - t)));
                group->SetAlpha(1 - t);
                card->rect.SetScale(1 - 0.05f * t);
            },
            [page] {
                if (page) page->Close();
                // Has to come before Next, which would otherwise take this page for an open one
                // and return.
                open = {};
                Next();
            });
    };
    // The button goes through OnBack, so that it and Back share one way out and one guard against
    // a second tap.
    PushButton(card, MoreWait() ? "Далее" : "Понятно", Blue, 50, 14, [page] {
        if (page) page->OnBack();
    });
    Sfx::Notify();
    Phone::I->Tween(0.3f, [=](float t) {
        if (!page || !page->leave) return;
        ground->SetColor(Black.WithAlpha(Dim * t));
        // Fully visible after two thirds of the time, while the card is still settling from 112%
        // to its own size.
        group->SetAlpha(std::min(1.0f, 1.5f * t));
        card->rect.SetScale(1.12f - 0.12f * Ease::OutCubic(t));
    });
}

// The personal notice ---------------------------------------------------------------------------------------

void PersonalPage(ObjectArg page, const NBroadcast& broadcast, Action read) {
    const Color red = U::Hex("#FF453A");
    U::Place(U::Sprite(page, Art::Glow(), red.WithAlpha(0.35f), "Glow", false), 0.5f, 0.5f, 0, 230, 620, 520);
    auto column = U::Place(U::New("Col", page), 0.5f, 0.5f, 0, 10, 340, 760);
    U::VL(column, 14, 0, 0, 0, 0, Align::MiddleCenter);

    auto head = U::New("Head", column);
    U::LE(head, 130);
    auto ring = U::Place(U::Img(head, red.WithAlpha(0.16f), 60, "Ring"), 0.5f, 0.5f, 0, -2, 120, 120);
    ring->Add<Pulse>()->amount = 0.06f;
    Disc(head, red, U::Hex("#7F1D1D"), Ic::Shield, 88, 22);
    U::LE(
        U::TxtW(column, "ЛИЧНО ВАМ · АДМИНИСТРАЦИЯ QEL", 12, red, Align::MiddleCenter, U::Wt::Bold, "Label"),
        16);
    U::TxtW(column, Literal(broadcast.title), 26, White, Align::MiddleCenter, U::Wt::Bold, "Title");

    auto card = U::Img(column, U::Hex("#15171D"), 20, "Card");
    Ui::Border(card, 20, 0.08f);
    U::VL(card, 6, 18, 18, 16, 16);
    ScrollText(card, Literal(broadcast.text), {.size = 16, .width = 304, .most = 330, .lineSpacing = 1.12f});
    // Without a nick the foot holds just the time.
    const auto who = broadcast.nick.empty() ? "" : "Администратор " + Literal(broadcast.nick) + " · ";
    U::LE(U::TxtW(column, who + When(broadcast.time), 12, White.WithAlpha(0.4f), Align::MiddleCenter,
                  U::Wt::Regular, "Foot"),
          18);
    PushButton(column, MoreWait() ? "Далее" : "Прочитал(а)", red, 54, 16, std::move(read));
}

// Works like ShowAnnouncement, except that the page has a solid ground of its own and fades as a
// whole through its Group.
void ShowPersonal(const NBroadcast& broadcast) {
    auto page = Stage::Open<Notice>("Broadcast", U::Hex("#07080C"));
    if (!page) return;
    open = page.Get();
    auto group = page->object().GetOrAdd<Group>();
    page->leave = [=] {
        Phone::I->Tween(
            0.2f,
            [=](float t) {
                if (page) group->SetAlpha(1 - t);
            },
            [page] {
                if (page) page->Close();
                open = {};
                Next();
            });
    };
    PersonalPage(page, broadcast, [page] {
        if (page) page->OnBack();
    });
    Sfx::Notify();
    group->SetAlpha(0);
    Phone::I->Tween(0.35f, [=](float t) {
        // Stops as soon as the player leaves, even in the middle of the fade-in.
        if (page && page->leave) group->SetAlpha(t);
    });
}

// What was shown --------------------------------------------------------------------------------------------

// Kept on the disk until the server no longer offers it: the report may be lost.
using Ids = std::vector<std::string>;

// Each player id has its own record, such as broadcasts_shown_42, so two accounts on one phone
// don't hide each other's broadcasts. Id 0 is used while Net::Me is not set.
std::string ShownKey() { return "broadcasts_shown_" + std::to_string(Net::Me ? Net::Me->id : 0); }

Ids Shown() {
    const auto text = Prefs::Text(ShownKey());
    // An empty record is handled apart, so that it means no ids and not one empty id.
    return text.empty() ? Ids() : Strings::Split(text, ",");
}

// Replaces the whole record. Nothing is written if the list is the same, which is the usual case
// when a fetch brings nothing new.
void KeepShown(const Ids& ids) {
    if (ids == Shown()) return;
    Prefs::Set(ShownKey(), Strings::Join(ids, ","));
    Prefs::SaveSoon();
}

// Nobody waits for the answer; a lost report is made good by the next Fetch that still finds the
// id offered.
void ReportShown(int64_t id) { Net::Post<NRes>("/api/broadcasts/seen", NSeenReq{id}); }

// The queue -------------------------------------------------------------------------------------------------

Task WaitForPeace() {
    while (!MayBreakIn()) co_await Seconds(0.5);
    // Next returns at once while this is set, so it must be cleared first.
    state->waiting = false;
    Next();
}

// Shows at most one broadcast per call and may be called at any time: it does nothing while a page
// is open, the queue is empty, the phone isn't there or a wait is already running.
void Next() {
    if (open || state->queue.empty() || !Phone::I || state->waiting) return;
    if (!MayBreakIn()) {
        // Keeps later calls from starting a second waiting loop beside this one, which looks twice
        // a second.
        state->waiting = true;
        return void(Phone::I->object().Run([] { return WaitForPeace(); }));
    }
    // Must be a copy, since pop_front destroys the element that front refers to.
    const auto broadcast = state->queue.front();
    state->queue.pop_front();
    // A target other than zero makes it a personal notice.
    broadcast.target ? ShowPersonal(broadcast) : ShowAnnouncement(broadcast);
    // Recorded when the page opens and not when it closes, so quitting the app with the page open
    // doesn't bring the broadcast back.
    auto shown = Shown();
    shown.push_back(std::to_string(broadcast.id));
    KeepShown(shown);
    ReportShown(broadcast.id);
}

// The id is noted before the kind is looked at. If Live has brought id 7 and Fetch then offers 7
// again, insert reports a duplicate and it isn't queued twice.
void Enqueue(const NBroadcast& broadcast) {
    if (state->seen.insert(broadcast.id).second && broadcast.fx != "fest") state->queue.push_back(broadcast);
}

}  // namespace

void Fetch() {
    Net::Get<NBroadcastRes>("/api/broadcasts", [same = Game::SameRecord()](auto reply) {
        // `same` was taken when the request went out and is tested now, when the reply has come. A
        // failed reply leaves the record on the disk as it was.
        if (!same || !reply->ok) return;
        const Ids shown = Shown();
        Ids unreported;
        for (auto& broadcast : reply->items) {
            const auto id = std::to_string(broadcast.id);
            if (std::ranges::find(shown, id) == shown.end()) {
                Enqueue(broadcast);
                continue;
            }
            // Still offered though already shown, so it is reported once more and kept. With 5, 6
            // and 7 on record and 6 and 8 offered, 6 is reported again, 8 is queued, and 5 and 7
            // are forgotten.
            ReportShown(broadcast.id);
            unreported.push_back(id);
        }
        // Must come before Next, which adds the id of the broadcast it shows to this record.
        KeepShown(unreported);
        Next();  // only now: the first one's button tells whether more follow
    });
}

void Live(int64_t id, const std::string& title, const std::string& text, bool personal,
          const std::string& from) {
    // Next only asks whether the target is zero, so 1 will do for a personal notice when the
    // player's id isn't known.
    Enqueue({.id = id,
             .time = static_cast<int64_t>(Clock::Utc()),
             .target = !personal ? 0
                       : Net::Me ? Net::Me->id
                                 : 1,
             .nick = from,
             .title = title,
             .text = text});
    Next();
}

std::string When(int64_t time) {
    const auto at = static_cast<double>(time), now = Clock::Utc();
    // Compares calendar days and not elapsed time: at 00:10 a message from 23:50 is twenty minutes
    // old but already gets its date.
    if (Clock::Format(at, "dd.MM.yyyy") == Clock::Format(now, "dd.MM.yyyy"))
        return "сегодня в " + Clock::Format(at, "HH:mm");
    const auto date = Clock::Local(at);
    return std::to_string(date.day) + " " + Clock::MonthShort(date.month) + ", " + Clock::Format(at, "HH:mm");
}

bool MayBreakIn() { return !PhoneHooks::ChaseOpen() && Clock::Now() >= PhoneHooks::QuietUntil; }

void Install() {
    Net::LoggedIn.Add(Fetch);
    // Fetches again when the line is back, for what was sent in between; ids already accepted are
    // dropped by Enqueue.
    OnLineBack(Fetch);
    Net::On("broadcast", [](const NEvt& e) {
        // The channel does two jobs: "fest" marks what is not shown here, and any other value is
        // passed on as the sender's name.
        if (e.channel != "fest") Live(e.refId, e.title, e.text, e.app == "personal", e.channel);
    });
}

}  // namespace Broadcasts
