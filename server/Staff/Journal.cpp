// The staff's journal: every action, so that somebody can answer for it.
#include "Engine/Strings.h"
#include "server/Staff/Staff.h"

namespace Server::Staff {
namespace {

// The kinds that the staff's statistics tell apart. The phones know these words.
constexpr auto Punishment = "Наказания", Pardon = "Снятие наказаний", OnTickets = "Обращения",
               OnAccounts = "Аккаунты", Gift = "Выдачи и возвраты", Seizure = "Изъятия и удаления",
               OnStaff = "Кадры и зарплата", Other = "Прочее";

// One word of the journal and the kind it is counted under.
struct KindOfAction {
    std::string_view action;
    const char* kind;
};
// The words must match exactly what callers pass in Deed, such as "block" and "unblock" from the
// intelligence desk. The order of rows has no meaning.
constexpr KindOfAction kinds[] = {
    {"mute", Punishment},     {"ban", Punishment},      {"freeze", Punishment}, {"jail", Punishment},
    {"summon", Punishment},   {"block", Punishment},    {"unmute", Pardon},     {"unban", Pardon},
    {"unfreeze", Pardon},     {"unjail", Pardon},       {"release", Pardon},    {"unarrest", Pardon},
    {"unblock", Pardon},      {"amnesty", Pardon},      {"ticket", OnTickets},  {"resetpass", OnAccounts},
    {"recovery", OnAccounts}, {"nick", OnAccounts},     {"style", OnAccounts},  {"saves", OnAccounts},
    {"account", OnAccounts},  {"rename", OnAccounts},   {"compensate", Gift},   {"givecar", Gift},
    {"giveplate", Gift},      {"vip7", Gift},           {"cleardebt", Gift},    {"charityshow", Gift},
    {"refund", Gift},         {"takemoney", Seizure},   {"zeromoney", Seizure}, {"delcar", Seizure},
    {"delprop", Seizure},     {"delwork", Seizure},     {"delclub", Seizure},   {"delstock", Seizure},
    {"delphoto", Seizure},    {"delmessage", Seizure},  {"delete", Seizure},    {"delbot", Seizure},
    {"vipoff", Seizure},      {"charityhide", Seizure}, {"wipe", Seizure},      {"appoint", OnStaff},
    {"dismiss", OnStaff},     {"salary", OnStaff},
};

constexpr int32_t LongestText = 1000;

}  // namespace

// A word missing from the table is no error: "intel" and "notify", for example, come out as
// "Прочее".
std::string_view KindOf(std::string_view action) {
    for (auto& row : kinds)
        if (row.action == action) return row.kind;
    return Other;
}

// The kind is stored with the row, so moving an action to another kind affects new entries only.
// The text is cut to LongestText before it is stored.
void Member::Log(Call& call, const Deed& deed) const {
    call.db.Run(
        "INSERT INTO staff_journal(time, staff, whom, action, kind, text, amount) VALUES(?, ?, ?, ?, ?, ?, "
        "?)",
        call.now, id, deed.whom, deed.action, KindOf(deed.action),
        Engine::Strings::Cut(deed.text, LongestText), deed.amount);
}

// Counts entries by whichever staff member, from since onwards and including that second. The
// limit of once a day in Measures.cpp rests on this, so it works only for actions logged under the
// same word.
int64_t Times(Call& call, std::string_view action, int64_t player, int64_t since) {
    return call.db
        .Find("SELECT count(*) FROM staff_journal WHERE whom = ? AND time >= ? AND action = ?", player, since,
              action)
        .Number(0);
}

}  // namespace Server::Staff
