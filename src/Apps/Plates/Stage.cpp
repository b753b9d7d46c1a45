// The stage with the plate, and what the player does there: he draws a number, and sells it at once if he
// likes.
#include "Apps/Plates/PlatesApp.h"
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Trade/PlateReg.h"
#include "UI/Cars/MetalPlate.h"
#include "UI/Dashboard.h"
#include "UI/Kit/Shine.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/AntiBot.h"
#include "UI/Phone.h"
#include "UI/Phone/Aurora.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// LongestRoll is a limit for the case that the drum never reports back; normally Landed replaces
// it with the short AfterRoll, which leaves time for the flash.
constexpr double LongestRoll = 9, AfterRoll = 0.45;  // seconds without a rebuild

// The index is the tier, 0 to 4, so the order of the rows matters. Scenery also uses the last row
// when no plate has been drawn.
const std::vector<std::string_view> StagePal[] = {{"#3A3A3C", "#1C1C1E", "#2C2C2E", "#000000"},
                                                  {"#30D158", "#0B3D1C", "#1C1C1E", "#000000"},
                                                  {"#0A84FF", "#0A2A5C", "#1C1C1E", "#000000"},
                                                  {"#BF5AF2", "#4A1670", "#1C1C1E", "#000000"},
                                                  {"#FF9F0A", "#FF375F", "#6B2A00", "#000000"}};

// The last draw belongs to a player, while the flag below belongs to the one drum on the screen.
// That is why one is kept per player and the other is not.
Game::OfPlayer<std::shared_ptr<Plate>> last;
bool rolling = false;  // the drum on the screen, whoever plays

// What stands on the screen now
struct {
    // Filled anew by Stage, SpinButton and QuickActions on every build. Code that runs later,
    // after a roll or a request, tests them before use because the page may have gone by then.
    Ref<PlateView> plate;
    Ref<Text> tier, value;
    ObjectRef spin, sellRow;
} stage;  // whoever plays

int32_t TierOf(const Plate& plate) { return Plates::Tier(Plates::Score(plate.num, plate.reg)); }
std::string Most() { return std::to_string(Game::PlateReserveMax); }
std::string FullText() { return "Резерв полон (" + Most() + ") — продайте или повесьте номер"; }
// HoldUntil is a point in time and not a length, so each call replaces the hold before it. Zero
// lifts it at once.
void Hold(double seconds) { Phone::HoldUntil = seconds > 0 ? Clock::Now() + seconds : 0; }

void PaintSpinButton();
void SetRolling(bool on) {  // the page is not rebuilt meanwhile
    rolling = on;
    PaintSpinButton();
}

void Tell(const Plate& drawn) {
    // The tier and the value are created together in Stage, so one test covers both.
    if (!stage.tier) return;
    stage.tier->SetText(Data::At(Plates::TierNames(), TierOf(drawn)));
    stage.tier->SetColor(Plates::TierColor(TierOf(drawn)));
    stage.value->SetText("≈ " + Fmt::Rub(Plates::Value(drawn.num, drawn.reg)) +
                         (Game::Has(Game::S->plates, drawn) ? " · в резерве" : ""));
}

void Landed(const std::shared_ptr<Plate>& drawn) {
    // The flag goes first so that the button is painted as ready again. The result appears only
    // now, after the drum has stopped; Draw had put a waiting text in its place.
    SetRolling(false);
    Tell(*drawn);
    if (stage.tier) stage.tier->object().Get<Flash>()->Go(White);
    Hold(AfterRoll);
}

void Draw() {
    Game::Refusal why;
    // The plate is decided here, before the drum moves; the roll merely turns to it. Without a
    // plate the reason is shown and nothing on the stage changes.
    const auto drawn = Game::SpinPlate(why);
    if (!drawn) return Phone::I->Toast(why, true);
    *last = drawn;
    Sfx::Cash();
    // The number may arrive when the stage is no longer on the screen. Then there is no drum to
    // turn, and the screen is simply refreshed.
    if (!stage.plate) return Phone::I->RefreshNow();
    SetRolling(true);
    // The row offers the plate drawn before this one, so it is hidden while the new one is
    // turning.
    if (stage.sellRow) stage.sellRow->SetActive(false);
    // A rebuild during the roll would destroy the drum and cut it short, so rebuilds are held back
    // until it lands or the limit runs out.
    Hold(LongestRoll);
    stage.tier->SetText("Барабан крутится…");
    stage.tier->SetColor(White);
    stage.value->SetText("");
    stage.plate->Roll(drawn->num, drawn->reg, TierOf(*drawn), [drawn] { Landed(drawn); });
}

void SpinDrum() {
    // Taps during a roll or a request are ignored in silence, since the button already says what
    // is going on. The other obstacles each give their reason, and the full reserve is checked
    // before a number is requested.
    if (rolling || PlateReg::Issuing()) return;
    if (AntiBot::Blocked()) return AntiBot::ShowBlock();
    if (const auto why = Net::NeedOnline(); !why.empty()) return Phone::I->Toast(why, true);
    if (Game::ReserveFull()) return Phone::I->Toast(FullText(), true);
    PlateReg::Issue("spin", Game::GenSpinPlate, Draw);
}

void PaintSpinButton() {
    if (!stage.spin) return;
    U::Clear(stage.spin);
    // The button is emptied and painted again in the same place, so its look can change without
    // rebuilding the page. Any of the four conditions turns it grey and takes away the shine.
    const bool blocked = AntiBot::Blocked(), full = Game::ReserveFull(), issuing = PlateReg::Issuing(),
               off = rolling || issuing || blocked || full;
    auto button = off ? Lux::Grad(stage.spin, U::Hex("#3A3A3C"), U::Hex("#2C2C2E"), 28, "Spin")
                      : Lux::Grad(stage.spin, PlatesApp::Orange, PlatesApp::Rose, 28, "Spin");
    U::Stretch(button);
    if (!off) {
        // The mask keeps the moving shine inside the rounded button.
        button->object().Add<Mask>();
        auto shine = U::Stretch(U::New("Shine", button))->Add<TextureImage>();
        shine->SetTexture(Shine(0.28f));
        shine->SetWindow({0, 0, 0.5f, 1});
        shine->object().Add<Shimmer>()->speed = 0.35f;
    }
    auto line = U::Stretch(U::New("Line", button));
    U::HL(line, 8, 0, 0, 0, 0, Align::MiddleCenter);
    U::LE(U::Sprite(line, Icons::Get(Ic::Spark), White), {.h = 18, .w = 18, .flexW = 0});
    // The first match wins. If the draw has just taken the last free place in the reserve, the
    // label still says that the drum is turning and reports the full reserve afterwards.
    const auto label = rolling   ? "Барабан крутится…"
                       : issuing ? "Подбираем номер…"
                       : blocked ? "Заблокировано до " + AntiBot::Until()
                       : full    ? "Резерв полон"
                                 : "Крутить · " + Fmt::Rub(Game::PlateSpinCost);
    U::TxtW(line, label, 17, White, Align::MiddleLeft, U::Wt::SemiBold)->SetWrap(false);
    // A grey button can still be tapped, so that SpinDrum can explain a block or a full reserve.
    U::Clickable(button, SpinDrum);
}

void SellNow(const std::shared_ptr<Plate>& plate) {
    // The plate may have been sold or hung on a car since the button was built, so it is looked
    // for again before the sale.
    if (rolling || !Game::Has(Game::S->plates, *plate)) return;
    Game::SellPlateInstant(*plate);
    *last = nullptr;
    Phone::I->Res("", "Продано", true);
}

// Back to front
void Scenery(ObjectArg panel, int32_t tier) {
    // Without a plate the tier is -1, which is no valid index; the stage then borrows the colours
    // of tier 4.
    Aurora::Create(panel, 0.7f, StagePal[tier < 0 ? 4 : tier]);
    U::Place(U::Sprite(panel, Art::Glow(), White.WithAlpha(0.12f), "Light", false), 0.5f, 1, 0, 160, 420,
             320);
    U::Stretch(
        U::Sprite(panel, Art::Gradient(Black.WithAlpha(0), Black.WithAlpha(0.65f)), {}, "Floor", false));
    U::TopStrip(U::TxtW(panel, Kit::Spaced("ВЫБИВ НОМЕРА"), 11, White.WithAlpha(0.6f), Align::MiddleCenter,
                        U::Wt::SemiBold),
                18, 16);
}

}  // namespace

std::shared_ptr<Plate> PlatesApp::Last() { return *last; }

void PlatesApp::ForgetRoll() {
    // The hold is lifted only if a roll was really cut off. After a normal landing the flag is
    // already false, and the short pause for the flash is left to run out.
    if (std::exchange(rolling, false)) Hold(0);
}

void PlatesApp::Stage(Ui& ui) {
    const auto plate = Last();
    const int32_t tier = plate ? TierOf(*plate) : -1;
    auto panel = U::Img(ui.Root, Black, 28, "Stage");
    U::LE(panel, 268);
    panel->object().Add<Mask>();
    Scenery(panel, tier);

    auto holder = U::Place(U::New("Plate", panel), 0.5f, 0.5f, 0, 14, 330, 80);
    // Before the first draw, and after a quick sale, a sample plate stands here.
    stage.plate = MetalPlate::Build(holder, plate ? plate->num : "А000АА", plate ? plate->reg : "77", 320);
    stage.tier = U::TxtW(panel, "Испытайте удачу", 22, White, Align::MiddleCenter, U::Wt::Bold, "Tier");
    U::BottomStrip(stage.tier, 52, 28);
    stage.tier->object().Add<Flash>();
    stage.value = U::TxtW(panel, "Каждая крутка — новый номер в ваш резерв", 13, White.WithAlpha(0.65f),
                          Align::MiddleCenter, U::Wt::Medium, "Value");
    U::BottomStrip(stage.value, 28, 18);
    // Tell writes into the tier and value texts, so it can run only after both have been made. It
    // replaces the invitation with the facts about the last plate.
    if (plate) Tell(*plate);
    // Tiers 3 and 4 are celebrated, but not while the next number is already being issued.
    if (tier > 2 && !PlateReg::Issuing()) stage.plate->Celebrate(tier);
    Ui::Border(panel, 28, 0.1f);
}

void PlatesApp::SpinButton(Ui& ui) {
    stage.spin = U::New("SpinPlace", ui.Root);
    U::LE(stage.spin, 58);
    PaintSpinButton();
}

void PlatesApp::QuickActions(Ui& ui) {
    // Reset before the early returns below. Otherwise Draw could still be holding the row of an
    // earlier build.
    stage.sellRow = nullptr;
    if (Game::ReserveFull()) {
        ui.W("В резерве " + Most() + " номеров — продайте лишние на «Чёрном рынке» или повесьте на машину",
             12, U::Wt::Regular, ui.T.sub, Align::MiddleCenter);
        return;
    }
    const auto plate = Last();
    // The actions concern a plate that is still in the reserve. After a sale Last() is empty, and
    // the row does not appear.
    if (!plate || !Game::Has(Game::S->plates, *plate)) return;
    Ui row = ui.In(ui.Row(40, 8));
    stage.sellRow = row.Root;
    row.FlexButton("Барыге · " + Fmt::Short(Game::AfterBailiffs(Game::PlateInstant(*plate))),
                   [plate] { SellNow(plate); }, Btn::Glass, {.icon = Ic::Cash, .h = 40, .textSize = 14});
    row.FlexButton("В резерв", [] { Phone::I->OpenApp(AppId::Gos); }, Btn::Glass,
                   {.icon = Ic::Key, .h = 40, .textSize = 14});
}
