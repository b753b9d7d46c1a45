// The lock screen: clock, two small widgets and the newest notes. A swipe up, or a tap, opens the phone.
#include <array>

#include "Core/Walls.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Auction.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Line.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/State.h"

using namespace Engine;

namespace {

constexpr size_t NotesShown = 3;
// A card is 74 high, so 8 remain between two. The third ends at 270 + 164 + 74 = 508, just above
// the line at 516 that counts the rest.
constexpr float NoteStep = 82;
// In layout units, not pixels, so the swipe needed is the same on screens of different density.
constexpr float SwipeFar = 110;
constexpr float PhoneHeight = 932;

// Moves the lock screen with the finger, upwards only.
class SwipeUp : public Component {
  public:
    void OnBeginDrag(PointerEvent&) override {
        // The distance starts afresh with each drag, and the flag stops a slide back that may
        // still be running from an earlier one.
        way_ = 0;
        dragging_ = true;
    }
    void OnDrag(PointerEvent& event) override {
        // Pixels become layout units: 330 pixels at a scale of 3 make 110, which is not yet over
        // SwipeFar. The sum may go below zero and only the position is clamped, so a finger that
        // first went down has to make that up before the screen moves.
        way_ += event.delta.y / U::RootCanvas(this)->ScaleFactor();
        Phone::I->lock->rect.SetPosition({0, std::max(0.0f, way_)});
    }
    void OnEndDrag(PointerEvent&) override {
        dragging_ = false;
        // Unlock carries on from where the finger left the screen, so the position is not reset
        // here.
        if (way_ > SwipeFar) return Phone::I->Unlock();
        auto layer = Phone::I->lock;
        // Too short a swipe slides back from where it ended. If the finger begins a new drag
        // meanwhile, the tween leaves the position to it.
        Phone::I->Tween(0.25f, [self = Ref(this), layer, from = layer->rect.Position().y](float t) {
            if (!self->dragging_) layer->rect.SetPosition({0, from * (1 - Clamp01(Ease::OutCubic(t)))});
        });
    }
    void OnClick(PointerEvent&) override { Phone::I->Unlock(); }

  private:
    float way_ = 0;
    bool dragging_ = false;
};

void LockWidgets(ObjectArg layer, float y) {
    // Two panels 185 wide at 24 and 221: the second ends at 406, which leaves the same 24 on the
    // right.
    auto widget = [&](const char* name, float x) {
        auto panel = Phone::Glass(layer, 20, name);
        U::Place(panel, 0, 1, x, -y, 185, 64);
        return panel;
    };
    auto line = [](ObjectArg panel, float down, int size, U::Wt weight, float alpha, float height) {
        auto text = Line(panel, "", size, weight, alpha, Align::UpperLeft);
        U::Place(text, 0, 1, 14, -down, 157, height);
        return text;
    };
    auto bank = widget("W1", 24), life = widget("W2", 221);
    line(bank, 10, 12, U::Wt::Medium, 0.7f, 18)->SetText("Zorozozo");
    auto money = line(bank, 28, 20, U::Wt::Bold, 1, 28);
    auto day = line(life, 10, 12, U::Wt::Medium, 0.7f, 18);
    auto trade = line(life, 30, 16, U::Wt::SemiBold, 1, 26);
    auto show = [=] {
        if (!Game::S) return;
        auto& s = *Game::S;
        money->SetText(s.arrested ? "Арест" : Fmt::Short(s.account));
        day->SetText("День " + std::to_string(Game::Day()) + " · ур. " + std::to_string(s.level));
        const int32_t lots = Game::OpenLots();
        trade->SetText(std::to_string(lots) + " " + Fmt::Plural(lots, "лот", "лота", "лотов") + " в торгах");
    };
    // Called once by hand so that the labels are filled from the start; after that one ticker, on
    // the money label, refreshes both widgets.
    show();
    money->object().Add<Ticker>()->Set(1, show);
}

void QuickButton(ObjectArg layer, float x, float y, Ic icon) {
    auto button = Phone::Glass(layer, 25, "QuickBtn");
    U::Place(button, 0.5f, 0, x, y, 50, 50);
    U::Stretch(U::Sprite(button, Icons::Get(icon)), 14, 14, 14, 14);
}

}  // namespace

std::string Phone::RusDate(const Clock::Date& date) {
    // Indexed by weekday, so Sunday must be 0 and the value must stay within 0 to 6.
    static constexpr std::array<const char*, 7> days{"Воскресенье", "Понедельник", "Вторник", "Среда",
                                                     "Четверг",     "Пятница",     "Суббота"};
    return std::string(days[static_cast<size_t>(date.weekday)]) + ", " + std::to_string(date.day) + " " +
           Clock::MonthName(date.month, true);
}

// Still true while the lock screen slides away; the flag falls only when that tween ends.
bool Phone::IsLocked() const { return state->locked; }

void Phone::ShowLock() {
    state->locked = true;
    U::Clear(lock);
    // The lock screen draws its own copy of the wallpaper, because it moves as a whole and
    // uncovers the home screen behind it.
    auto wall = U::Sprite(lock, Art::Wallpaper(Game::WallIdx()), {}, "LockWall", false);
    U::Stretch(wall);
    Art::FitWall(wall, Game::WallIdx());
    U::Stretch(U::Img(lock, U::A(Black, 0.2f)));
    U::Place(U::Sprite(lock, Icons::Get(Ic::Lock)), 0.5f, 1, 0, -(StatusH + 6), 20, 20);

    auto date = Line(lock, RusDate(Game::GameDate()), 19, U::Wt::Medium, 0.9f, Align::MiddleCenter);
    U::Place(date, 0.5f, 1, 0, -(StatusH + 36), 380, 28);
    auto time = Line(lock, Game::Clock(), 100, U::Wt::SemiBold, 1, Align::MiddleCenter);
    U::Place(time, 0.5f, 1, 0, -(StatusH + 60), 420, 120);
    time->object().Add<Ticker>()->Set(1, [=] {
        time->SetText(Game::Clock());
        date->SetText(RusDate(Game::GameDate()));
    });
    LockWidgets(lock, StatusH + 186);

    auto list = U::Stretch(U::New("Notes", lock));
    // Remembers the list it drew last and rebuilds the cards only when that differs from the
    // current one. An empty list equals the initial value, so nothing is drawn for it.
    auto showNotes = [=, this, shown = List<Note>()]() mutable {  // some come while he looks
        if (!Game::S) return;
        auto& notes = Game::S->notes;
        if (std::exchange(shown, notes) == notes) return;
        U::Clear(list);
        for (size_t i = 0; i < std::min(NotesShown, notes.size()); ++i)
            NoteCard(list, *notes[i], StatusH + 270 + NoteStep * static_cast<float>(i), 14);
        if (notes.size() <= NotesShown) return;
        // With five notes, three get cards and this line counts the other 2.
        auto more = static_cast<int64_t>(notes.size() - NotesShown);
        auto text = "Ещё " + std::to_string(more) + " " +
                    Fmt::Plural(more, "уведомление", "уведомления", "уведомлений");
        U::Place(Line(list, text, 13, U::Wt::Medium, 0.75f, Align::MiddleCenter), 0.5f, 1, 0,
                 -(StatusH + 516), 300, 20);
    };
    // The first call comes before the copy for the ticker is made, so that copy already knows what
    // is drawn and does not build it again.
    showNotes();
    list->Add<Ticker>()->Set(0.5f, showNotes);

    QuickButton(lock, -140, BottomSafe + 30, Ic::Flashlight);
    QuickButton(lock, 140, BottomSafe + 30, Ic::Camera);
    auto hint = Line(lock, "Смахните вверх, чтобы открыть", 14, U::Wt::Medium, 0.8f, Align::MiddleCenter);
    hint->SetBestFit(12, 14);  // between the two buttons, without touching them
    // The buttons are centred 140 to either side and 50 wide, so their inner edges are at 115. The
    // hint reaches 107 and leaves 8 free on each side.
    U::Place(hint, 0.5f, 0, 0, BottomSafe + 43, 214, 24);
    auto pulse = hint->object().Add<Pulse>();
    pulse->speed = 0.8f;
    pulse->amount = 0.02f;
    U::Place(U::Img(lock, White, 3, "HomeBar"), 0.5f, 0, 0, 8, 134, 5);

    // Built last and stretched over everything, so a swipe or tap is caught wherever it begins,
    // cards and buttons included.
    auto touch = U::Img(lock, Clear, 0, "Swipe");
    U::Stretch(touch);
    touch->SetTouchable(true);
    touch->object().Add<SwipeUp>();
    BackKey::On(touch);  // nothing behind it moves
}

void Phone::NoteCard(ObjectArg parent, const Note& note, float y, float margin) {
    auto card = Glass(parent, 20, "Note");
    U::TopStrip(card, y, 74, margin, margin);
    U::Place(U::Sprite(card, Art::AppIcon(static_cast<AppId>(note.app))), 0, 0.5f, 12, 0, 38, 38);
    auto title = Line(card, Strings::Literal(note.title), 15, U::Wt::SemiBold, 1, Align::UpperLeft);
    // Cut-off stays on beside Shorten, which puts the whole text back when there is no space left
    // to break at, as with one very long word.
    title->SetCutOff(true);
    U::Place(title, 0, 1, 62, -11, 250, 20);
    Shorten(title, {250, 20});
    // With previews off, only the body is replaced; the app's icon, the title and the age stay
    // visible.
    bool hidden = Game::S && !Game::S->previews;
    auto body = Line(card, hidden ? "Уведомление" : Strings::Literal(note.text), 13, U::Wt::Regular, 0.75f,
                     Align::UpperLeft);
    body->SetCutOff(true);
    // The 78 is the 62 to the left of the text and 16 to the right; with a margin of 14 that
    // leaves 430 - 28 - 78 = 324.
    const Vec2 room{430 - 2 * margin - 78, 36};
    U::Place(body, 0, 1, 62, -32, room.x, room.y);
    Shorten(body, room);
    auto age = Line(card, Fmt::Ago(Game::Now() - note.time), 12, U::Wt::Medium, 0.5f, Align::UpperRight);
    age->SetWrap(false);
    U::Place(age, 1, 1, -12, -11, 100, 18);
}

void Phone::Unlock() {
    // A swipe and a tap can both ask for this, and the second must not start another slide or
    // build the home screen twice.
    if (!state->locked || state->unlocking) return;
    state->unlocking = true;
    Sfx::Click();
    home->GetOrAdd<Group>()->SetAlpha(1);
    BuildHome();  // it comes while the lock screen goes
    auto group = lock->GetOrAdd<Group>();
    Tween(
        0.35f,
        [=, layer = lock, from = lock->rect.Position().y](float t) {
            // Starts from where the swipe left the screen and covers the rest of PhoneHeight: from
            // 120, half of the eased way is 120 + 812 / 2 = 526.
            float e = Ease::OutCubic(t);
            layer->rect.SetPosition({0, from + (PhoneHeight - from) * Clamp01(e)});
            group->SetAlpha(1 - e);
        },
        [=, phone = I] {
            if (!phone->state->unlocking) return;  // the phone was restarted meanwhile
            // The emptied layer goes back to its place and full opacity here, ready for the next
            // ShowLock, which sets neither.
            U::Clear(phone->lock);
            phone->lock->rect.SetPosition({0, 0});
            group->SetAlpha(1);
            // Both flags fall before the hook runs, so whatever it opens finds the phone unlocked.
            phone->state->locked = phone->state->unlocking = false;
            if (PhoneHooks::AfterUnlock) PhoneHooks::AfterUnlock();
        });
}
