// The sheet of the tutorial: the present step, the plan, and the way out for who has played before.
#include "Engine/Strings.h"
#include "Game/Save/Save.h"
#include "UI/Ideas.h"
#include "UI/Phone.h"
#include "UI/Phone/SheetView.h"
#include "UI/Tutor/Mentor.h"
#include "UI/Tutor/RuzuVoice.h"
#include "UI/Tutor/State.h"

using namespace Engine;

namespace Tutor {
namespace {

constexpr Color Gold = U::Hex("#FFC93C"), Green = Signal::Green, Grey = U::Hex("#4B5563");

void Heading(Ui& hero, const Step& step) {
    Ui row = hero.In(hero.Row(76, 12));
    Mentor::Face(row.Root, 76);
    Ui texts = row.In(row.Group(3));
    // With no width of its own and a flexible share of 1, the text column takes what the portrait
    // of 76 leaves in the row.
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    texts.W(Strings::Format("ШАГ {0} ИЗ {1} · DUVAZ, МЕХАНИК",
                            {std::to_string(Index() + 1), std::to_string(Steps.size())}),
            11, U::Wt::SemiBold, White.WithAlpha(0.7f));
    texts.W(step.title, 20, U::Wt::Bold, Gold);
}

// "Открыть «Подработку»"
std::string ToOpen(AppId app) {
    auto name = AppTitle(app);
    // Puts a name in -а or -я into the accusative. A Cyrillic letter is two bytes in UTF-8, hence
    // size() - 2: "Подработка" is 20 bytes, and bytes 18 and 19 become "у". A name with another
    // ending, such as "Аукцион", stays as it is.
    for (auto& [ending, other] : {std::pair("а", "у"), std::pair("я", "ю")})
        if (name.ends_with(ending)) return "Открыть «" + name.replace(name.size() - 2, 2, other) + "»";
    return "Открыть «" + name + "»";
}

void WhatToDo(Ui& hero, const Step& step, const Action& close) {
    if (step.app && !Blocks(*step.app))
        hero.Button(ToOpen(*step.app),
                    [close, app = *step.app] {
                        close();
                        Phone::I->OpenApp(app);
                    },
                    step.done ? Btn::Primary : Btn::Glass, {.icon = Ic::ChevronR, .h = 46});
    if (step.done) {
        // Asked while the sheet is built, so the line tells how things stood at that moment.
        // Nothing here moves the tutorial on.
        const bool done = step.done();
        hero.W(done ? "Готово!" : "Шаг засчитается сам, как только вы это сделаете.", 12, U::Wt::Medium,
               done ? Green : White.WithAlpha(0.6f));
    } else {
        hero.Button(step.button.empty() ? "Дальше" : step.button,
                    [close] {
                        close();
                        // False, because the player's tap passes the step and not a condition that
                        // came true.
                        Next(false);
                    },
                    {.icon = Ic::Check, .h = 46});
    }
    if (!Collapsed()) return;
    hero.Button("Позвать механика",
                [close] {
                    close();
                    Expand();
                },
                Btn::Glass, {.icon = Ic::Sound, .h = 40, .textSize = 14});
}

void Plan(Ui& ui) {
    ui.Section("План");
    auto list = ui.List();
    for (size_t i = 0; i < Steps.size(); i++) {
        // With Index() at 2, rows 0 and 1 are past, row 2 is the present one, and the rest get a
        // grey lock and no note.
        const bool past = i < Index(), now = i == Index();
        list.Item(past  ? Ic::Check
                  : now ? Ic::ChevronR
                        : Ic::Lock,
                  past  ? Green
                  : now ? Gold
                        : Grey,
                  Steps[i].title,
                  past  ? "пройдено"
                  : now ? "сейчас"
                        : "",
                  "", {});
    }
}

void Skip(const Action& close) {
    close();
    RuzuVoice::Stop();
    // Must come before Save, or the saved game would still hold the tutorial as running.
    Game::S->tutor = Done;
    Ideas::TellOfStart();
    Game::MarkChanged();
    Game::Save();
    Phone::I->Toast("Обучение пропущено");
}

void Build(Ui& ui) {
    // Sheet asks the same before it opens, but the step is looked up here, and Index() has a
    // meaning only while the tutorial runs.
    if (!Active()) {
        ui.Sub("Обучение пройдено.");
        return;
    }
    const auto& step = Steps[Index()];
    Ui hero = ui.In(ui.Hero(U::Hex("#3B2A06"), U::Hex("#120C02"), 18));
    Heading(hero, step);
    hero.Label(step.text, 14, White.WithAlpha(0.88f));
    // Counts finished steps only: of ten, the first shows 0 and the last 0.9. Without the casts
    // the whole-number division would give 0 throughout.
    hero.Bar(static_cast<float>(Index()) / static_cast<float>(Steps.size()), Gold, 5);
    WhatToDo(hero, step, ui.Close);
    Plan(ui);
    ui.Button("Я уже играл — пропустить обучение",
              [close = ui.Close] {
                  // Nothing is changed until the player confirms. The callbacks hold their own
                  // copy of the closing action, as they run after Build has returned.
                  Phone::I->Alert(
                      "Пропустить обучение?",
                      "Сразу откроются игроки, чаты и сделки. Награда за обучение не начисляется.",
                      {{"Отмена", {}, Btn::Ghost}, {"Пропустить", [close] { Skip(close); }, Btn::Danger}});
              },
              Btn::Ghost, {.h = 38});
}

}  // namespace

void Sheet() {
    if (Active()) Phone::I->Sheet("Обучение", Build);
}

}  // namespace Tutor
