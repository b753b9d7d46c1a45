/*
 * Builds the staff's page: the login when identity has no staff role, otherwise the cards, the
 * queue notice, the tools and the chosen section. Choices live in hub, kept for each player; a
 * callback changes them there and asks the phone to refresh, and the next build reads them. The
 * numbers come from two Answers through Follow, so the cards are drawn before a reply is there and
 * again when it changes. Sections also stores its heading, which GoToSection scrolls to after the
 * refresh.
 */
#include "Apps/Qel/Hub.h"

#include <algorithm>
#include <span>

#include "Apps/Qel/Follow.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/ScrollKeep.h"
#include "UI/Kit/VGradient.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace QelUi {

Game::OfPlayer<HubState> hub;
Answer<NStaffListRes> playerCounts{"/api/qel/admin/players?filter=online&q=&skip=0", {.every = 30}};
Answer<NTicketsRes> queueCounts{"/api/qel/admin/queue?status=0&cat=-1"};

namespace {

// Who is signed in ---------------------------------------------------------------------------------------

void StatusRow(Ui& box) {
    Ui row = box.In(box.Row(16, 8));
    auto dot = U::Img(row.Root, Mint, 4, "Dot");
    U::LE(dot, 8, 8);
    dot->object().Add<LuxBlink>();
    U::LE(Lux::T(row.Root, Lux::Track("QEL · Control"), 9, Au2, Align::MiddleLeft, U::Wt::SemiBold),
          {.flexW = 1});
    auto clock = Lux::T(row.Root, MskClock(), 11, Mut, Align::MiddleRight, U::Wt::Medium);
    clock->SetWrap(false);
    // Only the text of the clock changes each second; the page is not built anew for it.
    row.Live([clock] { clock->SetText(MskClock()); }, 1);
}

// The own picture in a ring that turns, with the rank in its corner
void Portrait(Ui& row, int32_t rank, Color color) {
    auto block = U::New("Portrait", row.Root);
    U::LE(block, 62, 62);
    auto glow = U::Sprite(block, Art::Glow(), U::A(Lerp(color, Au1, 0.5f), 0.45f), "Glow", false);
    U::Place(glow, 0.5f, 0.5f, 0, 0, 120, 120);
    glow->object().Add<LuxBreath>();
    auto ring = U::Sprite(block, Art::CircleGradient(Au3, Au1), White, "Ring");
    U::Stretch(ring);
    ring->object().Add<Spin>()->speed = -40;
    // The sizes nest: the ring is 62 wide, the gap 2.5 less on each side, which makes 57, and the
    // face another 2 less, which makes the 53 passed below. If one changes, the others must
    // follow.
    auto gap = U::Stretch(U::Img(block, GBot, 29, "Gap"), 2.5f, 2.5f, 2.5f, 2.5f);
    // Before the player is known the ring and the rank are drawn without a face.
    if (Net::Me) {
        auto face = U::Stretch(U::New("Face", gap), 2, 2, 2, 2);
        Widgets::AvatarInto(face, Net::Me->avatar, Net::Me->nick, 53);
        NetUi::PhotoFor(face, Net::Me->id, 53, Net::Me->photo);
    }
    auto badge = U::Img(block, color, 10, "Rank");
    U::Place(badge, 1, 0, 3, -3, 22, 22);
    Ui::Border(badge, 10, 0.6f);
    U::Stretch(U::TxtW(badge, std::to_string(rank), 11, Lerp(color, Black, 0.78f), Align::MiddleCenter,
                       U::Wt::Bold));
}

void RolePill(ObjectArg row, Color color) {
    const auto role = identity->role;
    auto pill = U::Img(row, U::A(color, 0.18f), 10, "Role");
    // The width comes from the text measured at the size and weight it is drawn with, plus 10 on
    // each side. As the text may not wrap, a different font here would make it stick out.
    U::LE(pill, 20, NickLook::TextW(role, 11, U::FontSemi) + 20);
    Ui::Border(pill, 10, 0.25f);
    auto text = U::TxtW(pill, Strings::Literal(role), 11, Lerp(color, White, 0.5f), Align::MiddleCenter,
                        U::Wt::SemiBold);
    text->SetWrap(false);
    U::Stretch(text);
}

void Names(Ui& row, int32_t rank, Color color) {
    auto column = U::New("Names", row.Root);
    U::LE(column, {.flexW = 1});
    U::VL(column, 3, 0, 0, 0, 0, Align::MiddleLeft);
    // Without Net::Me the name is empty and the ID below is 0, so the card keeps its shape.
    U::LE(Ellipsis::Line(column, Strings::Literal(Net::Me ? Net::Me->nick : ""), 21, White, U::Wt::Bold), 25);
    auto line = U::New("Post", column);
    U::LE(line, 20);
    U::HL(line, 8);
    RolePill(line, color);
    U::TxtW(line, "ID " + std::to_string(Net::Me ? Net::Me->id : 0), 12, Mut, Align::MiddleLeft,
            U::Wt::Medium)
        ->SetWrap(false);
    U::LE(Ellipsis::Line(column, "Доступ " + std::to_string(rank) + " из 7 · сессия 12 ч", 12, Faint,
                         U::Wt::Regular),
          15);
}

void LeavePill(Ui& row) {
    auto pill = Glass(row.Root, 16, {}, 0, "Leave");
    U::LE(pill, 32, 72);
    U::Stretch(U::TxtW(pill, "Выйти", 12, White, Align::MiddleCenter, U::Wt::SemiBold));
    U::Pressable(pill, AskToLeave, 0.94f);
}

void IdentityCard(Ui& ui) {
    // Clamped for display, so that the colour, the badge and the text "из 7" have a rank from 1 to
    // 7 to work with. Staff compares the unclamped Rank instead.
    const int32_t rank = std::clamp(Rank(), 1, 7);
    const Color color = NickLook::RankColor(rank);
    Ui box = GlassBox(ui, 16, 12, 26, Au1, "Identity");
    Aura(box, U::A(Au1, 0.3f), U::A(Au3, 0.1f), 1, 1);
    StatusRow(box);
    Ui row = box.In(box.Row(66, 14));
    Portrait(row, rank, color);
    Names(row, rank, color);
    LeavePill(row);
}

// How many play ------------------------------------------------------------------------------------------

void GoToPlayers(int32_t filter) {
    // The filter must be stored first, because GoToSection refreshes the page and the list reads
    // it then.
    hub->playerFilter = filter;
    GoToSection(PlayersSection);
}

void OnlineNumber(Ui& row, int64_t online, int64_t total) {
    auto column = U::New("Online", row.Root);
    U::LE(column, {.flexW = 1});
    U::VL(column, 2, 0, 0, 0, 0, Align::MiddleLeft);
    Lux::T(column, Lux::Track("Сейчас в сети"), 9, Mut, Align::MiddleLeft, U::Wt::SemiBold);
    auto number = U::TxtW(column, "", 44, White, Align::MiddleLeft, U::Wt::Bold, "Number");
    U::LE(number, 50);
    // The label starts empty and gets its number here, with Grouped as the way to write it.
    Lux::Count(number, "qel.online", online, Grouped);
    // A total below 1 is taken as not loaded yet; Gauge treats it the same way and shows a dash.
    U::TxtW(column, total < 1 ? "загружаем…" : "из " + Grouped(total) + " игроков · список  ›", 12, Mut,
            Align::MiddleLeft, U::Wt::Medium);
    U::Pressable(column, [] { GoToPlayers(0); }, 0.97f);
}

void Gauge(Ui& row, int64_t online, int64_t total) {
    auto block = U::New("Gauge", row.Root);
    U::LE(block, 88, 88);
    U::Place(U::Sprite(block, Art::Glow(), U::A(Au3, 0.25f), "Glow", false), 0.5f, 0.5f, 0, 0, 150, 150);
    // A total below 1 would spoil the division and gives 0; the clamp keeps the ring from going
    // past full if more are online than the total says. With 30 of 1200 the share is 0.025 and the
    // text 2.5%.
    const double share = total < 1 ? 0 : std::clamp(double(online) / double(total), 0.0, 1.0);
    VGradient::On(row.Ring(static_cast<float>(share), White, 88, block), Au1, Au3);
    const auto percent = Strings::Replace(Fmt::UpTo(share * 100, 1), ",", ".") + "%";
    U::Place(U::TxtW(block, total < 1 ? "—" : percent, 17, White, Align::MiddleCenter, U::Wt::Bold), 0.5f,
             0.5f, 0, 6, 80, 22);
    U::Place(U::TxtW(block, "онлайн", 9, Mut, Align::MiddleCenter, U::Wt::Medium), 0.5f, 0.5f, 0, -11, 80,
             12);
}

void Pulse(Ui& ui) {
    const auto counts = Follow(ui, playerCounts);
    // Before the first reply an empty result stands in, so the card has the same parts from the
    // start.
    const auto known = counts ? *counts : NStaffListRes();
    Ui box = GlassBox(ui, 18, 12, 24, Au3, "Pulse");
    Aura(box, U::A(Au3, 0.16f), U::A(Au2, 0.1f), 0, 1);
    Ui row = box.In(box.Row(88, 12));
    OnlineNumber(row, known.online, known.total);
    Gauge(row, known.online, known.total);
    U::LE(U::Img(box.Root, U::A(White, 0.06f), 0, "Line"), 1);
    Ui cells = box.In(box.Row(48, 0));
    // Each cell carries the filter it opens in the list of players. The numbers belong to that
    // list and do not follow the order of the cells.
    const struct {
        const char* label;
        int64_t value;
        Color color;
        int32_t filter;
    } all[] = {{"всего", known.total, Au2, 6},
               {"новые", known.fresh, Au3, 4},
               {"в муте", known.muted, Signal::Amber, 3},
               {"в бане", known.banned, Signal::Red, 2}};
    for (auto& cell : all) {
        // Compares addresses to find the first cell, the only one without a separator before it.
        if (&cell != all) VSep(cells);
        // The filter is copied into the callback, because the array is gone once this function
        // returns.
        Cell(cells, cell.label, cell.value, cell.color, [filter = cell.filter] { GoToPlayers(filter); });
    }
}

void QueueNotice(Ui& ui) {
    const auto queue = Follow(ui, queueCounts);
    const int64_t waiting = queue ? queue->counts[Tickets::Waiting] : 0;
    // No reply is told apart from a count of 0. Otherwise the page would claim that the queue is
    // empty before the server has said so.
    if (!queue) {
        Ui box = GlassBox(ui, 14, 6, 22, {}, "Checking");
        return Notice(box, Ic::Clock, Mut, "Проверяем очередь…", "Обращения подгружаются с сервера");
    }
    if (waiting < 1) {
        Ui box = GlassBox(ui, 14, 6, 22, Mint, "AllClear");
        return Notice(box, Ic::Check, Mint, "Очередь пуста", "Все обращения разобраны — можно выдохнуть");
    }
    Ui box = GlassBox(ui, 14, 6, 22, Signal::Amber, "Attention");
    Notice(
        box, Ic::Comment, Signal::Amber,
        std::to_string(waiting) + " " +
            Fmt::Plural(waiting, "обращение ждёт ответа", "обращения ждут ответа", "обращений ждут ответа"),
        "Откройте очередь и возьмите в работу", [] { GoToSection(QueueSection); });
}

// Sections -----------------------------------------------------------------------------------------------

struct SectionPage {
    const char* label;
    void (*build)(Ui&);
};
// hub->section is an index into this table, so its order must match the section constants. The
// owner's section has to stay last, because Sections hides it by taking only the first three.
constexpr SectionPage sections[] = {
    {"Обращения", Queue}, {"Игроки", Players}, {"Журнал", Journal}, {"Кабинет", Owner}};

// Set anew by each build of Sections; GoToSection checks it, as it is empty until the first one.
Ref<Object> heading;  // of the sections

void Sections(Ui& ui) {
    const size_t count = identity->staff == 2 ? 4 : 3;
    // The remembered section may be one that this role does not have: with 3 sections, index 3
    // falls back to the queue. Without this the owner's page would be built though its label is
    // not offered.
    if (hub->section >= static_cast<int32_t>(count)) hub->section = QueueSection;
    std::vector<std::string> labels;
    for (auto& section : std::span(sections).first(count)) labels.emplace_back(section.label);
    auto& chosen = sections[hub->section];
    heading = Cap(ui, "Разделы", chosen.label);
    Seg(ui, labels, hub->section, ShowSection, 44, "main");
    chosen.build(ui);
}

}  // namespace

// Also the callback of the segments, which pass the index pressed. The animate flag is set before
// the refresh, so that the build it leads to finds it.
void ShowSection(int32_t section) {
    hub->section = section;
    hub->animate = true;
    Phone::I->RefreshNow();
}

// The refresh comes first, since Sections replaces the heading when it builds; the scroll then
// works with the one now on the page.
void GoToSection(int32_t section) {
    ShowSection(section);
    if (heading) ScrollKeep::To(heading->Parent(), heading);
}

// Chooses the filter and the section as GoToPlayers does, but leaves the page where it is
// scrolled.
void ShowPlayers(int32_t filter) {
    hub->playerFilter = filter;
    ShowSection(PlayersSection);
}

void Staff(Ui& ui) {
    if (identity->staff == 0) return Login(ui);
    IdentityCard(ui);
    if (Rank() <= 6) SalaryCard(ui);
    Pulse(ui);
    QueueNotice(ui);
    Tools(ui);
    Sections(ui);
    // The flag is read and cleared in one step. The entrance thus plays once after a section was
    // chosen, and not again when news from Follow or another refresh rebuilds the page.
    if (std::exchange(hub->animate, false)) Ui::Stagger(ui.Root, 0.025f);
}

}  // namespace QelUi
