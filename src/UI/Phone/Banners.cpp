// Banners: what happens in the game drops in at the top of the screen, one at a time. Bot pushes look alike
// but come from the administration's help bot and stand above everything.
#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "Engine/Task.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Time/GameClock.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Line.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/State.h"

using namespace Engine;

namespace {

constexpr double BannerStays = 3.8, PushStays = 9;
constexpr float BannerHeight = 80, PushHeight = 104;
// Positive y points up here, so a card leaves by rising to this offset.
constexpr float Away = 130;  // above the screen

// How far the card hangs below the top edge.
Vec2 RestingPlace() { return {0, Phone::I->Framed() ? -8 : -std::max(6.0f, Phone::I->StatusH - 44)}; }

// Lets the player throw a card away, upwards or to a side.
class BannerSwipe : public Component {
  public:
    std::function<void(Vec2 direction)> onDismiss;

    void OnBeginDrag(PointerEvent&) override {
        start_ = object().rect.Position();
        way_ = {};
        touched_ = dragging_ = true;
    }
    void OnDrag(PointerEvent& event) override {
        if (gone_) return;
        // The delta is divided by the canvas scale to get layout units: at scale 2, 20 pixels move
        // the card by 10.
        way_ = way_ + event.delta * (1 / U::RootCanvas(this)->ScaleFactor());
        // Downwards the card gives way by only a quarter, so a pull of 40 moves it 10. way_ keeps
        // the full distance for OnEndDrag.
        object().rect.SetPosition(start_ + Vec2{way_.x, way_.y < 0 ? way_.y / 4 : way_.y});
    }
    void OnEndDrag(PointerEvent&) override {
        dragging_ = false;
        if (gone_) return;
        // Up is tested before sideways: a drag of {80, 30} throws the card up, {80, 10} to the
        // right, and {50, 10} lets it glide back.
        if (way_.y > 26) return Throw({0, 1});
        if (std::abs(way_.x) > 70) return Throw({way_.x < 0 ? -1.0f : 1.0f, 0});
        Phone::I->Tween(0.2f, [self = Ref(this), from = object().rect.Position()](float t) {
            // A new drag or a dismissal may begin within these 0.2 seconds; the glide must then
            // stop moving the card.
            if (self->dragging_ || self->gone_) return;
            self->object().rect.SetPosition(from + (RestingPlace() - from) * Clamp01(Ease::OutCubic(t)));
        });
    }
    bool Touched() const { return touched_; }  // from then on the finger decides where it is
    // For a card that leaves without a throw: later drag events no longer move it against its
    // exit.
    void Leave() { gone_ = true; }

  private:
    void Throw(Vec2 direction) {
        gone_ = true;
        onDismiss(direction);
    }
    Vec2 start_, way_;
    bool touched_ = false, dragging_ = false, gone_ = false;
};

// BotPush fills this by position, so the order of the fields matters. The age is in seconds of
// game time.
struct CardText {
    std::string from, title, body;
    Vec2 bodySize;
    int bodyText = 13;
    float bodyAlpha = 0.75f;
    double age = 0;
};

// The name counts: DropHelp finds bot pushes by "BotPush". Callers add the icon and BannerSwipe
// themselves, the latter before DropIn, which looks it up.
ObjectRef MakeCard(ObjectArg layer, std::string_view name, float height, const CardText& text) {
    auto card = U::TopStrip(U::New(name, layer), 0, height, 10, 10);
    U::Stretch(U::Sprite(card, Art::Shadow(), U::A(Black, 0.5f), "Shadow", false), -30, -20, -30, -40);
    auto back = U::Img(card, {0.11f, 0.12f, 0.15f, 0.97f}, 24, "Back");
    U::Stretch(back);
    back->SetTouchable(true);
    Ui::Border(card, 24, 0.1f);
    U::Place(Line(card, text.from, 12, U::Wt::Medium, 0.55f, Align::UpperLeft), 0, 1, 66, -10, 240, 16);
    U::Place(Line(card, Fmt::Ago(text.age), 12, U::Wt::Medium, 0.45f, Align::UpperRight), 1, 1, -14, -10, 80,
             16);
    auto title = Line(card, Strings::Literal(text.title), 15, U::Wt::SemiBold, 1, Align::UpperLeft);
    title->SetCutOff(true);
    U::Place(title, 0, 1, 66, -26, 330, 20);
    auto body = Line(card, Strings::Literal(text.body), text.bodyText, U::Wt::Regular, text.bodyAlpha,
                     Align::UpperLeft);
    body->SetCutOff(true);
    body->SetLineSpacing(1);  // the last line keeps off the lower edge
    U::Place(body, 0, 1, 66, -45, text.bodySize.x, text.bodySize.y);
    Shorten(body, text.bodySize);
    return card;
}

// What has waited for him on the server is older than its banner.
double AgeOf(AppId app, const std::string& title, const std::string& text) {
    // Notes are matched by app, title and text; of several equal ones the first in the list gives
    // the age. Without a match the banner counts as new.
    if (!Game::S) return 0;
    const auto note = std::ranges::find_if(Game::S->notes, [&](auto& one) {
        return one->app == static_cast<int32_t>(app) && one->title == title && one->text == text;
    });
    return note == Game::S->notes.end() ? 0 : Game::Now() - (*note)->time;
}

// A tap in its first instants was meant for what it comes to cover: nobody has read it yet.
void DropIn(ObjectRef card, float from) {
    card->rect.SetPosition({0, from});
    auto touches = card->Add<Group>();
    touches->SetBlocksTouches(false);
    Phone::I->Tween(0.45f, [=, swipe = card->Get<BannerSwipe>()](float t) {
        // Touches pass through for the first 70% of the drop, about 0.3 of its 0.45 seconds.
        touches->SetBlocksTouches(t > 0.7f);
        if (!swipe->Touched())
            card->rect.SetPosition({0, from + (RestingPlace().y - from) * Ease::OutBack(t, 1)});
    });
}

// Meant as the end of a Tween, which calls it even when the movement broke off because the card
// had gone; hence the check.
Action DestroyLater(ObjectRef card) {
    return [card] {
        if (card) card->Destroy();
    };
}

}  // namespace

// A muted note returns before the sound. With previews off only the shown body is replaced: AgeOf
// and OpenNote still get the real text, since the notes are matched by it.
void Phone::ShowBanner(AppId app, const std::string& title, const std::string& text) {
    if (Game::S && Game::NotifyMuted(app, title, text)) return;
    Sfx::Notify();
    bool hidden = Game::S && !Game::S->previews;
    auto card = MakeCard(banners, "Banner", BannerHeight,
                         {.from = AppTitle(app),
                          .title = title,
                          .body = hidden ? "Нажмите, чтобы открыть" : text,
                          .bodySize = {330, 34},
                          .age = AgeOf(app, title, text)});
    U::Place(U::Sprite(card, Art::AppIcon(app)), 0, 0.5f, 12, 0, 42, 42);
    // While this is set, TickBanners holds back the queue and YieldLayers fades out the status
    // line.
    state->bannerNow = card;
    state->bannerFor = {};

    U::Clickable(
        card,
        [=] {
            // The banner leaves on a tap in any case, but the note opens only for a registered
            // player whose phone is neither locked nor under the jail screen.
            I->HideBanner(card);
            if (I->IsLocked() || I->state->jailScreen || !Game::S || !Game::S->registered) return;
            OpenNote(app, title, text);
        },
        false);
    card->Add<BannerSwipe>()->onDismiss = [=](Vec2 direction) { I->DismissBanner(card, direction); };
    DropIn(card, 110);
    card->Run([card]() -> Task {
        co_await Seconds(BannerStays);
        I->HideBanner(card);
    });
}

void Phone::HideBanner(ObjectRef banner) {
    if (!banner) return;
    // The comparison matters: another banner may have become the current one, and it must not be
    // forgotten because an older one leaves.
    if (state->bannerNow == banner) state->bannerNow = nullptr;  // the next may come while this one leaves
    banner->Get<BannerSwipe>()->Leave();
    // DropIn has added the Group that is switched off here, so it must have run first. A leaving
    // card takes no more taps.
    banner->Get<Group>()->SetInteractive(false);
    Tween(
        0.28f,
        [=, from = banner->rect.Position()](float t) {
            // Squaring t starts the exit gently: halfway through the time only a quarter of the
            // way is done.
            banner->rect.SetPosition(from + (Vec2{0, Away} - from) * (t * t));
        },
        DestroyLater(banner));
}

// Comes from BannerSwipe, which has marked the card as gone already. It flies on from where the
// finger left it, 520 units in the given direction.
void Phone::DismissBanner(ObjectRef banner, Vec2 direction) {
    if (!banner) return;
    if (state->bannerNow == banner) state->bannerNow = nullptr;
    Tween(
        0.22f,
        [=, from = banner->rect.Position()](float t) {
            banner->rect.SetPosition(from + direction * (520 * t));
        },
        DestroyLater(banner));
}

// Goes past the banner queue and leaves bannerNow alone, so it can show together with a banner. A
// swipe in whatever direction removes it at once, without a flight.
void Phone::BotPush(const std::string& title, const std::string& text) {
    Sfx::Notify();
    auto card =
        MakeCard(netPush, "BotPush", PushHeight, {"Бот-помощник QEL", title, text, {336, 56}, 12, 0.78f});
    U::Place(U::Sprite(card, Art::AppIcon(AppId::Qel)), 0, 1, 12, -14, 42, 42);
    card->Add<BannerSwipe>()->onDismiss = [card](Vec2) { card->Destroy(); };
    DropIn(card, Away);
    card->Run([card]() -> Task {
        co_await Seconds(PushStays);
        // The height is read only after the wait, because the player may have dragged the card
        // meanwhile.
        float from = card->rect.Position().y;
        I->Tween(
            0.3f, [=](float t) { card->rect.SetPosition({0, from + (Away - from) * t}); },
            DestroyLater(card));
    });
}
