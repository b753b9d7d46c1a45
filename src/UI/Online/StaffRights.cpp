/*
 * Keeps a copy of the player's staff rights in the identity of his record and answers Rank and Can
 * from it. LoadMe fetches the rights and Learn stores them, building the open page anew when they
 * changed. SignOut clears the copy first and tells the server afterwards; while leaving is set,
 * LoadMe repeats the logout instead of asking.
 */
#include "UI/Online/StaffRights.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Game/Model.h"
#include "UI/Phone.h"

namespace QelUi {

Game::OfPlayer<Identity> identity;

namespace {

constexpr double AskEvery = 30;  // seconds

void Learn(const NQelMeRes& me) {
    auto& known = *identity;
    // Compared before SetMe, which would make both sides equal.
    const bool news = std::tie(me.staff, me.role, me.alerts, me.rank) !=
                          std::tie(known.staff, known.role, known.alerts, known.rank) ||
                      me.can.size() != known.can.size();
    SetMe(me);
    known.alerts = me.alerts;
    if (news) Reload();
}

void TellOfLeaving() {
    Net::Post<NRes>("/api/qel/logout", NEmpty(), [same = Game::SameRecord()](auto reply) {
        if (same && reply->ok) identity->leaving = false;
    });
}

}  // namespace

int32_t Rank() {
    const auto& me = *identity;
    if (me.staff < 1) return 0;
    // A rank from the server counts first. Without one, staff 1 as "Модератор" gives 1, and a role
    // not named here gives 5, which passes the > 4 in Can.
    if (me.rank > 0) return me.rank;
    if (me.staff > 1) return 7;
    return me.role == "Главный администратор" ? 6 : me.role == "Модератор" ? 1 : 5;
}

bool Can(std::string_view action) {
    const auto& me = *identity;
    if (me.staff < 1) return false;
    return me.can.empty() ? Rank() > 4 : std::ranges::count(me.can, action) > 0;
}

void SetMe(const NQelMeRes& me) {
    auto& known = *identity;
    known.role = me.role;
    known.staff = me.staff;
    known.rank = me.rank;
    known.can = me.can;
    known.compMax = me.compMax;
    known.takeMax = me.takeMax;
    known.banMax = me.banMax;
}

void LoadMe(bool force) {
    auto& me = *identity;
    if (!force && Engine::Clock::Now() - me.meAt < AskEvery) return;
    // Stamped before the answer, so after a failed request an unforced call also waits out the 30
    // seconds.
    me.meAt = Engine::Clock::Now();
    if (me.leaving) return TellOfLeaving();
    Net::Get<NQelMeRes>("/api/qel/me", [same = Game::SameRecord()](auto reply) {
        if (same && reply->ok && !identity->leaving) Learn(*reply);
    });
}

void SignOut() {
    identity->role.clear();
    identity->staff = 0;
    identity->leaving = true;
    TellOfLeaving();
}

void Reload() {
    if (Phone::I && Phone::CurrentApp() == AppId::Qel) Phone::I->MarkDirty();
}

}  // namespace QelUi
