/*
 * Plays an official procedure as a timeline in a sheet and runs the real action only at its end.
 * Process packs the steps, the action and the success text into a shared Procedure, which Show
 * draws and a ticker moves on every 0.55 seconds. Finish then calls the action, and an empty
 * refusal counts as success.
 */
#include "Apps/Gos/GosApp.h"
#include "UI/Kit/Ticker.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

namespace {

constexpr float StepEvery = 0.55f;  // seconds
constexpr Color Refused = Signal::Red, Granted = Signal::Green;

// Lives as long as the sheet, whatever rebuilds that
struct Procedure {
    std::vector<std::string> steps;
    std::function<Game::Refusal()> action;
    std::string ok;
    int step = 0;
    bool done = false;
    Game::Refusal why;
    Game::SameRecord same;

    std::string Status() const { return !done ? "Заявление отправлено…" : why.empty() ? ok : why; }
    Color StatusColor(const Theme& theme) const {
        return !done ? theme.sub : why.empty() ? Granted : Refused;
    }
    void Finish() {
        done = true;
        if (same) why = action();
        if (!why.empty()) return Sfx::Error();
        Sfx::Win();
        Phone::I->Res("", "");
    }
};

void Show(Ui& ui, const std::shared_ptr<Procedure>& work) {
    Ui box = GosApp::Box(ui, 18, 12);
    Ui steps = box.In(box.Group(10));
    auto draw = [steps, work]() mutable {
        U::Clear(steps.Root);
        steps.Timeline(work->steps, work->step, steps.T.accent);
    };
    draw();
    auto status = ui.W(work->Status(), 14, U::Wt::Medium, work->StatusColor(ui.T), Align::MiddleCenter);
    if (work->done) return;
    box.Root->Add<Ticker>()->Set(StepEvery, [=]() mutable {
        if (work->done) return;
        // With 4 steps, ticks 1 to 4 raise step from 0 to 4 and tick 5 calls Finish.
        if (work->step < static_cast<int>(work->steps.size())) {
            work->step++;
            draw();
            return Sfx::Click();
        }
        work->Finish();
        // The label may be gone by now; the outcome stays in work, from which a rebuilt sheet
        // shows it without a new ticker.
        if (!status) return;
        status->SetText(work->Status());
        status->SetColor(work->StatusColor(GosApp::th));
    });
}

}  // namespace

void GosApp::Process(const std::string& title, std::vector<std::string> steps,
                     std::function<Game::Refusal()> action, const std::string& ok) {
    auto work = std::make_shared<Procedure>(Procedure{std::move(steps), std::move(action), ok});
    Phone::I->Sheet(title, [work](Ui& ui) { Show(ui, work); }, &th);
}
