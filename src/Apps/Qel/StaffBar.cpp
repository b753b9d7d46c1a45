// The staff's bar over the messages of a ticket: who holds it, and what may be decided.
#include <algorithm>
#include <map>

#include "Apps/Qel/Desk.h"
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Session.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/ServerAction.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// Indexed by the number of the status, so the order must follow Tickets::StatusNames, and a new
// status needs an icon here.
constexpr Ic statusIcons[] = {Ic::Clock, Ic::Eye, Ic::Check, Ic::Cross};

// Two actions, so that a status being saved does not disable the button for the hall of fame, nor
// the other way round.
ServerAction<NTicketsRes> deciding;
ServerAction<> implementing;

int64_t Own() { return Net::Me ? Net::Me->id : 0; }
// The test for a login matters: without one Own() is 0, and a ticket that nobody holds, with
// assignee 0, would pass as one's own.
bool Mine(const NTicket& t) { return Own() > 0 && t.assignee == Own(); }
// Free tickets, one's own, and those whose holder has no rank are open to act on. Otherwise the
// holder must stand strictly lower: a ticket held by rank 3 is open to rank 4, but not to another
// of rank 3.
bool MayAct(const NTicket& t) {
    return t.assignee < 1 || Mine(t) || t.assigneeRank < 1 || t.assigneeRank < Rank();
}

void Changed() {
    queueCounts.Expire();
    TicketsChanged();
}

// `taken` is copied out of the request because the handler runs after `request` may be gone.
// `done` comes last, when the counts and tickets have been marked as changed, and may be empty.
void Act(int64_t id, const NStaffTopicReq& request, Action done = {}) {
    deciding.Ask("/api/qel/admin/topics/" + std::to_string(id), request,
                 [=, taken = request.assignMe](auto&) {
                     Changed();
                     Phone::I->Toast(taken ? "Обращение ваше" : "Статус обновлён");
                     if (done) done();
                 });
}

// Only what this member of the staff wrote to the player counts. Internal notes, answers by
// colleagues and messages that begin with the status word do not.
bool Answered(const NTicket& t) {
    return std::ranges::any_of(t.messages, [](auto& m) {
        return m.staff && !m.note && m.author == Own() && !m.text.starts_with(Tickets::StatusWord);
    });
}

// The sheet in which a ticket gets another status ----------------------------------------------------------

struct Resolving {
    // Copies of what the sheet needs, so it does not depend on the ticket it was opened from.
    // `answered` is as it was at the opening.
    int64_t id;
    std::string title;
    int32_t status;
    bool answered;
    std::string words = {};
    std::weak_ptr<SheetView> sheet = {};

    // Relies on the order of the statuses: Solved and whatever is numbered above it close the
    // ticket.
    bool Closes() const { return status >= Tickets::Solved; }
};

// Drafts go by ticket alone, not by status: words typed for one status are there again when the
// sheet is opened for another.
Game::OfPlayer<std::map<int64_t, std::string>> decisions;  // not saved yet, by ticket

void Save(const std::shared_ptr<Resolving>& r) {
    IosKeyboard::Close();
    // Spaces alone count as no decision. The return leaves the sheet and the draft as they are, so
    // the words can still be added. Whoever has answered already may close without any.
    if (r->Closes() && !r->answered && Strings::Trim(r->words).empty())
        return Phone::I->Toast("Напишите решение для игрока — иначе обращение не засчитается", true);
    Act(r->id, {r->status, false, r->words}, [r] {
        // The draft goes only once the server has taken the decision. The sheet may have been
        // closed while the request ran, hence the lock below.
        decisions->erase(r->id);
        if (auto sheet = r->sheet.lock())
            sheet->Close();  // only now: what was typed stays when the server refuses
    });
}

void Resolve(const NTicket& t, int32_t status) {
    // The lookup makes an empty draft for a ticket that has none, and otherwise brings back what
    // was typed before.
    auto r = std::make_shared<Resolving>(Resolving{t.id, t.title, status, Answered(t), (*decisions)[t.id]});
    r->sheet = Phone::I->Sheet(
        std::string("Статус: ") + Tickets::StatusNames[size_t(status)],
        [r](Ui& ui) {
            ui.W("#" + std::to_string(r->id) + " " + Literal(r->title), 14, U::Wt::SemiBold);
            // One assignment fills both the draft, which outlives the sheet, and `words`, which
            // Save sends.
            ui.Input(r->Closes() ? "Решение — его увидит игрок" : "Комментарий (необязательно)", r->words,
                     [r](auto& text) { r->words = (*decisions)[r->id] = text; },
                     {.limit = Tickets::LongestDecision, .icon = Ic::Comment, .lines = 3});
            if (r->Closes() && !r->answered)
                ui.Sub(
                    "Вы не отвечали в этом обращении — напишите решение: без ответа или решения обращение не "
                    "засчитывается в статистику.",
                    12);
            ui.Button(deciding ? "Сохраняем…" : "Сохранить", [r] { Save(r); },
                      {.icon = Ic::Check, .enabled = !deciding, .h = 48});
        },
        &th);
}

// The bar ---------------------------------------------------------------------------------------------------

void People(Ui& card, const NTicket& t, bool mayAct) {
    Ui row = card.In(card.Row(40, 8));
    if (mayAct && !Mine(t))
        row.FlexButton("Взять себе", [id = t.id] { Act(id, {.assignMe = true}); }, Btn::Glass,
                       {.icon = Ic::Hand, .enabled = !deciding, .h = 40});
    // The outer lambda may capture by reference as it is used only within this call. The button's
    // handler runs later and takes the id by value.
    auto person = [&](const char* label, Ic icon, int64_t id) {
        row.FlexButton(label, [id] { PlayerCard(std::to_string(id)); }, Btn::Glass, {.icon = icon, .h = 40});
    };
    // A ticket need not have an author or an offender to show; an id below 1 gets no button.
    if (t.author > 0) person("Автор", Ic::User, t.author);
    if (t.target > 0) person("Нарушитель", Ic::Warn, t.target);
}

// Offers the statuses other than the present one. The handlers hold a copy of the whole ticket,
// since Resolve reads it when pressed, not now.
void StatusButtons(Ui& card, const NTicket& t) {
    Ui grid = card.In(card.Grid(2, 40, 8));
    for (int32_t status = 0; status < Tickets::Statuses; status++)
        if (status != t.status)
            grid.Button(Tickets::StatusNames[size_t(status)], [t, status] { Resolve(t, status); }, Btn::Glass,
                        {.icon = statusIcons[status], .enabled = !deciding, .h = 40});
}

void ToFame(int64_t id) {
    implementing.Ask("/api/qel/admin/ticket/" + std::to_string(id) + "/implemented", NEmpty(), [](auto&) {
        Sfx::Win();
        Changed();
        Phone::I->Toast("Идея в Зале почёта");
    });
}

}  // namespace

void StaffBar(Ui& ui, const NTicket& t) {
    const bool mayAct = MayAct(t);
    Ui card = ui.In(ui.Card(14, 8, Paper::Desk));
    card.W("Панель персонала", 12, U::Wt::SemiBold, ui.T.accent2);
    if (!t.meta.empty()) card.Sub("Данные клиента: " + Literal(t.meta), 11);
    if (!mayAct)
        card.W("Обращение ведёт " + Literal(t.assigneeNick) +
                   " — взять его или вынести решение может только он или администратор выше уровнем.",
               12, U::Wt::Medium, Signal::Amber);
    // Drawn also for those who may not act, so they can still open the cards of the people
    // concerned; only the button to take the ticket is held back.
    People(card, t, mayAct);
    if (!mayAct) return;
    StatusButtons(card, t);
    // Only for an idea that is not in the game yet, and from rank 3 up.
    if (t.category != Tickets::Idea || Rank() <= 2 || t.resolution == Tickets::InTheGame) return;
    card.Button("Реализовано в игре · в Зал почёта",
                [id = t.id] {
                    Confirm("Отметить идею реализованной?",
                            "Автор попадёт в Зал почёта, а на доске происшествий появится новость.",
                            [id] { ToFame(id); });
                },
                Btn::Success, {.icon = Ic::Trophy, .enabled = !implementing, .h = 42});
}

}  // namespace QelUi
