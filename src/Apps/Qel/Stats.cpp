// Figures of the whole project.
#include <cmath>

#include "Apps/Qel/Follow.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "Apps/Qel/StatsCharts.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Tables/Data.h"

using namespace Engine;

namespace QelUi {
namespace {

// Shared by the summary in the hub and the full page, so both draw from one reply.
Answer<NStatsRes> stats{"/api/qel/owner/stats", {.every = 20}};

void Online(Ui& ui, const NStatsRes& s) {
    ui.Section("Онлайн");
    Ui grid = ui.In(ui.Grid(2, 66, 8));
    grid.Stat(Ic::Wifi, "Сейчас в игре", Fmt::Plain(s.online), Ok);
    // The minute of the day is left out when negative; 0 is midnight and is shown, hence the test
    // for >= 0. The record below has a full timestamp instead, where anything below 1 means that
    // there is none.
    grid.Stat(Ic::Trophy, "Пик сегодня",
              Fmt::Plain(s.peakToday) + (s.peakTodayMin >= 0 ? " в " + Charts::Hm(s.peakTodayMin) : ""),
              Gold);
    grid.Stat(Ic::Gauge, "Средний онлайн сегодня", Charts::Avg(s.avgTodayX10), Blue);
    grid.Stat(Ic::Star, "Рекорд онлайна",
              Fmt::Plain(s.recordPeak) + (s.recordAt >= 1 ? " · " + MskAt(s.recordAt, "dd.MM HH:mm") : ""),
              Orange);
    ui.Sub("Считаются только живые игроки. Ботов «в сети» сейчас: " + Fmt::Plain(s.onlineBots) +
               " (в цифры не входят).",
           11);
    Charts::Hours(ui, s, Blue);
}

void Audience(Ui& ui, const NStatsRes& s) {
    ui.Section("Аудитория");
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Users, "Заходили за 24 ч", Fmt::Plain(s.dau), Teal);
    grid.Stat(Ic::Users, "За 7 дней", Fmt::Plain(s.wau), Teal);
    grid.Stat(Ic::Users, "За 30 дней", Fmt::Plain(s.mau), Teal);
    grid.Stat(Ic::Plus, "Новых сегодня", Fmt::Plain(s.newToday), Au2);
    grid.Stat(Ic::Plus, "За 7 дней", Fmt::Plain(s.new7), Au2);
    grid.Stat(Ic::Plus, "За 30 дней", Fmt::Plain(s.new30), Au2);
    Ui card = ui.In(ui.Card(14, 6));
    card.KV("Всего игроков", Fmt::Num(s.players));
    // Players of a day as a share of those of a month. With none in the month there is a dash,
    // which also avoids dividing by zero. The 100.0 makes the division a floating one before
    // rounding: 30 of 200 give 15%.
    card.KV("«Липкость» (за сутки / за месяц)",
            s.mau < 1 ? "—" : Fmt::Plain(std::lrint(s.dau * 100.0 / s.mau)) + "%");
    card.KV("Сессий сегодня", Fmt::Num(s.sessionsToday));
    card.KV("Средняя сессия", Fmt::Lasts(s.avgSessionSec, Fmt::Span::Measured));
    card.KV("В игре на игрока сегодня", Fmt::Lasts(s.avgPlayPerDauSec, Fmt::Span::Measured));
    card.KV("VIP активен", Fmt::Num(s.vip), Gold);
    card.KV("Сидят в СИЗО", Fmt::Num(s.jailed));
}

void Returns(Ui& ui, const NStatsRes& s) {
    ui.Section("Возврат игроков");
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Reply, "На 2-й день", Charts::Pct(s.ret1), Orange);
    grid.Stat(Ic::Reply, "Через неделю", Charts::Pct(s.ret7), Orange);
    grid.Stat(Ic::Reply, "Через месяц", Charts::Pct(s.ret30), Orange);
    // The three bases are printed because each share has its own: a percentage taken from a few
    // players says little.
    ui.Sub(
        "Доля новичков, которые зашли снова на следующий день или позже (через 7 / 30 дней или позже). "
        "Считается по зарегистрированным за последние 30 дней: " +
            Fmt::Plain(s.ret1Base) + " / " + Fmt::Plain(s.ret7Base) + " / " + Fmt::Plain(s.ret30Base) +
            " чел. Хорошо для мобильных игр: 2-й день 35–40%, неделя 15–20%, месяц 5–8%.",
        11);
    Charts::Cohorts(ui, s.cohorts);
}

void World(Ui& ui, const NStatsRes& s) {
    ui.Section("Мир");
    Ui card = ui.In(ui.Card(14, 6));
    card.KV("Объявлений в ReruDuvoе", Fmt::Num(s.listings));
    card.KV("Бизнесов", Fmt::Num(s.businesses));
    card.KV("Клубов", Fmt::Num(s.clubs));
    card.KV("Компаний на бирже", Fmt::Num(s.companies));
    card.KV("Ботов", Fmt::Num(s.bots));
}

// Codes come as text. One that is not a number, or that the table does not have, is shown as it is
// behind "Регион", so a region new to the server still gets its bar. The number is tested before
// it is looked up, as At needs an index that exists.
std::string RegionName(const std::string& code) {
    const auto region = Strings::ToInt(code);
    return region && Data::Has(Data::Regions(), *region) ? Data::At(Data::Regions(), *region).name
                                                         : "Регион " + Strings::Literal(code);
}

}  // namespace

void StatsSummary(Ui& ui) {
    const auto s = Follow(ui, stats);
    // Drawn before the reply is tested, so the way to the full page is there while the figures are
    // still being counted. The handler takes `ui` by value, because a press comes after this
    // drawing.
    ui.Section("Статистика проекта", "Подробно", [ui] { ui.Push("Статистика проекта", StatsPage); });
    if (!s) {
        ui.Sub("Считаем…", 12);
        return;
    }
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Wifi, "Онлайн сейчас", Fmt::Plain(s->online), Ok);
    grid.Stat(Ic::Trophy, "Пик сегодня",
              Fmt::Plain(s->peakToday) + (s->peakTodayMin >= 0 ? " · " + Charts::Hm(s->peakTodayMin) : ""),
              Gold);
    grid.Stat(Ic::Gauge, "Средний сегодня", Charts::Avg(s->avgTodayX10), Blue);
    grid.Stat(Ic::Users, "За сутки", Fmt::Plain(s->dau), Teal);
    grid.Stat(Ic::Plus, "Новых сегодня", Fmt::Plain(s->newToday), Au2);
    grid.Stat(Ic::Reply, "Вернулись на 2-й день", Charts::Pct(s->ret1), Orange);
}

void StatsPage(Ui& ui) {
    // Here nothing is drawn by the page itself until there is a reply. `s` is held to the end of
    // the function, so the references passed to the sections below stay valid.
    const auto s = stats.Await(ui);
    if (!s) return;
    Online(ui, *s);
    Audience(ui, *s);
    Returns(ui, *s);
    Charts::Days(ui, s->days);
    ui.Section("Версии игры (заходили за 7 дней)");
    // Bars gets a function that turns each key into its label: versions get a "v" in front,
    // regions go through RegionName.
    Charts::Bars(ui, s->versions, Blue, [](auto& k) { return "v" + Strings::Literal(k); });
    ui.Section("Регионы (заходили за 7 дней)");
    Charts::Bars(ui, s->regions, Teal, RegionName);
    World(ui, *s);
    // A start below 1 means that no time is known, and the sentence then says "сегодня".
    ui.Sub("Данные обновляются каждые 20 секунд. Онлайн по часам и дням копится с " +
               (s->statsSince < 1 ? "сегодня" : MskAt(s->statsSince, "dd.MM HH:mm")) +
               "; новички и возврат посчитаны и за прошлое.",
           11);
}

}  // namespace QelUi
