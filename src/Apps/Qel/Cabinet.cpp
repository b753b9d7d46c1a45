// The owner's cabinet.
#include <algorithm>
#include <span>

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OwnerCards.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {

// Draws the owner's page from one answer of the server: figures, version, administrators, clubs
// and the journal of the staff. Nothing is drawn below the waiting state until that answer is
// there. Appointing and dismissing both end in one request, whose reply expires the answer so that
// the page is asked for again. The two long lists show a first portion and grow at a tap, each
// under a key of its own.
Answer<NOwnerRes> cabinet{"/api/qel/owner"};

namespace {

Game::OfPlayer<std::string> newAdmin;

void Figures(Ui& ui, const NOwnerRes& owner) {
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Users, "Игроков", std::to_string(owner.players), ui.T.accent);
    grid.Stat(Ic::Wifi, "В сети", std::to_string(owner.online), NetUi::Green);
    grid.Stat(Ic::Lock, "Забанено", std::to_string(owner.banned), StatusColor(Tickets::Rejected));
    constexpr Ic icons[] = {Ic::Clock, Ic::Eye, Ic::Check};
    // The index is also the status number: name, count and colour are all taken by it. The icons
    // must therefore stand in the order of statuses 0, 1 and 2, and a fourth icon would need a
    // fourth name and count.
    for (size_t i = 0; i < std::size(icons); i++)
        grid.Stat(icons[i], Tickets::StatusNames[i], std::to_string(owner.counts[i]),
                  StatusColor(static_cast<int32_t>(i)));
}

// Who belongs to the staff --------------------------------------------------------------------------------

void SetAdmin(int64_t player, bool on) {
    // Serves both ways, with the flag choosing the toast as well. The list changes only after the
    // reply, when the answer is expired.
    Do("/api/qel/owner/admin", NOwnerAdminReq{.player = player, .on = on}, [on](auto&) {
        Phone::I->Toast(on ? "Администратор назначен" : "Права сняты");
        cabinet.Expire();
    });
}

void AskToDismiss(const NStaffPlayer& admin) {
    // The buttons outlive this call, so they keep the id by value and not the reference to the
    // administrator.
    Phone::I->Alert(
        "Снять " + Literal(admin.nick) + "?", "Он потеряет доступ к панели.",
        {{"Отмена", {}, Btn::Ghost}, {"Снять", [id = admin.id] { SetAdmin(id, false); }, Btn::Danger}});
}

void Appoint() {
    IosKeyboard::Close();
    // A text that is no number gives an empty result and ends here with a toast; nothing is sent
    // then.
    const auto id = Strings::ToInt(*newAdmin);
    if (!id) return Phone::I->Toast("Введите ID", true);
    SetAdmin(*id, true);
    // The field is emptied as soon as the request is handed over, without waiting for the reply,
    // and the redraw makes that visible.
    newAdmin->clear();
    Phone::I->RefreshNow();
}

void AdminList(Ui& ui, const NOwnerRes& owner) {
    if (owner.admins.empty()) {
        ui.Sub("Назначьте администратора по ID — он войдёт в QEL по паролю администратора.", 12);
        return;
    }
    auto list = ui.List();
    for (auto& admin : owner.admins)
        list.Item(
            Ic::Shield, ui.T.accent, Literal(admin.nick),
            "ID " + std::to_string(admin.id) + " · " +
                (admin.online ? "в сети" : "был(а) " + Seen(admin.lastSeen)),
            "Снять", [admin] { AskToDismiss(admin); }, Signal::Red);
}

void Admins(Ui& ui, const NOwnerRes& owner) {
    ui.Section("Администраторы · " + std::to_string(owner.admins.size()));
    AdminList(ui, owner);
    ui.Input("ID игрока", *newAdmin, [](auto& text) { *newAdmin = text; },
             {.limit = 12, .content = static_cast<int>(InputField::Content::Whole), .icon = Ic::User});
    ui.Button("Назначить администратором", Appoint, {.icon = Ic::Plus, .h = 46});
}

// Clubs and the journal: more rows come at a tap ------------------------------------------------------------

constexpr int Step = 20;

void Clubs(Ui& ui, const NOwnerRes& owner) {
    ui.Section("Клубы · " + std::to_string(owner.clubs.size()));
    if (owner.clubs.empty()) {
        ui.Sub("Клубов пока нет.", 12);
        return;
    }
    // With 45 clubs and a page of 20 the list shows 20; with 7 it shows 7. The smaller number
    // keeps the span below from reaching past the end.
    const int all = static_cast<int>(owner.clubs.size()),
              shown = std::min(all, Widgets::PageSize("qel.clubs", Step));
    auto list = ui.List();
    for (auto& club : std::span(owner.clubs).first(static_cast<size_t>(shown)))
        list.Item(
            Ic::Users, Amber, "[" + Literal(club.tag) + "] " + Literal(club.name),
            "ур. " + std::to_string(club.level) + " · " + std::to_string(club.members) + " чел. · общак " +
                Fmt::Short(club.treasury) + " · президент " + Literal(club.ownerNick),
            "Удалить", [club] { AskToDelete(club); }, Signal::Red);
    // The key must be the one given to PageSize above, or a tap would enlarge some other list.
    Widgets::MoreButton(ui, "qel.clubs", shown, all, Step);
}

void Log(Ui& ui, const NOwnerRes& owner) {
    ui.Section("Журнал персонала");
    if (owner.log.empty()) {
        ui.Sub("Пока пусто.", 12);
        return;
    }
    const int all = static_cast<int>(owner.log.size()),
              shown = std::min(all, Widgets::PageSize("qel.staff.log", Step));
    auto list = ui.List();
    for (auto& line : std::span(owner.log).first(static_cast<size_t>(shown)))
        list.Item(Ic::History, ui.T.accent, Literal(line.text),
                  Literal(line.nick) + " · " + Msk(line.time) + " МСК", "", {});
    Widgets::MoreButton(ui, "qel.staff.log", shown, all, Step);
}

}  // namespace

void Owner(Ui& ui) {
    const auto owner = cabinet.Await(ui);
    if (!owner) return;
    // Rank 7 alone gets the summary, the gift card and the staff's pay; the other blocks are drawn
    // for whoever has the answer.
    const bool all = Rank() == 7;
    if (all) StatsSummary(ui);
    Figures(ui, *owner);
    VersionCard(ui, *owner);
    if (all) Gift10kCard(ui);
    if (all) StaffPay(ui);
    Admins(ui, *owner);
    Clubs(ui, *owner);
    Log(ui, *owner);
}

}  // namespace QelUi
