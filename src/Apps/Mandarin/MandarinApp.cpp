/*
 * Keeps the server's last answer about the pass and turns it into pages, a badge and a note.
 * Polled answers and replies to the player's own actions both go through Got, which sets the clock
 * offset first, since Now, VipOn and StateOf depend on it. Claim and SendGift share one action,
 * busy, whose replies are complete answers that replace the one in pass. Build picks the page for
 * the current tab; what the player has chosen to look at is kept in choice, apart from the answer.
 */
#include "Apps/Mandarin/MandarinApp.h"

#include <algorithm>

#include "Apps/Mandarin/PassKit.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Player/FirstSteps.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Events.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Inbox.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using namespace PassKit;
using Strings::Literal;
using App = MandarinApp;

const Theme App::th = [] {
    auto theme = ::Theme::Make("#D9B46A", "#111318", "#060709", "#050608", "#0F1115");
    theme.accent2 = U::Hex("#F4DFA4");
    theme.onAccent = U::Hex("#1B1407");
    return theme;
}();
Game::OfPlayer<App::Choice> App::choice;

namespace {

Answer<NBpRes> pass{"/api/bp", {.every = 25, .refusal = App::NotReady, .waiting = "Открываем пропуск…"}};

// The pass goes by the clock of the server's own answer.
Game::OfPlayer<int64_t> ahead;

// Both the title of the note and the key by which TellTasks finds it again, so at most one such
// note is put up by it.
const std::string NextTask = "Задание пропуска";

// One that he can do alone, with little money and without breaking the law; those of the day come first.
std::string NextFor(const NBpRes& bp) {
    // Takes the first match in the server's order, so that order decides which task is suggested.
    const auto task = std::ranges::find_if(bp.tasks, [](auto& one) {
        constexpr std::string_view easy[] = {"job", "bet", "lot", "deal", "taxi"};
        return !one.done && std::ranges::any_of(easy, [&](auto kind) { return one.id.starts_with(kind); });
    });
    if (bp.over || task == bp.tasks.end()) return "";
    // Keeps what comes before the dash, or the whole title if there is none.
    const auto deed = task->title.substr(0, task->title.find(" — "));
    return deed + " · +" + Fmt::Num(task->xp) + " XP пропуска";
}

// Each day, and whenever the game starts, a newcomer finds on the lock screen and under the bell what he can do
// next. He may sweep it away.
void TellTasks(const NBpRes& bp) {
    // The end of the day for which the player has been told. Together with the note itself it
    // tells a note that was swept away from one that was never shown.
    static Game::OfPlayer<int64_t> toldUntil;
    const auto next = NextFor(bp);
    auto& notes = Game::S->notes;
    const auto told = std::ranges::find(notes, NextTask, [](auto& note) { return note->title; });
    // A day ends at nextDay, so the current one began 24 hours before it; an older note is left
    // from an earlier day.
    const bool today = told != notes.end() && (*told)->time >= static_cast<double>(bp.nextDay - 24 * 3600);
    if (today && (*told)->text == next && bp.now < *toldUntil) return;
    // The old note goes even if no new one follows, for instance when the tasks are done. The
    // iterator is invalid from here on.
    if (told != notes.end()) notes.erase(told);
    // No note of today although the day was already told means that he swept it away, so it stays
    // away until nextDay. A note that is still there is replaced when the next task has changed.
    if (next.empty() || !Ideas::Newcomer() || (!today && bp.now < *toldUntil)) return;
    *toldUntil = bp.nextDay;
    Game::NoteQuietly(AppId::Mandarin, NextTask, next);
}

// The offset comes first, because AroundMe asks for the VIP state and so for Now. If the answer
// says 1000 and ServerClock 990, ahead is 10 and Now gives 1000.
void Got(const NBpRes& bp) {
    *ahead = bp.now - static_cast<int64_t>(ServerClock::Now());
    // Placed only once, so that later answers do not move the list under the reader.
    if (App::choice->to < 1) App::AroundMe(bp);
    if (Net::Me && Net::Me->vipUntil != bp.vipUntil) Net::RefreshMe();  // all rules go by the card
    TellTasks(bp);
}

}  // namespace

// A good reply is itself a full answer: Got applies it before pass takes it over. After a failure
// the held answer counts as outdated, since the server may see things differently. The inbox is
// polled at once because rewards arrive there.
ServerAction<NBpRes> App::busy{[](auto& reply) {
    if (reply->ok) Got(*reply);
    reply->ok ? pass.Take(reply) : pass.Expire();
    NetGame::PollInbox();
}};

// The window ----------------------------------------------------------------------------------------------

void App::Install() {
    pass.arrived = Got;
    Net::On("pass", [](auto&) {  // a task is done
        pass.Expire();
        pass.Look();
    });
}

void App::OnOpen() { pass.Expire(); }

int App::Badge() const {
    const auto bp = pass.Last();
    // Past nextDay the held answer describes yesterday's tasks and gift, so a new one is
    // requested, while the old one still serves for the count.
    if (!bp || Now() >= bp->nextDay) pass.Look();
    static Game::OfPlayer<bool> newcomer;  // his lessons may end long after the answer has come
    // exchange stores the present value and returns the earlier one, so this is true only when the
    // status has just changed. Without an answer nothing is lost: Got tells the tasks once it
    // comes.
    if (std::exchange(*newcomer, Ideas::Newcomer()) != Ideas::Newcomer() && bp) TellTasks(*bp);
    return bp ? Claimable(*bp) : 0;
}

void App::Backdrop(ObjectRef bg) {
    U::Stretch(U::Sprite(bg, Art::Gradient(U::Hex("#0C0E13"), Obsidian), {}, "BpBack", false));
    U::Place(U::Sprite(bg, Art::Glow(), Gold.WithAlpha(0.07f), "BpGlow", false), 0.5f, 1, 0, -60, 760, 520);
    SnowOver(bg, 34, 0.16f);
}

void App::Build(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    static Game::OfPlayer<int64_t> vipUntil;  // VIP that begins while he looks on opens its line at once
    if (Net::Me && std::exchange(*vipUntil, Net::Me->vipUntil) != Net::Me->vipUntil) pass.Expire();
    const auto bp = pass.Await(ui);
    if (!bp) return;
    if (choice->to < 1) AroundMe(*bp);
    // Pass gets the shared pointer, since rows built later have to keep the answer alive; the
    // other two get a plain reference.
    Tab == 2 ? Gifts(ui, *bp) : Tab == 1 ? Tasks(ui, *bp) : Pass(ui, bp);
}

void App::NotReady(Ui& ui, const std::string& why) {
    // A 404 means that the server does not know this path yet, so the text promises an opening
    // instead of reporting a failure.
    const bool toCome = Strings::Contains(why, "404");
    Ui panel = GoldPanel(ui, "#15171D", "#07080B", 8);
    Centred(panel, Lux::Track(SeasonAt(Now())), 9, GoldHi, U::Wt::SemiBold);
    Centred(panel, toCome ? "Пропуск скоро откроется" : "Пропуск не загрузился", 24, White, U::Wt::Bold);
    Lux::Ornament(panel.Root, LuxMetal::Gold, 160);
    Centred(
        panel,
        toCome ? "Новогодний пропуск, задания и подарки заработают, как только на сервере выйдет обновление. "
                 "Загляните чуть позже."
               : "Нет ответа от сервера: " + Literal(why),
        13, Dim);
    Lux::WideButton(panel, "Обновить", LuxMetal::Gold,
                    [] {
                        pass.Forget();
                        Phone::I->RefreshNow();
                    },
                    {.icon = Ic::Swap, .solid = false, .h = 46, .textSize = 14});
}

// What the player does ------------------------------------------------------------------------------------

void App::Claim(int32_t level, bool vip) {
    busy.Ask("/api/bp/claim", NBpReq{.level = level, .vip = vip}, [](auto& reply) {
        Sfx::Win();
        Phone::I->Res("", Literal(reply->msg) + " — награды придут через пару секунд", true);
    });
}

void App::SendGift() {
    auto nick = Strings::Trim(choice->nick);
    // "@@ann" becomes "ann". For a nick of nothing but @ the search returns npos, and min turns
    // that into the full length, which leaves an empty string.
    nick.erase(0, std::min(nick.size(), nick.find_first_not_of('@')));
    // A single character passes only if it reads as a number, such as 7.
    if (Strings::Length(nick) < 2 && !Strings::ToInt(nick))
        return Phone::I->Toast("Введите ник игрока", true);
    if (busy.MustWait()) return;
    // Holds its own copy of the nick, so the gift goes to the name shown in the question, whatever
    // the field contains by then.
    auto send = [nick] {
        busy.Ask("/api/bp/gift", NBpReq{.nick = nick}, [](auto& reply) {
            choice->nick.clear();
            Sfx::Win();
            Phone::I->Res("", Literal(reply->msg));
        });
    };
    const auto text =
        "Игрок " + Literal(nick) + " получит от " + Sums() + ". Подарок оплачивает игра. Следующий — завтра.";
    Phone::I->Alert("Подарить подарок?", text,
                    {{"Отмена", {}, Btn::Secondary}, {"Подарить", send, Btn::Primary}});
}

// What follows from the answer ----------------------------------------------------------------------------

int64_t App::Now() { return static_cast<int64_t>(ServerClock::Now()) + *ahead; }
bool App::VipOn(const NBpRes& bp) { return Now() < bp.vipUntil; }

// The order of the checks matters. A claimed VIP reward stays Claimed after VIP has run out, and a
// level not yet reached is Locked with or without VIP.
App::State App::StateOf(const NBpRes& bp, int32_t level, bool vip) {
    if (std::ranges::count(vip ? bp.vipc : bp.free, level)) return State::Claimed;
    if (bp.level < level) return State::Locked;
    return vip && !VipOn(bp) ? State::VipClosed : State::Ready;
}

int32_t App::Claimable(const NBpRes& bp) {
    int32_t count = 0;
    for (int32_t level = 1; level <= bp.level; level++)
        for (bool vip : {false, true}) count += StateOf(bp, level, vip) == State::Ready;
    return count;
}

// The model must also be in the table, because CarPhoto looks it up there.
bool App::IsCar(const NBpRew& reward) {
    return (reward.t == "car" || reward.t == "rcar") && Data::Has(Data::Cars(), reward.m);
}

void App::AroundMe(const NBpRes& bp) {
    constexpr int32_t block = 10;
    const auto done = [&](int32_t level) {
        return level < bp.level && StateOf(bp, level, false) == State::Claimed &&
               (!VipOn(bp) || StateOf(bp, level, true) == State::Claimed);
    };
    // Counts the unbroken run of finished levels from 1. It stops below the current level at the
    // latest, and the VIP line counts only while VIP is on. With level 37 and 23 finished, start
    // is 20 and the list covers 21 to 50, if there are that many levels.
    int32_t claimed = 0;
    while (done(claimed + 1)) claimed++;
    const int32_t start = claimed / block * block;
    choice->from = start + 1;
    choice->to = std::min(bp.maxLevel, std::max(bp.level / block * block + 2 * block, start + 2 * block));
}
