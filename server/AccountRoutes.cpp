// Accounts: the login of a device, the own card, and what a phone tells of its player.
#include "Engine/Crypto.h"
#include "Net/WireInbox.h"
#include "server/GameServer.h"

namespace Server {
namespace {

// The phone reports its player's level itself, so Snapshot holds it between 1 and this: 999 is
// stored as 300, and 0 as 1.
constexpr int32_t MaxLevel = 300;

// The database keeps this hash and not the id itself. The prefix is part of what is hashed, so
// changing it would give every device a new hash and cut it off from its existing account.
std::string DeviceHash(const std::string& id) {
    return Engine::Crypto::Hex(Engine::Crypto::Sha256("device:" + id));
}

// Writes only the device and the time; Guest fills in the player's details right after. LastId has
// to be read before another insert replaces it.
int64_t CreateAccount(Call& call, const std::string& device) {
    call.db.Run("INSERT INTO accounts(device, created) VALUES(?, ?)", device, call.now);
    return call.db.LastId();
}

// Only the installation's own random id opens its account; what identifies the machine is kept for bans.
int64_t AccountOfDevice(Call& call, const NGuestReq& request) {
    // The length is counted in bytes, and both ends are allowed: 8 and 200 pass, 7 and 201 are
    // refused.
    if (request.deviceId.size() < 8 || request.deviceId.size() > 200)
        throw Refuse("Не удалось определить устройство");
    std::string device = DeviceHash(request.deviceId);
    auto row = call.db.Find("SELECT id FROM accounts WHERE device = ?", device);
    // 0 means that no account was found, and a new one is then made.
    int64_t id = row ? row.Number(0) : 0;
    return id ? id : CreateAccount(call, device);
}

// Finds or makes the account, stores what the phone sent, and only then fills the reply, so the
// card already shows the new name and region. The details are stored for a banned account as well.
void Guest(Call& call, const NGuestReq& request, NMeRes& reply) {
    int64_t id = AccountOfDevice(call, request);
    // The accepted terms only go up: if version 3 is stored and a phone sends 2, it stays 3.
    // AcceptTerms keeps the same rule.
    call.db.Run(
        "UPDATE accounts SET hw = ?, drm = ?, first = ?, last = ?, middle = ?, region = ?, avatar = ?, "
        "terms = max(terms, ?), seen = ? WHERE id = ?",
        request.hw, request.drm, request.firstName, request.lastName, request.middleName, request.region,
        request.avatar, request.terms, call.now, id);
    FillOwn(call, id, reply);
    // FillOwn has already written the ban into the reply. Leaving here means that a banned player
    // learns the reason but gets no session.
    if (reply.banned) return;
    reply.token = call.server.StartSession(id, request.ek, reply.sec);
}

void Me(Call& call, NMeRes& reply) { FillOwn(call, call.me, reply); }

void AcceptTerms(Call& call, const NTermsReq& request, NRes&) {
    call.db.Run("UPDATE accounts SET terms = max(terms, ?) WHERE id = ?", request.version, call.me);
}

// "=" stands for a text that has not changed.
void Snapshot(Call& call, const NSnapReq& s, NRes&) {
    call.db.Run(
        "UPDATE accounts SET level = ?, region = ?, avatar = ?, bizForm = ?, netWorth = ?, carsCount = ?, "
        "bankruptUntil = ?, bizName = ?, seen = ? WHERE id = ?",
        std::clamp(s.level, 1, MaxLevel), s.region, s.avatar, s.bizForm, s.netWorth, s.carsCount,
        s.bankruptUntil, s.bizName, call.now, call.me);
    // These two have statements of their own, so that an unchanged text leaves its column
    // untouched. An empty text is not the same as "=": it replaces what was stored.
    if (s.docs != "=") call.db.Run("UPDATE accounts SET docs = ? WHERE id = ?", s.docs, call.me);
    if (s.garage != "=") call.db.Run("UPDATE accounts SET garage = ? WHERE id = ?", s.garage, call.me);
}

void KeepEvents(Call& call, const NEventsReq& request, NRes&) {
    // Checked before the first insert, so a list that is too long leaves nothing behind in the
    // journal. Exactly 2000 events still pass.
    if (request.events.size() > 2000) throw Refuse("Слишком много событий");
    for (auto& event : request.events)
        call.db.Run("INSERT INTO journal(account, time, amount, text) VALUES(?, ?, ?, ?)", call.me,
                    event.time, event.amount, event.text);
}

}  // namespace

// Builds the card from the stored columns and refuses an unknown account. The values are read by
// position, so a column added to or moved in the SELECT shifts the numbers below it.
NPlayer Card(Call& call, int64_t account) {
    auto row = call.db.Find(
        "SELECT first, last, region, avatar, photo, role, seen, level, netWorth, carsCount, "
        "bankruptUntil, bizForm, bizName FROM accounts WHERE id = ?",
        account);
    if (!row) throw Refuse("Игрок не найден");
    NPlayer card;
    card.id = account;
    // Both names are the first and last name with a space between; the middle name is not read and
    // so does not appear on the card.
    card.nick = card.name = row.Text(0) + " " + row.Text(1);
    card.region = static_cast<int32_t>(row.Number(2));
    card.avatar = static_cast<int32_t>(row.Number(3));
    card.photo = static_cast<int32_t>(row.Number(4));
    card.role = static_cast<int32_t>(row.Number(5));
    card.lastSeen = row.Number(6);
    card.level = static_cast<int32_t>(row.Number(7));
    card.netWorth = row.Number(8);
    card.carsCount = row.Number(9);
    card.bankruptUntil = row.Number(10);
    card.bizForm = static_cast<int32_t>(row.Number(11));
    card.bizName = row.Text(12);
    // The only field besides the id that does not come from the row: the server is asked at the
    // moment the card is made.
    card.online = call.server.Online(account);
    return card;
}

// Shared by Guest and Me, so a ban reads the same at login and later. For a banned account it
// stops before the card, and reply.player is left as it was.
void FillOwn(Call& call, int64_t account, NMeRes& reply) {
    reply.now = call.now;
    auto ban = call.db.Find("SELECT bannedUntil, banReason, level FROM accounts WHERE id = ?", account);
    int64_t until = ban.Number(0);  // -1 = not banned, 0 = for ever
    // With the time now at 1000, -1 lets the player in, 0 and 1500 keep him out, and 1000 lets him
    // in again, since the ban has to end later than now. The zero needs its own test because it is
    // never later than now.
    if (until == 0 || until > call.now) {
        reply.ok = false;
        reply.banned = true;
        reply.banUntil = until;
        reply.banReason = ban.Text(1);
        reply.error = "Аккаунт заблокирован: " + reply.banReason;
        return;
    }
    // This is the level as the server holds it, which differs from the phone's own if that was
    // outside the allowed range.
    reply.lvOk = static_cast<int32_t>(ban.Number(2));
    reply.player = std::make_shared<NPlayer>(Card(call, account));
}

void AddAccountRoutes(Routes& routes) {
    // The login is the one route here marked Open, as a phone has no token before it. The handlers
    // that follow act on call.me and take no account number from the request.
    routes.Post<NGuestReq, NMeRes>("/api/auth/guest", Guest, Routes::Access::Open);
    routes.Get<NMeRes>("/api/me", Me);
    routes.Post<NTermsReq, NRes>("/api/me/terms", AcceptTerms);
    routes.Post<NSnapReq, NRes>("/api/me/snapshot", Snapshot);
    routes.Post<NEventsReq, NRes>("/api/me/events", KeepEvents);
    // The request is accepted and its content dropped: nothing is stored, and the phone gets an
    // ordinary reply.
    routes.Post<NEventReq, NRes>("/api/event", [](Call&, const NEventReq&, NRes&) {});
}

}  // namespace Server
