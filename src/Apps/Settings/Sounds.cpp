// Sounds, vibration and the keyboard.
#include "Apps/Settings/SettingsApp.h"
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Keyboard/Spell.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// The system's keyboard in place of the phone's own
void UseSystemKeyboard(bool on) {
    // Closed while the old mode still holds, so that the phone's own keyboard isn't left on the
    // screen after the switch.
    if (IosKeyboard::IsOpen()) IosKeyboard::Close();
    // The two values are opposites: on = true sets OwnKeyboard to false and stores kb_system as 1.
    // Change them together, or the running phone and the saved choice disagree.
    PhoneInput::OwnKeyboard = !on;
    Prefs::Set("kb_system", on ? 1 : 0);
    Prefs::SaveSoon();
}

void Alerts(Ui& ui) {
    const Color pink = U::Hex("#EC4899");
    auto& s = *Game::S;
    auto list = ui.List();
    // The switches take their first position from s, but the handlers go through Game::S at the
    // time of the tap, so no reference outlives this function.
    list.Toggle(Ic::Sound, pink, "Звуки", "Нажатия, уведомления, касса, музыка", s.sound,
                [](bool on) { Game::S->sound = on; });
    list.Toggle(Ic::Vibrate, pink, "Вибрация", "При важных событиях", s.vibration,
                [](bool on) { Game::S->vibration = on; });
    list.Toggle(Ic::Lock, pink, "Звук блокировки", "", s.lockSound, [](bool on) { Game::S->lockSound = on; });
    ui.Button("Радио — включить музыку", [] { Phone::I->OpenApp(AppId::Radio); }, Btn::Glass,
              {.icon = Ic::Sound, .h = 42, .textSize = 16});
}

void Words(Ui& ui) {
    const Color green = U::Hex("#30D158");
    auto list = ui.List();
    list.Toggle(Ic::Check, green, "Автоисправление",
                "Исправляет опечатку, когда слово дописано. ⌫ сразу после — вернёт ваше слово и запомнит его",
                Spell::AutoCorrect(), Spell::SetAutoCorrect);
    list.Toggle(Ic::Text, green, "Подсказки слов",
                "Три варианта над клавиатурой. «Слово» в кавычках — оставить как написано и запомнить",
                Spell::Suggest(), Spell::SetSuggest);
    Spell::Warm();  // only then the learned words are counted
    const int learned = Spell::UserCount();
    // With no learned words there is nothing to forget, and the button is left out.
    if (learned < 1) return;
    // ui is copied, since the tap comes after Words has returned. The Refresh builds the page
    // again, and with the count back at zero the button goes away.
    auto forget = [ui] {
        Spell::ForgetAll();
        Phone::I->Toast("Свои слова удалены");
        ui.Refresh();
    };
    ui.Button("Забыть мои слова (" + std::to_string(learned) + ")", forget, Btn::Glass,
              {.icon = Ic::Trash, .h = 40});
}

}  // namespace

void SettingsApp::Sounds(Ui& ui) {
    Alerts(ui);
    ui.Section("Клавиатура");
    // This switch is on for the system's keyboard, so it shows the negation of OwnKeyboard,
    // matching the argument that UseSystemKeyboard expects.
    ui.List().Toggle(Ic::Text, U::Hex("#0A84FF"), "Клавиатура телефона",
                     "Использовать свою клавиатуру (Gboard и др.) вместо встроенной в стиле iPhone",
                     !PhoneInput::OwnKeyboard, UseSystemKeyboard);
    ui.Sub(
        "Встроенная клавиатура не закрывает поле ввода. Со своей клавиатурой доступны свайп-набор, "
        "голосовой ввод и ваши словари.",
        11);
    Words(ui);
    ui.Sub("Чтобы поставить курсор, нажмите на нужное место в тексте или проведите пальцем по пробелу.", 11);
    ui.Button("Проверить звук", Sfx::Win, Btn::Glass, {.icon = Ic::Sound, .h = 44, .textSize = 15});
}
