// The hub's tools: each with the right that shows it. What a tool does is in its own file, see Sheets.h.
#include <span>

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Ideas.h"
#include "UI/Links.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"

using namespace Engine;

namespace QelUi {
namespace {

// Passed to ShowJournal before the journal section is opened; the two journal rows below differ
// only in this.
constexpr int32_t AllKinds = 0, StaffKind = 3;  // of the journal

// Sent as the body of the request. The default must agree with the 10 minutes promised in the text
// of AskForTestBattle.
struct TestBattle {  // its length in minutes
    int32_t minutes = 10;
    FIELDS(minutes)
};

void StartTestBattle() {
    Do("/api/qel/owner/war/test", TestBattle(),
       [](auto&) { Phone::I->Toast("Битва объявлена — откройте «Войну клубов»"); });
}

// The battle touches real clubs and the common chat, so the tool only opens this question; the
// request goes out from the first button alone.
void AskForTestBattle() {
    Phone::I->Alert(
        "Тестовая битва клубов",
        "Сейчас случайные два клуба (по 2+ игрока) начнут битву через минуту — на 10 минут. Объявление "
        "уйдёт в общий чат. Расписание 14/18/20 остаётся.",
        {{"Запустить", StartTestBattle, Btn::Danger}, {"Отмена", {}, Btn::Ghost}});
}

// One line of the hub. The actions are plain function pointers, so a lambda in the tables can't
// capture anything. A row that sets no badge counts 0.
struct Row {
    const char* label;
    Ic icon;
    const char* color;
    bool (*shown)();
    void (*open)();
    int32_t (*badge)() = [] { return 0; };
};

// The rank is a template argument because shown has no room for one: From<6> is a function of its
// own, true for rank 6 and above.
template <int32_t rank>
bool From() {
    return Rank() >= rank;
}
// Adds no condition of its own; the group the row stands in may still have one.
bool Always() { return true; }
bool Logs() { return Can("logs"); }

const Row moderation[] = {
    {"Пуш всем", Ic::Megaphone, "#3B82F6", Always, BroadcastSheet},
    {"Найти игрока", Ic::Search, "#8B5CF6", Always, [] { GoToSection(PlayersSection); }},
    {"Персонал", Ic::Users, "#818CF8", From<6>, StaffRoster},
    {"Действия админов", Ic::Shield, "#EF4444", Logs,
     [] {
         ShowJournal(StaffKind);
         GoToSection(JournalSection);
     }},
    {"Журнал", Ic::History, "#14B8A6", Logs,
     [] {
         ShowJournal(AllKinds);
         GoToSection(JournalSection);
     }},
    {"Экономика", Ic::Chart, "#F97316", Logs, EconomySheet},
    {"Сброс пароля", Ic::Lock, "#22C55E", [] { return Can("resetpass"); }, ResetByLoginSheet},
    {"Правила", Ic::Gavel, "#F59E0B", Always, [] { Terms::Show(Phone::I->onboard, {}, true, 1); }},
    {"Названия и фото", Ic::Edit, "#E879F9", [] { return Can("rename") || Can("delphoto"); },
     [] { NamesSheet(""); }},
    {"Разведка", Ic::Eye, "#22D3EE", [] { return Can("intel"); }, Intelligence, IntelWaiting},
    {"Техработы", Ic::Wrench, "#64748B", [] { return Can("maintenance"); }, MaintenanceSheet},
};

// Rows here need no right of their own because Tools shows the whole group to rank 7 only. A row
// moved to the other table would need a real check.
const Row owners[] = {
    {"Статистика", Ic::Chart, "#6366F1", Always,
     [] { Phone::I->Sheet("Статистика проекта", [](Ui& ui) { StatsPage(ui); }, &th); }},
    {"Аккаунты", Ic::Key, "#34D399", Always, StaffAccounts},
    {"Сервер", Ic::Wifi, "#64748B", Always, ServerSheet},
    {"Промокоды", Ic::Gift, "#F472B6", Always, [] { Ideas::PromoAdminSheet(th); }},
    {"Новый год", Ic::Star, "#38BDF8", Always, [] { Links::NewYearPreview(); }},
    {"Амнистия", Ic::Key, "#F59E0B", Always, AmnestySheet},
    {"Обнулить неактивных", Ic::Trash, "#EF4444", Always, WipeSheet},
    {"Тест-битва", Ic::Fire, "#FF3B3B", Always, AskForTestBattle},
    {"Вернуть корректировки", Ic::Wallet, "#10B981", Always, CorrRefundSheet},
};

void Group(Ui& ui, const char* title, std::span<const Row> rows) {
    std::vector<Tool> tools;
    // Rights are asked anew each time the page is built. The badge is asked only after shown has
    // agreed, so nobody's hub counts things for a tool he can't see. Rows keep the order of the
    // table.
    for (auto& row : rows)
        if (row.shown()) tools.push_back({row.icon, U::Hex(row.color), row.label, row.badge(), row.open});
    ToolGroup(ui, title, tools);
}

}  // namespace

void Tools(Ui& ui) {
    Cap(ui, "Инструменты");
    Group(ui, "Модерация и сервер", moderation);
    // Exactly 7, unlike From, which also admits higher ranks.
    if (Rank() == 7) Group(ui, "Владелец", owners);
}

}  // namespace QelUi
