// The staff's queue: every ticket of every player.
#include "Apps/Qel/Desk.h"
#include "Apps/Qel/Hub.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Sheets.h"
#include "UI/Phone.h"

using namespace Engine;

namespace QelUi {

Answer<NTicketsRes> queue{"", {.every = 15, .bridge = true}};

namespace {

struct Picked {
    int32_t status = 0, sort = 0, cat = -1;
};
Game::OfPlayer<Picked> picked;

const std::vector<std::string> QueueSorts = {"Очередь", "Новые", "Старые", "Обновлённые", "Без ответа"};

// Takes the field by reference, so one function serves status, sort and category. The value is
// stored before the refresh, because the rebuilt page makes its address from it.
void Pick(int32_t& what, int32_t value) {
    what = value;
    Phone::I->RefreshNow();
}

// Carries every choice, so a changed filter is a different request.
std::string Route() {
    return "/api/qel/admin/queue?status=" + std::to_string(picked->status) +
           "&cat=" + std::to_string(picked->cat) + "&sort=" + std::to_string(picked->sort) +
           TakeFor("qel.queue");
}

void Filters(Ui& ui) {
    // Figures come from this list's last answer, else from queueCounts, else from a default
    // answer, so the labels have numbers even before anything has loaded.
    const auto last = queue.Last() ? queue.Last() : queueCounts.Last();
    const auto counts = last ? last->counts : NTicketsRes().counts;
    std::vector<std::string> labels = {"Ожид. ", "Рассм. ", "Решено ", "Откл. "};
    // A label's place is the status number sent to the server, and `counts` follows the same
    // order.
    for (size_t i = 0; i < labels.size(); i++) labels[i] += std::to_string(counts[i]);
    Seg(
        ui, labels, picked->status,
        [](int i) {
            hub->animate = true;
            Pick(picked->status, i);
        },
        38, "queue");
    ui.Segments(QueueSorts, picked->sort, [](int i) { Pick(picked->sort, i); });
    CatChips(ui, picked->cat, [](int32_t i) { Pick(picked->cat, i); });
}

}  // namespace

void Queue(Ui& ui) {
    // Drawn before the answer is looked at, so the filters stay within reach while the list loads
    // or is empty.
    Filters(ui);
    const auto reply = queue.Await(ui, Route());
    if (!reply) return;
    if (reply->topics.empty()) return ui.Empty(Ic::Check, "Пусто", "В этом статусе обращений нет.");
    auto panel = Glass(ui.Root, 22);
    U::VL(panel, 0, 0, 0, 4, 4);
    TicketList(ui, ui.In(panel), reply, "qel.queue", true);
}

}  // namespace QelUi
