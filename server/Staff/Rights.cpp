// Rights: what each rank may do. Every rank may also do what those below it may.
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"

namespace Server::Staff {
namespace {

// Chat restrictions, summons, notices and tickets need no right of their own: every member of the staff may.
struct RankOfRight {
    std::string_view key;
    int32_t rank;
};
// A key missing here is refused to everybody, the owner too, as Can finds no row for it. Rank 5
// may "freeze" and also "ban", which asks for 2, but not "delprop", which asks for 6.
constexpr RankOfRight rights[] = {
    {"compensate", 2}, {"unarrest", 2},  {"ban", 2},         {"unban", 2},   {"unjail", 2},
    {"cleardebt", 3},  {"jail", 3},      {"takemoney", 3},   {"logs", 3},    {"recovery", 4},
    {"resetpass", 4},  {"freeze", 5},    {"zeromoney", 5},   {"givecar", 5}, {"chats", 5},
    {"nick", 5},       {"saves", 5},     {"delprop", 6},     {"delwork", 6}, {"delclub", 6},
    {"delstock", 6},   {"giveplate", 6}, {"style", 6},       {"appoint", 6}, {"rename", 6},
    {"delphoto", 6},   {"vip7", 6},      {"charityhide", 6}, {"intel", 6},   {"maintenance", 6},
    {"delete", 6},     {"vipoff", 7},    {"intelmode", 7},
};

constexpr int64_t Million = 1'000'000, Day = 24 * 60;
// The index is the rank, so the order matters and each rank from 0 to 7 needs its row; the two
// empty ones hold the places of 0 and 1.
constexpr Limits limits[] = {
    {},
    {},
    {50'000, 0, Day},
    {150'000, 5 * Million, 7 * Day},
    {150 * Million, 5 * Million, 30 * Day},
    {150 * Million, 5 * Million, 0},
    {Million * Million, 0, 0},
    {Million * Million, 0, 0},
};

constexpr auto NotAllowed = "Недостаточно прав для этого действия";

}  // namespace

std::string Member::Title() const {
    if (rank == Owner) return "Владелец";
    return rank == 6 && deputy ? DeputyName : StaffRankNames[static_cast<size_t>(rank)];
}

bool Member::Can(std::string_view right) const {
    for (auto& row : rights)
        if (row.key == right) return rank >= row.rank;
    return false;
}

std::vector<std::string> Member::Rights() const {
    std::vector<std::string> all;
    for (auto& row : rights)
        if (rank >= row.rank) all.emplace_back(row.key);
    return all;
}

Limits Member::Limits() const { return limits[rank]; }

void Member::Need(std::string_view right) const {
    if (!Can(right)) throw Refuse(NotAllowed);
}

// An equal rank is refused as well: 5 may act on 4 but not on 5, and a chief not on his deputy,
// since both have 6.
void Member::NeedAbove(Call& call, int64_t player) const {
    if (MemberOf(call, player).rank >= rank) throw Refuse("Это можно только с игроком ниже вас по должности");
}

void Member::NeedOther(int64_t player) const {
    if (player == id && rank < Owner) throw Refuse("С самим собой это делает другой администратор");
}

// The query itself asks for the role, so an account with a rank but another role comes out with
// rank 0, like anybody outside the staff.
Member MemberOf(Call& call, int64_t player) {
    const auto row = call.db.Find("SELECT rank, deputy FROM accounts WHERE id = ? AND role = 2", player);
    return {player, static_cast<int32_t>(row.Number(0)), row.Number(1) != 0};
}

// Rank 0 is looked at first, so that whoever is not signed in is told so, and not that his rank is
// too low. A right may ask for a rank, a key or both.
Member Need(Call& call, const Right& right) {
    const auto staff = SignedIn(call);
    if (!staff.rank) throw Refuse(NotSignedIn);
    if (staff.rank < right.rank || (!right.key.empty() && !staff.Can(right.key))) throw Refuse(NotAllowed);
    return staff;
}

}  // namespace Server::Staff
