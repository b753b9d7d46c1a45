/*
 * Shows the result of a battle as a timed scene over the phone. `Hear` reads the event, drops
 * battles already shown and passes the rest to `Show`, which opens the stage and calls `Init`.
 * `Init` stores the result and both colours before the builders run, because they read them. After
 * that `OnUpdate` moves everything from the single clock `time_`, until the button, the back key
 * or the time limit leads to `Leave`, which fades the scene out and closes it.
 */
#include "Apps/ClubWar/WarVictory.h"

#include <cmath>
#include <numbers>
#include <set>

#include "Apps/ClubWar/ClubWarApp.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/War/Cities.h"
#include "UI/Kit/VGradient.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"
#include "UI/Phone/FrameGovernor.h"
#include "UI/Phone/Sfx.h"
#include "UI/Shows/FestShow.h"
#include "UI/Shows/FireworksFx.h"

using namespace Engine;

using App = ClubWarApp;

namespace {

// `ButtonAt` also holds back the back key, so the scene cannot be dismissed before its button
// appears.
constexpr float ButtonAt = 2.2f, EndsAt = 25, PaperUntil = 14;  // seconds
constexpr float LogoY = 120;
constexpr float RayLength = 700;  // beyond every corner: no end of one is seen

Game::OfPlayer<std::set<int64_t>> shown;  // battles

ObjectRef Middle(ObjectArg object, float x, float y, float w, float h) {
    return U::Place(object, 0.5f, 0.5f, x, y, w, h);
}

// The same for a battle on every phone
class VictoryPaper : public FestPaper {
    // A piece thrown again from above gets only a new place and keeps its size, speed and colour.
    // The first throw spreads the pieces from 0.4 of the height to 300 above the top, so that they
    // do not arrive in one row.
    void Throw(Piece& piece, bool fromAbove) override {
        const Vec2 area = object().rect.Size();
        if (fromAbove) {
            piece.place = {R(0, area.x), R(area.y + 10, area.y + 120)};
            return;
        }
        piece.size = {R(7, 11), R(12, 18)};
        piece.place = {R(0, area.x), R(0.4f * area.y, area.y + 300)};
        // Items in braces are evaluated from left to right, so the calls of `R` keep one order on
        // every phone; as arguments of a function they might not.
        piece.velocity = {R(-25, 25), -R(90, 180)};
        piece.turn = R(0, 360);
        piece.spin = R(-260, 260);
        piece.phase = R(0, 6.28f);
        piece.sway = 26;
        piece.flip = 4;
        piece.edge = 0.3f;
        // The colours go round in turn instead of being drawn by `R`.
        piece.color = colors_[thrown_++ % colors_.size()];
    }
    size_t thrown_ = 0;
};

}  // namespace

void WarVictory::Hear(const NEvt& event) {
    if (!Phone::I || shown->contains(event.refId)) return;
    const auto end = Json::Read<NWarEnd>(event.text);
    if (!end) return;
    // Marked only after the text could be read, so an unreadable event does not use up the battle.
    // It is marked before `Show`, so it counts as shown even if no stage opens.
    shown->insert(event.refId);
    Show(*end);
}

void WarVictory::Show(const NWarEnd& end) {
    if (auto show = Stage::Open<WarVictory>("WarVictory", Clear)) show->Init(end);
}

// What it looks like ----------------------------------------------------------------------------------------

const NWarSide* WarVictory::Winner() const {
    // Any number but 1 and 2 means a draw and gives null. The pointer leads into `end_`, so `end_`
    // must be set before.
    return end_.winner == 1 ? &end_.a : end_.winner == 2 ? &end_.b : nullptr;
}

// `BuildWinner` or `BuildBoth` sets `logo_`, and the others set the title, rays, glows and button
// that `OnUpdate` uses without checking, so all of it must be built before the first update.
void WarVictory::Init(const NWarEnd& end) {
    end_ = end;
    const auto* winner = Winner();
    colorA_ = App::Col(end.a.color);
    colorB_ = App::ColB(end.a, end.b);
    const Color main = end.winner == 1 ? colorA_ : end.winner == 2 ? colorB_ : U::Hex("#64748B");
    group_ = object().GetOrAdd<Group>();
    // Begins invisible; `OnUpdate` fades it in over 0.35 seconds.
    group_->SetAlpha(0);
    BuildGround(main);
    BuildWords();
    winner ? BuildWinner(*winner, main) : BuildBoth();
    BuildScore();
    if (winner) BuildGains();
    BuildButton();
    if (winner) Sfx::Win();
}

void WarVictory::BuildGround(Color main) {
    const bool won = Winner();
    auto ground = U::Img(object(), White, 0, "Bg");
    ground->SetTouchable(true);
    U::Stretch(ground);
    VGradient::On(ground, U::Hex(won ? "#3A0008" : "#1A2230"), U::Hex("#020203"));
    wide_ = U::Sprite(object(), Art::Glow(), main.WithAlpha(0.45f), "GlowW", false);
    Middle(wide_, 0, LogoY, 640, 640);
    inner_ = U::Sprite(object(), Art::Glow(), (won ? App::Gold : White).WithAlpha(0.25f), "GlowG", false);
    Middle(inner_, 0, LogoY, 420, 420);
    rays_ = Middle(U::New("Rays", object()), 0, LogoY, 10, 10);
    constexpr int32_t count = 14;
    // A draw has no rays, and `rayList_` stays empty. Otherwise 14 of them stand about 25.7
    // degrees apart, wide and narrow in turn.
    for (int32_t i = 0; won && i < count; i++) {
        auto ray = U::Img(rays_, App::Gold.WithAlpha(0.07f), 0, "Ray");
        auto& rect = ray->object().rect;
        // The pivot at the foot keeps each ray's root in the middle of the logo while it is
        // turned.
        rect.SetPivot({0.5f, 0});
        rect.SetSizeDelta({i % 2 ? 26.0f : 46.0f, RayLength});
        rect.SetPosition({0, 0});
        rect.SetRotation(static_cast<float>(i) * 360 / count);
        rayList_.push_back(ray);
    }
    if (won)
        FireworksFx::Over(object(), "Salute")->Show(static_cast<int32_t>(std::abs(end_.id % 9973)), 22, 12);
    const auto colors =
        won ? std::vector{App::Red, App::Gold, White, main} : std::vector{White, U::Hex("#94A3B8")};
    U::Stretch(U::New("Confetti", object()))
        ->Add<VictoryPaper>()
        ->Begin(static_cast<int32_t>(std::abs(end_.id % 100'000)), won ? 70 : 24, colors, PaperUntil);
}

Ref<Text> WarVictory::Line(const std::string& text, int size, Color color, float y, float height,
                           U::Wt weight) {
    // The text may shrink to 9, and a `size` below 9 becomes its own lower limit.
    auto line = App::Fit(object(), text, std::min(size, 9), size, color, weight, Align::MiddleCenter);
    Middle(line, 0, y, 380, height);
    return line;
}

void WarVictory::BuildWords() {
    const auto* winner = Winner();
    Line(Strings::Upper("Война клубов · " + end_.city), 13, App::Red.WithAlpha(0.95f), 330, 20, U::Wt::Bold);
    title_ =
        U::TxtW(object(), winner ? "ПОБЕДА!" : "НИЧЬЯ", 58, White, Align::MiddleCenter, U::Wt::Bold, "Title");
    title_->SetWrap(false);
    Middle(title_, 0, 280, 400, 70);
    if (winner) VGradient::On(title_, U::Hex("#FFF6C2"), U::Hex("#F59E0B"));
    title_->object().Add<Shadow>()->Set((winner ? U::Hex("#5A0010") : Black).WithAlpha(0.8f), {0, -5});

    const auto names = winner ? App::Called(winner->tag, winner->name)
                              : "[" + App::Esc(end_.a.tag) + "] и [" + App::Esc(end_.b.tag) + "]";
    Line(names, 24, White, -6, 34, U::Wt::Bold);
    // In a draw nothing changes hands: if one side defended, the city stays with its holder,
    // otherwise it stays free.
    const bool held = end_.a.defender || end_.b.defender;
    Line(winner ? (end_.kept ? "удержал " : "захватил ") + War::Accusative(end_.city) + "!"
                : end_.city + (held ? " остаётся у хозяина" : " остаётся свободным"),
         17, White.WithAlpha(0.85f), -40, 24, U::Wt::SemiBold);
}

// The logo is smaller than the frame, and the difference is the coloured rim: 160 against 150
// leaves 5 on each side.
ObjectRef WarVictory::Frame(ObjectArg parent, const NWarSide& side, Color color, float size, float radius,
                            float logo) {
    auto frame =
        App::GradientBox(parent, Lerp(color, White, 0.3f), Lerp(color, Black, 0.45f), radius, 0, "Frame");
    Middle(frame, 0, 0, size, size);
    Middle(App::Logo(frame, side, logo, color), 0, 0, logo, logo);
    return frame;
}

// The golden ring of 176 shows 8 around the frame of 160. All of it hangs on `logo_`, so `Arrive`
// moves ring, frame and cup together.
void WarVictory::BuildWinner(const NWarSide& side, Color color) {
    logo_ = App::GradientBox(object(), U::Hex("#FFF3C4"), U::Hex("#C9932E"), 46, 0, "Ring");
    Middle(logo_, 0, LogoY, 176, 176);
    Frame(logo_, side, color, 160, 40, 150);
    auto cup = App::GradientBox(logo_, U::Hex("#FFE7A3"), U::Hex("#C9932E"), 22, 0, "Cup");
    U::Place(cup, 1, 1, 8, 8, 52, 52);
    Ui::Border(cup, 26, 0.6f);
    U::Stretch(U::Sprite(cup, Icons::Get(Ic::Trophy), U::Hex("#3A2606")), 12, 12, 12, 12);
}

// With middles 80 to either side and frames 118 wide, 42 stay free between them and the pair takes
// 278 of the 300.
void WarVictory::BuildBoth() {
    logo_ = Middle(U::New("Both", object()), 0, LogoY, 300, 130);
    Frame(logo_, end_.a, colorA_, 118, 30, 108)->rect.SetPosition({-80, 0});
    Frame(logo_, end_.b, colorB_, 118, 30, 108)->rect.SetPosition({80, 0});
}

void WarVictory::BuildScore() {
    auto box = U::Img(object(), Black.WithAlpha(0.55f), 16, "Score");
    Middle(box, 0, -84, 300, 40);
    Ui::Border(box, 16, 0.14f);
    // `left` and `right` are the insets from the box. Of its 300 the first score takes 10 to 140
    // and the second 160 to 290, which leaves 20 for the colon however long the numbers are.
    auto part = [&](const std::string& text, Color color, Align align, float left, float right) {
        U::Stretch(App::Fit(box, text, 11, 17, color, U::Wt::Bold, align), left, 0, right, 0);
    };
    part(Fmt::Num(end_.a.score), colorA_, Align::MiddleRight, 10, 160);
    part(":", White, Align::MiddleCenter, 0, 0);
    part(Fmt::Num(end_.b.score), colorB_, Align::MiddleLeft, 160, 10);
}

void WarVictory::BuildGains() {
    // A city without a bonus of its own gets the general line about income per city.
    const auto perk = end_.bonus < 1 ? "Участники клуба получают +3% к доходу за каждый город"
                                     : App::Esc(end_.tier) + ": участники клуба получают +" +
                                           std::to_string(end_.bonus) + "% к доходу";
    Line(perk, 13, App::Gold, -122, 20, U::Wt::SemiBold);
    // Without a prize for each fighter the whole line is left out, the treasury's share too.
    if (end_.eachPrize < 1) return;
    // Both sums go through `PrizeFor` with `kept`, so the line shows what is paid after that rule,
    // not the raw numbers of the message.
    const auto prize = [&](int64_t whole) { return Fmt::Short(War::PrizeFor(whole, end_.kept)); };
    Line("Общак +" + prize(end_.clubPrize) + " · каждому бойцу +" + prize(end_.eachPrize) +
             (end_.kept ? " (удержание — половина)" : ""),
         12, White.WithAlpha(0.85f), -144, 18, U::Wt::Medium);
}

void WarVictory::BuildButton() {
    button_ = App::GradientBox(object(), U::Hex("#FF3B4E"), U::Hex("#8E0014"), 20, 0.3f, "Ok");
    Middle(button_, 0, -196, 300, 58);
    U::Stretch(
        U::TxtW(button_, Winner() ? "УРА!" : "Ждём реванша", 18, White, Align::MiddleCenter, U::Wt::Bold));
    U::Clickable(button_, [this] { Leave(); });
    buttonGroup_ = button_->GetOrAdd<Group>();
    buttonGroup_->SetAlpha(0);
    // Invisible is not enough: without this an early tap could hit the button before it is seen.
    buttonGroup_->SetInteractive(false);
}

// How it moves ----------------------------------------------------------------------------------------------

void WarVictory::OnUpdate() {
    FrameGovernor::Poke();
    // A long frame counts as 0.05 seconds at most, so a hitch cannot skip the entrance. Below 20
    // frames a second the scene therefore lasts longer than `EndsAt` in real time.
    time_ += std::min(Clock::Delta(), 0.05f);
    Arrive();
    Shine();
    // From here on the tween in `Leave` owns the alpha; going on would set it back to full and
    // make the button live again.
    if (closing_) return;
    group_->SetAlpha(Clamp01(time_ / 0.35f));
    if (time_ > ButtonAt) {
        buttonGroup_->SetAlpha(Clamp01((time_ - ButtonAt) / 0.4f));
        buttonGroup_->SetInteractive(true);
        button_->rect.SetScale(1 + 0.03f * std::sin(4 * time_));
    }
    if (time_ > EndsAt) Leave();
}

// The title shrinks into its place and the logo drops into its own, bouncing; then both breathe.
void WarVictory::Arrive() {
    // The title shrinks from 0.15 to 0.6 seconds and the logo falls from 0.45 to 1.15, so the two
    // overlap a little.
    const float shrunk = Clamp01((time_ - 0.15f) / 0.45f), fallen = Clamp01((time_ - 0.45f) / 0.7f);
    title_->object().rect.SetScale(shrunk < 1 ? 2.2f - 1.2f * Ease::OutCubic(shrunk)
                                              : 1 + 0.03f * std::sin(3 * time_));
    title_->SetColor(White.WithAlpha(Clamp01(2 * shrunk)));
    logo_->rect.SetPosition({0, LogoY + 260 * (1 - Ease::OutCubic(fallen))});
    // The cosine touches zero at a third of the fall and at its end, while 1 - `fallen` damps it.
    // The scale goes from 0.6 to 1 at one third, back to about 0.87 at two thirds, and ends at 1,
    // where the breathing takes over without a jump.
    const float bounce = std::abs(std::cos(1.5f * std::numbers::pi_v<float> * fallen));
    logo_->rect.SetScale(fallen < 1 ? 0.6f + 0.4f * Clamp01(1 - (1 - fallen) * bounce)
                                    : 1 + 0.025f * std::sin(2.4f * time_));
}

void WarVictory::Shine() {
    rays_->rect.SetRotation(-14 * time_);
    for (size_t i = 0; i < rayList_.size(); i++)
        rayList_[i]->SetColor(
            App::Gold.WithAlpha(0.05f + 0.04f * std::sin(2 * time_ + static_cast<float>(i))));
    wide_->object().rect.SetScale(1 + 0.06f * std::sin(1.6f * time_));
    // Only the alpha changes, between 0.1 and 0.3; the hue chosen for a win or a draw is read back
    // and kept.
    inner_->SetColor(inner_->GetColor().WithAlpha(0.2f + 0.1f * std::sin(2.3f * time_)));
}

void WarVictory::OnBack() {
    if (time_ > ButtonAt) Leave();
}

void WarVictory::Leave() {
    // The button, the back key and the time limit can all come here; only the first call starts
    // the fade.
    if (std::exchange(closing_, true)) return;
    buttonGroup_->SetInteractive(false);
    // The tween runs on the phone and may outlast the stage, so both steps check their references
    // before use.
    Phone::I->Tween(
        0.3f,
        [group = group_](float part) {
            if (group) group->SetAlpha(1 - part);
        },
        [show = Ref<WarVictory>(this)] {
            if (show) show->Close();
        });
}
