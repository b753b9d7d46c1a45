// Staff: who may do what to whom, and what is written down of it.
//
// A theme of the administration is a file of its own in this folder. Its routes go through a Desk, which lets
// in nobody but signed-in staff with the right that stands beside the route, a key of the table in Rights.cpp
// or the least rank:
//
//     void Rename(Call& call, const Staff::Member& staff, const NStaffPlayerReq& request, NNoteRes& reply) {
//         staff.NeedAbove(call, request.player);  // for what takes, locks, renames, removes or opens an account
//         ...
//         staff.Log(call, {"nick", request.player, "Ник «Спамер» → «Игорь»"});
//     }
//     void AddNameRoutes(Staff::Desk& desk) {
//         desk.Post<NStaffPlayerReq, NNoteRes>("/api/qel/admin/nick", "nick", Rename);
//     }
//
// AddNameRoutes is one line in the list of StaffFeature.cpp, and so are tables and what is done each minute.
// A new right is a row in Rights.cpp, a new action ("nick") one in Journal.cpp.
//
// POSTs of a Desk are on the disk before they are answered. A phone that did not get the answer sends the
// same again under the same operation id and gets the first answer; only what hands out passwords must not
// use that (answers of operations are kept). What a player gets or hears: Deliver (server/Routes.h), NoteFor
// (server/Notes/Notes.h).
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Net/Wire/WireStaff.h"
#include "server/Routes.h"

namespace Server::Staff {

constexpr int32_t Owner = 7;
constexpr auto NotSignedIn = "Войдите в панель: QEL → «Персонал»";

struct Limits {                              // 0 = none
    int64_t compensation = 0, writeOff = 0;  // roubles; below rank 6 once per player and Moscow day
    int64_t banMinutes = 0;
};

// A line of the staff's journal. The action decides its kind, see Journal.cpp.
struct Deed {
    std::string_view action;
    int64_t whom = 0;  // player; 0 = nobody
    std::string text;
    int64_t amount = 0;  // roubles
};

struct Member {
    int64_t id = 0;
    int32_t rank = 0;     // 1 moderator to 7 owner; 0 = does not belong to the staff
    bool deputy = false;  // of the chief administrator, with rank 6

    int32_t Level() const { return rank == Owner ? 2 : rank > 0 ? 1 : 0; }  // as the phones know it
    std::string Title() const;
    bool Can(std::string_view right) const;
    std::vector<std::string> Rights() const;
    Staff::Limits Limits() const;

    // All throw Refuse.
    void Need(std::string_view right) const;
    void NeedAbove(Call& call, int64_t player) const;  // his rank is lower
    void NeedOther(int64_t player) const;  // nobody but the owner gives to himself, or frees himself

    void Log(Call& call, const Deed& deed) const;
};

Member MemberOf(Call& call, int64_t player);  // whether he is signed in or not
Member SignedIn(Call& call);                  // the one that asks; rank 0 without a session of the staff
std::vector<int64_t> AllSignedIn(Call& call);
bool StaffPasswordIs(Call& call, const std::string& typed);
std::string_view KindOf(std::string_view action);  // as the journal tells them apart: "Наказания"
// How often a member has done that to a player since then: for what is allowed once a day
int64_t Times(Call& call, std::string_view action, int64_t player, int64_t since);

// Whose talk that is, in words
std::string TalkOf(Call& call, const std::string& channel);
// Whether the one that asks has opened that chat as a member of the staff, which is written down
bool HasReviewed(Call& call, const std::string& channel);

// Money was taken off a player until somebody has looked at where it came from.
void NoteHeldIncome(Call& call, int64_t player, int64_t amount, const std::string& why);

bool Muted(Call& call);      // whether the one that asks may not write in chats now
void NeedVoice(Call& call);  // throws Refuse while he may not
// Words of his own that come along with something else, as with money: none while he is muted.
std::string Spoken(Call& call, const std::string& words);
void NeedUnfrozen(Call& call);  // throws Refuse while his deals are frozen

// Rank 0 dismisses. `by` 0 is the shell. The rights of `by` are checked by the caller.
void Appoint(Call& call, int64_t player, int32_t rank, bool deputy, int64_t by);

// What a route asks for: a right, or a rank
struct Right {
    Right(int32_t rank) : rank(rank) {}
    Right(const char* key) : key(key) {}
    int32_t rank = 1;
    std::string_view key;
};
Member Need(Call& call, const Right& right);  // the one that asks; throws Refuse

class Desk {
  public:
    explicit Desk(Routes& routes) : routes_(routes) {}

    template <class Res>
    void Get(const std::string& path, Right right, void (*run)(Call&, const Member&, Res&)) {
        routes_.Get<Res>(path, [=](Call& call, Res& reply) { run(call, Staff::Need(call, right), reply); });
    }
    template <class Req, class Res>
    void Post(const std::string& path, Right right, void (*run)(Call&, const Member&, const Req&, Res&)) {
        routes_.Post<Req, Res>(
            path,
            [=](Call& call, const Req& request, Res& reply) {
                run(call, Staff::Need(call, right), request, reply);
            },
            Routes::Access::Session, Transaction::Safe);
    }

  private:
    Routes& routes_;
};

}  // namespace Server::Staff
