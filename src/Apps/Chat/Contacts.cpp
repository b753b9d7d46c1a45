// Contacts: the search for players, the player's own contacts, and those he does not want to hear.
#include "Apps/Chat/ChatApp.h"
#include "Apps/Chat/Faces.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/IosSheet.h"

using namespace Engine;
using Strings::Literal;

namespace {

// Compared with the trimmed text: " a " counts as one character and sends no search, "ab" does.
constexpr int32_t ShortestQuery = 2;

using Tap = std::function<void(const NPlayer&)>;

// One line of a card, for search results, contacts and blocked players alike. dim greys the name
// whatever colour the player would have; being online replaces both his level and the time he was
// last seen.
void Person(Ui& card, const NPlayer& p, const Tap& tap, bool dim, bool last) {
    auto row = Faces::Row(card, 60);
    Faces::Avatar(row, p, 42, card.T.card);
    Faces::Line(row, Faces::Name(p) + (p.clubTag.empty() ? "" : " [" + p.clubTag + "]"), 16,
                dim ? TgChat::Sub : Faces::NameColor(p), U::Wt::SemiBold,
                {.left = 66, .right = 14, .bottom = 1, .top = 22}, Align::LowerLeft);
    Faces::Line(row, p.online ? "в сети" : "ур. " + std::to_string(p.level) + " · " + NetUi::Seen(p), 13,
                p.online ? TgChat::Blue : TgChat::Sub, U::Wt::Regular,
                {.left = 66, .right = 14, .bottom = -20, .top = -1});
    if (!last) Faces::Separator(row, 66);
    // The closure copies the player and the handler, because it is called long after this drawing,
    // when the list it came from may be gone. A tap and a long press do the same here.
    auto act = [=] { tap(p); };
    U::Pressable(row, LongPress::Guard(row, act, act), 0.985f);
}

// No players, no card: the caller writes its own hint. The last line is found by its address, so
// the loop has to take references; a copy would never equal the back of the list.
void People(Ui& ui, const std::vector<NPlayer>& players, const Tap& tap, bool dim = false) {
    if (players.empty()) return;
    Ui card = ui.In(Faces::Card(ui));
    for (auto& player : players) Person(card, player, tap, dim, &player == &players.back());
}

void BlockedMenu(const NPlayer& p) {
    IosSheet::Actions(
        Literal(p.nick), "Сообщения этого игрока скрыты",
        {{"Разблокировать", [=] { Net::SocialAction("unblock", p.id, p.nick + " разблокирован"); }},
         {"Профиль", [=] { NetUi::PlayerSheet(p.id); }}});
}

// Whether it offers adding or removing is settled when the menu opens. Adding is sent at once,
// removing only after the player confirms it in the alert.
IosSheet::Item ContactItem(const NPlayer& p) {
    if (!Net::IsContact(p.id))
        return {"Добавить в контакты", [=] { Net::SocialAction("add", p.id, p.nick + " в контактах"); }};
    auto remove = [=] { Net::SocialAction("remove", p.id, "Контакт удалён"); };
    return {"Удалить из контактов",
            [=] {
                Phone::I->Alert("Удалить " + Literal(p.nick) + " из контактов?", "Переписка останется.",
                                {{"Отмена", {}, Btn::Ghost}, {"Удалить", remove, Btn::Danger}});
            },
            true};
}

}  // namespace

void ChatApp::Players(Ui& ui) {
    // The input's own callback only stores the text; this page is refreshed when editing ends.
    auto search = ui.Input("Найти игрока по нику или имени", choice->query,
                           [](auto& text) { choice->query = text; }, {.limit = 30, .icon = Ic::Search});
    search->onEndEdit = [](auto& text) {
        choice->query = text;
        Phone::I->RefreshNow();
    };
    // Trimmed for the length check and for the request. Escaping keeps a space or "&" in the query
    // from changing the address.
    const auto wanted = Strings::Trim(choice->query);
    if (Strings::Length(wanted) >= ShortestQuery)
        if (const auto reply = found.Await(ui, "/api/players/search?q=" + Http::Escape(wanted))) {
            ui.Caption("Найдено · " + std::to_string(reply->players.size()));
            People(ui, reply->players, PersonMenu);
            if (reply->players.empty()) ui.Sub("Никого не нашли.", 12);
        }

    // Before the contacts are known there is no number to show, so a plain heading stands above
    // whatever Await puts there.
    if (!Net::Social) ui.Caption("Контакты");
    const auto social = people.Await(ui);
    if (!social) return;
    // Both lists come from one reply, and the references stay valid as long as social holds it.
    const auto &contacts = social->contacts, &blocked = social->blocked;
    ui.Caption("Контакты · " + std::to_string(contacts.size()));
    People(ui, contacts, PersonMenu);
    if (contacts.empty())
        ui.Sub(
            "Контактов пока нет. Найдите игрока выше или нажмите на сообщение в чате → «Добавить в "
            "контакты».",
            12);
    if (blocked.empty()) return;
    ui.Caption("Чёрный список · " + std::to_string(blocked.size()));
    People(ui, blocked, BlockedMenu, true);
}

// The search can find the player himself. He gets his sheet directly, since writing to, adding or
// blocking oneself makes no sense. Without Net::Me nobody can be recognised as himself, and the
// ordinary menu opens.
void ChatApp::PersonMenu(const NPlayer& p) {
    if (Net::Me && p.id == Net::Me->id) return NetUi::PlayerSheet(p.id);
    IosSheet::Actions(Literal(p.nick), "",
                      {{"Написать", [=] { NetUi::WriteTo(p.id, p.nick, p.avatar, p.photo); }},
                       {"Профиль", [=] { NetUi::PlayerSheet(p.id); }},
                       ContactItem(p),
                       {"Заблокировать", [=] { IosSheet::Block(p.id, p.nick, {}); }, true}});
}
