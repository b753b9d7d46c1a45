/*
 * Turns Unix seconds into Moscow time texts for the UI. The other functions build on MskAt, and
 * all but MskAt and MskClock treat a moment below 1 as none and give a dash or a vague word
 * instead.
 */
#include "UI/Online/MoscowTime.h"

#include "Engine/Clock.h"
#include "Game/Time/Moscow.h"
#include "UI/Online/NetUi.h"

using namespace Engine;

namespace QelUi {

std::string MskAt(int64_t t, std::string_view form) { return Game::InMoscow(t, form); }

std::string Msk(int64_t t, bool year) {
    if (t < 1) return "—";
    return year ? MskAt(t, "dd.MM.yyyy HH:mm:ss") + " МСК" : MskAt(t, "dd.MM HH:mm");
}

std::string MskDate(int64_t t) { return t < 1 ? "—" : MskAt(t, "dd.MM.yyyy"); }
std::string MskClock() { return MskAt(static_cast<int64_t>(Clock::Utc()), "HH:mm:ss") + " МСК"; }

std::string Seen(int64_t t) {
    const int64_t now = NetUi::Now();
    if (t < 1) return "давно";
    // A moment slightly ahead of the server's clock gives a negative difference and lands here,
    // too.
    if (now - t <= 59) return "только что";
    // Counts calendar days in Moscow, not spans of 24 hours: something seen at 23:50 is
    // yesterday's at 00:10.
    const int64_t days = Game::MoscowDay(now) - Game::MoscowDay(t);
    const bool thisYear = MskAt(t, "yyyy") == MskAt(now, "yyyy");
    const auto day = days == 0   ? "сегодня"
                     : days == 1 ? "вчера"
                                 : MskAt(t, thisYear ? "dd.MM" : "dd.MM.yyyy");
    return day + " в " + MskAt(t, "HH:mm") + " МСК";
}

}  // namespace QelUi
