// What players have named and painted: the staff renames it, and deletes pictures.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/SearchFor.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireOversight.h"
#include "Net/Wire/WirePlayerCard.h"
#include "server/Brand/Brands.h"
#include "server/Clubs/Clubs.h"
#include "server/Exchange/Exchange.h"
#include "server/Notes/Notes.h"
#include "server/Staff/StaffFeature.h"
#include "server/Works/Works.h"

namespace Server::Staff {
namespace {

namespace Strings = Engine::Strings;

// Limits only what is sent at once; List goes on counting matches after the page is full.
constexpr size_t PageLength = 40;

void RenameTheClub(Call& call, int64_t id, const NNamedReq& r) {
    RenameClub(call, id, r.name, r.tag, r.clearDesc);
}
void RenameTheCompany(Call& call, int64_t id, const NNamedReq& r) {
    Exchange::RenameCompany(call, id, r.name, r.tag);
}
// The firm is changed as a local copy and stored by Keep at the end, so an exception on the way
// leaves the stored one as it was. It has no tag, and the request's tag is not used.
void RenameTheFirm(Call& call, int64_t id, const NNamedReq& r) {
    auto firm = NeedFirm(call, id);
    firm.name = ProperFirmName(call, r.name);
    if (r.clearDesc) firm.about.clear();
    Keep(call, firm);
}
void DropLogoOfFirm(Call& call, int64_t id) { DropFirmLogo(call, NeedFirm(call, id)); }
// His phone has it too, and offers it again with each login.
void DropPhoto(Call& call, int64_t player) { ForbidPhoto(call, player); }

// One section of the staff's list. The columns of sql are read by position in Read and Fits, so
// their order is fixed; the first must also be called id and the fourth owner, because WithOwners
// refers to them by name. A null rename means that the name can't be changed; drop is called
// without a check and has to be set.
struct Kind {
    std::string_view key;
    AppId app;                   // where its owner finds it
    const char *what, *picture;  // in sentences about it
    const char* sql;             // id, name, tag, owner, sub, description, version of the picture, is a bot
    void (*rename)(Call& call, int64_t id, const NNamedReq& request);
    void (*drop)(Call& call, int64_t id);
};
// A new section needs only a row here, with a key of its own, since KindOf takes the first match.
// A club's owner is its member of rank 4; the LEFT JOIN keeps a club without one in the list. For
// photos the player is both the thing and its owner, and only accounts with a picture appear.
constexpr Kind kinds[] = {
    {"club", AppId::Chat, "Клуб", "Аватарка клуба",
     "SELECT c.id AS id, c.name, c.tag, m.player AS owner, 'ур. ' || c.level || ' · ' || (SELECT count(*) FROM "
     "club_members WHERE club = c.id) || ' уч.', c.about, c.logo, 0 FROM clubs c LEFT JOIN club_members m ON "
     "m.club = c.id AND m.rank = 4",
     RenameTheClub, DropClubLogo},
    {"stock", AppId::Biz, "Компания", "Логотип компании",
     "SELECT id, name, ticker, owner, 'акций: ' || shares, '', logo, 0 FROM companies", RenameTheCompany,
     Exchange::DropCompanyLogo},
    {"work", AppId::Jobs, "Бизнес", "Логотип бизнеса",
     "SELECT id, json_extract(body, '$.name'), '', owner, 'ур. ' || ifnull(json_extract(body, '$.level'), 1), "
     "ifnull(json_extract(body, '$.about'), ''), ifnull(json_extract(body, '$.logo'), 0), 0 FROM works",
     RenameTheFirm, DropLogoOfFirm},
    {"brand", AppId::Biz, "Дилерский центр", "Логотип дилерского центра",
     "SELECT id, name, '', owner, company, motto, logo, 0 FROM brands WHERE owner > 0", nullptr,
     DropBrandLogo},
    {"photo", AppId::Chat, "Фото профиля", "Фото профиля",
     "SELECT id, trim(first || ' ' || last), '', id AS owner, 'ID ' || id || ' · ур. ' || level, '', photo, bot "
     "FROM accounts WHERE photo > 0",
     nullptr, DropPhoto},
};

// The key has to match exactly. The reference points into the constant table, so it stays valid
// after the call.
const Kind& KindOf(const std::string& key) {
    const auto* kind = std::ranges::find(kinds, key, &Kind::key);
    if (kind == std::end(kinds)) throw Refuse("Такого раздела нет");
    return *kind;
}

// With the nick of its owner, and whatever else he is found by
std::string WithOwners(const Kind& kind, const char* which) {
    // The eight columns of the section keep places 0 to 7; the owner's nick becomes 8 and his
    // search text 9. The LEFT JOIN keeps things whose owner has no account. The condition is
    // pasted into the SQL as it is, so callers pass fixed text and bind values through "?".
    // Highest id first.
    return "SELECT t.*, trim(a.first || ' ' || a.last), a.search FROM (" + std::string(kind.sql) +
           ") t LEFT JOIN accounts a ON a.id = t.owner WHERE " + which + " ORDER BY 1 DESC";
}

// Expects a row from WithOwners. The picture's version doubles as the sign that there is one: 3
// gives logo true, 0 gives false.
NNamed Read(const Kind& kind, const Row& row) {
    return {.kind = std::string(kind.key),
            .id = row.Text(0),
            .name = row.Text(1),
            .tag = row.Text(2),
            .ownerNick = row.Text(8),
            .sub = row.Text(4),
            .desc = row.Text(5),
            .owner = row.Number(3),
            .logoVer = static_cast<int32_t>(row.Number(6)),
            .logo = row.Number(6) > 0,
            .bot = row.Number(7) != 0};
}

// "#12": all that belongs to that player
bool Fits(const Row& row, const std::string& query, const SearchFor& wanted) {
    // The owner is compared as text: "#12" finds player 12, but "#012" doesn't. Without the "#" a
    // match in the name, the tag or the owner's search text is enough.
    if (query.starts_with('#')) return row.Text(3) == query.substr(1);
    return wanted.In(row.Text(1)) || wanted.In(row.Text(2)) || wanted.In(row.Text(9));
}

void List(Call& call, const Member& staff, NNamedRes& reply) {
    // Either right opens the list, as it serves both renaming and deleting. Need is reached only
    // by those who have neither.
    if (!staff.Can("rename") && !staff.Can("delphoto")) staff.Need("rename");
    const auto& kind = KindOf(call.Query("kind"));
    const auto query = Strings::Trim(call.Query("q"));
    const SearchFor wanted(query);
    const int64_t skip = std::max<int64_t>(0, call.QueryNumber("skip"));
    // The order of the conditions matters: total grows for each match, whether or not it lands on
    // the page, so it ends as the number of all matches. With skip 40, matches 1 to 40 see totals
    // of 0 to 39 and are passed over; the 41st sees 40 and opens the page. Testing the page's size
    // earlier would stop the count.
    for (auto row = call.db.Find(WithOwners(kind, "1")); row; row.Next())
        if (Fits(row, query, wanted) && reply.total++ >= skip && reply.list.size() < PageLength)
            reply.list.push_back(Read(kind, row));
}

// Reads the thing as it is stored now, which is why Rename calls it both before and after the
// change. An id that is no number is looked up as 0.
NNamed Meant(Call& call, const Kind& kind, const std::string& id) {
    const auto row = call.db.Find(WithOwners(kind, "t.id = ?"), Strings::ToInt(id).value_or(0));
    if (!row) throw Refuse("Этого больше нет");
    return Read(kind, row);
}

std::string ReasonOf(const NNamedReq& request) {
    // Brought to one line and cut first, measured afterwards: a reason that is too long is
    // shortened, one that is too short is refused.
    const auto reason = Strings::Cut(OneLine(request.reason), NStaffPlayerReq::LongestReason);
    if (Strings::Length(reason) < NStaffPlayerReq::ShortestReason) throw Refuse("Укажите причину");
    return reason;
}

void NeedMay(Call& call, const Member& staff, const NNamed& thing) {
    // Things without an owner, and one's own, need no comparison of ranks.
    if (thing.owner > 0 && thing.owner != staff.id) staff.NeedAbove(call, thing.owner);
}

// Everything that can refuse on account of the section, the reason or the rank runs before the
// change. The state before it is kept, as the messages need the old name and owner.
void Rename(Call& call, const Member& staff, const NNamedReq& request, NNoteRes& reply) {
    const auto& kind = KindOf(request.kind);
    if (!kind.rename) throw Refuse("Это название не меняют");
    const auto reason = ReasonOf(request);
    const auto before = Meant(call, kind, request.id);
    NeedMay(call, staff, before);
    kind.rename(call, *Strings::ToInt(before.id), request);
    // Read again rather than taken from the request, because the name may be stored differently
    // from how it was typed: a firm's goes through ProperFirmName.
    const auto after = Meant(call, kind, request.id);
    auto named = [](const NNamed& thing) {
        return "«" + thing.name + "»" + (thing.tag.empty() ? "" : " [" + thing.tag + "]");
    };
    const auto change = std::string(kind.what) + ": " + named(before) + " → " + named(after) +
                        (request.clearDesc ? " · описание удалено" : "");
    // Without an owner there is nobody to tell; the log still gets its entry.
    if (before.owner > 0)
        NoteFor(call, before.owner, kind.app, "QEL: название изменено", change + " · " + reason);
    staff.Log(call, {"rename", before.owner, change + " · " + reason});
    reply.note = "Переименовано: " + named(after);
}

void DeletePicture(Call& call, const Member& staff, const NNamedReq& request, NNoteRes& reply) {
    const auto& kind = KindOf(request.kind);
    const auto reason = ReasonOf(request);
    const auto thing = Meant(call, kind, request.id);
    NeedMay(call, staff, thing);
    // Checked before anything is dropped, so neither the owner nor the log hears of a deletion
    // that didn't happen.
    if (!thing.logo) throw Refuse("Картинки уже нет");
    kind.drop(call, *Strings::ToInt(thing.id));
    // Built from what was read before the drop; the photo section lists only accounts with a
    // picture, so the thing may not be found there afterwards.
    const auto title = std::string(kind.picture) + " «" + thing.name + "»";
    if (kind.key == "photo")  // his phone drops its own copy and tells him
        Deliver(call, thing.owner, "admin", "", 0,
                Engine::Json::Write(NAdminCmd{.act = "delphoto", .text = reason}));
    else if (thing.owner > 0)
        NoteFor(call, thing.owner, kind.app, "QEL: картинка удалена", title + " · " + reason);
    staff.Log(call, {"delphoto", thing.owner, "Удалено: " + title + " · " + reason});
    reply.note = "Удалено у всех · записано в журнал";
}

}  // namespace

void AddNamedThings(Desk& desk) {
    // List is registered with 1 instead of a named right and checks for itself, since either of
    // two rights will do.
    desk.Get<NNamedRes>("/api/qel/admin/named", 1, List);
    desk.Post<NNamedReq, NNoteRes>("/api/qel/admin/rename", "rename", Rename);
    desk.Post<NNamedReq, NNoteRes>("/api/qel/admin/delphoto", "delphoto", DeletePicture);
}

}  // namespace Server::Staff
