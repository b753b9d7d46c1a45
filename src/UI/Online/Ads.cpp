/*
 * Shows one advert at a time and pays the reward for watching it to the end. `Show` hands the
 * advert to `Network` if one is set, and else opens the game's own card through `Promo`. The
 * reward travels with the advert, into the card or into the network's callback, and is called at
 * most once. `card` and `running` tell whether an advert is on, and `Show` does nothing while one
 * is.
 */
#include "UI/Online/Ads.h"

#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Game/Model.h"
#include "UI/Lux.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Stage/Stage.h"

using namespace Engine;

namespace Ads {
namespace {

struct Advert {
    const char *title, *text;
    Color color;
};
constexpr std::array Adverts{
    Advert{"Zorozozo Кредитка", "Кредитный лимит всегда под рукой. Оформите в приложении за 2 минуты.",
           U::Hex("#21A038")},
    Advert{"ReruDuvo Premium", "Ваши объявления — в топе выдачи. Продавайте в 3 раза быстрее.",
           U::Hex("#00AAFF")},
    Advert{"Таксопарк «Vadurer»", "Сдайте машину в парк — доход каждую минуту, 24/7.", U::Hex("#FCE000")},
    Advert{"Zezodezi", "Номера, учёт и штрафы — онлайн, без очередей в ГАИ.", U::Hex("#2D6AE3")},
    Advert{"VerozIvov", "Автобусы и тягачи с завода. Свой автопарк — свой бизнес.", U::Hex("#FF7A1A")},
};
// Seconds before the card can be closed and its reward is paid.
constexpr double Lasts = 5;
constexpr double NetworkPatience = 180;  // seconds; a network that says nothing for so long has failed

// The card -------------------------------------------------------------------------------------------------

class PromoCard : public Stage {
  public:
    void Begin(const Advert& advert, std::function<void()> reward);
    void OnUpdate() override;
    void OnBack() override { Finish(); }
    bool StaysAtArrest() const override { return true; }  // its reward is still to come

  private:
    void BuildCard(const Advert& advert);
    void BuildChip();
    void Finish();
    // Falls below zero once the time is up, so callers compare it with 0 or clamp it.
    double Left() const { return start_ + Lasts - Clock::Now(); }

    std::function<void()> reward_;
    Ref<Text> timer_;
    ObjectRef bar_;
    double start_ = 0;
};

Ref<PromoCard> card;

// The start time has to be set before the chip is built, which already draws the countdown.
void PromoCard::Begin(const Advert& advert, std::function<void()> reward) {
    reward_ = std::move(reward);
    start_ = Clock::Now();
    U::Place(U::Sprite(object(), Art::Glow(), advert.color.WithAlpha(0.35f), "Glow", false), 0.5f, 0.55f, 0,
             0, 700, 700);
    BuildCard(advert);
    BuildChip();
}

void PromoCard::BuildCard(const Advert& advert) {
    auto panel = U::Img(object(), U::Hex("#15161B"), 28, "Card");
    U::Place(panel, 0.5f, 0.5f, 0, 20, 360, 420);
    Ui::Border(panel, 28, 0.12f);
    const auto dark = Lerp(advert.color, Black, 0.6f);
    auto band = Lux::Grad(panel, advert.color, dark, 18, "Band");
    U::Place(band, 0.5f, 1, 0, -14, 332, 190);
    auto spark = U::Place(U::Sprite(band, Icons::Get(Ic::Spark)), 0.5f, 0.5f, 0, 0, 80, 80);
    spark->Add<Pulse>();
    auto title = U::TxtW(panel, advert.title, 22, White, Align::UpperCenter, U::Wt::Bold);
    U::Place(title, 0.5f, 1, 0, -222, 320, 30);
    auto text = U::TxtW(panel, advert.text, 15, White.WithAlpha(0.75f), Align::UpperCenter, U::Wt::Regular);
    U::Place(text, 0.5f, 1, 0, -262, 310, 60);
    auto track = U::Place(U::Img(panel, White.WithAlpha(0.1f), 3, "BarBg"), 0.5f, 0, 0, 26, 300, 6);
    bar_ = U::Stretch(U::Img(track, advert.color, 3, "Bar"));
}

void PromoCard::BuildChip() {
    auto tag = U::Place(U::Img(object(), White.WithAlpha(0.12f), 12, "Tag"), 0, 1, 18, -60, 92, 26);
    U::Stretch(U::TxtW(tag, "РЕКЛАМА", 11, White.WithAlpha(0.8f), Align::MiddleCenter, U::Wt::SemiBold));
    auto chip = U::Place(U::Img(object(), White.WithAlpha(0.12f), 18, "Timer"), 1, 1, -18, -56, 176, 36);
    timer_ = U::TxtW(chip, "", 14, White, Align::MiddleCenter, U::Wt::SemiBold);
    U::Stretch(timer_);
    U::Clickable(chip, [this] { Finish(); });
    // Fills in the timer for the first frame. It also moves the bar, so `BuildCard` must have run
    // before.
    OnUpdate();
}

// The bar grows while the number falls: after 2 of 5 seconds `left` is 3, the bar covers 1 - 3/5 =
// 0.4 of its track and the chip says 3. Rounding up keeps a 1 there until the very end, so a 0 is
// never shown.
void PromoCard::OnUpdate() {
    const double left = Left();
    bar_->rect.SetAnchors({0, 0}, {Clamp01(static_cast<float>(1 - left / Lasts)), 1});
    timer_->SetText(left > 0 ? "Награда через " + std::to_string(static_cast<int>(std::ceil(left)))
                             : "Закрыть  ×");
}

// The back button and the chip both end here, and neither does anything before the time is up.
void PromoCard::Finish() {
    if (Left() > 0) return;
    // Taken out of the card, so that a second call finds nothing to pay. The card closes before
    // the reward runs, and the game is marked and the phone redrawn after it, so that both include
    // what it changed.
    auto reward = std::exchange(reward_, {});
    Close();
    Sfx::Win();
    if (reward) reward();
    Game::MarkChanged();
    Phone::I->RefreshNow();
}

// A network's advert ---------------------------------------------------------------------------------------

// Since when one runs. It is given up after a while: else a network gone silent would end all adverts for
// good.
std::optional<double> running;

// A network's advert blocks others for 180 seconds at most: at 179 a new one is still refused, at
// 180 it may start.
bool Showing() { return card || (running && Clock::Now() - *running < NetworkPatience); }

}  // namespace

void Show(const std::string& placement, std::function<void()> reward) {
    if (Showing()) return;
    if (!Network) return Promo(std::move(reward));
    // Set before the network is called, because the callback takes a copy of it and may be
    // answered at once.
    running = Clock::Now();
    Network(placement, [mine = running, reward = std::move(reward)](bool toTheEnd) {
        // The start time serves as the advert's mark. A newer advert has another one and a
        // finished advert none, so late or repeated answers fall through. An answer after the 180
        // seconds still counts if no other advert has started since.
        if (running != mine) return;  // given up, or told before
        // Cleared before the reward runs, so that the reward itself could show another advert.
        running.reset();
        if (!toTheEnd) return Phone::I->Toast("Досмотрите рекламу до конца, чтобы получить награду");
        if (reward) reward();
    });
}

// Does not ask `Showing` itself; `Show` does so before it comes here.
void Promo(std::function<void()> reward) {
    card = Stage::Open<PromoCard>("Ad", Black.WithAlpha(0.96f));
    // Drawn by the length of the list, so an advert added there takes part without further
    // changes.
    const auto pick = static_cast<size_t>(Game::R.Next(Adverts.size()));
    if (card) card->Begin(Adverts[pick], std::move(reward));
}

}  // namespace Ads
