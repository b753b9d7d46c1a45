// The tasks of the pass: they count by themselves while the player plays.
#include <algorithm>

#include "Apps/Mandarin/MandarinApp.h"
#include "Apps/Mandarin/PassKit.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Lux/LuxGrad.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"

using namespace Engine;
using namespace PassKit;
using Strings::Literal;
using App = MandarinApp;

namespace {

// The match is on the exact text of the category, so a category renamed in the data falls back to
// the star until its key here is renamed too.
Ic IconOf(const std::string& category) {
    static const std::pair<const char*, Ic> icons[] = {
        {"Ставки", Ic::Percent},   {"Divazida", Ic::Up},  {"Торги", Ic::Gavel},  {"Deruvuzi", Ic::Users},
        {"Бизнес", Ic::Briefcase}, {"Биржа", Ic::Chart},  {"ReruDuvo", Ic::Car}, {"Рынок", Ic::Plate},
        {"Темки", Ic::Fire},       {"Подарки", Ic::Gift},
    };
    const auto icon =
        std::ranges::find(icons, category, [](auto& row) { return std::string_view(row.first); });
    return icon == std::end(icons) ? Ic::Star : icon->second;
}

// A task that is done in one app leads there.
void Lead(ObjectArg card, const NBpTask& task) {
    // The keys are beginnings of task ids: an id such as "taxi_3" would open the app beside
    // "taxi". No key is the beginning of another, so at most one row fits an id. A new key must
    // keep to that, because the loop does not stop at the first match.
    static constexpr std::pair<std::string_view, AppId> places[] = {
        {"job", AppId::Jobs},      {"taxi", AppId::ZiziZo},  {"bet", AppId::Bet},
        {"spin", AppId::Divazida}, {"lot", AppId::Auction},  {"bid", AppId::LiveAuction},
        {"deal", AppId::Market},   {"plate", AppId::Rynok},  {"crime", AppId::Crime},
        {"street", AppId::Black},  {"business", AppId::Biz}, {"share", AppId::Biz},
    };
    for (auto& [kind, app] : places)
        if (!task.done && task.id.starts_with(kind)) U::Clickable(card, [app] { Phone::I->OpenApp(app); });
}

// The size of the goal decides the unit: from 10 000 up it is shown as roubles, up to 9 999 as a
// plain count. The same rule sets how much room the count gets on the card.
bool OfMoney(const NBpTask& task) { return task.goal > 9'999; }

std::string Progress(const NBpTask& task) {
    if (!OfMoney(task)) return std::to_string(task.prog) + " / " + std::to_string(task.goal);
    // Both amounts come out of Fmt::Short with a rouble sign; it is cut from the first, so the
    // sign stands once, after the goal.
    const auto done = Strings::Replace(Fmt::Short(task.prog), std::string(Fmt::NB) + "₽", "");
    return done + " / " + Fmt::Short(task.goal);
}

void Points(ObjectArg face, const NBpTask& task) {
    auto badge = Lux::Metal(face, LuxMetal::Gold, 9, "Xp");
    Lux::Abs(badge, 1, 1, 1, 1, -88, -32, -10, -12);
    ObjectRef inside = &badge->object();
    // An open task gets a dark core with a margin of 1, which leaves just a metal edge, and the
    // text goes into that core. A finished one keeps the full gold plate, hence its dark letters.
    if (!task.done)
        inside = U::Stretch(Lux::Grad(badge, U::Hex("#1A1710"), U::Hex("#0B0A07"), 8, "In"), 1, 1, 1, 1);
    U::Stretch(Lux::T(inside, task.done ? "Готово" : "+" + Fmt::Num(task.xp) + " XP", 11,
                      task.done ? DarkText : GoldHi, Align::MiddleCenter, U::Wt::Bold));
}

void Card(Ui& ui, const NBpTask& task) {
    const bool done = task.done;
    auto frame = Lux::FramedBlock(ui.Root, Metal(done), 104, 18, U::Hex(done ? "#1A150B" : "#13161B"),
                                  Lux::Bottom, done ? 1 : 0.6f, "Task");
    auto emblem = Lux::Emblem(frame.face, Metal(done), done ? Ic::Check : IconOf(task.cat), 40);
    Lux::Abs(emblem, 0, 0.5f, 0, 0.5f, 10, -20, 50, 20);
    // The words run between the emblem, which ends at 50 from the left, and the badge, which
    // starts at 88 from the right. Longer words are cut off there and do not run under the badge.
    const auto text = [&](const std::string& words, int size, Color color, Align align, float bottom,
                          float top) {
        auto label = Lux::T(frame.face, words, size, color, align, U::Wt::SemiBold);
        Lux::Abs(label, 0, 1, 1, 1, 60, bottom, -96, top);
        label->SetCutOff(true);
    };
    text(Lux::Track(Literal(task.cat)), 8, Metal(done).mid.WithAlpha(0.9f), Align::LowerLeft, -26, -10);
    text(Literal(task.title), 13, White.WithAlpha(done ? 0.62f : 1), Align::UpperLeft, -64, -28);
    Points(frame.face, task);

    // The track ends 16 + room from the right edge and the count begins 10 + room from it. With 80
    // that is 96 and 90, so a gap of 6 stays between them in both cases.
    const float room = OfMoney(task) ? 130 : 80;  // of the count
    auto track = U::Img(frame.face, Faint, 1.5f, "Track");
    Lux::Abs(track, 0, 0, 1, 0, 60, 14, -16 - room, 17);
    auto fill = Lux::Metal(track, LuxMetal::Gold, 1.5f, "Fill", true);
    // The bar starts with almost no width, and SmoothFill brings it to its target.
    Lux::Abs(fill, 0, 0, 0.0001f, 1, 0, 0, 0, 0);
    // A goal below 1 is caught here because Share() treats a need of nothing as full, which would
    // show such a task as finished.
    fill->object().Add<SmoothFill>()->target = task.goal < 1 ? 0 : Share(task.prog, task.goal);
    auto count = Lux::T(frame.face, Progress(task), 11, Dim, Align::MiddleRight, U::Wt::Medium);
    Lux::Abs(count, 1, 0, 1, 0, -10 - room, 8, -10, 28);
    count->SetWrap(false);
    count->SetBestFit(7, 11);
    Lead(&frame.rim->object(), task);
}

void Block(Ui& ui, const NBpRes& bp, const char* kicker, const char* title, int32_t span, int64_t resetAt) {
    std::vector<const NBpTask*> tasks;
    // The pointers lead into bp.tasks and are used up before this function returns, so nothing of
    // them is kept.
    for (auto& task : bp.tasks)
        if (task.span == span) tasks.push_back(&task);
    // A span without tasks leaves no header behind either.
    if (tasks.empty()) return;
    // False sorts before true, so open tasks come first. The stable sort keeps the given order
    // inside both groups.
    std::ranges::stable_sort(tasks, {}, &NBpTask::done);
    // The header asks for this text again later, so span, the time and over are copied. Span 2
    // runs to the end of the season and is not renewed, hence its other wording.
    Lux::Header(ui, kicker, title, Gold.WithAlpha(0.85f), [span, resetAt, over = bp.over] {
        return over ? "сезон завершён" : Reset(span == 2 ? "до конца " : "обновятся через ", resetAt);
    });
    for (auto* task : tasks) Card(ui, *task);
}

}  // namespace

void App::Tasks(Ui& ui, const NBpRes& bp) {
    Ui panel = GoldPanel(ui, "#15171D", "#07080B");
    Centred(panel, Lux::Track("Опыт пропуска"), 9, GoldHi, U::Wt::SemiBold);
    Centred(panel, "Задания сезона", 24, White, U::Wt::Bold);
    Lux::Ornament(panel.Root, LuxMetal::Gold, 160);
    // The number done is counted from the list itself, so it covers tasks of every span, even one
    // that no block below shows.
    Centred(panel,
            Strings::Format("Выполнено {0} из {1}  ·  уровень {2}  ·  {3} / {4} XP",
                            {std::to_string(std::ranges::count(bp.tasks, true, &NBpTask::done)),
                             std::to_string(bp.tasks.size()), std::to_string(bp.level), Fmt::Num(bp.cur),
                             Fmt::Num(bp.need)}),
            12, Dim, U::Wt::Medium);
    LevelBar(panel, bp.cur, bp.need);
    ClaimButton(panel, bp);  // the number on the app's icon has led him here
    // The numbers 0, 1 and 2 must match the span in the tasks. Each goes with its own end time,
    // and Block() also tests for 2 when it chooses its words.
    Block(ui, bp, "Каждый день", "Ежедневные", 0, bp.nextDay);
    Block(ui, bp, "Каждую неделю", "Недельные", 1, bp.nextWeek);
    Block(ui, bp, "Весь сезон", "Сезонные", 2, bp.end);
    ui.Sub(
        "Задания засчитываются сами: ставки, Divazida, торги, Deruvuziы, бизнес, Биржа, ReruDuvo, Рынок "
        "номеров и Темки. Новые ежедневные — в 00:00 по Москве, недельные — в понедельник.",
        12);
}
