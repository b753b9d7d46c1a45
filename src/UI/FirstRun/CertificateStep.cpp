/*
 * Plays four stages on a timer and then goes on to the licence without a tap. Each tick redraws
 * the timeline with one more stage done; the last one turns the status green and starts an empty
 * tween, whose end calls Go. The bottom button is disabled throughout.
 */
#include "UI/FirstRun/Steps.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace Onboarding {

// A short show: four stages pass by themselves, then the licence follows.
void Certificate(Ui& page, Ui& strip) {
    static const std::vector<std::string> stages{"Генерация ключевой пары ГОСТ",
                                                 "Проверка личности по базе ГИБДД",
                                                 "Подписание сертификата УЦ", "Запись в реестр"};
    Head(page, "Выпуск ЭЦП", "Удостоверяющий центр «Zezodezi» формирует квалифицированный сертификат.");
    Ui card = page.In(page.Card(18, 12));
    auto list = card.Group(12);
    // The list is cleared before each drawing, or every tick would add another timeline below the
    // last.
    auto draw = [ui = card.In(list)](int current) mutable {
        U::Clear(ui.Root);
        ui.Timeline(stages, current);
    };
    draw(0);

    Ui state = card.In(card.Row(30));
    auto gear = state.Icon(Icons::Get(Ic::Gear), 22, state.T.accent2);
    gear->object().Add<Spin>();
    auto status = state.FlexText("Выполняется…", 14, state.T.sub);
    strip.Button("Подождите…", {}, {.enabled = false});

    card.Root->Add<Ticker>()->Set(0.7f, [=, show = card.Root, done = 0]() mutable {
        // The ticker keeps calling after the last stage. Without this return `done` would pass 4
        // and Go would be asked for again.
        if (done == static_cast<int>(stages.size())) return;
        draw(++done);
        Sfx::Click();
        if (done < static_cast<int>(stages.size())) return;
        status->SetText("Сертификат выпущен");
        status->SetColor(Signal::Green);
        gear->SetColor(Clear);  // its place keeps the line where it is
        Phone::I->Tween(
            0.6f, [](float) {},
            [show] {
                if (show) Go(6);  // unless the player went back meanwhile
            });
    });
}

}  // namespace Onboarding
