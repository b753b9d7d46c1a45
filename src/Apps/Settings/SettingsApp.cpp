/*
 * Draws the main page of the settings as a column of cards. Build runs one function a card, in
 * list order, on the same Ui; each reads the game record, the connection or the stored preferences
 * at that moment and adds its rows. What a row shows is therefore as old as the last build, and a
 * change that affects another row needs a Refresh. Rows lead on by pushing a page through Open, by
 * showing a sheet or by opening another app, while switches write their flag straight away.
 */
#include "Apps/Settings/SettingsApp.h"

#include <cmath>

#include "Core/Walls.h"
#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Life.h"
#include "Game/Player/Rating.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "Net/Sync/Social.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Ideas.h"
#include "UI/Online/Community.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/Updater.h"
#include "UI/Online/WhatsNew.h"
#include "UI/Phone.h"
#include "UI/Referral.h"
#include "UI/Shows/FrameArt.h"
#include "UI/Shows/VipUi.h"
#include "UI/Widgets.h"

using namespace Engine;

// The type is written ::Theme after the equals sign because there the name is looked up in the
// class first, where the method Theme() hides it.
const Theme SettingsApp::th = ::Theme::Make("#3B82F6", "#334155", "#0F172A", "#000000", "#141518");

namespace {

constexpr Color Gold = U::Hex("#FFC93C"), Blue = U::Hex("#3B82F6"), Apple = U::Hex("#0A84FF"),
                Grey = U::Hex("#8E8E93"), Violet = U::Hex("#A855F7");
// Stands in when the device reports no level; the battery row then reads 86%.
constexpr float LikelyBattery = 0.86f;

// A row's action: the page of that title.
Action Open(const Ui& ui, const std::string& title, Ui::Build page) {
    // Everything is captured by copy: the action runs on a tap, long after the function that made
    // the row has returned.
    return [=] { ui.Push(title, page); };
}

void Header(Ui& ui) {
    auto shell = ui.Card(14, 4);
    Ui row = ui.In(ui.In(shell).Row(-1, 14));
    row.Avatar(Game::S->avatar, Widgets::PlayerName(), 62);
    auto texts = U::New("Texts", row.Root);
    U::VL(texts, 2);
    // Zero width with a flexible share gives the texts whatever the avatar and the arrow leave, so
    // a long name can't push the arrow out of the card.
    U::LE(texts, {.w = 0, .flexW = 1, .minW = 0});
    Ui column = row.In(texts);
    // Text that isn't fixed in the code, such as this name, the nick and the newest version's
    // name, goes through Strings::Literal before it is shown. Keep to that for new rows.
    column.W(Strings::Literal(Game::FullName()), 19, U::Wt::SemiBold);
    column.W("Учётная запись Госслуги, ЭЦП, Zorozozo ID", 13, U::Wt::Regular, ui.T.sub);
    row.Icon(Icons::Get(Ic::ChevronR), 14, ui.T.sub2);
    U::Pressable(shell, Open(ui, "Профиль", SettingsApp::Profile), 0.98f);
}

// The rows, a function a card ------------------------------------------------------------------------------

void AboutGame(Ui& ui) {
    const std::string store = Game::StoreName(), version = "Версия " + Net::Version;
    const auto& info = Net::VersionInfo;
    const bool update = Updater::Available();
    // info is dereferenced only when an update is available, so this relies on
    // Updater::Available() being false while there is no version info.
    const auto newest = update ? Strings::Literal(info->Newest()) : "";
    const bool rated = Game::S->rateRewarded;
    const auto reward = Fmt::Short(Game::RateReward);

    auto list = ui.List();
    list.Item(
        Ic::Down, Apple, "Обновление ПО", update ? "Доступна версия " + newest : version, update ? "1" : "",
        [] { Updater::Show(false); }, U::Hex("#FF453A"));
    // Without a store page there is nothing to rate and the row is left out. Once the reward has
    // been given, the row stays and still runs RateStart, but shows thanks and a tick in place of
    // the sum.
    if (!Game::StorePage().empty())
        list.Item(Ic::Star, Gold, "Оцените игру в " + store,
                  rated ? "Спасибо за оценку!" : "Получите " + reward + " на счёт",
                  rated ? "✓" : "+" + reward, Game::RateStart, rated ? U::Hex("#30D158") : Gold);
    list.Item(Ic::Gift, U::Hex("#AF52DE"), "Что нового", version + " · изменения последних обновлений", "",
              WhatsNew::Show);
}

void Vip(Ui& ui) {
    const bool vip = Net::IsVip();
    // The end date is asked for only while VIP is active; otherwise the text stays empty and the
    // row lists the benefits instead.
    const auto until = vip ? Clock::Format(static_cast<double>(VipUi::Until()), "dd.MM.yyyy") : "";
    ui.List().Item(Ic::Star, Gold, "VIP-статус",
                   vip ? "Активен до " + until : "Золотой ник, +50% к работе, без налогов",
                   vip ? "активен" : "", VipUi::Sheet, Gold);
}

void Extras(Ui& ui) {
    // Plain C strings and function pointers let the table be constexpr; an action that captures
    // something would not fit in open and needs its own Item call.
    struct Row {
        Ic icon;
        const char *color, *title, *sub;
        void (*open)();
    };
    constexpr Row rows[] = {
        {Ic::Gift, "#F472B6", "Промокод", "Подарки от администрации", Ideas::PromoSheet},
        {Ic::Users, "#FFC93C", "Пригласить игроков", "Код для друзей и подписчиков — награды за каждого",
         Referral::Sheet},
        {Ic::Star, "#A78BFA", "Рамка профиля", "19 рамок и VIP — в «Телеге» и профиле", Frames::Sheet},
        {Ic::Heart, "#FFC93C", "Зал почёта", "Игроки, чьи идеи вошли в игру", Ideas::FameSheet}};
    const int ready = Ideas::StartReady();
    auto list = ui.List();
    // The badge is empty at zero, so no "0" is shown. The same count is the app's own badge, see
    // Badge().
    list.Item(Ic::Trophy, U::Hex("#22C55E"), Ideas::StartTitle, Ideas::StartProgress(),
              ready > 0 ? std::to_string(ready) : "", Ideas::StartSheet, U::Hex("#FF453A"));
    for (auto& row : rows) list.Item(row.icon, U::Hex(row.color), row.title, row.sub, "", row.open);

    // Until CityNextAt the subtitle says the change is limited to once a week; the row opens
    // HomeCity in either case, so this line alone blocks nothing.
    const bool settled = Game::Now() < Game::CityNextAt();
    list.Item(Ic::Pin, U::Hex("#60A5FA"), "Мой город",
              settled ? "Сменить можно раз в неделю" : "Можно сменить\u00A0— раз в неделю", Game::Reg().city,
              SettingsApp::HomeCity);
    // Kept in the preferences, unlike the switches that write to Game::S. With no stored value the
    // default 1 makes the music on.
    list.Toggle(Ic::Fire, U::Hex("#FF3B3B"), "Музыка «Войны клубов»", "", Prefs::Number("war_music", 1) == 1,
                [](bool on) {
                    Prefs::Set("war_music", on ? 1 : 0);
                    Prefs::SaveSoon();
                });
}

void Radios(Ui& ui) {
    auto& state = *Game::S;
    auto list = ui.List();
    // The Wi-Fi row below depends on this flag, hence the Refresh; the Bluetooth switch changes no
    // other row and does without. The handlers go through Game::S again instead of keeping the
    // reference taken above.
    list.Toggle(Ic::Plane, U::Hex("#F59E0B"), "Авиарежим", "", state.airplane, [ui](bool on) {
        Game::S->airplane = on;
        ui.Refresh();
    });
    // Airplane mode hides the network without touching state.wifi, so the earlier Wi-Fi setting
    // shows again when the mode is switched off.
    list.Item(Ic::Wifi, Blue, "Wi-Fi", "", state.airplane || !state.wifi ? "Выкл." : "Vendaro_5G",
              Open(ui, "Wi-Fi", SettingsApp::Wifi));
    list.Toggle(Ic::Bluetooth, Blue, "Bluetooth", "", state.bluetooth,
                [](bool on) { Game::S->bluetooth = on; });
}

void Papers(Ui& ui) {
    // Makes an action for one tab of the terms: 1 opens the rules, 0 the agreement. The tab is
    // copied into the inner lambda because show has returned by the time of the tap.
    auto show = [](int tab) { return [tab] { Terms::Show(Phone::I->onboard, {}, true, tab); }; };
    auto list = ui.List();
    list.Item(Ic::Gavel, U::Hex("#FF9F0A"), "Правила игры", "Чат, сделки, честная игра, администрация", "",
              show(1));
    list.Item(Ic::Doc, Apple, "Пользовательское соглашение", "и Политика конфиденциальности", "", show(0));
}

void Connection(Ui& ui) {
    const bool ready = Net::Ready();
    const NSim* sim = Net::PrimarySim();
    auto list = ui.List();
    // Net::Me is read only when ready. The value on the right has three cases: empty without a
    // connection, "в сети" with the realtime link, "опрос" when connected without it.
    list.Item(Ic::Globe, U::Hex("#2AABEE"), "Онлайн",
              ready ? "Подключено · " + Strings::Literal(Net::Me->nick) : "Нет связи с сервером",
              !ready            ? ""
              : Net::Realtime() ? "в сети"
                                : "опрос",
              Open(ui, "Онлайн", SettingsApp::Online), NetUi::Green);
    // sim is null when the player has no SIM card, so both texts test it. The action opens the SIM
    // app in either case and doesn't hold the pointer.
    list.Item(Ic::Phone, Violet, "Сотовая связь", sim ? Fmt::PhoneNumber(sim->number) : "Нет сим-карты",
              sim ? sim->op : "", [] { Phone::I->OpenApp(AppId::Sim); });
}

void Attention(Ui& ui) {
    auto list = ui.List();
    list.Item(Ic::Bell, U::Hex("#EF4444"), "Уведомления", "", "",
              Open(ui, "Уведомления", SettingsApp::Notifications));
    list.Item(Ic::Sound, U::Hex("#EC4899"), "Звуки и клавиатура", "", "",
              Open(ui, "Звуки и клавиатура", SettingsApp::Sounds));
    list.Item(Ic::Timer, U::Hex("#8B5CF6"), "Экранное время", "", "",
              Open(ui, "Экранное время", SettingsApp::ScreenTime));
}

std::string WallName() {
    const int32_t index = Game::WallIdx();
    // The player's own photo is tested first, as it has a label of its own; other indices are
    // wrapped to WallCount before they reach the table of names.
    return std::string(index == Art::CustomWall ? "Своё фото"
                                                : Art::WallNames[Art::Wrapped(index, Art::WallCount)]);
}

void Looks(Ui& ui) {
    auto list = ui.List();
    list.Item(Ic::Brightness, Blue, "Экран и яркость", "", "", Open(ui, "Экран", SettingsApp::Display));
    list.Item(Ic::Tag, Violet, "Оформление ника", "цвет и префикс", "",
              Open(ui, "Оформление ника", SettingsApp::NickStyle));
    list.Item(Ic::Spark, U::Hex("#06B6D4"), "Обои", WallName(), "",
              Open(ui, "Обои", SettingsApp::Wallpapers));
    list.Toggle(Ic::Spark, U::Hex("#7DD3FC"), "Снежинки", "Лёгкий снег на главном экране", Game::S->snow,
                [](bool on) { Game::S->snow = on; });
    list.Item(Ic::Battery, U::Hex("#22C55E"), "Аккумулятор", "", SettingsApp::BatteryPercent(),
              Open(ui, "Аккумулятор", SettingsApp::BatteryPage));
}

void About(Ui& ui) {
    auto list = ui.List();
    list.Item(Ic::Gear, Grey, "Основные", "", "", Open(ui, "Основные", SettingsApp::General));
    list.Item(Ic::Info, Grey, "Как играть", "", "", Open(ui, "Как играть", SettingsApp::Guide));
    list.Item(Ic::Shield, Grey, "Конфиденциальность", "", "",
              Open(ui, "Конфиденциальность", SettingsApp::Privacy));
}

}  // namespace

void SettingsApp::OpenNote(const std::string& title, const std::string& text) {
    // The title serves as the key: a note titled exactly Ideas::StartTitle opens the newcomer's
    // sheet, and others go to the base class.
    title == Ideas::StartTitle ? Ideas::StartSheet() : AppBase::OpenNote(title, text);
}

int SettingsApp::Badge() const { return Ideas::StartReady(); }

void SettingsApp::Build(Ui& ui) {
    // The order here is the order of the cards on the page. The loop deduces one type for the
    // whole list, so a new card must also be a void function taking Ui&.
    for (auto part : {Header, AboutGame, Vip, Extras, Radios, Papers, Community::Card, Connection, Attention,
                      Looks, About})
        part(ui);
}

float SettingsApp::Battery() {
    const float level = Device::Battery();
    // A negative level means the device reported none; zero is a real reading and is kept.
    return level < 0 ? LikelyBattery : level;
}

std::string SettingsApp::BatteryPercent() {
    // Rounds before the cast, which would cut the fraction off: 0.856 gives 85.6 and so "86%", not
    // "85%".
    return std::to_string(static_cast<int>(std::nearbyint(Battery() * 100))) + "%";
}
