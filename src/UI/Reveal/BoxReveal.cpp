/*
 * Plays the opening of a container as a layer over the whole phone. BoxReveal::Show replaces a
 * show that is still open, and Begin judges the find and stacks background, head, stage, card and
 * tap target in that order. The tap starts Break, which opens the stage and lets the car out; 1.1
 * seconds later Present trades the stage for the card. `open` refers to the running show, and
 * destroying its object is what ends it.
 */
#include "UI/Reveal/BoxReveal.h"

#include "Core/Art.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/PortSmoke.h"
#include "UI/Phone/Sfx.h"
#include "UI/Reveal/Card.h"
#include "UI/Reveal/Container3D.h"
#include "UI/Reveal/RevealStage.h"

using namespace Engine;

namespace {

// The whole show, from the closed container to the card.
class Show : public RevealAct {
  public:
    void Begin(const BoxReveal::Found& found);

  private:
    void BuildBackground(int32_t origin);
    void BuildHead(const BoxReveal::Found& found);
    void BuildTapTarget();
    void Break();
    void Present();

    BoxReveal::Verdict verdict_;
    Ref<RevealStage> stage_;
    Ref<RevealCard> card_;
    ObjectRef tap_, hint_;
};

Ref<Show> open;

void Show::Begin(const BoxReveal::Found& found) {
    verdict_ = BoxReveal::Judge(found);
    BuildBackground(found.origin);
    BuildHead(found);

    const float height = object().rect.Height(), half = height / 2;
    const float headroom = Phone::I->StatusH, bottom = Phone::I->BottomSafe + 16;
    // The stage gets two heights from the middle of the layer, the card a height and its distance
    // from the bottom. With a layer of 844, a status bar of 50 and a `bottom` of 50, the stage
    // lies between 306 and -254 and the card may be 674 high.
    stage_ = RevealStage::Build(object(), found, half - headroom - 66, bottom - half + 118);
    card_ = RevealCard::Build(object(), found, height - headroom - 70 - bottom, bottom);
    // Needs the scale and place of the finished stage. It lies over the card, which lets touches
    // through until it is presented.
    BuildTapTarget();

    auto group = object().Add<Group>();
    Play(0.3f, [group](float t) { group->SetAlpha(t); });
    stage_->Enter();
}

void Show::BuildBackground(int32_t origin) {
    auto back = U::Img(object(), Black, 0, "Bg");
    back->SetTouchable(true);  // nothing beneath it can be used
    U::Stretch(back);
    const auto light = [&](std::string_view name, Color color, float y, Vec2 size) {
        U::Place(U::Sprite(object(), Art::Glow(), color, name, false), 0.5f, 0.5f, 0, y, size.x, size.y);
    };
    light("Flood", {1, 0.9f, 0.75f, 0.18f}, 60, {760, 900});
    // An origin outside 0 to 3 takes the nearest paint.
    light("Tint", ContainerArt::Paint[static_cast<size_t>(std::clamp(origin, 0, 3))].WithAlpha(0.12f), -120,
          {700, 500});
    PortSmoke::Create(object(), 1, 1.2f);
    U::Stretch(
        U::Sprite(object(), Art::Gradient(Black.WithAlpha(0.15f), Black.WithAlpha(0.6f)), {}, "Dim", false));
}

void Show::BuildHead(const BoxReveal::Found& found) {
    const float top = Phone::I->StatusH;
    U::Place(U::TxtW(object(), "КОНТЕЙНЕР " + found.boxNo, 12, White.WithAlpha(0.6f), Align::MiddleCenter,
                     U::Wt::SemiBold),
             0.5f, 1, 0, -(top + 14), 340, 18);
    const auto& origin = Data::At(Game::BoxOrigins(), found.origin);
    U::Place(U::TxtW(object(), origin + " · " + std::to_string(found.size) + " футов", 22, White,
                     Align::MiddleCenter, U::Wt::Bold),
             0.5f, 1, 0, -(top + 38), 340, 28);

    auto close = U::Img(object(), White.WithAlpha(0.12f), 16, "X");
    U::Place(close, 1, 1, -16, -(top + 10), 32, 32);
    U::Stretch(U::Sprite(close, Icons::Get(Ic::Cross), White.WithAlpha(0.85f)), 9, 9, 9, 9);
    U::Clickable(close, BoxReveal::Close);
}

void Show::BuildTapTarget() {
    // Hint and target follow the size of the container: at a scale of 1 the target is 380 high, at
    // 0.8 it is 320.
    const float scale = stage_->Scale(), y = stage_->Y();
    auto hint = U::TxtW(object(), "Нажмите, чтобы сорвать пломбу", 15, White.WithAlpha(0.75f),
                        Align::MiddleCenter, U::Wt::Medium);
    hint_ = U::Place(hint, 0.5f, 0.5f, 0, y - 150 * scale - 34, 320, 22);
    auto pulse = hint_->Add<Pulse>();
    pulse->speed = 1.2f;
    pulse->amount = 0.04f;
    tap_ = U::Place(U::New("Tap", object()), 0.5f, 0.5f, 0, y - 20, 340, 300 * scale + 80);
    U::Clickable(tap_, [this] { Break(); }, false);
}

// The tap's target goes at once: there is no second tap.
void Show::Break() {
    tap_->Destroy();
    hint_->Destroy();
    stage_->Open([this] {
        Sfx::Cash();
        stage_->CarComesOut();
        // There is nothing to animate here: the empty step makes this a plain delay.
        Play(1.1f, {}, [this] { Present(); });
    });
}

void Show::Present() {
    stage_->Leave();
    card_->Present();
    // A loss on a find of rarity 0 or 1 gets no confetti. Rarity 3 gets 120 pieces, other finds
    // 70.
    if (verdict_.profit >= 0 || verdict_.rarity >= 2)
        Confetti::Throw(object(), verdict_.rarity >= 3 ? 120 : 70);
    Sfx::Win();
}

}  // namespace

void BoxReveal::Show(const Found& found) {
    Close();
    if (!Phone::I) return;
    // Within this function plain `Show` means the function itself, so the class needs the leading
    // colons.
    open = U::Stretch(U::New("BoxReveal", Phone::I->onboard))->Add<::Show>();
    open->Begin(found);
    BackKey::On(open, Close);
}

void BoxReveal::Close() {
    // `open` is not reset: the reference turns empty with its object, and IsOpen relies on that.
    if (open) open->object().Destroy();
}

bool BoxReveal::IsOpen() { return bool(open); }

void BoxReveal::Confetti(ObjectArg parent, int pieces) { ::Confetti::Throw(parent, pieces); }
