/*
 * Puts the mentor into a layer of the phone: a dock with portrait, words and buttons, a small head
 * for the corner, and a spotlight that darkens what surrounds a target. Build makes the parts and
 * Show gives them a new line. Place does the work of each frame: it writes letters, moves the
 * face, lights the target and then sends the dock out of its way. ShowParts chooses between dock
 * and corner. The state is shared by the whole namespace, so there is one mentor at a time, and
 * Show, ShowParts and Place need the parts built.
 */
#include "UI/Tutor/Mentor.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Tutor/RuzuVoice.h"
#include "UI/Ui.h"

using namespace Engine;

namespace Mentor {
namespace {

constexpr Color Gold = U::Hex("#FFC93C"), Ink{0.035f, 0.045f, 0.07f, 0.96f}, Dark{0.12f, 0.08f, 0.02f, 1};
constexpr float DockH = 172, CardH = 146, TextLeft = 138, SaysHeight = 71;
constexpr float LettersPerSecond = 36, FadePerSecond = 4, Margin = 8, Edge = 4;
// Stands for "no position yet": PlaceDock then jumps to its goal instead of gliding there.
constexpr float Unplaced = -9999;

// Handles to what Build made. Teardown empties them together, and Built() and Owns() test them for
// that.
struct Parts {
    ObjectRef dock, mini, spot, ring, hand, next, wait, soundOff;
    std::array<ObjectRef, 4> dims;  // below, above, left and right of the target
    Ref<Image> face, miniFace;
    Ref<Text> says, who, nextText;
    Ref<Group> light;
};
Parts parts;
std::string line;
float typed = 0;  // letters of it that are written
float alpha = 0;  // of the spotlight
float dockY = Unplaced;
double blinkAt = 0, blinkTill = 0, mouthAt = 0;
bool mouthOpen = false, folded = false;
// The target that the last Place could light, or nothing; Asks() goes by it.
ObjectRef lit;

// The face --------------------------------------------------------------------------------------------------

SpritePtr Picture(const char* name) { return Art::Shipped("VendaroBrand/" + std::string(name)); }

// Without the shipped picture a golden wrench takes its place, so the portrait is never empty.
Ref<Image> FaceInto(ObjectArg parent) {
    const auto idle = Picture("ruzu_idle");
    auto face = U::Sprite(parent, idle ? idle : Icons::Get(Ic::Wrench), idle ? White : Gold, "Face");
    U::Stretch(face);
    return face;
}

// Mouth and blink run on timers of their own. The mouth flips after 0.08 seconds plus a random
// part; a blink lasts 0.13 seconds and the next is at least 2.4 away. An open mouth wins over a
// blink.
void AnimateFace() {
    const double now = Clock::Now();
    const bool talking = !folded && (RuzuVoice::Talking() || Typing());
    auto& random = Random::Shared();
    if (now >= mouthAt) {
        mouthAt = now + 0.08 + 0.08 * random.Sample();
        // Flips while he talks and falls shut at the next beat once he has stopped.
        mouthOpen = talking && !mouthOpen;
    }
    if (now >= blinkAt) {
        blinkTill = now + 0.13;
        blinkAt = now + 2.4 + 2.8 * random.Sample();
    }
    const auto picture = Picture(mouthOpen ? "ruzu_talk" : now < blinkTill ? "ruzu_blink" : "ruzu_idle");
    if (!picture) return;
    // The sprite is set only when it differs, as this runs in every frame.
    for (auto& face : {parts.face, parts.miniFace})
        if (face && face->GetSprite() != picture) face->SetSprite(picture);
}

// The card --------------------------------------------------------------------------------------------------

ObjectRef RoundButton(ObjectArg card, const char* name, Ic icon, Vec2 place, float size, Action tap) {
    auto button = U::Img(card, White.WithAlpha(0.08f), size / 2, name);
    U::Place(button, 0, 0, place.x, place.y, size, size);
    U::Stretch(U::Sprite(button, Icons::Get(icon), White.WithAlpha(0.85f)), 6, 6, 6, 6);
    U::Clickable(button, std::move(tap));
    return &button->object();
}

// Switching on speaks the current line at once, even if it has long been written.
void SwitchSound() {
    RuzuVoice::SetOn(!RuzuVoice::On());
    parts.soundOff->SetActive(!RuzuVoice::On());
    if (RuzuVoice::On()) RuzuVoice::Speak(line);
}

void BuildTexts(ObjectArg card) {
    parts.who = U::TxtW(card, "", 11, Gold, Align::UpperLeft, U::Wt::Bold);
    parts.who->SetWrap(false);
    U::Stretch(parts.who, TextLeft, 12, 44, 118);
    parts.says = U::TxtW(card, "", 13, White, Align::UpperLeft, U::Wt::Medium);
    parts.says->SetCutOff(true);
    // Leaves 146 - 30 - 71 = 45 units below the words, which clears the buttons: they reach up to
    // 10 + 30 = 40.
    U::Stretch(parts.says, TextLeft, 30, 14, CardH - 30 - SaysHeight);
}

void BuildButtons(ObjectArg card, const Taps& taps) {
    auto fold = RoundButton(card, "Fold", Ic::Minus, {0, 0}, 26, taps.fold);
    // RoundButton places from the lower left corner; this one belongs in the upper right, so it is
    // placed again.
    U::Place(fold, 1, 1, -10, -9, 26, 26);
    auto sound = RoundButton(card, "Sound", Ic::Sound, {TextLeft, 10}, 30, SwitchSound);
    parts.soundOff = U::Stretch(U::Sprite(sound, Icons::Get(Ic::Cross), Signal::Red, "Off"), 4, 4, 4, 4);
    parts.soundOff->SetActive(!RuzuVoice::On());

    auto plan = U::Place(U::Img(card, White.WithAlpha(0.08f), 15, "Plan"), 0, 0, 174, 10, 58, 30);
    U::Stretch(U::TxtW(plan, "План", 12, White.WithAlpha(0.85f), Align::MiddleCenter, U::Wt::SemiBold));
    U::Clickable(plan, taps.plan);

    parts.next = U::Place(U::Img(card, Gold, 15, "Next"), 1, 0, -12, 10, 128, 30);
    parts.nextText =
        U::TxtW(parts.next, "", 13, Color{0.1f, 0.07f, 0.02f, 1}, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(parts.nextText);
    U::Clickable(parts.next, taps.next);

    // Lies exactly where the next button does; Show() turns on one of the two.
    parts.wait = U::Place(U::New("Wait", card), 1, 0, -12, 10, 128, 30);
    auto dot = U::Place(U::Img(parts.wait, Gold, 4, "Dot"), 0, 0.5f, 6, 0, 8, 8);
    dot->Add<Pulse>();
    auto text = U::TxtW(parts.wait, "жду, пока сделаете", 11, Gold.WithAlpha(0.9f), Align::MiddleLeft,
                        U::Wt::SemiBold);
    text->SetWrap(false);
    U::Stretch(text, 20, 0, 0, 0);
}

void BuildDock(ObjectArg layer, const Taps& taps) {
    parts.dock = U::New("Ruzu", layer);
    parts.dock->rect.SetAnchors({0, 0}, {1, 0});
    parts.dock->rect.SetPivot({0.5f, 0});
    // As wide as the layer less 8 units on each side. It is higher than the card, because the
    // portrait rises above it.
    parts.dock->rect.SetSizeDelta({-16, DockH});
    U::Isolate(parts.dock);

    auto card = U::BottomStrip(U::Img(parts.dock, Ink, 24, "Card"), 0, CardH);
    auto glow = U::Sprite(card, Art::Glow(), Gold.WithAlpha(0.1f), "Glow", false);
    U::Place(glow, 1, 1, 60, 70, 260, 200);
    Ui::Border(card, 24, 0.5f);
    // An impatient tap on the card writes out the rest of the line.
    U::Clickable(card, FinishTyping, false);

    auto portrait = U::Place(U::New("Portrait", parts.dock), 0, 0, -8, 0, 152, 152);
    U::Place(U::Sprite(portrait, Art::Glow(), Gold.WithAlpha(0.26f), "Halo", false), 0.5f, 0.5f, 0, 16, 200,
             200);
    parts.face = FaceInto(portrait);
    U::Clickable(portrait, taps.face);
    BuildTexts(card);
    BuildButtons(card, taps);
}

void BuildMini(ObjectArg layer, Action unfold) {
    auto rim = U::Place(U::Img(layer, Gold, 30, "RuzuMini"), 1, 0, -12, 100, 60, 60);
    parts.mini = rim;
    auto inside = U::Stretch(U::Img(rim, Ink, 27, "In"), 3, 3, 3, 3);
    // Cuts the 160 unit picture down to the 54 units inside the rim, so that a part of it fills
    // the circle.
    inside->Add<Mask>();
    parts.miniFace = FaceInto(U::Place(U::New("Crop", inside), 0.5f, 0.5f, 0, -13, 160, 160));
    auto dot = U::Place(U::Img(rim, U::Hex("#EF4444"), 7, "Dot"), 1, 1, -1, -1, 14, 14);
    dot->Add<Pulse>();
    U::Clickable(rim, std::move(unfold));
    rim->SetActive(false);
}

// Takes the largest of four sizes at which the whole line fits; if none does, it stays at 10. The
// text has to be set in full to be measured, which is why Show() empties it afterwards.
void Fit() {
    const float there = parts.says->object().rect.Height();
    // A height under 10 means that the card has not been laid out yet; then the planned height
    // counts.
    const float room = there < 10 ? SaysHeight : there;
    for (const int size : {13, 12, 11, 10}) {
        parts.says->SetSize(size);
        parts.says->SetText(line);
        if (parts.says->PreferredHeight() <= room) return;
    }
}

// Keeps fractions of letters, so the pace does not hang on the frame rate: at 60 frames a second
// each adds 0.6. Length and Cut count letters, not the bytes of a string in which a Cyrillic
// letter takes two.
void Write() {
    const auto length = static_cast<float>(Strings::Length(line));
    if (typed >= length) return;
    typed = std::min(length, typed + LettersPerSecond * Clock::Delta());
    parts.says->SetText(Strings::Cut(line, static_cast<int32_t>(typed)));
}

// The spotlight --------------------------------------------------------------------------------------------

void BuildSpot(ObjectArg layer) {
    parts.spot = U::Stretch(U::New("RuzuSpot", layer));
    U::Isolate(parts.spot);
    auto centred = [](ObjectRef object, Vec2 pivot) {
        object->rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        object->rect.SetPivot(pivot);
        return object;
    };
    // The dims hang by their lower left corner and ring and hand by their middle; Light() gives
    // its coordinates accordingly.
    for (auto& dim : parts.dims)
        dim = centred(&U::Img(parts.spot, Color{0.01f, 0.015f, 0.03f, 0.62f}, 0, "Dim")->object(), {0, 0});
    parts.ring = centred(&U::Img(parts.spot, Clear, 16, "Ring")->object(), {0.5f, 0.5f});
    U::Stretch(U::Sprite(parts.ring, Art::Glow(), Gold.WithAlpha(0.42f), "Glow", false), -28, -28, -28, -28);
    auto border = U::Sprite(parts.ring, Art::RoundBorder(), Gold, "Border", false);
    border->SetMode(Image::Mode::Sliced);
    border->SetMultiplier(Art::RoundPx / 16);
    U::Stretch(border);
    parts.hand = centred(&U::Img(parts.spot, Gold, 23, "Hand")->object(), {0.5f, 0.5f});
    parts.hand->rect.SetSizeDelta({46, 46});
    U::Stretch(U::Sprite(parts.hand, Icons::Get(Ic::Hand), Dark), 9, 9, 9, 9);
    parts.light = parts.spot->GetOrAdd<Group>();
    // The dims cover the screen around the target but must let touches through, or the player
    // could not use what lies beneath.
    parts.light->SetBlocksTouches(false);
    parts.light->SetInteractive(false);
    parts.spot->SetActive(false);
}

void Set(ObjectRef object, float x, float y, float w, float h) {
    object->rect.SetPosition({x, y});
    // A target that reaches past the screen's edge would give a strip a negative size; it gets
    // none instead.
    object->rect.SetSizeDelta({std::max(0.0f, w), std::max(0.0f, h)});
}

// Both rectangles in the space of the spotlight, whose origin is the middle of the screen. Gives the target
// with the hand that points at it.
Box Light(const Box& t, const Box& screen) {
    // Below and above run across the full width, left and right only along the target, so no
    // strips overlap and darken twice. With a screen from -400 to 400 and a target from 100 to 160
    // the lower one is 500 high and the upper one 240.
    Set(parts.dims[0], screen.x, screen.y, screen.w, t.y - screen.y);
    Set(parts.dims[1], screen.x, t.Top(), screen.w, screen.Top() - t.Top());
    Set(parts.dims[2], screen.x, t.y, t.x - screen.x, t.h);
    Set(parts.dims[3], t.Right(), t.y, screen.Right() - t.Right(), t.h);

    const auto now = static_cast<float>(Clock::Now());
    const float pulse = 1 + 0.035f * std::sin(5 * now), bob = 6 * std::sin(6 * now);
    const Vec2 middle = t.Center();
    Set(parts.ring, middle.x, middle.y, t.w * pulse, t.h * pulse);
    // On a screen from -400 to 400 this holds for middles below -160, where a hand under the
    // target would have little room.
    const bool low = middle.y < screen.y + 0.3f * screen.h;  // then the hand points down at it
    parts.hand->rect.SetPosition({std::clamp(middle.x + 0.22f * t.w, screen.x + 30, screen.Right() - 30),
                                  low ? t.Top() + 30 + bob : t.y - 30 - bob});
    parts.hand->rect.SetRotation(low ? 180 : 0);
    // The hand's middle is 30 beyond the target's edge and half its size is 23. The box returned
    // grows by that on the hand's side, so the dock keeps clear of the hand too.
    constexpr float hand = 53;
    return {t.x, low ? t.y : t.y - hand, t.w, t.h + hand};
}

bool Ours(const Object& child) {
    return &child == parts.dock.Get() || &child == parts.mini.Get() || &child == parts.spot.Get();
}

// What lies in the overlay beside him: a sheet, an alert, an open folder. Toasts do not count.
bool Other(const std::unique_ptr<Object>& child) {
    return child->ActiveSelf() && !Ours(*child) && child->Name() != "Toast";
}
bool OverlayBusy() { return std::ranges::any_of(Phone::I->overlay->Children(), Other); }
bool Covered() {  // by one of them
    // Later children lie on top, so the search starts at the dock; Other() leaves out the dock
    // itself.
    return std::ranges::any_of(Phone::I->overlay->Children() | std::views::drop(parts.dock->Index()), Other);
}

// Beneath his card, so that his words stay bright; for something in a sheet right above that sheet.
void Arrange(ObjectRef target) {
    const auto& overlay = Phone::I->overlay;
    for (auto& child : overlay->Children())
        if (target->IsInside(*child)) {
            // Taking the spotlight out moves later children down by one. From 1 to above a sheet
            // at 4: the sheet drops to 3 and the goal is 4. From 6 the sheet stays at 4 and the
            // goal is 5. Nothing moves when it is already there.
            if (parts.spot->Index() != child->Index() + 1)
                parts.spot->MoveTo(parts.spot->Index() < child->Index() ? child->Index()
                                                                        : child->Index() + 1);
            return;
        }
    if (parts.spot->Index() > parts.dock->Index()) parts.spot->MoveTo(parts.dock->Index());
}

// A place to tap without a look of its own is lit as far as something stands in it.
Box Seen(const Object& target) {
    const auto own = target.rect.Local();
    const auto image = target.Get<Image>();
    // An image with some alpha shows its own bounds, and without an image there is nothing to
    // narrow down.
    if (!image || image->GetColor().a > 0) return own;
    // Starts inside out, so that the first child sets both edges. If no child is active they stay
    // so, and the whole rectangle is returned.
    float left = own.Right(), right = own.x;
    for (auto& child : target.Children()) {
        if (!child->ActiveSelf()) continue;
        const auto text = child->Get<Text>();
        const float x = child->rect.PointIn(target, {child->rect.Local().x, 0}).x, room = child->rect.Width(),
                    width = text ? std::min(room, text->PreferredWidth()) : room;
        // The empty space left of the words: 40 units of text in 100 of room with an alignment
        // share of 0.5 begin at 30.
        const float free = text ? (room - width) * AlignX(text->Style().align) : 0;
        left = std::min(left, x + free);
        right = std::max(right, x + free + width);
    }
    return left < right ? Box{left, own.y, right - left, own.h} : own;
}

Box InSpot(Object& target) {
    const auto local = Seen(target);
    const Vec2 low = target.rect.PointIn(*parts.spot, {local.x, local.y}),
               high = target.rect.PointIn(*parts.spot, {local.Right(), local.Top()});
    // A rotated or mirrored target can swap its corners; taking the smaller one and the absolute
    // distance keeps the box upright.
    const float x = std::min(low.x, high.x), y = std::min(low.y, high.y);
    return {x - Margin, y - Margin, std::abs(high.x - low.x) + 2 * Margin,
            std::abs(high.y - low.y) + 2 * Margin};
}

// A banner over what he shows is there long enough to be read, then makes way.
bool UnderBanner(const Box& t) {
    constexpr double enough = 2;
    static ObjectRef read;
    static double since = 0;
    for (auto& child : Phone::I->banners->Children()) {
        // A banner whose lower edge is above the target covers nothing of it. Sideways position is
        // not considered.
        if (child->Name() != "Banner" || InSpot(*child).y > t.Top()) continue;
        // A different banner starts its own two seconds.
        if (read != child.get()) since = Clock::Now();
        read = child.get();
        if (Clock::Now() - since > enough) {
            // Infinity makes the time read negative from here on, so the same banner is hidden
            // once and not again in every frame while it leaves.
            since = HUGE_VAL;
            Phone::I->HideBanner(read);
        }
        return true;
    }
    return false;
}

// Lights the target when it can be seen. Gives what must stay free for it, or nothing.
std::optional<Box> Point(ObjectRef target) {
    // The tests go from cheap to telling. The banner comes last, so that one is sent away only for
    // a target that could otherwise be lit.
    if (!target || !target->Active()) return {};
    // With a sheet or folder open, a target outside the overlay lies beneath it.
    if (OverlayBusy() && !target->IsInside(*Phone::I->overlay)) return {};
    const auto screen = parts.spot->rect.Local();
    auto t = InSpot(*target);
    // At least 20 units of the box, margin included, must reach into the screen.
    if (t.Top() <= screen.y + 20 || t.y >= screen.Top() - 20 || t.Right() <= screen.x + 20 ||
        t.x >= screen.Right() - 20)
        return {};
    if (UnderBanner(t)) return {};
    Arrange(target);
    // Wide targets are trimmed to 4 units from the sides, or the ring's edges would be cut off.
    const float left = std::max(t.x, screen.x + Edge), right = std::min(t.Right(), screen.Right() - Edge);
    t = {left, t.y, right - left, t.h};
    return Light(t, screen);
}

// Where the card rests: above an app's tabs, above the home screen's dock, below an open folder.
float RestingHeight() {
    const auto* app = Phone::I->OpenedApp();
    const float safe = Phone::I->BottomSafe;
    if (!app && Phone::I->overlay->Find("FolderOpen")) return safe + 6;
    // With a safe area of 34 that is 184 on the home screen, 40 in an app without tabs and about
    // 88 above tabs.
    return !app ? safe + 150 : 6 + std::max(safe, TabsHeight());
}

void PlaceDock(const std::optional<Box>& target) {
    const float rest = RestingHeight(), height = parts.dock->Parent()->rect.Height();
    const float floor = parts.spot->rect.Local().y;
    // Compares the target, hand included, with the band the dock takes at rest: at a rest of 184
    // that is 184 to 356 above the floor. It looks at the resting place, not at the current one,
    // or the dock would swing back and forth.
    const bool inTheWay = target && target->Top() > floor + rest && target->y < floor + rest + DockH;
    const float wanted = inTheWay ? height - Phone::I->StatusH - 58 - DockH : rest;
    // An exponential share makes the glide equally fast at different frame rates; at 60 a second
    // it covers about 15 percent of what is left in each.
    const float share = std::clamp(1 - std::exp(-10 * Clock::Delta()), 0.0f, 1.0f);
    dockY = dockY <= Unplaced ? wanted : dockY + (wanted - dockY) * share;
    parts.dock->rect.SetPosition({0, dockY});
    parts.mini->rect.SetPosition({-12, rest + 10});
    // Toasts rise above the card only while it is shown low and nothing covers it.
    PhoneHooks::ToastFloor = folded || dockY > height / 2 || Covered() ? 0 : dockY + CardH;
}

}  // namespace

// Zero without an open app, and for an app with fewer than two tabs.
float TabsHeight() {
    const auto* app = Phone::I->OpenedApp();
    return app && app->Tabs().size() > 1 ? 0.6f * Phone::I->BottomSafe + 62 : 0;
}

bool Built() { return parts.dock && parts.mini && parts.spot; }

// Children of a layer lie in the order they are made, so the spotlight goes first and starts
// beneath the dock.
void Build(ObjectArg layer, const Taps& taps) {
    BuildSpot(layer);
    BuildDock(layer, taps);
    BuildMini(layer, taps.unfold);
    dockY = Unplaced;
}

// Destroying the three roots takes their children along, so the handles are emptied at the same
// time. May be called when nothing is built.
void Teardown() {
    for (auto& part : {parts.dock, parts.mini, parts.spot})
        if (part) part->Destroy();
    parts = {};
    alpha = 0;
    PhoneHooks::ToastFloor = 0;
}

void Show(const std::string& says, const Look& look) {
    line = says;
    typed = 0;
    parts.who->SetText(look.who);
    Fit();
    // Fit() has left the whole line standing; the letters are to come one by one.
    parts.says->SetText("");
    parts.next->SetActive(!look.button.empty());
    parts.wait->SetActive(look.button.empty());
    parts.nextText->SetText(look.button);
    // Moved to the end he would lie on top of the open sheet.
    if (!Phone::I->OpenSheets().empty()) return;  // it covers him
    parts.dock->MoveToLast();
    parts.mini->MoveToLast();
}

bool Typing() { return typed < static_cast<float>(Strings::Length(line)); }

void FinishTyping() {
    typed = static_cast<float>(Strings::Length(line));
    parts.says->SetText(line);
}

const std::string& Line() { return line; }

void ShowParts(bool on, bool inCorner) {
    // Coming out of the corner, the dock appears in place instead of gliding from where it was
    // left.
    if (folded && !inCorner) dockY = Unplaced;
    folded = inCorner;
    auto set = [](ObjectRef part, bool active) {
        if (part->ActiveSelf() != active) part->SetActive(active);
    };
    set(parts.dock, on && !folded);
    set(parts.mini, on && folded);
    // When hidden he must leave no trace: a later target fades in from nothing, and toasts return
    // to their usual height.
    if (on) return;
    set(parts.spot, false);
    alpha = 0;
    lit = nullptr;
    PhoneHooks::ToastFloor = 0;
}

void Place(ObjectRef target) {
    Write();
    AnimateFace();
    // An inactive spotlight is woken before Point() measures in its space. If nothing can be lit
    // and alpha is still 0, it is put to sleep again further down.
    if (!parts.spot->ActiveSelf() && target)
        parts.spot->SetActive(true);  // it must be laid out to light anything
    const auto t = Point(folded ? nullptr : target);
    lit = t ? target : nullptr;
    const float step = FadePerSecond * Clock::Delta();
    // A full fade takes a quarter of a second. When the target is lost, dims and ring stay where
    // they were and fade there.
    alpha = std::clamp(alpha + (t ? step : -step), 0.0f, 1.0f);
    if (parts.spot->ActiveSelf() != (alpha > 0.01f)) parts.spot->SetActive(alpha > 0.01f);
    if (parts.light->Alpha() != alpha) parts.light->SetAlpha(alpha);
    // Comes after Point(), whose box tells the dock what to keep clear of.
    PlaceDock(t);
}

// Empty handles are skipped, so it answers false before Build and after Teardown.
bool Owns(const Object& object) {
    return std::ranges::any_of(std::array{parts.dock, parts.mini, parts.spot},
                               [&](auto& part) { return part && object.IsInside(*part); });
}

// What he waits for the player to tap: the target once it is fully lit, otherwise the next button
// once the line is written. While either is still on its way it gives nothing.
ObjectRef Asks() {
    if (lit) return alpha >= 1 ? lit : nullptr;
    return parts.next && parts.next->Active() && !Typing() ? parts.next : nullptr;
}

// A still portrait for other pages: it is not among the parts, so AnimateFace does not reach it.
void Face(ObjectArg parent, float size) {
    auto place = U::New("Mentor", parent);
    U::LE(place, {.h = size, .w = size, .flexW = 0});
    FaceInto(place);
}

}  // namespace Mentor
