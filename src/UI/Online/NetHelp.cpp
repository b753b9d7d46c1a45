/*
 * Puts the state of the link into words for the player, and hides the switch of the developer mode
 * behind taps. Title and Advice work from the shared state of Net and from what the device says of
 * its network, and Card asks Advice again every second, so it follows changes without a rebuild.
 * Diag gives the same state as a short technical text. DevTap keeps its count of taps between
 * calls.
 */
#include "UI/Online/NetHelp.h"

#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Link.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "UI/Phone.h"

using namespace Engine;

namespace NetHelp {

std::string Title() {
    if (Net::Maintenance) return "Сервер на техническом обслуживании";
    return Device::Reachability() == Device::Reach::None ? "Телефон не в сети" : "Не удаётся войти в игру";
}

// Goes from the most certain cause to the least. Maintenance and the server's own refusals come
// first, since the link works then and advice about Wi-Fi would mislead. The refusals are
// recognised by pieces of the Russian text in LastError, so a change of those messages must be
// made here as well. What is left is judged by the kind of network the phone is on.
std::string Advice() {
    if (Net::Maintenance)
        return "Сервер на техническом обслуживании. Вход сейчас закрыт для всех игроков — это не ошибка "
               "вашего телефона. Ваш прогресс в безопасности, игра откроется сама, как только работы "
               "закончатся." +
               (Net::MaintenanceText.empty() ? "" : "\n" + Net::MaintenanceText);
    if (Strings::Contains(Net::LastError, "заблокирован"))
        return "Связь с сервером в порядке, но вход закрыт администрацией. Нажмите «Сообщить о проблеме» или "
               "напишите в поддержку (ВКонтакте / Telegram ниже) и приложите этот экран — код в сообщении "
               "поможет разобраться.";
    if (Strings::Contains(Net::LastError, "временно закрыта"))
        return "Связь в порядке, но регистрация из вашей сети временно закрыта. Подключитесь к Wi-Fi или "
               "попробуйте через час.";
    if (Strings::Contains(Net::LastError, "вас не понял"))
        return "Связь в порядке, но у сервера старая версия или другой ключ. Попросите того, кто его держит, "
               "обновить игру и прислать вам новый public.key.";
    switch (Device::Reachability()) {
        case Device::Reach::Mobile:
            return "Вы в мобильной сети. Похоже, слабое соединение или в вашем регионе сейчас ограничен "
                   "мобильный интернет («белые списки» — открываются только разрешённые сайты). Подключитесь "
                   "к Wi-Fi или попробуйте позже.";
        case Device::Reach::Local:
            return "Вы подключены через Wi-Fi. Перезагрузите роутер: выключите его на 10 секунд, включите и "
                   "нажмите «Повторить». Если не помогло — выключите VPN или попробуйте мобильный интернет.";
        default:
            return "Телефон не подключён к интернету. Включите мобильный интернет или Wi-Fi — игра "
                   "подключится сама.";
    }
}

void Card(Ui& ui) {
    auto card = ui.In(ui.Card(14, 6, U::Hex("#10141B"), 16));
    card.W(Bot, 13, U::Wt::SemiBold, U::Hex("#7DD3FC"));
    auto advice = card.W(Strings::Literal(Advice()), 13, U::Wt::Regular, White);
    card.Live(
        [advice] {
            // The text may be gone by the time this runs.
            if (advice) advice->SetText(Strings::Literal(Advice()));
        },
        1);
}

}  // namespace NetHelp

namespace Net {
namespace {

// The first three taps pass in silence; the fourth, fifth and sixth tell that 3, 2 and 1 are left.
constexpr int TapsNeeded = 7, TapsTold = 4;
constexpr float TapPause = 1.5f;
int devTaps = 0;
float devTapAt = 0;

// A login under way comes before Up, and shows how long it has lasted, rounded to whole seconds.
std::string State() {
    if (Busy) {
        const auto seconds = static_cast<int>(std::nearbyint(Clock::Real() - busySince));
        return "вход " + std::to_string(seconds) + " с";
    }
    return Up ? "сервер отвечает" : "нет ответа";
}

}  // namespace

std::string Diag() {
    // "Android OS 14 / API-34 …" is Android 14; a computer is called by its own name.
    constexpr std::string_view android = "Android OS ";
    const auto whole = Device::System();
    const bool phone = whole.starts_with(android);
    // Only the first word is kept: for a phone that is the version after the prefix, and for a
    // computer its system's name up to the first space.
    const auto system =
        (phone ? "Android " : "") + Strings::Split(phone ? whole.substr(android.size()) : whole, " ")[0];
    auto line = Strings::Format("v{0} · {1} · {2} · попыток {3}",
                                {Version, system, State(), std::to_string(LoginTries)});
    return LastHttp.empty() ? line : line + "\n" + LastHttp;
}

void DevTap() {
    const bool developer = Device::DevelopmentBuild();
    // For everyone but staff and development builds the taps do nothing and aren't even counted.
    if (!developer && !IsStaffRole()) return;
    // Each pause is measured from the tap before, not from the first, so seven taps may take
    // several seconds as long as no gap is over 1.5.
    if (Clock::Real() - devTapAt > TapPause) devTaps = 0;
    devTapAt = Clock::Real();
    devTaps++;
    const bool on = DevMode();
    if (devTaps >= TapsTold && devTaps < TapsNeeded) {
        const auto left = std::to_string(TapsNeeded - devTaps);
        return Phone::I->Toast("Ещё " + left + (on ? " — выключить режим разработчика" : "…"));
    }
    // Acts on exactly the seventh tap. In a development build a mode that is on stays on.
    if (devTaps != TapsNeeded || (on && developer)) return;
    SetDevMode(!on);
    devTaps = 0;
    Phone::I->Toast(on ? "Режим разработчика выключен" : "Режим разработчика включён");
    // Redraws at once, as what is on the screen may depend on the mode.
    Phone::I->RefreshNow();
}

}  // namespace Net
