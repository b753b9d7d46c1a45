// Copies of a player's game, and putting one of them in the place of the present one.
#include <algorithm>

#include "Engine/Strings.h"
#include "server/Players/Players.h"
#include "server/Players/SaveHead.h"
#include "server/Staff/PlayerCard.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

// What is told of a copy: at, level, length, head. Those from before heads were kept are read now.
NSaveVer Describe(Call& call, const char* data, const Row& row) {
    auto head = Engine::Json::Read<SaveHead>(row.Text(3));
    if (!head) head = ReadHead(call.db.Find(data, row.Number(4)).Text(0));
    const auto known = head.value_or(SaveHead());
    return {.at = row.Number(0),
            .money = known.money,
            .level = static_cast<int32_t>(row.Number(1)),
            .cars = known.cars,
            .props = known.props,
            .size = static_cast<int32_t>(row.Number(2))};
}

struct Copy {
    int64_t id = 0;  // among the old ones; 0 = the present one
    NSaveVer shown;
};

// The newest first. Its time names a copy; the one before the present one has it with a minus.
std::vector<Copy> CopiesOf(Call& call, int64_t player) {
    std::vector<Copy> copies;
    if (auto row = call.db.Find("SELECT at, level, length(data), head, account FROM saves WHERE account = ?",
                                player)) {
        copies.push_back({0, Describe(call, "SELECT data FROM saves WHERE account = ?", row)});
        copies[0].shown.current = true;
    }
    for (auto row = call.db.Find(
             "SELECT at, level, length(data), head, id FROM old_saves WHERE account = ? ORDER BY at "
             "DESC, id DESC",
             player);
         row; row.Next()) {
        Copy copy{row.Number(4), Describe(call, "SELECT data FROM old_saves WHERE id = ?", row)};
        int64_t& at = copy.shown.at;
        if (copies.size() > 1) at = std::min(at, std::abs(copies.back().shown.at) - 1);  // two of one second
        if (copies.size() == 1) at = -at;
        copies.push_back(copy);
    }
    return copies;
}

void List(Call& call, const Member&, NSaveVerRes& reply) {
    for (auto& copy : CopiesOf(call, call.QueryNumber("player"))) reply.list.push_back(copy.shown);
}

void Restore(Call& call, const Member& staff, const NSaveRestoreReq& request, NRes&) {
    NeedPlayer(call, request.player);
    staff.NeedAbove(call, request.player);
    const auto copies = CopiesOf(call, request.player);
    const auto wanted =
        std::ranges::find_if(copies, [&](auto& copy) { return copy.id && copy.shown.at == request.at; });
    if (wanted == copies.end()) throw Refuse("Такой версии уже нет — откройте список заново");
    RestoreSave(call, request.player, wanted->id);
    staff.Log(call, {"saves", request.player,
                     "Откат: уровень " + std::to_string(wanted->shown.level) + " · " +
                         Engine::Strings::Cut(OneLine(request.reason), 200),
                     wanted->shown.money});
}

}  // namespace

void AddSaveCopies(Desk& desk) {
    desk.Get<NSaveVerRes>("/api/qel/admin/saves", "saves", List);
    desk.Post<NSaveRestoreReq, NRes>("/api/qel/admin/saves/restore", "saves", Restore);
}

}  // namespace Server::Staff
