// Pages that tell about the phone and the game: the device, privacy, how to play, Wi-Fi.
#include <algorithm>

#include "Apps/Settings/SettingsApp.h"
#include "Engine/Device.h"
#include "Engine/Files.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Versions.h"
#include "UI/Cars/PhotoSource.h"
#include "UI/Online/Updater.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

// Draws four settings pages: facts about the phone with a reset button, privacy notes, a guide and
// a Wi-Fi switch. The pages read Game::S, Net and Device while they are built, so a changed value
// shows after the next build. Helpers in the namespace turn raw values into row texts, and the
// guide comes from a constant table that Block draws card by card. The Wi-Fi page is the one that
// writes to Game::S here, and it refreshes itself afterwards.
constexpr Color Blue = U::Hex("#3B82F6"), Grey = U::Hex("#64748B");

// Adds "sn" to the licence number before asking for a serial, so the input differs from the one
// used for the certificate on the profile page. Spaces go before the cut, so they don't use up any
// of the ten characters.
std::string Serial() {
    const auto whole = Strings::Replace(Widgets::SerialFor(Game::S->licenseNo + "sn"), " ", "");
    return Strings::Part(whole, 0, 10);
}

// A negative size is raised to 0, so the row never shows less than nothing. The division is done
// in double to keep the fraction: 1536 bytes reach Fmt::Dec as 1.5, not 1.
std::string SaveSize() {
    const auto bytes = std::max<int64_t>(0, Files::Size(Game::SavePath()));
    return Fmt::Dec(static_cast<double>(bytes) / 1024) + " КБ";
}

// Takes the page's own list, so that the version sits between the other rows. The missing info is
// tested first because Newest() is read through it.
void GameVersion(ListUi& list) {
    const auto& info = Net::VersionInfo;
    const bool newer = Updater::Available();
    const auto state = !info   ? "проверяем…"
                       : newer ? "доступна " + Strings::Literal(info->Newest())
                               : "последняя";
    // The row can be tapped when there is a newer version and a store address; otherwise it gets
    // an empty Action. The lambda captures nothing and asks for the address again on the tap, so
    // it opens the one valid at that moment.
    list.Item({}, Grey, "Версия игры", state, Net::Version,
              newer && !Net::StoreUrl().empty() ? [] { Device::OpenPage(Net::StoreUrl()); } : Action());
}

// Holds plain pointers to literals, which lets the whole table be constexpr. The colour stays text
// until Block passes it to U::Hex.
struct Tip {
    Ic icon;
    const char *color, *title, *text;
};
// The cards appear in this order. Sums, times and levels are typed into the texts and not taken
// from the game's rules, so a rule that changes has to be changed here as well.
constexpr Tip Tips[] = {
    {Ic::Briefcase, "#F97316", "Деньги на старт",
     "Подработка платит от 235 ₽ за 10 секунд, с правами категорий C, D и CE — до 2 900 ₽ за 35 секунд. С 10 "
     "уровня в «Zorozozo» можно взять кредит или микрозайм."},
    {Ic::Gavel, "#8B5CF6", "Аукцион",
     "Каждые 90 секунд появляется новая машина. Состояние скрыто — кот в мешке. Читайте комментарии: "
     "иногда в них правда. Ставка в последние 20 секунд продлевает торги."},
    {Ic::Wrench, "#F59E0B", "Ремонт",
     "В гараже ремонт вдвое дешевле, но нужны инструменты. СТО чинит без инструментов, но дороже. Чем "
     "лучше состояние — тем дороже машина."},
    {Ic::Doc, "#3B82F6", "Документы",
     "Оформите ОСАГО в «Документах», затем поставьте машину на учёт в «Госслуге». Без этого нельзя сдать "
     "её в аренду или такси. Не забывайте про налоги."},
    {Ic::Plate, "#10B981", "Номера",
     "Выбивайте их в приложении «Номера»: блатные комбинации стоят миллионы на чёрном рынке. Перед продажей "
     "машины номера можно оставить себе."},
    {Ic::Key, "#3B82F6", "Пассивный доход",
     "Аренда: выбирайте арендатора по рейтингу и отзывам. Низкий рейтинг — выше оплата, но риск ДТП, "
     "угона или побега. Таксопарк берёт машины от 2010 года, ремонт — за счёт парка."},
    {Ic::Warn, "#EF4444", "Осторожно с долгами",
     "Просрочка 3 игровых дня или больше 150 000 ₽ — "
     "и приставы арестуют счёт. Тогда все доходы платятся наличными и вдвое меньше."},
    {Ic::Clock, "#64748B", "Время",
     "1 игровой день = 5 минут. Платежи по кредитам, налоги и проценты начисляются раз в день."}};

// The first row holds the badge and the title; the text goes under it in the card itself, so it
// has the card's full width and not just what the badge leaves.
void Block(Ui& ui, const Tip& tip) {
    auto card = ui.In(ui.Card(16, 8));
    auto row = card.In(card.Row(-1, 12));
    row.IconBadge(tip.icon, U::Hex(tip.color), 36, {.solid = true});
    row.FlexText(tip.title, 16, ui.T.text, FontStyle::Bold);
    card.Sub(tip.text, 14);
}

}  // namespace

void SettingsApp::General(Ui& ui) {
    ui.Section("Об этом устройстве");
    auto list = ui.List();
    // Captures the list by reference, which is fine because it is called only while this page is
    // being built. The value goes to the right of the row, the subtitle stays empty, and the empty
    // action leaves the row without a tap.
    auto row = [&](const char* title, const std::string& value) {
        list.Item({}, Grey, title, "", value, {});
    };
    row("Имя", "Телефон " + Strings::Literal(Game::S->firstName));
    row("Модель", "Vendaro Phone 15 Pro");
    row("Версия ПО", "ВендароOS 2.0");
    GameVersion(list);
    row("Серийный номер", Serial());
    row("Сохранение", SaveSize());
    row("Устройство", Device::Model());

    ui.Section("Сброс");
    ui.Button("Стереть данные и начать заново", DeleteEverything, Btn::Danger,
              {.icon = Ic::Trash, .h = 48, .textSize = 16});
    ui.W("Вендаро Diza в России · автосохранение каждые 15 секунд · шрифт Inter (OFL)", 12, U::Wt::Regular,
         ui.T.sub2, Align::MiddleCenter);
}

void SettingsApp::Privacy(Ui& ui) {
    auto list = ui.List();
    list.Item(Ic::Pin, Blue, "Геолокация", "Регион: " + Game::Reg().name, "", {});
    list.Item(Ic::Camera, Blue, "Камера", "Не используется", "", {});
    list.Item(Ic::Globe, Blue, "Интернет",
              PhotoSource::Ready() ? "Сервер игры и фото машин из энциклопедии" : "Только сервер игры", "",
              {});
    ui.Sub("Прогресс хранится на этом устройстве, его копия — на сервере игры.", 12);
}

void SettingsApp::Guide(Ui& ui) {
    for (auto& tip : Tips) Block(ui, tip);
}

void SettingsApp::Wifi(Ui& ui) {
    // The handler runs after this method has returned, so it keeps its own copy of Refresh and not
    // the reference to ui. The refresh is what makes the networks below appear or vanish.
    ui.List().Toggle(Ic::Wifi, Blue, "Wi-Fi", "", Game::S->wifi, [refresh = ui.Refresh](bool on) {
        Game::S->wifi = on;
        refresh();
    });
    // With Wi-Fi off the page ends at the switch. The networks that follow are fixed texts with
    // empty actions; nothing is scanned or joined.
    if (!Game::S->wifi) return;
    ui.Section("Сети");
    auto list = ui.List();
    list.Item(Ic::Check, U::Hex("#22C55E"), "Vendaro_5G", "Подключено · защищена", "", {});
    list.Item(Ic::Lock, Grey, "GarageNet", "Защищена", "", {});
    list.Item(Ic::Lock, Grey, "МРЭО_Гость", "Защищена", "", {});
    list.Item(Ic::Wifi, Grey, "Free_MosMetro", "Открытая сеть", "", {});
}
