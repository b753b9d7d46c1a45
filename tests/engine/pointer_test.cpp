/*
 * Plays fingers, wheel and keys into the input system and checks which component hears of them, in
 * what order, and which taps are deliberately ignored. Input is fed in screen pixels and takes
 * effect in the frame that follows, while objects are placed in units, so positions are multiplied
 * by a scale. Listeners write to one shared string that Told reads and empties, as each
 * expectation relies on. The double tap tests build pages over each other to see whether a tap was
 * meant for what now lies there. The scroll tests drag a tall content through a lower view and
 * watch its position and velocity.
 */
#include <functional>
#include <string>

#include "Engine/Button.h"
#include "Engine/DoubleTaps.h"
#include "Engine/Graphic.h"
#include "Engine/Input.h"
#include "Engine/ScrollView.h"
#include "Engine/Text.h"
#include "stage.h"

using namespace Engine;

namespace {

// A plain area that takes touches.
struct Area : Graphic {
    void Fill(VertexList&) override {}
};

std::string told;
std::string Told() { return std::exchange(told, ""); }

// The number isn't used inside. It makes each listener's base a class of its own, so a listener
// for presses and one for clicks share no base but Component.
template <uint32_t kinds>
struct Listener : Component {
    std::string name = "?";
    void Say(const char* what) { told += name + ":" + what + " "; }
};
struct Pressed : Listener<0> {
    void OnPointerDown(PointerEvent&) override { Say("down"); }
    void OnPointerUp(PointerEvent&) override { Say("up"); }
    void OnPointerExit(PointerEvent&) override { Say("exit"); }
};
// Acts on the touch itself and not on the click, so its object is gone while the finger is still
// down.
struct Closes : Component {
    void OnPointerDown(PointerEvent&) override { object().Destroy(); }
};
struct Clicked : Listener<1> {
    void OnClick(PointerEvent& event) override { Say(event.clicks == 2 ? "double" : "click"); }
};
struct Dragged : Listener<2> {
    bool useThreshold = true;
    Vec2 way;
    void OnPotentialDrag(PointerEvent& event) override {
        Say("maybe");
        // The answer given here decides whether the drag that may follow has to pass the threshold
        // first.
        event.useThreshold = useThreshold;
    }
    void OnBeginDrag(PointerEvent&) override { Say("begin"); }
    // Adds up the steps over the listener's whole life; a new drag doesn't set it back.
    void OnDrag(PointerEvent& event) override { way = way + event.delta; }
    void OnEndDrag(PointerEvent&) override { Say("end"); }
};
struct Wheeled : Listener<3> {
    void OnWheel(PointerEvent& event) override { Say(event.wheel > 0 ? "wheel up" : "wheel down"); }
};

class PointerTest : public Stage {
  protected:
    void SetUp() override {
        Stage::SetUp();
        // A fixed threshold in pixels, so that the distances in the tests mean the same on each
        // screen.
        Input::SetDragThreshold(9);  // as at 160 dots per inch
        told.clear();
    }
    // A touchable square at a place in units from the lower left corner of the screen.
    Ref<Object> Square(ObjectArg parent, Vec2 at, Vec2 size) {
        auto square = Object::Create("Square", parent);
        // With anchors and pivot in the lower left corner, position and size delta are simply the
        // corner and the size. Scaling leaves that corner in place, which the tests below count
        // on.
        square->rect.SetAnchors({0, 0}, {0, 0});
        square->rect.SetPivot({0, 0});
        square->rect.SetPosition(at);
        square->rect.SetSizeDelta(size);
        square->Add<Area>()->SetTouchable(true);
        return square;
    }
    template <class T>
    Ref<T> Add(ObjectArg object, const char* name) {
        auto listener = object->template Add<T>();
        listener->name = name;
        return listener;
    }
    void Finger(Vec2 pixels, bool pressed, int id = 0) {
        // Each call is one frame, so two calls are never seen as one movement, and a tap takes two
        // frames.
        Input::FeedPointer(id, pixels, pressed);
        Frame();
    }
    // Pixels to a unit, about 2.51: a square of 100 units reaches to pixel 251.
    static constexpr float scale = 1080.0f / 430;
};

TEST_F(PointerTest, EachKindOfEventFindsItsOwnTaker) {
    auto list = Square(screen, {0, 0}, {400, 400});
    Add<Dragged>(list, "list");
    Add<Wheeled>(list, "list");
    auto cell = Square(list, {0, 0}, {100, 100});
    Add<Clicked>(cell, "cell");
    auto icon = Square(cell, {0, 0}, {50, 50});
    Add<Pressed>(icon, "icon");

    Finger({20, 20}, true);
    Finger({20, 20}, false);
    // The icon lies on top but hears only presses. The click goes up to the cell and the drag to
    // the list, each to the nearest ancestor that takes that kind.
    EXPECT_EQ(Told(), "icon:down list:maybe icon:up cell:click icon:exit ");
    Finger({20, 20}, true);
    Finger({20, 20}, false);
    EXPECT_EQ(Told(), "icon:down list:maybe icon:up cell:double icon:exit ");
    Input::FeedWheel({20, 20}, -1);
    Frame();
    EXPECT_EQ(Told(), "list:wheel down ");
    // A second's pause, so that the next press doesn't count as a further tap of the same series.
    Frame(1);
    Finger({20, 20}, true);
    // 200 units are about 502 pixels, far past the threshold. The list takes the drag, so the icon
    // loses its press before the drag begins.
    Finger({200 * scale, 20}, true);  // a drag: the press ends, no click follows even when it comes back
    EXPECT_EQ(Told(), "icon:down list:maybe icon:exit icon:up list:begin ");
    Finger({20, 20}, true);
    Finger({20, 20}, false);
    EXPECT_EQ(Told(), "list:end ");
}

TEST_F(PointerTest, ADragBeginsPastTheThreshold) {
    auto area = Square(screen, {0, 0}, {400, 400});
    auto dragged = Add<Dragged>(area, "a");
    Add<Pressed>(area, "a");
    Add<Clicked>(area, "a");
    Finger({100, 100}, true);
    Finger({109, 100}, true);
    // Nine pixels are the threshold itself and not yet past it; the tenth begins the drag.
    EXPECT_EQ(Told(), "a:down a:maybe ");
    Finger({110, 100}, true);
    EXPECT_EQ(Told(), "a:begin ");
    Finger({130, 120}, true);
    // The movement that begins the drag is also its first step, counted from the last position:
    // 110 - 109 = 1, then 20, makes 21. The nine pixels before are left out.
    EXPECT_EQ(dragged->way, (Vec2{21, 20}));
    Finger({130, 120}, false);
    EXPECT_EQ(Told(), "a:up a:end a:exit ");  // its own press lasts to the lift, and is no click

    dragged->useThreshold = false;
    Finger({100, 100}, true);
    // Without the threshold a single pixel is enough.
    Finger({101, 100}, true);
    EXPECT_EQ(Told(), "a:down a:maybe a:begin ");
}

TEST_F(PointerTest, WithoutADragTakerAClickNeedsTheSamePlace) {
    auto key = Square(screen, {0, 0}, {40, 40});
    Add<Pressed>(key, "key");
    Add<Clicked>(key, "key");
    Finger({50, 50}, true);
    Finger({90, 50}, true);
    Finger({90, 50}, false);
    // 40 pixels of movement are far past the threshold, but nobody takes drags here, so only the
    // place counts: the key reaches to about pixel 100.
    EXPECT_EQ(Told(), "key:down key:up key:click key:exit ");
    Finger({50, 50}, true);
    Finger({300, 50}, true);
    // Leaving the key brings the exit at once, while up waits for the lift and no click comes.
    EXPECT_EQ(Told(), "key:down key:exit ");
    Finger({300, 50}, false);
    EXPECT_EQ(Told(), "key:up ");
}

// It shrinks while it is held, or its list moves: the tap was meant for it all the same.
TEST_F(PointerTest, AFingerThatStaysTapsWhatItCameDownOn) {
    auto back = Square(screen, {0, 0}, {400, 400});
    Add<Clicked>(back, "back");
    auto key = Square(screen, {100, 100}, {40, 40});
    Add<Clicked>(key, "key");
    const auto tap = [&](Vec2 at, Vec2 lift, const std::function<void()>& meanwhile) {
        // The pause keeps the taps apart. Scale and position are put back because the step in
        // between may have changed them, but switching off is not undone here.
        Frame(1);
        key->rect.SetScale(1);
        key->rect.SetPosition({100, 100});
        Finger(at * scale, true);
        // The change comes after the press and before the next frame, while the finger is down.
        meanwhile();
        Finger(lift * scale, true);
        Finger(lift * scale, false);
        return Told();
    };
    // Shrinks towards the lower left corner: 40 units become 36, so the key ends at 136 and an
    // edge at 139.9 lies outside it.
    const auto shrink = [&] { key->rect.SetScale(0.9f); };
    for (const Vec2 edge : {Vec2{139.9f, 120}, {120, 139.9f}, {139.9f, 139.9f}, {100, 100}})
        EXPECT_EQ(tap(edge, edge, shrink), "key:click ") << edge.x << " " << edge.y;
    // Three units are about 7.5 pixels, within the threshold of nine. The eleven units of the next
    // line are about 28.
    EXPECT_EQ(tap({139, 120}, {142, 120}, shrink), "key:click ") << "a finger rolls a little";
    EXPECT_EQ(tap({139, 120}, {150, 120}, shrink), "") << "it has left";
    const Vec2 middle{120, 120};
    EXPECT_EQ(tap(middle, middle, [&] { key->rect.SetPosition({100, 200}); }), "key:click ");
    EXPECT_EQ(tap(middle, middle, [&] { key->SetActive(false); }), "") << "it has gone";
    // The helper doesn't switch the key on again, and without this the last case would pass for
    // the wrong reason.
    key->SetActive(true);
    // As by the menu of a long press, or by what another finger has opened
    EXPECT_EQ(tap(middle, middle, [&] { Square(screen, {0, 0}, {400, 400}); }), "") << "it was covered";
}

TEST_F(PointerTest, SwitchingOffAPressedObjectEndsItsPress) {
    auto key = Square(screen, {0, 0}, {40, 40});
    Add<Pressed>(key, "key");
    Add<Clicked>(key, "key");
    Finger({50, 50}, true);
    key->SetActive(false);
    // Back on before the next frame, yet the press is over: neither up nor click comes at the
    // lift. A finger has to come down anew.
    key->SetActive(true);
    Finger({50, 50}, false);
    EXPECT_EQ(Told(), "key:down ");
    Finger({50, 50}, true);
    key->Destroy();
    Finger({50, 50}, false);
    EXPECT_EQ(Told(), "key:down ");
}

TEST_F(PointerTest, TheTopmostTargetShieldsWhatLiesBehind) {
    auto back = Square(screen, {0, 0}, {100, 100}), front = Square(screen, {0, 0}, {100, 100});
    Add<Clicked>(back, "back");
    const auto tap = [&](Vec2 units) {
        // The first frame lays out what the test has just changed; the second lets a second pass,
        // so that the tap isn't taken for one meant for the earlier state.
        Frame();
        Frame(1);  // by now he has seen what has changed
        Finger(units * scale, true);
        Finger(units * scale, false);
        return Told();
    };
    EXPECT_EQ(tap({50, 50}), "");  // no handler, yet it shields
    auto group = front->Add<Group>();
    group->SetBlocksTouches(false);
    EXPECT_EQ(tap({50, 50}), "back:click ");
    // A disabled group has no say, so the front square shields again.
    group->SetEnabled(false);
    EXPECT_EQ(tap({50, 50}), "");
    front->Get<Area>()->SetTouchable(false);
    EXPECT_EQ(tap({50, 50}), "back:click ");

    // Clips and masks cut their children; turning and scaling move them.
    auto inside = Square(back, {80, 0}, {100, 100});
    Add<Clicked>(inside, "inside");
    // The inner square spans 80 to 180 and its parent ends at 100. Without a clip, a child can be
    // touched outside its parent.
    EXPECT_EQ(tap({150, 50}), "inside:click ");
    auto clip = back->Add<RectClip>();
    EXPECT_EQ(tap({150, 50}), "");
    // The clip cuts at 100, so 150 is lost but 90 still lies in both.
    EXPECT_EQ(tap({90, 50}), "inside:click ");
    clip->SetEnabled(false);
    inside->rect.SetScale(0.5f);
    // At half size it ends at 130. The clip is off by now, so the miss comes from the scale alone.
    EXPECT_EQ(tap({150, 20}), "");
    inside->rect.SetScale(0);
    // At scale zero it covers nothing, not even its own corner, and the touch goes on to the
    // square behind.
    EXPECT_EQ(tap({80, 0}), "back:click ");

    // A second root of higher order lies above everything.
    auto intro = Object::Create("Intro");
    intro->Add<Canvas>()->MakeRoot(32000, {430, 932});
    Add<Clicked>(Square(intro, {0, 0}, {10, 10}), "intro");
    EXPECT_EQ(tap({5, 5}), "intro:click ");
}

TEST_F(PointerTest, ButtonsInAGroupThatIsNotInteractiveOnlyShield) {
    auto card = Square(screen, {0, 0}, {100, 100});
    Add<Clicked>(card, "card");
    auto button = Square(card, {0, 0}, {100, 100})->Add<Button>();
    button->onClick = [] { told += "fired "; };
    Finger({50, 50}, true);
    Finger({50, 50}, false);
    // The button takes the click for itself, so the card below it stays silent.
    EXPECT_EQ(Told(), "fired ");
    EXPECT_EQ(Input::Selected(), Ref<Object>(&button->object()));
    auto group = screen->Add<Group>();
    group->SetInteractive(false);
    Finger({50, 50}, true);
    Finger({50, 50}, false);
    // A button that may not act still keeps the click from the card.
    EXPECT_EQ(Told(), "");
    Finger({50, 50}, true);
    // Whether a button listens is settled when the finger comes down, and switching the group on
    // afterwards doesn't revive the press.
    group->SetInteractive(true);
    Finger({50, 50}, false);
    EXPECT_EQ(Told(), "") << "it did not listen when the finger came down";
}

TEST_F(PointerTest, EveryFingerHasItsOwnPress) {
    auto page = Square(screen, {0, 0}, {430, 900});
    Add<Dragged>(page, "page");
    auto talk = Square(page, {0, 0}, {100, 100});  // push to talk: claims the drag, too
    Add<Pressed>(talk, "talk");
    Add<Dragged>(talk, "talk");
    Finger({700, 700}, true, 1);
    Finger({100, 100}, true, 2);
    // Pixel 700 is about 279 units and lies on the page alone; pixel 100 lies on the inner square,
    // whose own drag taker comes before the page's.
    EXPECT_EQ(Told(), "page:maybe talk:down talk:maybe ");
    EXPECT_EQ(Input::Touches(), (std::vector<Vec2>{{700, 700}, {100, 100}}));
    Finger({100, 200}, true, 2);
    Finger({700, 700}, false, 1);
    // The lift of the first finger is silent, as the page has no listener for presses and never
    // began a drag. The second finger's drag goes on untouched.
    EXPECT_EQ(Told(), "talk:begin ");
    Finger({100, 200}, false, 2);
    EXPECT_EQ(Told(), "talk:up talk:end talk:exit ");
    EXPECT_FALSE(Input::PointerPressed());
}

TEST_F(PointerTest, ThreeFingersAtOnceTapNothing) {
    Add<Clicked>(Square(screen, {0, 0}, {430, 900}), "page");
    const auto down = [&](int id) { Finger({100, 100}, true, id); };
    const auto up = [&](int id) { Finger({100, 100}, false, id); };
    // Each call is a frame of its own, so the fingers needn't land in the same one. It is enough
    // that the third comes down soon, before the first has lifted.
    down(1), down(2), down(3), up(1), up(2), up(3);
    EXPECT_EQ(Told(), "") << "the desktop has taken them";
    Frame(1);
    // Here the first has lifted before the third comes down, so there are never three at once.
    down(1), down(2), up(1), down(3), up(2), up(3);
    EXPECT_EQ(Told(), "page:click page:click page:click ") << "one after another";
    // After a second the two resting fingers no longer make a gesture of the third one's tap.
    down(1), down(2), Frame(1), down(3), up(3);
    EXPECT_EQ(Told(), "page:click ") << "the others rest";
}

TEST_F(PointerTest, TypedCharactersReachTheListenerOneByOne) {
    std::string heard;
    Input::ListenForText([&](const std::string& character) {
        heard += "[" + character + "]";
        // Stops listening from within its own call. The question mark fed along with this
        // character must then not reach it.
        if (character == "!") Input::ListenForText(nullptr);
    });
    struct Commands : Component {
        int escapes = 0;
        void OnUpdate() override { escapes += Input::KeyPressed(Key::Escape); }
    };
    auto commands = screen->Add<Commands>();
    // Two letters of two bytes each and a sign of four: the listener has to get whole characters
    // and not bytes.
    Input::FeedText("да👍");
    Input::FeedKey(Key::Backspace, true);
    Input::FeedKey(Key::Backspace, true);  // held: it repeats
    Input::FeedKey(Key::Backspace, false);
    Frame();
    // Special keys reach the listener as control characters, in the order in which they were fed,
    // and a key reported down again while held counts once more.
    EXPECT_EQ(heard, "[д][а][👍][\b][\b]");
    Input::FeedKey(Key::Escape, true);
    Input::FeedText("!?");
    Frame();
    EXPECT_EQ(heard, "[д][а][👍][\b][\b][\x1b][!]");
    EXPECT_EQ(commands->escapes, 0);  // the listener had it
    // The release makes the next report a fresh press and not a repetition.
    Input::FeedKey(Key::Escape, false);
    Input::FeedKey(Key::Escape, true);
    Frame();
    Frame();
    // Two frames have run, but a press counts in the first only, while the key still counts as
    // held in the second.
    EXPECT_EQ(commands->escapes, 1);
    EXPECT_TRUE(Input::KeyHeld(Key::Escape));
}

struct Closer : Component {
    void OnClick(PointerEvent&) override {
        object().Parent()->Destroy();
        // Uses nothing of the component itself, as the page and this object with it have just been
        // destroyed.
        told += "closed ";
    }
};

TEST_F(PointerTest, AClickMayDestroyItsOwnPage) {
    auto page = Square(screen, {0, 0}, {100, 100});
    auto button = Square(page, {0, 0}, {50, 50});
    button->Add<Closer>();
    Add<Pressed>(button, "b");
    Finger({20, 20}, true);
    Finger({20, 20}, false);
    // No exit follows, because the object that would hear it went with the page.
    EXPECT_EQ(Told(), "b:down b:up closed ");
    EXPECT_FALSE(page);
}

// What lies beneath the finger by the time it comes down again
class DoubleTapTest : public PointerTest {
  protected:
    // A button as large as the screen, in a row of a page or window
    Ref<Button> Show(ObjectArg page, const char* says, const char* row = "Row") {
        // The row holds the button as its only child, so a test can destroy and rebuild the row
        // while the page stays.
        auto holder = Square(page, {0, 0}, {400, 400});
        holder->SetName(row);
        auto object = Square(holder, {0, 0}, {400, 400});
        Object::Create("Words", object)->Add<Text>()->SetText(says);
        auto button = object->Add<Button>();
        // Keeps the pointer and not a copy of the text, so the caller's string has to outlive the
        // button. Literals do.
        button->onClick = [says] { told += says; };
        return button;
    }
    Ref<Object> Page() {
        // Each new page is added last and so lies above the earlier ones.
        auto page = Square(screen, {0, 0}, {400, 400});
        page->Add<ScrollView>();
        return page;
    }
    std::string Tap(float after, Vec2 units = {100, 100}) {
        // Passes the time in steps of a hundredth, so that changes are seen at their own moment
        // and not in one long frame. A time of 0 runs no frame here.
        for (; after > 0.01f; after -= 0.01f) Frame(0.01f);
        Finger(units * scale, true);
        Finger(units * scale, false);
        return Told();
    }
};

TEST_F(DoubleTapTest, MeansWhatWasThereBefore) {
    Show(Page(), "open");
    EXPECT_EQ(Tap(1), "open");
    EXPECT_EQ(Tap(0.1f), "open") << "nothing has come";

    const auto window = Page();
    Show(window, "pay");
    // The window came after the last tap and the next one follows a tenth of a second later, so it
    // was meant for the page below and is dropped.
    EXPECT_EQ(Tap(0.1f), "");
    // Six units aside still counts as the same place. The next tap, a hundred units away, is a new
    // intention and counts at once.
    EXPECT_EQ(Tap(0.2f, {106, 94}), "") << "nor the third";
    EXPECT_EQ(Tap(0, {100, 200}), "pay");
    EXPECT_EQ(Tap(0, {100, 200}), "pay") << "a stepper in it";
    window->Destroy();
    // Closing is treated like opening: the page now bare under the finger wasn't there at the last
    // tap.
    EXPECT_EQ(Tap(0.4f, {100, 200}), "") << "what lay below";
    EXPECT_EQ(Tap(0.1f, {100, 200}), "open") << "by now he has seen it";

    Frame(1.5f);
    Show(Page(), "answer");
    // The last tap is about 1.8 seconds old by now, but the page only 0.3, and its newness alone
    // is enough to drop this one.
    EXPECT_EQ(Tap(0.3f, {100, 200}), "") << "the server was slow";
    Input::FeedKey(Key::Escape, true);
    EXPECT_EQ(Tap(0, {100, 200}), "answer") << "a key lies between the two";
}

// "Done" of a keyboard does so as soon as it is touched, however long the finger stays.
TEST_F(DoubleTapTest, MeansWhatWasGoneBeforeTheFingerLifted) {
    Show(Page(), "page");
    const auto keyboard = Square(screen, {0, 0}, {400, 400});
    keyboard->Add<Closes>();
    Frame(1);
    Finger(Vec2{100, 100} * scale, true);
    EXPECT_FALSE(keyboard);
    // A quarter of a second with the finger resting. The page became visible at the touch, yet a
    // tap a tenth after the lift is still dropped.
    for (int i = 0; i < 25; i++) Frame(0.01f);
    Finger(Vec2{100, 100} * scale, false);
    EXPECT_EQ(Tap(0.1f), "");
    EXPECT_EQ(Tap(0.5f), "page");
}

TEST_F(DoubleTapTest, CountsOnWhatSaysTheSameInAPageBuiltAnew) {
    struct Case {
        const char *says, *row;
        bool counts;
    };
    // The button is rebuilt with the same words in the same row, with other words, and in another
    // row. Only the first counts at once, so both have to agree.
    for (auto& next : {Case{"+", "Row", true}, Case{"Buy for 5", "Row", false}, Case{"+", "Car 2", false}}) {
        const auto page = Page();
        const auto button = Show(page, "+");
        EXPECT_EQ(Tap(1), "+");
        // The parent is the row, so the page itself stays.
        button->object().Parent()->Destroy();
        Show(page, next.says, next.row);
        EXPECT_EQ(Tap(0.1f), next.counts ? next.says : "") << next.says << " in " << next.row;
        Frame(1);
    }
    const auto page = Page();
    const auto button = Show(page, "Bid 5");
    EXPECT_EQ(Tap(1), "Bid 5");
    button->object().GetInside<Text>()[0]->SetText("Bid 6");
    // Lets the new words be seen before the row is rebuilt, so that the rebuilt button is compared
    // with them and not with the old ones.
    Frame();
    button->object().Parent()->Destroy();
    Show(page, "Bid 6");
    EXPECT_EQ(Tap(0.1f), "Bid 6") << "it had counted before";
    // Now the page goes as well, and the same words in the same row no longer help.
    page->Destroy();
    Show(Page(), "Bid 6");
    EXPECT_EQ(Tap(0.1f), "") << "another question with the same answer";
}

TEST_F(DoubleTapTest, PaysOnce) {
    const auto button = Show(Page(), "");
    // The handler reports that its tap has done something final. The next tap within a short time
    // is dropped, although the button is unchanged, and the one after it counts again.
    button->onClick = [] { told += "paid ", Input::TapHasActed(); };
    EXPECT_EQ(Tap(1), "paid ");
    EXPECT_EQ(Tap(0.2f), "");
    EXPECT_EQ(Tap(0.1f), "paid ") << "who buys one after another goes on soon";
    button->onClick = [] { told += "0"; };
    EXPECT_EQ(Tap(1), "0");
    // Called outside a handler it belongs to no tap, so the next one isn't held back.
    Input::TapHasActed();  // an answer to something else
    EXPECT_EQ(Tap(0.1f), "0");
}

TEST_F(DoubleTapTest, LeadsOutOfTwoWindowsAndLosesNoLetter) {
    for (const char* leaves : {"chat ", "app "}) {
        const auto window = Page();
        // The button itself is named here. The second window comes right after a tap in the same
        // place, where "pay" was refused, and yet this one counts.
        Show(window, leaves)->object().SetName("Back");
        EXPECT_EQ(Tap(0.1f), leaves);
        window->Destroy();
    }
    Add<Clicked>(Square(screen, {0, 0}, {400, 400}), "field");
    EXPECT_EQ(Tap(1), "field:click ");
    const auto map = Page();
    Add<Clicked>(map, "map");
    // A map that opens over the field swallows the tap too, even 0.35 seconds later.
    EXPECT_EQ(Tap(0.35f), "");
    map->Destroy();
    Frame(1);
    EXPECT_EQ(Tap(1), "field:click ");
    Add<Pressed>(Square(Page(), {0, 0}, {400, 400}), "key");
    // A dropped tap leaves out the press as well as the click, and the next arrives whole, with
    // down, up and exit.
    EXPECT_EQ(Tap(0.2f), "");
    EXPECT_EQ(Tap(0.1f), "key:down key:up key:exit ");
}

class ScrollTest : public PointerTest {
  protected:
    void SetUp() override {
        PointerTest::SetUp();
        auto area = Square(screen, {0, 0}, {430, 500});
        area->Add<RectClip>();
        content = Object::Create("Content", area);
        // Hung from the upper edge and pivoted there, the content has y = 0 at its top, and y
        // grows as it is scrolled. 2000 units in a view of 500 leave a range of 1500.
        content->rect.SetAnchors({0, 1}, {1, 1});
        content->rect.SetPivot({0.5f, 1});
        content->rect.SetPosition({0, 0});
        content->rect.SetSizeDelta({0, 2000});
        view = area->Add<ScrollView>();
        view->content = content;
        view->wheelStep = 40;
    }
    float Y() const { return content->rect.Position().y; }
    void Settle() {
        // Enough frames for a glide or a spring to come to rest.
        for (int i = 0; i < 600; i++) Frame();
    }
    Ref<Object> content;
    Ref<ScrollView> view;
};

TEST_F(ScrollTest, TheContentFollowsTheFingerAndGlidesOn) {
    // Measured from the lower end of the content, 1500 to 2000 is just the part that shows at the
    // start.
    auto button = Square(content, {0, 1500}, {430, 500});
    Add<Pressed>(button, "button");
    Add<Clicked>(button, "button");
    Finger({500, 500}, true);
    // 25.12 pixels are 10 units, so ten steps make 100. The first is already past the threshold of
    // nine pixels, so none of the way is lost.
    for (int i = 1; i <= 10; i++) Finger({500, 500 + i * 25.12f}, true);  // up by 100 units
    EXPECT_NEAR(Y(), 100, 0.5);
    // The press ends as the drag begins; the lift brings nothing more.
    EXPECT_EQ(Told(), "button:down button:up button:exit ");
    Finger({500, 751.2f}, false);
    EXPECT_EQ(Told(), "");
    EXPECT_GT(view->velocity.y, 300);
    Settle();
    const float rest = Y();
    EXPECT_GT(rest, 200);
    // Exactly zero and not merely small: the glide does come to an end.
    EXPECT_EQ(view->velocity, Vec2{});
    Finger({500, 500}, true);
    Finger({500, 500}, false);
    EXPECT_EQ(Y(), rest);  // a tap moves nothing
}

TEST_F(ScrollTest, ATapThatStopsItPressesNothing) {
    Add<Clicked>(Square(content, {0, 0}, {430, 2000}), "row");
    const auto tap = [&](int finger = 0) {
        Finger({500, 500}, true, finger);
        Finger({500, 500}, false, finger);
        return Told();
    };
    const auto drag = [&] {
        Finger({500, 500}, true);
        for (int i = 1; i <= 10; i++) Finger({500, 500 + i * 25.12f}, true);
    };
    drag();
    // The first finger still holds the content, so nothing glides and the second finger's tap is
    // an ordinary one.
    EXPECT_EQ(tap(1), "row:click ") << "the other finger holds it";
    Finger({500, 751.2f}, false);

    drag();
    Finger({500, 751.2f}, false);
    Frame();
    // The finger was lifted while moving, so this tap catches a gliding content. It stops the
    // glide and is used up by that; the next one reaches the row.
    EXPECT_EQ(tap(), "");
    EXPECT_EQ(view->velocity, Vec2{});
    EXPECT_EQ(tap(), "row:click ");
}

// As while a page that was built anew grows back.
struct Holder : Component {
    Vec2 place;
    // Puts the content back after each layout, so the spring pulls without end and never gets its
    // way.
    void OnLaidOut() override { object().rect.SetPosition(place); }
};

TEST_F(ScrollTest, WhatIsHeldAgainstItsSpringListens) {
    Add<Clicked>(Square(content, {0, 0}, {430, 2000}), "row");
    content->Add<Holder>()->place = {0, 1700};  // 200 past the lower end
    for (int i = 0; i < 5; i++) Frame();
    // Makes sure that the spring has given the view a speed. Without one the tap would prove
    // nothing, as what is told apart here is speed and real movement.
    ASSERT_GT(std::abs(view->velocity.y), 100);
    Finger({500, 1000}, true);
    Finger({500, 1000}, false);
    EXPECT_EQ(Told(), "row:click ");
}

TEST_F(ScrollTest, AnEndGivesWayAndSpringsBack) {
    Finger({500, 1000}, true);
    Finger({500, 1000 - 300 * scale}, true);  // 300 past the upper end
    // The further the pull, the less it gives: 300 * 0.55 / 500 = 0.33, and (1 - 1 / 1.33) * 500
    // is about 124 units. It nears the view's height but never reaches it.
    const float shown = -(1 - 1 / (300 * 0.55f / 500 + 1)) * 500;
    EXPECT_NEAR(Y(), shown, 0.5);
    Finger({500, 1000 - 300 * scale}, false);
    float before = Y();
    for (int i = 0; i < 60; i++) {
        Frame();
        // Each frame brings the content closer to the end or leaves it, and never carries it
        // beyond 0.
        EXPECT_GE(Y(), before);  // never swings past
        EXPECT_LE(Y(), 0);
        before = Y();
    }
    Settle();
    EXPECT_NEAR(Y(), 0, 0.01);

    view->elastic = false;
    Finger({500, 1000}, true);
    Finger({500, 100}, true);
    // 900 pixels would be about 358 units. Without the spring the content stays at its end even
    // while the finger pulls.
    EXPECT_NEAR(Y(), 0, 0.01);
}

// Takes the drag in place of the view and passes it on, so the view depends on this component for
// the end of the drag.
struct HandsOver : Component {
    Ref<ScrollView> to;
    void OnBeginDrag(PointerEvent& event) override { to->OnBeginDrag(event); }
    void OnDrag(PointerEvent& event) override { to->OnDrag(event); }
    void OnEndDrag(PointerEvent& event) override { to->OnEndDrag(event); }
};

TEST_F(ScrollTest, ADragHandedOverBySomethingThatVanishesEndsToo) {
    auto field = Square(content, {0, 1500}, {430, 500});
    field->Add<HandsOver>()->to = view;
    Finger({500, 900}, true);
    Finger({500, 400}, true);  // past the upper end
    // 500 pixels are about 199 units, which the resistance turns into about 90.
    EXPECT_LT(Y(), -50);
    field->Destroy();
    // Nobody is left to pass on the end of the drag. The view has to notice by itself, or it would
    // stay pulled out of its range.
    Finger({500, 400}, false);
    Settle();
    EXPECT_NEAR(Y(), 0, 0.01);
    Finger({500, 400}, true);
    Finger({500, 900}, true);
    // The view takes a new drag as usual: about 199 units upwards from the end.
    EXPECT_GT(Y(), 150);
}

TEST_F(ScrollTest, TheWheelAndCodeKeepToTheRange) {
    Input::FeedWheel({500, 500}, -3);
    Frame();
    // Three notches downwards at 40 units each. The 30 back would be 1200, and the content stops
    // at 0.
    EXPECT_EQ(Y(), 120);
    Input::FeedWheel({500, 500}, 30);
    Frame();
    EXPECT_EQ(Y(), 0);
    // Normalized counts from below: 1 is the upper end at y = 0, and 0 the lower one at y = 1500.
    EXPECT_EQ(view->Normalized().y, 1);
    view->SetNormalized({0, 0});
    EXPECT_EQ(Y(), 1500);
    EXPECT_EQ(view->Range().y, 1500);
    content->rect.SetHeight(300);  // shorter than the view: back to where its pivot puts it
    Settle();
    EXPECT_NEAR(Y(), 0, 0.01);
    // Hides the string of the same name and counts the reports: a content at rest must send none,
    // though 600 frames go by.
    int told = 0;
    view->moved.Add([&](Vec2) { told++; });
    Settle();
    EXPECT_EQ(told, 0);
}

TEST_F(ScrollTest, APlaceSetBeforeTheLayoutHoldsThroughIt) {
    content->Add<LineGroup>();
    content->Add<SizeFitter>();
    auto row = Wants(content, {10, 1000});
    Frame();
    row->Destroy();
    for (int i = 0; i < 4; i++) Wants(content, {10, 500});
    // The layout still knows only the old row of 1000, which would allow 500 at most. The four new
    // ones make 2000 and allow 1500, so 1400 is right only after the next layout and must not be
    // cut down before it.
    content->rect.SetPosition({0, 1400});
    Frame();
    EXPECT_EQ(Y(), 1400);
}

}  // namespace
