// The staff's side of intelligence: its cases, what is decided about them, and the links of one player.
#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Players/Players.h"
#include "server/Staff/Evidence.h"
#include "server/Staff/Intelligence.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

namespace Mode = Intelligence::Mode;

// Week and Month are in seconds, as they are taken off call.now.
constexpr int64_t PageLength = 40, Week = 7 * SecondsOfDay, Month = 30 * SecondsOfDay;
constexpr int64_t MostAddresses = 8;
constexpr size_t MostLinks = 100;

// Text is glued onto the query, so what must already hold a WHERE for the AND to follow. The added
// ?1 >= 0 uses the parameter even where the caller's condition has none, so one bound value fits
// both forms; it must not be negative, or the count is 0.
int32_t Count(Call& call, const std::string& what, int64_t value = 0) {
    return static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM " + what + " AND ?1 >= 0", value).Number(0));
}

void List(Call& call, const Member&, NIntelRes& reply) {
    const auto kind = call.Query("kind");
    // A kind that is none of these three words shows all cases. Even that choice keeps its WHERE
    // 1, because Count appends an AND to it.
    const std::string which = kind == "review"  ? "intel_cases WHERE status = 'review'"
                              : kind == "farm"  ? "intel_cases WHERE kind = 'farm'"
                              : kind == "twink" ? "intel_cases WHERE kind = 'twink'"
                                                : "intel_cases WHERE 1";
    reply.mode = Intelligence::ModeNow(call);
    reply.total = Count(call, which);
    reply.all = Count(call, "intel_cases WHERE 1");
    reply.cases7 = Count(call, "intel_cases WHERE at > ?1", call.now - Week);
    // A member's banned time stays in his row after the case is lifted, so this also counts
    // accounts that are free again.
    reply.banned7 = Count(call, "intel_members WHERE banned > ?1", call.now - Week);
    reply.review = Count(call, "intel_cases WHERE status = 'review'");
    // The newest cases come first. With skip = 40 the second page begins, and a negative skip is
    // raised to 0.
    for (auto row = call.db.Find("SELECT id FROM " + which + " ORDER BY id DESC LIMIT ? OFFSET ?", PageLength,
                                 std::max<int64_t>(0, call.QueryNumber("skip")));
         row; row.Next())
        reply.cases.push_back(Intelligence::Shown(call, row.Number(0)));
}

// Shown refuses an unknown id, so the accounts are read only for a case that exists.
void ShowCase(Call& call, const Member&, NIntelCaseRes& reply) {
    reply.c = Intelligence::Shown(call, call.QueryNumber("id"));
    reply.c.list = Intelligence::MembersOf(call, reply.c.id);
}

// Decisions -----------------------------------------------------------------------------------------------

std::string Accounts(int32_t count) {
    return std::to_string(count) + " " + Fmt::Plural(count, "аккаунт", "аккаунта", "аккаунтов");
}

// The route asks for the right "intel"; changing the mode needs "intelmode" as well.
void SetMode(Call& call, const Member& staff, int32_t mode) {
    constexpr const char* words[] = {"выключена", "только наблюдает", "блокирует"};
    staff.Need("intelmode");
    // This check also keeps words[mode] inside its three entries, 0 to 2. It has to stand before
    // the setting is written.
    if (mode < Mode::Off || mode > Mode::Blocks) throw Refuse("Такого режима нет");
    call.server.SetSetting("intelligence", std::to_string(mode));
    staff.Log(call, {"intel", 0, std::string("Разведка ") + words[mode]});
}

// The acts "mode" and "scan" concern no single case and return early. Whatever comes after them
// needs a case id, and Shown throws if there is none.
void Act(Call& call, const Member& staff, const NIntelActReq& request, NNoteRes& reply) {
    if (request.act == "mode") {
        SetMode(call, staff, request.mode);
        reply.note = "Режим разведки изменён";
        return;
    }
    if (request.act == "scan") {
        if (Intelligence::ModeNow(call) == Mode::Off) throw Refuse("Разведка выключена");
        call.Limit("scan", 6, 60);
        const int32_t found = Intelligence::LookAtAll(call);
        reply.note = found ? "Новых дел: " + std::to_string(found) : "Нового ничего нет";
        return;
    }
    // Read before anything changes: the id, the main player and the status below are those from
    // before the decision.
    const auto about = Intelligence::Shown(call, request.id);
    const auto reason = Engine::Strings::Cut(OneLine(request.reason), 200);
    // Both pieces go into the journal around the note, as in "Дело №12: Дело закрыто · ошибка".
    // Without a reason the last part falls away.
    const auto why = reason.empty() ? "" : " · " + reason,
               number = "Дело №" + std::to_string(about.id) + ": ";
    // A lifted case is final and can be neither banned nor lifted again. A later finding about the
    // same player opens a new one, since Keep looks only for cases that are not lifted.
    if (about.status == "lifted") throw Refuse("Дело уже закрыто");
    if (request.act == "ban") {
        reply.note = "Заблокировано: " + Accounts(Intelligence::BlockAll(call, about.id));
        staff.Log(call, {"block", about.main, number + reply.note + why});
    } else if (request.act == "lift") {
        // Zero is a normal result: nobody in the case was blocked by it, or others have changed
        // those bans since. The case is closed all the same.
        const int32_t freed = Intelligence::Lift(call, about.id, staff.id);
        reply.note = freed ? "Блокировки сняты: " + Accounts(freed) : "Дело закрыто";
        staff.Log(call, {"unblock", about.main, number + reply.note + why});
    } else {
        throw Refuse("Такого действия нет");
    }
}

// The links of a player -----------------------------------------------------------------------------------

struct Link {
    bool phone = false, address = false;
    int64_t sent = 0, got = 0;  // by the other one

    // Money is named only where neither a phone nor an address links the two. AddLinks searches
    // this text for the word "телефон" to sort by, so the two must change together.
    std::string How() const {
        return phone ? (address ? "телефон и IP" : "телефон") : address ? "IP" : "только деньги";
    }
};

// Each other player gets one entry, however many traces and payments lead to him, since links[...]
// makes it on first use and later finds only fill it in.
std::map<int64_t, Link> LinksOf(Call& call, int64_t player) {
    std::map<int64_t, Link> links;
    // Every trace brings at most the 100 players seen on it last. A trace that is not an address
    // counts as a phone.
    for (auto& trace : TracesOf(call, player))
        for (auto row =
                 call.db.Find("SELECT player FROM phones_used WHERE kind = ? AND id = ? AND player != ? "
                              "ORDER BY last DESC LIMIT ?",
                              trace.kind, trace.id, player, static_cast<int64_t>(MostLinks));
             row; row.Next())
            (trace.IsAddress() ? links[row.Number(0)].address : links[row.Number(0)].phone) = true;
    // The columns are crossed on purpose: what this player got is what the other one sent. If he
    // got 500 from somebody, that link has sent = 500.
    for (auto row = Payments(call, player, call.now - Month,
                             "SELECT other, sum(got), sum(sent) FROM payments GROUP BY other");
         row; row.Next()) {
        auto& link = links[row.Number(0)];
        link.sent = row.Number(1);
        link.got = row.Number(2);
    }
    return links;
}

void AddLinks(Call& call, int64_t player, NIntelPlayerRes& reply) {
    for (auto& [other, link] : LinksOf(call, player)) {
        // A bannedUntil of 0 means for ever and a time still ahead means for now; anything else is
        // no ban.
        const auto row = call.db.Find(
            "SELECT trim(first || ' ' || last), level, bannedUntil = 0 OR bannedUntil > ? "
            "FROM accounts WHERE id = ?",
            call.now, other);
        // Traces and payments can name an account that has no row any more; it is left out.
        if (!row) continue;
        reply.links.push_back({.id = other,
                               .sent = link.sent,
                               .got = link.got,
                               .nick = row.Text(0),
                               .how = link.How(),
                               .level = static_cast<int32_t>(row.Number(1)),
                               .banned = row.Number(2) != 0});
    }
    // Phone links come first, then the larger sum of both directions. A phone link without money
    // stands before an address link with 50000. Equal ones keep the map's order, by id.
    std::ranges::stable_sort(reply.links, std::greater(), [](auto& link) {
        return std::pair(Engine::Strings::Contains(link.how, "телефон"), link.sent + link.got);
    });
    // Cut only after sorting, so that the weakest links are the ones dropped.
    if (reply.links.size() > MostLinks) reply.links.resize(MostLinks);
}

void ShowPlayer(Call& call, const Member&, NIntelPlayerRes& reply) {
    const int64_t player = PlayerNamed(call, call.Query("q"));
    const auto row = call.db.Find(
        "SELECT created, played, level, bannedUntil = 0 OR bannedUntil > ?, trim(first || ' ' || last), (SELECT "
        "count(*) FROM phones_used WHERE player = accounts.id AND kind = 'phone') FROM accounts WHERE id = ?",
        call.now, player);
    // An unknown name or id ends here, before any field is filled.
    if (!row) throw Refuse("Игрока с таким ID или ником нет");
    reply.id = player;
    // Whole days, rounded down: an account made 47 hours ago is 1 day old.
    reply.ageDays = (call.now - row.Number(0)) / SecondsOfDay;
    reply.playMin = row.Number(1) / 60;
    reply.level = static_cast<int32_t>(row.Number(2));
    reply.banned = row.Number(3) != 0;
    reply.nick = row.Text(4);
    reply.devices = static_cast<int32_t>(row.Number(5));
    // The addresses used last, at most 8, and only in their masked form.
    for (auto one =
             call.db.Find("SELECT id FROM phones_used WHERE player = ? AND kind = 'address' ORDER BY last "
                          "DESC LIMIT ?",
                          player, MostAddresses);
         one; one.Next())
        reply.ips.push_back(Masked(one.Text(0)));
    AddLinks(call, player, reply);
    // Every case he is a member of, lifted ones too, the newest first.
    for (auto one =
             call.db.Find("SELECT intel FROM intel_members WHERE player = ? ORDER BY intel DESC", player);
         one; one.Next())
        reply.cases.push_back(Intelligence::Shown(call, one.Number(0)));
}

}  // namespace

// All four routes ask for the right "intel"; the handlers ask for more where they need it.
void AddIntelligence(Desk& desk) {
    desk.Get<NIntelRes>("/api/qel/intel", "intel", List);
    desk.Get<NIntelCaseRes>("/api/qel/intel/case", "intel", ShowCase);
    desk.Get<NIntelPlayerRes>("/api/qel/intel/player", "intel", ShowPlayer);
    desk.Post<NIntelActReq, NNoteRes>("/api/qel/intel/act", "intel", Act);
}

}  // namespace Server::Staff
