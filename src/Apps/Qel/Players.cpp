// The staff's list of players.
#include <algorithm>

#include "Apps/Qel/Hub.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Roles.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/LazyRows.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

Answer<NStaffListRes> players{"", {.every = 30, .refused = "Ошибка", .bridge = true}};
Game::OfPlayer<std::string> search;

constexpr int Step = 50;

// One pill: `key` goes into the request, `color` tints the pill while it is not chosen, and
// `count` points to the answer's field with its figure. Null means a pill without a figure.
struct Filter {
    const char *label, *key, *color;
    int32_t NStaffListRes::* count;
};
// hub->playerFilter is an index into this table, and so are the constants below it. A row put in
// the middle or moved must move them too.
constexpr Filter filters[] = {
    {"В сети", "online", "#4ADE80", &NStaffListRes::online},
    {"Не в сети", "offline", "#94A3B8", &NStaffListRes::offline},
    {"Бан", "banned", "#F87171", &NStaffListRes::banned},
    {"Мут", "muted", "#FBBF24", &NStaffListRes::muted},
    {"Новые", "new", "#60A5FA", &NStaffListRes::fresh},
    {"Админы", "staff", "#8B9CFF", &NStaffListRes::staff},
    {"Все", "all", "#64748B", &NStaffListRes::total},
    {"Время в игре", "playtime", "#38BDF8", nullptr},
};
enum { OnlineFilter = 0, NewFilter = 4, AllFilter = 6 };

void Pills(Ui& ui) {
    // Until this list has an answer the figures come from playerCounts. With neither, the pills
    // show their labels alone.
    const auto last = players.Last() ? players.Last() : playerCounts.Last();
    auto row = ui.Flow();
    for (int32_t i = 0; i < static_cast<int32_t>(std::size(filters)); i++) {
        const auto& filter = filters[i];
        const bool on = i == hub->playerFilter;
        auto text = std::string(filter.label);
        if (last && filter.count) text += " · " + std::to_string((*last).*filter.count);
        // The chosen pill gets no colour of its own here; the others take the filter's colour,
        // drawn 35% towards white.
        auto pill = Lux::Pill(row, text, PM, on, 11,
                              on ? MaybeColor() : MaybeColor(Lerp(U::Hex(filter.color), White, 0.35f)));
        U::Clickable(pill, [i] { ShowPlayers(i); });
    }
}

// A row ----------------------------------------------------------------------------------------------------

constexpr float RowHeight = 70;

// The dot sits in a rim of the panel's colour, which parts it from the photo: 14 across with
// insets of 3 leaves a dot of 8. A ban outranks presence, so a banned player who is online gets a
// red dot without a pulse.
void Presence(ObjectArg row, const NStaffRow& p) {
    auto face = U::New("Face", row);
    U::Place(face, 0, 0.5f, 12, 0, 44, 44);
    Widgets::AvatarInto(face, p.avatar, p.nick, 44);
    NetUi::PhotoFor(face, p.id, 44, p.photo);
    auto rim = U::Img(face, PanelTop, 7, "Presence");
    U::Place(rim, 1, 0, 3, -3, 14, 14);
    auto dot = U::Img(rim, p.banned ? Signal::Red : p.online ? NetUi::Green : Grey, 4, "Dot");
    U::Stretch(dot, 3, 3, 3, 3);
    if (p.online && !p.banned) dot->object().Add<::Pulse>()->amount = 0.15f;
}

// The order matters: the owner is settled before any rank is looked at, and the deputy's name
// before the common name of role 6. A rank without a name still reads as "админ".
std::string RoleOf(const NStaffRow& p) {
    if (p.staff < 1) return "";
    if (p.staff == 2) return "владелец";
    if (p.zga && p.staffRole == 6) return Deputy.shortName;
    const auto title = NickLook::RankName(p.staffRole);
    return title.empty() ? "админ" : title;
}

float RoleTag(ObjectArg row, const NStaffRow& p) {  // its width, 0 without one
    const auto role = RoleOf(p);
    if (role.empty()) return 0;
    const Color color = p.staff == 2 ? Au3 : NetUi::Blue;
    // Estimated from the length, not measured: 5 letters give 6.2 * 5 + 14 = 45. From 18 letters
    // on the cap of 120 holds.
    const float width = std::min(120.0f, 6.2f * static_cast<float>(Strings::Length(role)) + 14);
    auto tag = U::Img(row, U::A(color, 0.16f), 8, "Role");
    U::Place(tag, 1, 1, -106, -12, width, 17);
    auto text = U::TxtW(tag, role, 10, color, Align::MiddleCenter, U::Wt::SemiBold);
    text->SetWrap(false);
    U::Stretch(text);
    return width;
}

// The first state that fits wins: deleted, banned, online, last seen. A mute is added to any but a
// banned one, and only while its end lies ahead, so an expired one is not shown.
std::string StatusOf(const NStaffRow& p) {
    auto status = p.deleted  ? std::string("аккаунт удалён")
                  : p.banned ? "бан: " + (p.banReason.empty() ? "без причины" : Literal(p.banReason))
                  : p.online ? "в сети " + Dur(p.session) + " · сегодня " + Dur(p.playToday)
                             : "был(а) " + Seen(p.lastSeen);
    if (!p.banned && p.muteUntil > NetUi::Now()) status += " · мут до " + Msk(p.muteUntil);
    return status;
}

// Play time under a second is left out. The hour of registration appears only under the filter of
// new players.
std::string FactsOf(const NStaffRow& p) {
    return "ID " + std::to_string(p.id) + " · ур. " + std::to_string(p.level) +
           (p.playSec >= 1 ? " · всего " + Dur(p.playSec) : "") +
           (hub->playerFilter == NewFilter ? " · рег. " + MskAt(p.created, "HH:mm") : "");
}

void Texts(ObjectArg row, const NStaffRow& p, const Theme& theme) {
    // Drawn first because the nick needs its width. With a tag of 45 the nick ends 106 + 45 + 6 =
    // 157 from the right edge, 6 short of the tag; without one it runs to 104, like the lines
    // below.
    const float tag = RoleTag(row, p);
    auto line = [&](const std::string& text, int size, Color color, U::Wt weight, float top, float height,
                    float right) {
        U::TopStrip(Ellipsis::Line(row, text, size, color, weight), top, height, 66, right);
    };
    line(Literal(p.nick), 15, p.banned ? U::A(White, 0.55f) : White, U::Wt::SemiBold, 10, 20,
         tag > 0 ? 106 + tag + 6 : 104);
    line(StatusOf(p), 12,
         p.banned   ? Signal::Red
         : p.online ? NetUi::Green
                    : theme.sub,
         U::Wt::Medium, 31, 16, 104);
    line(FactsOf(p), 11, Mut, U::Wt::Regular, 48, 15, 104);
}

void Worth(ObjectArg row, const NStaffRow& p, const Theme& theme) {
    const bool bad = p.complaints > 0;
    auto worth = U::TxtW(row, Fmt::Short(p.netWorth), 14, theme.text, Align::MiddleRight, U::Wt::Bold);
    worth->SetWrap(false);
    worth->SetBestFit(9, 14);
    // Centred when alone; complaints push it up by 8 to make room for their line beneath.
    U::Place(worth, 1, 0.5f, -12, bad ? 8 : 0, 90, 20);
    if (!bad) return;
    auto complaints = U::TxtW(row, "жалоб: " + std::to_string(p.complaints), 11, Signal::Red,
                              Align::MiddleRight, U::Wt::SemiBold);
    U::Place(complaints, 1, 0.5f, -12, -10, 90, 16);
}

void Row(Ui& place, const NStaffRow& p, bool last) {
    auto row = U::New("Player", place.Root);
    U::LE(row, RowHeight);
    Presence(row, p);
    Texts(row, p, place.T);
    Worth(row, p, place.T);
    if (!last) U::BottomStrip(U::Img(row, U::A(White, 0.06f), 0, "Sep"), 0, 1, 66, 0);
    // Takes a copy of the id, since the press comes long after `p` went out of scope.
    U::Pressable(row, [id = p.id] { PlayerCard(std::to_string(id)); }, 0.985f);
}

// Three numbers differ here: `found` is how many match, `count` how many rows came, `shown` how
// many are laid out now. With 320 found, 200 received and 50 shown, the line speaks of the first
// 200 and the button below can reveal the other 150.
void Rows(Ui& ui, const Net::Reply<NStaffListRes>& reply) {
    const auto& rows = reply->rows;
    const int count = static_cast<int>(rows.size());
    ui.Sub("Найдено: " + std::to_string(reply->found) +
               (count < reply->found ? " · показаны первые " + std::to_string(count) : "") +
               ". Нажмите на игрока, чтобы открыть карточку.",
           11);
    const int shown = std::min(count, Widgets::PageSize("qel.players", Step));
    auto rim = Lux::Metal(ui.Root, PM, 17, "Players");
    rim->SetColor({0.7f, 0.7f, 0.72f, 1});
    U::VL(rim, 0, 1, 1, 1, 1);
    auto panel = Lux::Grad(rim, PanelTop, PanelBottom, 16, "Panel");
    U::VL(panel, 0);
    // The closure copies the reply, which keeps the rows alive while they are built later.
    // RowHeight must be the height that Row gives itself, or the reserved places would not match.
    LazyRows::Create(ui.In(panel), static_cast<size_t>(shown), RowHeight, 0, [=](Ui& place, size_t i) {
        Row(place, reply->rows[i], static_cast<int>(i) == shown - 1);
    });
    Widgets::MoreButton(ui, "qel.players", shown, count, Step);
}

}  // namespace

void PlayersChanged() { players.Expire(); }

void Players(Ui& ui) {
    auto field = ui.Input("Поиск: ID, ник, имя или номер", *search, [](auto& text) { *search = text; },
                          {.limit = 40, .icon = Ic::Search});
    // Typing only stores the text; the end of editing refreshes the page, which builds the request
    // below from it.
    field->onEndEdit = [](auto& text) {
        *search = text;
        Phone::I->RefreshNow();
    };
    Pills(ui);
    const auto& filter = filters[hub->playerFilter];
    // Filter and text are both part of the address, so a change of either asks for another list.
    // Without escaping, an "&" in the text would cut the query short.
    const auto reply = players.Await(ui, std::string("/api/qel/admin/players?filter=") + filter.key +
                                             "&q=" + Http::Escape(Strings::Trim(*search)) + "&skip=0");
    if (!reply) return;
    // A search that fails under a narrow filter points to "Все", where the player may still be.
    // Under "Все" itself that advice would be useless, so the plain message is given.
    if (reply->rows.empty())
        return ui.Empty(Ic::Users, "Никого",
                        !search->empty() && hub->playerFilter != AllFilter
                            ? "В этом списке такого нет — посмотрите во «Все»."
                        : hub->playerFilter == OnlineFilter ? "Сейчас в сети никого нет."
                                                            : "По этому фильтру игроков нет.");
    Rows(ui, reply);
}

}  // namespace QelUi
