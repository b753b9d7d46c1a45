// One business as its workers see it, the shift that runs there or elsewhere, and the reviews.
#include <algorithm>
#include <map>

#include "Apps/Jobs/Vacancies.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Net/Link/ServerClock.h"
#include "Net/Link/Session.h"
#include "UI/Dashboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Works/WorksUi.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace WorksUi {
namespace {

constexpr size_t MostReviews = 15;

// Shifts --------------------------------------------------------------------------------------------------

void StartShift(int64_t business, const NWorkPosView& position) {
    // WhyNot checks this too, but only when the button is built; a side job may have begun between
    // that and the tap.
    if (Game::S->job >= 0) return Phone::I->Toast("Сначала закончите подработку у сервиса", true);
    // Keeps a second tap from sending another request while one is under way.
    if (acting.MustWait()) return;
    // The position is named by its index within the business, and the salary shown to the player
    // goes along with it.
    Works::StartShift(business, position.index, position.salary, acting.Until([](auto reply) {
        Told(reply);
        if (reply->ok) Sfx::Cash();
        Phone::I->Res(Literal(reply->error), "Смена началась — зарплата придёт сразу после окончания");
    }));
}

// A success needs no toast here; only a refusal is told. The name business means the store of page
// replies in this function, while in StartShift a parameter of the same name hides it.
void Leave() {
    if (acting.MustWait()) return;
    Works::LeaveShift(acting.Until([](auto reply) {
        if (!reply->ok) Phone::I->Toast(Literal(reply->error), true);
        // Both replies are dropped after a refusal as well, so the list and the page are asked for
        // again whatever the outcome was.
        vacancies.Expire();
        business.Expire();
    }));
}

void AskToLeave() {
    Phone::I->Alert("Уйти со смены?", "Зарплата за неоконченную смену не начисляется.",
                    {{"Остаться", {}, Btn::Ghost}, {"Уйти", Leave, Btn::Danger}});
}

// Positions -----------------------------------------------------------------------------------------------

bool NeedsPromotion(const NWorkPosView& position) {
    // Rank 0 is open from the start. Above it the shifts worked must reach the need: with 5
    // needed, 4 still block and 5 are enough.
    return position.rank > 0 && position.myShifts < position.needShifts;
}

std::string Shifts(int32_t n) { return Fmt::Plain(n) + " " + Fmt::Plural(n, "смену", "смены", "смен"); }

// Why it cannot be taken now; empty: it can
std::string WhyNot(const NWork& work, const NWorkPosView& position) {
    // The first reason that applies is the one shown on the button, so the order of these checks
    // decides what the player reads. His own business comes first, and closed hiring is named only
    // when nothing about the player himself stands in the way.
    if (work.mine) return "Это ваш бизнес";
    if (NeedsPromotion(position))
        return Format("Нужно {0} смен на «{1}»", {Fmt::Plain(position.needShifts), position.needPos});
    if (Works::OnShift()) return "Вы уже на смене";
    if (Game::S->job >= 0) return "Вы на подработке у сервиса";
    if (Game::S->level < position.level) return Format("Нужен {0} уровень", {Fmt::Plain(position.level)});
    return work.open ? "" : "Приём закрыт";
}

void Promotion(Ui& card, const NWorkPosView& position) {
    // Three outcomes: a promotion still to be earned shows the progress in amber, one already
    // earned shows in green, and a position of rank 0 gets no line.
    if (NeedsPromotion(position))
        card.W(
            Format("Повышение: отработайте {0} на «{1}» — сейчас {2}",
                   {Shifts(position.needShifts), Literal(position.needPos), Fmt::Plain(position.myShifts)}),
            11, U::Wt::Medium, NetUi::Amber);
    else if (position.rank > 0)
        card.W(Format("Открыто: вы отработали {0} на «{1}»",
                      {Shifts(position.myShifts), Literal(position.needPos)}),
               11, U::Wt::Medium, NetUi::Green);
}

void Position(Ui& ui, const NWork& work, const NWorkPosView& position) {
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row());
    row.TwoLine(Literal(position.name),
                Literal(position.desc) +
                    (position.level >= 2 ? Format(" · с {0} уровня", {Fmt::Plain(position.level)}) : ""),
                15);
    // The owner sees the salary as he set it, everybody else what is left of it after the
    // bailiffs.
    row.Fixed(Fmt::Rub(work.mine ? position.salary : Game::AfterBailiffs(position.salary)), 16, NetUi::Green,
              110, Align::MiddleRight, FontStyle::Bold);
    if (!work.mine) Promotion(card, position);
    const auto why = WhyNot(work, position);
    const bool free = why.empty();
    // A request under way outranks the other labels. The button can be pressed only when WhyNot
    // found no reason and nothing is being sent.
    card.Button(acting ? "Подождите…"
                : free ? Format("Выйти на смену · {0} сек", {Fmt::Plain(work.secs)})
                       : Literal(why),
                [id = work.id, position] { StartShift(id, position); }, free ? Btn::Success : Btn::Glass,
                {.icon = free ? Ic::Check : Ic::Lock, .enabled = free && !acting, .h = 42});
}

// Reviews -------------------------------------------------------------------------------------------------

struct Draft {
    int stars = 5;
    std::string text;
};
// Held by shared pointers, so that an open sheet and this map edit the same draft. A sheet that is
// closed without sending leaves its text here for the next time.
Game::OfPlayer<std::map<int64_t, std::shared_ptr<Draft>>> drafts;  // by business

void SendReview(int64_t id, const Draft& draft, const Action& close) {
    // Stars and text are copied into the request at once. The handler keeps only the id and the
    // closing action, because the draft is a reference that need not last until the answer.
    // Trimming happens here, so the draft itself keeps its spaces.
    acting.Ask(Works::Path(id, "/review"), NWorkReq{.stars = draft.stars, .text = Strings::Trim(draft.text)},
               [id, close](auto&) {
                   // Erased only once the answer has come; until then the text stays in the map.
                   // The sheet has its own pointer, so the draft it shows is not destroyed under
                   // it.
                   drafts->erase(id);
                   close();
                   Phone::I->Toast("Спасибо за отзыв");
               });
}

void ReviewSheet(const WorkPtr& work) {
    // Indexing the map adds an empty pointer for a business without a draft, which the next line
    // fills. The sheet then captures a copy of the pointer, not this reference into the map.
    auto& draft = (*drafts)[work->id];
    if (!draft) draft = std::make_shared<Draft>();
    Phone::I->Sheet("Отзыв о работодателе", [work, draft](Ui& ui) {
        ui.Sub(Literal(work->name + " · " + work->ownerNick));
        Ui stars = ui.In(ui.Row(48, 8, Align::MiddleCenter));
        // Every button up to the chosen number is filled: after a tap on the third, the refresh
        // draws three filled stars and two empty ones.
        for (int k = 1; k <= 5; k++)
            stars.FlexButton(k <= draft->stars ? "★" : "☆",
                             [=, refresh = ui.Refresh] {
                                 draft->stars = k;
                                 refresh();
                             },
                             k <= draft->stars ? Btn::Primary : Btn::Glass, {.h = 46, .textSize = 20});
        ui.Input("Как работается? Платят вовремя?", draft->text, [=](auto& text) { draft->text = text; },
                 {.limit = NWorkReq::LongestText, .icon = Ic::Comment, .lines = 2});
        ui.Button(acting ? "Отправляем…" : "Отправить",
                  [=, close = ui.Close] { SendReview(work->id, *draft, close); },
                  {.icon = Ic::Check, .enabled = !acting, .textSize = 15});
    });
}

// Either list is enough: being among the top workers, or having a review there already, so an
// earlier reviewer can write again. Without a signed-in player nobody matches.
bool MayReview(const NWork& work) {
    const auto mine = [](auto& one) { return Net::Me && one.player == Net::Me->id; };
    return std::ranges::any_of(work.topWorkers, mine) || std::ranges::any_of(work.reviews, mine);
}

void Reviews(Ui& ui, const WorkPtr& work) {
    Kit::Head(ui, "Отзывы сотрудников", ui.T.accent);
    if (MayReview(*work))
        ui.Button("Оставить отзыв", [work] { ReviewSheet(work); }, Btn::Glass,
                  {.icon = Ic::Comment, .h = 40, .textSize = 14});
    else
        ui.Sub("Отзыв можно оставить после первой смены.", 12);
    if (work->reviews.empty()) ui.Sub("Отзывов пока нет.", 12);
    // At most 15 rows are built, from the front of the list, so the order of the reply decides
    // which reviews are seen.
    for (size_t i = 0; i < std::min(MostReviews, work->reviews.size()); i++) ReviewRow(ui, work->reviews[i]);
}

void Head(Ui& ui, const NWork& work) {
    // The card is tinted with 12% of the business's own colour over the dark ground, which keeps
    // the text readable.
    Ui card = ui.In(ui.Card(16, 8, Lerp(U::Hex("#141416"), ColorOf(work.color), 0.12f)));
    Ui row = card.In(card.Row(-1, 12));
    Badge(row, work, 52);
    row.TwoLine(Literal(work.name), Literal(work.typeName + " · владелец " + work.ownerNick));
    if (!work.desc.empty()) card.W(Literal(work.desc), 13, U::Wt::Regular, White.WithAlpha(0.8f));
    Ui chips = card.In(card.Flow());
    for (auto& tag : work.tags) chips.Chip(Literal(tag), U::Hex("#64748B"));
    if (work.reviewsCount > 0) card.Stars(work.rating, 13);
}

}  // namespace

// Adds nothing when no shift runs, so a page can call it without asking first.
void ShiftCard(Ui& ui) {
    const auto shift = Works::Shift();
    if (!shift) return;
    Ui card = ui.In(ui.Card(16, 10, U::Hex("#15241A")));
    Ui row = card.In(card.Row(90, 14));
    auto ring = row.Ring(0, U::Hex("#22C55E"), 84);
    auto left = U::TxtW(ring->object().Parent(), "", 17, ui.T.text, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(left);
    Ui column = row.In(row.Group(3));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W("Вы на смене", 12, U::Wt::SemiBold, U::Hex("#86EFAC"));
    column.W(Literal(shift->posName), 18, U::Wt::Bold);
    column.W(Literal(shift->typeName + " «" + shift->workName + "»"), 13, U::Wt::Regular, ui.T.sub);
    column.W("+" + Fmt::Rub(Game::AfterBailiffs(shift->pay)) + " за смену" + Game::HowPaid(), 15,
             U::Wt::SemiBold, NetUi::Green);
    // Captures by value: the live callback goes on using the shift, the ring and the label after
    // this function has returned.
    auto show = [=] {
        const double now = ServerClock::Now(), ends = static_cast<double>(shift->ends);
        // At least 1, so that a shift whose start and end coincide does not divide by zero.
        const double length = static_cast<double>(std::max<int64_t>(1, shift->ends - shift->start));
        // The ring fills as time passes. For a shift from 100 to 160 at the moment 115, 45 of 60
        // are left, so it stands at 0.25 and the timer at 45. Past the end the clamp holds it at
        // 1.
        Ui::SetRing(ring, Clamp01(static_cast<float>(1 - (ends - now) / length)));
        left->SetText(now >= ends ? "✓" : Fmt::Timer(ends - now));
    };
    // Called once by hand so that the ring and the timer are right at once, not only from the
    // first tick.
    show();
    card.Live(show, 0.1f);
    card.Button(acting ? "Подождите…" : "Уйти со смены (без оплаты)", AskToLeave, Btn::Glass,
                {.icon = Ic::Cross, .enabled = !acting, .h = 38});
}

void VacancyPage(Ui& ui, int64_t id) {
    const auto reply = business.Await(ui, Works::Path(id), "Загружаем вакансию…");
    // The reply can come without a business in it, so both pointers are checked before use.
    if (!reply || !reply->work) return;
    // This pointer is handed on to the review sheet, whose handlers keep the business alive after
    // the page is rebuilt.
    const WorkPtr work = reply->work;
    Head(ui, *work);
    ShiftCard(ui);
    Kit::Head(ui, "Должности", ui.T.accent);
    // The positions are listed all the same; WhyNot gives each a locked button.
    if (!work->open) ui.Sub("Работодатель временно закрыл приём сотрудников.", 12);
    for (auto& position : work->pos) Position(ui, *work, position);
    Kit::Head(ui, "Работодатель", ui.T.accent);
    Ui grid = ui.In(ui.Grid(2, 64, 8));
    grid.Stat(Ic::Users, "Работников за неделю", Fmt::Plain(work->workersWeek), NetUi::Blue);
    grid.Stat(Ic::Clock, "Смен сегодня", Fmt::Plain(work->shiftsToday), NetUi::Amber);
    grid.Stat(Ic::Cash, "Выплачено зарплат", Fmt::Short(work->paid), NetUi::Green);
    grid.Stat(Ic::Star, "Рейтинг", Rating(*work), NetUi::Amber);
    Reviews(ui, work);
}

}  // namespace WorksUi
