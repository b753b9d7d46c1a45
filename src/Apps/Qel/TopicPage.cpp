// One ticket with all that was written in it.
#include <algorithm>

#include "Apps/Qel/Desk.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/LazyRows.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Online/ServerAction.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {

// Holds the ticket on display. It is filled by waiting on the route in TopicPage or by the answer
// to a sent message in Write.
Answer<NTicketsRes> topic{"", {.every = 6, .refused = "Не найдено"}};

namespace {

// A reply and an internal note share one draft per ticket. It lives outside the page, so the text
// survives a rebuild.
Game::OfPlayer<std::map<int64_t, std::string>> drafts;  // by ticket
// One for all tickets: while a message is on its way, both buttons of the composer are disabled.
ServerAction<NTicketsRes> writing;

// Write hands its answer to topic under this same string that the page waits on, so both must
// build it here.
std::string RouteOf(int64_t id) { return "/api/qel/topics/" + std::to_string(id); }
// False while no account is known, so a visitor is treated as a stranger to the ticket.
bool IsAuthor(const NTicket& t) { return Net::Me && Net::Me->id == t.author; }

// What it is about ----------------------------------------------------------------------------------------

void Header(Ui& ui, const NTicket& t) {
    Ui card = ui.In(ui.Card(16, 6));
    Ui chips = card.In(card.Flow());
    chips.Chip(CatOf(t.category).name, ui.T.accent);
    StatusChip(chips, t.status);
    if (!t.isPublic) chips.Chip("Видят вы и поддержка", Grey);
    // Titles, nicks and message texts pass through Literal before they join the page's own words
    // in a label; do the same for a new field.
    card.W(Literal(t.title), 19, U::Wt::Bold);
    card.Sub("#" + std::to_string(t.id) + " · " + Literal(t.authorNick) + " · " + Msk(t.created, true) +
                 (t.assigneeNick.empty() ? "" : " · ведёт " + Literal(t.assigneeNick)),
             12);
    if (!t.targetNick.empty())
        card.W("Жалоба на: " + Literal(t.targetNick), 13, U::Wt::SemiBold, StatusColor(Tickets::Rejected));
}

// Draws nothing until there is a resolution. Every status other than Rejected gets the look of a
// solved ticket.
void Decision(Ui& ui, const NTicket& t) {
    if (t.resolution.empty()) return;
    const bool rejected = t.status == Tickets::Rejected;
    Ui card = ui.In(ui.Card(14, 4, rejected ? Paper::Rejected : Paper::Solved));
    card.W("Решение поддержки", 12, U::Wt::SemiBold,
           StatusColor(rejected ? Tickets::Rejected : Tickets::Solved));
    card.W(Literal(t.resolution), 14, U::Wt::Regular);
}

void IdeaCard(Ui& ui, const NTicket& t) {
    Ui card = ui.In(ui.Card(14, 6, Paper::Idea));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Spark, VipGold, 36, {.solid = true});
    row.TwoLine(
        "Идея в игре — обсуждение открыто",
        "Поблагодарите автора, расскажите, как пользуетесь, предложите, как развить идею дальше. Автору "
        "приходит уведомление о каждом сообщении.",
        13);
    // The author needs no button to his own profile.
    if (IsAuthor(t)) return;
    card.Button("Профиль автора · " + Literal(t.authorNick), [id = t.author] { NetUi::PlayerSheet(id); },
                Btn::Glass, {.icon = Ic::User, .h = 40, .textSize = 14});
}

// The messages ---------------------------------------------------------------------------------------------

constexpr float Pad = 12, Face = 32, Gap = 4;
// This size and the three measures above are used twice: Message lays a card out by them and
// Messages computes its height from them. A change in only one of the two places would make rows
// overlap or leave holes.
constexpr int TextSize = 14;

// The support mark wins over the author's, so a staff member who wrote the idea himself still
// appears as support. The author is marked only once the idea is implemented.
std::string NameOf(const NTicketMsg& m, const NTicket& t) {
    const auto nick = Literal(m.nick);
    if (m.staff) return nick + " · Поддержка QEL";
    return t.Implemented() && m.author == t.author ? nick + " · автор идеи" : nick;
}

void Message(Ui& ui, const NTicketMsg& m, const NTicket& t, int32_t level) {
    // A note is tested first because the paper for notes must win over the one for support.
    const Color paper = m.note ? Paper::Note : m.staff ? Paper::Support : ui.T.card;
    Ui card = ui.In(ui.Card(int(Pad), Gap, paper));
    Ui row = card.In(card.Row(Face));
    NetUi::Ava(row, m.avatar, m.nick, Face, false, m.author, m.photo);
    auto lines = U::New("Lines", row.Root);
    U::LE(lines, {.flexW = 1});
    U::VL(lines, 0);
    // This line and the next are 16 high each, together exactly Face, so the texts don't make the
    // row taller than the picture.
    U::LE(Ellipsis::Line(lines, NameOf(m, t), 13, m.staff ? ui.T.accent2 : ui.T.text, U::Wt::SemiBold), 16);
    U::LE(Ellipsis::Line(lines, Msk(m.time) + " МСК" + (m.note ? " · внутренняя заметка" : ""), 13, ui.T.sub,
                         U::Wt::Regular),
          16);
    // Only staff can open the card, and only for a writer with an account: an author of 0 has none
    // to open.
    if (level > 0 && m.author > 0)
        U::Clickable(row.Root, [id = m.author] { PlayerCard(std::to_string(id)); });
    card.W(Literal(m.text), TextSize, U::Wt::Regular);
}

void Messages(Ui& ui, const Net::Reply<NTicketsRes>& reply) {
    const auto& messages = reply->topic->messages;
    auto scroll = ui.Root->GetInParents<ScrollView>(true);
    // The text width must be the one the card will really have, or the measured line breaks will
    // differ. It is the viewport less 32 and the two paddings; without a viewport it is 398 - 24 =
    // 374.
    const float width = (scroll && scroll->viewport ? scroll->viewport->rect.Width() - 32 : 398) - 2 * Pad;
    const auto style = U::StyleOf(U::Wt::Regular, TextSize);
    // The heights are needed before any row exists. Apart from the text a card takes 24 + 32 + 4 =
    // 60, so a text 34.5 high gives 94.5, rounded up to 95 so that nothing is cut.
    std::vector<float> heights;
    for (auto& m : messages)
        heights.push_back(
            std::ceil(2 * Pad + Face + Gap + TextMeasure::Height(Literal(m.text), style, width)));
    // The builder holds its own copy of reply, since rows may be built after this function has
    // returned. The index is the same as in heights.
    LazyRows::Create(ui, heights, 12, [reply](Ui& row, size_t i) {
        Message(row, reply->topic->messages[i], *reply->topic, reply->staff);
    });
}

// Writing --------------------------------------------------------------------------------------------------

void Write(int64_t id, bool note) {
    IosKeyboard::Close();  // while it is open no page is built anew
    const auto text = Strings::Trim((*drafts)[id]);
    if (text.empty()) return Phone::I->Toast("Пустое сообщение", true);
    writing.Ask(RouteOf(id) + "/reply", NReplyReq{text, note}, [id](auto& reply) {
        // The draft goes only once the answer is here, so the text isn't lost while the request is
        // under way. The answer carries the ticket itself and is put on the page directly.
        drafts->erase(id);
        Sfx::Click();
        topic.Take(RouteOf(id), reply);
        TicketsChanged();
    });
}

// Who wrote without having logged in reads nothing here: he has said where else to find him.
bool Reads(const NTicket& t) { return t.author > 0; }

// The order matters: without a reader only a note makes sense, whatever the status. For finished
// or implemented tickets Open() tells a discussion of an idea from one that takes notes only. The
// comparison relies on the closed statuses standing from Solved upwards.
const char* Hint(const NTicket& t, int32_t level) {
    if (!Reads(t)) return "Внутренняя заметка…";
    if (t.status >= Tickets::Solved || t.Implemented())
        return t.Open() ? "Написать автору идеи…" : "Внутренняя заметка…";
    return level > 0 ? "Ответ игроку…" : "Ваш ответ…";
}

void Composer(Ui& ui, const NTicket& t, int32_t level) {
    // Staff may always write, others in public tickets or in their own. Players also need the
    // ticket to be open, so whoever gets past this check with a closed ticket is staff.
    const bool mayWrite = level > 0 || t.isPublic || IsAuthor(t);
    if (!mayWrite || (level == 0 && !t.Open())) {
        ui.Sub(t.Open()
                   ? "Тема закрыта."
                   : "Обращение закрыто — ответить нельзя. Если вопрос остался, создайте новое обращение.",
               12);
        return;
    }
    if (!Reads(t))
        ui.Sub("Автор писал без входа в аккаунт и ответа здесь не увидит. Как с ним связаться — в обращении.",
               12);
    else if (!t.Open())
        ui.Sub(
            "Обращение закрыто: ответить игроку нельзя, только внутренняя заметка. Чтобы ответить — смените "
            "статус.",
            12);
    // Each change goes straight into the draft, where Write picks it up. The closures keep the id
    // and not t, which belongs to the reply.
    ui.Input(Hint(t, level), (*drafts)[t.id], [id = t.id](auto& text) { (*drafts)[id] = text; },
             {.limit = Tickets::LongestText, .icon = Ic::Comment, .lines = 3});
    Ui row = ui.In(ui.Row(46, 8));
    // An answer needs an open ticket and an author who can read it. Where either is missing, staff
    // are left with the note button alone.
    if (t.Open() && Reads(t))
        row.FlexButton("Отправить", [id = t.id] { Write(id, false); },
                       {.icon = Ic::Check, .enabled = !writing, .h = 46});
    if (level > 0)
        row.FlexButton("Заметка", [id = t.id] { Write(id, true); }, Btn::Glass,
                       {.icon = Ic::Doc, .enabled = !writing, .h = 46});
}

}  // namespace

void TopicPage(Ui& ui, int64_t id) {
    const auto reply = topic.Await(ui, RouteOf(id));
    if (!reply || !reply->topic) return;
    // Points into reply, which stays in scope until the page is built.
    const auto& t = *reply->topic;
    if (reply->staff > 0) LoadMe(false);  // the page may stand outside the app
    Header(ui, t);
    Decision(ui, t);
    if (reply->staff > 0) StaffBar(ui, t);
    if (t.Implemented()) IdeaCard(ui, t);
    ui.Section(t.Implemented() ? "Обсуждение" : "Сообщения");
    Messages(ui, reply);
    Composer(ui, t, reply->staff);
}

void TicketsChanged() {
    // A message or a new status can change what any of these lists shows. A further list of
    // tickets has to be added here.
    for (auto* list : {&forum, &mine, &queue, &topic}) list->Expire();
}

}  // namespace QelUi
