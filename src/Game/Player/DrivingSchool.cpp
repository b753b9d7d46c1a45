/*
 * Takes a player through a driving course and its exam. Start charges for the course and stores
 * its category and end time in the player's record; after that time StartExam draws the questions,
 * and Answer moves through them one by one. A pass adds the category to licCats and closes the
 * course, a failure sets the time of the retake. The running exam lives only in memory, while the
 * course and the retake time are in S.
 */
#include "Game/Player/DrivingSchool.h"

#include <algorithm>
#include <optional>

#include "Engine/Strings.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Life.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"

using namespace Game;

namespace DrivingSchool {
namespace {

using Engine::Strings::Join;
using Engine::Strings::Split;

constexpr size_t OwnQuestions = 2, AllQuestions = 3;

// Empty until StartExam fills it. A finished exam stays here so that its result can be shown,
// until Dismiss removes it.
OfPlayer<std::optional<Exam>> exam;

// `right` is an index into the three options, counted from 0. An empty category marks a question
// that belongs to no course and can come only as the one from the others.
const std::vector<Q>& Questions() {
    static const std::vector<Q> rows = {
        {"C",
         "Какие машины можно водить с категорией C?",
         {"Грузовые автомобили тяжелее 3,5 т", "Автобусы больше чем на 8 мест", "Только легковые с прицепом"},
         0},
        {"C",
         "Грузовик тяжелее 3,5 т на автомагистрали — разрешённая скорость не больше…",
         {"110 км/ч", "90 км/ч", "130 км/ч"},
         1},
        {"C",
         "Грузовик тяжелее 3,5 т вне населённого пункта (не автомагистраль) — не больше…",
         {"70 км/ч", "90 км/ч", "60 км/ч"},
         0},
        {"C",
         "Грузовой автомобиль, который везёт людей в кузове, — скорость не больше…",
         {"70 км/ч", "50 км/ч", "60 км/ч"},
         2},
        {"D",
         "Что разрешает категория D?",
         {"Грузовики тяжелее 3,5 т", "Автобусы — больше 8 сидячих мест помимо водителя", "Мотоциклы"},
         1},
        {"D",
         "Междугородный автобус вне населённого пункта — скорость не больше…",
         {"110 км/ч", "70 км/ч", "90 км/ч"},
         2},
        {"D",
         "Организованная перевозка группы детей — скорость не больше…",
         {"60 км/ч", "70 км/ч", "90 км/ч"},
         0},
        {"CE",
         "Что разрешает категория CE?",
         {"Автобус с прицепом", "Грузовик категории C с прицепом тяжелее 750 кг",
          "Легковую с прицепом до 750 кг"},
         1},
        {"CE", "При буксировке скорость не больше…", {"50 км/ч", "70 км/ч", "40 км/ч"}, 0},
        {"CE", "Без какой категории нельзя получить CE?", {"D", "B1", "C"}, 2},
        {"",
         "Разрешённая скорость в населённом пункте, если знаков нет?",
         {"50 км/ч", "60 км/ч", "70 км/ч"},
         1},
    };
    return rows;
}

std::vector<std::string> Earned() {
    auto cats = Split(S->licCats, ",");
    // Drops empty names, so that a player without extra categories gets an empty list.
    std::erase(cats, "");
    return cats;
}

// Two questions of the category and one of all others, mixed.
std::vector<Q> DrawQuestions(const std::string& cat) {
    Engine::Random r;
    auto all = r.Shuffled(Questions());
    // Moves the category's questions to the front; `others` is the rest behind them. Both parts
    // are still in random order from the shuffle.
    auto others = std::ranges::stable_partition(all, [&](auto& q) { return q.cat == cat; });
    // For C there are four own questions, so two are taken and one comes from the others. A
    // category with none would get all three from the others, so the table must hold enough of
    // them.
    const auto own = std::min(OwnQuestions, all.size() - others.size());
    std::vector<Q> drawn(all.begin(), all.begin() + static_cast<ptrdiff_t>(own));
    drawn.insert(drawn.end(), others.begin(), others.begin() + static_cast<ptrdiff_t>(AllQuestions - own));
    // Mixed again, or the question from outside the category would be last each time.
    return r.Shuffled(drawn);
}

// `cat` must not refer to S->schoolCat, which is cleared halfway through, while the name is needed
// to the end. Answer passes the exam's own copy.
void Pass(const std::string& cat) {
    auto cats = Earned();
    if (!std::ranges::count(cats, cat)) cats.push_back(cat);
    S->licCats = Join(cats, ",");
    S->schoolCat.clear();
    S->schoolEnd = S->examRetryAt = 0;
    AddXp(60);
    const int32_t jobs = JobsFrom(cat);
    Notify(AppId::Gos, "Права категории " + cat,
           "Экзамен в ГИБДД сдан — категория " + cat + " в вашем удостоверении. " +
               (S->level < jobs ? "Вакансии с ней — с " + std::to_string(jobs) + " уровня."
                                : "В «Подработке» открылись новые вакансии."));
}

}  // namespace

const std::vector<Course>& Courses() {
    // The list is built once and never changes, so the pointers that Of returns stay valid.
    static const std::vector<Course> rows = {
        {"C", "Категория C", "грузовые автомобили тяжелее 3,5 т: самосвалы, бетономешалки, эвакуаторы", 8,
         120'000, 10, ""},
        {"D", "Категория D", "автобусы — больше 8 сидячих мест помимо водителя: городские и междугородние",
         10, 150'000, 12, ""},
        {"CE", "Категория CE", "грузовик категории C с прицепом тяжелее 750 кг: фуры и лесовозы", 15, 90'000,
         8, "C"},
    };
    return rows;
}

const Course* Of(const std::string& cat) {
    auto row = std::ranges::find(Courses(), cat, &Course::cat);
    return row == Courses().end() ? nullptr : &*row;
}

// An empty category counts as held, which lets courses without a `need` through CanStart.
bool Has(const std::string& cat) { return cat.empty() || cat == "B" || std::ranges::count(Earned(), cat); }

// The lowest level among the jobs that ask for this category; MaxLevel if there are none.
int32_t JobsFrom(const std::string& cat) {
    int32_t level = Data::MaxLevel;
    for (auto& job : Data::Jobs())
        if (job.cat == cat) level = std::min(level, job.level);
    return level;
}

std::string All() {
    auto cats = Earned();
    cats.insert(cats.begin(), "B, B1, M");
    return Join(cats, ", ");
}

// An empty answer means that the course may start. One course runs at a time, because the record
// has room for a single schoolCat.
Refusal CanStart(const Course& course) {
    if (Has(course.cat)) return "Категория уже открыта";
    if (!S->schoolCat.empty()) return "Сначала закончите обучение на категорию " + S->schoolCat;
    if (S->level < course.level) return "Нужен " + std::to_string(course.level) + " уровень";
    if (!Has(course.need)) return "Сначала получите категорию " + course.need;
    return Jailed() ? "Вы под стражей" : "";
}

Refusal Start(const Course& course) {
    if (auto why = CanStart(course); !why.empty()) return why;
    if (!Pay(course.price, "Автошкола: " + course.name)) return "Недостаточно средств";
    S->schoolCat = course.cat;
    S->examRetryAt = 0;
    // In seconds: the 8 minutes of category C end 480 after now.
    S->schoolEnd = Now() + 60 * course.minutes;
    MarkChanged();
    Save();
    return {};
}

// After an older copy of the record was loaded it may be for another course.
const Exam* CurrentExam() {
    auto& now = *exam;
    // A finished exam is spared on purpose: passing clears schoolCat, so without the Over check
    // the result would vanish before anybody saw it.
    if (now && !now->Over() && now->cat != S->schoolCat) now.reset();
    return now ? &*now : nullptr;
}

Refusal StartExam() {
    // An exam that is over but not dismissed also refuses a new one.
    if (S->schoolCat.empty() || CurrentExam()) return "Экзамен уже начат";
    if (Now() < S->schoolEnd) return "Обучение ещё не закончено";
    if (Now() < S->examRetryAt) return "Пересдача ещё не открыта";
    // examRetryAt is 0 before the first try, which is free. After a failure it holds a time, and
    // once that has passed the fee is due.
    if (S->examRetryAt > 0 && !Pay(RetakeFee, "ГИБДД: пересдача экзамена " + S->schoolCat))
        return "Недостаточно средств";
    // Paid for, until it is failed: who leaves the game in the middle of it doesn't pay again.
    S->examRetryAt = 0;
    MarkChanged();
    *exam = Exam{.questions = DrawQuestions(S->schoolCat), .cat = S->schoolCat};
    return {};
}

void Answer(int32_t pick) {
    if (!CurrentExam() || CurrentExam()->Over()) return;
    // The first star reaches this player's slot, the second the exam in it. The check above
    // guarantees that there is one and that `step` points at a question.
    Exam& now = **exam;
    // A wrong pick doesn't end the exam; the other questions still come, but two right of three is
    // a failure.
    now.right += pick == now.questions[now.step].right;
    now.step++;
    if (!now.Over()) return;
    if (now.Passed())
        Pass(now.cat);
    else
        S->examRetryAt = Now() + RetakeMinutes * 60;
    Save();
    MarkChanged();
}

void Dismiss() { exam->reset(); }

}  // namespace DrivingSchool
