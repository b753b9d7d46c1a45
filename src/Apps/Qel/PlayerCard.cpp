/*
 * Shows the staff one player in a sheet and carries out measures against him. PlayerCard opens the
 * sheet and Load fetches the reply; Build draws from whatever the shared card holds: a loading
 * note, an error, or the head with one of four pages. Measures go through Send, whose answer is
 * first told to the staff and then passed to Show, which swaps the reply and rebuilds. The reply
 * and the garage read from it have to be replaced together, or the pages would mix two states.
 * Closures keep the card alive, while the card holds its sheet weakly, so a late answer for a
 * sheet that is gone draws nothing.
 */
#include "Apps/Qel/PlayerCard.h"

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Roles.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Link/Session.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {

// Load adds ?q= to it to find a player, Send gives it as it is for a measure.
constexpr auto Route = "/api/qel/admin/player";

// The card itself -----------------------------------------------------------------------------------------

std::string Card::Nick() const { return Literal(Player().nick); }
// Also true while it isn't known who is signed in, so writing and summoning stay disabled until
// the ids can be compared.
bool Card::Own() const { return !Net::Me || Net::Me->id == Player().id; }
// Counts the trimmed text, so spaces can't make up the required length.
bool Card::HasReason() const {
    return Strings::Length(Strings::Trim(reason)) >= NStaffPlayerReq::ShortestReason;
}

void Card::Rebuild() const {
    if (auto open = sheet.lock()) open->Rebuild();
}
void Card::Close() const {
    if (auto open = sheet.lock()) open->Close();
}
// The number is an index into Build's table of pages, from 0 to 3.
void Card::Pick(int32_t wanted) {
    segment = wanted;
    Rebuild();
}

static std::optional<NGarage> GarageOf(const NStaffPlayerRes& reply) {
    // Two characters or fewer can hold no more than an empty JSON object or array, so there is no
    // garage to read.
    if (!reply.player || reply.player->garage.size() <= 2) return {};
    return Json::Read<NGarage>(reply.player->garage);
}

// Takes a nick or number as typed, hence the escaping. The closure holds the card until the answer
// comes and notes whose record was in use when it was asked; if that has changed since, the reply
// is dropped.
void Card::Load(const std::string& query) {
    Net::Get<NStaffPlayerRes>(std::string(Route) + "?q=" + Http::Escape(query),
                              [card = shared_from_this(), same = Game::SameRecord()](auto loaded) {
                                  if (!same) return;
                                  card->reply = loaded;
                                  // Read once per reply and kept, so a rebuild needn't parse the
                                  // garage again.
                                  card->garage = GarageOf(*loaded);
                                  card->Rebuild();
                              });
}

// The link keeps the reply as it came: a copy takes its place.
void Card::Show(const std::shared_ptr<NStaffPlayer>& player) {
    // An answer without a player doesn't tell the new state, so the card is loaded again by the id
    // it already has.
    if (!player) return Load(std::to_string(Player().id));
    auto changed = std::make_shared<NStaffPlayerRes>(*reply);
    changed->player = player;
    reply = changed;
    // Has to follow the assignment above, because it reads the garage from the new reply.
    garage = GarageOf(*reply);
    Rebuild();
}

// The key by which two requests count as the same measure. Reason, password and index are blanked,
// so an unmute sent again with a reworded reason gives the same key. For notify and summon the
// reason stays, so another text there is another measure. The request is taken by value, and what
// is sent keeps all its fields.
std::string SameMeasure(NStaffPlayerReq request) {
    if (request.action != "notify" && request.action != "summon") request.reason.clear();
    request.password.clear();
    request.index = -1;
    return Json::Write(request);
}

static void Tell(const NStaffPlayerRes& answer, bool quick) {
    const auto& note = answer.note;
    // A quick measure gets the short toast even if the server sent a note.
    if (note.empty() || quick) return Phone::I->Toast("Готово · записано в журнал");
    // Both prefixes, code: and temp:, are five characters long, so the rest from position 5 is
    // what has to be shown.
    if (note.starts_with("code:") && answer.player) return RecoveryShown(*answer.player, note.substr(5));
    if (note.starts_with("temp:") && answer.player) return TempShown(*answer.player, note.substr(5));
    Phone::I->Alert("Решение сохранено", Literal(note), {{"Понятно", {}, Btn::Primary}});
}

// All measures of the card pass through here. The player and the reason are filled in from the
// card, so whatever a caller put into those two fields is overwritten.
void Card::Send(NStaffPlayerReq request, bool quick) {
    IosKeyboard::Close();  // while it is open no sheet is built anew
    request.player = Player().id;
    request.reason = reason;
    // The answers to these two bring a temporary password or a recovery code, which Tell shows.
    const bool secret = request.action == "resetpass" || request.action == "recovery";
    QelUi::Do<NStaffPlayerRes>(Route, request,
                               [card = shared_from_this(), quick](auto& answer) {
                                   Tell(*answer, quick);
                                   card->Show(answer->player);
                               },
                               {.same = SameMeasure(request), .secret = secret});
}

void Card::Do(const std::string& action, int64_t minutes, int64_t amount) {
    Send({.action = action, .minutes = minutes, .amount = amount});
}

// Sends nothing by itself: it returns the action for a button, which asks first and sends after
// the confirmation. The request is fixed when the button is built, but the reason is read in Send,
// so one typed later still counts.
Action Card::Ask(const std::string& title, const std::string& message, NStaffPlayerReq request) {
    return [=, card = shared_from_this()] { Confirm(title, message, [=] { card->Send(request); }); };
}

// Its head ------------------------------------------------------------------------------------------------

namespace {

bool IsVip(const NStaffPlayer& p) { return NetUi::Now() < p.vipUntil; }
bool IsMuted(const NStaffPlayer& p) { return NetUi::Now() < p.muteUntil; }

// The metal is a reference, so it has to name one of the lasting LuxMetal constants and not a
// temporary.
struct Look {
    Color color;
    const LuxMetal& metal;
};
// The first match wins: a ban hides the staff look, and the staff look hides VIP. A banned
// administrator who is also VIP gets the copper of the ban.
Look LookOf(const NStaffPlayer& p) {
    if (p.banned) return {U::Hex("#7F1D1D"), LuxMetal::Copper};
    if (p.staff > 0) return {U::Hex("#7F1D2B"), LuxMetal::Gold};
    if (IsVip(p)) return {U::Hex("#6B4E0E"), LuxMetal::Gold};
    return {U::Hex("#312E81"), PM};
}

void Portrait(Ui& row, const NStaffPlayer& p, Color state) {
    auto holder = U::New("Portrait", row.Root);
    U::LE(holder, 68, 68);
    auto face = U::Stretch(U::New("Face", holder));
    Widgets::AvatarInto(face, p.avatar, p.nick, 68);
    NetUi::PhotoFor(face, p.id, 68, p.photo);
    // The ring's level is 2 for staff, 1 for VIP and 0 for the others, so an administrator with
    // VIP shows the staff ring.
    NickLook::RoleRing(holder, p.staff > 0 ? 2 : IsVip(p) ? 1 : 0, 68, p.staff > 0 ? p.staffRole : 0);
    auto badge = U::Img(holder, Lerp(Black, state, 0.4f), 9, "Presence");
    U::Place(badge, 1, 0, 0, 0, 18, 18);
    // A ban outweighs presence: the dot is red even if the player is online, and then it doesn't
    // pulse either.
    auto dot = U::Img(badge, p.banned ? Signal::Red : p.online ? NetUi::Green : Grey, 5, "Dot");
    U::Stretch(dot, 4, 4, 4, 4);
    if (p.online && !p.banned) dot->object().Add<::Pulse>()->amount = 0.15f;
}

// Rank 6 is shared by the chief and the deputy, so zga decides between them before the table is
// used. Ranks below 1 or beyond the table fall back to the general word: the role comes from the
// server and mustn't be used as an index unchecked.
std::string RoleOf(const NStaffPlayer& p) {
    if (p.zga && p.staffRole == 6) return Deputy.name;
    const bool known = p.staffRole >= 1 && static_cast<size_t>(p.staffRole) < Roles.size();
    return known ? Roles[static_cast<size_t>(p.staffRole)].name : "Администратор";
}

void Chips(Ui& column, const NStaffPlayer& p) {
    Ui chips = column.In(column.Flow());
    // The texts are arguments and get built even for chips that aren't shown, so RoleOf and the
    // others have to cope with the values of an ordinary player, such as role 0.
    auto chip = [&](bool shown, const std::string& text, Color color, MaybeColor ink = {},
                    bool solid = false) {
        if (shown) chips.Chip(text, color, {.ink = ink, .solid = solid});
    };
    chip(p.nick != GonePlayer, "ур. " + std::to_string(p.level), White);
    chip(p.staff > 0, RoleOf(p), NickLook::RankFill(p.staffRole), White, true);
    chip(p.bot, "бот", Grey, White, true);
    chip(IsVip(p), "VIP до " + Msk(p.vipUntil), VipGold);
    chip(IsMuted(p), "мут до " + Msk(p.muteUntil), Signal::Amber);
    chip(p.frozen, "❄ заморожен", Sky, Black, true);
    chip(p.summonedBy > 0, "в комнате QEL", U::Hex("#FF453A"), White, true);
    chip(p.flags > 0, "флагов: " + std::to_string(p.flags), Orange);
    chip(p.complaints > 0, "жалоб: " + std::to_string(p.complaints), Signal::Red);
    chip(!p.club.empty(), Literal(p.club), Signal::Amber);
}

void Head(Ui& ui, const NStaffPlayer& p) {
    const auto [state, metal] = LookOf(p);
    auto panel = Lux::Panel(ui, metal, Lerp(state, Black, 0.55f).WithAlpha(1), U::Hex("#07080D"),
                            U::A(Lerp(state, White, 0.3f), 0.25f), 16, 10);
    Lux::Grid(panel.deco, 22, U::A(White, 0.02f));
    Ui row = panel.In(panel.Row(-1, 14, Align::UpperLeft));
    Portrait(row, p, state);
    auto texts = U::New("Texts", row.Root);
    // With no width of its own and a flexible share, the column takes what the portrait leaves,
    // and a long nick is shortened instead of widening the row.
    U::LE(texts, {.w = 0, .flexW = 1});
    U::VL(texts, 4);
    Ui column = row.In(texts);
    U::LE(Ellipsis::Line(texts, Literal(p.nick), 20, White, U::Wt::Bold), 25);
    column.W((p.name.empty() ? "" : Literal(p.name) + " · ") + "ID" + Fmt::NB + std::to_string(p.id), 13,
             U::Wt::Regular, U::A(White, 0.75f));
    // Text and colour test in the same order, ban before presence, and have to stay in step.
    column.W(p.banned   ? "заблокирован"
             : p.online ? "в сети"
                        : "был(а) " + Seen(p.lastSeen),
             12, U::Wt::Medium,
             p.banned   ? DangerInk
             : p.online ? NetUi::Green
                        : U::A(White, 0.6f));
    Chips(column, p);
}

void Contacts(Ui& ui, const CardPtr& card) {
    const auto& p = card->Player();
    Ui row = ui.In(ui.Row(42, 8));
    // The values are copied into the closure because p points into the reply, which Show may
    // replace before the button is pressed.
    row.FlexButton("Написать",
                   [card, id = p.id, nick = p.nick, face = p.avatar, photo = p.photo] {
                       card->Close();
                       NetUi::WriteTo(id, nick, face, photo);
                   },
                   {.icon = Ic::Comment, .enabled = !card->Own(), .h = 42, .textSize = 15});
    row.FlexButton("Профиль", [id = p.id] { NetUi::PlayerSheet(id); }, Btn::Glass,
                   {.icon = Ic::User, .h = 42, .textSize = 15});
    Ui more = ui.In(ui.Row(40, 8));
    more.FlexButton(
        "Вызвать в беседу",
        [card] { SummonSheet(card->Player().id, card->Player().nick, [card] { card->Close(); }); },
        Btn::Glass, {.icon = Ic::Shield, .enabled = !p.banned && !card->Own(), .h = 40});
    more.FlexButton("Уведомить", [card] { NotifySheet(card->Player().id, card->Player().nick); }, Btn::Glass,
                    {.icon = Ic::Megaphone, .enabled = !p.banned, .h = 40});
}

// Quick ways to lift what is in force. The row is left out when there is nothing to lift, and a
// frozen account counts only for staff who have the right to freeze.
void Releases(Ui& ui, const CardPtr& card) {
    const auto& p = card->Player();
    const bool thaws = p.frozen && Can("freeze");
    if (!IsMuted(p) && p.summonedBy < 1 && !thaws) return;
    Ui row = ui.In(ui.Row(40, 8));
    auto button = [&](bool shown, const char* label, const char* action, Btn style, Ic icon) {
        if (!shown) return;
        // Sent as quick, so the answer is just a toast.
        auto one = row.FlexButton(label, [=] { card->Send({.action = action}, true); }, style,
                                  {.icon = icon, .h = 40});
        constexpr float ofIcon = 9;  // as wide as so many letters: each gets its share of the row
        // "Снять мут" has 9 letters and weighs 18, "Отпустить из комнаты" has 20 and weighs 29;
        // together they share the row as 18 to 29.
        U::LE(one, {.w = 0, .flexW = static_cast<float>(Strings::Length(label)) + ofIcon});
    };
    button(IsMuted(p), "Снять мут", "unmute", Btn::Glass, Ic::Sound);
    button(p.summonedBy > 0, "Отпустить из комнаты", "release", Btn::Success, Ic::Check);
    button(thaws, "Разморозить", "unfreeze", Btn::Glass, Ic::Check);
}

void Banner(Ui& ui, const std::string& text, Color paper, Color ink, int size) {
    ui.In(ui.Card(12, 4, paper, 16)).W(text, size, U::Wt::Medium, ink);
}

// Runs at each rebuild and draws from the card alone. The two checks come first because everything
// below reads Player(), which needs a reply with a player in it.
void Build(Ui& ui, const CardPtr& card) {
    if (!card->reply) return NetUi::Loading(ui, "Загрузка…");
    if (!card->reply->ok || !card->reply->player)
        return ui.Empty(Ic::User, "Не найден", Literal(card->reply->error));
    const auto& p = card->Player();
    Head(ui, p);
    // Of a player who is gone just the head and the checks remain; contacts, measures and garage
    // are skipped.
    if (card->Gone()) return ChecksPage(ui, card);
    Contacts(ui, card);
    if (p.banned)
        Banner(ui, "Блокировка: " + (p.banReason.empty() ? "без причины" : Literal(p.banReason)),
               Paper::Danger, DangerInk, 13);
    Releases(ui, card);
    if (p.frozen && !p.frozenWhy.empty())
        Banner(ui, "Заморозка: " + Literal(p.frozenWhy), Paper::Frost, FrostInk, 12);
    Seg(
        ui, {"Обзор", "Меры", "Гараж", "Проверка"}, card->segment, [card](int i) { card->Pick(i); }, 40,
        "card");
    // The order has to match the labels of the segments above, since the same index picks both.
    constexpr void (*pages[])(Ui&, const CardPtr&) = {OverviewPage, MeasuresPage, GaragePage, ChecksPage};
    pages[card->segment](ui, card);
}

}  // namespace

// The sheet is stored before Load starts, so the answer finds something to rebuild; until then
// Build shows the loading note.
void PlayerCard(const std::string& query) {
    auto card = std::make_shared<Card>();
    card->sheet = Phone::I->Sheet("Карточка игрока", [card](Ui& ui) { Build(ui, card); }, &th);
    card->Load(query);
}

}  // namespace QelUi
