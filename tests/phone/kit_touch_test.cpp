// What widgets do under a finger, and in time.
#include <cmath>

#include "Engine/ScrollView.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Kit/PressFx.h"
#include "UI/Kit/ScrollKeep.h"
#include "UI/Kit/SignaturePad.h"
#include "kit_stage.h"

using namespace Engine;

// Touches widgets on the stage and lets time pass in steps of a sixtieth of a second. The stage's
// Drag and Tap turn a place within an object into pointer positions, reading its rect as it is at
// that moment, so a frame has to pass after building and before the first touch. What the finger
// did is then read from the callbacks, or from the positions of what was moved.
TEST_F(KitStage, AButtonRunsItsActionOnlyWhileEnabled) {
    Ui ui = Build();
    int taps = 0;
    auto on = ui.Button("Да", [&] { taps++; });
    // The disabled button would add 10, so the total tells which of them ran: 11 would mean both.
    auto off = ui.Button("Нет", [&] { taps += 10; }, {.enabled = false});
    Frame();
    Tap(on);
    Tap(off);
    EXPECT_EQ(taps, 1);
}

TEST_F(KitStage, AHeldButtonShrinksAndComesBack) {
    auto button = Build().Button("Держи", {});
    Frame();
    Rect& rect = button->object().rect;
    // The pointer is fed in pixels, hence the scale factor. The finger is left down, which Tap
    // cannot do.
    Input::FeedPointer(0, rect.CenterInWorld() * U::RootCanvas(page)->ScaleFactor(), true);
    Wait(0.5f);
    EXPECT_NEAR(rect.Scale().x, 0.95f, 0.002f);
    Wait(2);  // a forgotten finger
    EXPECT_NEAR(rect.Scale().x, 1, 0.002f);
    // The input is shared by the whole program, so the finger is lifted here and does not stay
    // down for the next test.
    Input::FeedPointer(0, {}, false);
    Frame();
}

TEST_F(KitStage, ASliderReportsTheTouchedPoint) {
    float value = -1;
    Build().Slider(0.5f, [&](float v) { value = v; });
    Frame();
    auto track = page->FindDeep("Track");
    // Touching is enough; the value is reported without a move.
    Drag(track, {0.75f, 0.5f}, {});
    EXPECT_NEAR(value, 0.75f, 0.01f);
    // From the middle the finger goes 660 units to the right, far beyond the track, and the value
    // stops at exactly 1.
    Drag(track, {0.5f, 0.5f}, {{60, 0}, {600, 0}});
    EXPECT_EQ(value, 1);
    Drag(page->FindDeep("Knob"), {0.9f, 0.8f}, {{-600, 0}});  // where it stands out from the track
    EXPECT_EQ(value, 0);
}

// A finger is larger than one word, and what lies beside it keeps its own touches.
TEST_F(KitStage, ALinkListensAsFarAsAFingerReaches) {
    Ui ui = Build();
    int opened = 0, pressed = 0;
    ui.Button("Выше", [&] { pressed++; });
    ui.Section("История", "Все", [&] { opened++; });
    ui.Button("Ниже", [&] { pressed++; });
    Frame();
    const auto link = page->Find("Section")->Children().back().get();
    const auto above = page->Children().front().get(), below = page->Children().back().get();
    const float height = link->rect.Height();
    // Places are shares of the object's size, so 9 / height is 9 units: this touch and the next
    // land that far outside the link, on opposite sides.
    Drag(link, {0.5f, 1 + 9 / height}, {});
    Drag(link, {0.5f, -9 / height}, {});
    EXPECT_EQ(opened, 2);
    // These points lie just inside the buttons, at the edges that face the section, where the
    // wider reach of the link must not take the touch from them.
    Drag(above, {0.97f, 0.02f}, {});
    Drag(below, {0.97f, 0.98f}, {});
    EXPECT_EQ(pressed, 2);
}

TEST_F(KitStage, ASearchFieldIsEmptiedByItsCross) {
    // Both begin as "?", so an empty string later proves that the callback was called with one.
    std::string changed = "?", ended = "?";
    auto field = Build().Input("Поиск", "", [&](const std::string& s) { changed = s; }, {.icon = Ic::Search});
    field->onEndEdit = [&](const std::string& s) { ended = s; };
    auto cross = page->FindDeep("ClearHit");
    EXPECT_FALSE(cross->ActiveSelf());
    // Text set by code is reported as a change too, and brings out the cross.
    field->SetText("Лада");
    EXPECT_EQ(changed, "Лада");
    EXPECT_TRUE(cross->ActiveSelf());
    Frame();
    Tap(cross);
    // The sum is empty only if all three are: the text, the last reported change and the reported
    // end of editing.
    EXPECT_EQ(field->GetText() + changed + ended, "");
    EXPECT_FALSE(cross->ActiveSelf());
}

TEST_F(KitStage, AFieldShowsAsMuchOfALongValueAsItHoldsInOneLine) {
    std::string address = "Московская область, Подольск, улица Большая Серпуховская, дом 43";
    auto field = Build().Input("Адрес", address, {}, {.limit = 100});
    Frame();
    std::string shown = field->text->GetText();
    EXPECT_GT(shown.size(), 20u);
    // What is shown is a plain beginning of the address with no ellipsis added, while the field
    // itself keeps the whole value.
    EXPECT_TRUE(address.starts_with(shown));
    EXPECT_LE(field->text->PreferredWidth(), field->text->object().rect.Width());
    EXPECT_EQ(field->GetText(), address);
}

TEST_F(KitStage, ALiveValueThatFailsStopsAlone) {
    Ui ui = Build();
    int failed = 0, counted = 0;
    ui.Live([&] {
        failed++;
        // The exception must not leave the frame. This value is not asked again after it, hence
        // the count of 1, while its neighbour goes on.
        throw std::runtime_error("gone");
    });
    ui.Live([&] { counted++; });
    Wait(1.1f);
    EXPECT_EQ(failed, 1);
    EXPECT_GE(counted, 4);
}

TEST_F(KitStage, ACarouselLeavesVerticalDragsToThePage) {
    page->Get<SizeFitter>()->SetFit(false, true);
    auto scroll = page->Parent()->Add<ScrollView>();
    // The screen becomes the window and the page its content, so that two scrolling areas lie one
    // inside the other.
    scroll->content = page;
    auto strip = Build().Carousel(100);
    for (int i = 0; i < 9; i++) U::LE(U::New("Item", strip), 100, 100);
    // Makes the page higher than the 932 of the window; otherwise it would have nowhere to scroll.
    U::LE(U::New("Rest", page), 2000);
    Frame();
    // Mostly sideways: the strip takes the drag, and the page ignores the 10 units of height in
    // it.
    Drag(strip->Parent(), {0.5f, 0.5f}, {{-30, 10}, {-60, 0}});
    float x = strip->rect.Position().x, y = page->rect.Position().y;
    EXPECT_LT(x, -20);
    EXPECT_NEAR(y, 0, 0.5f);
    // The strip may still be coasting, so its place is noted only once it has come to rest.
    Wait(3);
    x = strip->rect.Position().x;
    Drag(strip->Parent(), {0.5f, 0.5f}, {{10, 30}, {0, 60}});
    EXPECT_GT(page->rect.Position().y, 20);
    EXPECT_NEAR(strip->rect.Position().x, x, 0.5f);
}

TEST_F(KitStage, ARebuiltListStaysWhereItWas) {
    auto scroll = page->Parent()->Add<ScrollView>();
    scroll->content = page;
    // The page is still empty and cannot be scrolled to 500. The wish is held until content
    // arrives, and then limited to the 300 there is.
    ScrollKeep::On(scroll, page, 500);
    Frame();
    U::LE(U::New("Rest", page), page->Parent()->rect.Height() + 300);  // only 300 taller than the window
    Frame();
    EXPECT_NEAR(page->rect.Position().y, 300, 0.5f);
}

TEST_F(KitStage, APhotoFillsItsFrameUndistorted) {
    auto frame = U::New("Photo", page);
    U::LE(frame, {.h = 199});
    auto image = frame->Add<TextureImage>();
    image->SetTexture(Texture::Create({4, 4, std::vector<uint8_t>(64)}));
    frame->Add<CoverFit>();
    Frame();
    // The frame is 398 by 199, twice as wide as high, and the picture is square. Its full width is
    // used with the middle half of its height, from 0.25 to 0.75.
    EXPECT_EQ(image->Window(), (Box{0, 0.25f, 1, 0.5f}));
}

TEST_F(KitStage, ASignatureIsInkThatCanBeKept) {
    auto box = U::New("Pad", page);
    U::LE(box, {.h = 170});
    auto pad = box->Add<SignaturePad>();
    pad->object().Get<TextureImage>()->SetTouchable(true);
    Frame();
    Tap(box);
    EXPECT_EQ(pad->Length(), 0);
    Drag(box, {0.2f, 0.5f}, {{20, 5}, {100, -10}});
    // The two moves are about 20.6 and 100.5 units long, 121.1 together.
    EXPECT_GT(pad->Length(), 120);
    auto kept = SignaturePad::Decode(pad->Encode());
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->Width(), SignaturePad::W);

    // A string that holds no picture must give an empty result, not an exception.
    for (const char* broken : {"", "не подпись", "AAAA", "iVBORw0KGgoAAAANSUhEUgAAAAEAAAAB"})
        EXPECT_FALSE(SignaturePad::Decode(broken)) << broken;
}
