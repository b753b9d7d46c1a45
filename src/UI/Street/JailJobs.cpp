// Small jobs in jail. The rules: Game/Street/JailWork.h.
#include <cmath>

#include "Engine/Clock.h"
#include "Game/Fmt.h"
#include "Game/Street/JailWork.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Street/JailParts.h"

using namespace Engine;

namespace JailScreen {
namespace {

using Game::JailWork::Job;
namespace JailWork = Game::JailWork;

// The parts of a job's row that change. JobRow makes them once, and Show repaints them at each
// tick.
struct Row {
    Ref<Image> face;
    Ref<SmoothFill> way;
    Ref<Text> status;
};

// Start answers with the reason for a refusal, or with an empty string when the job has begun; the
// toast tells either.
void Begin(int32_t index) {
    const auto why = JailWork::Start(index);
    Phone::I->Toast(why.empty() ? JailWork::Jobs()[static_cast<size_t>(index)].doing + "…" : why);
}

Row JobRow(Ui& card, int32_t index, const Job& job) {
    auto face = U::Img(card.Root, U::Hex("#1F1C19"), 14, "Job_" + job.id);
    U::LE(face, 60);
    Ui::Border(face, 14, 0.1f);
    auto fill = U::Img(face, Amber.WithAlpha(0.22f), 14, "Way");
    // Almost no width at first; the SmoothFill added below brings the strip to the share that Show
    // sets as its target.
    fill->object().rect.SetAnchors({0, 0}, {0.0001f, 1});
    fill->object().rect.SetOffsets({0, 0}, {0, 0});
    auto way = fill->object().Add<SmoothFill>();

    U::Place(Lux::Emblem(face, Warm, job.icon, 36, 1, Amber), 0, 0.5f, 12, 0, 36, 36);
    auto name = U::TxtW(face, job.name, 15, White, Align::LowerLeft, U::Wt::SemiBold);
    Lux::Abs(name, 0, 0.5f, 1, 1, 60, 1, -108, -8);
    auto status = U::TxtW(face, "", 12, White.WithAlpha(0.5f), Align::UpperLeft, U::Wt::Regular);
    Lux::Abs(status, 0, 0, 1, 0.5f, 60, 6, -84, -1);
    status->SetBestFit(10, 12);
    auto pay = U::TxtW(face, "+" + std::to_string(job.pay) + " ₽", 17, Signal::Green, Align::MiddleRight,
                       U::Wt::Bold);
    U::Place(pay, 1, 0.5f, -14, 0, 100, 24);
    // Keeps the job's place in the list, which is also the number that Start and the running term
    // go by.
    U::Clickable(face, [index] { Begin(index); });
    return {face, way, status};
}

void Show(const Row& row, int32_t index, const Job& job) {
    const auto& term = JailWork::ThisTerm();
    // Three cases follow: this job runs, another one does, or none, which a negative number stands
    // for.
    const bool running = term.job == index;
    row.face->SetColor(U::Hex(running ? "#33281A" : "#1F1C19"));
    // The share already done: a job of 60 s with 15 left fills 0.75 of the row. An idle row runs
    // back to 0.
    row.way->target = running ? 1 - term.left / job.seconds : 0;
    if (running)
        row.status->SetText(job.doing + "… " + std::to_string(static_cast<int>(std::ceil(term.left))) + " с");
    else if (term.job >= 0)
        row.status->SetText("Сначала закончите текущую работу");
    else
        row.status->SetText("Нажмите, чтобы начать · " + std::to_string(static_cast<int>(job.seconds)) +
                            " с");
}

std::string Total() {
    const auto& term = JailWork::ThisTerm();
    // Before the first finished job there is no sum to show, so the line says where the money
    // goes.
    if (term.done < 1) return "деньги — на счёт";
    return "за этот срок: " + std::to_string(term.done) + " · +" + Fmt::Rub(term.earned);
}

}  // namespace

void Work(Ui& ui) {
    Ui card = Lux::Box(ui, M, 20, InTop, InBottom, 14, 8, 0.95f);
    Ui head = card.In(card.Row(18, 8));
    auto caption = U::New("Caption", head.Root);
    U::VL(caption, 0);
    U::LE(caption, {.w = 0, .flexW = 1, .minW = 0});
    Heading(caption, "Работа в СИЗО");
    auto total = head.Fixed("", 11, Amber, 170, Align::MiddleRight, FontStyle::Bold);

    std::vector<Row> rows;
    const auto& jobs = JailWork::Jobs();
    for (size_t i = 0; i < jobs.size(); i++) rows.push_back(JobRow(card, static_cast<int32_t>(i), jobs[i]));
    // The rows are copied, as the local list ends with this function. The jobs are held by
    // reference, so JailWork has to keep its list for as long as the card lives.
    card.Live(
        [=, &jobs, since = Clock::Now()]() mutable {
            const double now = Clock::Now();
            // Passes the time really gone by since the last tick, not an assumed 0.1 s: ticks at
            // 10.0 and 10.13 give 0.13, so a slow frame doesn't lengthen the job. A job comes back
            // in the tick that finishes it, otherwise null.
            if (auto* done = JailWork::Work(static_cast<float>(now - std::exchange(since, now))))
                Phone::I->Toast(done->name + ": +" + std::to_string(done->pay) + " ₽ на счёт");
            // Painted after the work has moved on, so a finished job's row and the total change in
            // the same tick as the toast.
            for (size_t i = 0; i < rows.size(); i++) Show(rows[i], static_cast<int32_t>(i), jobs[i]);
            total->SetText(Total());
        },
        0.1f);
}

}  // namespace JailScreen
