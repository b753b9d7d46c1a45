#include "server/Shows/AdminRoom.h"

#include "Engine/Strings.h"
#include "server/Features.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

constexpr size_t LongestTopic = 200;
constexpr int64_t Shell = INT64_MAX;  // no player: whoever runs the server

std::string SummonOrder(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    Summon(call, Shell, Number(words, 1), Text(words, 2));
    return "The player is in the room";
}

std::string ReleaseOrder(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    Release(call, Shell, Number(words, 1), Text(words, 2));
    return "The player is free";
}

}  // namespace

void Summon(Call& call, int64_t by, int64_t player, const std::string& topic) {
    const auto why = Engine::Strings::Cut(OneLine(topic), LongestTopic);
    call.db.Run("UPDATE accounts SET summonedBy = ?, summonWhy = ? WHERE id = ?", by, why, player);
    call.Push(player, NEvt{.type = "summon", .title = NickIfAny(call, by), .text = why});
}

void Release(Call& call, int64_t by, int64_t player, const std::string& text) {
    call.db.Run("UPDATE accounts SET summonedBy = 0, summonWhy = '' WHERE id = ?", player);
    call.Push(player, NEvt{.type = "release", .title = NickIfAny(call, by), .text = text});
}

Feature AdminRoomFeature() {
    return {.orders = {{"summon", "PLAYER TOPIC          calls him into a talk that he cannot leave", 2,
                        SummonOrder},
                       {"release", "PLAYER [TEXT]         ends it", 1, ReleaseOrder}}};
}

}  // namespace Server
