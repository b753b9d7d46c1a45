// The state of the server, and closing it for maintenance.
#include <algorithm>

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Net/Wire/WireCabinet.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// Its state -----------------------------------------------------------------------------------------------

struct Health {
    // Null until the first answer. While another request runs the old answer stays, so the figures
    // remain on the page.
    Net::Reply<NHealthRes> reply = {};
    UnderWay busy = {};
};
using HealthPtr = std::shared_ptr<Health>;

// Both requests answer with the same type and fill the same `reply`, so freeing memory also brings
// fresh figures. A call while one is running does nothing: two quick taps send one request.
void Load(const HealthPtr& h, bool compact) {
    if (h->busy) return;
    // The handler is wrapped by `busy` before anything is sent. Only one branch of the conditional
    // below runs, so `done` is moved from once.
    auto done = h->busy.Until([h](Net::Reply<NHealthRes> reply) { h->reply = std::move(reply); });
    compact ? Net::Post<NHealthRes>("/api/qel/owner/gc", NRes(), std::move(done))
            : Net::Get<NHealthRes>("/api/qel/owner/health", std::move(done));
}

MaybeColor ColorOf(int32_t level) {
    // From 2 up red, 1 amber; 0 and below give an empty colour, which leaves the choice to the
    // row.
    return level >= 2 ? MaybeColor(Signal::Red) : level == 1 ? MaybeColor(Signal::Amber) : MaybeColor();
}

// Cards stand in the order in which their groups first appear, and the rows of a group need not be
// neighbours: groups A, B, A give a card A with the first and third row, then a card B. Sorting
// the names would lose the server's order.
void Groups(Ui& ui, const std::vector<NHealthRow>& rows) {
    std::vector<std::string> groups;
    for (auto& row : rows)
        if (std::ranges::find(groups, row.g) == groups.end()) groups.push_back(row.g);
    for (auto& group : groups) {
        Ui card = ui.In(ui.Card(14, 4));
        card.W(Literal(group), 14, U::Wt::SemiBold, White);
        for (auto& row : rows)
            if (row.g == group) card.KV(Literal(row.k), Literal(row.v), ColorOf(row.lvl), 13);
    }
}

void ShowHealth(Ui& ui, const HealthPtr& h) {
    // No reply yet and a refused one are different states; both must be left behind before `rows`
    // is read.
    if (!h->reply) {
        ui.Sub("Спрашиваем сервер…");
        return;
    }
    if (!h->reply->ok)
        return ui.Empty(
            Ic::Warn, "Нет данных",
            h->reply->error.empty() ? "Сервер ещё не обновлён до 1.5.1" : Literal(h->reply->error));
    ui.Sub(
        "Панель VPS показывает память всей машины вместе с файловым кешем Linux — это не игра. Сколько "
        "занимает сама игра, видно ниже.",
        12);
    Groups(ui, h->reply->rows);
    Ui row = ui.In(ui.Row(46, 8));
    // Read once, so that both buttons agree within one drawing.
    const bool busy = bool(h->busy);
    row.FlexButton(busy ? "…" : "Обновить", [h] { Load(h, false); }, Btn::Glass,
                   {.icon = Ic::History, .enabled = !busy, .h = 46});
    row.FlexButton("Сжать память", [h] { Load(h, true); }, {.icon = Ic::Wrench, .enabled = !busy, .h = 46});
}

// Maintenance ---------------------------------------------------------------------------------------------

struct Works {
    Net::Reply<NMaintRes> reply = {};
    // Kept apart from the reply: the field edits this text, and a rebuild must not put the
    // server's words over it.
    std::string text = {};
    OpenSheet sheet = {};
};
using WorksPtr = std::shared_ptr<Works>;

// The text goes along only when maintenance begins; opening the server sends an empty one. The
// reply becomes the new state, from which ShowWorks picks the button to offer next, while the
// typed text stays in the field.
void Switch(const WorksPtr& w, bool on) {
    IosKeyboard::Close();
    Do<NMaintRes>("/api/qel/owner/maintenance", NMaintReq{on, on ? w->text : ""}, [w, on](auto& reply) {
        w->reply = reply;
        Phone::I->Toast(on ? "Техработы включены" : "Сервер открыт для игроков");
    });
}

void ShowWorks(Ui& ui, const WorksPtr& w) {
    if (!w->reply) {
        ui.Sub("Загружаем…");
        return;
    }
    if (!w->reply->ok) return ui.Empty(Ic::Warn, "Нет доступа", Literal(w->reply->error));
    const bool on = w->reply->on;
    Ui card = ui.In(ui.Card(14, 6));
    card.KV("Сейчас", on ? "идут техработы" : "сервер открыт", on ? U::Hex("#FF9F0A") : NetUi::Green);
    ui.Input("Текст для игроков (необязательно)", w->text, [w](auto& text) { w->text = text; },
             {.limit = 200, .icon = Ic::Text});
    ui.Sub(
        "Пока идут работы, в игру заходят только владелец и администрация. У игроков — экран «Технические "
        "работы».",
        12);
    // Opening the server acts at once. Closing it touches all players, so that way goes through a
    // question first.
    if (on)
        ui.Button("Открыть сервер", [w] { Switch(w, false); }, {.icon = Ic::Check, .h = 46});
    else
        ui.Button("Включить техработы",
                  [w] {
                      Confirm("Закрыть сервер для игроков?", "Все игроки увидят экран техработ.",
                              [w] { Switch(w, true); });
                  },
                  Btn::Danger, {.icon = Ic::Wrench, .h = 46});
}

}  // namespace

void MaintenanceSheet() {
    auto w = std::make_shared<Works>();
    // The request and the sheet share `w`: the sheet opens with the waiting line and is rebuilt
    // when the reply is in.
    Net::Get<NMaintRes>("/api/qel/owner/maintenance", [w](auto reply) {
        w->reply = reply;
        // Taken over only from a good reply, and only on this first load. Switch leaves the field
        // alone.
        if (reply->ok) w->text = reply->text;
        w->sheet.Rebuild();
    });
    w->sheet.view = Phone::I->Sheet("Технические работы", [w](Ui& ui) { ShowWorks(ui, w); }, &th);
}

void ServerSheet() {
    auto h = std::make_shared<Health>();
    Load(h, false);
    Phone::I->Sheet("Сервер", [h](Ui& ui) { ShowHealth(ui, h); }, &th);
}

}  // namespace QelUi
