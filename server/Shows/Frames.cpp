// Frames: what a player wears around his avatar. All may have the nineteen free ones; the golden one belongs to
// VIP players, as long as they are. The staff's ranks have frames of their own, which nobody chooses.
#include "Game/Player/Frames.h"

#include <algorithm>

#include "Net/Wire/WireShows.h"
#include "server/Features.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

// In `frame` stands what he has chosen, "none" too; "" is nothing yet.
void Tables(Database& db) { AddColumn(db, "accounts", "frame", "TEXT NOT NULL DEFAULT ''"); }

void Show(Call& call, NFramesRes& reply) {
    for (auto& frame : Frames::All) reply.have.emplace_back(frame.id);
    if (Card(call, call.me).vipUntil > call.now) reply.have.emplace_back(Frames::Vip.id);
    reply.frame = call.db.Find("SELECT frame FROM accounts WHERE id = ?", call.me).Text(0);
}

void Select(Call& call, const NFrameReq& request, NFramesRes& reply) {
    Show(call, reply);
    if (request.id != Frames::None && std::ranges::find(reply.have, request.id) == reply.have.end())
        throw Refuse(request.id == Frames::Vip.id ? "Эта рамка — только для VIP" : "Такой рамки у вас нет");
    call.db.Run("UPDATE accounts SET frame = ? WHERE id = ?", request.id, call.me);
    reply.frame = request.id;
}

void AddRoutes(Routes& routes) {
    routes.Get<NFramesRes>("/api/frames", Show);
    routes.Post<NFrameReq, NFramesRes>("/api/frames/select", Select);
}

}  // namespace

Feature FramesFeature() { return {.tables = Tables, .routes = {AddRoutes}}; }

}  // namespace Server
