// The crimes that the player may commit.
#include <cmath>

#include "Apps/Crime/CrimeApp.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Street/Crimes.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

using App = CrimeApp;

// Both bounds are strict, tested from the highest down: a chance of 0.5 gives Crimson, 0.3 gives
// Copper, and exactly 0.25 still gets the app's own metal.
const LuxMetal& RiskMetal(float chance) {
    return chance > 0.45f ? LuxMetal::Crimson : chance > 0.25f ? LuxMetal::Copper : App::M;
}

// Kinds other than 0 pay in something that takes a garage slot, so with none free the full-garage
// text replaces the prize. A kind that is neither 1 nor 2 falls through to the money range.
std::string Reward(const Crime& crime) {
    if (crime.kind != 0 && Game::FreeSlots() < 1) return "Гараж полон — на разборку";
    if (crime.kind == 1) return "Машина";
    if (crime.kind == 2) return "Премиум-авто";
    return Fmt::Short(crime.min) + "–" + Fmt::Short(crime.max);
}

void Terms(Ui& card, const Crime& crime, float chance, bool locked) {
    auto row = card.Flow();
    // Rounded, not cut, so a product just under a whole number does not show one percent less. In
    // the default rounding mode halves go to the even number: 0.125 shows as 12%, 0.375 as 38%.
    const auto risk = static_cast<int>(std::nearbyint(chance * 100));
    Lux::Pill(row, "Риск " + std::to_string(risk) + "%", RiskMetal(chance), true);
    Lux::Pill(row, Reward(crime), LuxMetal::Gold);
    Lux::Pill(row, std::to_string(crime.seconds) + " c", LuxMetal::Gunmetal);
    if (locked) Lux::Pill(row, "Ур. " + std::to_string(crime.level), LuxMetal::Gunmetal);
}

// Needed tools are listed whether owned or not, green or red, so the player sees what is missing.
// A bonus tool appears only once he has it, so nothing on the card tells of the ones he lacks.
void Tools(Ui& card, const Crime& crime) {
    Ui row = card.In(card.Flow());
    const auto name = [](int32_t tool) { return Data::At(Game::CrimeTools(), tool).name; };
    for (int32_t tool : crime.need) row.Chip(name(tool), Game::HasCrimeTool(tool) ? App::Green : App::Red);
    for (int32_t tool : crime.bonus)
        if (Game::HasCrimeTool(tool)) row.Chip("+ " + name(tool), U::Hex("#818CF8"));
}

// StartCrime answers with the reason for a refusal, or an empty string once the crime has begun.
// It is asked again here because the card was drawn from an earlier check, and the state may have
// changed before the tap.
void Start(int32_t index) {
    const auto why = Game::StartCrime(index);
    if (why.empty()) Sfx::Click();
    Phone::I->Res(why, "Пошли. Без лишнего шума.");
}

void JobCard(Ui& ui, int32_t index) {
    const auto& crime = Data::At(Game::Crimes(), index);
    const bool locked = Game::S->level < crime.level;
    Ui card = App::Box(ui, locked ? 0.7f : 0.72f, locked ? LuxMetal::Gunmetal : App::M);
    App::Head(
        card,
        {"crime_" + std::to_string(index), crime.icon, locked ? U::Hex("#4B5563") : App::Acid, 54, locked},
        crime.name, crime.desc, locked ? App::th.sub : White);
    Terms(card, crime, Game::CrimeChance(index), locked);
    Tools(card, crime);
    const auto why = Game::CrimeCheck(index);
    // One string drives the whole button: an empty refusal gives the usual label and an enabled
    // solid button, anything else becomes the label of a disabled one.
    auto button = Lux::WideButton(card, why.empty() ? "На дело" : why, App::M, [index] { Start(index); },
                                  {.icon = Ic::Fire, .enabled = why.empty(), .solid = why.empty(), .h = 44});
    if (why.empty()) return;
    // The text object is kept so that the refusal can be rewritten in place. This relies on the
    // button holding at least one Text, since front() of an empty list is undefined.
    const auto label = button->GetInside<Text>().front();
    card.Live(  // the refusal may name a time
        [=] {
            // While a refusal stands only its wording changes. Once it is gone new text would not
            // be enough, as the button was built disabled, so the screen is marked for rebuilding.
            const auto now = Game::CrimeCheck(index);
            now.empty() ? Phone::I->MarkDirty() : label->SetText(now);
        },
        1);
}

// Whoever has a business reads what it may cost before he goes.
void Stake(Ui& ui) {
    const auto lost = Game::LostIfCaught();
    if (lost.empty()) return;
    Ui card = App::Box(ui, 0.72f, LuxMetal::Crimson);
    card.W("Поймают — потеряете:", 15, U::Wt::SemiBold, App::Red);
    card.W(Strings::Literal(lost), 13, U::Wt::Regular, White);
}

// The common part ends without a full stop, so each branch must bring its own punctuation: VIP
// starts a new sentence, the other carries on the list of losses after the hour in jail.
std::string IfNoticed() {
    const auto text = Strings::Format(
        "Если заметят — погоня. Уйдёте — растеряете {0}% наличной добычи. Поймают: 1 час в СИЗО",
        {std::to_string(Game::LostInChase)});
    if (Game::Vip()) return text + ". У VIP ничего не изымают.";
    return text +
           ", изъятие чёрных наличных (115-ФЗ), машин в угоне и с поддельными документами, снаряжения, −" +
           std::to_string(Game::ScoreLostInJail) +
           " к кредитному рейтингу и запрет на самозанятость, ИП и ООО на 3 игровых месяца. Чистые деньги, "
           "счёт, вклады и обычные машины не трогают.";
}

}  // namespace

void CrimeApp::Jobs(Ui& ui) {
    Lux::Header(ui, "Схемы · чем выше куш, тем выше риск", "Дела", Acid);
    Stake(ui);
    // The position in the table is the crime's identity throughout: the same index goes to the
    // chance, the check, the icon key and the start.
    for (size_t i = 0; i < Game::Crimes().size(); i++) JobCard(ui, static_cast<int32_t>(i));
    ui.W(IfNoticed(), 12, U::Wt::Regular, th.sub);
}
