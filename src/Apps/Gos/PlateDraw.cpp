// A plate by chance, for a fee: the drums turn to what was drawn.
#include "Apps/Gos/GosApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Net/Trade/PlateReg.h"
#include "UI/Cars/MetalPlate.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// Each Hold replaces the one before, so 120 is only a ceiling for the wait: Draw clears it as soon
// as it runs, then sets 8 for the drums, and Landed sets 2 for the flash.
constexpr double HoldForAnswer = 120, HoldForDrums = 8, HoldForSparks = 2;  // seconds without a rebuild

Game::OfPlayer<std::shared_ptr<Plate>> lastRoll;  // stays on the page as long as the program runs

int32_t TierOf(const Plate& plate) { return Plates::Tier(Plates::Score(plate.num, plate.reg)); }
std::string Reserve() {
    return std::to_string(Game::S->plates.size()) + "/" + std::to_string(Game::PlateReserveMax);
}
std::string BlackMarketPays(const Plate& plate) {  // at once
    return Fmt::Rub(Game::AfterBailiffs(Game::PlateInstant(plate)));
}
// A page that is rebuilt stands still; it must not while the player looks at the drums.
void Hold(double seconds) { Phone::HoldUntil = Clock::Now() + seconds; }

// One build of the page
struct Page {
    // Callbacks share this struct and can outlive the widgets, so Draw tests this reference before
    // it touches the page.
    Ref<PlateView> plate;
    Ref<Text> tier, value;
    // Theme colours copied by Drums, because Tell and Draw also run later, when no Ui is at hand.
    Color text, sub;
    // True from a successful draw until Landed; Roll refuses a second press meanwhile.
    bool rolling = false;

    // Null means that nothing has been drawn yet: the page then shows the invitation and the size
    // of the reserve, without a price.
    void Tell(const std::shared_ptr<Plate>& drawn) const {
        tier->SetText(drawn ? Data::At(Plates::TierNames(), TierOf(*drawn)) : "Испытайте удачу");
        tier->SetColor(drawn ? Plates::TierColor(TierOf(*drawn)) : text);
        value->SetText(drawn
                           ? "На чёрном рынке дадут от " + BlackMarketPays(*drawn) + " · резерв " + Reserve()
                           : "Резерв: " + Reserve());
    }
};

// Runs when the drums stop. It needs a drawn plate, since TierOf dereferences it.
void Landed(Page& page, const std::shared_ptr<Plate>& drawn) {
    page.rolling = false;
    Hold(HoldForSparks);
    page.Tell(drawn);
    const int32_t tier = TierOf(*drawn);
    page.tier->object().Get<Flash>()->Go(Plates::TierColor(tier));
    // Tiers run from 0 to 4 here, so only 3 and 4 send a notification; a 2 gets just the flash in
    // its colour.
    if (tier > 2)
        Game::Notify(AppId::Gos, "Блатной номер!",
                     "Вам выпал " + Plates::Pretty(drawn->num, drawn->reg) + " — " +
                         Data::At(Plates::TierNames(), tier));
}

// Second half of Roll, called once the registry has answered. The draw itself happens in
// RollPlate, so the test for a vanished page has to come before it.
void Draw(const std::shared_ptr<Page>& page) {
    Hold(0);
    if (!page->plate) return;  // the player has gone on; nothing was paid
    Game::Refusal why;
    const auto drawn = Game::RollPlate(why);
    if (!drawn) {
        // Roll has overwritten the tier with its waiting text; this brings back the last plate
        // drawn, or the invitation.
        page->Tell(*lastRoll);
        return Phone::I->Toast(why, true);
    }
    Hold(HoldForDrums);
    // The result is stored before the drums stop, so a page built in the meantime already shows
    // the new plate.
    page->rolling = true;
    *lastRoll = drawn;
    page->tier->SetText("Барабан крутится…");
    page->tier->SetColor(page->sub);
    page->value->SetText("");
    page->plate->Roll(drawn->num, drawn->reg, TierOf(*drawn), [=] { Landed(*page, drawn); });
}

// First half of a draw: it checks what can be refused without the registry, then asks for a
// number. The reserve is tested here so that a full one costs no request.
void Roll(const std::shared_ptr<Page>& page) {
    if (page->rolling || PlateReg::Issuing()) return;
    if (Game::ReserveFull())
        return Phone::I->Toast(
            Strings::Format("В резерве максимум {0} номеров", {std::to_string(Game::PlateReserveMax)}), true);
    Hold(HoldForAnswer);
    page->tier->SetText("Подбираем номер…");
    PlateReg::Issue("roll", Game::GenFairPlate, [page] { Draw(page); });
}

void Drums(Ui& ui, const std::shared_ptr<Page>& page) {
    // Null before the first draw; the plate then shows the sample number with the first region
    // code of the player's region.
    const auto shown = *lastRoll;
    Ui box = GosApp::Box(ui, 20, 12);
    const auto& home = Game::Reg().codes[0];
    page->plate = GosApp::BigPlate(box, 78, shown && !shown->num.empty() ? shown->num : "А000АА",
                                   shown && !shown->reg.empty() ? shown->reg : home, 320);
    page->tier = box.W("", 18, U::Wt::Bold, ui.T.text, Align::MiddleCenter);
    // Landed fetches this component with Get, so it has to be added on each build.
    page->tier->object().Add<Flash>();
    page->value = box.W("", 13, U::Wt::Medium, ui.T.sub, Align::MiddleCenter);
    page->text = ui.T.text;
    page->sub = ui.T.sub;
    // Tell writes to the labels and reads the text colour, so it comes after they are set.
    page->Tell(shown);
    if (shown && TierOf(*shown) > 0) page->plate->Celebrate(TierOf(*shown));
}

void Catalogue(Ui& ui) {
    // Indexed by tier, the commonest first; the loop below counts down from 4 to show the rarest
    // on top.
    static constexpr const char* examples[] = {"Всё остальное", "123, зеркальные 1X1, 0XY",
                                               "777, 111…999, 100…900", "ААА, АМР, ЕКХ + 001–009",
                                               "А777АА 777, М001ММ 77"};
    Lux::Header(ui, "Каталог", "Редкость номеров", GosApp::GoldHi);
    auto list = Lux::List(ui, GosApp::M, GosApp::CardTop, GosApp::CardBottom);
    for (int32_t tier = 4; tier >= 0; tier--)
        list.Item(Ic::Star, Plates::TierColor(tier), Data::At(Plates::TierNames(), tier), examples[tier], "",
                  {});
}

}  // namespace

void GosApp::RollPage(Ui& ui) {
    ui.Sub(
        "Номер выдаётся случайно из серии вашего региона. Иногда выпадают красивые и даже блатные комбинации "
        "— их можно повесить на машину или продать на чёрном рынке.");
    // Each build gets its own Page, and callbacks of an earlier build keep the earlier one. What
    // has to survive a rebuild is in lastRoll.
    auto page = std::make_shared<Page>();
    Drums(ui, page);
    Lux::WideButton(ui, "Получить номер · " + Fmt::Rub(Game::FeeRoll), M, [page] { Roll(page); },
                    {.icon = Ic::Spark, .h = 52});
    Catalogue(ui);
    Lux::WideButton(ui, "Придумать свой номер", M, [ui] { ui.Push("Свой номер", CustomPage); },
                    {.icon = Ic::Star, .solid = false, .h = 48});
    ui.Button("Мои номера", [ui] { ui.Push("Мои номера", ReservePage); }, Btn::Glass,
              {.icon = Ic::Key, .h = 46});
}
