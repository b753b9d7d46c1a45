// The search: the shift that runs, the odd jobs and those for drivers.
#include <algorithm>

#include "Apps/Jobs/JobsApp.h"
#include "Apps/Jobs/Vacancies.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Jobs/OddJobs.h"
#include "Game/Money/Payments.h"
#include "Game/Player/DrivingSchool.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Cars/DrivingPage.h"
#include "UI/Dashboard.h"
#include "UI/Links.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Works/WorksUi.h"

using namespace Engine;

namespace {

using App = JobsApp;

// These are the first rows of Data::Jobs, and Search draws them by index. Raising the number needs
// a list in Tags for the new row, or its card has no tags.
constexpr int32_t ServiceJobs = 2;  // offered to everybody; more is told about them
const std::vector<std::string> Tags[ServiceJobs] = {
    {"Без опыта", "Оплата сразу", "Подходит студентам"},
    {"Без опыта", "Свой самокат не нужен"},
};
const Color Pink = U::Hex("#FF8A8F");

void Welcome(Ui& ui) {
    const auto& city = Game::Reg().city;
    auto hero = Lux::Hero(ui, LuxMetal::Platinum, U::Hex("#26151A"), U::Hex("#070506"),
                          {1, 0.2f, 0.25f, 0.15f}, "Вакансии · " + city, "Подработка",
                          "Работодатели — игроки, оплата сразу после смены.", Pink);
    Lux::Grid(hero.deco, 26, White.WithAlpha(0.02f));
    const auto known = WorksUi::vacancies.Last();
    // Before any vacancies are known the sum is just the 2 service jobs; with 5 businesses on the
    // list it is 7.
    const auto offered = known ? static_cast<int64_t>(known->list.size()) : 0;
    Lux::Stats(ui, LuxMetal::Platinum,
               {{"Вакансий", Fmt::Plain(ServiceJobs + offered), White},
                {"Город", city, Pink},
                {"Оплата", "сразу", U::Hex("#7FE0A8")}});
}

// What reaches the player of a shift's pay. The club's bonus comes on top as a surprise.
int64_t Expected(const Job& job) {
    return Game::AfterBailiffs(Game::Vip() ? job.pay * 3 / 2 : job.pay - Game::JobTax(job.pay));
}

// Must be called only while a shift runs, as the index is read from the state; Search checks that
// it isn't negative.
void RunningJob(Ui& ui) {
    const int32_t index = Game::S->job;
    const Job& job = Data::At(Data::Jobs(), index);
    Ui card = ui.In(ui.Card(16, 10, U::Hex("#15241A")));
    Ui row = card.In(card.Row(90, 14));
    auto ring = row.Ring(0, U::Hex("#22C55E"), 84);
    // The text is a child of the ring's parent and not of the ring, so it is stretched over the
    // same area as its sibling.
    auto left = U::TxtW(ring->object().Parent(), "", 17, White, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(left);
    Ui column = row.In(row.Group(3));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W("Вы на смене", 12, U::Wt::SemiBold, U::Hex("#86EFAC"));
    column.W(job.name, 18, U::Wt::Bold);
    column.Label(App::Employer(index), 13, ui.T.sub);
    column.W("+" + Fmt::Rub(Expected(job)) + Game::HowPaid(" на карту"), 15, U::Wt::SemiBold, App::Green);
    // Runs again and again after this function has returned, so it holds copies of both handles
    // and reads the state afresh.
    auto show = [ring, left] {
        if (Game::S->job < 0) return Phone::I->MarkDirty();  // over: the next job can be taken at once
        // Never below 0.1, so a shift without length doesn't divide by zero.
        const double length = std::max(0.1, Game::S->jobEnd - Game::S->jobStart);
        Ui::SetRing(ring, static_cast<float>((Game::Now() - Game::S->jobStart) / length));
        left->SetText(Game::TimeLeft(Game::S->jobEnd));
    };
    // Called once by hand, so that the ring and the time are filled in before the first tick.
    show();
    card.Live(show, 0.05f);
}

// The pay without tax and bonus, which stand beside it; under arrest what will reach him
int64_t Offered(const Job& job) { return Game::S->arrested ? Expected(job) : job.pay; }

std::string PayLine(const Job& job) {
    return Fmt::Rub(Offered(job)) + " за смену" + Game::HowPaid(Game::Vip() ? " · VIP +50%" : " · НДФЛ 13%");
}

std::string RateLine(const Job& job) {
    // Multiplied before it is divided, as these are whole numbers: 250 for 90 seconds gives 166 a
    // minute, while dividing first would give 120. A job without a duration shows 0.
    const int64_t perMinute = job.seconds > 0 ? Offered(job) * 60 / job.seconds : 0;
    return Strings::Format("≈ {0} в минуту · смена {1} сек · +{2} XP",
                           {Fmt::Short(perMinute), Fmt::Plain(job.seconds), Fmt::Plain(job.xp)});
}

// The button of a job that the player's licence allows
void RespondButton(Ui& card, int32_t index, const std::string& accepted, ButtonArgs args) {
    const Job& job = Data::Jobs()[static_cast<size_t>(index)];
    if (Game::S->level < job.level) {
        card.Button("Требуется " + Fmt::Plain(job.level) + " уровень", {}, Btn::Glass,
                    {.icon = Ic::Lock, .enabled = false, .h = args.h});
        return;
    }
    if (Game::S->job == index) {
        card.Button("Вы на этой смене", {}, Btn::Glass, {.enabled = false, .h = args.h, .textSize = 16});
        return;
    }
    // The handler runs after this call, so it copies the index and the text. StartJob answers with
    // an empty text when the shift has begun, and otherwise with the reason why not; Res is given
    // the answer in both cases.
    auto respond = [index, accepted] {
        const auto why = Game::StartJob(index);
        if (why.empty()) {
            Sfx::Cash();
            Phone::I->Toast(accepted);
        }
        Phone::I->Res(why);
    };
    // Replaces whatever the caller set: one shift at a time, be it an odd job or one that Hooks
    // reports. The button stays in view but can't be pressed.
    args.enabled = Game::S->job < 0 && !Hooks::OnShift();
    card.Button("Откликнуться", respond, Btn::Success, args);
}

// Numbered, so that the page stays in its place when the running job comes and goes above them.
Ui JobCard(Ui& ui, int32_t index, float spacing) {
    Ui card = ui.In(ui.Card(16, spacing));
    card.Root->SetName("Job" + Fmt::Plain(index));
    return card;
}

// The index must be below ServiceJobs, because it also selects the list in Tags.
void ServiceJob(Ui& ui, int32_t index) {
    const Job& job = Data::Jobs()[static_cast<size_t>(index)];
    const Color text = Game::S->level < job.level ? ui.T.sub : ui.T.text;
    Ui card = JobCard(ui, index, 10);
    Ui head = card.In(card.Row());
    head.FlexText(job.name, 18, text);
    head.Icon(Icons::Get(Ic::Heart), 20, ui.T.sub2);
    card.W(PayLine(job), 20, U::Wt::Bold, text);
    card.Label(RateLine(job), 13, ui.T.sub);

    Ui firm = card.In(card.Row());
    App::Logo(firm, index, 34);
    Ui about = firm.In(firm.Group(3));
    U::LE(about.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ui name = about.In(about.Row(-1, 5));
    name.W(App::Employer(index), 14, U::Wt::SemiBold);
    name.Icon(Icons::Get(Ic::Shield), 13, U::Hex("#60A5FA"));
    // The rating is made from the index and is no stored opinion. It stays the same each time the
    // card is drawn: 3.9 for row 0, 4.12 for row 1, and at most 4.78.
    about.Stars(3.9f + 0.22f * static_cast<float>(index % 5), 11);

    card.Label(job.desc, 14, ui.T.sub);
    Ui tags = card.In(card.Row(24, 6));
    for (auto& tag : Tags[index]) tags.Chip(tag, U::Hex("#64748B"));
    RespondButton(card, index, "Отклик принят — смена началась",
                  {.icon = Ic::Check, .h = 46, .textSize = 16});
}

// The title is bright only if both the licence and the level are there. The button looks at the
// licence first: without it, it leads to the driving school whatever the level, and with it
// RespondButton checks the level.
void DriverJob(Ui& ui, int32_t index) {
    const Job& job = Data::Jobs()[static_cast<size_t>(index)];
    const bool held = DrivingSchool::Has(job.cat);
    const Color text = held && Game::S->level >= job.level ? ui.T.text : ui.T.sub;
    Ui card = JobCard(ui, index, 8);
    Ui row = card.In(card.Row(-1, 12));
    App::Logo(row, index, 40);
    // The driving school asks for a lower level: nobody pays for a licence that opens nothing to him yet.
    const auto level = Game::S->level < job.level ? " · с " + Fmt::Plain(job.level) + " уровня" : "";
    row.TwoLine(job.name, App::Employer(index) + " · категория " + job.cat + level, 16, text);
    card.W(PayLine(job), 18, U::Wt::Bold, text);
    card.Label(RateLine(job), 12, ui.T.sub);
    card.Label(job.desc, 13, ui.T.sub);
    if (held) return RespondButton(card, index, "Смена началась", {.h = 44, .textSize = 15});
    card.Button("Нужны права категории " + job.cat + " · в автошколу", DrivingSchool::Open, Btn::Glass,
                {.icon = Ic::Doc, .h = 44});
}

}  // namespace

// The cards of running work stand on top and come and go, while the jobs below keep their order
// and their numbered names.
void JobsApp::Search(Ui& ui) {
    Welcome(ui);
    WorksUi::ShiftCard(ui);
    Links::ServicePromo(ui);
    // A negative number means that no odd job is running.
    if (Game::S->job >= 0) RunningJob(ui);
    Kit::Head(ui, "Подработка от сервиса", ui.T.accent);
    for (int32_t i = 0; i < ServiceJobs; ++i) ServiceJob(ui, i);
    CategoryGigs(ui);
    WorksUi::Vacancies(ui);
}

void JobsApp::CategoryGigs(Ui& ui) {
    Kit::Head(ui, "Работа с правами C, D, E", ui.T.accent);
    ui.Sub(
        "Нужны категории из автошколы («Zezodezi» → «Права и автошкола»): C — грузовики, D — автобусы, CE — "
        "фуры. У вас: " +
            DrivingSchool::All(),
        12);
    // Goes through the whole table and not a filtered copy, because the row number is what
    // StartJob, the logo and the card's name are given. Jobs without a category are passed over.
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Jobs().size()); ++i)
        if (!Data::Jobs()[static_cast<size_t>(i)].cat.empty()) DriverJob(ui, i);
}
