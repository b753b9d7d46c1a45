// The newcomer's tasks: what to try next, and the money for it.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Net/Sync/Activity.h"
#include "Net/Sync/Inbox.h"
#include "Net/Sync/Snapshot.h"
#include "Net/Wire/WireStart.h"
#include "UI/Ideas.h"
#include "UI/Ideas/Refused.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace Ideas {
namespace {

constexpr Color Green = U::Hex("#22C55E"), Orange = U::Hex("#F59E0B"), Slate = U::Hex("#475569"),
                Mint = U::Hex("#86EFAC");

Answer<NStartRes> tasks{"/api/start", {.refusal = Failed}};
// Runs for refusals too, hence the check of ok. A good reply becomes the new list of tasks;
// otherwise the kept one is expired and asked for again. The inbox is polled in both cases.
ServerAction<NStartRes> claiming{[](auto& reply) {
    reply->ok ? tasks.Take(reply) : tasks.Expire();
    NetGame::PollInbox();
}};

// A task is ready when this device finds it fulfilled but the server has not yet marked it as
// paid. The button and the count of StartReady both rest on this one test.
bool Ready(const NStartTask& task) { return !task.done && Done(task.id); }

void Claim(const std::string& task) {
    claiming.Ask("/api/start/claim", NStartReq{task}, [](auto& reply) {
        // The note names the sum that had waited.
        std::erase_if(Game::S->notes, [](auto& note) { return note->title == StartTitle; });
        Sfx::Win();
        Phone::I->Toast(Literal(reply->note));
    });
}

void Summary(Ui& ui, const NStartRes& reply) {
    int64_t done = 0, rewards = 0;
    for (auto& task : reply.tasks) {
        // A bool adds 0 or 1, so this counts the finished tasks. The rewards are summed over
        // finished and unfinished ones alike, which is why the text says "до".
        done += task.done;
        rewards += task.reward;
    }
    const auto all = static_cast<int64_t>(reply.tasks.size());
    Ui card = ui.In(ui.Card(16, 8, U::Hex("#10221A")));
    card.W("Первые шаги вендароа", 18, U::Wt::Bold, White);
    card.W(Strings::Format("Выполнено {0} из {1} · награды до {2}",
                           {std::to_string(done), std::to_string(all), Fmt::Short(rewards)}),
           13, U::Wt::Regular, Mint);
    // An empty list must not divide by zero, so the bar stays at 0. With 3 of 12 tasks done it is
    // filled to 0.25.
    card.Bar(all > 0 ? float(done) / float(all) : 0, Green, 8, White.WithAlpha(0.1f));
}

void Card(Ui& ui, const NStartTask& task) {
    const bool ready = Ready(task);
    // The card names what is left of the reward after AfterBailiffs, while the total in Summary
    // adds up the full rewards. The two need not agree.
    const auto reward = Fmt::Short(Game::AfterBailiffs(task.reward));
    Ui card = ui.In(ui.Card(14));
    Ui row = card.In(card.Row(-1, 12));
    // The order of the tests matters: done comes first, then ready, and what remains is still
    // waiting. Icon and colour repeat the same order and must be changed together.
    row.IconBadge(task.done ? Ic::Check
                  : ready   ? Ic::Gift
                            : Ic::Timer,
                  task.done ? Green
                  : ready   ? Orange
                            : Slate,
                  38, {.solid = true});
    row.TwoLine(Literal(task.title), task.done ? "Награда получена" : Literal(task.hint) + " · +" + reward);
    // The id is copied into the handler, because the list that task belongs to is replaced when a
    // reply is taken. All the cards share one action, so while one claim is under way each of
    // these buttons is disabled.
    if (ready)
        card.Button(claiming ? "Подождите…" : "Забрать " + reward, [id = task.id] { Claim(id); },
                    Btn::Success, {.icon = Ic::Gift, .enabled = !claiming, .h = 40, .textSize = 15});
}

}  // namespace

void TellOfStart() { Game::Notify(AppId::Settings, StartTitle, "Ещё 100 000 ₽ за первые шаги"); }

// Gives the number of rewards that can be claimed now. It does not wait: with no reply kept yet it
// calls Look and answers 0, and a later call finds the reply. During the lessons it answers 0
// without asking.
int StartReady() {
    if (InLessons()) return 0;
    const auto reply = tasks.Last();
    if (!reply) tasks.Look();
    return reply ? static_cast<int>(std::ranges::count_if(reply->tasks, Ready)) : 0;
}

std::string StartProgress() {
    const auto reply = tasks.Last();
    // Without a reply done is 0, and the next line returns. So reply may be dereferenced further
    // down without another check: a count above 0 proves that it is there. An empty list takes the
    // same way out.
    const auto done = reply ? std::ranges::count(reply->tasks, true, &NStartTask::done) : 0;
    if (done == 0) return "Первые шаги — награды до 100 000 ₽";
    const auto all = std::ssize(reply->tasks);
    return done == all ? "Все награды получены"
                       : Strings::Format("Выполнено {0} из {1}", {std::to_string(done), std::to_string(all)});
}

void StartSheet() {
    // The tasks are asked for anew at each opening, as they may have been fulfilled since the last
    // reply.
    tasks.Expire();
    // What the server goes by when a task is claimed
    NetGame::FlushStats();
    NetGame::Snapshot();
    Phone::I->Sheet(StartTitle, [](Ui& ui) {
        const auto reply = tasks.Await(ui);
        if (!reply) return;
        Summary(ui, *reply);
        for (auto& task : reply->tasks) Card(ui, task);
    });
}

}  // namespace Ideas
