// The administration's heaviest pages: the owner's hub over fifty tickets, a ticket with a hundred messages, and
// the card of a player with four hundred cars.
#include "Apps/Qel/Desk.h"
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/PlayerCard.h"
#include "Game/Player/Registration.h"
#include "Net/Link/Link.h"
#include "Net/Link/Session.h"
#include "UI/Online/StaffRights.h"
#include "bench_page.h"

using namespace Engine;

// The page is a plain function pointer, so only functions and lambdas without captures fit here.
// Whatever else a page needs has to be a constant or static.
static void Build(benchmark::State& state, void (*page)(Ui& ui)) {
    static const ObjectRef content = ScrollingList("staff_bench");
    MeasurePage(state, content, QelUi::th, page);
}

// Writes the state of a signed-in owner straight into the globals, with no login request. It has
// to run before a page is built, and what it sets stays in place for the benchmarks that follow.
static void SignIn() {
    Game::Register("Иванов", "Пётр", "Ильич", 0, 0, "");
    Net::Up = true;
    Net::Me = std::make_shared<NPlayer>(NPlayer{.id = 1, .nick = "Пётр Иванов"});
    QelUi::SetMe({.staff = 2, .role = "Владелец", .rank = 7});
}

// Derives the varying fields from the id, so the rows differ but are the same in every run. Ticket
// 6 gets category 0, two replies, an assignee and a staff answer; ticket 7 gets category 1, three
// replies, no assignee and no staff answer.
static NTicket Ticket(int64_t id) {
    return {.id = id,
            .author = id,
            .updated = 1'700'000'000 + id * 1000,
            .category = static_cast<int32_t>(id % 6),
            .replies = static_cast<int32_t>(id % 4),
            .authorNick = "Анна Белова",
            .title = "Не открывается карта, когда еду по городу",
            .assigneeNick = id % 3 ? "" : "Борис Орлов",
            .staffReplied = id % 2 == 0};
}

static void StaffHub(benchmark::State& state) {
    SignIn();
    auto reply = std::make_shared<NTicketsRes>();
    reply->ok = true;
    for (int64_t id = 1; id <= 50; id++) reply->topics.push_back(Ticket(id));
    // The ready reply is handed over before the page is built, under the path of a request with
    // its filters. The path is the key, so it has to stay the same as the one the page uses.
    QelUi::queue.Take("/api/qel/admin/queue?status=0&cat=-1&sort=0", reply);
    Build(state, QelUi::Staff);
}
BENCHMARK(StaffHub)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);

static void LongTopic(benchmark::State& state) {
    SignIn();
    auto reply = std::make_shared<NTicketsRes>();
    reply->ok = true;
    reply->staff = 2;
    reply->topic = std::make_shared<NTicket>(Ticket(1));
    std::string text;
    for (int64_t id = 1; id <= 100; id++) {
        // The text grows by a sentence with each message and starts again at every fifth: message
        // 1 has one sentence before the closing words, message 4 has four, message 5 none. The
        // page thus lays out messages of five different lengths.
        text = id % 5 ? text + "Всё началось вчера вечером, когда я вернулся в гараж. " : "";
        reply->topic->messages.push_back({.id = id,
                                          .author = id,
                                          .time = 1'700'000'000,
                                          .nick = "Анна Белова",
                                          .text = text + "Жду ответа"});
    }
    QelUi::topic.Take("/api/qel/topics/1", reply);
    // The topic's number is written out because the lambda may not capture. It is the same 1 as in
    // Ticket(1) and in the path above.
    Build(state, [](Ui& ui) { QelUi::TopicPage(ui, 1); });
}
BENCHMARK(LongTopic)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);

// A finger moves through a thousand rows, as the staff's journals have them after some taps on "more".
static void ScrollThousandRows(benchmark::State& state) {
    static const ObjectRef content = ScrollingList("staff_bench");
    U::Clear(content);
    Ui ui(content, QelUi::th);
    // Refresh gets a function that does nothing, so calling it cannot rebuild the thousand rows in
    // the middle of the measurement.
    ui.Refresh = [] {};
    auto list = ui.List();
    for (int i = 0; i < 1000; i++)
        list.Item(Ic::User, QelUi::th.accent,
                  "Анна Белова (ID " + std::to_string(i) + ") · Продажа: Lada Granta",
                  "12:4" + std::to_string(i % 10), "+" + std::to_string(i) + " ₽", [] {});
    // One frame goes by untimed, so the first showing of all the rows does not count as scrolling.
    App::Step(1 / 60.0f, true);
    auto scroll = content->GetInParents<ScrollView>();
    double slowest = 0;
    // The position starts at 1 and drops by 1/350 before each frame, so the 350 iterations
    // registered below end at about 0, having crossed the whole list once. The two numbers belong
    // together: with more iterations the position would go below 0.
    for (float at = 1; auto _ : state) {
        scroll->SetNormalized({0, at -= 1.0f / 350});
        App::Step(1 / 60.0f, true);
        // The mean time hides a single slow frame, which is what a finger would feel, so the worst
        // one is kept and reported as a counter.
        slowest = std::max(slowest, App::LastFrame().busyMs);
        state.SetIterationTime(App::LastFrame().busyMs / 1000);
    }
    state.counters["slowest_frame_ms"] = slowest;
}
BENCHMARK(ScrollThousandRows)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(350);

static void Card(benchmark::State& state, void (*page)(Ui&, const QelUi::CardPtr&)) {
    SignIn();
    // Made by the first call and then shared by the three card benchmarks, so the 400 cars are
    // built once. A change made to the card by one page would be seen by the next.
    static const auto card = [] {
        auto reply = std::make_shared<NStaffPlayerRes>();
        reply->ok = true;
        reply->player = std::make_shared<NStaffPlayer>(NStaffPlayer{.id = 2, .nick = "Анна Белова"});
        auto made = std::make_shared<QelUi::Card>();
        made->reply = reply;
        // The garage is empty until emplace() makes it, and the loop below may reach into it only
        // after that.
        made->garage.emplace();
        // The model is id % 200, so each model from 0 to 199 occurs twice: cars 1 and 201 are both
        // model 1, cars 200 and 400 both model 0.
        for (int32_t id = 1; id <= 400; id++)
            made->garage->cars.push_back(
                {.id = id, .model = id % 200, .year = 2012, .mileage = 120'000, .value = 900'000});
        return made;
    }();
    // Build takes a plain function pointer, so the lambda cannot capture the page and reads it
    // from this static. The assignment is a separate statement because an initializer would run
    // only once, and all three benchmarks would then measure the page of the first.
    static void (*shown)(Ui&, const QelUi::CardPtr&);
    shown = page;
    Build(state, [](Ui& ui) { shown(ui, card); });
}
static void CardOverview(benchmark::State& state) { Card(state, QelUi::OverviewPage); }
static void CardMeasures(benchmark::State& state) { Card(state, QelUi::MeasuresPage); }
static void CardGarage(benchmark::State& state) { Card(state, QelUi::GaragePage); }
BENCHMARK(CardOverview)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
BENCHMARK(CardMeasures)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
BENCHMARK(CardGarage)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(40);
