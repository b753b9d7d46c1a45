// The links of one player: whose phones and addresses he shares, and with whom he exchanged money.
#include "Apps/Qel/IntelLooks.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/Answer.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi::IntelLooks {
namespace {

// Shown in place of the results when the server refuses, with its reason; the input above stays,
// so another query can be typed.
void NotFound(Ui& ui, const std::string& why) { ui.Empty(Ic::Search, "Не нашли", Literal(why)); }
Answer<NIntelPlayerRes> players{"", {.every = 3600, .refusal = NotFound}};

// typed follows the input, asked changes only in Find. Keeping them apart means that a rebuild in
// the middle of typing still shows the results of the last search and doesn't send a half-typed
// nick.
struct Search {
    std::string typed, asked;
    OpenSheet sheet = {};
};
using SearchPtr = std::shared_ptr<Search>;

// Takes what is typed as the new query: " 123 " is asked as "123". A blank input leaves the former
// results alone. Forgetting the answer makes a repeated search of the same player ask again.
void Find(const SearchPtr& s) {
    IosKeyboard::Close();
    const auto query = Strings::Trim(s->typed);
    if (query.empty()) return;
    s->asked = query;
    players.Forget();
    s->sheet.Rebuild();
}

void Person(Ui& ui, const NIntelPlayerRes& p) {
    Ui card = ui.In(ui.Card(14, 6));
    card.W(Literal(p.nick) + " · ID " + std::to_string(p.id), 16, U::Wt::SemiBold, ui.T.text);
    card.Sub("Уровень " + std::to_string(p.level) + " · в игре " + std::to_string(p.ageDays) +
                 " дн. · играл " + Played(p.playMin) + " · телефонов: " + std::to_string(p.devices),
             12);
    if (p.banned) {
        Ui chips = card.In(card.Flow());
        chips.Chip("заблокирован", Bad);
    }
    card.Button("Карточка игрока", [id = p.id] { PlayerCard(std::to_string(id)); }, Btn::Glass,
                {.icon = Ic::User, .h = 36});
}

void Addresses(Ui& ui, const NIntelPlayerRes& p) {
    if (p.ips.empty()) return;
    Ui card = ui.In(ui.Card(14, 4));
    card.W("Адреса (последние)", 13, U::Wt::SemiBold, ui.T.sub);
    for (auto& address : p.ips) card.W(Literal(address), 13, U::Wt::Regular, ui.T.text);
}

struct Look {
    Ic icon;
    Color color;
};
// The order matters. Money alone is the weakest link and is grey; then any text that mentions a
// phone is red, even if it names an IP as well; an IP must be the whole text to get its own icon.
// Other mixtures fall to the last line, amber with the money icon.
Look LookOf(const std::string& how) {
    if (how == "только деньги") return {Ic::Swap, Muted};
    if (Strings::Contains(how, "телефон")) return {Ic::Phone, Bad};
    if (how == "IP") return {Ic::Wifi, Amber};
    return {Ic::Swap, Amber};
}

void Links(Ui& ui, const NIntelPlayerRes& p) {
    // Having no links is a result worth telling, so it gets a text, whereas Addresses and Cases
    // just leave out their part when empty.
    if (p.links.empty())
        return ui.Empty(Ic::Users, "Связей нет",
                        "Ни общих телефонов и IP, ни денег с другими игроками за 30 дней.");
    ui.Sub("Связи (" + std::to_string(p.links.size()) + "):", 12);
    auto list = ui.List();
    for (auto& link : p.links) {
        const auto look = LookOf(link.how);
        list.Item(
            look.icon, look.color, Literal(link.nick),
            "ID " + std::to_string(link.id) + " · ур. " + std::to_string(link.level) + " · " +
                Literal(link.how) + (link.sent > 0 ? " · он отправил " + Fmt::Rub(link.sent) : "") +
                (link.got > 0 ? " · он получил " + Fmt::Rub(link.got) : ""),
            link.banned ? "бан" : "", [id = link.id] { PlayerCard(std::to_string(id)); },
            link.banned ? MaybeColor(Bad) : MaybeColor());
    }
}

// A tap opens the case, whose sheet leads back to LinksSheet for its main account, so these sheets
// can be opened one from another.
void Cases(Ui& ui, const NIntelPlayerRes& p) {
    if (p.cases.empty()) return;
    ui.Sub("Дела разведки:", 12);
    auto list = ui.List();
    for (auto& c : p.cases)
        list.Item(
            KindIcon(c.kind), KindColor(c.kind), Literal(c.title),
            "№" + std::to_string(c.id) + " · " + Msk(c.at) + " · " + Accounts(c.members),
            StatusShort(c.status), [id = c.id] { CaseSheet(id); }, StatusColor(c.status));
}

}  // namespace

void LinksSheet(const std::string& query) {
    // A given query fills both fields, so the search runs as soon as the sheet is drawn. With "",
    // as from the list of cases, asked stays empty and the sheet waits for input.
    auto s = std::make_shared<Search>(Search{query, Strings::Trim(query)});
    // The answer is shared by all openings of this sheet, so what an earlier one left is dropped.
    players.Forget();
    s->sheet.view = Phone::I->Sheet(
        "Связи игрока",
        [s](Ui& ui) {
            ui.Sub(
                "Аккаунты на тех же телефонах и IP, все, с кем игрок обменивался деньгами за 30 дней, и дела "
                "разведки о нём. IP показаны частично.",
                12);
            ui.Input("ID или точный ник", s->typed, [s](auto& text) { s->typed = text; },
                     {.limit = 40, .icon = Ic::Search})
                ->onReturn = [s] { Find(s); };
            ui.Button("Проверить", [s] { Find(s); }, {.icon = Ic::Search, .h = 44});
            // Before the first search only the input and the button are drawn, and nothing is
            // requested.
            if (s->asked.empty()) return;
            // A nick may hold a space or "&", which would break the address if it were not
            // escaped.
            const auto p = players.Await(ui, "/api/qel/intel/player?q=" + Http::Escape(s->asked));
            if (!p) return;
            Person(ui, *p);
            Addresses(ui, *p);
            Links(ui, *p);
            Cases(ui, *p);
        },
        &th);
}

}  // namespace QelUi::IntelLooks
