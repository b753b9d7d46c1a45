// Copies of a player's game, and putting one of them in the place of the present one.
#include <algorithm>

#include "Engine/Strings.h"
#include "Net/Sync/CloudCopy.h"
#include "server/Players/Players.h"
#include "server/Staff/PlayerCard.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

struct Thing {
    FIELDS()
};
struct Deposit {
    int64_t amount = 0;
    FIELDS(amount)
};
struct Contents {  // what is told of a copy
    int64_t account = 0, cash = 0, savings = 0;
    std::vector<Deposit> deposits;
    std::vector<Thing> cars, props;
    FIELDS(account, cash, savings, deposits, cars, props)
};

NSaveVer Describe(int64_t at, int64_t level, const std::string& data) {
    const auto json = CloudSave::Unpack(data);
    const auto c = json ? Engine::Json::Read<Contents>(*json).value_or(Contents()) : Contents();
    NSaveVer copy{.at = at, .money = c.account + c.cash + c.savings, .level = static_cast<int32_t>(level)};
    for (auto& deposit : c.deposits) copy.money += deposit.amount;
    copy.cars = static_cast<int32_t>(c.cars.size());
    copy.props = static_cast<int32_t>(c.props.size());
    copy.size = static_cast<int32_t>(data.size());
    return copy;
}

struct Copy {
    int64_t id = 0;  // among the old ones; 0 = the present one
    NSaveVer shown;
};

// The newest first. Its time names a copy; the one before the present one has it with a minus.
std::vector<Copy> CopiesOf(Call& call, int64_t player) {
    std::vector<Copy> copies;
    if (auto row = call.db.Find("SELECT at, level, data FROM saves WHERE account = ?", player)) {
        copies.push_back({0, Describe(row.Number(0), row.Number(1), row.Text(2))});
        copies[0].shown.current = true;
    }
    for (auto row = call.db.Find(
             "SELECT id, at, level, data FROM old_saves WHERE account = ? ORDER BY at DESC, id DESC", player);
         row; row.Next()) {
        int64_t at = row.Number(1);
        if (copies.size() > 1) at = std::min(at, std::abs(copies.back().shown.at) - 1);  // two of one second
        copies.push_back(
            {row.Number(0), Describe(copies.size() == 1 ? -at : at, row.Number(2), row.Text(3))});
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
