// Accounts: the login of a device, the own card, names, the end of an account.
#include <ranges>

#include "Engine/Strings.h"
#include "Net/Link/Sec.h"
#include "server/Clubs/Clubs.h"
#include "server/Features.h"
#include "server/Money/Activity.h"
#include "server/Players/Players.h"
#include "server/Players/Visits.h"

namespace Server {
namespace {

constexpr int64_t NickPause = 24 * 3600;  // seconds between two changes
constexpr auto Nameless = "Игрок";        // with his number: whose own name the server doesn't take

// As players write it, without what could not stand in a name.
std::string ProperName(const std::string& typed) {
    std::string name;
    for (char32_t c : Engine::Strings::CodePoints(typed))
        if (Engine::Strings::IsLetter(c) || c == U' ' || c == U'-' || c == U'\'' || c == U'.')
            name += Engine::Strings::FromCodePoint(c);
    return Engine::Strings::Trim(Engine::Strings::Cut(name, NNickReq::LongestName));
}

// The phone carries that out, and only then tells its new name.
bool RenamedByStaff(Call& call, int64_t account, int64_t since) {
    return bool(
        call.db.Find("SELECT 1 FROM inbox WHERE owner = ? AND claimed >= ? AND kind = 'admin' AND "
                     "payload LIKE '%\"setnick\"%'",
                     account, std::max<int64_t>(1, since)));
}

// Whether the account may be called so today. Its first name is no change: a phone may tell it in two steps.
bool MayBeCalled(Call& call, int64_t account, const std::string& first, const std::string& last) {
    const auto known = call.db.Find("SELECT first, last, renamed FROM accounts WHERE id = ?", account);
    const bool changes = first != known.Text(0) || last != known.Text(1);
    if (!changes) return true;
    if (LikeStaff(first + " " + last) && !IsStaff(call, account)) return false;
    if ((known.Text(0) + known.Text(1)).empty()) return true;
    // His phone tells that name without the number: a name has no digits.
    if (known.Text(0) == Nameless && known.Text(1) == std::to_string(account))
        return first != Nameless || !last.empty();
    if (call.now - known.Number(2) < NickPause && !RenamedByStaff(call, account, known.Number(2)))
        return false;
    call.db.Run("UPDATE accounts SET renamed = ? WHERE id = ?", call.now, account);
    return true;
}

// His phone is told once: until it has carried that out, it goes on naming him as before.
void OrderNameless(Call& call, int64_t account) {
    if (call.db.Find("SELECT 1 FROM inbox WHERE owner = ? AND claimed = 0 AND kind = 'admin' AND "
                     "payload LIKE '%\"setnick\"%'",
                     account))
        return;
    Deliver(call, account, "admin", "", 0,
            Engine::Json::Write(NAdminCmd{
                .act = "setnick", .text = std::string(Nameless) + "|" + std::to_string(account) + "|"}));
}

void StoreName(Call& call, int64_t account, const std::string& first, const std::string& last,
               const std::string& middle) {
    if (Obscene(first + " " + last + " " + middle)) {
        OrderNameless(call, account);
        return StoreName(call, account, Nameless, std::to_string(account), "");
    }
    const auto before = call.db.Find("SELECT first, last FROM accounts WHERE id = ?", account);
    if (before.Text(0) != first || before.Text(1) != last)
        NoteActivity(call, account, "account", 0, "Ник: " + Engine::Strings::Trim(first + " " + last));
    call.db.Run("UPDATE accounts SET first = ?, last = ?, middle = ?, search = ? WHERE id = ?", first, last,
                middle, Engine::Strings::Lower(first + " " + last + " " + middle), account);
}

// The account that knows the phone by an id from before, or 0. Once a phone told several servers the same one; now each is
// told its own, and another one when it has another key.
int64_t KnownBefore(Call& call, const std::vector<std::string>& sealed) {
    constexpr size_t most = 10;  // each has to be looked for
    for (auto& id : sealed | std::views::take(most)) {
        if (id.size() < Sec::HashDigits) return 0;
        const auto digits = id.substr(0, Sec::HashDigits);  // "g" comes after all of them
        auto row =
            call.db.Find("SELECT id, device FROM accounts WHERE device BETWEEN ?1 AND ?1 || 'g'", digits);
        for (; row; row.Next())
            if (Sec::IsSealed(id, row.Text(1), call.server.PublicKey())) return row.Number(0);
    }
    return 0;
}

// Whoever makes accounts by the dozen has to wait; players on this machine itself may.
int64_t AccountOfNewDevice(Call& call, const std::string& device, const NGuestReq& request, NMeRes& reply) {
    if (!call.FromThisMachine())
        call.Limit("register", 20, 3600, "Регистрация из вашей сети временно закрыта");
    const bool wasAddedOnTheWay = !call.secret.device.empty();  // as below: older phones know no idsBefore
    if (const int64_t known = wasAddedOnTheWay ? 0 : KnownBefore(call, request.idsBefore)) {
        call.db.Run("UPDATE accounts SET device = ? WHERE id = ?", device, known);
        reply.outdated = true;
        return known;
    }
    call.db.Run("INSERT INTO accounts(device, created) VALUES(?, ?)", device, call.now);
    const int64_t id = call.db.LastId();
    NoteActivity(call, id, "account", 0, "Регистрация");
    return id;
}

// Only the installation's own random id opens its account; what identifies the machine is kept for bans. Where others
// can read the line, older phones lock in only their id, with the login's key: any other beside it was added on the
// way, and its answer would pass for this phone's.
int64_t AccountOfDevice(Call& call, const NGuestReq& request, NMeRes& reply) {
    const auto& lockedIn = call.secret.device;
    const auto& id = lockedIn.empty() ? request.deviceId : lockedIn;
    if (id.size() < 8 || id.size() > 200) throw Refuse("Не удалось определить устройство");
    std::string device = Sec::DeviceHash(id);
    if (auto left = call.db.Find("SELECT why FROM left_devices WHERE device = ?", device))
        throw Refuse(left.Text(0));
    if (auto row = call.db.Find("SELECT id, hw FROM accounts WHERE device = ?", device)) {
        // A phone that was set up from another one's backup has its id too. One of them plays at a time.
        const bool another = !request.hw.empty() && !row.Text(1).empty() && row.Text(1) != request.hw;
        const int64_t account = row.Number(0);
        if (another && call.server.Online(account) && call.server.Asks(account)) throw Refuse(NMeRes::Moved);
        return account;
    }
    if (call.db.Find("SELECT 1 FROM moved_devices WHERE device = ?", device)) throw Refuse(NMeRes::Moved);
    return AccountOfNewDevice(call, device, request, reply);
}

// A phone without the account's record names nobody.
void StorePlayer(Call& call, int64_t account, const NGuestReq& request) {
    const auto first = ProperName(request.firstName), last = ProperName(request.lastName);
    if (first.empty() && last.empty()) return;
    // Who has renamed himself while his phone was offline is let in all the same, under his old name.
    if (MayBeCalled(call, account, first, last))
        StoreName(call, account, first, last, ProperName(request.middleName));
    call.db.Run("UPDATE accounts SET region = ?, avatar = ? WHERE id = ?", request.region, request.avatar,
                account);
}

void Guest(Call& call, const NGuestReq& request, NMeRes& reply) {
    NeedAllowedPhone(call, request.hw, request.drm);
    int64_t id = AccountOfDevice(call, request, reply);
    call.server.NeedOpen(id);
    StorePlayer(call, id, request);
    call.db.Run("UPDATE accounts SET hw = ?, drm = ?, terms = max(terms, ?), seen = ? WHERE id = ?",
                request.hw, request.drm, request.terms, call.now, id);
    RememberPhone(call, id, request.hw, request.drm);
    GiveFirstSim(call, id);
    FillOwn(call, id, reply);
    if (reply.banned) return;
    reply.token = call.server.StartSession(call, id, reply.sec);
}

void Me(Call& call, NMeRes& reply) { FillOwn(call, call.me, reply); }

void AcceptTerms(Call& call, const NTermsReq& request, NRes&) {
    call.db.Run("UPDATE accounts SET terms = max(terms, ?) WHERE id = ?", request.version, call.me);
}

// The phone forgets this device's id at the same time, so the next login makes a fresh account.
void DeleteAccount(Call& call, const NEmpty&, NRes&) {
    NeedMayLeaveClub(call);  // while he is still signed in
    call.server.EndSessions(call.me);
    TakeLeave(call, call.me);
    call.db.Run("DELETE FROM accounts WHERE id = ?", call.me);
}

void Rename(Call& call, const NNickReq& request, NRes&) {
    std::string first = ProperName(request.first), last = ProperName(request.last), middle;
    if (first.empty() || last.empty()) throw Refuse("Введите имя и фамилию");
    NeedOwnName(call, first + " " + last);
    if (request.mid)
        middle = ProperName(request.middle);
    else
        middle = call.db.Find("SELECT middle FROM accounts WHERE id = ?", call.me).Text(0);
    if (!MayBeCalled(call, call.me, first, last)) throw Refuse("Ник можно менять раз в сутки");
    StoreName(call, call.me, first, last, middle);
}

}  // namespace

Names RenamePlayer(Call& call, int64_t account, const std::string& first, const std::string& last,
                   const std::optional<std::string>& middle) {
    Names names{ProperName(first), ProperName(last),
                middle ? ProperName(*middle)
                       : call.db.Find("SELECT middle FROM accounts WHERE id = ?", account).Text(0)};
    if (names.first.empty()) throw Refuse("В нике должны быть буквы");
    StoreName(call, account, names.first, names.last, names.middle);
    return names;
}

void TakeName(Call& call, const NDocs& papers) {
    const auto first = ProperName(papers.first), last = ProperName(papers.last);
    if (!first.empty() && MayBeCalled(call, call.me, first, last))
        StoreName(call, call.me, first, last, ProperName(papers.middle));
}

void AddAccountRoutes(Routes& routes) {
    routes.Post<NGuestReq, NMeRes>("/api/auth/guest", Guest, Routes::Access::Open);
    routes.Get<NMeRes>("/api/me", Me);
    routes.Post<NTermsReq, NRes>("/api/me/terms", AcceptTerms);
    routes.Post<NNickReq, NRes>("/api/me/nick", Rename);
    routes.Post<NEmpty, NRes>("/api/me/delete", DeleteAccount);
}

}  // namespace Server
