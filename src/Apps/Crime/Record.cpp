// A criminal record, and how adverts clear it early.
#include <algorithm>

#include "Apps/Crime/CrimeApp.h"
#include "Game/Fmt.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Online/Ads.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

const std::string All = std::to_string(Game::RecordAds);

// Clamped so that the bar and the counters built on it stay within 0 and RecordAds, even if the
// saved count lies outside.
int32_t Watched() { return std::clamp(Game::S->recordAds, 0, Game::RecordAds); }
// Both sides become floats before the division; as integers the result would stay 0 until the last
// advert. Were 5 needed, 2 watched would give 0.4.
float Share() { return static_cast<float>(Watched()) / static_cast<float>(Game::RecordAds); }

// SameRecord() is called before the advert starts, and what it returns is asked once the advert is
// done. If the answer is no, the advert is not counted and `then` is not called.
void Watch(std::function<void(bool cleared)> then) {
    Ads::Show("record_clear", [then = std::move(then), same = Game::SameRecord()] {
        if (!same) return;
        Game::RecordAdWatched();
        // Read after the advert has been counted, so the one that completes the set reports the
        // record as cleared.
        const bool cleared = !Game::HasRecord();
        if (cleared) Sfx::Win();
        then(cleared);
    });
}

// The callback for the card on the page. An empty first argument to Res means there is no refusal,
// so the second text is shown as a success.
void TellCard(bool cleared) {
    if (cleared) return Phone::I->Res("", "Судимость снята — самозанятость, ИП и ООО снова можно оформить");
    Phone::I->Toast("Ролик засчитан: " + std::to_string(Game::S->recordAds) + " из " + All);
    Phone::I->RefreshNow();
}

void Cleared(Ui& ui) {
    ui.Big("Судимость снята", 24, CrimeApp::Green);
    ui.W("Самозанятость, ИП и ООО снова можно оформить в «Госслуге» → «Бизнес».", 13, U::Wt::Regular,
         ui.T.sub);
    ui.Button("Готово", ui.Close, {.icon = Ic::Check, .h = 46});
}

// Runs again on each refresh of the sheet. As it asks for the record first, the same sheet turns
// into the "cleared" view after the last advert, or when the record has run out by then.
void BuildSheet(Ui& ui) {
    if (!Game::HasRecord()) return Cleared(ui);
    ui.W("После ареста действует запрет на самозанятость, ИП и ООО — ещё " + Fmt::Timer(Game::RecordLeft()) +
             ". Посмотрите " + All + " рекламных роликов, и судимость снимут досрочно.",
         13, U::Wt::Regular, ui.T.sub);
    ui.Bar(Share(), CrimeApp::Red);
    ui.W("Просмотрено " + std::to_string(Watched()) + " из " + All, 12, U::Wt::Medium, ui.T.sub);
    // The number of the advert about to be watched, held at RecordAds so that a full count does
    // not offer one past the end.
    const int32_t next = std::min(Watched() + 1, Game::RecordAds);
    ui.Button("Смотреть ролик (" + std::to_string(next) + " из " + All + ")",
              [refresh = ui.Refresh] { Watch([refresh](bool) { refresh(); }); },
              {.icon = Ic::Play, .enabled = !Game::Jailed(), .h = 46});
}

}  // namespace

void CrimeApp::RecordCard(Ui& ui) {
    // In jail the card is left out altogether, while the sheet stays readable there with its
    // button disabled.
    if (!Game::HasRecord() || Game::Jailed()) return;
    Ui card = Box(ui, 0.72f, LuxMetal::Crimson);
    Ui row = card.In(card.Row(-1, 12));
    Lux::EmblemLE(row.Root, LuxMetal::Crimson, Ic::Lock, 40, 1, Red);
    row.TwoLine("Судимость", "Запрет на самозанятость, ИП и ООО ещё " + Fmt::Timer(Game::RecordLeft()), 15,
                White, Lux::Dim);
    const auto watched = std::to_string(Watched());
    card.W("Снимите её досрочно: посмотрите " + All + " рекламных роликов. Просмотрено " + watched + " из " +
               All + ".",
           13, U::Wt::Regular, th.sub);
    card.Bar(Share(), Red, 6);
    card.Button("Реклама · снять судимость (" + watched + "/" + All + ")", [] { Watch(TellCard); },
                {.icon = Ic::Play, .h = 44});
}

void CrimeApp::RecordSheet() {
    if (!Game::HasRecord()) return Phone::I->Toast("Судимости нет");
    Phone::I->Sheet("Снятие судимости", BuildSheet, &th);
}
