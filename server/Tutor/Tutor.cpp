// The end of the tutorial: a reward, once for each account, and a word in the common chat.
#include "server/Chat/Chat.h"
#include "server/Features.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

constexpr int64_t Reward = 200'000;

void Tables(Database& db) { AddColumn(db, "accounts", "tutored", "INTEGER NOT NULL DEFAULT 0"); }

// Phones ask until they have heard a yes.
void Finished(Call& call, const NEmpty&, NRes&) {
    if (!call.db.Run("UPDATE accounts SET tutored = 1 WHERE id = ? AND tutored = 0", call.me)) return;
    Deliver(call, call.me, "money", "Награда за обучение", Reward);
    Chat::Say(call, NMsg{.channel = "global",
                         .text = "Обучение прошёл новый игрок — " + Card(call, call.me).nick +
                                 ". Поприветствуем!"});
}

void AddRoutes(Routes& routes) {
    routes.Post<NEmpty, NRes>("/api/tutor/done", Finished, Routes::Access::Session, Transaction::Safe);
}

}  // namespace

Feature TutorFeature() { return {.tables = Tables, .routes = {AddRoutes}}; }

}  // namespace Server
