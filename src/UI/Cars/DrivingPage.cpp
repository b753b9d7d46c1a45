/*
 * Shows the driving school as the game's state has it, and keeps nothing of its own. Page draws
 * the licence and then one of four things: the question an exam has come to, its result, the
 * course under way, or the list of courses. A button calls the school's rules and then refreshes
 * the page or passes the answer to the phone, so the next build finds the new stage. CountDown
 * refreshes by itself when a waiting time ends.
 */
#include "UI/Cars/DrivingPage.h"

#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/DrivingSchool.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

namespace DrivingSchool {
namespace {

using Engine::Strings::Format;

Color Green() { return Signal::Green; }
Color Red() { return Signal::Red; }

void Question(Ui& ui, const Exam& exam) {
    // Page sends an exam that is over to Result instead. The step counts from 0, so the heading
    // adds 1.
    const Q& question = exam.questions[exam.step];
    ui.Section(Format("Экзамен ГИБДД · категория {0} · вопрос\u00A0{1}\u00A0из\u00A0{2}",
                      {exam.cat, std::to_string(exam.step + 1), std::to_string(exam.questions.size())}));
    Ui card = ui.In(ui.Card());
    card.Root->SetName(question.text);  // the next one's answers are others, even with the same words
    card.W(question.text, 16, U::Wt::SemiBold);
    for (int32_t i = 0; i < static_cast<int32_t>(question.opts.size()); i++) {
        auto answer = [i, refresh = ui.Refresh] {
            Answer(i);
            // Asked for anew after Answer, as the exam may have moved on; only an answer that
            // leaves it passed has the sound.
            if (auto exam = CurrentExam(); exam && exam->Passed()) Sfx::Win();
            refresh();
        };
        card.Button(question.opts[static_cast<size_t>(i)], answer, Btn::Glass, {.h = 46, .textSize = 16});
    }
}

void Result(Ui& ui, const Exam& exam) {
    Ui card = ui.In(ui.Card());
    if (exam.Passed()) {
        card.W("Экзамен сдан! Категория " + exam.cat + " — ваша", 16, U::Wt::SemiBold, Green());
    } else {
        card.W(Format("Не сдан: {0} из {1}. Нужно ответить верно на все вопросы",
                      {std::to_string(exam.right), std::to_string(exam.questions.size())}),
               16, U::Wt::SemiBold, Red());
        card.Label(Format("Пересдача через {0} мин · пошлина {1}",
                          {std::to_string(RetakeMinutes), Fmt::Rub(RetakeFee)}),
                   14, card.T.sub);
    }
    ui.Button("Понятно", [refresh = ui.Refresh] {
        // First dismissed, then rebuilt: the other way round Page would find the exam again and
        // show this result once more.
        Dismiss();
        refresh();
    });
}

void CourseCard(Ui& ui, const Course& course) {
    const bool held = Has(course.cat);
    Ui card = ui.In(ui.Card());
    card.W(course.name + (held ? " · открыта" : ""), 17, U::Wt::Bold,
           held ? MaybeColor(Green()) : MaybeColor());
    card.Label("Можно водить " + course.what + ".", 14, card.T.sub);
    if (held) return;
    card.KV("Обучение", Fmt::Rub(course.price) + " · " + std::to_string(course.minutes) + " мин");
    card.KV("Требования", "от " + std::to_string(course.level) + " уровня" +
                              (course.need.empty() ? "" : ", категория " + course.need));
    // Shown only if the job asks for more than both the course and the player have: with a course
    // from level 10 and jobs from 15 a player of level 12 sees it, one of level 15 does not.
    if (const int32_t jobs = JobsFrom(course.cat); jobs > std::max(course.level, Game::S->level))
        card.KV("Подработка с ней", "с " + std::to_string(jobs) + " уровня");
    // Why he cannot enrol, or empty if he can; the reason takes the button's text and switches it
    // off.
    const auto why = CanStart(course);
    // Keeps a reference, so the list behind Courses() has to outlive the card.
    auto enrol = [&course] { Phone::I->Res(Start(course), "Обучение началось"); };
    card.Button(why.empty() ? "Записаться · " + Fmt::Short(course.price) : why, enrol,
                {.icon = Ic::Doc, .enabled = why.empty()});
}

// A line that counts down to a moment; when it has come, it says so and has the page rebuilt.
void CountDown(Ui& card, const std::string& what, double until, const std::string& over,
               const Action& refresh) {
    auto text = [=] { return what + Game::TimeLeft(until); };
    auto line = card.Label(text());
    card.Live(
        [=] {
            // Once the time is up, the refresh leads RunningCourse past this stage, as it compares
            // the same moment with the clock.
            if (Game::Now() < until) return line->SetText(text());
            line->SetText(over);
            refresh();
        },
        1);
}

void RunningCourse(Ui& ui) {
    const auto& s = *Game::S;
    // May be null; then the bare category stands in the heading.
    const Course* course = Of(s.schoolCat);
    ui.Section("Обучение · " + (course ? course->name : "категория " + s.schoolCat));
    Ui card = ui.In(ui.Card());
    const double now = Game::Now();
    if (now < s.schoolEnd)
        return CountDown(card, "Теория и вождение · осталось ", s.schoolEnd,
                         "Обучение закончено — можно на экзамен", ui.Refresh);
    card.Label("Обучение закончено — экзамен в ГИБДД: три вопроса по правилам");
    if (now < s.examRetryAt)
        return CountDown(card, "Пересдача через ", s.examRetryAt, "Можно пересдавать", ui.Refresh);

    auto begin = [] { Phone::I->Res(StartExam()); };
    // No retake has been set yet, so the button names no fee.
    const bool first = s.examRetryAt <= 0;
    card.Button(first ? "Сдать экзамен" : "Пересдать экзамен · " + Fmt::Short(RetakeFee), begin,
                {.icon = Ic::Doc});
}

}  // namespace

void Page(Ui& ui) {
    ui.Sub(
        "У всех есть категория B. Категории C, D и CE — автошкола и экзамен в ГИБДД: с ними открываются "
        "работы водителем грузовика, автобуса и фуры в «Подработке».");
    Ui licence = ui.In(ui.Card());
    licence.KV("Удостоверение", Game::S->licenseNo);
    licence.KV("Категории", All(), Green());

    // The exam goes before the course: otherwise RunningCourse could offer to start one that is
    // already under way.
    if (const Exam* exam = CurrentExam()) return exam->Over() ? Result(ui, *exam) : Question(ui, *exam);
    if (!Game::S->schoolCat.empty()) return RunningCourse(ui);
    ui.Section("Автошкола «Вендаро»");
    for (auto& course : Courses()) CourseCard(ui, course);
}

void Open() { Phone::I->Sheet("Права: категории C, D, E", Page); }

}  // namespace DrivingSchool
