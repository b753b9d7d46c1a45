// The card's last page: what a player did and what was done about him, and the end of his profile.
#include <algorithm>
#include <span>

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/PlayerCard.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// Shows what can be looked up about a player, his tickets, the deletion of his profile and the two
// halves of his log. The rights of the viewer and the state of the card decide which buttons
// appear. Deleting goes from the reason on the card through a sheet with a password to the server,
// and its answer closes the sheet, refreshes the player lists and puts the new state on the card.
// The buttons keep copies of the id and nick or a shared card, so they work after the drawing is
// over.
void Looks(Ui& ui, const CardPtr& card) {
    const auto id = card->Player().id;
    const auto nick = card->Player().nick;
    ui.Section("Проверка");
    Ui row = ui.In(ui.Row(42, 8));
    auto button = [&](const char* label, Ic icon, Action open) {
        row.FlexButton(label, std::move(open), Btn::Glass, {.icon = icon, .h = 42, .textSize = 13});
    };
    button("Переписки", Ic::Comment, [=] { ChatsSheet(id, nick); });
    if (Can("logs")) {
        button("Передачи", Ic::Swap, [=] { AuditSheet(std::to_string(id), nick); });
        button("Действия", Ic::History, [=] { ActivitySheet(id, nick); });
        ui.Button("Деньги: переводы, нотариус, флаги", [=] { MoneySheet(id, nick); },
                  {.icon = Ic::Wallet, .h = 42});
    }
    if (Can("saves") && !card->Gone())
        ui.Button("Облачные сохранения и откат", [=] { SavesSheet(id, nick); }, Btn::Glass,
                  {.icon = Ic::Up, .h = 42});
    if (card->Player().complaints == 0 && !Can("chats"))
        ui.Sub(
            "Переписки доступны, только если на игрока есть жалоба (свободно — с уровня «Ст. "
            "Администратор»).",
            11);
}

void TicketRows(Ui& ui, const CardPtr& card) {
    const auto& tickets = card->reply->tickets;
    if (tickets.empty()) return;
    ui.Section("Обращения и жалобы");
    auto list = ui.List();
    // The status is clamped to 0..3 before it picks a name, so a status of 7 takes the name at 3
    // and does not read past the table. A ticket aimed at this player is marked as a complaint
    // about him; the others are his own or merely linked to him.
    for (auto& t : tickets)
        list.Item(CatOf(t.category).icon, StatusColor(t.status),
                  "#" + std::to_string(t.id) + " " + Literal(t.title),
                  (t.target == card->Player().id ? "Жалоба на игрока · " : "") +
                      std::string(Tickets::StatusNames[static_cast<size_t>(std::clamp(t.status, 0, 3))]),
                  "", {});
}

// Deleting the profile -------------------------------------------------------------------------------------

struct Deleting {
    // One attempt to delete, shared by the sheet's drawing, its field, its button and the reply.
    // The nick and reason are copies made when the sheet opens, so the request carries the reason
    // that the sheet shows.
    CardPtr card;
    std::string nick, reason, password = {};
    // Weak, because the sheet's drawing function holds this object: a strong pointer back would
    // keep both alive for good. Users must lock it and accept that the sheet may be closed
    // already.
    std::weak_ptr<SheetView> sheet = {};
};

// Runs on the reply. The sheet may have been closed by hand by then, and the answer may carry no
// player; in that case the card stays as it was.
void Deleted(const Deleting& d, const NStaffPlayerRes& answer) {
    if (auto sheet = d.sheet.lock()) sheet->Close();
    playerCounts.Expire();
    PlayersChanged();
    Sfx::Click();
    Phone::I->Toast("Профиль удалён · записано в журнал");
    if (answer.player) d.card->Show(answer.player);
}

void Delete(const std::shared_ptr<Deleting>& d) {
    IosKeyboard::Close();
    if (Strings::Length(d->password) < 3) return Phone::I->Toast("Введите пароль", true);
    // The exchange moves the password into the request and leaves the field's text empty, so it
    // does not linger in the shared object. Another attempt needs it typed again.
    const NStaffPlayerReq request{.player = d->card->Player().id,
                                  .action = "delete",
                                  .reason = d->reason,
                                  .password = std::exchange(d->password, "")};
    QelUi::Do<NStaffPlayerRes>("/api/qel/admin/player", request, [d](auto& answer) { Deleted(*d, *answer); },
                               {.same = SameMeasure(request)});
    // Redraws the sheet at once, so that the field shows the emptied password while the request is
    // on its way.
    if (auto sheet = d->sheet.lock()) sheet->Rebuild();
}

void DeleteSheet(const CardPtr& card) {
    // The reason is typed on another page of the card, so it is checked before the sheet opens and
    // not after the password is typed.
    if (!card->HasReason()) return Phone::I->Toast("Сначала укажите причину во вкладке «Меры»", true);
    auto d = std::make_shared<Deleting>(Deleting{card, card->Nick(), card->reason});
    d->sheet = Phone::I->Sheet(
        "Удалить " + d->nick,
        [d](Ui& ui) {
            Ui box = ui.In(ui.Card(14, 6, Paper::Danger));
            box.W("Профиль будет удалён навсегда", 15, U::Wt::Bold, DangerInk);
            box.W(
                "Удалятся ник, имя, фото, документы, облачное сохранение, сообщения в чатах, объявления и "
                "сделки. Аккаунт будет заблокирован. Восстановить нельзя.",
                12, U::Wt::Regular, U::Hex("#FECACA"));
            box.KV("Игрок", d->nick + " · ID " + std::to_string(d->card->Player().id));
            box.KV("Причина", Literal(d->reason));
            ui.Caption("Для подтверждения введите ваш пароль QEL");
            auto field = ui.Input(
                "Пароль", d->password, [d](auto& text) { d->password = text; },
                {.limit = 64, .content = static_cast<int>(InputField::Content::Password), .icon = Ic::Key});
            // Both settings keep the keyboard from changing what is typed: a capital put in by
            // itself would make a password wrong.
            field->latin = true;
            field->autoCap = false;
            ui.Button("Удалить навсегда", [d] { Delete(d); }, Btn::Danger, {.icon = Ic::Trash});
        },
        &th);
}

void DangerZone(Ui& ui, const CardPtr& card) {
    // Three things hide the whole block: no right to delete, the viewer's own card, and a profile
    // that is gone already.
    if (!Can("delete") || card->Own() || card->Gone()) return;
    ui.Section("Опасная зона");
    ui.Button("Удалить профиль", [card] { DeleteSheet(card); }, Btn::Danger, {.icon = Ic::Trash, .h = 44});
    ui.Sub("Нужны причина и ваш пароль QEL. Профили администраторов удаляет только владелец.", 11);
}

// The log --------------------------------------------------------------------------------------------------

void Log(Ui& ui, const CardPtr& card, bool cars) {
    std::vector<const NStaffLog*> lines;
    // One log holds two kinds of lines, told apart by a special nick. With cars true the
    // comparison keeps the lines with that nick, with false all the others, so each line lands in
    // exactly one of the two lists.
    for (auto& line : card->reply->log)
        if ((line.nick == CarHistory) == cars) lines.push_back(&line);
    if (lines.empty()) return;
    ui.Section(cars ? "История машин · 14 дней" : "Действия персонала");
    // Separate keys let the two lists grow independently, though the same method draws both.
    const std::string key = cars ? "qel.card.cars" : "qel.card.log";
    const int all = static_cast<int>(lines.size()), shown = std::min(all, Widgets::PageSize(key));
    auto list = ui.List();
    for (auto* line : std::span(lines).first(static_cast<size_t>(shown)))
        list.Item(cars ? Ic::Car : Ic::History, ui.T.accent, Literal(line->text),
                  cars ? Msk(line->time, true) : Literal(line->nick) + " · " + Seen(line->time), "", {});
    Widgets::MoreButton(ui, key, shown, all);
}

}  // namespace

void ChecksPage(Ui& ui, const CardPtr& card) {
    Looks(ui, card);
    TicketRows(ui, card);
    DangerZone(ui, card);
    Log(ui, card, false);
    Log(ui, card, true);
}

}  // namespace QelUi
